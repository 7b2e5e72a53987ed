/*
 * Checks the faces of graph nodes, and how a picture with fixed proportions limits a change of
 * size. Two tests work on faces alone: how much room an outline leaves behind when it is cleared,
 * and which parts count when two faces are compared. The last one goes the whole way: it writes a
 * record by hand, lets a view read it and lay it out, and gives the node to a tracker, which
 * corrects the wanted rectangle. The node must be read before the tracker can be made for it.
 */
#include "base/records/buffer.h"
#include "views/pgv/texture.h"
#include "views/pgv/tracker.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(TextureFaces, KeepTheRoomOfAUsualOutlineOnly)
{
    // Four points already take room for 16, which is kept after clearing. Seventeen need more than
    // that, and then all the room is given back.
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
    // A difference does not count as long as the flag for that part is missing. Once both faces
    // have it, they differ.
    for (const auto& [flag, change] : cases) {
        S_PGVTextureFace one, other;
        change(other);
        EXPECT_TRUE(one.IsEqual(other)) << flag;
        one.flags |= flag;
        other.flags |= flag;
        EXPECT_FALSE(one.IsEqual(other)) << flag;
    }
}

// The node is 100 x 40 at (100, 100), and its picture is twice as wide as high. The anchors are numbered row by row.
TEST(TextureFaces, KeepTheProportionsOfTheirPicture)
{
    enum : int32_t { kCorner = 2, kTop = 4, kRight, kBottom, kLeft };
    // The right and left handles set the width, the top and bottom ones the height, and the other
    // measure follows at 2 to 1: 60 wide gives 30 high. The anchor decides which edge stays: for
    // the right handle, 0 keeps the top, 100 to 130, and 4 the bottom, 110 to 140. The corner
    // leaves the rectangle as wanted.
    const struct
    {
        int32_t handle, anchor;
        RECT wanted, expected;
    } cases[] = {
        {kRight, 0, {100, 100, 160, 140}, {100, 100, 160, 130}},
        {kRight, 4, {100, 100, 160, 140}, {100, 110, 160, 140}},
        {kLeft, 4, {140, 100, 200, 140}, {140, 100, 200, 130}},
        {kLeft, 8, {140, 100, 200, 140}, {140, 110, 200, 140}},
        {kTop, 0, {100, 80, 200, 140}, {100, 80, 220, 140}},
        {kTop, 1, {100, 80, 200, 140}, {80, 80, 200, 140}},
        {kBottom, 1, {100, 100, 200, 160}, {100, 100, 220, 160}},
        {kBottom, 2, {100, 100, 200, 160}, {80, 100, 200, 160}},
        {kCorner, 0, {100, 100, 160, 160}, {100, 100, 160, 160}},
    };
    constexpr C_Point3D kLowest{kNoLower, kNoLower, kNoLower}, kHighest{kNoUpper, kNoUpper, kNoUpper};
    for (const auto& [handle, anchor, wanted, expected] : cases) {
        C_FLib__PGVTexture looks;
        looks.faces[kFromFront].flags |= kKeepsAspect;
        looks.faces[kFromFront].imageAnchor = anchor;
        // The record has no names for its fields, so the order and width of each write must match
        // what ReadRecord takes.
        C_Buffer record;
        record.WriteBoolByte(false); // the root is as before, and has one child
        record.WriteInt32(1);
        record.WriteInt32(1);
        record.WriteBoolByte(true);
        looks.WriteNested(record);
        for (const C_Point3D& point :
             {C_Point3D{100, 100, 0}, kLowest, kHighest, C_Point3D{100, 40, 1}, kLowest, kHighest, C_Point3D()})
            WritePoint(record, point);
        for (int i = 0; i < 3; ++i)
            record.WriteBoolByte(false);
        record.WriteInt8(1);
        record.WriteInt32(0);
        C_Fe__PGVView view;
        view.SetAxisDirections({true, true, true});
        view.SetClientSize({700, 500});
        C_Buffer reader = record;
        view.GetRoot().ReadRecord(reader);
        view.Relayout();
        const auto result =
            C_Fe__PGVTracker(view, *view.GetAllNodes().front()).AdjustTrackRect(handle, wanted, {}, {200, 100});
        // Ends the test if there is no rectangle, since the lines below dereference the result.
        ASSERT_TRUE(result);
        EXPECT_TRUE(EqualRect(&*result, &expected))
            << "handle " << handle << ", anchor " << anchor << ": " << result->left << ' ' << result->top << ' '
            << result->right << ' ' << result->bottom;
    }
}

} // namespace
} // namespace client
