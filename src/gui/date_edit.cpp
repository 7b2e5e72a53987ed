/*
 * Wraps a date picker control that holds the date itself; values pass in and out as messages with
 * a SYSTEMTIME. Keys and characters are looked at before the control gets them, and clipboard keys
 * become WM_COPY, WM_CUT and WM_PASTE, which OnWndMsg answers. That way copying works even where
 * editing is not allowed. When the focus leaves, the line gives mWayBack a function to run later,
 * and it turns to mWayBack again when the focus returns.
 */
#include "gui/date_edit.h"

#include "base/process/input_state.h"
#include "base/values/country_entry.h"
#include "gui/number_text.h"

#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

C_DateTime FromSystemTime(const SYSTEMTIME& time)
{
    const C_Date date = C_Date::FromYmd(time.wYear, time.wMonth, time.wDay);
    // C_DateTime takes seconds and milliseconds as one number: 5 s and 250 ms become 5250.
    // SetValue splits them again.
    return C_DateTime(date, time.wHour, time.wMinute, time.wSecond * 1000 + time.wMilliseconds);
}

} // namespace

bool C_Gui__DateTimePickerEditline::CreateLine(CWnd& parent, int id, bool withArrows)
{
    // The window class has to be registered before CreateEx can use it. The line is created with
    // no size, so the caller has to place it.
    RegisterControls();
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | (withArrows ? DTS_UPDOWN : 0);
    return CreateEx(0, DATETIMEPICK_CLASS, nullptr, style, 0, 0, 0, 0, parent.m_hWnd, id);
}

void C_Gui__DateTimePickerEditline::ShowUpDown(bool show)
{
    // The arrows are the control's child window. Without one there is nothing to show, and if the
    // state is already right, no repaint is caused.
    const HWND arrows = platform::GetWindow(m_hWnd, GW_CHILD);
    if (arrows && (GetArrowWidth() > 0) != show) {
        platform::ShowWindow(arrows, show ? SW_SHOWNA : SW_HIDE);
        Invalidate(FALSE);
    }
}

int32_t C_Gui__DateTimePickerEditline::GetArrowWidth() const
{
    const HWND arrows = platform::GetWindow(m_hWnd, GW_CHILD);
    // Reads the arrows' own style bit, since IsWindowVisible would also say no while a parent is
    // hidden.
    return arrows && GetWindowLong(arrows, GWL_STYLE) & WS_VISIBLE ? GetSystemMetrics(SM_CXVSCROLL) : 0;
}

void C_Gui__DateTimePickerEditline::SetFormat(const C_StringU& pattern)
{
    mPattern = pattern;
    SendMessage(DTM_SETFORMAT, 0, reinterpret_cast<LPARAM>(pattern.GetText()));
}

// --- Value ----------------------------------------------------------------------------------------------------------

void C_Gui__DateTimePickerEditline::SetValue(const C_DateTime& value)
{
    const S_DateParts parts = value.GetParts();
    const auto word = [](int32_t number) { return static_cast<WORD>(number); };
    const int32_t milliseconds = value.GetMilliseconds();
    // The 0 is the day of the week, which SYSTEMTIME has between month and day.
    const SYSTEMTIME time{word(parts.year),          word(parts.month),        0,
                          word(parts.day),           word(value.GetHour()),    word(value.GetMinute()),
                          word(milliseconds / 1000), word(milliseconds % 1000)};
    SendMessage(DTM_SETSYSTEMTIME, value.IsEmpty() ? GDT_NONE : GDT_VALID, reinterpret_cast<LPARAM>(&time));
    Invalidate(FALSE);
}

C_DateTime C_Gui__DateTimePickerEditline::AskDate(bool former) const
{
    SYSTEMTIME time;
    const LRESULT kind = SendMessage(DTM_GETSYSTEMTIME, former, reinterpret_cast<LPARAM>(&time));
    // The time is read only for GDT_VALID; otherwise it may never have been filled in, and an
    // empty date is returned.
    return kind == GDT_VALID ? FromSystemTime(time) : C_DateTime::FromDouble(kNoNumber);
}

