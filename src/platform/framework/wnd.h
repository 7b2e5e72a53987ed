// A window as an object: one virtual handler for each message, and the window operations as members.
//
// A message goes to WindowProc, from there to OnWndMsg, from there to its handler. The handler of this class calls
// Default, which runs the window's original procedure with the message as it came. What a control reports to its parent
// is offered to the control first (the OnReflected... handlers).
//
// Handlers may destroy their window and delete their object, as long as they touch nothing of it afterwards.
#pragma once

#include "platform/framework/command.h"
#include "platform/framework/gdi_objects.h"
#include "platform/framework/geometry.h"
#include "platform/window/input.h"
#include "platform/window/messages.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/scrolling.h"
#include "platform/window/window.h"

#include <string>

namespace platform {

// Kinds of OnCtlColor, in the order of their messages.
enum : UINT {
    CTLCOLOR_MSGBOX = 0,
    CTLCOLOR_EDIT = 1,
    CTLCOLOR_LISTBOX = 2,
    CTLCOLOR_BTN = 3,
    CTLCOLOR_DLG = 4,
    CTLCOLOR_SCROLLBAR = 5,
    CTLCOLOR_STATIC = 6,
};

class CFrameWnd;

class CWnd : public CCmdTarget
{
public:
    CWnd() = default;
    CWnd(const CWnd&) = delete;
    CWnd& operator=(const CWnd&) = delete;
    ~CWnd() override; // destroys the window, without handlers of derived classes

    // --- Objects and handles ---

    // Null when the window has no object.
    static CWnd* FromHandlePermanent(HWND window);
    // Makes a plain object when there is none; it lives as long as the window. Null for 0.
    static CWnd* FromHandle(HWND window);
    operator HWND() const { return m_hWnd; }

    // Creates a window for the object. After a failure PostNcDestroy has run, so an object that deletes itself is gone.
    // Without a class name the default class is used.
    BOOL CreateEx(DWORD exStyle, const WCHAR* className, const WCHAR* text, DWORD style, int x, int y, int width,
                  int height, HWND parent, LONG_PTR idOrMenu, void* parameter = nullptr);
    BOOL CreateEx(DWORD exStyle, const WCHAR* className, const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent,
                  int id, void* parameter = nullptr);
    // Creates a child window: WS_CHILD is added.
    BOOL Create(const WCHAR* className, const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id,
                void* parameter = nullptr);
    virtual BOOL DestroyWindow();

    // These connect the object with a window that exists already. Only the Subclass operations also bring the window's
    // messages.
    BOOL Attach(HWND window);
    HWND Detach();
    BOOL SubclassWindow(HWND window);

    // --- Messages ---

    LRESULT SendMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const
    {
        return platform::SendMessage(m_hWnd, message, wParam, lParam);
    }
    BOOL PostMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const
    {
        return platform::PostMessage(m_hWnd, message, wParam, lParam);
    }

    // Sees queued messages for this window and for windows in it before they are dispatched. True: the message is not
    // dispatched.
    virtual BOOL PreTranslateMessage(MSG* /*message*/) { return FALSE; }
    // Asks the objects from a window up to its top-level window, or up to `stop`.
    static BOOL WalkPreTranslateTree(HWND stop, MSG* message);

    // The message that the thread's innermost handler works on.
    static const MSG* GetCurrentMessage();

    // --- Words, texts, tree ---

    DWORD GetStyle() const { return static_cast<DWORD>(GetWindowLong(m_hWnd, GWL_STYLE)); }
    DWORD GetExStyle() const { return static_cast<DWORD>(GetWindowLong(m_hWnd, GWL_EXSTYLE)); }
    // Returns true when something changed. Flags for SetWindowPos take effect at once then.
    BOOL ModifyStyle(DWORD remove, DWORD add, UINT flags = 0);
    BOOL ModifyStyleEx(DWORD remove, DWORD add, UINT flags = 0);
    int GetDlgCtrlID() const { return platform::GetDlgCtrlID(m_hWnd); }
    CWnd* GetDlgItem(int id) const { return FromHandle(platform::GetDlgItem(m_hWnd, id)); }

