#include "base/text/written_numbers.h"

#include "platform/system/letters.h"

#include <algorithm>

namespace client {

namespace {

using View = std::u16string_view;

constexpr View kPoints = u".,";
constexpr View kDecimalMarks = u".,\u20AC";                    // a euro sign may stand between euros and cents
constexpr View kMarks = u".,\u20AC' \u2019\u00A0\u2009\u202F"; // these can also separate thousands
constexpr View kMinuses = u"-\u2212\u2013\u25B2\u25B3";        // the triangles are Japanese

bool HasAny(View text, View characters)
{
    return text.find_first_of(characters) != View::npos;
}

// Returns where the decimals begin, with a point or a comma, or the end when there are none.
size_t FindDecimals(View number, char16_t decimalCharacter, char16_t groupCharacter)
{
    const size_t last = number.find_last_of(kMarks);
    if (last == View::npos || !HasAny(number.substr(last, 1), kDecimalMarks) ||
        std::ranges::count(number, number[last]) > 1)
        return number.size();
    const char16_t mark = number[last];
    const bool mayBeThousand = last > 0 && last <= 3 && number.front() != u'0' && number.size() - last == 4;
    const bool isThousand = mark != decimalCharacter && (!groupCharacter || mark == groupCharacter);
    return number.find_first_of(kMarks) == last && mayBeThousand && isThousand ? number.size() : last;
}

// Returns the digits with the decimal character, but without separators of thousands.
std::optional<std::u16string> ReadDigits(View number, char16_t decimalCharacter, char16_t groupCharacter)
{
    const View whole = number.substr(0, FindDecimals(number, decimalCharacter, groupCharacter));
    // Separators stand before every three digits. The last ones of "1.000.0" are not typed yet.
    const size_t mark = std::min(whole.find_first_of(kMarks), whole.size());
    const bool isOpen = whole.size() == number.size() && HasAny(whole.substr(mark, 1), kPoints);
    if (mark < whole.size() && (mark == 0 || mark > 3 || (!isOpen && (whole.size() - mark) % 4 != 0)))
        return {};
    std::u16string digits;
    for (size_t i = 0; i < whole.size(); ++i) {
        const bool isMark = i >= mark && (i - mark) % 4 == 0;
        if (!HasAny(whole.substr(i, 1), isMark ? kMarks : kDigits))
            return {};
        if (!isMark)
            digits += whole[i];
    }
    if (whole.size() == number.size())
        return digits;
    const View decimals = number.substr(whole.size() + 1);
    if (decimals.find_first_not_of(kDigits) != View::npos)
        return {};
    return digits.append(1, decimalCharacter).append(decimals);
}

} // namespace

std::optional<std::u16string> ReadNumber(View given, char16_t decimalCharacter, char16_t groupCharacter)
{
    const std::u16string plain = platform::WithoutWideForms(std::u16string(given));
    View text = View(plain).substr(0, plain.find_last_not_of(u" \t\r\n") + 1);
    if (text.size() > 1 && HasAny(text.substr(text.size() - 1), u"23") && platform::IsLetter(text[text.size() - 2]))
        text.remove_suffix(1); // the digit belongs to a unit such as "m2"
    size_t start = std::min(text.find_first_of(kDigits), text.size());
    const size_t end = start == text.size() ? start : text.find_last_of(kDigits) + 1;
    if (start > 0 && HasAny(text.substr(start - 1, 1), kPoints) && (start == 1 || !platform::IsLetter(text[start - 2])))
        --start; // the point belongs to the number in ".5", but not in "Fr.5"
    const View before = text.substr(0, start), after = text.substr(end);

    const bool isPointLast = !after.empty() && after.find_first_not_of(kPoints) == View::npos; // decimals may follow
    auto digits = ReadDigits(text.substr(start, end + isPointLast - start), decimalCharacter, groupCharacter);
    if (!digits && isPointLast)
        digits = ReadDigits(text.substr(start, end - start), decimalCharacter, groupCharacter);
    if (!digits)
        return {};
    const auto isMinus = [](char16_t character) { return kMinuses.find(character) != View::npos; };
    // Behind a blank, a minus only counts if nothing follows, as in "5 -". In "5 - net", it is a dash.
    const size_t blanks = std::min(after.find_first_not_of(u" \u00A0\u202F"), after.size());
    const View behind = after.substr(after.find_first_not_of(kMinuses, blanks) == View::npos ? blanks : 0);
    const auto minuses = std::ranges::count_if(before, isMinus) + // each further one takes the former one back
                         (std::ranges::find_if_not(behind, isMinus) - behind.begin());
    const bool isInBrackets = HasAny(before, u"(") && HasAny(after, u")");
    const bool isNegative = (minuses % 2 == 1 && !after.starts_with(u'+')) || isInBrackets;
    return std::u16string(isNegative, u'-') + *digits;
}

std::optional<std::u16string> FindNumber(View text, const NumberReader& read)
{
    for (size_t end = text.size(); end > 0 && end != View::npos; end = text.find_last_of(u" \t\r\n(", end - 1)) {
        const View part = text.substr(0, end);
        const size_t mark = part.find_last_not_of(kMinuses);
        if (end < text.size() && mark + 1 < end && mark != View::npos && part[mark] == u' ')
            continue; // in "12 - 15", the dash is no minus
        const auto number = read(part);
        if (number && HasAny(*number, kDigits))
            return number;
    }
    return {};
}

} // namespace client
