// Converts from the old console code page 850, in which some archives store file names.
#pragma once

#include "base/text/string_a.h"

namespace client {

// Converts to Windows-1252. Characters that do not exist there become "?".
C_StringA ConsoleToAnsi(const C_StringA& text);

} // namespace client
