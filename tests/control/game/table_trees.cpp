// Tables whose rows form a tree. The value of the first column has a part for each row, with "|" after it: its level,
// its state and its text. "+" and "-" are open and closed nodes for which the client asks the server before it changes
// them; "o" and "c" are those that the user opens and closes without the server.

#include "tests/control/game/lists.h"

#include "sample/elements/tree.h"

#include "platform/system/code_pages.h"
#include "table_elements/tree.h"

namespace game {

using namespace sample;

namespace table_trees {

constexpr int32_t kWidth = 90;

S_LevelRow RowOf(const std::string& text)
{
    const char state = text[1];
    return {.level = text[0] - '0',
            .text = text.substr(2),
            .isOpen = state == '+' || state == 'o',
            .asksServer = state == '+' || state == '-',
            .canBeRenamed = true};
}

std::string ChooseRows(Dice& dice, const std::string& rows)
{
    constexpr const char *kTexts[] = {"Ada", "Ben", "Cleo", "two words"}, *kStates[] = {"+", "-", "o", "c"};
    Cells cells;
    int level = 0;
    for (int count = std::stoi(rows); count > 0; --count) {
        level = 1 + dice.UpTo(level + 1);
        cells.push_back(std::to_string(level) + dice.Pick(kStates) + dice.Pick(kTexts));
    }
    return Join(cells);
}

std::string ShownRows(const C_Client__Element& element)
{
    const auto& column = dynamic_cast<const C_TableColumnElement&>(element);
    const C_Feme_Tabelle& table = *column.GetTable();
    Cells cells;
    for (int32_t row = 0; row < table.GetRowCount(); ++row) {
        constexpr int32_t kAsksServer = 0x20000000;
        C_Gui_TabFieldTableTreeNode* const node = table.GetTreeStamp()->GetNode(table.RowToDisplay(row));
        const char* const states = node && node->nodeFlags & kAsksServer ? "-+" : "co";
        cells.push_back(node ? std::to_string(node->GetDepth() + 1) + states[node->isExpanded] +
                                   platform::Utf8FromWide(node->GetText().GetView())
                             : "nothing");
    }
    return Join(cells);
}

std::optional<std::string> ToldRow(const S_Event& event, const std::string& known)
{
    const bool opens = event.code == COM_TREE_NodeExpand;
    if (!opens && event.code != COM_TREE_NodeCollapse && event.code != COM_TAB_ContentChanged)
        return {};
    Cells cells = Split(known);
    const auto row = static_cast<size_t>(event.GetNumber(opens));
    if (row >= cells.size()) // the row was removed while the client had a question
        return {};
    if (event.code == COM_TAB_ContentChanged)
        cells[row].replace(2, std::string::npos, event.GetText());
    else
        cells[row][1] = opens ? '+' : '-';
    return Join(cells);
}

// The server does not know the state of nodes that the user opens and closes without it.
std::string WithoutOwnStates(const std::string& value)
{
    Cells cells = Split(value);
    for (std::string& cell : cells)
        if (cell[1] == 'o')
            cell[1] = 'c';
    return Join(cells);
}

const std::span<const S_Kind> kPlainColumns = GetTableKinds().front().parts;
const S_Kind kColumns[] = {
    {.name = "column of levels",
     .make = [](int32_t id, const std::string& value) -> Element {
         return LevelColumn(id, "Nodes", ColumnWidth(id, kWidth), Convert(value, RowOf));
     },
     .choose = ChooseRows,
     .set = [](const std::string& value) { return LevelColumn::Cells(Convert(value, RowOf)); },
     .shown = ShownRows,
     .told = ToldRow,
     .holdsTyping = true,
     .attributes = 0,
     .isAnswered = true,
     .textOf = WithoutOwnStates},
    kPlainColumns[0],
    kPlainColumns[2],
};

const S_Kind kKinds[] = {
    {.name = "tree of rows",
     .height = 85,
     .make = [](int32_t id, const std::string& value) -> Element {
         return TableTree(id, std::stoi(value)).Framed().With({.exStyle = Table::kMovesColumns.exStyle});
     },
     .choose = [](Dice& dice, const std::string&) { return std::to_string(1 + dice.UpTo(5)); },
     .set = [](const std::string& value) { return Table::Rows(std::stoi(value)); },
     .shown =
         [](const C_Client__Element& element) {
             return std::to_string(dynamic_cast<const C_Feme_Tabelle&>(element).GetRowCount());
         },
     .attributes = Element::kColouredFrame.attributes | Table::kLines.attributes,
     .parts = kColumns,
     .remark = [](Dice&, int32_t id, const std::string&) { return Table::CellTips(id + 1, {"Tip"}); },
     .handles = FindColumnBorders},
};

} // namespace table_trees

const S_Cast kTableTrees{.kinds = table_trees::kKinds, .act = ActOnNodes, .hasAnchors = true, .holdsButton = true};

} // namespace game
