// Finds out which windows must be painted, and where they may draw.
#include "platform/draw/gdi.h"
#include "platform/window/child_clip.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

namespace platform {

namespace {

bool IsTransparent(const Window* window)
{
    return window->exStyle & WS_EX_TRANSPARENT;
}

// --- Marking --------------------------------------------------------------------------------------------------------

void MarkTree(Window* window, const Region& area, bool erase, MarkDepth depth, bool withFrame);

// The area is in the parent's client coordinates.
void MarkChild(Window* child, const Region& area, bool erase, MarkDepth depth)
{
    if (!child->IsVisible() || !area.Intersects(child->rect))
        return;
    Region inside = area;
    inside.Intersect(child->rect);
    inside.Offset(-child->rect.left - child->client.left, -child->rect.top - child->client.top);
    // When part of its frame is in the area, the frame must be painted, too.
    const bool touchesFrame = Intersection(inside.Bounds(), child->ClientArea()) != inside.Bounds();
    MarkTree(child, inside, erase, depth, touchesFrame);
}

void MarkTree(Window* window, const Region& area, bool erase, MarkDepth depth, bool withFrame)
{
    Region client = area;
    client.Intersect(window->ClientArea());
    if (client.IsEmpty() && !withFrame)
        return;
    if (client.IsEmpty()) {
        window->internalPaint = true;
    } else {
        window->update.Unite(client);
        window->eraseDue |= erase;
    }
    window->frameDue |= withFrame;
    MarkNeedsPaint(window);
    if (depth == MarkDepth::Everything || (depth == MarkDepth::NotBelowClipping && !(window->style & WS_CLIPCHILDREN)))
        ForChildrenIn(window, client.Bounds(), [&](Window* child) { MarkChild(child, client, erase, depth); });
}

// Limits an area of a window's client area to what its ancestors show of it. Returns false when nothing is left, or
// when the window is hidden.
bool CutToAncestors(const Window* window, Region& area)
{
    POINT shift; // from the window's client area to that of `level`
    for (const Window* level = window;; level = level->parent) {
        if (!level->IsVisible())
            return false;
        if (!level->parent)
            return true;
        shift.x += level->rect.left + level->client.left;
        shift.y += level->rect.top + level->client.top;
        const RECT shown = Moved(level->parent->ClientArea(), -shift.x, -shift.y);
        if (Intersection(area.Bounds(), shown) != area.Bounds())
            area.Intersect(shown);
        if (area.IsEmpty())
            return false;
    }
}

// Transparent windows show what was painted below them, so they must be painted again when that changes. The area is in
// client coordinates.
void MarkTransparentAbove(const Window* window, const Region& area)
{
    Region changed = area;
    for (const Window* level = window; level->parent; level = level->parent) {
        changed.Offset(level->rect.left + level->client.left, level->rect.top + level->client.top);
        if (!level->parent->transparentBelow)
            continue;
        ForChildrenIn(level->parent, changed.Bounds(), [&](Window* above) {
            if (above->rank > level->rank && IsTransparent(above))
                MarkChild(above, changed, true, MarkDepth::NotBelowClipping);
        });
    }
}

// --- What covers a window -------------------------------------------------------------------------------------------

// Collects the areas that windows cover, and subtracts them in one step.
class Cover
{
public:
    explicit Cover(Region& visible)
        : mVisible(visible)
    {
    }

    ~Cover()
    {
        if (!mRects.empty())
            mVisible.Subtract(mRects.size() == 1 ? Region(mRects.front()) : Region(std::span<const RECT>(mRects)));
    }

