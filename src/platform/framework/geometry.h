// Points, sizes and rectangles that can be calculated with. They are the plain records with operations added, so each
// passes wherever a record is asked for.
#pragma once

#include "platform/system/types.h"

namespace platform {

// Calculates with coordinates in plain value types that keep no other state. The types work
// together by meaning: a point minus a point is a size, a point plus a size is a point, and a
// point with a size makes a rectangle. The compound operators build the whole result before they
// assign it, so an operand may be the object itself. Corners are neither sorted nor checked, and
// sums are not guarded against overflow.
class CSize : public SIZE
{
public:
    constexpr CSize() = default;
    constexpr CSize(int width, int height)
        : SIZE{width, height}
    {
    }
    constexpr CSize(const SIZE& size)
        : SIZE(size)
    {
    }

    constexpr CSize operator+(const SIZE& more) const { return {cx + more.cx, cy + more.cy}; }
    constexpr CSize operator-(const SIZE& less) const { return {cx - less.cx, cy - less.cy}; }
    constexpr CSize operator-() const { return {-cx, -cy}; }
    constexpr CSize& operator+=(const SIZE& more) { return *this = *this + more; }
    constexpr CSize& operator-=(const SIZE& less) { return *this = *this - less; }
};

class CPoint : public POINT
{
public:
    constexpr CPoint() = default;
    constexpr CPoint(int left, int top)
        : POINT{left, top}
    {
    }
    constexpr CPoint(const POINT& point)
        : POINT(point)
    {
    }
    // Takes the signed coordinates out of a message's parameter.
    constexpr explicit CPoint(LPARAM packed)
        : POINT{GET_X_LPARAM(packed), GET_Y_LPARAM(packed)}
    {
    }

    constexpr void Offset(int dx, int dy) { x += dx, y += dy; }
    constexpr void Offset(const POINT& by) { Offset(by.x, by.y); }

    constexpr CPoint operator+(const SIZE& by) const { return {x + by.cx, y + by.cy}; }
    constexpr CPoint operator-(const SIZE& by) const { return {x - by.cx, y - by.cy}; }
    constexpr CPoint operator+(const POINT& by) const { return {x + by.x, y + by.y}; }
    // The distance between two points, hence a size: (30, 40) - (10, 15) is 20 x 25.
    constexpr CSize operator-(const POINT& from) const { return {x - from.x, y - from.y}; }
    constexpr CPoint operator-() const { return {-x, -y}; }
    constexpr CPoint& operator+=(const SIZE& by) { return *this = *this + by; }
    constexpr CPoint& operator-=(const SIZE& by) { return *this = *this - by; }
    constexpr CPoint& operator+=(const POINT& by) { return *this = *this + by; }
    // Written out, because the difference of two points is a CSize, which cannot be assigned to a
    // point.
    constexpr CPoint& operator-=(const POINT& by) { return *this = CPoint(x - by.x, y - by.y); }
};

// The right and the bottom edge lie outside. A rectangle without an area is empty, whatever its corners.
class CRect : public RECT
{
public:
    constexpr CRect() = default;
    constexpr CRect(int l, int t, int r, int b)
        : RECT{l, t, r, b}
    {
    }
    constexpr CRect(const RECT& rect)
        : RECT(rect)
    {
    }
    // The pointer must not be null; the record is copied.
    constexpr explicit CRect(const RECT* rect)
        : RECT(*rect)
    {
    }
    // (10, 20) with the size 30 x 40 gives (10, 20, 40, 60).
    constexpr CRect(const POINT& point, const SIZE& size)
        : RECT{point.x, point.y, point.x + size.cx, point.y + size.cy}
    {
    }
    // The corners are taken as they are. If they are swapped, the rectangle counts as empty.
    constexpr CRect(const POINT& topLeft, const POINT& bottomRight)
        : RECT{topLeft.x, topLeft.y, bottomRight.x, bottomRight.y}
    {
    }

    // A rectangle can be passed where a pointer to a record is wanted.
    constexpr operator RECT*() { return this; }
    // Lets a const rectangle be passed to functions that only read it.
    constexpr operator const RECT*() const { return this; }

