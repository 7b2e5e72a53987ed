// The connection to a server that runs on the client's own thread. So a game always has the same result, and a slow
// answer takes no real time.
#pragma once

#include "sample/commands.h"

#include "comm/transport.h"
#include "platform/testing/stage.h"

#include <deque>
#include <optional>

namespace client {
class ClientRun;
}

namespace game {

class Wire : public client::I_Transport
{
public:
    // The object that plays the server.
    class Server
    {
    public:
        virtual ~Server() = default;
        virtual void Hear(const sample::S_Event& event) = 0;
        virtual void KeepWaiting() = 0; // called while the client waits for the answer
        virtual sample::Commands Say() = 0;
        virtual void OnAnswerArrives() = 0; // called when the client gets the answer
        virtual bool HasClient() = 0;       // false: its window is gone, and it sends nothing any more
    };
    enum class Fault { None, LosesQuestion, LosesAnswer };

    explicit Wire(Server& server)
        : mServer(server)
    {
    }

    void Next(Fault fault) { mFault = fault; } // this fault happens at the next package with events
    // Tells the reader about new elements, so that it can read their events.
    void Know(const sample::ElementNews& news) { mReader.Learn(news); }

    bool IsConnected() const override { return mbStands; }
    bool Reopen() override { return mbStands = true; }
    Sent Send(const client::S_OutgoingPackage& package) override;
    S_Received Receive(bool withCounter) override;

private:
    struct S_Package
    {
        int32_t counter;
        client::C_Buffer body{};
        bool hasEvents = false;
    };
    S_Received HangUp();
    sample::Commands Answer(const std::vector<sample::S_Event>& events);
    S_Package Read(int32_t counter, std::span<const uint8_t> records) const;

    Server& mServer;
    Fault mFault = Fault::None;
    bool mbStands = true;
    std::optional<S_Package> mQuestion;
    int32_t mClientCounter = -1; // the counter of the last package that arrived
    // The counter of the next answer, larger than those that the client had before.
    int32_t mCounter = 1'000'000;
    std::optional<client::C_Buffer> mLost; // an answer that must be sent again
    std::vector<sample::Commands> mRests;  // commands that must wait for the answers to questions
    sample::EventReader mReader;
};

} // namespace game
