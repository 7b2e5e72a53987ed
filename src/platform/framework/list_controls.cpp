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
    // The answer is the index of the new item, which in a sorted list need not be the last. It is
    // negative on failure.
    return Ask(*this, LB_ADDSTRING, 0, At(text));
}

void CListBox::ResetContent()
{
    SendMessage(LB_RESETCONTENT);
}

std::u16string CListBox::GetText(int index) const
{
    return TextOf(*this, LB_GETTEXTLEN, LB_GETTEXT, index);
}

int CListBox::GetCurSel() const
{
    return Ask(*this, LB_GETCURSEL);
}

int CListBox::SetCurSel(int index)
{
    // An index of -1 removes the selection. The answer is then -1 as well, although nothing has
    // failed.
    return Ask(*this, LB_SETCURSEL, Number(index));
}

int CListBox::GetSel(int index) const
{
    // Positive when selected, 0 when not, and -1 for a wrong index, so the answer must not be used
    // as a plain truth value.
    return Ask(*this, LB_GETSEL, Number(index));
}

int CListBox::SetSel(int index, BOOL select)
{
    // This message has its parameters the other way round: first the state, then the index. An
    // index of -1 means all items. It is meant for lists with multiple selection.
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
    // The flag of the message has the opposite sense: nonzero is content with an item that is
    // partly visible. So TRUE for `scroll` sends 0, and the item is scrolled fully into view.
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

UINT CListBox::ItemFromPoint(CPoint point, BOOL& outside) const
{
    const auto answer = static_cast<DWORD>(
        SendMessage(LB_ITEMFROMPOINT, 0, MAKELPARAM(static_cast<unsigned>(point.x), static_cast<unsigned>(point.y))));
    // The low word is the nearest item, the high word tells whether the point is outside:
    // 0x00010003 means outside, nearest to item 3.
    outside = HIWORD(answer) != 0;
    return LOWORD(answer);
}

// Draws nothing; a list with owner-drawn items needs its own version.
void CListBox::DrawItem(DRAWITEMSTRUCT*) {}

void CListBox::MeasureItem(MEASUREITEMSTRUCT*) {}

BOOL CListBox::OnReflectedDrawItem(DRAWITEMSTRUCT* item)
{
    DrawItem(item);
    // TRUE marks the message as handled, even if DrawItem has done nothing.
    return TRUE;
}

BOOL CListBox::OnReflectedMeasureItem(MEASUREITEMSTRUCT* item)
{
    MeasureItem(item);
    return TRUE;
}

// --- Combo box ------------------------------------------------------------------------------------------------------

// --- Tabs -----------------------------------------------------------------------------------------------------------

BOOL CTabCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return Make(*this, WC_TABCONTROL, nullptr, style, rect, parent, id);
}

int CTabCtrl::InsertItem(int index, const WCHAR* text, int image, LPARAM data)
{
    TCITEM item;
    // The control reads only the fields named in the mask.
    item.mask = TCIF_TEXT | TCIF_IMAGE | TCIF_PARAM;
    // The record is also used for fetching text, so its pointer is not const. Inserting only reads
    // the text.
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

int CTabCtrl::GetCurSel() const
{
    return Ask(*this, TCM_GETCURSEL);
}

int CTabCtrl::SetCurSel(int index)
{
    // Returns the tab selected before. The control sends no notification for this change, so the
    // caller must switch the page itself.
    return Ask(*this, TCM_SETCURSEL, Number(index));
}

BOOL CTabCtrl::GetItemRect(int index, RECT* rect) const
{
    return Ask(*this, TCM_GETITEMRECT, Number(index), At(rect));
}

int CTabCtrl::HitTest(CPoint point) const
{
    TCHITTESTINFO info{point};
    // The index of the tab at this point, or -1 if there is none.
    return Ask(*this, TCM_HITTEST, 0, At(&info));
}

void CTabCtrl::AdjustRect(BOOL larger, RECT* rect) const
{
    // Changes the rectangle in place. With `larger` it turns a display area into the window around
    // it, otherwise a window into its display area.
    SendMessage(TCM_ADJUSTRECT, larger != 0, At(rect));
}

HIMAGELIST CTabCtrl::SetImageList(HIMAGELIST images)
{
    // Returns the former list. The control does not destroy its images, so both lists remain the
    // caller's.
    return static_cast<HIMAGELIST>(SendMessage(TCM_SETIMAGELIST, 0, images));
}

} // namespace platform
