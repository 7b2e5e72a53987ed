// Shows, hides, minimises, maximises and enables windows.
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <utility>

namespace platform {

namespace {

// The effect of a show command on a top-level window.
struct ShowRule
{
    DWORD state;     // WS_MINIMIZE, WS_MAXIMIZE or 0
    bool keepsState; // keeps the current state
    bool activates;
    bool activatesNext; // activates another window
};

// SW_HIDE gets the default rule as well. ShowWindow tests that the command shows the window before
// it uses the state or the activation from the rule, so hiding neither restores nor activates.
ShowRule RuleFor(int command)
{
    switch (command) {
    case SW_SHOWMINIMIZED: return {WS_MINIMIZE, false, true, false};
    case SW_SHOWMAXIMIZED: return {WS_MAXIMIZE, false, true, false};
    case SW_SHOWNOACTIVATE: return {0, false, false, false};
    case SW_SHOW: return {0, true, true, false};
    case SW_MINIMIZE: return {WS_MINIMIZE, false, false, true};
    case SW_SHOWMINNOACTIVE: return {WS_MINIMIZE, false, false, false};
    case SW_SHOWNA: return {0, true, false, false};
    default: return {0, false, true, false}; // SW_SHOWNORMAL, SW_RESTORE, SW_SHOWDEFAULT
    }
}

RECT WorkAreaAround(HWND window)
{
    RECT place;
    GetWindowRect(window, &place);
    MONITORINFO monitor;
    GetMonitorInfo(MonitorFromRect(&place, MONITOR_DEFAULTTONEAREST), &monitor);
    return monitor.rcWork;
}

// Returns the rectangle of a maximised window. The window may change it in WM_GETMINMAXINFO.
RECT MaximisedPlace(HWND window)
{
    MINMAXINFO limits;
    const RECT work = WorkAreaAround(window);
    limits.ptMaxPosition = {work.left, work.top};
    limits.ptMaxSize = {work.right - work.left, work.bottom - work.top};
    limits.ptMinTrackSize = {GetSystemMetrics(SM_CXMINTRACK), GetSystemMetrics(SM_CYMINTRACK)};
    limits.ptMaxTrackSize = {work.right - work.left, work.bottom - work.top};
    // The handler may overwrite the limits, of which only the position and the size are read
    // afterwards. A corner of (0, 30) and a size of 1920 x 1050 give the rectangle (0, 30, 1920,
    // 1080).
    CallWindow(window, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits));
    const POINT& corner = limits.ptMaxPosition;
    return {corner.x, corner.y, corner.x + limits.ptMaxSize.x, corner.y + limits.ptMaxSize.y};
}

constexpr DWORD kShowStates = WS_MINIMIZE | WS_MAXIMIZE;

// Also stores the state to which the window returns. Needs the lock.
void SwitchState(Window* window, DWORD wanted)
{
    const DWORD former = window->style & kShowStates;
    // A window that goes from normal to maximised to minimised keeps the rectangle it had before
    // it was maximised.
    if (former == 0)
        window->normalRect = window->rect;
    // Set on the way from maximised to minimised and cleared by any other switch. The first
    // restore therefore maximises the window again, and the next one leads to normalRect.
    window->maximiseAgain = wanted == WS_MINIMIZE && former == WS_MAXIMIZE;
    window->style = (window->style & ~kShowStates) | wanted;
}

// Works in two locked sections, because MaximisedPlace sends a message in between and the window's
// handler may even destroy the window. The second section therefore looks the window up again.
void ChangeShowState(HWND handle, DWORD wanted)
{
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window || (window->style & kShowStates) == wanted)
            return;
        if (wanted == 0 && window->maximiseAgain)
            wanted = WS_MAXIMIZE;
    }
    const RECT maximised = wanted == WS_MAXIMIZE ? MaximisedPlace(handle) : RECT();
    RECT place;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window)
            return;
        SwitchState(window, wanted);
        switch (wanted) {
        case WS_MAXIMIZE: place = maximised; break;
        case WS_MINIMIZE: place = window->rect; break;
        default: place = window->normalRect; break;
        }
    }
    ReportState(handle);
    // The frame depends on the state, so it is calculated anew even when the rectangle stays the
    // same, as on minimising.
    SetWindowPos(handle, 0, place.left, place.top, place.right - place.left, place.bottom - place.top,
                 SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

} // namespace

