// Which windows must be painted, and where they may draw.
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <algorithm>

namespace platform {

namespace {

bool IsTransparent(const Window* window)
{
    return window->exStyle & WS_EX_TRANSPARENT;
}

bool Touches(const Window* window, const RECT& area)
{
    return window->IsVisible() && !IsRectEmpty(Intersection(window->rect, area));
}

void MarkTree(Window* window, const Region& area, bool erase, bool allChildren, bool withFrame, bool withChildren);

// The area is in the parent's client coordinates.
void MarkChild(Window* child, const Region& area, bool erase, bool allChildren)
{
    if (!child->IsVisible() || !area.Intersects(child->rect))
        return;
    Region inside = area;
    inside.Offset(-child->rect.left, -child->rect.top);
    // Whatever of its frame lies in the area is due as well.
    const Region frame({0, 0, child->Width(), child->Height()});
    const bool touchesFrame = child->client != frame.Bounds();
    inside.Offset(-child->client.left, -child->client.top);
    MarkTree(child, inside, erase, allChildren, touchesFrame, true);
}

void MarkTree(Window* window, const Region& area, bool erase, bool allChildren, bool withFrame, bool withChildren)
{
    Region client = area;
    client.Intersect(window->ClientArea());
    if (!client.IsEmpty()) {
        window->update.Unite(client);
        window->eraseDue |= erase;
    }
    window->frameDue |= withFrame;
    if (!client.IsEmpty() || withFrame) {
        window->internalPaint |= withFrame && client.IsEmpty();
        MarkNeedsPaint(window);
    }
    if (withChildren && !client.IsEmpty() && (allChildren || !(window->style & WS_CLIPCHILDREN)))
        for (Window* child = window->bottomChild; child; child = child->higher)
            MarkChild(child, client, erase, allChildren);
}

// Do any two visible children share pixels? Sorted from the top down, only neighbours in height are compared.
bool ChildrenOverlap(const Window* parent)
{
    std::vector<RECT> rects;
    for (const Window* child = parent->topChild; child; child = child->lower)
        if (child->IsVisible() && !IsRectEmpty(child->rect))
            rects.push_back(child->rect);
    std::sort(rects.begin(), rects.end(), [](const RECT& a, const RECT& b) { return a.top < b.top; });
    int compared = 0;
    for (size_t i = 0; i < rects.size(); ++i)
        for (size_t j = i + 1; j < rects.size() && rects[j].top < rects[i].bottom; ++j)
            if (!IsRectEmpty(Intersection(rects[i], rects[j])) || ++compared > 100000)
                return true;
    return false;
}

void SubtractShape(Region& visible, const Window* window, POINT parentOrigin)
{
    const RECT rect = Moved(window->rect, parentOrigin.x, parentOrigin.y);
    if (!window->shape) {
        visible.Subtract(rect);
        return;
    }
    Region shape = *window->shape;
    shape.Offset(rect.left, rect.top);
    shape.Intersect(rect);
    visible.Subtract(shape);
}

} // namespace

void ForgetOverlaps(Window* parent)
{
    if (parent)
        parent->children = Window::Unknown;
}

void MarkNeedsPaint(Window* window)
{
    window->queue->WakeForPaint();
    for (Window* parent = window->parent; parent; parent = parent->parent) {
        if (parent->dirtyBelow && !parent->paintHint)
            break;
        parent->dirtyBelow = true;
        parent->paintHint = nullptr;
    }
}

void MarkArea(Window* window, const Region& area, bool erase, bool withChildren, bool withFrame)
{
    if (!IsVisibleInTree(window))
        return;
    MarkTree(window, area, erase, false, withFrame, withChildren);
    // Transparent windows above show what was painted under them, so they must be painted again.
    Window* const parent = window->parent;
    if (!parent || !parent->transparentBelow)
        return;
    Region inParent = area;
    inParent.Intersect(window->ClientArea());
    inParent.Offset(window->rect.left + window->client.left, window->rect.top + window->client.top);
    for (Window* above = window->higher; above; above = above->higher)
        if (IsTransparent(above))
            MarkChild(above, inParent, true, false);
}

void MarkWhole(Window* window)
{
    if (IsVisibleInTree(window))
        MarkTree(window, window->ClientArea(), true, true, true, true);
}

void MarkUncovered(Window* parent, const RECT& rect, Window* below)
{
    if (!parent || IsRectEmpty(rect) || !IsVisibleInTree(parent))
        return;
    MarkTree(parent, rect, true, false, false, false);
    for (Window* sibling = below; sibling; sibling = sibling->lower)
        if (Touches(sibling, rect))
            MarkChild(sibling, rect, true, false);
    if (parent->transparentBelow)
        for (Window* sibling = below ? below->higher : parent->bottomChild; sibling; sibling = sibling->higher)
            if (IsTransparent(sibling) && Touches(sibling, rect))
                MarkChild(sibling, rect, true, false);
}

// --- Finding --------------------------------------------------------------------------------------------------------

namespace {

// Parents first, siblings from the bottom up. `foreign` tells that windows of other threads are due below.
Window* Search(Window* window, const ThreadQueue* queue, bool& foreign)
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
    for (Window* child = window->paintHint ? window->paintHint : window->bottomChild; child; child = child->higher) {
        if (Window* found = Search(child, queue, foreignBelow)) {
            window->paintHint = foreignBelow ? nullptr : child;
            return found;
        }
    }
    window->paintHint = nullptr;
    window->dirtyBelow = foreignBelow;
    foreign |= foreignBelow;
    return nullptr;
}

} // namespace

