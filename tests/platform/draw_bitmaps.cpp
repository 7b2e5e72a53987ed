/*
 * Checks bitmap copies by painting pictures given as rows of letters and comparing the pixels that
 * come out. SetPixels writes the letters into a bitmap that a Source holds in a memory context, a
 * blit carries them to a Canvas, and its Rows method turns them back into letters. Colours and
 * clip belong to the contexts and last from call to call, so the order of calls within a test
 * matters. Other checks look at raw bytes, computed sizes and handles, including calls that must
 * fail.
 */
#include "tests/platform/draw_canvas.h"

#include "platform/draw/dib.h"
#include "platform/system/resources.h"

#include <gtest/gtest.h>

#include <cstddef>
#include <cstring>
#include <new>

namespace platform {

namespace {

// A memory context with a bitmap selected.
struct Source
{
    // Takes over the bitmap, which the destructor deletes. The caller must not delete it too or
    // hand it to a second Source.
    explicit Source(HBITMAP taken)
        : dc(CreateCompatibleDC(0))
        , bitmap(taken)
    {
        SelectObject(dc, bitmap);
    }
    ~Source()
    {
        // The context goes first, so that the bitmap is no longer selected anywhere when it is
        // deleted.
        DeleteDC(dc);
        DeleteObject(bitmap);
    }
    HDC dc;
    HBITMAP bitmap;
};

HBITMAP Section(int width, int height, int bits)
{
    struct
    {
        BITMAPINFOHEADER header;
        // Entry 0 is black and entry 1 white, so a set bit in a 1-bit section means white. The
        // other entries are zero.
        uint32_t colours[256] = {0, 0xFFFFFF};
    } info;
    info.header.biWidth = width;
    // A positive height puts the lowest row first in memory.
    info.header.biHeight = height;
    info.header.biBitCount = static_cast<WORD>(bits);
    return CreateDIBSection(0, reinterpret_cast<const BITMAPINFO*>(&info), DIB_RGB_COLORS, nullptr);
}

// Expects the bitmap to be selected in the context already. Pixels beyond the given rows keep
// their value, and a letter without a colour of its own, such as "#", becomes black.
void SetPixels(HDC dc, const Rows& rows)
{
    for (int y = 0; y < static_cast<int>(rows.size()); ++y)
        for (int x = 0; x < static_cast<int>(rows[y].size()); ++x) {
            const char letter = rows[y][x];
            SetPixel(dc, x, y,
                     letter == 'R'   ? kRed
                     : letter == 'G' ? kGreen
                     : letter == 'B' ? kBlue
                     : letter == '.' ? 0xFFFFFF
                                     : 0);
        }
}

// Cuts a hole with the mask and then fills it with the picture. The mirrored form starts at the
// last column and runs left: for a target from 4 to 8 it starts at 7 with width -4 and covers 7,
// 6, 5, 4.
void BlitTransparently(HDC target, const RECT& to, const Source& mask, const Source& picture, bool mirrored)
{
    // A black and white source takes its colours from the target: 1 becomes the background colour,
    // 0 the text colour. With these two, covered pixels turn black under SRCAND and the others
    // stay as they are.
    SetBkColor(target, 0);
    SetTextColor(target, 0xFFFFFF);
    const int width = to.right - to.left;
    const int height = to.bottom - to.top;
    // The mask has to come first. SRCPAINT then adds the picture to pixels that are black, while
    // its own black parts change nothing. In the other order the mask would wipe out the picture.
    for (const auto& [source, operation] : {std::pair(mask.dc, SRCAND), std::pair(picture.dc, SRCPAINT)}) {
        if (mirrored)
            StretchBlt(target, to.right - 1, to.top, -width, height, source, 0, 0, width, height, operation);
        else
            BitBlt(target, to.left, to.top, width, height, source, 0, 0, operation);
    }
}

} // namespace

TEST(Bitmap, TransparentCopyShowsThePictureAndLeavesTheRest)
{
    // The mask is white (1) where the picture covers the background. Elsewhere, the picture is black.
    const Rows shape = {"..#.", "#..#"};
    const Rows colours = {"RG#B", "#RG#"};
    struct
    {
        int maskBits; // 0: a plain bitmap, otherwise a bitmap section with the lowest row first
        int pictureBits;
    } kinds[] = {{0, 0}, {0, 24}, {0, 32}, {1, 24}, {1, 32}};
    for (const auto& kind : kinds) {
        SCOPED_TRACE(testing::Message() << kind.maskBits << " " << kind.pictureBits);
        // Black and white columns alternate, so a pixel that should be left alone is tested with
        // both values.
        Canvas canvas(8, 4);
        for (int x = 0; x < 8; x += 2)
            canvas.Fill({x, 0, x + 1, 4}, 0);
        const Source mask(kind.maskBits ? Section(4, 2, 1) : CreateBitmap(4, 2, 1, 1, nullptr));
        const Source picture(kind.pictureBits ? Section(4, 2, kind.pictureBits)
                                              : CreateCompatibleBitmap(canvas.dc, 4, 2));
        SetPixels(mask.dc, shape);
        SetPixels(picture.dc, colours);

        BlitTransparently(canvas.dc, {1, 0, 5, 2}, mask, picture, false);
        // The clip cuts off column 7 and row 3. Mirrored, the first row "RG#B" arrives as "B#GR"
        // from column 4 on: B, background, G, and the R is lost. The last copy starts at -2, so
        // just its right half is seen, in columns 0 and 1.
        IntersectClipRect(canvas.dc, 0, 0, 7, 3);
        BlitTransparently(canvas.dc, {4, 2, 8, 4}, mask, picture, true);
        BlitTransparently(canvas.dc, {-2, 2, 2, 4}, mask, picture, false);
        EXPECT_EQ(canvas.Rows(), (Rows{
                                     "#RG.B.#.",
                                     "#.RG#.#.",
                                     "#B#.B.G.",
                                     "#.#.#.#.",
                                 }));
    }
}

TEST(Bitmap, BlackAndWhiteTakesItsColoursFromTheContexts)
{
    Canvas canvas(6, 1);
    SetPixels(canvas.dc, {"RG.R#B"});
    const Source bits(CreateBitmap(6, 1, 1, 1, nullptr));
    // On the way to one bit, pixels equal to the background colour of the source context become 1
    // and all others 0. With red, "RG.R#B" gives 100100, padded to a row of two bytes.
    SetBkColor(canvas.dc, kRed);
    BitBlt(bits.dc, 0, 0, 6, 1, canvas.dc, 0, 0, SRCCOPY);
    uint8_t row[2] = {};
    EXPECT_EQ(GetBitmapBits(bits.bitmap, 2, row), 2);
    EXPECT_EQ(row[0], 0b10010000);
    SetTextColor(canvas.dc, kGreen);
    // On the way back the same context is the target: 1 turns blue and 0 green, so 100100 reads
    // "BGGBGG".
    SetBkColor(canvas.dc, kBlue);
    BitBlt(canvas.dc, 0, 0, 6, 1, bits.dc, 0, 0, SRCCOPY);
    EXPECT_EQ(canvas.Rows(), Rows{"BGGBGG"});
}

TEST(Bitmap, OverlappingCopiesKeepThePicture)
{
    // Neighbouring pixels differ in every direction, so a copy that reads pixels it has already
    // overwritten shows up. Each shift by -1, 0 or 1 is tried with both row orders, with and
    // without a clip that has a hole.
    const Rows picture = {"RGB#", "GB#R", "B#RG", "#RGB"};
    for (const bool upwards : {false, true})
        for (const bool complexClip : {false, true})
            for (int dy = -1; dy <= 1; ++dy)
                for (int dx = -1; dx <= 1; ++dx) {
                    const Source source(upwards ? Section(4, 4, 32) : CreateBitmap(4, 4, 1, 32, nullptr));
                    SetPixels(source.dc, picture);
                    if (complexClip)
                        ExcludeClipRect(source.dc, 3, 3, 4, 4);
                    BitBlt(source.dc, dx, dy, 4, 4, source.dc, 0, 0, SRCCOPY);
                    // The clip has done its work for the shift and is removed before the whole
                    // bitmap is read out.
                    SelectClipRgn(source.dc, 0);
                    Canvas canvas(4, 4);
                    BitBlt(canvas.dc, 0, 0, 4, 4, source.dc, 0, 0, SRCCOPY);
                    // Pixels that the shifted square does not reach keep their value. With dx 1
                    // and dy 0 the first row "RGB#" becomes "RRGB".
                    Rows expected = picture;
                    for (int y = 0; y < 4; ++y)
                        for (int x = 0; x < 4; ++x)
                            if (x - dx >= 0 && x - dx < 4 && y - dy >= 0 && y - dy < 4 &&
                                !(complexClip && x == 3 && y == 3))
                                expected[y][x] = picture[y - dy][x - dx];
                    ASSERT_EQ(canvas.Rows(), expected) << dx << " " << dy << " " << upwards << complexClip;
                }
}

TEST(Bitmap, StretchesWithAndWithoutSmoothing)
{
    Canvas canvas(8, 2);
    const Source source(CreateCompatibleBitmap(canvas.dc, 2, 1));
    SetPixels(source.dc, {"R#"});
    StretchBlt(canvas.dc, 0, 0, 4, 1, source.dc, 0, 0, 2, 1, SRCCOPY);
    StretchBlt(canvas.dc, 7, 0, -4, 1, source.dc, 0, 0, 2, 1, SRCCOPY);
    SetStretchBltMode(canvas.dc, HALFTONE);
    StretchBlt(canvas.dc, 0, 1, 4, 1, source.dc, 0, 0, 2, 1, SRCCOPY);
    EXPECT_EQ(canvas.Rows(), (Rows{"RR####RR", "R??#...."}));
    // The centre of pixel 1 lies at 0.75 in the source, a quarter of the way from the centre of
    // the red pixel (0.5) to that of the black one (1.5). Three quarters of 255 give 191.
    EXPECT_EQ(GetPixel(canvas.dc, 1, 1), RGB(191, 0, 0));
}

TEST(Bitmap, RowsOfEveryDepthAreReadAsTheyWereWritten)
{
    // Black and white alone, since a depth of 1 can hold no more.
    const Rows picture = {"#..#.", ".#.##", "..###"};
    for (const int bits : {1, 4, 8, 24, 32}) {
        const Source source(Section(5, 3, 32));
        SetPixels(source.dc, picture);
        // BITMAPINFO has room for a single colour, but a depth of 8 can need 256 of them behind
        // the header.
        alignas(BITMAPINFO) std::byte buffer[sizeof(BITMAPINFO) + 256 * sizeof(uint32_t)];
        auto& info = *new (buffer) BITMAPINFO;
        info.bmiHeader = {};
        // A depth of 0 asks for the description of the bitmap itself: 5 pixels of 4 bytes in 3
        // rows make 60.
        info.bmiHeader.biBitCount = 0;
        ASSERT_EQ(GetDIBits(0, source.bitmap, 0, 3, nullptr, &info, DIB_RGB_COLORS), 3);
        EXPECT_EQ(info.bmiHeader.biSizeImage, 60u);
        info.bmiHeader.biBitCount = static_cast<WORD>(bits);
        GetDIBits(0, source.bitmap, 0, 3, nullptr, &info, DIB_RGB_COLORS);
        // Rows are padded to whole groups of 4 bytes. At 24 bits, 5 pixels take 15 bytes and a row
        // 16; at 1 bit a row takes 4.
        EXPECT_EQ(info.bmiHeader.biSizeImage, 3u * ((5 * bits + 31) / 32 * 4));
        std::vector<uint8_t> rows(info.bmiHeader.biSizeImage);
        ASSERT_EQ(GetDIBits(0, source.bitmap, 0, 3, rows.data(), &info, DIB_RGB_COLORS), 3);
        if (bits == 1) {
            EXPECT_EQ(rows[0], 0b11000000) << "the lowest row comes first";
        }
        Canvas canvas(5, 3);
        const Source copy(CreateDIBitmap(canvas.dc, &info.bmiHeader, CBM_INIT, rows.data(), &info, DIB_RGB_COLORS));
        BitBlt(canvas.dc, 0, 0, 5, 3, copy.dc, 0, 0, SRCCOPY);
        EXPECT_EQ(canvas.Rows(), picture) << bits;
    }
}

TEST(Bitmap, OneThatIsGoneHasNoPixels)
{
    const HBITMAP gone = CreateBitmap(1, 1, 1, 32, nullptr);
    DeleteObject(gone);
    BITMAPINFO info;
    EXPECT_EQ(GetDIBits(0, gone, 0, 1, nullptr, &info, DIB_RGB_COLORS), 0);
    EXPECT_FALSE(SavePng(gone, testing::TempDir() + "gone.png"));
}

TEST(Bitmap, SectionsShareTheirBytesWithTheCaller)
{
    BITMAPINFO info;
    info.bmiHeader.biWidth = 1;
    info.bmiHeader.biHeight = 2;
    info.bmiHeader.biBitCount = 24;
    void* bits = nullptr;
    const Source section(CreateDIBSection(0, &info, DIB_RGB_COLORS, &bits));
    // Row 1 is the lowest and so comes first in memory. Its bytes are in the order blue, green,
    // red, which puts red at index 2.
    SetPixel(section.dc, 0, 1, kRed);
    EXPECT_EQ(static_cast<uint8_t*>(bits)[2], 255);
    // The 3 bytes of a row are padded to 4, so the upper row begins at byte 4.
    std::memset(static_cast<uint8_t*>(bits) + 4, 255, 3);
    EXPECT_EQ(GetPixel(section.dc, 0, 0), 0xFFFFFFu);
    EXPECT_EQ(CreateDIBSection(0, &info, DIB_RGB_COLORS, &bits, 1), 0u) << "there is no memory of others";
    struct
    {
        int width, height;
        DWORD header;
    } wrong[] = {{1 << 30, 2, 40}, {10'000, 10'000, 40}, {1, 1, 400}};
    // The first width overflows 32 bits once multiplied by the depth. The second needs 300 million
    // bytes, a number that still fits, and must be refused all the same. The third claims a header
    // larger than the memory passed in.
    for (const auto& c : wrong) {
        info.bmiHeader.biWidth = c.width;
        info.bmiHeader.biHeight = c.height;
        info.bmiHeader.biSize = c.header;
        EXPECT_FALSE(ReadDibLayout(&info, sizeof info)) << c.width << " " << c.header;
    }
}

TEST(Icon, IsMadeFromMaskAndColoursOrFromAResource)
{
    Canvas canvas(4, 1);
    const Source mask(CreateCompatibleBitmap(canvas.dc, 4, 1));
    const Source colours(CreateCompatibleBitmap(canvas.dc, 4, 1));
    // Here black in the mask means that the picture shows and white that the ground stays, the
    // reverse of the mask in the transparent copy above. Over green, "R#B#" therefore gives
    // "RGBG".
    SetPixels(mask.dc, {"#.#."});
    SetPixels(colours.dc, {"R#B#"});
    const ICONINFO info = {FALSE, 1, 0, mask.bitmap, colours.bitmap};
    const HCURSOR cursor = CreateIconIndirect(&info);
    canvas.Fill({0, 0, 4, 1}, kGreen);
    DrawIconEx(canvas.dc, 0, 0, cursor, 0, 0, 0, 0, DI_NORMAL);
    EXPECT_EQ(canvas.Rows(), Rows{"RGBG"});
    CursorImage image;
    ASSERT_TRUE(GetCursorImage(cursor, &image));
    EXPECT_EQ(image.hotSpot, (POINT{1, 0}));
    EXPECT_TRUE(DestroyCursor(cursor));
    EXPECT_FALSE(GetCursorImage(cursor, &image));

    const std::vector<std::byte> png = EncodePng({2, 2, {0xFFFF0000, 0, 0, 0xFF0000FF}, true, 0, 0});
    RegisterResource(ResourceKind::Icon, 4711, png);
    const HICON loaded = LoadIcon(1, 4711);
    EXPECT_NE(loaded, 0u);
    // Loading the same number again must give the same handle, not a second icon.
    EXPECT_EQ(LoadIcon(1, 4711), loaded);
    EXPECT_EQ(LoadCursor(0, IDC_WAIT), LoadCursor(0, IDC_WAIT));
    EXPECT_EQ(LoadIcon(1, 4712), 0u);
    EXPECT_EQ(LoadCursor(0, 4712), 0u);
    ICONINFO wait;
    EXPECT_TRUE(GetIconInfo(LoadCursor(0, IDC_WAIT), &wait));
    EXPECT_FALSE(wait.fIcon);
    // GetIconInfo hands out bitmaps that belong to the caller.
    DeleteObject(wait.hbmMask);
    DeleteObject(wait.hbmColor);
    ClearResources();
}

} // namespace platform
