// How much of a caption fits, when the rest is to give way to "...".
#pragma once

#include "base/text/string_u.h"

#include "platform/draw/text.h"

namespace client {

// Remembers the answer for as long as the space stays the same. Whoever changes text or font clears it.
class S_TextFitCache
{
public:
    // The text as it is to be drawn.
    C_StringU Fit(HDC dc, const C_StringU& text, const RECT& rect, HFONT font, UINT format);
    bool IsCut() const { return mbCut; }
    void Clear() { *this = S_TextFitCache(); }

private:
    SIZE mSpace{-1, -1};
    int32_t mFitting = 0;
    bool mbCut = false;
};

} // namespace client
