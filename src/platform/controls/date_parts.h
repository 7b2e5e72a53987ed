// The parts of a date or a time, and the format that puts them in order.
#pragma once

#include "platform/system/types.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

struct DatePart
{
    enum class Kind { Text, OfParent, Year, Month, Day, Hour12, Hour24, Minute, Second };

    Kind kind = Kind::Text;
    std::u16string text; // the letters of the format, or the literal text
    int left = 0;        // where the control draws it
    int right = 0;

    bool CanChange() const { return kind > Kind::OfParent; }
    bool IsName() const { return text.starts_with(u'X'); } // such as a month; the parent gives the text
};

std::vector<DatePart> SplitDateFormat(std::u16string_view format);

std::pair<int, int> LimitsOf(DatePart::Kind kind, const SYSTEMTIME& date);
int ValueOf(DatePart::Kind kind, const SYSTEMTIME& date);
void SetValue(DatePart::Kind kind, int value, SYSTEMTIME& date);
void FitDay(SYSTEMTIME& date); // a month that lacks the day gets its last one; also finds the day of the week

} // namespace platform
