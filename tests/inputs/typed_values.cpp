// What each kind of field makes of typed keys: the text that it shows, and the value that the server gets when the user
// leaves the field.

#include "tests/client_run.h"

#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/spin_control.h"

#include "base/values/country_entry.h"
#include "gui/number_text.h"
#include "platform/controls/edit.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/formatting.h"
#include "platform/system/system_values.h"

#include <gtest/gtest.h>

using namespace client;
using namespace sample;

namespace {

// Builds one form with a field for each row of kRows, replays the row's keys in it, and compares
// what the field shows and what the server hears when the focus moves away. The position of a row
// ties things together: its element and its format both have the id kFirst plus the index, so the
// two loops of the test must take the rows in the same order. MakeField picks the element, Play
// turns the notation of the keys into input, StateOf reads text and caret, and Told prints the
// event. A second test types numbers at and beyond the bounds of a spin control.
enum Kind { kNumber, kNumberList, kAmount, kAmountList, kText, kTextList, kDate, kDateList, kWhole };

struct S_Row
{
    // Decides which element MakeField creates, how Told reads the event, and whether the caret is
    // compared.
    Kind kind;
    // Sent to the client under the id of the row's field. Where it is empty, a text field gets
    // kAnyText instead, and a spin control takes no format at all.
    const char* format;
    // Numbers have a dot before decimals here, whatever the language of the client. Dates are
    // year-month-day, without a time.
    const char* value; // the value at the beginning; empty: none
    // Characters are typed. {Left} and the like are keys, {Undo} is Ctrl+Z, {All} Ctrl+A, {5} places the caret, {2-4}
    // selects, {=text} pastes, {Cut} and {Paste} are Delete and Insert with Shift, {Twice} is a double click. At the
    // beginning everything is selected.
    const char* keys;
    // In "[12,00| EUR" the selection reaches from the beginning to the caret in front of the
    // space. Rows with dates have neither mark, because their caret is not compared.
    const char* shown; // "[" is the start of the selection, "|" the caret
    // Numbers have a dot and no zeros at the end, dates have their time with them, and "none" is
    // an event without a value. A row that leaves the value as it was, like "78{Undo}" on 25,
    // expects nothing.
    const char* told;  // the value that the server gets; empty: no event
};

// Only the mark of thousands is given. The comma, the two decimals and EUR that the rows expect
// are what the client adds itself: with a bare <F/> the same -1.234,50 is shown as -1234,50 EUR.
constexpr const char* kEuro = "5<F><CURRENCYTHOUSANDSEPARATOR>.</CURRENCYTHOUSANDSEPARATOR></F>";
// Without decimal digits, what is typed behind the comma is dropped: "12,3" ends as 12 JPY.
constexpr const char* kYen = "5<F><CURRENCYSYMBOL>JPY</CURRENCYSYMBOL><DECIMALDIGITS>0</DECIMALDIGITS></F>";
// Has a dot for decimals although the language has a comma, and puts negative amounts in brackets.
// For -1890.52 the field shows (Fr.1890.52), with the caret in front of the closing bracket.
constexpr const char* kFrancs = "5<F><CURRENCYSYMBOL>Fr.</CURRENCYSYMBOL>"
                                "<CURRENCYDECIMALSEPARATOR>.</CURRENCYDECIMALSEPARATOR>"
                                "<POSITIVEFORMAT>0</POSITIVEFORMAT><NEGATIVEFORMAT>0</NEGATIVEFORMAT></F>";

// The language is German, with a comma before decimals.
constexpr S_Row kRows[] = {
    // --- Numbers; tests/gui/typed_numbers.cpp has more of them ---
    {kNumber, "2.#(16).", "", "123", "123|", "123"},
    {kNumber, "2.#(16).", "", "1234,05", "1.234,05|", "1234.05"},
    {kNumber, "2.#(10).##", "", "1234,5-{Back}", "-1.234,|00", "-1234"},
    {kNumber, "2#(10).##", "", "0.750", "0,75|", "0.75"},
    {kNumberList, "2#(10).##", "", "0.750", "0,75|", "0.75"},
    {kNumberList, "2.#(16).", "7", "12.505", "12.505|", "12505"},
    {kNumber, "2#.##", "", "0,5", "0,5|0", "0.5"},
    {kNumber, "2#(10).##", "12.34", "{5}6", "12,34|", ""},
    {kNumber, "2#(10).##", "1.5", "{1},", "1,|50", ""},
    {kNumber, "2#(10).##", "12", ",5", "0,5|0", "0.5"},
    {kNumber, "2#(10).", "", "-7", "-7|", "-7"},
    {kNumber, "2#(10).", "25", "{1}-", "-2|5", "-25"},
    {kNumber, "2#(10).", "-25", "{2}-", "2|5", "25"},
    {kNumber, "2#(10).", "-25", "{2}+", "2|5", "25"},
    {kNumber, "2#(4).", "1234", "{1}9", "19|34", "1934"},
    {kNumber, "20###.", "0", "12", "0012|", "12"},
    {kNumber, "20###.", "12", "{4}{Back}", "0001|", "1"},
    {kNumber, "2.#(10).", "1234567", "{6}{Back}", "123|.567", "123567"},
    {kNumber, "2.#(10).", "1005", "{0}{Del}", "|005", "5"},
    {kNumber, "2#(10).", "25", "{Del}", "|", "none"},
    {kNumber, "20###.", "25", "{Del}", "0000|", "0"},
    {kNumber, "2#(10).", "25", "{2}x {Up}", "25|", ""},
    {kNumber, "2#(10).##", "-1e-12", "{0}", "|0,00", ""},
    {kNumber, "2#(10).", "25", "78{Undo}", "25|", ""}, // all that was typed
    {kNumber, "2#(10).", "25", "78{Undo}6", "256|", "256"},
    {kNumberList, "2#(10).", "25", "78{Undo}6", "256|", "256"},
    // Whole numbers have no place for decimals.
    {kNumber, "2#(16)", "", "370.400.44", "37040044|", "37040044"},
    {kNumber, "2.#(16)", "", "12,25", "12|", "12"},
    {kWhole, "", "0", "370.400.44", "37040044|", "37040044"},
    {kWhole, "", "5", "-7", "7|", "7"},
    {kWhole, "", "5", "1,5", "1|", "1"},
    {kWhole, "", "5", "1.000,00{Back}5", "1005|", "1005"},
    {kWhole, "", "0", "1.25{Back}50.000", "1250000|", "1250000"},
    {kWhole, "", "5", "123{Undo}", "[5|", ""},
    {kWhole, "", "-20", "{2}{Twice}7", "7|", "7"},

    // --- Pasted text: the number in it, or the digits of a code ---
    {kNumber, "2.#(10).", "", "{=-1.234,5 km}", "-1.234,5|", "-1234.5"},
    {kNumber, "2.#(10).", "", "{=0.375}", "0,375|", "0.375"},
    {kNumberList, "2.#(10).", "", "{=9,234.50 USD}", "9.234,50|", "9234.5"},
    {kNumber, "2#(10)", "", "{=4711-0815}", "47110815|", "47110815"},
    {kNumber, "2#(10)", "", "{=5,50 EUR}", "5|", "5"},
    {kNumber, "2#(10)", "7", "{=no number}", "[7|", ""},
    {kWhole, "", "0", "{=4711-0815}", "47110815|", "47110815"},
    {kWhole, "", "0", "{=1.234,50 kg}", "1234|", "1234"},
    {kAmount, kEuro, "7", "{=9,234.50 USD}", "9.234|,50 EUR", "9234.5"},
    {kAmount, kEuro, "7", "{=4711-0815}", "[7,00 EUR|", ""},
    {kAmount, kEuro, "7", "{=49,90 EUR (2 pieces)}", "49|,90 EUR", "49.9"},
    {kNumber, "2.#(10).##", "7", "{=49,90 (2 pieces)}", "49,90|", "49.9"},
    {kWhole, "", "0", "{=12 pieces (2 boxes)}", "12|", "12"},
    {kNumber, "2#(10)", "7", "{=4,00638E+12}", "[7|", ""}, // a spreadsheet has left out the last digits

    // --- What is cut can be pasted ---
    {kNumber, "2#(10).", "4711", "{1-3}{Cut}{Paste}", "471|1", ""},
    {kAmount, kEuro, "47", "{Cut}{Paste}", "47|,00 EUR", ""},
    {kText, "1##-##", "12-34", "{Cut}{Paste}", "12-34|", ""},
    {kDate, "1dd.MM.yyyy", "2024-06-17", "{Cut}{Paste}", "17.06.2024", "2024-06-17 00:00"},
    {kDateList, "1dd.MM.yyyy", "2024-06-18", "{Cut}{Paste}", "18.06.2024", ""},

    // --- Amounts always have a whole part; separators of thousands are ignored ---
    {kAmount, kEuro, "", "123", "123|,00 EUR", "123"},
    {kAmount, kEuro, "", "1234,4", "1.234,4|0 EUR", "1234.4"},
    {kAmount, "4965\x01 0 KWD 3", "", "1234,4", "1234,4|00 KWD", "1234.4"}, // of a country, with its own currency
    {kAmount, kEuro, "", "1.234.567,89", "1.234.567,89| EUR", "1234567.89"},
    {kAmountList, kEuro, "", "1.234,56", "1.234,56| EUR", "1234.56"},
    {kAmount, "5<F/>", "", "12.50", "12,50| EUR", "12.5"},
    {kAmount, "5<F/>", "7", "-1.234,50", "-1234,50| EUR", "-1234.5"},
    {kAmountList, kEuro, "7", "1,234.50", "1.234,50| EUR", "1234.5"},
    {kAmount, kEuro, "7", "-1,000,000", "-1.000.000|,00 EUR", "-1000000"},
    {kAmount, kEuro, "", "1234,5{Back}{Back}", "123|,00 EUR", "123"},
    {kAmount, kEuro, "7", "{Ins}12,50", "12,50| EUR", "12.5"},
    {kAmount, kEuro, "", ",50", "0,50| EUR", "0.5"},
    {kAmount, kEuro, "", ".50", "0,50| EUR", "0.5"},
    {kAmount, kEuro, "7", "{Del}.50", "0,50| EUR", "0.5"},
    {kAmount, kEuro, "123.4", "{3}-", "-123|,40 EUR", "-123.4"},
    {kAmount, kEuro, "-123.4", "{3}+", "12|3,40 EUR", "123.4"},
    {kAmount, kEuro, "12", "-5", "-5|,00 EUR", "-5"},
    {kAmount, kEuro, "-12", "--5", "5|,00 EUR", "5"},
    {kAmount, kEuro, "-12", "+", "[12,00| EUR", "12"},
    {kAmount, kEuro, "12", "-,5", "-0,5|0 EUR", "-0.5"},
    {kAmount, kEuro, "0", "{Home}5", "5|,00 EUR", "5"},
    {kAmount, kEuro, "123.4", "{5}{Back}", "123,|00 EUR", "123"},
    {kAmount, kEuro, "123.4", "{3}{Back}", "12|,40 EUR", "12.4"},
    {kAmount, kEuro, "1234", "{2}{Back}", "|234,00 EUR", "234"},
    {kAmount, kEuro, "5", "{1}{Back}", "0|,00 EUR", "0"},
    {kAmount, kEuro, "12.45", "{3}{Del}", "12,0|5 EUR", "12.05"},
    {kAmount, kEuro, "12.45", "{6-9}7", "12,45 [EUR|", ""},
    {kAmount, kEuro, "12.45", "{1-3}3", "13|,45 EUR", "13.45"},
    {kAmount, kEuro, "12.45", "{8}3", "123|,45 EUR", "123.45"},
    {kAmount, kEuro, "1234", "{Home}{Ins}98", "9.8|34,00 EUR", "9834"},
    {kAmount, kYen, "", "12,3", "12| JPY", "12"},
    {kAmount, kEuro, "12", "78{Undo}", "7|,00 EUR", "7"}, // the last step
    {kAmount, kFrancs, "7", "-1890.52", "(Fr.1890.52|)", "-1890.52"},

    // --- Texts have the shape of their mask ---
    {kText, "1##-##", "12-34", "{1}5", "1|2-34", ""},
    {kText, "1##-##", "12-34", "{3}5", "12-|34", ""},
    {kText, "1##-##", "12-34", "5", "5| -", "5 -"},
    {kText, "1##-##", "12-34", "{0-2}56", "56-|34", "56-34"},
    {kText, "1XXXXX", "hello", "{1-4}a", "ha|o", "hao"},
    {kText, "1##-##", "12-3", "{3}5", "12-5|3", "12-53"},
    {kText, "1##-##", "", "123{Back}", "12-|", "12-"},
    {kText, "1##-##", "", "a1b2", "12-|", "12-"},
    {kText, "1##-##", "12-34", "{0}{Del}", "|23-4", "23-4"},
    {kText, "1##-##", "12-34", "{Home}{Ins}98", "98-|34", "98-34"},
    {kText, "1##-##", "12-34", "{3}{Up}{Left}{Back}", "|23-4", "23-4"},
    {kText, "1#-X", "", "1a{1}{Back}", "| -a", " -a"}, // a letter can't move to the place of a digit
    {kText, "1##.##.####", "", "1.2.2025", "12.20.25|", "12.20.25"},
    {kTextList, "1XX-XX", "", "abc", "ab-c|", "ab-c"},
    {kText, "1X(9)", "ab cd", "{2}x", "abx| cd", "abx cd"},
    {kText, "1DE####", "DE12", "4711", "DE4711|", "DE4711"},
    {kText, "1^(###^) ###-##", "", "555-12345", "(555) 123-45|", "(555) 123-45"},
    {kText, "1##-##", "", "{= 56-78\n}", "56-78|", "56-78"},
    {kText, "1##-##", "", "{=\uFF15\uFF16\uFF0D\uFF17\uFF18}", "56-78|", "56-78"},
    {kText, "1X(30)", "", "{=Mill Lane 5\r\nOxford\n}", "Mill Lane 5 Oxford|", "Mill Lane 5 Oxford"},
    {kText, "", "free text", "{4}ly{Home}{Back}", "|freely text", "freely text"},
    {kText, "", "", "{=Mill Lane 5\r\nOxford\n}", "Mill Lane 5\r\nOxford|", "Mill Lane 5\r\nOxford"},
    {kTextList, "", "Tea", "{=Mill Lane 5\nOxford}!", "Mill Lane 5\nOxford!|", "Mill Lane 5\nOxford!"},

    // --- Dates; tests/platform/typed_dates.cpp has more of them ---
    {kDate, "1dd.MM.yyyy", "", "01.02.30", "01.02.2030", "2030-02-01 00:00"},
    {kDateList, "1TT.MM.JJ", "2072-03-12", "12.03.72", "12.03.72", "1972-03-12 00:00"},
    {kDate, "1TT.MM.JJ", "", "12.03.1872", "12.03.72", "1872-03-12 00:00"},
    {kDate, "1TT.MM.JJ", "1930-06-15", "01.02.", "01.02.30", "1930-02-01 00:00"},
    {kDate, "1d. MMM yyyy", "2024-06-15", "1.2.2025", "1. Feb 2025", "2025-02-01 00:00"},
    {kDate, "1MMMM yyyy", "2024-05-31", "februar 2025", "Februar 2025", "2025-02-28 00:00"},
    {kDate, "1HH:mm", "2024-06-15", "8", "08:00", "2024-06-15 08:00"},
    // A date that doesn't exist is only seen, until it is corrected.
    {kDate, "1dd.MM.yyyy", "2024-06-15", "12/31/2025", "12.31.2025", ""},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "31.12.202", "31.12.0202", ""},
    {kDate, "1MM/dd/yyyy", "", "31/12/2025", "31/12/2025", ""},
    {kDate, "1dd.MM.yyyy", "", "31.4.2025{Left}{Left}30", "30.04.2025", "2025-04-30 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "31.4.2025{Left}{Up}", "31.05.2025", "2025-05-31 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "31.4.2025{Left}{Undo}", "15.06.2024", ""},
    // Backspace takes back what was typed, key by key, and empties the field behind it.
    {kDate, "1dd.MM.yyyy", "2024-06-15", "24.12.2024{Back}5", "24.12.2025", "2025-12-24 00:00"},
    {kDateList, "1dd.MM.yyyy", "2024-06-15", "24.11{Back}2.2025", "24.12.2025", "2025-12-24 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "31.4.{Back}{Back}5.", "31.05.2024", "2024-05-31 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "24{Back}{Back}", "15.06.2024", ""},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "24{Back}{Back}{Back}", "", "none"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "24{Left}{Back}", "", "none"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "{Right}{Right}2027{Undo}2028", "15.06.2028", "2028-06-15 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "24.12.20225{Back}{Back}5", "24.12.2025", "2025-12-24 00:00"},
    // Behind a whole date, and behind one that is none, digits begin a new one.
    {kDate, "1dd.MM.yyyy", "2024-06-15", "24.12.20252026", "24.12.2026", "2026-12-24 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "31.12.999924122026", "24.12.2026", "2026-12-24 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "24.1{All}5.2.2025", "05.02.2025", "2025-02-05 00:00"},
    // An empty date begins with today, the 15th of March 2024.
    {kDate, "1dd.MM.yyyy", "1958-07-14", "{Del}7", "07.03.2024", "2024-03-07 00:00"},
    {kDate, "1dd.MM.yyyy", "1958-07-14", "{Del}{Right}", "15.03.2024", "2024-03-15 00:00"},
    // An empty time begins with the present one, which is ten o'clock.
    {kDate, "1HH:mm", "1958-07-14", "{Del}{Up}", "11:00", "1958-07-14 11:00"},
    {kDate, "1dd.MM.yyyy HH:mm", "1958-07-14", "{Del}{Right}", "15.03.2024 10:00", "2024-03-15 10:00"},
    // The day of a time is not shown, and stays.
    {kDate, "1HH:mm", "1958-07-14", "{Del}830", "08:30", "1958-07-14 08:30"},
    // The arrow leads to the next part, also if that is selected already because the former one was full.
    {kDate, "1dd.MM.yyyy", "2024-06-15", "24{Right}12{Right}2025", "24.12.2025", "2025-12-24 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "{Del}", "", "none"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "{Del}{Undo}", "15.06.2024", "2024-06-15 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "24.12.2025{Undo}7", "07.06.2024", "2024-06-07 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "24.12.2025{Enter}{Undo}", "24.12.2025", "2025-12-24 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "24.12.2025{Enter}7{Undo}", "24.12.2025", "2025-12-24 00:00"},
    {kDateList, "1dd.MM.yyyy", "2024-06-15", "24.12.2025{Enter}7{Undo}", "24.12.2025", "2025-12-24 00:00"},
    {kDateList, "1dd.MM.yyyy", "2024-06-15", "24.12.2025{Undo}7", "07.06.2024", "2024-06-07 00:00"},
    {kDate, "1dd.MM.yy", "", "{=12.3.72}", "12.03.72", "1972-03-12 00:00"},
    {kDateList, "1dd.MM.yyyy", "", "{=2072-03-12\r\n}", "12.03.2072", "2072-03-12 00:00"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "{=Mi. 24.12.2025 14:30}", "24.12.2025", "2025-12-24 00:00"},
    {kDate, "1HH:mm", "2024-06-15", "{=2:30:15 PM}", "14:30", "2024-06-15 14:30"},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "{=tomorrow}", "15.06.2024", ""},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "{=24.12.2025 12:00 - 31.12.2025 14:00}", "15.06.2024", ""},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "{=24.12.2026 (Do)}", "15.06.2024", ""},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "{=24.12.2026 Thu}", "15.06.2024", ""},
    {kDate, "1dd.MM.yyyy", "2024-06-15", "{=24.12.2026 12:00, 3 people}", "15.06.2024", ""},
    {kDate, "1h:mm aa", "2024-06-15", "{=12:15:00 Uhr}", "12:15 PM", "2024-06-15 12:15"},
    {kDate, "1dd.MM.yyyy HH:mm", "2024-06-15", "{=2026-12-24T14:30:00.000+01:00}", "24.12.2026 14:30",
     "2026-12-24 14:30"},
    {kDate, "1d. MMM yyyy 'um' HH:mm 'Uhr'", "2024-06-18", "{Cut}{Paste}", "18. Jun 2024 um 00:00 Uhr",
     "2024-06-18 00:00"},
    {kDate, "1MM/dd/yyyy", "2024-06-15", "{=12.10.2025}", "06/15/2024", ""},
    {kDate, "1HH:mm:ss", "2024-06-15", "{=8:00-12:00}", "00:00:00", ""},
    {kDate, "1d. MMM yyyy", "2024-06-18", "{Cut}{Paste}", "18. Jun 2024", "2024-06-18 00:00"},
};

