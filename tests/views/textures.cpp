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

// Neighbouring nodes with equal faces share them.
TEST(TextureFaces, DifferByEachVisiblePart)
{
    const std::pair<FaceFlag, void (*)(S_PGVTextureFace&)> cases[] = {
        {kHasColourAdjustments, [](S_PGVTextureFace& face) { face.colourAdjustments[2] = 1; }},
        {kHasText, [](S_PGVTextureFace& face) { face.textAngle = 900; }},
        {kHasTooltip, [](S_PGVTextureFace& face) { face.tooltip = u"Tip"; }},
        {kHasOutline,
         [](S_PGVTextureFace& face) {
             face.points.Add(new C_Point3D{1, 1, 0});
         }},
    };
    for (const auto& [flag, change] : cases) {
        S_PGVTextureFace one, other;
        change(other);
        EXPECT_TRUE(one.IsEqual(other)) << flag;
        one.flags |= flag;
        other.flags |= flag;
        EXPECT_FALSE(one.IsEqual(other)) << flag;
    }
}

} // namespace
} // namespace client
