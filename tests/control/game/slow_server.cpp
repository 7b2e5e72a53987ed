/*
 * Plays a user and a slow server against one client, on the clock of the test stage. A step hands
 * its deeds to Do, LiveFor lets the time pass in small pieces, and GoOn carries out a deed once
 * its pause has run out. While the client waits for an answer, KeepWaiting enters LiveFor again,
 * which takes deeds from the same queue. Start must come first, as it creates the client.
 */
#include "tests/control/game/slow_server.h"

#include "tests/control/game/hand.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace game {

SlowServer::~SlowServer()
{
    // The step that GoOnInLoops leaves with the screen refers to this object and must not outlive
    // it.
    platform::Screen().DropSteps();
}

std::string SlowServer::Play(const Steps& steps)
{
    for (const uint32_t step : steps) {
        // Fresh dice for each step: its draws do not depend on how many the steps before it took.
        mDice = Dice(step);
        Step();
        if (!mFault.empty())
            break;
    }
    return mFault;
}

void SlowServer::Start(const sample::Commands& commands, int width, int height)
{
    const sample::Server greeter(commands);
    mRun.emplace(greeter, width, height);
    auto wire = std::make_unique<Wire>(*this);
    wire->Know(commands.GetNews());
    mRun->Controller().TakeTransport(std::move(wire));
    platform::Screen().Run();
    mStage.Clock().Advance(1000); // the user looks at the form
    GoOnInLoops();
}

// --- The server -----------------------------------------------------------------------------------------------------

void SlowServer::Hear(const sample::S_Event& event)
{
    Tell("    The server hears " + testing::PrintToString(event));
    Learn(event);
}

uint32_t SlowServer::ChooseDelay()
{
    constexpr uint32_t kDelays[] = {50, 200, 500};
    return mDice.Pick(kDelays);
}

void SlowServer::KeepWaiting()
{
    const uint32_t delay = ChooseDelay();
    Tell("    The server needs " + std::to_string(delay) + " ms.");
    LiveFor(delay, true);
    Tell("    The server answers.");
}

// --- The user -------------------------------------------------------------------------------------------------------

void SlowServer::Do(std::vector<S_Deed> deeds, uint32_t timeToSee)
{
    mDeeds = std::move(deeds);
    // Each pause must be above 0, since LiveFor(0) does nothing and the queue would never get
    // shorter.
    while (!mDeeds.empty())
        LiveFor(mDeeds.front().pause);
    LiveFor(timeToSee);
}

void SlowServer::LiveFor(uint32_t time, bool isWaiting)
{
    const uint32_t begin = platform::GetTickCount();
    while (platform::GetTickCount() - begin < time) {
        GoOn(time - (platform::GetTickCount() - begin), isWaiting);
        if (isWaiting) {
            ActAhead();
            mRun->Controller().ContinueWaiting(FD_READ, platform::GetTickCount() - begin);
        } else {
            platform::Screen().Run();
        }
    }
}

void SlowServer::GoOn(uint32_t longest, bool isWaiting)
{
    constexpr uint32_t kLook = 50;
    // Never more than the pause, which is unsigned and would wrap below 0: 120 ms pass as 50, 50
    // and 20, then the deed is due.
    const uint32_t step = std::min({longest, kLook, mDeeds.empty() ? kLook : mDeeds.front().pause});
    mStage.Clock().Advance(step);
    if (mDeeds.empty() || (isWaiting && mDeeds.front().isPatient) || (mDeeds.front().pause -= step) > 0)
        return;
    const S_Deed deed = std::move(mDeeds.front());
    // Removed before it acts, because the deed may call Stop, or lead to a nested GoOn that would
    // find it again.
    mDeeds.erase(mDeeds.begin());
    deed.act();
}

// Menus and drags have message loops of their own, in which the user must continue.
void SlowServer::GoOnInLoops()
{
    platform::Screen().Later([this] {
        // Registered again first, so that a loop opened by the deed below finds a next step, too.
        GoOnInLoops();
        constexpr uint32_t kMoment = 50, kTimeToSee = 1000;
        if (!mDeeds.empty())
            return GoOn(kMoment, false);
        mStage.Clock().Advance(kTimeToSee);
        hand::Press(platform::VK_ESCAPE);
    });
}

// --- The story ------------------------------------------------------------------------------------------------------

void SlowServer::Tell(const std::string& text) const
{
    if (mTell)
        mTell(std::to_string(platform::GetTickCount()) + ": " + text);
}

void SlowServer::Blame(const std::string& fault)
{
    if (mFault.empty())
        mFault = fault;
}

} // namespace game