// Well above the ids of the form and its button, 100 and 99, so that a row can't get one of
// theirs.
constexpr int32_t kFirst = 1000;

// An empty text is no number, which differs from "0". Exponents are understood too: a row begins
// with -1e-12, which has to be shown as 0,00 without a minus.
double NumberOf(const std::string& text)
{
    return text.empty() ? kNoNumber : std::stod(text);
}

C_DateTime DateOf(const std::string& text)
{
    int year = 0, month = 0, day = 0;
    // All three parts must be read. An empty text gives none, and the field then begins without a
    // date. No time is read, so the dates of the rows begin at midnight.
    return std::sscanf(text.c_str(), "%d-%d-%d", &year, &month, &day) == 3
               ? C_DateTime(C_Date::FromYmd(year, month, day))
               : C_DateTime::Zero();
}

// The caller passes the same number for id and format, since each format is registered under the
// id of its field.
Element MakeField(const S_Row& row, int32_t id, int32_t format)
{
    const std::string value = row.value;
    switch (row.kind) {
    case kNumber: return NumberEdit(id, NumberOf(value), format);
    // The list holds 1 and 2 so that the combo has entries. The value typed in it need not be one
    // of them.
    case kNumberList: return NumberCombo(id, {1, 2}, NumberOf(value), format);
    case kAmount: return CurrencyEdit(id, NumberOf(value), format);
    case kAmountList: return NumberCombo::OfAmounts(id, {1, 2}, NumberOf(value), format);
    // Looks at the first character: the end of the string there means that the row has no mask.
    case kText: return MaskEdit(id, value, *row.format ? format : kAnyText);
    case kTextList: return TextCombo(id, {"Tea"}, value, *row.format ? format : kAnyText);
    case kDate: return DateEdit(id, DateOf(value), format);
    case kDateList: return NumberCombo::OfDates(id, {}, DateOf(value), format);
    // What is left is kWhole. Its rows must have a value, because stoi throws on an empty text,
    // and their results must fit the bounds: 37040044 does.
    default: return SpinControl(id, -99, 99999999, std::stoi(value));
    }
}

