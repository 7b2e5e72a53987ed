// Reads what the user types or pastes into a date or a time. The result depends on the arguments alone, so it is found
// anew after each key.
#pragma once

#include "platform/controls/date_parts.h"

#include <optional>
#include <span>

namespace platform {

struct TypedDate
{
    SYSTEMTIME date;       // with the numbers as they were typed, so that it need not exist
    int current = 0;       // the part that gets the next digit
    std::u16string digits; // what it has got
};

// False for the 31st of April, and while a number lacks digits.
bool CanBeMeant(const SYSTEMTIME& date, const SYSTEMTIME& former);

// Digits fill the part where the user is. A full part leads to the next one, as does a separator. Parts that are not
// typed keep their value. Keys that are a whole date, or a whole time, count wherever the user began. Returns nothing
// for keys that are no date.
std::optional<TypedDate> ReadTypedDate(std::span<const DatePart> parts, std::u16string_view keys, int begin,
                                       const SYSTEMTIME& before);

// Reads a date in the order of the parts, or as "2025-12-24". Returns nothing for any other text.
std::optional<SYSTEMTIME> ReadWholeDate(std::span<const DatePart> parts, std::u16string_view text,
                                        const SYSTEMTIME& before);

} // namespace platform
