// Changes the position, size and order of windows.
#include "platform/draw/gdi.h"
#include "platform/system/errors.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/place.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <algorithm>

namespace platform {

namespace {

// A flag in WM_WINDOWPOSCHANGED: the size of the client area is unchanged.
constexpr UINT kClientSizeKept = 0x0800;

// --- Order ----------------------------------------------------------------------------------------------------------

bool IsTopmost(const Window* window)
{
    return window->exStyle & WS_EX_TOPMOST;
}

// Returns the sibling directly above the requested place, or null for the top.
Window* PlaceInOrder(const Window* window, HWND insertAfter)
{
    const Window* const parent = window->parent;
    Window* above = nullptr;
    // A handle that is not a sibling, such as HWND_TOP, leaves `above` null, so the window goes to
    // the top.
    if (insertAfter == HWND_BOTTOM)
        above = SiblingsIn(window->parent).bottom;
    else if (Window* sibling = FindWindowObject(insertAfter); sibling && sibling->parent == parent)
        above = sibling;
    if (!parent) {
        // Topmost windows stay above all others.
        Window* lastTopmost = nullptr;
        for (Window* other = TopLevels().top; other; other = other->lower)
            if (other != window && IsTopmost(other))
                lastTopmost = other;
        // The top, or a place directly below a topmost window, counts as being among the topmost.
        const bool isAmongTopmost = !above || IsTopmost(above);
        // A window in the wrong group goes to the border between the two. In the order T1, T2, A,
        // B with T1 and T2 topmost, B asking for the top gets T2 above it: T1, T2, B, A.
        if (IsTopmost(window) != isAmongTopmost)
            above = lastTopmost;
        // A window is never placed below its owner.
        for (Window* other = above; other; other = other->higher)
            if (other->handle == window->owner)
                above = other->higher;
    }
    // A window cannot be placed below itself, as when the lowest window is sent to the bottom. Its
    // present neighbour is returned then, which callers read as an unchanged order.
    return above == window ? window->higher : above;
}

// Turns the special values into HWND_TOP or HWND_BOTTOM and changes the style on the way. It must
// run before PlaceInOrder, which reads that style. HWND_BOTTOM also ends being topmost. Child
// windows keep their style.
HWND ApplyTopmost(Window* window, HWND insertAfter)
{
    if (insertAfter != HWND_TOPMOST && insertAfter != HWND_NOTOPMOST && insertAfter != HWND_BOTTOM)
        return insertAfter;
    if (window->IsTopLevel())
        window->exStyle =
            insertAfter == HWND_TOPMOST ? window->exStyle | WS_EX_TOPMOST : window->exStyle & ~WS_EX_TOPMOST;
    return insertAfter == HWND_BOTTOM ? HWND_BOTTOM : HWND_TOP;
}

// Windows stay above their owner. Those that are now below it are placed directly above it.
void RaiseOwned(HWND owner)
{
    // Handles are collected under the lock and moved without it, because SetWindowPos sends
    // messages.
    std::vector<HWND> below;
    HWND above = 0;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(owner);
        if (!window)
            return;
        // When the owner is at the top, this stays 0, which is HWND_TOP.
        above = window->higher ? window->higher->handle : 0;
        for (const Window* other = window->lower; other; other = other->lower)
            if (other->owner == owner)
                below.push_back(other->handle);
    }
    // Each window goes below the one placed before it, which preserves their order. From X, Owner,
    // A, B the first step makes X, A, Owner, B and the second X, A, B, Owner. The calls in turn
    // raise what these windows own.
    for (const HWND window : below) {
        SetWindowPos(window, above, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_NOSENDCHANGING);
        above = window;
    }
}

// --- One change of position -----------------------------------------------------------------------------------------

struct PositionChange
{
    bool moved = false;
    bool sized = false;
    bool reordered = false;
    bool shown = false;
    bool hidden = false;
    bool newFrame = false;
    bool newTraits = false;
    bool topLevel = false;
    bool foreign = false; // the window belongs to another thread
    bool marks = false;   // changed areas must be marked for painting
    // In the coordinates of the parent's client area, or of the screen for a top-level window.
    RECT place;
    // Kept from before the change, so that Complete can tell whether the client area has another
    // size.
    RECT formerClient;
    // The window directly above after the change, 0 at the top. A handle, because it is used after
    // the lock is released.
    HWND above = 0;

