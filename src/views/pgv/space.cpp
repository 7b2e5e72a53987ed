#include "views/pgv/space.h"

#include <cmath>

namespace client {

bool ReadPoint(C_Buffer& reader, C_Point3D& point)
{
    bool complete = true;
    for (int axis = 0; axis < 3; ++axis) {
        complete = reader.ReadDouble(point[axis]) && complete;
        if (std::isnan(point[axis]))
            point[axis] = 0;
    }
    return complete;
}

} // namespace client
