// Position, size, order and showing.
#include "platform/draw/gdi.h"
#include "platform/system/errors.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <algorithm>

namespace platform {

namespace {

// Said in the flags of WM_WINDOWPOSCHANGED: the client area has kept its size.
constexpr UINT kClientSizeKept = 0x0800;

LPARAM Pair(int low, int high)
{
    return MAKELPARAM(static_cast<unsigned>(low), static_cast<unsigned>(high));
}

// The sibling directly above the place asked for; null for the top.
Window* PlaceInOrder(Window* window, HWND insertAfter)
{
    Window* const parent = window->parent;
    Window* above = nullptr;
    if (insertAfter == HWND_BOTTOM)
        above = parent ? parent->bottomChild : TopLevels().bottom;
    else if (Window* sibling = FindWindowObject(insertAfter); sibling && sibling->parent == parent)
        above = sibling;
    if (above == window)
        above = window->higher;
    if (parent)
        return above;
    // Topmost windows stay above all others, a window above its owner.
    const auto isTopmost = [](const Window* other) { return (other->exStyle & WS_EX_TOPMOST) != 0; };
    if (!isTopmost(window)) {
        Window* lastTopmost = nullptr;
        for (Window* other = TopLevels().top; other; other = other->lower)
            if (other != window && isTopmost(other))
                lastTopmost = other;
        for (const Window* other = above; lastTopmost; other = other->higher) {
            if (other == lastTopmost)
                break;
            if (!other) {
                above = lastTopmost;
                break;
            }
        }
    }
    return above;
}

// True when the order changed.
bool Reorder(Window* window, HWND insertAfter)
{
    if (!window->parent && (insertAfter == HWND_TOPMOST || insertAfter == HWND_NOTOPMOST)) {
        const bool topmost = insertAfter == HWND_TOPMOST;
        window->exStyle = topmost ? window->exStyle | WS_EX_TOPMOST : window->exStyle & ~WS_EX_TOPMOST;
        insertAfter = HWND_TOP;
    }
    Window* const above = PlaceInOrder(window, insertAfter);
    if (above == window->higher)
        return false;
    Window* const parent = window->parent;
    if (window->IsVisible() && parent)
        MarkUncovered(parent, window->rect, window->lower);
    UnlinkWindow(window);
    LinkWindow(window, parent, above);
    if (window->IsVisible() && parent)
        MarkWhole(window);
    return true;
}

// Windows that belong to this one lie above it.
void RaiseOwned(HWND owner)
{
    std::vector<HWND> owned;
    {
        const TreeLock lock;
        for (const Window* window = TopLevels().bottom; window; window = window->higher)
            if (window->owner == owner && window->IsVisible())
                owned.push_back(window->handle);
    }
    for (const HWND window : owned)
        SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_NOSENDCHANGING);
}

void AskLimits(HWND window, MINMAXINFO& limits)
{
    const RECT work = Monitors().empty() ? RECT{0, 0, 1024, 768} : Monitors().front().work;
    limits.ptMaxPosition = {work.left, work.top};
    limits.ptMaxSize = {work.right - work.left, work.bottom - work.top};
    limits.ptMinTrackSize = {GetSystemMetrics(SM_CXMINTRACK), GetSystemMetrics(SM_CYMINTRACK)};
    limits.ptMaxTrackSize = {work.right - work.left + 32, work.bottom - work.top + 32};
    CallWindow(window, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits));
}

