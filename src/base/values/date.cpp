#include "base/values/date.h"

#include "base/records/buffer.h"
#include "base/values/replay_clock.h"

#include "platform/system/clock.h"

#include <atomic>
#include <bit>
#include <cmath>
#include <limits>

namespace client {

namespace {

// Number of days before each month, and in the whole year.
constexpr int32_t kDaysBefore[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334, 365};
constexpr int32_t kMillisecondsPerMinute = 60000;

bool IsLeapYear(int32_t year)
{
    return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
}

int32_t DaysBeforeMonth(int32_t year, int32_t month)
{
    return kDaysBefore[month - 1] + (month > 2 && IsLeapYear(year));
}

// Calculates the remaining members from year, month and day of the year.
void CompleteParts(S_DateParts& parts)
{
    parts.daysInYear = static_cast<int16_t>(DaysInYear(parts.year));
    parts.daysInMonth = DaysBeforeMonth(parts.year, parts.month + 1) - DaysBeforeMonth(parts.year, parts.month);
    parts.weekday = (WeekdayOfJanuary1(parts.year) + parts.dayOfYear - 2) % 7 + 1;
}

std::atomic<int64_t> g_SubstituteNow{0}; // Unix time; 0: none
std::atomic<int64_t> g_ReplayClock{0};

std::tm LocalNow()
{
    return LocalCalendar(GetTimeOfNewDates());
}

} // namespace

void SetReplayClock(int64_t time)
{
    g_ReplayClock = time;
}

int64_t GetTimeOfNewDates()
{
    for (const int64_t time : {g_ReplayClock.load(), g_SubstituteNow.load()}) {
        if (time)
            return time;
    }
    return UnixTime();
}

int32_t DaysInYear(int32_t year)
{
    return 365 + IsLeapYear(year);
}

int32_t WeekdayOfJanuary1(int32_t year)
{
    const int64_t before = (year == 0 ? 1 : year) - int64_t{1};
    const int64_t days = before * 365 + before / 4 - before / 100 + before / 400;
    return static_cast<int32_t>(((days + 1) % 7 + 7) % 7) + 1; // 1 January of the year 1 was a Monday
}

void DayOfYearToYmd(S_DateParts& parts)
{
    if (parts.year == 0)
        parts.year = 1;
    parts.dayOfYear = static_cast<int16_t>(std::clamp<int32_t>(parts.dayOfYear, 1, DaysInYear(parts.year)));
    parts.month = 12;
    while (parts.month > 1 && DaysBeforeMonth(parts.year, parts.month) >= parts.dayOfYear)
        --parts.month;
    parts.day = parts.dayOfYear - DaysBeforeMonth(parts.year, parts.month);
    CompleteParts(parts);
}

void YmdToDayOfYear(S_DateParts& parts)
{
    if (parts.year == 0)
        parts.year = 1;
    parts.month = std::clamp(parts.month, 1, 12);
    parts.dayOfYear = 1;
    CompleteParts(parts);
    parts.day = std::clamp(parts.day, 1, parts.daysInMonth);
    parts.dayOfYear = static_cast<int16_t>(DaysBeforeMonth(parts.year, parts.month) + parts.day);
    CompleteParts(parts);
}

// --- C_Date ---------------------------------------------------------------------------------------------------------

C_Date C_Date::FromYmd(int32_t year, int32_t month, int32_t day)
{
    S_DateParts parts;
    parts.year = static_cast<int16_t>(year);
    parts.month = month;
    parts.day = day;
    YmdToDayOfYear(parts);
    C_Date date = Empty();
    date.mYear = parts.year;
    date.mDayOfYear = parts.dayOfYear;
    return date;
}

C_Date C_Date::FromTm(const std::tm* time)
{
    if (time)
        return FromYmd(time->tm_year + 1900, time->tm_mon + 1, time->tm_mday);
    C_Date zero = Empty();
    zero.SetZeroDate();
    return zero;
}

void C_Date::SetToday()
{
    const std::tm now = LocalNow();
    const C_Date today = FromTm(&now);
    mYear = today.mYear;
    mDayOfYear = today.mDayOfYear;
}

void C_Date::SetYearDay(int32_t year, int32_t dayOfYear)
{
    if (year == -1) {
        mYear = -1;
        mDayOfYear = static_cast<int16_t>(dayOfYear);
        return;
    }
    S_DateParts parts;
    parts.year = static_cast<int16_t>(year);
    parts.dayOfYear = static_cast<int16_t>(dayOfYear);
    DayOfYearToYmd(parts);
    mYear = parts.year;
    mDayOfYear = parts.dayOfYear;
}

S_DateParts C_Date::GetParts() const
{
    S_DateParts parts;
    parts.year = mYear;
    parts.dayOfYear = mDayOfYear;
    DayOfYearToYmd(parts);
    return parts;
}

void C_Date::SetYear(int32_t year)
{
    if (year == mYear)
        return;
    const S_DateParts parts = GetParts();
    *this = FromYmd(year, parts.month, parts.day);
}

void C_Date::SetMonth(int32_t month)
{
    *this = FromYmd(mYear, month, GetDay());
}

void C_Date::SetDay(int32_t day)
{
    const S_DateParts parts = GetParts();
    if (day != parts.day)
        *this = FromYmd(mYear, parts.month, day);
}

bool C_Date::IsValid() const
{
    return mYear >= 0 && mDayOfYear >= 1 && mDayOfYear <= DaysInYear(mYear);
}

void C_Date::SetPacked(int32_t packed)
{
    const auto year = static_cast<int16_t>(packed & 0xFFFF);
    const int32_t day = packed >> 16;
    const bool valid = year >= 0 && day >= 1 && day <= DaysInYear(year);
    mYear = valid ? year : int16_t{-1};
    mDayOfYear = valid ? static_cast<int16_t>(day) : int16_t{1};
}

int32_t C_Date::ToPacked() const
{
    return IsValid() ? mDayOfYear << 16 | mYear : -1;
}

int32_t C_Date::GetJulianDay() const
{
    if (!IsValid())
        return -1;
    // The year begins in March here, so that the leap day is its last day.
    const S_DateParts parts = GetParts();
    const bool isAfterMarch = parts.month >= 3;
    const int32_t year = isAfterMarch ? mYear : mYear - 1;
    const int32_t daysBefore = (153 * parts.month + (isAfterMarch ? 0 : 1836) - 457) / 5;
    return parts.day + daysBefore + year % 100 * 1461 / 4 + year / 100 * 146097 / 4 + 1721119;
}

void C_Date::SetJulianDay(int32_t number)
{
    if (number == -1) {
        *this = Empty();
        return;
    }
    const int64_t shifted = int64_t{4} * number - 6884477;
    const int64_t century = shifted / 146097;
    const int64_t inCentury = (shifted % 146097 / 4) * 4 + 3;
    const int64_t yearInCentury = inCentury / 1461;
    const int64_t marchDay = (inCentury % 1461 / 4) * 5 + 2;
    const int64_t marchMonth = marchDay / 153;
    const int64_t year = century * 100 + yearInCentury + (marchMonth >= 10);
    const int64_t month = marchMonth < 10 ? marchMonth + 3 : marchMonth - 9;
    *this =
        FromYmd(static_cast<int32_t>(year), static_cast<int32_t>(month), static_cast<int32_t>(marchDay % 153 / 5 + 1));
}

int32_t C_Date::GetWeekNumber(int32_t firstDaySelector) const
{
    const int32_t k = firstDaySelector == 1 ? 6 : 5;
    const auto startOfWeek1 = [k](int32_t year) { return 4 - (FromYmd(year, 1, 4).GetWeekday() + k) % 7; };
    const int32_t start = startOfWeek1(mYear);
    if (mDayOfYear < start)
        return (mDayOfYear - startOfWeek1(mYear - 1) + DaysInYear(mYear - 1)) / 7 + 1;
    const int32_t week = (mDayOfYear - start) / 7 + 1;
    const bool isInNextYear = week >= 53 && mDayOfYear - DaysInYear(mYear) >= startOfWeek1(mYear + 1);
    return isInNextYear ? 1 : week;
}

C_Date C_Date::GetMondayOfWeek() const
{
    C_Date monday = *this;
    monday.AddDays((2 - GetWeekday()) % 7);
    return monday;
}

void C_Date::AddDays(int32_t days)
{
    int64_t day = int64_t{mDayOfYear} + days;
    int32_t year = mYear;
    while (day > DaysInYear(year) && year < INT16_MAX)
        day -= DaysInYear(year++);
    while (day <= 0 && year > INT16_MIN)
        day += DaysInYear(--year);
    mYear = static_cast<int16_t>(year);
    mDayOfYear = static_cast<int16_t>(std::clamp<int64_t>(day, 1, DaysInYear(year)));
}

void C_Date::AddMonths(int32_t months)
{
    const S_DateParts parts = GetParts();
    const int64_t count = int64_t{parts.year} * 12 + parts.month - 1 + months;
    const int64_t year = count >= 0 ? count / 12 : -((-count + 11) / 12);
    *this = FromYmd(static_cast<int32_t>(std::clamp<int64_t>(year, INT16_MIN, INT16_MAX)),
                    static_cast<int32_t>(count - year * 12) + 1, parts.day);
}

C_Date C_Date::PlusWeeks(int32_t weeks) const
{
    C_Date date = *this;
    date.AddDays(static_cast<int32_t>(std::clamp<int64_t>(int64_t{weeks} * 7, INT32_MIN, INT32_MAX)));
    return date;
}

C_Date C_Date::PlusMonths(int32_t months) const
{
    C_Date date = *this;
    date.AddMonths(months);
    return date;
}

C_Date C_Date::PlusYears(int32_t years) const
{
    return PlusMonths(static_cast<int32_t>(std::clamp<int64_t>(int64_t{years} * 12, INT32_MIN, INT32_MAX)));
}

bool C_Date::Write(C_Buffer& buffer)
{
    buffer.WriteInt16(mYear);
    buffer.WriteInt16(mDayOfYear);
    buffer.EndRecord();
    return true;
}

bool C_Date::Read(C_Buffer& buffer)
{
    mYear = buffer.ReadInt16Or(-1);
    mDayOfYear = buffer.ReadInt16Or(1);
    return buffer.NextRecord();
}

// --- C_DateTime -----------------------------------------------------------------------------------------------------

C_DateTime::C_DateTime(const C_Date& date, int32_t hour, int32_t minute, int32_t milliseconds)
    : C_Date(C_Date::Empty())
{
    Set(date, hour, minute, milliseconds);
}

void C_DateTime::SetZero()
{
    SetZeroDate();
    mHour = mMinute = 0;
    mMilliseconds = 0;
}

void C_DateTime::Set(const C_Date& date, int32_t hour, int32_t minute, int32_t milliseconds)
{
    const bool inRange = hour >= 0 && hour <= 23 && minute >= 0 && minute <= 59 && milliseconds >= 0 &&
                         milliseconds < kMillisecondsPerMinute;
    if (!date.IsValid() || !inRange) {
        SetZero();
        return;
    }
    C_Date::operator=(date);
    mHour = static_cast<uint8_t>(hour);
    mMinute = static_cast<uint8_t>(minute);
    mMilliseconds = static_cast<uint16_t>(milliseconds);
}

void SetSubstituteNow(int32_t date, int32_t time)
{
    constexpr int32_t kLowHalf = 0xFFFF;
    C_DateTime now = C_DateTime::Zero();
    now.SetYearDay(date & kLowHalf, date >> 16);
    now.SetPackedTime(time);
    std::tm calendar{};
    calendar.tm_year = now.GetYear() - 1900;
    calendar.tm_mon = now.GetMonth() - 1;
    calendar.tm_mday = now.GetDay();
    calendar.tm_hour = now.GetHour();
    calendar.tm_min = now.GetMinute();
    calendar.tm_sec = now.GetMilliseconds() / 1000;
    calendar.tm_isdst = -1;
    g_SubstituteNow = date > 0 && now.IsValid() ? std::mktime(&calendar) : 0;
}

void C_DateTime::SetNow()
{
    const std::tm now = LocalNow();
    SetFromTm(&now);
}

void C_DateTime::SetNowMs()
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    Set(FromYmd(now.wYear, now.wMonth, now.wDay), now.wHour, now.wMinute, now.wSecond * 1000 + now.wMilliseconds);
}

