#include "table_elements/user_place.h"

#include "base/process/input_state.h"

#include "platform/system/clock.h"

#include <algorithm>
#include <numeric>

namespace client {

// --- The server changes rows ----------------------------------------------------------------------------------------

void C_UserPlace::Note()
{
    if (mFormer)
        return;
    S_Former former;
    std::vector<int32_t> rows{editedRow, click ? click->row : -1};
    const auto toRow = [&](int32_t place) { return rows.emplace_back(mGrid.DisplayToRow(place)); };
    former.putEnteredBack = mServer.NoteEntered(rows);
    std::ranges::transform(mGrid.GetSelectedRows(), std::back_inserter(former.selected), toRow);
    if (mGrid.GetCurrentCell(former.cell.column, former.cell.row))
        former.cell.row = toRow(former.cell.row);
    former.clicked = mGrid.GetSelection().GetClicked();
    former.clicked.Move(toRow);
    former.top = std::max(mGrid.GetTopRow(), 0);
    CPoint mouse;
    GetCursorPos(&mouse);
    mGrid.ScreenToClient(&mouse);
    if (std::ranges::max(rows) < 0 && former.top == 0 && !mGrid.GetDataRect().PtInRect(mouse)) // the user is elsewhere
        return mSeen.Forget();

    mGrid.GetEdit().LeaveCell(); // it may get the value of another row
    std::vector<int32_t> around;
    mSeen.AddRowsTo(around);
    const int32_t last = mGrid.GetLastVisibleRow();
    for (int32_t place = former.top; place <= last; ++place) {
        former.inView.push_back(mGrid.DisplayToRow(place));
        if (const int32_t edge = mGrid.GetRowScreenPosition(place); edge >= 0) {
            former.view[edge] = former.inView.back();
            former.view[edge + mGrid.GetPositions().GetPitch(place)] = C_SeenRows::kBelowRows; // unless one follows
        }
    }
    former.sawEnd = last == mGrid.GetRowCount() - 1;
    std::ranges::copy(former.inView, std::back_inserter(around));
    for (const int32_t row : rows) // the neighbours of a row tell whether it has gone
        around.insert(around.end(), {row - 1, row + 1});
    former.rows = S_NotedRows(mServer.GetRowKeys(), std::move(rows), std::move(around));
    if (GetTickCount() - mKnownSince < C_SeenRows::kReaction)
        former.rows.TakeKeys(mKnown, mKnownNow);
    else
        mKnownSince = GetTickCount();
    mFormer = std::move(former);
}

void C_UserPlace::Follow()
{
    std::optional<S_Former> former = std::exchange(mFormer, std::nullopt);
    if (!former)
        return;
    S_RowKeys keys = mServer.GetRowKeys();
    mKnown = std::move(former->rows);
    mKnownNow = FindRowsAgain(mKnown, keys);
    std::span<const int32_t> now = mKnownNow;
    std::vector<int32_t> formerPlaces(former->inView.size());
    std::iota(formerPlaces.begin(), formerPlaces.end(), former->top);
    const auto hasStayed = [&](int32_t row) { return FindIn(now, row) == row; };
    if (FindPlaces(former->inView, now) != formerPlaces || !std::ranges::all_of(mKnown.rows, hasStayed))
        mSeen.Add(former->view, now);
    if (mServer.SelectsRecords())
        return;
    // If the server has changed the clicked row and chosen another one, its choice is newer than the click.
    const C_IntDifferenceArray* const chosen = mServer.GetServerChoice();
    const bool isNewer = click && chosen && (chosen->GetCount() != 1 || (*chosen)[0] != FindIn(now, click->row));
    const bool hasIdentity = std::exchange(keys.isIdentity, keys.isIdentity || isNewer);
    FollowClicks(former->clicked, isNewer ? FindRowsAgain(mKnown, keys) : mKnownNow);
    former->putEnteredBack(now);
    const bool isTypingLost = mGrid.GetEditorWindow() && FindIn(now, former->cell.row) < 0;
    // In another table, the choice that the server knows stays. What the user has just done is not meant for it.
    std::vector<int32_t> all;
    const auto isGone = [&](int32_t row) { return FindIn(now, row) < 0; };
    if (!hasIdentity && !mServer.IsChoiceUnsent() && std::ranges::all_of(mKnown.rows, isGone)) {
        all.resize(static_cast<size_t>(mGrid.GetRowCount()));
        std::iota(all.begin(), all.end(), 0);
        now = all;
    }
    editedRow = FindIn(now, editedRow);
    FollowSelection(former->selected, now);
    FollowView(*former, FindPlaces(former->inView, now));
    FollowCell(former->cell, isTypingLost ? -1 : FindIn(now, former->cell.row));
}

void C_UserPlace::FollowClicks(S_ClickedRows clicked, std::span<const int32_t> now)
{
    clicked.Move([&](int32_t row) { return mGrid.RowToDisplay(FindIn(now, row)); });
    mGrid.GetSelection().SetClicked(clicked);
    if (!click || (click->row = FindIn(now, click->row)) >= 0)
        return;
    click.reset();
    mGrid.GetSelection().StopWaiting();
    mServer.DropClick();
}

std::vector<int32_t> C_UserPlace::FindPlaces(const std::vector<int32_t>& former, std::span<const int32_t> now) const
{
    std::vector<int32_t> places = FindAllIn(now, former);
    std::ranges::transform(places, places.begin(), [this](int32_t row) { return mGrid.RowToDisplay(row); });
    return places;
}

void C_UserPlace::FollowSelection(const std::vector<int32_t>& former, std::span<const int32_t> now)
{
    std::vector<int32_t> places = FindPlaces(former, now);
    std::ranges::sort(places);
    if (places != mGrid.GetSelectedRows()) {
        mGrid.ClearSelection();
        for (const int32_t place : places)
            mGrid.SelectRow(place);
    }
    if (FindAllIn(now, former) != former && !mServer.GetServerChoice())
        mGrid.OnSelectionChanged(true);
}

void C_UserPlace::FollowCell(const S_GridPlace& former, int32_t row)
{
    if (former.column < 0)
        return;
    const C_IntDifferenceArray* const chosen = mServer.GetServerChoice();
    const bool hasOtherChoice = chosen && chosen->GetCount() > 0;
    if (row < 0 && (mGrid.GetEditorWindow() || !hasOtherChoice)) {
        mGrid.GetEdit().GoOn(nullptr);
        mGrid.GetSelection().Lose(mGrid.RowToDisplay(former.row));
    }
    const int32_t place = mGrid.RowToDisplay(row < 0 && hasOtherChoice ? (*chosen)[0] : row);
    C_Gui_TabField* const cell = mGrid.GetField(former.column, place);
    if (cell && cell != mGrid.GetCurrentField())
        mGrid.SetCurrentCell(former.column, place, {.makeVisible = false, .select = false});
    if (row >= 0)
        mGrid.GetEdit().GoOn(cell);
}

// When rows come or go above those in view, these stay in their places, so that the user does not click one that has
// just moved under the mouse. When rows are sorted, he goes on to look at the same part of the table. Whoever looks at
// the beginning or the end sees what comes there.
void C_UserPlace::FollowView(const S_Former& former, const std::vector<int32_t>& places)
{
    const int32_t top = mGrid.GetTopRow();
    if (former.top == 0 || places.empty() || !std::ranges::is_sorted(places) || places.front() == top ||
        !mGrid.GetRow(places.front())->IsShown() || (former.sawEnd && places.front() < top))
        return;
    const int32_t offset = mGrid.GetTopRowOffset();
    mGrid.RecalcLayout();
    mGrid.SetTopRow(places.front(), true, offset);
    mGrid.ClampTopRow(); // the rows below may be fewer now
}

// --- The user presses a row -----------------------------------------------------------------------------------------

std::optional<CPoint> C_UserPlace::FindPressed(const CPoint& point, DWORD pressedAt)
{
    mShift = 0;
    const std::optional<C_SeenRows::S_Pressed> pressed =
        point.y < mGrid.GetDataRect().top ? std::nullopt : mSeen.Find(point.y, pressedAt);
    if (!pressed)
        return point;
    mGrid.RecalcLayout(); // rows may have moved since the last painting
    const int32_t place = mGrid.RowToDisplay(pressed->row);
    if (mGrid.GetRowScreenPosition(place) < 0)
        mGrid.EnsureCellVisible(-1, place); // it has been sorted out of sight
    if (const int32_t edge = mGrid.GetRowScreenPosition(place); edge >= 0) {
        mShift = edge + pressed->down - point.y;
        return CPoint(point.x, point.y + mShift);
    }
    if (!mGrid.EndCellEdit(EditEnd::OtherCellClicked))
        return {};
    const bool hasSelection = mGrid.GetSelection().GetCount() > 0 || mGrid.HasUnloadedSelection();
    if (hasSelection && !IsCtrlDown() && !IsShiftDown()) {
        mGrid.ClearSelection();
        mGrid.OnSelectionChanged(true);
    }
    mGrid.GetSelection().Lose(mGrid.GetTopRow());
    return {};
}

bool C_UserPlace::IsForEditor(const CPoint& point)
{
    const std::optional<C_SeenRows::S_Pressed> pressed = mSeen.Find(point.y, GetTickCount());
    const C_Gui_TabField* const edited = mGrid.GetEditedCell();
    return !pressed || !edited || mGrid.RowToDisplay(pressed->row) == edited->GetRow();
}

} // namespace client
