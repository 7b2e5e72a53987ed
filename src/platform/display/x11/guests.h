// Places in our windows where another program shows something: a web page, say. Each is a window on the server that
// moves, is cut and is hidden with the one of the program that it fills. While that one has the focus, the keys go to
// the guest.
#pragma once

#include "platform/display/x11/server.h"
#include "platform/draw/region.h"

#include <functional>
#include <map>

namespace platform::x11 {

class Guests
{
public:
    explicit Guests(Server& server)
        : mServer(server)
    {
    }

    Window Welcome(HWND guest); // answers its place, which nobody sees yet
    void Place(HWND guest, HWND top, Window topId, const RECT& rect, const Region& seen, bool takesMouse);
    void Dismiss(HWND guest);
    // Before a top-level window goes: what its guests have must not go with it.
    void Leave(HWND top);

    // The guest that the program has given the focus, when it lies in that window. While the program holds the mouse,
    // for a menu or a drag, the keys are for that.
    void SetFocused(HWND guest) { mFocused = guest; }
    void SetHeld(bool isHeld) { mIsHeld = isHeld; }
    bool HasFocusIn(HWND top) const;
    void PassFocusOn(HWND top);

    // True when the event is no business of anybody else. `front` is the window that the display's focus is in.
    bool Handle(const XEvent& event, HWND front);

private:
    struct Guest
    {
        Window place = None;
        HWND top = 0;
        bool isShown = false;
    };

    Server& mServer;
    std::map<HWND, Guest> mGuests;
    HWND mFocused = 0;
    bool mIsHeld = false;
};

} // namespace platform::x11
