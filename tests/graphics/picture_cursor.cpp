// The picture that follows the mouse during a drag.
#include "graphics/drawing/picture_cursor.h"
#include "graphics/drawing/frames.h"
#include "graphics/drawing/offscreen.h"

#include "platform/draw/bitmap.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(PictureCursor, IsTransparentWhereThePictureHasTheKeyColour)
{
    C_OffscreenDC picture;
    ASSERT_TRUE(picture.CreateDrawingSurface(40, 20));
    picture.Fill(kCursorKey);
    FillSolid(picture, 17, 0, 10, 10, RGB(200, 0, 0));
    const HCURSOR cursor = SetGlobalBitmapCursor(picture.GetCurrentObject(OBJ_BITMAP), 20, 10);

    C_OffscreenDC screen;
    ASSERT_TRUE(screen.CreateDrawingSurface(40, 20));
    screen.Fill(RGB(0, 0, 255));
    DrawIconEx(screen, 0, 0, cursor, 0, 0, 0, 0, DI_NORMAL);
    EXPECT_EQ(GetPixel(screen, 17, 0), RGB(200, 0, 0));
    EXPECT_EQ(GetPixel(screen, 26, 9), RGB(200, 0, 0));
    EXPECT_EQ(GetPixel(screen, 16, 0), RGB(0, 0, 255));
    EXPECT_EQ(GetPixel(screen, 27, 9), RGB(0, 0, 255));
    ICONINFO info;
    ASSERT_TRUE(GetIconInfo(cursor, &info));
    EXPECT_EQ(info.xHotspot, 20u);
    EXPECT_EQ(info.yHotspot, 10u);
    DeleteObject(info.hbmMask);
    DeleteObject(info.hbmColor);
    SetGlobalBitmapCursor(0, 0, 0);
    EXPECT_FALSE(GetIconInfo(cursor, &info)) << "it goes when the next one comes";
}

} // namespace
} // namespace client
