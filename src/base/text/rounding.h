// Numbers exactly between two texts are moved slightly away from zero before they are shown, so that 0.285 shows as
// 0.29 although its binary value is a little smaller. This is off until the server switches it on.
#pragma once

#include "base/client.h"

namespace client {

void SetRoundForDecimals(bool on);

// `decimals` is the number of decimals shown. The value only changes for 1 to 8 of them.
double RoundForDecimals(int32_t decimals, double value);

} // namespace client
