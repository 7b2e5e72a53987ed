/*
 * Keeps one start moment, which StartClock sets and GetClockMillis subtracts from the raw time, so
 * another call of StartClock begins the milliseconds at zero again.
 */
#include "base/process/clock.h"

#include "platform/system/clock.h"
#include "platform/system/formatting.h"

#include <atomic>

namespace client {

namespace {

std::atomic<int64_t> start{0};

[[maybe_unused]] const bool isStarted = (StartClock(), true);

} // namespace

void StartClock()
{
    start = GetClockMicros();
}

int64_t GetClockMicros()
{
    return platform::Clock::Now();
}

int64_t GetClockMillis()
{
    // The division truncates: 2999 microseconds after the start give 2.
    return (GetClockMicros() - start) / 1000;
}

C_StringU FormatCurrentTime(const char16_t* pattern)
{
    return C_StringU(std::u16string_view(platform::FormatTime(pattern, platform::LocalCalendar(platform::UnixTime()))));
}

} // namespace client
