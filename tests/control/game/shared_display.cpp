/*
 * Keeps guest windows under place numbers and works out from them which guest gets the mouse or
 * the keys. AddGuest has to come before PlaceGuest, which stores the position that FindUnder
 * compares with the shown windows. FindFault checks these answers against the platform's own view.
 */
#include "tests/control/game/shared_display.h"

#include "platform/window/input.h"
#include "platform/window/window.h"

#include <algorithm>

namespace game {

unsigned long SharedDisplay::FindIn(HWND window) const
{
    const auto found = std::ranges::find_if(mGuests, [=](const auto& guest) { return guest.second.window == window; });
    return found == mGuests.end() ? 0 : found->first;
}

unsigned long SharedDisplay::FindUnder(POINT& point) const
{
    if (mCapture)
        return 0;
    const std::vector<ShownWindow> shown = mListener->ShownWindows();
    // Goes from the last shown window to the first, and passes over those with WS_EX_TRANSPARENT,
    // so that such a window above a guest doesn't hide it.
    const auto top = std::find_if(shown.rbegin(), shown.rend(), [=](const ShownWindow& window) {
        const bool isTip = platform::GetWindowLong(window.window, GWL_EXSTYLE) & WS_EX_TRANSPARENT;
        return !isTip && window.shape.Contains(POINT{point.x - window.rect.left, point.y - window.rect.top});
    });
    if (top == shown.rend())
        return 0;
    const POINT inTop{point.x - top->rect.left, point.y - top->rect.top};
    for (const auto& [place, guest] : mGuests) {
        if (guest.top != top->window || !guest.takesMouse || !guest.seen.Contains(inTop))
            continue;
        // With a window at left 100 and a guest at left 20 in it, x = 150 becomes 50 and then 30.
        // The caller's point changes only here, so it is intact when the result is 0.
        point = {inTop.x - guest.rect.left, inTop.y - guest.rect.top};
        return place;
    }
    return 0;
}

unsigned long SharedDisplay::FindWithKeys() const
{
    const unsigned long place = FindIn(mFocused);
    // The place is tested first, since at() throws for 0.
    return place && !mCapture && mGuests.at(place).top == platform::GetActiveWindow() ? place : 0;
}

std::string SharedDisplay::FindFault() const
{
    // FindIn gives 0 for both when neither is a guest, so a focus that moves between the client's
    // own windows is no fault.
    if (const HWND focus = platform::GetFocus(); FindIn(focus) != FindIn(mFocused))
        return "the keys go elsewhere than the keyboard";
    for (const auto& [place, guest] : mGuests) {
        RECT client{};
        platform::GetClientRect(guest.window, &client);
        if (client.right <= 0 || client.bottom <= 0)
            continue; // there is only a frame
        POINT middle{client.right / 2, client.bottom / 2};
        platform::ClientToScreen(guest.window, &middle);
        POINT point = middle;
        if (!mCapture && guest.takesMouse &&
            (platform::WindowFromPoint(middle) == guest.window) != (FindUnder(point) == place))
            return "a guest lies elsewhere than its window";
    }
    return {};
}

void SharedDisplay::AddGuest(HWND guest, std::function<void(unsigned long place)> onReady)
{
    // Counts up first, so that places start at 1 and 0 can mean "no guest". A removed guest's
    // place isn't given out again.
    mGuests[++mLastPlace].window = guest;
    onReady(mLastPlace);
}

void SharedDisplay::PlaceGuest(HWND guest, HWND top, const RECT& rect, const Region& seen, bool takesMouse)
{
    if (const unsigned long place = FindIn(guest))
        mGuests[place] = {guest, top, rect, seen, takesMouse};
}

void SharedDisplay::RemoveGuest(HWND guest)
{
    std::erase_if(mGuests, [=](const auto& entry) { return entry.second.window == guest; });
}

} // namespace game
