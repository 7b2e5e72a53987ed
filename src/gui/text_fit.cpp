/*
 * Finds how much of a caption fits into a rectangle and gives back that beginning with dots, or
 * the whole text. The search runs only when the size of the rectangle differs from the last one;
 * other calls reuse the length found then.
 */
#include "gui/text_fit.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kLongest = 4096;
constexpr int32_t kNoBottom = 32000;

// The width of a single line, or the height of wrapped ones.
int32_t ExtentAlong(HDC dc, const C_StringU& text, const RECT& rect, UINT format)
{
    RECT measured{0, 0, rect.right - rect.left, kNoBottom};
    const int height = DrawText(dc, text.GetText(), text.GetLength(), &measured, format | DT_CALCRECT | DT_NOCLIP);
    return format & DT_SINGLELINE ? measured.right : height;
}

C_StringU Shortened(const C_StringU& text, int32_t length)
{
    // Cutting between the halves of a surrogate pair would leave a broken character, so a first
    // half at the end is dropped too.
    const bool endsInPair = length > 1 && (text.GetView()[static_cast<size_t>(length) - 1] & 0xFC00) == 0xD800;
    length -= endsInPair;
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
        const int32_t room = format & DT_SINGLELINE ? space.cx : space.cy;
        mFitting = start.GetLength();
        if (ExtentAlong(dc, start, rect, format) > room) {
            // The longest beginning that leaves room for the dots, but one character at least.
            int32_t high = mFitting;
            mFitting = 1;
            // mFitting is taken to fit and high is not. Each step halves the gap until they are
            // neighbours; with 10 characters the first try is 5.
            while (mFitting + 1 < high) {
                const int32_t middle = (mFitting + high) / 2;
                (ExtentAlong(dc, Shortened(start, middle), rect, format) < room ? mFitting : high) = middle;
            }
        }
        mbCut = mFitting < start.GetLength();
        SelectObject(dc, former);
    }
    return mbCut ? Shortened(text, mFitting) : text;
}

} // namespace client
