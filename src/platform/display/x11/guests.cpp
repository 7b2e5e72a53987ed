/*
 * Gives guests, which draw in windows of their own, a place inside the program's top-level
 * windows. Add creates a place window and, inside it, a tiny window for keys; Place moves it into
 * a top-level window and cuts it to the visible part. Leave parks the places of a top-level window
 * under the root, and Remove destroys one. The keyboard focus goes either to the guest's own
 * window or to the keys window, whose events TopOfKeys leads back to the top-level window.
 */
#include "platform/display/x11/guests.h"

#include <X11/extensions/shape.h>

#include <algorithm>
#include <utility>

namespace platform::x11 {

// Calling this again for the same guest returns the existing place. A new one is unmapped and lies
// under the root until Place is called.
Window Guests::Add(HWND guest)
{
    XSetWindowAttributes attributes{};
    attributes.override_redirect = True;
    attributes.background_pixel = WhitePixel(mServer.display, mServer.screen); // shown until the guest draws
    // Reports windows that appear inside the place, which Handle needs to pass on a waiting focus.
    attributes.event_mask = SubstructureNotifyMask;
    Guest& entry = mGuests[guest];
    if (entry.place)
        return entry.place;
    entry.place = XCreateWindow(mServer.display, mServer.root, 0, 0, 1, 1, 0, CopyFromParent, InputOutput,
                                CopyFromParent, CWOverrideRedirect | CWBackPixel | CWEventMask, &attributes);
    attributes.event_mask = KeyPressMask | KeyReleaseMask;
    // It lies outside the visible area of its parent and draws nothing, but it must be mapped,
    // because X gives the focus only to viewable windows.
    entry.keys = XCreateWindow(mServer.display, entry.place, -1, -1, 1, 1, 0, CopyFromParent, InputOnly, CopyFromParent,
                               CWEventMask, &attributes);
    XMapWindow(mServer.display, entry.keys);
    return entry.place;
}

// Returns true when the guest has just become visible, also after a change of its top-level
// window; false if it was visible already, is hidden or is unknown.
bool Guests::Place(HWND guest, HWND top, Window topId, const RECT& rect, const Region& seen, bool takesMouse)
{
    const auto found = mGuests.find(guest);
    if (found == mGuests.end())
        return false;
    Guest& entry = found->second;
    Display* const display = mServer.display;
    // X does not accept a width or height of 0, so an empty rectangle becomes 1 by 1.
    const auto width = static_cast<unsigned>(std::max(rect.right - rect.left, 1));
    const auto height = static_cast<unsigned>(std::max(rect.bottom - rect.top, 1));
    if (entry.top != top) {
        // X maps a mapped window again after reparenting, so without this the place would show in
        // its new parent before it has its size and shape.
        XUnmapWindow(display, entry.place);
        XReparentWindow(display, entry.place, topId, rect.left, rect.top);
        entry.top = top;
        entry.isShown = false;
    }
    XMoveResizeWindow(display, entry.place, rect.left, rect.top, width, height);

    Region shape = seen;
    // The region comes in coordinates of the top-level window, but a shape counts from the place's
    // corner: with rect at (100, 50), the point (120, 60) becomes (20, 10).
    shape.Offset(-rect.left, -rect.top);
    mServer.SetShape(entry.place, ShapeBounding, seen == Region(rect) ? nullptr : &shape);
    const Region nothing;
    mServer.SetShape(entry.place, ShapeInput, takesMouse ? nullptr : &nothing); // otherwise the window below gets it
    const bool isShown = !seen.IsEmpty();
    if (isShown != entry.isShown)
        isShown ? XMapWindow(display, entry.place) : XUnmapWindow(display, entry.place);
    return !std::exchange(entry.isShown, isShown) && isShown;
}

void Guests::Remove(HWND guest)
{
    const auto found = mGuests.find(guest);
    if (found == mGuests.end())
        return;
    // This also destroys the windows inside, including the one for keys.
    XDestroyWindow(mServer.display, found->second.place);
    mGuests.erase(found);
}

// Destroying a window destroys its children, so places must be moved out first if they are to
// survive. With top 0, the next Place puts them into a window again.
void Guests::Leave(HWND top)
{
    for (auto& [handle, guest] : mGuests) {
        if (guest.top != top)
            continue;
        XUnmapWindow(mServer.display, guest.place);
        XReparentWindow(mServer.display, guest.place, mServer.root, 0, 0);
        guest.top = 0;
        guest.isShown = false;
    }
}

bool Guests::HasFocusIn(HWND top) const
{
    const auto found = mGuests.find(mFocused);
    // Parked guests have top 0, so without the check of `top` a call with 0 would match them.
    return found != mGuests.end() && top && found->second.top == top && !mIsHeld;
}

void Guests::PassFocusOn(HWND top)
{
    // No guest here is to have the keys. If the focus stayed on the top-level window, X would send
    // keys to a guest's window whenever the pointer is over it, so the keys window of a visible
    // guest takes it.
    if (!HasFocusIn(top)) {
        const auto isShown = [=](const auto& guest) { return guest.second.top == top && guest.second.isShown; };
        if (const auto found = std::ranges::find_if(mGuests, isShown); found != mGuests.end())
            XSetInputFocus(mServer.display, found->second.keys, RevertToParent, CurrentTime);
        return;
    }
    Window root = None;
    Window parent = None;
    Window* children = nullptr;
    unsigned count = 0;
    if (!XQueryTree(mServer.display, mGuests[mFocused].place, &root, &parent, &children, &count))
        return;
    // X lists children from bottom to top, so the last one is the topmost. If that is the keys
    // window, the focus is left alone, and Handle tries again when a window appears.
    if (count > 0 && children[count - 1] != mGuests[mFocused].keys)
        XSetInputFocus(mServer.display, children[count - 1], RevertToParent, CurrentTime);
    if (children)
        XFree(children);
}

// Returns 0 if the window belongs to no guest, or if its guest is parked.
HWND Guests::TopOfKeys(Window keys) const
{
    const auto found = std::ranges::find_if(mGuests, [=](const auto& guest) { return guest.second.keys == keys; });
    return found == mGuests.end() ? 0 : found->second.top;
}

// `front` is the window that has the focus. Events of a place are used up here, whether or not
// they lead to anything.
bool Guests::Handle(const XEvent& event, HWND front)
{
    const auto found =
        std::ranges::find_if(mGuests, [&](const auto& guest) { return guest.second.place == event.xany.window; });
    if (found == mGuests.end())
        return false;
    // The guest's window may appear after the focus was given to it.
    if (event.type == MapNotify && event.xmap.window != event.xmap.event && found->first == mFocused)
        PassFocusOn(front);
    return true;
}

} // namespace platform::x11
