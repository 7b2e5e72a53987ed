// Numbers as other programs and other countries write them: with thousands separators, a unit or a currency.
#pragma once

#include "base/client.h"

#include <string>
#include <string_view>

namespace client {

inline constexpr std::u16string_view kDigits = u"0123456789";
constexpr bool IsLatinDigit(char16_t character)
{
    return character >= u'0' && character <= u'9';
}

// Returns the number in the text as digits with this decimal character and a minus in front, for example "1234,5" for
// "CHF 1'234.50". A text that is a valid number in the user's country, such as "1.500", is read as one. Returns an
// empty text for everything else, also for a text with several numbers.
std::u16string FindWrittenNumber(std::u16string_view text, char16_t decimalCharacter);

} // namespace client
