#include "platform/controls/date_parts.h"

#include <algorithm>
#include <chrono>

namespace platform {

namespace {

// In the order of DatePart::Kind.
constexpr struct S_Kind
{
    char16_t letter;
    WORD SYSTEMTIME::*member = nullptr;
    int lowest = 0;
    int highest = 0;
} kKinds[] = {{u'\0'},
              {u'X'},
              {u'y', &SYSTEMTIME::wYear, 1601, 9999},
              {u'M', &SYSTEMTIME::wMonth, 1, 12},
              {u'd', &SYSTEMTIME::wDay, 1, 31},
              {u'h', &SYSTEMTIME::wHour, 1, 12},
              {u'H', &SYSTEMTIME::wHour, 0, 23},
              {u'm', &SYSTEMTIME::wMinute, 0, 59},
              {u's', &SYSTEMTIME::wSecond, 0, 59}};

} // namespace

std::vector<DatePart> SplitDateFormat(std::u16string_view format)
{
    using Kind = DatePart::Kind;
    std::vector<DatePart> parts;
    const auto addText = [&parts](std::u16string_view text) {
        if (parts.empty() || parts.back().kind != Kind::Text)
            parts.push_back({});
        parts.back().text += text;
    };
    for (size_t i = 0; i < format.size();) {
        const char16_t letter = format[i];
        if (letter == u'\'') {
            const size_t end = std::min(format.find(u'\'', i + 1), format.size());
            const std::u16string_view quoted = format.substr(i + 1, end - i - 1);
            addText(quoted.empty() && end < format.size() ? u"'" : quoted); // two quotes stand for one
            i = end + 1;
            continue;
        }
        const auto* known = std::ranges::find(kKinds, letter, &S_Kind::letter);
        if (known == std::end(kKinds)) {
            addText({&letter, 1});
            ++i;
            continue;
        }
        const size_t end = std::min(format.find_first_not_of(letter, i), format.size());
        const std::u16string_view letters = format.substr(i, end - i);
        const bool isMonth = letters == u"XXX" || letters == u"XXXX";
        parts.push_back({isMonth ? Kind::Month : static_cast<Kind>(known - kKinds), std::u16string(letters)});
        i = end;
    }
    std::erase_if(parts, [](const DatePart& part) { return part.text.empty(); });
    return parts;
}

std::pair<int, int> LimitsOf(DatePart::Kind kind, const SYSTEMTIME& date)
{
    using namespace std::chrono;
    const S_Kind& limits = kKinds[static_cast<size_t>(kind)];
    if (kind != DatePart::Kind::Day)
        return {limits.lowest, limits.highest};
    const year_month_day_last end = year{date.wYear} / month{date.wMonth} / last;
    return {limits.lowest, static_cast<int>(static_cast<unsigned>(end.day()))};
}

int ValueOf(DatePart::Kind kind, const SYSTEMTIME& date)
{
    const int value = date.*kKinds[static_cast<size_t>(kind)].member;
    return kind == DatePart::Kind::Hour12 ? (value + 11) % 12 + 1 : value;
}

void SetValue(DatePart::Kind kind, int value, SYSTEMTIME& date)
{
    if (kind == DatePart::Kind::Hour12 && value <= 12)
        value = value % 12 + (date.wHour >= 12 ? 12 : 0);
    date.*kKinds[static_cast<size_t>(kind)].member = static_cast<WORD>(value);
    if (kind >= DatePart::Kind::Hour12)
        date.wMilliseconds = 0; // the user cannot type milliseconds
}

void FitDay(SYSTEMTIME& date)
{
    using namespace std::chrono;
    date.wDay = std::min(date.wDay, static_cast<WORD>(LimitsOf(DatePart::Kind::Day, date).second));
    const sys_days day = year{date.wYear} / month{date.wMonth} / date.wDay;
    date.wDayOfWeek = static_cast<WORD>(weekday{day}.c_encoding());
}

} // namespace platform
