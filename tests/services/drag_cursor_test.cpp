// The cursor of a drag has the picture beside it that the server wants.
#include "services/drag_cursor.h"

#include "base/records/buffer.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/decoders/system_images.h"
#include "tests/data.h"

#include "platform/draw/gdi.h"
#include "platform/draw/icons.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

using namespace client;

TEST(DragCursor, HasThePictureBesideIt)
{
    const TestStage stage;
    // The picture is a PNG file, so the decoders are registered before the cache gets it.
    RegisterImageDecoders();
    C_Fe__GrafikCache graphics;
    const std::string picture = ReadTestData("graphics/data/plain.png");
    // The writes follow the order in which UpdateCache reads. A field left out or added would
    // shift the meaning of those behind it.
    C_Buffer record;
    record.WriteInt32(1);
    record.WriteInt32(500);
    record.WriteStringA("parcel");
    record.WriteInt32(C_FLib__GrafikSignature::kRawBytes);
    record.WriteBoolByte(true);
    record.WriteBlobA(C_StringA::FromBytes(picture.data(), static_cast<int32_t>(picture.size())));
    record.WriteInt32(0);
    C_Buffer reader = record;
    graphics.UpdateCache(reader);

    const HCURSOR arrow = LoadCursor(0, IDC_ARROW);
    // Without a picture, for an empty name as for an unknown one, the result is the very cursor
    // that was passed in.
    EXPECT_EQ(BuildDragCursor(arrow, graphics, ""), arrow);
    EXPECT_EQ(BuildDragCursor(arrow, graphics, "nothing"), arrow);
    const HCURSOR both = BuildDragCursor(arrow, graphics, "parcel");
    EXPECT_NE(both, arrow);
    EXPECT_EQ(BuildDragCursor(arrow, graphics, "parcel"), both) << "it is asked for at every move";
    ICONINFO plain, combined;
    GetIconInfo(arrow, &plain);
    GetIconInfo(both, &combined);
    // The hot spot must not move when the picture is added, or the drop would hit another point
    // than the one the arrow shows.
    EXPECT_EQ(std::pair(combined.xHotspot, combined.yHotspot), std::pair(plain.xHotspot, plain.yHotspot));
    const HCURSOR hand = LoadCursor(0, IDC_HAND);
    // The picture was last combined with the arrow, so this shows that another cursor does not
    // come back as plain or unchanged.
    EXPECT_NE(BuildDragCursor(hand, graphics, "parcel"), hand);
    EXPECT_EQ(BuildDragCursor(hand, graphics, ""), hand);
    EXPECT_TRUE(BuildDragCursor(hand, graphics, "parcel")) << "the drag has come back";
}
