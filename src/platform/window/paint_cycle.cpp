// The paint cycle: marks areas, asks windows to paint them, and creates the contexts for that.
#include "platform/draw/context.h"
#include "platform/system/errors.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <utility>

namespace platform {

namespace {

// Places the context's (0, 0) on the surface: at the client area's corner, or with the frame at
// the window's corner. With a client area at (4, 24) in its window and a client origin of (104,
// 124), the latter is (100, 100). `visible` is in surface coordinates.
HDC MakeContext(Window* window, Region visible, bool withFrame)
{
    POINT origin = OriginInSurface(window);
    if (withFrame)
        origin = {origin.x - window->client.left, origin.y - window->client.top};
    const std::shared_ptr<TopLevel>& top = RootOf(window)->top;
    return CreateSurfaceDC(top->surface, origin, std::move(visible), top, window->handle);
}

// The origin of the target is the window's corner.
HDC PrintContext(const Window* window, bool withFrame)
{
    // The target is looked up by handle, and without it there is no context. Drawing goes to the
    // target's surface, within the area that the target itself may draw on.
    const Context* target = FindContext(window->printTarget);
    if (!target)
        return 0;
    POINT origin = {target->Dx(), target->Dy()};
    if (!withFrame)
        origin = {origin.x + window->client.left, origin.y + window->client.top};
    return CreateSurfaceDC(target->surface, origin, target->Drawable(), target->listener, window->handle);
}

// Another thread may have switched off drawing around this window while the window paints. Its painting is not visible
// then, so it must paint again.
void RepaintWhenDrawingIsOff(Window* window)
{
    for (const Window* level = window->parent; level; level = level->parent) {
        // Levels of the window's own thread are passed over, as just another thread can switch in
        // the middle of its painting. The first match suffices, because it already marks the whole
        // window.
        if (!level->redrawOff || level->queue == window->queue)
            continue;
        window->update = Region(window->ClientArea());
        window->eraseDue = window->frameDue = true;
        MarkNeedsPaint(window);
        return;
    }
}

// A print target takes precedence over the window's own surface, so that a window being printed
// draws there whichever way it gets its context. The lock is held throughout, which keeps `window`
// valid.
HDC WindowContext(HWND handle, bool withFrame)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (window)
        RepaintWhenDrawingIsOff(window);
    if (window && window->printTarget)
        return PrintContext(window, withFrame);
    if (window)
        return MakeContext(window, VisibleRegion(window, withFrame), withFrame);
    if (handle == 0 || handle == GetDesktopWindow())
        return CreateScreenDC();
    SetLastError(ERROR_INVALID_HANDLE);
    return 0;
}

// Sends WM_PAINT once to the window and to each window inside that must be painted. What a handler marks again is
// painted with the next message. Windows of other threads are painted by their own threads.
void PaintTree(HWND handle, const ThreadQueue* owner)
{
    bool due = false;
    {
        // The lock covers just the look at the window and not the message, whose handler may
        // change or destroy windows. That is why handles are passed on here and the window is
        // looked up again afterwards.
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window || !IsDrawable(window))
            return;
        // A window of another thread gets no message, but the walk still goes on below it, where
        // windows of `owner` may lie.
        due = window->NeedsPaint() && window->queue == owner;
    }
    if (due)
        CallWindow(handle, WM_PAINT, 0, 0);
    // Collected after WM_PAINT, so children that the handler has created, removed or marked are
    // seen in their new state.
    std::vector<HWND> children;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window || !window->dirtyBelow)
            return;
        // `lowestDue` and `highestDue` limit the walk to part of the siblings; without them it
        // runs from the bottom to the top. `end` is the sibling above the highest one, thus null
        // when that is the topmost.
        const Window* child = window->lowestDue ? window->lowestDue : window->children.bottom;
        for (const Window* const end = window->highestDue ? window->highestDue->higher : nullptr; child != end;
             child = child->higher)
            if (child->NeedsPaint() || child->dirtyBelow)
                children.push_back(child->handle);
    }
    for (const HWND child : children)
        PaintTree(child, owner);
}

