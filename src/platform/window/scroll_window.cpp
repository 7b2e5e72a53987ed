// Scrolls the contents of a window: its pixels, its children and the areas that must be painted.
#include "platform/draw/bitmap.h"
#include "platform/window/scrolling.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

namespace platform {

namespace {

// The pixels of a window below a transparent one also show that window, so they cannot be moved.
bool LiesUnderTransparent(const Window* window)
{
    for (const Window* level = window; level->parent; level = level->parent)
        for (const Window* above = level->parent->transparentBelow ? level->higher : nullptr; above;
             above = above->higher)
            if (above->exStyle & WS_EX_TRANSPARENT && above->IsVisible() &&
                !IsRectEmpty(Intersection(above->rect, level->rect)))
                return true;
    return false;
}

struct Scroll
{
    int dx;
    int dy;
    RECT area; // the part that moves
    RECT clip; // the part in which pixels may change

    Region MovedBy(Region region) const
    {
        region.Intersect(area);
        region.Offset(dx, dy);
        region.Intersect(clip);
        return region;
    }
};

// Returns the area that will have valid pixels after the move, in client coordinates.
Region MovablePixels(Window* window, const Scroll& scroll, bool withChildren)
{
    if (LiesUnderTransparent(window))
        return {};
    // Children that move with the pixels do not cover any of them.
    const DWORD style = window->style;
    if (withChildren)
        window->style &= ~WS_CLIPCHILDREN;
    Region visible = VisibleRegion(window, false);
    window->style = style;
    const POINT origin = OriginInSurface(window);
    visible.Offset(-origin.x, -origin.y);
    Region movable = scroll.MovedBy(visible);
    movable.Intersect(visible);
    return movable;
}

// Returns the children that are visible before or after the move. Only these get WM_MOVE at once, because a form may
// have thousands of others; those get it when they become visible.
std::vector<HWND> MoveChildren(Window* window, const Scroll& scroll)
{
    std::vector<HWND> seen;
    const RECT client = window->ClientArea();
    const bool isAll = scroll.area == client;
    std::unique_ptr<ChildMap> map = std::move(window->childMap);
    if (map)
        map->Prefetch();
    for (Window* child = window->children.top; child; child = child->lower)
        if (isAll || !IsRectEmpty(Intersection(child->rect, scroll.area))) {
            const RECT place = Moved(child->rect, scroll.dx, scroll.dy);
            if (!IsRectEmpty(Intersection(Bounds(child->rect, place), client)))
                seen.push_back(child->handle);
            PlaceWindow(child, place);
        }
    if (map && isAll) {
        map->MoveAll(scroll.dx, scroll.dy);
        window->childMap = std::move(map);
    }
    return seen;
}

void ReportMoved(HWND handle)
{
    POINT corner;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window)
            return;
        corner = {window->rect.left + window->client.left, window->rect.top + window->client.top};
    }
    CallWindow(handle, WM_MOVE, 0, MAKELPARAM(corner.x, corner.y));
}

} // namespace

int ScrollWindowEx(HWND handle, int dx, int dy, const RECT* rect, const RECT* clip, HRGN updateRegion, RECT* updateRect,
                   UINT flags)
{
    const bool withChildren = flags & SW_SCROLLCHILDREN;
    Region uncovered;
    HDC dc = 0;
    std::shared_ptr<TopLevel> moved;
    Scroll scroll{dx, dy, {}, {}};
    std::vector<HWND> children;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window || (dx == 0 && dy == 0))
            return window ? NULLREGION : ERROR_REGION;
        const RECT client = window->ClientArea();
        scroll.area = rect ? Intersection(client, *rect) : client;
        scroll.clip = clip ? Intersection(client, *clip) : client;
        window->update.Unite(scroll.MovedBy(window->update));

        const Region movable = MovablePixels(window, scroll, withChildren);
        uncovered = scroll.area;
        uncovered.Unite(Moved(scroll.area, dx, dy));
        uncovered.Intersect(scroll.clip);
        uncovered.Subtract(movable);
        if (!movable.IsEmpty()) {
            const POINT origin = OriginInSurface(window);
            Region target = movable;
            target.Offset(origin.x, origin.y);
            const std::shared_ptr<TopLevel>& top = RootOf(window)->top;
            // The display moves the pixels that it has, so they need not be sent again.
            const bool isMove = target.IsRectangle();
            if (isMove) {
                top->AddMove(Moved(target.Bounds(), -dx, -dy), {dx, dy});
                moved = top;
            }
            dc = CreateSurfaceDC(top->surface, origin, std::move(target), isMove ? nullptr : top, handle);
        }
        if (withChildren)
            children = MoveChildren(window, scroll);
        if (flags & SW_INVALIDATE)
            MarkArea(window, uncovered, flags & SW_ERASE,
                     withChildren ? MarkDepth::Everything : MarkDepth::NotBelowClipping);
    }
    if (dc) {
        const RECT& area = scroll.area;
        BitBlt(dc, area.left + dx, area.top + dy, area.right - area.left, area.bottom - area.top, dc, area.left,
               area.top, SRCCOPY);
        ReleaseSurfaceDC(dc);
    }
    if (moved)
        moved->SendMoves();
    for (const HWND child : children)
        ReportMoved(child);
    if (updateRect)
        *updateRect = uncovered.Bounds();
    if (updateRegion)
        SetRegion(updateRegion, uncovered);
    return RegionKind(uncovered);
}

BOOL ScrollWindow(HWND window, int dx, int dy, const RECT* rect, const RECT* clip)
{
    const UINT children = rect ? 0 : SW_SCROLLCHILDREN;
    return ScrollWindowEx(window, dx, dy, rect, clip, 0, nullptr, SW_INVALIDATE | SW_ERASE | children) != ERROR_REGION;
}

} // namespace platform
