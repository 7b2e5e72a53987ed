// What the mouse does to a table.
#include "table/grid.h"

#include "table/button_stamps.h"
#include "table/tree_stamp.h"

#include "base/process/input_state.h"

#include "platform/system/system_values.h"

#include <cstdlib>

namespace client {

bool C_Gui_Table::IsInHeader(const CPoint& point) const
{
    return point.y < mDataRect.top || mHeader.IsActive();
}

void C_Gui_Table::SetTableCursor(HCURSOR cursor)
{
    mCursor = cursor;
    if (mCursor)
        SetCursor(mCursor);
}

void C_Gui_Table::SetCursorShape(UINT id)
{
    SetTableCursor(id ? LoadCursor(0, id) : 0);
}

BOOL C_Gui_Table::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    if (!mCursor || (window != this && !dynamic_cast<C_Gui_TableWnd*>(window)))
        return CWnd::OnSetCursor(window, hitTest, message);
    SetCursor(mCursor);
    return TRUE;
}

int32_t C_Gui_Table::UpdateHotCell()
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    const bool isInside = mDataRect.PtInRect(point);
    mHotRow = isInside ? RowFromY(point.y) : -1;
    mHotColumn = mHotRow < 0 ? -1 : mHeader.ColumnFromX(point.x);
    return mHotRow;
}

void C_Gui_Table::OnMouseMove(UINT flags, CPoint point)
{
    constexpr UINT kHoverTime = 250;
    CWnd::OnMouseMove(flags, point);
    SetTimer(kHoverTimer, kHoverTime);
    const int32_t formerRow = mHotRow;
    const int32_t formerColumn = mHotColumn;
    UpdateHotCell();
    if (mHotRow != formerRow || mHotColumn != formerColumn) {
        // The table is painted again only if something looks different under the mouse.
        if (IsPlainRgb(colours.hotBack) || IsPlainRgb(colours.hotText))
            Invalidate();
        for (int32_t column = 1; column < GetColumnCount(); ++column) {
            if (GetColumn(column)->GetStamp().IsImage()) {
                InvalidateCell(column, formerRow);
                InvalidateCell(column, mHotRow);
            }
        }
    }
    if ((options.headerTracking != 0 || IsInHeader(point)) && mHeader.OnMouseMove(flags, point))
        return;
    SetCursorShape(0);
    TrackCellButton(point, true, !(flags & MK_LBUTTON));
}

// The button is at the right end of the cell.
bool C_Gui_Table::IsOnCellButton(const C_Gui_TabField* cell, const CPoint& point) const
{
    C_Gui_TabStamp* stamp = cell ? &cell->GetStamp()->GetStampForField(cell) : nullptr;
    if (!stamp || !stamp->AsButtonStamp() || !cell->HasDatePart() || stamp->IsCellReadOnly(cell))
        return false;
    CRect button = GetCellRect(cell->GetColumn(), cell->GetRow());
    button.left = button.right - GetCellButtonWidth();
    return button.PtInRect(point);
}

// Handles the button of the current cell. Returns true while it is pressed.
bool C_Gui_Table::TrackCellButton(const CPoint& point, bool keep, bool release)
{
    C_Gui_TabField* cell = GetCurrentField();
    const bool was = cell && cell->Has(C_Gui_TabField::kButtonPressed);
    const bool now = !release && (was || !keep) && IsOnCellButton(cell, point);
    if (now != was) {
        cell->SetFlag(C_Gui_TabField::kButtonPressed, now);
        InvalidateCell(cell->GetColumn(), cell->GetRow());
    }
    return now;
}

// The marker opens and closes a group of equal values.
static bool IsOnGroupMarker(const C_Gui_Table& table, const C_Gui_TabField* cell, const CPoint& point)
{
    return cell && cell->Has(C_Gui_TabField::kGroupStart) &&
           point.x < table.GetCellRect(cell->GetColumn(), cell->GetRow()).left + GetGroupMarkerWidth();
}

