// The printf and scanf families for narrow and 16-bit texts, written once, always with a decimal point.
//
// In wide formats %s and %c take wide text and %S and %C narrow text, in narrow formats the reverse; %hs is always
// narrow, %ls and %ws always wide. Narrow text is code page 1252. Sizes: hh, h, l, ll, I32, I64, I, z, t, j. %l alone
// is 32 bits wide, as LONG and DWORD are; %p is 16 upper-case digits without 0x. %n is refused.
#pragma once

#include "platform/system/types.h"

#include <cstdarg>
#include <ctime>
#include <string>

namespace platform {

// These append to the text. They answer the number of characters added, or -1 for an invalid format, which leaves the
// text unchanged. The caller's list is copied, so it can be used again.
int AppendFormatV(std::string& text, const char* format, va_list arguments);
int AppendFormatV(std::u16string& text, const WCHAR* format, va_list arguments);

std::string Format(const char* format, ...);
std::u16string Format(const WCHAR* format, ...);

// These return the number of fields stored, or -1 when the text ended before the first one. They know %d, %u, %i, %x
// and %n for numbers of 32 bits, and %s for a word of the format's own characters; without a width it is stored whole.
int Scan(const WCHAR* text, const WCHAR* format, ...);

// Reads the longest number that the text begins with; 0 when there is none.
double wcstod(const WCHAR* text, WCHAR** end);
double strtodC(const char* text, char** end); // strtod with a decimal point in every locale

std::u16string FormatTime(const WCHAR* format, const std::tm& time); // strftime with English names

} // namespace platform
