// Numbers as other programs and other countries write them: with thousands separators, a unit or a currency.
#pragma once

#include "base/client.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace client {

inline constexpr std::u16string_view kDigits = u"0123456789";
constexpr bool IsLatinDigit(char16_t character)
{
    return character >= u'0' && character <= u'9';
}

// Returns the number in the text as digits with this decimal character and a minus in front, for example "1234,5" for
// "CHF 1'234.50". Nothing comes back for everything else, also for a text with several numbers.
//
// A single separator in front of three digits is one of thousands, unless it is the decimal character, or the country
// has another separator of thousands (0: it is not known).
//
// The text may also be what the user has typed of a number so far, such as "-" and "12,".
std::optional<std::u16string> ReadNumber(std::u16string_view text, char16_t decimalCharacter, char16_t groupCharacter);

// Returns the first number also where others follow, as in "49,90 (2 pieces)". `read` is ReadNumber for some country.
using NumberReader = std::function<std::optional<std::u16string>(std::u16string_view)>;
std::optional<std::u16string> FindNumber(std::u16string_view text, const NumberReader& read);

} // namespace client