void C_Gui_Table::OnLButtonDown(UINT flags, CPoint point)
{
    CWnd::OnLButtonDown(flags, point);
    if (!IsActive(point) || IsBusy())
        return;
    mbEditByClick = false;
    mbPressed = true;
    mPressPoint = point;
    mTypeAhead.Stop(true);
    RecalcLayout();
    if (IsInHeader(point) || (options.headerTracking != 0 && mHeader.GetResizeCandidate() >= 0)) {
        if (EndCellEdit(EditEnd::HeaderClicked)) {
            SetFocus();
            mHeader.OnLButtonDown(flags, point);
        }
        return;
    }
    const int32_t row = RowFromY(point.y);
    const int32_t column = IsInHeader(point) ? mHeader.ColumnFromX(point.x) : ColumnFromPoint(point);
    if (column < 0)
        return;
    // A click into the edited cell keeps the edit, except in a tree: there the editor covers all of the node's text.
    const bool isTree = mTreeStamp && mTreeStamp->GetColumnIndex() == column;
    const bool isEdited = GetEditedCell() && GetEditedCell() == GetField(column, row);
    if ((isEdited && !isTree) || !EndCellEdit(EditEnd::OtherCellClicked)) {
        if (isEdited && TrackCellButton(point, false, false))
            mEdit.Begin(0, true);
        return;
    }
    SetFocus();
    if (!IsRow(row)) {
        mGridSelection.PressBelowRows();
        return;
    }

    C_Gui_TabField* cell = GetField(column, row);
    // A click that opens a node does not select its row.
    const bool opensNode = isTree && mTreeStamp->HitTestNode(row, point.x) == C_Gui_TabStampTree::Part::Button;
    const bool togglesGroup = IsOnGroupMarker(*this, cell, point);
    mGridSelection.Press(column, row,
                         {.selectsRow = !opensNode,
                          .makeVisible = !cell || !cell->HasEmbeddedElements(),
                          .needsCurrent = isTree,
                          .opensList = options.allowsEditing && IsOnCellButton(cell, point)});
    if (togglesGroup)
        GetColumn(column)->GetStamp().ToggleGroup(*cell);
    if (isTree) {
        if (opensNode && mTreeStamp->SetExpanded(row, !mTreeStamp->IsExpanded(row), false))
            ClampTopRow();
    } else if (togglesGroup) {
        mbEditByClick = true; // an editor would cover the marker
    } else if (column > 0 && options.allowsEditing) {
        const bool pressed = TrackCellButton(point, false, false);
        const bool isCheckBox = cell && GetColumn(column)->GetStamp().GetStampForField(cell).IsCheckBox();
        if (pressed || isCheckBox)
            mbEditByClick = mEdit.Begin(0, pressed) || isCheckBox;
        else
            mbEditByClick = PressCell(point);
    }
    OnCellClick(column, row, point);
}

// The table may have scrolled or been sorted since the press, so the pressed row counts, not the one under the mouse.
// -1: it is gone.
static int32_t FindClickedRow(C_Gui_Table& table, const CPoint& press, const CPoint& point)
{
    const int32_t pressed = table.GetSelection().GetClicked().pressed;
    const bool isNear = std::abs(point.y - press.y) <= GetSystemMetrics(SM_CYDOUBLECLK);
    if (!isNear)
        return table.RowFromY(point.y);
    return table.IsRow(pressed) ? pressed : -1;
}

void C_Gui_Table::OnLButtonUp(UINT flags, CPoint point)
{
    CWnd::OnLButtonUp(flags, point);
    const bool wasPressed = std::exchange(mbPressed, false); // false: the press has closed a list and did not come here
    if (!IsActive(point) || IsBusy()) {
        if (mHeader.IsActive())
            mHeader.CancelDrag(); // otherwise the header would keep the mouse captured
        return;
    }
    if (mHeader.IsActive()) {
        mHeader.OnLButtonUp(flags, point);
        return;
    }
    TrackCellButton(point, true, true);
    ReleaseCell();
    if (point.y < mDataRect.top)
        return;
    const int32_t row = wasPressed ? FindClickedRow(*this, mPressPoint, point) : RowFromY(point.y);
    const int32_t column = IsInHeader(point) ? mHeader.ColumnFromX(point.x) : ColumnFromPoint(point);
    mGridSelection.Release(column, row);
    if (!wasPressed || !mGridSelection.IsCurrent(column, row) || mGridSelection.GetClicked().pressed != row ||
        column <= 0 || mbEditByClick || !options.allowsEditing || IsCtrlDown() || IsShiftDown())
        return;
    if (mTreeStamp && mTreeStamp->GetColumnIndex() == column && !mTreeStamp->IsTextAt(row, point.x))
        return;
    if (!GetColumn(column)->GetStamp().GetStampForField(GetCurrentField()).IsCheckBox())
        mEdit.Begin(0, false);
}

