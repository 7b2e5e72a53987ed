// Pictures that are drawn, darkened, stored and shared.
#include "graphics/drawing/frames.h"
#include "graphics/drawing/offscreen.h"
#include "graphics/gdi/gdi_image.h"
#include "graphics/gdi/locked_bits.h"

#include "platform/exchange/global_memory.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

namespace client {

namespace {

// The paper differs from the picture's colours and has three different channels, so untouched
// pixels are recognisable and swapped channels show.
constexpr COLORREF kPaper = RGB(200, 210, 220), kRed = RGB(255, 0, 0), kBlue = RGB(0, 0, 255);

// Gdiplus leaves the picture as created, Masked also prepares a GDI bitmap from pixels with alpha,
// and Plain prepares one from 24 bit pixels without alpha.
enum class Form { Gdiplus, Masked, Plain };

// 4 x 2 pixels: red above blue, the right column transparent, white in a plain picture.
std::unique_ptr<C_GDIImage> MakePicture(Form form)
{
    auto image = std::make_unique<C_GDIImage>();
    // The alpha of this white is 0. The fills below cover three of the four columns, so the last
    // one keeps it.
    image->CreateEmpty(4, 2, 0x00FFFFFF, form == Form::Plain ? PixelFormat24bppRGB : PixelFormat32bppARGB);
    image->FillRect(0, 0, 3, 1, kRed);
    image->FillRect(0, 1, 3, 1, kBlue);
    if (form != Form::Gdiplus)
        image->PrepareGdiBitmap(kNotAnalysed, false);
    return image;
}

struct Sheet : C_OffscreenDC
{
    Sheet()
    {
        CreateDrawingSurface(30, 30);
        Fill(kPaper);
    }
    // Looks at all 30 * 30 = 900 pixels.
    int Count(COLORREF colour) const
    {
        int count = 0;
        for (int i = 0; i < 900; ++i)
            count += GetPixel(i % 30, i / 30) == colour;
        return count;
    }
};

} // namespace

TEST(GdiImage, DrawsTheSameInEveryForm)
{
    for (const Form form : {Form::Gdiplus, Form::Masked, Form::Plain}) {
        SCOPED_TRACE(static_cast<int>(form));
        const auto image = MakePicture(form);
        const COLORREF right = form == Form::Plain ? 0xFFFFFF : kPaper;
        Sheet once;
        image->Draw(once, 5, 5);
        // Drawn at (5, 5), the picture covers columns 5 to 8 and rows 5 and 6, so x = 8 is its
        // right column and row 7 lies below it.
        EXPECT_EQ(once.GetPixel(7, 5), kRed);
        EXPECT_EQ(once.GetPixel(7, 6), kBlue);
        EXPECT_EQ(once.GetPixel(8, 6), right);
        EXPECT_EQ(once.GetPixel(5, 7), kPaper);

        C_GDIImage copy(*image, 4, 2);
        Sheet copied;
        copy.Draw(copied, 5, 5);
        EXPECT_EQ(copied.GetPixel(7, 5), kRed);
        EXPECT_EQ(copied.GetPixel(8, 6), right);

        Sheet mirrored;
        // A negative height draws upwards from row 6: red lands in row 6, blue in row 5, and row 4
        // stays paper.
        image->DrawStretched(mirrored, 5, 6, 4, -2);
        EXPECT_EQ(mirrored.GetPixel(5, 6), kRed);
        EXPECT_EQ(mirrored.GetPixel(5, 5), kBlue);
        EXPECT_EQ(mirrored.GetPixel(5, 4), kPaper);

        Sheet large;
        // Each pixel becomes 6 wide and 12 high, so the right column covers x from 18 to 23 and
        // blue starts at row 12.
        image->DrawStretched(large, 0, 0, 24, 24);
        EXPECT_EQ(large.GetPixel(1, 1), kRed);
        EXPECT_EQ(large.GetPixel(1, 22), kBlue);
        EXPECT_EQ(large.GetPixel(23, 12), right);

        Sheet tiled;
        // Seven columns hold one whole tile and the three coloured columns of the next, so each
        // row has 6 coloured pixels: two red rows make 12, one blue row makes 6.
        image->DrawTiled(tiled, 1, 1, 7, 3); // red, blue, red
        EXPECT_EQ(tiled.Count(kRed), 12);
        EXPECT_EQ(tiled.Count(kBlue), 6);
        EXPECT_EQ(tiled.GetPixel(8, 1), kPaper);

        C_GDIImage page;
        page.CreateEmpty(30, 30, kPaper, PixelFormat24bppRGB);
        // With true the picture repeats over the whole page, also to the left of and above its
        // origin (1, 1). Pixel (0, 0) is therefore the last column of a blue row, and (29, 29) is
        // 28 steps from the origin both ways, which is a first column in a red row.
        page.DrawIntoImage(*image, 1, 1, true);
        Sheet grid;
        page.Draw(grid, 0, 0);
        EXPECT_EQ(grid.GetPixel(0, 0), right);
        EXPECT_EQ(grid.GetPixel(1, 0), kBlue);
        EXPECT_EQ(grid.GetPixel(29, 29), kRed);

        page.CreateEmpty(30, 30, kPaper, PixelFormat24bppRGB);
        page.DrawIntoImage(*image, 5, 5, false);
        Sheet one;
        page.Draw(one, 0, 0);
        EXPECT_EQ(one.GetPixel(5, 5), kRed);
        EXPECT_EQ(one.Count(kRed), 3);

        // The page still holds the picture drawn above, so the red pixels grow from 3 to 6.
        page.DrawImageInto(image->ToGdiplusBitmap().get(), 15, 5);
        Sheet two;
        page.Draw(two, 0, 0);
        EXPECT_EQ(two.GetPixel(15, 5), kRed);
        EXPECT_EQ(two.Count(kRed), 6);
    }
}

TEST(GdiImage, ANewPictureHasItsOwnTransparency)
{
    const TestStage stage;
    const std::unique_ptr<C_GDIImage> image = MakePicture(Form::Plain);
    // The same object was prepared as an opaque picture before. If that outcome survived, the five
    // transparent pixels would cover the paper with white, and more than 3 pixels would be missing
    // from the count.
    image->CreateEmpty(4, 2, 0x00FFFFFF, PixelFormat32bppARGB);
    image->FillRect(0, 0, 3, 1, kRed);
    image->PrepareGdiBitmap(kNotAnalysed, false);
    Sheet sheet;
    image->Draw(sheet, 5, 5);
    EXPECT_EQ(sheet.Count(kPaper), 900 - 3);
}

TEST(GdiImage, GoesToTheClipboardWithABackground)
{
    const auto image = MakePicture(Form::Masked);
    const HGLOBAL block = image->CreatePackedDib(kPaper);
    // A header of 40 bytes is followed by 4 bytes for each of the 4 * 2 pixels, so rows need no
    // padding.
    ASSERT_EQ(GlobalSize(block), 40u + 4 * 4 * 2);
    const auto* bytes = static_cast<const uint8_t*>(GlobalLock(block));
    EXPECT_EQ(bytes[40 + 0], 255);     // blue, since the lowest row comes first
    EXPECT_EQ(bytes[40 + 4 * 3], 220); // the blue channel of the paper
    GlobalFree(block);

    const HICON icon = image->CreateHIcon();
    Sheet sheet;
    // Zero width and height without DI_DEFAULTSIZE draw the icon at its own size.
    DrawIconEx(sheet, 0, 0, icon, 0, 0, 0, 0, DI_NORMAL);
    EXPECT_EQ(sheet.Count(kRed), 3);
    EXPECT_EQ(sheet.GetPixel(3, 0), kPaper);
    DestroyIcon(icon);
}

TEST(GdiImage, ChangesItsColours)
{
    // Reads a pixel by drawing onto paper, so a transparent one comes back as kPaper.
    const auto pixel = [](C_GDIImage& image, int x, int y) {
        Sheet sheet;
        image.Draw(sheet, 0, 0);
        return sheet.GetPixel(x, y);
    };
    const auto image = MakePicture(Form::Masked);
    // Red goes from 255 to 200, green from 0 to 100, and blue stops at 255 instead of overflowing.
    image->ShiftColours(-55, 100, 999);
    EXPECT_EQ(pixel(*image, 0, 0), RGB(200, 100, 255));
    EXPECT_EQ(pixel(*image, 3, 0), kPaper);

    C_GDIImage white, dark;
    white.CreateEmpty(3, 3, 0xFFFFFF, PixelFormat24bppRGB);
    dark.CreateEmpty(3, 3, RGB(155, 255, 0), PixelFormat24bppRGB);
    // White changes nothing. The other picture takes away what its channels lack to 255: red 200 -
    // (255 - 155) = 100, green stays 100, and blue 255 - 255 = 0.
    image->BurnInto(white.GetGdiplusBitmap(), 0, 0);
    EXPECT_EQ(pixel(*image, 0, 0), RGB(200, 100, 255));
    image->BurnTiled(dark.GetGdiplusBitmap(), true, 2, 1);
    EXPECT_EQ(pixel(*image, 0, 0), RGB(100, 100, 0));
    EXPECT_EQ(pixel(*image, 2, 0), RGB(100, 100, 0));

    // 48 x 24 shrinks to 16 x 8 and keeps its proportions; 16 x 10 already fits and stays.
    struct
    {
        int width, height, newWidth, newHeight;
    } icons[] = {{48, 24, 16, 8}, {16, 10, 16, 10}};
    for (const auto& c : icons) {
        C_GDIImage icon;
        icon.CreateEmpty(c.width, c.height, 0, PixelFormat24bppRGB);
        icon.ShrinkToIcon();
        EXPECT_EQ(icon.GetWidth(), c.newWidth);
        EXPECT_EQ(icon.GetHeight(), c.newHeight);
    }
}

TEST(GdiImage, IdlePicturesArePutAside)
{
    TestStage stage;
    const auto image = MakePicture(Form::Masked);
    C_GDIImage large;
    large.CreateEmpty(400, 400, 0, PixelFormat24bppRGB);
    large.PrepareGdiBitmap(kOpaque, false);
    // The sweeps run at 0, 14000, 16000 and 19000 ms. The third is only 2000 after the second and
    // does nothing, while the fourth is 5000 after it and finds the picture idle for long enough.
    struct
    {
        DWORD later;
        bool parked;
        // The third one comes too soon after the second one.
    } sweeps[] = {{0, false}, {14000, false}, {2000, false}, {3000, true}};
    for (const auto& c : sweeps) {
        stage.Clock().Advance(c.later);
        C_GDIImageFactory::Get().ParkIdleImages();
        EXPECT_EQ(image->IsParked(), c.parked) << c.later;
        EXPECT_FALSE(large.IsParked());
    }
    // Copying needs the pixels, so it brings the parked picture back.
    const C_GDIImage copy(*image, 8, 4);
    EXPECT_EQ(copy.GetWidth(), 8);
    EXPECT_FALSE(image->IsParked());
    EXPECT_TRUE(image->Park());
    Sheet sheet;
    // Drawing must restore the pixels in the same way after Park was called directly.
    image->Draw(sheet, 0, 0);
    EXPECT_EQ(sheet.Count(kRed), 3);
}

} // namespace client
