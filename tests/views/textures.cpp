#include "views/pgv/texture.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(TextureFaces, KeepTheRoomOfAUsualOutlineOnly)
{
    const struct
    {
        int points;
        int32_t capacity;
    } cases[] = {{0, 0}, {4, 16}, {16, 16}, {17, 0}};
    for (const auto& c : cases) {
        S_PGVTextureFace face;
        for (int i = 0; i < c.points; ++i)
            face.points.Add(new C_Point3D{0.5, 1, 0});
        face.ClearPoints();
        EXPECT_TRUE(face.points.IsEmpty());
        EXPECT_EQ(face.points.GetCapacity(), c.capacity) << c.points;
    }
}

} // namespace
} // namespace client
