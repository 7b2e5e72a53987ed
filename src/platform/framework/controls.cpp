// Labels, buttons, text fields, scroll bars and arrows: operations as messages.
#include "platform/controls/button.h"
#include "platform/controls/edit.h"
#include "platform/controls/static.h"
#include "platform/controls/up_down.h"
#include "platform/framework/control_calls.h"

namespace platform {

using namespace control_calls;

// --- Static, button -------------------------------------------------------------------------------------------------

BOOL CStatic::Create(const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return Make(*this, WC_STATIC, text, style, rect, parent, id);
}

HICON CStatic::SetIcon(HICON icon)
{
    return static_cast<HICON>(SendMessage(STM_SETICON, icon));
}

BOOL CButton::Create(const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return Make(*this, WC_BUTTON, text, style, rect, parent, id);
}

void CButton::DrawItem(DRAWITEMSTRUCT*) {}

BOOL CButton::OnReflectedDrawItem(DRAWITEMSTRUCT* item)
{
    DrawItem(item);
    return TRUE;
}

// --- Edit -----------------------------------------------------------------------------------------------------------

BOOL CEdit::Create(DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return Make(*this, WC_EDIT, nullptr, style, rect, parent, id);
}

void CEdit::SetSel(int start, int end, BOOL noScroll)
{
    SendMessage(EM_SETSEL, Number(start), end);
    if (!noScroll)
        SendMessage(EM_SCROLLCARET);
}

void CEdit::GetSel(int& start, int& end) const
{
    DWORD from = 0;
    DWORD to = 0;
    SendMessage(EM_GETSEL, reinterpret_cast<WPARAM>(&from), At(&to));
    start = static_cast<int>(from);
    end = static_cast<int>(to);
}

void CEdit::ReplaceSel(const WCHAR* text, BOOL undoable)
{
    SendMessage(EM_REPLACESEL, undoable != 0, At(text));
}

int CEdit::CharFromPos(CPoint point) const
{
    const int answer =
        Ask(*this, EM_CHARFROMPOS, 0, MAKELPARAM(static_cast<unsigned>(point.x), static_cast<unsigned>(point.y)));
    return answer == -1 ? -1 : static_cast<int>(LOWORD(static_cast<uint32_t>(answer)));
}

void CEdit::LimitText(int length)
{
    SendMessage(EM_LIMITTEXT, Number(length));
}

void CEdit::SetPasswordChar(WCHAR character)
{
    SendMessage(EM_SETPASSWORDCHAR, character);
}

BOOL CEdit::SetReadOnly(BOOL readOnly)
{
    return Ask(*this, EM_SETREADONLY, readOnly != 0);
}

void CEdit::SetMargins(UINT left, UINT right)
{
    SendMessage(EM_SETMARGINS, EC_LEFTMARGIN | EC_RIGHTMARGIN, MAKELPARAM(left, right));
}

void CEdit::SetRect(const RECT* rect)
{
    SendMessage(EM_SETRECT, 0, At(rect));
}

void CEdit::GetRect(RECT* rect) const
{
    SendMessage(EM_GETRECT, 0, At(rect));
}

BOOL CEdit::CanUndo() const
{
    return Ask(*this, EM_CANUNDO);
}

BOOL CEdit::Undo()
{
    return Ask(*this, EM_UNDO);
}

// --- Scroll bar, up-down --------------------------------------------------------------------------------------------

BOOL CScrollBar::Create(DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return Make(*this, WC_SCROLLBAR, nullptr, style, rect, parent, id);
}

BOOL CSpinButtonCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return Make(*this, UPDOWN_CLASS, nullptr, style, rect, parent, id);
}

void CSpinButtonCtrl::SetRange32(int lower, int upper)
{
    SendMessage(UDM_SETRANGE32, Number(lower), upper);
}

void CSpinButtonCtrl::GetRange32(int& lower, int& upper) const
{
    SendMessage(UDM_GETRANGE32, reinterpret_cast<WPARAM>(&lower), At(&upper));
}

int CSpinButtonCtrl::SetPos32(int position)
{
    return Ask(*this, UDM_SETPOS32, 0, position);
}

int CSpinButtonCtrl::GetPos32(BOOL* failed) const
{
    return Ask(*this, UDM_GETPOS32, 0, At(failed));
}

CWnd* CSpinButtonCtrl::SetBuddy(CWnd* buddy)
{
    return FromHandle(static_cast<HWND>(SendMessage(UDM_SETBUDDY, buddy ? buddy->m_hWnd : 0)));
}

} // namespace platform
