/*
 * Splits a date format into parts and reads, limits and changes the matching fields of a
 * SYSTEMTIME. One table ties format letters to a kind, a field and its range, and both the
 * splitting and the value functions use it. SetValue changes a single field without looking at the
 * others, so after a new month or year FitDay has to bring the day and the weekday in line.
 */
#include "platform/controls/date_parts.h"

#include <algorithm>
#include <chrono>

namespace platform {

using Kind = DatePart::Kind;

namespace {

// Kinds without a member have no number that could be read or set.
constexpr struct S_Kind
{
    std::u16string_view letters;
    Kind kind;
    size_t longest; // a longer run begins with a letter that stands alone
    WORD SYSTEMTIME::*member = nullptr;
    int lowest = 0;
    int highest = 0;
} kKinds[] = {{u"yYjJ", Kind::Year, 9, &SYSTEMTIME::wYear, 1601, 9999},
              {u"M", Kind::Month, 4, &SYSTEMTIME::wMonth, 1, 12},
              {u"dDtT", Kind::Day, 4, &SYSTEMTIME::wDay, 1, 31},
              {u"h", Kind::Hour12, 9, &SYSTEMTIME::wHour, 1, 12},
              {u"H", Kind::Hour24, 9, &SYSTEMTIME::wHour, 0, 23},
              {u"m", Kind::Minute, 9, &SYSTEMTIME::wMinute, 0, 59},
              {u"s", Kind::Second, 9, &SYSTEMTIME::wSecond, 0, 59},
              {u"aA", Kind::HalfOfDay, 2},
              {u"fF", Kind::Fraction, 3}};

// The kind must be in the table. Text and Weekday are not, so they must not be passed here.
const S_Kind& Find(Kind kind)
{
    return *std::ranges::find(kKinds, kind, &S_Kind::kind);
}

} // namespace

std::vector<DatePart> SplitDateFormat(std::u16string_view format)
{
    std::vector<DatePart> parts;
    // Neighbouring pieces of text are joined into one part.
    const auto addText = [&parts](std::u16string_view text) {
        if (parts.empty() || parts.back().kind != Kind::Text)
            parts.push_back({});
        parts.back().text += text;
    };
    for (size_t i = 0; i < format.size();) {
        const char16_t letter = format[i];
        if (letter == u'\'') {
            // A quote that is never closed runs to the end of the format.
            const size_t end = std::min(format.find(u'\'', i + 1), format.size());
            const std::u16string_view quoted = format.substr(i + 1, end - i - 1);
            addText(quoted.empty() && end < format.size() ? u"'" : quoted); // two quotes stand for one
            i = end + 1;
            continue;
        }
        const auto* known = std::ranges::find_if(
            kKinds, [=](const S_Kind& kind) { return kind.letters.find(letter) != kind.letters.npos; });
        size_t run = std::min(format.find_first_not_of(letter, i), format.size()) - i;
        // If a run is too long, only its first letter is split off and the rest is looked at
        // again: "MMMMM" becomes "M" and "MMMM". Where the kind has no field, that first letter
        // becomes plain text: "aaa" gives the text "a" and the part "aa".
        const bool isTooLong = known == std::end(kKinds) || run > known->longest;
        run = isTooLong ? 1 : run;
        if (known == std::end(kKinds) || (isTooLong && !known->member))
            addText(format.substr(i, 1));
        else
            parts.push_back({known->kind == Kind::Day && run > 2 ? Kind::Weekday : known->kind,
                             std::u16string(format.substr(i, run))});
        i += run;
    }
    // A single quote at the very end leaves an empty text part.
    std::erase_if(parts, [](const DatePart& part) { return part.text.empty(); });
    return parts;
}

bool IsDateAndTime(const SYSTEMTIME& time)
{
    using namespace std::chrono;
    // Checks the day against its month, so 29 February passes only in leap years. The weekday is
    // not checked.
    const year_month_day date{year{time.wYear}, month{time.wMonth}, day{time.wDay}};
    return date.ok() && time.wHour < 24 && time.wMinute < 60 && time.wSecond < 60 && time.wMilliseconds < 1000;
}

std::pair<int, int> LimitsOf(Kind kind, const SYSTEMTIME& date)
{
    using namespace std::chrono;
    const S_Kind& limits = Find(kind);
    if (kind != Kind::Day)
        return {limits.lowest, limits.highest};
    // The last day depends on the month and the year: February 2024 gives 1 to 29.
    const year_month_day_last end = year{date.wYear} / month{date.wMonth} / last;
    return {limits.lowest, static_cast<int>(static_cast<unsigned>(end.day()))};
}

int ValueOf(Kind kind, const SYSTEMTIME& date)
{
    const int value = date.*Find(kind).member;
    // Hour 0 becomes 11 % 12 + 1 = 12, hour 12 stays 12, and hour 13 becomes 24 % 12 + 1 = 1.
    return kind == Kind::Hour12 ? (value + 11) % 12 + 1 : value;
}

void SetValue(Kind kind, int value, SYSTEMTIME& date)
{
    // Keeps the half of the day: at 15 hours, 3 gives 15 and 12 gives 12; in the morning, 12 gives
    // 0. A value above 12 is taken as an hour of the full day.
    if (kind == Kind::Hour12 && value <= 12)
        value = value % 12 + (date.wHour >= 12 ? 12 : 0);
    date.*Find(kind).member = static_cast<WORD>(value);
    // Relies on the order of the enumeration, in which the kinds for the time of day start at
    // Hour12.
    if (kind >= Kind::Hour12)
        date.wMilliseconds = 0; // the user cannot type milliseconds
}

void FitDay(SYSTEMTIME& date)
{
    using namespace std::chrono;
    // The day is cut first, for example from 31 to 30 in April. Otherwise the weekday would be
    // that of a day in the next month.
    date.wDay = std::min(date.wDay, static_cast<WORD>(LimitsOf(Kind::Day, date).second));
    const sys_days day = year{date.wYear} / month{date.wMonth} / date.wDay;
    date.wDayOfWeek = static_cast<WORD>(weekday{day}.c_encoding());
}

} // namespace platform
