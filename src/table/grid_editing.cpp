// One cell at a time can be edited. The table says when an edit begins and ends; the stamp of the column shows the
// editor and takes its value.
#include "table/button_stamps.h"
#include "table/date_editor.h"
#include "table/drop_down.h"
#include "table/editors.h"
#include "table/grid.h"

namespace client {

// Returns the open editor, or null if none is open afterwards, which includes check boxes,
// read-only cells and a table without the focus. A cell already being edited is accepted only to
// open its list. A character of 0 means that the edit was not begun by typing.
CWnd* C_Gui_Table::BeginCellEdit(UINT character, bool openList)
{
    if (!mCurrentCell || (mCurrentCell == mEditedCell && !openList) || !HasFocus())
        return nullptr;
    C_Gui_TabField* cell = mCurrentCell;
    const int32_t column = cell->GetColumn();
    const int32_t row = cell->GetRow();
    C_Gui_TabStamp& stamp = GetColumn(column)->GetStamp().GetStampForField(cell);
    if (cell == mEditedCell) { // what was typed stays
        // A list that can be typed into opens with the text typed so far, a pure list with none.
        if (C_Gui_TabStampWithButton* button = stamp.AsButtonStamp())
            button->OpenList(*this, *cell, button->isListOnly ? C_StringU() : stamp.GetEditorText());
        return mEditor;
    }
    // Among typed characters, only the space bar toggles a check box; a call without a character
    // does too.
    if (stamp.IsCellReadOnly(cell) || (character && stamp.IsCheckBox() && character != VK_SPACE))
        return nullptr;
    // Scrolling has to come before GetEditorRect, which uses the cell's place on the screen.
    EnsureCellVisible(column, row);
    mEditedCell = cell;
    if (stamp.IsCheckBox()) {
        // A check box shows no editor: its edit begins and ends at once, and the toggle is
        // reported only if the stamp accepted the value.
        if (EndCellEdit(true, m_hWnd))
            OnCellToggled(column, row);
        return nullptr;
    }
    if (C_Gui_TabStampWithButton* button = stamp.AsButtonStamp())
        openList |= button->isListOnly;
    CWnd* editor = stamp.ShowEditor(GetEditorRect(*cell), *cell, character, openList);
    // Showing the editor can move the focus and so end the edit again, in which case the returned
    // window must not be stored.
    if (!mEditedCell)
        return nullptr;
    mEditor = editor;
    if (!editor) {
        mEditedCell = nullptr;
        return nullptr;
    }
    InvalidateCell(column, row);
    OnEditStarted(column, row);
    // Returns the member, not the local pointer, because OnEditStarted may have ended the edit.
    return mEditor;
}

// Inside the cell's lines, and inside its margins as far as the text has room then.
CRect C_Gui_Table::GetEditorRect(const C_Gui_TabField& cell) const
{
    CRect rect = GetCellRect(cell.GetColumn(), cell.GetRow());
    const S_CellMargins margins = GetColumn(cell.GetColumn())->GetStamp().GetMargins();
    // One pixel on each side keeps the cell's lines visible, except for sunken cells.
    const int32_t inset = cell.Has(C_Gui_TabField::kSunken) ? 0 : 1;
    rect.DeflateRect(margins.left + inset, margins.top + inset, margins.right + inset,
                     margins.bottom + inset + cell.GetExtraBottomSpace());
    // A rectangle too low for the font grows evenly into the margins, but not beyond the cell. For
    // a cell from 0 to 20 with the text area from 3 to 17 and a needed height of 19, the top moves
    // up by (19 - 14 + 1) / 2 = 3 to 0 and the bottom becomes 19.
    const int32_t needed = GetStandardFontHeight(GetCellFontId(cell, true, true));
    if (needed > rect.Height()) {
        const CRect whole = GetCellRect(cell.GetColumn(), cell.GetRow());
        rect.top = std::max<int>(rect.top - (needed - rect.Height() + 1) / 2, whole.top);
        rect.bottom = std::min<int>(rect.top + needed, whole.bottom);
    }
    // Cuts off what would reach past the area of the rows on the right and below, where the bars
    // are.
    rect.right = std::min(rect.right, mDataRect.right);
    rect.bottom = std::min(rect.bottom, mDataRect.bottom);
    return rect;
}

// Returns true when no edit stands in the way any more, also if there was none, and false when the
// edit goes on. With keepWhenSame, a target equal to the edited cell leaves the editor open.
bool C_Gui_Table::EndCellEdit(bool apply, HWND focus, int32_t column, int32_t row, bool keepWhenSame)
{
    // Ending an edit moves the focus, which ends the edit.
    if (mbEndingEdit || !mEditedCell)
        return true;
    C_Gui_TabField* cell = mEditedCell;
    if (keepWhenSame && cell->GetColumn() == column && cell->GetRow() == row)
        return false;
    mbEndingEdit = true;
    C_Gui_TabStamp& stamp = cell->GetStamp()->GetStampForField(cell);
    // A refused value keeps the edit open: the guard is lifted again and the cell becomes the
    // current one.
    if (apply && !stamp.ApplyEditorValue()) {
        mbEndingEdit = false;
        SetCurrentCell(cell->GetColumn(), cell->GetRow(), {});
        Invalidate();
        return false;
    }
    // Noted before EndEdit, since the handle is needed afterwards to see whether the focus is
    // still in the editor.
    const HWND editor = mEditor ? mEditor->m_hWnd : 0;
    stamp.EndEdit(column, row, apply, focus);
    // An edit that the server ends leaves the keyboard here.
    const HWND typing = platform::GetFocus();
    // The focus is fetched back only from the editor or its children; if the user has gone to
    // another window, it stays there.
    if (editor && typing && (typing == editor || platform::IsChild(editor, typing)))
        SetFocus();
    // The calls above can run other code, so the member is tested again instead of using the local
    // cell.
    if (mEditedCell)
        InvalidateCell(mEditedCell->GetColumn(), mEditedCell->GetRow());
    mEditedCell = nullptr;
    mEditor = nullptr;
    mbEndingEdit = false;
    return true;
}

void C_Gui_Table::EditCell(int32_t column, int32_t row)
{
    // Layout and painting are brought up to date first, so that the editor opens at the cell's
    // final place.
    RecalcLayout();
    if (SetCurrentCell(column, row, {})) {
        UpdateWindow();
        BeginCellEdit(0, false);
    }
}

void C_Gui_Table::RefreshEditor()
{
    if (mEditedCell && !mbEndingEdit)
        mEditedCell->GetStamp()->GetStampForField(mEditedCell).RefreshEditor();
}

// Hands over the typed value while the editor stays open. Unlike in EndCellEdit, a refusal has no
// consequence here.
void C_Gui_Table::ApplyEditorValue()
{
    if (mEditedCell && !mbEndingEdit)
        mEditedCell->GetStamp()->GetStampForField(mEditedCell).ApplyEditorValue();
}

void C_Gui_Table::RepositionEditor()
{
    mHeader.PlaceCaptionEditor();
    if (!mEditor || !mEditedCell || mbEndingEdit)
        return;
    // A cell scrolled out of sight gives its editor an empty rectangle; the edit itself goes on
    // and the editor returns with the cell.
    const bool isVisible = !GetCellRect(mEditedCell->GetColumn(), mEditedCell->GetRow()).IsRectEmpty();
    mEditedCell->GetStamp()
        ->GetStampForField(mEditedCell)
        .MoveEditor(isVisible ? GetEditorRect(*mEditedCell) : CRect());
}

// Moving to the editor's children, its list or a scroll bar does not end the edit. Any other
// target does, also none at all, and the value is applied.
void C_Gui_Table::OnEditorKillFocus(HWND next)
{
    if (!IsOwnWindow(next))
        EndCellEdit(true, next);
}

void C_Gui_Table::RefreshDropDown(int32_t column)
{
    // Acts only if the open list belongs to a cell of this column; it is then opened anew without
    // a search text.
    if (!mEditedCell || mEditedCell->GetColumn() != column || !mDropDown || !mDropDown->IsOpen())
        return;
    if (C_Gui_TabStampWithButton* stamp = mEditedCell->GetStamp()->GetStampForField(mEditedCell).AsButtonStamp())
        stamp->OpenList(*this, *mEditedCell, {});
}

void C_Gui_Table::OnDropDownChoice(int32_t index, const C_StringU& text)
{
    // Kept for the comparison below, because OnEditorValueChosen may end this edit or begin
    // another.
    C_Gui_TabField* cell = mEditedCell;
    C_Gui_TabStampWithButton* stamp = cell ? cell->GetStamp()->GetStampForField(cell).AsButtonStamp() : nullptr;
    if (!stamp)
        return;
    // What cells of a typeless column hold after a choice is the element's business alone.
    const bool isTypeless = cell->GetStamp()->IsTypeless();
    if (!isTypeless)
        stamp->TakeChoice(index, text);
    // A negative index stands for no entry, so nothing is reported to the element, yet the edit
    // ends below.
    if (index >= 0)
        OnEditorValueChosen(cell->GetColumn(), cell->GetRow(), index, text);
    // Whoever chose from a list that can also be typed into goes on typing.
    if ((stamp->isListOnly || isTypeless || index < 0) && mEditedCell == cell) {
        EndCellEdit(true, m_hWnd);
        SetFocus();
    }
}

bool C_Gui_Table::IsOwnWindow(HWND window) const
{
    // Without this test, null would match an editor or bar whose window does not exist at the
    // moment.
    if (!window)
        return false;
    return (mEditor && (window == mEditor->m_hWnd || platform::IsChild(mEditor->m_hWnd, window))) ||
           (mDropDown && mDropDown->OwnsWindow(window)) || (mVerticalBar && window == mVerticalBar->m_hWnd) ||
           (mHorizontalBar && window == mHorizontalBar->m_hWnd);
}

// The editors are created at the first request and then reused; this works because one cell at a
// time is edited.
C_Gui_TabWgtNumEditline& C_Gui_Table::GetNumberEditor()
{
    if (!mNumberEditor)
        mNumberEditor = std::make_unique<C_Gui_TabWgtNumEditline>(*this);
    return *mNumberEditor;
}

C_Gui_TabWgtMaskEditline& C_Gui_Table::GetMaskEditor()
{
    if (!mMaskEditor)
        mMaskEditor = std::make_unique<C_Gui_TabWgtMaskEditline>(*this);
    return *mMaskEditor;
}

C_Gui_TabWgtCurrencyEditline& C_Gui_Table::GetCurrencyEditor()
{
    if (!mCurrencyEditor)
        mCurrencyEditor = std::make_unique<C_Gui_TabWgtCurrencyEditline>(*this);
    return *mCurrencyEditor;
}

C_Gui_TabWgtDateEditline& C_Gui_Table::GetDateEditor()
{
    if (!mDateEditor)
        mDateEditor = std::make_unique<C_Gui_TabWgtDateEditline>(*this);
    return *mDateEditor;
}

// Asks without creating the list, which GetDropDown would do.
bool C_Gui_Table::IsDropDownOpen() const
{
    return mDropDown && mDropDown->IsOpen();
}

C_Gui_TabWgtComboDlg& C_Gui_Table::GetDropDown()
{
    if (!mDropDown)
        mDropDown = std::make_unique<C_Gui_TabWgtComboDlg>(*this);
    return *mDropDown;
}

} // namespace client
