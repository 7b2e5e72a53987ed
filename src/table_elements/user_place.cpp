#include "table_elements/user_place.h"

#include "table/tree_stamp.h"
#include "table_elements/grid_services.h"
#include "table_elements/table.h"
#include "table_elements/tree_nodes.h"

#include "base/process/input_state.h"

#include "platform/window/presses.h"

#include <algorithm>
#include <numeric>

namespace client {

// The user has opened or closed the node.
static bool IsTurned(const C_Gui_TabFieldTableTreeNode& node)
{
    return node.isExpanded != static_cast<bool>(node.nodeFlags & C_Fe__TreeNode::kExpanded);
}

// --- The server changes rows ----------------------------------------------------------------------------------------

bool C_UserPlace::IsInUse() const
{
    constexpr DWORD kPauseToSee = 3000;
    int32_t column, rowUnderMouse;
    mTable.GetHotCell(column, rowUnderMouse);
    return (rowUnderMouse >= 0 || mTable.HasFocus()) &&
           (platform::IsUserActive() || GetTickCount() - mMovedAt < kPauseToSee);
}

void C_UserPlace::Note()
{
    if (mFormer)
        return;
    S_Former& former = mFormer.emplace(S_Former());
    std::vector<int32_t> rows{mTable.mLastEditedRow, click ? click->row : -1};
    mSeen.AddRowsTo(rows);
    const auto toRow = [&](int32_t place) { return rows.emplace_back(mTable.DisplayToRow(place)); };
    for (C_TableColumnElement* const column : mTable.mColumnElements)
        column->AddUnsentValues(former.entered);
    for (const S_EnteredValue& value : former.entered)
        rows.push_back(value.row);
    std::ranges::transform(mTable.GetSelectedRows(), std::back_inserter(former.selected), toRow);
    if (mTable.GetCurrentCell(former.cell.column, former.cell.row))
        former.cell.row = toRow(former.cell.row);
    mTable.GetEdit().LeaveCell(); // it may get the value of another row
    former.clicked = mTable.GetSelection().GetClicked();
    former.clicked.Move(toRow);
    const int32_t top = std::max(mTable.GetTopRow(), 0), last = mTable.GetLastVisibleRow();
    for (int32_t place = top; place <= last; ++place) {
        const int32_t row = toRow(place);
        if (top > 0)
            former.inView.push_back(row);
        if (const int32_t edge = mTable.GetRowScreenPosition(place); edge >= 0) {
            former.view[edge] = row;
            former.view[edge + mTable.GetPositions().GetPitch(place)] = C_SeenRows::kBelowRows; // unless one follows
        }
    }
    former.order = mTable.GetSortOrder().rowOfDisplay;
    former.sawEnd = last == mTable.GetRowCount() - 1;
    const C_Gui_TabStampTree* const tree = mTable.HasNodeCells() ? nullptr : mTable.GetTreeStamp();
    for (int32_t place = 0; tree && place < mTable.GetRowCount(); ++place) {
        C_Gui_TabFieldTableTreeNode* const node = tree->GetNode(place);
        if (node && IsTurned(*node))
            former.turnedNodes.emplace_back(toRow(place), node->nodeFlags, node->GetText());
    }
    // The neighbours of a row tell whether it has gone, and rows elsewhere how they can be told apart.
    const S_RowKeys keys = mTable.GetRowKeys();
    for (size_t i = rows.size(); i-- > 0;)
        rows.insert(rows.end(), {rows[i] - 1, rows[i] + 1});
    constexpr int32_t kMostElsewhere = 100;
    for (int32_t row = 0; row < keys.rows; row += keys.rows / kMostElsewhere + 1)
        rows.push_back(row);
    former.rows = S_NotedRows(keys, std::move(rows));
}

void C_UserPlace::Follow()
{
    std::optional<S_Former> former = std::exchange(mFormer, std::nullopt);
    if (!former)
        return;
    S_RowKeys keys = mTable.GetRowKeys();
    std::vector<int32_t> now = FindRowsAgain(former->rows, keys);
    const auto hasStayed = [&](int32_t row) { return FindIn(now, row) == row; };
    if (!std::ranges::all_of(former->rows.rows, hasStayed) || former->order != mTable.GetSortOrder().rowOfDisplay)
        mSeen.Add(former->view, now);
    if (mTable.SelectsRecords())
        return;
    // If the server has changed the clicked row and chosen another one, its choice is newer than the click.
    const C_IntDifferenceArray& chosen = mTable.mSelection;
    const bool isSame = click && chosen.GetCount() == 1 && chosen[0] == FindIn(now, click->row);
    const bool hasIdentity = std::exchange(keys.isIdentity, keys.isIdentity || (mTable.HasServerChosen() && !isSame));
    FollowClicks(former->clicked, keys.isIdentity ? FindRowsAgain(former->rows, keys) : now);
    if (mTable.GetTreeStamp())
        FollowNodes(*former, now);
    FollowEntered(*former, now);
    const bool isTypingLost = mTable.GetEditorWindow() && FindIn(now, former->cell.row) < 0;
    // In another table, the choice that the server knows stays. What the user has just done is not meant for it.
    if (!hasIdentity && !mTable.mUnsentSelection.IsThere() && std::ranges::count(now, -1) == std::ssize(now)) {
        now.resize(static_cast<size_t>(mTable.GetRowCount())); // nothing is known of former rows without columns
        std::iota(now.begin(), now.end(), 0);
    }
    mTable.mLastEditedRow = FindIn(now, mTable.mLastEditedRow);
    FollowSelection(former->selected, now);
    FollowView(*former, now);
    FollowCell(former->cell, isTypingLost ? -1 : FindIn(now, former->cell.row));
}

// Nodes that the user has opened or closed stay so, unless the server has sent other flags or another text for them.
void C_UserPlace::FollowNodes(const S_Former& former, std::span<const int32_t> now)
{
    C_Gui_TabStampTree* const tree = mTable.GetTreeStamp();
    bool hasChanged = false;
    for (const auto& [row, flags, text] : former.turnedNodes) {
        C_Gui_TabFieldTableTreeNode* const node = tree->GetNode(mTable.RowToDisplay(FindIn(now, row)));
        if (!node || node->nodeFlags != flags || node->GetText() != text || IsTurned(*node))
            continue;
        node->isExpanded = !node->isExpanded;
        hasChanged = true;
    }
    if (hasChanged)
        tree->RebuildTree();
}

// What the user has entered is newer than what the server knew when it sent its values.
void C_UserPlace::FollowEntered(const S_Former& former, std::span<const int32_t> now)
{
    for (const auto& [column, formerRow, value] : former.entered) {
        if (mTable.mColumnElements.IndexOf(column) < 0)
            continue;
        const int32_t row = FindIn(now, formerRow);
        if (C_Gui_TabField* const cell = mTable.GetField(column->GetGridIndex(), mTable.RowToDisplay(row))) {
            EnterRecordedValue(*cell, value);
            column->KeepValue(*cell);
        }
        // A waiting event has the former number, which may be that of another row now. So both are sent again.
        for (const int32_t one : {formerRow, row}) {
            if (row != formerRow)
                column->SendCellValue(mTable.RowToDisplay(one));
        }
    }
}

void C_UserPlace::FollowClicks(S_ClickedRows clicked, std::span<const int32_t> now)
{
    clicked.Move([&](int32_t row) { return mTable.RowToDisplay(FindIn(now, row)); });
    mTable.GetSelection().SetClicked(clicked);
    if (!click || (click->row = FindIn(now, click->row)) >= 0)
        return;
    click.reset();
    mTable.GetSelection().StopWaiting();
    mTable.mbSelectionDirty &= !mTable.HasServerChosen();
}

std::vector<int32_t> C_UserPlace::FindPlaces(const std::vector<int32_t>& former, std::span<const int32_t> now) const
{
    std::vector<int32_t> places = FindAllIn(now, former);
    std::ranges::transform(places, places.begin(), [this](int32_t row) { return mTable.RowToDisplay(row); });
    return places;
}

void C_UserPlace::FollowSelection(const std::vector<int32_t>& former, std::span<const int32_t> now)
{
    std::vector<int32_t> places = FindPlaces(former, now);
    std::ranges::sort(places);
    if (places != mTable.GetSelectedRows()) {
        mTable.ClearSelection();
        for (const int32_t place : places)
            mTable.SelectRow(place);
    }
    if (FindAllIn(now, former) != former && !mTable.HasServerChosen())
        mTable.OnSelectionChanged(true);
}

void C_UserPlace::FollowCell(const S_GridPlace& former, int32_t row)
{
    if (former.column < 0)
        return;
    const bool hasOtherChoice = mTable.HasServerChosen() && mTable.mSelection.GetCount() > 0;
    const bool isLost = row < 0 && (mTable.GetEditorWindow() || !hasOtherChoice);
    if (row < 0)
        mTable.GetEdit().GoOn(nullptr);
    if (isLost)
        mTable.GetSelection().Lose(mTable.RowToDisplay(former.row));
    const int32_t place = mTable.RowToDisplay(row < 0 && hasOtherChoice ? mTable.mSelection[0] : row);
    C_Gui_TabField* const cell = mTable.GetField(former.column, place);
    if (cell && cell != mTable.GetCurrentField())
        mTable.SetCurrentCell(former.column, place, {.makeVisible = false, .select = false});
    if (row >= 0)
        mTable.GetEdit().GoOn(cell);
}

// When rows come or go above those in view, these stay in their places, so that the user does not click one that has
// just moved under the mouse. When rows are sorted, he goes on to look at the same part of the table. Whoever looks at
// its end sees what comes there.
void C_UserPlace::FollowView(const S_Former& former, std::span<const int32_t> now)
{
    const std::vector<int32_t> places = FindPlaces(former.inView, now);
    const int32_t top = mTable.GetTopRow();
    if (places.empty() || !std::ranges::is_sorted(places) || places.front() == top ||
        !mTable.GetRow(places.front())->IsShown() || (former.sawEnd && places.front() < top))
        return;
    const int32_t offset = mTable.GetTopRowOffset();
    mTable.RecalcLayout();
    mTable.SetTopRow(places.front(), true, offset);
    mTable.ClampTopRow(); // the rows below may be fewer now
}

// --- The user presses a row -----------------------------------------------------------------------------------------

std::optional<CPoint> C_UserPlace::FindPressed(const CPoint& point, DWORD pressedAt)
{
    mShift = 0;
    const std::optional<C_SeenRows::S_Pressed> pressed =
        point.y < mTable.GetDataRect().top ? std::nullopt : mSeen.Find(point.y, pressedAt);
    if (!pressed)
        return point;
    mTable.RecalcLayout(); // rows may have moved since the last painting
    const int32_t place = mTable.RowToDisplay(pressed->row);
    if (mTable.GetRowScreenPosition(place) < 0)
        mTable.EnsureCellVisible(-1, place); // it has been sorted out of sight
    if (const int32_t edge = mTable.GetRowScreenPosition(place); edge >= 0) {
        mShift = edge + pressed->down - point.y;
        return CPoint(point.x, point.y + mShift);
    }
    if (!mTable.EndCellEdit(EditEnd::OtherCellClicked))
        return {};
    const bool hasSelection = mTable.GetSelection().GetCount() > 0 || mTable.HasUnloadedSelection();
    if (hasSelection && !IsCtrlDown() && !IsShiftDown()) {
        mTable.ClearSelection();
        mTable.OnSelectionChanged(true);
    }
    mTable.GetSelection().Lose(mTable.GetTopRow());
    return {};
}

bool C_UserPlace::IsForEditor(const CPoint& point)
{
    const std::optional<C_SeenRows::S_Pressed> pressed = mSeen.Find(point.y, GetTickCount());
    const C_Gui_TabField* const edited = mTable.GetEditedCell();
    return !pressed || !edited || mTable.RowToDisplay(pressed->row) == edited->GetRow();
}

} // namespace client