void ChangeState(HWND handle, int command)
{
    const bool maximise = command == SW_SHOWMAXIMIZED;
    const bool minimise = command == SW_SHOWMINIMIZED || command == SW_MINIMIZE || command == SW_SHOWMINNOACTIVE;
    MINMAXINFO limits;
    if (maximise)
        AskLimits(handle, limits);
    RECT target;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window)
            return;
        const DWORD state = window->style & (WS_MINIMIZE | WS_MAXIMIZE);
        const DWORD wanted = maximise ? WS_MAXIMIZE : minimise ? WS_MINIMIZE : 0;
        if (state == wanted)
            return;
        if (!state)
            window->normalRect = window->rect;
        window->style = (window->style & ~(WS_MINIMIZE | WS_MAXIMIZE)) | wanted;
        target = minimise ? window->rect : window->normalRect;
        if (maximise) {
            target.left = limits.ptMaxPosition.x;
            target.top = limits.ptMaxPosition.y;
            target.right = target.left + limits.ptMaxSize.x;
            target.bottom = target.top + limits.ptMaxSize.y;
        }
    }
    SetWindowPos(handle, 0, target.left, target.top, target.right - target.left, target.bottom - target.top,
                 SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

} // namespace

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
        sizes.rgrc[0] = sizes.rgrc[1] = place;
        sizes.rgrc[2] = Moved(window->client, place.left, place.top);
    }
    CallWindow(handle, WM_NCCALCSIZE, TRUE, reinterpret_cast<LPARAM>(&sizes));
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window)
        return;
    RECT client = sizes.rgrc[0];
    client.left = std::clamp(client.left, place.left, place.right);
    client.top = std::clamp(client.top, place.top, place.bottom);
    client.right = std::clamp(client.right, client.left, place.right);
    client.bottom = std::clamp(client.bottom, client.top, place.bottom);
    window->client = Moved(client, -place.left, -place.top);
}

BOOL SetWindowPos(HWND handle, HWND insertAfter, int x, int y, int width, int height, UINT flags)
{
    WINDOWPOS position{handle, insertAfter, x, y, width, height, flags};
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window) {
            SetLastError(ERROR_INVALID_HANDLE);
            return FALSE;
        }
        if (flags & SWP_NOMOVE) {
            position.x = window->rect.left;
            position.y = window->rect.top;
        }
        if (flags & SWP_NOSIZE) {
            position.cx = window->Width();
            position.cy = window->Height();
        }
    }
    if (!(flags & SWP_NOSENDCHANGING))
        CallWindow(handle, WM_WINDOWPOSCHANGING, 0, reinterpret_cast<LPARAM>(&position));

    const UINT wanted = position.flags;
    bool sized = false;
    bool moved = false;
    bool reordered = false;
    bool shown = false;
    bool hidden = false;
    bool topLevel = false;
    RECT former;
    RECT formerClient;
    RECT place;
    HWND above = 0;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window)
            return FALSE;
        topLevel = window->IsTopLevel();
        former = window->rect;
        formerClient = window->client;
        place = former;
        if (!(wanted & SWP_NOMOVE))
            place = Moved(place, position.x - place.left, position.y - place.top);
        if (!(wanted & SWP_NOSIZE)) {
            place.right = place.left + std::max(position.cx, 0);
            place.bottom = place.top + std::max(position.cy, 0);
        }
        sized = place.right - place.left != window->Width() || place.bottom - place.top != window->Height();
        moved = place.left != former.left || place.top != former.top;
        shown = wanted & SWP_SHOWWINDOW && !window->IsVisible();
        hidden = wanted & SWP_HIDEWINDOW && window->IsVisible();
        const bool mark = !(wanted & SWP_NOREDRAW) && !topLevel;
        if (mark && window->IsVisible() && (moved || sized || hidden))
            MarkUncovered(window->parent, former, window->lower);
        if (!(wanted & SWP_NOZORDER))
            reordered = Reorder(window, position.hwndInsertAfter);
        if (hidden)
            window->style &= ~WS_VISIBLE;
        if (shown)
            window->style |= WS_VISIBLE;
        window->rect = place;
        if ((moved || sized || shown || hidden) && window->parent)
            ForgetOverlaps(window->parent);
        above = window->higher ? window->higher->handle : 0;
        if (!sized && !moved && !reordered && !shown && !hidden && !(wanted & SWP_FRAMECHANGED))
            return TRUE;
        if (sized && window->top)
            window->top->surface->Resize(window->Width(), window->Height());
    }
    const bool newFrame = sized || wanted & SWP_FRAMECHANGED;
    if (newFrame)
        CalculateClient(handle);
    bool clientSized = false;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window)
            return FALSE;
        const RECT client = window->client;
        clientSized = client.right - client.left != formerClient.right - formerClient.left ||
                      client.bottom - client.top != formerClient.bottom - formerClient.top;
        const bool mark = !(wanted & SWP_NOREDRAW) && (shown || newFrame || (moved && !topLevel));
        if (mark && window->IsVisible())
            MarkWhole(window);
    }
    if (topLevel) {
        if (moved || sized)
            GetDisplay().Place(handle, place);
        if (reordered)
            GetDisplay().Restack(handle, above);
        if (shown || hidden)
            GetDisplay().Show(handle, shown);
    }
    position.x = place.left;
    position.y = place.top;
    position.cx = place.right - place.left;
    position.cy = place.bottom - place.top;
    position.flags = (wanted & ~(SWP_NOMOVE | SWP_NOSIZE)) | (moved ? 0 : SWP_NOMOVE) | (sized ? 0 : SWP_NOSIZE) |
                     (clientSized ? 0 : kClientSizeKept);
    CallWindow(handle, WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&position));
    if (topLevel && reordered && !(wanted & SWP_NOOWNERZORDER))
        RaiseOwned(handle);
    if (topLevel && !(wanted & (SWP_NOACTIVATE | SWP_HIDEWINDOW)) && (shown || reordered) && IsWindowVisible(handle))
        SetActiveWindow(handle);
    return TRUE;
}

