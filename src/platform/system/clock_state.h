// What the clock and the sleepers share. Only clock.cpp and sleeper.cpp include this.
#pragma once

#include "platform/system/sleeper.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <vector>

namespace platform {

class ClockState
{
public:
    static ClockState& Get();

    int64_t Now() const;

    void Add(Sleeper* sleeper);
    void Remove(Sleeper* sleeper);

    // --- Only under a test clock ---
    void Begin();
    void End();
    void MoveTo(int64_t now);
    void MoveBy(int64_t microseconds);
    // A thread calls this when it goes to sleep. The clock jumps if no thread is awake.
    void JumpIfAllSleep();
    // A sleeper calls this whenever QuietTime() has passed. The clock jumps if the process did nothing meanwhile.
    // Returns the count of activities, which the sleeper passes the next time.
    uint64_t JumpIfQuiet(uint64_t activityBefore);
    // How long the process has to be quiet, in real milliseconds. It takes longer while child processes run.
    int QuietTime() const { return mChildren > 0 ? 1000 : 20; }

    void ChildStarted();
    void ChildEnded();

    std::atomic<bool> test{false};
    std::atomic<uint64_t> activity{0};
    std::atomic<int> holds{0};
    std::atomic<int64_t> tickOffset{0}; // microseconds from Now to the tick count
    std::atomic<int64_t> utcOffset{0};  // 100 ns steps from Now * 10 to the date, under a test clock
    std::atomic<uint64_t> wakeUps{0};

private:
    void Jump();
    void MoveLocked(int64_t now);
    void WakeAll();

    std::mutex mLock;
    std::vector<Sleeper*> mSleepers;
    std::atomic<int> mChildren{0};
    std::atomic<int64_t> mTestNow{0};
    std::atomic<int64_t> mSkew{0}; // how far test clocks have run ahead of real time
};

} // namespace platform
