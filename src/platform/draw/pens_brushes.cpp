// Making pens and brushes.
#include "platform/draw/objects.h"
#include "platform/draw/pixels.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <array>
#include <mutex>

namespace platform {

namespace {

constexpr int kWidestPen = 1024;

// Drawn and skipped pixels of the lines that are one pixel wide.
std::vector<int> DashesOf(DWORD style)
{
    // The numbers alternate between drawn and skipped: PS_DASHDOT draws 9, skips 6, draws 3, skips
    // 6 and starts again after 24 pixels.
    switch (style) {
    case PS_DASH: return {18, 6};
    case PS_DOT: return {3, 3};
    case PS_DASHDOT: return {9, 6, 3, 6};
    case PS_DASHDOTDOT: return {9, 3, 3, 3, 3, 3};
    case PS_ALTERNATE: return {1, 1};
    default: return {};
    }
}

} // namespace

HPEN CreatePen(int style, int width, COLORREF colour)
{
    auto pen = std::make_shared<Pen>();
    pen->style = static_cast<DWORD>(style) & PS_STYLE_MASK;
    // A width of 0 or less becomes the thinnest pen, 1 pixel, which is also the only width that
    // gets dashes.
    pen->width = std::clamp(width, 1, kWidestPen);
    // The top byte of a COLORREF isn't part of the colour.
    pen->colour = colour & 0xFFFFFF;
    if (pen->width == 1)
        pen->dashes = DashesOf(pen->style);
    return AddGdiObject(std::move(pen));
}

HBRUSH CreateSolidBrush(COLORREF colour)
{
    auto brush = std::make_shared<Brush>();
    brush->colour = colour & 0xFFFFFF;
    return AddGdiObject(std::move(brush));
}

HBRUSH CreateHatchBrush(int hatch, COLORREF colour)
{
    if (hatch < HS_HORIZONTAL || hatch > HS_DIAGCROSS)
        return 0;
    auto brush = std::make_shared<Brush>();
    brush->style = BS_HATCHED;
    brush->hatch = hatch;
    brush->colour = colour & 0xFFFFFF;
    return AddGdiObject(std::move(brush));
}

HBRUSH CreatePatternBrush(HBITMAP handle)
{
    const std::shared_ptr<Bitmap> bitmap = FindGdiObject<Bitmap>(handle);
    // An empty bitmap must be refused, as the remainders below would divide by zero.
    if (!bitmap || IsRectEmpty(bitmap->surface->Rect()))
        return 0;
    const Surface& surface = *bitmap->surface;
    auto brush = std::make_shared<Brush>();
    brush->style = BS_PATTERN;
    brush->monochrome = IsMonochrome(surface);
    const std::scoped_lock lock(surface.Lock());
    std::vector<uint32_t> row(surface.Width());
    // A smaller bitmap is repeated and a larger one cut: with a width of 3 the columns are 0, 1,
    // 2, 0, 1, 2, 0, 1. kRgb clears the top bit, which would mark a gap in an Ink.
    for (int y = 0; y < 8; ++y) {
        LoadRow(surface, 0, y % surface.Height(), surface.Width(), row.data());
        for (int x = 0; x < 8; ++x)
            brush->pattern.push_back(row[x % surface.Width()] & kRgb);
    }
    return AddGdiObject(std::move(brush));
}

// The meaning of lbHatch depends on the style: it is the kind of hatch or the handle of a bitmap.
HBRUSH CreateBrushIndirect(const LOGBRUSH* brush)
{
    if (!brush)
        return 0;
    switch (brush->lbStyle) {
    case BS_SOLID: return CreateSolidBrush(brush->lbColor);
    case BS_HATCHED: return CreateHatchBrush(static_cast<int>(brush->lbHatch), brush->lbColor);
    case BS_PATTERN: return CreatePatternBrush(static_cast<HBITMAP>(brush->lbHatch));
    case BS_NULL: {
        auto made = std::make_shared<Brush>();
        made->style = BS_NULL;
        return AddGdiObject(std::move(made));
    }
    default: return 0;
    }
}

HBRUSH GetSysColorBrush(int index)
{
    // Made once, at the first call. The brushes store just the index of their colour, which is
    // looked up when an Ink is made, so they stay right when the system colours change.
    static const std::array<HBRUSH, COLOR_INFOBK + 1> brushes = [] {
        std::array<HBRUSH, COLOR_INFOBK + 1> made;
        for (int i = 0; i <= COLOR_INFOBK; ++i) {
            auto brush = std::make_shared<Brush>();
            brush->permanent = true;
            brush->systemColour = i;
            made[i] = AddGdiObject(std::move(brush));
        }
        return made;
    }();
    return index >= 0 && index <= COLOR_INFOBK ? brushes[index] : 0;
}

} // namespace platform
