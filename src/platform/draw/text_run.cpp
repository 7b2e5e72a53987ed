#include "platform/draw/text_run.h"

#include "platform/draw/blending.h"
#include "platform/draw/characters.h"
#include "platform/draw/shaped_text.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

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

POINT TextPainter::Turn(POINT baseline, int above) const
{
    if (!mFont.description.lfEscapement)
        return baseline;
    const double angle = mFont.description.lfEscapement * std::numbers::pi / 1800;
    const auto part = [above](double share) { return static_cast<int>(std::lround(above * share)); };
    return {Sum(baseline.x, part(std::sin(angle))), Sum(Sum(baseline.y, -above), part(std::cos(angle)))};
}

void TextPainter::Draw(const Drawing& drawing, const RECT& clip, int x, int y, std::u16string_view text,
                       const int* advances) const
{
    if (!drawing)
        return;
    const std::shared_ptr<const ShapedText> shaped = mTypeface.Shape(text);
    if (shaped && advances) {
        for (size_t i = 0; i < text.size();) {
            const size_t next = NextCharacter(text, i);
            Draw(drawing, clip, x, y, text.substr(i, next - i));
            for (; i < next; ++i)
                x = Sum(x, advances[i]);
        }
        return;
    }
    if (mFont.description.lfEscapement && !shaped) {
        DrawTurned(drawing, clip, x, y, text, advances);
        return;
    }
    const RECT seen = Intersection(clip, drawing.Area());
    const int start = x;
    if (mPaper && !mFont.description.lfEscapement) {
        x = KeepForPaper(x, y, text, shaped ? nullptr : advances);
    } else if (shaped) {
        DrawShaped(drawing, seen, x, y, *shaped);
        x = Sum(x, shaped->Width());
        if (mFont.description.lfEscapement)
            return;
    }
    for (size_t i = 0; i < text.size() && !shaped && !mPaper && x < seen.right + mTypeface.EmHeight(); ++i) {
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

int TextPainter::KeepForPaper(int x, int y, std::u16string_view text, const int* advances) const
{
    PaperText kept{.text = std::u16string(text),
                   .x = x,
                   .y = y,
                   .font = mFont.description,
                   .size = mTypeface.EmHeight(),
                   .across = mTypeface.EmWidth()};
    kept.colour = SwapRedBlue(mColour);
    const std::shared_ptr<const ShapedText> shaped = mTypeface.Shape(text);
    for (size_t i = 0; i < text.size() && !shaped; ++i)
        kept.advances.push_back(advances ? advances[i] : mTypeface.Width(text[i]));
    const int width = shaped ? shaped->Width() : std::accumulate(kept.advances.begin(), kept.advances.end(), 0);
    mPaper->texts.push_back(std::move(kept));
    return Sum(x, width);
}

void TextPainter::Underline(const Drawing& drawing, const RECT& clip, int x, int y, int width) const
{
    const int top = y + mTypeface.UnderlineTop();
    Fill(drawing, Intersection(clip, {x, top, Sum(x, width), top + mTypeface.LineThickness()}), Ink(mColour));
}

void TextPainter::UnderlineCharacter(const Drawing& drawing, const RECT& clip, int x, int y, std::u16string_view text,
                                     size_t character) const
{
    if (const std::shared_ptr<const ShapedText> shaped = mTypeface.Shape(text))
        Underline(drawing, clip, x + shaped->Places()[character].left, y, shaped->Places()[character].width);
    else
        Underline(drawing, clip, x + mTypeface.Width(text.substr(0, character)), y, mTypeface.Width(text[character]));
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

void TextPainter::DrawShaped(const Drawing& drawing, const RECT& clip, int x, int y, const ShapedText& text) const
{
    const ShapedText::Picture& picture = text.GetPicture();
    DrawGlyph(drawing, clip, x, y, picture.ink);
    if (picture.colours.empty())
        return;
    const POINT corner = {x + picture.ink.left, y + picture.ink.top};
    const RECT box = {corner.x, corner.y, corner.x + picture.ink.width, corner.y + picture.ink.height};
    drawing.ForEachPart(Intersection(clip, box), [&](const RECT& part) {
        for (const ShapedText::Picture::Dot& dot : picture.colours) {
            const POINT point = {corner.x + dot.x, corner.y + dot.y};
            if (!PtInRect(&part, point))
                continue;
            uint32_t& pixel = *drawing.At(point.x, point.y);
            pixel = Over(pixel, dot.argb) & kRgb;
        }
    });
}

void TextPainter::DrawGlyph(const Drawing& drawing, const RECT& clip, int x, int y, const Glyph& glyph) const
{
    const POINT corner = {x + glyph.left, y + glyph.top};
    const RECT box = {corner.x, corner.y, corner.x + glyph.width, corner.y + glyph.height};
    drawing.ForEachPart(Intersection(clip, box), [&](const RECT& part) {
        if (part == box) {
            uint32_t* const pixels = drawing.At(corner.x, corner.y);
            for (const Glyph::Strip& strip : glyph.strips)
                mBlender.Lay(strip.ink, pixels + strip.y * drawing.Stride() + strip.x);
            return;
        }
        for (const Glyph::Strip& strip : glyph.strips) {
            const POINT at = {corner.x + strip.x, corner.y + strip.y};
            const RECT seen = Intersection(part, {at.x, at.y, at.x + kStripWidth, at.y + 1});
            if (IsRectEmpty(seen))
                continue;
            std::array<uint32_t, kStripWidth> pixels{};
            const auto first = pixels.begin() + (seen.left - at.x);
            std::copy_n(drawing.At(seen.left, seen.top), seen.right - seen.left, first);
            mBlender.Lay(strip.ink, pixels.data());
            std::copy_n(first, seen.right - seen.left, drawing.At(seen.left, seen.top));
        }
    });
}

} // namespace platform