    // Decides whether the window is notified. New traits alone do not count, as they concern just
    // the display.
    bool IsAny() const { return moved || sized || reordered || shown || hidden || newFrame; }
};

// Values that the flags exclude come from the present place. With SWP_NOMOVE and a size of 200 x
// 100, a window at (10, 20) gets {10, 20, 210, 120}.
RECT PlaceAfter(const Window* window, const WINDOWPOS& position)
{
    const bool moves = !(position.flags & SWP_NOMOVE);
    const bool sizes = !(position.flags & SWP_NOSIZE);
    return PlaceFromSize(moves ? position.x : window->rect.left, moves ? position.y : window->rect.top,
                         sizes ? position.cx : window->Width(), sizes ? position.cy : window->Height());
}

// Returns the areas in which the change of order covers or uncovers other windows.
Region ExchangedPixels(const Window* window, const Window* above)
{
    constexpr size_t kMostPieces = 16; // painting more pieces costs more than the whole window
    std::vector<RECT> exchanged;
    ForChildrenIn(window->parent, window->rect, [&](const Window* other) {
        // Ranks grow towards the top. Going down, the window passes `above` as well; going up, it
        // stops below it. From rank 2 to below rank 5 it passes 3 and 4; from rank 4 to below rank
        // 2 it passes 3 and 2.
        const bool isPassed = above && above->rank < window->rank
                                  ? other->rank >= above->rank && other->rank < window->rank
                                  : other->rank > window->rank && (!above || other->rank < above->rank);
        // Collects up to one piece more than the limit. That extra piece is how the last line
        // recognizes that there are too many.
        if (isPassed && other->IsVisible() && exchanged.size() <= kMostPieces)
            exchanged.push_back(Intersection(other->rect, window->rect));
    });
    return exchanged.size() > kMostPieces ? Region(window->rect) : Region(std::span<const RECT>(exchanged));
}

// Makes all changes that need no message to the window. Needs the lock.
PositionChange ApplyPosition(Window* window, const WINDOWPOS& position)
{
    // A copy, since PlaceWindow changes the window's own rectangle before the former one is last
    // needed.
    const RECT former = window->rect;
    PositionChange change;
    change.topLevel = window->IsTopLevel();
    change.foreign = window->queue != &ThreadQueue::Current();
    change.formerClient = window->client;
    change.place = PlaceAfter(window, position);
    change.sized = change.place.right - change.place.left != window->Width() ||
                   change.place.bottom - change.place.top != window->Height();
    change.moved = change.place.left != former.left || change.place.top != former.top;
    // A new size always requires a new client area, whether or not the caller asked for one.
    change.newFrame = change.sized || position.flags & SWP_FRAMECHANGED;
    // Hiding counts for a visible window and showing for a hidden one, so at most one of the two
    // is set, even when both flags are given. The style bit below can therefore simply be flipped.
    change.hidden = position.flags & SWP_HIDEWINDOW && window->IsVisible();
    change.shown = position.flags & SWP_SHOWWINDOW && !window->IsVisible();

    Window* const parent = window->parent;
    // Determined before the style changes: the window was visible and gives up pixels at its
    // former place.
    const bool leaves = window->IsVisible() && (change.moved || change.sized || change.hidden);
    Region exchanged;
    if (!(position.flags & SWP_NOZORDER)) {
        const DWORD formerStyle = window->exStyle;
        Window* const above = PlaceInOrder(window, ApplyTopmost(window, position.hwndInsertAfter));
        change.newTraits = window->exStyle != formerStyle;
        change.reordered = above != window->higher;
        if (change.reordered) {
            // Needed just for a child that stays where it is. It must be calculated before the
            // window is relinked, because it compares the ranks of the old order.
            if (parent && !leaves)
                exchanged = ExchangedPixels(window, above);
            UnlinkWindow(window);
            LinkWindow(window, parent, above);
        }
    }
    if (change.hidden || change.shown)
        window->style ^= WS_VISIBLE;
    PlaceWindow(window, change.place);
    Input().rearranged |= change.hidden || change.shown;
    if (change.sized && window->top)
        window->top->Resize(window->Width(), window->Height());
    // If the window grows from 200 to 260, a client area that ended at 196 now ends at 256.
    if (change.foreign && change.sized) {
        // Its own thread calculates the client area later. Until then, the width of the frame stays the same.
        window->client.right += window->Width() - (former.right - former.left);
        window->client.bottom += window->Height() - (former.bottom - former.top);
    }
    // Read after relinking, so it is the new neighbour.
    change.above = window->higher ? window->higher->handle : 0;

    // IsMarkedAtEndOfPause is asked just when something changes, so a call without effect does not
    // reach it.
    change.marks = !(position.flags & SWP_NOREDRAW) && !(change.IsAny() && IsMarkedAtEndOfPause(window));
    // A top-level window has no parent in which areas could be uncovered.
    if (!change.marks || !parent)
        return change;
    if (leaves) {
        Region left(former);
        // The style is already the new one, so a window that was just hidden covers nothing. With
        // a shape or WS_EX_TRANSPARENT, the parent may show through, and the whole former place
        // must be painted.
        const bool covers = window->IsVisible() && !window->shape && !(window->exStyle & WS_EX_TRANSPARENT);
        if (covers)
            left.Subtract(window->rect);
        // When {0, 0, 100, 100} moves 10 to the right and still covers its new place, just {0, 0,
        // 10, 100} is left to paint.
        MarkUncovered(parent, left);
    } else if (change.reordered && window->IsVisible()) {
        // The window has not moved, so no pixel of the parent is uncovered. Just the children
        // trade places in front of each other.
        MarkChildren(parent, exchanged);
    }
    return change;
}

// Called without the lock. Place, traits and order are passed on before Show, so that a new window
// appears with them and does not jump afterwards.
void ShowOnDisplay(HWND handle, const PositionChange& change)
{
    if (!change.topLevel)
        return;
    if (change.moved || change.sized)
        ReportPlace(handle);
    if (change.newTraits)
        UpdateTraits(handle);
    if (change.reordered)
        GetDisplay().Restack(handle, change.above);
    if (change.shown || change.hidden)
        GetDisplay().Show(handle, change.shown);
}

void SetPlace(WINDOWPOS& position, const RECT& place)
{
    position.x = place.left;
    position.y = place.top;
    position.cx = place.right - place.left;
    position.cy = place.bottom - place.top;
}

// Does the part that involves the window: calculates its client area, marks what must be painted, and notifies the
// window.
void Complete(HWND handle, WINDOWPOS position, const PositionChange& change)
{
    // Sends a message, so it runs before the lock is taken. The window may be gone afterwards and
    // is looked up again.
    if (change.newFrame)
        CalculateClient(handle);
    bool clientSized = false;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window)
            return;
        const RECT& now = window->client;
        const RECT& former = change.formerClient;
        clientSized =
            now.right - now.left != former.right - former.left || now.bottom - now.top != former.bottom - former.top;
        // A top-level window moves together with its picture, so it need not be painted.
        if (change.marks && (change.shown || change.newFrame || (change.moved && !change.topLevel)))
            MarkWhole(window);
    }
    SetPlace(position, change.place);
    // The flags now tell what really changed and not what was requested: a call with the size that
    // the window already has arrives with SWP_NOSIZE. If a new frame changes just the client area,
    // SWP_NOSIZE is set without kClientSizeKept, and ReportPosition still sends WM_SIZE.
    position.flags = (position.flags & ~(SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER)) | (change.moved ? 0 : SWP_NOMOVE) |
                     (change.sized ? 0 : SWP_NOSIZE) | (change.reordered ? 0 : SWP_NOZORDER) |
                     (clientSized ? 0 : kClientSizeKept);
    CallWindow(handle, WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&position));
}

