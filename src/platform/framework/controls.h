// The built-in controls as objects. Each stands for a window of its class and turns operations into that class's
// messages.
#pragma once

#include "platform/framework/wnd.h"

#include <string>

namespace platform {

class CStatic : public CWnd
{
public:
    BOOL Create(const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id = 0xFFFF);
    HICON SetIcon(HICON icon);
    HICON GetIcon() const;
    HBITMAP SetBitmap(HBITMAP bitmap);
};

class CButton : public CWnd
{
public:
    BOOL Create(const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id);
    void SetCheck(int check);
    UINT GetState() const;
    void SetState(BOOL pressed);
    void SetButtonStyle(UINT style, BOOL redraw = TRUE);
    HICON SetIcon(HICON icon);

protected:
    virtual void DrawItem(DRAWITEMSTRUCT* item); // for owner-drawn buttons
    BOOL OnReflectedDrawItem(DRAWITEMSTRUCT* item) override;
};

class CEdit : public CWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id);

    void SetSel(int start, int end, BOOL noScroll = FALSE); // the caret stands at the end
    void GetSel(int& start, int& end) const;
    void ReplaceSel(const WCHAR* text, BOOL undoable = FALSE);
    int CharFromPos(CPoint point) const; // -1 outside

    void LimitText(int length = 0); // 0: no limit
    void SetPasswordChar(WCHAR character);
    BOOL SetReadOnly(BOOL readOnly = TRUE);
    void SetMargins(UINT left, UINT right);
    DWORD GetMargins() const; // left in the low word
    void SetRect(const RECT* rect);
    void GetRect(RECT* rect) const;

    void SetModify(BOOL modified = TRUE);
    BOOL CanUndo() const;
    BOOL Undo();

    int GetLineCount() const;
    int LineLength(int character = -1) const;
    int LineIndex(int line = -1) const;
    std::u16string GetLine(int line) const;

    void Cut() { SendMessage(WM_CUT); }
    void Copy() { SendMessage(WM_COPY); }
    void Paste() { SendMessage(WM_PASTE); }
    void Clear() { SendMessage(WM_CLEAR); }
};

class CListBox : public CWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id);

    int AddString(const WCHAR* text);
    int InsertString(int index, const WCHAR* text); // -1: at the end
    int DeleteString(UINT index);
    void ResetContent();
    int GetCount() const;
    int FindStringExact(int after, const WCHAR* text) const;
    std::u16string GetText(int index) const;
    LPARAM GetItemData(int index) const;
    int SetItemData(int index, LPARAM data);

    int GetCurSel() const;
    int SetCurSel(int index);
    int GetSel(int index) const;               // for boxes that allow several selected items
    int SetSel(int index, BOOL select = TRUE); // -1: all
    int GetSelCount() const;
    int GetCaretIndex() const;
    int SetCaretIndex(int index, BOOL scroll = TRUE);

    int GetTopIndex() const;
    int SetTopIndex(int index);
    int SetItemHeight(int index, UINT height);
    int GetItemRect(int index, RECT* rect) const;
    UINT ItemFromPoint(CPoint point, BOOL& outside) const;

protected:
    virtual void DrawItem(DRAWITEMSTRUCT* item);
    virtual void MeasureItem(MEASUREITEMSTRUCT* item);
    BOOL OnReflectedDrawItem(DRAWITEMSTRUCT* item) override;
    BOOL OnReflectedMeasureItem(MEASUREITEMSTRUCT* item) override;
};

class CComboBox : public CWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id);

    int AddString(const WCHAR* text);
    int InsertString(int index, const WCHAR* text);
    int DeleteString(UINT index);
    void ResetContent();
    int GetCount() const;
    int FindStringExact(int after, const WCHAR* text) const;
    LPARAM GetItemData(int index) const;
    int SetItemData(int index, LPARAM data);
    int GetCurSel() const;
    int SetCurSel(int index);
    void LimitText(int length);
    void ShowDropDown(BOOL show = TRUE);
    int SetItemHeight(int index, UINT height); // -1: the closed part
};

class CScrollBar : public CWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id);

    int GetScrollPos() const { return platform::GetScrollPos(m_hWnd, SB_CTL); }
    int SetScrollPos(int position, BOOL redraw = TRUE)
    {
        return platform::SetScrollPos(m_hWnd, SB_CTL, position, redraw);
    }
    void SetScrollRange(int minimum, int maximum, BOOL redraw = TRUE)
    {
        platform::SetScrollRange(m_hWnd, SB_CTL, minimum, maximum, redraw);
    }
    void GetScrollRange(int* minimum, int* maximum) const
    {
        platform::GetScrollRange(m_hWnd, SB_CTL, minimum, maximum);
    }
    BOOL SetScrollInfo(const SCROLLINFO* info, BOOL redraw = TRUE)
    {
        return platform::SetScrollInfo(m_hWnd, SB_CTL, info, redraw);
    }
    BOOL GetScrollInfo(SCROLLINFO* info) const { return platform::GetScrollInfo(m_hWnd, SB_CTL, info); }
    BOOL EnableScrollBar(UINT arrows) { return platform::EnableScrollBar(m_hWnd, SB_CTL, arrows); }
};

class CSpinButtonCtrl : public CWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id);

    void SetRange32(int lower, int upper);
    void GetRange32(int& lower, int& upper) const;
    int SetPos32(int position);
    int GetPos32(BOOL* failed = nullptr) const;
    CWnd* SetBuddy(CWnd* buddy);
};

struct TCITEM;

class CTabCtrl : public CWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id);

    int InsertItem(int index, const WCHAR* text, int image = -1, LPARAM data = 0);
    BOOL DeleteAllItems();
    int GetItemCount() const;
    BOOL GetItem(int index, TCITEM* item) const;
    BOOL SetItem(int index, const TCITEM* item);
    int GetCurSel() const;
    int SetCurSel(int index); // sends no notification
    BOOL GetItemRect(int index, RECT* rect) const;
    int HitTest(CPoint point) const; // -1: no tab
    void AdjustRect(BOOL larger, RECT* rect) const;
    HIMAGELIST SetImageList(HIMAGELIST images);
    int GetRowCount() const;
};

} // namespace platform
