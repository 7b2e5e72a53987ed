// Images as elements use them: decoded by the system, scaled, greyed and animated.
#include "graphics/decoders/animation.h"
#include "graphics/decoders/system_images.h"
#include "graphics/gdi/locked_bits.h"
#include "graphics/gdi/snapshot_flag.h"
#include "graphics/values/drawn_bitmap_value.h"
#include "graphics/values/image_value.h"
#include "tests/data.h"

#include "platform/draw/bitmap.h"
#include "platform/system/clock.h"

#include <gtest/gtest.h>

#include <string>

namespace client {

namespace {

C_StringA ReadImage(const std::string& name)
{
    const std::string bytes = ReadTestData("graphics/data/" + name);
    return C_StringA::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
}

C_ImageValue Decode(const std::string& name, uint32_t transparency = kTransparencyUnknown)
{
    RegisterImageDecoders();
    C_ImageValue value;
    value.GetRepresentation().WaitForDecoding(ReadImage(name));
    value.GetRepresentation().Realize(transparency);
    return value;
}

// One pixel as 0xAARRGGBB, for all forms of images.
uint32_t PixelOf(const C_GDIImage& image, int x, int y)
{
    if (GpBitmap* bitmap = image.GetGdiplusBitmap()) {
        ARGB colour = 0;
        GdipBitmapGetPixel(bitmap, x, y, &colour);
        return colour;
    }
    const COLORREF colour = GetPixel(BitmapDC(image.GetGdiBitmap()).Get(), x, y);
    const bool visible = !image.GetMask() || GetPixel(BitmapDC(image.GetMask()).Get(), x, y) != 0;
    return (visible ? 0xFF000000 : 0) | ToRgb(colour);
}

} // namespace

TEST(ImageValue, TheSystemDecodesEveryFormat)
{
    struct
    {
        const char* file;
        C_ImageValueRepresentation::Kind kind;
        uint32_t last; // the pixel in the lower right corner
        int dpi = 300;
    } cases[] = {
        {"plain.png", C_ImageValueRepresentation::kGdiBitmap, 0xFFFFFF00},
        {"clear.png", C_ImageValueRepresentation::kGdiBitmap, 0},
        {"half.png", C_ImageValueRepresentation::kGdiplusBitmap, 0x80FFFF00},
        {"clear.gif", C_ImageValueRepresentation::kGdiBitmap, 0, 96},
        {"plain24.bmp", C_ImageValueRepresentation::kGdiBitmap, 0xFFFFFF00},
        {"runs.bmp", C_ImageValueRepresentation::kGdiBitmap, 0xFFFFFF00},
        {"palette.tif", C_ImageValueRepresentation::kGdiBitmap, 0xFFFFFF00},
        {"half.tif", C_ImageValueRepresentation::kGdiplusBitmap, 0x80FFFF00},
        {"ink.jpg", C_ImageValueRepresentation::kGdiBitmap, 0xFF000000},
        {"plain.pcx", C_ImageValueRepresentation::kGdiBitmap, 0xFFFFFF00},
        {"make.sh", C_ImageValueRepresentation::kEmpty, 0},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.file);
        const C_ImageValue value = Decode(c.file);
        const C_ImageValueRepresentation& image = value.GetRepresentation();
        ASSERT_EQ(image.GetKind(), c.kind);
        if (c.kind == C_ImageValueRepresentation::kEmpty)
            continue;
        EXPECT_EQ(image.GetWidth(), 20);
        EXPECT_EQ(PixelOf(image, 19, 9), c.last);
        EXPECT_NEAR(image.GetResolutionX(), c.dpi * 10000 / 254, 1);
        EXPECT_NEAR(image.GetResolutionY(), (c.dpi == 300 ? 150 : c.dpi) * 10000 / 254, 1);
    }
}

TEST(ImageValue, FromBitmapValueKeepsTransparency)
{
    const C_StringA bytes = ReadImage("half.png");
    C_BitmapValue value;
    ASSERT_TRUE(value.Load(bytes.GetDataBytes(), bytes.GetByteLength()));
    EXPECT_EQ(PixelOf(C_ImageValue(value, 7).GetRepresentation(), 19, 9), 0x80FFFF00);
    value.GetImageForChange()->AlphaToMask();
    value.GetImageForChange()->DropAlpha();
    value.SetTransparentColour(255, 0, 0);
    const C_ImageValue image(value, 7);
    EXPECT_EQ(image.GetRepresentation().GetId(), 7);
    EXPECT_EQ(PixelOf(image.GetRepresentation(), 0, 0), 0u);
    EXPECT_EQ(PixelOf(image.GetRepresentation(), 19, 9), 0xFFFFFF00);
}

TEST(ImageValue, SwatchHasAFrame)
{
    C_ImageValue swatch, copy;
    swatch.CreateColourBar(40, RGB(255, 0, 0));
    copy = swatch;
    copy.FillRect(38, RGB(0, 0, 255));
    EXPECT_FALSE(copy.IsSharedWith(swatch));
    EXPECT_EQ(PixelOf(swatch.GetRepresentation(), 20, 11), 0xFFFF0000);
    struct
    {
        int x, y;
        uint32_t colour;
    } cases[] = {{0, 0, 0xFFFF0000}, {1, 1, 0xFF0000FF}, {38, 20, 0xFF0000FF}, {39, 21, 0xFFFF0000}};
    for (auto& c : cases)
        EXPECT_EQ(PixelOf(copy.GetRepresentation(), c.x, c.y), c.colour) << c.x;
}

