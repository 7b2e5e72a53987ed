// Tables with all kinds of cells: dates, amounts, lists, cells of different kinds in one column, fields and panels. The
// user sorts the rows, selects several, and drags columns. The value of a table has its number of rows, the selected
// rows, the columns from left to right, the row of the current cell, and the last widths that the server got: "3;0
// 2;201 202;0;45 80".

#include "tests/control/game/lists.h"

#include "tests/control/game/hand.h"

#include "sample/elements/choices.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/panel.h"
#include "sample/elements/push_button.h"
#include "sample/elements/table.h"

#include "platform/system/code_pages.h"
#include "platform/window/thread_queue.h"
#include "platform/window/window.h"
#include "table_elements/column_element.h"
#include "table_elements/table.h"
#include "widgets/radio_button.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <sstream>

namespace game {

using namespace sample;

namespace cells {

constexpr int32_t kWidth = 45, kMostRows = 5;
// These are distances from the id of the table. They must match the order of kHosts, whose first
// part has the distance 1: the host column is the second part, the button the sixth.
enum : int32_t { kHost = 2, kField, kPanel, kCheck, kButton }; // the parts of tables that contain elements

// --- The contents of cells as texts ---------------------------------------------------------------------------------

std::string NumberText(double number)
{
    // An empty text stands for a cell without a number, here and in NumberOf, so an empty cell
    // survives the way from text to number and back.
    return std::isnan(number) ? "" : TextOf(number);
}

double NumberOf(const std::string& text)
{
    // The test comes first because stod throws on an empty text.
    return text.empty() ? std::nan("") : std::stod(text);
}

std::string TextOfCell(C_Gui_TabField& cell)
{
    // Numbers, amounts and dates are read as values, so the format in which the cell shows them
    // has no influence on the comparison. The other kinds are compared by the text that they show.
    switch (cell.GetKind()) {
    case C_Gui_TabField::Kind::Number: return NumberText(AsNumberCell(&cell)->GetValue());
    case C_Gui_TabField::Kind::Currency: return NumberText(AsCurrencyCell(&cell)->GetValue());
    case C_Gui_TabField::Kind::Date: return NumberText(AsDateCell(&cell)->GetDate());
    default: return platform::Utf8FromWide(cell.GetText().GetView());
    }
}

std::string ShownCells(const C_Client__Element& element)
{
    const auto& column = dynamic_cast<const C_TableColumnElement&>(element);
    Cells cells;
    // Counts the rows as the server numbers them and asks for the place of each on the screen.
    // Sorting the table therefore does not change the order of the result.
    for (int32_t row = 0; row < column.GetTable()->GetRowCount(); ++row) {
        C_Gui_TabField* const cell = column.GetGridColumn()->GetField(column.GetTable()->RowToDisplay(row));
        // In a column without a type of its own, the type of the cell goes before the content, as
        // in "257:7". That is the form which MixedColumn::Cells reads.
        const std::string type = cell && column.IsTypeless() ? std::to_string(cell->GetCellType()) + ':' : "";
        cells.push_back(cell ? type + TextOfCell(*cell) : "nothing");
    }
    return Join(cells);
}

// Returns nothing when the row was removed while the event was on its way.
std::optional<std::string> WithCell(const std::string& known, int64_t row, const std::string& text)
{
    Cells cells = Split(known);
    // std::ssize is signed, so a negative row is compared correctly, and the cast below only sees
    // valid rows.
    if (row < 0 || row >= std::ssize(cells))
        return {};
    cells[static_cast<size_t>(row)] = text;
    return Join(cells);
}

std::string Double(const S_Event& event)
{
    // Goes through a number so that the result is spelled as NumberText spells it, however the
    // event wrote it. A text that does not begin with a number makes stod throw.
    return NumberText(std::stod(event.GetText()));
}

// --- Columns --------------------------------------------------------------------------------------------------------

using Texts = std::array<const char*, 4>;

// Each of the three lists begins with an empty text, so a cell can also be chosen empty. The place
// in the list is also the number of the entry in an event: 1 means "Ben" here. Number texts should
// keep the spelling of NumberText, because a chosen entry becomes part of the known value
// unchanged.
constexpr Texts kWords{"", "Ben", "two words", "12"};
constexpr Texts kNumbers{"", "7", "12.5", "1234.25"};
constexpr Texts kDates{"", "3868648", "3934185", "23922665"}; // dates in 2024 and 2025

// The templates below take such an object by reference as their argument, so it must be a constant
// with static storage and cannot be a temporary.
struct S_Sort
{
    int32_t type;
    const Texts& values;
    bool isText = false;
    bool isListOnly = false; // the event has the index in the list, and the server then sends the text of the cell
    int32_t format = kNone;
};

constexpr S_Sort kMasks{258, kWords, true}, kPlainNumbers{257, kNumbers, false, false, kNumberFormat},
    kDateCells{260, kDates, false, false, kDateFormat}, kAmounts{264, kNumbers, false, false, kEuroFormat},
    kNumberCombos{0x1001, kNumbers, false, false, kNumberFormat}, kTextCombos{0x1002, kWords, true},
    kDateCombos{0x1004, kDates, false, false, kDateFormat}, kAmountCombos{0x1008, kNumbers, false, false, kEuroFormat},
    kTextLists{0x10002, kWords, true, true}, kDateLists{0x10004, kDates, false, true, kDateFormat},
    kAmountLists{0x10008, kNumbers, false, true, kEuroFormat},
    kNumberLists{0x10001, kNumbers, false, true, kNumberFormat};

template <const S_Sort& kSort> class SortColumn : public ColumnOf<SortColumn<kSort>>
{
    using Base = ColumnOf<SortColumn<kSort>>;

public:
    // The second event brings a text from columns of texts and a number from the others. The
    // layout is fixed at compile time, which is why each sort has a class of its own.
    static constexpr S_EventFields kEvents[] = {
        {client::COM_CB_SelectionChanged, "row:i entry:i", Happening::Cell},
        {client::COM_TAB_ContentChanged, kSort.isText ? "row:i t" : "row:i d", Happening::Cell}};

    SortColumn(int32_t id, const std::string& value)
        : Base(id, kSort.type, "Cells", kWidth, WithEntries(value), 0)
    {
        this->With(Base::kSortable);
        if (kSort.isListOnly)
            this->HasOwnWidth();
    }

    static S_Change Cells(const std::string& value)
    {
        return kSort.isText ? Base::TextCells(Split(value))
                            : Base::FormattedCells(Convert(value, NumberOf), kSort.format);
    }

private:
    // The entries of the list are sent once, when the column is made; later changes go through
    // Cells alone. The group of the entries is added to those of the cells, and the entries are
    // written before the cells. The lambda holds a copy of the change, since it runs after this
    // function has returned.
    static S_Change WithEntries(const std::string& value)
    {
        const S_Change cells = Cells(value);
        return {0x80000 | cells.groups, [cells](C_Buffer& buffer) {
                    std::string lines;
                    // Compares pointers, not texts, to find the first entry, which gets no line
                    // break before it. The words become an empty line, "Ben", "two words" and
                    // "12", so the empty entry keeps the number 0.
                    for (const char* const entry : kSort.values)
                        lines += (entry == kSort.values.front() ? "" : "\n") + std::string(entry);
                    WriteText(buffer, lines);
                    cells.fields(buffer);
                }};
    }
};

// Serves columns in which the user types, picks from a list, or both. The sort decides which
// events change the known value.
template <const S_Sort& kSort>
constexpr S_Kind kColumn{
    .name = "column",
    .make = [](int32_t id, const std::string& value) -> Element { return SortColumn<kSort>(id, value); },
    .choose = [](Dice& dice, const std::string& rows) { return ChooseCells(dice, rows, kSort.values); },
    .set = SortColumn<kSort>::Cells,
    .shown = ShownCells,
    .told = [](const S_Event& event, const std::string& known) -> std::optional<std::string> {
        if (event.code == COM_TAB_ContentChanged)
            return WithCell(known, event.GetNumber(), kSort.isText ? event.GetText() : Double(event));
        // A column that has nothing but a list reports the number of the entry, so its text is
        // looked up here: entry 2 of the numbers is "12.5". at() throws on a number outside the
        // list. For other columns, a selection alone leaves the known value as it is, and the
        // change of the content counts.
        if (event.code == COM_CB_SelectionChanged && kSort.isListOnly)
            return WithCell(known, event.GetNumber(), kSort.values.at(static_cast<size_t>(event.GetNumber(1))));
        return {};
    },
    .holdsTyping = true,
    .attributes = kSort.isListOnly ? 0x10000 : 0x11000,
    .isAnswered = kSort.isListOnly,
    .canBeHidden = true,
};

// Each cell has its own kind: "257:7". The events of a column all have the same type of value.
struct S_Mix
{
    std::array<int32_t, 5> types;
    // The letter of the value in the event for a changed content: 'd' for a number, 't' for a
    // text, 'c' for a check mark.
    char value;
};
// Type 2, the one with check marks, is listed twice in the last mix, so that more of its cells can
// be checked by the user.
constexpr S_Mix kMixedNumbers{{257, 260, 264, 0x1001, 1}, 'd'}, kMixedTexts{{258, 0x1002, 0x10002, 1, 16}, 't'},
    kMixedChecks{{2, 2, 1, 16, 0x10001}, 'c'};

// Tests single bits of the type, the date before the amount: 260 is 256 + 4 and gets the date
// format, 264 is 256 + 8 and gets the euro format, 257 has neither bit and gets the number format.
// Type 1 is asked first, as it has no format.
int32_t FormatOf(int32_t type)
{
    constexpr int32_t kDate = 4, kAmount = 8;
    return type == 1 ? kNone : type & kDate ? kDateFormat : type & kAmount ? kEuroFormat : kNumberFormat;
}

bool HoldsNumber(int32_t type)
{
    return type == 257 || type == 260 || type == 264 || type == 0x1001 || type == 0x10001;
}

// Gives "2:0" or "2:1" for a check mark and "16:4" for a picture. The other types take a number or
// a word from the lists above, which can be empty, as in "258:".
std::string ChooseMix(Dice& dice, int32_t type)
{
    constexpr int32_t kPicture = 4;
    const std::string value = type == 2    ? NumberText(dice.UpTo(2))
                              : type == 16 ? NumberText(kPicture)
                                           : dice.Pick(HoldsNumber(type) ? kNumbers : kWords);
    return std::to_string(type) + ':' + value;
}

template <const S_Mix& kMix> class MixedColumn : public ColumnOf<MixedColumn<kMix>>
{
    using Base = ColumnOf<MixedColumn<kMix>>;

public:
    static constexpr S_EventFields kEvents[] = {{client::COM_CB_SelectionChanged, "row:i entry:i", Happening::Cell},
                                                {client::COM_TAB_ContentChanged,
                                                 kMix.value == 'd'   ? "row:i d"
                                                 : kMix.value == 't' ? "row:i t"
                                                                     : "row:i c",
                                                 Happening::Cell}};

    MixedColumn(int32_t id, const std::string& value)
        : Base(id, 32, "Any", kWidth, Cells(value), 0)
    {
    }
    // Splits the cells into parallel lists with one entry per row, whatever the type of the cell.
    // Where a list does not apply to a type, the row gets a filler such as 0, because a skipped
    // entry would shift the rows after it.
    static S_Change Cells(const std::string& value)
    {
        return {0x41F00000, [value](C_Buffer& buffer) {
                    std::vector<int32_t> types, formats, pictures;
                    std::vector<double> numbers;
                    std::vector<std::string> texts;
                    std::vector<bool> checks;
                    for (const std::string& cell : Split(value)) {
                        const std::string content = cell.substr(cell.find(':') + 1);
                        // stoi stops at the colon, so "257:7" gives the type 257, while the
                        // content is what follows the colon.
                        const int32_t type = types.emplace_back(std::stoi(cell));
                        formats.push_back(FormatOf(type));
                        // The content is read as a whole number for pictures only, since stoi
                        // would throw on the empty texts and words of other types.
                        pictures.push_back(type == 16 ? std::stoi(content) : 0);
                        texts.push_back(content);
                        numbers.push_back(HoldsNumber(type) || type == 2 ? NumberOf(content) : 0);
                        // Relies on the number that was just added: a check mark has 1 or 0 there,
                        // and an empty number is NaN, which is not equal to 1.
                        checks.push_back(numbers.back() == 1);
                    }
                    // The lists must be written in this order, with the types last although they
                    // are read first. Of the change that CheckColumn makes, only the writing of
                    // its fields is used; the groups are already named above.
                    WriteNumbers(buffer, formats);
                    WriteNumbers(buffer, pictures);
                    WriteTexts(buffer, texts);
                    WriteDoubles(buffer, numbers);
                    CheckColumn::Cells(checks).fields(buffer);
                    WriteNumbers(buffer, types);
                }};
    }
};

template <const S_Mix& kMix>
constexpr S_Kind kMixed{
    .name = "column of cells of each kind",
    .make = [](int32_t id, const std::string& value) -> Element { return MixedColumn<kMix>(id, value); },
    .choose =
        [](Dice& dice, const std::string& rows) {
            Cells cells;
            // Draws a new type for each row, so a new value can change the kind of a cell as well
            // as its content.
            for (int32_t row = 0; row < std::stoi(rows); ++row)
                cells.push_back(ChooseMix(dice, dice.Pick(kMix.types)));
            return Join(cells);
        },
    .set = MixedColumn<kMix>::Cells,
    .shown = ShownCells,
    .told = [](const S_Event& event, const std::string& known) -> std::optional<std::string> {
        const Cells cells = Split(known);
        // A negative row becomes a huge number in this cast, so the test below also turns it away.
        const auto row = static_cast<size_t>(event.GetNumber());
        if (event.code != COM_TAB_ContentChanged || row >= cells.size())
            return {};
        const std::string value = kMix.value == 'd'   ? Double(event)
                                  : kMix.value == 't' ? event.GetText()
                                                      : NumberText(static_cast<double>(event.GetNumber(1)));
        // Keeps the type with its colon and replaces what follows: "257:7" becomes "257:12.5" when
        // 12.5 is typed.
        return WithCell(known, event.GetNumber(), cells[row].substr(0, cells[row].find(':') + 1) + value);
    },
    .holdsTyping = true,
    .attributes = 0x1000,
    .canBeHidden = true,
};

// --- Tables ---------------------------------------------------------------------------------------------------------

struct S_TableValue
{
    int32_t rows = 0;
    std::vector<int32_t> selected{}, order{};
    int32_t current = kUnknown; // the client has not sent it since the server changed the table
    std::vector<int32_t> widths{};