    void Add(const Window* window)
    {
        if (!window->IsVisible() || IsTransparent(window) || !mVisible.Intersects(window->rect))
            return;
        if (!window->shape) {
            mRects.push_back(window->rect);
            return;
        }
        Region shape = *window->shape;
        shape.Intersect(RECT{0, 0, window->Width(), window->Height()});
        shape.Offset(window->rect.left, window->rect.top);
        for (const RECT rect : shape)
            mRects.push_back(rect);
    }

private:
    Region& mVisible;
    std::vector<RECT> mRects;
};

// Threads paint independently, so a window never draws over those of other threads, whatever its styles are.
void SubtractChildren(const Window* window, Region& visible)
{
    const bool all = window->style & WS_CLIPCHILDREN;
    if (!all && !window->foreignBelow)
        return;
    Cover cover(visible);
    ForChildrenIn(window, visible.Bounds(), [&](const Window* child) {
        if (all || child->queue != window->queue)
            cover.Add(child);
    });
}

void SubtractHigherSiblings(const Window* window, Region& visible)
{
    const Window* const parent = window->parent;
    const bool all = window->style & WS_CLIPSIBLINGS;
    if (!window->higher || (!all && !parent->foreignBelow))
        return;
    Cover cover(visible);
    ForChildrenIn(parent, visible.Bounds(), [&](const Window* above) {
        if (above->rank > window->rank && (all || above->queue != window->queue))
            cover.Add(above);
    });
}

} // namespace

void MarkNeedsPaint(Window* window)
{
    window->queue->WakeForPaint();
    for (Window *child = window, *parent = window->parent; parent; child = parent, parent = parent->parent) {
        const bool isLowest = !parent->dirtyBelow || (parent->lowestDue && child->rank < parent->lowestDue->rank);
        const bool isHighest = !parent->dirtyBelow || (parent->highestDue && child->rank > parent->highestDue->rank);
        if (!isLowest && !isHighest)
            break;
        if (isLowest)
            parent->lowestDue = child;
        if (isHighest)
            parent->highestDue = child;
        parent->dirtyBelow = true;
    }
}

void MarkArea(Window* window, const Region& area, bool erase, MarkDepth depth)
{
    Region shown = area;
    if (!CutToAncestors(window, shown))
        return;
    MarkTree(window, shown, erase, depth, false);
    MarkTransparentAbove(window, shown);
}

void MarkFrame(Window* window)
{
    if (!IsVisibleInTree(window))
        return;
    window->frameDue = true;
    window->internalPaint = true;
    MarkNeedsPaint(window);
}

void MarkWhole(Window* window)
{
    // The frame is included, because it may be visible where no client area is.
    const RECT all = {-window->client.left, -window->client.top, window->Width() - window->client.left,
                      window->Height() - window->client.top};
    Region shown(all);
    if (!CutToAncestors(window, shown))
        return;
    MarkTree(window, shown, true, MarkDepth::Everything,
             window->client != RECT{0, 0, window->Width(), window->Height()});
    MarkTransparentAbove(window, shown);
}

void MarkUncovered(Window* parent, const Region& area)
{
    Region shown = area;
    // Everything there is painted again, because the parent may draw over children that it does not clip.
    if (parent && CutToAncestors(parent, shown))
        MarkTree(parent, shown, true, MarkDepth::Everything, false);
}

// When much changes while drawing is off, it is faster to paint everything afterwards than to mark each change.
bool IsMarkedAtEndOfPause(const Window* window)
{
    for (Window* level = window->parent; level; level = level->parent)
        if (level->redrawOff)
            return level->changesWhileOff == kManyChanges || ++level->changesWhileOff == kManyChanges;
    return false;
}

void MarkChildren(Window* parent, const Region& area)
{
    Region shown = area;
    if (!CutToAncestors(parent, shown))
        return;
    ForChildrenIn(parent, shown.Bounds(), [&](Window* child) { MarkChild(child, shown, true, MarkDepth::Everything); });
}

// --- Finding --------------------------------------------------------------------------------------------------------

namespace {

// The search visits parents first, and siblings from the bottom up. `foreign` is set when windows of other threads must
// be painted below this one.
Window* FindMarked(Window* window, const ThreadQueue* queue, bool& foreign)
{
    if (!window->IsVisible() || window->redrawOff)
        return nullptr;
    if (window->NeedsPaint()) {
        if (window->queue == queue)
            return window;
        foreign = true;
    }
    if (!window->dirtyBelow)
        return nullptr;
    bool foreignBelow = false;
    for (Window* child = window->lowestDue ? window->lowestDue : window->children.bottom; child;
         child = child->higher) {
        if (Window* found = FindMarked(child, queue, foreignBelow)) {
            if (!foreignBelow)
                window->lowestDue = child;
            return found;
        }
        if (child == window->highestDue)
            break;
    }
    window->dirtyBelow = foreignBelow;
    foreign |= foreignBelow;
    return nullptr;
}

} // namespace

Window* FindPaint(ThreadQueue* queue, Window* within)
{
    bool foreign = false;
    if (within)
        return IsDrawable(within) ? FindMarked(within, queue, foreign) : nullptr;
    for (Window* window = TopLevels().bottom; window; window = window->higher)
        if (!(window->style & WS_MINIMIZE) && !window->top->hasAlpha)
            if (Window* found = FindMarked(window, queue, foreign))
                return found;
    return nullptr;
}

// --- Where a window may draw ----------------------------------------------------------------------------------------

Region VisibleRegion(const Window* window, bool withFrame, const Region* within)
{
    if (!IsDrawable(window))
        return {};
    const RECT whole = {0, 0, window->Width(), window->Height()};
    Region visible(withFrame ? whole : window->ClientArea());
    if (within)
        visible.Intersect(*within);
    if (!withFrame) {
        SubtractChildren(window, visible);
        visible.Offset(window->client.left, window->client.top);
    }
    // Moves up from level to level. The coordinates are always relative to the corner of the current level's window.
    for (const Window* level = window;; level = level->parent) {
        if (level->shape)
            visible.Intersect(*level->shape);
        if (!level->parent || visible.IsEmpty())
            return visible;
        visible.Offset(level->rect.left, level->rect.top);
        visible.Intersect(level->parent->ClientArea());
        SubtractHigherSiblings(level, visible);
        visible.Offset(level->parent->client.left, level->parent->client.top);
    }
}

void ExcludeChildren(HWND handle, HDC dc)
{
    RECT clip;
    GetClipBox(dc, &clip);
    std::vector<RECT> children;
    {
        const TreeLock lock;
        if (const Window* window = FindWindowObject(handle))
            ForChildrenIn(window, clip, [&](const Window* child) {
                if (child->IsVisible())
                    children.push_back(child->rect);
            });
    }
    for (const RECT& child : children)
        ExcludeClipRect(dc, child.left, child.top, child.right, child.bottom);
}

} // namespace platform
