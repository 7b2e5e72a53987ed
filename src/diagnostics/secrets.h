// What people keep secret stands in no log, and in no report that is made of one.
#pragma once

#include "base/text/strings.h"

#include <span>

namespace client {

// Remembers the last ones that were typed or used.
void KeepOutOfLogs(const C_StringU& secret);
// Writes asterisks over them, whether a letter takes one byte or two.
void HideSecrets(std::span<uint8_t> bytes);

} // namespace client