    void SetWindowText(const WCHAR* text) { platform::SetWindowText(m_hWnd, text); }
    void SetWindowText(const std::u16string& text) { platform::SetWindowText(m_hWnd, text.c_str()); }
    std::u16string GetWindowText() const { return WindowText(m_hWnd); }
    int GetWindowTextLength() const { return platform::GetWindowTextLength(m_hWnd); }
    void SetFont(HFONT font, BOOL redraw = TRUE) { SendMessage(WM_SETFONT, font, redraw); }
    HFONT GetFont() const { return static_cast<HFONT>(SendMessage(WM_GETFONT)); }
    HICON SetIcon(HICON icon, BOOL big) { return static_cast<HICON>(SendMessage(WM_SETICON, big, icon)); }
    HICON GetIcon(BOOL big) const { return static_cast<HICON>(SendMessage(WM_GETICON, big)); }

    CWnd* GetParent() const { return FromHandle(platform::GetParent(m_hWnd)); }
    CWnd* SetParent(CWnd* parent) { return FromHandle(platform::SetParent(m_hWnd, parent ? parent->m_hWnd : 0)); }
    CWnd* GetOwner() const { return mOwner ? FromHandle(mOwner) : GetParent(); }
    void SetOwner(CWnd* owner) { mOwner = owner ? owner->m_hWnd : 0; } // the window that gets a toolbar's commands
    CWnd* GetWindow(UINT which) const { return FromHandle(platform::GetWindow(m_hWnd, which)); }
    CWnd* GetTopLevelParent() const { return FromHandle(GetAncestor(m_hWnd, GA_ROOT)); }
    CFrameWnd* GetParentFrame() const; // the nearest one above, null without
    BOOL IsChild(const CWnd* window) const { return platform::IsChild(m_hWnd, window ? window->m_hWnd : 0); }

    // --- Position and showing ---

    BOOL SetWindowPos(HWND insertAfter, int x, int y, int width, int height, UINT flags)
    {
        return platform::SetWindowPos(m_hWnd, insertAfter, x, y, width, height, flags);
    }
    void MoveWindow(int x, int y, int width, int height, BOOL repaint = TRUE)
    {
        platform::MoveWindow(m_hWnd, x, y, width, height, repaint);
    }
    void MoveWindow(const CRect& rect, BOOL repaint = TRUE)
    {
        MoveWindow(rect.left, rect.top, rect.Width(), rect.Height(), repaint);
    }
    void BringWindowToTop() { platform::BringWindowToTop(m_hWnd); }
    BOOL ShowWindow(int command) { return platform::ShowWindow(m_hWnd, command); }
    BOOL IsWindowVisible() const { return platform::IsWindowVisible(m_hWnd); }
    BOOL IsWindowEnabled() const { return platform::IsWindowEnabled(m_hWnd); }
    BOOL EnableWindow(BOOL enable = TRUE) { return platform::EnableWindow(m_hWnd, enable); }
    BOOL IsIconic() const { return platform::IsIconic(m_hWnd); }
    BOOL IsZoomed() const { return platform::IsZoomed(m_hWnd); }
    void GetWindowRect(RECT* rect) const { platform::GetWindowRect(m_hWnd, rect); }
    void GetClientRect(RECT* rect) const { platform::GetClientRect(m_hWnd, rect); }
    CRect WindowRect() const
    {
        CRect rect;
        GetWindowRect(&rect);
        return rect;
    }
    CRect ClientRect() const
    {
        CRect rect;
        GetClientRect(&rect);
        return rect;
    }
    void ClientToScreen(POINT* point) const { platform::ClientToScreen(m_hWnd, point); }
    void ScreenToClient(POINT* point) const { platform::ScreenToClient(m_hWnd, point); }
    void ClientToScreen(RECT* rect) const { MapWindowPoints(m_hWnd, 0, rect); }
    void ScreenToClient(RECT* rect) const { MapWindowPoints(0, m_hWnd, rect); }

    // --- Painting ---

