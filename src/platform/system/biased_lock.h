// A recursive lock for data that one thread uses nearly all the time.
//
// That thread is the owner. While the lock is biased, the owner enters and leaves without atomic operations, which
// would take longer than most of what the lock guards. Another thread first ends the bias and makes sure that the owner
// has seen it, which is slow. When no other thread has come for a while, the owner biases the lock again.
#pragma once

#include "platform/system/threads.h"

#include <atomic>

namespace platform {

class BiasedLock
{
public:
    constexpr BiasedLock() = default;
    BiasedLock(const BiasedLock&) = delete;
    BiasedLock& operator=(const BiasedLock&) = delete;

    void lock()
    {
        if (!IsOwner() || !EnterAsOwner())
            EnterSlowly();
    }

    void unlock()
    {
        if (mOwnerDepth.load(std::memory_order_relaxed) > 0 && IsOwner())
            LeaveAsOwner();
        else
            mLock.unlock();
    }

private:
    bool IsOwner() const { return mOwner.load(std::memory_order_relaxed) == GetCurrentThreadId(); }

    bool EnterAsOwner()
    {
        const int depth = mOwnerDepth.load(std::memory_order_relaxed);
        if (depth == 0 && !mIsBiased.load(std::memory_order_relaxed))
            return false;
        mOwnerDepth.store(depth + 1, std::memory_order_relaxed);
        // This fence keeps the order only for the compiler. For the processor the other thread's barrier does it.
        std::atomic_signal_fence(std::memory_order_seq_cst);
        if (depth > 0 || mIsBiased.load(std::memory_order_relaxed))
            return true;
        LeaveAsOwner();
        return false;
    }

    void LeaveAsOwner()
    {
        const int depth = mOwnerDepth.load(std::memory_order_relaxed) - 1;
        mOwnerDepth.store(depth, std::memory_order_release);
        std::atomic_signal_fence(std::memory_order_seq_cst);
        if (depth == 0 && !mIsBiased.load(std::memory_order_relaxed))
            WakeOthers();
    }

    void EnterSlowly();
    void WakeOthers();

    std::atomic<DWORD> mOwner{0};
    std::atomic<int> mOwnerDepth{0}; // how often the owner has entered; only the owner writes it
    std::atomic<bool> mIsBiased{false};
    // Guarded by mLock.
    int mOwnerVisits = 0; // since another thread last entered
    CRITICAL_SECTION mLock;
};

// A BiasedLock that is never destroyed, because threads may outlive static objects.
union LastingLock {
    BiasedLock it;
    constexpr LastingLock()
        : it()
    {
    }
    ~LastingLock() {}
    void lock() { it.lock(); }
    void unlock() { it.unlock(); }
};

} // namespace platform
