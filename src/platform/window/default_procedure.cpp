// The default handling of messages that a window's own procedure does not handle.
#include "platform/draw/bitmap.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/frame.h"
#include "platform/window/input.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"
#include "platform/window/underlined.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

// Atomic, because one thread may set it while another handles WM_CANCELMODE. Null means that there
// is no hook.
std::atomic<CancelModeHook> cancelModeHook{nullptr};

POINT PointOf(LPARAM word)
{
    return {GET_X_LPARAM(word), GET_Y_LPARAM(word)};
}

// The desktop does not count as a parent, so messages that are passed on from parent to parent end
// at the top-level window.
HWND RealParent(HWND window)
{
    const HWND parent = GetAncestor(window, GA_PARENT);
    return parent == GetDesktopWindow() ? 0 : parent;
}

// Null is stored as an empty text. The display is told after the lock is released, from the
// caller's text and not from the window, which may be gone by then.
LRESULT SetStoredText(HWND handle, const WCHAR* text)
{
    bool topLevel = false;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window)
            return FALSE;
        window->text = text ? text : u"";
        topLevel = window->IsTopLevel();
        // WS_CAPTION consists of two bits, one of which is WS_BORDER. A test for any of them would
        // also accept a window that has a border but no caption.
        if (topLevel && (window->style & WS_CAPTION) == WS_CAPTION)
            MarkFrame(window);
    }
    if (topLevel)
        GetDisplay().SetTitle(handle, text ? text : u"");
    return TRUE;
}

LRESULT CopyStoredText(HWND handle, int size, WCHAR* target)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!window || !target || size <= 0)
        return 0;
    // The size includes the terminating zero, so one place is kept for it. With a size of 5,
    // "Window" becomes "Wind" and the result is 4.
    const size_t count = window->text.copy(target, static_cast<size_t>(size) - 1);
    target[count] = 0;
    return static_cast<LRESULT>(count);
}

// The result tells the sender whether the background was erased: 0 when the class has no brush or
// the window is gone. Brush and area are fetched under the lock, and the drawing happens without
// it.
LRESULT EraseWithClassBrush(HWND handle, HDC dc)
{
    HBRUSH brush;
    RECT client;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window)
            return 0;
        brush = window->windowClass->background;
        client = window->ClientArea();
    }
    if (!brush)
        return 0;
    FillRect(dc, &client, brush);
    return 1;
}

// With a device context, as WM_PRINTCLIENT sends it, just the background is drawn there. Otherwise
// BeginPaint and EndPaint mark the window as painted; without them WM_PAINT would come again and
// again.
void PaintNothing(HWND handle, HDC dc)
{
    if (dc) {
        SendMessage(handle, WM_ERASEBKGND, dc, 0);
        return;
    }
    PAINTSTRUCT paint;
    BeginPaint(handle, &paint);
    EndPaint(handle, &paint);
}

void PaintFrameNow(HWND handle)
{
    const HDC dc = GetWindowDC(handle);
    PaintFrame(handle, dc);
    ReleaseDC(handle, dc);
}

// The message climbs with the same target: each parent with this default handling asks its own
// parent first, so the outermost one decides first. A parent that is not the target then answers
// FALSE, and the choice comes back down to the target, which sets the cursor.
LRESULT ChooseCursor(HWND handle, HWND target, int hit, LPARAM lParam)
{
    // The parents may choose the cursor first.
    if (const HWND parent = ParentOfThread(handle); parent && SendMessage(parent, WM_SETCURSOR, target, lParam))
        return TRUE;
    static constexpr struct
    {
        int hit;
        UINT cursor;
    } kEdges[] = {{HTLEFT, IDC_SIZEWE},       {HTRIGHT, IDC_SIZEWE},       {HTTOP, IDC_SIZENS},
                  {HTBOTTOM, IDC_SIZENS},     {HTTOPLEFT, IDC_SIZENWSE},   {HTBOTTOMRIGHT, IDC_SIZENWSE},
                  {HTTOPRIGHT, IDC_SIZENESW}, {HTBOTTOMLEFT, IDC_SIZENESW}};
    if (handle != target)
        return FALSE;
    HCURSOR cursor = 0;
    if (hit == HTCLIENT) {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        cursor = window ? window->windowClass->cursor : 0;
        if (!cursor)
            return FALSE; // the window sets its own cursor
    } else {
        // The arrow stays for whatever is not in the table, such as the caption. HTLEFT, for
        // example, finds IDC_SIZEWE.
        UINT id = IDC_ARROW;
        for (const auto& edge : kEdges)
            if (edge.hit == hit)
                id = edge.cursor;
        cursor = LoadCursor(0, id);
    }
    SetCursor(cursor);
    return TRUE;
}

