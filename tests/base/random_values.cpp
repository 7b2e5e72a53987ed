// Random dates, times, numbers and amounts of money are calculated with, written as texts, and read back.
#include "tests/base/random_texts.h"

#include "base/records/buffer.h"
#include "base/values/country_codes.h"
#include "base/values/country_entry.h"
#include "base/values/currency_format.h"
#include "base/values/date.h"
#include "base/values/date_patterns.h"
#include "base/values/display_format.h"
#include "base/values/replay_clock.h"

#include <gtest/gtest.h>

#include <cmath>

namespace client::random_values {
namespace {

// --- Countries ---

C_LaenderCache_Eintrag AnyCountry(Dice& dice)
{
    // Starts from the built-in entry, so fields that are not drawn below keep usable values.
    C_LaenderCache_Eintrag country = C_LaenderCache_Eintrag::GetBuiltin();
    country.shortDatePattern = AnyText(dice, 1);
    country.decimalSeparator = dice.OneIn(2) ? ',' : '.';
    // The literal begins with a NUL, so the group separator can also be zero. It is drawn apart
    // from the decimal separator, and both may be the same character.
    country.groupSeparator = dice.Pick("\0.,'");
    country.currencySign = AnyText(dice, 1);
    country.currencyDecimals = dice.Between(-1, 17);
    country.currencyDecimalSeparator = dice.OneIn(2) ? ',' : '.';
    country.currencyGroupSeparator = dice.Pick("\0.,'");
    // The pointers lead into country itself, so both signs are filled in place, the positive one
    // first.
    for (auto* sign : {&country.positiveSign, &country.negativeSign}) {
        sign->isInFront = dice.OneIn(2);
        sign->hasBlank = dice.OneIn(2);
        sign->value = dice.Between(-1, 5);
    }
    return country;
}

// --- Dates ---

constexpr int32_t kYears[] = {-32768, -1,   0,    1,    4,    100,  1582, 1899, 1900,
                              1970,   2000, 2020, 2023, 2024, 2026, 2100, 9999, 32767};

// Dates come either from a year and a day of the year or from year, month and day, and both ways
// also give values outside the calendar.
C_Date AnyDate(Dice& dice)
{
    const int32_t year = dice.Pick(kYears);
    if (dice.OneIn(3)) {
        // Days around the end of February and of the year: counted from 1, day 60 is 29 February
        // in a leap year and 1 March in others, and day 366 exists in leap years only.
        const int32_t day = dice.Pick(std::initializer_list<int32_t>{-1, 0, 1, 59, 60, 61, 364, 365, 366, 367});
        return C_Date(year, day);
    }
    // Drawn in a statement of its own, because C++ leaves open in which order the arguments of a
    // call are evaluated.
    const int32_t month = dice.Between(0, 13);
    return C_Date::FromYmd(year, month, dice.Between(0, 32));
}

C_DateTime AnyTime(Dice& dice)
{
    const C_Date date = AnyDate(dice);
    // Both ranges go one step too far at each end, to -1 and 24 hours and to -1 and 60 minutes.
    const int32_t hour = dice.Between(-1, 24), minute = dice.Between(-1, 60);
    // The last argument holds seconds and milliseconds together: 5250 is 5.25 seconds, 59999 the
    // end of a minute and 60000 one too many. Noon is drawn more often than other hours.
    return C_DateTime(date, dice.OneIn(4) ? 12 : hour, minute,
                      dice.Pick(std::initializer_list<int32_t>{0, 1, 999, 5250, 59999, 60000, -1}));
}

std::string ShownDate(const C_Date& date)
{
    // Day 60 of 2024 appears as 2024/60, without a conversion to month and day.
    return std::to_string(date.GetYear()) + '/' + std::to_string(date.GetDayOfYear());
}

std::string ShownTime(const C_DateTime& time)
{
    // Seconds are not split off: half past twelve and 15 seconds ends in 12:30:15000.
    return ShownDate(static_cast<const C_Date&>(time)) + ' ' + std::to_string(time.GetHour()) + ':' +
           std::to_string(time.GetMinute()) + ':' + std::to_string(time.GetMilliseconds());
}

std::string CalculateDates(Dice& dice)
{
    const C_Date date = AnyDate(dice), other = AnyDate(dice);
    const S_DateParts parts = date.GetParts();
    // Mostly a step of up to two weeks, sometimes one of up to 400. The same count is used for
    // days, weeks, months and years below.
    const int32_t count = dice.OneIn(3) ? dice.Between(-400, 400) : dice.Between(-14, 14);
    // A default date takes the current day, as ReplayTimes shows, so fromDay and packed must be
    // set before they are shown.
    C_Date changed = date, fromDay, packed;
    // One part is replaced while the others stay, which can leave a day that the new month or year
    // lacks, such as 31 after a change to February.
    switch (dice.UpTo(3)) {
    case 0: changed.SetYear(dice.Pick(kYears)); break;
    case 1: changed.SetMonth(dice.Between(0, 13)); break;
    default: changed.SetDay(dice.Between(0, 32)); break;
    }
    fromDay.SetJulianDay(date.GetJulianDay() + count);
    // Either arbitrary bits or the packed form of date itself, which is then a round trip.
    packed.SetPacked(dice.OneIn(4) ? static_cast<int32_t>(dice.NextSeed()) : date.ToPacked());
    return ShownAll(ShownDate(date), parts.year, parts.month, parts.day, parts.weekday, parts.dayOfYear,
                    parts.daysInMonth, parts.daysInYear, date.IsValid(), date.IsEmpty(), date.GetWeekNumber(1),
                    date.GetWeekNumber(2), date.GetJulianDay(), date.ToPacked(), ShownDate(date.GetMondayOfWeek()),
                    date.IsBefore(other), date.IsAfter(other), ShownDate(date.PlusDays(count)),
                    ShownDate(date.PlusWeeks(count)), ShownDate(date.PlusMonths(count)),
                    ShownDate(date.PlusYears(count)), ShownDate(changed), ShownDate(fromDay), ShownDate(packed));
}

std::string CalculateTimes(Dice& dice)
{
    const C_DateTime time = AnyTime(dice);
    C_DateTime later = time, set = time, packed = time;
    // Steps across a minute, an hour and a day, some with one millisecond more. INT32_MAX
    // milliseconds are almost 25 days, so the date has to move as well.
    later.AddMilliseconds(dice.Pick(
        std::initializer_list<int32_t>{1, -1, 60000, -60001, 3600000, 86400000, -86400001, INT32_MAX, INT32_MIN}));
    const int32_t hour = dice.Between(-1, 25), minute = dice.Between(-1, 61);
    set.SetTime(hour, minute, dice.Between(-1, 1) * 60000);
    // Only the time of day is taken from later. The date stays that of time, even where later has
    // moved to another day.
    packed.SetPackedTime(dice.OneIn(3) ? static_cast<int32_t>(dice.NextSeed()) : later.ToPackedTime());
    // Eighths have an exact binary form, so the offset itself brings no rounding error.
    const double number = time.ToDouble(false) + dice.Between(-3, 3) / 8.0;
    return ShownAll(ShownTime(time), time.IsValid(), time.IsEmpty(), time.ToPackedTime(), time.ToDouble(true), number,
                    ShownTime(C_DateTime::FromDouble(number)), time.FormatTime(), ShownTime(later), ShownTime(set),
                    ShownTime(packed));
}

// Recorded tests are replayed at the time of the recording.
std::string ReplayTimes(Dice& dice)
{
    // Day 28 exists in each month, so the recorded date is valid whatever month is drawn.
    C_DateTime recorded(C_Date::FromYmd(2024, dice.Between(1, 12), 28), 0, 0, 0);
    recorded.SetTime(dice.UpTo(24), 30, 15000);
    SetSubstituteNow(recorded.ToPacked(), recorded.ToPackedTime());
    // Default dates read the substitute time when they are constructed, so this must come after
    // SetSubstituteNow and before the replay clock is changed.
    const std::string then = ShownAll(ShownDate(C_Date()), ShownTime(C_DateTime()));
    if (dice.OneIn(2))
        SetReplayClock(GetTimeOfNewDates() + 86400);
    // Constructed while the replay settings still apply; its value is shown only after they are
    // gone.
    const C_DateTime next;
    // Both settings outlive this function. Left in place, they would reach default dates made by
    // later rounds.
    SetReplayClock(0);
    SetSubstituteNow(-1, 0);
    return ShownAll(then, ShownTime(next));
}

C_StringU AnyDatePattern(Dice& dice)
{
    // Now and then a whole name takes the place of a pattern made of letters.
    if (dice.OneIn(8))
        return dice.OneIn(2) ? u"Short format" : u"Langformat";
    // Neighbouring pieces can merge, so "dddd" and "d" give a run of five. A lone quote may leave
    // a quoted part open.
    return C_StringU(
        std::u16string_view(Mix(dice, {u"d",    u"dd",   u"ddd", u"dddd", u"TT",   u"M",  u"MM", u"MMM", u"MMMM", u"yy",
                                       u"yyyy", u"JJJJ", u"H",   u"HH",   u"h",    u"mm", u"s",  u"ff",  u"fff",  u"a",
                                       u"AA",   u".",    u" ",   u", ",   u"'of'", u"''", u"'",  u"x",   u":",    u"-"},
                                7)));
}

std::string WriteDates(Dice& dice)
{
    // The country is random here, while ReadDates writes its texts with the built-in one.
    const C_LaenderCache_Eintrag country = AnyCountry(dice);
    const C_DateTime time = AnyTime(dice);
    const C_StringU pattern = AnyDatePattern(dice);
    const C_MultiString text = time.Format(&country, pattern);
    return ShownAll(ShownTime(time), pattern, text, WithoutWeekday(pattern));
}

std::string ReadDates(Dice& dice)
{
    // In "ddMMyy" and "yyyyMMdd" no separator divides the fields, so only the number of digits
    // does.
    constexpr const char16_t* kPatterns[] = {
        u"dd.MM.yyyy", u"d.M.yy",  u"yyyy-MM-dd HH:mm:ss,fff", u"MM/dd/yyyy hh:mm", u"ddMMyy", u"'on' dd MM yyyy 'x'",
        u"HH:mm",      u"yyyyMMdd"};
    C_StringU pattern = dice.Pick(kPatterns);
    C_MultiString text;
    if (dice.OneIn(3)) {
        text = C_StringU(std::u16string_view(Mix(
            dice,
            {u"1", u"12", u"28", u"31", u"0", u"02", u"2024", u"69", u"70", u".", u"-", u":", u" ", u"/", u"on ", u"x"},
            9)));
    } else {
        // The text is written before the pattern may be exchanged. Without an exchange this is a
        // round trip; with one, the text usually meets a pattern that it was not written for.
        text = AnyTime(dice).Format(&C_LaenderCache_Eintrag::GetBuiltin(), pattern);
        if (dice.OneIn(3))
            pattern = dice.Pick(kPatterns);
    }
    // Starts from Zero, as a default C_DateTime would take the current time and could make the
    // outcome of a failed reading differ from run to run.
    C_DateTime read = C_DateTime::Zero();
    const bool isDate = ParseDateText(pattern, text, read);
    return ShownAll(pattern, text, isDate, ShownTime(read));
}

// --- Numbers and masks ---

double AnyNumber(Dice& dice)
{
    // 0.005 and 9.995 have no exact binary form and lie next to a rounding limit, where 9.995 may
    // carry into a new digit. 4e20 exceeds a 64-bit integer.
    constexpr double kNumbers[] = {0,      0.005,       0.5,  1,    1.5,  9.995, 12.3456789, 100, 999.999,
                                   1234.5, 1234567.891, 1e11, 1e15, 4e20, NAN,   INFINITY,   0.1, 10};
    const double number = dice.Pick(kNumbers);
    // Negation also yields -0.0 from 0, which compares equal to 0 but carries a sign.
    return dice.OneIn(2) ? -number : number;
}

std::string FormatNumbers(Dice& dice)
{
    const C_LaenderCache_Eintrag country = AnyCountry(dice);
    std::u16string name = Mix(
        dice, {u"#", u"#", u"0", u"Z", u"z", u".", u".", u"(3)", u"()", u"(12)", u"(x)", u"X", u"^", u"-", u"a"}, 8);
    // Half of the names get a regular shape instead: a prefix, whole digits, a point and decimals,
    // such as "-#(5).##". The free mixture above is drawn in both cases.
    if (dice.OneIn(2))
        name = dice.Pick(std::initializer_list<const char16_t*>{u"", u"-", u"+", u"\u00B1", u".", u"..", u"-."}) +
               Mix(dice, {u"#", u"0##", u"Z", u"#(5)", u"#()", u"ZZ#"}, 1) + u'.' +
               Mix(dice, {u"#", u"##", u"Z", u"#ZZ", u"Z(3)", u"#(4)", u"#z"}, 1);
    C_Format format;
    const C_MultiString suffix = dice.OneIn(3) ? AnyText(dice, 1) : C_MultiString();
    // The format is used further even if Set returns false, and the country may be null.
    const bool isKnown = format.Set(C_StringU(std::u16string_view(name)), suffix, dice.OneIn(6) ? nullptr : &country);
    std::string story = ShownAll(name, isKnown, static_cast<int>(format.GetKind()), format.GetDecimals(),
                                 format.GetIntegerDigits(), format.GetDecimalCharacter(), format.GetGroupCharacter(),
                                 format.HasPlusSign(), format.HasLeadingZeros());
    for (int i = 0; i < 4; ++i) {
        C_MultiString text;
        const double number = AnyNumber(dice);
        format.FormatValue(number, text);
        // Each text is read back by the format that wrote it, so the number before and after stand
        // side by side.
        story += ShownAll(" ", number, text, format.ParseNumberText(text.GetU()));
    }
    C_Format other;
    const C_MultiString otherSuffix = dice.OneIn(4) ? C_MultiString("x") : suffix;
    // This format takes the built-in country, so it may differ from the first one even with the
    // same name and suffix.
    other.Set(dice.OneIn(4) ? C_StringU(u"*") : C_StringU(std::u16string_view(name)), otherSuffix,
              &C_LaenderCache_Eintrag::GetBuiltin());
    // Compared before BuildNumberMask runs, so building the mask cannot influence this result.
    const bool isEqual = other == format;
    const bool hasMask = format.BuildNumberMask();
    C_MultiString value = Mix(dice, {u"1", u" ", u"a", u"\u00E4", u"X", u".", u"-"}, 5).c_str();
    if (dice.OneIn(2))
        value.MakeNarrow();
    C_Buffer buffer, second;
    format.WriteNested(buffer);
    C_Buffer reader(buffer);
    C_Format again;
    again.ReadNested(reader);
    // Writing the restored format again adds its bytes to the outcome as a digest, beside the
    // result of the comparison.
    again.Write(second);
    return ShownAll(story, hasMask, format.GetMask(), value, format.IsValidText(value), again == format, isEqual,
                    DigestOf(second.GetData(), second.GetBytes().size()));
}

// --- Amounts of money ---

std::string FormatAmounts(Dice& dice)
{
    C_CurrencyFormat format;
    if (dice.OneIn(2)) {
        const C_LaenderCache_Eintrag country = AnyCountry(dice);
        format.LoadFromLocaleTable(country, dice.OneIn(4));
    }
    constexpr const char16_t* kNames[] = {u"CURRENCYSYMBOL",
                                          u"DecimalDigits",
                                          u"CURRENCYDECIMALSEPARATOR",
                                          u"CURRENCYTHOUSANDSEPARATOR",
                                          u"GROUPING",
                                          u"POSITIVEFORMAT",
                                          u"NEGATIVEFORMAT",
                                          u"LEADINGZERO",
                                          u"x"};
    // Elements are appended in random number and order. Names may repeat, and "x" is none of the
    // settings' names.
    std::u16string xml = u"<?xml?><!-- --><a>";
    for (int count = dice.UpTo(6); count > 0; --count) {
        const std::u16string name = dice.Pick(kNames);
        const std::u16string value = Mix(
            dice,
            {u"1", u"2", u"3;0", u"0", u"-1", u"15", u".", u",", u"&#x20AC;", u"&#36;", u"&amp;", u"&quot;", u"Fr."},
            2);
        // An empty value becomes a self-closing element with an attribute, such as <GROUPING
        // a='b'/>. Other values go in unescaped, so "&amp;" arrives as a reference.
        xml += value.empty() ? u'<' + name + u" a='b'/>" : u'<' + name + u'>' + value + u"</" + name + u'>';
    }
    // Runs after the country was loaded, so the XML meets either its settings or the defaults.
    format.InitializeFromXML(C_StringU(std::u16string_view(xml)));
    // Set last, so that neither way of loading can replace it.
    format.integerWidth = dice.OneIn(4) ? dice.UpTo(9) : 0;
    std::string story = ShownAll(xml);
    for (int i = 0; i < 4; ++i) {
        const double amount = AnyNumber(dice);
        const C_StringU text = format.Format(amount);
        const C_StringU typed(
            std::u16string_view(Mix(dice, {u"1", u"234", u"-", u"(", u")", u".", u",", u" ", u"EUR", u"$"}, 6)));
        // The same functions read the format's own text and one that a user might type, with stray
        // signs and brackets.
        for (const C_StringU& read : {text, typed}) {
            const C_CurrencyFormat::S_Span span = format.FindNumberSpan(read.GetView());
            // -0.125 marks a text that gives no number; it is none of the amounts drawn above.
            story += ShownAll(" ", amount, read, format.Parse(read.GetView()).value_or(-0.125), span.start, span.end,
                              static_cast<int64_t>(format.FindSeparator(read.GetView())));
        }
    }
    return story;
}

// The functions check nothing themselves. Each returns its results as one text, and the test below
// hands them all to ExpectRows with the file of outcomes.
constexpr S_RandomRow kRows[] = {
    {"dates are calculated", CalculateDates},
    {"times are calculated", CalculateTimes},
    {"replayed times", ReplayTimes},
    {"dates are written", WriteDates},
    {"dates are read", ReadDates},
    {"formats of numbers", FormatNumbers},
    {"amounts of money", FormatAmounts},
};

TEST(RandomValues, ComeOutAsBefore)
{
    ExpectRows("base/outcomes.txt", kRows, 400);
}

TEST(RandomValues, CountriesKeepTheirLanguages)
{
    std::string languages;
    // One line for each code from 0 to 699, in order, whether or not a country uses it.
    for (uint16_t code = 0; code < 700; ++code)
        languages +=
            ShownAll(IsGermanSpeakingCountry(code), IsEnglishSpeakingCountry(code), IsSpanishSpeakingCountry(code)) +
            '\n';
    ExpectOutcome("base/outcomes.txt", "languages of countries", languages);
}

} // namespace
} // namespace client::random_values
