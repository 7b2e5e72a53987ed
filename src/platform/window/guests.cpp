/*
 * Keeps the list of guest windows and tells the display where they are, what of them can be seen,
 * and whether they get mouse and focus. A guest is registered with the display first, then listed,
 * then placed; later calls of PlaceGuests report just the differences from the place stored last.
 * The list is used under the tree lock, but the display is called after the locked blocks have
 * ended.
 */
#include "platform/window/guests.h"

#include "platform/window/input.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <atomic>

namespace platform {

namespace {

struct GuestPlace
{
    // 0 until the first report and after ForgetGuestPlaces. It differs from a real top-level
    // window, which forces a new report.
    HWND top = 0;
    RECT rect;
    Region seen;
    bool takesMouse = true;

    friend bool operator==(const GuestPlace&, const GuestPlace&) = default;
};

struct Guest
{
    HWND window = 0;
    // Runs under the tree lock during the loop over `guests`, so it must not add or remove guests.
    std::function<bool()> takesMouse;
    GuestPlace place{};
};

// The tree lock guards the list. The counter saves programs without guests from taking the lock.
std::vector<Guest> guests;
std::atomic<size_t> guestCount{0};

// One disabled window on the way up to the root is enough to disable the guest.
bool IsEnabledInTree(const Window* window)
{
    while (window && !(window->style & WS_DISABLED))
        window = window->parent;
    return !window;
}

bool IsGuest(HWND window)
{
    const TreeLock lock;
    return std::ranges::any_of(guests, [=](const Guest& guest) { return guest.window == window; });
}

} // namespace

std::string GuestDisplay()
{
    return GetDisplay().GuestDisplay();
}

void AddGuest(HWND window, std::function<void(unsigned long place)> onReady, std::function<bool()> takesMouse)
{
    // A second call for the same window changes nothing; its callbacks are discarded.
    if (IsGuest(window))
        return;
    GetDisplay().AddGuest(window, std::move(onReady));
    {
        const TreeLock lock;
        guests.push_back({window, std::move(takesMouse)});
        guestCount = guests.size();
    }
    // Places windows of the calling thread. A window of another thread waits until that thread's
    // queue is passed.
    PlaceGuests(ThreadQueue::Current());
    // NotifyGuestsOfFocus hears of changes only, so a focus that the window already has must be
    // reported here.
    if (GetFocus() == window)
        GetDisplay().FocusGuest(window);
}

void RemoveGuest(HWND window)
{
    {
        const TreeLock lock;
        // Without an entry the display is left alone, so a repeated call has no effect.
        if (std::erase_if(guests, [=](const Guest& guest) { return guest.window == window; }) == 0)
            return;
        guestCount = guests.size();
    }
    if (GetFocus() == window)
        GetDisplay().FocusGuest(0);
    GetDisplay().RemoveGuest(window);
}

void PlaceGuests(const ThreadQueue& queue)
{
    if (guestCount == 0)
        return;
    std::vector<std::pair<HWND, GuestPlace>> moved;
    {
        const TreeLock lock;
        for (Guest& guest : guests) {
            // Windows of other threads are skipped because `takesMouse` belongs to the window's
            // own thread. Hidden windows are not skipped, so that the display learns of the
            // hiding.
            Window* const window = FindWindowObject(guest.window);
            // While drawing is switched off, the old picture stays on the screen, so the guest must stay, too.
            if (!window || window->queue != &queue || (IsVisibleInTree(window) && !IsDrawable(window)))
                continue;
            const POINT corner = OriginInSurface(window);
            const GuestPlace now = {RootOf(window)->handle, Moved(window->ClientArea(), corner.x, corner.y),
                                    VisibleRegion(window, false), IsEnabledInTree(window) && guest.takesMouse()};
            if (now == guest.place)
                continue;
            guest.place = now;
            moved.emplace_back(guest.window, now);
        }
    }
    for (const auto& [guest, place] : moved)
        GetDisplay().PlaceGuest(guest, place.top, place.rect, place.seen, place.takesMouse);
}

// Tells the display nothing itself; the next PlaceGuests finds a difference and sends the whole
// place again.
void ForgetGuestPlaces(HWND top)
{
    const TreeLock lock;
    for (Guest& guest : guests) {
        if (guest.place.top == top)
            guest.place.top = 0;
    }
}

void NotifyGuestsOfFocus(HWND losing, HWND gaining)
{
    if (guestCount == 0)
        return;
    // The gaining window is checked first, so a change from one guest to another does not pass
    // through 0.
    if (IsGuest(gaining))
        GetDisplay().FocusGuest(gaining);
    else if (IsGuest(losing))
        GetDisplay().FocusGuest(0);
}

} // namespace platform
