// Reads what the user types or pastes into a date or a time. The result depends on the arguments alone, so it is found
// anew after each key.
#pragma once

#include "platform/controls/date_parts.h"

#include <optional>
#include <span>

namespace platform {

struct TypedDate
{
    SYSTEMTIME date;         // what the field shows
    bool isComplete = false; // false: the former date stays if the user leaves the field now
    bool fits = true;        // false: there is no place for the last key, or its part can't have such a number
    int current = 0;         // the part that gets the next digit
    std::u16string digits;   // what it has got
};

// - Digits fill the part where the user is. A full part leads to the next one, as does any other key behind a digit.
// - Parts that are not typed keep their value.
// - A whole date counts wherever the user began, in the order of the parts or as "2025-12-24"; in a time, a whole time.
TypedDate ReadTypedDate(std::span<const DatePart> parts, std::u16string_view keys, int begin, const SYSTEMTIME& before);

// Returns nothing for a text that is no whole date or time.
std::optional<SYSTEMTIME> ReadWholeDate(std::span<const DatePart> parts, std::u16string_view text,
                                        const SYSTEMTIME& before);

} // namespace platform