    void Invalidate(BOOL erase = TRUE) { InvalidateRect(nullptr, erase); }
    void InvalidateRect(const RECT* rect, BOOL erase = TRUE) { platform::InvalidateRect(m_hWnd, rect, erase); }
    void ValidateRect(const RECT* rect) { platform::ValidateRect(m_hWnd, rect); }
    void UpdateWindow() { platform::UpdateWindow(m_hWnd); }
    BOOL RedrawWindow(const RECT* rect = nullptr, HRGN region = 0,
                      UINT flags = RDW_INVALIDATE | RDW_UPDATENOW | RDW_ERASE)
    {
        return platform::RedrawWindow(m_hWnd, rect, region, flags);
    }
    void SetRedraw(BOOL redraw = TRUE) { SendMessage(WM_SETREDRAW, redraw); }

    // --- Input, timers, scrolling ---

    CWnd* SetFocus() { return FromHandle(platform::SetFocus(m_hWnd)); }
    static CWnd* GetFocus() { return FromHandle(platform::GetFocus()); }
    CWnd* SetActiveWindow() { return FromHandle(platform::SetActiveWindow(m_hWnd)); }
    static CWnd* GetActiveWindow() { return FromHandle(platform::GetActiveWindow()); }
    BOOL SetForegroundWindow() { return platform::SetForegroundWindow(m_hWnd); }
    CWnd* SetCapture() { return FromHandle(platform::SetCapture(m_hWnd)); }
    static CWnd* GetCapture() { return FromHandle(platform::GetCapture()); }
    UINT_PTR SetTimer(UINT_PTR id, UINT milliseconds, TIMERPROC procedure = nullptr)
    {
        return platform::SetTimer(m_hWnd, id, milliseconds, procedure);
    }
    BOOL KillTimer(UINT_PTR id) { return platform::KillTimer(m_hWnd, id); }
    int SetScrollInfo(int bar, const SCROLLINFO* info, BOOL redraw = TRUE)
    {
        return platform::SetScrollInfo(m_hWnd, bar, info, redraw);
    }
    BOOL GetScrollInfo(int bar, SCROLLINFO* info) const { return platform::GetScrollInfo(m_hWnd, bar, info); }
    int SetScrollPos(int bar, int position, BOOL redraw = TRUE)
    {
        return platform::SetScrollPos(m_hWnd, bar, position, redraw);
    }
    int GetScrollPos(int bar) const { return platform::GetScrollPos(m_hWnd, bar); }
    void ShowScrollBar(UINT bar, BOOL show = TRUE) { platform::ShowScrollBar(m_hWnd, static_cast<int>(bar), show); }
    void ScrollWindow(int dx, int dy, const RECT* rect = nullptr, const RECT* clip = nullptr)
    {
        platform::ScrollWindow(m_hWnd, dx, dy, rect, clip);
    }

    HWND m_hWnd = 0;

protected:
    // --- How a message reaches its handler ---

    virtual BOOL PreCreateWindow(CREATESTRUCT& /*create*/) { return TRUE; } // may change everything; false: no window
    virtual void PreSubclassWindow() {} // the handle is valid, but the window has not received a message yet
    virtual void PostNcDestroy() {}     // the window no longer exists; may delete the object

    virtual LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    // Returns true when the message is done, with this result. To be overridden for messages without a handler of their
    // own.
    virtual BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    virtual LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam); // the original procedure
    LRESULT Default();                                                         // the same, for the current message

    // --- Handlers ---

    // life, size
    virtual int OnCreate(CREATESTRUCT* create);
    virtual void OnDestroy();
    virtual void OnNcDestroy(); // ends with PostNcDestroy
    virtual void OnClose();
    virtual void OnMove(int x, int y);
    virtual void OnSize(UINT type, int cx, int cy);
    virtual void OnShowWindow(BOOL show, UINT status);
    virtual void OnGetMinMaxInfo(MINMAXINFO* info);
    virtual void OnWindowPosChanged(WINDOWPOS* position);
    // `whole` is false: only the first rectangle is valid
    virtual void OnNcCalcSize(BOOL whole, NCCALCSIZE_PARAMS* sizes);
    virtual void OnSizing(UINT side, RECT* rect);
    virtual void OnExitSizeMove();
    virtual void OnStyleChanged(int index, LPARAM styles);

