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
};

class CButton : public CWnd
{
public:
    BOOL Create(const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id);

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
    void SetRect(const RECT* rect);
    void GetRect(RECT* rect) const;

    BOOL CanUndo() const;
    BOOL Undo();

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
    void ResetContent();
    std::u16string GetText(int index) const;

    int GetCurSel() const;
    int SetCurSel(int index);
    int GetSel(int index) const;               // for boxes that allow several selected items
    int SetSel(int index, BOOL select = TRUE); // -1: all
    int GetSelCount() const;
    int GetCaretIndex() const;
    int SetCaretIndex(int index, BOOL scroll = TRUE);

    int GetTopIndex() const;
    int SetTopIndex(int index);
    UINT ItemFromPoint(CPoint point, BOOL& outside) const;

protected:
    virtual void DrawItem(DRAWITEMSTRUCT* item);
    virtual void MeasureItem(MEASUREITEMSTRUCT* item);
    BOOL OnReflectedDrawItem(DRAWITEMSTRUCT* item) override;
    BOOL OnReflectedMeasureItem(MEASUREITEMSTRUCT* item) override;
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
    BOOL SetScrollInfo(const SCROLLINFO* info, BOOL redraw = TRUE)
    {
        return platform::SetScrollInfo(m_hWnd, SB_CTL, info, redraw);
    }
    BOOL GetScrollInfo(SCROLLINFO* info) const { return platform::GetScrollInfo(m_hWnd, SB_CTL, info); }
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

class CTabCtrl : public CWnd
{
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id);

    int InsertItem(int index, const WCHAR* text, int image = -1, LPARAM data = 0);
    BOOL DeleteAllItems();
    int GetItemCount() const;
    int GetCurSel() const;
    int SetCurSel(int index); // sends no notification
    BOOL GetItemRect(int index, RECT* rect) const;
    int HitTest(CPoint point) const; // -1: no tab
    void AdjustRect(BOOL larger, RECT* rect) const;
    HIMAGELIST SetImageList(HIMAGELIST images);
};

} // namespace platform
