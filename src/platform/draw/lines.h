// Lines with the pen of a context, for all shapes that have an outline.
#pragma once

#include "platform/draw/painting.h"

#include <span>

namespace platform {

uint32_t PenColour(const Context& context); // 0x00RRGGBB

// Points are logical. A closed figure returns to its first point, which is drawn once.
void DrawLines(Context& context, std::span<const POINT> points, bool closed);

} // namespace platform
