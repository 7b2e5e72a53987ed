/*
 * Describes the columns of a test table, builds them and their cells, and supplies sample input
 * with the values it leads to. Describe is the centre: its value letter selects the SheetColumn
 * variant in MakeColumn and MakeCells, and its format, type and entries go into the data. Cell
 * values travel as text throughout, with numbers and days in the form of NumberText, and are
 * parsed again only when the cells are made.
 */
#include "tests/control/game/sheet.h"

#include "base/values/date.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace game::sheet {

using sample::S_Change;

std::string NumberText(double number)
{
    // NaN stands for an empty cell, and SheetColumn::Cells turns the empty text back into NaN.
    // Other numbers get six decimals, so 2.5 becomes "2.500000", and texts can only be compared
    // when both come from here.
    return std::isnan(number) ? "" : std::to_string(number);
}

static std::string DayText(int32_t year, int32_t month, int32_t day)
{
    // A day is kept as the number of its midnight, so that it passes through the same double cells
    // as other numbers.
    return NumberText(client::C_DateTime(client::C_Date::FromYmd(year, month, day), 0, 0, 0).ToDouble(false));
}

std::string PutInYear(const std::string& day, int32_t year)
{
    // Expects a text made by DayText and keeps its month and day. An empty text must not get here,
    // since std::stod throws on it.
    const client::C_DateTime date = client::C_DateTime::FromDouble(std::stod(day));
    return DayText(year, date.GetMonth(), date.GetDay());
}

// --- What the columns are -------------------------------------------------------------------------------------------

const S_Column& Describe(int32_t column)
{
    static const std::vector<std::string> sizes{"small", "medium", "large"}, numbers{"1", "2.5", "10"};
    // Built at the first call and kept, so the returned references stay valid. A column that isn't
    // listed makes at() throw. The letter says how values are stored: 't' as text, 'd' as doubles,
    // 'c' as checks and 'm' as doubles with a type and format for each row.
    static const std::map<int32_t, S_Column> columns{
        {kText, {"Text", 258, sample::kAnyText, 't', "old", {}, true}},
        {kNumber, {"Number", 257, kDecimals, 'd', NumberText(12), {}, true}},
        {kPieces, {"Pieces", 257, kWhole, 'd', NumberText(3)}},
        {kPrice, {"Price", 264, kEuro, 'd', NumberText(10)}},
        {kDate, {"Day", 260, kDay, 'd', DayText(2026, 1, 2), {}, true}},
        {kSize, {"Size", 0x1002, sample::kAnyText, 't', "medium", sizes}},
        {kWay, {"Way", 0x10002, sample::kAnyText, 't', "medium", sizes}},
        {kCode, {"Code", 258, kMask, 't', "98-76"}},
        {kCheck, {"OK", 2, 0, 'c', "0"}},
        {kRate, {"Rate", 0x1001, kDecimals, 'd', NumberText(1), numbers}},
        {kFee, {"Fee", 0x1008, kEuro, 'd', NumberText(2.5), numbers}},
        {kAny, {"Any", 32, 0, 'm', "", numbers}},
        {kDue, {"Due", 0x1004, kDay, 'd', DayText(2026, 1, 2), {DayText(2026, 2, 1), DayText(2027, 3, 1)}}},
    };
    return columns.at(column);
}

int32_t GetKind(int32_t column, int32_t row)
{
    static constexpr int32_t kKinds[] = {kNumber, kDate, kPrice, kRate};
    // The kinds repeat every four rows: row 0 is a number, row 1 a date, and row 5 a date again.
    // None of them is kAny, so the result can be given to Describe for a concrete type. Rows must
    // not be negative, as the remainder is the index.
    return column == kAny ? kKinds[row % 4] : column;
}

