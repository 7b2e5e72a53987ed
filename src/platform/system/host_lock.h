// A recursive lock for data that one thread uses nearly all the time.
//
// That thread is the host: it enters and leaves without the atomic operations, which would cost more than most of what
// the lock guards. Every other thread is a guest, which first closes this quick way and makes sure that the host has
// seen it. That is slow. When no guest has come for a while, the host opens the quick way again.
#pragma once

#include "platform/system/threads.h"

#include <atomic>

namespace platform {

class HostLock
{
public:
    constexpr HostLock() = default;
    HostLock(const HostLock&) = delete;
    HostLock& operator=(const HostLock&) = delete;

    void lock()
    {
        if (!IsHost() || !EnterAsHost())
            EnterSlowly();
    }

    void unlock()
    {
        if (mInside.load(std::memory_order_relaxed) > 0 && IsHost())
            LeaveAsHost();
        else
            mLock.unlock();
    }

private:
    bool IsHost() const { return mHost.load(std::memory_order_relaxed) == GetCurrentThreadId(); }

    bool EnterAsHost()
    {
        const int depth = mInside.load(std::memory_order_relaxed);
        if (depth == 0 && !mIsOpen.load(std::memory_order_relaxed))
            return false;
        mInside.store(depth + 1, std::memory_order_relaxed);
        // This fence keeps the order only for the compiler. For the processor the guest's barrier does it.
        std::atomic_signal_fence(std::memory_order_seq_cst);
        if (depth > 0 || mIsOpen.load(std::memory_order_relaxed))
            return true;
        LeaveAsHost();
        return false;
    }

    void LeaveAsHost()
    {
        const int depth = mInside.load(std::memory_order_relaxed) - 1;
        mInside.store(depth, std::memory_order_release);
        std::atomic_signal_fence(std::memory_order_seq_cst);
        if (depth == 0 && !mIsOpen.load(std::memory_order_relaxed))
            WakeGuest();
    }

    void EnterSlowly();
    void WakeGuest();

    std::atomic<DWORD> mHost{0};
    std::atomic<int> mInside{0}; // how often the host has come in; only the host writes it
    std::atomic<bool> mIsOpen{false};
    // Guarded by mLock.
    int mVisitsOfHost = 0; // visits since the last guest
    CRITICAL_SECTION mLock;
};

// A HostLock that is never destroyed, because threads may outlive static objects.
union LastingLock {
    HostLock it;
    constexpr LastingLock()
        : it()
    {
    }
    ~LastingLock() {}
    void lock() { it.lock(); }
    void unlock() { it.unlock(); }
};

} // namespace platform
