// Microseconds since the program began, for timing traces and reports.
#pragma once

#include "base/client.h"

namespace client {

void StartClock(); // runs by itself before main

int64_t GetClockMicros(); // the reading itself; its start is any moment
int64_t GetClockMillis(); // since the start

} // namespace client
