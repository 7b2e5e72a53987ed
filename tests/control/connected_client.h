// A client without forms and its frame with a status line. It reports timers to a server, which hears them as events.
#pragma once

#include "control/controller.h"

#include "comm/shared_memory_transport.h"
#include "comm/start_parameters.h"
#include "comm/testing/frame.h"
#include "sample/server.h"

#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace connections_test {

using namespace client;
using sample::Commands;
using sample::Fault;
using sample::S_Event;
using sample::S_ServerOptions;
using sample::Server;
using sample::Transport;

// Connects a client to a sample server over a socket or shared memory, and lets a test compare
// what was reported with what was heard. Client connects while it is constructed, Report writes a
// timer event into the controller's buffer, and Heard collects events on the server's side for
// comparison with those built by Timer. The frame keeps status texts, so that a test can search
// them later.
struct StatusFrame : TestFrame
{
    // Texts are appended, not replaced, so Told also finds earlier ones.
    void SetStatusText(const C_StringU& text) override { texts += text.ToStringA().GetText() + std::string("\n"); }
    bool Told(const char* text) const { return texts.find(text) != texts.npos; }
    std::string texts;
};

class Client
{
public:
    explicit Client(const Server& server, Transport kind = Transport::Socket)
        : mController(&mFrame, mFrame.m_hWnd)
    {
        RegisterAll();
        mFrame.SetCommunicator(&mController);
        const C_StringU text = C_StringA(server.GetStartText().c_str()).ToStringU();
        std::unique_ptr<I_Transport> transport;
        // With a socket the transport stays null, and the parsed start parameters are stored in
        // the controller before Connect.
        if (kind == Transport::Memory)
            transport = std::make_unique<C_SharedMemoryTransport>(
                mController, C_SharedMemoryLink::Open(text, C_SharedMemoryLink::kClient));
        else
            mController.GetStartParameters() = ParseStartParameters(text);
        mController.BeginWait();
        // The qualified name calls this base's Connect even if a derived class overrides it. A
        // failure is not thrown here; IsConnected shows the result.
        if (mController.C_Client__Communicator::Connect(std::move(transport)))
            mController.RunAnswerLoop();
    }

    // Sends an event that the server accepts without any form.
    void Report(int32_t timer)
    {
        C_Buffer* const buffer = mController.GetComBufferWhenFree();
        // On failure this returns from Report, which works only in a function returning void.
        ASSERT_TRUE(buffer);
        // Order and widths matter: two zeros, the 16-bit code, then the timer, matching the fields
        // that Timer fills.
        buffer->WriteInt32(0);
        buffer->WriteInt32(0);
        buffer->WriteInt16(COM_TimerExpired);
        buffer->WriteInt32(timer);
        Screen().Run();
    }

    bool IsConnected() const { return mController.GetFeState() == C_DeskFrontController::kConnected; }
    void Reconnect()
    {
        // Gives up after 20 attempts, so the caller must still check IsConnected.
        for (int i = 0; i < 20 && !IsConnected(); ++i) {
            bool giveUp = false;
            if (!mController.Reconnect(giveUp) && !giveUp)
                mController.SetFeState(C_DeskFrontController::kBroken);
        }
        Screen().Run();
    }

    C_DeskFrontController& Controller() { return mController; }
    StatusFrame& GetFrame() { return mFrame; }

private:
    // Declared before the controller, whose constructor takes its address and window handle.
    StatusFrame mFrame;
    C_DeskFrontController mController;
};

inline S_Event Timer(int32_t id)
{
    return {0, 0, COM_TimerExpired, {id}, {}};
}

// Waits for this number of events. If there is one more, it is added, so that comparisons fail.
inline std::vector<S_Event> Heard(Server& server, size_t count)
{
    std::vector<S_Event> events;
    while (events.size() < count) {
        const S_Event event = server.NextEvent(5000);
        if (event.code == -1)
            break;
        events.push_back(event);
    }
    // With a count of 2 and three events waiting, the result has three; with 0 it checks for
    // silence.
    const S_Event more = server.NextEvent();
    if (more.code != -1)
        events.push_back(more);
    return events;
}

} // namespace connections_test
