/*
 * Keeps the windows as linked siblings below their parents, and collects what was drawn until the
 * display is told. Linking, unlinking and placing a window also keep the parent's map of children
 * in step, so links and rectangles must not be changed directly. Drawing adds rectangles to a
 * TopLevel, which enters itself once in a list that all threads share. PresentDamage takes the
 * entries that its thread may show and hands their moves, then their damage, to the display. Where
 * the tree lock is held together with a lock for damage, the tree lock is taken first.
 */
#include "platform/window/tree.h"

#include "platform/window/thread_queue.h"

#include <algorithm>

namespace platform {

namespace {

// Gives the window a number between those of its neighbours, so it must already be linked. At
// either end it keeps a distance of kStep; an only window gets 0.
void SetRank(Window* window)
{
    constexpr int64_t kStep = 1 << 20;
    if (!window->higher || !window->lower) {
        const int64_t lowest = window->higher ? window->higher->rank - kStep : 0;
        window->rank = window->lower ? window->lower->rank + kStep : lowest;
        return;
    }
    window->rank = (window->lower->rank + window->higher->rank) / 2;
    // Between 0 and 1048576 the middle is 524288, but between 5 and 6 it is 5 again, which would
    // give two siblings the same rank.
    if (window->rank != window->lower->rank && window->rank != window->higher->rank)
        return;
    // There is no free number between the two siblings, so all of them get new ones.
    int64_t rank = 0;
    for (Window* other = SiblingsIn(window->parent).bottom; other; other = other->higher)
        other->rank = rank += kStep;
}

} // namespace

constinit LastingLock TreeLock::sLock;

WindowList& TopLevels()
{
    static auto* list = new WindowList; // never deleted, like the lock
    return *list;
}

WindowList& SiblingsIn(Window* parent)
{
    return parent ? parent->children : TopLevels();
}

std::vector<HWND> TopLevelHandles()
{
    std::vector<HWND> handles;
    const TreeLock lock;
    for (const Window* window = TopLevels().top; window; window = window->lower)
        handles.push_back(window->handle);
    return handles;
}

// The window must not be linked anywhere, because its old links are overwritten without a repair
// of the former siblings.
void LinkWindow(Window* window, Window* parent, Window* below)
{
    WindowList& siblings = SiblingsIn(parent);
    if (parent) {
        parent->transparentBelow |= (window->exStyle & WS_EX_TRANSPARENT) != 0;
        parent->foreignBelow |= window->queue != parent->queue;
        TopLevel& top = *RootOf(parent)->top;
        // Compared with the root, not the parent, because the root's surface is the one that both
        // threads draw into.
        top.shared |= window->queue != RootOf(parent)->queue;
    }
    window->parent = parent;
    window->higher = below;
    window->lower = below ? below->lower : siblings.top;
    (below ? below->lower : siblings.top) = window;
    (window->lower ? window->lower->higher : siblings.bottom) = window;
    // Needs the finished links, since it reads both neighbours and may renumber the whole list.
    SetRank(window);
    if (!parent)
        return;
    ++parent->childCount;
    if (window->NeedsPaint() || window->dirtyBelow) // the window was moved here from another parent
        parent->lowestDue = parent->highestDue = nullptr;
    if (parent->childMap)
        parent->childMap->Add(window, window->rect);
}

void LinkAtBottom(Window* window, Window* parent)
{
    LinkWindow(window, parent, SiblingsIn(parent).bottom);
}

// Windows with WS_EX_TOPMOST stay above the others. With A and B topmost and C not, a normal
// window goes between B and C, and a topmost one above A.
void LinkOnTop(Window* window)
{
    Window* above = nullptr;
    if (!(window->exStyle & WS_EX_TOPMOST))
        for (Window* other = TopLevels().top; other && other->exStyle & WS_EX_TOPMOST; other = other->lower)
            above = other;
    LinkWindow(window, nullptr, above);
}

void EraseTree(Window* window)
{
    // Each call unlinks the highest child, so the loop ends when none is left.
    while (window->children.top)
        EraseTree(window->children.top);
    window->queue->DropWindow(window->handle);
    if (window->parent) // takes the place of the window in GetFormerFocus
        window->parent->focusedAt = std::max(window->parent->focusedAt, window->focusedAt);
    UnlinkWindow(window);
    // The table owns the object, so the pointer is invalid after this line.
    WindowTable().Remove(window->handle);
}

void UnlinkWindow(Window* window)
{
    WindowList& siblings = SiblingsIn(window->parent);
    (window->higher ? window->higher->lower : siblings.top) = window->lower;
    (window->lower ? window->lower->higher : siblings.bottom) = window->higher;
    if (window->parent) {
        // Null makes the next search look at all children; a pointer to the removed window would
        // dangle.
        if (window->parent->lowestDue == window)
            window->parent->lowestDue = nullptr;
        if (window->parent->highestDue == window)
            window->parent->highestDue = nullptr;
        --window->parent->childCount;
        // The map is given the rectangle under which it knows the window, so the rectangle must
        // not have changed without PlaceWindow.
        if (window->parent->childMap)
            window->parent->childMap->Remove(window, window->rect);
    }
    Input().rearranged = true;
    window->parent = window->higher = window->lower = nullptr;
}

void PlaceWindow(Window* window, const RECT& rect)
{
    const RECT former = std::exchange(window->rect, rect);
    if (former == rect)
        return;
    Input().rearranged = true;
    if (!window->parent || !window->parent->childMap)
        return;
    ChildMap& map = *window->parent->childMap;
    map.Remove(window, former);
    map.Add(window, rect);
    // MapOfChildren builds a new map when one is next needed.
    if (map.IsOutdated())
        window->parent->childMap.reset();
}

// With 24 children the result is null, with 25 it is a map. A map that exists is kept up to date
// even while the number of children is too low for its use.
const ChildMap* MapOfChildren(const Window* parent)
{
    constexpr int kFew = 24;
    if (parent->childCount <= kFew)
        return nullptr;
    if (!parent->childMap)
        parent->childMap = std::make_unique<ChildMap>(parent);
    return parent->childMap.get();
}

Window* RootOf(Window* window)
{
    while (window->parent)
        window = window->parent;
    return window;
}

bool IsInside(const Window* window, const Window* ancestor)
{
    for (; window; window = window->parent)
        if (window == ancestor)
            return true;
    return false;
}

bool IsVisibleInTree(const Window* window)
{
    for (; window; window = window->parent)
        if (!window->IsVisible())
            return false;
    return true;
}

// Minimising and pixels from UpdateLayeredWindow only count for the top-level window, the only one
// with a `top`.
bool IsDrawable(const Window* window)
{
    for (; window; window = window->parent)
        if (!window->IsVisible() || window->redrawOff ||
            (window->top && (window->style & WS_MINIMIZE || window->top->hasAlpha)))
            return false;
    return true;
}

bool LetsMouseThrough(const Window* window)
{
    return window->IsTopLevel() && window->exStyle & WS_EX_TRANSPARENT &&
           window->exStyle & (WS_EX_LAYERED | WS_EX_NOACTIVATE);
}

bool IsPassive(const Window* window)
{
    return window->style & WS_CHILD || window->exStyle & WS_EX_NOACTIVATE || LetsMouseThrough(window);
}

// Each rectangle is relative to the parent's client area, so every level adds its corner and its
// client offset. A child at (10, 10) without a frame, in a window at (100, 50) with the client
// offset (8, 30), gives (118, 90).
POINT ClientOrigin(const Window* window)
{
    POINT origin;
    for (; window; window = window->parent) {
        origin.x += window->rect.left + window->client.left;
        origin.y += window->rect.top + window->client.top;
    }
    return origin;
}

// The surface begins at the corner of the top-level window, so that window adds only its client
// offset. The example in ClientOrigin gives (18, 40) here.
POINT OriginInSurface(const Window* window)
{
    POINT origin;
    for (; window->parent; window = window->parent) {
        origin.x += window->rect.left + window->client.left;
        origin.y += window->rect.top + window->client.top;
    }
    return {origin.x + window->client.left, origin.y + window->client.top};
}

// --- What was drawn -------------------------------------------------------------------------------------------------

namespace {

std::mutex damagedLock;
std::vector<HWND> damagedWindows;
// Changed under damagedLock, but read without it, so that a thread with nothing to show takes no
// lock.
std::atomic<bool> anyDamage{false};

int64_t CountPixels(const RECT& rect)
{
    return int64_t{rect.right - rect.left} * (rect.bottom - rect.top);
}

// Returns the damaged top-level windows that this thread may show. The others are shown by their own threads, which
// know when their drawing is complete.
std::vector<HWND> TakeDamagedWindows(const ThreadQueue& queue)
{
    std::vector<HWND> own;
    const TreeLock lock;
    const std::lock_guard guard(damagedLock);
    std::erase_if(damagedWindows, [&](HWND handle) {
        const Window* window = FindWindowObject(handle);
        // Handles of destroyed windows are taken too, which clears them from the list; the caller
        // skips them. A shared window may be shown by any thread.
        if (window && window->top && window->queue != &queue && !window->top->shared)
            return false;
        own.push_back(handle);
        return true;
    });
    anyDamage = !damagedWindows.empty();
    return own;
}

} // namespace

void TopLevel::OnDrawn(const RECT& rect)
{
    AddDamage(rect);
}

void TopLevel::AddDamage(const RECT& rect)
{
    if (IsRectEmpty(rect))
        return;
    {
        const std::lock_guard guard(mLock);
        const auto contains = [&](const RECT& known) { return Intersection(known, rect) == rect; };
        if (std::none_of(mDamage.rbegin(), mDamage.rend(), contains)) {
            if (mDamage.size() < kMostRects) {
                mDamage.push_back(rect);
            } else if (++mMerged < kMostMerged) {
                // The list is full, so the new rectangle joins the one whose area grows least.
                // Joining two adjacent squares of 10 by 10 costs 100 pixels.
                const auto growth = [&](const RECT& known) {
                    return CountPixels(Bounds(known, rect)) - CountPixels(known);
                };
                RECT& nearest = *std::ranges::min_element(mDamage, {}, growth);
                nearest = Bounds(nearest, rect);
            } else {
                // Reached at the 100th merge since the last TakeChanges. The count is not reset
                // here, so the next time the list is full it collapses at once.
                RECT all = rect;
                for (const RECT& known : mDamage)
                    all = Bounds(all, known);
                mDamage.assign(1, all);
            }
        }
    }
    Announce();
}

void TopLevel::Announce()
{
    // Only the caller that turns the flag from false to true adds the window, so it is listed once
    // until TakeChanges clears the flag.
    if (damaged.load(std::memory_order_relaxed) || damaged.exchange(true))
        return;
    const std::lock_guard guard(damagedLock);
    damagedWindows.push_back(window);
    anyDamage = true;
}

void TopLevel::AddMove(const RECT& from, POINT by)
{
    constexpr size_t kMostMoves = 4;
    std::vector<RECT> wrong; // the areas that are wrong on the display after it has moved its pixels
    {
        const std::lock_guard guard(mLock);
        // Another thread may be drawing into a shared surface at the same time.
        if (shared || mMoves.size() == kMostMoves) {
            // No move is recorded; the whole target is presented from the surface instead.
            wrong.push_back(Moved(from, by.x, by.y));
        } else {
            mMoves.push_back({from, by, ++mMoveCount});
            // Damage means that the display still has old pixels there, and the move carries them
            // along. With damage at (0, 0, 10, 10) and a move by (0, 20), the area (0, 20, 10, 30)
            // is wrong too.
            for (const RECT& rect : mDamage)
                wrong.push_back(Moved(Intersection(rect, from), by.x, by.y));
        }
    }
    wrong.push_back(caret);
    wrong.push_back(Moved(Intersection(caret, from), by.x, by.y));
    // AddDamage takes mLock itself, so this happens after its release.
    for (const RECT& rect : wrong)
        AddDamage(rect);
    // All rectangles may have been empty, and then AddDamage has announced nothing, but the move
    // must still reach the display.
    Announce();
}

void TopLevel::SendMoves()
{
    std::vector<PictureMove> moves;
    {
        const std::lock_guard guard(mLock);
        moves.swap(mMoves);
    }
    for (const PictureMove& move : moves)
        if (!GetDisplay().Move(window, move))
            AddDamage(move.To());
}

TopLevel::Changes TopLevel::TakeChanges()
{
    const std::lock_guard guard(mLock);
    // Cleared under mLock together with the lists: a rectangle added earlier is in these changes,
    // and one added later announces the window again.
    damaged = false;
    Changes changes{std::exchange(mMoves, {}), Region(std::span<const RECT>(mDamage))};
    mDamage.clear();
    mMerged = 0;
    return changes;
}

void PresentDamage(ThreadQueue& queue)
{
    // These two run even when nothing was drawn, so they come before the check.
    PlaceCaret(queue);
    PlaceGuests(queue);
    if (!anyDamage)
        return;
    for (const HWND handle : TakeDamagedWindows(queue)) {
        std::shared_ptr<TopLevel> top;
        bool visible = false;
        {
            const TreeLock lock;
            const Window* window = FindWindowObject(handle);
            if (!window || !window->top)
                continue;
            // Keeps the surface alive after the lock is released, even if another thread destroys
            // the window.
            top = window->top;
            visible = window->IsVisible();
        }
        auto [moves, area] = top->TakeChanges();
        for (const PictureMove& move : moves)
            if (!GetDisplay().Move(handle, move))
                area.Unite(move.To());
        // Damage may reach beyond the surface, for example after the window has shrunk.
        area.Intersect(top->surface->Rect());
        // The changes of a hidden window have been taken by now and are dropped.
        if (!visible || area.IsEmpty())
            continue;
        GetDisplay().Present(handle, area);
    }
}

} // namespace platform
