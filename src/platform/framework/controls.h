// The built-in controls as objects. Each stands for a window of its class and turns operations into that class's
// messages.
#pragma once

#include "platform/controls/button.h"
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/controls/static.h"
#include "platform/controls/tab.h"
#include "platform/controls/up_down.h"
#include "platform/framework/wnd.h"

#include <algorithm>
#include <string>

namespace platform {

class ControlWnd : public CWnd
{
protected:
    int Ask(UINT message, int number = 0, LPARAM other = 0) const
    {
        return static_cast<int>(SendMessage(message, static_cast<WPARAM>(number), other));
    }
    template <class Record> int Ask(UINT message, int number, Record* record) const
    {
        return Ask(message, number, reinterpret_cast<LPARAM>(record));
    }
};

class CStatic : public ControlWnd
{
public:
    BOOL Create(const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id = 0xFFFF)
    {
        return CWnd::Create(WC_STATIC, text, style, rect, parent, id);
    }
    HICON SetIcon(HICON icon) { return static_cast<HICON>(SendMessage(STM_SETICON, icon)); }
};

class CButton : public ControlWnd
{
public:
    BOOL Create(const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id)
    {
        return CWnd::Create(WC_BUTTON, text, style, rect, parent, id);
    }

protected:
    virtual void DrawItem(DRAWITEMSTRUCT*) {} // for owner-drawn buttons
    BOOL OnReflectedDrawItem(DRAWITEMSTRUCT* item) override
    {
        DrawItem(item);
        return TRUE;
    }
};

class CEdit : public ControlWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id)
    {
        return CWnd::Create(WC_EDIT, nullptr, style, rect, parent, id);
    }

    void SetSel(int start, int end, BOOL noScroll = FALSE) // the caret is at the end
    {
        Ask(EM_SETSEL, start, end);
        if (!noScroll)
            Ask(EM_SCROLLCARET);
    }
    void GetSel(int& start, int& end) const
    {
        SendMessage(EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
    }
    void ReplaceSel(const WCHAR* text, BOOL undoable = FALSE) { Ask(EM_REPLACESEL, undoable, text); }
    int CharFromPos(CPoint point) const // -1: outside
    {
        const int answer = Ask(EM_CHARFROMPOS, 0, MAKELPARAM(point.x, point.y));
        return answer == -1 ? -1 : int{LOWORD(answer)};
    }

    void LimitText(int length = 0) { Ask(EM_LIMITTEXT, length); } // 0: no limit
    void SetPasswordChar(WCHAR character) { Ask(EM_SETPASSWORDCHAR, character); }
    BOOL SetReadOnly(BOOL readOnly = TRUE) { return Ask(EM_SETREADONLY, readOnly); }
    void SetMargins(UINT left, UINT right)
    {
        SendMessage(EM_SETMARGINS, EC_LEFTMARGIN | EC_RIGHTMARGIN, MAKELPARAM(left, right));
    }
    void SetRect(const RECT* rect) { Ask(EM_SETRECT, 0, rect); }
    void GetRect(RECT* rect) const { Ask(EM_GETRECT, 0, rect); }

    BOOL CanUndo() const { return Ask(EM_CANUNDO); }
    BOOL Undo() { return Ask(EM_UNDO); }

    void Cut() { SendMessage(WM_CUT); }
    void Copy() { SendMessage(WM_COPY); }
    void Paste() { SendMessage(WM_PASTE); }
    void Clear() { SendMessage(WM_CLEAR); }
};

class CListBox : public ControlWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id)
    {
        return CWnd::Create(WC_LISTBOX, nullptr, style, rect, parent, id);
    }

    int AddString(const WCHAR* text) { return Ask(LB_ADDSTRING, 0, text); }
    void ResetContent() { Ask(LB_RESETCONTENT); }
    std::u16string GetText(int index) const
    {
        std::u16string text(static_cast<size_t>(std::max(Ask(LB_GETTEXTLEN, index), 0)) + 1, u'\0');
        text.resize(static_cast<size_t>(std::max(Ask(LB_GETTEXT, index, text.data()), 0)));
        return text;
    }

    int GetCurSel() const { return Ask(LB_GETCURSEL); }
    int SetCurSel(int index) { return Ask(LB_SETCURSEL, index); }
    int GetSel(int index) const { return Ask(LB_GETSEL, index); } // for lists with multiple selection
    int SetSel(int index, BOOL select = TRUE) { return Ask(LB_SETSEL, select, index); } // -1: all
    int GetSelCount() const { return Ask(LB_GETSELCOUNT); }
    int GetCaretIndex() const { return Ask(LB_GETCARETINDEX); }
    int SetCaretIndex(int index, BOOL scroll = TRUE) { return Ask(LB_SETCARETINDEX, index, !scroll); }

    int GetTopIndex() const { return Ask(LB_GETTOPINDEX); }
    int SetTopIndex(int index) { return Ask(LB_SETTOPINDEX, index); }
    UINT ItemFromPoint(CPoint point, BOOL& outside) const
    {
        const int answer = Ask(LB_ITEMFROMPOINT, 0, MAKELPARAM(point.x, point.y));
        outside = HIWORD(answer) != 0;
        return LOWORD(answer);
    }

