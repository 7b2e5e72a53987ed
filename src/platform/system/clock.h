// The one clock: tick counts, time stamps, timers, time-outs and dates all read it, and a test can replace it.
#pragma once

#include "platform/system/sleeper.h"
#include "platform/system/types.h"

#include <ctime>

namespace platform {

class Clock
{
public:
    // Microseconds that only grow. Deadlines are times of this kind.
    static int64_t Now();

    // 100 ns steps since 1601, UTC.
    static int64_t UtcTime();
};

// While a TestClock exists, time stands still as long as code runs, moves when the test moves it, and jumps to the next
// deadline when every thread of the layer sleeps: a wait of an hour takes no time.
//
// A thread that waits for a socket, a process or a join may be woken from outside the layer, where the test clock
// doesn't hold. While a thread waits like this, the clock jumps only after the whole process has been quiet for a
// while.
class TestClock
{
public:
    // The tick count and the date (UTC) with which the test begins.
    explicit TestClock(uint64_t tick = 1'000'000, const SYSTEMTIME& utc = {2024, 3, 5, 15, 10, 0, 0, 0});
    ~TestClock();
    TestClock(const TestClock&) = delete;
    TestClock& operator=(const TestClock&) = delete;

    void Advance(DWORD milliseconds);
    void SetUtcTime(const SYSTEMTIME& utc);
    void SetTickCount(uint64_t tick);
};

// The test clock does not jump while a ClockHold exists. It is for threads that do not belong to the layer but are busy
// on its behalf, such as a test server that is working on an answer.
class ClockHold
{
public:
    ClockHold();
    ~ClockHold();
    ClockHold(const ClockHold&) = delete;
    ClockHold& operator=(const ClockHold&) = delete;
};

// Milliseconds; the 32-bit count wraps after 49.7 days, so callers compare differences.
DWORD GetTickCount();
ULONGLONG GetTickCount64();

void Sleep(DWORD milliseconds);

// Seconds since 1970 by this clock. Callers use it instead of the C runtime's `time`.
int64_t UnixTime();
// Converts such seconds to calendar time and back. Fields outside their range are normalised.
std::tm LocalCalendar(int64_t unixTime);
std::tm UtcCalendar(int64_t unixTime);
int64_t FromLocalCalendar(std::tm calendar);

void GetSystemTime(SYSTEMTIME* utc);
void GetLocalTime(SYSTEMTIME* local);

BOOL FileTimeToSystemTime(const FILETIME* fileTime, SYSTEMTIME* systemTime);
BOOL SystemTimeToFileTime(const SYSTEMTIME* systemTime, FILETIME* fileTime);
BOOL FileTimeToLocalFileTime(const FILETIME* utc, FILETIME* local);

constexpr int64_t FileTimeValue(const FILETIME& time)
{
    return static_cast<int64_t>((static_cast<uint64_t>(time.dwHighDateTime) << 32) | time.dwLowDateTime);
}

constexpr FILETIME MakeFileTime(int64_t value)
{
    return {static_cast<DWORD>(value), static_cast<DWORD>(static_cast<uint64_t>(value) >> 32)};
}

FILETIME FileTimeFromUnix(int64_t seconds, int64_t nanoseconds = 0);

struct TIME_ZONE_INFORMATION
{
    LONG Bias = 0; // minutes west of UTC
    WCHAR StandardName[32] = {};
    SYSTEMTIME StandardDate;
    LONG StandardBias = 0;
    WCHAR DaylightName[32] = {};
    SYSTEMTIME DaylightDate;
    LONG DaylightBias = 0;
};

inline constexpr DWORD TIME_ZONE_ID_UNKNOWN = 0; // the zone has no daylight saving
inline constexpr DWORD TIME_ZONE_ID_STANDARD = 1;
inline constexpr DWORD TIME_ZONE_ID_DAYLIGHT = 2;
inline constexpr DWORD TIME_ZONE_ID_INVALID = 0xFFFFFFFF;

// Returns whether standard time or daylight saving time holds now.
DWORD GetTimeZoneInformation(TIME_ZONE_INFORMATION* zone);

} // namespace platform
