// Texts in the code page of the old console, 850: file names in archives from such hosts.
#pragma once

#include "base/text/string_a.h"

namespace client {

// To Windows-1252. What has no place there becomes "?".
C_StringA ConsoleToAnsi(const C_StringA& text);

} // namespace client
