#include "table_elements/user_place.h"

#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace client {

void C_UserPlace::Note()
{
    if (mFormer)
        return;
    S_Former& former = mFormer.emplace();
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
}

// Clicks can only wait for rows that are under the mouse.
void C_UserPlace::NoteSeen(std::vector<int32_t>& rows)
{
    mSeen.clear();
    CPoint mouse;
    GetCursorPos(&mouse);
    mGrid.ScreenToClient(&mouse);
    const int32_t last = mGrid.GetDataRect().PtInRect(mouse) ? mGrid.GetScroll().GetLastVisibleRow() : -1;
    for (int32_t place = std::max(mGrid.GetScroll().GetTopRow(), 0); place <= last; ++place) {
        const int32_t edge = mGrid.GetRowScreenPosition(place);
        mSeen[edge] = rows.emplace_back(mGrid.DisplayToRow(place));
        mSeen[edge + mGrid.GetPositions().GetPitch(place)] = -1;
    }
}

void C_UserPlace::Follow()
{
    std::optional<S_Former> former = std::exchange(mFormer, std::nullopt);
    if (!former || mServer.SelectsRecords())
        return;
    mRows.Follow(mServer.GetListRows());
    former->clicked.Move([this](int32_t row) { return mGrid.RowToDisplay(mRows.Find(row)); });
    mGrid.GetSelection().SetClicked(former->clicked);
    if (click && (click->row = mRows.Find(click->row)) < 0) {
        click.reset();
        mGrid.GetSelection().StopWaiting();
        former->selected = mServer.TakeClickBack();
    }
    FollowSelection(former->selected);
    FollowCell(*former);
    editedRow = mRows.Find(editedRow);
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

void C_UserPlace::FollowCell(const S_Former& former)
{
    if (former.cell.column < 0)
        return;
    int32_t row = mRows.Find(former.cell.row);
    if (row < 0) {
        mGrid.GetEdit().GoOn(nullptr);
        mGrid.GetSelection().Lose(former.place); // the rest of the text is for no other row, either
        if (const C_IntDifferenceArray* const chosen = mServer.GetServerChoice(); chosen && chosen->GetCount() > 0)
            row = (*chosen)[0];
    }
    C_Gui_TabField* const cell = mGrid.GetField(former.cell.column, mGrid.RowToDisplay(row));
    if (cell && cell != mGrid.GetSelection().GetCurrent())
        mGrid.GetSelection().SetCurrent(former.cell.column, cell->GetRow(), {.makeVisible = false, .select = false});
    mGrid.GetEdit().GoOn(cell);
}

void C_UserPlace::MoveClicks()
{
    const std::map<int32_t, int32_t> seen = std::exchange(mSeen, {});
    if (!seen.empty())
        platform::MoveWaitingClicks(mGrid.m_hWnd, [&](POINT point) -> std::optional<LONG> {
            mGrid.RecalcLayout();
            const auto below = seen.upper_bound(point.y);
            const auto [edge, row] =
                below == seen.begin() ? std::pair<const int32_t, int32_t>(-1, -1) : *std::prev(below);
            const int32_t now = mGrid.GetRowScreenPosition(mGrid.RowToDisplay(mRows.Find(row)));
            if (row < 0 ? mGrid.RowFromY(point.y) < 0 : now == edge)
                return 0;
            return now < 0 ? std::nullopt : std::optional<LONG>(now - edge);
        });
}

} // namespace client
