#include "table_elements/user_place.h"

#include "table/cell_editor.h"
#include "table_elements/table.h"

#include "base/process/input_state.h"

#include "platform/window/typed_ahead.h"

#include <algorithm>
#include <numeric>

namespace client {

static int32_t FindIn(std::span<const int32_t> now, int32_t row)
{
    return row >= 0 && static_cast<size_t>(row) < now.size() ? now[static_cast<size_t>(row)] : -1;
}

// --- The server changes rows ----------------------------------------------------------------------------------------

bool C_UserPlace::IsWorthNoting() const
{
    constexpr int64_t kMostValues = 100'000; // comparing them takes 10 ms
    if (mTable.GetTreeStamp() || mTable.GetEditedCell() || click)
        return true;
    const bool isUsed = mTable.GetCurrentField() || mTable.GetSelection().GetCount() > 0 || mTable.HasUser() ||
                        platform::IsUserActive();
    return isUsed && int64_t{mTable.GetRowCount()} * mTable.GetColumnCount() <= kMostValues;
}

void C_UserPlace::Note()
{
    if (std::exchange(mbNoted, true) || !IsWorthNoting())
        return;
    const auto toRow = [this](int32_t place) { return mTable.DisplayToRow(place); };
    S_Former& former = mFormer.emplace(S_Former());
    former.keys = mTable.ReadRowKeys();
    std::ranges::transform(mTable.GetSelectedRows(), std::back_inserter(former.selected), toRow);
    if (mTable.GetCurrentCell(former.cell.column, former.cell.row))
        former.cell.row = toRow(former.cell.row);
    if (const auto* editor = dynamic_cast<const I_CellEditor*>(mTable.GetEditorWindow()))
        former.typing = editor->GetTyping(); // the cell may get the value of another row
    former.clicked = mTable.GetSelection().GetClicked();
    former.clicked.Move(toRow);
    const int32_t top = std::max(mTable.GetTopRow(), 0), last = mTable.GetLastVisibleRow();
    for (int32_t place = top; place <= last; ++place) {
        if (const int32_t edge = mTable.GetRowScreenPosition(place); edge >= 0) {
            former.view[edge] = toRow(place);
            former.view[edge + mTable.GetPositions().GetPitch(place)] = C_SeenRows::kBelowRows; // unless one follows
        }
    }
    former.order = mTable.GetSortOrder().rowOfDisplay;
    former.topRow = top > 0 ? toRow(top) : -1;
    former.topOffset = mTable.GetTopRowOffset();
    former.sawEnd = last == mTable.GetRowCount() - 1;
}

void C_UserPlace::LeaveCells()
{
    Note();
    if (mFormer)
        mFormer->areCellsNew = true;
    mTable.GetEdit().LeaveCell();
}

void C_UserPlace::Follow()
{
    mbNoted = false;
    std::optional<S_Former> former = std::exchange(mFormer, std::nullopt);
    if (!former)
        return;
    const S_RowKeys keys = mTable.ReadRowKeys();
    std::vector<int32_t> now = FindRowsAgain(former->keys, keys);
    const bool hasMoved = !std::ranges::all_of(now, [&](const int32_t& row) { return row == &row - now.data(); });
    if (hasMoved || former->order != mTable.GetSortOrder().rowOfDisplay)
        mSeen.Add(std::move(former->view), now);
    if (mTable.SelectsRecords())
        return;
    // If the server has changed the clicked row and chosen another one, its choice is newer than the click.
    former->keys.isIdentity |= mTable.HasServerChosen();
    FollowClicks(former->clicked, former->keys.isIdentity ? FindRowsAgain(former->keys, keys) : now);
    if (!hasMoved && !former->areCellsNew)
        return;
    const bool isTypingLost = former->typing && FindIn(now, former->cell.row) < 0;
    // In another table, the server's choice stays. Only what the user types or presses is not meant for it.
    if (!keys.isIdentity && std::ranges::all_of(now, [](int32_t row) { return row < 0; }))
        std::iota(now.begin(), now.begin() + std::min<ptrdiff_t>(std::ssize(now), mTable.GetRowCount()), 0);
    const int32_t row = isTypingLost ? -1 : FindIn(now, former->cell.row);
    if (row != former->cell.row || former->areCellsNew)
        mTable.GetEdit().Interrupt();
    FollowSelection(former->selected, now);
    FollowView(*former, now);
    FollowCell(*former, row);
}

void C_UserPlace::FollowClicks(S_ClickedRows clicked, std::span<const int32_t> now)
{
    clicked.Move([&](int32_t row) { return FindIn(now, row) < 0 ? -1 : mTable.RowToDisplay(FindIn(now, row)); });
    mTable.GetSelection().SetClicked(clicked);
    toldClick.row = FindIn(now, toldClick.row);
    if (!click)
        return;
    click->row = FindIn(now, click->row);
    if (click->row >= 0)
        return;
    click.reset();
    mTable.GetSelection().ForgetPress();
    mTable.mbSelectionDirty &= !mTable.HasServerChosen();
    platform::ReportMissedRow(); // the server may have chosen another one
}

void C_UserPlace::FollowSelection(const std::vector<int32_t>& former, std::span<const int32_t> now)
{
    std::vector<int32_t> places;
    for (const int32_t row : former) {
        if (const int32_t rowNow = FindIn(now, row); rowNow >= 0)
            places.push_back(mTable.RowToDisplay(rowNow));
    }
    std::ranges::sort(places);
    if (places != mTable.GetSelectedRows()) {
        mTable.ClearSelection();
        for (const int32_t place : places)
            mTable.SelectRow(place);
    }
    const bool isKnown = std::ranges::all_of(former, [&](int32_t row) { return FindIn(now, row) == row; });
    if (!isKnown && !mTable.HasServerChosen())
        mTable.OnSelectionChanged(true);
}

void C_UserPlace::FollowCell(const S_Former& former, int32_t row)
{
    if (former.cell.column < 0)
        return;
    if (row < 0) {
        if (mTable.HasFocus())
            platform::ReportUnseenTarget();
        if (!mTable.HasServerChosen() || mTable.mSelection.GetCount() == 0)
            return mTable.LoseCurrentCell(mTable.RowToDisplay(former.cell.row));
    }
    const int32_t place = mTable.RowToDisplay(row < 0 ? mTable.mSelection[0] : row);
    mTable.SetCurrentCell(former.cell.column, place, {.makeVisible = false, .select = false});
    if (former.typing && row >= 0 && (former.areCellsNew || row != former.cell.row))
        mTable.GetEdit().GoOn(*former.typing);
}

// Keeps the first row in view in its place, so that the user does not click one that has just moved under the mouse.
// Whoever looks at the end of a table sees what comes there.
void C_UserPlace::FollowView(const S_Former& former, std::span<const int32_t> now)
{
    const int32_t row = FindIn(now, former.topRow);
    const int32_t place = row < 0 ? -1 : mTable.RowToDisplay(row);
    if (!mTable.GetRow(place) || !mTable.GetRow(place)->IsShown() || place == mTable.GetTopRow() ||
        (former.sawEnd && place < mTable.GetTopRow()))
        return;
    mTable.RecalcLayout();
    mTable.SetTopRow(place, true, former.topOffset);
    mTable.ClampTopRow(); // the rows below may be fewer now
}

// --- The user presses a row -----------------------------------------------------------------------------------------

std::optional<CPoint> C_UserPlace::FindPressed(const CPoint& point, DWORD pressedAt)
{
    mShift = 0;
    if (point.y < mTable.GetDataRect().top)
        return point;
    mTable.RecalcLayout(); // rows may have moved since the last painting
    const auto edgeOf = [this](int32_t row) { return mTable.GetRowScreenPosition(mTable.RowToDisplay(row)); };
    if (const std::optional<int32_t> y = mSeen.FindNow(point.y, pressedAt, edgeOf)) {
        mShift = *y - point.y;
        return CPoint(point.x, *y);
    }
    platform::ReportMiss(); // no command reaches another row, as the choice is given up, too
    if (!mTable.EndCellEdit(EditEnd::OtherCellClicked))
        return {};
    const bool hasSelection = mTable.GetSelection().GetCount() > 0 || mTable.HasUnloadedSelection();
    if (hasSelection && !IsCtrlDown() && !IsShiftDown()) {
        mTable.ClearSelection();
        mTable.OnSelectionChanged(true);
    }
    toldClick.row = -1;
    mTable.LoseCurrentCell(mTable.GetTopRow());
    return {};
}

} // namespace client
