/*
 * Looks a telephone code up in one table for each language. 352 stands in the German one, and a
 * code that is in no table gives false everywhere.
 */
#include "base/values/country_codes.h"

#include <algorithm>

namespace client {

namespace {

// The binary search needs ascending order, so a new code must go in its sorted place.
constexpr uint16_t kGerman[] = {41, 43, 49, 352};
constexpr uint16_t kEnglish[] = {1, 44, 53, 61, 64, 65, 500, 673};
constexpr uint16_t kSpanish[] = {34, 51, 52, 54, 55, 56, 57, 58, 351, 502, 503, 504, 505, 506, 507, 591, 593, 595, 598};

} // namespace

bool IsGermanSpeakingCountry(uint16_t country)
{
    return std::ranges::binary_search(kGerman, country);
}

bool IsEnglishSpeakingCountry(uint16_t country)
{
    return std::ranges::binary_search(kEnglish, country);
}

bool IsSpanishSpeakingCountry(uint16_t country)
{
    return std::ranges::binary_search(kSpanish, country);
}

} // namespace client
