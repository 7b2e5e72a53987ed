#include "base/text/written_numbers.h"

#include "platform/system/letters.h"

#include <algorithm>
#include <vector>

namespace client {

namespace {

using View = std::u16string_view;

constexpr View kDigits = u"0123456789";
constexpr View kPoints = u".,";
constexpr View kGroupMarks = u"'\u2019 \u00A0\u2009\u202F"; // never in front of decimals
constexpr View kMinuses = u"-\u2212\u2013\u2011";

bool IsOneOf(View characters, View text, size_t at)
{
    return at < text.size() && characters.find(text[at]) != View::npos;
}

bool IsBlank(View text, size_t at)
{
    return at < text.size() && platform::IsSpace(text[at]);
}

// Digits with separators in between, as they stand in the text.
struct S_Token
{
    size_t start = 0;
    size_t end = 0;
    std::vector<View> runs; // the first one is empty in ".5"
    std::u16string separators;
};

S_Token ReadToken(View text, size_t start)
{
    S_Token token{start, start, {}, {}};
    const auto runAt = [&](size_t at) {
        return text.substr(at, std::min(text.find_first_not_of(kDigits, at), text.size()) - at);
    };
    const auto takeRun = [&](size_t at) {
        token.runs.push_back(runAt(at));
        token.end = at + token.runs.back().size();
    };
    takeRun(start);
    while (IsOneOf(kDigits, text, token.end + 1)) {
        const char16_t separator = text[token.end];
        // Between other runs a blank parts two numbers.
        const bool groups = IsOneOf(kGroupMarks, text, token.end) && token.runs.front().size() <= 3 &&
                            runAt(token.end + 1).size() == 3 &&
                            token.separators.find_first_not_of(separator) == View::npos;
        if (!groups && !IsOneOf(kPoints, text, token.end))
            break;
        token.separators += separator;
        takeRun(token.end + 1);
    }
    return token;
}

// Nothing for dates, versions and the like.
std::u16string ToNumber(const S_Token& token, char16_t decimalCharacter)
{
    const auto& [start, end, runs, separators] = token;
    const char16_t last = separators.empty() ? u'\0' : separators.back();
    const bool isOnlyPoint = separators.size() == 1 && kPoints.find(last) != View::npos;
    const bool looksGrouped =
        runs.front().size() <= 3 && !runs.front().starts_with(u'0') && !runs.front().empty() && runs.back().size() == 3;
    const bool hasDecimals = isOnlyPoint
                                 ? last == decimalCharacter || !looksGrouped
                                 : kPoints.find(last) != View::npos && std::ranges::count(separators, last) == 1;
    const size_t integerRuns = runs.size() - hasDecimals;
    std::u16string number;
    for (size_t i = 0; i < integerRuns; ++i) {
        const bool isGroup = i == 0 ? integerRuns == 1 || runs[i].size() <= 3
                                    : runs[i].size() == 3 && separators[i - 1] == separators.front();
        if (!isGroup)
            return {};
        number += runs[i];
    }
    if (hasDecimals)
        number.append(1, decimalCharacter).append(runs.back());
    return number;
}

// In front, perhaps of the currency; behind, as accounts have it; or in brackets.
bool IsNegative(View text, const S_Token& token, size_t former)
{
    if (IsOneOf(kMinuses, text, token.end) && (token.end + 1 == text.size() || IsBlank(text, token.end + 1)))
        return true;
    const View before = text.substr(former, token.start - former);
    if ((before.ends_with(u'(') && IsOneOf(u")", text, token.end)) || (text.starts_with(u'(') && text.ends_with(u')')))
        return true;
    const size_t sign = before.find_last_of(kMinuses);
    if (sign == View::npos)
        return false;
    const bool isHyphen = former + sign > 0 && platform::IsLetterOrDigit(text[former + sign - 1]);
    const bool isDash = IsBlank(before, sign + 1) && std::ranges::any_of(before.substr(sign), platform::IsLetter);
    return !isHyphen && !isDash;
}

View Trimmed(View text)
{
    while (!text.empty() && platform::IsSpace(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && platform::IsSpace(text.back()))
        text.remove_suffix(1);
    return text;
}

} // namespace

View FindCellWithDigits(View text)
{
    constexpr View kBreaks = u"\t\r\n";
    const size_t digit = text.find_first_of(kDigits);
    if (digit == View::npos)
        return {};
    text = text.substr(0, text.find_first_of(kBreaks, digit));
    return Trimmed(text.substr(text.find_last_of(kBreaks) + 1));
}

std::u16string FindWrittenNumber(View text, char16_t decimalCharacter)
{
    text = FindCellWithDigits(text);
    std::vector<std::u16string> numbers, partsOfWords; // "m2", "EUR5"
    size_t former = 0;
    for (size_t at = text.find_first_of(kDigits); at != View::npos; at = text.find_first_of(kDigits, former)) {
        const bool hasPoint =
            at > former && IsOneOf(kPoints, text, at - 1) && (at == 1 || !platform::IsLetterOrDigit(text[at - 2]));
        const S_Token token = ReadToken(text, at);
        const S_Token withPoint = hasPoint ? ReadToken(text, at - 1) : token;
        std::u16string number = ToNumber(withPoint, decimalCharacter);
        if (!number.empty() && IsNegative(text, withPoint, former))
            number.insert(0, 1, u'-');
        const bool isInWord = at > 0 && platform::IsLetter(text[at - 1]);
        if (!number.empty())
            (isInWord ? partsOfWords : numbers).push_back(std::move(number));
        former = token.end;
    }
    if (numbers.empty())
        numbers.swap(partsOfWords);
    if (numbers.size() > 1 && text.find_first_not_of(u"0123456789 ") == View::npos) { // "370 400 44", as banks group
        std::u16string joined(text);
        std::erase(joined, u' ');
        return joined;
    }
    return numbers.size() == 1 ? numbers.front() : std::u16string();
}

} // namespace client