// What the default procedure does with WM_WINDOWPOSCHANGED.
void ReportPosition(HWND handle, const WINDOWPOS& position)
{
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
    if (!(position.flags & SWP_NOMOVE))
        CallWindow(handle, WM_MOVE, 0, Pair(place.left + client.left, place.top + client.top));
    if (!(position.flags & SWP_NOSIZE) || !(position.flags & kClientSizeKept)) {
        const WPARAM state = style & WS_MAXIMIZE ? SIZE_MAXIMIZED : style & WS_MINIMIZE ? SIZE_MINIMIZED : SIZE_RESTORED;
        CallWindow(handle, WM_SIZE, state, Pair(client.right - client.left, client.bottom - client.top));
    }
}

BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint)
{
    return SetWindowPos(window, 0, x, y, width, height, SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

BOOL BringWindowToTop(HWND window)
{
    return SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}

BOOL ShowWindow(HWND handle, int command)
{
    bool wasVisible = false;
    bool topLevel = false;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window)
            return FALSE;
        wasVisible = window->IsVisible();
        topLevel = window->IsTopLevel();
    }
    const bool show = command != SW_HIDE;
    if (show != wasVisible)
        CallWindow(handle, WM_SHOWWINDOW, show, 0);
    if (topLevel && show && command != SW_SHOW && command != SW_SHOWNA)
        ChangeState(handle, command);
    const bool activates = topLevel && show && command != SW_SHOWNA && command != SW_SHOWNOACTIVATE &&
                           command != SW_SHOWMINNOACTIVE && command != SW_MINIMIZE && command != SW_SHOWMINIMIZED;
    const UINT order = activates ? 0 : SWP_NOZORDER | SWP_NOACTIVATE;
    if (show != wasVisible || activates)
        SetWindowPos(handle, HWND_TOP, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | order | (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
    if (activates)
        SetActiveWindow(handle);
    if (!show && topLevel && GetActiveWindow() == handle) {
        // The next window that can be active takes over.
        HWND next = GetWindow(handle, GW_OWNER);
        for (HWND other = GetWindow(GetDesktopWindow(), GW_CHILD); !IsWindowVisible(next) && other;
             other = GetWindow(other, GW_HWNDNEXT))
            if (other != handle && IsWindowVisible(other) && IsWindowEnabled(other))
                next = other;
        SetActiveWindow(IsWindowVisible(next) ? next : 0);
    }
    return wasVisible;
}

BOOL IsWindowVisible(HWND handle)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    return window && IsVisibleInTree(window);
}

BOOL IsIconic(HWND window)
{
    return (GetWindowLong(window, GWL_STYLE) & WS_MINIMIZE) != 0;
}

BOOL IsZoomed(HWND window)
{
    return (GetWindowLong(window, GWL_STYLE) & WS_MAXIMIZE) != 0;
}

BOOL EnableWindow(HWND handle, BOOL enable)
{
    bool wasDisabled = false;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window)
            return FALSE;
        wasDisabled = window->style & WS_DISABLED;
        if (wasDisabled != !enable) {
            window->style ^= WS_DISABLED;
            MarkArea(window, window->ClientArea(), true, false);
        }
    }
    if (wasDisabled != !enable)
        CallWindow(handle, WM_ENABLE, enable != 0, 0);
    return wasDisabled;
}

