// Narrow texts in code page 1252 or UTF-8, and 16-bit texts, each way.
#pragma once

#include "platform/system/types.h"

#include <string>
#include <string_view>

namespace platform {

// Code page 1252: byte 0x80 is the euro sign, the five unassigned bytes stand for themselves, and what has no byte
// becomes "?".
WCHAR WideFromAnsi(char byte);
char AnsiFromWide(WCHAR character);
bool HasAnsi(WCHAR character);
std::u16string WideFromAnsi(std::string_view text);
std::string AnsiFromWide(std::u16string_view text);

// Bad input becomes U+FFFD. Characters beyond the basic plane are pairs of 16-bit units.
std::u16string WideFromUtf8(std::string_view text);
std::string Utf8FromWide(std::u16string_view text);

enum TextTests { IS_TEXT_UNICODE_STATISTICS = 1, IS_TEXT_UNICODE_ASCII16 = 2, IS_TEXT_UNICODE_SIGNATURE = 4 };

// Does it look like 16-bit text? It has a byte-order mark, or many of its high bytes are zero. `tests` names the tests
// wanted and takes those that said yes; null means all.
BOOL IsTextUnicode(const void* bytes, int size, INT* tests);

} // namespace platform
