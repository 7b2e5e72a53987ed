/*
 * Moves clicks that still wait in the queue along with the rows they were aimed at. Note records
 * the edges and numbers of the visible rows, Follow hands the new rows to mRows, and MoveClicks
 * shifts the clicks and forgets the picture. A filled mSeen means that a picture is pending.
 */
#include "table_elements/seen_rows.h"

#include "platform/window/typed_ahead.h"

namespace client {

void C_SeenRows::Note(const S_ListRows& rows)
{
    std::vector<int32_t> all;
    const CRect& area = mGrid.GetDataRect();
    mSeen = {{INT32_MAX, {0, -1}}}; // below the last row there is none
    for (int32_t y = area.top, place; y < area.bottom && (place = mGrid.RowFromY(y)) >= 0;) {
        const int32_t edge = mGrid.FindRowY(place).value_or(y);
        y = edge + mGrid.GetPositions().GetPitch(place);
        // Keyed by the lower edge, so upper_bound finds the row around a point: with edges at 40
        // and 60, y = 40 belongs to the row that ends at 60.
        mSeen[y] = {edge, all.emplace_back(mGrid.DisplayToRow(place))};
    }
    mRows = C_MovedRows(rows, all);
}

void C_SeenRows::NoteOrder(const S_ListRows& rows)
{
    if (!mSeen.empty())
        return;
    Note(rows);
    Follow(rows);
}

void C_SeenRows::MoveClicks()
{
    const std::map<int32_t, S_Row> seen = std::exchange(mSeen, {});
    if (!seen.empty())
        platform::MoveWaitingClicks(mGrid.m_hWnd, [&](POINT point) -> std::optional<LONG> {
            mGrid.RecalcLayout();
            const auto [edge, number] = seen.upper_bound(point.y)->second;
            if (!mGrid.GetDataRect().PtInRect(CPoint(point)) || (number < 0 && mGrid.RowFromY(point.y) < 0))
                return 0; // on no row, neither then nor now
            const int32_t place = mGrid.RowToDisplay(mRows.Find(number));
            const std::optional<int32_t> now = mGrid.FindRowY(place);
            point.y += now.value_or(edge) - edge;
            if (!now || !mGrid.GetDataRect().PtInRect(CPoint(point)) || mGrid.RowFromY(point.y) != place)
                return std::nullopt; // it is gone, or a caption or a fixed row covers it
            // A row that went from 40 to 100 moves its clicks by 60.
            return *now - edge;
        });
}

LRESULT C_SeenRows::Work(const std::function<S_ListRows()>& getRows, const std::function<LRESULT()>& work)
{
    const HWND window = mGrid.m_hWnd;
    const bool isNoted = !mSeen.empty(); // for the server's changes or for other input
    if (isNoted || !platform::HasWaitingClicks(window))
        return work();
    Note(getRows());
    const LRESULT result = work();
    // The work may have destroyed the window, hence the handle copied beforehand.
    if (platform::IsWindow(window)) {
        Follow(getRows());
        MoveClicks();
    }
    return result;
}

} // namespace client
