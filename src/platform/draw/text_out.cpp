// Single lines of text at a point.
#include "platform/draw/text.h"
#include "platform/draw/text_run.h"

#include <numeric>

namespace platform {

namespace {

constexpr UINT kHorizontal = TA_RIGHT | TA_CENTER;
constexpr UINT kVertical = TA_BOTTOM | TA_BASELINE;

int BaselineOf(const Typeface& face, UINT align, int y)
{
    switch (align & kVertical) {
    case TA_BASELINE: return y;
    case TA_BOTTOM: return Sum(y, -face.Descent());
    default: return Sum(y, face.Ascent());
    }
}

int AlignedLeft(UINT align, int x, int width)
{
    switch (align & kHorizontal) {
    case TA_CENTER: return Sum(x, -width / 2);
    case TA_RIGHT: return Sum(x, -width);
    default: return x;
    }
}

} // namespace

BOOL ExtTextOut(HDC dc, int x, int y, UINT options, const RECT* rect, const WCHAR* text, UINT length,
                const int* advances)
{
    Context* context = FindContext(dc);
    if (!context)
        return FALSE;
    const std::u16string_view run = text ? std::u16string_view(text, length) : std::u16string_view();
    const Ink paper(SwapRedBlue(context->now.backColour));
    const RECT box = rect ? context->ToSurface(*rect) : RECT();
    if (rect && (options & ETO_OPAQUE))
        Fill(*context, box, paper);
    if (run.empty())
        return TRUE;
    const TextPainter painter(*context);
    const Typeface& face = painter.Face();
    const int width = advances ? std::accumulate(advances, advances + run.size(), 0) : face.Width(run);
    const UINT align = context->now.textAlign;
    POINT at = align & TA_UPDATECP ? context->now.position : POINT{x, y};
    if (align & TA_UPDATECP)
        context->now.position.x = Sum(at.x, (align & kHorizontal) == TA_RIGHT ? -width : width);
    at = painter.Turn(
        {Sum(AlignedLeft(align, at.x, width), context->Dx()), Sum(BaselineOf(face, align, at.y), context->Dy())},
        BaselineOf(face, align, 0));

    const RECT reach = Moved(painter.Reach(width), at.x, at.y);
    const RECT clip = rect && (options & ETO_CLIPPED) ? Intersection(box, reach) : reach;
    const Drawing drawing(*context, clip);
    if (context->now.backMode == OPAQUE && !context->now.font->description.lfEscapement) {
        const RECT cell = {at.x, at.y - face.Ascent(), Sum(at.x, width), at.y + face.Descent()};
        Fill(drawing, Intersection(clip, cell), paper);
    }
    painter.Draw(drawing, clip, at.x, at.y, run, advances);
    return TRUE;
}

BOOL TextOut(HDC dc, int x, int y, const WCHAR* text, int length)
{
    size_t count = 0;
    if (text)
        count = length < 0 ? std::u16string_view(text).size() : static_cast<size_t>(length);
    return ExtTextOut(dc, x, y, 0, nullptr, text, static_cast<UINT>(count), nullptr);
}

} // namespace platform
