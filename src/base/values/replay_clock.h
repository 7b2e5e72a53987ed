// While a recorded visit is done again, today is the day on which it was recorded: calendars look as they did.
#pragma once

#include <cstdint>

namespace client {

// In seconds since 1970. New dates take it before any other time; 0 gives the usual one back.
void SetReplayClock(int64_t time);
int64_t GetTimeOfNewDates();

} // namespace client