// True when the call only asks for an order that the window already has.
bool ChangesNothing(const Window* window, const WINDOWPOS& position)
{
    constexpr UINT kOnlyOrder = SWP_NOMOVE | SWP_NOSIZE;
    // Both flags must be set and the other three clear. HWND_TOPMOST, HWND_NOTOPMOST and, for a
    // topmost window, HWND_BOTTOM are left out because they can change the style even when the
    // order stays.
    return (position.flags & (kOnlyOrder | SWP_SHOWWINDOW | SWP_HIDEWINDOW | SWP_FRAMECHANGED)) == kOnlyOrder &&
           position.hwndInsertAfter != HWND_TOPMOST && position.hwndInsertAfter != HWND_NOTOPMOST &&
           !(position.hwndInsertAfter == HWND_BOTTOM && IsTopmost(window)) &&
           (position.flags & SWP_NOZORDER || PlaceInOrder(window, position.hwndInsertAfter) == window->higher);
}

// Returns false when the window does not exist.
bool ChangePosition(WINDOWPOS& position)
{
    const HWND handle = position.hwnd;
    bool foreign = false;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window)
            return false;
        // Leaves before any message is sent, so the window does not notice such a call.
        if (ChangesNothing(window, position))
            return true;
        foreign = window->queue != &ThreadQueue::Current();
        // Fills in the values that the flags exclude, so the handler of WM_WINDOWPOSCHANGING sees
        // a complete place.
        SetPlace(position, PlaceAfter(window, position));
    }
    // The handler may change `position`, and what it leaves there is applied. Windows of other
    // threads are not asked.
    if (!foreign && !(position.flags & SWP_NOSENDCHANGING))
        CallWindow(handle, WM_WINDOWPOSCHANGING, 0, reinterpret_cast<LPARAM>(&position));
    PositionChange change;
    {
        const TreeLock lock;
        // Looked up again, because the handler may have destroyed the window.
        Window* window = FindWindowObject(handle);
        if (!window)
            return false;
        change = ApplyPosition(window, position);
        // Registered while the lock still keeps `window` valid. The lambda holds copies, including
        // one of the object behind the reference `position`, as it runs later in the other thread.
        if (change.foreign && change.IsAny())
            window->queue->Call([=] { Complete(handle, position, change); });
    }
    // A window manager gives the focus to new windows. That is no switch by the user when the program has asked before.
    if (change.topLevel && change.shown && !(position.flags & SWP_NOACTIVATE))
        ActivateOnDisplay(handle);
    ShowOnDisplay(handle, change);
    // For a window of this thread, the notification is finished before the call returns.
    if (!change.foreign && change.IsAny())
        Complete(handle, position, change);
    if (change.topLevel && change.reordered && !(position.flags & SWP_NOOWNERZORDER))
        RaiseOwned(handle);
    return true;
}

} // namespace