protected:
    virtual void DrawItem(DRAWITEMSTRUCT*) {}
    virtual void MeasureItem(MEASUREITEMSTRUCT*) {}
    BOOL OnReflectedDrawItem(DRAWITEMSTRUCT* item) override
    {
        DrawItem(item);
        return TRUE;
    }
    BOOL OnReflectedMeasureItem(MEASUREITEMSTRUCT* item) override
    {
        MeasureItem(item);
        return TRUE;
    }
};

class CScrollBar : public CWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id)
    {
        return CWnd::Create(WC_SCROLLBAR, nullptr, style, rect, parent, id);
    }

    int GetScrollPos() const { return platform::GetScrollPos(m_hWnd, SB_CTL); }
    int SetScrollPos(int position, BOOL redraw = TRUE)
    {
        return platform::SetScrollPos(m_hWnd, SB_CTL, position, redraw);
    }
    BOOL SetScrollInfo(const SCROLLINFO* info, BOOL redraw = TRUE)
    {
        return platform::SetScrollInfo(m_hWnd, SB_CTL, info, redraw);
    }
    BOOL GetScrollInfo(SCROLLINFO* info) const { return platform::GetScrollInfo(m_hWnd, SB_CTL, info); }
};

class CSpinButtonCtrl : public ControlWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id)
    {
        return CWnd::Create(UPDOWN_CLASS, nullptr, style, rect, parent, id);
    }

    void SetRange32(int lower, int upper) { Ask(UDM_SETRANGE32, lower, upper); }
    void GetRange32(int& lower, int& upper) const
    {
        SendMessage(UDM_GETRANGE32, reinterpret_cast<WPARAM>(&lower), reinterpret_cast<LPARAM>(&upper));
    }
    int SetPos32(int position) { return Ask(UDM_SETPOS32, 0, position); }
    int GetPos32(BOOL* failed = nullptr) const { return Ask(UDM_GETPOS32, 0, failed); }
    CWnd* SetBuddy(CWnd* buddy)
    {
        return FromHandle(static_cast<HWND>(SendMessage(UDM_SETBUDDY, buddy ? buddy->m_hWnd : 0)));
    }
};

class CTabCtrl : public ControlWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id)
    {
        return CWnd::Create(WC_TABCONTROL, nullptr, style, rect, parent, id);
    }

    int InsertItem(int index, const WCHAR* text, int image = -1, LPARAM data = 0)
    {
        TCITEM item;
        item.mask = TCIF_TEXT | TCIF_IMAGE | TCIF_PARAM;
        item.pszText = const_cast<WCHAR*>(text);
        item.iImage = image;
        item.lParam = data;
        return Ask(TCM_INSERTITEM, index, &item);
    }
    BOOL DeleteAllItems() { return Ask(TCM_DELETEALLITEMS); }
    int GetItemCount() const { return Ask(TCM_GETITEMCOUNT); }
    int GetCurSel() const { return Ask(TCM_GETCURSEL); }
    int SetCurSel(int index) { return Ask(TCM_SETCURSEL, index); } // sends no notification
    BOOL GetItemRect(int index, RECT* rect) const { return Ask(TCM_GETITEMRECT, index, rect); }
    int HitTest(CPoint point) const // -1: no tab
    {
        TCHITTESTINFO info{point};
        return Ask(TCM_HITTEST, 0, &info);
    }
    void AdjustRect(BOOL larger, RECT* rect) const { Ask(TCM_ADJUSTRECT, larger, rect); }
    HIMAGELIST SetImageList(HIMAGELIST images)
    {
        return static_cast<HIMAGELIST>(SendMessage(TCM_SETIMAGELIST, 0, images));
    }
};

} // namespace platform