    // painting
    virtual void OnPaint();
    virtual BOOL OnEraseBkgnd(CDC* dc);
    virtual void OnNcPaint();
    virtual HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    virtual void OnDrawItem(int id, DRAWITEMSTRUCT* item);

    // focus, activation
    virtual void OnSetFocus(CWnd* former);
    virtual void OnKillFocus(CWnd* next);
    virtual void OnActivate(UINT state, CWnd* other, BOOL minimized);
    virtual void OnActivateApp(BOOL active, DWORD thread);
    virtual int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message);
    virtual void OnCaptureChanged(CWnd* next);
    virtual UINT OnGetDlgCode();

    // keys
    virtual void OnKeyDown(UINT key, UINT repeat, UINT flags);
    virtual void OnKeyUp(UINT key, UINT repeat, UINT flags);
    virtual void OnChar(UINT character, UINT repeat, UINT flags);
    virtual void OnSysKeyDown(UINT key, UINT repeat, UINT flags);

    // mouse; points are in client coordinates, of the non-client handlers and the wheel on the screen
    virtual void OnMouseMove(UINT flags, CPoint point);
    virtual void OnLButtonDown(UINT flags, CPoint point);
    virtual void OnLButtonUp(UINT flags, CPoint point);
    virtual void OnLButtonDblClk(UINT flags, CPoint point);
    virtual void OnRButtonDown(UINT flags, CPoint point);
    virtual void OnRButtonUp(UINT flags, CPoint point);
    virtual void OnMButtonDown(UINT flags, CPoint point);
    virtual BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point);
    virtual void OnMouseLeave();
    virtual BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    virtual void OnContextMenu(CWnd* window, CPoint point);
    virtual LRESULT OnNcHitTest(CPoint point);
    virtual void OnNcLButtonDown(UINT hitTest, CPoint point);
    virtual void OnNcLButtonDblClk(UINT hitTest, CPoint point);
    virtual void OnParentNotify(UINT message, LPARAM lParam);

    // commands
    virtual BOOL OnCommand(WPARAM wParam, LPARAM lParam); // true: handled
    virtual BOOL OnNotify(WPARAM /*id*/, LPARAM /*header*/, LRESULT* /*result*/) { return FALSE; }
    virtual void OnSysCommand(UINT id, LPARAM lParam);
    virtual void OnTimer(UINT_PTR id);
    virtual void OnHScroll(UINT code, UINT position, CWnd* bar); // bar: null for the window's own
    virtual void OnVScroll(UINT code, UINT position, CWnd* bar);

    // menus
    virtual void OnInitMenuPopup(HMENU menu, UINT index, BOOL systemMenu);
    virtual void OnMenuSelect(UINT id, UINT flags, HMENU menu);
    virtual LRESULT OnMenuChar(UINT character, UINT flags, HMENU menu);
    virtual void OnEnterMenuLoop(BOOL popup);

    // --- What this control has sent to its parent. The parent only gets it when these do not handle it ---

    virtual BOOL OnReflectedCommand(UINT /*code*/) { return FALSE; }
    virtual BOOL OnReflectedNotify(NMHDR* /*header*/, LRESULT* /*result*/) { return FALSE; }
    virtual HBRUSH OnReflectedCtlColor(CDC* /*dc*/, UINT /*kind*/) { return 0; } // 0: not handled
    virtual BOOL OnReflectedDrawItem(DRAWITEMSTRUCT* /*item*/) { return FALSE; }
    virtual BOOL OnReflectedMeasureItem(MEASUREITEMSTRUCT* /*item*/) { return FALSE; }

    // Gives the object to a window that is just being made, by CallAtNextCreation(Creation::Attach, &creation).
    struct Creation
    {
        CWnd* wnd;
        bool isAttached = false;
        static void Attach(HWND window, void* creation);
    };

private:
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    static BOOL Reflect(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    void TakeMessages();

    WNDPROC mOriginal = nullptr; // null: the object sees no messages
    HWND mOwner = 0;
};

} // namespace platform