// Takes one key or one group in braces from the front until nothing is left. The fixed names are
// compared first, then the table of keys, then "=", and what remains is taken as a position.
void Play(HWND field, std::string_view keys)
{
    static const std::map<std::string, int> names = {{"Left", VK_LEFT},   {"Home", VK_HOME},  {"End", VK_END},
                                                     {"Right", VK_RIGHT}, {"Up", VK_UP},      {"Back", VK_BACK},
                                                     {"Del", VK_DELETE},  {"Ins", VK_INSERT}, {"Enter", VK_RETURN}};
    while (!keys.empty()) {
        // The end is the place of the closing brace, or 0 for a plain character, and so also tells
        // the two apart. For "{5}6" it is 2: the name is "5", three characters are removed, and
        // "6" is left for the next pass with an end of 0. A plain character is one byte, so
        // anything beyond ASCII must be pasted with {=...}. Each "{" needs its "}".
        const size_t end = keys.front() == '{' ? keys.find('}') : 0;
        const std::string name(keys.substr(end ? 1 : 0, end ? end - 1 : 1));
        keys.remove_prefix(end + 1);
        if (!end) {
            Screen().Type(WideFromUtf8(name));
        } else if (name == "Undo" || name == "All") {
            Screen().Key(name == "All" ? 'A' : 'Z', {VK_CONTROL});
        } else if (name == "Cut" || name == "Paste") {
            // Shift with Delete and Insert are the older keys for cutting and pasting. {=...} uses
            // Ctrl+V, so both ways are tried.
            Screen().Key(name == "Cut" ? VK_DELETE : VK_INSERT, {VK_SHIFT});
        } else if (name == "Twice") {
            // Sent straight to the field, at a point near its left edge in its own coordinates, so
            // the place of the field in the form doesn't matter.
            SendMessage(field, WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(12, 8));
            // A double click ends with the button going up. Without this message the field could
            // still take the mouse as pressed when the next keys come.
            SendMessage(field, WM_LBUTTONUP, 0, MAKELPARAM(12, 8));
        } else if (names.contains(name)) {
            Screen().Key(names.at(name));
        } else if (name.front() == '=') {
            // The clipboard is shared by all rows and keeps its text. That is why the rows with
            // {Paste} cut something first.
            SetClipboardText(WideFromUtf8(name.substr(1)));
            Screen().Key('V', {VK_CONTROL});
        } else {
            int from = 0, to = 0;
            // "{5}" gives one number, and the end is set to the start, which places the caret
            // without a selection. "{2-4}" gives both. A name that is misspelt also gets here:
            // nothing is read, and the caret goes to 0.
            if (std::sscanf(name.c_str(), "%d-%d", &from, &to) == 1)
                to = from;
            SendMessage(field, EM_SETSEL, static_cast<WPARAM>(from), to);
        }
    }
}

