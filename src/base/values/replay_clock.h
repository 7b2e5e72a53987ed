// While a recorded session is replayed, the current date is the one of the recording, so that calendars look the same.
#pragma once

#include <cstdint>

namespace client {

// The time is in seconds since 1970. New dates use it before any other time; 0 switches it off.
void SetReplayClock(int64_t time);
int64_t GetTimeOfNewDates();

} // namespace client