// Small buttons in a cell act at once, and again and again while they are held.
bool C_Gui_Table::PressCell(const CPoint& point)
{
    constexpr UINT kFirst = 400, kNext = 60; // in milliseconds: before the first repetition, and between the next ones
    C_Gui_TabField* cell = GetCurrentField();
    C_Gui_TabStamp* stamp = cell ? &cell->GetStamp()->GetStampForField(cell) : nullptr;
    if (!stamp || stamp->IsCellReadOnly(cell) ||
        !stamp->OnCellPressed(*cell, GetCellRect(cell->GetColumn(), cell->GetRow()), point))
        return false;
    SetTimer(kPressTimer, std::exchange(mbCellPressed, true) ? kNext : kFirst);
    return true;
}

void C_Gui_Table::ReleaseCell()
{
    if (!std::exchange(mbCellPressed, false))
        return;
    KillTimer(kPressTimer);
    if (C_Gui_TabField* cell = GetCurrentField())
        cell->GetStamp()->GetStampForField(cell).OnCellReleased(*cell);
}

void C_Gui_Table::OnLButtonDblClk(UINT flags, CPoint point)
{
    CWnd::OnLButtonDblClk(flags, point);
    if (!IsActive(point) || IsBusy())
        return;
    const int32_t column = IsInHeader(point) ? mHeader.ColumnFromX(point.x) : ColumnFromPoint(point);
    if (!IsInHeader(point) && IsOnGroupMarker(*this, GetField(column, RowFromY(point.y)), point))
        return OnLButtonDown(flags, point); // the second of two quick clicks opens what the first has closed
    if (!IsInHeader(point)) {
        mbPressed = true; // the release opens the editor, as after a single click
        const int32_t row = FindClickedRow(*this, mPressPoint, point);
        const bool isCell = column >= 0 && row >= 0;
        OnDoubleClick(isCell ? column : -1, isCell ? row : -1, point);
        return;
    }
    const int32_t line = mHeader.LineFromY(point.y);
    if (const int32_t border = mHeader.FindResizeCandidate(point); border >= 0)
        mHeader.FitColumn(border);
    else if (column >= 0 && line >= 0 && mHeader.GetEntry(column)->lines[static_cast<size_t>(line)].isEditable)
        mHeader.BeginCaptionEdit(column, line, true);
    else {
        mHeader.BeginPress(point); // the user may drag the column right after a click
        OnDoubleClick(-1, -1, point);
    }
}

void C_Gui_Table::OnRButtonDown(UINT flags, CPoint point)
{
    CWnd::OnRButtonDown(flags, point);
    if (!IsActive(point))
        return;
    mTypeAhead.Stop(true);
    EndCellEdit(EditEnd::RightClicked);
    SetFocus();
    RecalcLayout();
    const int32_t column = IsInHeader(point) ? mHeader.ColumnFromX(point.x) : ColumnFromPoint(point);
    if (IsInHeader(point)) {
        if (mHeader.IsMoving()) {
            mHeader.CancelColumnMove();
            return;
        }
        OnHeaderClick(column, -1, point, -1);
        OnContextMenu(column, -1, point);
        return;
    }
    const int32_t row = RowFromY(point.y);
    mGridSelection.PressRight(column, row);
    OnContextMenu(column, row, point);
}

void C_Gui_Table::OnRButtonUp(UINT flags, CPoint point)
{
    CWnd::OnRButtonUp(flags, point);
    mGridSelection.ReleaseRight(RowFromY(point.y));
}

void C_Gui_Table::OnCaptureChanged(CWnd* next)
{
    CWnd::OnCaptureChanged(next);
    mHeader.OnCaptureLost();
}

void C_Gui_Table::OnEnterMenuLoop(BOOL popup)
{
    CWnd::OnEnterMenuLoop(popup);
    mGridSelection.StopWaiting();
}

} // namespace client
