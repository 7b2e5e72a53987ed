/*
 * Draws through the flat Gdip functions into small bitmaps or a canvas and checks exact pixels,
 * sizes and error codes. Image pairs a bitmap with a graphics object: a test paints through the
 * graphics and reads the bitmap back, so a wrong offset, blend or clip shows up as a wrong colour.
 * Canvas serves where a device context is needed, and its Rows turn pixels into letters, with a
 * question mark for mixed colours. Text is measured with a test font of fixed cells, 8 wide and 16
 * high, so that expected positions can be worked out by hand.
 */
#include "tests/platform/draw_canvas.h"

#include "platform/draw/flat_objects.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace platform {

namespace {

// Its alpha is zero, but the colour channels still count: the tests compare all 32 bits, so an
// untouched pixel must keep its white.
constexpr ARGB kClearWhite = 0x00FFFFFF;

// An image with a graphics object for it.
struct Image
{
    Image(int width, int height, PixelFormat format = PixelFormat32bppARGB, ARGB colour = kClearWhite)
    {
        GdipCreateBitmapFromScan0(width, height, 0, format, nullptr, &bitmap);
        GdipGetImageGraphicsContext(bitmap, &graphics);
        GdipGraphicsClear(graphics, colour);
    }
    // Takes over the bitmap, which the destructor disposes of. The caller must not dispose of it
    // as well.
    explicit Image(GpBitmap* taken)
        : bitmap(taken)
    {
        GdipGetImageGraphicsContext(bitmap, &graphics);
    }
    ~Image()
    {
        // The graphics object goes first, because it draws into the bitmap.
        GdipDeleteGraphics(graphics);
        GdipDisposeImage(bitmap);
    }
    ARGB At(int x, int y) const
    {
        // Stays zero if the pixel cannot be read, which differs from kClearWhite, so a failed read
        // is not mistaken for an untouched pixel.
        ARGB colour = 0;
        GdipBitmapGetPixel(bitmap, x, y, &colour);
        return colour;
    }
    // Blends as a normal fill does. Over a pixel with alpha zero the colour arrives unchanged, so
    // 0x800000FF can be read back as it was given.
    void Fill(ARGB colour, int x, int y, int width, int height) const
    {
        GpBrush* brush = nullptr;
        GdipCreateSolidFill(colour, &brush);
        GdipFillRectangleI(graphics, brush, x, y, width, height);
        GdipDeleteBrush(brush);
    }
    GpBitmap* bitmap = nullptr;
    GpGraphics* graphics = nullptr;
};

} // namespace

TEST(Flat, PicturesKeepAlphaAndResolutionInFiles)
{
    const Image image(3, 2);
    image.Fill(0xFFFF0000, 0, 0, 1, 1);
    image.Fill(0x800000FF, 1, 0, 1, 1);
    // The two resolutions differ, so that a mix-up of the axes would show.
    image.bitmap->dpiX = 300;
    image.bitmap->dpiY = 150;
    std::vector<std::byte> bytes;
    ASSERT_EQ(GdipSaveImageToBytes(image.bitmap, &bytes, nullptr), GpStatus::Ok);
    GpBitmap* read = nullptr;
    ASSERT_EQ(GdipCreateBitmapFromBytes(bytes, &read), GpStatus::Ok);
    const Image copy(read);
    REAL dpi = 0;
    GdipGetImageVerticalResolution(copy.bitmap, &dpi);
    // The tolerance leaves room for a file that stores whole dots per metre: 150 dpi are 5905.5 of
    // them, and 5906 would be read back as 150.01.
    EXPECT_NEAR(dpi, 150, 0.1);
    EXPECT_EQ(copy.At(0, 0), 0xFFFF0000);
    EXPECT_EQ(copy.At(1, 0), 0x800000FF);
    EXPECT_EQ(copy.At(2, 1), kClearWhite);
    GpBitmap* part = nullptr;
    GdipCloneBitmapAreaI(0, 0, 1, 1, PixelFormat32bppARGB, image.bitmap, &part);
    // No file lies in between here, so the part must have exactly the resolution of the whole.
    EXPECT_EQ(part->dpiX, 300);
    GdipDisposeImage(part);

    Canvas canvas(4, 1, kGreen);
    HBITMAP handle = 0;
    // The last argument is the background under clear pixels. Red stays red, half clear blue over
    // black turns into a dark blue shown as a question mark, and the clear pixel becomes black.
    // The canvas is one pixel wider than the picture, so its last column stays green.
    ASSERT_EQ(GdipCreateHBITMAPFromBitmap(copy.bitmap, &handle, 0xFF000000), GpStatus::Ok);
    const HDC dc = CreateCompatibleDC(0);
    SelectObject(dc, handle);
    BitBlt(canvas.dc, 0, 0, 4, 1, dc, 0, 0, SRCCOPY);
    EXPECT_EQ(canvas.Rows(), Rows{"R?#G"});
    // The context goes first, since the bitmap is still selected into it.
    DeleteDC(dc);
    DeleteObject(handle);

    // Half a file must be refused, and the output pointer must be cleared. Until then it holds the
    // bitmap that is owned by copy, so an untouched pointer would fail the second check.
    bytes.resize(bytes.size() / 2);
    EXPECT_EQ(GdipCreateBitmapFromBytes(bytes, &read), GpStatus::UnknownImageFormat);
    EXPECT_EQ(read, nullptr);
}

