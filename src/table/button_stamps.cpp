/*
 * Draws the button at the right edge of a cell, fills and searches the list behind it, and puts a
 * chosen entry into the number or mask editor. The list is the drop-down that the table's
 * C_Gui_TabEdit owns, and a choice comes back from there through TakeChoice. A number cell that
 * shows a text in place of its number lends that text to the shared editor for the length of the
 * edit. A typeless column passes each typed cell on to an inner stamp, made on demand, that works
 * with copies of the column's settings.
 */
#include "table/button_stamps.h"

#include "table/column_kinds.h"
#include "table/drop_down.h"
#include "table/editors.h"
#include "table/grid.h"

#include "graphics/drawing/frames.h"

#include "platform/system/system_values.h"

namespace client {

// --- The button -----------------------------------------------------------------------------------------------------

int32_t C_Gui_TabStampWithButton::DrawCellButton(const S_CellPaint& paint, const C_Gui_TabField& cell,
                                                 bool isLocked) const
{
    constexpr COLORREF kLockedColour = 0x909090;
    if ((!alwaysShowsButton && isLocked) || !cell.HasDatePart() || cell.Has(C_Gui_TabField::kGrouped))
        return 0;
    const int32_t inset = cell.Has(C_Gui_TabField::kSunken) ? 2 : 1;
    // With the cell's right edge at 100 and a button width of 16, a plain cell gets a button from
    // 84 to 99, and a sunken one, whose inset is 2, from 85 to 98.
    CRect button(paint.rect.right - GetCellButtonWidth() + inset - 1, paint.rect.top + inset, paint.rect.right - inset,
                 paint.rect.bottom - inset);
    const bool fits = button.left > paint.rect.left;
    button.left = std::max(button.left, paint.rect.left);
    if (button.IsRectEmpty())
        return 0;
    const bool isPressed = cell.Has(C_Gui_TabField::kButtonPressed) && !isLocked;
    FillSolid(paint.dc, button, buttonColour == kUnsetColour ? GetSysColor(COLOR_BTNFACE) : buttonColour);
    const COLORREF light = GetSysColor(COLOR_BTNHIGHLIGHT), dark = GetSysColor(COLOR_BTNSHADOW);
    DrawRectFrameFromRect(paint.dc, button, isPressed ? light : dark);
    // The frame has one colour all round; painting its top and left edges over in the other one
    // makes the button look raised or pressed. Each strip stops one pixel short and leaves that
    // corner to the frame.
    FillSolid(paint.dc, button.left, button.top, button.Width() - 1, 1, isPressed ? dark : light);
    FillSolid(paint.dc, button.left, button.top, 1, button.Height() - 1, isPressed ? dark : light);
    if (!fits) // a narrow cell has no room for anything else
        return paint.rect.Width();

    COLORREF colour = buttonTextColour == kUnsetColour ? GetSysColor(COLOR_BTNTEXT) : buttonTextColour;
    if (isLocked)
        colour = kLockedColour;
    const int32_t x = button.CenterPoint().x + isPressed;
    const int32_t y = button.CenterPoint().y - 1 + isPressed;
    if (hasArrow) {
        // With 3 lines the rows are 5, 3 and 1 pixels wide, each starting one pixel further right:
        // a triangle that points down.
        const int32_t lines = ScaleWidgetSize(3);
        for (int32_t i = 0; i < lines; ++i)
            FillSolid(paint.dc, x - lines + i, y + i, 2 * (lines - i) - 1, 1, colour);
    } else {
        for (const int32_t dot : {-3, 0, 3})
            FillSolid(paint.dc, x + dot, std::min<int>(button.bottom - 4, y + 4), 1, 1, colour);
    }
    return GetCellButtonWidth();
}

void C_Gui_TabStampWithButton::OpenList(C_Gui_Table& table, C_Gui_TabField& cell, const C_StringU& editorText)
{
    C_Gui_TabWgtComboDlg& list = table.GetEdit().GetDropDown();
    list.Open(cell, GetListEntries(cell), cell.GetText(), visibleRows);
    if (list.IsOpen())
        list.SelectByText(editorText);
}

void C_Gui_TabStampWithButton::FindEntry(C_Gui_Table& table, UINT letter)
{
    // List-only stamps pass on the key that began the edit, which is 0 if there was none. That,
    // control characters and the space find nothing.
    if (letter > u' ' && table.GetEdit().GetDropDown().IsOpen())
        table.GetEdit().GetDropDown().TypeAhead(static_cast<char16_t>(letter));
}

void C_Gui_TabStampWithButton::CloseList(C_Gui_Table& table)
{
    table.GetEdit().GetDropDown().Close();
}

// --- Kinds ----------------------------------------------------------------------------------------------------------

CWnd* C_Gui_TabStampNumCombo::ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool openList)
{
    GetEditor().SetOverrideText(cell.Has(C_Gui_TabField::kExplicitText), cell.GetText());
    return T_StampWithButton::ShowEditor(rect, cell, key, openList);
}

