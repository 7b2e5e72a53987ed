// Calculations with rectangles.
#include "platform/draw/gdi.h"

namespace platform {

BOOL SetRect(RECT* rect, int left, int top, int right, int bottom)
{
    if (!rect)
        return FALSE;
    *rect = {left, top, right, bottom};
    return TRUE;
}

// Negative amounts shrink the rectangle, and its edges may then cross: 10 to 20 with dx = -6
// becomes 16 to 14, which counts as empty.
BOOL InflateRect(RECT* rect, int dx, int dy)
{
    return rect && SetRect(rect, Difference(rect->left, dx), Difference(rect->top, dy), Sum(rect->right, dx),
                           Sum(rect->bottom, dy));
}

BOOL OffsetRect(RECT* rect, int dx, int dy)
{
    if (!rect)
        return FALSE;
    *rect = Moved(*rect, dx, dy);
    return TRUE;
}

// The target is written even when nothing is common, then with zeros. It may be one of the
// sources.
BOOL IntersectRect(RECT* target, const RECT* first, const RECT* second)
{
    if (!target || !first || !second)
        return FALSE;
    *target = Intersection(*first, *second);
    return !IsRectEmpty(*target);
}

BOOL IsRectEmpty(const RECT* rect)
{
    return !rect || IsRectEmpty(*rect);
}

BOOL EqualRect(const RECT* first, const RECT* second)
{
    return first && second && *first == *second;
}

// The right and bottom edges are outside: a rectangle from 0 to 10 contains 9 but not 10.
BOOL PtInRect(const RECT* rect, POINT point)
{
    return rect && point.x >= rect->left && point.x < rect->right && point.y >= rect->top && point.y < rect->bottom;
}

} // namespace platform
