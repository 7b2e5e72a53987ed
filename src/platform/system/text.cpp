/*
 * Scales integers through a 64-bit product and joins a currency symbol to a number by pattern;
 * both functions depend on their arguments alone.
 */
#include "platform/system/text.h"

#include <cstdlib>
#include <limits>

namespace platform {

int MulDiv(int number, int numerator, int denominator)
{
    if (denominator == 0)
        return -1;
    const int64_t product = int64_t{number} * numerator;
    const int64_t size = std::llabs(product), divisor = std::llabs(int64_t{denominator});
    // Adding half the divisor before the division rounds halves away from zero once the sign is
    // back: -5 * 1 / 2 gives (5 + 1) / 2 = 3, hence -3.
    const int64_t rounded = (size + divisor / 2) / divisor;
    const int64_t result = (product < 0) != (denominator < 0) ? -rounded : rounded;
    // The smallest int divided by -1 ends here too. As -1 is also an ordinary result, callers
    // cannot tell the two apart.
    if (result > std::numeric_limits<int>::max() || result < std::numeric_limits<int>::min())
        return -1;
    return static_cast<int>(result);
}

std::u16string CurrencyText(std::u16string_view number, std::u16string_view symbol, int pattern, bool negative)
{
    static constexpr const char* kPositive[] = {"Sn", "nS", "S n", "n S"};
    static constexpr const char* kNegative[] = {"(Sn)", "-Sn",  "S-n",  "Sn-",  "(nS)", "-nS",  "n-S",   "nS-",
                                                "-n S", "-S n", "n S-", "S n-", "S -n", "n- S", "(S n)", "(n S)"};
    const int count = negative ? 16 : 4;
    const int index = pattern >= 0 && pattern < count ? pattern : 0;
    std::u16string result;
    // Negative pattern 3, "Sn-", turns the number 5 and the symbol € into "€5-".
    for (const char* p = negative ? kNegative[index] : kPositive[index]; *p; ++p) {
        if (*p == 'n')
            result += number;
        else if (*p == 'S')
            result += symbol;
        else
            result += static_cast<WCHAR>(*p);
    }
    return result;
}

} // namespace platform
