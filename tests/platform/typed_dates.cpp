// What the control of dates makes of typed and pasted texts. The date before is 2024-06-15 10:20.
#include "platform/controls/typed_date.h"

#include "platform/system/formatting.h"
#include "platform/system/text.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

// The third number is the weekday, Saturday, ahead of the day 15. Whatever the user leaves untyped
// comes from this moment, so the expected texts repeat its parts: "5" in a German field gives
// 2024-06-05 10:20.
const SYSTEMTIME kBefore{2024, 6, 6, 15, 10, 20, 0, 0};

std::optional<TypedDate> Read(std::u16string_view format, std::u16string_view keys, int begin = 0)
{
    const std::vector<DatePart> parts = SplitDateFormat(format);
    // A start on a separator moves on to the next part that can be changed. There must be one, as
    // the loop does not look for the end of the parts.
    while (!parts[static_cast<size_t>(begin)].CanChange())
        ++begin;
    return ReadTypedDate(parts, keys, begin, kBefore);
}

// Gives dates one form that can be compared, down to the minute; seconds and weekday are not
// checked.
std::string TextOf(const SYSTEMTIME& date)
{
    return Format("%04d-%02d-%02d %02d:%02d", date.wYear, date.wMonth, date.wDay, date.wHour, date.wMinute);
}

constexpr char16_t kGerman[] = u"dd.MM.yyyy", kAmerican[] = u"MM/dd/yyyy", kIso[] = u"yyyy-MM-dd",
                   kShortIso[] = u"yy-MM-dd", kTime[] = u"HH:mm", kAmericanTime[] = u"h:mm aa",
                   kMoment[] = u"dd.MM.yyyy HH:mm", kAmericanMoment[] = u"MM/dd/yyyy h:mm aa",
                   kLong[] = u"dddd, d. MMMM yyyy";

struct Row
{
    // The keys are the whole input in the order typed, without any editing in between.
    const char16_t *format, *keys;
    const char* date; // empty: the former one stays
    int begin = 0;    // the part where the user begins; separators count, too
};

