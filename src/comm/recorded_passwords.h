// Passwords in recordings of visits. Test tools read the user's setting with their key, too.
#pragma once

#include "base/text/strings.h"

#include <optional>

namespace client {

// Returns Base64, which differs each time. Without the key it is empty, and the error output says so once.
C_StringU EncryptRecordedPassword(const C_StringU& password);
// Nothing: the text is no such password, or it was written with another key.
std::optional<C_StringU> DecryptRecordedPassword(const C_StringU& text);

} // namespace client
