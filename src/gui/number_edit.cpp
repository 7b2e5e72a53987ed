#include "gui/number_edit.h"

#include "base/process/input_state.h"

#include <algorithm>
#include <tuple>

namespace client {

namespace {

bool HasDigits(std::u16string_view text)
{
    return text.find_first_of(u"0123456789") != text.npos;
}

bool IsSameFormat(const C_Format& first, const C_Format& second)
{
    const auto parts = [](const C_Format& format) {
        return std::tuple(format.GetName(), format.GetSuffix().GetU(), format.GetDecimalCharacter(),
                          format.GetGroupCharacter(), format.GetKind());
    };
    return parts(first) == parts(second);
}

} // namespace

// --- Value and text -------------------------------------------------------------------------------------------------

void C_NumEditline::SetValue(double value)
{
    if (!EqualDoubleOrBothNaN(value, GetValue()))
        RenderValue(value);
}

void C_NumEditline::SetFormat(const C_Format& format)
{
    if (IsSameFormat(format, GetFormat()))
        return; // the user may be typing "-" or "12,", which must stay
    mText.SetFormat(format);
    if (IsNumberFormat())
        RenderValue(GetValue());
}

void C_NumEditline::SetEmptyText(const C_StringU& text)
{
    mText.SetEmptyText(text);
    Show();
}

void C_NumEditline::SetOverrideText(bool on, const C_StringU& text)
{
    const bool was = mOverrideText.has_value();
    mOverrideText = on ? std::optional(text) : std::nullopt;
    if (on)
        Show();
    else if (was && IsNumberFormat())
        RenderValue(GetValue());
}

void C_NumEditline::RenderValue(double value, int zeros)
{
    if (!mOverrideText)
        mText.Render(value, zeros);
    Show();
}

void C_NumEditline::Show()
{
    const C_StringU text = mOverrideText ? *mOverrideText : mText.GetText();
    if (m_hWnd && GetWindowText() != text.GetView())
        SetWindowText(text.GetText());
}

C_Gui_WayBack::Way C_NumEditline::FindWayBack()
{
    return [this, text = mText, selection = GetSelection()] {
        if (!EqualDoubleOrBothNaN(text.GetValue(), GetValue()))
            return;
        mText = text;
        Show();
        SetSel(selection.start, selection.end);
    };
}

template <class Change> void C_NumEditline::Edit(Change change)
{
    if (mOverrideText)
        return;
    mText.Select(GetSelection());
    change(mText);
    Show();
    SetSel(mText.GetSelection().start, mText.GetSelection().end);
}

int C_NumEditline::OnCreate(CREATESTRUCT* create)
{
    if (C_Gui_EditLineBase::OnCreate(create) == -1)
        return -1;
    if (IsNumberFormat())
        RenderValue(GetValue());
    return 0;
}

void C_NumEditline::OnKillFocus(CWnd* next)
{
    // What was typed takes its final form.
    if (IsNumberFormat())
        RenderValue(GetValue());
    C_Gui_EditLineBase::OnKillFocus(next);
}

// --- Selection ------------------------------------------------------------------------------------------------------

void C_NumEditline::SetCaretByDigits(int digits, bool afterDecimal)
{
    Edit([=](C_Gui_NumberText& text) { text.PlaceCaret({digits, afterDecimal}); });
}

bool C_NumEditline::SelectAll()
{
    if (WindowRect().IsRectEmpty())
        return false;
    SetSel(mText.GetNumberLength(), 0);
    return true;
}

void C_NumEditline::AfterClick()
{
    const S_Selection selection = GetSelection();
    const int length = mText.GetNumberLength();
    if (!mOverrideText && selection.end > length)
        SetSel(std::min(selection.start, length), length);
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void C_NumEditline::OnChar(UINT character, UINT, UINT)
{
    if (platform::GetFocus() != m_hWnd)
        SetFocus();
    if (HandleControlCharacter(character) || IsLocked())
        return;
    const auto key = static_cast<char16_t>(character);
    if (kNumberKeys.find(key) != kNumberKeys.npos)
        Edit([key](C_Gui_NumberText& text) { text.Type(key); });
}

void C_NumEditline::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    switch (key) {
    case VK_BACK:
        if (!IsLocked())
            Edit([](C_Gui_NumberText& text) { text.Backspace(); });
        break;
    case VK_DELETE: Delete(); break;
    case VK_HOME:
    case VK_END:
    case VK_LEFT:
    case VK_RIGHT: DefWindowProc(WM_KEYDOWN, key, static_cast<LPARAM>(repeat | flags << 16)); break;
    default: return;
    }
    AfterClick();
}

// --- Clipboard ------------------------------------------------------------------------------------------------------

void C_NumEditline::InsertText(std::u16string_view text)
{
    if (!IsLocked() && HasDigits(text))
        Edit([text](C_Gui_NumberText& number) { number.Insert(text); });
}

void C_NumEditline::DropText(const C_StringU& dropped, const POINT& point)
{
    if (IsLocked() || !HasDigits(dropped.GetView()))
        return;
    C_StringU text = dropped;
    if (IsCtrlDown()) {
        text = mText.GetText();
        text.InsertView(CharFromPos(point), dropped.GetView()); // outside the text: at the end
    }
    SetSel(0, -1);
    InsertText(text.GetView());
}

void C_NumEditline::Cut()
{
    C_Gui_EditLineBase::Copy(); // derived classes may do something else when the user copies
    if (!GetSelection().IsEmpty())
        Delete();
}

void C_NumEditline::Delete()
{
    if (!IsLocked())
        Edit([](C_Gui_NumberText& text) { text.Delete(); });
}

} // namespace client
