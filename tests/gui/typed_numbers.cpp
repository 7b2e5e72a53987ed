// What fields for numbers and amounts make of typed and pasted texts.
#include "gui/typed_number.h"

#include "gui/currency_text.h"

#include "base/values/country_entry.h"
#include "platform/system/formatting.h"
#include "platform/system/text.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Puts each row's text into a number field or an amount field, and compares the value read
// afterwards with the one in the row. Play does it in two ways that must agree: key by key through
// T_TypedNumber, and in one piece through the field's Insert. Rows with a Backspace are only
// typed, as a pasted text has no such key. The test builds the country, the format and the fields
// anew for each row, and Play works on a copy of the field, so no run sees what a former one left.
struct S_Row
{
    const char* country;
    const char16_t* format; // "<...>" is an amount
    const char16_t* text;   // a "<" is Backspace
    // Written as "%.12g" prints it: a dot before decimals and no zeros at the end, so 12,50 is
    // "12.5" here.
    const char* value;
};

constexpr char16_t kFree[] = u".#(10).", kTwo[] = u".#(10).##", kWhole[] = u"#(10)", kAmount[] = u"<F/>",
                   kEuro[] = u"<F><CURRENCYTHOUSANDSEPARATOR>.</CURRENCYTHOUSANDSEPARATOR></F>";

// With Backspace the meaning of a separator can change while typing. In "1.235<4,50" the text goes
// from 1.235 to 1.23 and on to 1.234,50, and the dot must count as a mark of thousands again to
// give 1234.5.
constexpr S_Row kRows[] = {
    // As they are printed, whatever the country.
    {"DE", kTwo, u"1.234,56", "1234.56"},
    {"DE", kTwo, u"1234.56", "1234.56"},
    {"DE", kTwo, u"1'234.56 CHF", "1234.56"},
    {"DE", kTwo, u"1,234,567", "1234567"},
    {"DE", kEuro, u"EUR 1.234,56", "1234.56"},
    {"DE", kEuro, u"12.50", "12.5"},
    {"DE", kAmount, u"1.234.567,89", "1234567.89"},
    {"US", kTwo, u"$1,234.56", "1234.56"},
    {"US", kTwo, u"12,50", "12.5"},
    {"FR", kTwo, u"1 234,56 \u20AC", "1234.56"},
    {"JP", kWhole, u"\uFF11\uFF0C\uFF12\uFF13\uFF14\u5186", "1234"},
    {"FR", kTwo, u"12\u20AC50", "12.5"},
    // A single separator in front of three digits is the country's own for thousands.
    {"DE", kFree, u"1.000", "1000"},
    {"DE", kFree, u"2.5", "2.5"},
    {"DE", kFree, u"0.375", "0.375"},
    {"DE", kFree, u"1,234", "1.234"},
    {"DE", kEuro, u"1.000", "1000"},
    {"US", kFree, u"1,000", "1000"},
    {"US", kFree, u"1.234", "1.234"},
    {"FR", kFree, u"2.500", "2.5"},
    {"FR", kWhole, u"2.500", "2500"},
    // Signs.
    {"DE", kTwo, u"5-", "-5"},
    {"DE", kTwo, u"--5", "5"},
    {"DE", kTwo, u"\u20135,00 \u20AC", "-5"},
    {"DE", kTwo, u"12,-", "12"},
    {"DE", kEuro, u"12.-", "12"},
    {"US", kTwo, u"($1,234.56)", "-1234.56"},
    {"US", kTwo, u"<($1,234.56)", "-1234.56"}, // also in an empty field
    // Whole numbers have no place for decimals.
    {"DE", kWhole, u"1.000,00", "1000"},
    {"DE", kWhole, u"370.400.44", "37040044"},
    // Backspace deletes what stands in front of the caret.
    {"DE", kTwo, u"1234,5-<", "-1234"},
    {"DE", kTwo, u"-3<5", "-5"},
    {"DE", kTwo, u"12,<5", "125"},
    {"DE", kAmount, u"1234,5<<", "123"},
    {"DE", kAmount, u"12,<5", "125"},
    {"DE", kAmount, u"-<-5", "-5"},
    {"DE", kFree, u"-,8<<5", "-5"},
    {"DE", kTwo, u"1.235<4,50", "1234.5"},
    {"DE", kTwo, u"12,3456<5", "12.35"},
    {"DE", kTwo, u"5<", "0"},
    {"DE", kTwo, u"25.000<", "2500"}, // not 25,00
    {"DE", kEuro, u"2.400<<<500", "2500"},
    {"US", kWhole, u"2,500<<<600", "2600"},
    {"DE", kTwo, u"1.25<50.000", "1250000"}, // the marks of thousands stay ones
    {"DE", kEuro, u"1.250<0.000", "1250000"},
    {"DE", kWhole, u"1.25<50.000", "1250000"},
    {"DE", kTwo, u"2.5180<", "2518"},
    {"DE", kTwo, u"2.500<<0", "250"},
    {"US", kTwo, u"1,234,567<<", "12345"},
    {"DE", kWhole, u"12,25<", "1"},
    {"DE", kWhole, u"<,5", "5"},
    {"US", kWhole, u"2,500.57<<75", "2575"},
};

template <class Text> std::string Play(Text field, std::u16string_view text, bool isPasted)
{
    // The field begins with a selected 7, so that the text has something to replace. A 7 left in
    // the result shows that the input was not taken, or was added to the old content.
    field.SetValue(7);
    field.Select({0, field.GetText().GetLength()});
    // One object for the whole run, since it is handed every key in turn and the meaning of a key
    // can depend on those before it.
    T_TypedNumber<Text> typed;
    if (isPasted)
        field.Insert(text);
    for (const char16_t key : isPasted ? u"" : text)
        typed.Type(field, key == u'<' ? u'\b' : key);
    field.Finish();
    return std::isnan(field.GetValue()) ? "none" : platform::Format("%.12g", field.GetValue());
}

TEST(TypedNumbers, AreReadAsPastedOnes)
{
    for (const S_Row& row : kRows) {
        C_LaenderCache_Eintrag country(1);
        const std::string_view name = row.country;
        // US and JP have no case of their own and get the last choice: a dot for decimals and a
        // comma for thousands.
        country.decimalSeparator = name == "DE" || name == "FR" ? ',' : '.';
        country.groupSeparator = name == "DE" ? '.' : name == "FR" ? ' ' : ',';
        C_Format format;
        // The format gets a pointer to the country, which is therefore declared first and outlives
        // both the format and the field.
        format.Set(row.format, {}, &country);
        C_Gui_NumberText number;
        number.SetFormat(format);
        C_CurrencyFormat currency;
        currency.InitializeFromXML(row.format);
        C_Gui_CurrencyText amount;
        amount.SetFormat(currency);
        const std::u16string_view text = row.text;
        for (const bool isPasted : {false, true}) {
            if (isPasted && text.find(u'<') != text.npos)
                continue;
            // The first character of the format decides: "<" begins the XML of an amount. Both
            // fields are set up for every row, but the one that doesn't fit the format is never
            // played.
            EXPECT_EQ(*row.format == u'<' ? Play(amount, text, isPasted) : Play(number, text, isPasted), row.value)
                << row.country << ' ' << platform::Utf8FromWide(row.format) << ' ' << platform::Utf8FromWide(text)
                << ' ' << isPasted;
        }
    }
}

} // namespace
} // namespace client
