// A window that the person drags by its title while the window manager moves it. Only the manager hears of the mouse
// then; the program hears of the release when the window has arrived, and can tell others where it stands.
#pragma once

#include "platform/display/x11/server.h"
#include "platform/display/x11/wish.h"

namespace platform::x11 {

class ManagedMove
{
public:
    explicit ManagedMove(Server& server);

    bool IsPossible() const { return mbIsPossible; }
    bool IsUnderWay() const { return mIsUnderWay; }
    // The pointer stood there when the window had that place.
    void Start(Window window, const RECT& place, POINT pointer);
    // Where the button was released, when the program should hear of it now.
    std::optional<POINT> TakeRelease(RealTime now);
    void End() { mIsUnderWay = false; }
    RealTime NextLook() const { return mNextLook; }

private:
    std::optional<POINT> FindRelease() const;

    Server& mServer;
    const bool mbIsPossible;
    bool mIsUnderWay = false;
    std::optional<POINT> mReleased;
    RealTime mNextLook;
};

} // namespace platform::x11
