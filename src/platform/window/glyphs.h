// Draws small smooth shapes for controls: lines, discs and rings. They are blended with the pixels below.
#pragma once

#include "platform/system/types.h"

#include <initializer_list>

namespace platform {

struct GlyphPoint
{
    float x; // in pixels; whole numbers are the corners of pixels
    float y;
};

// Draws a line through the points, limited to the rectangle.
void DrawSmoothLine(HDC dc, const RECT& rect, std::initializer_list<GlyphPoint> points, float thickness,
                    COLORREF colour);
void DrawSmoothEllipse(HDC dc, const RECT& rect, COLORREF colour);

void DrawCheckMark(HDC dc, const RECT& box, COLORREF colour);
enum class Toward { Up, Down, Left, Right };
// Draws an arrow of two strokes in the middle of the rectangle.
void DrawChevron(HDC dc, const RECT& rect, Toward direction, COLORREF colour);

} // namespace platform
