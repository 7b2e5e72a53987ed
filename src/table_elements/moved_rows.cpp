// The server may insert, remove and sort rows while the user works in the table. What the user has selected, edits or
// presses then moves along with its row, and input that was made before is for the row that was seen there.
#include "table/cell_editor.h"
#include "table_elements/column_element.h"
#include "table_elements/table.h"

#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace client {

constexpr int32_t kBelowRows = -2; // in a view: there are no rows from here on

static std::vector<size_t> JoinColumns(const std::vector<std::vector<size_t>>& columns)
{
    constexpr size_t kFactor = 1'000'003;
    std::vector<size_t> rows(columns.empty() ? 0 : columns.front().size());
    for (const std::vector<size_t>& column : columns) {
        for (size_t row = 0; row < rows.size(); ++row)
            rows[row] = rows[row] * kFactor + column[row];
    }
    return rows;
}

// Whether the row can still be the same: one of its values is, or it had none.
static bool IsLike(const std::vector<std::vector<size_t>>& former, size_t row,
                   const std::vector<std::vector<size_t>>& now, size_t place)
{
    bool hadValues = false;
    for (size_t column = 0; column < former.size(); ++column) {
        if (former[column][row] != 0 && former[column][row] == now[column][place])
            return true;
        hadValues |= former[column][row] != 0;
    }
    return !hadValues;
}

// Returns the new number of each former row; -1: it is gone. A row of which only the values have changed has moved by
// `shift`.
std::vector<int32_t> C_Feme_Tabelle::FindRowsAgain(const RowKeys& formerColumns, const RowKeys& columnsNow,
                                                   int32_t shift)
{
    const std::vector<size_t> former = JoinColumns(formerColumns), now = JoinColumns(columnsNow);
    const auto above =
        static_cast<size_t>(std::mismatch(former.begin(), former.end(), now.begin(), now.end()).first - former.begin());
    const size_t between = std::min(former.size(), now.size()) - above;
    size_t below = 0;
    while (below < between && former[former.size() - 1 - below] == now[now.size() - 1 - below])
        ++below;

    std::vector<int32_t> rows(former.size(), -1);
    std::vector<bool> isTaken(now.size());
    const auto take = [&](size_t row, size_t place) {
        rows[row] = static_cast<int32_t>(place);
        isTaken[place] = true;
    };
    for (size_t row = 0; row < former.size(); ++row) {
        if (row < above)
            take(row, row);
        else if (row >= former.size() - below)
            take(row, row + now.size() - former.size());
    }
    // Between the rows that are the same at both ends, those are found that no other row resembles.
    const auto findUnique = [&](const std::vector<size_t>& before, const std::vector<size_t>& after) {
        struct S_Places
        {
            int before = 0;
            int after = 0;
            size_t row = 0;
        };
        std::map<size_t, S_Places> places;
        for (size_t row = above; row < former.size() - below; ++row)
            places[before[row]].before += rows[row] < 0;
        for (size_t row = above; row < now.size() - below; ++row) {
            if (!isTaken[row])
                places[after[row]] = {places[after[row]].before, places[after[row]].after + 1, row};
        }
        for (size_t row = above; row < former.size() - below; ++row) {
            const S_Places& place = places[before[row]];
            if (rows[row] < 0 && before[row] != 0 && place.before == 1 && place.after == 1)
                take(row, place.row);
        }
    };
    findUnique(former, now);
    // A row may have changed, too. If another one has its place now, its name or number tells where it is.
    for (size_t row = above; former.size() == now.size() && row < former.size() - below; ++row) {
        if (rows[row] < 0 && !isTaken[row] && IsLike(formerColumns, row, columnsNow, row))
            take(row, row);
    }
    for (size_t column = 0; column < formerColumns.size(); ++column)
        findUnique(formerColumns[column], columnsNow[column]);
    for (size_t row = above; row < former.size() - below; ++row) {
        // A place above the first row wraps round to one that does not exist.
        if (const size_t place = row + static_cast<size_t>(shift);
            rows[row] < 0 && place < now.size() && !isTaken[place])
            take(row, place);
    }
    return rows;
}

C_Feme_Tabelle::RowKeys C_Feme_Tabelle::ReadRowKeys() const
{
    RowKeys keys;
    for (const C_TableColumnElement* column : mColumnElements)
        keys.push_back(column->ReadValueKeys(GetRowCount()));
    return keys;
}

// What the user has typed is newer, so it stays if the row is still the same. Only the end of the exchange tells that.
void C_Feme_Tabelle::ShowNewEditedValue()
{
    if (!mFormerRows || !GetEdit().GetStamp()->HasEditorInput())
        GetEdit().RefreshEditor();
}

// The new rows are seen only at the end of the exchange, which may take long. Until then, the user clicks on the former
// ones. Nobody does so who was not at the table and did nothing lately.
void C_Feme_Tabelle::NoteRows()
{
    constexpr int64_t kMostValues = 100'000; // comparing them takes 10 ms
    const bool isAtWork = mClick || HasUser() || platform::IsUserActive();
    if (std::exchange(mbRowsNoted, true) || GetTreeStamp() ||
        !(GetEditedCell() || (isAtWork && int64_t{GetRowCount()} * GetColumnCount() <= kMostValues)))
        return;
    S_FormerRows& former = mFormerRows.emplace();
    former.firstNumber = options.rowNumberOffset;
    former.keys = ReadRowKeys();
    for (const int32_t place : GetSelectedRows())
        former.selected.push_back(DisplayToRow(place));
    int32_t place;
    if (GetCurrentCell(former.column, place))
        former.row = DisplayToRow(place);
    if (const auto* editor = dynamic_cast<const I_CellEditor*>(GetEditorWindow()))
        former.typing = editor->GetTyping(); // the cell may get the value of another row
    for (place = std::max(GetTopRow(), 0); place <= GetLastVisibleRow(); ++place)
        former.inView[GetRowScreenPosition(place)] = DisplayToRow(place);
    if (IsRow(--place))
        former.inView[GetRowScreenPosition(place) + GetPositions().GetPitch(place)] = kBelowRows;
}

