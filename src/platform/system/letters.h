// Case and kind of every character of the basic plane, whatever the locale of the C runtime.
#pragma once

#include "platform/system/types.h"

#include <string>
#include <string_view>

namespace platform {

WCHAR ToUpper(WCHAR character);
WCHAR ToLower(WCHAR character);
bool IsLetter(WCHAR character);
bool IsDigit(WCHAR character); // decimal digits of every script
bool IsLetterOrDigit(WCHAR character);

// The same for narrow text in code page 1252. A letter whose other case has no byte stays as it is.
char ToUpper(char byte);
char ToLower(char byte);

std::u16string ToUpper(std::u16string text);
std::u16string ToLower(std::u16string text);
// The wide letters, digits and signs that Japanese keyboards type become ordinary ones.
std::u16string WithoutWideForms(std::u16string text);
std::string ToUpper(std::string text);
std::string ToLower(std::string text);

// Returns less than 0, 0 or more than 0. Texts are compared by the values of their lower-case characters.
int CompareNoCase(std::u16string_view first, std::u16string_view second);
int CompareNoCase(std::string_view first, std::string_view second);

inline bool EqualNoCase(std::u16string_view first, std::u16string_view second)
{
    return first.size() == second.size() && CompareNoCase(first, second) == 0;
}

inline bool EqualNoCase(std::string_view first, std::string_view second)
{
    return first.size() == second.size() && CompareNoCase(first, second) == 0;
}

} // namespace platform