    // Negative when the edges are swapped; test with IsRectEmpty before using it as a length.
    constexpr int Width() const { return right - left; }
    constexpr int Height() const { return bottom - top; }
    constexpr CSize Size() const { return {Width(), Height()}; }
    constexpr CPoint TopLeft() const { return {left, top}; }
    constexpr CPoint BottomRight() const { return {right, bottom}; }
    // Adding half the width to the left edge avoids the sum of both edges, which could overflow.
    // An odd width is rounded down: from 10 to 15 the centre is 12.
    constexpr CPoint CenterPoint() const { return {left + Width() / 2, top + Height() / 2}; }
    constexpr bool IsRectEmpty() const { return right <= left || bottom <= top; }
    constexpr bool PtInRect(const POINT& point) const
    {
        // In (0, 0, 10, 10) the point (0, 0) lies inside and (10, 5) outside. An empty rectangle
        // contains no point.
        return point.x >= left && point.x < right && point.y >= top && point.y < bottom;
    }

    constexpr void SetRect(int l, int t, int r, int b) { *this = CRect(l, t, r, b); }
    constexpr void SetRectEmpty() { *this = CRect(); }
    // Each side moves, so the width grows by twice dx: (10, 10, 20, 20) by 2 becomes (8, 8, 22,
    // 22).
    constexpr void InflateRect(int dx, int dy) { InflateRect(dx, dy, dx, dy); }
    constexpr void InflateRect(const SIZE& by) { InflateRect(by.cx, by.cy); }
    constexpr void InflateRect(int l, int t, int r, int b) { left -= l, top -= t, right += r, bottom += b; }
    // Nothing stops the edges from crossing: a width of 10 deflated by 6 becomes -2, and the
    // rectangle is then empty.
    constexpr void DeflateRect(int dx, int dy) { InflateRect(-dx, -dy); }
    constexpr void DeflateRect(const SIZE& by) { DeflateRect(by.cx, by.cy); }
    constexpr void DeflateRect(int l, int t, int r, int b) { InflateRect(-l, -t, -r, -b); }
    constexpr void OffsetRect(int dx, int dy) { left += dx, right += dx, top += dy, bottom += dy; }
    constexpr void OffsetRect(const POINT& by) { OffsetRect(by.x, by.y); }
    // Shifts by the distance from the present corner, so the size stays the same.
    constexpr void MoveToXY(int x, int y) { OffsetRect(x - left, y - top); }
    constexpr void MoveToXY(const POINT& to) { MoveToXY(to.x, to.y); }

    // Returns whether the two have anything in common; if not, this one becomes all 0.
    constexpr bool IntersectRect(const RECT& a, const RECT& b)
    {
        *this = CRect(a.left > b.left ? a.left : b.left, a.top > b.top ? a.top : b.top,
                      a.right < b.right ? a.right : b.right, a.bottom < b.bottom ? a.bottom : b.bottom);
        // For rectangles that lie apart the edges come out crossed: (0, 0, 10, 10) and (20, 0, 30,
        // 10) give (20, 0, 10, 10). Those that only touch give a width or height of 0 and count as
        // apart too.
        if (!IsRectEmpty())
            return true;
        SetRectEmpty();
        return false;
    }
    // The smallest rectangle around both; an empty one adds nothing.
    constexpr bool UnionRect(const CRect& a, const CRect& b)
    {
        // Without this case the corners of an empty rectangle would stretch the result: (0, 0, 0,
        // 0) and (50, 50, 60, 60) would give (0, 0, 60, 60).
        if (a.IsRectEmpty() || b.IsRectEmpty())
            *this = a.IsRectEmpty() ? b : a;
        else
            *this = CRect(a.left < b.left ? a.left : b.left, a.top < b.top ? a.top : b.top,
                          a.right > b.right ? a.right : b.right, a.bottom > b.bottom ? a.bottom : b.bottom);
        if (!IsRectEmpty())
            return true;
        // Only reached when both are empty; the corners copied from b are cleared.
        SetRectEmpty();
        return false;
    }
    constexpr CRect operator&(const RECT& other) const
    {
        CRect common;
        common.IntersectRect(*this, other);
        return common;
    }
    constexpr CRect operator|(const RECT& other) const
    {
        CRect both;
        both.UnionRect(*this, other);
        return both;
    }
    constexpr CRect operator+(const POINT& by) const { return {left + by.x, top + by.y, right + by.x, bottom + by.y}; }
    constexpr CRect operator-(const POINT& by) const { return {left - by.x, top - by.y, right - by.x, bottom - by.y}; }
};

} // namespace platform
