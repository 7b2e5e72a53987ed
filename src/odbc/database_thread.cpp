#include "odbc/database_thread.h"

#include "base/client.h"

#include "platform/system/clock.h"
#include "platform/system/resources.h"
#include "platform/system/threads.h"

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>

#include "odbc/running_statement.h"

namespace client {

namespace {

constexpr DWORD kStep = 50; // ms between two questions

struct S_Work
{
    std::function<void()> run;
    std::shared_ptr<Sleeper> asker;
    std::atomic<bool> isDone{false};
    std::atomic<bool> isLeft{false}; // nobody waits for it any more
};

class C_DatabaseThread
{
public:
    C_DatabaseThread()
        : mThread([this] { Run(); })
    {
    }
    ~C_DatabaseThread()
    {
        EndWhenIdle();
        if (mThread.joinable())
            mThread.join();
    }
    C_DatabaseThread(const C_DatabaseThread&) = delete;
    C_DatabaseThread& operator=(const C_DatabaseThread&) = delete;

    void Add(std::shared_ptr<S_Work> work)
    {
        {
            const std::scoped_lock guard(mLock);
            mWaiting.push_back(std::move(work));
        }
        mNews.notify_one();
    }
    void EndWhenIdle()
    {
        {
            const std::scoped_lock guard(mLock);
            mbEnds = true;
        }
        mNews.notify_one();
    }
    // Nobody waits for its end: it belongs to itself from now on.
    void Leave(std::shared_ptr<C_DatabaseThread> self)
    {
        const std::scoped_lock guard(mLock);
        mbEnds = true;
        if (mThread.joinable()) {
            mThread.detach();
            mSelf = std::move(self);
        }
        mNews.notify_one();
    }
    const std::shared_ptr<S_RunningPlace>& GetPlace() const { return mPlace; }
    // False: it began already.
    bool Remove(const std::shared_ptr<S_Work>& work)
    {
        const std::scoped_lock guard(mLock);
        return std::erase(mWaiting, work) > 0;
    }

private:
    void Run()
    {
        SetThreadName("Quarn.DatabaseThread");
        C_RunningStatement::SetPlace(mPlace);
        std::shared_ptr<C_DatabaseThread> self; // goes after the lock
        std::unique_lock guard(mLock);
        for (;;) {
            mNews.wait(guard, [this] { return mbEnds || !mWaiting.empty(); });
            if (mWaiting.empty()) {
                self = std::move(mSelf);
                return;
            }
            const std::shared_ptr<S_Work> work = std::move(mWaiting.front());
            mWaiting.pop_front();
            guard.unlock();
            {
                const ClockHold hold;
                work->run();
            }
            work->run = nullptr; // what it owns ends here
            work->isDone = true;
            work->asker->Wake();
            guard.lock();
        }
    }

    std::mutex mLock;
    std::condition_variable mNews;
    std::deque<std::shared_ptr<S_Work>> mWaiting;
    bool mbEnds = false;
    const std::shared_ptr<S_RunningPlace> mPlace = std::make_shared<S_RunningPlace>();
    std::shared_ptr<C_DatabaseThread> mSelf;
    std::thread mThread;
};

std::mutex g_ThreadLock;
std::shared_ptr<C_DatabaseThread> g_Thread;

std::shared_ptr<C_DatabaseThread> GetThread()
{
    const std::scoped_lock guard(g_ThreadLock);
    if (!g_Thread)
        g_Thread = std::make_shared<C_DatabaseThread>();
    return g_Thread;
}

// Some drivers ask the database to end the statement, and wait for it.
void KeepEnding(std::shared_ptr<S_Work> work, std::shared_ptr<S_RunningPlace> place)
{
    constexpr std::chrono::milliseconds kAgain(100);
    std::thread([work = std::move(work), place = std::move(place), kAgain] {
        while (!work->isDone && !work->isLeft) {
            C_RunningStatement::End(*place, work->isDone);
            std::this_thread::sleep_for(kAgain);
        }
    }).detach();
}

} // namespace

bool WorkOnDatabases(std::function<void()> run, const std::function<bool(uint32_t)>& keepWaiting)
{
    constexpr uint32_t kPatience = 5000; // ms for a driver to end a statement
    const auto work = std::make_shared<S_Work>();
    // What went wrong is told in the language of whoever asked.
    work->run = [run = std::move(run), language = GetThreadUILanguage()] {
        SetThreadUILanguage(language);
        run();
    };
    work->asker = Sleeper::Current().shared_from_this();
    const std::shared_ptr<C_DatabaseThread> owner = GetThread();
    C_DatabaseThread& thread = *owner;
    thread.Add(work);
    const DWORD start = GetTickCount();
    std::optional<DWORD> end; // when it was given up
    while (!work->isDone) {
        Sleeper::Current().PollUntil({}, DeadlineAfter(kStep));
        const DWORD now = GetTickCount();
        if (work->isDone)
            break;
        const bool isOverdue = thread.GetPlace()->isOverdue;
        if (end || isOverdue) {
            if (!isOverdue && now - *end < kPatience)
                continue;
            work->isLeft = true;
            thread.Remove(work); // it may wait for that of somebody else, and must not be done later
            const std::scoped_lock guard(g_ThreadLock);
            if (g_Thread == owner)
                g_Thread = nullptr;
            thread.Leave(owner);
            return false;
        }
        if (keepWaiting(now - start))
            continue;
        if (thread.Remove(work))
            return false;
        KeepEnding(work, thread.GetPlace());
        end = now;
    }
    return true;
}

void EndDatabaseThread()
{
    const std::scoped_lock guard(g_ThreadLock);
    g_Thread = nullptr;
}

} // namespace client
