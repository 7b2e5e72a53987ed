#include "gui/text_fit.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kLongest = 4096;
constexpr int32_t kNoBottom = 32000;

bool Fits(HDC dc, const C_StringU& text, const RECT& rect, UINT format)
{
    RECT measured{0, 0, rect.right - rect.left, kNoBottom};
    const int height = DrawText(dc, text.GetText(), text.GetLength(), &measured, format | DT_CALCRECT | DT_NOCLIP);
    if (format & DT_SINGLELINE)
        return measured.right - measured.left <= rect.right - rect.left;
    return height <= rect.bottom - rect.top;
}

C_StringU Shortened(const C_StringU& text, int32_t length)
{
    return text.Left(length).ConcatText(u"...");
}

} // namespace

C_StringU S_TextFitCache::Fit(HDC dc, const C_StringU& text, const RECT& rect, HFONT font, UINT format)
{
    const SIZE space{rect.right - rect.left, rect.bottom - rect.top};
    if (space.cx <= 0 || space.cy <= 0 || text.IsEmpty())
        return text;
    if (space.cx != mSpace.cx || space.cy != mSpace.cy) {
        mSpace = space;
        const HGDIOBJ former = SelectObject(dc, font);
        const C_StringU start = text.Left(kLongest);
        mbCut = !Fits(dc, start, rect, format);
        // The longest beginning that leaves room for the dots.
        int32_t low = 0;
        int32_t high = start.GetLength();
        while (mbCut && low + 1 < high) {
            const int32_t middle = (low + high) / 2;
            (Fits(dc, Shortened(start, middle), rect, format) ? low : high) = middle;
        }
        mFitting = low;
        SelectObject(dc, former);
    }
    return mbCut ? Shortened(text, mFitting) : text;
}

} // namespace client
