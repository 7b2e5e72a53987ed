// The space in which the nodes of the graph viewer lie, and how it is seen from one of six sides.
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

    double& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
    double operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    friend bool operator==(const C_Point3D&, const C_Point3D&) = default;
};

// Where there is no lower or upper limit. Such a coordinate is never moved or scaled.
inline constexpr double kNoLower = -2147483648.0;
inline constexpr double kNoUpper = 2147483647.0;
constexpr bool IsUnset(double value)
{
    return value == kNoLower || value == kNoUpper;
}

// Unset coordinates of the first point stay, those of the second count as 0.
C_Point3D AddVector(C_Point3D point, const C_Point3D& distance);
C_Point3D SubtractVector(C_Point3D point, const C_Point3D& distance);
C_Point3D ScaleVector(C_Point3D point, const C_Point3D& factors);
C_Point3D UnscaleVector(C_Point3D point, const C_Point3D& factors); // a factor of 0 divides nothing

// Towards zero; what is too large stays at the edge.
int32_t ToPixel(double value);

// Keeps what the record lacks; what is no number becomes 0.
bool ReadPoint(C_Buffer& reader, C_Point3D& point);
void WritePoint(C_Buffer& buffer, const C_Point3D& point);

// --- Sides ----------------------------------------------------------------------------------------------------------

enum Viewpoint : int32_t { kFromFront, kFromRight, kFromBehind, kFromLeft, kFromAbove, kFromBelow, kViewpoints };

// Which axes of the space lie across, down and into the canvas.
struct S_AxisMap
{
    struct S_Axis
    {
        int axis;
        bool isAlong; // it grows to the right, or downwards
    };

    // Each axis has a direction that the server may turn round.
    explicit S_AxisMap(int32_t viewpoint = kFromFront, const bool (&directions)[3] = {true, false, true});

    S_Axis across;
    S_Axis down;
    int depth;
    bool isHighNear; // of the depth
};

// A canvas of some size, and where boxes of the space lie on it.
struct S_Canvas
{
    S_AxisMap axes;
    int32_t width = 0;
    int32_t height = 0;

    RECT Project(const C_Point3D& position, const C_Point3D& size) const;
    // The other way round. What lies in the depth stays.
    void Unproject(const RECT& rect, C_Point3D& position, C_Point3D& size) const;
    C_Point3D ToSpace(const POINT& point) const; // with a depth of 0
};

} // namespace client
