// Sizes and abilities of this machine, by the names that servers use.
#pragma once

#include "base/text/strings.h"

namespace client {

// Takes "SM_CXSCREEN" in any case, or a number above 0. Returns -1 for an unknown name.
int32_t GetSystemMetricByName(const C_StringA& name);

} // namespace client
