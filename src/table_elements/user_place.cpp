#include "table_elements/user_place.h"

#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace client {

void C_UserPlace::Note()
{
    if (mFormer)
        return;
    S_Former former;
    std::vector<int32_t> rows{editedRow, click ? click->row : -1};
    const auto toRow = [&](int32_t place) { return rows.emplace_back(mGrid.DisplayToRow(place)); };
    std::ranges::transform(mGrid.GetSelection().GetRows(), std::back_inserter(former.selected), toRow);
    if (mGrid.GetCurrentCell(former.cell.column, former.place))
        former.cell.row = toRow(former.place);
    former.clicked = mGrid.GetSelection().GetClicked();
    former.clicked.Move(toRow);
    NoteSeen(rows);
    mRows = C_MovedRows(mServer.GetListRows(), rows);
    mGrid.GetEdit().LeaveCell(); // its value may come before the rows do
    mFormer = std::move(former);
}

// Clicks can only wait for rows that are under the mouse.
void C_UserPlace::NoteSeen(std::vector<int32_t>& rows)
{
    mSeen.clear();
    CPoint mouse;
    GetCursorPos(&mouse);
    mGrid.ScreenToClient(&mouse);
    if (!mGrid.GetDataRect().PtInRect(mouse))
        return;
    const int32_t last = std::min(mGrid.GetScroll().GetLastVisibleRow(), mGrid.GetRowCount() - 1);
    for (int32_t place = std::max(mGrid.GetScroll().GetTopRow(), 0); place <= last; ++place) {
        if (!mGrid.GetRow(place)->IsShown())
            continue;
        const int32_t edge = mGrid.GetRowScreenPosition(place);
        mSeen[edge] = rows.emplace_back(mGrid.DisplayToRow(place));
        mSeen[edge + mGrid.GetPositions().GetPitch(place)] = -1;
    }
}

void C_UserPlace::Follow()
{
    const std::optional<S_Former> former = std::exchange(mFormer, std::nullopt);
    if (!former || mServer.SelectsRecords())
        return;
    mRows.Follow(mServer.GetListRows());
    S_ClickedRows clicked = former->clicked;
    clicked.Move([this](int32_t row) { return mGrid.RowToDisplay(mRows.Find(row)); });
    mGrid.GetSelection().SetClicked(clicked);
    if (!click || (click->row = mRows.Find(click->row)) >= 0) {
        FollowSelection(former->selected);
    } else {
        click.reset();
        mGrid.GetSelection().StopWaiting();
        FollowSelection(mServer.TakeClickBack());
    }
    FollowCell(*former);
    editedRow = mRows.Find(editedRow);
}

void C_UserPlace::FollowSelection(const std::vector<int32_t>& former)
{
    const std::vector<int32_t> now = mRows.FindAll(former);
    std::vector<int32_t> places;
    std::ranges::transform(now, std::back_inserter(places), [this](int32_t row) { return mGrid.RowToDisplay(row); });
    std::ranges::sort(places);
    if (places != mGrid.GetSelection().GetRows()) {
        mGrid.GetSelection().Clear();
        for (const int32_t place : places)
            mGrid.GetSelection().Select(place);
    }
    if (now != former && !mServer.GetServerChoice())
        mGrid.OnSelectionChanged(true);
}

void C_UserPlace::FollowCell(const S_Former& former)
{
    if (former.cell.column < 0)
        return;
    const C_IntDifferenceArray* const chosen = mServer.GetServerChoice();
    const bool hasOtherChoice = chosen && chosen->GetCount() > 0;
    int32_t row = mRows.Find(former.cell.row);
    if (row < 0 && (mGrid.GetEdit().GetWindow() || !hasOtherChoice)) {
        mGrid.GetEdit().GoOn(nullptr);
        mGrid.GetSelection().Lose(former.place); // the rest of the text is for no other row, either
    }
    if (row < 0 && hasOtherChoice)
        row = (*chosen)[0];
    C_Gui_TabField* const cell = mGrid.GetField(former.cell.column, mGrid.RowToDisplay(row));
    if (cell && cell != mGrid.GetSelection().GetCurrent())
        mGrid.GetSelection().SetCurrent(former.cell.column, cell->GetRow(), {.makeVisible = false, .select = false});
    mGrid.GetEdit().GoOn(cell);
}

void C_UserPlace::DropClicks()
{
    const std::map<int32_t, int32_t> seen = std::exchange(mSeen, {});
    if (seen.empty())
        return;
    platform::DropWaitingClicks(mGrid.m_hWnd, [&](POINT point) {
        mGrid.RecalcLayout();
        const auto below = seen.upper_bound(point.y);
        return below != seen.begin() &&
               mRows.IsAnother(std::prev(below)->second, mGrid.DisplayToRow(mGrid.RowFromY(point.y)));
    });
}

} // namespace client
