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
// The later ones cover the earlier ones. Much faster than one after the other, if they lie close together.
void FillSolidRects(HDC dc, std::span<const SolidRect> rects);

} // namespace platform
