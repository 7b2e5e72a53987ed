#include "platform/display/x11/managed_move.h"

namespace platform::x11 {

namespace {

constexpr std::chrono::milliseconds kBetweenLooks{50};
// Managers may move the window to its final place only after the release.
constexpr std::chrono::milliseconds kLastSteps{300};

} // namespace

ManagedMove::ManagedMove(Server& server)
    : mServer(server)
    , mbIsPossible(server.HasManager() && server.ManagerKnows("_NET_WM_MOVERESIZE"))
{
}

void ManagedMove::Start(Window window, const RECT& place, POINT pointer)
{
    constexpr long kMove = 8;
    XUngrabPointer(mServer.display, CurrentTime);
    mIsUnderWay = true;
    mIsAnnounced = false;
    mReleased = FindRelease();
    mNextLook = std::chrono::steady_clock::now() + (mReleased ? kLastSteps : kBetweenLooks);
    // A manager that gets the request after the release would wait for the next release, and the window would stick to
    // the pointer.
    if (mReleased)
        XMoveWindow(mServer.display, window, place.left + mReleased->x - pointer.x,
                    place.top + mReleased->y - pointer.y);
    else
        mServer.Ask(window, "_NET_WM_MOVERESIZE", {pointer.x, pointer.y, kMove, Button1, 1});
}

std::optional<POINT> ManagedMove::TakeRelease(RealTime now)
{
    if (!mIsUnderWay || now < mNextLook)
        return {};
    if (mReleased) {
        End();
        return mReleased;
    }
    mReleased = FindRelease();
    mNextLook = now + (mReleased ? kLastSteps : kBetweenLooks);
    return {};
}

std::optional<POINT> ManagedMove::FindRelease() const
{
    const auto [point, modifiers] = mServer.ReadPointer();
    return modifiers & Button1Mask ? std::nullopt : std::optional(point);
}

} // namespace platform::x11
