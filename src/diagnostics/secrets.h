// What people keep secret stands in no log, and in no report that is made of one.
#pragma once

#include "base/text/strings.h"

#include <span>
#include <string>

namespace client {

// Remembers the last ones that were typed or used.
void KeepOutOfLogs(const C_StringU& secret);
// Addresses in a text may carry them: "-proxy=user:password@host:port".
std::string WithoutLogins(std::string text);
C_StringU WithoutLogins(const C_StringU& text);
// Writes asterisks over them, whether a letter takes one byte or two.
void HideSecrets(std::span<uint8_t> bytes);

} // namespace client
