// Databases may take their time, and some never answer. Each connection has a thread of its own, so that nobody waits
// for the database of somebody else, and the thread that asks stays alive for its user.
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
    ~C_DatabaseThread(); // when all work is done
    C_DatabaseThread(const C_DatabaseThread&) = delete;
    C_DatabaseThread& operator=(const C_DatabaseThread&) = delete;

    // One piece of work follows the other. It owns whatever it uses, since it may go on when nobody waits any more.
    struct S_Work;
    std::shared_ptr<S_Work> Begin(std::function<void()> run);

    // Late: the time limit of a statement is over and the driver has not ended it yet; what comes next waits for it.
    // Given up: nobody wants the result, or the driver will never be ready.
    enum class Outcome { Done, Late, GivenUp };
    // Meanwhile keepWaiting is asked again and again, with the milliseconds since the beginning; false ends what the
    // driver does.
    Outcome Wait(const std::shared_ptr<S_Work>& work, const std::function<bool(uint32_t milliseconds)>& keepWaiting);

    bool IsIdle();
    // A driver that does not react is left behind: nobody waits for its end.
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
    std::shared_ptr<C_DatabaseThread> mSelf; // once it is left
    std::thread mThread;
};

} // namespace client
