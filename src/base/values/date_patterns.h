// Makes patterns for dates from others.
#pragma once

#include "base/text/strings.h"

namespace client {

// Returns the pattern without the day of the week, which may stand at either end of it.
C_StringU WithoutWeekday(const C_StringU& pattern);

} // namespace client
