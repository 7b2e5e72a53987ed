// Where the children of a window lie: finds those in an area without a look at all the others. A form may have
// thousands, and each of them asks what lies over it.
#pragma once

#include "platform/draw/region.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace platform {

struct Window;

// Squares over the parent's client area, each with a list of the windows that touch it. What lies beyond the outermost
// squares belongs to those.
class ChildMap
{
public:
    explicit ChildMap(const Window* parent);

    void Add(Window* child, const RECT& inParent);
    void Remove(const Window* child, const RECT& inParent);
    // All windows have moved together.
    void MoveAll(int dx, int dy) { mOrigin = {mOrigin.x + dx, mOrigin.y + dy}; }
    // The windows have moved away from where they were when the map was drawn.
    bool IsOutdated() const { return mBeyond > mPlaces.size() / 4 + 16; }

    // Each window that touches the area once, in no order.
    template <class Visit> void ForEachIn(const RECT& parentArea, Visit visit) const
    {
        const RECT area = OnMap(parentArea);
        for (const Place& place : mLarge)
            if (!IsRectEmpty(Intersection(place.rect, area)))
                visit(place.window);
        const Squares wanted = SquaresOf(area);
        for (int row = wanted.top; row <= wanted.bottom; ++row)
            for (int column = wanted.left; column <= wanted.right; ++column)
                for (int32_t i = mFirst[Index(column, row)]; i >= 0; i = mPlaces[static_cast<size_t>(i)].next) {
                    const Place& place = mPlaces[static_cast<size_t>(i)];
                    // A window in several squares counts in the first that was asked for.
                    if (std::max<int>(place.column, wanted.left) == column &&
                        std::max<int>(place.row, wanted.top) == row && !IsRectEmpty(Intersection(place.rect, area)))
                        visit(place.window);
                }
    }

private:
    struct Squares
    {
        int left, top, right, bottom; // the last ones included
        int Count() const { return (right - left + 1) * (bottom - top + 1); }
    };
    struct Place
    {
        RECT rect;
        Window* window;
        int32_t next;        // in the same square; -1: the last
        int16_t column, row; // the first that it touches
    };
    static constexpr int kMostSquares = 16; // of one window; larger ones stand in a list of their own

    RECT OnMap(const RECT& inParent) const { return Moved(inParent, -mOrigin.x, -mOrigin.y); }
    size_t Index(int column, int row) const { return static_cast<size_t>(row * mSide + column); }
    Squares SquaresOf(const RECT& area) const;

    POINT mOrigin; // of the map in the parent's client area; all other coordinates are the map's own
    RECT mArea;
    int mSide = 1; // squares in a row, and rows
    int mWidth = 1;
    int mHeight = 1;
    size_t mBeyond = 0;
    int32_t mFree = -1;
    std::vector<int32_t> mFirst; // of each square
    std::vector<Place> mPlaces;
    std::vector<Place> mLarge;
};

} // namespace platform
