// Narrow texts in code page 1252 or UTF-8, and 16-bit texts, each way.
#pragma once

#include "platform/system/types.h"

#include <string>
#include <string_view>

namespace platform {

// Code page 1252: byte 0x80 is the euro sign, the five unassigned bytes stand for themselves, and what has no byte
// becomes "?". These are the bytes 0x80 to 0x9F; all others stand for the character of their number.
inline constexpr WCHAR kAnsiHighControls[32] = {
    0x20AC, 0x81,   0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x8D,   0x017D, 0x8F,   0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x9D,   0x017E, 0x0178,
};

constexpr WCHAR WideFromAnsi(char byte)
{
    const auto value = static_cast<unsigned char>(byte);
    return value >= 0x80 && value < 0xA0 ? kAnsiHighControls[value - 0x80] : value;
}

char AnsiFromWide(WCHAR character);
bool HasAnsi(WCHAR character);
std::u16string WideFromAnsi(std::string_view text);
std::string AnsiFromWide(std::u16string_view text);

// Invalid input becomes U+FFFD. Characters beyond the basic plane are pairs of 16-bit units.
std::u16string WideFromUtf8(std::string_view text);
std::string Utf8FromWide(std::u16string_view text);

enum TextTests { IS_TEXT_UNICODE_STATISTICS = 1, IS_TEXT_UNICODE_ASCII16 = 2, IS_TEXT_UNICODE_SIGNATURE = 4 };

// Tells whether bytes look like 16-bit text: it has a byte-order mark, or many of its high bytes are zero. `tests`
// names the tests to make and takes those that succeeded; null means all.
BOOL IsTextUnicode(const void* bytes, int size, INT* tests);

} // namespace platform