TEST(Flat, OtherFormatsComeThroughRegisteredDecoders)
{
    // The registration is not taken back by this test. The decoder therefore accepts nothing but
    // four bytes with a question mark in front, and leaves the files of other tests alone.
    RegisterPictureDecoder([](std::span<const std::byte> bytes, Picture* picture) {
        if (bytes.size() != 4 || bytes[0] != std::byte{'?'})
            return false;
        *picture = {1, 1, {0xFF00FF00}, false, 72, 72};
        return true;
    });
    const std::byte known[4] = {std::byte{'?'}};
    GpBitmap* bitmap = nullptr;
    ASSERT_EQ(GdipCreateBitmapFromBytes(known, &bitmap), GpStatus::Ok);
    const Image image(bitmap);
    // Starts with the flag set, so the check fails if the call writes nothing.
    UINT flags = ImageFlagsHasAlpha;
    GdipGetImageFlags(image.bitmap, &flags);
    EXPECT_FALSE(flags & ImageFlagsHasAlpha);
    EXPECT_EQ(image.At(0, 0), 0xFF00FF00);
}

TEST(Flat, ImagesAreScaledMirroredAndBlended)
{
    const Image image(2, 1);
    image.Fill(0xFFFF0000, 0, 0, 1, 1);
    Canvas canvas(8, 3, kBlue);
    // Shifts the drawing by one column, which the expected rows include: a picture at 0 begins in
    // column 1.
    SetViewportOrgEx(canvas.dc, 1, 0, nullptr);
    GpGraphics* graphics = nullptr;
    GdipCreateFromHDC(canvas.dc, &graphics);
    GdipDrawImageI(graphics, image.bitmap, 0, 0);
    GdipSetInterpolationMode(graphics, InterpolationModeNearestNeighbor);
    // A negative width mirrors. The picture covers 3 to 7, or columns 4 to 7 after the shift, and
    // its red left half ends up on the right, in columns 6 and 7.
    GdipDrawImageRectI(graphics, image.bitmap, 7, 1, -4, 1);
    GdipSetInterpolationMode(graphics, InterpolationModeHighQuality);
    GdipDrawImageRectI(graphics, image.bitmap, 0, 2, 4, 1);
    GdipDeleteGraphics(graphics);
    EXPECT_EQ(canvas.Rows(), (Rows{"BRBBBBBB", "BBBBBBRR", "BR??BBBB"}));
    // GetPixel counts from the shifted origin too, so this is column 2 of the row. Its centre lies
    // at 0.75 in the source, between the pixel centres 0.5 and 1.5, which gives three quarters red
    // and one quarter clear: 191 red over 64 blue. Green must be 0, because the white of a clear
    // pixel has no weight.
    EXPECT_EQ(GetPixel(canvas.dc, 1, 2), RGB(191, 0, 64));
}

