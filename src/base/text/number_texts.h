// Reading and checking decimal numbers, always with a point.
#pragma once

#include "base/client.h"

#include <cstdint>
#include <string_view>

namespace client {

// The whole number with which the text begins, behind blanks and with a sign. Without one: what the caller says; what
// is too large becomes the largest.
int32_t ParseInt(std::string_view text, int32_t missing = 0);
int32_t ParseInt(std::u16string_view text, int32_t missing = 0);

double ParseDoubleA(const char* text);
double ParseDoubleW(const char16_t* text);

// As servers write numbers: with blanks and signs in between. They add to a value that the caller sets to 0 first.
void ParseIntA(const char* text, int32_t& value);
void ParseIntW(const char16_t* text, int32_t& value);
void ParseUnsignedA(const char* text, int32_t& value); // a minus sign ends the number

// Is the whole text one number?
bool IsNumberTextA(const char* text);
bool IsNumberTextW(const char16_t* text);
bool IsIntegerTextA(const char* text);

} // namespace client