void C_DateTime::SetFromTm(const std::tm* time)
{
    if (time)
        Set(FromTm(time), time->tm_hour, time->tm_min, time->tm_sec * 1000);
    else
        SetZero();
}

void C_DateTime::SetTime(int32_t hour, int32_t minute, int32_t milliseconds)
{
    mHour = static_cast<uint8_t>(std::clamp(hour, 0, 23));
    mMinute = static_cast<uint8_t>(std::clamp(minute, 0, 59));
    mMilliseconds = static_cast<uint16_t>(std::clamp(milliseconds, 0, kMillisecondsPerMinute - 1));
}

void C_DateTime::SetPackedTime(int32_t packed)
{
    mHour = static_cast<uint8_t>(packed >> 24);
    mMinute = static_cast<uint8_t>(packed >> 16);
    mMilliseconds = static_cast<uint16_t>(packed);
}

bool C_DateTime::IsValid() const
{
    return C_Date::IsValid() && mHour <= 23 && mMinute <= 59 && mMilliseconds < kMillisecondsPerMinute;
}

int32_t C_DateTime::ToPackedTime() const
{
    return IsValid() ? mHour << 24 | mMinute << 16 | mMilliseconds : -1;
}

double C_DateTime::ToDouble(bool useJulianDay) const
{
    if (!IsValid())
        return std::bit_cast<double>(uint64_t{0xFFF8000000000000});
    // Adding half a unit of the last digit makes the conversion back exact to the second.
    const int32_t seconds = (mHour * 60 + mMinute) * 60 + mMilliseconds / 1000;
    return (useJulianDay ? GetJulianDay() : ToPacked()) + (seconds * 10 + 5) / 1000000.0;
}

