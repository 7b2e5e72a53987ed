#include "platform/draw/text_run.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace platform {

RECT TextPainter::Reach(int width) const
{
    if (mFont.description.lfEscapement) {
        const int radius = Sum(width, mTypeface.Height());
        return {-radius, -radius, radius, radius};
    }
    const int overhang = mTypeface.EmHeight() / 3 + 1;
    return {-overhang, -mTypeface.Ascent(), Sum(width, overhang), mTypeface.Descent()};
}

void TextPainter::Draw(const Drawing& drawing, const RECT& clip, int x, int y, std::u16string_view text,
                       const int* advances) const
{
    if (!drawing)
        return;
    if (mFont.description.lfEscapement) {
        DrawTurned(drawing, clip, x, y, text, advances);
        return;
    }
    const RECT seen = Intersection(clip, drawing.Area());
    const int start = x;
    for (size_t i = 0; i < text.size() && x < seen.right + mTypeface.EmHeight(); ++i) {
        const int width = advances ? advances[i] : mTypeface.Width(text[i]);
        if (x + width + mTypeface.EmHeight() > seen.left)
            if (const Glyph* glyph = mTypeface.GlyphOf(text[i]))
                DrawGlyph(drawing, seen, x, y, *glyph);
        x = Sum(x, width);
    }
    if (mFont.description.lfUnderline)
        Underline(drawing, clip, start, y, x - start);
    if (mFont.description.lfStrikeOut) {
        const int top = y + mTypeface.StrikeOutTop();
        Fill(drawing, Intersection(clip, {start, top, x, top + mTypeface.LineThickness()}), Ink(mColour));
    }
}

void TextPainter::Underline(const Drawing& drawing, const RECT& clip, int x, int y, int width) const
{
    const int top = y + mTypeface.UnderlineTop();
    Fill(drawing, Intersection(clip, {x, top, Sum(x, width), top + mTypeface.LineThickness()}), Ink(mColour));
}

void TextPainter::DrawTurned(const Drawing& drawing, const RECT& clip, int x, int y, std::u16string_view text,
                             const int* advances) const
{
    const double angle = mFont.description.lfEscapement * std::numbers::pi / 1800;
    int along = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (const Glyph* glyph = mTypeface.GlyphOf(text[i]))
            DrawGlyph(drawing, clip, x + static_cast<int>(std::lround(along * std::cos(angle))),
                      y - static_cast<int>(std::lround(along * std::sin(angle))), *glyph);
        along = Sum(along, advances ? advances[i] : mTypeface.Width(text[i]));
    }
}

void TextPainter::DrawGlyph(const Drawing& drawing, const RECT& clip, int x, int y, const Glyph& glyph) const
{
    const int left = x + glyph.left;
    const int top = y + glyph.top;
    const uint32_t redBlue = mColour & 0xFF00FF;
    const uint32_t green = mColour & 0x00FF00;
    drawing.ForEachPart(Intersection(clip, {left, top, left + glyph.width, top + glyph.height}), [&](const RECT& part) {
        for (int row = part.top; row < part.bottom; ++row) {
            const uint8_t* coverage = glyph.coverage.data() + (row - top) * glyph.width + (part.left - left);
            uint32_t* pixel = drawing.At(part.left, row);
            for (int i = 0; i < part.right - part.left; ++i) {
                if (!coverage[i])
                    continue;
                const uint32_t ink = coverage[i] + (coverage[i] >> 7); // 0 to 256
                const uint32_t paper = 256 - ink;
                pixel[i] = (((redBlue * ink + (pixel[i] & 0xFF00FF) * paper) >> 8) & 0xFF00FF) |
                           (((green * ink + (pixel[i] & 0x00FF00) * paper) >> 8) & 0x00FF00);
            }
        }
    });
}

} // namespace platform
