/*
 * Turns free text into a date and time by elimination. FindDate cuts out the time, splits the rest
 * into numbers and words, and looks the words up as month names. It then sets a possible year
 * aside and assigns what remains to day and month, guided by the pattern. FindWrittenDate tries
 * the whole text first and only then the part that FindCellWithDigits picks.
 */
#include "base/values/written_dates.h"

#include "base/text/number_texts.h"
#include "base/text/written_numbers.h"
#include "base/values/country_entry.h"

#include "platform/controls/date_picker.h"
#include "platform/system/formatting.h"
#include "platform/system/letters.h"

#include <algorithm>
#include <array>
#include <vector>

namespace client {

namespace {

using View = std::u16string_view;

constexpr View kDigits = u"0123456789";

// Returns 1 to 12, or 0 for a word that is no month. The whole word must match the long or the
// short name, in any case.
int32_t FindMonth(View word, const C_LaenderCache_Eintrag& country)
{
    for (size_t month = 0; month < country.longMonths.size(); ++month) {
        for (const C_MultiString& name : {country.longMonths[month], country.shortMonths[month]})
            if (platform::EqualNoCase(word, name.GetU().GetView()))
                return static_cast<int32_t>(month) + 1;
    }
    return 0;
}

// "8:30:15". Takes it out of the text.
bool TakeTime(std::u16string& text, std::array<int, 3>& time)
{
    const size_t colon = text.find(u':');
    if (colon == text.npos || colon == 0)
        return false;
    // If only digits stand before the colon, the search gives npos, and adding 1 wraps that to 0,
    // the start of the text.
    const size_t start = text.find_last_not_of(kDigits, colon - 1) + 1;
    const size_t end = std::min(text.find_first_not_of(u"0123456789:", start), text.size());
    const std::u16string found = text.substr(start, end - start);
    text.erase(start, end - start);
    // Hours and minutes are required, seconds are not: "8:30" fills two values and leaves time[2]
    // as the caller set it.
    return platform::Scan(found.c_str(), u"%d:%d:%d", &time[0], &time[1], &time[2]) >= 2 && time[0] < 24 &&
           time[1] < 60 && time[2] < 60;
}

// Numbers, and the name of a month.
std::vector<View> TakeWords(View text)
{
    std::vector<View> words;
    while (!text.empty()) {
        const bool isNumber = platform::IsDigit(text.front());
        const auto belongs = [=](char16_t letter) {
            return isNumber ? platform::IsDigit(letter) : platform::IsLetter(letter);
        };
        const auto end = std::ranges::find_if_not(text, belongs);
        const auto length = static_cast<size_t>(end - text.begin());
        if (length > 0)
            words.push_back(text.substr(0, length));
        // A separator has length 0, so at least one character must go, or the loop would never
        // end.
        text.remove_prefix(std::max<size_t>(length, 1));
    }
    return words;
}

// Only one or two digits are completed to a near year; "2025" is taken literally.
int32_t YearOf(View digits)
{
    const int32_t year = ParseInt(digits);
    return digits.size() <= 2 ? platform::NearestYear(year) : year;
}

std::optional<C_DateTime> FindDate(View given, View pattern, const C_LaenderCache_Eintrag& country,
                                   const C_DateTime& shown)
{
    const C_DateTime former = shown.IsValid() ? shown : C_DateTime(C_Date()); // today
    std::u16string text(given);
    std::array<int, 3> time{former.GetHour(), former.GetMinute(), 0};
    // This must come before TakeWords: the words are views into the text, which erasing would
    // spoil, and the digits of the time would count as parts of the date.
    const bool hasTime = TakeTime(text, time);
    int32_t month = 0;
    std::vector<View> numbers;
    for (const View word : TakeWords(text)) {
        // Words that name no month are passed over, so a weekday in front does no harm.
        if (platform::IsDigit(word.front()))
            numbers.push_back(word);
        else if (const int32_t named = FindMonth(word, country))
            month = named;
    }
    // Seconds and milliseconds travel as one value: "8:30:15" gives 15000, "8:30" gives 0. Without
    // a time the former value stays.
    const C_DateTime result(former, time[0], time[1], hasTime ? time[2] * 1000 : former.GetMilliseconds());
    if (numbers.empty() && hasTime)
        return result;

    const auto place = [pattern](View letters) { return pattern.find_first_of(letters); };
    const bool hasPoints = text.find(u'.') != text.npos; // between them the day always comes first
    // A letter missing from the pattern yields npos, which is greater than any position.
    // "M/d/yyyy" is month first; "yyyy-MM-dd" is not, because the year precedes the month.
    const bool isMonthFirst = !hasPoints && place(u"M") < place(u"dDtT") && place(u"M") < place(u"yYjJ");
    const size_t wanted = month ? 1 : 2; // and perhaps a year
    // "24. Dezember" has one number and "24.12." two; each may have one more for the year. Any
    // other count is no date.
    if (numbers.size() < wanted || numbers.size() > wanted + 1)
        return {};
    int32_t year = former.GetYear();
    bool isYearFirst = false;
    if (numbers.size() > wanted) {
        // Three or more digits in front can only be a year. "25-12-24" starts with the year only
        // if the pattern does too.
        isYearFirst = numbers.front().size() > 2 ||
                      (!month && !hasPoints && place(u"yYjJ") < place(u"M") && numbers.back().size() <= 2);
        const auto written = isYearFirst ? numbers.begin() : numbers.end() - 1;
        year = YearOf(*written);
        numbers.erase(written);
    }
    int32_t day = ParseInt(numbers.front());
    if (!month) {
        month = ParseInt(numbers.back());
        // "2025-12-24" leaves 12 and 24, which are swapped to day 24, month 12. "24/12/2025" with
        // a month-first pattern is swapped here to month 24 and swapped back below.
        if (isYearFirst || isMonthFirst)
            std::swap(day, month);
        if (month > 12)
            std::swap(day, month); // it can only be meant so
    }
    const C_Date date = C_Date::FromYmd(year, month, day);
    // The date must give back the same three numbers; otherwise the text is taken as no date.
    if (date.GetYear() != year || date.GetMonth() != month || date.GetDay() != day)
        return {};
    return C_DateTime(date, result.GetHour(), result.GetMinute(), result.GetMilliseconds());
}

} // namespace

std::optional<C_DateTime> FindWrittenDate(View given, View pattern, const C_LaenderCache_Eintrag& country,
                                          const C_DateTime& shown)
{
    const std::optional<C_DateTime> found = FindDate(given, pattern, country, shown);
    // A spreadsheet may bring other cells along.
    return found ? found : FindDate(FindCellWithDigits(given), pattern, country, shown);
}

} // namespace client
