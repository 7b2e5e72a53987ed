// The functions for texts, numbers, dates and system values get random arguments of all kinds. Their results are the
// same as in an earlier run.
#include "chance.h"

#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/files.h"
#include "platform/system/machine.h"
#include "platform/system/process.h"
#include "platform/system/resources.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "tests/outcomes.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <cstring>
#include <ctime>
#include <sstream>

namespace platform {
namespace {

// Calls tell(dice, story) often, and compares what it has written.
template <class Tell> void ExpectSame(const std::string& name, int count, Tell tell)
{
    // A fixed start value makes each story repeatable and independent of the others. One more or
    // one less draw inside a story shifts the draws after it, so its stored outcome then differs
    // from that place on.
    Chance dice(7);
    std::ostringstream story;
    for (int i = 0; i < count; ++i) {
        tell(dice, story);
        story << '\n';
    }
    // The name finds the stored outcome, so it must be unique in the file.
    ExpectOutcome("platform/system_outcomes.txt", name, story.str());
}

// Writes two hexadecimal digits per byte, so that broken or unprintable text can be stored.
// Without the cast, a byte such as C4 would be negative where char is signed, and would come out
// as ffffffc4.
std::string Bytes(std::string_view text)
{
    std::string digits;
    for (const char byte : text)
        digits += Format("%02x", static_cast<unsigned char>(byte));
    return digits;
}

// Four digits and a space per unit, so u"a" gives "0061 ". Half surrogates stay visible, which a
// conversion to UTF-8 could hide.
std::string Units(std::u16string_view text)
{
    std::string digits;
    for (const WCHAR unit : text)
        digits += Format("%04x ", unit);
    return digits;
}

// Texts made of these characters, which have a meaning to the function.
std::u16string Mix(Chance& dice, std::u16string_view characters, int longest)
{
    // A character that stands in the set more than once has more chances to be drawn.
    std::u16string text;
    for (int length = dice.UpTo(longest + 1); length > 0; --length)
        text += dice.Pick(characters);
    return text;
}

// --- Formatting -----------------------------------------------------------------------------------------------------

std::string MakeField(Chance& dice, const char* size, char type)
{
    // Puts a field together in the order that printf demands: flags, width, precision, size and
    // type, such as %-+12.3lld. Flags may repeat or contradict each other, and a width of 0 reads
    // as one more zero flag.
    std::string field = "%";
    for (int count = dice.UpTo(3); count > 0; --count)
        field += dice.Pick({'-', '+', ' ', '#', '0'});
    if (dice.OneIn(2))
        field += std::to_string(dice.UpTo(14));
    if (dice.OneIn(2))
        field += '.' + std::to_string(dice.UpTo(10));
    return field + size + type;
}

// The same field in a narrow and in a wide format.
template <class Value> std::string FormatTwice(const std::string& field, Value value)
{
    // The field goes in front of the results, so that a difference in the outcome can be traced to
    // its format. The value must have the type that the field's size announces, since the format
    // decides how the argument is read.
    return field + " = " + Format(field.c_str(), value) + '|' +
           Utf8FromWide(Format(WideFromAnsi(field).c_str(), value));
}

TEST(RandomValues, AreFormatted)
{
    constexpr std::string_view kIntegers = "diuxXo", kFloats = "eEfFgGaA";
    ExpectSame("integers", 1500, [=](Chance& dice, std::ostream& story) {
        const char type = dice.Pick(kIntegers);
        const int64_t value = dice.Number();
        // The sizes in the first branch read 64 bits, so they get the whole number. Those in the
        // second get an int. Among them is l, because a long has 32 bits on Windows.
        if (dice.OneIn(2))
            story << FormatTwice(MakeField(dice, dice.Pick({"ll", "I64", "I", "z", "t", "j"}), type), value);
        else
            story << FormatTwice(MakeField(dice, dice.Pick({"", "h", "hh", "l", "I32"}), type),
                                 static_cast<int>(value));
    });
    ExpectSame("fractions", 1500, [=](Chance& dice, std::ostream& story) {
        const char type = dice.Pick(kFloats);
        double value = static_cast<double>(dice.Number());
        // Repeated division brings whole numbers down to fractions and varies the exponent, which
        // matters for the choice that g makes between its two notations.
        for (int i = dice.UpTo(12); i > 0; --i)
            value /= 10;
        // The size L reads a long double, so the value must be converted to match it.
        if (dice.OneIn(4))
            story << FormatTwice(MakeField(dice, "L", type), static_cast<long double>(value));
        else
            story << FormatTwice(MakeField(dice, "", type), value);
    });
    ExpectSame("texts", 600, [](Chance& dice, std::ostream& story) {
        const std::u16string wide = Mix(dice, u"abcÄ€漢 ", 8);
        const std::string narrow = AnsiFromWide(wide);
        // A size of l or w means wide text and h means narrow text, in both kinds of format and
        // for both s and S. So one argument fits both calls of FormatTwice.
        const bool isWide = dice.OneIn(2);
        const std::string field = MakeField(dice, isWide ? dice.Pick({"l", "w"}) : "h", dice.Pick({'s', 'S'}));
        story << Bytes(isWide ? FormatTwice(field, wide.c_str()) : FormatTwice(field, narrow.c_str()));
        // Without a size, s means text of the format's own kind. The two formats therefore need
        // different arguments, and FormatTwice cannot be used.
        const std::string plain = MakeField(dice, "", 's');
        story << Bytes(Format(plain.c_str(), narrow.c_str()))
              << Units(Format(WideFromAnsi(plain).c_str(), wide.c_str()));
        const std::string character = MakeField(dice, dice.Pick({"", "h", "l"}), dice.Pick({'c', 'C'}));
        // The codes start at 65 and go beyond 127, so characters outside ASCII are written as
        // well.
        story << Bytes(FormatTwice(character, 'A' + dice.UpTo(150)));
    });
    ExpectSame("fields with arguments", 200, [](Chance& dice, std::ostream& story) {
        // A negative width means its absolute value with alignment to the left, and a negative
        // precision counts as none. For example, -6 as width puts the number first and fills up
        // with blanks to six places.
        const int width = dice.Between(-12, 12), precision = dice.Between(-2, 9), value = dice.UpTo(5000);
        story << Format("%*.*d|%0*d|%.*f|", width, precision, value, width, value, precision, value / 7.0)
              << Format("%*p|", 20, reinterpret_cast<void*>(static_cast<uintptr_t>(value)));
    });
}

TEST(RandomValues, AreReadFromTexts)
{
    ExpectSame("scanned", 2000, [](Chance& dice, std::ostream& story) {
        static constexpr const char16_t* kPieces[] = {u"%d", u"%u", u"%i",  u"%x", u"%2d", u"%3x", u"%4i",
                                                      u"%n", u"%s", u"%5s", u" ",  u".",   u"x",   u","};
        // At most five pieces are joined, and a piece stores one value at most, so the five
        // targets are enough. Targets that are left over are passed but not used.
        std::u16string format;
        for (int i = dice.Between(1, 5); i > 0; --i)
            format += dice.Pick(kPieces);
        const std::u16string text = Mix(dice, u"0123456789012345xXaF-+ .,\t", 14);
        // The text has 14 characters at most, so a word read by %s fits into 40 units with its
        // final zero. The zeros at the start make untouched targets look the same in each run.
        char16_t targets[5][40] = {};
        const int stored =
            Scan(text.c_str(), format.c_str(), targets[0], targets[1], targets[2], targets[3], targets[4]);
        story << Utf8FromWide(text + u'|' + format) << " = " << stored;
        // Shows the first 12 bytes of each target as they lie in memory, whether a number or a
        // text was stored there. This also reveals a value written with the wrong size.
        for (const auto& target : targets)
            story << '|' << Units(std::u16string(target, 6));
    });
    ExpectSame("numbers", 2000, [](Chance& dice, std::ostream& story) {
        std::u16string text = Mix(dice, u"01234567890123456789.-+eE ,x", 12);
        char16_t* wideEnd = nullptr;
        // The end pointer tells how much of the text was taken as a number. The set is pure ASCII,
        // so the wide and the narrow text have equal lengths and the two distances written below
        // can be compared.
        const double wide = wcstod(text.data(), &wideEnd);
        std::string narrow = Utf8FromWide(text);
        char* end = nullptr;
        const double value = strtodC(narrow.data(), &end);
        story << narrow << " = " << Format("%.15g %.15g ", wide, value) << wideEnd - text.data() << ' '
              << end - narrow.data();
    });
}

// --- Characters -----------------------------------------------------------------------------------------------------

TEST(RandomTexts, AreConverted)
{
    ExpectSame("UTF-8", 1500, [](Chance& dice, std::ostream& story) {
        // Bytes are drawn one by one, so sequences may be cut short, start in the middle or
        // contain bytes that UTF-8 forbids.
        std::string bytes;
        for (int i = dice.UpTo(9); i > 0; --i)
            bytes +=
                dice.Pick("\x20\x41\x7F\x80\x8F\x90\x9F\xA0\xBF\xC0\xC1\xC2\xDF\xE0\xE1\xED\xEF\xF0\xF1\xF4\xF5\xFF");
        const std::u16string wide = WideFromUtf8(bytes);
        // The operands of << are evaluated from left to right, so this is written after the call
        // had its chance to change it. With a null pointer it stays 7. Other stories rely on the
        // same order.
        int tests = 7;
        story << Bytes(bytes) << " = " << Units(wide) << '|' << Bytes(Utf8FromWide(wide)) << '|'
              << Bytes(AnsiFromWide(wide)) << '|'
              << IsTextUnicode(bytes.data(), static_cast<int>(bytes.size()), dice.OneIn(2) ? &tests : nullptr) << tests;
    });
    ExpectSame("surrogates", 500, [](Chance& dice, std::ostream& story) {
        // Units are drawn singly, so halves of surrogate pairs appear alone, in the wrong order
        // and as proper pairs.
        const std::u16string wide = Mix(dice, u"a\x7F\x80\x7FF\x800\xD800\xDBFF\xDC00\xDFFF\xE000\xFFFF", 6);
        // Here the tests to make are random as well. The length passed below is in bytes, hence
        // twice the number of units.
        int tests = dice.UpTo(8);
        story << Units(wide) << " = " << Bytes(Utf8FromWide(wide)) << ' '
              << IsTextUnicode(wide.data(), static_cast<int>(wide.size() * 2), &tests) << tests;
    });
    // The later characters of Unicode are not the same in each version.
    std::ostringstream letters;
    for (int i = 0; i < 0x580; ++i) {
        const auto letter = static_cast<WCHAR>(i);
        letters << Units(std::u16string{ToUpper(letter), ToLower(letter)}) << IsLetter(letter) << IsDigit(letter)
                << IsLetterOrDigit(letter) << HasAnsi(letter) << '\n';
    }
    // From 0x10000 on, the cast keeps the low 16 bits, so the loop goes on with the characters 0
    // to 0xFF after the end of the range.
    for (int i = 0xFE00; i < 0x10000 + 0x100; ++i)
        letters << Units(WithoutWideForms(std::u16string{u'a', static_cast<WCHAR>(i)})) << '\n';
    // Conversion to int makes the stream write a number instead of a character. Where char is
    // signed, codes from 128 on are negative and appear with leading f digits. The stream stays
    // hexadecimal afterwards, so decimal output has to come before this loop.
    for (int i = 0; i < 256; ++i)
        letters << std::hex << int{ToUpper(static_cast<char>(i))} << ' ' << int{ToLower(static_cast<char>(i))} << '\n';
    ExpectOutcome("platform/system_outcomes.txt", "letters", letters.str());
    ExpectSame("comparisons", 1000, [](Chance& dice, std::ostream& story) {
        // Few letters and short texts make it likely that a pair is equal, or differs in case
        // alone.
        const std::u16string first = Mix(dice, u"aAbBäÄ€", 3), second = Mix(dice, u"aAbBäÄ€", 3);
        const std::string narrow = AnsiFromWide(first), other = AnsiFromWide(second);
        story << CompareNoCase(first, second) << ' ' << CompareNoCase(narrow, other) << EqualNoCase(first, second)
              << EqualNoCase(narrow, other) << Units(ToUpper(first)) << Bytes(ToLower(narrow))
              << Bytes(ToUpper(narrow));
    });
    ExpectSame("patterns", 3000, [](Chance& dice, std::ostream& story) {
        // Name and pattern share their letters and the dot, so that matches occur and not just
        // refusals.
        const std::u16string name = Mix(dice, u"aAb.", 5), pattern = Mix(dice, u"ab.*?", 5);
        story << Utf8FromWide(name + u'|' + pattern) << MatchesPattern(name, pattern);
    });
}

TEST(RandomTexts, AreSplitIntoArguments)
{
    // Read by the story "variables" below. The blank in the value shows whether a replaced text is
    // kept whole.
    setenv("PLATFORM_SAMPLE", "a b", 1);
    ExpectSame("command lines", 2000, [](Chance& dice, std::ostream& story) {
        const std::u16string line = Mix(dice, u"ab \t\"\"\\\\", 10);
        // Each argument is also quoted again, which covers words that came out of the splitting
        // with quotes, blanks or backslashes at their end.
        for (const std::u16string& argument : CommandLineArguments(line))
            story << Utf8FromWide(argument) << '|' << Utf8FromWide(QuoteArgument(argument)) << '|';
        story << Utf8FromWide(QuoteArgument(line));
    });
    ExpectSame("variables", 200, [](Chance& dice, std::ostream& story) {
        std::u16string text;
        // Pieces can also form a name together: "%", "platform_sample" and "%" in a row make a
        // reference in lower case. Single percent signs shift which signs belong together.
        for (int i = dice.UpTo(6); i > 0; --i)
            text += dice.Pick({u"%", u"%PLATFORM_SAMPLE%", u"platform_sample", u"x", u"%None%"});
        story << Utf8FromWide(ExpandEnvironmentStrings(text));
    });
    ExpectSame("identifiers", 500, [](Chance& dice, std::ostream& story) {
        GUID guid;
        // The identifier is made from the dice because CoCreateGuid would give another one in each
        // run. Two words of 8 bytes fill its 16 bytes exactly.
        const uint64_t words[] = {dice.Word(), dice.Word()};
        memcpy(&guid, words, sizeof guid);
        std::u16string text = GuidText(guid);
        // The full text has 38 characters. This drops the braces and leaves 36, a form that
        // GuidFromText accepts too.
        if (dice.OneIn(2))
            text = text.substr(1, 36);
        // One character is replaced, often by one that is wrong at its place. The position lies
        // within the text both with and without braces.
        if (dice.OneIn(2))
            text[static_cast<size_t>(dice.UpTo(36))] = dice.Pick({u'-', u'G', u'f', u' ', u'}'});
        // Starts as zeros, so that what is written after a refused text does not depend on old
        // memory.
        GUID read{};
        story << Utf8FromWide(text) << GuidFromText(text, read) << Utf8FromWide(GuidText(read));
    });
    unsetenv("PLATFORM_SAMPLE");
}

// --- Numbers --------------------------------------------------------------------------------------------------------

TEST(RandomValues, KeepTheirProportions)
{
    ExpectSame("proportions", 2000, [](Chance& dice, std::ostream& story) {
        // The casts keep the low 32 bits of the drawn numbers. The product of the first two can
        // need 64 bits before it is divided, and the quotient may still not fit into an int, for
        // which MulDiv returns -1.
        const auto number = static_cast<int>(dice.Number()), above = static_cast<int>(dice.Number());
        const auto below = static_cast<int>(dice.Number());
        story << MulDiv(number, above, below);
    });
    ExpectSame("currencies", 200, [](Chance& dice, std::ostream& story) {
        // Windows numbers its currency patterns from 0, up to 15 for negative amounts. So -1 and
        // the numbers above 15 show what happens outside the table.
        const int pattern = dice.Between(-1, 17);
        story << Utf8FromWide(CurrencyText(u"1,50", u"Fr.", pattern, dice.OneIn(2)));
    });
    std::ostringstream errors;
    // The language is set for the thread, and SystemErrorText follows it. It is not written to the
    // story, so the order of this list is part of the outcome.
    for (const LANGID language : {LANG_ENGLISH, LANG_GERMAN, LANG_FRENCH, LANG_ITALIAN, LANG_SPANISH}) {
        SetThreadUILanguage(language);
        for (const DWORD first : {0u, 10000u, 11000u, 12000u, 0x80004000u, 0x80020000u, 0x80040100u})
            for (DWORD error = first; error < first + 300; ++error)
                if (const std::u16string text = SystemErrorText(error); !text.empty())
                    errors << error << ' ' << Utf8FromWide(text) << '\n';
    }
    // Later tests in this thread would otherwise get Spanish messages.
    SetThreadUILanguage(LANG_ENGLISH);
    // The error numbers of Linux end at 133, so the loop covers them all, with 0 and one number
    // beyond.
    for (int error = 0; error < 135; ++error)
        errors << ErrorFromErrno(error) << ' ' << SocketErrorFromErrno(error) << '\n';
    ExpectOutcome("platform/system_outcomes.txt", "errors", errors.str());
}

// --- Times ----------------------------------------------------------------------------------------------------------

std::ostream& operator<<(std::ostream& out, const SYSTEMTIME& t)
{
    // Written without padding or checks, so impossible dates appear just as they were given. The
    // day of the week follows the date.
    return out << t.wYear << '-' << t.wMonth << '-' << t.wDay << ' ' << t.wDayOfWeek << ' ' << t.wHour << ':'
               << t.wMinute << ':' << t.wSecond << '.' << t.wMilliseconds;
}

// The type does not belong to this namespace, so the operator is found only by code that stands
// inside it.
std::ostream& operator<<(std::ostream& out, const std::tm& t)
{
    // The fields are written raw: years count from 1900 and months from 0, so March 2024 begins
    // with 124-2.
    return out << t.tm_year << '-' << t.tm_mon << '-' << t.tm_mday << ' ' << t.tm_wday << ' ' << t.tm_yday << ' '
               << t.tm_hour << ':' << t.tm_min << ':' << t.tm_sec << ' ' << t.tm_isdst;
}

void SetZone(const char* zone)
{
    setenv("TZ", zone, 1);
    // The C library keeps using the former zone until it reads TZ again.
    tzset();
}

TEST(RandomTimes, AreConverted)
{
    const char* const former = getenv("TZ");
    // Copied at once, because SetZone changes the variable that the pointer refers to.
    const std::string formerZone = former ? former : "";
    TestClock clock;
    ExpectSame("times", 1500, [&](Chance& dice, std::ostream& story) {
        // Values in braces are evaluated from left to right, which fixes the order of the draws.
        // As arguments of a function they could be drawn in another order. The ranges go past
        // valid dates, and the years around 1601 are there because file times begin in that year.
        SYSTEMTIME time{static_cast<WORD>(dice.OneIn(8) ? dice.Between(1599, 1603) : dice.Between(1890, 2110)),
                        static_cast<WORD>(dice.UpTo(14)),
                        0,
                        static_cast<WORD>(dice.UpTo(33)),
                        static_cast<WORD>(dice.UpTo(25)),
                        static_cast<WORD>(dice.UpTo(61)),
                        static_cast<WORD>(dice.UpTo(61)),
                        static_cast<WORD>(dice.UpTo(1001))};
        FILETIME file;
        // Clears the error of an earlier round, so that the number written next belongs to this
        // conversion.
        SetLastError(0);
        story << time << " = " << SystemTimeToFileTime(&time, &file) << GetLastError() << ' ' << FileTimeValue(file);
        // Shifted by 7, the value has 57 bits, which is about 456 years in steps of 100
        // nanoseconds, so the dates lie between 1601 and 2058. Unshifted values can be far later,
        // or negative after the cast.
        const FILETIME other = MakeFileTime(static_cast<int64_t>(dice.Word() >> (dice.OneIn(4) ? 0 : 7)));
        // The result goes to the variable that is also the source, so the conversion must read its
        // input before it writes.
        story << FileTimeToSystemTime(&other, &time) << time << FileTimeToLocalFileTime(&file, &file)
              << FileTimeValue(file) << FileTimeToSystemTime(&file, &time) << time;
    });
    // Zones are given by their rules, because not every system knows their names.
    for (const char* zone : {"UTC0", "CET-1CEST,M3.5.0,M10.5.0/3", "NST3:30NDT,M3.2.0,M11.1.0", "IST-5:30",
                             "AEST-10AEDT,M10.1.0,M4.1.0/3"}) {
        SetZone(zone);
        // The first three letters of the rule name the story, such as "zone CET". A new zone needs
        // a beginning of its own, or two stories would share one outcome.
        ExpectSame("zone " + std::string(zone, 3), 100, [&](Chance& dice, std::ostream& story) {
            // Days end at 28, so that the date exists in each month. The day of the week is just
            // given as 0, and the story shows which one GetSystemTime reports.
            const SYSTEMTIME now{static_cast<WORD>(dice.Between(1980, 2030)),
                                 static_cast<WORD>(dice.Between(1, 12)),
                                 0,
                                 static_cast<WORD>(dice.Between(1, 28)),
                                 static_cast<WORD>(dice.UpTo(24)),
                                 5,
                                 6,
                                 7};
            clock.SetUtcTime(now);
            SYSTEMTIME utc, local;
            GetSystemTime(&utc);
            GetLocalTime(&local);
            // Filled by the call in the middle of the statement below. Its fields must stay to the
            // right of that call, as they are read afterwards.
            TIME_ZONE_INFORMATION information;
            story << utc << ' ' << local << ' ' << UnixTime() << ' ' << GetTimeZoneInformation(&information) << ' '
                  << information.Bias << ' ' << information.StandardBias << ' ' << information.DaylightBias << ' '
                  << Utf8FromWide(information.StandardName) << Utf8FromWide(information.DaylightName);
            // The moment is turned into local fields and back again, so the number from
            // FromLocalCalendar can be compared with UnixTime in the same line.
            const std::tm calendar = LocalCalendar(UnixTime());
            story << calendar << ' ' << UtcCalendar(UnixTime()) << ' ' << FromLocalCalendar(calendar) << ' '
                  << Utf8FromWide(
                         FormatTime(u"%a %A %b %B %d %H %I %j %m %M %p %S %U %w %W %y %Y %% %#d %#m %#H é", calendar));
            // The second argument is a part of a second in nanoseconds. A file time counts steps
            // of 100, so the last two digits cannot be kept.
            const FILETIME written = FileTimeFromUnix(UnixTime(), dice.UpTo(1'000'000'000));
            story << FileTimeValue(written) << ' ' << GetTickCount();
            // The tick count is written before and after this, so the story shows how far it moves
            // with the clock.
            clock.Advance(static_cast<DWORD>(dice.UpTo(100'000)));
            story << ' ' << GetTickCount();
        });
    }
    // An empty text stands both for a TZ that was not set and for an empty one, and the zone is
    // then UTC.
    SetZone(formerZone.empty() ? "UTC" : formerZone.c_str());
}

// --- System values --------------------------------------------------------------------------------------------------

std::ostream& operator<<(std::ostream& out, const RECT& r)
{
    // Ends with a blank, so that several rectangles can follow each other in a line.
    return out << r.left << ' ' << r.top << ' ' << r.right << ' ' << r.bottom << ' ';
}

TEST(RandomMonitors, AreFoundByTheirPlace)
{
    // Monitors and metrics are shared by the whole process, so the values of earlier tests must go
    // before anything is written.
    ResetSystemValues();
    ExpectSame("monitors", 200, [](Chance& dice, std::ostream& story) {
        std::vector<Monitor> monitors;
        for (int i = dice.Between(1, 3); i > 0; --i) {
            // Steps of 400 and 300 make it likely that monitors touch, overlap or leave gaps, also
            // at negative places.
            const int left = dice.Between(-5, 5) * 400, top = dice.Between(-2, 2) * 300;
            const int right = left + dice.Between(1, 5) * 400, bottom = top + dice.Between(1, 4) * 300;
            // The work area is smaller on three sides, so it cannot be confused with the whole
            // monitor: {0, 0, 800, 600} gives {0, 20, 795, 560}. The least height of 300 still
            // leaves 240.
            monitors.push_back({{left, top, right, bottom}, {left, top + 20, right - 5, bottom - 40}});
        }
        SetMonitors(monitors);
        // Starts below the first number and includes SM_COUNT itself, so the answers to invalid
        // numbers are recorded as well.
        for (int metric = -1; metric <= SM_COUNT; ++metric)
            story << GetSystemMetrics(metric) << ' ';
        for (int index = -1; index < 34; ++index)
            story << GetSysColor(index) << ' ';
        RECT work;
        story << SystemParametersInfo(SPI_GETWORKAREA, 0, &work, 0) << work << Monitors().size();
        for (int i = 0; i < 10; ++i) {
            const int left = dice.Between(-3000, 3000), top = dice.Between(-1000, 1500);
            const RECT rect{left, top, left + dice.UpTo(900), top + dice.UpTo(900)};
            // A place outside the monitors gives nothing, the primary monitor or the nearest one.
            // The three answers are written for the same place, so they can be compared.
            for (const DWORD otherwise : {MONITOR_DEFAULTTONULL, MONITOR_DEFAULTTOPRIMARY, MONITOR_DEFAULTTONEAREST}) {
                MONITORINFO information;
                // May be null with MONITOR_DEFAULTTONULL. It is passed on all the same, so the
                // story also holds the answer of GetMonitorInfo to a null handle.
                const HMONITOR monitor = MonitorFromRect(&rect, otherwise);
                story << MonitorFromPoint({left, top}, otherwise) % 16 << GetMonitorInfo(monitor, &information)
                      << information.rcMonitor << information.rcWork << information.dwFlags << '|';
            }
        }
    });
    std::ostringstream story;
    for (const int size : {32, 48, 64}) {
        // Each size stays set for the query that follows, so the story shows whether the other
        // metrics depend on it.
        SetSystemMetric(SM_CYICON, size);
        NONCLIENTMETRICS metrics;
        SystemParametersInfo(SPI_GETNONCLIENTMETRICS, 0, &metrics, 0);
        // The digest covers all bytes of the structure, so a change in a single field is noticed.
        // The height of the menu font is also written in plain form, to give a hint where a
        // difference lies.
        story << DigestOf(&metrics, sizeof metrics) << ' ' << metrics.lfMenuFont.lfHeight << '\n';
    }
    UINT lines = 0;
    // The number of lines is written after the call that fills it. The other two calls record the
    // answers to a null target and to another action.
    story << SystemParametersInfo(SPI_GETWHEELSCROLLLINES, 0, &lines, 0) << lines
          << SystemParametersInfo(SPI_GETWHEELSCROLLLINES, 0, nullptr, 0) << SystemParametersInfo(1, 0, &lines, 0)
          << GetDoubleClickTime() << '\n';
    ExpectOutcome("platform/system_outcomes.txt", "metrics", story.str());
    // Otherwise the last random monitors and the icon size of 64 would remain for the tests that
    // follow.
    ResetSystemValues();
}

} // namespace
} // namespace platform
