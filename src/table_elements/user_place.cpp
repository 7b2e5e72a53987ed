#include "table_elements/user_place.h"

#include "platform/system/clock.h"
#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace client {

// In this time, in ms, a server has sent all columns, even if it sends each one on its own.
constexpr uint64_t kOneChange = 1000;

void C_UserPlace::Note()
{
    if (mFormer)
        return;
    mSeen.clear();
    S_Former former;
    std::vector<int32_t> rows{editedRow, click ? click->row : -1};
    const auto toRow = [&](int32_t place) { return rows.emplace_back(mGrid.DisplayToRow(place)); };
    former.putEnteredBack = mServer.NoteEntered(rows);
    std::ranges::transform(mGrid.GetSelection().GetRows(), std::back_inserter(former.selected), toRow);
    std::ranges::sort(former.selected);
    if (mGrid.GetCurrentCell(former.cell.column, former.place))
        former.cell.row = toRow(former.place);
    former.clicked = mGrid.GetSelection().GetClicked();
    former.clicked.Move(toRow);
    former.top = std::max(mGrid.GetScroll().GetTopRow(), 0);
    CPoint mouse;
    GetCursorPos(&mouse);
    mGrid.ScreenToClient(&mouse);
    if (std::ranges::max(rows) < 0 && former.top == 0 && !mGrid.GetDataRect().PtInRect(mouse)) // the user is elsewhere
        return;

    mGrid.GetEdit().LeaveCell(); // it may get the value of another row
    const int32_t last = mGrid.GetScroll().GetLastVisibleRow();
    std::vector<int32_t> around;
    for (int32_t place = former.top; place <= last; ++place) {
        around.push_back(mGrid.DisplayToRow(place));
        if (mGrid.GetRow(place)->IsShown())
            mSeen[mGrid.GetRowScreenPosition(place)] = around.back();
    }
    former.sawEnd = last == mGrid.GetRowCount() - 1;
    for (const int32_t row : rows) // the neighbours of a row tell whether it has gone
        around.insert(around.end(), {row - 1, row + 1});
    if (GetTickCount64() < mKnownUntil)
        former.known.assign(static_cast<size_t>(mGrid.GetRowCount()), -1);
    for (size_t i = 0; !former.known.empty() && i < mKnownNow.size(); ++i) {
        if (const int32_t row = mKnownNow[i]; row >= 0 && row < mGrid.GetRowCount())
            former.known[static_cast<size_t>(row)] = static_cast<int32_t>(i);
    }
    const auto isNew = [&](int32_t row) { return row >= 0 && !mKnown.sought.contains(FindIn(former.known, row)); };
    if (former.known.empty() || std::ranges::any_of(rows, isNew)) {
        mKnownUntil = GetTickCount64() + kOneChange;
        mKnown = S_NotedRows(mServer.GetRowKeys(), std::move(rows), std::move(around));
        former.known.clear();
        mChosen = former.selected;
    } else if (former.selected != mChosenNow) { // otherwise a row that was gone may come back
        mChosen = FindAllIn(former.known, former.selected);
    }
    mFormer = std::move(former);
}

