// What Commands::Language tells the client of a country, so that dates and numbers look there as people are used to.
#pragma once

#include "sample/record.h"

namespace sample {

// Telephone codes, as the client knows its languages.
inline constexpr int16_t kEnglish = 44, kGerman = 49, kFrench = 33, kSpanish = 34, kItalian = 39;

// With which messages begin: the language that the client speaks from then on, and the first font.
constexpr uint32_t MessageLook(int16_t country)
{
    return static_cast<uint16_t>(country) | 1U << 16;
}

// Names of months and weekdays, patterns of dates and separators; nothing for English, which the client knows itself.
std::optional<C_Buffer> DescribeCountry(int16_t country);

} // namespace sample
