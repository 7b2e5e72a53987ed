// A runtime server in one object: it takes one client, shakes hands, shows what it is told, and keeps what the client
// reports. It lives on a thread of its own, so that a test or a demonstration runs the client's windows on its own
// thread.
//
//     Server server(Commands().Show(form), [](const S_Event& event, Commands& commands) { ... }, {.port = 4711});
//     server.WaitForEnd();
#pragma once

#include "sample/commands.h"
#include "sample/wire.h"

#include "comm/channel_cipher.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <thread>

namespace sample {

// How a server speaks.
struct S_Manner
{
    uint16_t port = 0;     // 0: any that is free. When another program has it, the server does not start.
    bool isPublic = false; // for clients on other machines, too
    int32_t protocol = kProtocol;
    Road road = Road::Socket;
    // The kind of all packages after the handshake: 0 plain, 1 and 3 references, 2 archive. Without a choice, larger
    // ones for clients on other machines are archives, and all others plain.
    static constexpr uint8_t kAsNeeded = 0xFF;
    uint8_t packing = kAsNeeded;
    std::string sessionKey{};      // encrypts everything after the handshake
    std::string login{};           // over HTTP: Base64 of "user:password", without which nobody gets in
    size_t largestBody = SIZE_MAX; // over HTTP: somebody on the way refuses larger requests
    Commands refusal{};            // instead of a handshake; the client is closed after its answer
};

// What goes wrong with the next package that says something.
enum class Mishap {
    HangUp,         // the client gets no answer
    HangUpInAnswer, // only its first bytes
    HangUpAfter,    // all of it, and then nobody is there
    Repeat,         // the last package comes again, as if the answer to it had got lost
    EndSession,     // an empty package: the server will not have the client any more
};

class Server
{
public:
    // Answers an event. Called on the server's thread; nothing to say is an empty answer. The commands are the same for
    // all events that come together.
    using Answer = std::function<void(const S_Event& event, Commands& commands)>;

    explicit Server(Commands start = {}, Answer answer = {}, S_Manner manner = {});
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    // With which a client finds the server: "-host=... -port=..."; the name of the block for shared memory.
    std::string GetStartText() const { return mWire->GetStartText(); }
    uint16_t GetPort() const;

    // Sent with the answer to whatever comes next.
    void Send(Commands commands);
    void Next(Mishap mishap, size_t bytes = 8);
    // The next event, or one with code -1 after that time.
    S_Event NextEvent(int milliseconds = 0);
    // Until the client was closed, or has been gone so long that it will not come back from a broken connection.
    void WaitForEnd(std::chrono::milliseconds patience = std::chrono::minutes(1));
    bool IsConnected() const { return mbConnected; }
    int32_t GetPackageCount() const { return mPackages; }

    // The last packages of the client as they came, decrypted.
    struct S_Package
    {
        std::string prefix;
        int32_t counter = -2; // none
        C_Buffer body;
    };
    std::vector<S_Package> GetPackages();

private:
    enum class Visitor { Expected, Here, Away, Gone };

    void Run();
    void Serve();
    bool Take(S_Incoming& incoming, S_Package& package);
    bool ShakeHands(const S_Package& package);
    void AddDataShot(std::span<const S_Event> events, Commands& commands);
    S_Event FindRecordedChoice(S_Event event) const;
    bool AnswerPackage(const S_Package& package);
    bool GoOn(std::vector<S_Event>& events, Commands& commands);
    bool SendPackage(const Commands& commands, size_t limit = SIZE_MAX);
    uint8_t ChoosePacking(size_t size) const;
    void SetVisitor(Visitor visitor);
    Commands Greeting() const;

    const Answer mAnswer;
    const S_Manner mManner;
    const Commands mStart;
    const std::unique_ptr<Wire> mWire;
    std::atomic<bool> mbConnected{false};
    std::atomic<int32_t> mPackages{0};

    enum { kWaitsForHello, kWaitsForIdentity, kRefuses, kServes } mPhase = kWaitsForHello;
    client::C_RC4Crypt mCipher;
    bool mbTested = false;       // by a tool that wants to know the server's side of each step
    bool mbOwesDataShot = false; // a question went first
    int32_t mCounter = 0;        // of the next package
    int32_t mClientCounter = -1; // of the last that was new
    S_Outgoing mLast;
    // What was sent in full, or waits for the client's answer.
    struct S_Question
    {
        int32_t request;
        Commands::Listen listen;
        Commands rest; // for after the answer
    };
    std::vector<S_Question> mQuestions;
    std::vector<S_Event> mUnanswered; // the connection broke first

    std::mutex mLock;
    std::condition_variable mArrived;
    std::deque<Commands> mPending;
    std::deque<Mishap> mMishaps;
    size_t mFirstBytes = 0;
    std::deque<S_Event> mEvents;
    std::deque<S_Package> mRecent;
    Visitor mVisitor = Visitor::Expected;
    bool mbClosesClient = false; // was said last
    EventReader mReader;
    std::thread mThread;
};

} // namespace sample