C_DateTime C_DateTime::FromDouble(double value)
{
    C_DateTime result = Zero();
    if (!(std::abs(value) < 2147483648.0)) { // also true for NaN
        result.SetPacked(-1);
        return result;
    }
    const auto whole = static_cast<int32_t>(value);
    const auto second = static_cast<int32_t>((value - whole) * 100000);
    result.SetPacked(whole);
    result.SetTime(second / 3600, second / 60 % 60, second % 60 * 1000);
    return result;
}

void C_DateTime::AddMilliseconds(int32_t milliseconds)
{
    constexpr int64_t kDay = 24 * 60 * int64_t{kMillisecondsPerMinute};
    const int64_t now = (int64_t{mHour} * 60 + mMinute) * kMillisecondsPerMinute + mMilliseconds + milliseconds;
    const int64_t days = now >= 0 ? now / kDay : -((-now + kDay - 1) / kDay);
    const int64_t inDay = now - days * kDay;
    AddDays(static_cast<int32_t>(days));
    mHour = static_cast<uint8_t>(inDay / kMillisecondsPerMinute / 60);
    mMinute = static_cast<uint8_t>(inDay / kMillisecondsPerMinute % 60);
    mMilliseconds = static_cast<uint16_t>(inDay % kMillisecondsPerMinute);
}

C_StringU C_DateTime::FormatTime() const
{
    C_StringU text;
    text.Format(u"%2.2d:%02.2d.%02.2d", mHour, mMinute, mMilliseconds / 1000);
    if (mMilliseconds % 1000) {
        text.AppendFormat(u",%03.3d", mMilliseconds % 1000);
        for (int i = 0; i < 2 && text[text.GetLength() - 1] == u'0'; ++i)
            text.SetLength(text.GetLength() - 1, 0);
    }
    return text;
}

bool C_DateTime::Write(C_Buffer& buffer)
{
    C_Date::Write(buffer);
    buffer.WriteInt16(mHour);
    buffer.WriteInt16(mMinute);
    buffer.WriteInt16(mMilliseconds);
    buffer.EndRecord();
    return true;
}

bool C_DateTime::Read(C_Buffer& buffer)
{
    C_Date::Read(buffer);
    const C_Date date = *this;
    const int32_t hour = buffer.ReadInt16Or(0);
    const int32_t minute = buffer.ReadInt16Or(0);
    const int32_t milliseconds = buffer.ReadUInt16Or(0);
    Set(date, hour, minute, milliseconds);
    return buffer.NextRecord();
}

} // namespace client
