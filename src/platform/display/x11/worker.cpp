#include "platform/display/x11/worker.h"

namespace platform::x11 {

Worker::~Worker()
{
    {
        const std::lock_guard guard(mLock);
        mbEnds = true;
        mErrands.clear();
    }
    mNews.notify_one();
    if (mThread.joinable())
        mThread.join();
}

void Worker::Do(Errand errand)
{
    {
        const std::lock_guard guard(mLock);
        mErrands.push_back(std::move(errand));
        if (!mThread.joinable())
            mThread = std::thread([this] { Run(); });
    }
    mNews.notify_one();
}

void Worker::Run()
{
    std::unique_lock guard(mLock);
    for (;;) {
        mNews.wait(guard, [&] { return mbEnds || !mErrands.empty(); });
        if (mbEnds)
            return;
        const Errand errand = std::move(mErrands.front());
        mErrands.pop_front();
        guard.unlock();
        errand();
        guard.lock();
    }
}

} // namespace platform::x11
