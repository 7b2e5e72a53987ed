#include "gui/toolbar_skin.h"

#include "gui/thread_resources.h"

#include "graphics/drawing/colour_words.h"
#include "graphics/values/colours.h"

#include <algorithm>

namespace client {

namespace {

// All pieces are computed at this height, and scaled.
constexpr size_t kSkinRows = 22;
using Column = std::array<COLORREF, kSkinRows>;

void MirrorTopHalf(Column& column)
{
    std::copy_n(column.begin(), kSkinRows / 2, column.rbegin());
}

// The upper half is mirrored below: a pixel in the colour `end`, then a gradient.
Column MakeEdge(COLORREF end, COLORREF colour, int32_t first, int32_t step)
{
    Column column{end};
    for (int32_t row = 1; row <= 10; ++row)
        column[static_cast<size_t>(row)] = ShadeColor(colour, first + step * (row - 1));
    MirrorTopHalf(column);
    return column;
}

COLORREF FromHsv(float hue, float saturation, float value)
{
    uint8_t red = 0, green = 0, blue = 0;
    ColorHsvToRgb(hue, std::clamp(saturation, 0.0f, 1.0f), std::clamp(value, 0.0f, 1.0f), red, green, blue);
    return RGB(red, green, blue);
}

Column MakeFace(const C_TBSkinImages::S_Colours& colours)
{
    Column face{colours.frame, ShadeColor(colours.background, -6)};
    for (int32_t row = 2; row <= 8; ++row)
        face[static_cast<size_t>(row)] = ShadeColor(colours.background, -10 + (row - 2) / 2);
    for (int32_t row = 9; row <= 19; ++row)
        face[static_cast<size_t>(row)] = ShadeColor(colours.background, -25 + 2 * (row - 9));
    face[20] = face[1];
    face[21] = colours.frame;
    return face;
}

Column MakeHotFace(const C_TBSkinImages::S_Colours& colours)
{
    Column face{colours.frame};
    for (int32_t row = 1; row <= 8; ++row)
        face[static_cast<size_t>(row)] = ShadeColor(colours.base, 15 - 7 * (row / 2));
    for (int32_t row = 9; row <= 19; ++row)
        face[static_cast<size_t>(row)] = ShadeColor(colours.base, 3 * (row - 9));
    face[20] = ShadeColor(colours.base, 255 / 10);
    face[21] = colours.frame;
    return face;
}

struct S_Hsv
{
    explicit S_Hsv(COLORREF colour) { ColorRgbToHsv(GetRValue(colour), GetGValue(colour), GetBValue(colour), h, s, v); }
    float h = -1, s = 0, v = 0;
};

Column MakeCheckedFace(const S_Hsv& base, COLORREF dark, COLORREF light, COLORREF frame)
{
    const auto shade = [&base](int32_t step, float darker) {
        const auto k = static_cast<float>(step);
        return FromHsv(base.h, base.s + 0.35f - 0.04f * k, base.v - darker * k);
    };
    Column face{dark, light};
    for (int32_t k = 0; k <= 9; ++k)
        face[static_cast<size_t>(11 - k)] = shade(k, 0.01f);
    for (int32_t k = 0; k <= 7; ++k)
        face[static_cast<size_t>(12 + k)] = shade(k, 0);
    face[20] = FromHsv(base.h, 0.95f, base.v);
    face[21] = frame;
    return face;
}

std::unique_ptr<C_GDIImage> MakeImage(const Column& left, const Column& right, int32_t width, int32_t height)
{
    GpBitmapOwner bitmap = CreateGdiplusBitmap(width, kSkinRows, PixelFormat32bppARGB);
    for (int32_t x = 0; x < width; ++x) {
        for (size_t y = 0; y < kSkinRows; ++y) {
            const COLORREF colour = (x == 0 ? left : right)[y];
            GdipBitmapSetPixel(bitmap.get(), x, static_cast<INT>(y),
                               0xFF000000 | static_cast<ARGB>(GetRValue(colour)) << 16 |
                                   static_cast<ARGB>(GetGValue(colour)) << 8 | GetBValue(colour));
        }
    }
    auto image = std::make_unique<C_GDIImage>(std::move(bitmap));
    return height == kSkinRows ? std::move(image)
                               : std::make_unique<C_GDIImage>(*image, width, height, Interpolation::Smooth);
}

} // namespace

int32_t C_TBSkinImages::GetBarHeight()
{
    return ScaleWidgetSize(kSkinRows);
}

int32_t C_TBSkinImages::GetRowStep()
{
    return ScaleWidgetSize(29);
}

int32_t C_TBSkinImages::GetFaceWidth()
{
    return ScaleWidgetSize(10);
}

int32_t C_TBSkinImages::GetArrowWidth()
{
    return GetFaceWidth() - 1;
}

int32_t C_TBSkinImages::GetWidth(Piece piece)
{
    switch (piece) {
    case kLeftCap:
    case kRightCap: return 2;
    case kFace: return GetArrowWidth();
    case kHotFace:
    case kArrowFace:
    case kCheckedFace: return GetFaceWidth();
    default: return 1;
    }
}

C_TBSkinImages::C_TBSkinImages(const S_Colours& colours)
    : mColours(colours)
    , mHeight(GetBarHeight())
{
    const S_Hsv base(colours.base);
    const COLORREF dark = FromHsv(base.h, 0.39f, 0.48f);
    const COLORREF light = FromHsv(base.h, 0.49f, 0.78f);

    const Column outside = MakeEdge(colours.parent, colours.frame, 0, -5);
    const Column inside = MakeEdge(colours.frame, colours.background, -6, 2);
    const Column groove = MakeEdge(colours.frame, colours.frame, 0, -5);
    const Column face = MakeFace(colours);
    const Column hot = MakeHotFace(colours);
    Column arrow{dark, light};
    for (size_t row = 2; row <= 20; ++row)
        arrow[row] = ShadeColor(hot[row], 25);
    arrow[21] = colours.frame;

    const auto set = [this](Piece piece, const Column& left, const Column& right, int32_t width = 1) {
        mImages[piece] = MakeImage(left, right, width, mHeight);
    };
    set(kLeftCap, outside, inside, 2);
    set(kRightCap, inside, outside, 2);
    set(kGroove, groove, groove);
    set(kRidge, inside, inside);
    const Column line = MakeEdge(colours.parent, dark, 0, 0);
    set(kDarkLine, line, line);
    set(kArrowLine, face, face);
    set(kFace, face, face);
    set(kHotFace, hot, hot);
    set(kArrowFace, arrow, arrow);
    const Column checked = MakeCheckedFace(base, dark, light, colours.frame);
    set(kCheckedFace, checked, checked);
}

void C_TBSkinImages::Draw(HDC dc, Piece piece, int32_t x, int32_t y, int32_t width) const
{
    C_GDIImage& image = *mImages[piece];
    if (image.GetWidth() == width)
        image.Draw(dc, x, y);
    else
        image.DrawTiled(dc, x, y, width, mHeight);
}

} // namespace client
