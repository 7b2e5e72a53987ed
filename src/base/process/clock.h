// Microseconds since the program began, for timing traces and reports.
#pragma once

#include "base/client.h"

namespace client {

void StartClock(); // is called automatically before main

int64_t GetClockMicros(); // the raw time, which begins at an arbitrary moment
int64_t GetClockMillis(); // since StartClock

} // namespace client