// Some rows differ by little. "830" gives 08:30, since 83 is no hour and the 8 has to stand alone.
// "1.2.5" gives nothing, while "12.03.72" is taken as 1972 and "2-1,26" as 2026. "13" typed on the
// month is refused, but "052026" there becomes May 2026. The row "24.12.20252026" shows that
// digits behind a complete year start the year anew.
constexpr Row kRows[] = {
    // Digits fill one part after another.
    {kGerman, u"5", "2024-06-05 10:20"},
    {kGerman, u"2412", "2024-12-24 10:20"},
    {kGerman, u"241225", "2025-12-24 10:20"},
    {kAmerican, u"122425", "2025-12-24 10:20"},
    {kIso, u"2025", "2025-06-15 10:20"},
    {kShortIso, u"251224", "2025-12-24 10:20"},
    {kMoment, u"241220251430", "2025-12-24 14:30"},
    {kTime, u"830", "2024-06-15 08:30"},
    {kTime, u"14", "2024-06-15 14:20"},
    {kAmericanTime, u"230", "2024-06-15 02:30"},
    {kAmericanTime, u"1630", "2024-06-15 16:30"},
    {kAmericanTime, u"130pm", "2024-06-15 13:30"},

    // Any other key leads to the next part; several are one.
    {kGerman, u"24.12.", "2024-12-24 10:20"},
    {kGerman, u"2-1,26", "2026-01-02 10:20"},
    {kGerman, u"24..12.2025", "2025-12-24 10:20"},
    {kGerman, u"-3", "2024-03-15 10:20"},
    {kGerman, u"4.122025", "2025-12-04 10:20"},
    {kMoment, u"5.1.2026 800", "2026-01-05 08:00"},
    {kTime, u"14h30", "2024-06-15 14:30"},
    {kAmericanMoment, u"12/24/2025 2:30 pm", "2025-12-24 14:30"},
    {kAmericanMoment, u"12/24/2025 12:15 am", "2025-12-24 00:15"},

    // Years have two or four digits.
    {kGerman, u"12.03.72", "1972-03-12 10:20"},
    {u"dd.MM.yy", u"12.03.1872", "1872-03-12 10:20"},
    {kShortIso, u"25-12-24", "2025-12-24 10:20"},
    {kGerman, u"31.12.9999", "9999-12-31 10:20"},
    {kGerman, u"1.2.5", ""},
    {kGerman, u"1.2.202", ""},
    {kMoment, u"2412251430", "2025-12-24 14:30"},

    // No dates.
    {kGerman, u"12/31/2025", ""},
    {kAmerican, u"24/12/2025", ""},
    {kAmerican, u"11/2025", ""},
    {kIso, u"24.12.2025", ""},
    {kShortIso, u"24.12.2025", ""},
    {kGerman, u"31.4.2025", ""},
    {kGerman, u"29.2.2025", ""},
    {kGerman, u"1 march 2025", ""},
    {kAmerican, u"Jan-03-2026", ""},
    {kGerman, u"24.12.-31.12.2025", ""},
    {kMoment, u"24.12. 14:30", ""},
    {kTime, u"8:75", ""},
    {kTime, u"9:00 papa", ""},
    {kTime, u"143015", ""},
    // A single letter is a slip.
    {kGerman, u"x24.12.2025", "2025-12-24 10:20"},
    {kGerman, u"24.12.25a", "2025-12-24 10:20"},

    // Behind a click on a later part, each part leaves the others alone, and a whole date is taken as one.
    {kGerman, u"6.2025", "2025-06-15 10:20", 2},
    {kGerman, u"13", "", 2},
    {kGerman, u"26", "2026-06-15 10:20", 4},
    {kGerman, u"5.6.25", "2025-06-05 10:20", 2},
    {kGerman, u"31.1.26", "2026-01-31 10:20", 4},
    {kGerman, u"24122025", "2025-12-24 10:20", 4},
    {kAmerican, u"122426", "2026-12-24 10:20", 2},
    {kMoment, u"241226", "2026-12-24 10:20", 4},
    {kGerman, u"052026", "2026-05-15 10:20", 2}, // is no 20th month
    {kIso, u"261224", "2026-12-24 10:20"},
    {u"yyyy-MM-dd HH:mm", u"26-12-24", "", 4},
    {kIso, u"2025-12-24", "2025-12-24 10:20", 4},
    {kTime, u"45", "2024-06-15 10:45", 2},
    {kTime, u"9:30", "2024-06-15 09:30", 2},
    {kMoment, u"9:30", "2024-06-15 09:30", 8},
    {kMoment, u"10.12.2025", "2025-12-10 10:20", 2},
    {kMoment, u"24.12.2025 14:30", "2025-12-24 14:30", 8},
    {u"yyyy-MM-dd HH:mm", u"17:45", "", 4}, // is not the 17th

    // Behind a full date the user types another year, or begins once more.
    {kGerman, u"24.12.20252026", "2026-12-24 10:20"},
    {kGerman, u"24.12.20255.1.2026", "2026-01-05 10:20"},
    {kTime, u"14:3015:45", "2024-06-15 15:45"},
};

TEST(TypedDates, AreReadByTheRulesOfTheirField)
{
    for (const Row& row : kRows) {
        const std::optional<TypedDate> typed = Read(row.format, row.keys, row.begin);
        // An empty expectation is met in two ways: nothing could be read, or the date read cannot
        // be meant. The second check is needed because reading can return an impossible date while
        // the user is still typing, such as 31 April in the last test below. A new row with an
        // empty date does not show which of the two happened.
        EXPECT_EQ(typed && CanBeMeant(typed->date, kBefore) ? TextOf(typed->date) : "", row.date)
            << Utf8FromWide(row.format) << ": " << Utf8FromWide(row.keys) << " from part " << row.begin;
    }
}

TEST(TypedDates, AnHourStaysInItsHalfOfTheDay)
{
    // The hour before decides between morning and afternoon, since the typed number has no such
    // mark. 12 typed over 11 is midnight, 0, while 12 typed over 12 remains noon; 3 typed over 12
    // is 15, and 1 typed over 23 is 13.
    const struct
    {
        WORD before;
        int typed, hour;
    } cases[] = {{0, 3, 3}, {11, 12, 0}, {12, 3, 15}, {12, 12, 12}, {23, 1, 13}};
    for (const auto& [before, typed, hour] : cases) {
        SYSTEMTIME date = kBefore;
        date.wHour = before;
        // Changes the hour in place, so each case starts from a fresh copy of the moment before.
        SetValue(DatePart::Kind::Hour12, typed, date);
        EXPECT_EQ(date.wHour, hour) << typed << " typed over " << before;
    }
}

