#include "table/selection.h"

#include "table/column_groups.h"
#include "table/grid.h"

#include "base/process/input_state.h"

#include "platform/system/clock.h"

#include <algorithm>

namespace client {

// --- Rows -----------------------------------------------------------------------------------------------------------

std::vector<int32_t> C_Gui_TabSelection::GetRows() const
{
    std::vector<int32_t> rows;
    for (int32_t row = mFirst; row < mTable.GetRowCount() && static_cast<int32_t>(rows.size()) < mCount; ++row) {
        if (mTable.IsRowSelected(row))
            rows.push_back(row);
    }
    return rows;
}

void C_Gui_TabSelection::Repaint(const std::vector<int32_t>& rows) const
{
    constexpr size_t kFew = 10;
    if (rows.size() > kFew)
        return mTable.Invalidate();
    for (const int32_t row : rows)
        mTable.InvalidateRow(row);
}

void C_Gui_TabSelection::Clear()
{
    const std::vector<int32_t> rows = GetRows();
    for (const int32_t row : rows) {
        mTable.GetRow(row)->SetFlag(C_Gui_TabRow::kSelected, false);
        if (mTable.HasSelectionFonts())
            mTable.GetRowHeights().MeasureRowAgain(row);
    }
    Repaint(rows);
    if (mCurrent)
        mTable.InvalidateRow(mCurrent->GetRow());
    mCount = 0;
    mFirst = mTable.GetRowCount();
    mCurrent = nullptr;
    mTable.OnSelectionCleared();
}

bool C_Gui_TabSelection::Select(int32_t row)
{
    return SetSelected(row, true, mTable.IsRowSelected(row));
}

bool C_Gui_TabSelection::SetSelected(int32_t row, bool selected, bool wasSelected, int32_t extra)
{
    if (!mTable.IsRow(row))
        return false;
    if (!selected && mCurrent && mCurrent->GetRow() == row)
        mCurrent = nullptr;
    mCount += int32_t{selected} - int32_t{mTable.IsRowSelected(row)};
    mFirst = selected ? std::min(mFirst, row) : mFirst;
    mTable.GetRow(row)->SetFlag(C_Gui_TabRow::kSelected, selected);
    if (mTable.HasSelectionFonts()) // the font of selected rows may give the row another height
        mTable.GetRowHeights().MeasureRowAgain(row);
    mTable.InvalidateRow(row);
    mTable.OnRowSelectionChanged(row, selected, wasSelected, extra);
    return selected != wasSelected;
}

void C_Gui_TabSelection::ForgetRowsFrom(int32_t row)
{
    for (; row < mTable.GetRowCount(); ++row)
        mCount -= mTable.IsRowSelected(row);
}

void C_Gui_TabSelection::SelectOnly(std::vector<int32_t> rows)
{
    std::ranges::sort(rows);
    if (rows == GetRows())
        return;
    Clear();
    for (const int32_t row : rows)
        Select(row);
}

bool C_Gui_TabSelection::SelectRange(int32_t from, int32_t to)
{
    bool changed = false;
    for (int32_t row = std::min(from, to); row <= std::max(from, to); ++row)
        changed |= Select(row);
    return changed;
}

static int32_t FindStart(std::optional<int32_t> anchor, int32_t clicked, int32_t without)
{
    if (!anchor)
        return without;
    return *anchor < 0 ? clicked : *anchor;
}

bool C_Gui_TabSelection::AreOnlySelected(int32_t from, int32_t to) const
{
    const auto [first, last] = std::minmax(from, to);
    if (mCount != last - first + 1 || mTable.HasUnloadedSelection())
        return false;
    int32_t row = first;
    while (row <= last && mTable.IsRowSelected(row))
        ++row;
    return row > last;
}

void S_ClickedRows::Move(const std::function<int32_t(int32_t row)>& placeOf)
{
    for (std::optional<int32_t>* anchor : {&ctrlAnchor, &shiftAnchor}) {
        if (*anchor && **anchor >= 0)
            *anchor = placeOf(**anchor);
    }
    for (int32_t* row : {&pressed, &currentAtPress}) // the button may still be down
        *row = *row < 0 ? -1 : placeOf(*row);
}

void C_Gui_TabSelection::OnRowsReordered(std::span<const int32_t> rowOfDisplay)
{
    mFirst = 0;
    mClicked.Move([rowOfDisplay](int32_t row) {
        const auto place = std::ranges::find(rowOfDisplay, row);
        return place == rowOfDisplay.end() ? -1 : static_cast<int32_t>(place - rowOfDisplay.begin());
    });
}

void C_Gui_TabSelection::SelectOnly(int32_t row, int32_t extra)
{
    const int32_t column = mCurrent && mCurrent->GetRow() == row ? mCurrent->GetColumn() : -1;
    Clear();
    SetSelected(row, true, false, extra);
    SetAnchors(row);
    if (column >= 0)
        mCurrent = mTable.GetField(column, row);
}

// --- The current cell -----------------------------------------------------------------------------------------------

S_GridPlace C_Gui_TabSelection::GetPlace() const
{
    return mCurrent ? S_GridPlace{mCurrent->GetColumn(), mCurrent->GetRow()} : S_GridPlace();
}

S_GridPlace C_Gui_TabSelection::GetUserPlace() const
{
    return mEmptyColumn ? S_GridPlace{mEmptyColumn->GetIndex(), mEmptyRow} : GetPlace();
}

void C_Gui_TabSelection::ComeTo(int32_t column, int32_t row, C_Gui_TabField* cell)
{
    mCurrent = cell;
    mEmptyColumn = cell ? nullptr : mTable.GetColumn(column);
    mEmptyRow = row;
}

bool C_Gui_TabSelection::IsCurrent(int32_t column, int32_t row) const
{
    return mCurrent && mCurrent->GetColumn() == column && mCurrent->GetRow() == row;
}

void C_Gui_TabSelection::ForgetCell(const C_Gui_TabField& cell)
{
    if (mCurrent == &cell)
        ComeTo(cell.GetColumn(), cell.GetRow(), nullptr);
    if (mReported == &cell)
        mReported = nullptr;
}

void C_Gui_TabSelection::ForgetColumn(int32_t column)
{
    if (const S_GridPlace place = GetUserPlace(); place.column == column) // what he types next is for no other column
        Lose({-1, place.row}, true);
    else if (mReported && mReported->GetColumn() == column)
        mReported = nullptr;
}

// Nobody sees that his row is gone, and types for another one, in a shorter time.
constexpr DWORD kPauseToSee = 500; // in ms

void C_Gui_TabSelection::Lose(const S_GridPlace& place, bool untilHeChooses)
{
    if (mCurrent)
        mTable.InvalidateCell(mCurrent->GetColumn(), mCurrent->GetRow());
    ComeTo(place.column, place.row, nullptr);
    mReported = nullptr;
    mLostRow = std::max(place.row, 0);
    mbLostUntilHeChooses = untilHeChooses;
    mLostUntil = GetTickCount() + kPauseToSee;
}

bool C_Gui_TabSelection::IsForLostRow()
{
    if (!mLostRow || (!mbLostUntilHeChooses && static_cast<int32_t>(GetMessageTime() - mLostUntil) > 0))
        return false;
    mLostUntil = GetMessageTime() + kPauseToSee;
    return true;
}

void C_Gui_TabSelection::OnFocus()
{
    if (std::exchange(mLostRow, std::nullopt)) // whoever comes to the table now was not there
        mEmptyColumn = nullptr;
    if (mCurrent)
        mReported = mCurrent;
}

void C_Gui_TabSelection::OnLeft()
{
    mEmptyColumn = nullptr;
    RememberColumn(-1);
    DropReported(false);
}

// In each selected row only the cell of that column may be marked.
void C_Gui_TabSelection::RememberColumn(int32_t column)
{
    if (std::exchange(mRememberedColumn, column) != column && mTable.options.remembersColumn)
        Repaint(GetRows());
}

void C_Gui_TabSelection::DropReported(bool byUser)
{
    if (const C_Gui_TabField* reported = std::exchange(mReported, nullptr))
        mTable.OnCurrentCellChanged(reported->GetColumn(), reported->GetRow(), -1, -1, byUser);
}

void C_Gui_TabSelection::FollowChoice(int32_t row, bool extends)
{
    mLostRow.reset();
    if (!IsShiftDown() || !extends)
        mClicked.shiftAnchor = row;
    if (!IsCtrlDown())
        mClicked.ctrlAnchor = row;
}

bool C_Gui_TabSelection::SelectUpTo(int32_t row)
{
    const int32_t former = mCurrent ? mCurrent->GetRow() : row;
    const int32_t from = mTable.options.allowsMultiSelection ? FindStart(mClicked.shiftAnchor, former, row) : row;
    const bool changes = !AreOnlySelected(from, row);
    if (changes) {
        Clear();
        SelectRange(from, row);
    }
    mClicked.shiftAnchor = from;
    return changes;
}

bool C_Gui_TabSelection::SetCurrent(int32_t column, int32_t row, const S_CurrentCellChange& how)
{
    if (!mTable.options.isInteractive)
        return false;
    if (column == -1 && row == -1) {
        DropReported(how.byUser);
        return false;
    }
    if (!mTable.GetColumn(column) || !mTable.IsRow(row))
        return false;
    const int32_t oldColumn = mReported ? mReported->GetColumn() : -1;
    const int32_t oldRow = mReported ? mReported->GetRow() : -1;
    if (column == 0) {
        if (mReported) {
            mTable.Invalidate();
            mTable.OnCurrentCellChanged(oldColumn, oldRow, how.announceColumn0 ? -1 : 0, -1, how.byUser);
            if (how.announceColumn0)
                mReported = nullptr;
        }
        return false;
    }
    if (mTable.options.remembersColumn)
        RememberColumn(column);
    if (how.select || how.byUser) // else the cell is only shown again
        FollowChoice(row, how.extends);
    C_Gui_TabField* cell = mTable.GetField(column, row);
    if (mCurrent != cell || mReported != cell) {
        if (mCurrent)
            mTable.InvalidateCell(mCurrent->GetColumn(), mCurrent->GetRow());
        if (mReported)
            mTable.InvalidateCell(oldColumn, oldRow);
        mTable.InvalidateCell(column, row);
    }
    if (how.select && (how.byUser || (!mTable.IsRowSelected(row) && !mTable.IsRowMarked(row)))) {
        const bool changed = SelectUpTo(row);
        mCurrent = cell;
        if (changed || column != oldColumn)
            mTable.OnSelectionChanged(true);
    }
    if (mTable.GetEdit().GetCell() && mTable.GetEdit().GetCell() != cell)
        mTable.GetEdit().End(EditEnd::CurrentCellMoved);
    ComeTo(column, row, cell);
    if (how.makeVisible && mTable.EnsureCellVisible(column, row))
        mTable.UpdateWindow();
    if (mReported == cell)
        return true;
    mReported = cell;
    mTable.OnCurrentCellChanged(oldColumn, oldRow, column, row, how.byUser);
    return true;
}

// The first selected row on the page, or else the first selected one, or the place of the row that has gone, or the top
// of the page.
void C_Gui_TabSelection::EnsureCurrent()
{
    if (mCurrent || mTable.GetRowCount() == 0 || mTable.GetColumnCount() < 2)
        return;
    const std::vector<int32_t> selected = GetRows();
    const int32_t top = std::max(mTable.GetScroll().GetFirstScrolledRow(), 0);
    const auto onPage = std::lower_bound(selected.begin(), selected.end(), top);
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    const int32_t last = std::min(mLostRow.value_or(mEmptyColumn ? mEmptyRow : top), mTable.GetRowCount() - 1);
    const int32_t without = std::max(positions.PrevShown(last + 1), positions.NextShown(-1));
    const int32_t first = selected.empty() ? without : selected.front();
    const int32_t row = onPage != selected.end() ? *onPage : first;
    SetCurrent(ChooseColumn(row), row, {.makeVisible = IsLost(), .announceColumn0 = true});
}

int32_t C_Gui_TabSelection::ChooseColumn(int32_t row) const
{
    if (mEmptyColumn)
        return mEmptyColumn->GetIndex();
    const int32_t first = NextVisibleColumn(0, 1);
    int32_t column = first;
    while (column >= 0 && !IsEditable(column, row))
        column = NextVisibleColumn(column, 1);
    return column < 0 ? first : column;
}

// Columns without a width hold what users need not see, such as keys.
bool C_Gui_TabSelection::IsVisible(int32_t column) const
{
    const C_Gui_TabHeader& header = mTable.GetHeader();
    return !header.GetEntry(column)->isHidden && header.GetColumnWidth(FindGroupStart(mTable, column)) > 0;
}

int32_t C_Gui_TabSelection::NextVisibleColumn(int32_t column, int32_t step) const
{
    do
        column += step;
    while (mTable.GetColumn(column) && !IsVisible(column));
    return column > 0 && column < mTable.GetColumnCount() ? column : -1;
}

bool C_Gui_TabSelection::IsEditable(int32_t column, int32_t row) const
{
    const C_Gui_TabField* cell = mTable.GetField(column, row);
    C_Gui_TabStamp& stamp = mTable.GetColumn(column)->GetStamp();
    return cell && stamp.GetStampForField(cell).IsEditable() && !stamp.IsCellReadOnly(cell);
}

bool C_Gui_TabSelection::HasEditableColumn() const
{
    for (int32_t i = 0; i < mTable.GetColumnCount() && !mTable.IsElementReadOnly(); ++i) {
        const C_Gui_TabStamp& stamp = mTable.GetColumn(i)->GetStamp();
        if (IsVisible(i) && stamp.IsEditable() && !stamp.isReadOnly && !mTable.IsColumnReadOnly(i))
            return true;
    }
    return false;
}

std::optional<S_GridPlace> C_Gui_TabSelection::FindNextEditable(const S_GridPlace& from, bool forward) const
{
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    if (NextVisibleColumn(0, 1) < 0 || positions.GetShownCount() == 0)
        return {};
    const auto [firstColumn, firstRow] = from;
    // Looks first for a cell that can be edited, then for any. If no column can be edited, no cell has to be asked.
    for (const bool acceptsAll : {!HasEditableColumn(), true}) {
        int32_t column = firstColumn;
        int32_t row = firstRow;
        const int64_t most = int64_t{mTable.GetColumnCount()} * (acceptsAll ? 2 : positions.GetShownCount() + 1);
        for (int64_t i = 0; i < most; ++i) {
            column = NextVisibleColumn(column, forward ? 1 : -1);
            if (column < 0) {
                row = forward ? positions.NextShown(row) : positions.PrevShown(row);
                if (row < 0)
                    row = forward ? positions.NextShown(-1) : positions.PrevShown(mTable.GetRowCount());
                column = forward ? NextVisibleColumn(0, 1) : NextVisibleColumn(mTable.GetColumnCount(), -1);
            }
            if (acceptsAll || IsEditable(column, row))
                return S_GridPlace{column, row};
            if (column == firstColumn && row == firstRow)
                break;
        }
    }
    return {};
}

// --- Clicks ---------------------------------------------------------------------------------------------------------

bool C_Gui_TabSelection::IsCheckBox(int32_t column) const
{
    return mTable.GetColumn(column) && mTable.GetColumn(column)->GetStamp().IsCheckBox();
}

void C_Gui_TabSelection::Press(int32_t column, int32_t row, const S_Press& how)
{
    mClicked.pressed = row;
    mClicked.currentAtPress = mCurrent ? mCurrent->GetRow() : -1;
    const bool changed = how.selectsRow && SelectByPress(column, row, how.opensList);
    SetCurrentByClick(column, row, how.makeVisible);
    if (changed && mCurrent && !mTable.IsRowSelected(mCurrent->GetRow()))
        mCurrent = nullptr;
    if (mCurrent || !how.needsCurrent)
        return;
    const std::vector<int32_t> selected = GetRows();
    mReported = nullptr;
    SetCurrent(column, selected.empty() ? row : selected.front(),
               {.makeVisible = false, .byUser = true, .announceColumn0 = true});
}

void C_Gui_TabSelection::PressCurrentRow()
{
    mClicked.pressed = mClicked.currentAtPress = mCurrent ? mCurrent->GetRow() : -1;
}

void C_Gui_TabSelection::PressBelowRows()
{
    mClicked.pressed = -1;
    RememberColumn(-1);
    DropReported(true);
}

void C_Gui_TabSelection::SetCurrentByClick(int32_t column, int32_t row, bool makeVisible)
{
    if (mTable.options.remembersColumn && mTable.options.allowsMultiSelection && mRememberedColumn >= 0)
        column = mRememberedColumn;
    SetCurrent(column, row, {.makeVisible = makeVisible, .select = false, .byUser = true, .announceColumn0 = true});
}

// Applies what a press changes at once. The rest waits for the release.
bool C_Gui_TabSelection::SelectByPress(int32_t column, int32_t row, bool opensList)
{
    if (!mTable.IsRow(row) || (column == 0 && mTable.IsRowSelected(row)))
        return true;
    bool changed = false;
    if (mTable.options.allowsMultiSelection) {
        changed = SelectAmongMany(column, row, opensList);
    } else if (mTable.IsRowSelected(row)) {
        mbWaits = IsCtrlDown() && !opensList;
    } else {
        SelectOnly(row, -1);
        changed = true;
    }
    if (changed || !mbWaits)
        mTable.OnSelectionChanged(changed);
    return changed;
}

bool C_Gui_TabSelection::SelectAmongMany(int32_t column, int32_t row, bool opensList)
{
    if (mCount == 0 || IsOnlySelected(row))
        RememberColumn(-1);
    const bool isCheckBox = IsCheckBox(column);
    const bool ctrl = IsCtrlDown() && !isCheckBox;
    const bool shift = IsShiftDown() && !isCheckBox;
    if (ctrl && shift) {
        const int32_t from = FindStart(mClicked.ctrlAnchor, row, row);
        mClicked.ctrlAnchor = row;
        return SelectRange(from, row);
    }
    if (ctrl && !opensList) {
        mbWaits = true;
        return false;
    }
    if (shift) {
        const int32_t from = FindStart(mClicked.shiftAnchor, row, 0);
        Clear();
        SelectRange(from, row);
        mClicked.shiftAnchor = from;
        return true;
    }
    RememberColumn(-1);
    if (mTable.IsRowSelected(row)) {
        mbWaits = !opensList && !(isCheckBox && mTable.options.allowsEditing);
        return false;
    }
    SelectOnly(row, -1);
    return true;
}

void C_Gui_TabSelection::Release(int32_t column, int32_t row)
{
    const bool waited = std::exchange(mbWaits, false);
    if (!mTable.IsRow(row) || !waited)
        return;
    const bool isCheckBox = IsCheckBox(column);
    bool changed = true;
    if (!mTable.options.allowsMultiSelection || (IsCtrlDown() && !isCheckBox)) {
        SetSelected(row, !mTable.IsRowSelected(row), mTable.IsRowSelected(row));
        SetAnchors(row);
    } else if (!IsShiftDown() || isCheckBox) {
        changed = !IsOnlySelected(row);
        SelectOnly(row, mCount);
    } else {
        changed = false;
    }
    mTable.OnSelectionChanged(changed);
    if (mCount == 0)
        SetAnchors({});
}

void C_Gui_TabSelection::PressRight(int32_t column, int32_t row)
{
    const bool keepsOthers = mTable.options.allowsMultiSelection && (IsCtrlDown() || IsShiftDown());
    if (mTable.IsRow(row) && !mTable.IsRowSelected(row) && !keepsOthers) {
        SelectOnly(row, -1);
        mTable.OnSelectionChanged(true);
    }
    SetCurrentByClick(column, row, true);
    mbWaits = mTable.options.allowsMultiSelection; // the release may still change the selection, unless a menu opens
}

void C_Gui_TabSelection::ReleaseRight(int32_t row)
{
    const bool waited = std::exchange(mbWaits, false);
    if (waited && mTable.options.allowsMultiSelection && IsShiftDown() && !IsCtrlDown() && mTable.IsRow(row) &&
        !IsOnlySelected(row)) {
        SelectOnly(row, -1);
        mTable.OnSelectionChanged(true);
    }
}

} // namespace client