// Calls `action` with the window, or fails when it does not exist.
template <class Action> BOOL WithWindow(HWND handle, Action action)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    // Runs under the lock. Callers that send messages do so after this function has returned.
    action(window);
    return TRUE;
}

void PaintNow(HWND handle)
{
    // Stays null for an unknown window, where PaintTree returns at once.
    const ThreadQueue* owner = nullptr;
    WithWindow(handle, [&](const Window* window) { owner = window->queue; });
    PaintTree(handle, owner);
    PresentDamage(ThreadQueue::Current());
}

// Rectangle and region both narrow the client area, so when both are given, their common part
// counts. A region handle that cannot be read is ignored and does not narrow it.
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
    window->paintsWithoutValidation = 0;
    // The flags fall when nothing is left to paint. If {0, 0, 100, 50} is validated out of {0, 0,
    // 100, 100}, the lower half remains and its background is still due.
    if (window->update.IsEmpty()) {
        window->eraseDue = false;
        window->frameDue = false;
        window->internalPaint = false;
    }
    for (Window* child = withChildren ? window->children.top : nullptr; child; child = child->lower) {
        Region inside = area;
        // Converts to the child's client coordinates. For a child at x = 10 whose client area
        // begins at 2, x = 15 in the parent becomes 3.
        inside.Offset(-child->rect.left - child->client.left, -child->rect.top - child->client.top);
        Validate(child, inside, true);
    }
}

void InvalidateEverything()
{
    const TreeLock lock;
    for (Window* window = TopLevels().bottom; window; window = window->higher)
        MarkWhole(window);
}

} // namespace

// --- Contexts -------------------------------------------------------------------------------------------------------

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
    // The context's handle is enough to release it, so the window is not looked at.
    return ReleaseSurfaceDC(dc) ? 1 : 0;
}

HDC BeginPaint(HWND handle, PAINTSTRUCT* paint)
{
    if (!paint)
        return 0;
    *paint = PAINTSTRUCT();
    bool erase = false;
    bool frame = false;
    // Takes over everything that is due in one step under the lock. The messages follow
    // afterwards, so whatever their handlers mark is kept for the next WM_PAINT.
    const BOOL known = WithWindow(handle, [&](Window* window) {
        const POINT origin = OriginInSurface(window);
        const Region area = std::exchange(window->update, {});
        Region visible = VisibleRegion(window, false, &area);
        // Moved from surface to client coordinates: bounds of {110, 60, 150, 80} with the origin
        // (100, 50) become {10, 10, 50, 30}.
        paint->rcPaint = visible.IsEmpty() ? RECT() : Moved(visible.Bounds(), -origin.x, -origin.y);
        erase = std::exchange(window->eraseDue, false);
        const bool hasFrame = window->client != RECT{0, 0, window->Width(), window->Height()};
        // The exchange comes first, so the flag is cleared for a window without a frame as well.
        frame = std::exchange(window->frameDue, false) && hasFrame;
        window->internalPaint = false;
        window->paintsWithoutValidation = 0;
        // Must come after the update region and the flags are taken, which would otherwise remove
        // the new marks again.
        RepaintWhenDrawingIsOff(window);
        paint->hdc = MakeContext(window, std::move(visible), false);
    });
    if (!known)
        return 0;
    // The frame is painted before the background. The parameter 1 stands for the whole frame.
    if (frame)
        CallWindow(handle, WM_NCPAINT, 1, 0);
    // Stays set when erasing was due and the handler returned 0, which leaves the background to
    // the program.
    paint->fErase = erase && !CallWindow(handle, WM_ERASEBKGND, paint->hdc, 0);
    return paint->hdc;
}

