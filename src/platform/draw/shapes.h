// Round and many-sided shapes as regions. They have hard edges: a pixel belongs to a shape when its centre lies inside.
#pragma once

#include "platform/draw/region.h"

#include <span>

namespace platform {

// Only rows within the limit are looked at, so that shapes of any size cost no more than what is seen of them.
inline constexpr RECT kNoLimit = {-32768, -32768, 32768, 32768};

// A rectangle whose corners are quarters of an ellipse of the given size; an ellipse, when that is the rectangle's
// size.
Region RoundShape(const RECT& rect, int cornerWidth, int cornerHeight, const RECT& limit = kNoLimit);

inline namespace drawing {

struct PointF
{
    double x;
    double y;
};

} // namespace drawing

Region PolygonShape(std::span<const PointF> points, int fillMode, const RECT& limit);

// The edge of a region, `width` and `height` pixels wide, inside the region.
Region Outline(const Region& region, int width, int height);

} // namespace platform
