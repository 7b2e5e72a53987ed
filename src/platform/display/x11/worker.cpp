/*
 * Runs tasks one at a time, in the order of the calls to Do. The destructor drops those that have
 * not begun and waits for the one that is running.
 */
#include "platform/display/x11/worker.h"

namespace platform::x11 {

Worker::~Worker()
{
    {
        const std::lock_guard guard(mLock);
        mbEnds = true;
        mTasks.clear();
    }
    mNews.notify_one();
    if (mThread.joinable())
        mThread.join();
}

void Worker::Do(Task task)
{
    {
        const std::lock_guard guard(mLock);
        mTasks.push_back(std::move(task));
        if (!mThread.joinable())
            mThread = std::thread([this] { Run(); });
    }
    mNews.notify_one();
}

void Worker::Run()
{
    std::unique_lock guard(mLock);
    for (;;) {
        mNews.wait(guard, [&] { return mbEnds || !mTasks.empty(); });
        if (mbEnds)
            return;
        const Task task = std::move(mTasks.front());
        mTasks.pop_front();
        // The lock is free during the task, so that Do can queue more meanwhile.
        guard.unlock();
        task();
        guard.lock();
    }
}

} // namespace platform::x11
