// Places in the program's windows in which another program shows something, such as a web page. Each place is a server
// window that follows one of the program's windows: its position, its visible part and whether it is shown. While that
// window has the focus, the keys go to the guest, and otherwise to the program, also when the mouse is over the guest.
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
    // Returns true when the guest appears.
    bool Place(HWND guest, HWND top, Window topId, const RECT& rect, const Region& seen, bool takesMouse);
    void Remove(HWND guest);
    // Called before a top-level window is destroyed, so that its guests' places are not destroyed with it.
    void Leave(HWND top);

    // These set the guest that has the program's focus. It gets the keys while its top-level window has the display's
    // focus. While the program captures the mouse, for a menu or a drag, the program gets the keys.
    void SetFocused(HWND guest) { mFocused = guest; }
    void SetHeld(bool isHeld) { mIsHeld = isHeld; }
    bool HasFocusIn(HWND top) const;
    // Passes the display's focus on, from that window to the one in it that must get the keys.
    void PassFocusOn(HWND top);
    // The window for whose keys this one is there, or 0.
    HWND TopOfKeys(Window keys) const;

    // Returns true when the event was only for the guests. `front` is the window with the display's focus.
    bool Handle(const XEvent& event, HWND front);

private:
    struct Guest
    {
        Window place = None;
        // The server gives keys to the window under the mouse if that lies in the one with the focus. So this one,
        // which nobody sees, has the focus while the program gets the keys.
        Window keys = None;
        HWND top = 0;
        bool isShown = false;
    };

    Server& mServer;
    std::map<HWND, Guest> mGuests;
    HWND mFocused = 0;
    bool mIsHeld = false;
};

} // namespace platform::x11