// The values are limited, so that calculations with them cannot overflow.
RECT PlaceFromSize(int x, int y, int width, int height)
{
    // Edge and size together reach at most 2 * 268435455 = 536870910, well within an int. A
    // negative size becomes 0.
    constexpr int kFarthest = 0xFFFFFFF;
    const int left = std::clamp(x, -kFarthest, kFarthest);
    const int top = std::clamp(y, -kFarthest, kFarthest);
    return {left, top, left + std::clamp(width, 0, kFarthest), top + std::clamp(height, 0, kFarthest)};
}

void CalculateClient(HWND handle)
{
    NCCALCSIZE_PARAMS sizes;
    RECT place;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window)
            return;
        place = window->rect;
        // The handler turns the first rectangle from the window's place into its client area. The
        // third is the present client area, moved to the same coordinates.
        sizes.rgrc[0] = sizes.rgrc[1] = place;
        sizes.rgrc[2] = Moved(window->client, place.left, place.top);
    }
    CallWindow(handle, WM_NCCALCSIZE, TRUE, reinterpret_cast<LPARAM>(&sizes));
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window)
        return;
    RECT client = sizes.rgrc[0];
    // Left and top come first, because they are the lower limits for right and bottom. In a place
    // of {0, 0, 100, 50}, an answer with left 4 and right -5 gives right 4: an empty client area,
    // but not a reversed one.
    client.left = std::clamp(client.left, place.left, place.right);
    client.top = std::clamp(client.top, place.top, place.bottom);
    client.right = std::clamp(client.right, client.left, place.right);
    client.bottom = std::clamp(client.bottom, client.top, place.bottom);
    // Stored relative to the window's corner, so it stays valid when the window moves.
    window->client = Moved(client, -place.left, -place.top);
}