BOOL EndPaint(HWND, const PAINTSTRUCT* paint)
{
    // The area was already validated in BeginPaint, so just the context is left to release.
    return paint && ReleaseSurfaceDC(paint->hdc);
}

// --- Marks ----------------------------------------------------------------------------------------------------------

BOOL InvalidateRect(HWND handle, const RECT* rect, BOOL erase)
{
    if (handle == 0)
        return InvalidateEverything(), TRUE;
    return WithWindow(handle, [&](Window* window) {
        MarkArea(window, ClientRegion(window, rect, 0), erase, MarkDepth::NotBelowClipping);
    });
}

BOOL ValidateRect(HWND handle, const RECT* rect)
{
    // Children keep their marks, unlike with RDW_VALIDATE.
    return WithWindow(handle, [&](Window* window) { Validate(window, ClientRegion(window, rect, 0), false); });
}

// Reports the bounding box of the update region and leaves the region as it is. The last parameter
// has no effect, since no message is sent from here.
BOOL GetUpdateRect(HWND handle, RECT* rect, BOOL)
{
    RECT bounds;
    WithWindow(handle, [&](const Window* window) { bounds = window->update.Bounds(); });
    if (rect)
        *rect = bounds;
    return !IsRectEmpty(bounds);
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
    // The other parameters do not count here: the windows are marked as a whole, and nothing is
    // painted at once.
    if (handle == 0 || handle == GetDesktopWindow())
        return InvalidateEverything(), TRUE;
    const BOOL known = WithWindow(handle, [&](Window* window) {
        const Region area = ClientRegion(window, rect, region);
        if (flags & RDW_INVALIDATE) {
            // RDW_NOCHILDREN wins when both flags for children are given.
            const MarkDepth depth = flags & RDW_NOCHILDREN    ? MarkDepth::WindowOnly
                                    : flags & RDW_ALLCHILDREN ? MarkDepth::Everything
                                                              : MarkDepth::NotBelowClipping;
            MarkArea(window, area, flags & RDW_ERASE, depth);
            if (flags & RDW_FRAME)
                MarkFrame(window);
        }
        // Comes after marking, so validation wins when both are requested. The flags below
        // likewise undo what marking has just set.
        if (flags & RDW_VALIDATE)
            Validate(window, area, !(flags & RDW_NOCHILDREN));
        if (flags & RDW_NOERASE)
            window->eraseDue = false;
        if (flags & RDW_NOFRAME)
            window->frameDue = false;
        if (flags & RDW_NOINTERNALPAINT)
            window->internalPaint = false;
        // Makes WM_PAINT due without adding to the update region.
        if (flags & RDW_INTERNALPAINT && IsVisibleInTree(window)) {
            window->internalPaint = true;
            MarkNeedsPaint(window);
        }
    });
    // Waits until the lock is released, because painting sends messages. RDW_ERASENOW paints
    // completely, too.
    if (known && flags & (RDW_UPDATENOW | RDW_ERASENOW))
        PaintNow(handle);
    return known;
}

// The default handling of WM_SETREDRAW.
void SwitchRedraw(HWND handle, bool on)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window || window->redrawOff == !on)
        return;
    // Changed before anything is marked, so that MarkArea already finds the new state.
    window->redrawOff = !on;
    // The count starts again from 0. If it had reached kManyChanges, the window is marked with
    // everything inside it.
    if (std::exchange(window->changesWhileOff, uint8_t{0}) == kManyChanges)
        MarkArea(window, window->ClientArea(), true, MarkDepth::Everything);
    // Everything that was marked in the meantime must be painted now.
    if (on && (window->NeedsPaint() || window->dirtyBelow))
        MarkNeedsPaint(window);
    // Other threads have skipped their windows in this one, and would not look again by themselves.
    if (on && window->dirtyBelow)
        ThreadQueue::ForEach([](ThreadQueue& queue) { queue.WakeForPaint(); });
}

} // namespace platform