TEST(Flat, APathClipsAPicture)
{
    const Image source(6, 4, PixelFormat24bppRGB, 0xFF00FF00);
    const Image target(6, 4);
    const GpPoint points[] = {{1, 0}, {5, 0}, {5, 2}, {1, 2}};
    // No point closes the figure, yet as a clip it must enclose columns 1 to 4 of rows 0 and 1.
    const BYTE types[] = {PathPointTypeStart, PathPointTypeLine, PathPointTypeLine, PathPointTypeLine};
    GpPath* path = nullptr;
    ASSERT_EQ(GdipCreatePath2I(points, types, 4, FillModeAlternate, &path), GpStatus::Ok);
    GdipSetClipPath(target.graphics, path, CombineModeReplace);
    // The path is deleted before anything is drawn, so the clip must not depend on it.
    GdipDeletePath(path);
    GdipDrawImageRectI(target.graphics, source.bitmap, 0, 0, 6, 4);
    std::string alpha;
    // Walks the 6 by 4 pixels row by row. A pixel that is only partly covered would appear as a
    // question mark.
    for (int i = 0; i < 24; ++i)
        alpha += target.At(i % 6, i / 6) == 0xFF00FF00 ? '#' : target.At(i % 6, i / 6) == kClearWhite ? '.' : '?';
    EXPECT_EQ(alpha, ".####."
                     ".####."
                     "......"
                     "......");
}

TEST(Flat, LockedBitsHaveTheirTopRowFirst)
{
    for (const PixelFormat format : {PixelFormat24bppRGB, PixelFormat32bppARGB}) {
        const Image image(3, 2, format, 0xFF102030);
        BitmapData data;
        // Leaves out column 0, so Scan0 must point to the pixel at 1, 0 and not to the start of
        // the row.
        const GpRect area = {1, 0, 2, 2};
        ASSERT_EQ(GdipBitmapLockBits(image.bitmap, &area, ImageLockModeRead | ImageLockModeWrite, format, &data),
                  GpStatus::Ok);
        EXPECT_EQ(GdipDisposeImage(nullptr), GpStatus::InvalidParameter);
        // In both formats the bytes of a pixel begin with blue, green and red. So byte 0 is 0x30,
        // byte 2 changes red, and one stride further lies the blue of the pixel below.
        auto* first = static_cast<BYTE*>(data.Scan0);
        EXPECT_EQ(first[0], 0x30);
        first[2] = 0xFF;
        static_cast<BYTE*>(data.Scan0)[data.Stride] = 0xEE;
        ARGB busy = 0;
        // While the bits are locked, other access is refused. At works again after the unlocking.
        EXPECT_EQ(GdipBitmapGetPixel(image.bitmap, 0, 0, &busy), GpStatus::ObjectBusy);
        GdipBitmapUnlockBits(image.bitmap, &data);
        EXPECT_EQ(image.At(1, 0), 0xFFFF2030);
        EXPECT_EQ(image.At(1, 1), 0xFF1020EE);
        EXPECT_EQ(image.At(0, 0), 0xFF102030);
    }
}

TEST(Flat, ShapesHaveSmoothEdges)
{
    const Image image(9, 9);
    GdipSetSmoothingMode(image.graphics, SmoothingModeAntiAlias);
    GpBrush* brush = nullptr;
    GpPen* pen = nullptr;
    GdipCreateSolidFill(0xFFFF0000, &brush);
    GdipCreatePen1(0xFF000000, 1, UnitPixel, &pen);
    // Whole coordinates stand for pixel centres, so a box from 0 to 8 reaches the middle of the
    // ninth pixel and the outline lies on rows 0 and 8.
    GdipFillEllipse(image.graphics, brush, 0, 0, 8, 8);
    GdipDrawEllipse(image.graphics, pen, 0, 0, 8, 8);
    EXPECT_EQ(image.At(4, 4), 0xFFFF0000);
    EXPECT_GT(image.At(4, 8) >> 24, 200u);
    EXPECT_GT(image.At(4, 0) >> 24, 200u);
    const ARGB corner = image.At(1, 1) >> 24;
    // The pixel is 4.24 from the centre and the outline runs from 3.5 to 4.5, so it is partly
    // covered. The corner at 0, 0 is 5.66 away and stays clear.
    EXPECT_TRUE(corner > 20 && corner < 235) << corner;
    EXPECT_EQ(image.At(0, 0), kClearWhite);
    GdipDrawLine(image.graphics, pen, 0, 8, 4, 8);
    // The line is one pixel thick around the centres of row 8, so it covers them fully even with
    // smoothing.
    EXPECT_EQ(image.At(2, 8), 0xFF000000);
    GdipDeletePen(pen);
    GdipDeleteBrush(brush);
}

