/*
 * Turns rounded rectangles, ellipses and polygons into regions built from rectangles one pixel
 * high, and cuts the edge out of a region. RoundShape works out one inset per row; PolygonShape
 * finds where the sides cross the middle of a row and fills between the crossings. Both go through
 * only the rows within the limit. Outline needs nothing but region operations, so it works on
 * regions of any form.
 */
#include "platform/draw/shapes.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace platform {

Region RoundShape(const RECT& box, int cornerWidth, int cornerHeight, const RECT& limit)
{
    const RECT rect = Moved(box, 0, 0);
    if (IsRectEmpty(rect))
        return {};
    // Corners as large as the box make an ellipse, and larger ones are cut down to that.
    const int width = std::clamp(cornerWidth, 0, rect.right - rect.left);
    const int height = std::clamp(cornerHeight, 0, rect.bottom - rect.top);
    // Without corners the box is returned whole and the limit is not applied. Past this point
    // neither size is 0, so the divisions below are defined.
    if (width == 0 || height == 0)
        return rect;
    std::vector<RECT> rows;
    for (int y = std::max(rect.top, limit.top); y < std::min(rect.bottom, limit.bottom); ++y) {
        // How far the row lies inside a corner: 0 where the straight side begins, 1 at the outer edge.
        const double fromTop = height / 2.0 - (y - rect.top + 0.5);
        const double fromBottom = height / 2.0 - (rect.bottom - y - 0.5);
        const double depth = std::max({fromTop, fromBottom, 0.0}) / (height / 2.0);
        const double halfWidth = width / 2.0 * std::sqrt(std::max(1 - depth * depth, 0.0));
        // The first row of a 10 x 10 circle has depth 4.5 / 5 = 0.9 and half width 2.18, so the
        // inset is ceil(5 - 2.18 - 0.5) = 3 and four pixels remain.
        const int inset = static_cast<int>(std::ceil(width / 2.0 - halfWidth - 0.5));
        rows.push_back({rect.left + inset, y, rect.right - inset, y + 1});
    }
    return Region(rows);
}

// A pixel belongs to the shape if its centre does. So shapes with a common edge neither overlap nor leave a gap.
Region PolygonShape(std::span<const PointF> points, int fillMode, const RECT& limit)
{
    if (points.size() < 3)
        return {};
    const auto [highest, lowest] =
        std::minmax_element(points.begin(), points.end(), [](PointF a, PointF b) { return a.y < b.y; });
    // The limit is applied while the values are still doubles, so that distant points don't
    // overflow the int. A polygon wholly above or below the limit leaves no rows.
    const int top = static_cast<int>(std::max<double>(std::floor(highest->y), limit.top));
    const int bottom = static_cast<int>(std::min<double>(std::ceil(lowest->y), limit.bottom));

    struct Crossing
    {
        double x;
        int direction;
    };
    std::vector<Crossing> crossings;
    std::vector<RECT> rows;
    // Gives the first pixel whose centre is not left of x: 2.5 gives 2, 2.6 gives 3. It serves for
    // left and right ends alike, so a shared edge assigns each pixel to one side.
    const auto pixel = [&](double x) {
        return static_cast<int>(std::ceil(std::clamp<double>(x, limit.left, limit.right) - 0.5));
    };
    for (int row = top; row < bottom; ++row) {
        const double y = row + 0.5;
        crossings.clear();
        for (size_t i = 0; i < points.size(); ++i) {
            const PointF a = points[i];
            const PointF b = points[(i + 1) % points.size()];
            // Counting a point on the line as above it makes a corner there count once for each
            // side that really crosses. Level sides never pass the test, so b.y - a.y is not 0.
            if ((a.y <= y) != (b.y <= y))
                crossings.push_back({a.x + (y - a.y) * (b.x - a.x) / (b.y - a.y), a.y < b.y ? 1 : -1});
        }
        std::sort(crossings.begin(), crossings.end(), [](Crossing a, Crossing b) { return a.x < b.x; });
        int winding = 0;
        for (size_t i = 0; i + 1 < crossings.size(); ++i) {
            // For two nested squares drawn in the same direction, WINDING counts 1, 2, 1, 0 and
            // fills the inner one; the other mode switches 1, 0, 1, 0 and leaves a hole.
            winding = fillMode == WINDING ? winding + crossings[i].direction : winding ^ 1;
            if (winding)
                rows.push_back({pixel(crossings[i].x), row, pixel(crossings[i + 1].x), row + 1});
        }
    }
    return Region(rows);
}

// A pixel is inside if the pixels `width` to its left and right and `height` above and below it
// also belong to the region; the rest is the edge. A 10 x 10 square with 1 and 1 keeps 8 x 8
// inside, so the edge has 36 pixels.
Region Outline(const Region& region, int width, int height)
{
    Region inner = region;
    const POINT steps[] = {{width, 0}, {-width, 0}, {0, height}, {0, -height}};
    for (const POINT& step : steps) {
        Region moved = region;
        moved.Offset(step.x, step.y);
        inner.Intersect(moved);
    }
    Region edge = region;
    edge.Subtract(inner);
    return edge;
}

} // namespace platform
