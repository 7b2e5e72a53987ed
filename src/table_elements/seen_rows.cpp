#include "table_elements/seen_rows.h"

#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace client {

void C_SeenRows::Note(const S_ListRows& rows)
{
    mSeen = {{INT32_MIN, -1}};
    std::vector<int32_t> all;
    const int32_t lastFixed = mGrid.GetRowHeights().GetLastFixedRow(), last = mGrid.GetScroll().GetLastVisibleRow();
    const int32_t first = std::max(mGrid.GetScroll().GetFirstScrolledRow(), 0);
    for (int32_t place = lastFixed < 0 ? first : 0; place <= last; place = place == lastFixed ? first : place + 1) {
        const int32_t edge = mGrid.GetRowScreenPosition(place);
        mSeen[edge] = all.emplace_back(mGrid.DisplayToRow(place));
        mSeen[edge + mGrid.GetPositions().GetPitch(place)] = -1;
    }
    mRows = C_MovedRows(rows, all);
}

void C_SeenRows::MoveClicks()
{
    const std::map<int32_t, int32_t> seen = std::exchange(mSeen, {});
    if (!seen.empty())
        platform::MoveWaitingClicks(mGrid.m_hWnd, [&](POINT point) -> std::optional<LONG> {
            mGrid.RecalcLayout();
            if (!mGrid.GetDataRect().PtInRect(CPoint(point))) // on the captions or a bar
                return 0;
            const auto [edge, row] = *std::prev(seen.upper_bound(point.y));
            const std::optional<int32_t> now = mGrid.FindRowY(mGrid.RowToDisplay(mRows.Find(row)));
            if (!now && (row >= 0 || mGrid.RowFromY(point.y) >= 0))
                return std::nullopt;
            return now.value_or(edge) - edge;
        });
}

} // namespace client
