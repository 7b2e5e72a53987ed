// Everything about texts: code pages, letter case, formatting, and the small rules for numbers.
#pragma once

#include "platform/system/code_pages.h"
#include "platform/system/formatting.h"
#include "platform/system/letters.h"
#include "platform/system/types.h"

#include <string>
#include <string_view>

namespace platform {

// number * numerator / denominator in 64 bits, rounded half away from zero; -1 for a division by zero or an overflow.
int MulDiv(int number, int numerator, int denominator);

// Adds a currency symbol to a number without sign. The patterns have the numbers that the country settings use:
// positive 0 to 3, negative 0 to 15. Unknown numbers give pattern 0.
std::u16string CurrencyText(std::u16string_view number, std::u16string_view symbol, int pattern, bool negative);

} // namespace platform