    // Differs from the row numbers, which begin at 0. ChooseTable leaves it in place, as a new
    // value names no current cell.
    static constexpr int32_t kUnknown = -2;

    static S_TableValue From(const std::string& text)
    {
        std::istringstream lists(text);
        const auto read = [&lists] {
            std::string list;
            std::getline(lists, list, ';');
            std::istringstream words(list);
            return std::vector<int32_t>(std::istream_iterator<int32_t>(words), {});
        };
        // Braces evaluate their contents from left to right, so each call takes the next list. In
        // the example "3;0 2;201 202;0;45 80", the rows are 3, the selection 0 and 2, the order
        // 201 and 202, the current row 0, and the widths 45 and 80. Selection, order and widths
        // may be empty, but at(0) throws if the first or the fourth part has no number.
        return {read().at(0), read(), read(), read().at(0), read()};
    }
    std::string Text() const
    {
        std::ostringstream text;
        const auto write = [&text](const std::vector<int32_t>& list) {
            // The separator is new for each list: a semicolon before the first number, then
            // spaces. An empty list still writes its semicolon, so the later lists keep their
            // places: three rows, no selection, the order 201 202 and no widths give "3;;201
            // 202;-2;".
            for (const char* separator = ";"; const int32_t number : list)
                text << std::exchange(separator, " ") << number;
            if (list.empty())
                text << ';';
        };
        text << rows;
        write(selected);
        write(order);
        text << ';' << current;
        write(widths);
        return text.str();
    }
};

// The parts of a table begin with its columns.
constexpr bool IsColumn(const S_Kind& part)
{
    return part.attributes & (TextColumn::kSharesWidth.attributes | TextColumn::kSortable.attributes);
}

template <const auto& kParts> std::string ChooseTable(Dice& dice, const std::string& id)
{
    S_TableValue value{.rows = dice.UpTo(kMostRows + 1)};
    for (int32_t row = 0; row < value.rows; ++row)
        if (dice.OneIn(4))
            value.selected.push_back(row);
    // Builds a random order by putting each column at a random place among those before it. With
    // the id 200, the list is first 201; if the dice then give 0, it becomes 202 201. The list has
    // one entry fewer than the number of the column, so the drawn place is at most its end.
    for (int32_t column = 1; column <= std::ranges::count_if(kParts, IsColumn); ++column)
        value.order.insert(value.order.begin() + dice.UpTo(column), std::stoi(id) + column);
    return value.Text();
}

// Joins three changes into one: the groups are united, and the fields are written in the order of
// the array. Only the change of the selection hands on its shared part. The current cell and the
// widths are not sent.
S_Change SetTable(const std::string& text)
{
    const S_TableValue value = S_TableValue::From(text);
    const S_Change parts[] = {Table::Rows(value.rows), Table::Selected(value.selected), Table::Order(value.order)};
    S_Change all{.shared = parts[1].shared};
    for (const S_Change& part : parts)
        all.groups |= part.groups;
    // to_array makes a copy that the lambda owns. Capturing the plain array this way would keep
    // just a pointer to a local variable, and the lambda runs after this function has returned.
    all.fields = [parts = std::to_array(parts)](C_Buffer& buffer) {
        for (const S_Change& part : parts)
            part.fields(buffer);
    };
    return all;
}

std::string ShownTable(const C_Client__Element& element)
{
    const auto& table = dynamic_cast<const C_Feme_Tabelle&>(element);
    S_TableValue value{.rows = table.GetRowCount()};
    // The selection holds places on the screen, which are turned into row numbers. In a sorted
    // table these can come out of order, so they are sorted below, as ToldTable does with the rows
    // of the event.
    for (const int32_t place : table.GetSelection().GetRows())
        value.selected.push_back(table.DisplayToRow(place));
    std::ranges::sort(value.selected);
    bool shareWidth = false; // then the widths depend on the width of the table
    // Begins at 1 because column 0 of the grid is not among the columns that the order names. The
    // tags are the ids of the columns, from left to right.
    for (int32_t column = 1; column < table.GetColumnCount(); ++column) {
        value.order.push_back(table.GetColumn(column)->GetTag());
        value.widths.push_back(table.GetColumnWidth(column));
        shareWidth |= table.GetHeader().GetEntry(column)->proportional;
    }
    if (shareWidth)
        value.widths.clear();
    value.current = table.DisplayToRow(table.GetSelection().GetPlace().row);
    return value.Text();
}

bool TablesAgree(const std::string& shown, const std::string& known)
{
    S_TableValue value = S_TableValue::From(shown);
    // If the current cell moves within the selection or disappears, the server only learns it with the next package. So
    // it is not compared then.
    S_TableValue heard = S_TableValue::From(known);
    // When the current row is not selected, the library names a selected one.
    const bool isNamed = std::ranges::count(value.selected, value.current) > 0;
    if (!isNamed || value.selected != std::vector{heard.current})
        heard.current = value.current;
    // The widths are compared by a looser rule than the rest, so they are taken out of both values
    // before the texts are compared.
    if (!AreWidthsKnown(value.widths, std::exchange(heard.widths, {})))
        return false;
    value.widths.clear();
    return value.Text() == heard.Text();
}

// Each event replaces its own part of the known value and leaves the others. Any other event says
// nothing about the table.
std::optional<std::string> ToldTable(const S_Event& event, const std::string& known)
{
    S_TableValue value = S_TableValue::From(known);
    if (event.code == COM_TAB_SelectionChanged) {
        value.selected = event.GetSelected();
        std::ranges::sort(value.selected);
        // If there was no current cell, the next package tells where it is.
        value.current = event.GetRow() < 0 ? S_TableValue::kUnknown : event.GetRow();
    } else if (event.code == COM_TableColumnMoved) {
        value.order = event.GetColumns();
    } else if (event.code == COM_Msk_UpdatePosSize) {
        value.widths = event.GetWidths();
    } else {
        return {};
    }
    return value.Text();
}

// Sorts the rows, hides some, or gives some a tip. The number of a sorted column is its place on the screen, and a new
// table is sorted before its columns get their places. So only tables whose columns have not moved are sorted.
S_Change SayOfTable(Dice& dice, int32_t id, const std::string& known)
{
    if (dice.OneIn(2) && std::ranges::is_sorted(S_TableValue::From(known).order))
        return Table::Sorted(dice.UpTo(3), dice.UpTo(3));
    if (dice.OneIn(2))
        return Table::CellTips(id + 1, {"Tip"});
    // Has an entry for the largest possible number of rows, whatever the table has now.
    std::vector<bool> hidden(kMostRows);
    for (size_t row = 0; row < hidden.size(); ++row)
        hidden[row] = dice.OneIn(3);
    return Table::Hidden(hidden);
}

template <const auto& kParts>
constexpr S_Kind kTable{
    .name = "table",
    .height = 85,
    .make = [](int32_t id, const std::string& text) -> Element {
        const S_TableValue value = S_TableValue::From(text);
        // Parts that are not columns are elements in cells, so a table with more parts than
        // columns needs a host. The check box is not named among its elements, because it lies in
        // the panel and not directly in a cell.
        const bool hasElements = std::ranges::count_if(kParts, IsColumn) < std::ssize(kParts);
        return Table(id, value.rows)
            .Holds(id + kHost,
                   hasElements ? std::vector{id + kField, id + kPanel, id + kButton} : std::vector<int32_t>())
            .Selects(value.selected, true)
            .Ordered(value.order)
            .With(Table::kMovesColumns)
            .Reports(Table::kColumnWidths)
            .Framed();
    },
    .choose = ChooseTable<kParts>,
    .set = SetTable,
    .shown = ShownTable,
    .told = ToldTable,
    .attributes = Element::kColouredFrame.attributes | Table::kLines.attributes,
    .parts = kParts,
    .remark = SayOfTable,
    .agree = TablesAgree,
    .handles = FindColumnBorders,
};

constexpr S_Kind kCombos[] = {kColumn<kTextCombos>, kColumn<kNumberCombos>, kColumn<kDateCombos>,
                              kColumn<kAmountCombos>};
constexpr S_Kind kLists[] = {kColumn<kTextLists>, kColumn<kDateLists>, kColumn<kAmountLists>, kColumn<kNumberLists>};
constexpr S_Kind kFields[] = {kColumn<kMasks>, kColumn<kDateCells>, kColumn<kAmounts>, kColumn<kPlainNumbers>};

constexpr S_Kind kMixes[] = {kMixed<kMixedNumbers>, kMixed<kMixedTexts>, kMixed<kMixedChecks>};

// --- Elements in cells ----------------------------------------------------------------------------------------------

constexpr S_Kind kHostColumn{
    .name = "column that holds elements",
    .make = [](int32_t id, const std::string&) -> Element { return TextColumn(id, "Elements", 70, {}).KeepsWidth(); },
    .attributes = 0x201000,
    .canBeHidden = true,
};
constexpr S_Kind kFieldInCell{
    .name = "field in a cell",
    .make = [](int32_t id, const std::string& value) -> Element {
        // Reports the text when the user leaves the field. It is as wide as the host column, 70.
        return MaskEdit(id, value).Framed().Reports(Element::kLeaving).At(0, 0, 70, 20);
    },
    .choose = [](Dice& dice, const std::string&) { return std::string(dice.Pick(kWords)); },
    .set = [](const std::string& value) { return MaskEdit::Value(value); },
    .shown =
        [](const C_Client__Element& element) {
            // The field has a window of its own, so its text is read from there and not from a
            // cell of the table.
            return platform::Utf8FromWide(platform::WindowText(element.GetHwnd()));
        },
    .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
        return event.code == COM_UpdateElement ? std::optional(event.GetText()) : std::nullopt;
    },
    .holdsTyping = true,
    .canBeHidden = true,
};
constexpr S_Kind kPanelInCell{
    .name = "panel in a cell",
    .make = [](int32_t id, const std::string&) -> Element { return Panel(id).At(0, 0, 70, 24); },
    .attributes = 0,
    .canBeHidden = true,
};
constexpr S_Kind kCheckInPanel{
    .name = "check box in that panel",
    .make = [](int32_t id, const std::string& value) -> Element {
        // The parent is the part just before this one, so the panel must stay directly ahead of
        // the check box in kHosts.
        return CheckBox(id, "Yes", value == "1").In(id - 1).At(2, 2, 50, 18);
    },
    .choose = [](Dice& dice, const std::string&) { return std::to_string(dice.UpTo(2)); },
    .set = [](const std::string& value) { return CheckBox::Value(value == "1"); },
    .shown =
        [](const C_Client__Element& element) {
            return std::to_string(dynamic_cast<const C_Feme_RadioButton&>(element).GetValue());
        },
    .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
        return event.code == COM_RB_Clicked ? std::optional(std::to_string(event.GetNumber(1))) : std::nullopt;
    },
    .canBeHidden = true,
};
constexpr S_Kind kButtonInCell{
    .name = "button in a cell",
    .make = [](int32_t id, const std::string&) -> Element { return PushButton(id, "Press").At(0, 0, 70, 20); },
    .attributes = 0,
    .canBeHidden = true,
};
// The order gives the parts their ids, and the distances in the enum above as well as the parent
// of the check box depend on it. Columns come first, as ChooseTable numbers them without a gap.
constexpr S_Kind kHosts[] = {kColumn<kMasks>, kHostColumn, kFieldInCell, kPanelInCell, kCheckInPanel, kButtonInCell};

