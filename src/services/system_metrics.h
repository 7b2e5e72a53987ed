// Sizes and abilities of this machine by the names that servers ask for.
#pragma once

#include "base/text/strings.h"

namespace client {

// "SM_CXSCREEN" in any mix of cases, or a number above 0; -1 for an unknown name.
int32_t GetSystemMetricByName(const C_StringA& name);

} // namespace client
