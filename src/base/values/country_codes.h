// The server names countries by their telephone codes. This finds the language of such a country.
#pragma once

#include "base/client.h"

namespace client {

bool IsGermanSpeakingCountry(uint16_t country);
bool IsEnglishSpeakingCountry(uint16_t country);
bool IsSpanishSpeakingCountry(uint16_t country);

} // namespace client
