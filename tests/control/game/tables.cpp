// Tables, whose values are in their columns: the texts of all cells.

#include "tests/control/game/lists.h"

#include "sample/elements/table.h"

#include "platform/system/code_pages.h"
#include "table_elements/column_element.h"
#include "table_elements/table.h"

namespace game {

using namespace sample;

namespace tables {

constexpr int32_t kWidth = 50;

// std::stod throws on text that does not begin with a number, so an empty cell text must not get
// here. "12.5" becomes 12.5.
double NumberOf(const std::string& text)
{
    return std::stod(text);
}
bool IsChecked(const std::string& text)
{
    return text == "1";
}

// Goes through the rows in the table's own numbering and asks RowToDisplay where each is shown, so
// the result does not change when the user sorts the table. A row without a cell yields "nothing"
// and still takes its place in the list, which keeps the later rows at their index. textOf is a
// plain function pointer, so a lambda passed here cannot capture anything.
std::string ShownCells(const C_Client__Element& element, std::string (*textOf)(C_Gui_TabField& cell))
{
    const auto& column = dynamic_cast<const C_TableColumnElement&>(element);
    Cells cells;
    for (int32_t row = 0; row < column.GetTable()->GetRowCount(); ++row) {
        C_Gui_TabField* const cell = column.GetGridColumn()->GetField(column.GetTable()->RowToDisplay(row));
        cells.push_back(cell ? textOf(*cell) : "nothing");
    }
    return Join(cells);
}

std::string TextOfCell(C_Gui_TabField& cell)
{
    return platform::Utf8FromWide(cell.GetText().GetView());
}

// Returns the column's whole new value, or nothing if the event leaves it as it was. The new text
// is a parameter because the columns take it from different parts of the event.
std::optional<std::string> ToldCell(const S_Event& event, const std::string& known, const std::string& text)
{
    if (event.code != COM_TAB_ContentChanged)
        return {};
    Cells cells = Split(known);
    // A negative number becomes a huge size_t here, so the one comparison below rejects rows on
    // both sides of the range.
    const auto row = static_cast<size_t>(event.GetNumber());
    if (row >= cells.size()) // the row was removed while the client had a question
        return {};
    cells[row] = text;
    return Join(cells);
}

constexpr const char* kTexts[] = {"", "a", "Ben", "two words"};
constexpr const char* kNumbers[] = {"0", "7", "12.5"};
constexpr const char* kChecks[] = {"0", "1"};

// The order matters outside this array: the tree tables take entries 0 and 2, the texts and the
// checks, by their index. The initialisers are positional and must follow the members of S_Kind.
constexpr S_Kind kColumns[] = {
    {"column of texts", 0,
     [](int32_t id, const std::string& value) -> Element {
         return EditColumn(id, "Text", ColumnWidth(id, kWidth), Split(value));
     },
     [](Dice& dice, const std::string& rows) { return ChooseCells(dice, rows, kTexts); },
     [](const std::string& value) { return EditColumn::Cells(Split(value)); },
     [](const C_Client__Element& element) { return ShownCells(element, TextOfCell); },
     [](const S_Event& event, const std::string& known) { return ToldCell(event, known, event.GetText()); }, true, 0},
    {"column of numbers", 0,
     [](int32_t id, const std::string& value) -> Element {
         return NumberColumn(id, "No", ColumnWidth(id, kWidth), Convert(value, NumberOf));
     },
     [](Dice& dice, const std::string& rows) { return ChooseCells(dice, rows, kNumbers); },
     [](const std::string& value) { return NumberColumn::Cells(Convert(value, NumberOf)); },
     [](const C_Client__Element& element) {
         // Compares the number that the cell holds and not its displayed text, so the number
         // format of the column has no influence.
         return ShownCells(element, [](C_Gui_TabField& cell) { return TextOf(AsNumberCell(&cell)->GetValue()); });
     },
     [](const S_Event& event, const std::string& known) { return ToldCell(event, known, event.GetText()); }, true, 0},
    {"column of checks", 0,
     [](int32_t id, const std::string& value) -> Element {
         return CheckColumn(id, "OK", ColumnWidth(id, kWidth), Convert(value, IsChecked));
     },
     [](Dice& dice, const std::string& rows) { return ChooseCells(dice, rows, kChecks); },
     [](const std::string& value) { return CheckColumn::Cells(Convert(value, IsChecked)); },
     [](const C_Client__Element& element) { return ShownCells(element, TextOfCell); },
     [](const S_Event& event, const std::string& known) {
         // A check column reports its new state as a number. 1 becomes "1", the only text that
         // IsChecked takes for checked.
         return ToldCell(event, known, std::to_string(event.GetNumber(1)));
     },
     true, 0},
};

// Only the row count is compared here; the cells are compared through the columns. No event
// changes the count, so the function for events returns nothing for all of them.
constexpr S_Kind kKinds[] = {
    // The table's own value is its number of rows.
    {"table", 85, [](int32_t id, const std::string& value) -> Element { return Table(id, std::stoi(value)).Framed(); },
     [](Dice& dice, const std::string&) { return std::to_string(dice.UpTo(5)); },
     [](const std::string& value) { return Table::Rows(std::stoi(value)); },
     [](const C_Client__Element& element) {
         return std::to_string(dynamic_cast<const C_Feme_Tabelle&>(element).GetRowCount());
     },
     [](const S_Event&, const std::string&) { return std::optional<std::string>(); }, false,
     Element::kColouredFrame.attributes | Table::kLines.attributes, kColumns,
     [](Dice&, int32_t id, const std::string&) { return Table::CellTips(id + 1, {"Tip"}); }},
};

} // namespace tables

const S_Cast kUsualCast;

// The tree tables call this while their own globals are being initialised. That works in any order
// of the object files because the array is constexpr and thus filled before any dynamic
// initialisation.
std::span<const S_Kind> GetTableKinds()
{
    return tables::kKinds;
}

} // namespace game
