/*
 * Calculates with points whose coordinates may be unset, and converts between boxes in the space
 * and rectangles on the canvas. S_AxisMap works out once, for a viewpoint and the axis directions,
 * which axes are seen and which way they run. Project, Unproject and ToSpace all follow that map,
 * so they have to treat a reversed axis alike.
 */
#include "views/pgv/space.h"

#include "base/records/buffer.h"

#include <algorithm>

namespace client {

// --- Vectors --------------------------------------------------------------------------------------------------------

template <class Change> static C_Point3D ChangeEach(C_Point3D point, const C_Point3D& other, Change change)
{
    // Unset values are recognised by exact comparison, so arithmetic must not touch them: kNoLower
    // + 5 would pass for an ordinary coordinate.
    for (int axis = 0; axis < 3; ++axis) {
        if (!IsUnset(point[axis]) && !IsUnset(other[axis]))
            point[axis] = change(point[axis], other[axis]);
    }
    return point;
}

C_Point3D AddVector(C_Point3D point, const C_Point3D& distance)
{
    return ChangeEach(point, distance, [](double one, double two) { return one + two; });
}

C_Point3D SubtractVector(C_Point3D point, const C_Point3D& distance)
{
    return ChangeEach(point, distance, [](double one, double two) { return one - two; });
}

C_Point3D ScaleVector(C_Point3D point, const C_Point3D& factors)
{
    return ChangeEach(point, factors, [](double one, double two) { return one * two; });
}

C_Point3D UnscaleVector(C_Point3D point, const C_Point3D& factors)
{
    return ChangeEach(point, factors, [](double one, double two) { return two == 0 ? one : one / two; });
}

int32_t ToPixel(double value)
{
    // Three such values add up to at most 1610612736, which fits into 32 bits; a fourth would not.
    // The limit is applied before the cast, which is undefined for doubles out of range.
    constexpr double kLast = 1 << 29; // sums of several such values still fit
    return static_cast<int32_t>(std::clamp(value, -kLast, kLast));
}

// With any sensible scale, sums of such coordinates stay finite.
static constexpr double kFarthest = 1e12;

bool ReadPoint(C_Buffer& reader, C_Point3D& point)
{
    bool complete = true;
    for (int axis = 0; axis < 3; ++axis) {
        // The read comes before `&&`, so the other axes are still read after one has failed.
        complete = reader.ReadDouble(point[axis]) && complete;
        // Has to come before the clamp, which lets NaN through.
        if (std::isnan(point[axis]))
            point[axis] = 0;
        point[axis] = std::clamp(point[axis], -kFarthest, kFarthest);
    }
    return complete;
}

void WritePoint(C_Buffer& buffer, const C_Point3D& point)
{
    for (int axis = 0; axis < 3; ++axis)
        buffer.WriteDouble(point[axis]);
}

// --- Sides ----------------------------------------------------------------------------------------------------------

S_AxisMap::S_AxisMap(int32_t viewpoint, const bool (&directions)[3])
{
    struct S_Side
    {
        int across;
        int down;
        int depth;
        bool isMirrored; // reverses the axis across; isTurned reverses the one down
        bool isTurned;
        bool isHighNear;
    };
    static constexpr S_Side kSides[kViewpoints] = {
        {0, 1, 2, false, false, true},  // front
        {2, 1, 0, false, false, false}, // right
        {0, 1, 2, true, false, false},  // back
        {2, 1, 0, true, false, true},   // left
        {0, 2, 1, false, false, false}, // top
        {0, 2, 1, false, true, true},   // bottom
    };
    // The viewpoint must be from 0 to kViewpoints - 1, as it is used as an index unchecked. With
    // the default directions, the front has x growing to the right, y growing upwards and high z
    // near; from behind, x grows to the left and low z is near.
    const S_Side& side = kSides[viewpoint];
    across = {side.across, directions[side.across] != side.isMirrored};
    down = {side.down, directions[side.down] != side.isTurned};
    depth = side.depth;
    isHighNear = directions[side.depth] == side.isHighNear;
}

RECT S_Canvas::Project(const C_Point3D& position, const C_Point3D& size) const
{
    // On a canvas 100 wide, a box at 10 with length 30 covers 10 to 40, or 60 to 90 if the axis is
    // reversed. Rounding the length by itself keeps the size in pixels the same wherever the box
    // is.
    const auto place = [&](const S_AxisMap::S_Axis& axis, int32_t extent, LONG& from, LONG& to) {
        const int32_t start = ToPixel(position[axis.axis]);
        const int32_t length = ToPixel(size[axis.axis]);
        from = axis.isAlong ? start : extent - start - length;
        to = from + length;
    };
    RECT rect;
    place(axes.across, width, rect.left, rect.right);
    place(axes.down, height, rect.top, rect.bottom);
    return rect;
}

void S_Canvas::Unproject(const RECT& rect, C_Point3D& position, C_Point3D& size) const
{
    const auto place = [&](const S_AxisMap::S_Axis& axis, int32_t extent, LONG from, LONG to) {
        size[axis.axis] = to - from;
        // Reverses Project: a right edge at 90 on a width of 100 gives position 10 again.
        position[axis.axis] = axis.isAlong ? from : extent - to;
    };
    place(axes.across, width, rect.left, rect.right);
    place(axes.down, height, rect.top, rect.bottom);
}

C_Point3D S_Canvas::ToSpace(const POINT& point) const
{
    C_Point3D result;
    result[axes.across.axis] = axes.across.isAlong ? point.x : width - point.x;
    result[axes.down.axis] = axes.down.isAlong ? point.y : height - point.y;
    return result;
}

} // namespace client
