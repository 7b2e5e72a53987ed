// Numbers as people write them: in mails and spreadsheets, with units and currencies, in other countries.
#pragma once

#include "base/client.h"

#include <string>
#include <string_view>

namespace client {

// Of several lines or cells, as spreadsheets copy them, the first one with digits; nothing when there are none.
std::u16string_view FindCellWithDigits(std::u16string_view text);

// The number that a text is about, in digits, with this decimal character and a minus in front: "1234,5" for
// "CHF 1'234.50", "12" for "12 m2". What may be a number of this country is one: "1.500". Of several
// lines or cells the first one with digits counts. Empty when there is no number, or more than one to choose from.
std::u16string FindWrittenNumber(std::u16string_view text, char16_t decimalCharacter);

} // namespace client
