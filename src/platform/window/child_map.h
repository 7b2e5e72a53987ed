// An index of a window's children by their position. It finds the children in an area without looking at all others. A
// form may have thousands, and each of them asks which windows cover it.
#pragma once

#include "platform/draw/region.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace platform {

struct Window;

// A grid over the parent's client area. Each square has a list of the windows that touch it. Windows outside of the
// grid belong to its outermost squares.
class ChildMap
{
public:
    explicit ChildMap(const Window* parent);

    void Add(Window* child, const RECT& inParent);
    void Remove(const Window* child, const RECT& inParent);
    // Called when all windows have moved by the same distance.
    void MoveAll(int dx, int dy) { mOrigin = {mOrigin.x + dx, mOrigin.y + dy}; }
    // Loads all windows into the processor's cache together. Whoever visits thousands of them one by one would wait for
    // the memory each time.
    void Prefetch() const;
    // True when many windows have left the area for which the map was made.
    bool IsOutdated() const { return mBeyond > mPlaces.size() / 4 + 16; }

    // Calls `visit` once for each window that touches the area, in no particular order.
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
                    // A window in several squares is only reported for the first of them in the area.
                    if (std::max<int>(place.column, wanted.left) == column &&
                        std::max<int>(place.row, wanted.top) == row && !IsRectEmpty(Intersection(place.rect, area)))
                        visit(place.window);
                }
    }

private:
    struct Squares
    {
        int left, top, right, bottom; // right and bottom are included
        int Count() const { return (right - left + 1) * (bottom - top + 1); }
    };
    struct Place
    {
        RECT rect;
        Window* window;
        int32_t next;        // the next window in the same square; -1: none
        int16_t column, row; // the first square that the window touches
    };
    static constexpr int kMostSquares = 16; // for one window; larger ones are in a list of their own

    RECT OnMap(const RECT& inParent) const { return Moved(inParent, -mOrigin.x, -mOrigin.y); }
    size_t Index(int column, int row) const { return static_cast<size_t>(row * mSide + column); }
    Squares SquaresOf(const RECT& area) const;

    POINT mOrigin; // position of the map in the parent's client area; all other coordinates are relative to it
    RECT mArea;
    int mSide = 1; // number of squares in a row, and number of rows
    int mWidth = 1;
    int mHeight = 1;
    size_t mBeyond = 0;
    int32_t mFree = -1;
    std::vector<int32_t> mFirst; // for each square, its first place in mPlaces
    std::vector<Place> mPlaces;
    std::vector<Place> mLarge;
};

} // namespace platform
