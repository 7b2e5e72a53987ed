// Operations of the built-in controls, as their messages.
#include "platform/framework/controls.h"

#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/controls/static.h"
#include "platform/controls/tab.h"
#include "platform/controls/up_down.h"

#include <algorithm>

namespace platform {

namespace {

int Ask(const CWnd& control, UINT message, WPARAM wParam = 0, LPARAM lParam = 0)
{
    return static_cast<int>(control.SendMessage(message, wParam, lParam));
}

template <class T> LPARAM At(T* record)
{
    return reinterpret_cast<LPARAM>(record);
}

// Signed numbers that travel in a wParam.
WPARAM Number(int value)
{
    return static_cast<WPARAM>(value);
}

BOOL Make(CWnd& control, const WCHAR* className, const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id)
{
    RegisterControls();
    return control.CWnd::Create(className, text, style, rect, parent, id);
}

// A text whose length is asked first.
std::u16string TextOf(const CWnd& control, UINT getLength, UINT getText, int index)
{
    std::u16string text(static_cast<size_t>(std::max(Ask(control, getLength, Number(index)), 0)) + 1, u'\0');
    text.resize(static_cast<size_t>(std::max(Ask(control, getText, Number(index), At(text.data())), 0)));
    return text;
}

} // namespace

// --- Static, button -------------------------------------------------------------------------------------------------

BOOL CStatic::Create(const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return Make(*this, WC_STATIC, text, style, rect, parent, id);
}

HICON CStatic::SetIcon(HICON icon)
{
    return static_cast<HICON>(SendMessage(STM_SETICON, icon));
}

HICON CStatic::GetIcon() const
{
    return static_cast<HICON>(SendMessage(STM_GETICON));
}

HBITMAP CStatic::SetBitmap(HBITMAP bitmap)
{
    return static_cast<HBITMAP>(SendMessage(STM_SETIMAGE, IMAGE_BITMAP, bitmap));
}

BOOL CButton::Create(const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return Make(*this, WC_BUTTON, text, style, rect, parent, id);
}

int CButton::GetCheck() const
{
    return Ask(*this, BM_GETCHECK);
}

void CButton::SetCheck(int check)
{
    SendMessage(BM_SETCHECK, Number(check));
}

UINT CButton::GetState() const
{
    return static_cast<UINT>(SendMessage(BM_GETSTATE));
}

void CButton::SetState(BOOL pressed)
{
    SendMessage(BM_SETSTATE, pressed != 0);
}

void CButton::SetButtonStyle(UINT style, BOOL redraw)
{
    SendMessage(BM_SETSTYLE, style, redraw);
}

HICON CButton::SetIcon(HICON icon)
{
    return static_cast<HICON>(SendMessage(BM_SETIMAGE, IMAGE_ICON, icon));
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
    const int answer = Ask(*this, EM_CHARFROMPOS, 0, MAKELPARAM(static_cast<unsigned>(point.x), static_cast<unsigned>(point.y)));
    return answer == -1 ? -1 : static_cast<int>(LOWORD(static_cast<uint32_t>(answer)));
}

CPoint CEdit::PosFromChar(UINT index) const
{
    return CPoint(SendMessage(EM_POSFROMCHAR, index));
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

DWORD CEdit::GetMargins() const
{
    return static_cast<DWORD>(SendMessage(EM_GETMARGINS));
}

void CEdit::SetRect(const RECT* rect)
{
    SendMessage(EM_SETRECT, 0, At(rect));
}

void CEdit::GetRect(RECT* rect) const
{
    SendMessage(EM_GETRECT, 0, At(rect));
}

BOOL CEdit::GetModify() const
{
    return Ask(*this, EM_GETMODIFY);
}

void CEdit::SetModify(BOOL modified)
{
    SendMessage(EM_SETMODIFY, modified != 0);
}

BOOL CEdit::CanUndo() const
{
    return Ask(*this, EM_CANUNDO);
}

BOOL CEdit::Undo()
{
    return Ask(*this, EM_UNDO);
}

void CEdit::EmptyUndoBuffer()
{
    SendMessage(EM_EMPTYUNDOBUFFER);
}

int CEdit::GetLineCount() const
{
    return Ask(*this, EM_GETLINECOUNT);
}

int CEdit::LineLength(int character) const
{
    return Ask(*this, EM_LINELENGTH, Number(character));
}

int CEdit::LineIndex(int line) const
{
    return Ask(*this, EM_LINEINDEX, Number(line));
}

int CEdit::LineFromChar(int character) const
{
    return Ask(*this, EM_LINEFROMCHAR, Number(character));
}

std::u16string CEdit::GetLine(int line) const
{
    const int start = LineIndex(line);
    const int length = start < 0 ? 0 : std::min(LineLength(start), 0xFFFF);
    if (length <= 0)
        return {};
    // The buffer says in its first character how large it is.
    std::u16string text(static_cast<size_t>(length), u'\0');
    text[0] = static_cast<WCHAR>(length);
    text.resize(static_cast<size_t>(std::clamp(Ask(*this, EM_GETLINE, Number(line), At(text.data())), 0, length)));
    return text;
}

int CEdit::GetFirstVisibleLine() const
{
    return Ask(*this, EM_GETFIRSTVISIBLELINE);
}

void CEdit::LineScroll(int lines, int characters)
{
    SendMessage(EM_LINESCROLL, Number(characters), lines);
}

// --- List box -------------------------------------------------------------------------------------------------------

BOOL CListBox::Create(DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return Make(*this, WC_LISTBOX, nullptr, style, rect, parent, id);
}

int CListBox::AddString(const WCHAR* text)
{
    return Ask(*this, LB_ADDSTRING, 0, At(text));
}

int CListBox::InsertString(int index, const WCHAR* text)
{
    return Ask(*this, LB_INSERTSTRING, Number(index), At(text));
}

int CListBox::DeleteString(UINT index)
{
    return Ask(*this, LB_DELETESTRING, index);
}

void CListBox::ResetContent()
{
    SendMessage(LB_RESETCONTENT);
}

int CListBox::GetCount() const
{
    return Ask(*this, LB_GETCOUNT);
}

int CListBox::FindStringExact(int after, const WCHAR* text) const
{
    return Ask(*this, LB_FINDSTRINGEXACT, Number(after), At(text));
}

std::u16string CListBox::GetText(int index) const
{
    return TextOf(*this, LB_GETTEXTLEN, LB_GETTEXT, index);
}

LPARAM CListBox::GetItemData(int index) const
{
    return SendMessage(LB_GETITEMDATA, Number(index));
}

int CListBox::SetItemData(int index, LPARAM data)
{
    return Ask(*this, LB_SETITEMDATA, Number(index), data);
}

int CListBox::GetCurSel() const
{
    return Ask(*this, LB_GETCURSEL);
}

int CListBox::SetCurSel(int index)
{
    return Ask(*this, LB_SETCURSEL, Number(index));
}

int CListBox::GetSel(int index) const
{
    return Ask(*this, LB_GETSEL, Number(index));
}

int CListBox::SetSel(int index, BOOL select)
{
    return Ask(*this, LB_SETSEL, select != 0, index);
}

int CListBox::GetSelCount() const
{
    return Ask(*this, LB_GETSELCOUNT);
}

int CListBox::GetCaretIndex() const
{
    return Ask(*this, LB_GETCARETINDEX);
}

int CListBox::SetCaretIndex(int index, BOOL scroll)
{
    return Ask(*this, LB_SETCARETINDEX, Number(index), !scroll);
}

int CListBox::GetTopIndex() const
{
    return Ask(*this, LB_GETTOPINDEX);
}

int CListBox::SetTopIndex(int index)
{
    return Ask(*this, LB_SETTOPINDEX, Number(index));
}

int CListBox::GetItemHeight(int index) const
{
    return Ask(*this, LB_GETITEMHEIGHT, Number(index));
}

int CListBox::SetItemHeight(int index, UINT height)
{
    return Ask(*this, LB_SETITEMHEIGHT, Number(index), height);
}

int CListBox::GetItemRect(int index, RECT* rect) const
{
    return Ask(*this, LB_GETITEMRECT, Number(index), At(rect));
}

UINT CListBox::ItemFromPoint(CPoint point, BOOL& outside) const
{
    const auto answer = static_cast<DWORD>(
        SendMessage(LB_ITEMFROMPOINT, 0, MAKELPARAM(static_cast<unsigned>(point.x), static_cast<unsigned>(point.y))));
    outside = HIWORD(answer) != 0;
    return LOWORD(answer);
}

void CListBox::DrawItem(DRAWITEMSTRUCT*) {}

void CListBox::MeasureItem(MEASUREITEMSTRUCT*) {}

BOOL CListBox::OnReflectedDrawItem(DRAWITEMSTRUCT* item)
{
    DrawItem(item);
    return TRUE;
}

BOOL CListBox::OnReflectedMeasureItem(MEASUREITEMSTRUCT* item)
{
    MeasureItem(item);
    return TRUE;
}

// --- Combo box ------------------------------------------------------------------------------------------------------

BOOL CComboBox::Create(DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return Make(*this, WC_COMBOBOX, nullptr, style, rect, parent, id);
}

int CComboBox::AddString(const WCHAR* text)
{
    return Ask(*this, CB_ADDSTRING, 0, At(text));
}

int CComboBox::InsertString(int index, const WCHAR* text)
{
    return Ask(*this, CB_INSERTSTRING, Number(index), At(text));
}

int CComboBox::DeleteString(UINT index)
{
    return Ask(*this, CB_DELETESTRING, index);
}

void CComboBox::ResetContent()
{
    SendMessage(CB_RESETCONTENT);
}

int CComboBox::GetCount() const
{
    return Ask(*this, CB_GETCOUNT);
}

int CComboBox::FindStringExact(int after, const WCHAR* text) const
{
    return Ask(*this, CB_FINDSTRINGEXACT, Number(after), At(text));
}

std::u16string CComboBox::GetLBText(int index) const
{
    return TextOf(*this, CB_GETLBTEXTLEN, CB_GETLBTEXT, index);
}

LPARAM CComboBox::GetItemData(int index) const
{
    return SendMessage(CB_GETITEMDATA, Number(index));
}

int CComboBox::SetItemData(int index, LPARAM data)
{
    return Ask(*this, CB_SETITEMDATA, Number(index), data);
}

int CComboBox::GetCurSel() const
{
    return Ask(*this, CB_GETCURSEL);
}

int CComboBox::SetCurSel(int index)
{
    return Ask(*this, CB_SETCURSEL, Number(index));
}

BOOL CComboBox::SetEditSel(int start, int end)
{
    return Ask(*this, CB_SETEDITSEL, 0, MAKELPARAM(static_cast<unsigned>(start), static_cast<unsigned>(end)));
}

void CComboBox::LimitText(int length)
{
    SendMessage(CB_LIMITTEXT, Number(length));
}

void CComboBox::ShowDropDown(BOOL show)
{
    SendMessage(CB_SHOWDROPDOWN, show != 0);
}

BOOL CComboBox::GetDroppedState() const
{
    return Ask(*this, CB_GETDROPPEDSTATE);
}

int CComboBox::SetItemHeight(int index, UINT height)
{
    return Ask(*this, CB_SETITEMHEIGHT, Number(index), height);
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

CWnd* CSpinButtonCtrl::GetBuddy() const
{
    return FromHandle(static_cast<HWND>(SendMessage(UDM_GETBUDDY)));
}

// --- Tabs -----------------------------------------------------------------------------------------------------------

BOOL CTabCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return Make(*this, WC_TABCONTROL, nullptr, style, rect, parent, id);
}

int CTabCtrl::InsertItem(int index, const WCHAR* text, int image, LPARAM data)
{
    TCITEM item;
    item.mask = TCIF_TEXT | TCIF_IMAGE | TCIF_PARAM;
    item.pszText = const_cast<WCHAR*>(text);
    item.iImage = image;
    item.lParam = data;
    return Ask(*this, TCM_INSERTITEM, Number(index), At(&item));
}

BOOL CTabCtrl::DeleteItem(int index)
{
    return Ask(*this, TCM_DELETEITEM, Number(index));
}

BOOL CTabCtrl::DeleteAllItems()
{
    return Ask(*this, TCM_DELETEALLITEMS);
}

int CTabCtrl::GetItemCount() const
{
    return Ask(*this, TCM_GETITEMCOUNT);
}

BOOL CTabCtrl::GetItem(int index, TCITEM* item) const
{
    return Ask(*this, TCM_GETITEM, Number(index), At(item));
}

BOOL CTabCtrl::SetItem(int index, const TCITEM* item)
{
    return Ask(*this, TCM_SETITEM, Number(index), At(item));
}

int CTabCtrl::GetCurSel() const
{
    return Ask(*this, TCM_GETCURSEL);
}

int CTabCtrl::SetCurSel(int index)
{
    return Ask(*this, TCM_SETCURSEL, Number(index));
}

BOOL CTabCtrl::GetItemRect(int index, RECT* rect) const
{
    return Ask(*this, TCM_GETITEMRECT, Number(index), At(rect));
}

int CTabCtrl::HitTest(CPoint point) const
{
    TCHITTESTINFO info{point};
    return Ask(*this, TCM_HITTEST, 0, At(&info));
}

void CTabCtrl::AdjustRect(BOOL larger, RECT* rect) const
{
    SendMessage(TCM_ADJUSTRECT, larger != 0, At(rect));
}

HIMAGELIST CTabCtrl::SetImageList(HIMAGELIST images)
{
    return static_cast<HIMAGELIST>(SendMessage(TCM_SETIMAGELIST, 0, images));
}

int CTabCtrl::GetRowCount() const
{
    return Ask(*this, TCM_GETROWCOUNT);
}

} // namespace platform
