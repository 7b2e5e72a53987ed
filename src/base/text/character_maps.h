// The platform's character maps, and the comparisons and searches built on them. Narrow text is Windows-1252. It is
// ordered by the code points of its characters, so that narrow and UTF-16 texts sort alike. The user's locale has no
// influence.
#pragma once

#include "base/client.h"

#include <string_view>

namespace client {

uint8_t ToUpperA(uint8_t byte);
uint8_t ToLowerA(uint8_t byte);
char16_t ToUpperW(char16_t character);
char16_t ToLowerW(char16_t character);
// Like ToUpperW, except for the few Latin-1 characters that ToUpperW leaves alone: here the micro sign becomes a Greek
// capital M.
char16_t ToUpperChar(char16_t character);

// Return the difference of the first two characters that differ after mapping, or 0. A text that continues where the
// other ends is greater by 1. Null texts count as empty.
int32_t CompareA(const char* first, const char* second);
int32_t CompareAW(const char* first, const char16_t* second);
int32_t CompareW(const char16_t* first, const char16_t* second);
int32_t CompareNoCaseA(const char* first, const char* second);
int32_t CompareNoCaseAW(const char* first, const char16_t* second);
int32_t CompareNoCaseWA(const char16_t* first, const char* second);
int32_t CompareNoCaseW(const char16_t* first, const char16_t* second);
// These compare at most n characters.
int32_t CompareNA(const char* first, const char* second, int32_t n);
int32_t CompareNoCaseNA(const char* first, const char* second, int32_t n);
int32_t CompareNoCaseNW(const char16_t* first, const char16_t* second, int32_t n);

// Return the leftmost occurrence, or null. An empty pattern is found at the start.
const char* FindNoCaseA(std::string_view text, std::string_view pattern);
const char16_t* FindNoCaseW(std::u16string_view text, std::u16string_view pattern);

// Return copies that the caller frees with delete[]; null for null.
char* StrDupA(const char* text);
char16_t* StrDupW(const char16_t* text);

} // namespace client
