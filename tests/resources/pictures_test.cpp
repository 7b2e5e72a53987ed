// The pictures that are drawn during the build: widgets and servers rely on their numbers and sizes.
#include "graphics/cache/graphic_cache.h"
#include "resources/pictures.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/draw/surface.h"
#include "platform/framework/wnd.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

// GetCursorImage serves icons and cursors alike here, so the cursor test can use this helper too.
// The hot spot is written only when the caller passes a place for it.
SIZE IconSize(HICON icon, POINT* hotSpot = nullptr)
{
    CursorImage image;
    GetCursorImage(icon, &image);
    if (hotSpot)
        *hotSpot = image.hotSpot;
    return {image.width, image.height};
}

TEST(Pictures, IconsFitEverySizeWithoutScaling)
{
    RegisterPictures();
    // LoadIcon names no size and has to give 32. LoadImage has to give exactly the size asked for,
    // from 16 to 256. Only widths are compared.
    for (UINT id : {kProgramIcon, kTrayIcon, kQuestionIcon, kExclamationIcon, kInformationIcon, kStopIcon,
                    kErrorReportIcon, kSpyIcon}) {
        EXPECT_EQ(IconSize(LoadIcon(0, id)).cx, 32) << id;
        for (int size : {16, 24, 32, 48, 256})
            EXPECT_EQ(IconSize(LoadImage(0, id, IMAGE_ICON, size, size, 0)).cx, size) << id;
    }
}

TEST(Pictures, BitmapsHaveTheSizesThatWidgetsCutThemBy)
{
    RegisterPictures();
    // Each row holds a width, a height and the numbers of the bitmaps that must have exactly that
    // size.
    const struct
    {
        int width, height;
        std::vector<UINT> ids;
    } cases[] = {
        {5, 3, {804}},
        {6, 3, {813}},
        {6, 6, {852, 853, 854, 855, 862, 863, 864, 865}},
        {600, 6, {856, 858, 866, 868}},
        {6, 600, {857, 859, 867, 869}},
        {9, 9, {838, 839, 844}},
        {10, 10, {811, 812, 819, 820, 822, 843}},
        {11, 11, {816, 817, 818}},
        {12, 12, {230, 821, 829, 830, 831, 832}},
        {13, 7, {824, 825, 826, 827}},
        {13, 13, {833, 834, 835, 836, 837, 845, 846, 847, 860}},
        {14, 14, {810, 10085}},
        {16, 16, {805, 806, 807, 808, 809, 10086, 10087, 10088, 10089}},
        {32, 32, {814, 815}},
        {36, 197, {10070, 10071, 10072, 10096, 10098}},
        {64, 16, {232}},
        {68, 68, {10084}},
        {197, 36, {10080, 10081, 10082, 10095, 10097}},
    };
    for (const auto& [width, height, ids] : cases) {
        for (UINT id : ids) {
            const HBITMAP bitmap = LoadBitmap(0, id);
            // The record begins as zeros, so a bitmap that GetObject cannot describe shows up as 0
            // x 0 and not as leftover values.
            BITMAP record = {};
            GetObject(bitmap, sizeof record, &record);
            EXPECT_EQ(record.bmWidth, width) << id;
            EXPECT_EQ(record.bmHeight, height) << id;
            // Each LoadBitmap gives a handle that the caller has to delete, so it is released
            // before the next number is loaded.
            DeleteObject(bitmap);
        }
    }
}

TEST(Pictures, CursorsPointWithTheirHotSpot)
{
    RegisterPictures();
    const struct
    {
        UINT id;
        POINT hotSpot;
    } cases[] = {{638, {0, 0}},
                 {639, {0, 0}},
                 {12201, {0, 5}},
                 {159, {11, 11}},
                 {30988, {11, 11}},
                 {150, {0, 0}},
                 {151, {0, 0}},
                 {152, {0, 0}},
                 {31011, {16, 16}},
                 {kRecordedArrow, {0, 0}},
                 {kProfilingArrow, {0, 0}},
                 {kDebuggerArrow, {0, 0}},
                 {kReplayCursor, {10, 10}}};
    for (const auto& c : cases) {
        POINT hotSpot = {-1, -1};
        // IconSize fills hotSpot as a side effect, so this line must run before the two that
        // compare it.
        EXPECT_EQ(IconSize(LoadCursor(0, c.id), &hotSpot).cx, 32) << c.id;
        EXPECT_EQ(hotSpot.x, c.hotSpot.x) << c.id;
        EXPECT_EQ(hotSpot.y, c.hotSpot.y) << c.id;
    }
}

TEST(Pictures, ServersMayUseFortyFiveGraphicsWithoutSendingThem)
{
    RegisterPictures();
    C_Fe__GrafikCache cache;
    for (int32_t id = 1; id <= 45; ++id) {
        C_ImageValueRepresentation* image = cache.GetImageRepresentation(id);
        // This ends the test on a missing picture, because the lines below use the pointer.
        ASSERT_NE(image, nullptr) << id;
        const bool isLarge = id == 17 || id == 18;
        EXPECT_EQ(image->GetWidth(), isLarge ? 21 : 16) << id;
        EXPECT_EQ(image->GetHeight(), isLarge ? 20 : 16) << id;
        EXPECT_FALSE(image->IsOpaqueAt(0, 0)) << id; // the background is transparent
    }
}

// In a picture that was only enlarged, each pixel would appear four times. Pictures that were drawn for the size have
// finer edges.
TEST(Pictures, AreDrawnForScreensWithMoreDots)
{
    RegisterPictures();
    // 192 dots are twice the usual 96, so a picture 16 wide must now come out at least 32 wide.
    // The scale is set before the cache is created and asked for pictures.
    SetScreenDpi({192, 192});
    C_Fe__GrafikCache cache;
    int different = 0;
    for (int32_t id = 1; id <= 45; ++id) {
        C_GDIImage& image = *cache.GetImageRepresentation(id);
        EXPECT_GE(image.GetWidth(), 32) << id;
        const GpBitmapOwner bitmap = image.ToGdiplusBitmap();
        // Looks at the upper left and lower right pixel of each 2 x 2 block. In a doubled picture
        // both are equal and add nothing. There are 16 x 16 = 256 pairs in each picture, 11,520 in
        // all 45, and more than 500 must differ.
        for (int32_t y = 0; y < 32; y += 2)
            for (int32_t x = 0; x < 32; x += 2) {
                ARGB pixels[2] = {};
                GdipBitmapGetPixel(bitmap.get(), x, y, &pixels[0]);
                GdipBitmapGetPixel(bitmap.get(), x + 1, y + 1, &pixels[1]);
                different += pixels[0] != pixels[1];
            }
    }
    EXPECT_GT(different, 500);
    // The scale outlives this test, so it is set back for the tests that follow. Failed EXPECT
    // lines do not end the test, so they do not keep it from getting here.
    SetScreenDpi({96, 96});
}

TEST(Pictures, WindowsGetTheirSmallIconAtOnceAndTheLargeOneSoon)
{
    // Declared before the window, so that it is destroyed after it.
    const TestStage stage;
    RegisterPictures();
    CWnd window;
    window.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 100, 100, 0, 0);
    ShowWindowIcon(window.m_hWnd, kProgramIcon);
    EXPECT_EQ(IconSize(window.GetIcon(FALSE)).cx, 16);
    // The large icon must still be missing right after the call. It may arrive only during the
    // wait below, so the order of these checks matters.
    EXPECT_FALSE(window.GetIcon(TRUE));
    Screen().Wait(400);
    EXPECT_EQ(IconSize(window.GetIcon(TRUE)).cx, 256);
}

} // namespace