TEST(Flat, TextsAreMeasuredAndPlacedToThePixel)
{
    UseTestFont(true);
    const Image image(200, 48, PixelFormat24bppRGB, 0xFFFFFFFF);
    GpFontFamily* family = nullptr;
    GpFont* font = nullptr;
    GpStringFormat* format = nullptr;
    GpRegion* region = nullptr;
    EXPECT_EQ(GdipCreateFontFamilyFromName(u"No such face", nullptr, &family), GpStatus::FontFamilyNotFound);
    GdipGetGenericFontFamilySansSerif(&family);
    GdipCreateFont(family, 9, FontStyleRegular, UnitPoint, &font);
    GdipCreateStringFormat(0, 0, &format);
    GdipCreateRegion(&region);

    // The text has 13 cells, or 104 pixels. In a width of 64 it breaks after "two", which gives 56
    // by 32. Without wrapping, 90 pixels hold 11 whole cells, or 88. Aligned far in 160 it begins
    // at 56, and centred in 200 at 48. A layout of zero size sets no limit. The word begins four
    // cells, or 32 pixels, after the line.
    struct
    {
        INT flags;
        int align;
        GpRectF layout;
        GpRectF bounds;
        INT characters;
        GpRectF word; // "two"
    } cases[] = {
        {0, StringAlignmentNear, {10, 0, 64, 48}, {10, 0, 56, 32}, 13, {42, 0, 24, 16}},
        {StringFormatFlagsNoWrap, StringAlignmentNear, {10, 0, 90, 48}, {10, 0, 88, 16}, 11, {42, 0, 24, 16}},
        {StringFormatFlagsNoWrap, StringAlignmentFar, {0, 0, 160, 16}, {56, 0, 104, 16}, 13, {88, 0, 24, 16}},
        {0, StringAlignmentCenter, {0, 0, 200, 16}, {48, 0, 104, 16}, 13, {80, 0, 24, 16}},
        {0, StringAlignmentNear, {0, 0, 0, 0}, {0, 0, 104, 16}, 13, {32, 0, 24, 16}},
    };
    const auto same = [](const GpRectF& a, const GpRectF& b) {
        return a.X == b.X && a.Y == b.Y && a.Width == b.Width && a.Height == b.Height;
    };
    const CharacterRange two = {4, 3};
    for (const auto& c : cases) {
        // Hides the outer format, so no case inherits flags or alignment. The outer one is used
        // for the drawing at the end.
        GpStringFormat* format = nullptr;
        GdipCreateStringFormat(c.flags, 0, &format);
        GdipSetStringFormatAlign(format, c.align);
        GdipSetStringFormatMeasurableCharacterRanges(format, 1, &two);
        GpRectF bounds;
        INT characters = 0;
        GdipMeasureString(image.graphics, u"one two three", -1, font, &c.layout, format, &bounds, &characters, nullptr);
        EXPECT_TRUE(same(bounds, c.bounds)) << bounds.X << " " << bounds.Width << " " << bounds.Height;
        EXPECT_EQ(characters, c.characters);
        GdipMeasureCharacterRanges(image.graphics, u"one two three", -1, font, c.layout, format, 1, &region);
        GdipGetRegionBounds(region, image.graphics, &bounds);
        EXPECT_TRUE(same(bounds, c.word)) << bounds.X << " " << bounds.Width;
        GdipDeleteStringFormat(format);
    }
    GpBrush* brush = nullptr;
    GdipCreateSolidFill(0xFF000000, &brush);
    const GpRectF all = {0, 0, 200, 48};
    GdipSetStringFormatAlign(format, StringAlignmentFar);
    GdipSetStringFormatLineAlign(format, StringAlignmentFar);
    GdipDrawString(image.graphics, u"MM", -1, font, &all, format, brush);
    RECT inked;
    // Relies on a new RECT being empty and on Bounds passing over an empty one. Otherwise the left
    // edge could not be more than 0.
    for (int i = 0; i < 200 * 48; ++i)
        if (image.At(i % 200, i / 200) != 0xFFFFFFFF)
            inked = Bounds(inked, {i % 200, i / 200, i % 200 + 1, i / 200 + 1});
    EXPECT_GE(inked.left, 184);
    EXPECT_GE(inked.top, 32);
    // The letters fill the last two cells, from 184 and 32. The bottom three rows of a cell lie
    // below the baseline, where an M has no ink.
    EXPECT_LE(inked.bottom, 48 - 3);

    GdipDeleteBrush(brush);
    GdipDeleteRegion(region);
    GdipDeleteStringFormat(format);
    GdipDeleteFont(font);
    GdipDeleteFontFamily(family);
    // The test font is a global setting. The checks above do not leave the test on failure, so
    // this line is reached.
    UseTestFont(false);
}

} // namespace platform