// An answer of 0 counts as no answer, just like a missing parent, and the window is then
// activated.
LRESULT AskParentToActivate(HWND handle, WPARAM root, LPARAM lParam)
{
    const HWND parent = ParentOfThread(handle);
    const LRESULT answer = parent ? SendMessage(parent, WM_MOUSEACTIVATE, root, lParam) : 0;
    return answer ? answer : LRESULT{MA_ACTIVATE};
}

constexpr LPARAM kByKeyboard = -1; // the point of a context menu that was opened by key

void OpenMenuByKey(HWND handle, LPARAM letters)
{
    SendMessage(GetAncestor(handle, GA_ROOT), WM_SYSCOMMAND, SC_KEYMENU, letters);
}

// Opens the menu when F10 or Alt is released. F10 together with Shift is left out, because
// HandleSystemKey has already opened the context menu when it was pressed. GetKeyState is negative
// while a key is down.
void HandleSystemKeyUp(HWND handle, WPARAM key)
{
    if ((key == VK_F10 && GetKeyState(VK_SHIFT) >= 0) || key == VK_MENU)
        OpenMenuByKey(handle, 0);
}

void HandleSystemKey(HWND handle, WPARAM key)
{
    // Posted and not sent, so that the handling of the key is over before the window may be
    // destroyed.
    if (key == VK_F4 && GetKeyState(VK_MENU) < 0)
        PostMessage(GetAncestor(handle, GA_ROOT), WM_SYSCOMMAND, SC_CLOSE, 0);
    if (key == VK_F10 && GetKeyState(VK_SHIFT) < 0)
        SendMessage(handle, WM_CONTEXTMENU, handle, kByKeyboard);
}

// The icon of a top-level window is shown in its caption and by the display.
LRESULT SetIcon(HWND handle, WPARAM which, HICON icon)
{
    HICON former = 0;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window || !window->top)
            return 0;
        // Both members are possible targets of the exchange, and any value other than ICON_BIG
        // means the small icon. GetIcon chooses in the same way.
        former = std::exchange(which == ICON_BIG ? window->top->bigIcon : window->top->smallIcon, icon);
        MarkFrame(window);
    }
    // The display hears of both sizes through the same call, after the lock is released.
    GetDisplay().SetIcon(handle, icon);
    return former;
}

LRESULT GetIcon(HWND handle, WPARAM which)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!window || !window->top)
        return 0;
    return which == ICON_BIG ? window->top->bigIcon : window->top->smallIcon;
}

// The structure is on this function's stack and the message has just its address. It must
// therefore be sent and not posted. The window itself gets it first; the default handling passes
// it on to the parents.
void AskForHelp(HWND handle)
{
    HELPINFO help;
    help.iCtrlId = GetDlgCtrlID(handle);
    help.hItemHandle = handle;
    GetCursorPos(&help.MousePos);
    SendMessage(handle, WM_HELP, 0, reinterpret_cast<LPARAM>(&help));
}

// The parts are placed relative to the origin that the caller has set in the device context.
void PrintWindowParts(HWND handle, HDC dc, LPARAM flags)
{
    POINT corner;
    GetViewportOrgEx(dc, &corner);
    PrintTree(handle, dc, corner, flags);
}

} // namespace

void SetCancelModeHook(CancelModeHook hook)
{
    cancelModeHook = hook;
}

