// What the control of dates makes of typed and pasted texts. The date before is 2024-06-15 10:20.
#include "platform/controls/typed_date.h"

#include "platform/system/formatting.h"
#include "platform/system/letters.h"
#include "platform/system/text.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

const SYSTEMTIME kBefore{2024, 6, 6, 15, 10, 20, 0, 0};

int FindMonthName(std::u16string_view word)
{
    constexpr std::u16string_view kNames[] = {u"January",   u"February", u"March",    u"April",
                                              u"May",       u"June",     u"July",     u"August",
                                              u"September", u"October",  u"November", u"December"};
    for (int month = 0; month < 12; ++month) {
        if (word.size() > 2 && EqualNoCase(word, kNames[month].substr(0, word.size())))
            return month + 1;
    }
    return 0;
}

TypedDate Read(std::u16string_view format, std::u16string_view keys, int begin = 0)
{
    return ReadTypedDate(SplitDateFormat(format), keys, begin, kBefore, FindMonthName);
}

std::string TextOf(const SYSTEMTIME& date)
{
    return Format("%04d-%02d-%02d %02d:%02d", date.wYear, date.wMonth, date.wDay, date.wHour, date.wMinute);
}

constexpr char16_t kGerman[] = u"dd.MM.yyyy", kAmerican[] = u"MM/dd/yyyy", kIso[] = u"yyyy-MM-dd", kTime[] = u"HH:mm",
                   kAmericanTime[] = u"h:mm aa", kMoment[] = u"dd.MM.yyyy HH:mm",
                   kAmericanMoment[] = u"MM/dd/yyyy h:mm aa", kLong[] = u"dddd, d. MMMM yyyy", kMonth[] = u"MM.yyyy";

struct Row
{
    const char16_t *format, *keys;
    const char* date; // empty: the former one stays
    int begin = 0;    // the part where the user begins; separators count, too
};

