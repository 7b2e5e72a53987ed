// Contexts of windows, and the paint cycle that uses them.
#include "platform/draw/gdi.h"
#include "platform/draw/surface.h"
#include "platform/system/errors.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <algorithm>

namespace platform {

namespace {

HDC MakeContext(Window* window, Region visible, bool withFrame)
{
    Window* const root = RootOf(window);
    POINT origin = OriginInSurface(window);
    if (withFrame)
        origin = {origin.x - window->client.left, origin.y - window->client.top};
    return CreateSurfaceDC(root->top->surface, origin, std::move(visible), root->top, window->handle);
}

HDC WindowContext(HWND handle, bool withFrame)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window) {
        if (handle == 0 || handle == GetDesktopWindow())
            return CreateScreenDC();
        SetLastError(ERROR_INVALID_HANDLE);
        return 0;
    }
    return MakeContext(window, VisibleRegion(window, withFrame), withFrame);
}

// Sends WM_PAINT to all windows from this one down that are due. A window that does not validate is asked once.
void PaintNow(HWND handle)
{
    ThreadQueue& queue = ThreadQueue::Current();
    HWND last = 0;
    while (true) {
        HWND due = 0;
        {
            const TreeLock lock;
            Window* window = FindWindowObject(handle);
            Window* found = window ? FindPaint(&queue, window) : nullptr;
            if (!found)
                break;
            due = found->handle;
            if (due == last) {
                found->update.Clear();
                found->internalPaint = false;
                continue;
            }
        }
        last = due;
        CallWindow(due, WM_PAINT, 0, 0);
    }
    PresentDamage(&queue);
}

Region ClientRegion(const Window* window, const RECT* rect, HRGN region)
{
    Region area(window->ClientArea());
    if (rect)
        area.Intersect(*rect);
    Region given;
    if (region && GetRegion(region, &given))
        area.Intersect(given);
    return area;
}

void Validate(Window* window, const Region& area, bool withChildren)
{
    window->update.Subtract(area);
    if (window->update.IsEmpty()) {
        window->eraseDue = false;
        window->frameDue = false;
        window->internalPaint = false;
    }
    for (Window* child = withChildren ? window->topChild : nullptr; child; child = child->lower) {
        Region inside = area;
        inside.Offset(-child->rect.left - child->client.left, -child->rect.top - child->client.top);
        Validate(child, inside, true);
    }
}

} // namespace

HDC GetDC(HWND window)
{
    return WindowContext(window, false);
}

HDC GetWindowDC(HWND window)
{
    return WindowContext(window, true);
}

int ReleaseDC(HWND, HDC dc)
{
    return ReleaseSurfaceDC(dc) ? 1 : 0;
}

HDC BeginPaint(HWND handle, PAINTSTRUCT* paint)
{
    if (!paint)
        return 0;
    *paint = PAINTSTRUCT();
    bool erase = false;
    bool frame = false;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window) {
            SetLastError(ERROR_INVALID_HANDLE);
            return 0;
        }
        const POINT origin = OriginInSurface(window);
        Region area = std::exchange(window->update, {});
        paint->rcPaint = area.Bounds();
        area.Offset(origin.x, origin.y);
        Region visible = VisibleRegion(window, false);
        visible.Intersect(area);
        erase = std::exchange(window->eraseDue, false);
        frame = std::exchange(window->frameDue, false);
        window->internalPaint = false;
        window->paintsWithoutValidation = 0;
        paint->hdc = MakeContext(window, std::move(visible), false);
    }
    if (frame)
        CallWindow(handle, WM_NCPAINT, 1, 0);
    paint->fErase = erase && !CallWindow(handle, WM_ERASEBKGND, paint->hdc, 0);
    return paint->hdc;
}

BOOL EndPaint(HWND, const PAINTSTRUCT* paint)
{
    return paint && ReleaseSurfaceDC(paint->hdc);
}

BOOL InvalidateRect(HWND handle, const RECT* rect, BOOL erase)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window)
        return FALSE;
    MarkArea(window, ClientRegion(window, rect, 0), erase, true);
    return TRUE;
}

BOOL InvalidateRgn(HWND handle, HRGN region, BOOL erase)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window)
        return FALSE;
    MarkArea(window, ClientRegion(window, nullptr, region), erase, true);
    return TRUE;
}

BOOL ValidateRect(HWND handle, const RECT* rect)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window)
        return FALSE;
    Validate(window, ClientRegion(window, rect, 0), false);
    return TRUE;
}

BOOL ValidateRgn(HWND handle, HRGN region)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window)
        return FALSE;
    Validate(window, ClientRegion(window, nullptr, region), false);
    return TRUE;
}

BOOL GetUpdateRect(HWND handle, RECT* rect, BOOL)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    const RECT bounds = window ? window->update.Bounds() : RECT();
    if (rect)
        *rect = bounds;
    return !IsRectEmpty(bounds);
}

