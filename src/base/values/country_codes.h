// Countries are named by their telephone codes. Which language do they read?
#pragma once

#include "base/client.h"

namespace client {

bool IsGermanSpeakingCountry(uint16_t country);
bool IsEnglishSpeakingCountry(uint16_t country);
bool IsSpanishSpeakingCountry(uint16_t country);

} // namespace client
