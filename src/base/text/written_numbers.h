// Numbers as other programs write them: with thousands marks, a unit or a currency, also those of other countries.
#pragma once

#include "base/client.h"

#include <string>
#include <string_view>

namespace client {

// The number that a text is, in digits, with this decimal character and a minus in front: "1234,5" for "CHF 1'234.50".
// What can be a number of this country is one: "1.500". Empty for every other text, also for one with several numbers.
std::u16string FindWrittenNumber(std::u16string_view text, char16_t decimalCharacter);

} // namespace client
