/*
 * Derives tick counts, deadlines and dates from one microsecond count, ClockState::Now, which
 * follows real time or stands under a test's control. Ticks are that count plus tickOffset. Dates
 * come from the system's real-time clock, or from the count plus utcOffset while a test clock
 * exists. The conversions between structures all pass through a 64-bit count of 100 ns steps since
 * 1601, and the C library supplies the local time offsets. TestClock and ClockHold change the
 * shared ClockState, so they act on all threads at once.
 */
#include "platform/system/clock.h"

#include "platform/system/clock_state.h"
#include "platform/system/errors.h"

#include <algorithm>
#include <chrono>
#include <sched.h>

namespace platform {

namespace {

constexpr int64_t kSecond = 10'000'000;                 // in 100 ns steps
constexpr int64_t kUnixEpoch = 116'444'736'000'000'000; // 1970 counted from 1601

} // namespace

int64_t Clock::Now()
{
    return ClockState::Get().Now();
}

int64_t Clock::UtcTime()
{
    const ClockState& clock = ClockState::Get();
    // Under a test clock the date is tied to the count, so moving the clock by 1 ms (1000
    // microseconds) moves the date by 10'000 steps.
    if (clock.test)
        return clock.Now() * 10 + clock.utcOffset;
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    return kUnixEpoch + now.tv_sec * kSecond + now.tv_nsec / 100;
}

Deadline DeadlineAfter(DWORD milliseconds)
{
    // The product needs 64 bits: from 4'294'968 ms on, about 72 minutes, it would overflow 32
    // bits. INFINITE is singled out first, since it would otherwise become a deadline some 49.7
    // days away.
    return milliseconds == INFINITE ? kNever : Clock::Now() + int64_t{milliseconds} * 1000;
}

TestClock::TestClock(uint64_t tick, const SYSTEMTIME& utc)
{
    Sleeper::Current(); // registers the test's own thread, which must count as awake from the start
    ClockState& clock = ClockState::Get();
    // Begin comes before the two setters because they measure their offsets from Clock::Now, which
    // stands still only from here on.
    clock.Begin();
    SetTickCount(tick);
    SetUtcTime(utc);
}

TestClock::~TestClock()
{
    // The count goes on from the test's last time instead of falling back, while the tick offset
    // is cleared.
    ClockState::Get().End();
}

void TestClock::Advance(DWORD milliseconds)
{
    ClockState::Get().MoveBy(int64_t{milliseconds} * 1000);
}

void TestClock::SetUtcTime(const SYSTEMTIME& utc)
{
    FILETIME time;
    // A date that cannot be converted leaves the previous offset in force.
    if (SystemTimeToFileTime(&utc, &time))
        ClockState::Get().utcOffset = FileTimeValue(time) - Clock::Now() * 10;
}

void TestClock::SetTickCount(uint64_t tick)
{
    // With Now at 5'000'000 and a wanted tick of 1'000'000, the offset is 995'000'000.
    // GetTickCount64 adds Now again and divides by 1000, which gives 1'000'000.
    ClockState::Get().tickOffset = static_cast<int64_t>(tick) * 1000 - Clock::Now();
}

ClockHold::ClockHold()
{
    ++ClockState::Get().holds;
}

ClockHold::~ClockHold()
{
    ClockState& clock = ClockState::Get();
    // While holds exist, Jump does nothing, even if all threads have gone to sleep meanwhile. The
    // last hold to go must therefore try again, or nobody might move the clock.
    if (--clock.holds == 0 && clock.test)
        clock.JumpIfAllSleep();
}

ULONGLONG GetTickCount64()
{
    return static_cast<ULONGLONG>(Clock::Now() + ClockState::Get().tickOffset) / 1000;
}

DWORD GetTickCount()
{
    return static_cast<DWORD>(GetTickCount64());
}

void Sleep(DWORD milliseconds)
{
    if (milliseconds == 0) {
        sched_yield();
        return;
    }
    // This may use up a wake-up that was meant for another wait. That does no harm, because every wait checks its
    // condition before it sleeps.
    const Deadline deadline = DeadlineAfter(milliseconds);
    // The deadline is a fixed time, so going back to sleep after an early wake-up does not
    // lengthen the whole wait.
    while (Sleeper::Current().SleepUntil(deadline)) {
    }
}

int64_t UnixTime()
{
    return (Clock::UtcTime() - kUnixEpoch) / kSecond;
}

std::tm LocalCalendar(int64_t unixTime)
{
    std::tm result{};
    const time_t seconds = unixTime;
    localtime_r(&seconds, &result);
    return result;
}

std::tm UtcCalendar(int64_t unixTime)
{
    std::tm result{};
    const time_t seconds = unixTime;
    gmtime_r(&seconds, &result);
    return result;
}

int64_t FromLocalCalendar(std::tm calendar)
{
    // mktime normalises the structure it is given, here the function's own copy. It also reads
    // tm_isdst, where a negative value leaves the choice of daylight saving to the library.
    return mktime(&calendar);
}

FILETIME FileTimeFromUnix(int64_t seconds, int64_t nanoseconds)
{
    return MakeFileTime(kUnixEpoch + seconds * kSecond + nanoseconds / 100);
}

void GetSystemTime(SYSTEMTIME* utc)
{
    const FILETIME now = MakeFileTime(Clock::UtcTime());
    FileTimeToSystemTime(&now, utc);
}

void GetLocalTime(SYSTEMTIME* local)
{
    const FILETIME now = MakeFileTime(Clock::UtcTime());
    FILETIME moved;
    FileTimeToLocalFileTime(&now, &moved);
    FileTimeToSystemTime(&moved, local);
}

BOOL FileTimeToSystemTime(const FILETIME* fileTime, SYSTEMTIME* systemTime)
{
    using namespace std::chrono;
    // A null pointer and a count with the top bit set both end up negative, so one check refuses
    // them.
    const int64_t value = fileTime ? FileTimeValue(*fileTime) : -1;
    if (value < 0 || !systemTime)
        return Fail(ERROR_INVALID_PARAMETER);
    // A value of 900'000'000'000 is 25 hours: the remainder gives 3'600'000 ms, which is 01:00,
    // and the quotient gives day 1, which is 2 January 1601.
    const int64_t sinceMidnight = value % (86400 * kSecond) / 10'000; // milliseconds
    const sys_days day = sys_days{year{1601} / 1 / 1} + days{value / (86400 * kSecond)};
    const year_month_day date{day};
    *systemTime = {static_cast<WORD>(int{date.year()}),          static_cast<WORD>(unsigned{date.month()}),
                   static_cast<WORD>(weekday{day}.c_encoding()), static_cast<WORD>(unsigned{date.day()}),
                   static_cast<WORD>(sinceMidnight / 3'600'000), static_cast<WORD>(sinceMidnight / 60'000 % 60),
                   static_cast<WORD>(sinceMidnight / 1000 % 60), static_cast<WORD>(sinceMidnight % 1000)};
    return TRUE;
}

BOOL SystemTimeToFileTime(const SYSTEMTIME* systemTime, FILETIME* fileTime)
{
    using namespace std::chrono;
    if (!systemTime || !fileTime)
        return Fail(ERROR_INVALID_PARAMETER);
    const SYSTEMTIME& time = *systemTime;
    const year_month_day date{year{time.wYear}, month{time.wMonth}, day{time.wDay}};
    // ok() refuses dates such as 30 February. The last year allowed keeps the result within a
    // signed 64-bit count. The day of the week is not looked at.
    if (!date.ok() || time.wYear < 1601 || time.wYear > 30827 || time.wHour > 23 || time.wMinute > 59 ||
        time.wSecond > 59 || time.wMilliseconds > 999)
        return Fail(ERROR_INVALID_PARAMETER);
    const int64_t dayCount = (sys_days{date} - sys_days{year{1601} / 1 / 1}).count();
    const int64_t seconds = ((dayCount * 24 + time.wHour) * 60 + time.wMinute) * 60 + time.wSecond;
    *fileTime = MakeFileTime(seconds * kSecond + time.wMilliseconds * 10'000);
    return TRUE;
}

BOOL FileTimeToLocalFileTime(const FILETIME* utc, FILETIME* local)
{
    if (!utc || !local)
        return Fail(ERROR_INVALID_PARAMETER);
    const int64_t value = FileTimeValue(*utc);
    // The offset is the one that holds at the converted time, not today's, so a summer date gets
    // the summer offset even in winter.
    const std::tm calendar = LocalCalendar((value - kUnixEpoch) / kSecond);
    *local = MakeFileTime(value + calendar.tm_gmtoff * kSecond);
    return TRUE;
}

DWORD GetTimeZoneInformation(TIME_ZONE_INFORMATION* zone)
{
    if (!zone) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return TIME_ZONE_ID_INVALID;
    }
    *zone = {};
    const int64_t now = UnixTime();
    const std::tm today = LocalCalendar(now);
    // Copies at most 31 characters, so the last element of the zeroed array still ends the name.
    const auto setName = [](WCHAR(&target)[32], const char* name) {
        for (int i = 0; i < 31 && name[i]; ++i)
            target[i] = static_cast<unsigned char>(name[i]);
    };
    // The rules of the zone are found by looking at one day of each month of this year.
    bool hasDaylight = false;
    long standard = today.tm_gmtoff;
    for (int month = 0; month < 12; ++month) {
        std::tm middle{};
        middle.tm_year = today.tm_year;
        middle.tm_mon = month;
        middle.tm_mday = 15;
        // Lets mktime find out whether daylight saving holds on that day. Converting the result
        // back then fills in the offset and the zone's name.
        middle.tm_isdst = -1;
        const std::tm sample = LocalCalendar(FromLocalCalendar(middle));
        if (sample.tm_isdst > 0) {
            hasDaylight = true;
            // For now this is the full distance from UTC; the subtraction after the loop makes it
            // relative to Bias. With offsets of 3600 and 7200 seconds, -120 is stored here, Bias
            // becomes -60, and DaylightBias ends as -60.
            zone->DaylightBias = static_cast<LONG>(-sample.tm_gmtoff / 60);
            setName(zone->DaylightName, sample.tm_zone);
        } else {
            standard = sample.tm_gmtoff;
            setName(zone->StandardName, sample.tm_zone);
        }
    }
    zone->Bias = static_cast<LONG>(-standard / 60);
    zone->DaylightBias = hasDaylight ? zone->DaylightBias - zone->Bias : 0;
    if (!hasDaylight)
        return TIME_ZONE_ID_UNKNOWN;
    return today.tm_isdst > 0 ? TIME_ZONE_ID_DAYLIGHT : TIME_ZONE_ID_STANDARD;
}

} // namespace platform