constexpr Row kRows[] = {
    // Digits fill one part after another.
    {kGerman, u"5", "2024-06-05 10:20"},
    {kGerman, u"58", "2024-08-05 10:20"},
    {kGerman, u"2412", "2024-12-24 10:20"},
    {kGerman, u"2012", "2024-12-20 10:20"}, // not a year
    {kGerman, u"241225", "2025-12-24 10:20"},
    {kGerman, u"24122025", "2025-12-24 10:20"},
    {kAmerican, u"122425", "2025-12-24 10:20"},
    {kIso, u"251224", "2025-12-24 10:20"},
    {kIso, u"20251224", "2025-12-24 10:20"},
    {kMoment, u"2412251430", "2025-12-24 14:30"},
    {u"dd.MM.yy HH:mm", u"0102201530", "2020-02-01 15:30"},
    {kTime, u"830", "2024-06-15 08:30"},
    {kTime, u"1430", "2024-06-15 14:30"},
    {kAmericanTime, u"230", "2024-06-15 02:30"},
    {kAmericanTime, u"1630", "2024-06-15 16:30"},
    {kMoment, u"5.1.2026 800", "2026-01-05 08:00"},
    {kMoment, u"1.2.25, 8.05", "2025-02-01 08:05"},

    // Any separator leads to the next part; several are one.
    {kGerman, u"24.12.", "2024-12-24 10:20"},
    {kGerman, u"2-1,26", "2026-01-02 10:20"},
    {kGerman, u"1. 2. 2025", "2025-02-01 10:20"},
    {kGerman, u" 24.12.2025\r\n", "2025-12-24 10:20"},
    {kGerman, u"24..12.2025", "2025-12-24 10:20"},
    {kAmerican, u"12//24/2025", "2025-12-24 10:20"},
    {kGerman, u".3", "2024-03-15 10:20"},
    {kGerman, u"2412.2025", "2025-12-24 10:20"},
    {kLong, u"24.12.2025", "2025-12-24 10:20"},
    {kLong, u"5.6", "2024-06-05 10:20"},
    {kTime, u"14h30", "2024-06-15 14:30"},
    {kTime, u"\uFF11\uFF14\uFF1A\uFF13\uFF10", "2024-06-15 14:30"},

    // Years have two or four digits.
    {kGerman, u"12.03.72", "1972-03-12 10:20"},
    {kGerman, u"5.3.55", "1955-03-05 10:20"},
    {u"dd.MM.yy", u"12.03.1872", "1872-03-12 10:20"},
    {u"dd.MM.yy HH:mm", u"1.2.1930 15:30", "1930-02-01 15:30"},
    {kGerman, u"1.2.5", ""},
    {kGerman, u"1.2.202", ""},
    {kGerman, u"1.2.20255", ""},

    // The year can always stand in front, and behind a day with its dot.
    {kGerman, u"2025-02-01", "2025-02-01 10:20"},
    {kGerman, u"2025/2/1", "2025-02-01 10:20"},
    {kGerman, u"20260102", "2026-01-02 10:20"},
    {kMoment, u"2025-02-01T08:30:15.250+01:00", "2025-02-01 08:30"},
    {kMonth, u"2025-02", "2025-02-15 10:20"},
    {kMonth, u"2025-02-24", "2025-02-15 10:20"},
    // Without it in front, a date that begins with the year may also be written in another order.
    {kIso, u"24.12.2025", "2025-12-24 10:20"},
    {kIso, u"12/24/2025", "2025-12-24 10:20"},
    {kIso, u"12/24", "2024-12-24 10:20"},
    {kIso, u"25/12/24", "2025-12-24 10:20"},
    {kIso, u"7.12.24", ""},

    // The time is what stands at a colon or at "pm". The date before it may lack its year.
    {kMoment, u"24.12. 8:00", "2024-12-24 08:00"},
    {kMoment, u"24.12. 14:30", "2024-12-24 14:30"},
    {kMoment, u"8:30, 1.2.2025", "2025-02-01 08:30"},
    {kMoment, u"14:30", "2024-06-15 14:30"},
    {kMoment, u"24/12 8h00", "2024-12-24 08:00"},
    {kMoment, u"24.12. 14 Uhr", "2024-12-24 14:00"},
    {kMoment, u"24.12. 12.15", "2024-12-24 12:15"},
    {kMoment, u"24.12.2025 14", "2025-12-24 14:00"},
    {kTime, u"14", "2024-06-15 14:00"},
    {kTime, u"\u5348\u5F8C2\u664230\u5206", "2024-06-15 14:30"}, // Japanese
    {kTime, u"9\u6642\u534A", "2024-06-15 09:30"},
    {kMoment, u"24/12/2025 \u00E0 14 h 30", "2025-12-24 14:30"},
    {kMoment, u"24/12/2025 a 8h", "2025-12-24 08:00"},
    {kMoment, u"24/12/25 a 8h", "2025-12-24 08:00"},
    {kMoment, u"5.12. am Abend", "2024-12-05 10:20"},
    {kTime, u"14::30", "2024-06-15 14:30"},
    {kAmericanMoment, u"12/24 2:30 PM", "2024-12-24 14:30"},
    {kAmericanMoment, u"12/24 8 am", "2024-12-24 08:00"},
    {kAmericanMoment, u"12/24/2025 12:15 AM", "2025-12-24 00:15"},
    {kAmericanMoment, u"12/24/2025 14:30", "2025-12-24 14:30"},
    {kAmericanTime, u"230pm", "2024-06-15 14:30"},
    {kAmericanTime, u"115 pm", "2024-06-15 13:15"},
    {kAmericanTime, u"0230pm", "2024-06-15 14:30"},
    {kAmericanTime, u"2:30p", "2024-06-15 14:30"},
    {kAmericanTime, u"9:15 P.M.", "2024-06-15 21:15"},
    {kTime, u"8.15 p.m.", "2024-06-15 20:15"},
    {kTime, u"12 pm", "2024-06-15 12:00"},
    {kTime, u"1.2.2025 8:30:15", "2024-06-15 08:30"},

    // A month with a name may stand anywhere.
    {kGerman, u"1 March", "2024-03-01 10:20"},
    {kGerman, u"Feb 1, 2025", "2025-02-01 10:20"},
    {kAmerican, u"Feb 1,2025", "2025-02-01 10:20"},
    {kAmerican, u"24-Dec-25", "2025-12-24 10:20"},
    {kAmerican, u"Sept. 5th, 2025 at 3:15 PM", "2025-09-05 10:20"},
    {kIso, u"Dec 24, 2025", "2025-12-24 10:20"},
    {kGerman, u"March 2025", "2025-03-15 10:20"},
    {u"MMMM yyyy", u"Feb 2025", "2025-02-15 10:20"},
    {kGerman, u"Mar. 02/06/2026", "2026-06-02 10:20"}, // a Tuesday in France
    {kGerman, u"Wed, 24 Dec 2025 14:30:00 +0100", "2025-12-24 10:20"},

    // What the field has no place for changes nothing, nor do other words.
    {kGerman, u"Fr, den 1.2.25", "2025-02-01 10:20"},
    {kGerman, u"1.2.25 9:30", "2025-02-01 10:20"},
    {kGerman, u"12.01.2026 / 14", "2026-01-12 10:20"},
    {kGerman, u"20a", "2024-06-20 10:20"},
    {kGerman, u"20a4", "2024-04-20 10:20"},
    {kGerman, u"20.4p", "2024-04-20 10:20"},
    {kGerman, u"24.12.25h", "2025-12-24 10:20"},
    {kGerman, u"5.11. 8 Uhr", "2024-11-05 10:20"},
    {kMoment, u"1.2.2025 9:30:15", "2025-02-01 09:30"},

    // No dates.
    {kGerman, u"12/31", ""},
    {kGerman, u"12/31/2025", ""},
    {kGerman, u"32.1.2025", ""},
    {kGerman, u"0", ""},
    {kGerman, u"31.4.", ""},
    {kGerman, u"31.4.2025", ""},
    {kGerman, u"29.2.", "2024-02-29 10:20"},
    {kGerman, u"29.2.2025", ""},
    {kGerman, u"1. marzo 2025", ""},
    {kGerman, u"3 March - 5 April 2025", ""},
    {kGerman, u"tomorrow", ""},
    {kGerman, u"No. 4711 ", ""},
    {kMoment, u"1.2.2025 25:10", ""},
    {kTime, u"Tue 04 Jun 24", ""},
    {kTime, u"31.12.2025", ""},
    {kGerman, u"31042011", ""},
    {kMoment, u"310420260930", ""},

    // The user sees that his digits were refused, and types the whole date again.
    {kGerman, u"3224122025", "2025-12-24 10:20"},
    {kGerman, u"32241225", "2025-12-24 10:20"},
    {kGerman, u"1231202524122025", "2025-12-24 10:20"},
    {kGerman, u"31022026241", ""},
    {kAmerican, u"131301202026", "2026-01-20 10:20"},
    {kAmerican, u"13122025", ""},
    {kMoment, u"32241220250930", "2025-12-24 09:30"},
    {kTime, u"24122026", ""},

    // The digits of a date lead on to its time.
    {kMoment, u"2412202509", "2025-12-24 09:00"},
    {kMoment, u"2412202509:30", "2025-12-24 09:30"},
    {kMoment, u"2412259:30", "2025-12-24 09:30"},
    {kMoment, u"20250930", "2025-06-15 09:30", 4},
    {kMoment, u"20259:30", "2025-06-15 09:30", 4},
    {kMoment, u"2025-09-30", "2025-09-30 10:20", 4},
    {kMoment, u"1545", "2024-06-15 15:45", 8},
    {kMoment, u"453", "", 8},

    // Behind a click on a later part, a whole date is taken as one.
    {kGerman, u"6.2025", "2025-06-15 10:20", 2},
    {kGerman, u"052026", "2026-05-15 10:20", 2},
    {kGerman, u"26", "2026-06-15 10:20", 4},
    {kGerman, u"5.6.25", "2025-06-05 10:20", 2},
    {kGerman, u"24.12.2025", "2025-12-24 10:20", 2},
    {kGerman, u"24.12.", "2024-12-24 10:20", 2},
    {kGerman, u"24.12.", "2024-12-24 10:20", 4},
    {kGerman, u"31.1.26", "2026-01-31 10:20", 4},
    {kGerman, u"5.11. 8:15", "2024-11-05 10:20", 2},
    {kGerman, u"24122025", "2025-12-24 10:20", 4},
    {kGerman, u"241225", "2025-12-24 10:20", 2},
    {kAmerican, u"102026", "2026-10-20 10:20", 2},
    {kAmerican, u"72025", "2025-06-07 10:20", 2},
    {kAmerican, u"122425", "2025-12-24 10:20", 2},
    {kAmerican, u"01202026", "2026-01-20 10:20", 2},
    {kIso, u"25.", "2024-06-25 10:20", 4},
    {kIso, u"2025-12-24", "2025-12-24 10:20", 4},
    {kTime, u"30", "2024-06-15 10:30", 2},
    {kTime, u"9:30", "2024-06-15 09:30", 2},
    {kTime, u"0930", "2024-06-15 09:30", 2},
    {kMoment, u"241225", "2025-12-24 10:20", 4},
    {kMoment, u"9:30", "2024-06-15 09:30", 8},
    {kMoment, u"3.5.25 9.30", "2025-05-03 09:30", 6},
};