// Applies the state and the rectangle stored in the window's TopLevel. Each is taken over once,
// because its flag is cleared on reading. A maximised window gets shownPlace here, without the
// WM_GETMINMAXINFO of ChangeShowState.
void FollowDisplay(HWND handle)
{
    bool changesState = false;
    RECT place;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window || !window->top)
            return;
        TopLevel& top = *window->top;
        // The exchange stands first so that the flag is cleared even when the window already has
        // that state.
        changesState = std::exchange(top.followsState, false) && top.shownState != StateOf(window);
        if (changesState)
            SwitchState(window, top.shownState == ShownState::Minimised   ? WS_MINIMIZE
                                : top.shownState == ShownState::Maximised ? WS_MAXIMIZE
                                                                          : 0);
        place = std::exchange(top.followsPlace, false) ? top.shownPlace : window->rect;
    }
    SetWindowPos(handle, 0, place.left, place.top, place.right - place.left, place.bottom - place.top,
                 SWP_NOZORDER | SWP_NOACTIVATE | (changesState ? SWP_FRAMECHANGED : 0));
    if (changesState && !IsIconic(handle))
        CompleteActivation(handle);
    else if (changesState)
        CompleteDeactivation(handle);
}

// Returns whether the window was visible before, not whether the call succeeded. The old state is
// read first, because the messages sent below can change it.
BOOL ShowWindow(HWND handle, int command)
{
    bool wasVisible = false;
    bool topLevel = false;
    bool wasActiveIcon = false;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window)
            return FALSE;
        wasVisible = window->IsVisible();
        topLevel = window->IsTopLevel();
        wasActiveIcon = window->style & WS_MINIMIZE && GetActiveWindow() == handle;
    }
    const bool show = command != SW_HIDE;
    const ShowRule rule = RuleFor(command);
    if (show != wasVisible)
        CallWindow(handle, WM_SHOWWINDOW, show, 0);
    if (topLevel && show && !rule.keepsState)
        ChangeShowState(handle, rule.state);
    const bool activates = topLevel && show && rule.activates;
    // A visible window that is not to be activated keeps its place in the order, so SW_SHOWNA has
    // no effect on it.
    if (show != wasVisible || activates)
        SetWindowPos(handle, HWND_TOP, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW) |
                         (activates ? 0 : SWP_NOZORDER | SWP_NOACTIVATE));
    // The window may already have been active as an icon. IsIconic is asked anew because SW_SHOW
    // keeps the minimised state.
    if (wasActiveIcon && activates && !IsIconic(handle))
        CompleteActivation(handle);
    if (topLevel && (!show || rule.activatesNext))
        ActivateNext(handle);
    return wasVisible;
}

BOOL IsWindowVisible(HWND handle)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    return window && IsVisibleInTree(window);
}

BOOL IsIconic(HWND window)
{
    return (GetWindowLong(window, GWL_STYLE) & WS_MINIMIZE) != 0;
}

BOOL IsZoomed(HWND window)
{
    return (GetWindowLong(window, GWL_STYLE) & WS_MAXIMIZE) != 0;
}

// Returns whether the window was disabled before: enabling a disabled window returns TRUE, and
// enabling it again returns FALSE.
BOOL EnableWindow(HWND handle, BOOL enable)
{
    bool wasDisabled = false;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window)
            return FALSE;
        wasDisabled = window->style & WS_DISABLED;
        // `!enable` turns any BOOL into a bool, so 5 counts like TRUE. The XOR is right only
        // because the flag is known to differ here.
        if (wasDisabled != !enable) {
            window->style ^= WS_DISABLED;
            // The mouse only finds enabled windows, so the window under it may be another one now.
            Input().rearranged = true;
            MarkArea(window, window->ClientArea(), true, MarkDepth::NotBelowClipping);
        }
    }
    // `wasDisabled` still holds the old value, so this is the same test as above, now without the
    // lock while the handler runs.
    if (wasDisabled != !enable)
        CallWindow(handle, WM_ENABLE, enable != 0, 0);
    return wasDisabled;
}

// Looks at the window's own style only, so a child of a disabled window can still count as
// enabled.
BOOL IsWindowEnabled(HWND handle)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    return window && !(window->style & WS_DISABLED);
}

} // namespace platform
