// Lists, combo boxes and tabs: operations as messages.
#include "platform/controls/combo_box.h"
#include "platform/controls/list_box.h"
#include "platform/controls/tab.h"
#include "platform/framework/control_calls.h"

namespace platform {

using namespace control_calls;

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

void CComboBox::LimitText(int length)
{
    SendMessage(CB_LIMITTEXT, Number(length));
}

void CComboBox::ShowDropDown(BOOL show)
{
    SendMessage(CB_SHOWDROPDOWN, show != 0);
}

int CComboBox::SetItemHeight(int index, UINT height)
{
    return Ask(*this, CB_SETITEMHEIGHT, Number(index), height);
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
