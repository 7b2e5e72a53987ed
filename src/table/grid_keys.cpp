// Hands on what the user does with keys and mouse, the focus and the timers.
#include "table/button_stamps.h"
#include "table/cell_editor.h"
#include "table/grid.h"
#include "table/tree_stamp.h"

#include "base/process/input_state.h"
#include "gui/tooltip.h"

#include "platform/exchange/clipboard.h"
#include "platform/window/key_use.h"

#include <algorithm>

namespace client {

UINT C_Gui_Table::OnGetDlgCode()
{
    // If Tab leaves the table, it is not requested here; in the other modes the table asks for all
    // keys, Tab included.
    const bool isLeft = options.tabKey == S_GridOptions::TabKey::LeavesTable;
    return DLGC_HASROWS | (isLeft ? DLGC_WANTARROWS | DLGC_WANTCHARS : DLGC_WANTALLKEYS);
}

static void MoveFocusToNeighbour(HWND window, bool backwards)
{
    // GetNextDlgTabItem can return the window itself when there is no other tab stop. Then the
    // neighbour in the window order gets the focus, and without one the focus stays.
    const HWND parent = platform::GetParent(window);
    const HWND next = parent ? GetNextDlgTabItem(parent, window, backwards) : 0;
    if (next && next != window)
        platform::SetFocus(next);
    else if (const HWND sibling = platform::GetWindow(window, backwards ? GW_HWNDPREV : GW_HWNDNEXT))
        platform::SetFocus(sibling);
}

void C_Gui_Table::OnKeyDown(UINT key, UINT, UINT)
{
    // OnChar reads this flag for the character that follows the key. It is reset before any early
    // return, or a key taken earlier would keep the next letter from opening an editor.
    mbKeyTaken = false;
    // This stands before the check of isInteractive, so a drag in the header can be given up in a
    // table that takes no other keys.
    if (key == VK_ESCAPE && mHeader.IsActive()) {
        mMouse.ForgetPress();
        return mHeader.GiveUpDrag();
    }
    // The key codes of the arrows are consecutive, and so are those of Page Up, Page Down, End and
    // Home, so two range checks cover all eight.
    const bool isArrow = key >= VK_LEFT && key <= VK_DOWN;
    const bool isMove = isArrow || (key >= VK_PRIOR && key <= VK_HOME);
    // While the selection stands for a lost row, just the moving keys and Tab go on. Tab may then
    // leave the table but not move within it.
    const bool isForLostRow = !isMove && mGridSelection.IsForLostRow();
    if (!options.isInteractive || (isForLostRow && key != VK_TAB))
        return;
    const C_Gui_TabField* cell = mGridSelection.GetCurrent();
    const bool isTree = mTreeStamp && cell && cell->GetColumn() == mTreeStamp->GetColumnIndex();
    // With Ctrl, only the arrows act here. Other keys fall through to the notification at the end,
    // and the clipboard letters arrive in OnChar.
    if (IsCtrlDown()) {
        if (isArrow) {
            platform::UseKey();
            mGridSelection.EnsureCurrent();
            MoveByKey(key);
        }
    } else if (key == VK_TAB) {
        if (options.tabKey == S_GridOptions::TabKey::LeavesTable) {
            MoveFocusToNeighbour(m_hWnd, IsShiftDown());
        } else if (options.tabKey == S_GridOptions::TabKey::MovesInTable && !isForLostRow) {
            mGridSelection.EnsureCurrent();
            MoveByKey(key);
        }
    } else if (key == VK_RETURN || key == VK_F2 || key == VK_DELETE) {
        // Return and F2 first make sure that there is a current cell; Delete does not.
        if (key != VK_DELETE)
            mGridSelection.EnsureCurrent();
        mGridSelection.PressCurrentRow();
        mEdit.Begin(0, false);
    } else if (isMove) {
        platform::UseKey();
        // The next row has taken the place of one that is gone.
        const bool isThere = key == VK_DOWN && mGridSelection.IsLost() && mGridSelection.GetRows().empty();
        // isThere has to be worked out before this call, which may change the selection it looks
        // at. Example: row 5 is gone and the former row 6 is now row 5; Down must stop at 5 and
        // not go on to 6.
        mGridSelection.EnsureCurrent();
        if (!isThere)
            MoveByKey(key);
    } else if (isTree && (key == VK_MULTIPLY || key == VK_ADD || key == VK_SUBTRACT)) {
        // These keys also produce a character. The flag stops OnChar from opening an editor with
        // it, even if the node does not react.
        mbKeyTaken = true;
        platform::UseKey();
        // A key that the tree has used is not reported as a key of the cell; otherwise it goes on
        // to OnCellKeyDown.
        if (ExpandCollapseByKey(key))
            return;
    } else if (isTree && key == VK_SPACE) {
        mbKeyTaken = true;
        platform::UseKey();
        // The element hears of this key through OnTreeSpaceKey in place of OnCellKeyDown.
        OnTreeSpaceKey(cell->GetColumn(), cell->GetRow());
        return;
    } else if (key >= VK_SPACE && key != VK_F1) {
        // A character may follow that opens an editor, which needs a current cell. Shift and Ctrl
        // have codes below VK_SPACE, so pressing them alone selects nothing.
        mGridSelection.EnsureCurrent();
    }
    // The place is read after the key has done its work, so the element is told the cell that the
    // key led to and not the one it came from.
    const auto [column, row] = mGridSelection.GetPlace();
    OnCellKeyDown(column, row, key);
}

void C_Gui_Table::OnKeyUp(UINT key, UINT repeat, UINT flags)
{
    const auto [column, row] = mGridSelection.GetPlace();
    if (options.isInteractive)
        OnCellKeyUp(column, row, key);
    CWnd::OnKeyUp(key, repeat, flags);
}

// The mouse opens the menu when its button goes down. This is for the keys, which open it below the current cell.
void C_Gui_Table::OnContextMenu(CWnd* window, CPoint point)
{
    // Windows sends (-1, -1) when the menu was asked for by key.
    if (point != CPoint(-1, -1) || !options.isInteractive)
        return CWnd::OnContextMenu(window, point);
    const auto [column, row] = mGridSelection.GetPlace();
    const CRect cell = GetCellRect(column, row);
    // The point is kept inside the window. In a window 400 high, a cell with left -30 and bottom
    // 420 gives (0, 400); a cell that is not on the screen has an empty rectangle and gives (0,
    // 0).
    OnContextMenu(column, row, CPoint(std::max(cell.left, 0), std::clamp(cell.bottom, 0, ClientRect().bottom)));
}

void C_Gui_Table::OnSysKeyDown(UINT key, UINT repeat, UINT flags)
{
    // Alt with Down opens the editor of the current cell. All other system keys must reach the
    // base class, or the usual window shortcuts would stop working.
    if (key != VK_DOWN || !IsAltDown() || mGridSelection.IsForLostRow()) {
        CWnd::OnSysKeyDown(key, repeat, flags);
        return;
    }
    mGridSelection.EnsureCurrent();
    mEdit.Begin(0, true);
}

// Ctrl with C, X or V means the whole cell where no editor is open.
static bool HandleClipboardCharacter(C_Gui_Table& table, UINT character)
{
    // Ctrl with a letter arrives as a control character, the letter's code less that of '@': 67 -
    // 64 = 3 for C, 24 for X and 22 for V.
    constexpr UINT kCopy = 'C' - '@', kCut = 'X' - '@', kPaste = 'V' - '@';
    C_Gui_TabField* cell = table.GetSelection().GetCurrent();
    if (!cell || (character != kCopy && character != kCut && character != kPaste))
        return false;
    // From here on the key counts as used, even if the cell has nothing to copy or takes no text.
    // OnChar then neither opens an editor nor searches with it.
    platform::UseKey();
    C_Gui_TabStamp& stamp = cell->GetStamp()->GetStampForField(cell);
    if (stamp.IsCheckBox() || stamp.IsImage())
        return true;
    const C_Gui_TabStampWithButton* button = stamp.AsButtonStamp();
    // A button cell that only offers a list takes no free text, so nothing is pasted into it or
    // cut from it.
    const bool takesText = stamp.IsEditable() && !(button && button->isListOnly);
    // Secret text must not reach the clipboard, and an empty cell must not replace what is there.
    // Both conditions hold for cutting as well as for copying.
    const bool canCopy = !cell->IsSecret() && !cell->GetText().IsEmpty();
    if (character == kCopy && canCopy)
        SetClipboardText(cell->GetText().GetView());
    // Pasting and cutting go through the editor. Copying needs none, so `editor` stays null and
    // neither branch below runs.
    CWnd* editor = takesText && (character == kPaste || (character == kCut && canCopy))
                       ? table.GetEdit().Begin(0, false)
                       : nullptr;
    if (editor && character == kPaste) {
        editor->SendMessage(WM_PASTE);
        stamp.MarkEditorInput();
    } else if (auto* cut = dynamic_cast<I_CellEditor*>(editor)) {
        cut->CutAll();
    }
    return true;
}

// Where there is no cell, letters look for a row by its name.
static int32_t FindSearchedColumn(const C_Gui_Table& table)
{
    // With a current cell, only its own column counts: if that one takes no search, the result is
    // -1 and no other column is tried. Without a cell, the first visible column after column 0
    // that takes a search is used.
    const C_Gui_TabSelection& selection = table.GetSelection();
    if (const C_Gui_TabField* cell = selection.GetCurrent())
        return cell->GetStamp()->GetStampForField(cell).TakesTypeAhead() ? cell->GetColumn() : -1;
    int32_t column = selection.NextVisibleColumn(0, 1);
    while (column >= 0 && !table.GetColumn(column)->GetStamp().TakesTypeAhead())
        column = selection.NextVisibleColumn(column, 1);
    return column;
}

void C_Gui_Table::OnChar(UINT character, UINT, UINT)
{
    // OnKeyDown has already done what these keys do.
    const bool isTabHandled = options.tabKey != S_GridOptions::TabKey::LeavesTable;
    if (!options.isInteractive || character == VK_RETURN || (character == VK_TAB && isTabHandled))
        return;
    if (mGridSelection.IsForLostRow())
        return platform::UseKey(); // so it is no shortcut either
    if (HandleClipboardCharacter(*this, character))
        return;
    const bool isShortcut = platform::GetKeyUse() == KeyUse::Wanted;
    // Backspace has a code below VK_SPACE and so needs its own condition.
    const bool opensCell = character >= VK_SPACE || (character == VK_BACK && !isShortcut);
    // The next letter of a search renames no node.
    if (opensCell && !mbKeyTaken && !mTypeAhead.HasLedTo(mGridSelection.GetPlace()) && mEdit.Begin(character, false))
        return platform::UseKey();
    // This is reached if no editor has opened, for example because a search has led to this cell
    // or the tree has taken the key.
    const int32_t searched = FindSearchedColumn(*this);
    if (searched >= 0 && !isShortcut && !options.isQuiet)
        mTypeAhead.OnChar(searched, static_cast<char16_t>(character));
}

// Works out the target without changing anything; MoveByKey checks the result and makes the move.
// Hidden rows are never a target of the row keys.
static S_GridPlace FindCellByKey(const C_Gui_Table& table, const S_GridPlace& from, UINT key)
{
    const C_Gui_TabRowPositions& positions = table.GetPositions();
    const C_Gui_TabScroll& scroll = table.GetScroll();
    const C_Gui_TabSelection& selection = table.GetSelection();
    const bool ctrl = IsCtrlDown();
    const int32_t first = positions.NextShown(-1);
    const int32_t last = positions.PrevShown(table.GetRowCount());
    // Both ends count: with rows 10 to 24 in view, a page is 15 rows. A missing first row counts
    // as row 0.
    const int32_t page = scroll.GetLastVisibleRow() - std::max(scroll.GetFirstScrolledRow(), 0) + 1;
    // Limits the row to the shown ones and then looks upwards, starting with the wanted row
    // itself. If the last shown row is 40, 47 becomes 40; if row 12 is hidden and 11 is shown, 12
    // becomes 11.
    const auto nearestShown = [&](int32_t wanted) {
        return std::max(positions.PrevShown(std::clamp(wanted, first, last) + 1), first);
    };
    const auto [column, row] = from;
    switch (key) {
    case VK_TAB: return selection.FindNextEditable(from, !IsShiftDown()).value_or(S_GridPlace());
    case VK_PRIOR: return {column, nearestShown(row - page)};
    case VK_NEXT: return {column, nearestShown(row + page)};
    case VK_HOME: return {column, first};
    case VK_END: return {column, last};
    case VK_LEFT:
    case VK_RIGHT:
        if (ctrl)
            return {key == VK_RIGHT ? selection.NextVisibleColumn(table.GetColumnCount(), -1) : -1, row};
        return {selection.NextVisibleColumn(column, key == VK_RIGHT ? 1 : -1), row};
    case VK_UP: return {column, ctrl ? first : nearestShown(row - 1)};
    // The last shown row is checked first, as there is no next one for NextShown to find.
    case VK_DOWN: return {column, ctrl || row == last ? last : positions.NextShown(row)};
    default: return {};
    }
}

void C_Gui_Table::MoveByKey(UINT key)
{
    const S_GridPlace from = mGridSelection.GetUserPlace();
    if (from.column < 0 || !IsRow(from.row))
        return;
    const bool ctrl = IsCtrlDown();
    const bool isTree = mTreeStamp && mTreeStamp->GetColumnIndex() == from.column;
    // In the tree column, Left and Right first go to the node. Only if it does not use the key do
    // they move to another column; with Ctrl they skip the node.
    if ((key == VK_LEFT || key == VK_RIGHT) && isTree && !ctrl && ExpandCollapseByKey(key))
        return;
    // From the first shown row, Up leads into the lowest line of captions. This has to be decided
    // before FindCellByKey, which would just stay on that row.
    if (key == VK_UP && !ctrl && from.row == GetPositions().NextShown(-1) && mHeader.AreCaptionsEditable()) {
        mHeader.BeginCaptionEdit(from.column, mHeader.GetLineCount() - 1, false);
        return;
    }
    const S_GridPlace next = FindCellByKey(*this, from, key);
    // Column 0 is no target for keys. Tab must not extend the selection, because Shift with Tab
    // means backwards.
    if (next.column > 0 && next.row >= 0)
        mGridSelection.SetCurrent(next.column, next.row, {.byUser = true, .extends = key != VK_TAB});
}

// True means that the node has used the key, and the callers then do nothing more with it.
bool C_Gui_Table::ExpandCollapseByKey(UINT key)
{
    return mGridSelection.GetCurrent() && mTreeStamp &&
           mTreeStamp->HandleKey(mGridSelection.GetCurrent()->GetRow(), key);
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

void C_Gui_Table::OnRButtonUp(UINT flags, CPoint point)
{
    CWnd::OnRButtonUp(flags, point);
    mGridSelection.ReleaseRight(RowFromY(point.y));
}

BOOL C_Gui_Table::OnMouseWheel(UINT, SHORT delta, CPoint)
{
    if (!mScroll.HasVerticalBar())
        return static_cast<BOOL>(Default()); // what lies around the table may scroll
    mScroll.OnWheel(delta);
    return TRUE;
}

BOOL C_Gui_Table::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    return mMouse.ShowCursor(window) || CWnd::OnSetCursor(window, hitTest, message);
}

// --- Focus ----------------------------------------------------------------------------------------------------------

bool C_Gui_Table::HasFocus() const
{
    // The editor and the scroll bars count as part of the table even where their windows are not
    // below it in the window tree.
    const HWND focus = platform::GetFocus();
    return focus && (focus == m_hWnd || platform::IsChild(m_hWnd, focus) || IsOwnWindow(focus));
}

bool C_Gui_Table::IsOwnWindow(HWND window) const
{
    // A null window is never the table's own, so OnKillFocus treats a focus that goes to no known
    // window as leaving.
    return window && (mEdit.OwnsWindow(window) || mScroll.OwnsWindow(window));
}

bool C_Gui_Table::GetCurrentCell(int32_t& column, int32_t& row) const
{
    const C_Gui_TabField* cell = mGridSelection.GetCurrent();
    column = cell ? cell->GetColumn() : -1;
    row = cell ? cell->GetRow() : -1;
    return cell;
}

void C_Gui_Table::OnSetFocus(CWnd* former)
{
    CWnd::OnSetFocus(former);
    mGridSelection.OnFocus();
    ShowFocus();
    // If the editor takes the focus, OnKillFocus runs within this call. The editor is one of the
    // table's own windows, so that does not end the editing.
    mEdit.TakeFocus();
}

void C_Gui_Table::OnKillFocus(CWnd* next)
{
    CWnd::OnKillFocus(next);
    const HWND window = next ? next->m_hWnd : 0;
    if (!IsOwnWindow(window)) {
        // Moving into the editor or a scroll bar is not leaving. When the focus really leaves, an
        // open editor ends even if the table is not interactive.
        if (options.isInteractive)
            mGridSelection.OnLeft();
        mEdit.End(EditEnd::TableLeft, window);
    }
    ShowFocus();
}

void C_Gui_Table::ShowFocus()
{
    // Different fonts can change the heights of rows, so repainting alone would not be enough
    // then.
    if (options.selectionFonts[0] != options.selectionFonts[1])
        UpdateLayout();
    Invalidate();
}

// --- Timers ----------------------------------------------------------------------------------------------------------

void C_Gui_Table::OnTimer(UINT_PTR id)
{
    switch (id) {
    case kTypeAheadTimer:
        if (!IsBusy()) // while the server is busy, more letters may wait in the queue
            mTypeAhead.Stop();
        return;
    case kHoverTimer:
    case kPressTimer:
    case kCursorTimer: mMouse.OnTimer(id); return;
    case kHiddenBarTimer: mScroll.FreeHiddenBars(); return;
    case kContentHeightTimer:
        // A window timer repeats until it is killed, and this one is to fire once for each time it
        // is set.
        KillTimer(kContentHeightTimer);
        if (std::exchange(mReportedHeight, GetPositions().GetTotal()) != mReportedHeight)
            OnContentHeightChanged(mReportedHeight);
        return;
    default: CWnd::OnTimer(id);
    }
}

} // namespace client
