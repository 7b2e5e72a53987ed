// A window that the user drags by its title while the window manager moves it. Only the manager gets the mouse events
// then. The program gets the release when the window has its final place.
#pragma once

#include "platform/display/x11/managed_value.h"
#include "platform/display/x11/server.h"

#include <atomic>

namespace platform::x11 {

class ManagedMove
{
public:
    explicit ManagedMove(Server& server);

    bool IsPossible() const { return mbIsPossible; }
    // The program calls this on its own thread, so that a release between this call and Start is not reported either.
    void Announce() { mIsAnnounced = true; }
    bool IsUnderWay() const { return mIsAnnounced || mIsUnderWay; }
    // `pointer` is where the pointer was when the window was at `place`.
    void Start(Window window, const RECT& place, POINT pointer);
    // Returns where the button was released, once this must be reported.
    std::optional<POINT> TakeRelease(RealTime now);
    void End() { mIsAnnounced = mIsUnderWay = false; }
    RealTime NextLook() const { return mNextLook; }

private:
    std::optional<POINT> FindRelease() const;

    Server& mServer;
    const bool mbIsPossible;
    std::atomic<bool> mIsAnnounced{false};
    bool mIsUnderWay = false;
    std::optional<POINT> mReleased;
    RealTime mNextLook;
};

} // namespace platform::x11
