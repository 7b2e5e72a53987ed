// Databases may be slow, and some never answer. Each connection therefore has a thread of its own, so that no request
// waits for another database, and the thread that asks can keep the user interface alive.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

namespace client {

struct S_RunningPlace;

class C_DatabaseThread : public std::enable_shared_from_this<C_DatabaseThread>
{
public:
    C_DatabaseThread();
    ~C_DatabaseThread(); // waits until all work is done
    C_DatabaseThread(const C_DatabaseThread&) = delete;
    C_DatabaseThread& operator=(const C_DatabaseThread&) = delete;

    // Requests are carried out one after the other. `run` must own everything it uses, since it may continue when the
    // caller no longer waits.
    struct S_Work;
    std::shared_ptr<S_Work> Begin(std::function<void()> run);

    // Late: the statement's time limit is over, but the driver has not ended it yet; later requests wait for that.
    // GivenUp: the caller cancelled the request, or the driver does not react any more.
    enum class Outcome { Done, Late, GivenUp };
    // Calls keepWaiting repeatedly with the milliseconds since the start of the wait. When it returns false, the
    // running statement is cancelled.
    Outcome Wait(const std::shared_ptr<S_Work>& work, const std::function<bool(uint32_t milliseconds)>& keepWaiting);

    bool IsIdle();
    // Gives up the thread of a driver that does not react, without waiting for its end.
    void Leave();
    bool IsLeft();
    bool IsOverdue() const;

private:
    void Run();
    bool Remove(const std::shared_ptr<S_Work>& work);

    std::mutex mLock;
    std::condition_variable mNews;
    std::deque<std::shared_ptr<S_Work>> mWaiting;
    bool mbBusy = false;
    bool mbEnds = false;
    const std::shared_ptr<S_RunningPlace> mPlace;
    std::shared_ptr<C_DatabaseThread> mSelf; // keeps this object alive after Leave
    std::thread mThread;
};

} // namespace client