Window* FindPaint(ThreadQueue* queue, Window* within)
{
    bool foreign = false;
    if (within)
        return IsDrawable(within) ? Search(within, queue, foreign) : nullptr;
    for (Window* window = TopLevels().bottom; window; window = window->higher)
        if (!(window->style & WS_MINIMIZE))
            if (Window* found = Search(window, queue, foreign))
                return found;
    return nullptr;
}

// --- Where a window may draw ----------------------------------------------------------------------------------------

Region VisibleRegion(Window* window, bool withFrame)
{
    if (!IsVisibleInTree(window))
        return {};
    const POINT client = OriginInSurface(window);
    const POINT corner = {client.x - window->client.left, client.y - window->client.top};
    const RECT own = withFrame ? RECT{corner.x, corner.y, corner.x + window->Width(), corner.y + window->Height()}
                               : Moved(window->ClientArea(), client.x, client.y);
    Region visible(own);
    if (!withFrame && window->style & WS_CLIPCHILDREN)
        for (const Window* child = window->topChild; child; child = child->lower)
            if (child->IsVisible() && !IsTransparent(child) &&
                visible.Intersects(Moved(child->rect, client.x, client.y)))
                SubtractShape(visible, child, client);

    for (Window* level = window; level && !visible.IsEmpty(); level = level->parent) {
        if (level->shape) {
            const POINT origin = OriginInSurface(level);
            Region shape = *level->shape;
            shape.Offset(origin.x - level->client.left, origin.y - level->client.top);
            visible.Intersect(shape);
        }
        Window* const parent = level->parent;
        if (!parent)
            break;
        const POINT parentOrigin = OriginInSurface(parent);
        visible.Intersect(Moved(parent->ClientArea(), parentOrigin.x, parentOrigin.y));
        if (!(level->style & WS_CLIPSIBLINGS) || !level->higher)
            continue;
        if (parent->children == Window::Unknown)
            parent->children = ChildrenOverlap(parent) ? Window::Overlap : Window::Apart;
        if (parent->children == Window::Apart)
            continue;
        for (const Window* above = level->higher; above; above = above->higher)
            if (above->IsVisible() && !IsTransparent(above) &&
                visible.Intersects(Moved(above->rect, parentOrigin.x, parentOrigin.y)))
                SubtractShape(visible, above, parentOrigin);
    }
    return visible;
}

} // namespace platform