void C_Feme_Tabelle::FindMovedRows()
{
    mbRowsNoted = false;
    if (std::optional<S_FormerRows> former = std::exchange(mFormerRows, std::nullopt))
        FindMovedRows(*former);
}

void C_Feme_Tabelle::FindMovedRows(S_FormerRows& former)
{
    const RowKeys keys = ReadRowKeys();
    if (keys.size() != former.keys.size())
        return; // the user sees another table
    std::vector<int32_t> rows = FindRowsAgain(former.keys, keys, former.firstNumber - options.rowNumberOffset);
    if (former.typing && former.row >= 0) {
        const auto row = static_cast<size_t>(former.row);
        if (rows[row] >= 0 && !IsLike(former.keys, row, keys, static_cast<size_t>(rows[row])))
            rows[row] = -1; // nobody goes on typing in a row in which all is new
    }
    const auto isSame = [&rows](const int32_t& row) { return row == &row - rows.data(); };
    if (std::ranges::all_of(rows, isSame))
        return;
    mRowsNow = std::move(rows);
    constexpr size_t kMostViews = 30; // so many may pass while a click waits
    if (mFormerViews.size() == kMostViews)
        mFormerViews.erase(mFormerViews.begin());
    mFormerViews.push_back({std::move(former.inView), GetTickCount()});
    for (S_FormerView& view : mFormerViews) {
        for (auto& [top, row] : view.rows)
            row = row == kBelowRows ? row : GetRowNow(row);
    }
    FollowRows(former);
}

void C_Feme_Tabelle::FollowRows(const S_FormerRows& former)
{
    const int32_t row = GetRowNow(former.row);
    if (row != former.row)
        GetEdit().Interrupt();
    FollowSelectedRows(former.selected);
    FollowPress();
    if (row >= 0)
        SetCurrentCell(former.column, RowToDisplay(row), {.makeVisible = false, .select = false});
    else if (former.row >= 0 && HasFocus())
        platform::ReportUnseenTarget();
    if (row < 0 && former.typing && !(mPending & kSelectionArrived))
        LoseCurrentCell();
    if (row >= 0 && row != former.row && former.typing)
        GetEdit().GoOn(*former.typing);
}

int32_t C_Feme_Tabelle::GetRowNow(int32_t row) const
{
    const auto index = static_cast<size_t>(row);
    return index < mRowsNow.size() ? mRowsNow[index] : -1;
}

void C_Feme_Tabelle::FollowSelectedRows(const std::vector<int32_t>& former)
{
    if (std::ranges::all_of(former, [this](int32_t row) { return GetRowNow(row) == row; }))
        return;
    const bool isReplaced = mPending & kSelectionArrived; // the server has chosen other rows anyway
    if (isReplaced && std::ranges::all_of(former, [this](int32_t row) { return GetRowNow(row) < 0; }))
        return; // the current cell shows in which column the server's choice gets its frame
    ClearSelection();
    for (const int32_t row : former) {
        if (GetRowNow(row) >= 0)
            SelectRow(RowToDisplay(GetRowNow(row)));
    }
    if (!isReplaced)
        OnSelectionChanged(true);
}

void C_Feme_Tabelle::FollowPress()
{
    std::vector<int32_t> formerPlaces(static_cast<size_t>(GetRowCount()), -1);
    for (int32_t row = 0; row < static_cast<int32_t>(mRowsNow.size()); ++row) {
        if (GetRowNow(row) >= 0)
            formerPlaces[static_cast<size_t>(RowToDisplay(GetRowNow(row)))] = RowToDisplay(row);
    }
    GetSelection().OnRowsReordered(formerPlaces);
    if (!mClick || mClick->row < 0)
        return;
    mClick->row = GetRowNow(mClick->row);
    if (mClick->row >= 0)
        return;
    mClick.reset();
    GetSelection().ForgetPress();
    if (mPending & kSelectionArrived)
        mbSelectionDirty = false;
    platform::ReportMissedRow();
}

std::optional<CPoint> C_Feme_Tabelle::FindPointNow(const CPoint& point, DWORD pressedAt)
{
    const DWORD seenAt = pressedAt - static_cast<DWORD>(platform::kReaction);
    std::erase_if(mFormerViews, [&](const S_FormerView& view) { return static_cast<int32_t>(view.end - seenAt) <= 0; });
    if (mFormerViews.empty() || point.y < GetDataRect().top)
        return point;
    const std::map<int32_t, int32_t>& rows = mFormerViews.front().rows;
    const auto below = rows.upper_bound(point.y);
    if (below == rows.begin())
        return point;
    const auto [top, row] = *std::prev(below);
    if (row == kBelowRows)
        return point;
    const int32_t topNow = row < 0 ? -1 : GetRowScreenPosition(RowToDisplay(row));
    if (topNow >= 0)
        return CPoint(point.x, point.y - top + topNow);
    platform::ReportMissedRow(); // the user's next input was meant for that row, too
    return {};
}

} // namespace client
