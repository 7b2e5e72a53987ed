// How a thread of the layer sleeps: on one condition, until another thread wakes it or its deadline on the clock has
// come. Message queues, events, timers and locks all wait through it, so an idle program has no wake-ups.
#pragma once

#include "platform/system/types.h"

#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <span>

struct pollfd;

namespace platform {

// A time in microseconds on the clock (Clock::Now).
using Deadline = int64_t;
inline constexpr Deadline kNever = INT64_MAX;

// The time in so many milliseconds; INFINITE gives kNever.
Deadline DeadlineAfter(DWORD milliseconds);

// Each thread has one. Code that waits for something has the form
//
//     while (!ready)                          // looked at under its own lock
//         if (!Sleeper::Current().SleepUntil(deadline))
//             break;                          // too late
//
// and the thread that makes it ready calls Wake afterwards. An early wake-up is remembered, and one that was meant for
// another wait may come as well, so the condition is checked again after each sleep. Between this check and the sleep
// the thread must not call anything that uses up wake-ups (Sleep, waits for handles). Locks are allowed, because they
// give wake-ups back.
class Sleeper : public std::enable_shared_from_this<Sleeper>
{
public:
    static Sleeper& Current();

    // May be called from any thread; it is cheap when the thread has been woken already. Keep a shared_ptr
    // (shared_from_this) to wake another thread: when that has ended, nothing happens.
    void Wake();

    // Returns true when woken, false when the deadline has come.
    bool SleepUntil(Deadline deadline);

    // As SleepUntil, but also ends when one of the descriptors is ready. The answer is poll's count of ready
    // descriptors, 0 when woken or too late. Under a test clock the deadline keeps real time.
    int PollUntil(std::span<pollfd> descriptors, Deadline deadline);

    // How often threads of this process came out of a sleep.
    static uint64_t WakeUps();

    // Called when the thread ends.
    void Retire();

    // Gives the calling thread a sleeper that its creator made, so that the test clock knew of the thread before it
    // ran.
    static void Adopt(std::shared_ptr<Sleeper> sleeper);

    Sleeper();
    ~Sleeper();
    Sleeper(const Sleeper&) = delete;
    Sleeper& operator=(const Sleeper&) = delete;

private:
    friend class ClockState;

    enum class State { Awake, Asleep, Polling, Gone };

    void SleepReal(Deadline deadline);
    void SleepUnderTest(Deadline deadline);

    std::mutex mMutex;
    std::condition_variable mCondition;
    std::atomic<bool> mWoken{false};
    std::atomic<State> mState{State::Awake};
    std::atomic<Deadline> mDeadline{kNever};
    std::atomic<int> mEvent{-1}; // made when the thread first waits for descriptors
};

} // namespace platform
