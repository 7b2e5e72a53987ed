// A window that the user drags by its title while the window manager moves it. Only the manager gets the mouse events
// then. The program gets the release when the window has its final place.
#pragma once

#include "platform/display/x11/managed_value.h"
#include "platform/display/x11/server.h"

namespace platform::x11 {

class ManagedMove
{
public:
    explicit ManagedMove(Server& server);

    bool IsPossible() const { return mbIsPossible; }
    bool IsUnderWay() const { return mIsUnderWay; }
    // `pointer` is where the pointer was when the window was at `place`.
    void Start(Window window, const RECT& place, POINT pointer);
    // Returns where the button was released, once this must be reported.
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
