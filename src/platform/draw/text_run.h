// Draws characters onto pixels.
#pragma once

#include "platform/draw/painting.h"
#include "platform/draw/paper.h"
#include "platform/draw/typeface.h"

#include <string_view>

namespace platform {

inline namespace drawing {

// A text that fits one line, with the font and the colour of a context.
class TextPainter
{
public:
    explicit TextPainter(const Context& context)
        : mFont(*context.now.font)
        , mTypeface(InUse(mFont.typeface))
        , mColour(SwapRedBlue(context.now.textColour))
        , mBlender(mColour)
        , mPaper(PaperTexts::Of(context.surface.get()))
    {
    }
    const Typeface& Face() const { return mTypeface; }

    // What a run can touch when it begins at (0, 0) on the baseline: slanted letters reach beyond their cells.
    RECT Reach(int width) const;

    // A slanted text turns around the point that the caller gave, which lies `above` pixels above the baseline. Returns
    // where the turned baseline begins.
    POINT Turn(POINT baseline, int above) const;

    // (x, y) is the beginning on the baseline, in the surface. `advances` replaces the characters' widths.
    void Draw(const Drawing& drawing, const RECT& clip, int x, int y, std::u16string_view text,
              const int* advances = nullptr) const;
    void Underline(const Drawing& drawing, const RECT& clip, int x, int y, int width) const;
    void UnderlineCharacter(const Drawing& drawing, const RECT& clip, int x, int y, std::u16string_view text,
                            size_t character) const;

private:
    int KeepForPaper(int x, int y, std::u16string_view text, const int* advances) const; // returns where the text ends
    void DrawShaped(const Drawing& drawing, const RECT& clip, int x, int y, const ShapedText& text) const;
    void DrawGlyph(const Drawing& drawing, const RECT& clip, int x, int y, const Glyph& glyph) const;
    void DrawTurned(const Drawing& drawing, const RECT& clip, int x, int y, std::u16string_view text,
                    const int* advances) const;

    const Font& mFont;
    const Typeface& mTypeface;
    uint32_t mColour;
    TextBlender mBlender; // in the colour of the text
    PaperTexts* mPaper;
};

} // namespace drawing

} // namespace platform