void C_UserPlace::Follow()
{
    const C_IntDifferenceArray* const chosen = mServer.GetServerChoice();
    const bool isServersChoice = !click && GetTickCount64() < mServersUntil;
    if (chosen && chosen->GetCount() > 0)
        mServersUntil = GetTickCount64() + kOneChange;
    const std::optional<S_Former> former = std::exchange(mFormer, std::nullopt);
    if (!former)
        return;
    S_RowKeys keys = mServer.GetRowKeys();
    const auto find = [&](const std::vector<int32_t>& knownNow) {
        std::vector<int32_t> now = former->known.empty() ? knownNow : former->known;
        for (size_t i = 0; i < former->known.size(); ++i)
            now[i] = FindIn(knownNow, now[i]);
        return now;
    };
    mKnownNow = FindRowsAgain(mKnown, keys);
    const std::vector<int32_t> now = find(mKnownNow);
    for (auto& [edge, row] : mSeen)
        row = FindIn(now, row);
    if (mServer.SelectsRecords())
        return;
    // What the server has chosen is meant for the new rows, and in another table, the choice that it knows stays. What
    // the user has just done is not meant for that.
    const bool stays =
        isServersChoice || (!keys.isIdentity && !mServer.IsChoiceUnsent() && FindAllIn(mKnownNow, mKnown.rows).empty());
    // If the server has changed the clicked row and chosen another one, its choice is newer than the click.
    const bool isNewer = click && chosen && (chosen->GetCount() != 1 || (*chosen)[0] != FindIn(now, click->row));
    keys.isIdentity |= isNewer;
    FollowClicks(former->clicked, isNewer ? find(FindRowsAgain(mKnown, keys)) : now);
    former->putEnteredBack(now);
    editedRow = FindIn(now, editedRow);
    mChosenNow = stays ? former->selected : FindAllIn(mKnownNow, mChosen);
    std::ranges::sort(mChosenNow);
    FollowSelection(former->selected);
    FollowView(*former);
    FollowCell(*former, stays && !mGrid.GetEdit().GetWindow() ? former->cell.row : FindIn(now, former->cell.row));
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

void C_UserPlace::FollowSelection(const std::vector<int32_t>& former)
{
    std::vector<int32_t> places = mChosenNow;
    std::ranges::transform(places, places.begin(), [this](int32_t row) { return mGrid.RowToDisplay(row); });
    std::ranges::sort(places);
    if (places != mGrid.GetSelection().GetRows()) {
        mGrid.GetSelection().Clear();
        for (const int32_t place : places)
            mGrid.GetSelection().Select(place);
    }
    if (mChosenNow != former && !mServer.GetServerChoice())
        mGrid.OnSelectionChanged(true);
}

void C_UserPlace::FollowCell(const S_Former& former, int32_t row)
{
    if (former.cell.column < 0)
        return;
    const C_IntDifferenceArray* const chosen = mServer.GetServerChoice();
    const bool hasOtherChoice = chosen && chosen->GetCount() > 0;
    if (row < 0 && (mGrid.GetEdit().GetWindow() || !hasOtherChoice)) {
        mGrid.GetEdit().GoOn(nullptr);
        mGrid.GetSelection().Lose(former.place);
    }
    const int32_t place = mGrid.RowToDisplay(row < 0 && hasOtherChoice ? (*chosen)[0] : row);
    C_Gui_TabField* const cell = mGrid.GetField(former.cell.column, place);
    if (cell && cell != mGrid.GetSelection().GetCurrent())
        mGrid.GetSelection().SetCurrent(former.cell.column, place, {.makeVisible = false, .select = false});
    if (row >= 0)
        mGrid.GetEdit().GoOn(cell);
}

// When rows come or go above those in view, these stay in their places, so that the user does not click one that has
// just moved under the mouse. When rows are sorted, he goes on to look at the same part of the table. Whoever looks at
// the beginning or the end sees what comes there.
void C_UserPlace::FollowView(const S_Former& former)
{
    std::vector<int32_t> places;
    for (const auto& [edge, row] : mSeen) {
        if (row >= 0)
            places.push_back(mGrid.RowToDisplay(row));
    }
    const int32_t top = mGrid.GetScroll().GetTopRow();
    if (former.top == 0 || places.empty() || !std::ranges::is_sorted(places) || places.front() == top ||
        !mGrid.GetRow(places.front())->IsShown() || (former.sawEnd && places.front() < top))
        return;
    const int32_t offset = mGrid.GetScroll().GetTopRowOffset();
    mGrid.RecalcLayout();
    mGrid.GetScroll().SetTopRow(places.front(), true, offset);
    mGrid.GetScroll().ClampTopRow(); // the rows below may be fewer now
}

void C_UserPlace::MoveClicks()
{
    const std::map<int32_t, int32_t> seen = std::exchange(mSeen, {});
    if (seen.empty())
        return;
    platform::MoveWaitingClicks(mGrid.m_hWnd, [&](POINT point) -> std::optional<LONG> {
        mGrid.RecalcLayout();
        const auto below = seen.upper_bound(point.y);
        if (below == seen.begin())
            return 0;
        const auto [edge, row] = *std::prev(below);
        const int32_t now = mGrid.GetRowScreenPosition(mGrid.RowToDisplay(row));
        return now < 0 && now != edge ? std::nullopt : std::optional<LONG>(now - edge);
    });
}

} // namespace client