BOOL IsWindowEnabled(HWND handle)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    return window && !(window->style & WS_DISABLED);
}

BOOL GetWindowPlacement(HWND handle, WINDOWPLACEMENT* placement)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!window || !placement)
        return FALSE;
    const bool special = window->style & (WS_MINIMIZE | WS_MAXIMIZE);
    placement->rcNormalPosition = special ? window->normalRect : window->rect;
    placement->showCmd = window->style & WS_MAXIMIZE   ? SW_SHOWMAXIMIZED
                         : window->style & WS_MINIMIZE ? SW_SHOWMINIMIZED
                                                       : SW_SHOWNORMAL;
    return TRUE;
}

BOOL SetWindowPlacement(HWND handle, const WINDOWPLACEMENT* placement)
{
    if (!placement || !IsWindow(handle))
        return FALSE;
    const RECT& normal = placement->rcNormalPosition;
    if (placement->showCmd == SW_SHOWMAXIMIZED || placement->showCmd == SW_SHOWMINIMIZED) {
        ShowWindow(handle, static_cast<int>(placement->showCmd));
        const TreeLock lock;
        if (Window* window = FindWindowObject(handle))
            window->normalRect = normal;
        return TRUE;
    }
    ShowWindow(handle, static_cast<int>(placement->showCmd));
    return MoveWindow(handle, normal.left, normal.top, normal.right - normal.left, normal.bottom - normal.top, TRUE);
}

// --- Deferred calls -------------------------------------------------------------------------------------------------

namespace {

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
        entries = DeferredLists().Remove(list);
    }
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
    const POINT origin = window->parent ? ClientOrigin(window->parent) : POINT();
    *rect = Moved(window->rect, origin.x, origin.y);
    return TRUE;
}

BOOL GetClientRect(HWND handle, RECT* rect)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!rect || !window)
        return rect && handle == GetDesktopWindow() ? GetWindowRect(handle, rect) : FALSE;
    *rect = window->ClientArea();
    return TRUE;
}

int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count)
{
    POINT start;
    POINT end;
    {
        const TreeLock lock;
        if (const Window* window = FindWindowObject(from))
            start = ClientOrigin(window);
        if (const Window* window = FindWindowObject(to))
            end = ClientOrigin(window);
    }
    const int dx = start.x - end.x;
    const int dy = start.y - end.y;
    for (UINT i = 0; points && i < count; ++i) {
        points[i].x += dx;
        points[i].y += dy;
    }
    return static_cast<int>(MAKELONG(static_cast<unsigned>(dx), static_cast<unsigned>(dy)));
}

BOOL ClientToScreen(HWND window, POINT* point)
{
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
            if (window->parent && window->IsVisible())
                MarkUncovered(window->parent, window->rect, window->lower);
            MarkWhole(window);
        }
    }
    if (topLevel)
        GetDisplay().SetShape(handle, regionHandle ? &region : nullptr);
    if (regionHandle)
        DeleteObject(regionHandle);
    return 1;
}

int GetWindowRgn(HWND handle, HRGN target)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!window || !window->shape || !SetRegion(target, *window->shape))
        return ERROR_REGION;
    return RegionKind(*window->shape);
}

} // namespace platform
