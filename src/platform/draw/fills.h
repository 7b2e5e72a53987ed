// Filling without a brush: most lines of frames are drawn in this way.
#pragma once

#include "platform/draw/gdi.h"

#include <span>

namespace platform {

struct SolidRect
{
    RECT rect;
    COLORREF colour;
};

void FillSolidRect(HDC dc, const RECT& rect, COLORREF colour);
// Later rectangles cover earlier ones. This is much faster than single calls if the rectangles lie close together.
void FillSolidRects(HDC dc, std::span<const SolidRect> rects);

} // namespace platform