template <char kValue> class SheetColumn : public sample::ColumnOf<SheetColumn<kValue>>
{
    using Base = sample::ColumnOf<SheetColumn<kValue>>;

public:
    // The fields of the second event depend on the letter, as the new content arrives as text, a
    // check or a double. 'm' shares the double with 'd'.
    static constexpr sample::S_EventFields kEvents[] = {
        {client::COM_CB_SelectionChanged, "row:i entry:i", sample::Happening::Cell},
        {client::COM_TAB_ContentChanged,
         kValue == 't'   ? "row:i t"
         : kValue == 'c' ? "row:i value:c"
                         : "row:i d",
         sample::Happening::Cell}};

    SheetColumn(int32_t column, const std::vector<std::string>& values)
        : Base(kTable + column, Describe(column).type, Describe(column).caption, 70, WithEntries(column, values), 0)
    {
        this->In(kTable).HasOwnWidth();
        if (Describe(column).sorts)
            this->With(Base::kSortable);
    }

    static S_Change Cells(int32_t column, const std::vector<std::string>& values)
    {
        // Text returns before the parsing below, which would throw on words.
        if constexpr (kValue == 't')
            return Base::WithFormat(Base::TextCells(values), values.size(), Describe(column).format);
        std::vector<double> numbers;
        std::ranges::transform(values, std::back_inserter(numbers), [](const std::string& value) {
            return value.empty() ? std::nan("") : std::stod(value);
        });
        if constexpr (kValue == 'd')
            return Base::FormattedCells(numbers, Describe(column).format);
        // The numbers are captured by value because the function runs after this one has returned.
        // Formats, doubles and types have to be written in this order, and all three have one item
        // per row.
        if constexpr (kValue == 'm')
            return {0x40500000, [numbers](client::C_Buffer& buffer) {
                        std::vector<int32_t> types, formats;
                        for (int32_t row = 0; row < std::ssize(numbers); ++row) {
                            types.push_back(Describe(GetKind(kAny, row)).type);
                            formats.push_back(Describe(GetKind(kAny, row)).format);
                        }
                        sample::WriteNumbers(buffer, formats);
                        sample::WriteDoubles(buffer, numbers);
                        sample::WriteNumbers(buffer, types);
                    }};
        // Only 'c' gets here; the doubles are converted to the items that CheckColumn takes.
        return sample::CheckColumn::Cells({numbers.begin(), numbers.end()});
    }

private:
    static S_Change WithEntries(int32_t column, const std::vector<std::string>& values)
    {
        const S_Change cells = Cells(column, values);
        // Adds the entries to the group bits of the cells and writes their text first, then the
        // cells' own fields. Three sizes become "small\nmedium\nlarge"; a column without entries
        // still writes an empty text, so that the fields after it keep their place.
        return {0x80000 | cells.groups, [cells, entries = Describe(column).entries](client::C_Buffer& buffer) {
                    std::string lines;
                    for (const std::string& entry : entries)
                        lines += (lines.empty() ? "" : "\n") + entry;
                    sample::WriteText(buffer, lines);
                    cells.fields(buffer);
                }};
    }
};

sample::Element MakeColumn(int32_t column, const std::vector<std::string>& values)
{
    // Turns the letter known at run time into the template argument. MakeCells has to choose the
    // same way, or new cells would have another layout than the column they are for.
    switch (Describe(column).value) {
    case 't': return SheetColumn<'t'>(column, values);
    case 'd': return SheetColumn<'d'>(column, values);
    case 'm': return SheetColumn<'m'>(column, values);
    default: return SheetColumn<'c'>(column, values);
    }
}

sample::Look<sample::Element> GetLook(int32_t column, bool isVisible, bool isLocked)
{
    sample::Look<sample::Element> look{0};
    if (isVisible)
        look = look | sample::Element::kVisible;
    if (!isLocked)
        look = look | sample::Element::kEnabled;
    // Repeats what the constructor of SheetColumn sets, so that a look made here doesn't lack the
    // sortable attribute.
    if (Describe(column).sorts)
        look = look | sample::Look<sample::Element>{sample::TextColumn::kSortable.attributes};
    return look;
}

// Makes the cells alone, without the entries that a new column carries.
S_Change MakeCells(int32_t column, const std::vector<std::string>& values)
{
    switch (Describe(column).value) {
    case 't': return SheetColumn<'t'>::Cells(column, values);
    case 'd': return SheetColumn<'d'>::Cells(column, values);
    case 'm': return SheetColumn<'m'>::Cells(column, values);
    default: return SheetColumn<'c'>::Cells(column, values);
    }
}

// --- What the user enters -------------------------------------------------------------------------------------------

