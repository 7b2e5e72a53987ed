#include "base/text/written_numbers.h"

#include "platform/system/letters.h"

#include <algorithm>

namespace client {

namespace {

using View = std::u16string_view;

constexpr View kPoints = u".,";
constexpr View kMarks = u".,' \u2019\u00A0\u2009\u202F"; // these can also separate thousands
constexpr View kMinuses = u"-\u2212";

bool HasAny(View text, View characters)
{
    return text.find_first_of(characters) != View::npos;
}

// Returns where the decimals begin, behind a point or a comma, or the end when there are none.
size_t FindDecimals(View number, char16_t decimalCharacter)
{
    const size_t last = number.find_last_of(kMarks);
    if (last == View::npos || !HasAny(number.substr(last, 1), kPoints) || std::ranges::count(number, number[last]) > 1)
        return number.size();
    const bool isOnly = number.find_first_of(kMarks) == last;
    const bool mayBeThousand = last > 0 && last <= 3 && number.front() != u'0' && number.size() - last == 4;
    return isOnly && mayBeThousand && number[last] != decimalCharacter ? number.size() : last;
}

} // namespace

std::u16string FindWrittenNumber(View text, char16_t decimalCharacter)
{
    text = text.substr(0, text.find_last_not_of(u" \t\r\n") + 1);
    if (text.size() > 1 && HasAny(text.substr(text.size() - 1), u"23") && platform::IsLetter(text[text.size() - 2]))
        text.remove_suffix(1); // the digit belongs to a unit such as "m2"
    size_t start = text.find_first_of(kDigits);
    if (start == View::npos)
        return {};
    if (start > 0 && HasAny(text.substr(start - 1, 1), kPoints) && (start == 1 || !platform::IsLetter(text[start - 2])))
        --start; // the point belongs to the number in ".5", but not in "Fr.5"
    const View before = text.substr(0, start);
    const View after = text.substr(text.find_last_of(kDigits) + 1);
    const View number = text.substr(start, text.size() - after.size() - start);
    const View whole = number.substr(0, FindDecimals(number, decimalCharacter));

    const bool isInBrackets = HasAny(before, u"(") && HasAny(after, u")");
    const bool isNegative = HasAny(before, kMinuses) || HasAny(after.substr(0, 1), kMinuses) || isInBrackets;
    std::u16string result(isNegative, u'-');
    const bool hasMarks = HasAny(whole, kMarks);
    for (size_t i = 0; i < whole.size(); ++i) {
        const bool isMark = hasMarks && (whole.size() - i) % 4 == 0; // separators stand before every three digits
        if (!HasAny(whole.substr(i, 1), isMark ? kMarks : kDigits))
            return {};
        if (!isMark)
            result += whole[i];
    }
    if (whole.size() == number.size())
        return result;
    const View decimals = number.substr(whole.size() + 1);
    return decimals.find_first_not_of(kDigits) == View::npos ? result.append(1, decimalCharacter).append(decimals)
                                                             : std::u16string();
}

} // namespace client
