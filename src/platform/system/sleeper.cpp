/*
 * Puts threads to sleep on a condition variable, or in ppoll when they also wait for descriptors,
 * and wakes them through one remembered flag, mWoken. Current finds or makes the calling thread's
 * sleeper, and tSleeperOwner retires it when the thread ends. SleepUntil chooses between real and
 * test time anew in each round, so a change of clock or an early return from a wait only costs
 * another round. ClockState knows each sleeper from its constructor on and counts the sleeps that
 * end.
 */
#include "platform/system/sleeper.h"

#include "platform/system/clock_state.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <ctime>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>
#include <vector>

namespace platform {

namespace {

// This pointer and the flag have no destructors, so they can still be read after tSleeperOwner is
// destroyed.
thread_local Sleeper* tSleeper = nullptr;
thread_local bool tEnding = false;

// Gives the thread's sleeper back when the thread ends.
struct SleeperOwner
{
    std::shared_ptr<Sleeper> sleeper;
    ~SleeperOwner()
    {
        // From here on Current must not put a new sleeper into this owner, which is being
        // destroyed; tEnding sends it to LateSleeper.
        tSleeper = nullptr;
        tEnding = true;
        if (sleeper)
            sleeper->Retire();
    }
};
thread_local SleeperOwner tSleeperOwner;

// Destructors of thread-local objects may still wait after the thread's sleeper is gone. The few sleepers that are made
// for them are kept for ever.
Sleeper* LateSleeper()
{
    static std::mutex lock;
    static auto* kept = new std::vector<std::shared_ptr<Sleeper>>;
    std::lock_guard guard(lock);
    return kept->emplace_back(std::make_shared<Sleeper>()).get();
}

} // namespace

Sleeper::Sleeper()
{
    ClockState::Get().Add(this);
}

Sleeper::~Sleeper()
{
    ClockState::Get().Remove(this);
    if (mEvent >= 0)
        close(mEvent);
}

void Sleeper::Adopt(std::shared_ptr<Sleeper> sleeper)
{
    tSleeperOwner.sleeper = std::move(sleeper);
    tSleeper = tSleeperOwner.sleeper.get();
}

Sleeper& Sleeper::Current()
{
    if (!tSleeper && tEnding)
        tSleeper = LateSleeper();
    else if (!tSleeper)
        Adopt(std::make_shared<Sleeper>());
    return *tSleeper;
}

// Other threads may still hold this sleeper, but for the clock the thread is gone.
void Sleeper::Retire()
{
    mState = State::Gone;
    ClockState::Get().Remove(this);
}

uint64_t Sleeper::WakeUps()
{
    return ClockState::Get().wakeUps;
}

void Sleeper::Wake()
{
    // A second Wake before the sleeper has used up the first one needs no system call.
    if (mWoken.exchange(true))
        return;
    // The sleeper sets its state before it looks at mWoken, so one of the two sees the other.
    switch (mState.load()) {
    case State::Awake:
    case State::Gone: return;
    case State::Asleep: {
        // The sleeper holds mMutex from its check of mWoken until the wait releases it, so the
        // notification can't fall between the two.
        std::lock_guard lock(mMutex);
        mCondition.notify_one();
        return;
    }
    case State::Polling: {
        const uint64_t one = 1;
        [[maybe_unused]] auto written = write(mEvent, &one, sizeof one);
        return;
    }
    }
}

bool Sleeper::SleepUntil(Deadline deadline)
{
    for (;;) {
        if (mWoken.exchange(false))
            return true;
        ClockState& clock = ClockState::Get();
        if (deadline != kNever && clock.Now() >= deadline)
            return false;
        if (clock.test)
            SleepUnderTest(deadline);
        else
            SleepReal(deadline);
    }
}

void Sleeper::SleepReal(Deadline deadline)
{
    std::unique_lock lock(mMutex);
    mState = State::Asleep;
    // If a test clock was set meanwhile, this returns without sleeping and SleepUntil chooses
    // again.
    if (!mWoken && !ClockState::Get().test) {
        if (deadline == kNever) {
            mCondition.wait(lock);
        } else {
            const auto rest = std::chrono::microseconds(deadline - ClockState::Get().Now());
            // The limit of a year keeps a very distant deadline from overflowing inside wait_for.
            // SleepUntil simply sleeps again afterwards.
            mCondition.wait_for(lock, std::min<std::chrono::microseconds>(rest, std::chrono::hours(24 * 365)));
        }
        ++ClockState::Get().wakeUps;
    }
    mState = State::Awake;
}

void Sleeper::SleepUnderTest(Deadline deadline)
{
    ClockState& clock = ClockState::Get();
    // Deadline and state must be set before the clock is asked to jump, as this thread may be the
    // last one to fall asleep.
    mDeadline = deadline;
    mState = State::Asleep;
    clock.JumpIfAllSleep();
    uint64_t activity = ++clock.activity;
    std::unique_lock lock(mMutex);
    while (!mWoken && clock.test && clock.Now() < deadline) {
        if (deadline == kNever) {
            mCondition.wait(lock);
        } else if (mCondition.wait_for(lock, std::chrono::milliseconds(clock.QuietTime())) == std::cv_status::timeout) {
            // Wake needs mMutex for a sleeping thread, so it is free while the clock decides.
            lock.unlock();
            activity = clock.JumpIfQuiet(activity);
            lock.lock();
        }
    }
    mState = State::Awake;
    ++clock.activity;
    ++clock.wakeUps;
}

int Sleeper::PollUntil(std::span<pollfd> descriptors, Deadline deadline)
{
    if (mEvent < 0)
        mEvent = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
    std::vector<pollfd> all(descriptors.begin(), descriptors.end());
    all.push_back({mEvent, POLLIN, 0});

    ClockState& clock = ClockState::Get();
    timespec rest{};
    if (deadline != kNever) {
        const int64_t left = std::max<int64_t>(0, deadline - clock.Now());
        // For example, 1,500,000 microseconds left become 1 second and 500,000,000 nanoseconds.
        rest = {left / 1'000'000, left % 1'000'000 * 1000};
    }
    mDeadline = kNever;
    mState = State::Polling;
    // A Wake that came before the state was Polling wrote nothing to mEvent, so ppoll would not
    // notice it.
    if (mWoken)
        rest = {}; // woken already: don't wait, but still report ready descriptors
    int ready = ppoll(all.data(), all.size(), deadline == kNever && !mWoken ? nullptr : &rest, nullptr);
    mState = State::Awake;
    ++clock.activity;
    ++clock.wakeUps;
    // mEvent is the last entry and not one of the caller's, so it is taken out of the count and
    // emptied for the next poll.
    if (ready > 0 && all.back().revents) {
        --ready;
        uint64_t count;
        [[maybe_unused]] auto taken = read(mEvent, &count, sizeof count);
    }
    if (ready <= 0) // else the next call reports the wake-up
        mWoken = false;
    for (size_t i = 0; i < descriptors.size(); ++i)
        descriptors[i].revents = ready > 0 ? all[i].revents : 0;
    return std::max(ready, 0);
}

} // namespace platform
