#include "table_elements/user_place.h"

#include <algorithm>

namespace client {

bool C_UserPlace::Note()
{
    if (mFormer)
        return false;
    S_Former& former = mFormer.emplace();
    std::vector<int32_t> rows{editedRow, click ? click->row : -1};
    const auto toRow = [&](int32_t place) { return rows.emplace_back(mGrid.DisplayToRow(place)); };
    std::ranges::transform(mGrid.GetSelection().GetRows(), std::back_inserter(former.selected), toRow);
    if (mGrid.GetCurrentCell(former.cell.column, former.place))
        former.cell.row = toRow(former.place);
    former.entered = mGrid.GetCellText(former.cell.column, mGrid.RowToDisplay(editedRow));
    former.clicked = mGrid.GetSelection().GetClicked();
    former.clicked.Move(toRow);
    mRows = C_MovedRows(mServer.GetListRows(), rows);
    seen.Note(mServer.GetListRows());
    const C_Gui_TabStamp* const edited = mGrid.GetEdit().GetStamp();
    former.isTyping = edited && edited->HasEditorInput();
    mGrid.GetEdit().LeaveCell(); // its value may come before the rows do
    return true;
}

void C_UserPlace::Follow()
{
    std::optional<S_Former> former = std::exchange(mFormer, std::nullopt);
    choosesEditedRow = false;
    if (!former)
        return;
    const C_IntDifferenceArray* const choice = mServer.GetServerChoice();
    const int32_t chosen = choice && choice->GetCount() > 0 ? (*choice)[0] : -1;
    const std::pair same(former->selected.size() == 1 ? former->selected[0] : -1, chosen);
    mRows.Follow(mServer.GetListRows(), same);
    seen.Follow(mServer.GetListRows(), same);
    if (mServer.SelectsRecords())
        return;
    former->clicked.Move([this](int32_t row) { return mGrid.RowToDisplay(mRows.Find(row)); });
    mGrid.GetSelection().SetClicked(former->clicked);
    if (click && (click->row = mRows.Find(click->row)) < 0) {
        click.reset();
        mGrid.GetSelection().StopWaiting();
        former->selected = mServer.TakeClickBack();
    }
    FollowSelection(former->selected);
    FollowCell(*former, chosen);
    int32_t edited = mRows.Find(editedRow);
    // The server may have given that row another state. Then it is the chosen one, if that shows what was entered,
    // maybe with more words behind it. "12" does not show the 1 that was entered.
    const C_StringU shown = mGrid.GetCellText(former->cell.column, mGrid.RowToDisplay(chosen)) + u" ";
    if (edited < 0 && !former->entered.IsEmpty() && shown.StartsWith(former->entered + u" "))
        edited = chosen;
    choosesEditedRow = edited != editedRow && chosen == edited;
    editedRow = edited;
}

void C_UserPlace::FollowSelection(const std::vector<int32_t>& former)
{
    const std::vector<int32_t> now = mRows.FindAll(former);
    std::vector<int32_t> places;
    std::ranges::transform(now, std::back_inserter(places), [this](int32_t row) { return mGrid.RowToDisplay(row); });
    mGrid.GetSelection().SelectOnly(std::move(places));
    if (now != former && !mServer.GetServerChoice())
        mGrid.OnSelectionChanged(true);
}

void C_UserPlace::FollowCell(const S_Former& former, int32_t chosen)
{
    if (former.cell.column < 0)
        return;
    int32_t row = mRows.Find(former.cell.row);
    if (row < 0) {
        mGrid.GetEdit().GoOn(nullptr);
        // The rest of the text is for no other row, and neither is the next one, unless the server has chosen a row.
        mGrid.GetSelection().Lose({former.cell.column, former.place}, former.isTyping || chosen < 0);
        row = chosen;
    }
    C_Gui_TabField* const cell = mGrid.GetField(former.cell.column, mGrid.RowToDisplay(row));
    if (cell && cell != mGrid.GetSelection().GetCurrent())
        mGrid.GetSelection().SetCurrent(former.cell.column, cell->GetRow(), {.makeVisible = false, .select = false});
    mGrid.GetEdit().GoOn(cell);
}

} // namespace client
