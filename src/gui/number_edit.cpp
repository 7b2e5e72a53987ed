/*
 * Passes edits on to the number text and keeps the selection within the selectable length, so that
 * it stays off the suffix.
 */
#include "gui/number_edit.h"

#include <algorithm>

namespace client {

void C_NumEditline::SetEmptyText(const C_StringU& text)
{
    mText.SetEmptyText(text);
    Show();
}

void C_NumEditline::SetCaretByDigits(int digits, bool afterDecimal)
{
    Edit([=](C_Gui_NumberText& text) { text.PlaceCaret({digits, afterDecimal}); });
}

bool C_NumEditline::SelectAll()
{
    if (WindowRect().IsRectEmpty())
        return false;
    SetSel(GetSelectableLength(), 0);
    return true;
}

void C_NumEditline::AfterClick()
{
    const S_Selection selection = GetSelection();
    const int length = GetSelectableLength();
    // With a selectable length of 2, a selection from 0 to 5 becomes 0 to 2, and a caret at 4 goes
    // to 2.
    if (selection.end > length)
        SetSel(std::min(selection.start, length), length);
}

void C_NumEditline::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    // The key has to act first, since it may move the caret into the suffix.
    T_Gui_ValueLine::OnKeyDown(key, repeat, flags);
    AfterClick();
}

void C_NumEditline::Clear()
{
    Edit([](C_Gui_NumberText& text) { text.Delete(); });
}

} // namespace client
