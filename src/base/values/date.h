// Calendar values. A date is a year and a day of the year; a date-time adds hour, minute and the milliseconds within
// the minute. Weekdays count from 1 = Sunday. The calendar is the Gregorian one throughout.
#pragma once

#include "base/records/archive.h"

#include <ctime>

namespace client {

class C_LaenderCache_Eintrag;

struct S_DateParts
{
    int16_t year = 0;
    int32_t month = 0;
    int32_t day = 0;
    int32_t weekday = 0;
    int16_t dayOfYear = 0;
    int32_t daysInMonth = 0;
    int16_t daysInYear = 0;
};

int32_t DaysInYear(int32_t year);
int32_t WeekdayOfJanuary1(int32_t year);
// These fill in the other members, and bring values that are out of range into it.
void DayOfYearToYmd(S_DateParts& parts);
void YmdToDayOfYear(S_DateParts& parts);

// Closes a record of its own.
class C_Date : public C_ArchivObject
{
public:
    C_Date() { SetToday(); }
    C_Date(int32_t year, int32_t dayOfYear) { SetYearDay(year, dayOfYear); }
    static C_Date Empty() { return C_Date(-1, 1); }
    static C_Date FromYmd(int32_t year, int32_t month, int32_t day);
    static C_Date FromTm(const std::tm* time);

    void SetToday();
    void SetYearDay(int32_t year, int32_t dayOfYear);
    void SetYear(int32_t year);
    void SetMonth(int32_t month);
    void SetDay(int32_t day);
    void SetJulianDay(int32_t number); // -1 gives the empty date
    void SetPacked(int32_t packed);

    bool IsValid() const;
    bool IsEmpty() const { return !IsValid() || mYear == 0; } // no date, as the values of Empty() and Zero()
    int32_t GetYear() const { return mYear; }
    int32_t GetDayOfYear() const { return mDayOfYear; }
    S_DateParts GetParts() const;
    int32_t GetMonth() const { return GetParts().month; }
    int32_t GetDay() const { return GetParts().day; }
    int32_t GetWeekday() const { return GetParts().weekday; }
    int32_t GetWeekNumber(int32_t firstDaySelector) const; // 1: weeks begin on Sunday; else on Monday (ISO 8601)
    int32_t GetJulianDay() const;
    int32_t ToPacked() const;       // day of year << 16 | year; -1 when invalid
    C_Date GetMondayOfWeek() const; // for a Sunday this is the following Monday

    bool IsBefore(const C_Date& other) const
    {
        return mYear != other.mYear ? mYear < other.mYear : mDayOfYear < other.mDayOfYear;
    }
    bool IsAfter(const C_Date& other) const { return other.IsBefore(*this); }

    void AddDays(int32_t days);
    void AddMonths(int32_t months);
    C_Date PlusDays(int32_t days) const
    {
        C_Date date = *this;
        date.AddDays(days);
        return date;
    }
    C_Date PlusWeeks(int32_t weeks) const;
    C_Date PlusMonths(int32_t months) const;
    C_Date PlusYears(int32_t years) const;

    // Formats by a pattern such as "dd.MM.yyyy". Without a country the text is empty.
    C_MultiString Format(const C_LaenderCache_Eintrag* country, const C_MultiString& pattern) const;

    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    // A plain date has the time midnight.
    virtual int32_t GetHour() const { return 0; }
    virtual int32_t GetMinute() const { return 0; }
    virtual int32_t GetMilliseconds() const { return 0; }

    friend bool operator==(const C_Date& first, const C_Date& second)
    {
        return first.mYear == second.mYear && first.mDayOfYear == second.mDayOfYear;
    }

protected:
    void SetZeroDate()
    {
        mYear = 0;
        mDayOfYear = 1;
    }

private:
    int16_t mYear = -1;
    int16_t mDayOfYear = 1;
};

// Sets the packed date and time that new values take instead of the current time; an invalid date switches this off.
// Recorded tests are replayed with the date on which they were recorded.
void SetSubstituteNow(int32_t date, int32_t time);

// Closes two records: that of the date, and its own.
class C_DateTime : public C_Date
{
public:
    C_DateTime() { SetNow(); }
    C_DateTime(const C_Date& date, int32_t hour, int32_t minute, int32_t milliseconds);
    explicit C_DateTime(const C_Date& date)
        : C_DateTime(date, 0, 0, 0)
    {
    }
    // The first midnight of the year 0, which stands for no date although it is valid.
    static C_DateTime Zero() { return C_DateTime(C_Date::Empty(), 0, 0, 0); }
    static C_DateTime FromDouble(double value);

    void SetNow(); // without milliseconds
    void SetNowMs();
    void SetFromTm(const std::tm* time);
    void SetTime(int32_t hour, int32_t minute, int32_t milliseconds); // values are clamped to their range
    void SetPackedTime(int32_t packed);

    bool IsValid() const;
    bool IsEmpty() const { return !IsValid() || C_Date::IsEmpty(); }
    int32_t ToPackedTime() const; // hour << 24 | minute << 16 | milliseconds; -1 when invalid
    double ToDouble(bool useJulianDay) const;
    void AddMilliseconds(int32_t milliseconds);
    C_StringU FormatTime() const; // for example "09:05.07,25"

    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    int32_t GetHour() const override { return mHour; }
    int32_t GetMinute() const override { return mMinute; }
    int32_t GetMilliseconds() const override { return mMilliseconds; }

    friend bool operator==(const C_DateTime& first, const C_DateTime& second)
    {
        return static_cast<const C_Date&>(first) == static_cast<const C_Date&>(second) && first.mHour == second.mHour &&
               first.mMinute == second.mMinute && first.mMilliseconds == second.mMilliseconds;
    }

private:
    void SetZero();
    void Set(const C_Date& date, int32_t hour, int32_t minute, int32_t milliseconds);

    uint8_t mHour = 0;
    uint8_t mMinute = 0;
    uint16_t mMilliseconds = 0;
};

// Reads a text by a date pattern, digits only. When it fails, it returns false and leaves the result alone.
bool ParseDateText(const C_MultiString& pattern, const C_MultiString& text, C_DateTime& result);

} // namespace client
