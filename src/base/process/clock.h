// The time for traces and reports: microseconds since the program began, and the time of day as a text.
#pragma once

#include "base/text/string_u.h"

namespace client {

void StartClock(); // is called automatically before main

int64_t GetClockMicros(); // the raw time, which begins at an arbitrary moment
int64_t GetClockMillis(); // since StartClock

C_StringU FormatCurrentTime(const char16_t* pattern = u"%d.%m.%Y_%H.%M"); // local time; the pattern is that of strftime

} // namespace client
