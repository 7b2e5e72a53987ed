// The space that contains the nodes of the graph viewer, and how it looks from each of six sides.
#pragma once

#include "base/client.h"
#include "platform/system/types.h"

#include <cmath>

namespace client {

class C_Buffer;

struct C_Point3D
{
    double x = 0;
    double y = 0;
    double z = 0;

    static constexpr double C_Point3D::*kAxes[] = {&C_Point3D::x, &C_Point3D::y, &C_Point3D::z};
    double& operator[](int axis) { return this->*kAxes[axis]; }
    double operator[](int axis) const { return this->*kAxes[axis]; }
    friend bool operator==(const C_Point3D&, const C_Point3D&) = default;
};

// These values stand for a missing lower or upper limit. Such a coordinate is never moved or scaled.
inline constexpr double kNoLower = -2147483648.0;
inline constexpr double kNoUpper = 2147483647.0;
constexpr bool IsUnset(double value)
{
    return value == kNoLower || value == kNoUpper;
}

// Unset coordinates of the first point stay unset, and those of the second one change nothing.
C_Point3D AddVector(C_Point3D point, const C_Point3D& distance);
C_Point3D SubtractVector(C_Point3D point, const C_Point3D& distance);
C_Point3D ScaleVector(C_Point3D point, const C_Point3D& factors);
C_Point3D UnscaleVector(C_Point3D point, const C_Point3D& factors); // a factor of 0 changes nothing

// Rounds towards zero, and limits the result so that sums of several pixels do not overflow.
int32_t ToPixel(double value);

// Coordinates that the record lacks keep their value, and NaN becomes 0.
bool ReadPoint(C_Buffer& reader, C_Point3D& point);
void WritePoint(C_Buffer& buffer, const C_Point3D& point);

// --- Sides ----------------------------------------------------------------------------------------------------------

enum Viewpoint : int32_t { kFromFront, kFromRight, kFromBehind, kFromLeft, kFromAbove, kFromBelow, kViewpoints };

// Says which axis of the space runs across the canvas, which runs down, and which runs into its depth.
struct S_AxisMap
{
    struct S_Axis
    {
        int axis;
        bool isAlong; // whether it grows to the right or downwards
    };

    // The server can reverse the direction of each axis.
    explicit S_AxisMap(int32_t viewpoint = kFromFront, const bool (&directions)[3] = {true, false, true});

    S_Axis across;
    S_Axis down;
    int depth;
    bool isHighNear; // whether a higher coordinate of the depth axis is nearer to the viewer
};

// The size of the canvas, and the conversion between boxes in the space and rectangles on it.
struct S_Canvas
{
    S_AxisMap axes;
    int32_t width = 0;
    int32_t height = 0;

    RECT Project(const C_Point3D& position, const C_Point3D& size) const;
    // Converts a rectangle back. The coordinates of the depth axis keep their values.
    void Unproject(const RECT& rect, C_Point3D& position, C_Point3D& size) const;
    C_Point3D ToSpace(const POINT& point) const; // the depth is 0
};

} // namespace client
