// Threads, locks, events and waits.
#pragma once

#include "platform/system/errors.h"
#include "platform/system/sleeper.h"
#include "platform/system/types.h"

#include <atomic>
#include <functional>
#include <mutex>
#include <span>
#include <vector>

namespace platform {

// --- The current thread ---------------------------------------------------------------------------------------------

// 0 until the number is asked for.
extern constinit thread_local DWORD tThreadId;
DWORD NumberThisThread();

inline DWORD GetCurrentThreadId()
{
    return tThreadId ? tThreadId : NumberThisThread();
}

// --- Critical sections ----------------------------------------------------------------------------------------------

// A recursive lock. Waiting for it counts as sleeping, so the test clock can move on while its owner sleeps.
class CRITICAL_SECTION
{
public:
    CRITICAL_SECTION() = default;
    CRITICAL_SECTION(const CRITICAL_SECTION&) = delete;
    CRITICAL_SECTION& operator=(const CRITICAL_SECTION&) = delete;

    void lock()
    {
        if (!try_lock())
            Wait();
    }

    bool try_lock()
    {
        const DWORD self = GetCurrentThreadId();
        // Only this thread writes its own number, so a relaxed read of it is never out of date.
        if (mOwner.load(std::memory_order_relaxed) == self) {
            ++mDepth;
            return true;
        }
        DWORD nobody = 0;
        if (!mOwner.compare_exchange_strong(nobody, self))
            return false;
        mDepth = 1;
        return true;
    }

    void unlock()
    {
        if (--mDepth > 0)
            return;
        mOwner = 0;
        if (mWaiting != 0)
            WakeNext();
    }

private:
    void Wait();
    void WakeNext();

    std::atomic<DWORD> mOwner{0};
    int mDepth = 0;
    std::atomic<int> mWaiting{0};
    std::mutex mWaitersLock;
    std::vector<std::shared_ptr<Sleeper>> mWaiters;
};

// --- Handles --------------------------------------------------------------------------------------------------------

// Events, threads, processes, files and mappings share one table.
BOOL CloseHandle(HANDLE handle);

// --- Events ---------------------------------------------------------------------------------------------------------

HANDLE CreateEvent(void* security, BOOL manualReset, BOOL signalled);
BOOL SetEvent(HANDLE event);

// --- Waits ----------------------------------------------------------------------------------------------------------

inline constexpr DWORD WAIT_OBJECT_0 = 0;
inline constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;

DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds);
// Returns 0 + index of the first signalled handle, 258 on time-out.
DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds);

// The same, but the wait also ends when `reason` returns true: for something that only the caller can see, such as a
// new message in its queue. `reason` is called before each sleep, without any lock held, and the thread that makes it
// true wakes this thread's Sleeper. The answer is then the number of handles.
DWORD WaitForHandlesOr(std::span<const HANDLE> handles, bool all, Deadline deadline,
                       const std::function<bool()>& reason);

// --- Threads --------------------------------------------------------------------------------------------------------

using LPTHREAD_START_ROUTINE = DWORD (*)(void* argument);
inline constexpr DWORD CREATE_SUSPENDED = 4;

// The handle is signalled when the thread ends.
HANDLE CreateThread(void* security, size_t stackSize, LPTHREAD_START_ROUTINE start, void* argument, DWORD flags,
                    DWORD* id);
// Starts a thread that was created suspended. Returns the former count of suspensions, 0xFFFFFFFF on failure.
DWORD ResumeThread(HANDLE thread);
BOOL GetExitCodeThread(HANDLE thread, DWORD* exitCode);
// Names the calling thread for debuggers; at most 15 bytes count.
void SetThreadName(const char* name);

} // namespace platform