TEST(TypedDates, AreReadByTheRulesOfTheirField)
{
    for (const Row& row : kRows) {
        const TypedDate typed = Read(row.format, row.keys, row.begin);
        EXPECT_EQ(typed.isComplete ? TextOf(*typed.date) : "", row.date)
            << Utf8FromWide(row.format) << ": " << Utf8FromWide(row.keys) << " from part " << row.begin;
    }
}

TEST(TypedDates, HaveTheirPartsInTheOrderOfTheFormat)
{
    const struct
    {
        const char16_t* format;
        const char* parts; // names in brackets
        bool hasDate, hasTime;
    } cases[] = {
        {u"DD.MM.YYYY", "DD . MM . YYYY ", true, false},
        {u"HH:mm 'Std.'", "HH : mm  Std. ", false, true},
        {u"TTT, MMMM", "(TTT) ,  (MMMM) ", true, false},
        {u"DDDDD", "D (DDDD) ", true, false}, // the first letter is a part of its own
        {u"h:ss,ffff", "h : ss ,f (fff) ", false, true},
    };
    for (const auto& [format, wanted, hasDate, hasTime] : cases) {
        std::string parts;
        for (const DatePart& part : SplitDateFormat(format))
            parts += (part.IsName() ? "(" : "") + Utf8FromWide(part.text) + (part.IsName() ? ") " : " ");
        EXPECT_EQ(parts, wanted);
        EXPECT_EQ(std::pair(HasDate(format), HasTime(format)), std::pair(hasDate, hasTime)) << wanted;
    }
}

