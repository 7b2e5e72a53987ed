// The way to a server that lives on the client's own thread: a game goes the same way each time it is played, and a
// slow answer takes no time.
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
    // Who plays the server.
    class Server
    {
    public:
        virtual ~Server() = default;
        virtual void Hear(const sample::S_Event& event) = 0;
        virtual void KeepWaiting() = 0; // the client waits for the answer
        virtual sample::Commands Say() = 0;
        virtual void OnAnswerArrives() = 0; // at the client
    };
    enum class Mishap { None, LosesQuestion, LosesAnswer };

    explicit Wire(Server& server)
        : mServer(server)
    {
    }

    void Next(Mishap mishap) { mMishap = mishap; } // happens to the next package with events
    // The fields of the events of all elements that the client got before.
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
    Mishap mMishap = Mishap::None;
    bool mbStands = true;
    std::optional<S_Package> mQuestion;
    int32_t mClientCounter = -1;           // of the last package that arrived
    int32_t mCounter = 1'000'000;          // of the next answer, above what the client has heard before
    std::optional<client::C_Buffer> mLost; // an answer that has to come again
    std::vector<sample::Commands> mRests;  // of what was sent, for after the answers
    sample::EventReader mReader;
};

// Nobody does anything. `isWaiting`: the client for an answer.
void LetTimePass(platform::TestClock& clock, client::ClientRun& run, uint32_t time, bool isWaiting);

} // namespace game
