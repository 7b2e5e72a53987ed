// Dates, fonts and number formats as texts.
#include "base/records/buffer.h"
#include "base/values/country_entry.h"
#include "base/values/date.h"
#include "base/values/date_patterns.h"
#include "base/values/display_format.h"
#include "base/values/font_description.h"

#include <gtest/gtest.h>

#include <cmath>

namespace client {
namespace {

// Only the separators differ from the built-in entry, so 1234.5 is written with a comma and groups
// with a point. The result is a copy; the shared built-in entry stays as it is.
C_LaenderCache_Eintrag Germany()
{
    C_LaenderCache_Eintrag country = C_LaenderCache_Eintrag::GetBuiltin();
    country.decimalSeparator = ',';
    country.groupSeparator = '.';
    return country;
}

// A pattern name is looked up in German and in English. A text that is no such name, like dd/MM,
// is taken as a pattern itself and comes back unchanged.
TEST(Dates, ServersNameThePatternsOfACountryInTwoLanguages)
{
    C_LaenderCache_Eintrag country = Germany();
    country.shortDatePattern = u"d.M.yy";
    country.longDatePattern = u"d. MMMM yyyy";
    for (const auto& [name, pattern] : {std::pair(u"Kurzformat", u"d.M.yy"),
                                        {u"Short format", u"d.M.yy"},
                                        {u"Langformat", u"d. MMMM yyyy"},
                                        {u"Long format", u"d. MMMM yyyy"},
                                        {u"dd/MM", u"dd/MM"}})
        EXPECT_EQ(country.ResolveDatePattern(name), pattern);
}

TEST(Dates, CountAsTheCalendarDoes)
{
    // A year divisible by 100 is a leap year only if 400 divides it too, which holds for 2000 but
    // not for 1900.
    EXPECT_EQ(DaysInYear(1900), 365);
    EXPECT_EQ(DaysInYear(2000), 366);
    EXPECT_EQ(C_Date::FromYmd(2000, 1, 1).GetJulianDay(), 2451545);
    // Weekdays count from Sunday as 1 to Saturday as 7. The first day of 2000 was a Saturday, that
    // of 2024 a Monday and that of 2023 a Sunday.
    EXPECT_EQ(C_Date::FromYmd(2000, 1, 1).GetWeekday(), 7);
    EXPECT_EQ(WeekdayOfJanuary1(2024), 2);
    EXPECT_EQ(WeekdayOfJanuary1(2023), 1);
    // The numbers lie at edges of the calendar: 2299161 is 15 October 1582, the first Gregorian
    // day, and 2460676 is 31 December 2024, the 366th day of its year.
    for (const int32_t number : {2451545, 2299161, 2460676, 1721426}) {
        C_Date date = C_Date::Empty();
        date.SetJulianDay(number);
        EXPECT_EQ(date.GetJulianDay(), number);
    }

    // With 2 as argument weeks begin on Monday and week 1 is the one that holds 4 January. So
    // Sunday, 3 January 2021 still lies in week 53 of the year before, and Monday, 30 December
    // 2024 is already in week 1 of the next.
    const struct
    {
        int32_t year, month, day, week;
    } weeks[] = {{2021, 1, 3, 53}, {2021, 1, 4, 1}, {2024, 12, 30, 1}, {2020, 12, 31, 53}, {2023, 12, 31, 52}};
    for (const auto& c : weeks)
        EXPECT_EQ(C_Date::FromYmd(c.year, c.month, c.day).GetWeekNumber(2), c.week) << c.year << '-' << c.month;

    C_Date date = C_Date::FromYmd(2023, 12, 31);
    date.AddDays(1);
    EXPECT_EQ(date, C_Date::FromYmd(2024, 1, 1));
    date.AddDays(-1);
    // The constructor with two numbers takes the year and the day of the year, not a month.
    EXPECT_EQ(date, C_Date(2023, 365));
    EXPECT_EQ(C_Date::FromYmd(2023, 1, 31).PlusMonths(1), C_Date::FromYmd(2023, 2, 28));
    // Going back 13 months from January 2024 passes two turns of the year, to December 2022.
    EXPECT_EQ(C_Date::FromYmd(2024, 1, 15).PlusMonths(-13), C_Date::FromYmd(2022, 12, 15));
    EXPECT_EQ(C_Date::FromYmd(2024, 2, 29).PlusYears(1), C_Date::FromYmd(2025, 2, 28));
    // The week meant here runs from Sunday to Saturday: Sunday the 7th gives the Monday after it,
    // and Saturday the 13th goes back to the same Monday.
    EXPECT_EQ(C_Date::FromYmd(2024, 1, 7).GetMondayOfWeek(), C_Date::FromYmd(2024, 1, 8));
    EXPECT_EQ(C_Date::FromYmd(2024, 1, 13).GetMondayOfWeek(), C_Date::FromYmd(2024, 1, 8));
    EXPECT_EQ(C_Date::FromYmd(2024, 1, 7).GetWeekNumber(1), 2) << "weeks begin on this Sunday";
    EXPECT_EQ(C_Date::FromYmd(2024, 1, 7).GetWeekNumber(2), 1) << "or on the next day";
    EXPECT_EQ(C_Date::FromYmd(2024, 1, 31).PlusWeeks(-5), C_Date::FromYmd(2023, 12, 27));

    // Where a month is too short, its last day is meant.
    date = C_Date::FromYmd(2024, 1, 31);
    date.SetMonth(2);
    EXPECT_EQ(date, C_Date::FromYmd(2024, 2, 29));
    date.SetYear(2023);
    EXPECT_EQ(date, C_Date::FromYmd(2023, 2, 28));
    date.SetDay(5);
    EXPECT_EQ(date, C_Date::FromYmd(2023, 2, 5));
    // A negative number makes the date invalid, and an invalid date gives -1 as its number, so "no
    // date" survives the way through Julian days.
    date.SetJulianDay(-1);
    EXPECT_FALSE(date.IsValid());
    EXPECT_EQ(date.GetJulianDay(), -1);
}

TEST(Dates, PackAndComeBack)
{
    // Seconds and milliseconds are one argument: 59000 is second 59. The valid range is 0 to
    // 59999.
    const C_DateTime moment(C_Date::FromYmd(2024, 3, 1), 23, 59, 59000);
    EXPECT_EQ(C_DateTime::FromDouble(moment.ToDouble(false)), moment);
    EXPECT_EQ(C_DateTime::FromDouble(moment.ToDouble(false)).ToPackedTime(), moment.ToPackedTime());
    // The whole part is the packed date, the day of the year in the upper bits and the year in the
    // lower 16. 1 March 2024 is day 61, and 61 * 65536 + 2024 = 3999720.
    EXPECT_EQ(C_DateTime(C_Date::FromYmd(2024, 3, 1)).ToDouble(false), 3999720.000005);
    C_Date date = C_Date::FromYmd(2024, 3, 1);
    // Each number breaks a rule of the packed form: -1 is negative, 2024 has day 0, 0x1FF0000 has
    // day 511 in year 0, and the last has day 1 in a year of 0x8000, beyond a signed 16-bit
    // number.
    for (const int32_t packed : {-1, 2024, 0x1FF0000, 0x18000 | 1 << 16}) {
        date.SetPacked(packed);
        EXPECT_FALSE(date.IsValid()) << packed;
    }
    C_DateTime late(C_Date::FromYmd(2023, 12, 31), 23, 59, 59999);
    // One millisecond carries through minute, hour, day and year. Taking it away again must borrow
    // through the same steps.
    late.AddMilliseconds(1);
    EXPECT_EQ(late, C_Date::FromYmd(2024, 1, 1));
    EXPECT_EQ(late.ToPackedTime(), 0);
    late.AddMilliseconds(-1);
    EXPECT_EQ(late, C_DateTime(C_Date::FromYmd(2023, 12, 31), 23, 59, 59999));

    const struct
    {
        int32_t hour, minute, milliseconds;
    } wrong[] = {{24, 0, 0}, {-1, 0, 0}, {0, 60, 0}, {0, -1, 0}, {0, 0, 60000}, {0, 0, -1}};
    // One part out of range discards the whole value, including the valid date: the result is Zero
    // and not a time moved into range.
    for (const auto& [hour, minute, milliseconds] : wrong)
        EXPECT_EQ(C_DateTime(C_Date::FromYmd(2024, 3, 1), hour, minute, milliseconds), C_DateTime::Zero());
    // This is 2 to the power of 31, one more than an int32_t holds. Converting such a double
    // without a check is undefined in C++, so it has to be refused before.
    EXPECT_FALSE(C_DateTime::FromDouble(2147483648.0).IsValid());
    EXPECT_TRUE(std::isnan(C_DateTime::FromDouble(std::nan("")).ToDouble(true)));
}

TEST(Dates, ReplayedTestsHaveTheDateOfTheirRecording)
{
    const C_DateTime recorded(C_Date::FromYmd(2019, 2, 3), 14, 7, 10000);
    SetSubstituteNow(recorded.ToPacked(), recorded.ToPackedTime());
    EXPECT_EQ(C_DateTime(), recorded);
    EXPECT_EQ(C_Date(), C_Date::FromYmd(2019, 2, 3));
    // A negative date brings the real clock back. The substitute stays in force until then, so
    // without this call later tests would still get the day in 2019.
    SetSubstituteNow(-1, 0);
    EXPECT_GT(C_Date().GetYear(), 2019);
}

TEST(Dates, FormatByPatterns)
{
    const C_LaenderCache_Eintrag& country = C_LaenderCache_Eintrag::GetBuiltin();
    const C_DateTime moment(C_Date::FromYmd(2024, 1, 5), 14, 7, 10259);
    // German letters work like English ones: TT is dd and JJJJ is yyyy. Of five M the first stands
    // as a letter and the other four give the name. Fractions are cut, not rounded, so 259
    // milliseconds give 25 for FF. A single a writes only the first letter of PM.
    const struct
    {
        const char* pattern;
        const char* text;
    } cases[] = {{"dd.MM.yyyy", "05.01.2024"},
                 {"d. MMMM yy", "5. January 24"},
                 {"MMMMM", "MJanuary"},
                 {"''", ""},
                 {"'at' HH", "at 14"},
                 {"ss,FF", "10,25"},
                 {"hh a", "02 P"},
                 {"TT MMM JJJJ", "05 Jan 2024"},
                 {"dddd", "Friday"}};
    for (const auto& c : cases)
        EXPECT_EQ(moment.Format(&country, c.pattern).GetA(), c.text) << c.pattern;

    EXPECT_EQ(C_DateTime(C_Date::FromYmd(2005, 1, 5), 0, 0, 0).Format(&country, "dd.MM.yy").GetA(), "05.01.05");
    // On the 12-hour clock the hours 0 and 12 are both written as 12; only AM and PM tell them
    // apart.
    EXPECT_EQ(C_DateTime(moment, 0, 30, 0).Format(&country, "hh:mm aa").GetA(), "12:30 AM");
    EXPECT_EQ(C_DateTime(moment, 12, 30, 0).Format(&country, "hh:mm aa").GetA(), "12:30 PM");
    EXPECT_TRUE(moment.Format(nullptr, "dd").IsEmpty());
    EXPECT_EQ(C_DateTime(moment, 9, 5, 7000).FormatTime(), u"09:05.07");
    // Milliseconds follow a comma only if there are some, as three digits without the zeros at the
    // end: 250 gives ,25 and 1 gives ,001.
    EXPECT_EQ(C_DateTime(moment, 9, 5, 7250).FormatTime(), u"09:05.07,25");
    EXPECT_EQ(C_DateTime(moment, 13, 0, 1).FormatTime(), u"13:00.00,001");
}

TEST(Dates, CanStandWithoutTheirWeekday)
{
    // The separator goes along with the weekday, whether it is a comma or a quoted word like den,
    // and also when the weekday comes last. Quoted words elsewhere stay, and dd is a day of the
    // month, not a weekday.
    const struct
    {
        const char16_t *whole, *rest;
    } cases[] = {
        {u"dddd, d. MMMM yyyy", u"d. MMMM yyyy"},      {u"TTTT, T. MMMM JJJJ", u"T. MMMM JJJJ"},
        {u"dddd' den 'd. MMMM yyyy", u"d. MMMM yyyy"}, {u"dddd, d' de 'MMMM' de 'yyyy", u"d' de 'MMMM' de 'yyyy"},
        {u"yyyy. MMMM d., dddd", u"yyyy. MMMM d."},    {u"dd.MM.yyyy", u"dd.MM.yyyy"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(WithoutWeekday(c.whole), C_StringU(c.rest));
}

TEST(Dates, ParseByPatterns)
{
    const struct
    {
        const char* pattern;
        const char* text;
        // The value is the day of the year shifted by 16 bits, plus the year. As the accepted
        // dates lie in January, 5 is the day of both month and year.
        int32_t packed; // 0: the text is refused
    } cases[] = {{"dd.MM.yyyy", " 5.1.2024 ", 5 << 16 | 2024},
                 {"dd.MM.yyyy", "5.1.70", 5 << 16 | 1970},
                 {"dd.MM.yyyy", "5.1.24", 5 << 16 | 2024},
                 {"dd.MM.yyyy", "31.04.2024", 0},
                 {"dd.MM.yyyy", "29.02.2023", 0},
                 {"dd.MM.yyyy", "05.01.2024x", 0},
                 {"dd.MM.yyyy HH:mm", "05.01.2024", 5 << 16 | 2024},
                 {"dd.MM.yyyy hh:mm", "05.01.2024 23:59", 5 << 16 | 2024},
                 {"'on 'dd.MM.yyyy", "on 05.01.2024", 5 << 16 | 2024},
                 {"dd.MM.yyyy", "5.0.2024", 0},
                 {"dd.MM.yyyy", "5.13.2024", 0},
                 {"dd.MM.yyyy HH:mm", "05.01.2024 24:00", 0}};
    for (const auto& c : cases) {
        C_DateTime result = C_DateTime::Zero();
        EXPECT_EQ(ParseDateText(c.pattern, c.text, result), c.packed != 0) << c.text;
        // A refused text must leave Zero behind. Only the date is compared here; for accepted
        // texts with a time, the time is not looked at.
        EXPECT_EQ(result.ToPacked(), c.packed ? c.packed : C_DateTime::Zero().ToPacked()) << c.text;
    }
}

TEST(Formats, WriteAmountsAsTheCountryDoes)
{
    const C_LaenderCache_Eintrag germany = Germany();
    // A point in front groups the thousands, and a number in brackets repeats the mark before it,
    // so #(3) behind the point gives three decimals. Z writes a decimal only where one is needed:
    // with ##ZZ, 1.5 becomes 1,50 and 1.234 becomes 1,234. The sign follows the rounded value, so
    // -0.001 has no minus and +#.# puts no plus before 0,0. Numbers with more digits than marks
    // are not cut.
    const struct
    {
        const char16_t* format;
        double value;
        const char16_t* text;
    } cases[] = {
        {u"#(10).##", 1234.5, u"1234,50"},
        {u".#(10).##", 1234567.5, u"1.234.567,50"},
        {u"0###.##", 12.5, u"0012,50"},
        {u"#.##ZZ", 1.5, u"1,50"},
        {u"#.##ZZ", 1.2345, u"1,2345"},
        {u"#.##ZZ", 1.234, u"1,234"},
        {u"#.ZZ", 2.0, u"2"},
        {u"#.ZZ", 2.5, u"2,5"},
        {u"#.##", -0.001, u"0,00"},
        {u"+#.#", 3, u"+3,0"},
        {u"+#.#", 0, u"0,0"},
        {u"+#.#", -0.01, u"0,0"},
        {u"\u00B1#", 0, u"\u00B10"},
        {u".", -1234, u"-1.234"},
        {u"..", 0.125, u"0,125"},
        {u"0.", 12.6, u"13"},
        {u"#.", 12.5, u"12,5"},
        {u"-#()", 12, u"12"},
        {u"###", 1234567, u"1234567"},
        {u"#.#(3)", 1.5, u"1,500"},
        {u"0#.#", 1.5, u"01,5"},
        {u"+#", -3, u"-3"},
        {u"ZZ#", 7, u"7"},
    };
    for (const auto& c : cases) {
        C_Format format;
        ASSERT_TRUE(format.Set(c.format, C_MultiString(), &germany));
        C_MultiString text;
        format.FormatValue(c.value, text);
        EXPECT_EQ(text.GetU(), c.text) << C_StringU(c.format).ToStringA().GetText();
    }

    C_Format amount;
    amount.Set(u".#(10).##", "eur", &germany);
    // The unit is recognized in either case, and a text of the unit alone counts as 0, whereas
    // C_CurrencyFormat::Parse refuses such a text.
    EXPECT_EQ(amount.ParseNumberText(u"1.234,50 EUR"), 1234.5);
    EXPECT_EQ(amount.ParseNumberText(u"EUR"), 0);

    C_Buffer buffer;
    amount.Write(buffer);
    C_Format copy;
    C_Buffer reader = buffer;
    // The copy is given no country, so the separators it writes with must have come with the
    // record.
    copy.Read(reader);
    C_MultiString text;
    copy.FormatValue(1234.5, text);
    EXPECT_EQ(text.GetU(), u"1.234,50 eur");

    C_LaenderCache_Eintrag switzerland = germany;
    switzerland.groupSeparator = 0x92; // the apostrophe of Windows-1252
    amount.Set(u".#", C_MultiString(), &switzerland);
    amount.FormatValue(1234, text);
    // The separator is a byte of the Windows code page but the text is Unicode, so 0x92 must be
    // converted to U+2019 and be recognized again in that form.
    EXPECT_EQ(text.GetU(), u"1\u2019234");
    EXPECT_EQ(amount.ParseNumberText(text.GetU()), 1234);
}

TEST(Formats, CheckTextsAgainstMasks)
{
    C_Format mask;
    ASSERT_TRUE(mask.Set(u"###-##", C_MultiString(), nullptr));
    EXPECT_TRUE(mask.IsValidText("123-45"));
    // A blank may stand in place of a digit, and a text may end before the mask does, as while it
    // is being typed. The hyphen must be at its place, however.
    EXPECT_TRUE(mask.IsValidText("12 -4"));
    EXPECT_FALSE(mask.IsValidText("12345"));
    EXPECT_FALSE(mask.IsValidText("123-456"));
    EXPECT_TRUE(mask.Set(u"#(3)", C_MultiString(), nullptr));
    EXPECT_EQ(mask.GetMask().GetLength(), 3);
    // X takes any of the characters tried here, ^ makes the # after it a plain character, and Z
    // takes the digit 1 but not x. The received copy must judge the texts like the mask that was
    // sent.
    ASSERT_TRUE(mask.Set(u"X^#Z-#", C_MultiString(), nullptr));
    C_Buffer sent;
    mask.Write(sent);
    C_Format received;
    received.Read(sent = C_Buffer(sent));
    for (const C_Format* each : {&mask, &received}) {
        EXPECT_TRUE(each->IsValidText("a#1-2") && each->IsValidText("?#"));
        EXPECT_FALSE(each->IsValidText("a11-2") || each->IsValidText("a#x-2"));
    }
    ASSERT_TRUE(mask.Set(u"\2(2)-#", C_MultiString(), nullptr)); // as servers send letters
    // A letter is more than a to z: \xC4 is an umlaut in Windows-1252, and the Omega is outside
    // that code page. \xD7 below is the multiplication sign, which lies among the letters there
    // but is refused.
    for (const C_MultiString& text : {C_MultiString("ab-1"), C_MultiString("\xC4 -1"), C_MultiString(u"\u03A9z")})
        EXPECT_TRUE(mask.IsValidText(text)) << text.GetA().GetText();
    for (const C_MultiString& text : {C_MultiString("a1-1"), C_MultiString("a\xD7"), C_MultiString(u"a\u20AC")})
        EXPECT_FALSE(mask.IsValidText(text)) << text.GetA().GetText();
    // These are a bracket left open, a count that is no number, a count with nothing before it, a
    // count behind a plain character, and a ^ with nothing to follow it.
    for (const char16_t* wrong : {u"#(", u"#(x)", u"(3)", u"a(3)", u"#^"})
        EXPECT_FALSE(mask.Set(wrong, C_MultiString(), nullptr));
    // A failed Set also drops the mask that was there before, so the object accepts a text that
    // the letter mask would refuse.
    EXPECT_TRUE(mask.IsValidText("anything")) << "none of them holds";
    const C_LaenderCache_Eintrag germany = Germany();
    EXPECT_FALSE(mask.Set(u"00", C_MultiString(), &germany));
    EXPECT_FALSE(mask.Set(u"#(2000000000)", C_MultiString(), &germany)) << "no text of 2 GB";
}

TEST(Fonts, ReadTheirTexts)
{
    // The size is the last number, so a face may contain blanks and digits, as Font2 does. Style
    // letters may come in either case and in any order. Without a face or without a size the
    // description stays empty as a whole.
    const struct
    {
        const char* text;
        const char* face;
        int32_t size;
        int16_t style;
    } cases[] = {{"Arial 10 B", "Arial", 10, kFontBold},
                 {"Times New Roman 12", "Times New Roman", 12, 0},
                 {"Font2 9 iB", "Font2", 9, kFontBold | kFontItalic},
                 {"Arial", "", 0, 0},
                 {"12", "", 0, 0}};
    for (const auto& c : cases) {
        const C_FontDescription font{C_StringA(c.text)};
        EXPECT_EQ(font.face.GetA(), c.face) << c.text;
        EXPECT_EQ(font.size, c.size) << c.text;
        EXPECT_EQ(font.style, c.style) << c.text;
    }
    EXPECT_EQ(FormatFontDescription("Arial", 10, kFontBold | kFontUnderline), u"Arial 10BU");
    EXPECT_EQ(FontStyleToGdiplus(0xF), 0xF);
    C_StringU face;
    int32_t size;
    int16_t style;
    int16_t rendering;
    ASSERT_TRUE(ParseFontDescriptionW(u"Arial 8 S", face, size, style, rendering));
    EXPECT_EQ(style, 0);
    ASSERT_TRUE(ParseFontDescriptionW(u"Arial 8", face, size, style, rendering));
    // Here -1 tells that no style was given, while 0 means that letters were there but set no
    // style. C_FontDescription gives 0 in the first case too, as Times New Roman 12 shows above.
    EXPECT_EQ(style, -1);
}

} // namespace
} // namespace client
