#include "odbc/database_thread.h"

#include "base/client.h"

#include "platform/system/clock.h"
#include "platform/system/resources.h"
#include "platform/system/threads.h"

#include <atomic>
#include <optional>
#include <utility>

#include "odbc/running_statement.h"

namespace client {

struct C_DatabaseThread::S_Work
{
    std::function<void()> run;
    std::shared_ptr<Sleeper> asker;
    std::atomic<bool> hasBegun{false};
    std::atomic<bool> isDone{false};
    std::atomic<bool> isLeft{false}; // the caller has stopped waiting
};

namespace {

// Cancelling is repeated on a thread of its own, because some drivers block until the database has ended the statement.
template <class Work> void KeepEnding(std::shared_ptr<Work> work, std::shared_ptr<S_RunningPlace> place)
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

C_DatabaseThread::C_DatabaseThread()
    : mPlace(std::make_shared<S_RunningPlace>())
    , mThread([this] { Run(); })
{
}

C_DatabaseThread::~C_DatabaseThread()
{
    {
        const std::scoped_lock guard(mLock);
        mbEnds = true;
    }
    mNews.notify_one();
    if (mThread.joinable())
        mThread.join();
}

void C_DatabaseThread::Run()
{
    SetThreadName("Quarn.DatabaseThread");
    C_RunningStatement::SetPlace(mPlace);
    std::shared_ptr<C_DatabaseThread> self; // declared first, so that it is released after the lock
    std::unique_lock guard(mLock);
    for (;;) {
        mNews.wait(guard, [this] { return mbEnds || !mWaiting.empty(); });
        if (mWaiting.empty()) {
            self = std::move(mSelf);
            return;
        }
        const std::shared_ptr<S_Work> work = std::move(mWaiting.front());
        mWaiting.pop_front();
        mbBusy = true;
        guard.unlock();
        work->hasBegun = true;
        {
            const ClockHold hold;
            work->run();
        }
        work->run = nullptr; // frees what the function owns, before the caller continues
        guard.lock();
        mbBusy = false;
        work->isDone = true;
        work->asker->Wake();
    }
}

std::shared_ptr<C_DatabaseThread::S_Work> C_DatabaseThread::Begin(std::function<void()> run)
{
    const auto work = std::make_shared<S_Work>();
    // Error texts are written in the language of the caller's thread.
    work->run = [run = std::move(run), language = GetThreadUILanguage()] {
        SetThreadUILanguage(language);
        run();
    };
    work->asker = Sleeper::Current().shared_from_this();
    {
        const std::scoped_lock guard(mLock);
        mWaiting.push_back(work);
    }
    mNews.notify_one();
    return work;
}

C_DatabaseThread::Outcome C_DatabaseThread::Wait(const std::shared_ptr<S_Work>& work,
                                                 const std::function<bool(uint32_t)>& keepWaiting)
{
    constexpr DWORD kStep = 50;       // in ms, between two calls of keepWaiting
    constexpr DWORD kPatience = 5000; // in ms, for the driver to end a statement
    const DWORD start = GetTickCount();
    std::optional<DWORD> end; // when keepWaiting returned false
    while (!work->isDone) {
        Sleeper::Current().PollUntil({}, DeadlineAfter(kStep));
        const DWORD now = GetTickCount();
        if (work->isDone)
            break;
        if (mPlace->isLost || (end && now - *end >= kPatience)) {
            work->isLeft = true;
            Remove(work); // it may still wait in the queue and must not run later
            Leave();
            return Outcome::GivenUp;
        }
        if (work->hasBegun && mPlace->isOverdue)
            return Outcome::Late;
        if (end || keepWaiting(now - start))
            continue;
        if (Remove(work))
            return Outcome::GivenUp;
        KeepEnding(work, mPlace);
        end = now;
    }
    return Outcome::Done;
}

// False when the work has begun already.
bool C_DatabaseThread::Remove(const std::shared_ptr<S_Work>& work)
{
    const std::scoped_lock guard(mLock);
    return std::erase(mWaiting, work) > 0;
}

void C_DatabaseThread::Leave()
{
    {
        const std::scoped_lock guard(mLock);
        mbEnds = true;
        if (mThread.joinable()) {
            mThread.detach();
            mSelf = shared_from_this();
        }
    }
    mNews.notify_one();
}

bool C_DatabaseThread::IsLeft()
{
    const std::scoped_lock guard(mLock);
    return mbEnds;
}

bool C_DatabaseThread::IsIdle()
{
    const std::scoped_lock guard(mLock);
    return !mbBusy && mWaiting.empty();
}

bool C_DatabaseThread::IsOverdue() const
{
    return mPlace->isOverdue;
}

} // namespace client
