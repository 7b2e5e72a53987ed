// Passes messages from the window's procedure to their handlers, with separate arguments.
#include "platform/framework/handling.h"
#include "platform/framework/wnd.h"

namespace platform {

namespace {

// The codes of hit tests may be negative, so the sign is kept.
UINT HitOf(LPARAM word)
{
    return static_cast<UINT>(GET_X_LPARAM(word));
}

// Messages whose lParam points to a record. Servers may send any message by its number, but never with a record.
bool NeedsRecord(UINT message)
{
    switch (message) {
    case WM_CREATE:
    case WM_GETMINMAXINFO:
    case WM_WINDOWPOSCHANGED:
    case WM_NCCALCSIZE:
    case WM_SIZING:
    case WM_DRAWITEM:
    case WM_MEASUREITEM:
    case WM_NOTIFY: return true;
    default: return false;
    }
}

} // namespace

LRESULT CWnd::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    CWnd* wnd = FromHandlePermanent(window);
    if (!wnd) {
        // The object was detached, but another subclass, whose procedure comes before ours, still passes messages on.
        WNDCLASS windowClass;
        const bool known = GetClassInfo(0, ClassNameOf(window).c_str(), &windowClass) != 0;
        return CallWindowProc(known ? windowClass.lpfnWndProc : nullptr, window, message, wParam, lParam);
    }
    const Handling handling(wnd, window, message, wParam, lParam);
    return wnd->WindowProc(message, wParam, lParam);
}

const MSG* CWnd::GetCurrentMessage()
{
    const Handling* handling = Handling::Current();
    return handling ? &handling->message : nullptr;
}

LRESULT CWnd::Default()
{
    // An object that was destroyed in its own handler must not be touched.
    const Handling* handling = Handling::Current();
    if (!handling || !handling->wnd)
        return 0;
    const MSG& message = handling->message;
    return DefWindowProc(message.message, message.wParam, message.lParam);
}

LRESULT CWnd::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    return m_hWnd ? CallWindowProc(mOriginal, m_hWnd, message, wParam, lParam) : 0;
}

LRESULT CWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    const DeletionWatch watch(this);
    LRESULT result = 0;
    if (!lParam && NeedsRecord(message))
        return DefWindowProc(message, wParam, lParam);
    if (OnWndMsg(message, wParam, lParam, &result) || watch.IsGone())
        return result;
    return DefWindowProc(message, wParam, lParam);
}