void C_Gui_TabStampNumCombo::RefreshEditor()
{
    if (C_Gui_TabField* cell = mTable.GetEdit().GetCell())
        GetEditor().SetOverrideText(cell->Has(C_Gui_TabField::kExplicitText), cell->GetText());
    T_StampWithButton::RefreshEditor();
}

void C_Gui_TabStampNumCombo::EndEdit(bool applied, HWND focus)
{
    T_StampWithButton::EndEdit(applied, focus);
    // The base ends the edit first, while the override still holds. Then it must go, as the editor
    // is shared with other cells.
    GetEditor().SetOverrideText(false, {});
}

void C_Gui_TabStampNumCombo::TakeEditorValue(bool& changed)
{
    // The override text is not the cell's number, so nothing is taken from the editor and
    // `changed` stays as the caller set it.
    if (!mTable.GetEdit().GetCell()->Has(C_Gui_TabField::kExplicitText))
        T_StampWithButton::TakeEditorValue(changed);
}

void C_Gui_TabStampNumCombo::TakeChoice(int32_t index, const C_StringU& text)
{
    if (index < 0 || isListOnly || !CanTakeValue())
        return;
    // Counts the choice as typed, so that C_Gui_TabEdit::GoOn calls RefreshBehindInput instead of
    // RefreshEditor if the cell's text has changed meanwhile.
    MarkEditorInput();
    C_Gui_TabWgtNumEditline& editor = GetEditor();
    editor.SetValue(editor.GetFormat().ParseNumberText(text));
    editor.SetCaretByDigits(editor.GetWindowTextLength(), true); // the caret stands behind the number
}

void C_Gui_TabStampMaskCombo::TakeChoice(int32_t index, const C_StringU& text)
{
    if (index < 0 || isListOnly || !CanTakeValue())
        return;
    MarkEditorInput();
    C_Gui_TabWgtMaskEditline& editor = mTable.GetEdit().GetMaskEditor();
    // The mask depends on the chosen text, so it is set before the text goes in.
    editor.SetFormat(FindMaskFor(*mTable.GetEdit().GetCell(), text));
    editor.SetValueText(text);
    editor.MoveCaretToEnd();
}

// --- Typeless columns -----------------------------------------------------------------------------------------------

C_Gui_TabStamp& C_Gui_TabStampTypeless::GetStampForField(const C_Gui_TabField* cell)
{
    if (!cell || cell->GetCellType() == 0)
        return *this;
    // A new type gets an empty slot, which the reference then fills. Later calls for that type
    // return the same object, which matters to C_Gui_TabEdit::GoOn, as it compares stamps by
    // address.
    std::unique_ptr<C_Gui_TabStamp>& inner = mInner[cell->GetCellType()];
    if (!inner) {
        inner = MakeStampForCell(mTable, cell->GetCellType());
        CopySettingsTo(*inner);
    }
    return *inner;
}

void C_Gui_TabStampTypeless::SyncInnerStamps()
{
    // Inner stamps hold copies, so a later change to the column's settings reaches the existing
    // ones only through here.
    for (const auto& [type, stamp] : mInner)
        CopySettingsTo(*stamp);
}

void C_Gui_TabStampTypeless::CopySettingsTo(C_Gui_TabStamp& stamp) const
{
    // The cast limits the assignment to the settings base and leaves the rest of the inner stamp
    // alone. Flags such as isListOnly are not part of S_ButtonSettings, so the one below does not
    // copy them.
    static_cast<S_StampSettings&>(stamp) = *this;
    stamp.SetColumnIndex(mColumn);
    stamp.SetEntry(mEntry);
    if (C_Gui_TabStampWithButton* button = stamp.AsButtonStamp())
        static_cast<S_ButtonSettings&>(*button) = *this;
}

} // namespace client
