// A runtime server in one object: it takes one client, shakes hands, sends it commands, and keeps its events. It runs
// on a thread of its own, so that a test or a demonstration can run the client in the same program.
//
//     Server server([&] { return Commands().Show(form); }, answer, {.port = 4711});
//     server.WaitForEnd();
#pragma once

#include "sample/commands.h"
#include "sample/wire.h"

#include "comm/channel_cipher.h"

#include <concepts>
#include <condition_variable>
#include <deque>
#include <functional>
#include <thread>

namespace sample {

// The way in which a server communicates.
struct S_ServerOptions
{
    // 0: any free port. When another program uses the port, the server does not start. Servers of one program can share
    // a port: each has a client of its own, and further clients are told that all are busy.
    uint16_t port = 0;
    bool isPublic = false; // true: also accepts clients on other machines
    int32_t protocol = kProtocol;
    Transport transport = Transport::Socket;
    // How packages are packed after the handshake: 0 not at all, 1 and 3 with back references, 2 as a ZIP archive.
    // kAsNeeded: larger packages for a public server are archives, all others are not packed.
    static constexpr uint8_t kAsNeeded = 0xFF;
    uint8_t packing = kAsNeeded;
    std::string sessionKey{};      // if set, everything after the handshake is encrypted
    std::string login{};           // over HTTP: Base64 of "user:password", which every request must have
    size_t largestBody = SIZE_MAX; // over HTTP: larger requests are refused, as some proxies do
    Commands refusal{};            // if set, the client gets this instead of the handshake, and is closed afterwards
    // Server::Send calls the client, which otherwise asks for news once a second. Tests whose clock stands still choose
    // themselves when the client asks.
    static inline bool callsByDefault = true;
    bool callsClient = callsByDefault;
};

// Faults that tests can cause at the next package with events.
enum class Fault {
    HangUp,         // the connection ends without an answer
    HangUpInAnswer, // the connection ends after the first bytes of the answer
    HangUpAfter,    // the connection ends after the answer
    Repeat,         // the server sends its last package again, as if the client had not received it
    EndSession,     // the server sends an empty package, which ends the session
};

class Server
{
public:
    // Answers an event. It is called on the server's thread, and may leave the commands empty. Events that arrive in
    // one package share the commands.
    using Answer = std::function<void(const S_Event& event, Commands& commands)>;

    explicit Server(Commands start = {}, Answer answer = {}, S_ServerOptions options = {});
    // Makes the first forms anew for each client, and as large as the client's screen wants them.
    template <std::invocable Start>
    explicit Server(Start start, Answer answer, S_ServerOptions options = {})
        : Server(std::function<Commands()>(std::move(start)), true, std::move(answer), std::move(options))
    {
    }
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    // The arguments with which a client finds the server: "-host=... -port=...", or the name of the shared memory.
    std::string GetStartText() const { return mWire->GetStartText(); }
    uint16_t GetPort() const;

    // The commands go out with the next package, before those of the answer. Any thread may call this at any time; a
    // client that waits for nothing gets them at once. Sizes in them fit the client of the thread's
    // own server; those of other threads fit the client that has connected last.
    void Send(Commands commands);
    void Next(Fault fault, size_t bytes = 8);
    // Waits for the next event. Its code is -1 when none came in that time.
    S_Event NextEvent(int milliseconds = 0);
    // A program that runs the client on one of its own threads can say here whether the client may still have something
    // under way. When it has not, and that thread asks for an event, NextEvent doesn't wait for one that can't come.
    using IsUnderWay = std::function<bool()>;
    void ShareThread(const std::shared_ptr<const IsUnderWay>& client) const;
    // Waits until the client was closed, or was disconnected for longer than the given time.
    void WaitForEnd(std::chrono::milliseconds patience = std::chrono::minutes(1));
    bool IsConnected() const { return mbConnected; }
    int32_t GetPackageCount() const { return mPackages; }

    // The last packages of the client, decrypted.
    struct S_Package
    {
        std::string prefix;
        int32_t counter = -2; // -2: the package has no counter
        C_Buffer body;
    };
    std::vector<S_Package> GetPackages();

private:
    Server(std::function<Commands()> start, bool isScaled, Answer answer, S_ServerOptions options);

    enum class ClientState { Expected, Here, Away, Gone };

    void Run();
    void Serve();
    bool Take(S_Incoming& incoming, S_Package& package);
    bool ShakeHands(const S_Package& package);
    Commands MakeStart(const S_Package& identity);
    void AddDataShot(std::span<const S_Event> events, Commands& commands);
    S_Event FindRecordedChoice(S_Event event) const;
    bool AnswerPackage(const S_Package& package);
    bool GoOn(std::vector<S_Event>& events, Commands& commands);
    bool SendPackage(Commands commands, size_t limit = SIZE_MAX);
    uint8_t ChoosePacking(size_t size) const;
    void SetClientState(ClientState state);
    Commands Greeting() const;

    const Answer mAnswer;
    const S_ServerOptions mOptions;
    const std::function<Commands()> mStart;
    const bool mbScaled;
    const std::unique_ptr<Wire> mWire;
    std::atomic<bool> mbConnected{false};
    std::atomic<int32_t> mPackages{0};

    enum { kWaitsForHello, kWaitsForIdentity, kRefuses, kServes } mPhase = kWaitsForHello;
    client::C_RC4Crypt mCipher;
    // True: the client is run by a test tool, which wants the server's state after each step.
    bool mbTested = false;
    bool mbOwesDataShot = false; // the state could not be sent yet, as a question went first
    int32_t mCounter = 0;        // the counter of the next package
    int32_t mClientCounter = -1; // the counter of the client's last new package
    S_Outgoing mLast;
    // A question to the client, and what happens after its answer.
    struct S_Question
    {
        int32_t request;
        Commands::Listen listen;
        Commands rest; // the commands to send after the answer
    };
    std::vector<S_Question> mQuestions;
    std::vector<S_Event> mUnanswered; // events whose answer was lost with the connection

    mutable std::mutex mLock;
    std::condition_variable mArrived;
    std::deque<Commands> mPending; // what Send has got since the last package
    std::deque<Fault> mFaults;
    size_t mFirstBytes = 0;
    std::deque<S_Event> mEvents;
    mutable std::weak_ptr<const IsUnderWay> mClientHere;
    mutable std::thread::id mClientThread;
    std::deque<S_Package> mRecent;
    ClientState mClientState = ClientState::Expected;
    bool mbClosesClient = false; // the last package closes the client
    EventReader mReader;
    std::thread mThread;
};

} // namespace sample