BOOL C_Gui__DateTimePickerEditline::OnReflectedNotify(NMHDR* header, LRESULT*)
{
    if (header->code != DTN_FORMAT)
        return FALSE;
    // The control asks for the text of a field in the pattern that it can't format itself; the
    // answer uses the names of the date's country.
    auto& question = *reinterpret_cast<NMDATETIMEFORMAT*>(header);
    question.text = FromSystemTime(question.st).Format(&GetDateCountry(), question.pszFormat).GetU().GetView();
    return TRUE;
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void C_Gui__DateTimePickerEditline::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    UseEditingKey(WM_KEYDOWN, key, !IsEditable());
    const bool isArrow = key == VK_LEFT || key == VK_RIGHT; // the arrows would bring a date into an empty line
    // Exactly one of the two keys must be down: Ctrl+Insert copies, Shift+Insert pastes. These
    // branches come before the test for editing so that copying is always possible; OnWndMsg
    // itself holds back changes.
    if (key == VK_INSERT && IsCtrlDown() != IsShiftDown())
        SendMessage(IsCtrlDown() ? WM_COPY : WM_PASTE);
    else if (key == VK_DELETE && IsShiftDown())
        SendMessage(WM_CUT);
    else if (!IsEditable() && (!isArrow || !GetValue().IsValid()))
        return;
    else if (key == VK_DELETE || (key == VK_BACK && !SendMessage(DTM_TAKEKEYBACK)))
        Empty();
    else if (key != VK_BACK)
        CWnd::OnKeyDown(key, repeat, flags);
}

void C_Gui__DateTimePickerEditline::OnChar(UINT character, UINT repeat, UINT flags)
{
    const bool isText = character >= u' '; // Ctrl+Z is none
    UseEditingKey(WM_CHAR, character, !IsEditable());
    mbTyped |= isText && IsEditable();
    // Clipboard characters are control codes and no text, so they are tried first and also in a
    // line that can't be edited. Other control codes end here.
    if (!HandleClipboardCharacter(character) && isText && IsEditable())
        CWnd::OnChar(character, repeat, flags);
}

C_Gui_WayBack::Way C_Gui__DateTimePickerEditline::FindWayBack()
{
    C_Gui_WayBack::Way way;
    SendMessage(DTM_FINDWAYBACK, 0, reinterpret_cast<LPARAM>(&way));
    return way;
}

void C_Gui__DateTimePickerEditline::OnSetFocus(CWnd* former)
{
    CWnd::OnSetFocus(former);
    mWayBack.Return(*this, former);
}

void C_Gui__DateTimePickerEditline::OnKillFocus(CWnd* next)
{
    const C_Gui_WayBack::Way way = FindWayBack();
    mbTyped = false;
    CWnd::OnKillFocus(next);
    // The text is noted after the base class has handled the loss of focus. If it differs by the
    // time the function runs, the line has a new value, which must not be overwritten. The
    // function uses this and must not outlive the line.
    mWayBack.Leave(*this, next, [this, way, left = GetShownText()] {
        if (GetShownText() == left)
            way();
    });
}

// --- Clipboard ------------------------------------------------------------------------------------------------------

void C_Gui__DateTimePickerEditline::Empty()
{
    // SetValue with an empty value sends the same message but does not call OnEmptied, which is
    // called last and so finds the line already emptied.
    SendMessage(DTM_SETSYSTEMTIME, GDT_NONE);
    Invalidate(FALSE);
    OnEmptied();
}

bool C_Gui__DateTimePickerEditline::HandleClipboardCharacter(UINT character)
{
    // Ctrl with a letter arrives as its number in the alphabet: Ctrl+C is 3, and 3 + '@' (64) is
    // 'C'. Typed text starts at 32 and gives at least 96, beyond 'X', so it matches no case.
    switch (character + '@') {
    case 'A': DefWindowProc(WM_CHAR, character, 0); return true;
    case 'C': SendMessage(WM_COPY); return true;
    case 'V': SendMessage(WM_PASTE); return true;
    case 'X': SendMessage(WM_CUT); return true;
    default: return false;
    }
}

BOOL C_Gui__DateTimePickerEditline::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message != WM_COPY && message != WM_CUT && message != WM_PASTE)
        return CWnd::OnWndMsg(message, wParam, lParam, result);
    UseEditingKey(message, 0, !IsEditable()); // some windows send these messages when the clipboard's keys are pressed
    // Fetched before Empty, or a cut would find nothing to copy. An empty line leaves the
    // clipboard as it is, and cutting where editing is not allowed only copies.
    std::u16string text(GetShownText().GetView());
    if (message != WM_PASTE && !text.empty())
        SetClipboardText(text);
    if (message == WM_CUT && IsEditable())
        Empty();
    // SendMessage returns only after the text has been handled, so the pointer into the local
    // string stays valid long enough.
    if (message == WM_PASTE && IsEditable() && GetClipboardText(text))
        SendMessage(DTM_ENTERTEXT, 0, reinterpret_cast<LPARAM>(text.c_str()));
    return TRUE;
}

} // namespace client
