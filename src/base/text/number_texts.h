// Reading and checking decimal numbers, always with a point.
#pragma once

#include "base/client.h"

namespace client {

double ParseDoubleA(const char* text);
double ParseDoubleW(const char16_t* text);

// Add to a value that the caller sets to 0 first.
void ParseIntA(const char* text, int32_t& value);
void ParseIntW(const char16_t* text, int32_t& value);
void ParseUnsignedA(const char* text, int32_t& value); // a minus sign ends the number

// Is the whole text one number?
bool IsNumberTextA(const char* text);
bool IsNumberTextW(const char16_t* text);
bool IsIntegerTextA(const char* text);

} // namespace client