BOOL CWnd::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // The result is stored after the handler has returned. The handler may have deleted the object, so no member is
    // used.
    const auto answer = [result](LRESULT value) {
        *result = value;
        return TRUE;
    };
    const auto low = [](auto word) -> UINT { return LOWORD(word); };
    const auto high = [](auto word) -> UINT { return HIWORD(word); };
    const auto window = [](auto word) { return FromHandle(static_cast<HWND>(word)); };
    // Notifications are first offered to the control that sent them. Its handler may destroy this window.
    const DeletionWatch watch(this);
    const auto reflected = [&] { return Reflect(message, wParam, lParam, result) || watch.IsGone(); };

    switch (message) {
    case WM_CREATE: return answer(OnCreate(reinterpret_cast<CREATESTRUCT*>(lParam)));
    case WM_DESTROY: OnDestroy(); break;
    case WM_NCDESTROY: OnNcDestroy(); break;
    case WM_CLOSE: OnClose(); break;
    case WM_MOVE: OnMove(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)); break;
    case WM_SIZE:
        OnSize(static_cast<UINT>(wParam), static_cast<int>(low(lParam)), static_cast<int>(high(lParam)));
        break;
    case WM_SHOWWINDOW: OnShowWindow(wParam != 0, static_cast<UINT>(lParam)); break;
    case WM_GETMINMAXINFO: OnGetMinMaxInfo(reinterpret_cast<MINMAXINFO*>(lParam)); break;
    case WM_WINDOWPOSCHANGED: OnWindowPosChanged(reinterpret_cast<WINDOWPOS*>(lParam)); break;
    case WM_NCCALCSIZE: OnNcCalcSize(wParam != 0, reinterpret_cast<NCCALCSIZE_PARAMS*>(lParam)); break;
    case WM_SIZING: OnSizing(static_cast<UINT>(wParam), reinterpret_cast<RECT*>(lParam)); return answer(TRUE);
    case WM_EXITSIZEMOVE: OnExitSizeMove(); break;
    case WM_STYLECHANGED: OnStyleChanged(static_cast<int>(wParam), lParam); break;

    case WM_PAINT: OnPaint(); break;
    case WM_ERASEBKGND: {
        CDC dc(static_cast<HDC>(wParam));
        return answer(OnEraseBkgnd(&dc));
    }
    case WM_NCPAINT: OnNcPaint(); break;
    case WM_CTLCOLORMSGBOX:
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORBTN:
    case WM_CTLCOLORDLG:
    case WM_CTLCOLORSCROLLBAR:
    case WM_CTLCOLORSTATIC: {
        if (reflected())
            return TRUE;
        CDC dc(static_cast<HDC>(wParam));
        return answer(OnCtlColor(&dc, window(lParam), message - WM_CTLCOLORMSGBOX));
    }
    case WM_DRAWITEM:
        if (!reflected())
            OnDrawItem(static_cast<int>(wParam), reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
        return answer(TRUE);
    case WM_MEASUREITEM: return reflected();

    case WM_SETFOCUS: OnSetFocus(window(wParam)); break;
    case WM_KILLFOCUS: OnKillFocus(window(wParam)); break;
    case WM_ACTIVATE: OnActivate(low(wParam), window(lParam), high(wParam) != 0); break;
    case WM_ACTIVATEAPP: OnActivateApp(wParam != 0, static_cast<DWORD>(lParam)); break;
    case WM_MOUSEACTIVATE: return answer(OnMouseActivate(window(wParam), HitOf(lParam), high(lParam)));
    case WM_CAPTURECHANGED: OnCaptureChanged(window(lParam)); break;
    case WM_GETDLGCODE: return answer(OnGetDlgCode());

    case WM_KEYDOWN: OnKeyDown(static_cast<UINT>(wParam), low(lParam), high(lParam)); break;
    case WM_KEYUP: OnKeyUp(static_cast<UINT>(wParam), low(lParam), high(lParam)); break;
    case WM_CHAR: OnChar(static_cast<UINT>(wParam), low(lParam), high(lParam)); break;
    case WM_SYSKEYDOWN: OnSysKeyDown(static_cast<UINT>(wParam), low(lParam), high(lParam)); break;

    case WM_MOUSEMOVE: OnMouseMove(static_cast<UINT>(wParam), CPoint(lParam)); break;
    case WM_LBUTTONDOWN: OnLButtonDown(static_cast<UINT>(wParam), CPoint(lParam)); break;
    case WM_LBUTTONUP: OnLButtonUp(static_cast<UINT>(wParam), CPoint(lParam)); break;
    case WM_LBUTTONDBLCLK: OnLButtonDblClk(static_cast<UINT>(wParam), CPoint(lParam)); break;
    case WM_RBUTTONDOWN: OnRButtonDown(static_cast<UINT>(wParam), CPoint(lParam)); break;
    case WM_RBUTTONUP: OnRButtonUp(static_cast<UINT>(wParam), CPoint(lParam)); break;
    case WM_MBUTTONDOWN: OnMButtonDown(static_cast<UINT>(wParam), CPoint(lParam)); break;
    case WM_MOUSEWHEEL: return answer(OnMouseWheel(low(wParam), static_cast<SHORT>(high(wParam)), CPoint(lParam)));
    case WM_MOUSELEAVE: OnMouseLeave(); break;
    case WM_SETCURSOR: return answer(OnSetCursor(window(wParam), HitOf(lParam), high(lParam)));
    case WM_CONTEXTMENU: OnContextMenu(window(wParam), CPoint(lParam)); break;
    case WM_NCHITTEST: return answer(OnNcHitTest(CPoint(lParam)));
    case WM_NCLBUTTONDOWN: OnNcLButtonDown(static_cast<UINT>(wParam), CPoint(lParam)); break;
    case WM_NCLBUTTONDBLCLK: OnNcLButtonDblClk(static_cast<UINT>(wParam), CPoint(lParam)); break;
    case WM_PARENTNOTIFY: OnParentNotify(static_cast<UINT>(wParam), lParam); break;

    case WM_COMMAND: return reflected() || OnCommand(wParam, lParam);
    case WM_NOTIFY: return reflected() || OnNotify(wParam, lParam, result);
    case WM_SYSCOMMAND: OnSysCommand(static_cast<UINT>(wParam), lParam); break;
    case WM_TIMER: OnTimer(wParam); break;
    case WM_HSCROLL: OnHScroll(low(wParam), high(wParam), window(lParam)); break;
    case WM_VSCROLL: OnVScroll(low(wParam), high(wParam), window(lParam)); break;

    case WM_INITMENUPOPUP: OnInitMenuPopup(static_cast<HMENU>(wParam), low(lParam), high(lParam) != 0); break;
    case WM_MENUSELECT: OnMenuSelect(low(wParam), high(wParam), static_cast<HMENU>(lParam)); break;
    case WM_MENUCHAR: return answer(OnMenuChar(low(wParam), high(wParam), static_cast<HMENU>(lParam)));
    case WM_ENTERMENULOOP: OnEnterMenuLoop(wParam != 0); break;
    default: return FALSE;
    }
    return answer(0);
}

