// Tracks which window has the focus: according to the server, as the program has asked for it, and as it was reported.
#pragma once

#include "platform/display/x11/managed_value.h"
#include "platform/system/types.h"

#include <optional>

namespace platform::x11 {

class Focus
{
public:
    HWND Owner() const { return mOwner; } // according to the server; 0: a window of another program
    bool IsElsewhere() const { return mbWasHere && !mOwner && !mKnown; } // the user works in another program
    // The focus has left the program, but this is not reported yet.
    bool IsLeaving() const { return mbWasTaken && !mOwner && mKnown; }

    // The user has pressed something of this program, such as its icon in the notification area. So for a moment the
    // program may take the focus from another one.
    void Invite();
    bool IsInvited() const { return std::chrono::steady_clock::now() < mInvitedUntil; }

    void Ask(HWND window); // the program wants this window to have the focus
    // The focus stays where it is, or where it was asked for: other windows may only get it for a moment. Returns that
    // window.
    HWND Keep();
    void Gain(HWND window);
    // Returns false when the window did not have it. `isTaken`: the program itself has not closed or hidden the window.
    bool Lose(HWND window, bool isTaken);

    // Returns the owner when a change must be reported to the program now.
    std::optional<HWND> TakeNews(RealTime now);
    std::optional<RealTime> NextNews() const; // when to call TakeNews again

private:
    HWND mOwner = 0;
    HWND mKnown = 0;                  // the owner that was reported last
    bool mbWasHere = false;           // the program has had the focus
    bool mbWasTaken = false;          // and has lost it to another program, or to another of its windows
    std::optional<RealTime> mNowhere; // until then, the focus may be moving on to another window
    HWND mAsked = 0;
    RealTime mInvitedUntil;
    std::optional<RealTime> mAnswer; // until then, the focus that was asked for may still come
    std::optional<RealTime> mKept;   // until then, it may leave its window for a moment
};

} // namespace platform::x11
