// Places in the program's windows in which another program shows something, such as a web page. Each place is a server
// window that follows one of the program's windows: its position, its visible part and whether it is shown. While that
// window has the focus, the keys go to the guest.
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

    Window Add(HWND guest); // returns the guest's place, which is not visible yet
    void Place(HWND guest, HWND top, Window topId, const RECT& rect, const Region& seen, bool takesMouse);
    void Remove(HWND guest);
    // Called before a top-level window is destroyed, so that its guests' places are not destroyed with it.
    void Leave(HWND top);

    // These set the guest that has the program's focus. It gets the keys while its top-level window has the display's
    // focus. While the program captures the mouse, for a menu or a drag, the program gets the keys.
    void SetFocused(HWND guest) { mFocused = guest; }
    void SetHeld(bool isHeld) { mIsHeld = isHeld; }
    bool HasFocusIn(HWND top) const;
    void PassFocusOn(HWND top);

    // Returns true when the event was only for the guests. `front` is the window with the display's focus.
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