TEST(TypedDates, AreWholeWhenTheyArePasted)
{
    // A pasted text has to name the date in full, while typed keys may fill a part of it: "24.12."
    // is accepted when typed and refused here, and so is "45" for a time. A date without a time is
    // enough for a field with both, which then keeps 10:20. The order year, month, day is
    // understood in a German field, too.
    const struct
    {
        const char16_t *format, *text;
        const char* date; // empty: the text changes nothing
    } cases[] = {
        {kGerman, u" 24.12.2025\r\n", "2025-12-24 10:20"},
        {kGerman, u"5.1.26", "2026-01-05 10:20"},
        {kGerman, u"24122025", "2025-12-24 10:20"},
        {kGerman, u"2025-12-24", "2025-12-24 10:20"},
        {kMoment, u"24.12.2025", "2025-12-24 10:20"},
        {kMoment, u"2025-12-24t14:30", "2025-12-24 14:30"},
        {kAmericanTime, u"2:30 pm", "2024-06-15 14:30"},
        {kTime, u"230pm", "2024-06-15 14:30"},
        {kGerman, u"24.12.", ""},
        {kGerman, u"31.4.2025", ""},
        {kGerman, u"24.12.2025 - 31.12.2025", ""},
        {kAmerican, u"11/2025", ""},
        {kGerman, u"week 52", ""},
        {kTime, u"45", ""},
    };
    for (const auto& [format, text, date] : cases) {
        const std::optional<SYSTEMTIME> read = ReadWholeDate(SplitDateFormat(format), text, kBefore);
        // No value means that the paste leaves the field alone, which the table writes as an empty
        // text.
        EXPECT_EQ(read ? TextOf(*read) : "", date) << Utf8FromWide(format) << ": " << Utf8FromWide(text);
    }
}

TEST(TypedDates, HaveTheirPartsInTheOrderOfTheFormat)
{
    // A run of letters makes a part, and what lies between is a separator. Quotation marks vanish
    // and their text joins the blank before it, so the separator behind mm is " Std.". Letters
    // beyond the longest usable run are split off in front: ffff becomes an f, which joins the
    // comma, and the name fff.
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
        // Each part is followed by a blank, so two blanks in the expected text mean that the next
        // part begins with one itself.
        for (const DatePart& part : SplitDateFormat(format))
            parts += (part.IsName() ? "(" : "") + Utf8FromWide(part.text) + (part.IsName() ? ") " : " ");
        EXPECT_EQ(parts, wanted);
        // Comparing pairs checks both answers at once, and a failure shows the two together.
        EXPECT_EQ(std::pair(HasDate(format), HasTime(format)), std::pair(hasDate, hasTime)) << wanted;
    }
}

TEST(TypedDates, LeadToThePartThatGetsTheNextDigit)
{
    // The digits are those typed so far into the current part, and they are empty once the keys
    // have led to the next one. "24" completes the day and moves on to part 2 by itself, while "2"
    // stays in part 0, because it could still become 20 to 29. "4." needs the point to move on. In
    // "31.4.25" the year keeps its two digits, since two more may follow.
    const struct
    {
        const char16_t *keys, *digits;
        int part;
        const char* shown;
    } cases[] = {
        {u"2", u"2", 0, "2024-06-02 10:20"},         {u"24", u"", 2, "2024-06-24 10:20"},
        {u"24.", u"", 2, "2024-06-24 10:20"},        {u"4.", u"", 2, "2024-06-04 10:20"},
        {u"24.1", u"1", 2, "2024-01-24 10:20"},      {u"24.1.", u"", 4, "2024-01-24 10:20"},
        {u"24.12.2025", u"", 6, "2025-12-24 10:20"}, {u"24.12.2025 1", u"1", 6, "2025-12-24 01:20"},
        {u"31.4.25", u"25", 4, "2025-04-31 10:20"}, // stays until it is corrected
    };
    for (const auto& [keys, digits, part, shown] : cases) {
        // value() throws when nothing was read, which fails the test; these keys must all give a
        // result, even if the date does not exist.
        const TypedDate typed = Read(kMoment, keys).value();
        EXPECT_EQ(Utf8FromWide(typed.digits), Utf8FromWide(digits)) << Utf8FromWide(keys);
        EXPECT_EQ(typed.current, part) << Utf8FromWide(keys);
        // The date follows the typing at once: a single 1 for the hour is already shown as 01:20.
        EXPECT_EQ(TextOf(typed.date), shown) << Utf8FromWide(keys);
    }
}

} // namespace
} // namespace platform