// --- The handlers of a plain window ---------------------------------------------------------------------------------

#define PLAIN(type, name, ...)                                                                                         \
    type CWnd::name(__VA_ARGS__)                                                                                       \
    {                                                                                                                  \
        return static_cast<type>(Default());                                                                           \
    }

PLAIN(int, OnCreate, CREATESTRUCT*)
PLAIN(void, OnDestroy)
PLAIN(void, OnClose)
PLAIN(void, OnMove, int, int)
PLAIN(void, OnSize, UINT, int, int)
PLAIN(void, OnShowWindow, BOOL, UINT)
PLAIN(void, OnGetMinMaxInfo, MINMAXINFO*)
PLAIN(void, OnWindowPosChanged, WINDOWPOS*)
PLAIN(void, OnNcCalcSize, BOOL, NCCALCSIZE_PARAMS*)
PLAIN(void, OnSizing, UINT, RECT*)
PLAIN(void, OnExitSizeMove)
PLAIN(void, OnStyleChanged, int, LPARAM)
PLAIN(void, OnPaint)
PLAIN(BOOL, OnEraseBkgnd, CDC*)
PLAIN(void, OnNcPaint)
PLAIN(HBRUSH, OnCtlColor, CDC*, CWnd*, UINT)
PLAIN(void, OnDrawItem, int, DRAWITEMSTRUCT*)
PLAIN(void, OnSetFocus, CWnd*)
PLAIN(void, OnKillFocus, CWnd*)
PLAIN(void, OnActivate, UINT, CWnd*, BOOL)
PLAIN(void, OnActivateApp, BOOL, DWORD)
PLAIN(int, OnMouseActivate, CWnd*, UINT, UINT)
PLAIN(void, OnCaptureChanged, CWnd*)
PLAIN(UINT, OnGetDlgCode)
PLAIN(void, OnKeyDown, UINT, UINT, UINT)
PLAIN(void, OnKeyUp, UINT, UINT, UINT)
PLAIN(void, OnChar, UINT, UINT, UINT)
PLAIN(void, OnSysKeyDown, UINT, UINT, UINT)
PLAIN(void, OnMouseMove, UINT, CPoint)
PLAIN(void, OnLButtonDown, UINT, CPoint)
PLAIN(void, OnLButtonUp, UINT, CPoint)
PLAIN(void, OnLButtonDblClk, UINT, CPoint)
PLAIN(void, OnRButtonDown, UINT, CPoint)
PLAIN(void, OnRButtonUp, UINT, CPoint)
PLAIN(void, OnMButtonDown, UINT, CPoint)
PLAIN(BOOL, OnMouseWheel, UINT, SHORT, CPoint)
PLAIN(void, OnMouseLeave)
PLAIN(BOOL, OnSetCursor, CWnd*, UINT, UINT)
PLAIN(void, OnContextMenu, CWnd*, CPoint)
PLAIN(LRESULT, OnNcHitTest, CPoint)
PLAIN(void, OnNcLButtonDown, UINT, CPoint)
PLAIN(void, OnNcLButtonDblClk, UINT, CPoint)
PLAIN(void, OnParentNotify, UINT, LPARAM)
PLAIN(void, OnSysCommand, UINT, LPARAM)
PLAIN(void, OnTimer, UINT_PTR)
PLAIN(void, OnHScroll, UINT, UINT, CWnd*)
PLAIN(void, OnVScroll, UINT, UINT, CWnd*)
PLAIN(void, OnInitMenuPopup, HMENU, UINT, BOOL)
PLAIN(void, OnMenuSelect, UINT, UINT, HMENU)
PLAIN(LRESULT, OnMenuChar, UINT, UINT, HMENU)
PLAIN(void, OnEnterMenuLoop, BOOL)

#undef PLAIN

} // namespace platform
