// Which window has the keyboard: what the server says, what the program asked for, and when it hears of either.
#pragma once

#include "platform/display/x11/wish.h"
#include "platform/system/types.h"

#include <optional>

namespace platform::x11 {

class Focus
{
public:
    HWND Owner() const { return mOwner; } // as the server says; 0: another program's window

    void Ask(HWND window); // the program wants it there
    void Gain(HWND window);
    bool Lose(HWND window); // false when it did not have it

    // The owner, when the program should hear of it now.
    std::optional<HWND> TakeNews(RealTime now);
    std::optional<RealTime> NextNews() const; // when to ask again

private:
    HWND mOwner = 0;
    HWND mKnown = 0;                  // to the program
    std::optional<RealTime> mNowhere; // until then it may be on its way to another window
    HWND mAsked = 0;
    std::optional<RealTime> mAnswer; // when it must have come
};

} // namespace platform::x11
