/*
 * Plays the slow server of a second process and tells others how long that process waits. Begin
 * puts a Wire into the controller on the thread of the process, and from then on the overrides
 * Hear, KeepWaiting and Say make up the server's side. Other threads read its state through
 * atomics, or through GetKnown under the lock.
 */
#include "tests/control/game/plan_process.h"

#include "control/processes/registry.h"

#include "platform/system/clock.h"
#include "platform/testing/screen.h"
#include "platform/window/errands.h"
#include "platform/window/window.h"

#include <sstream>

namespace game::plan {

using sample::Commands;
using sample::S_Event;

// exchange gives the state before this call. While the pointer stays busy, repeated calls leave
// mFreeUntil at the moment when the wait began to show.
void SeenPointer::Show(bool isBusy)
{
    if (!mbIsBusy.exchange(isBusy))
        mFreeUntil = platform::GetTickCount();
}

bool SeenPointer::LetsHimLook(uint32_t lastDeed) const
{
    // With a busy pointer since 5000, a deed at 3900 lets him look, as 5000 >= 4900, but one at
    // 4500 does not.
    constexpr uint32_t kTimeToLook = 500, kLongPause = 1000;
    return mbIsBusy ? mFreeUntil >= lastDeed + kLongPause : platform::GetTickCount() >= lastDeed + kTimeToLook;
}

PlanProcess::PlanProcess(uint32_t seed, uint32_t slowest, Tell tell)
    : mDice(seed)
    , mSlowest(slowest)
    , mTell(std::move(tell))
    , mStart(PlanDesk::ShowStock())
    , mGreeter(std::in_place, mStart)
{
}

void PlanProcess::Begin()
{
    const DWORD thread = platform::GetWindowThreadProcessId(FindMPFProcess(kNumber)->GetWindow(), nullptr);
    const auto takePlace = [this, &server = static_cast<Wire::Server&>(*this)] {
        auto& controller = dynamic_cast<C_DeskFrontController&>(*C_Client__Controller::GetCurrent());
        // While the controller waits, the flag stays unset and the loop below tries again. The
        // exchange lets only one of several queued calls install the wire.
        if (controller.IsWaiting() || mbHasBegun.exchange(true))
            return;
        auto wire = std::make_unique<Wire>(server);
        wire->Know(mStart.GetNews());
        controller.TakeTransport(std::move(wire));
    };
    while (!mbHasBegun) {
        platform::RunOnThread(thread, takePlace, 0);
        platform::Screen().Wait(1); // it may want something of this one
    }
    // GetStartText uses the greeter, so it may be called only before this.
    mGreeter.reset();
}

Texts PlanProcess::GetKnown()
{
    const std::scoped_lock guard(mLock);
    return mKnown;
}

void PlanProcess::Hear(const S_Event& event)
{
    std::ostringstream text;
    text << event;
    mTell("        The other server hears " + text.str());
    mbIsClosed |= event.IsCloseRequest();
    const std::scoped_lock guard(mLock);
    if (event.IsValueOf(event.element))
        mKnown[{event.element}] = event.GetText();
}

void PlanProcess::KeepWaiting()
{
    constexpr uint32_t kTick = 25, kPatience = 750;
    if (mbIsClosed)
        return;
    auto& controller = dynamic_cast<C_DeskFrontController&>(*C_Client__Controller::GetCurrent());
    const uint32_t begin = platform::GetTickCount();
    const auto delay = static_cast<uint32_t>(mDice.UpTo(mSlowest));
    mTell("        The other server needs " + std::to_string(delay) + " ms.");
    // Once set, this stays true for the rest of the game.
    mbHasKeptWaiting = mbHasKeptWaiting || delay >= kPatience;
    mbIsWaiting = true;
    // The unsigned difference stays right even when the tick count wraps around to 0.
    while (platform::GetTickCount() - begin < delay) {
        platform::Sleep(kTick);
        mPointer.Show(controller.GetWaitElapsed() >= kWaitPointer);
        controller.ContinueWaiting(0, platform::GetTickCount() - begin);
    }
    mbIsWaiting = false;
    mPointer.Show(false);
}

Commands PlanProcess::Say()
{
    return mbIsClosed ? Commands().CloseClient() : Commands();
}

} // namespace game::plan
