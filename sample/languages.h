// The names and formats that Commands::Language sends for a country.
#pragma once

#include "sample/record.h"

namespace sample {

// The client identifies languages by telephone codes.
inline constexpr int16_t kEnglish = 44, kGerman = 49, kFrench = 33, kSpanish = 34, kItalian = 39;

// Each message box begins with this word. It sets the language that the client speaks from then on, and the first font.
constexpr uint32_t MessageLook(int16_t country)
{
    return static_cast<uint16_t>(country) | 1U << 16;
}

// Names of months and weekdays, date patterns and separators. Unknown countries have no value.
std::optional<C_Buffer> DescribeCountry(int16_t country);

} // namespace sample
