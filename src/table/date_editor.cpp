#include "table/date_editor.h"

#include "table/drop_down.h"

#include "base/date.h"
#include "base/input_state.h"
#include "gui/number_text.h"

#include "platform/controls/date_picker.h"

#include <cmath>

namespace client {

namespace {

// The letters of the control; what is no field becomes quoted text.
std::u16string ToPickerFormat(std::u16string_view pattern)
{
    constexpr std::u16string_view kLetters = u"DdTtMYyJjHhms";
    constexpr std::u16string_view kFields = u"ddddMyyyyHhms";
    std::u16string format;
    for (const char16_t letter : pattern) {
        const size_t field = kLetters.find(letter);
        if (field != kLetters.npos)
            format += kFields[field];
        else if (letter == u' ' || letter == u'.' || letter == u':' || letter == u'/' || letter == u'-' ||
                 letter == u',')
            format += letter;
        else if (letter != u'\'')
            (format += u'\'') += std::u16string{letter, u'\''};
    }
    return format;
}

} // namespace

void C_Gui_TabWgtDateEditline::Prepare(C_Gui_TabStamp& stamp, const C_Gui_TabField& cell, const C_StringU& pattern)
{
    mStamp = &stamp;
    mTable.SetEditorWindow(this);
    if (!m_hWnd)
        CreateEx(0, u"SysDateTimePick32", u"", WS_CHILD | WS_CLIPSIBLINGS, 0, 0, 0, 0, mTable.m_hWnd, 1);
    SetFont(mTable.GetFont(mTable.GetCellFontId(cell, true, true)), FALSE);
    SendMessage(DTM_SETFORMAT, 0, reinterpret_cast<LPARAM>(ToPickerFormat(pattern.GetView()).c_str()));
    mbChanged = false;
}

void C_Gui_TabWgtDateEditline::Show(const CRect& rect, UINT key)
{
    SetWindowPos(HWND_TOP, rect.left, rect.top, rect.Width(), rect.Height(), SWP_SHOWWINDOW);
    SetFocus();
    if (key >= VK_SPACE)
        SendMessage(WM_CHAR, key);
}

void C_Gui_TabWgtDateEditline::SetValue(double value)
{
    const C_DateTime date = std::isnan(value) ? C_DateTime::Zero() : C_DateTime::FromDouble(value);
    if (std::isnan(value) || !date.IsValid()) {
        SendMessage(DTM_SETSYSTEMTIME, GDT_NONE);
        return;
    }
    SYSTEMTIME time;
    time.wYear = static_cast<WORD>(date.GetYear());
    time.wMonth = static_cast<WORD>(date.GetMonth());
    time.wDay = static_cast<WORD>(date.GetDay());
    time.wHour = static_cast<WORD>(date.GetHour());
    time.wMinute = static_cast<WORD>(date.GetMinute());
    time.wSecond = static_cast<WORD>(date.GetMilliseconds() / 1000);
    SendMessage(DTM_SETSYSTEMTIME, GDT_VALID, reinterpret_cast<LPARAM>(&time));
}

double C_Gui_TabWgtDateEditline::GetValue() const
{
    SYSTEMTIME time;
    if (SendMessage(DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&time)) != GDT_VALID)
        return kNoNumber;
    return C_DateTime(C_Date::FromYmd(time.wYear, time.wMonth, time.wDay), time.wHour, time.wMinute,
                      time.wSecond * 1000)
        .ToDouble(false);
}

void C_Gui_TabWgtDateEditline::Choose(double value)
{
    SetValue(value);
    mbChanged = true;
}

BOOL C_Gui_TabWgtDateEditline::OnReflectedNotify(NMHDR* header, LRESULT* result)
{
    if (header->code != DTN_DATETIMECHANGE)
        return CWnd::OnReflectedNotify(header, result);
    mbChanged = true;
    mStamp->MarkEditorInput();
    return TRUE;
}

bool C_Gui_TabWgtDateEditline::End(bool apply)
{
    if (!mTable.EndCellEdit(apply, mTable.m_hWnd))
        return false;
    mTable.SetFocus();
    return true;
}

void C_Gui_TabWgtDateEditline::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (mTable.GetDropDown().HandleKey(key)) {
        mbKeyTaken = key == VK_RETURN || key == VK_ESCAPE;
        return;
    }
    if (key == VK_DELETE || key == VK_BACK) {
        Choose(kNoNumber);
        return;
    }
    const bool leads = key == VK_PRIOR || key == VK_NEXT || (key >= VK_LEFT && key <= VK_DOWN);
    if (!IsCtrlDown())
        CWnd::OnKeyDown(key, repeat, flags);
    else if (leads && End(true))
        mTable.MoveByKey(key);
}

void C_Gui_TabWgtDateEditline::OnChar(UINT character, UINT repeat, UINT flags)
{
    if (std::exchange(mbKeyTaken, false))
        return;
    switch (character) {
    case VK_TAB:
        if (End(true))
            mTable.MoveByKey(VK_TAB);
        return;
    case VK_RETURN: End(true); return;
    case VK_ESCAPE: End(false); return;
    default: CWnd::OnChar(character, repeat, flags);
    }
}

void C_Gui_TabWgtDateEditline::OnKillFocus(CWnd* next)
{
    CWnd::OnKillFocus(next);
    if (next != &mTable)
        mTable.OnEditorKillFocus(next ? next->m_hWnd : 0);
}

} // namespace client
