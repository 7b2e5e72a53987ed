// Filling without a brush: most lines of frames are drawn in this way.
#pragma once

#include "platform/draw/gdi.h"

namespace platform {

void FillSolidRect(HDC dc, const RECT& rect, COLORREF colour);

} // namespace platform