// True when another thread's window inside of this one has the focus. The user may already type there, although this
// thread has not handled the activation yet.
static bool IsUsedByAnother(HWND handle)
{
    const HWND focus = GetFocus();
    return IsChild(handle, focus) && GetWindowThreadProcessId(focus, nullptr) != GetCurrentThreadId();
}

LRESULT DefWindowProc(HWND handle, UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    // The rectangle is changed in place. It is the first of the three in NCCALCSIZE_PARAMS when
    // wParam is set, and otherwise a plain RECT.
    case WM_NCCALCSIZE:
        if (lParam)
            ShrinkToClient(handle, wParam ? reinterpret_cast<NCCALCSIZE_PARAMS*>(lParam)->rgrc[0]
                                          : *reinterpret_cast<RECT*>(lParam));
        return 0;
    case WM_NCHITTEST: return HitFrame(handle, PointOf(lParam));
    case WM_NCPAINT: PaintFrameNow(handle); return 0;
    // The caption may belong to another window than the one addressed, so the frame of the titled
    // window is marked. TRUE lets the change of activation go on.
    case WM_NCACTIVATE: {
        const TreeLock lock;
        if (Window* window = FindWindowObject(FindTitledWindow(handle)))
            MarkFrame(window);
        return TRUE;
    }
    case WM_NCLBUTTONDOWN: PressFrame(handle, static_cast<int>(wParam), PointOf(lParam)); return 0;
    case WM_NCLBUTTONDBLCLK:
        if (wParam == HTHSCROLL || wParam == HTVSCROLL)
            PressFrame(handle, static_cast<int>(wParam), PointOf(lParam)); // two quick clicks must scroll twice
        else if (wParam == HTCAPTION && GetWindowLong(handle, GWL_STYLE) & WS_MAXIMIZEBOX)
            SendMessage(handle, WM_SYSCOMMAND, IsZoomed(handle) ? SC_RESTORE : SC_MAXIMIZE, lParam);
        else if (wParam == HTSYSMENU) // the first click opened the system menu, and the second one closes the window
            SendMessage(handle, WM_SYSCOMMAND, SC_CLOSE, lParam);
        return 0;
    case WM_SYSCOMMAND: RunSystemCommand(handle, wParam, lParam); return 0;
    case WM_CLOSE: DestroyWindow(handle); return 0;

    case WM_SETTEXT: return SetStoredText(handle, reinterpret_cast<const WCHAR*>(lParam));
    case WM_GETTEXT: return CopyStoredText(handle, static_cast<int>(wParam), reinterpret_cast<WCHAR*>(lParam));
    case WM_GETTEXTLENGTH: {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        return window ? static_cast<LRESULT>(window->text.size()) : 0;
    }

    case WM_PAINT: PaintNothing(handle, static_cast<HDC>(wParam)); return 0;
    case WM_ERASEBKGND: return EraseWithClassBrush(handle, static_cast<HDC>(wParam));
    case WM_SETREDRAW: SwitchRedraw(handle, wParam != 0); return 0;
    case WM_PRINT: PrintWindowParts(handle, static_cast<HDC>(wParam), lParam); return 0;
    // The window's own WM_PAINT handler can draw into the given device context this way. Without
    // such a handler the message ends in PaintNothing, which erases the background there.
    case WM_PRINTCLIENT: SendMessage(handle, WM_PAINT, wParam, 0); return 0;
    case WM_WINDOWPOSCHANGED:
        if (lParam)
            ReportPosition(handle, *reinterpret_cast<const WINDOWPOS*>(lParam));
        return 0;

    case WM_ACTIVATE:
        // The high word is set for a minimised window, which must not get the focus.
        if (LOWORD(wParam) != WA_INACTIVE && !HIWORD(wParam) && !IsUsedByAnother(handle))
            SetFocus(handle);
        return 0;
    case WM_SETFOCUS: // the user goes on where he was before another window was active
        if (const HWND former = GetAncestor(handle, GA_ROOT) == handle ? GetFormerFocus(handle) : 0)
            SetFocus(former);
        return 0;
    case WM_MOUSEACTIVATE: return AskParentToActivate(handle, wParam, lParam);
    // The low word is the hit code. It is read with its sign, because codes such as HTERROR are
    // negative.
    case WM_SETCURSOR: return ChooseCursor(handle, static_cast<HWND>(wParam), GET_X_LPARAM(lParam), lParam);

    case WM_SETICON: return SetIcon(handle, wParam, static_cast<HICON>(lParam));
    case WM_GETICON: return GetIcon(handle, wParam);

    case WM_SYSKEYDOWN: HandleSystemKey(handle, wParam); return 0;
    case WM_SYSKEYUP: HandleSystemKeyUp(handle, wParam); return 0;
    case WM_SYSCHAR:
        // Control characters, such as those of Enter and Escape, lie below the space and open no
        // menu. A letter may take two UTF-16 units: the first goes into the low word and the
        // second, or zero, into the high one.
        if (wParam >= VK_SPACE) {
            const std::u16string letters = LettersOf({handle, message, wParam, lParam});
            OpenMenuByKey(handle, MAKELPARAM(letters.front(), letters.size() > 1 ? letters[1] : u'\0'));
        }
        return 0;
    case WM_KEYUP:
        if (wParam == VK_APPS)
            SendMessage(handle, WM_CONTEXTMENU, handle, kByKeyboard);
        return 0;
    case WM_KEYDOWN:
        if (wParam == VK_F1)
            AskForHelp(handle);
        return 0;
    case WM_CANCELMODE:
        if (GetCapture() == handle)
            ReleaseCapture();
        // The hook is read once into a local variable. It cannot become null between the test and
        // the call, even if another thread removes it.
        if (const CancelModeHook hook = cancelModeHook)
            hook(handle);
        return 0;
    // These messages are passed on to the parents until one of them handles them.
    case WM_HELP:
    case WM_MOUSEWHEEL:
    case WM_CONTEXTMENU:
        // A parent that leaves the message to this procedure comes here again with its own parent.
        // At the top the answer is 0.
        if (const HWND parent = RealParent(handle))
            return SendMessage(parent, message, wParam, lParam);
        return 0;
    case WM_RBUTTONUP:
    case WM_NCRBUTTONUP: {
        POINT point = PointOf(lParam);
        // WM_RBUTTONUP has client coordinates and WM_NCRBUTTONUP has those of the screen.
        // WM_CONTEXTMENU needs the latter, so just the first kind is converted. A right click on
        // the caption opens the system menu instead, if the window has one.
        if (message == WM_RBUTTONUP) {
            ClientToScreen(handle, &point);
        } else if (wParam == HTCAPTION && GetWindowLong(handle, GWL_STYLE) & WS_SYSMENU) {
            SendMessage(handle, WM_SYSCOMMAND, SC_MOUSEMENU | HTCAPTION, lParam);
            return 0;
        }
        SendMessage(handle, WM_CONTEXTMENU, handle, PointWord(point));
        return 0;
    }

    // The default colours of controls.
    case WM_CTLCOLOREDIT:
    // The brush returned has the same colour as the text background set here. Otherwise the
    // letters would stand on patches of a different colour.
    case WM_CTLCOLORLISTBOX:
        SetTextColor(static_cast<HDC>(wParam), GetSysColor(COLOR_WINDOWTEXT));
        SetBkColor(static_cast<HDC>(wParam), GetSysColor(COLOR_WINDOW));
        return GetSysColorBrush(COLOR_WINDOW);
    case WM_CTLCOLORMSGBOX:
    case WM_CTLCOLORBTN:
    case WM_CTLCOLORDLG:
    case WM_CTLCOLORSCROLLBAR:
    case WM_CTLCOLORSTATIC:
        SetTextColor(static_cast<HDC>(wParam), GetSysColor(COLOR_WINDOWTEXT));
        SetBkColor(static_cast<HDC>(wParam), GetSysColor(COLOR_BTNFACE));
        return GetSysColorBrush(COLOR_BTNFACE);
    default: return 0;
    }
}

} // namespace platform
