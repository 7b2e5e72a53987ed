#include "gui/currency_edit.h"

#include "base/process/input_state.h"

#include "platform/dialog/message_box.h"
#include "platform/system/system_values.h"

namespace client {

// --- Value and text -------------------------------------------------------------------------------------------------

void C_CurrencyEdit::SetValue(double value)
{
    if (EqualDoubleOrBothNaN(value, GetValue()))
        return; // also when the server repeats the 0 of "-0,00" while the user is typing on
    mText.SetValue(value);
    Show();
}

void C_CurrencyEdit::SetFormat(const C_CurrencyFormat& format)
{
    if (format == mText.GetFormat())
        return;
    mText.SetFormat(format);
    Show();
}

void C_CurrencyEdit::Show()
{
    if (m_hWnd && GetWindowText() != mText.GetText().GetView())
        SetWindowText(mText.GetText().GetText());
}

void C_CurrencyEdit::OnKillFocus(CWnd* next)
{
    if (mText.GetValue() == 0 && std::signbit(mText.GetValue()))
        mText.SetValue(0); // "-0,00" is only the beginning of an amount
    Show();
    C_Gui_EditLineBase::OnKillFocus(next);
}

C_Gui_WayBack::Way C_CurrencyEdit::FindWayBack()
{
    return [this, text = mText, selection = GetSelection()] {
        if (!EqualDoubleOrBothNaN(text.GetValue(), GetValue()))
            return;
        mText = text;
        Show();
        SetSel(selection.start, selection.end);
    };
}

template <class Change> void C_CurrencyEdit::Edit(Change change)
{
    mText.Select(GetSelection());
    change(mText);
    Show();
    SetSel(mText.GetSelection().start, mText.GetSelection().end);
}

int C_CurrencyEdit::OnCreate(CREATESTRUCT* create)
{
    if (C_Gui_EditLineBase::OnCreate(create) == -1)
        return -1;
    Show();
    return 0;
}

BOOL C_CurrencyEdit::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message == EM_CANUNDO) {
        *result = !IsLocked() && mText.CanUndo();
        return TRUE;
    }
    if (message == EM_UNDO || message == WM_UNDO) {
        if (!IsLocked())
            Edit([](C_Gui_CurrencyText& text) { text.Undo(); });
        *result = TRUE;
        return TRUE;
    }
    return C_Gui_EditLineBase::OnWndMsg(message, wParam, lParam, result);
}

COLORREF C_CurrencyEdit::GetBackgroundColor() const
{
    return IsWindowEnabled() ? GetFormat().backgroundColour.value_or(GetSysColor(COLOR_WINDOW))
                             : GetSysColor(COLOR_BTNFACE);
}

COLORREF C_CurrencyEdit::GetTextColor() const
{
    const bool isNegative = GetValue() < 0;
    return IsWindowEnabled() ? (isNegative ? GetFormat().negativeColour : GetFormat().positiveColour)
                                   .value_or(GetSysColor(COLOR_WINDOWTEXT))
                             : GetSysColor(COLOR_GRAYTEXT);
}

HBRUSH C_CurrencyEdit::OnReflectedCtlColor(CDC* dc, UINT)
{
    SetTextColor(dc->m_hDC, GetTextColor());
    SetBkColor(dc->m_hDC, GetBackgroundColor());
    return mBackground.Get(GetBackgroundColor());
}

void C_CurrencyEdit::AfterClick()
{
    const S_Selection selection = GetSelection();
    const auto [start, end] = GetFormat().FindNumberSpan(mText.GetText().GetView());
    const bool isBeside = selection.start < static_cast<int>(start) || selection.end > static_cast<int>(end);
    if (platform::GetCapture() != m_hWnd && selection.IsEmpty() && isBeside)
        SelectAll();
}

void C_CurrencyEdit::OnLButtonDblClk(UINT flags, CPoint point)
{
    C_Gui_EditLineBase::OnLButtonDblClk(flags, point);
    ReleaseCapture(); // else the smallest move of the mouse would select something else
    SelectAll();
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void C_CurrencyEdit::OnChar(UINT character, UINT, UINT)
{
    if (HandleControlCharacter(character) || IsLocked())
        return;
    const auto key = static_cast<char16_t>(character);
    // Users also type "12.50" where amounts are written as "12,50". A typed group separator does nothing.
    const bool isPoint = (key == u'.' || key == u',') && key != GetFormat().groupSeparator;
    Edit([&](C_Gui_CurrencyText& text) {
        if (isPoint || key == GetFormat().decimalSeparator) {
            if (!text.TypeDecimalSeparator())
                MessageBeep(static_cast<UINT>(-1));
        } else if (key == u'-') {
            text.TypeMinus();
        } else if (key == u'+') {
            text.TypePlus();
        } else if (key >= u'0' && key <= u'9') {
            text.TypeDigit(key);
        }
    });
}

void C_CurrencyEdit::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    switch (key) {
    case VK_BACK:
        if (!IsLocked())
            Edit([](C_Gui_CurrencyText& text) { text.Backspace(); });
        return;
    case VK_DELETE:
        if (IsLocked())
            return;
        if (IsShiftDown())
            Cut();
        else
            Edit([](C_Gui_CurrencyText& text) { text.DeleteForward(); });
        return;
    case VK_INSERT: mText.SetOverwriting(!mText.IsOverwriting()); return;
    case VK_HOME:
    case VK_END:
    case VK_LEFT:
    case VK_RIGHT: {
        DefWindowProc(WM_KEYDOWN, key, static_cast<LPARAM>(repeat | flags << 16));
        const auto start = static_cast<int>(GetFormat().FindNumberSpan(mText.GetText().GetView()).start);
        if (GetSelection().IsEmpty() && GetSelection().end < start)
            PlaceCaret(start);
        return;
    }
    default: return;
    }
}

void C_CurrencyEdit::OnSysKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_BACK)
        Undo();
    else
        C_Gui_EditLineBase::OnSysKeyDown(key, repeat, flags);
}

// --- Clipboard ------------------------------------------------------------------------------------------------------

void C_CurrencyEdit::InsertText(std::u16string_view text)
{
    if (!IsLocked())
        Edit([text](C_Gui_CurrencyText& amount) { amount.Insert(text); });
}

void C_CurrencyEdit::DropText(const C_StringU& dropped, const POINT& point)
{
    if (IsLocked() || GetFormat().FindNumberSpan(dropped.GetView()).IsEmpty())
        return;
    C_StringU text = dropped;
    text.Trim();
    if (IsCtrlDown()) {
        const int place = CharFromPos(point); // outside the text: at the end
        C_StringU whole = mText.GetText();
        const bool hasLostSign = place != 0 && text.GetView().starts_with(u'-'); // no minus inside an amount
        whole.InsertView(place, text.GetView().substr(hasLostSign));
        text = whole;
    }
    SetSel(0, -1);
    InsertText(text.GetView());
}

void C_CurrencyEdit::Cut()
{
    C_Gui_EditLineBase::Copy(); // derived classes may do something else when the user copies
    if (!IsLocked() && !GetSelection().IsEmpty())
        Edit([](C_Gui_CurrencyText& text) { text.DeleteForward(); });
}

void C_CurrencyEdit::Clear()
{
    if (!IsLocked())
        Edit([](C_Gui_CurrencyText& text) { text.Clear(); });
}

} // namespace client
