#include "tests/control/game/slow_server.h"

#include "tests/control/game/hand.h"

#include <algorithm>
#include <iostream>

namespace game {

SlowServer::~SlowServer()
{
    platform::Screen().DropSteps();
}

void SlowServer::Start(const sample::Commands& commands, int width, int height)
{
    const sample::Server greeter(commands);
    mRun.emplace(greeter, width, height);
    auto wire = std::make_unique<Wire>(*this);
    wire->Know(commands.GetNews());
    mRun->Controller().TakeTransport(std::move(wire));
    platform::Screen().Run();
    GoOnInLoops();
}

void SlowServer::Do(std::vector<S_Deed> deeds, uint32_t timeToSee)
{
    mDeeds = std::move(deeds);
    while (!mDeeds.empty())
        LiveFor(mDeeds.front().pause, false);
    LiveFor(timeToSee, false);
}

void SlowServer::LiveFor(uint32_t time, bool isWaiting)
{
    const uint32_t begin = platform::GetTickCount();
    while (platform::GetTickCount() - begin < time) {
        GoOn(time - (platform::GetTickCount() - begin));
        if (isWaiting)
            mRun->Controller().ContinueWaiting(FD_READ, platform::GetTickCount() - begin);
        else
            platform::Screen().Run();
    }
}

void SlowServer::Tell(const std::string& text) const
{
    if (mbIsTold)
        std::cout << platform::GetTickCount() << ": " << text << std::endl;
}

void SlowServer::GoOn(uint32_t longest)
{
    constexpr uint32_t kLook = 50;
    const uint32_t step = std::min({longest, kLook, mDeeds.empty() ? kLook : mDeeds.front().pause});
    mStage.Clock().Advance(step);
    if (mDeeds.empty() || (mDeeds.front().pause -= step) > 0)
        return;
    const S_Deed deed = std::move(mDeeds.front());
    mDeeds.erase(mDeeds.begin());
    deed.act();
}

// Menus and drags have message loops of their own, in which the user must continue.
void SlowServer::GoOnInLoops()
{
    platform::Screen().Later([this] {
        GoOnInLoops();
        constexpr uint32_t kMoment = 50, kTimeToSee = 1000;
        if (!mDeeds.empty())
            return GoOn(kMoment);
        mStage.Clock().Advance(kTimeToSee);
        hand::Press(platform::VK_ESCAPE);
    });
}

} // namespace game