BOOL SetWindowPos(HWND handle, HWND insertAfter, int x, int y, int width, int height, UINT flags)
{
    WINDOWPOS position{handle, insertAfter, x, y, width, height, flags};
    if (!ChangePosition(position)) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    // Reads the flags after the change, since the handler of WM_WINDOWPOSCHANGING may have altered
    // them. Showing or reordering activates the window, unless it goes to the bottom.
    const bool activates = !(position.flags & (SWP_NOACTIVATE | SWP_HIDEWINDOW)) &&
                           (position.flags & SWP_SHOWWINDOW || !(position.flags & SWP_NOZORDER)) &&
                           position.hwndInsertAfter != HWND_BOTTOM;
    if (activates && GetAncestor(handle, GA_ROOT) == handle && IsWindowVisible(handle))
        SetActiveWindow(handle);
    return TRUE;
}

// The default handling of WM_WINDOWPOSCHANGED.
void ReportPosition(HWND handle, const WINDOWPOS& position)
{
    // Copied under the lock, so that the messages below can be sent without it.
    RECT client;
    RECT place;
    DWORD style;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window)
            return;
        client = window->client;
        place = window->rect;
        style = window->style;
    }
    // Reports the corner of the client area and not of the window: a window at (10, 20) with its
    // client area at (4, 24) sends (14, 44).
    if (!(position.flags & SWP_NOMOVE))
        CallWindow(handle, WM_MOVE, 0, MAKELPARAM(place.left + client.left, place.top + client.top));
    // Also sent when just the client area has a new size, for example after a change of the frame.
    if (!(position.flags & SWP_NOSIZE) || !(position.flags & kClientSizeKept)) {
        const WPARAM state = style & WS_MINIMIZE   ? SIZE_MINIMIZED
                             : style & WS_MAXIMIZE ? SIZE_MAXIMIZED
                                                   : SIZE_RESTORED;
        CallWindow(handle, WM_SIZE, state, MAKELPARAM(client.right - client.left, client.bottom - client.top));
    }
}

BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint)
{
    return SetWindowPos(window, 0, x, y, width, height, SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

BOOL BringWindowToTop(HWND window)
{
    // Without SWP_NOACTIVATE, this also activates a visible top-level window, even one that is
    // already at the top.
    return SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}

// --- Deferred calls -------------------------------------------------------------------------------------------------

namespace {

// Shared by the threads, so callers hold the tree lock while they use it. The table is created at
// the first call.
HandleTable<std::vector<WINDOWPOS>>& DeferredLists()
{
    static HandleTable<std::vector<WINDOWPOS>> lists;
    return lists;
}

} // namespace

HDWP BeginDeferWindowPos(int)
{
    const TreeLock lock;
    return DeferredLists().Add({});
}

HDWP DeferWindowPos(HDWP list, HWND window, HWND insertAfter, int x, int y, int width, int height, UINT flags)
{
    const TreeLock lock;
    std::vector<WINDOWPOS>* entries = DeferredLists().Find(list);
    if (!entries || !FindWindowObject(window))
        return 0;
    // Nothing moves yet. The flags and the order take effect in EndDeferWindowPos.
    entries->push_back({window, insertAfter, x, y, width, height, flags});
    return list;
}

BOOL EndDeferWindowPos(HDWP list)
{
    std::vector<WINDOWPOS> entries;
    {
        const TreeLock lock;
        if (!DeferredLists().Find(list))
            return FALSE;
        // Takes the list out of the table before moving anything. The handle is invalid from here
        // on, and the calls below run without the lock.
        entries = DeferredLists().Remove(list);
    }
    // Applied in the order they were added, so an entry can refer to the order that earlier ones
    // have made. A window that was destroyed in the meantime is skipped without changing the
    // result.
    for (const WINDOWPOS& entry : entries)
        SetWindowPos(entry.hwnd, entry.hwndInsertAfter, entry.x, entry.y, entry.cx, entry.cy, entry.flags);
    return TRUE;
}

// --- Coordinates ----------------------------------------------------------------------------------------------------

BOOL GetWindowRect(HWND handle, RECT* rect)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!rect || !window) {
        if (rect && handle == GetDesktopWindow()) {
            *rect = {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
            return TRUE;
        }
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    // A child's place is relative to its parent's client area and must be moved by that origin. A
    // top-level window's place is already in screen coordinates.
    const POINT origin = window->parent ? ClientOrigin(window->parent) : POINT();
    *rect = Moved(window->rect, origin.x, origin.y);
    return TRUE;
}

bool IsPlacedAt(HWND handle, const RECT& inParent)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    // Compares the stored place directly, without the way through screen coordinates.
    return window && window->parent && window->rect == inParent;
}

BOOL GetClientRect(HWND handle, RECT* rect)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    // GetWindowRect takes the lock again while it is held here, so TreeLock must allow nesting.
    if (!rect || !window)
        return rect && handle == GetDesktopWindow() ? GetWindowRect(handle, rect) : FALSE;
    *rect = window->ClientArea();
    return TRUE;
}

int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count)
{
    // Remains the screen's origin when the handle is 0 or unknown, so such a window stands for the
    // screen.
    POINT start;
    POINT end;
    {
        const TreeLock lock;
        if (const Window* window = FindWindowObject(from))
            start = ClientOrigin(window);
        if (const Window* window = FindWindowObject(to))
            end = ClientOrigin(window);
    }
    // From a client origin of (100, 50) to one of (120, 80) the shift is (-20, -30), and the point
    // (30, 40) becomes (10, 10).
    const int dx = start.x - end.x;
    const int dy = start.y - end.y;
    for (UINT i = 0; points && i < count; ++i) {
        points[i].x += dx;
        points[i].y += dy;
    }
    // Returns the shift with dx in the low and dy in the high 16 bits, also when there are no
    // points.
    return static_cast<int>(MAKELONG(dx, dy));
}

BOOL ClientToScreen(HWND window, POINT* point)
{
    // Checked here because MapWindowPoints would treat an unknown window as the screen.
    if (!point || !IsWindow(window))
        return FALSE;
    MapWindowPoints(window, 0, point, 1);
    return TRUE;
}

BOOL ScreenToClient(HWND window, POINT* point)
{
    if (!point || !IsWindow(window))
        return FALSE;
    MapWindowPoints(0, window, point, 1);
    return TRUE;
}

// --- Shape ----------------------------------------------------------------------------------------------------------

int SetWindowRgn(HWND handle, HRGN regionHandle, BOOL redraw)
{
    Region region;
    // Read before anything is changed, so an invalid handle leaves the present shape alone. Handle
    // 0 removes the shape.
    if (regionHandle && !GetRegion(regionHandle, &region))
        return 0;
    bool topLevel = false;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window)
            return 0;
        topLevel = window->IsTopLevel();
        window->shape = regionHandle ? std::make_unique<Region>(region) : nullptr;
        if (redraw) {
            // The new shape may leave out parts that the window covered before, so the parent's
            // whole area behind it is marked.
            if (window->parent && window->IsVisible())
                MarkUncovered(window->parent, window->rect);
            MarkWhole(window);
        }
    }
    if (topLevel)
        GetDisplay().SetShape(handle, regionHandle ? &region : nullptr);
    // After success the region belongs to this function, and the caller must not use it again.
    // When 0 is returned, the caller still owns it.
    if (regionHandle)
        DeleteObject(regionHandle);
    return 1;
}

} // namespace platform
