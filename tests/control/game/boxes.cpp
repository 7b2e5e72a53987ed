// Configuration boxes, whose values are in their columns. The column with the check marks tells which row is chosen,
// and the server answers each choice with the new marks.

#include "tests/control/game/lists.h"

#include "sample/elements/configuration_box.h"

#include "platform/system/code_pages.h"
#include "table_elements/box_column.h"

#include <cmath>

namespace game {

using namespace sample;

namespace boxes {

// Rows and columns count from 0, so row 2 is the last of the three, and column 3 is the place of
// the column of prices in kColumns. If that array changes its order, kValueColumn must change with
// it.
constexpr int32_t kRows = 3, kValueRow = 2, kValueColumn = 3, kSymbol = 4;

// Takes the number of the chosen row as text: "1" gives false, true, false. A row past the last
// one makes at() throw, and a text without a number makes stoul throw.
std::vector<bool> MarksOf(const std::string& row)
{
    std::vector<bool> marks(kRows);
    marks.at(std::stoul(row)) = true;
    return marks;
}

std::vector<double> PricesOf(const std::string& value)
{
    // stod would throw on an empty text, so a row without a price becomes NAN, which PriceText
    // turns back into an empty text.
    return Convert<double>(value, [](const std::string& text) { return text.empty() ? NAN : std::stod(text); });
}

// std::to_string writes six decimals, so 12.5 becomes "12.500000". Chosen, shown and reported
// prices get their text here, so that equal prices have equal texts.
std::string PriceText(double price)
{
    return std::isnan(price) ? "" : std::to_string(price);
}

Cells ShownCells(const C_Client__Element& element, std::string (*textOf)(C_Gui_TabField& cell))
{
    const auto& column = dynamic_cast<const C_Fe__KBColumnData&>(element);
    const auto& box = dynamic_cast<const C_Fe__KBTableData&>(*column.GetParentElement());
    const C_Gui_DBSKonfigBoxTable& list = *box.GetGrids().front();
    Cells cells;
    for (int32_t row = 0; row < list.GetRowCount(); ++row) {
        // The loop counts rows, but the grid is asked for a place on the screen. The texts
        // therefore come out in the order of the rows, even when the grid shows them in another
        // one.
        C_Gui_TabField* const cell = list.GetField(list.FindGridColumn(column), list.RowToDisplay(row));
        cells.push_back(cell ? textOf(*cell) : "nothing");
    }
    return cells;
}

std::string TextOfCell(C_Gui_TabField& cell)
{
    return platform::Utf8FromWide(cell.GetText().GetView());
}

constexpr const char* kOptions[] = {"Wool", "Cloth", "Leather", "x"};

// The value of the column of marks is the number of the chosen row, while options, prices and
// notes have one text per row. Both boxes below take their number of columns from this array.
constexpr S_Kind kColumns[] = {
    {.name = "column of symbols",
     .make = [](int32_t id, const std::string&) -> Element {
         return SymbolColumn(id, 18, std::vector<int32_t>(kRows, kSymbol));
     },
     .attributes = 0},
    {.name = "column of marks",
     .make = [](int32_t id, const std::string& value) -> Element { return ChoiceColumn(id, 20, MarksOf(value)); },
     .choose = [](Dice& dice, const std::string&) { return std::to_string(dice.UpTo(kRows)); },
     .set = [](const std::string& value) { return ChoiceColumn::Cells(MarksOf(value)); },
     .shown =
         [](const C_Client__Element& element) {
             // The place of the first cell with the text "1" is the chosen row. If no cell has it,
             // the result is "3", the number of rows, which MarksOf would not accept.
             const Cells marks = ShownCells(element, TextOfCell);
             return std::to_string(std::ranges::find(marks, "1") - marks.begin());
         },
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         // The two events carry the row at different places, so each code needs its own index.
         if (event.code == COM_UpdateElement)
             return std::to_string(event.GetNumber());
         if (event.code == COM_KonfigBox_SelectionChanged)
             return std::to_string(event.GetNumber(1));
         return {};
     },
     .attributes = 0,
     .isAnswered = true},
    {.name = "column of options",
     .make = [](int32_t id, const std::string& value) -> Element {
         return OptionColumn(id, "Option", 60, Split(value));
     },
     .choose = [](Dice& dice, const std::string&) { return ChooseCells(dice, std::to_string(kRows), kOptions); },
     .set = [](const std::string& value) { return OptionColumn::Cells(Split(value)); },
     .shown = [](const C_Client__Element& element) { return Join(ShownCells(element, TextOfCell)); },
     .attributes = 0},
    // The user can type the last price.
    {.name = "column of prices",
     .make = [](int32_t id, const std::string& value) -> Element {
         return PriceColumn(id, "Price", 50, PricesOf(value), kEuroFormat);
     },
     .choose =
         [](Dice& dice, const std::string&) {
             constexpr double kPrices[] = {1, 12.5, 700};
             // NAN leaves the last cell empty, so the price that the user can type over is
             // sometimes missing at first.
             const double last = dice.OneIn(2) ? NAN : 3;
             return Join({PriceText(dice.Pick(kPrices)), PriceText(dice.Pick(kPrices)), PriceText(last)});
         },
     .set = [](const std::string& value) { return PriceColumn::Cells(PricesOf(value), kEuroFormat); },
     .shown =
         [](const C_Client__Element& element) {
             // Reads the number in the cell and not its text, because the text depends on the euro
             // format.
             return Join(ShownCells(element,
                                    [](C_Gui_TabField& cell) { return PriceText(AsCurrencyCell(&cell)->GetValue()); }));
         },
     .told = [](const S_Event& event, const std::string& known) -> std::optional<std::string> {
         if (event.code != COM_UpdateElement)
             return {};
         Cells cells = Split(known);
         // The event tells of one cell, so the other prices are kept from the known value. at()
         // throws if the row is not among them.
         cells.at(static_cast<size_t>(event.GetNumber())) = PriceText(event.GetDouble());
         return Join(cells);
     },
     .holdsTyping = true,
     .attributes = 0,
     .isAnswered = true},
    {.name = "column of notes",
     .make = [](int32_t id, const std::string& value) -> Element { return NoteColumn(id, "Note", 40, Split(value)); },
     .choose = [](Dice& dice, const std::string&) { return ChooseCells(dice, std::to_string(kRows), kOptions); },
     .set = [](const std::string& value) { return NoteColumn::Cells(Split(value)); },
     .shown = [](const C_Client__Element& element) { return Join(ShownCells(element, TextOfCell)); },
     .told = [](const S_Event& event, const std::string& known) -> std::optional<std::string> {
         if (event.code != COM_UpdateElement)
             return {};
         Cells cells = Split(known);
         cells.at(static_cast<size_t>(event.GetNumber())) = event.GetText();
         return Join(cells);
     },
     .holdsTyping = true,
     .attributes = 0},
};

constexpr S_Kind kKinds[] = {
    {.name = "box",
     .height = 85,
     .make = [](int32_t id, const std::string&) -> Element {
         return ConfigurationBox(id, static_cast<int32_t>(std::size(kColumns)), kRows)
             .AsksFor(kValueRow, kValueColumn)
             .Framed();
     },
     .parts = kColumns},
    {.name = "folded box",
     .height = 20,
     .make = [](int32_t id, const std::string&) -> Element {
         return ConfigurationBox(id, static_cast<int32_t>(std::size(kColumns)), kRows)
             .Folds()
             .AsksFor(kValueRow, kValueColumn)
             .Framed();
     },
     .parts = kColumns},
};

} // namespace boxes

const S_Cast kBoxes{boxes::kKinds};

} // namespace game
