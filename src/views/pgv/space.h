// The space in which the nodes of the graph viewer lie.
#pragma once

#include "base/buffer.h"

namespace client {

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

// Keeps what the record lacks; what is no number becomes 0.
bool ReadPoint(C_Buffer& reader, C_Point3D& point);

} // namespace client
