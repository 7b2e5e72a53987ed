// The parts of a date or a time, and the format that puts them in order.
#pragma once

#include "platform/system/types.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

struct DatePart
{
    enum class Kind { Text, Weekday, HalfOfDay, Fraction, Year, Month, Day, Hour12, Hour24, Minute, Second };

    Kind kind = Kind::Text;
    std::u16string text; // the letters of the format, or the literal text
    int left = 0;        // where the control draws it
    int right = 0;

    bool CanChange() const { return kind >= Kind::Year; }
    bool IsTime() const { return kind >= Kind::Hour12 || kind == Kind::HalfOfDay || kind == Kind::Fraction; }
    bool IsDate() const { return kind != Kind::Text && !IsTime(); }
    size_t CountDigits() const { return kind == Kind::Year && text.size() > 2 ? 4 : 2; }
    // The parent gives the text.
    bool IsName() const { return kind != Kind::Text && (!CanChange() || (kind == Kind::Month && text.size() > 2)); }
};

// Letters as in "dd.MM.yyyy HH:mm"; "ddd" and more are the day of the week, "MMM" and more the month's name, "a" is the
// half of the day and "f" the fraction of a second. Quotes enclose text. German letters are known, too.
std::vector<DatePart> SplitDateFormat(std::u16string_view format);
inline bool HasDate(std::u16string_view format)
{
    return std::ranges::any_of(SplitDateFormat(format), &DatePart::IsDate);
}
inline bool HasTime(std::u16string_view format)
{
    return std::ranges::any_of(SplitDateFormat(format), &DatePart::IsTime);
}

// Accepts any year, because programs use very early dates for missing ones.
bool IsDateAndTime(const SYSTEMTIME& time);
std::pair<int, int> LimitsOf(DatePart::Kind kind, const SYSTEMTIME& date);
int ValueOf(DatePart::Kind kind, const SYSTEMTIME& date);
void SetValue(DatePart::Kind kind, int value, SYSTEMTIME& date);
void FitDay(SYSTEMTIME& date); // a month that lacks the day gets its last one; also finds the day of the week

} // namespace platform
