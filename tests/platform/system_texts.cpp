// Formatting and parsing texts, code pages and letter case, on which the client's string classes are built.
#include "platform/system/text.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cmath>

using namespace platform;

TEST(Formatting, NumbersLookTheSameInNarrowAndWideTexts)
{
    // The locale belongs to the whole process, so a number format that followed it would put a
    // comma here where the expected texts have a point.
    setlocale(LC_ALL, "de_DE.UTF-8"); // the result must not depend on the locale
    const double value = -1234.5678;
// The empty u"" joins the literal behind it and makes the whole of it wide, so one row checks both
// overloads. Format and expected text must therefore be string literals, not variables.
#define SAME(expected, format, ...)                                                                                    \
    EXPECT_EQ(Format(format, __VA_ARGS__), expected);                                                                  \
    EXPECT_EQ(Format(u"" format, __VA_ARGS__), u"" expected)
    SAME("-1234.57|-1234.567800|-1.234568E+03", "%.2f|%f|%E", value, value, value);
    // %g turns to the exponent form below an exponent of -4 or from the precision of six upwards:
    // 0.0001 stays plain, 0.00001 does not, and 1e5 is still written out.
    SAME("0.0001|1e-05|1e+20|100000", "%g|%g|%g|%g", 0.0001, 0.00001, 1e20, 1e5);
    // fabs clears the sign that NAN may carry, which could otherwise be printed. 0.25 is rounded
    // to 0 and keeps its plus, and # keeps the point although no decimals follow.
    SAME("inf|  nan|+0|3.", "%f|%5f|%+.0f|%#.0f", HUGE_VAL, std::fabs(NAN), 0.25, 3.0);
    SAME("07|007|  7|7  |+7| 7", "%2.2d|%03.3d|%3d|%-3d|%+d|% d", 7, 7, 7, 7, 7, 7);
    // The width counts the sign, so %05d gives -0042. A zero with precision 0 has no digits at
    // all, hence the empty field.
    SAME("-0042|-42  |0||-000042.5", "%05d|%-5d|%d|%.0d|%09.1f", -42, -42, 0, 0, -42.5);
    SAME("ff|FF|0xff|0017|017|4294967295", "%x|%X|%#x|%04o|%#o|%u", 255, 255, 255, 15, 15, -1);
    // %ld takes a 32-bit value, as long has on Windows, and %hu keeps the low 16 bits of -1, which
    // are 65535.
    SAME("-9223372036854775808|ffffffffffffffff|-1|65535", "%I64d|%llx|%ld|%hu", INT64_MIN, int64_t{-1}, -1, -1);
    SAME("00000000DEADBEEF|100%|%", "%p|%d%%|%%", reinterpret_cast<void*>(0xDEADBEEFull), 100);
#undef SAME
    // Later tests in this process would inherit the German locale.
    setlocale(LC_ALL, "C");
}

TEST(Formatting, TextsOfBothKinds)
{
    const char* narrow = "\x80uro";
    const char16_t* wide = u"\u20ACuro";
    // In a narrow format %s means a narrow text and %S a wide one; in a wide format, as in the
    // next check, they change places. The prefixes h, l and w fix the kind in both.
    EXPECT_EQ(Format("%s|%S|%hs|%ls|%ws", narrow, wide, narrow, wide, wide), "\x80uro|\x80uro|\x80uro|\x80uro|\x80uro");
    EXPECT_EQ(Format(u"%s|%S|%hs|%ls", wide, narrow, narrow, wide), u"\u20ACuro|\u20ACuro|\u20ACuro|\u20ACuro");
    EXPECT_EQ(Format(u"%c%C|%3c|%-3c|", 0x20AC, 0x80, 'x', 'y'), u"\u20AC\u20AC|  x|y  |");
    // Precision cuts before width pads: %-6.2s takes "ab" and adds four blanks. The star takes its
    // precision, 1, from the arguments.
    EXPECT_EQ(Format("%6s|%-6.2s|%.*s|%s", "abc", "abc", 1, "abc", static_cast<char*>(nullptr)),
              "   abc|ab    |a|(null)");
    EXPECT_EQ(Format(u"50%"), u""); // the format ends inside of a field
    EXPECT_EQ(Format("%n", nullptr), "");
}

