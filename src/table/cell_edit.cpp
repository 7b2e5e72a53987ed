/*
 * Runs the edit of one table cell from Begin, which has the cell's stamp show an editor, to End,
 * which takes or drops the value by the rule for its reason. While an edit runs, mCell and mWindow
 * are both set; a window without a cell means that LeaveCell has parked the edit until GoOn picks
 * it up or puts it away. Moving the focus and closing windows can call back into this class, and
 * mbEnding keeps such calls from ending the edit a second time. Choices from the drop-down list
 * arrive in OnChoice, which passes them to the stamp and may end the edit.
 */
#include "table/cell_edit.h"

#include "table/button_stamps.h"
#include "table/date_editor.h"
#include "table/drop_down.h"
#include "table/editors.h"
#include "table/grid.h"

#include <algorithm>

namespace client {

C_Gui_TabEdit::C_Gui_TabEdit(C_Gui_Table& table)
    : mTable(table)
{
}

// Defined here because the unique_ptr members need the complete editor types, which the header
// only declares.
C_Gui_TabEdit::~C_Gui_TabEdit() = default;

C_Gui_TabStamp* C_Gui_TabEdit::GetStamp() const
{
    // The column's stamp comes first; in a typeless column it then picks the inner stamp for the
    // cell's own type.
    return mCell ? &mCell->GetStamp()->GetStampForField(mCell) : nullptr;
}

void C_Gui_TabEdit::EditCell(int32_t column, int32_t row)
{
    mTable.RecalcLayout();
    if (!mTable.GetSelection().SetCurrent(column, row, {}))
        return;
    mTable.GetSelection().PressCurrentRow();
    mTable.UpdateWindow();
    Begin(0, false);
}

CWnd* C_Gui_TabEdit::Begin(UINT character, bool openList)
{
    C_Gui_TabField* cell = mTable.GetSelection().GetCurrent();
    // A null result does not mean that no edit is running: a second call for the edited cell
    // without openList gets null, too, and leaves the edit alone.
    if (!cell || (cell == mCell && !openList) || !mTable.HasFocus())
        return nullptr;
    const int32_t column = cell->GetColumn();
    const int32_t row = cell->GetRow();
    if (!mTable.GetRow(row)->IsShown())
        return nullptr;
    C_Gui_TabStamp& stamp = cell->GetStamp()->GetStampForField(cell);
    if (cell == mCell) { // the cell is edited already, so what was typed stays
        if (C_Gui_TabStampWithButton* button = stamp.AsButtonStamp())
            button->OpenList(mTable, *cell, button->isListOnly ? C_StringU() : stamp.GetEditorText());
        return mWindow;
    }
    // On a check box only the space counts as a key; a call without a character toggles it as
    // well.
    if (stamp.IsCellReadOnly(cell) || (character && stamp.IsCheckBox() && character != VK_SPACE))
        return nullptr;
    mTable.EnsureCellVisible(column, row);
    // Set before the editor exists, because GetEditorRect and End work on mCell.
    mCell = cell;
    // A check box has no editor window, so its edit begins and ends right here. The table hears of
    // it only if the stamp has accepted the new value.
    if (stamp.IsCheckBox()) {
        if (End(EditEnd::Toggled))
            mTable.OnCellToggled(column, row);
        return nullptr;
    }
    if (C_Gui_TabStampWithButton* button = stamp.AsButtonStamp())
        openList |= button->isListOnly;
    stamp.MarkEditorInput(false);
    CWnd* editor = stamp.ShowEditor(GetEditorRect(), *cell, character, openList);
    // Showing the editor can end the edit again. Storing the window then would look like an edit
    // parked by LeaveCell.
    if (!mCell)
        return nullptr;
    mWindow = editor;
    if (!editor) {
        mCell = nullptr;
        return nullptr;
    }
    mTable.InvalidateCell(column, row);
    mTable.OnEditStarted(column, row);
    return mWindow;
}

// The editor lies inside the cell's lines and margins, but it covers the margins if its text needs the room.
CRect C_Gui_TabEdit::GetEditorRect() const
{
    const CRect whole = mTable.GetCellRect(mCell->GetColumn(), mCell->GetRow());
    const S_CellMargins margins = mCell->GetStamp()->GetMargins();
    const int32_t inset = mCell->Has(C_Gui_TabField::kSunken) ? 0 : 1;
    const C_Gui_TabHeaderInfo* entry = mCell->GetStamp()->GetEntry();
    const int32_t alignment = entry ? entry->cellAlignment : 0;
    const bool isAtBottom = alignment & DT_BOTTOM;
    // DT_TOP is 0 and cannot be tested as a bit, so top is what remains without the other two. A
    // cell without a header entry counts as top, too.
    const bool isAtTop = !isAtBottom && !(alignment & DT_VCENTER);
    CRect rect = whole;
    // The editor's text must stand where the cell's text stands.
    rect.DeflateRect(margins.left + inset, margins.top + (isAtTop ? 0 : inset), margins.right + inset,
                     margins.bottom + (isAtBottom ? 0 : inset) + mCell->GetExtraBottomSpace());
    // The editor grows away from the edge to which the text is aligned, and to both sides if it is
    // centred. For a centred cell from 100 to 118 with margins of 2 and an inset of 1, the editor
    // spans 103 to 115. If the font needs 16, 4 are missing, so the top moves up by 2 to 101 and
    // the bottom ends at 117. The cell's own edges are the limit.
    const int32_t needed = mTable.GetTextHeight(mTable.GetEditFontId(*mCell));
    if (const int32_t missing = needed - rect.Height(); missing > 0) {
        if (!isAtTop)
            rect.top -= isAtBottom ? missing : (missing + 1) / 2;
        rect.top = std::max(rect.top, whole.top);
        rect.bottom = std::min<int>(rect.top + needed, whole.bottom);
    }
    rect.right = std::min(rect.right, mTable.GetDataRect().right);
    rect.bottom = std::min(rect.bottom, mTable.GetDataRect().bottom);
    return rect;
}

bool C_Gui_TabEdit::End(EditEnd why, HWND next)
{
    const S_EditEndRule rule = GetEditEndRule(why);
    // Ending an edit moves the focus, which would end the edit again.
    if (mbEnding || !mCell)
        return true;
    mbEnding = true;
    C_Gui_TabStamp& stamp = *GetStamp();
    // A refused value keeps the edit alive. The selection returns to the edited cell, as the user
    // may have been on the way to another one.
    if (rule.takesText && !stamp.ApplyEditorValue()) {
        mbEnding = false;
        mTable.GetSelection().SetCurrent(mCell->GetColumn(), mCell->GetRow(), {});
        mTable.Invalidate();
        return false;
    }
    // Must come before mCell is cleared, since the flag sits on the cell.
    ReleaseButton();
    const HWND editor = mWindow ? mWindow->m_hWnd : 0;
    const bool isTableNext = rule.focus == FocusAfterEdit::Table;
    stamp.EndEdit(rule.takesText, isTableNext ? mTable.m_hWnd : next);
    // Read after EndEdit, to see whether the focus is still in the editor or one of its children.
    // If so, the table takes it, whatever the rule says.
    const HWND typing = platform::GetFocus();
    const bool wasTyping = editor && typing && (typing == editor || platform::IsChild(editor, typing));
    // ForgetCell can run during EndEdit and clear mCell, so it is tested again.
    if (mCell)
        mTable.InvalidateCell(mCell->GetColumn(), mCell->GetRow());
    mCell = nullptr;
    mWindow = nullptr;
    mbEnding = false;
    if (isTableNext || wasTyping)
        mTable.SetFocus();
    return true;
}

void C_Gui_TabEdit::ReleaseButton()
{
    if (!mCell || !mCell->Has(C_Gui_TabField::kButtonPressed))
        return;
    mCell->SetFlag(C_Gui_TabField::kButtonPressed, false);
    mTable.InvalidateCell(mCell->GetColumn(), mCell->GetRow());
}

void C_Gui_TabEdit::ForgetCell(const C_Gui_TabField& cell)
{
    if (&cell != mCell)
        return;
    End(EditEnd::CellChanged);
    // End returns at once if an edit is already ending, and the pointer would then outlive the
    // cell. CellChanged takes no text, so the stamp cannot refuse here.
    mCell = nullptr;
}

// Nobody goes on typing in another text than the one that was there.
void C_Gui_TabEdit::RefreshEditor()
{
    if (!mCell || mbEnding)
        return;
    auto* line = dynamic_cast<C_Gui_EditLineBase*>(mWindow);
    // The texts before and after are compared, so the selection changes only if the refresh
    // brought another text. Editors that are not edit lines are just refreshed.
    const std::u16string former = line ? line->GetWindowText() : u"";
    GetStamp()->RefreshEditor();
    if (line && line->GetWindowText() != former)
        line->SelectAll();
}

void C_Gui_TabEdit::ApplyValue()
{
    if (!mCell || mbEnding)
        return;
    GetStamp()->ApplyEditorValue();
    GetStamp()->MarkEditorInput(false); // what the server says now is newer
}

void C_Gui_TabEdit::LeaveCell()
{
    ReleaseButton();
    // Stamp and text are read through mCell, so it is cleared last. mLeftStamp serves only for
    // comparison in GoOn and is not followed, as its column may be gone by then.
    mLeftStamp = GetStamp();
    mLeftText = mCell ? mCell->GetText() : C_StringU();
    mCell = nullptr;
}

void C_Gui_TabEdit::GoOn(C_Gui_TabField* cell)
{
    if (!mWindow || mCell)
        return;
    // Noted first, as the steps below can move the focus.
    const bool hasFocus = mTable.HasFocus();
    mCell = cell;
    if (cell && GetStamp() == mLeftStamp) { // else the column is gone, or the cell has become one of another kind
        // If the cell read 5 when it was left and reads 7 now, an untouched editor is refreshed to
        // 7, while one with typed input goes through RefreshBehindInput.
        if (cell->GetText() != mLeftText)
            GetStamp()->HasEditorInput() ? GetStamp()->RefreshBehindInput() : RefreshEditor();
        RefreshDropDown();
        mTable.EnsureCellVisible(cell->GetColumn(), cell->GetRow());
        Reposition();
        // The user has gone elsewhere meanwhile, so the edit ends as if the editor had just lost
        // the focus, and what was typed is taken.
        if (!hasFocus)
            End(EditEnd::EditorLeft, platform::GetFocus());
        return;
    }
    CloseWhatDropsDown();
    mCell = nullptr;
    // mWindow is emptied before the focus moves, so that no call from there finds an edit. The
    // window is only hidden and shrunk, since it belongs to this object and serves later edits.
    CWnd& editor = *std::exchange(mWindow, nullptr);
    if (hasFocus)
        mTable.SetFocus();
    editor.ShowWindow(SW_HIDE);
    editor.MoveWindow(0, 0, 0, 0, FALSE);
}

void C_Gui_TabEdit::Reposition()
{
    if (!mWindow || !mCell || mbEnding)
        return;
    // An edit ends when its row is hidden or its cell is locked.
    if (!mTable.GetRow(mCell->GetRow())->IsShown() || GetStamp()->IsCellReadOnly(mCell)) {
        End(EditEnd::CellHidden);
        return;
    }
    // A cell scrolled out of view keeps its edit; the editor just gets an empty rectangle until
    // the cell is back.
    const bool isVisible = !mTable.GetCellRect(mCell->GetColumn(), mCell->GetRow()).IsRectEmpty();
    GetStamp()->MoveEditor(isVisible ? GetEditorRect() : CRect());
    if (IsDropDownOpen())
        mDropDown->Follow(*mCell);
}

void C_Gui_TabEdit::CloseWhatDropsDown()
{
    // The former value is restored below instead of false, so that a call made while an edit is
    // ending leaves the flag set.
    const bool wasEnding = std::exchange(mbEnding, true); // so that the loss of the focus does not end the edit
    if (mDropDown)
        mDropDown->Close();
    if (mDateEditor)
        mDateEditor->CloseCalendar();
    mbEnding = wasEnding;
}

void C_Gui_TabEdit::TakeFocus()
{
    // While an edit ends, the table may be getting the focus for itself; handing it back to the
    // editor would undo that.
    if (mWindow && !mbEnding)
        mWindow->SetFocus();
}

void C_Gui_TabEdit::OnKillFocus(HWND next)
{
    // Moving between the table's own windows, such as from the editor to its list, does not end
    // the edit.
    if (mTable.IsOwnWindow(next))
        return;
    End(EditEnd::EditorLeft, next);
    if (next != mTable.m_hWnd)
        mTable.ShowFocus();
}

bool C_Gui_TabEdit::OwnsWindow(HWND window) const
{
    return (mWindow && (window == mWindow->m_hWnd || platform::IsChild(mWindow->m_hWnd, window))) ||
           (mDropDown && mDropDown->OwnsWindow(window));
}

// --- The list of a cell ---------------------------------------------------------------------------------------------

template <class Window> static Window& Ensure(std::unique_ptr<Window>& window, C_Gui_Table& table)
{
    // Each window is made at its first use and then kept for later edits. Code that only asks
    // about one tests the pointer, as the getters would create it.
    if (!window)
        window = std::make_unique<Window>(table);
    return *window;
}

C_Gui_TabWgtComboDlg& C_Gui_TabEdit::GetDropDown()
{
    return Ensure(mDropDown, mTable);
}

bool C_Gui_TabEdit::IsDropDownOpen() const
{
    return mDropDown && mDropDown->IsOpen();
}

void C_Gui_TabEdit::RefreshDropDown()
{
    C_Gui_TabStampWithButton* const stamp = IsDropDownOpen() ? GetStamp()->AsButtonStamp() : nullptr;
    // Opening the list again fetches its entries anew from the stamp.
    if (stamp)
        stamp->OpenList(mTable, *mCell, {});
}

void C_Gui_TabEdit::OnChoice(int32_t index, const C_StringU& text)
{
    // The handlers called below can end the edit or start another, so the cell is kept for the
    // comparison at the end.
    C_Gui_TabField* cell = mCell;
    C_Gui_TabStampWithButton* stamp = cell ? GetStamp()->AsButtonStamp() : nullptr;
    if (!stamp)
        return;
    const bool isTypeless = cell->GetStamp()->IsTypeless();
    // Without a choice the index is -1: the stamp and the table then get nothing new, but End
    // still takes what was typed before.
    stamp->TakeChoice(index, text);
    if (index >= 0 && isTypeless && stamp->isListOnly && AsTextCell(cell))
        cell->SetText(text); // columns with a type wait for the server's answer
    if (index >= 0)
        mTable.OnEditorValueChosen(cell->GetColumn(), cell->GetRow(), index, text);
    // After a choice the edit goes on if the user can also type in the cell, but not in typeless columns.
    if (mCell == cell && (stamp->isListOnly || isTypeless || index < 0))
        End(EditEnd::Chosen);
}

// --- Editors --------------------------------------------------------------------------------------------------------

C_Gui_TabWgtNumEditline& C_Gui_TabEdit::GetNumberEditor()
{
    return Ensure(mNumberEditor, mTable);
}

C_Gui_TabWgtMaskEditline& C_Gui_TabEdit::GetMaskEditor()
{
    return Ensure(mMaskEditor, mTable);
}

C_Gui_TabWgtCurrencyEditline& C_Gui_TabEdit::GetCurrencyEditor()
{
    return Ensure(mCurrencyEditor, mTable);
}

C_Gui_TabWgtDateEditline& C_Gui_TabEdit::GetDateEditor()
{
    return Ensure(mDateEditor, mTable);
}

} // namespace client
