// Reading and checking decimal numbers, always with a point.
#pragma once

#include "base/client.h"

#include <cstdint>
#include <string_view>

namespace client {

// Returns the whole number at the start of the text, which may have blanks and a sign before it. Returns `missing` when
// there is none, and the largest value for a number that is too large.
int32_t ParseInt(std::string_view text, int32_t missing = 0);
int32_t ParseInt(std::u16string_view text, int32_t missing = 0);

double ParseDoubleA(const char* text);
double ParseDoubleW(const char16_t* text);

// For numbers as servers write them, with blanks and signs in between. The digits are added to `value`, which the
// caller sets to 0 first.
void ParseIntA(const char* text, int32_t& value);
void ParseIntW(const char16_t* text, int32_t& value);
void ParseUnsignedA(const char* text, int32_t& value); // a minus sign ends the number

// True when the whole text is one number.
bool IsNumberTextA(const char* text);
bool IsNumberTextW(const char16_t* text);
bool IsIntegerTextA(const char* text);

} // namespace client
