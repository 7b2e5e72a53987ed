// DrawText: texts in rectangles, with line breaks, alignment, prefixes and ellipses.
#include "platform/draw/text.h"
#include "platform/draw/text_layout.h"
#include "platform/draw/text_run.h"
#include "platform/system/code_pages.h"

#include <algorithm>
#include <cstring>

namespace platform {

namespace {

void ArrangeLines(TextLayout& layout, UINT format, int width)
{
    if (format & DT_SINGLELINE)
        layout.InOneLine();
    else if (!(format & DT_WORDBREAK))
        layout.AtLineBreaks();
    else
        layout.BetweenWords(format & DT_CALCRECT ? std::max(width, layout.WidestWord()) : width);
}

// Cuts the last line when it is too wide. Returns whether it did.
bool CutLastLine(TextLayout& layout, const Typeface& face, int width)
{
    TextLine& line = layout.Lines().back();
    if (line.width <= width)
        return false;
    const int dots = face.Width(kEllipsis);
    line.end = line.begin + layout.Fitting(line.begin, line.end, width - dots);
    line.width = layout.Width(line.begin, line.end) + dots;
    return true;
}

int TopOf(const RECT& rect, UINT format, int height)
{
    if (format & DT_SINGLELINE) {
        if (format & DT_VCENTER)
            return rect.top + (rect.bottom - rect.top - height) / 2;
        if (format & DT_BOTTOM)
            return rect.bottom - height;
    }
    return rect.top;
}

int LineLeft(const RECT& rect, UINT format, int width)
{
    if (format & DT_CENTER)
        return rect.left + (rect.right - rect.left - width) / 2;
    return format & DT_RIGHT ? rect.right - width : rect.left;
}

struct TextToDraw
{
    const PlainText& plain;
    const TextLayout& layout;
    bool cut; // the last line ends with an ellipsis
};

void DrawTextLines(Context& context, const TextToDraw& text, const RECT& logicalRect, UINT format)
{
    const RECT rect = context.ToSurface(logicalRect);
    const TextPainter painter(context);
    const Typeface& face = painter.Face();
    const auto& lines = text.layout.Lines();
    const int widest = text.layout.WidestLine();
    const int top = TopOf(rect, format, text.layout.Height());
    const RECT reach = Moved(painter.Reach(widest), LineLeft(rect, format, widest), Sum(top, face.Ascent()));
    RECT clip = {reach.left, reach.top, reach.right, Sum(reach.bottom, text.layout.Height() - face.Height())};
    if (!(format & DT_NOCLIP))
        clip = Intersection(clip, rect);

    const Drawing drawing(context, clip);
    if (!drawing)
        return;
    const Ink paper(SwapRedBlue(context.now.backColour));
    int y = top;
    for (const TextLine& line : lines) {
        const int bottom = Sum(y, face.Height());
        if (bottom > drawing.Area().top && y < drawing.Area().bottom) {
            const int left = LineLeft(rect, format, line.width);
            const int baseline = y + face.Ascent();
            if (context.now.backMode == OPAQUE)
                Fill(drawing, Intersection(clip, {left, y, Sum(left, line.width), bottom}), paper);
            int end = left;
            text.layout.ForEachPart(line, [&](size_t from, size_t to, int x) {
                const std::u16string_view part = text.plain.text.substr(from, to - from);
                const POINT start = painter.Turn({left + x, baseline}, face.Ascent());
                painter.Draw(drawing, clip, start.x, start.y, part);
                for (const size_t marked : text.plain.marked)
                    if (marked >= from && marked < to)
                        painter.UnderlineCharacter(drawing, clip, left + x, baseline, part, marked - from);
                end = left + x + face.Width(part);
            });
            if (text.cut && &line == &lines.back())
                painter.Draw(drawing, clip, end, baseline, kEllipsis);
        }
        y = bottom;
    }
}

} // namespace

int DrawText(HDC dc, const WCHAR* buffer, int length, RECT* rect, UINT format)
{
    Context* context = FindContext(dc);
    if (!context || !buffer || !rect)
        return 0;
    const std::u16string_view source =
        length < 0 ? std::u16string_view(buffer) : std::u16string_view(buffer, static_cast<size_t>(length));
    std::u16string storage;
    const PlainText plain = format & DT_NOPREFIX ? PlainText(source) : PlainText::WithoutPrefixes(source, storage);
    const Typeface& face = InUse(context->now.font->typeface);
    TextLayout layout(face, plain.text, format & DT_EXPANDTABS);
    const int width = Difference(rect->right, rect->left);
    if (!plain.text.empty())
        ArrangeLines(layout, format, width);

    const bool cut = (format & DT_END_ELLIPSIS) && !layout.Lines().empty() && CutLastLine(layout, face, width);
    const int height = layout.Height();
    if (format & DT_CALCRECT) {
        rect->right = Sum(rect->left, layout.WidestLine());
        rect->bottom = Sum(rect->top, height);
    } else if (!layout.Lines().empty()) {
        DrawTextLines(*context, {plain, layout, cut}, *rect, format);
    }
    if (cut && (format & DT_MODIFYSTRING)) {
        const size_t end = layout.Lines().back().end;
        const size_t place = format & DT_NOPREFIX ? end : PlaceWithPrefixes(source, end);
        // DT_MODIFYSTRING says that the buffer may be written and has room for the dots.
        WCHAR* target = const_cast<WCHAR*>(buffer) + place;
        kEllipsis.copy(target, kEllipsis.size());
        target[kEllipsis.size()] = 0;
    }
    return height;
}

} // namespace platform
