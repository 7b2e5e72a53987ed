#include "platform/system/host_lock.h"

#include <linux/membarrier.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace platform {

namespace {

bool CallBarrier(int command)
{
    return syscall(SYS_membarrier, command, 0, 0) == 0;
}

// Without the system's memory barrier no thread becomes the host. The thread sanitizer does not know that barrier.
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

void HostLock::EnterSlowly()
{
    constexpr int kQuietVisits = 64;
    mLock.lock();
    if (mHost == 0 && HasBarrier())
        mHost = GetCurrentThreadId(); // the first thread becomes the host
    if (IsHost()) {
        if (++mVisitsOfHost == kQuietVisits)
            mIsOpen = true;
        return;
    }
    mVisitsOfHost = 0;
    if (!mIsOpen)
        return;
    mIsOpen = false;
    CallBarrier(MEMBARRIER_CMD_PRIVATE_EXPEDITED);
    while (const int depth = mInside.load(std::memory_order_acquire))
        mInside.wait(depth);
}

void HostLock::WakeGuest()
{
    std::atomic_thread_fence(std::memory_order_seq_cst);
    mInside.notify_all();
}

} // namespace platform