const S_Kind kKinds[] = {kTable<kCombos>, kTable<kLists>,     kTable<kFields>,   kTable<kMixes>,
                         kTable<kHosts>,  GetComboKinds()[0], GetComboKinds()[1]};

} // namespace cells

// Clicks a caption in a third of the cases, drags one in another third (half of the remaining
// two), and otherwise clicks somewhere in the table with Ctrl or Shift. The returned text tells
// what was done and where.
std::string ActOnTables(Dice& dice, std::span<const HWND> windows)
{
    RECT rect{};
    GetWindowRect(dice.Pick(windows), &rect);
    // Draws a new place at each call, so a drag gets two independent ends. max keeps the range at
    // 1 or more when the window has no width.
    const auto x = [&] { return rect.left + dice.UpTo(std::max<int>(rect.right - rect.left, 1)); };
    const int y = rect.top + 3 + dice.UpTo(12); // a point in the table's header
    if (dice.OneIn(3)) {
        hand::Click({x(), y});
        return "clicks on a caption";
    }
    if (dice.OneIn(2)) {
        const POINT from{x(), y}, to{x(), y};
        hand::Drag(from, to);
        return "drags a caption from " + std::to_string(from.x) + " to " + std::to_string(to.x);
    }
    const int key = dice.OneIn(2) ? VK_CONTROL : VK_SHIFT;
    const POINT point{x(), rect.top + dice.UpTo(std::max<int>(rect.bottom - rect.top, 1))};
    // The key goes down before the click and must come up after it, or the following input would
    // count as pressed with Ctrl or Shift.
    DisplayInput().OnKey(key, true, {}, false);
    hand::Click(point);
    DisplayInput().OnKey(key, false, {}, false);
    return std::string(key == VK_SHIFT ? "Shift" : "Ctrl") + "-clicks at " + std::to_string(point.x) + ", " +
           std::to_string(point.y);
}

