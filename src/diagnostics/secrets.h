// Keeps the user's secrets out of logs, and out of reports that contain them.
#pragma once

#include "base/text/strings.h"

#include <span>
#include <string>

namespace client {

// Remembers the latest secrets that the user typed or the client used.
void KeepOutOfLogs(const C_StringU& secret);
// Removes logins from addresses in a text, such as "-proxy=user:password@host:port".
std::string WithoutLogins(std::string text);
C_StringU WithoutLogins(const C_StringU& text);
// Overwrites the remembered secrets with asterisks, both as narrow and as UTF-16 text.
void HideSecrets(std::span<uint8_t> bytes);

} // namespace client
