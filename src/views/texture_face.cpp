#include "views/texture_face.h"

namespace client {

void S_PGVTextureFace::ClearPoints()
{
    constexpr int32_t kUsual = 16; // the first step in which arrays grow
    points.DeleteAll();
    if (points.GetCapacity() != kUsual)
        points.FreeArray();
}

} // namespace client