TEST(GdiImage, ScalesAndGreys)
{
    for (const char* file : {"plain.png", "clear.png", "half.png"}) {
        SCOPED_TRACE(file);
        const C_ImageValue value = Decode(file);
        C_GDIImage twice(value.GetRepresentation(), 40, 20);
        const uint32_t last = PixelOf(value.GetRepresentation(), 19, 9);
        EXPECT_EQ(PixelOf(twice, 19, 0), 0xFFFF0000); // when scaled by whole factors, edges stay sharp
        EXPECT_EQ(PixelOf(twice, 20, 0), 0xFF00FF00);
        EXPECT_EQ(PixelOf(twice, 39, 19), last);
        twice.MakeDisabled();
        // Red has the grey value 85, which moves half of the way to 205; so does green with 170.
        EXPECT_EQ(PixelOf(twice, 0, 0), 0xFF919191);
        EXPECT_EQ(PixelOf(twice, 20, 0), 0xFFBBBBBB);
        EXPECT_EQ(PixelOf(twice, 39, 19) >> 24, last >> 24);
    }
}

TEST(DrawnBitmapValue, LeavesTheTargetWhereItIsTransparent)
{
    const C_StringA bytes = ReadImage("clear.png");
    C_BitmapValueMFC value;
    ASSERT_TRUE(value.Load(bytes.GetDataBytes(), bytes.GetByteLength()));
    const BitmapDC target(CreateBitmap(60, 40, 1, 32, nullptr));
    const COLORREF red = RGB(255, 0, 0), paper = RGB(240, 230, 220);
    for (int scale : {1, 2}) {
        const RECT all = {0, 0, 60, 40};
        const GdiObjectOwner brush(CreateSolidBrush(paper));
        FillRect(target.Get(), &all, brush.Get());
        platform::SetTextColor(target.Get(), red);
        value.DrawStretched(target.Get(), 5, 5, 20 * scale, 10 * scale);
        EXPECT_EQ(GetTextColor(target.Get()), red) << "a text beside it keeps its colour";
        EXPECT_EQ(GetPixel(target.Get(), 4, 5), paper);
        EXPECT_EQ(GetPixel(target.Get(), 5, 5), red);
        EXPECT_EQ(GetPixel(target.Get(), 4 + 20 * scale, 4 + 10 * scale), paper);
        value.DrawStretchedOpaque(target.Get(), 5, 5, 20 * scale, 10 * scale);
        EXPECT_NE(GetPixel(target.Get(), 4 + 20 * scale, 4 + 10 * scale), paper);
    }
}

// The frames of a long animation are decoded when they are shown, and not kept afterwards.
TEST(Animation, StartsAtOnceHoweverLongItIs)
{
    constexpr int kFrames = 1000, kWidth = 1000;
    std::vector<uint8_t> bytes = {
        'G', 'I', 'F', '8', '9', 'a', kWidth & 0xFF, kWidth >> 8, kWidth & 0xFF, kWidth >> 8, 0x80, 0, 0,
        255, 0,   0,   0,   255, 0};
    for (int i = 0; i < kFrames; ++i) // each frame is one pixel, alternately red and green
        for (const int byte :
             {0x21, 0xF9, 4, 0, 1, 0, 0, 0, 0x2C, 0, 0, 0, 0, 1, 0, 1, 0, 0, 2, 2, i % 2 ? 0x4C : 0x44, 1, 0})
            bytes.push_back(static_cast<uint8_t>(byte));
    bytes.push_back(';');
    TestClock clock;
    C_MemoryBitmapSource source(bytes);
    S_AnimationHolder holder;
    ASSERT_EQ(holder.Load(source, 0), kFrames);
    holder.playing = true;
    const BitmapDC target(CreateBitmap(1, 1, 1, 32, nullptr));
    for (int i = 1; i < 20; ++i) {
        clock.Advance(10);
        holder.Step(target.Get(), 0, 0);
        EXPECT_EQ(GetPixel(target.Get(), 0, 0), i % 2 ? RGB(0, 255, 0) : RGB(255, 0, 0)) << i;
    }
    EXPECT_EQ(
        std::ranges::count_if(holder.frames->frames, [](const auto& frame) { return frame->bitmap || frame->pixels; }),
        1);
}

TEST(Animation, StepsByItsDelays)
{
    TestClock clock;
    const C_StringA bytes = ReadImage("moving.gif");
    C_MemoryBitmapSource source(bytes.GetBytes());
    S_AnimationHolder holder;
    ASSERT_EQ(holder.Load(source, RGB(1, 2, 3)), 3);
    holder.playing = true;
    holder.lastChange = GetTickCount();

    const BitmapDC target(CreateBitmap(10, 10, 1, 32, nullptr));
    const auto shown = [&] {
        holder.Step(target.Get(), 1, 1);
        return GetPixel(target.Get(), 6, 4); // the pixel (5, 3) of the frame
    };
    const COLORREF red = RGB(255, 0, 0), green = RGB(0, 255, 0), blue = RGB(0, 0, 255);
    struct
    {
        DWORD later;
        COLORREF colour;
    } steps[] = {{0, red}, {199, red}, {1, green}, {200, blue}, {99, blue}, {1, red}};
    for (auto& step : steps) {
        clock.Advance(step.later);
        EXPECT_EQ(shown(), step.colour);
    }
    EXPECT_EQ(holder.loops, 1);
    clock.Advance(200);
    t_SnapshotRendering = true;
    EXPECT_EQ(shown(), red);
    t_SnapshotRendering = false;
    EXPECT_EQ(shown(), green);
}

} // namespace client
