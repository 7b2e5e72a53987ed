#include "platform/system/clock_state.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <dirent.h>
#include <unistd.h>

namespace platform {

namespace {

int64_t RealMicroseconds()
{
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::microseconds>(now).count();
}

// Is any thread but the caller running, or waiting for a disk?
bool IsAnyThreadRunning()
{
    DIR* tasks = opendir("/proc/self/task");
    if (!tasks)
        return false;
    const int self = gettid();
    bool runs = false;
    while (dirent* entry = readdir(tasks)) {
        const int thread = atoi(entry->d_name);
        if (thread == 0 || thread == self)
            continue;
        char path[64], line[512] = {};
        snprintf(path, sizeof path, "/proc/self/task/%d/stat", thread);
        if (FILE* file = fopen(path, "re")) {
            [[maybe_unused]] auto count = fread(line, 1, sizeof line - 1, file);
            fclose(file);
        }
        const char* name = strrchr(line, ')'); // the state follows the thread's name
        if (name && (name[2] == 'R' || name[2] == 'D')) {
            runs = true;
            break;
        }
    }
    closedir(tasks);
    return runs;
}

} // namespace

ClockState& ClockState::Get()
{
    static ClockState* state = new ClockState; // threads may outlive static objects
    return *state;
}

int64_t ClockState::Now() const
{
    return test ? mTestNow.load() : RealMicroseconds() + mSkew;
}

void ClockState::Add(Sleeper* sleeper)
{
    std::lock_guard lock(mLock);
    mSleepers.push_back(sleeper);
}

void ClockState::Remove(Sleeper* sleeper)
{
    {
        std::lock_guard lock(mLock);
        std::erase(mSleepers, sleeper);
    }
    if (test)
        JumpIfAllSleep();
}

void ClockState::WakeAll()
{
    std::lock_guard lock(mLock);
    for (Sleeper* sleeper : mSleepers)
        if (sleeper->mState == Sleeper::State::Asleep)
            sleeper->Wake();
}

void ClockState::Begin()
{
    mTestNow = Now();
    test = true;
    WakeAll(); // threads that sleep by real time change over to the test clock
}

void ClockState::End()
{
    mSkew = mTestNow - RealMicroseconds(); // keeps deadlines valid that were set under the test clock
    test = false;
    tickOffset = 0;
    WakeAll();
}

void ClockState::MoveTo(int64_t now)
{
    std::lock_guard lock(mLock);
    MoveLocked(now);
}

void ClockState::MoveBy(int64_t microseconds)
{
    std::lock_guard lock(mLock);
    MoveLocked(mTestNow + microseconds);
}

// A thread whose deadline has come counts as awake from now on, even if it has not woken up yet.
void ClockState::MoveLocked(int64_t now)
{
    mTestNow = now;
    ++activity;
    for (Sleeper* sleeper : mSleepers) {
        if (sleeper->mState == Sleeper::State::Asleep && sleeper->mDeadline <= now) {
            std::lock_guard sleeping(sleeper->mMutex);
            sleeper->mCondition.notify_one();
        }
    }
}

void ClockState::JumpIfAllSleep()
{
    std::lock_guard lock(mLock);
    const int64_t now = mTestNow;
    const bool allSleep = std::ranges::all_of(mSleepers, [now](const Sleeper* sleeper) {
        return sleeper->mState == Sleeper::State::Asleep && !sleeper->mWoken && sleeper->mDeadline > now;
    });
    if (allSleep && mChildren == 0)
        Jump();
}

void ClockState::ChildStarted()
{
    ++mChildren;
    ++activity;
}

void ClockState::ChildEnded()
{
    ++activity;
    if (--mChildren == 0 && test)
        JumpIfAllSleep();
}

uint64_t ClockState::JumpIfQuiet(uint64_t activityBefore)
{
    if (activity == activityBefore && !IsAnyThreadRunning()) {
        std::lock_guard lock(mLock);
        // A sleeper that is due is about to run, so the process is not quiet.
        const int64_t now = mTestNow;
        const bool due = std::ranges::any_of(mSleepers, [now](const Sleeper* sleeper) {
            return sleeper->mState == Sleeper::State::Asleep && (sleeper->mWoken || sleeper->mDeadline <= now);
        });
        if (!due && activity == activityBefore)
            Jump();
    }
    return activity;
}

void ClockState::Jump()
{
    if (!test || holds > 0)
        return;
    Deadline next = kNever;
    for (const Sleeper* sleeper : mSleepers)
        if (sleeper->mState == Sleeper::State::Asleep)
            next = std::min(next, sleeper->mDeadline.load());
    if (next != kNever && next > mTestNow)
        MoveLocked(next);
}

} // namespace platform
