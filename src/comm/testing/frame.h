// For tests: a main frame that is a hidden window, takes the connection's messages and timers, and counts them; and a
// client that uses it and has no server.
#pragma once

#include "comm/communicator.h"

#include "platform/framework/wnd.h"

namespace client {

class TestFrame : public CWnd, public I_MainFrame
{
public:
    TestFrame()
    {
        CreateEx(0, nullptr, u"Frame", WS_POPUP, 0, 0, 0, 0, 0, 0);
        AttachWindow(m_hWnd, -1);
    }
    ~TestFrame() override
    {
        SetCommunicator(nullptr);
        DestroyWindow();
    }
    using I_MainFrame::SetCommunicator;

    int32_t CountLiveMPFThreads() override { return mProcesses; }

    int32_t mProcesses = 0;
    int32_t mBreakdowns = 0;
    int32_t mSendMessages = 0;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        switch (message) {
        case kSendBufferMessage:
            ++mSendMessages;
            DoSendComBuffer();
            return 0;
        case kBreakdownMessage: ++mBreakdowns; return 0;
        case WM_TIMER: IMF_OnTimer(static_cast<ULONG_PTR>(wParam)); return 0;
        default: return CWnd::WindowProc(message, wParam, lParam);
        }
    }
};

class TestClient : public C_Client__Communicator
{
public:
    TestClient()
        : C_Client__Communicator(&mFrame)
    {
        mFrame.SetCommunicator(this);
    }

    bool WaitForAndHandleServerCommand(bool, bool&, bool&, bool) override { return false; }

    TestFrame mFrame;
};

} // namespace client
