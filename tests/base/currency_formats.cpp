// Amounts of money are written as texts and read back.

#include "base/values/country_entry.h"
#include "base/values/currency_format.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace client;

namespace {

// Elements that the XML leaves out keep the values of a new format: grouped names only a
// separator, yet it writes two decimals and EUR.
C_CurrencyFormat Format(const char16_t* xml)
{
    C_CurrencyFormat format;
    format.InitializeFromXML(xml);
    return format;
}

TEST(CurrencyFormat, WritesAndReadsAmounts)
{
    const C_CurrencyFormat euro;
    const C_CurrencyFormat grouped = Format(u"<a><CurrencyThousandSeparator>.</CurrencyThousandSeparator></a>");
    // The empty element drops the zero before the comma, so 0.5 becomes ",50 EUR". Rounding comes
    // first: 0.999 is written as 1,00.
    const C_CurrencyFormat bare = Format(u"<LEADINGZERO/>");
    const C_CurrencyFormat francs =
        Format(u"<A x='1'><CURRENCYSYMBOL>Fr.</CURRENCYSYMBOL><CURRENCYDECIMALSEPARATOR>.</CURRENCYDECIMALSEPARATOR>"
               u"<POSITIVEFORMAT>2</POSITIVEFORMAT><NEGATIVEFORMAT>14</NEGATIVEFORMAT></A>");
    // A negative digit count writes no decimals. Of the two POSITIVEFORMAT elements the 0 holds,
    // which puts the symbol in front without a blank.
    const C_CurrencyFormat yen = Format(u"<CURRENCYSYMBOL>&#xA5;</CURRENCYSYMBOL><DECIMALDIGITS>-3</DECIMALDIGITS>"
                                        u"<POSITIVEFORMAT>0</POSITIVEFORMAT><POSITIVEFORMAT>9</POSITIVEFORMAT>");
    // The first GROUPING holds: 2;0 repeats groups of two and gives 1.23.45, where 3;2 would give
    // 12.345. The odd markup and the loose 1 behind it are skipped.
    const C_CurrencyFormat pairs = Format(
        u"<CURRENCYSYMBOL>&#36;&amp;&lt;</CURRENCYSYMBOL><CURRENCYTHOUSANDSEPARATOR>.</CURRENCYTHOUSANDSEPARATOR>"
        u"<!x>1<GROUPING>2;0</GROUPING><GROUPING>3;2</GROUPING>");
    C_CurrencyFormat wide = grouped;
    // The width counts digits, not separators: 1234 has four, so two blanks go before 1.234.
    // Longer numbers are not cut.
    wide.integerWidth = 6;
    struct
    {
        const C_CurrencyFormat& format;
        double value;
        const char16_t* text;
    } cases[] = {
        {euro, 1234.5, u"1234,50 EUR"},       {euro, -1234.5, u"-1234,50 EUR"}, {grouped, 1234567, u"1.234.567,00 EUR"},
        {grouped, 123, u"123,00 EUR"},        {bare, 0.5, u",50 EUR"},          {bare, 0.999, u"1,00 EUR"},
        {francs, 12.5, u"Fr. 12.50"},         {francs, -12.5, u"(Fr. 12.50)"},  {yen, 12, u"\u00A512"},
        {pairs, 12345, u"1.23.45,00 $&<"},    {euro, std::nan(""), u""},        {wide, 1234.5, u"  1.234,50 EUR"},
        {wide, 1234567, u"1.234.567,00 EUR"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.format.Format(c.value), c.text);
        if (!std::isnan(c.value)) {
            // The tolerance is for 0.999, which comes back as 1. A refused text counts as -1,
            // which is far from the amounts in the table.
            EXPECT_NEAR(c.format.Parse(c.text).value_or(-1), c.value, 0.002);
        }
    }
    EXPECT_EQ(grouped.Parse(u"1.5"), 15) << "the point makes groups";
    EXPECT_EQ(euro.Parse(u"1,2,3"), 2.3) << "the last of two";
    EXPECT_EQ(euro.Parse(u"12,50- EUR"), -12.5);
    EXPECT_EQ(euro.Parse(u"12,00 EUR)"), std::nullopt);
    EXPECT_EQ(euro.Parse(u"EUR"), std::nullopt);
    EXPECT_EQ(euro.Parse(u""), 0);
}

TEST(CurrencyFormat, FollowsTheCountry)
{
    C_CurrencyFormat format;
    format.LoadFromLocaleTable(C_LaenderCache_Eintrag::GetBuiltin(), false);
    EXPECT_EQ(format.Format(-1234.5), u"-$1,234.50");
    // Loading again replaces what the first call set. With true, the code USD stands behind the
    // amount instead of the $ in front.
    format.LoadFromLocaleTable(C_LaenderCache_Eintrag::GetBuiltin(), true);
    EXPECT_EQ(format.Format(-1234.5), u"-1,234.50 USD");

    C_LaenderCache_Eintrag country = C_LaenderCache_Eintrag::GetBuiltin();
    const struct
    {
        // 0 means brackets around the amount, 1 a sign before everything, 2 behind everything, 3
        // directly before the symbol and 4 directly behind the symbol.
        int32_t position; // of the sign
        bool symbolFirst, hasBlank;
        const char16_t *positive, *negative;
    } cases[] = {
        {0, true, false, u"$1.00", u"($1.00)"},  {1, true, true, u"$ 1.00", u"-$ 1.00"},
        {1, false, true, u"1.00 $", u"-1.00 $"}, {1, false, false, u"1.00$", u"-1.00$"},
        {2, true, false, u"$1.00", u"$1.00-"},   {2, false, false, u"1.00$", u"1.00$-"},
        {3, false, false, u"1.00$", u"1.00-$"},  {4, true, true, u"$ 1.00", u"$ -1.00"},
        {4, true, false, u"$1.00", u"$-1.00"},   {4, false, true, u"1.00 $", u"1.00 $-"},
    };
    for (const auto& c : cases) {
        country.positiveSign.isInFront = country.negativeSign.isInFront = c.symbolFirst;
        country.positiveSign.hasBlank = country.negativeSign.hasBlank = c.hasBlank;
        country.negativeSign.value = c.position;
        format.LoadFromLocaleTable(country, false);
        EXPECT_EQ(format.Format(1), c.positive);
        EXPECT_EQ(format.Format(-1), c.negative);
    }
}

} // namespace
