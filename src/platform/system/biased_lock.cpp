#include "platform/system/biased_lock.h"

#include <linux/membarrier.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace platform {

namespace {

bool CallBarrier(int command)
{
    return syscall(SYS_membarrier, command, 0, 0) == 0;
}

// Without the system's memory barrier no thread becomes the owner. The thread sanitizer does not know that barrier.
bool HasBarrier()
{
#ifdef __SANITIZE_THREAD__
    return false;
#else
    static const bool has = CallBarrier(MEMBARRIER_CMD_REGISTER_PRIVATE_EXPEDITED);
    return has;
#endif
}

} // namespace

void BiasedLock::EnterSlowly()
{
    constexpr int kQuietVisits = 64;
    mLock.lock();
    if (mOwner == 0 && HasBarrier())
        mOwner = GetCurrentThreadId(); // the first thread becomes the owner
    if (IsOwner()) {
        if (++mOwnerVisits == kQuietVisits)
            mIsBiased = true;
        return;
    }
    mOwnerVisits = 0;
    if (!mIsBiased)
        return;
    mIsBiased = false;
    CallBarrier(MEMBARRIER_CMD_PRIVATE_EXPEDITED);
    while (const int depth = mOwnerDepth.load(std::memory_order_acquire))
        mOwnerDepth.wait(depth);
}

void BiasedLock::WakeOthers()
{
    std::atomic_thread_fence(std::memory_order_seq_cst);
    mOwnerDepth.notify_all();
}

} // namespace platform