int GetUpdateRgn(HWND handle, HRGN region, BOOL)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!window || !SetRegion(region, window->update))
        return ERROR_REGION;
    return RegionKind(window->update);
}

BOOL UpdateWindow(HWND window)
{
    if (!IsWindow(window))
        return FALSE;
    PaintNow(window);
    return TRUE;
}

BOOL RedrawWindow(HWND handle, const RECT* rect, HRGN region, UINT flags)
{
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window)
            return FALSE;
        const Region area = ClientRegion(window, rect, region);
        const bool whole = !rect && !region;
        if (flags & RDW_INVALIDATE && flags & RDW_ALLCHILDREN && flags & RDW_FRAME && whole && flags & RDW_ERASE) {
            MarkWhole(window);
        } else if (flags & RDW_INVALIDATE) {
            const bool allChildren = flags & RDW_ALLCHILDREN;
            MarkArea(window, area, flags & RDW_ERASE, !(flags & RDW_NOCHILDREN), flags & RDW_FRAME && whole);
            if (allChildren && window->style & WS_CLIPCHILDREN)
                for (Window* child = window->bottomChild; child; child = child->higher)
                    if (child->IsVisible() && area.Intersects(child->rect)) {
                        if (flags & RDW_FRAME)
                            MarkWhole(child);
                        else
                            MarkArea(child, child->ClientArea(), flags & RDW_ERASE, true);
                    }
        }
        if (flags & RDW_VALIDATE)
            Validate(window, area, !(flags & RDW_NOCHILDREN));
        if (flags & RDW_NOERASE)
            window->eraseDue = false;
        if (flags & RDW_NOFRAME)
            window->frameDue = false;
        if (flags & RDW_NOINTERNALPAINT)
            window->internalPaint = false;
        if (flags & RDW_INTERNALPAINT && IsVisibleInTree(window)) {
            window->internalPaint = true;
            MarkNeedsPaint(window);
        }
    }
    if (flags & (RDW_UPDATENOW | RDW_ERASENOW))
        PaintNow(handle);
    return TRUE;
}

BOOL LockWindowUpdate(HWND handle)
{
    static HWND locked = 0;
    if (handle && locked)
        return FALSE;
    const HWND changed = handle ? handle : locked;
    locked = handle;
    CallWindow(changed, WM_SETREDRAW, handle == 0, 0);
    if (!handle)
        RedrawWindow(changed, nullptr, 0, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
    return TRUE;
}

// What the default procedure does with WM_SETREDRAW.
void SwitchRedraw(HWND handle, bool on)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window || window->redrawOff == !on)
        return;
    window->redrawOff = !on;
    // What was marked meanwhile is due now.
    if (on && (window->NeedsPaint() || window->dirtyBelow))
        MarkNeedsPaint(window);
}

// --- Painting into other contexts -----------------------------------------------------------------------------------

namespace {

void PrintTree(HWND handle, HDC dc, POINT corner, LPARAM flags)
{
    RECT rect;
    RECT client;
    std::vector<std::pair<HWND, RECT>> children;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window)
            return;
        rect = {0, 0, window->Width(), window->Height()};
        client = window->client;
        for (const Window* child = window->bottomChild; child; child = child->higher)
            if (child->IsVisible())
                children.emplace_back(child->handle, child->rect);
    }
    const int saved = SaveDC(dc);
    SetViewportOrgEx(dc, corner.x, corner.y, nullptr);
    IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
    if (flags & PRF_NONCLIENT)
        CallWindow(handle, WM_PRINT, dc, PRF_NONCLIENT);
    const POINT origin = {corner.x + client.left, corner.y + client.top};
    SetViewportOrgEx(dc, origin.x, origin.y, nullptr);
    IntersectClipRect(dc, 0, 0, client.right - client.left, client.bottom - client.top);
    if (flags & PRF_ERASEBKGND)
        CallWindow(handle, WM_ERASEBKGND, dc, 0);
    CallWindow(handle, WM_PAINT, dc, 0);
    if (flags & PRF_CHILDREN)
        for (const auto& [child, place] : children)
            PrintTree(child, dc, {origin.x + place.left, origin.y + place.top}, flags | PRF_NONCLIENT);
    RestoreDC(dc, saved);
}

} // namespace

BOOL PrintWindow(HWND window, HDC dc, UINT)
{
    if (!IsWindow(window) || !GetObjectType(dc))
        return FALSE;
    POINT origin;
    GetViewportOrgEx(dc, &origin);
    PrintTree(window, dc, origin, PRF_NONCLIENT | PRF_CLIENT | PRF_ERASEBKGND | PRF_CHILDREN);
    return TRUE;
}

} // namespace platform
