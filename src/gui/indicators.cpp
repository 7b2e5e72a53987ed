#include "gui/indicators.h"

#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/gdi/gdi_image.h"
#include "graphics/gdi/locked_bits.h"
#include "gui/thread_resources.h"
#include "platform/system/system_values.h"
#include "platform/window/look.h"

#include <map>
#include <memory>

namespace client {

namespace {

constexpr COLORREF kSystemColours = 0xFFFFFFFF;

constexpr ARGB Opaque(COLORREF colour)
{
    return 0xFF000000 | ToRgb(colour);
}

// Draws shapes with smooth edges.
class Smooth
{
public:
    explicit Smooth(HDC dc)
    {
        GpGraphics* graphics = nullptr;
        GdipCreateFromHDC(dc, &graphics);
        Take(graphics);
    }
    explicit Smooth(GpBitmap* bitmap)
    {
        GpGraphics* graphics = nullptr;
        GdipGetImageGraphicsContext(bitmap, &graphics);
        Take(graphics);
    }

    void Disc(float x, float y, float size, COLORREF colour)
    {
        GpSolidFill* brush = nullptr;
        GdipCreateSolidFill(Opaque(colour), &brush);
        GdipFillEllipse(mGraphics.get(), brush, x, y, size, size);
        GdipDeleteBrush(brush);
    }

    void Line(std::initializer_list<std::pair<float, float>> points, COLORREF colour, float width)
    {
        constexpr int kPixels = 2;
        GpPen* pen = nullptr;
        GdipCreatePen1(Opaque(colour), width, kPixels, &pen);
        for (auto point = points.begin(); point + 1 != points.end(); ++point)
            GdipDrawLine(mGraphics.get(), pen, point->first, point->second, point[1].first, point[1].second);
        GdipDeletePen(pen);
    }

private:
    void Take(GpGraphics* graphics)
    {
        constexpr int kAntiAlias = 4;
        mGraphics.reset(graphics);
        GdipSetSmoothingMode(graphics, kAntiAlias);
        GdipSetPixelOffsetMode(graphics, PixelOffsetModeHalf); // coordinates count from the edges of pixels, not from
                                                               // their middles
    }

    GpGraphicsOwner mGraphics;
};

COLORREF OutlineOf(const S_Indicator& indicator)
{
    const bool hasOwnFrame = indicator.frame != kSystemColours && indicator.frame != kColourNotSet;
    if (indicator.look == IndicatorLook::Framed && hasOwnFrame)
        return indicator.frame; // the owner chooses it for disabled buttons, too
    if (!indicator.isEnabled)
        return look::kDisabledMark;
    return indicator.isHot ? look::kAccent : look::kIndicator;
}

// A form has many rings, and nearly all look the same: each look is drawn once for a thread.
struct S_RingLook
{
    int32_t size;
    COLORREF outline;
    COLORREF background;
    COLORREF mark; // the same as `background`: there is no mark

    friend auto operator<=>(const S_RingLook&, const S_RingLook&) = default;

    std::unique_ptr<C_GDIImage> Draw() const
    {
        GpBitmapOwner bitmap = CreateGdiplusBitmap(size, size, PixelFormat32bppARGB);
        Smooth smooth(bitmap.get());
        const auto width = static_cast<float>(size);
        smooth.Disc(0, 0, width, outline);
        smooth.Disc(1, 1, width - 2, background);
        const float inset = width / 4 + 0.5f;
        if (mark != background)
            smooth.Disc(inset, inset, width - 2 * inset, mark);
        return std::make_unique<C_GDIImage>(std::move(bitmap));
    }
};

C_GDIImage& GetRing(const S_RingLook& look)
{
    constexpr size_t kMost = 64;
    thread_local std::map<S_RingLook, std::unique_ptr<C_GDIImage>> rings;
    if (rings.size() > kMost)
        rings.clear();
    std::unique_ptr<C_GDIImage>& ring = rings[look];
    if (!ring)
        ring = look.Draw();
    return *ring;
}

} // namespace

int32_t GetRingSize()
{
    return ScaleWidgetSize(12) & ~1;
}
int32_t GetBoxSize()
{
    return ScaleWidgetSize(11);
}
int32_t GetIndicatorIndent()
{
    return ScaleWidgetSize(18);
}

void DrawRadioRing(HDC dc, int32_t x, int32_t y, const S_Indicator& indicator)
{
    const COLORREF mark = indicator.isEnabled ? look::kAccent : look::kDisabledMark;
    const S_RingLook look{indicator.size, OutlineOf(indicator), indicator.background,
                          indicator.value ? mark : indicator.background};
    GetRing(look).Draw(dc, x, y);
}

void DrawCheckBox(HDC dc, int32_t x, int32_t y, const S_Indicator& indicator)
{
    const int32_t size = indicator.size + 2;
    const bool isFilled = indicator.value && indicator.isEnabled && indicator.look == IndicatorLook::Plain;
    FillSolid(dc, x, y, size, size, isFilled ? look::kAccent : indicator.background);
    if (indicator.look == IndicatorLook::Flat)
        DrawEdgeRect(dc, x, y, size, size, false);
    else if (indicator.look == IndicatorLook::Framed)
        Draw3DBorder(dc, x, y, size, size, indicator.frame == kColourNotSet ? kSystemEdge : indicator.frame,
                     indicator.background, indicator.frame == kColourNotSet, 0);
    else if (!isFilled)
        DrawRectFrame(dc, x, y, size, size, OutlineOf(indicator));
    const COLORREF enabledMark = isFilled ? 0xFFFFFF : look::kAccent;
    const COLORREF mark = indicator.isEnabled ? enabledMark : look::kDisabledMark;
    if (indicator.value == 1) {
        const auto at = [&](float part, int32_t start) {
            return static_cast<float>(start) + part * static_cast<float>(size);
        };
        Smooth(dc).Line({{at(0.24f, x), at(0.50f, y)}, {at(0.43f, x), at(0.70f, y)}, {at(0.77f, x), at(0.30f, y)}},
                        mark, 1.8f * static_cast<float>(size) / 13);
    } else if (indicator.value == 2) {
        const int32_t inset = ScaleWidgetSize(3);
        FillSolid(dc, x + inset, y + inset, size - 2 * inset, size - 2 * inset, mark);
    }
}

} // namespace client
