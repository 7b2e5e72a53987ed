// How a thread of the layer sleeps: on one condition, until somebody wakes it or its deadline on the clock has come.
// Message queues, events, timers and locks all wait through it, so an idle program has no wake-ups.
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

// Now plus a number of milliseconds; INFINITE gives kNever.
Deadline DeadlineAfter(DWORD milliseconds);

// One for each thread. Whoever waits for something writes
//
//     while (!ready)                          // looked at under its own lock
//         if (!Sleeper::Current().SleepUntil(deadline))
//             break;                          // too late
//
// and whoever makes it ready calls Wake afterwards. A wake-up that comes early is remembered, and one that was meant
// for something else may come as well; so the question is asked again after each sleep. Between the question and the
// sleep nothing may wait that uses wake-ups up (Sleep, waits for handles); locks may, since they give them back.
class Sleeper : public std::enable_shared_from_this<Sleeper>
{
public:
    static Sleeper& Current();

    // From any thread; cheap when a wake-up waits already. Keep a shared_ptr (shared_from_this) to wake another thread:
    // it may have ended, and then nothing happens.
    void Wake();

    // True when woken, false when the deadline has come.
    bool SleepUntil(Deadline deadline);

    // As SleepUntil, but also ends when one of the descriptors is ready. The answer is poll's count of ready
    // descriptors, 0 when woken or too late. Under a test clock the deadline keeps real time.
    int PollUntil(std::span<pollfd> descriptors, Deadline deadline);

    // How often threads of this process came out of a sleep.
    static uint64_t WakeUps();

    // The thread ends.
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
