// A recursive lock for what one thread uses nearly all the time.
//
// That thread is the host: it comes and goes without the atomic operations that would cost more than most of what the
// lock guards. A guest first closes this way and makes sure that the host has seen it, which is slow. When no guest has
// come for a while, the host opens it again.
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
            EnterByDoor();
    }

    void unlock()
    {
        if (mInside.load(std::memory_order_relaxed) > 0 && IsHost())
            LeaveAsHost();
        else
            mDoor.unlock();
    }

private:
    bool IsHost() const { return mHost.load(std::memory_order_relaxed) == GetCurrentThreadId(); }

    bool EnterAsHost()
    {
        const int depth = mInside.load(std::memory_order_relaxed);
        if (depth == 0 && !mIsOpen.load(std::memory_order_relaxed))
            return false;
        mInside.store(depth + 1, std::memory_order_relaxed);
        // The compiler keeps the order; the guest sees to it that the processor did.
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

    void EnterByDoor();
    void WakeGuest();

    std::atomic<DWORD> mHost{0};
    std::atomic<int> mInside{0}; // how often the host has come in; only the host writes it
    std::atomic<bool> mIsOpen{false};
    // Guarded by the door.
    int mVisitsOfHost = 0; // since the last guest
    CRITICAL_SECTION mDoor;
};

// One that is never destroyed: threads may outlive static objects.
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
