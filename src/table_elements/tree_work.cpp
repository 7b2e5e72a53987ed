#include "table_elements/tree_work.h"

#include "table/tree_stamp.h"
#include "table_elements/column_element.h"
#include "table_elements/table.h"

#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace client {

C_TreeWork::C_TreeWork(C_Feme_Tabelle& table)
    : mTable(table)
{
    for (int32_t place = 0; place < table.GetRowCount(); ++place) {
        if (const C_Gui_TabFieldTableTreeNode* node = table.GetTreeStamp()->GetNode(place))
            mCount = std::max(mCount, node->dataRow + 1);
    }
    for (const int32_t place : table.GetSelectedRows())
        mSelected.push_back(table.DisplayToRow(place));
    int32_t place;
    if (table.GetCurrentCell(mColumn, place))
        mRow = table.DisplayToRow(place);
    mTyping = table.GetEdit().Interrupt();
    if (table.GetTopRow() > 0) { // at the beginning of the tree, new first nodes come into view
        mTopRow = table.DisplayToRow(table.GetTopRow());
        mTopOffset = table.GetTopRowOffset();
    }
}

// Keeps the first node in view in its place, so that the user does not click one that has just moved under the mouse.
void C_TreeWork::StayInPlace(int32_t topRow)
{
    const int32_t place = topRow < 0 ? -1 : mTable.RowToDisplay(topRow);
    if (place < 0 || place == mTable.GetTopRow() || !mTable.GetRow(place) || !mTable.GetRow(place)->IsShown())
        return;
    mTable.RecalcLayout();
    mTable.SetTopRow(place, true, mTopOffset);
}

void C_TreeWork::GoOn(const std::function<int32_t(int32_t row)>& rowNow)
{
    std::vector<int32_t> selected;
    for (const int32_t row : mSelected) {
        if (const int32_t now = rowNow(row); now >= 0)
            selected.push_back(now);
    }
    mTable.FollowSelection(std::move(selected), mCount);
    if (mTopRow >= 0)
        StayInPlace(rowNow(mTopRow));
    if (mColumn < 0 || mTable.GetRowCount() == 0)
        return;
    const int32_t now = rowNow(mRow);
    const int32_t place = std::clamp(mTable.RowToDisplay(now < 0 ? mRow : now), 0, mTable.GetRowCount() - 1);
    mTable.SetCurrentCell(mColumn, place, {.makeVisible = false, .select = false});
    if (now < 0 && mTable.HasFocus())
        platform::ReportUnseenTarget();
    if (!mTyping)
        return;
    if (now < 0)
        return mTable.LoseCurrentCell();
    mTable.GetEdit().GoOn(*mTyping);
    if (C_TableColumnElement* column = mTable.GetColumnElement(mColumn); column && !mTable.HasNodeCells())
        column->FollowEdit(mRow);
}

} // namespace client
