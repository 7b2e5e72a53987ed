// Selected rows and the current cell.
#include "table/grid.h"

#include "base/process/input_state.h"

#include <algorithm>

namespace client {

std::vector<int32_t> C_Gui_Table::GetSelectedRows() const
{
    std::vector<int32_t> rows;
    for (int32_t row = 0; row < GetRowCount() && static_cast<int32_t>(rows.size()) < mSelectedCount; ++row) {
        if (IsRowSelected(row))
            rows.push_back(row);
    }
    return rows;
}

void C_Gui_Table::ClearSelection()
{
    const std::vector<int32_t> rows = GetSelectedRows();
    for (const int32_t row : rows)
        mRows[static_cast<size_t>(row)].SetFlag(C_Gui_TabRow::kSelected, false);
    constexpr size_t kFew = 10;
    if (rows.size() > kFew)
        Invalidate();
    else
        std::ranges::for_each(rows, [this](int32_t row) { InvalidateRow(row); });
    if (mCurrentCell)
        InvalidateRow(mCurrentCell->GetRow());
    mSelectedCount = 0;
    mCurrentCell = nullptr;
    OnSelectionCleared();
}

bool C_Gui_Table::SelectRow(int32_t row)
{
    return IsRow(row) && SetRowSelected(row, true, IsRowSelected(row));
}

bool C_Gui_Table::SetRowSelected(int32_t row, bool selected, bool wasSelected, int32_t extra)
{
    if (!IsRow(row))
        return false;
    if (!selected && mCurrentCell && mCurrentCell->GetRow() == row)
        mCurrentCell = nullptr;
    mSelectedCount += int32_t{selected} - int32_t{IsRowSelected(row)};
    mRows[static_cast<size_t>(row)].SetFlag(C_Gui_TabRow::kSelected, selected);
    InvalidateRow(row);
    OnRowSelectionChanged(row, selected, wasSelected, extra);
    return selected != wasSelected;
}

bool C_Gui_Table::SelectRange(int32_t from, int32_t to)
{
    bool changed = false;
    for (int32_t row = std::min(from, to); row <= std::max(from, to); ++row)
        changed |= SelectRow(row);
    return changed;
}

void C_Gui_Table::SelectOnly(int32_t row, int32_t extra)
{
    ClearSelection();
    SetRowSelected(row, true, false, extra);
    SetSelectionAnchors(row);
}

// Selected rows may have a font of their own, and with it another height.
void C_Gui_Table::ReportSelectionChanged(bool send)
{
    if (options.selectionFonts[HasFocus() ? 0 : 1] != kNoTableFont)
        UpdateLayout();
    OnSelectionChanged(send);
}

// --- The current cell -----------------------------------------------------------------------------------------------

bool C_Gui_Table::GetCurrentCell(int32_t& column, int32_t& row) const
{
    column = mCurrentCell ? mCurrentCell->GetColumn() : -1;
    row = mCurrentCell ? mCurrentCell->GetRow() : -1;
    return mCurrentCell;
}

void C_Gui_Table::DropReportedCell(bool byUser)
{
    if (const C_Gui_TabField* reported = std::exchange(mReportedCell, nullptr))
        OnCurrentCellChanged(reported->GetColumn(), reported->GetRow(), -1, -1, byUser);
}

bool C_Gui_Table::SetCurrentCell(int32_t column, int32_t row, const S_CurrentCellChange& how)
{
    if (!options.isInteractive)
        return false;
    if (column == -1 && row == -1) {
        DropReportedCell(how.byUser);
        return false;
    }
    if (!GetColumn(column) || !IsRow(row))
        return false;
    const int32_t oldColumn = mReportedCell ? mReportedCell->GetColumn() : -1;
    const int32_t oldRow = mReportedCell ? mReportedCell->GetRow() : -1;
    if (column == 0) {
        if (mReportedCell) {
            Invalidate();
            OnCurrentCellChanged(oldColumn, oldRow, how.announceColumn0 ? -1 : 0, -1, how.byUser);
            if (how.announceColumn0)
                mReportedCell = nullptr;
        }
        return false;
    }
    if (options.remembersColumn)
        mRememberedColumn = column;
    if (!IsShiftDown())
        mShiftAnchor = row;
    if (!IsCtrlDown())
        mCtrlAnchor = row;
    C_Gui_TabField* cell = GetField(column, row);
    if (how.select && (how.byUser || (!IsRowSelected(row) && !IsRowMarked(row)))) {
        const std::vector<int32_t> former = GetSelectedRows();
        const bool isRange = options.allowsMultiSelection && mShiftAnchor >= 0;
        const int32_t from = isRange ? std::min(mShiftAnchor, GetRowCount() - 1) : row;
        if (former != std::vector<int32_t>{row} || from != row) {
            ClearSelection();
            SelectRange(from, row);
        }
        mCurrentCell = cell;
        const bool changed = GetSelectedRows() != former;
        if (changed || column != oldColumn)
            ReportSelectionChanged(true);
    }
    if (mEditedCell && mEditedCell != cell)
        EndCellEdit(false);
    if (mCurrentCell != cell || mReportedCell != cell) {
        if (mCurrentCell)
            InvalidateCell(mCurrentCell->GetColumn(), mCurrentCell->GetRow());
        if (mReportedCell)
            InvalidateCell(oldColumn, oldRow);
        InvalidateCell(column, row);
    }
    mCurrentCell = cell;
    if (how.makeVisible && EnsureCellVisible(column, row))
        UpdateWindow();
    if (mReportedCell == cell)
        return true;
    mReportedCell = cell;
    OnCurrentCellChanged(oldColumn, oldRow, column, row, how.byUser);
    return true;
}

// The first selected row on the page, or else the first selected one, or the top of the page.
void C_Gui_Table::EnsureCurrentCell(int32_t column)
{
    if (mCurrentCell || GetRowCount() == 0 || GetColumnCount() < 2)
        return;
    const std::vector<int32_t> selected = GetSelectedRows();
    const int32_t top = std::max(GetFirstScrolledRow(), 0);
    const auto onPage = std::lower_bound(selected.begin(), selected.end(), top);
    const int32_t row = onPage != selected.end() ? *onPage : selected.empty() ? top : selected.front();
    if (!GetColumn(column) || column == 0) {
        column = NextVisibleColumn(0, 1);
        for (int32_t i = column; i >= 0; i = NextVisibleColumn(i, 1)) {
            C_Gui_TabField* cell = GetField(i, row);
            if (cell && GetColumn(i)->GetStamp().GetStampForField(cell).IsEditable() &&
                !GetColumn(i)->GetStamp().IsCellReadOnly(cell)) {
                column = i;
                break;
            }
        }
    }
    SetCurrentCell(column, row, {.makeVisible = false, .announceColumn0 = true});
}

int32_t C_Gui_Table::NextVisibleColumn(int32_t column, int32_t step) const
{
    do
        column += step;
    while (mHeader.GetEntry(column) && mHeader.GetEntry(column)->isHidden);
    return column > 0 && column < GetColumnCount() ? column : -1;
}

bool C_Gui_Table::HasEditableColumn() const
{
    return !IsElementReadOnly() && std::any_of(mColumns.begin(), mColumns.end(), [&](const auto& column) {
        const C_Gui_TabStamp& stamp = column->GetStamp();
        return !column->GetEntry().isHidden && stamp.IsEditable() && !stamp.isReadOnly &&
               !IsColumnReadOnly(column->GetIndex());
    });
}

bool C_Gui_Table::MoveToNextEditableCell(bool forward, bool anyCell, bool byUser)
{
    if (NextVisibleColumn(0, 1) < 0 || mPositions.GetShownCount() == 0)
        return false;
    int32_t column, row;
    if (!GetCurrentCell(column, row)) {
        column = 0;
        row = std::max(mPositions.NextShown(-1), 0);
    }
    const int32_t firstColumn = column;
    const int32_t firstRow = row;
    // First for a cell that can be edited, then for any. Where no column has one, no cell has to be asked.
    for (const bool acceptsAll : {anyCell || !HasEditableColumn(), true}) {
        column = firstColumn;
        row = firstRow;
        const int64_t most = int64_t{GetColumnCount()} * (acceptsAll ? 2 : mPositions.GetShownCount() + 1);
        for (int64_t i = 0; i < most; ++i) {
            column = NextVisibleColumn(column, forward ? 1 : -1);
            if (column < 0) {
                row = forward ? mPositions.NextShown(row) : mPositions.PrevShown(row);
                if (row < 0)
                    row = forward ? mPositions.NextShown(-1) : mPositions.PrevShown(GetRowCount());
                column = forward ? NextVisibleColumn(0, 1) : mHeader.LastShownEntry();
            }
            C_Gui_TabField* cell = GetField(column, row);
            C_Gui_TabStamp& stamp = GetColumn(column)->GetStamp();
            const bool fits = cell && stamp.GetStampForField(cell).IsEditable() && !stamp.IsCellReadOnly(cell);
            if (acceptsAll || fits) {
                SetCurrentCell(column, row, {.byUser = byUser});
                return true;
            }
            if (column == firstColumn && row == firstRow)
                break;
        }
    }
    return false;
}

// --- Selecting by clicks --------------------------------------------------------------------------------------------

// What a press changes at once. Pressing a selected row waits for the release: it may begin a drag.
bool C_Gui_Table::SelectByClick(int32_t column, int32_t row)
{
    if (!IsRow(row) || (column == 0 && IsRowSelected(row)))
        return true;
    bool changed;
    if (options.allowsMultiSelection) {
        changed = SelectByClickInMany(column, row);
    } else if (IsRowSelected(row)) {
        mbToggleWaits = IsCtrlDown();
        changed = false;
    } else {
        SelectOnly(row, -1);
        changed = true;
    }
    if (changed || !mbToggleWaits)
        ReportSelectionChanged(changed);
    return changed;
}

bool C_Gui_Table::SelectByClickInMany(int32_t column, int32_t row)
{
    if (mSelectedCount == 0 || (mSelectedCount == 1 && IsRowSelected(row)))
        mRememberedColumn = -1;
    const bool isCheckBox = GetColumn(column) && GetColumn(column)->GetStamp().IsCheckBox();
    const bool ctrl = IsCtrlDown() && !isCheckBox;
    const bool shift = IsShiftDown() && !isCheckBox;
    if (ctrl && shift) {
        const int32_t from = mCtrlAnchor < 0 ? row : mCtrlAnchor;
        mCtrlAnchor = row;
        return SelectRange(from, row);
    }
    if (ctrl) {
        mbToggleWaits = true;
        return false;
    }
    if (shift) {
        const int32_t from = mShiftAnchor == -2 ? row : std::max(mShiftAnchor, 0);
        ClearSelection();
        SelectRange(from, row);
        mShiftAnchor = from;
        return true;
    }
    mRememberedColumn = -1;
    if (IsRowSelected(row)) {
        mbToggleWaits = !(isCheckBox && options.allowsEditing);
        return false;
    }
    SelectOnly(row, -1);
    return true;
}

void C_Gui_Table::FinishClick(int32_t column, int32_t row)
{
    const bool waited = std::exchange(mbToggleWaits, false);
    if (!IsRow(row) || !waited)
        return;
    const bool isCheckBox = GetColumn(column) && GetColumn(column)->GetStamp().IsCheckBox();
    bool changed = true;
    if (!options.allowsMultiSelection || (IsCtrlDown() && !isCheckBox)) {
        ToggleRowSelected(row);
        SetSelectionAnchors(row);
    } else if (!IsShiftDown() || isCheckBox) {
        const int32_t former = mSelectedCount;
        changed = former != 1 || !IsRowSelected(row);
        int32_t currentColumn, currentRow;
        GetCurrentCell(currentColumn, currentRow);
        SelectOnly(row, former);
        if (currentRow == row)
            mCurrentCell = GetField(currentColumn, row);
    } else {
        changed = false;
    }
    ReportSelectionChanged(changed);
    if (mSelectedCount == 0)
        SetSelectionAnchors(-1);
}

void C_Gui_Table::SelectByRightClick(int32_t row)
{
    const bool keepsOthers = options.allowsMultiSelection && (IsCtrlDown() || IsShiftDown());
    if (!IsRow(row) || IsRowSelected(row) || keepsOthers)
        return;
    C_Gui_TabField* current = mCurrentCell;
    SelectOnly(row, -1);
    if (current && current->GetRow() == row)
        mCurrentCell = current;
    ReportSelectionChanged(true);
}

} // namespace client
