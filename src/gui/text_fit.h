// Shortens captions that do not fit, and ends them with "...".
#pragma once

#include "base/text/string_u.h"

#include "platform/draw/text.h"

namespace client {

// Keeps its answer while the space stays the same. To be cleared when text or font change.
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
