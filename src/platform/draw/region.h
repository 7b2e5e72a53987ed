// Sets of pixels made of rectangles: the visible part of a window, the part that must be painted, the clip of a
// context.
#pragma once

#include "platform/system/types.h"

#include <span>

struct _cairo_region;

namespace platform {

constexpr bool IsRectEmpty(const RECT& rect)
{
    return rect.right <= rect.left || rect.bottom <= rect.top;
}

// Returns an empty rectangle (all zero) when the two have no pixel in common.
constexpr RECT Intersection(const RECT& a, const RECT& b)
{
    const RECT common = {a.left > b.left ? a.left : b.left, a.top > b.top ? a.top : b.top,
                         a.right < b.right ? a.right : b.right, a.bottom < b.bottom ? a.bottom : b.bottom};
    return IsRectEmpty(common) ? RECT() : common;
}

// The smallest rectangle around both; an empty one adds nothing.
constexpr RECT Bounds(const RECT& a, const RECT& b)
{
    if (IsRectEmpty(a))
        return b;
    if (IsRectEmpty(b))
        return a;
    return {a.left < b.left ? a.left : b.left, a.top < b.top ? a.top : b.top, a.right > b.right ? a.right : b.right,
            a.bottom > b.bottom ? a.bottom : b.bottom};
}

// Callers pass the largest numbers for "no limit". Sums are limited, so that widths and small steps cannot overflow.
constexpr LONG Limited(int64_t value)
{
    constexpr LONG limit = 0x3FFFFFFF;
    return value > limit ? limit : value < -limit ? -limit : static_cast<LONG>(value);
}

constexpr LONG Sum(LONG a, LONG b)
{
    return Limited(int64_t{a} + b);
}

constexpr LONG Difference(LONG a, LONG b)
{
    return Limited(int64_t{a} - b);
}

constexpr RECT Moved(const RECT& rect, int dx, int dy)
{
    return {Sum(rect.left, dx), Sum(rect.top, dy), Sum(rect.right, dx), Sum(rect.bottom, dy)};
}

// A set of pixels. A single rectangle, which is by far the most frequent case, allocates no memory. The rectangles of a
// region never overlap and are sorted from the top down, and in a row from left to right.
class Region
{
public:
    Region() = default;
    Region(const RECT& rect)
        : mBounds(IsRectEmpty(rect) ? RECT() : rect)
    {
    }
    // The union of many rectangles at once, which is much faster than adding them one by one.
    explicit Region(std::span<const RECT> rects);
    Region(const Region& other);
    Region(Region&& other) noexcept;
    Region& operator=(const Region& other);
    Region& operator=(Region&& other) noexcept;
    ~Region()
    {
        if (mRects)
            Free();
    }

    bool IsEmpty() const { return mBounds.right <= mBounds.left; }
    const RECT& Bounds() const { return mBounds; }
    bool IsRectangle() const { return !mRects; } // an empty region is one, too

    void Unite(const Region& other);
    void Subtract(const Region& other);
    void Intersect(const Region& other);
    void ExclusiveOr(const Region& other);
    void Offset(int dx, int dy)
    {
        if (dx != 0 || dy != 0)
            Move(dx, dy);
    }
    void Clear();

    bool Contains(POINT point) const;
    bool Contains(const RECT& rect) const;   // all of it
    bool Intersects(const RECT& rect) const; // at least a pixel

    int Count() const;
    RECT At(int index) const;

    class Iterator
    {
    public:
        Iterator(const Region* region, int index)
            : mRegion(region)
            , mIndex(index)
        {
        }
        RECT operator*() const { return mRegion->At(mIndex); }
        Iterator& operator++()
        {
            ++mIndex;
            return *this;
        }
        bool operator!=(const Iterator& other) const { return mIndex != other.mIndex; }

    private:
        const Region* mRegion;
        int mIndex;
    };
    Iterator begin() const { return {this, 0}; }
    Iterator end() const { return {this, Count()}; }

    friend bool operator==(const Region& a, const Region& b);

private:
    void Move(int dx, int dy);
    void Free();
    void Adopt(_cairo_region* rects);
    _cairo_region* Rects() const; // a copy, which the caller owns
    // Cairo has two functions for each operation: one for regions and a faster one for single rectangles.
    template <class WithRegion, class WithRectangle>
    void Combine(const Region& other, WithRegion withRegion, WithRectangle withRectangle);

    RECT mBounds;
    _cairo_region* mRects = nullptr; // only for more than one rectangle
};

// --- Regions behind handles -----------------------------------------------------------------------------------------

inline constexpr int ERROR_REGION = 0;
inline constexpr int NULLREGION = 1;
inline constexpr int SIMPLEREGION = 2;
inline constexpr int COMPLEXREGION = 3;

inline constexpr int RGN_AND = 1;
inline constexpr int RGN_OR = 2;
inline constexpr int RGN_XOR = 3;
inline constexpr int RGN_DIFF = 4;
inline constexpr int RGN_COPY = 5;

inline constexpr int ALTERNATE = 1;
inline constexpr int WINDING = 2;

HRGN CreateRectRgn(int left, int top, int right, int bottom);
HRGN CreateEllipticRgn(int left, int top, int right, int bottom);

// These return the kind of the result, ERROR_REGION for an invalid handle.
int CombineRgn(HRGN target, HRGN first, HRGN second, int mode);

// These convert between handles and values. DeleteObject deletes a region behind a handle.
HRGN CreateRegion(const Region& region);
bool GetRegion(HRGN handle, Region* region);
bool SetRegion(HRGN handle, const Region& region);
int RegionKind(const Region& region);

} // namespace platform
