// Reads numbers in the formats of other programs.
#include "base/text/written_numbers.h"

#include "platform/system/text.h"

#include <gtest/gtest.h>

using namespace client;

// Reads every text twice, once with a comma and once with a point as the decimal sign, since the
// same characters can mean different numbers.
TEST(WrittenNumbers, AreReadWithTheirUnits)
{
    struct
    {
        // Results have no group separators and use the reader's own decimal sign. A single
        // separator before exactly three digits is open to both readings: "1.234" is 1234 in
        // German and 1.234 in English. "0.375" and "1234.567" cannot be grouped numbers, so there
        // the point is decimal for both. With two kinds of separator, the last one is decimal.
        const char16_t *text, *german, *english; // "?": none
    } const cases[] = {
        {u"12", u"12", u"12"},
        {u"1.5", u"1,5", u"1.5"},
        {u"1,5", u"1,5", u"1.5"},
        {u"-.25 km.", u"-,25", u"-.25"},
        {u"0.375", u"0,375", u"0.375"},
        {u"1.234", u"1234", u"1.234"}, // the point may be either separator
        {u"1,234", u"1,234", u"1234"},
        {u"100.000", u"100000", u"100.000"},
        {u"1234.567", u"1234,567", u"1234.567"},
        {u"1,234.50", u"1234,50", u"1234.50"},
        {u"1.234,567", u"1234,567", u"1234.567"},
        {u"1.234.567", u"1234567", u"1234567"},
        {u"1\u202F234\u202F567,8 m\r\n", u"1234567,8", u"1234567.8"},
        {u"CHF 1'234.50", u"1234,50", u"1234.50"},
        {u"Fr.5", u"5", u"5"},
        {u"12,50,", u"12,50", u"12.50"},
        {u"-\u20AC5", u"-5", u"-5"},
        {u"\u20135,20 \u20AC", u"-5,20", u"-5.20"},
        {u"12,50-", u"-12,50", u"-12.50"},
        {u"1.234,56 -", u"-1234,56", u"-1234.56"},
        {u"12,50 - net", u"12,50", u"12.50"},
        {u"12,-", u"12", u"12"},
        {u"(12.00 USD)", u"-12,00", u"-12.00"},
        {u"\u25B2\uFF11\uFF0C\uFF12\uFF13\uFF14\uFF0E\uFF15", u"-1234,5", u"-1234.5"}, // Japanese
        {u"12 m2", u"12", u"12"},
        // What the user has typed so far.
        {u"", u"", u""},
        {u"-", u"-", u"-"},
        {u"--5", u"5", u"5"},
        {u"-12,", u"-12,", u"-12."},
        {u"1.000.0", u"10000", u"10000"},
        {u"1.000,", u"1000,", u"1000."},

        {u"370 400 44", u"?", u"?"},
        {u"24.12.2024", u"?", u"?"},
        {u"2 x 12.50", u"?", u"?"},
        {u"4711-0815", u"?", u"?"},
        {u"12\t34", u"?", u"?"},
        {u"none", u"", u""},
    };
    for (const auto& [text, german, english] : cases) {
        for (const char16_t point : {u',', u'.'}) {
            // "?" stands for a refused text, which differs from the empty result for a text
            // without digits. Both sides are turned into UTF-8 so that a failure prints readable
            // characters.
            EXPECT_EQ(platform::Utf8FromWide(ReadNumber(text, point, 0).value_or(u"?")),
                      platform::Utf8FromWide(point == u',' ? german : english))
                << platform::Utf8FromWide(text);
        }
    }
}

// Here the number only has to begin the text, and what follows it may be anything that is clearly
// apart. "12 - 15" gives 12, but "4711-0815" has no blank before the hyphen and gives nothing.
TEST(WrittenNumbers, AreFoundInFrontOfOthers)
{
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"49,90 (2 pieces)", u"49,90"},
        {u"1 234,50 EUR, 19 % VAT included", u"1234,50"},
        {u"12\t34", u"12"},
        {u"12 of 20", u"12"},
        {u"12 - 15", u"12"},
        {u"4711-0815", u"?"},
        {u"none", u"?"},
    };
    // The callback decides what counts as a number. For "none" ReadNumber alone would give an
    // empty result, but FindNumber reports that nothing was found.
    for (const auto& [text, number] : cases)
        EXPECT_EQ(platform::Utf8FromWide(
                      FindNumber(text, [](auto part) { return ReadNumber(part, u',', 0); }).value_or(u"?")),
                  platform::Utf8FromWide(number));
}