TEST(Scanning, FieldsWithWidths)
{
    int day = 0, month = 0, year = 0;
    EXPECT_EQ(Scan(u"24122024", u"%2d%2d%4d", &day, &month, &year), 3);
    // One number holds all three fields: 24 * 1'000'000 + 12 * 10'000 + 2024.
    EXPECT_EQ(day * 1'000'000 + month * 10'000 + year, 24122024);

    int decimal = 0, automatic = 0, octal = 0;
    unsigned hex = 0;
    // %i finds the base from the prefix: 0x1F is 31, and 017 is octal, 15. %x needs no prefix.
    EXPECT_EQ(Scan(u" -12 0x1F 017 BEEF", u"%d %i%i %x", &decimal, &automatic, &octal, &hex), 4);
    EXPECT_EQ(decimal, -12);
    EXPECT_EQ(automatic, 31);
    EXPECT_EQ(octal, 15);
    EXPECT_EQ(hex, 0xBEEFu);

    // A format that the client uses: number, symbol, number.
    unsigned first = 0, last = 0;
    // %s has no width here, so the array must hold the longest symbol in the text and its closing
    // zero; EUR takes four of the eight places.
    char16_t symbol[8];
    EXPECT_EQ(Scan(u"0a EUR 1f", u"%02x %s %02x", &first, symbol, &last), 3);
    EXPECT_EQ(std::u16string(symbol), u"EUR");
    EXPECT_EQ(last, 0x1Fu);

    // The result tells an exhausted text (-1) from one that does not fit (0). With "7;" the first
    // field is stored before the comma fails to match, so 1 is returned.
    EXPECT_EQ(Scan(u"", u"%d", &day), -1);
    EXPECT_EQ(Scan(u"x", u"%d", &day), 0);
    EXPECT_EQ(Scan(u"7;", u"%d,%d", &day, &month), 1);
}

TEST(Scanning, LeadingNumbers)
{
    char16_t* end = nullptr;
    const char16_t* text = u"  -12,5";
    EXPECT_EQ(wcstod(text, &end), -12);
    // Two blanks, the sign and two digits are read; the comma is no decimal point and ends the
    // number.
    EXPECT_EQ(end - text, 5);
    EXPECT_EQ(wcstod(u".5e1x", nullptr), 5);
    EXPECT_EQ(wcstod(u"abc", &end), 0);
}

TEST(CodePages, EachByteOf1252IsConvertedBack)
{
    std::string all;
    for (int i = 0; i < 256; ++i)
        all += static_cast<char>(i);
    const std::u16string wide = WideFromAnsi(all);
    EXPECT_EQ(AnsiFromWide(wide), all);
    EXPECT_EQ(wide[0x80], u'\u20AC');
    // 0x81 has no character in code page 1252. It becomes the control character of the same
    // number, so that it finds its way back.
    EXPECT_EQ(wide[0x81], u'\x81');
    EXPECT_EQ(wide[0xFC], u'ü');
    EXPECT_EQ(AnsiFromWide(u"\u03B1\u2122"), "?\x99");
}

TEST(CodePages, Utf8BothWays)
{
    // Bytes that cannot belong to a valid sequence become one U+FFFD apiece, so F4 90 80 80 gives
    // four. A valid beginning that breaks off, E2 82, gives one for both bytes, and the character
    // behind it is kept.
    const struct
    {
        const char* bytes;
        std::u16string text;
    } cases[] = {
        {"a\xC3\xA4\xE2\x82\xAC\xF0\x9F\x98\x80", u"aä€\U0001F600"},
        {"\xC0\x80x", u"\uFFFD\uFFFDx"},         // an overlong encoding
        {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"}, // half of a surrogate pair
        {"\xE2\x82", u"\uFFFD"},                 // a sequence that ends too early
        {"\xE2\x82z", u"\uFFFDz"},
        {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"}, // beyond the last Unicode character
    };
    for (const auto& c : cases)
        EXPECT_EQ(WideFromUtf8(c.bytes), c.text) << c.bytes;
    EXPECT_EQ(Utf8FromWide(cases[0].text), cases[0].bytes);
    EXPECT_EQ(Utf8FromWide(u"\xD83D!"), "\xEF\xBF\xBD!");
    EXPECT_EQ(Utf8FromWide(std::u16string_view(u"\U0001F600", 1)), "\xEF\xBF\xBD") << "the text was cut there";

    int tests = 0;
    EXPECT_FALSE(IsTextUnicode("plain text", 10, nullptr));
    // The length is given in bytes: nine characters of two bytes.
    EXPECT_TRUE(IsTextUnicode(u"wide text", 18, nullptr));
    // The last argument goes in with the tests that are wanted, here the byte order mark FF FE
    // alone.
    EXPECT_TRUE(IsTextUnicode("\xFF\xFE\x20\x20", 4, &(tests = IS_TEXT_UNICODE_SIGNATURE)));
}

TEST(Letters, CaseAndKindOfTheBasicPlane)
{
    // Letters are changed one by one and the length stays, so ß, whose capital would be two
    // letters, remains.
    EXPECT_EQ(ToUpper(std::u16string(u"straße ÿ ж α ǆ 1")), u"STRAßE Ÿ Ж Α Ǆ 1");
    EXPECT_EQ(ToLower(std::u16string(u"ÄÖÜ ΩЖ")), u"äöü ωж");
    EXPECT_EQ(ToUpper(std::string("\xE4\x9A\xB5\xDF")),
              "\xC4\x8A\xB5\xDF"); // the capital of the micro sign has no byte
    EXPECT_TRUE(IsLetter(u'ß') && IsLetter(u'漢') && IsLetter(u'я') && !IsLetter(u'5') && !IsLetter(u'_'));
    EXPECT_TRUE(IsDigit(u'7') && !IsDigit(u'x'));
    EXPECT_TRUE(EqualNoCase(u"Größe", u"GRÖßE"));
    EXPECT_LT(CompareNoCase(u"Abc", u"abd"), 0);
    // When one text is the beginning of the other, the shorter comes first.
    EXPECT_LT(CompareNoCase("ab", "ABC"), 0);
}

TEST(Rules, ProportionsAndCurrencies)
{
    // Halves are rounded away from zero: 1/2 gives 1 and -1/2 gives -1. The product may exceed 32
    // bits, as 6'000'000'000 does, if the quotient fits. A zero denominator and a quotient that is
    // too large both give -1, which can also be a proper result.
    const struct
    {
        int number, numerator, denominator, result;
    } proportions[] = {{96, 2540, 2540, 96}, {1, 1, 2, 1},
                       {-1, 1, 2, -1},       {-5, 1, 3, -2},
                       {1, 1, 3, 0},         {2'000'000'000, 3, 6, 1'000'000'000},
                       {7, 1, 0, -1},        {2'000'000'000, 2, 1, -1}};
    for (const auto& p : proportions)
        EXPECT_EQ(MulDiv(p.number, p.numerator, p.denominator), p.result)
            << p.number << '*' << p.numerator << '/' << p.denominator;

    // The amount comes without a sign. The last argument says that it is negative, and the layout
    // number then decides between minus and brackets: 8 gives -1,50 € and 15 gives (1,50 €).
    EXPECT_EQ(CurrencyText(u"1,50", u"€", 3, false), u"1,50 €");
    EXPECT_EQ(CurrencyText(u"1,50", u"€", 0, true), u"(€1,50)");
    EXPECT_EQ(CurrencyText(u"1,50", u"€", 8, true), u"-1,50 €");
    EXPECT_EQ(CurrencyText(u"1,50", u"Fr.", 12, true), u"Fr. -1,50");
    EXPECT_EQ(CurrencyText(u"1,50", u"€", 15, true), u"(1,50 €)");
}

TEST(Rules, DatesAsText)
{
    std::tm date{};
    // Years count from 1900 and months from 0, so 124 and 2 are March 2024. The weekday is set by
    // hand to match the date.
    date.tm_year = 124;
    date.tm_mon = 2;
    date.tm_mday = 5;
    date.tm_wday = 2;
    // The # drops the leading zero of the day, and characters outside of fields, even the euro
    // sign, pass through unchanged.
    EXPECT_EQ(FormatTime(u"%d.%m.%Y_%H.%M %A %#d €", date), u"05.03.2024_00.00 Tuesday 5 €");
}
