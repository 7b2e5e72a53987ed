// Numbers that lie exactly between two texts are pushed away from zero by a trace before they are shown, so that 0.285
// shows as 0.29 although no binary number is 0.285. Off until the server switches it on.
#pragma once

#include "base/client.h"

namespace client {

void SetRoundForDecimals(bool on);

// `decimals` is the number of decimals shown; only 1 to 8 move the value.
double RoundForDecimals(int32_t decimals, double value);

} // namespace client