std::string StateOf(HWND field, bool hasCaret)
{
    std::u16string text = WindowText(field);
    if (hasCaret) {
        DWORD start = 0, end = 0;
        // The positions are fetched through the two pointers, as the return value has room for 16
        // bits of each only.
        SendMessage(field, EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
        // The caret's mark goes in first, because it stands at or behind the start. For "12,00
        // EUR" with a selection from 0 to 5 this gives "12,00| EUR", and 0 is still the right
        // place for the bracket. The other order would shift the end by one.
        text.insert(end, u"|");
        if (start != end)
            text.insert(start, u"[");
    }
    return Utf8FromWide(text);
}

// Prints the event in the notation of the rows. The kind has to be known, as an event doesn't say
// here how its value is to be read.
std::string Told(const S_Event& event, Kind kind)
{
    if (kind == kText || kind == kTextList)
        return event.GetText(0);
    if (kind == kDate || kind == kDateList) {
        const C_DateTime date = event.GetDate();
        // The time is printed for dates without one too. This shows that a plain date is sent with
        // 00:00, and that a field for times keeps the day it began with.
        return date.IsEmpty() ? "none"
                              : platform::Format("%04d-%02d-%02d %02d:%02d", date.GetYear(), date.GetMonth(),
                                                 date.GetDay(), date.GetHour(), date.GetMinute());
    }
    // Twelve digits are enough for the amounts in the rows and hide the rounding of binary
    // fractions: 1234.4 is printed as just that. NaN is how a field without a number reports
    // itself.
    return std::isnan(event.GetDouble()) ? "none" : platform::Format("%.12g", event.GetDouble());
}

TEST(TypedValues, AreShownAndSentByTheRulesOfTheirField)
{
    TestStage stage;
    C_Buffer countries;
    // The number of entries stands in front of the entries, and must be changed if a second
    // country is added.
    countries.WriteInt32(1);
    // The same number as in the Language command below, which makes these separators the ones of
    // the client's language.
    C_LaenderCache_Eintrag germany(49);
    germany.decimalSeparator = ',';
    germany.groupSeparator = '.';
    germany.WriteNested(countries);
    Commands commands;
    // The language and the separators go out ahead of the formats and the form, whose fields are
    // shown with them.
    commands.Language(49).Ask(COM_OOB_UpdateLaenderCache, 1, countries);
    std::vector<std::pair<int32_t, std::string>> formats;
    Form form(100, "Fields");
    int32_t id = kFirst;
    for (const S_Row& row : kRows) {
        formats.push_back({id, row.format});
        // A step of 22 with a height of 20 keeps the fields from overlapping. The form grows far
        // down, but the fields are reached by SetFocus and not by clicks. kLeaving asks for an
        // event when the field is left, which is what the last column of the rows is about.
        form.Add(MakeField(row, id, id).At(10, 10 + (id - kFirst) * 22, 200, 20).Reports(Element::kLeaving));
        ++id;
    }
    // Gives the focus a place to go to, so that a field can be left. The id is already one behind
    // the last row here, which puts the button below all fields.
    form.Add(PushButton(99, "Save").At(10, 10 + (id - kFirst) * 22, 80, 20));
    Server server(commands.Formats(formats).Show(form));
    ClientRun run(server);
    // Counts through the rows again. The checks in the loop are EXPECT, not ASSERT, so a failed
    // row is reported and the following ones still run with their own ids.
    id = kFirst;
    for (const S_Row& row : kRows) {
        SCOPED_TRACE(std::string(row.format) + " " + row.value + ": " + row.keys);
        SetFocus(run.Controller().FindElement(id)->GetHwnd());
        // Asks again for the focus, because an element can hand it on to a window inside it. Keys
        // and questions about the caret have to reach that one.
        const HWND field = GetFocus();
        Play(field, row.keys);
        // A date is edited part by part, and its rows describe the text alone.
        const bool hasCaret = row.kind != kDate && row.kind != kDateList;
        // Read while the field still has the focus. The value can look different from the text:
        // "5| -" is shown for a mask, and "5 -" is sent.
        EXPECT_EQ(StateOf(field, hasCaret), row.shown);
        SetFocus(run.Controller().FindElement(99)->GetHwnd());
        Screen().Run();
        std::string told;
        // Waits longer for the first event than for those that may follow, and goes on until none
        // comes. This empties the queue, so that a late event isn't taken for one of the next row.
        // If the field reports more than once, the last value counts.
        for (S_Event event = server.NextEvent(1000); event.code != -1; event = server.NextEvent(20)) {
            if (event.code == COM_UpdateElement && event.element == id)
                told = Told(event, row.kind);
        }
        EXPECT_EQ(told, row.told);
        ++id;
    }
}

// The cases build on each other, because the field keeps its value between them: 21 is refused and
// leaves 15, 20 is taken, 9 is refused and leaves that 20, and 10 is taken. Both bounds themselves
// are allowed.
TEST(TypedValues, AWholeNumberBeyondTheBoundsGivesWayToTheFormerOne)
{
    constexpr int32_t kField = 201, kSave = 202;
    const TestStage stage;
    Server server(Commands().Show(Form(100, "Order")
                                      .Add(SpinControl(kField, 10, 20, 15).At(10, 10, 60, 22))
                                      .Add(PushButton(kSave, "Save").At(10, 40, 80, 24))));
    ClientRun run(server);
    // The text is in a window inside the spin control, so that one is read for the comparison.
    const HWND number = GetWindow(run.WindowOf(kField), GW_CHILD);
    const struct
    {
        const char16_t *typed, *shown;
        int64_t heard; // -1: nothing
    } cases[] = {{u"21", u"15", -1}, {u"20", u"20", 20}, {u"9", u"20", -1}, {u"10", u"10", 10}};
    for (const auto& c : cases) {
        SetFocus(run.WindowOf(kField));
        // The click takes the focus from the field, which makes it check its number, and also
        // sends an event that marks the end of the case.
        Screen().Type(c.typed).Click("Save");
        // No valid number can be -1, since the bounds are 10 and 20.
        int64_t heard = -1;
        // Reads up to the click on the button, behind which nothing more of this case is expected.
        // A code of -1, when no event comes in time, ends the loop too, so that a lost click can't
        // hang the test.
        for (S_Event event = server.NextEvent(1000); !event.IsClick(kSave) && event.code != -1;
             event = server.NextEvent(1000))
            if (event.code == COM_UpdateElement)
                heard = event.numbers.at(0);
        EXPECT_EQ(heard, c.heard) << Utf8FromWide(c.typed);
        EXPECT_EQ(WindowText(number), c.shown) << Utf8FromWide(c.typed);
    }
}

} // namespace
