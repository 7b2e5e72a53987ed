// Reads what the user types or pastes into a date or a time. The result depends on the arguments alone, so it is found
// anew after each key.
#pragma once

#include "platform/controls/date_parts.h"

#include <functional>
#include <optional>
#include <span>

namespace platform {

struct TypedDate
{
    std::optional<SYSTEMTIME> date; // what the field shows; none: the former date
    bool isComplete = false;        // false: the former date stays if the user leaves the field now
    bool isOver = false;            // a further digit that makes no date begins a new entry
    bool isDate = false;            // it names more than one part; a pasted text must do so
    int current = 0;                // the part that gets the next digit
    std::u16string digits;          // what it has got
};

using MonthFinder = std::function<int(std::u16string_view word)>; // returns 0 for other words

// - Digits fill the part where the user is, and go on with the next one when it is full.
// - Separators lead to the next part.
// - A whole date counts wherever the user began, in the order of the format or with a year of four digits in front, and
//   so does a whole time behind a click on the minutes.
// - Names of months may stand anywhere. A time is what stands at a colon or an hour word, such as "pm", or as "8.15"
//   behind a date.
// - Parts that are not typed keep their value, but a typed hour begins with its first minute. What names no date
//   changes nothing; digits are forgotten then as soon as a whole date follows them.
TypedDate ReadTypedDate(std::span<const DatePart> parts, std::u16string_view keys, int begin, const SYSTEMTIME& before,
                        const MonthFinder& findMonth);

} // namespace platform
