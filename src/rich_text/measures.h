// Measures text in twips, independently of the device. So lines break at the same places on every screen and on paper.
#pragma once

#include "platform/draw/typeface.h"
#include "rich_text/document.h"

namespace client {

struct S_FontMeasures
{
    std::shared_ptr<const Typeface> typeface; // made with the size kMeasuredSize
    int32_t size = 0;                         // the size that is drawn: raised text is smaller
    int32_t letterWidth = 0;                  // of a usual one
    int32_t ascent = 0;
    int32_t descent = 0;
    int32_t raised = 0;
};

S_FontMeasures MeasureFont(const S_CharacterFormat& format);

// Returns the characters that are drawn: capitals, and the usual characters for those of picture fonts. The length
// stays the same.
std::u16string GetShownText(std::u16string_view text, const S_CharacterFormat& format);

// The height of small letters that are shown as small capitals, in percent of the others.
inline constexpr int32_t kLowCapitals = 80;
bool IsLowCapital(char16_t character, const S_CharacterFormat& format);

// Measures each UTF-16 unit. Tabs, breaks and objects get no width here.
void MeasureAdvances(std::u16string_view text, const S_CharacterFormat& format, const S_FontMeasures& font,
                     int32_t* advances);

} // namespace client