TEST(TypedDates, LeadToThePartThatGetsTheNextDigit)
{
    const struct
    {
        const char16_t *keys, *digits;
        int part;
        const char* shown; // empty: the former date
    } cases[] = {
        {u"", u"", 0, ""},
        {u"2", u"2", 0, "2024-06-02 10:20"},
        {u"24", u"", 2, "2024-06-24 10:20"},
        {u"24.", u"", 2, "2024-06-24 10:20"},
        {u"4", u"", 2, "2024-06-04 10:20"},
        {u"24.1", u"1", 2, "2024-01-24 10:20"},
        {u"24.1.", u"", 4, "2024-01-24 10:20"},
        {u"24.12.20", u"20", 4, "2020-12-24 10:20"},
        {u"24.12.202", u"202", 4, "2024-12-24 10:20"},
        {u"24.12.2025", u"", 6, "2025-12-24 10:20"},
        {u"24.12.2025 1", u"1", 6, "2025-12-24 01:00"},
        {u"24.12. 8:", u"", 8, "2024-12-24 08:00"},
        {u"24.13", u"", 0, ""},
        {u"29.2.", u"", 4, "2024-02-29 10:20"},
        {u".", u"", 2, ""},
        {u"24 Dec", u"", 4, "2024-12-24 10:20"},
    };
    for (const auto& [keys, digits, part, shown] : cases) {
        const TypedDate typed = Read(kMoment, keys);
        EXPECT_EQ(Utf8FromWide(typed.digits), Utf8FromWide(digits)) << Utf8FromWide(keys);
        EXPECT_EQ(typed.current, part) << Utf8FromWide(keys);
        EXPECT_EQ(typed.date ? TextOf(*typed.date) : "", shown) << Utf8FromWide(keys);
    }
}

} // namespace
} // namespace platform
