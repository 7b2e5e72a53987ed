// A runtime server in one object: it takes one client, shakes hands, shows what it is told, and keeps what the client reports.
// It lives on a thread of its own, so that a test or a demonstration runs the client's windows on its own thread.
#pragma once

#include "sample/events.h"
#include "sample/form.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

namespace sample {

class Server
{
public:
    // Answers the events of one package. Called on the server's thread; nothing to say is an empty answer.
    using Answer = std::function<void(const std::vector<S_Event>& events, Commands& commands)>;

    explicit Server(Commands start = {}, Answer answer = {}, int32_t protocol = kProtocol);
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    uint16_t GetPort() const { return mPort; }

    // Sent with the answer to whatever comes next.
    void Send(Commands commands);
    // The next event, or one with code -1 after that time.
    S_Event NextEvent(int milliseconds = 0);
    // Until the client has gone.
    void WaitForEnd() { mThread.join(); }
    bool IsConnected() const { return mbConnected; }
    int32_t GetPackageCount() const { return mPackages; }
    void Remember(const std::vector<Element>& elements); // their kinds, to read their events

private:
    void Run(Commands start);
    bool ShakeHands();
    bool ReadBytes(void* target, size_t n);
    bool ReadPackage(C_Buffer& body);
    void SendPackage(const C_Buffer& body);
    void Serve();

    const Answer mAnswer;
    const int32_t mProtocol;
    int mListener = -1;
    int mSocket = -1;
    uint16_t mPort = 0;
    std::atomic<bool> mbConnected{false};
    std::atomic<int32_t> mPackages{0};
    bool mbCounted = false;
    int32_t mCounter = 0;

    std::mutex mLock;
    std::condition_variable mArrived;
    std::deque<Commands> mPending;
    std::deque<S_Event> mEvents;
    ElementTypes mTypes;
    std::thread mThread;
};

} // namespace sample
