/*
 * Ties an edit control to an amount held by C_Gui_CurrencyText. Undo and deletion go to that text
 * through Edit, because the undo step is kept there and not in the control. After keys and clicks
 * the caret is checked against the number's span. Colours come from the currency format, with the
 * system's as fallback.
 */
#include "gui/currency_edit.h"

#include "platform/system/system_values.h"

namespace client {

BOOL C_CurrencyEdit::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message == EM_CANUNDO) {
        *result = !IsLocked() && mText.CanUndo();
        return TRUE;
    }
    if (message == EM_UNDO || message == WM_UNDO) {
        Edit([](C_Gui_CurrencyText& text) { text.Undo(); });
        *result = TRUE;
        return TRUE;
    }
    return T_Gui_ValueLine::OnWndMsg(message, wParam, lParam, result);
}

COLORREF C_CurrencyEdit::GetBackgroundColor() const
{
    return IsWindowEnabled() ? GetFormat().backgroundColour.value_or(GetSysColor(COLOR_WINDOW))
                             : GetSysColor(COLOR_BTNFACE);
}

COLORREF C_CurrencyEdit::GetTextColor() const
{
    if (!IsWindowEnabled())
        return GetSysColor(COLOR_GRAYTEXT);
    // -0 and a missing amount (NaN) are not below 0, so both get the positive colour.
    const auto colour = GetValue() < 0 ? GetFormat().negativeColour : GetFormat().positiveColour;
    return colour.value_or(GetSysColor(COLOR_WINDOWTEXT));
}

HBRUSH C_CurrencyEdit::OnReflectedCtlColor(CDC* dc, UINT)
{
    SetTextColor(dc->m_hDC, GetTextColor());
    SetBkColor(dc->m_hDC, GetBackgroundColor());
    // Windows paints with the brush after this method has returned, so a member has to hold it.
    return mBackground.Get(GetBackgroundColor());
}

void C_CurrencyEdit::AfterClick()
{
    const S_Selection selection = GetSelection();
    const auto [start, end] = GetFormat().FindNumberSpan(mText.GetText().GetView());
    // In "12,50 EUR" the number spans 0 to 5: a caret at 5 stays, one at 7 selects everything.
    // While the mouse is captured, a selection may still be being drawn, so nothing happens.
    const bool isBeside = selection.start < static_cast<int>(start) || selection.end > static_cast<int>(end);
    if (platform::GetCapture() != m_hWnd && selection.IsEmpty() && isBeside)
        SelectAll();
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void C_CurrencyEdit::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_INSERT)
        mText.SetOverwriting(!mText.IsOverwriting());
    T_Gui_ValueLine::OnKeyDown(key, repeat, flags);
    // Checked after the base class has moved the caret: Home, for instance, must not leave it
    // before a leading symbol.
    const auto start = static_cast<int>(GetFormat().FindNumberSpan(mText.GetText().GetView()).start);
    if (GetSelection().IsEmpty() && GetSelection().end < start)
        PlaceCaret(start);
}

void C_CurrencyEdit::OnSysKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_BACK)
        Undo();
    else
        T_Gui_ValueLine::OnSysKeyDown(key, repeat, flags);
}

void C_CurrencyEdit::Clear()
{
    Edit([](C_Gui_CurrencyText& text) { text.Clear(); });
}

} // namespace client
