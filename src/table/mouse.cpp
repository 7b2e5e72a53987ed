/*
 * Turns mouse messages into actions on the header, the selection, the editor and the buttons in
 * cells. A press that reaches the rows ends a running edit, moves the selection and notes its
 * point and time; the release then decides whether an editor opens, from what the press left in
 * mbPressed and mbEditByClick. Points over the captions, or anywhere while the header is active,
 * go to the header instead. Buttons in cells work through the current cell of the selection, so a
 * press selects first and tracks the button afterwards. Timers repeat a held button and notice
 * when the mouse has left without a message.
 */
#include "table/mouse.h"

#include "table/button_stamps.h"
#include "table/grid.h"
#include "table/tree_stamp.h"

#include "base/process/input_state.h"

#include "platform/system/system_values.h"

#include <cstdlib>

namespace client {

bool C_Gui_TabMouse::IsInHeader(const CPoint& point) const
{
    // An active header, such as one with a drag in progress, claims the mouse wherever it is, so a
    // drag goes on when the mouse strays over the rows.
    return point.y < mTable.GetDataRect().top || mTable.GetHeader().IsActive();
}

int32_t C_Gui_TabMouse::ColumnAt(const CPoint& point) const
{
    return IsInHeader(point) ? mTable.GetHeader().ColumnFromX(point.x) : mTable.ColumnFromPoint(point);
}

// --- The cursor -----------------------------------------------------------------------------------------------------

void C_Gui_TabMouse::SetTableCursor(HCURSOR cursor)
{
    // The handle is kept so that ShowCursor can set it again later. With 0 only the kept handle is
    // cleared, because SetCursor(0) would make the cursor vanish.
    mCursor = cursor;
    if (mCursor)
        SetCursor(mCursor);
}

void C_Gui_TabMouse::SetCursorShape(UINT id)
{
    SetTableCursor(id ? LoadCursor(0, id) : 0);
}

void C_Gui_TabMouse::HoldCursor()
{
    // In milliseconds. Setting the timer again under the same id starts the wait anew, so each
    // call prolongs the life of the cursor until OnTimer drops it.
    constexpr UINT kCursorLife = 1250;
    mTable.SetTimer(C_Gui_Table::kCursorTimer, kCursorLife);
}

bool C_Gui_TabMouse::ShowCursor(CWnd* window) const
{
    // Windows of other classes inside the table keep their own cursor. A null window ends here
    // too, as dynamic_cast then yields null.
    if (!mCursor || (window != &mTable && !dynamic_cast<C_Gui_TableWnd*>(window)))
        return false;
    SetCursor(mCursor);
    return true;
}

// --- Moves ----------------------------------------------------------------------------------------------------------

CPoint C_Gui_TabMouse::GetPoint() const
{
    // Asks the system for the position now, not that of a message, so timers can use it as well.
    CPoint point;
    GetCursorPos(&point);
    mTable.ScreenToClient(&point);
    return point;
}

void C_Gui_TabMouse::UpdateHotCell()
{
    // The column is looked up only after a row was found, so outside the data area neither is set
    // and mHot stays at its default.
    const CPoint point = GetPoint();
    mHot = {};
    if (mTable.GetDataRect().PtInRect(point))
        mHot.row = mTable.RowFromY(point.y);
    if (mHot.row >= 0)
        mHot.column = mTable.GetHeader().ColumnFromX(point.x);
}

void C_Gui_TabMouse::OnMove(UINT flags, const CPoint& point)
{
    // In milliseconds. Each move starts the wait anew; once the mouse rests or has left, OnTimer
    // checks whether it is still over a row.
    constexpr UINT kHoverTime = 250;
    mTable.SetTimer(C_Gui_Table::kHoverTimer, kHoverTime);
    const S_GridPlace former = mHot;
    UpdateHotCell();
    if (mHot != former) {
        // The table is painted again only if something looks different under the mouse.
        if (IsPlainRgb(mTable.colours.hotBack) || IsPlainRgb(mTable.colours.hotText))
            mTable.Invalidate();
        // Images may depend on the hot row, so every image column is repainted in the row just
        // left and in the one just entered, not only the column under the mouse.
        for (int32_t column = 1; column < mTable.GetColumnCount(); ++column) {
            if (mTable.GetColumn(column)->GetStamp().IsImage()) {
                mTable.InvalidateCell(column, former.row);
                mTable.InvalidateCell(column, mHot.row);
            }
        }
    }
    // With headerTracking set, the header gets moves over the rows, too. If it takes the move, the
    // cursor and the cell button stay as they are.
    if ((mTable.options.headerTracking != 0 || IsInHeader(point)) && mTable.GetHeader().OnMouseMove(flags, point))
        return;
    SetCursorShape(0);
    // With `keep` set, a move can hold a pressed button or let it go, but not press one: after
    // sliding off the button, sliding back does not press it again.
    TrackCellButton(point, true, !(flags & MK_LBUTTON));
}

void C_Gui_TabMouse::OnTimer(UINT_PTR id)
{
    // The state of the key is read here because the release may have gone to another window. If
    // PressCell declines, the periodic timer runs on, and the next tick tries again.
    if (id == C_Gui_Table::kPressTimer) {
        if (GetKeyState(VK_LBUTTON) & 0x8000)
            PressCell(GetPoint());
        else
            ReleaseCell();
        return;
    }
    // The other timers act once; Windows would repeat them otherwise.
    mTable.KillTimer(id);
    if (id == C_Gui_Table::kCursorTimer)
        return SetCursorShape(0);
    // Only the loss of the hot row matters here, since OnMove handles a change from one row to
    // another.
    const int32_t former = mHot.row;
    UpdateHotCell();
    if (mHot.row < 0 && former >= 0)
        mTable.Invalidate();
}

// --- Buttons in cells -----------------------------------------------------------------------------------------------

// The button is at the right end of the cell.
bool C_Gui_TabMouse::IsOnCellButton(const C_Gui_TabField* cell, const CPoint& point) const
{
    // The stamp is asked for by cell, because a single cell may be drawn by a different stamp than
    // its column.
    C_Gui_TabStamp* stamp = cell ? &cell->GetStamp()->GetStampForField(cell) : nullptr;
    if (!stamp || !stamp->AsButtonStamp() || !cell->HasDatePart() || stamp->IsCellReadOnly(cell))
        return false;
    CRect button = mTable.GetCellRect(cell->GetColumn(), cell->GetRow());
    button.left = button.right - GetCellButtonWidth();
    return button.PtInRect(point);
}

bool C_Gui_TabMouse::TrackCellButton(const CPoint& point, bool keep, bool release)
{
    C_Gui_TabField* cell = mTable.GetSelection().GetCurrent();
    // The flag in the cell is the only memory of the button. A press passes keep and release as
    // false, a move keep as true, and a mouse release both as true, which lets the button go
    // wherever the point is. Without a current cell `was` and `now` are both false, so the cell is
    // not touched below.
    const bool was = cell && cell->Has(C_Gui_TabField::kButtonPressed);
    const bool now = !release && (was || !keep) && IsOnCellButton(cell, point);
    if (now != was) {
        cell->SetFlag(C_Gui_TabField::kButtonPressed, now);
        mTable.InvalidateCell(cell->GetColumn(), cell->GetRow());
    }
    return now;
}

// Small buttons in a cell act at once, and again and again while they are held.
bool C_Gui_TabMouse::PressCell(const CPoint& point)
{
    constexpr UINT kFirst = 400, kNext = 60; // in milliseconds: before the first repetition, and between the next ones
    C_Gui_TabField* cell = mTable.GetSelection().GetCurrent();
    C_Gui_TabStamp* stamp = cell ? &cell->GetStamp()->GetStampForField(cell) : nullptr;
    if (!stamp || stamp->IsCellReadOnly(cell) ||
        !stamp->OnCellPressed(*cell, mTable.GetCellRect(cell->GetColumn(), cell->GetRow()), point))
        return false;
    // The first call finds mbCellPressed false and waits 400, later ones wait 60: a button held
    // for 520 milliseconds acts at about 0, 400, 460 and 520.
    mTable.SetTimer(C_Gui_Table::kPressTimer, std::exchange(mbCellPressed, true) ? kNext : kFirst);
    return true;
}

void C_Gui_TabMouse::ReleaseCell()
{
    // Every release of the mouse may call this; without a pressed cell it does nothing.
    if (!std::exchange(mbCellPressed, false))
        return;
    mTable.KillTimer(C_Gui_Table::kPressTimer);
    if (C_Gui_TabField* cell = mTable.GetSelection().GetCurrent())
        cell->GetStamp()->GetStampForField(cell).OnCellReleased(*cell);
}

// --- Clicks ---------------------------------------------------------------------------------------------------------

// The marker opens and closes a group of equal values.
bool C_Gui_TabMouse::IsOnGroupMarker(const C_Gui_TabField* cell, const CPoint& point) const
{
    // Only the right edge of the marker is tested, so the caller must have found this cell from
    // the same point.
    return cell && cell->Has(C_Gui_TabField::kGroupStart) &&
           point.x < mTable.GetCellRect(cell->GetColumn(), cell->GetRow()).left + GetGroupMarkerWidth();
}

void C_Gui_TabMouse::OnLeftDown(UINT flags, const CPoint& point)
{
    if (!mTable.IsActive(point) || mTable.IsBusy())
        return;
    C_Gui_TabHeader& header = mTable.GetHeader();
    C_Gui_TabEdit& edit = mTable.GetEdit();
    const S_GridOptions& options = mTable.options;
    // Set before the branches below, because the release and IsSecondClick read these values
    // whichever way the press ends.
    mbEditByClick = false;
    mbPressed = true;
    mPressPoint = point;
    mPressTime = GetMessageTime();
    mTable.GetTypeAhead().Stop();
    // Rows and columns are looked up by position below, so the layout must be current first.
    mTable.RecalcLayout();
    // A column border can be caught below the captions when headerTracking is set. If the editor
    // refuses to end, the header does not get the press.
    if (IsInHeader(point) || (options.headerTracking != 0 && header.GetResizeCandidate() >= 0)) {
        if (edit.End(EditEnd::HeaderClicked)) {
            mTable.SetFocus();
            header.OnLButtonDown(flags, point);
        }
        return;
    }
    const int32_t row = mTable.RowFromY(point.y);
    const int32_t column = ColumnAt(point);
    if (column < 0)
        return;
    // A click into the edited cell keeps the edit, except in a tree: there the editor covers all of the node's text.
    const bool isTree = mTable.GetTreeStamp() && mTable.GetTreeStamp()->GetColumnIndex() == column;
    // GetField may return null, and without the first test a table with no edit would match a
    // place with no cell.
    const bool isEdited = edit.GetCell() && edit.GetCell() == mTable.GetField(column, row);
    // End is not even called for an edited cell outside the tree. Where the edit stays open, a
    // press on the button of that same cell still reaches the editor through Begin.
    if ((isEdited && !isTree) || !edit.End(EditEnd::OtherCellClicked)) {
        if (isEdited && TrackCellButton(point, false, false))
            edit.Begin(0, true);
        return;
    }
    mTable.SetFocus();
    if (!mTable.IsRow(row)) {
        mTable.GetSelection().PressBelowRows();
        return;
    }

    C_Gui_TabField* cell = mTable.GetField(column, row);
    // A click that opens a node does not select its row.
    const bool opensNode =
        isTree && mTable.GetTreeStamp()->HitTestNode(row, point.x) == C_Gui_TabStampTree::Part::Button;
    const bool togglesGroup = IsOnGroupMarker(cell, point);
    // `cell` may be null; IsOnCellButton and IsOnGroupMarker then return false, so no list opens
    // and no group is toggled.
    mTable.GetSelection().Press(column, row,
                                {.selectsRow = !opensNode,
                                 .makeVisible = !cell || !cell->HasEmbeddedElements(),
                                 .needsCurrent = isTree,
                                 .opensList = options.allowsEditing && IsOnCellButton(cell, point)});
    if (togglesGroup)
        mTable.GetColumn(column)->GetStamp().ToggleGroup(*cell);
    if (isTree) {
        C_Gui_TabStampTree* tree = mTable.GetTreeStamp();
        // Closing a node leaves fewer rows, so the top row may have to move back into the range.
        // The tree starts no edit here; that is left to the release, if it is over the text.
        if (opensNode && tree->SetExpanded(row, !tree->IsExpanded(row), false))
            mTable.GetScroll().ClampTopRow();
    } else if (togglesGroup) {
        mbEditByClick = true; // an editor would cover the marker
    } else if (column > 0 && options.allowsEditing) {
        // A button or check box begins its edit at once, while any other cell is offered the press
        // through PressCell. A true mbEditByClick keeps the release from opening an editor; for a
        // check box it is set even if Begin fails.
        const bool pressed = TrackCellButton(point, false, false);
        const bool isCheckBox = cell && mTable.GetColumn(column)->GetStamp().GetStampForField(cell).IsCheckBox();
        if (pressed || isCheckBox)
            mbEditByClick = edit.Begin(0, pressed) || isCheckBox;
        else
            mbEditByClick = PressCell(point);
    }
    mTable.OnCellClick(column, row, point);
}

// The table may have scrolled or been sorted since the press, so the pressed row counts, not the one under the mouse.
// -1: it is gone.
int32_t C_Gui_TabMouse::FindClickedRow(const CPoint& point) const
{
    const int32_t pressed = mTable.GetSelection().GetClicked().pressed;
    // Only the vertical distance counts. If the system allows 4 pixels, a press at y 100 released
    // at 103 means the pressed row, but at 110 it means the row under the mouse.
    const bool isNear = std::abs(point.y - mPressPoint.y) <= GetSystemMetrics(SM_CYDOUBLECLK);
    if (!isNear)
        return mTable.RowFromY(point.y);
    return mTable.IsRow(pressed) ? pressed : -1;
}

void C_Gui_TabMouse::OnLeftUp(UINT flags, const CPoint& point)
{
    C_Gui_TabHeader& header = mTable.GetHeader();
    C_Gui_TabSelection& selection = mTable.GetSelection();
    const bool wasPressed = std::exchange(mbPressed, false); // false: the press has closed a list and did not come here
    if (!mTable.IsActive(point) || mTable.IsBusy()) {
        if (header.IsActive())
            header.CancelDrag(); // otherwise the header would keep the mouse captured
        return;
    }
    if (header.IsActive()) {
        header.OnLButtonUp(flags, point);
        return;
    }
    // Done before the test for the captions, so that a button does not stay pressed when the mouse
    // comes up over them.
    TrackCellButton(point, true, true);
    ReleaseCell();
    if (point.y < mTable.GetDataRect().top)
        return;
    const int32_t row = wasPressed ? FindClickedRow(point) : mTable.RowFromY(point.y);
    const int32_t column = ColumnAt(point);
    selection.Release(column, row);
    // An editor opens only if press and release hit the same row and that cell is current:
    // pressing row 3 and dragging to row 5 selects, but edits nothing. Ctrl and Shift belong to
    // the selection.
    if (!wasPressed || !selection.IsCurrent(column, row) || selection.GetClicked().pressed != row || column <= 0 ||
        mbEditByClick || !mTable.options.allowsEditing || IsCtrlDown() || IsShiftDown())
        return;
    const C_Gui_TabStampTree* tree = mTable.GetTreeStamp();
    if (tree && tree->GetColumnIndex() == column && !tree->IsTextAt(row, point.x))
        return;
    if (!mTable.GetColumn(column)->GetStamp().GetStampForField(selection.GetCurrent()).IsCheckBox())
        mTable.GetEdit().Begin(0, false);
}

bool C_Gui_TabMouse::IsSecondClick(const CPoint& point) const
{
    // The difference is unsigned, so it survives the wrap of the message clock: a press at
    // 0xFFFFFFF0 and a click at 0x10 are 32 milliseconds apart.
    return GetMessageTime() - mPressTime <= GetDoubleClickTime() &&
           std::abs(point.x - mPressPoint.x) <= GetSystemMetrics(SM_CXDOUBLECLK) &&
           std::abs(point.y - mPressPoint.y) <= GetSystemMetrics(SM_CYDOUBLECLK);
}

// Windows sends this message in place of the second press, so OnLeftDown has not run for it unless
// it is called from here.
void C_Gui_TabMouse::OnDoubleClick(UINT flags, const CPoint& point)
{
    if (!mTable.IsActive(point) || mTable.IsBusy())
        return;
    const int32_t column = ColumnAt(point);
    if (!IsInHeader(point)) {
        if (IsOnGroupMarker(mTable.GetField(column, mTable.RowFromY(point.y)), point))
            return mTable.OnLButtonDown(flags, point); // the second of two quick clicks opens what the first has closed
        mbPressed = true;                              // the release opens the editor, as after a single click
        const int32_t row = FindClickedRow(point);
        const bool isCell = column >= 0 && row >= 0;
        mTable.OnDoubleClick(isCell ? column : -1, isCell ? row : -1, point);
        return;
    }
    C_Gui_TabHeader& header = mTable.GetHeader();
    const int32_t line = header.LineFromY(point.y);
    // The border comes first, since it lies within the captions: a double click there fits the
    // column, one on an editable caption line edits it, and any other counts as a press.
    if (const int32_t border = header.FindResizeCandidate(point); border >= 0)
        header.FitColumn(border);
    else if (column >= 0 && line >= 0 && header.GetEntry(column)->lines[static_cast<size_t>(line)].isEditable)
        header.BeginCaptionEdit(column, line, true);
    else {
        header.BeginPress(point); // the user may drag the column right after a click
        mTable.OnDoubleClick(-1, -1, point);
    }
}

void C_Gui_TabMouse::OnRightDown(const CPoint& point)
{
    if (!mTable.IsActive(point))
        return;
    mTable.GetTypeAhead().Stop();
    mTable.GetEdit().End(EditEnd::RightClicked);
    mTable.SetFocus();
    mTable.RecalcLayout();
    const int32_t column = ColumnAt(point);
    if (IsInHeader(point)) {
        // A right click during a column move only cancels the move, with no menu.
        if (mTable.GetHeader().IsMoving()) {
            mTable.GetHeader().CancelColumnMove();
            return;
        }
        mTable.OnHeaderClick(column, -1, point, -1);
        mTable.OnContextMenu(column, -1, point);
        return;
    }
    const int32_t row = mTable.RowFromY(point.y);
    // The selection is updated first, so the menu finds the clicked row in it.
    mTable.GetSelection().PressRight(column, row);
    mTable.OnContextMenu(column, row, point);
}

} // namespace client