std::vector<POINT> FindColumnBorders(const C_Client__Element& table)
{
    const auto& grid = dynamic_cast<const C_Feme_Tabelle&>(table);
    std::vector<POINT> borders;
    for (int32_t column = 1; column < grid.GetColumnCount(); ++column)
        if (const C_Gui_TabHeaderInfo& entry = *grid.GetHeader().GetEntry(column); entry.paintedX) {
            // Takes the last pixel of the column: painted at 20 with a width of 45, its border is
            // at 64. Columns without a painted place are left out, as there is nothing to grab.
            // The point is turned from the table's coordinates into those of the screen.
            CPoint point(*entry.paintedX + entry.GetWidth() - 1, 8);
            grid.ClientToScreen(&point);
            borders.push_back(point);
        }
    return borders;
}

bool AreWidthsKnown(const std::vector<int32_t>& shown, const std::vector<int32_t>& heard)
{
    // Compares as many widths as both lists have, and 0 on either side counts as not known. So 45
    // 0 agrees with 45 80, but 45 60 does not, and an empty list agrees with everything.
    for (size_t i = 0; i < std::min(shown.size(), heard.size()); ++i)
        if (shown[i] != 0 && heard[i] != 0 && shown[i] != heard[i])
            return false;
    return true;
}

const S_Cast kCells{.kinds = cells::kKinds, .act = ActOnTables, .holdsButton = true};

} // namespace game
