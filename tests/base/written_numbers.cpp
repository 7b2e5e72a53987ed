// Reads numbers in the formats of other programs.
#include "base/text/written_numbers.h"

#include "platform/system/text.h"

#include <gtest/gtest.h>

using namespace client;

TEST(WrittenNumbers, AreReadWithTheirUnits)
{
    struct
    {
        const char16_t *text, *german, *english;
    } const cases[] = {
        {u"12", u"12", u"12"},
        {u"1.5", u"1,5", u"1.5"},
        {u"1,5", u"1,5", u"1.5"},
        {u"-.25 km.", u"-,25", u"-.25"},
        {u"0.375", u"0,375", u"0.375"},
        {u"1.234", u"1234", u"1.234"}, // the point may be either separator
        {u"1,234", u"1,234", u"1234"},
        {u"1234.567", u"1234,567", u"1234.567"},
        {u"1,234.50", u"1234,50", u"1234.50"},
        {u"1.234,567", u"1234,567", u"1234.567"},
        {u"1.234.567", u"1234567", u"1234567"},
        {u"1\u202F234\u202F567,8 m\r\n", u"1234567,8", u"1234567.8"},
        {u"CHF 1'234.50", u"1234,50", u"1234.50"},
        {u"Fr.5", u"5", u"5"},
        {u"-\u20AC5", u"-5", u"-5"},
        {u"\u22125,20 \u20AC", u"-5,20", u"-5.20"},
        {u"12,50-", u"-12,50", u"-12.50"},
        {u"12,-", u"12", u"12"},
        {u"(12.00 USD)", u"-12,00", u"-12.00"},
        {u"12 m2", u"12", u"12"},
        {u"370 400 44", u"", u""},
        {u"24.12.2024", u"", u""},
        {u"2 x 12.50", u"", u""},
        {u"4711-0815", u"", u""},
        {u"12\t34", u"", u""},
        {u"none", u"", u""},
    };
    for (const auto& [text, german, english] : cases) {
        EXPECT_EQ(platform::Utf8FromWide(FindWrittenNumber(text, u',')), platform::Utf8FromWide(german))
            << platform::Utf8FromWide(text);
        EXPECT_EQ(platform::Utf8FromWide(FindWrittenNumber(text, u'.')), platform::Utf8FromWide(english))
            << platform::Utf8FromWide(text);
    }
}
