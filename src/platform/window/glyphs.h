// Small smooth shapes that controls are made of: lines, discs and rings, blended over what is there.
#pragma once

#include "platform/system/types.h"

#include <initializer_list>

namespace platform {

struct GlyphPoint
{
    float x; // pixels; whole numbers are the corners of pixels
    float y;
};

// A line through the points, within the rectangle.
void DrawSmoothLine(HDC dc, const RECT& rect, std::initializer_list<GlyphPoint> points, float thickness,
                    COLORREF colour);
// The largest disc in the rectangle.
void DrawSmoothDisc(HDC dc, const RECT& rect, COLORREF colour);

void DrawCheckMark(HDC dc, const RECT& box, COLORREF colour);
enum class Toward { Up, Down, Left, Right };
// Two strokes that point somewhere, in the middle of the rectangle.
void DrawChevron(HDC dc, const RECT& rect, Toward direction, COLORREF colour);

} // namespace platform
