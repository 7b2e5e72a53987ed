// What the user has entered into a row, or opened there, goes along with it when the server changes the rows.
#include "table/tree_stamp.h"
#include "table_elements/column_element.h"
#include "table_elements/table.h"
#include "table_elements/tree_nodes.h"

namespace client {

namespace {

struct S_TurnedNode
{
    int32_t row;
    int32_t flags;
    C_StringU text;
};

// The user has opened or closed the node.
bool IsTurned(const C_Gui_TabFieldTableTreeNode& node)
{
    return node.isExpanded != static_cast<bool>(node.nodeFlags & C_Fe__TreeNode::kExpanded);
}

} // namespace

std::function<void(std::span<const int32_t>)> C_Feme_Tabelle::NoteEntered(std::vector<int32_t>& rows)
{
    std::vector<S_EnteredValue> values;
    for (C_TableColumnElement* const column : mColumnElements)
        column->AddUnsentValues(values);
    for (const S_EnteredValue& value : values)
        rows.push_back(value.row);
    std::vector<S_TurnedNode> nodes;
    const C_Gui_TabStampTree* const tree = HasNodeCells() ? nullptr : GetTreeStamp();
    for (int32_t place = 0; tree && place < GetRowCount(); ++place) {
        C_Gui_TabFieldTableTreeNode* const node = tree->GetNode(place);
        if (node && IsTurned(*node))
            nodes.push_back({rows.emplace_back(DisplayToRow(place)), node->nodeFlags, node->GetText()});
    }
    return [this, values = std::move(values), nodes = std::move(nodes)](std::span<const int32_t> rowsNow) {
        // The server may have sent other flags or another text for a node, which is then as the server wants it.
        C_Gui_TabStampTree* const treeNow = GetTreeStamp();
        bool hasTurned = false;
        for (const auto& [row, flags, text] : nodes) {
            const int32_t place = RowToDisplay(FindIn(rowsNow, row));
            C_Gui_TabFieldTableTreeNode* const node = treeNow ? treeNow->GetNode(place) : nullptr;
            if (!node || node->nodeFlags != flags || node->GetText() != text || IsTurned(*node))
                continue;
            node->isExpanded = !node->isExpanded;
            hasTurned = true;
        }
        if (hasTurned)
            treeNow->RebuildTree();
        for (const S_EnteredValue& value : values) {
            if (mColumnElements.IndexOf(value.column) >= 0)
                value.column->EnterAgain(value, FindIn(rowsNow, value.row));
        }
    };
}

} // namespace client
