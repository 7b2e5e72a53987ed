// Colours as the server sends them, and the process's table of colours for states: disabled, read-only, information.
#pragma once

#include "base/text/strings.h"
#include "graphics/drawing/colour_words.h"

namespace client {

inline constexpr COLORREF kNoColourWord = 0xFFFFFFFF; // none, or the element kind's default

// The class of elements for which colours are asked. It is not a state.
enum ColourClass : int32_t { kGenericColours = 0, kEditorColours = 1, kPushButtonColours = 2, kRadioButtonColours = 3 };

struct S_Colours
{
    COLORREF fore = kColourNotSet;
    COLORREF back = kColourNotSet;
    COLORREF frame = kColourNotSet;

    bool IsAnySet() const { return fore != kColourNotSet || back != kColourNotSet || frame != kColourNotSet; }
    // Colours that are not set here come from `others`.
    S_Colours Or(const S_Colours& others) const
    {
        const auto pick = [](COLORREF own, COLORREF other) { return own == kColourNotSet ? other : own; };
        return {pick(fore, others.fore), pick(back, others.back), pick(frame, others.frame)};
    }
};

struct S_StateColours
{
    S_Colours disabled;
    S_Colours readOnly;
    COLORREF information = kColourNotSet;
};

const S_StateColours& StateColoursOf(ColourClass colourClass);
// Keys like "EDITORFGCOLOR_DISABLED", values of eight hexadecimal digits and ";". Unknown keys change nothing.
bool SetStateColorKey(const C_StringA& key, const C_StringA& value);
// Sets the colours that hold until the server sends others. Called with the first connection.
void SetDefaultStateColours();

} // namespace client