const std::vector<S_Entry>& GetTyped(int32_t column)
{
    // Each entry has the same input twice, first with a decimal comma and the day in front, then
    // with a point and the month in front. The last text is the resulting value, in the form that
    // Cells takes.
    static const std::vector<S_Entry> texts{
        {u"two words", u"two words", "two words"}, {u"x", u"x", "x"}, {u"A&B", u"A&B", "A&B"}, {u"1,5", u"1.5", ""}};
    // A letter among the digits is dropped, so "x8" gives 8.
    static const std::vector<S_Entry> numbers{
        {u",75", u".75", NumberText(.75)},
        {u"-12,5", u"-12.5", NumberText(-12.5)},
        {u"1234,5", u"1234.5", NumberText(1234.5)},
        {u"7", u"7", NumberText(7)},
        {u"0", u"0", NumberText(0)},
        {u"x8", u"x8", NumberText(8)},
        {u"12345678", u"12345678", NumberText(12345678)},
    };
    // Whole numbers lose their decimals, so "12,5" gives 12, but a separator in front is ignored
    // and ",5" gives 5. The one in "1.234" groups digits and gives 1234.
    static const std::vector<S_Entry> pieces{{u"42", u"42", NumberText(42)}, {u"-7", u"-7", NumberText(-7)},
                                             {u"0", u"0", NumberText(0)},    {u"12,5", u"12.5", NumberText(12)},
                                             {u",5", u".5", NumberText(5)},  {u"1.234", u"1,234", NumberText(1234)}};
    // Days may come without separators or with a short year: "03042024" is the third of April, and
    // 24 means 2024.
    static const std::vector<S_Entry> days{{u"24.12.2026", u"12/24/2026", DayText(2026, 12, 24)},
                                           {u"03042024", u"04032024", DayText(2024, 4, 3)},
                                           {u"1.2.2025", u"2/1/2025", DayText(2025, 2, 1)},
                                           {u"5.3.24", u"3/5/24", DayText(2024, 3, 5)}};
    // "mine" isn't among the entries of kSize and is kept as it is, while the ways below are
    // completed from their first letters: "me" gives "medium".
    static const std::vector<S_Entry> sizes{{u"mine", u"mine", "mine"}, {u"small", u"small", "small"}};
    static const std::vector<S_Entry> ways{{u"s", u"s", "small"}, {u"l", u"l", "large"}, {u"me", u"me", "medium"}};
    // The hyphen is filled in and the letter left out, so "q5678" gives "56-78".
    static const std::vector<S_Entry> codes{{u"1234", u"1234", "12-34"}, {u"q5678", u"q5678", "56-78"}};
    switch (column) {
    case kText: return texts;
    case kPieces: return pieces;
    case kDate:
    case kDue: return days;
    case kSize: return sizes;
    case kWay: return ways;
    case kCode: return codes;
    // kAny gets the numbers too, although some of its rows are dates; for those, pass the result
    // of GetKind.
    default: return numbers;
    }
}

const std::vector<S_Entry>& GetCopied(int32_t column)
{
    static const std::vector<S_Entry> texts{{u"two words", u"two words", "two words"}};
    // Copied numbers may bring a currency sign, grouped digits or a line end, none of which
    // changes the value.
    static const std::vector<S_Entry> numbers{
        {u"1.234,50 \u20AC", u"$1,234.50", NumberText(1234.5)},
        {u"-1.234,50", u"-1,234.50", NumberText(-1234.5)},
        {u"7\n", u"7\n", NumberText(7)},
    };
    // A hyphen between digits is dropped and isn't taken for a minus, so "12-34" gives 1234.
    static const std::vector<S_Entry> pieces{{u"1.234", u"1,234", NumberText(1234)},
                                             {u"12-34\n", u"12-34\n", NumberText(1234)}};
    // The form with the year in front is the same in both notations.
    static const std::vector<S_Entry> days{{u"24.12.2026", u"12/24/2026", DayText(2026, 12, 24)},
                                           {u"2026-12-24", u"2026-12-24", DayText(2026, 12, 24)}};
    static const std::vector<S_Entry> codes{{u"12-34", u"12-34", "12-34"}};
    switch (column) {
    case kText:
    case kSize: return texts;
    case kPieces: return pieces;
    case kDate:
    case kDue: return days;
    case kCode: return codes;
    default: return numbers;
    }
}

} // namespace game::sheet
