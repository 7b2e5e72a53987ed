/*
 * Sorts the children of a window into a square grid, so that those near a place can be found
 * without going through all of them. Each square heads a chain of entries in mPlaces, linked by
 * index, with -1 as the end. A child that covers too many squares goes into mLarge instead. Remove
 * puts entries on a free list, from which Add takes slots before it lets mPlaces grow.
 */
#include "platform/window/child_map.h"

#include "platform/window/tree.h"

#include <cmath>

namespace platform {

ChildMap::ChildMap(const Window* parent)
{
    for (const Window* child = parent->children.top; child; child = child->lower)
        mArea = Bounds(mArea, child->rect);
    constexpr int kMostInARow = 256;
    // About one square for each child: 100 children give 10 x 10.
    mSide = std::clamp(static_cast<int>(std::sqrt(parent->childCount)), 1, kMostInARow);
    // The added 1 prevents a division by zero and keeps the last pixel in the grid: a width of 100
    // in 10 columns gives 11, and 99 / 11 is column 9.
    mWidth = (mArea.right - mArea.left) / mSide + 1;
    mHeight = (mArea.bottom - mArea.top) / mSide + 1;
    mFirst.assign(static_cast<size_t>(mSide) * static_cast<size_t>(mSide), -1);
    mPlaces.reserve(static_cast<size_t>(parent->childCount));
    for (Window* child = parent->children.top; child; child = child->lower)
        Add(child, child->rect);
}

// Places beyond mArea are clamped to the squares at the edge. Right and bottom are exclusive,
// hence the - 1.
ChildMap::Squares ChildMap::SquaresOf(const RECT& area) const
{
    const auto square = [this](LONG distance, int size) {
        return static_cast<int>(std::clamp<int64_t>(distance / size, 0, mSide - 1));
    };
    return {square(Difference(area.left, mArea.left), mWidth), square(Difference(area.top, mArea.top), mHeight),
            square(Difference(area.right - 1, mArea.left), mWidth),
            square(Difference(area.bottom - 1, mArea.top), mHeight)};
}

void ChildMap::Add(Window* child, const RECT& inParent)
{
    const RECT place = OnMap(inParent);
    if (IsRectEmpty(place))
        return;
    const Squares squares = SquaresOf(place);
    mBeyond += Intersection(place, mArea) != place;
    const Place entry{place, child, -1, static_cast<int16_t>(squares.left), static_cast<int16_t>(squares.top)};
    if (squares.Count() > kMostSquares) {
        mLarge.push_back(entry);
        return;
    }
    for (int row = squares.top; row <= squares.bottom; ++row)
        for (int column = squares.left; column <= squares.right; ++column) {
            int32_t slot = mFree;
            if (slot >= 0) {
                // The next free slot must be read before the entry overwrites it.
                mFree = mPlaces[static_cast<size_t>(slot)].next;
                mPlaces[static_cast<size_t>(slot)] = entry;
            } else {
                slot = static_cast<int32_t>(mPlaces.size());
                mPlaces.push_back(entry);
            }
            // The new entry becomes the head, so a chain runs from the latest entry to the
            // earliest.
            mPlaces[static_cast<size_t>(slot)].next = std::exchange(mFirst[Index(column, row)], slot);
        }
}

void ChildMap::Prefetch() const
{
    for (const Place& place : mPlaces) {
        __builtin_prefetch(&place.window->lower);
        __builtin_prefetch(&place.window->rect);
    }
}

// Needs the same rectangle as Add, since the squares, and the choice of mLarge, are worked out
// from it again.
void ChildMap::Remove(const Window* child, const RECT& inParent)
{
    const RECT place = OnMap(inParent);
    if (IsRectEmpty(place))
        return;
    const Squares squares = SquaresOf(place);
    if (squares.Count() > kMostSquares) {
        std::erase_if(mLarge, [child](const Place& known) { return known.window == child; });
        return;
    }
    for (int row = squares.top; row <= squares.bottom; ++row)
        for (int column = squares.left; column <= squares.right; ++column) {
            // Points to the index that leads to the entry, so the head of a chain and later
            // entries are unlinked alike.
            int32_t* link = &mFirst[Index(column, row)];
            while (*link >= 0 && mPlaces[static_cast<size_t>(*link)].window != child)
                link = &mPlaces[static_cast<size_t>(*link)].next;
            if (*link < 0)
                continue;
            const int32_t slot = *link;
            *link = std::exchange(mPlaces[static_cast<size_t>(slot)].next, mFree);
            mFree = slot;
        }
}

} // namespace platform
