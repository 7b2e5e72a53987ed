// Focus and activation. A handler may change the focus or destroy a window while it is being notified. That inner
// change is completed, and the rest of the outer one is not reported any more.
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/window/input.h"
#include "platform/window/input_state.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <algorithm>

namespace platform {

bool CanHaveFocus(const Window* window)
{
    for (; window; window = window->parent)
        if (window->style & WS_DISABLED || (window->IsTopLevel() && window->style & WS_MINIMIZE))
            return false;
    return true;
}

// True when the user has switched to another window, and this switch still waits behind earlier input.
static bool HasSwitchedFrom(HWND window)
{
    const auto isStep = [](const RawInput& input) { return input.kind == RawInput::Switch && input.receiver; };
    const auto last = std::find_if(Input().waiting.rbegin(), Input().waiting.rend(), isStep);
    const Window* const next = last == Input().waiting.rend() ? nullptr : FindWindowObject(last->receiver);
    return next && next->handle != window && !(next->style & WS_DISABLED);
}

// Also gives the window the display's focus. This is not done while the program is in the background, for a minimised
// window, or when the user has already moved on to another window: the display's answer would then look like another
// switch by the user.
void ActivateOnDisplay(HWND handle)
{
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!Input().inFront || !window || IsPassive(window) || window->style & WS_MINIMIZE ||
            HasSwitchedFrom(handle) || std::exchange(Input().shownFocus, handle) == handle)
            return;
    }
    GetDisplay().Activate(handle);
}

void CompleteActivation(HWND handle)
{
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window || Input().active != handle || IsInside(FindWindowObject(Input().focus), window))
            return;
    }
    ActivateOnDisplay(handle);
    CallWindow(handle, WM_ACTIVATE, WA_ACTIVE, 0);
}

// A window manager may give the focus to another window before it says that this one was minimised. The window then
// hears again that it is not active any more, and why.
void CompleteDeactivation(HWND minimised)
{
    constexpr uint64_t kOneAct = 1000; // milliseconds in which both belong to the same act of the user
    HWND next = 0;
    {
        const TreeLock lock;
        InputState& input = Input();
        next = input.active;
        if (next == minimised || input.left != minimised || GetTickCount64() > input.leftAt + kOneAct)
            return;
        input.left = 0;
    }
    CallWindow(minimised, WM_ACTIVATE, MAKEWPARAM(WA_INACTIVE, 1), next);
}

void ActivateWindow(HWND handle, int how)
{
    HWND former = 0;
    uint32_t change = 0;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (handle && (!window || !window->IsTopLevel()))
            return;
        former = Input().active;
        if (former == handle)
            return;
        Input().active = handle;
        change = ++Input().activeChanges;
    }
    // Whoever gets one of the messages below may activate another window, which ends this activation.
    const auto overtaken = [&] {
        const TreeLock lock;
        return Input().activeChanges != change;
    };
    const auto isMinimised = [](HWND window) { return IsIconic(window) ? 1u : 0u; };
    if (former) {
        NotifyWindow(former, WM_NCACTIVATE, FALSE, 0);
        if (!overtaken())
            NotifyWindow(former, WM_ACTIVATE, MAKEWPARAM(WA_INACTIVE, isMinimised(former)), handle);
    }
    if (!handle || overtaken() || !IsWindow(handle))
        return;
    SetWindowPos(handle, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_NOSENDCHANGING);
    ActivateOnDisplay(handle);
    NotifyWindow(handle, WM_NCACTIVATE, TRUE, 0);
    if (!overtaken())
        NotifyWindow(handle, WM_ACTIVATE, MAKEWPARAM(how, isMinimised(handle)), former);
}

HWND SetActiveWindow(HWND window)
{
    const HWND former = GetActiveWindow();
    {
        const TreeLock lock;
        const Window* target = FindWindowObject(window);
        if (window && (!target || IsPassive(target)))
            return 0;
    }
    ActivateWindow(window, WA_ACTIVE);
    return former;
}

HWND GetActiveWindow()
{
    const TreeLock lock;
    return Input().active;
}

BOOL SetForegroundWindow(HWND window)
{
    if (!IsWindow(window))
        return FALSE;
    const HWND root = GetAncestor(window, GA_ROOT);
    bool inFront = false;
    {
        const TreeLock lock;
        inFront = Input().inFront;
    }
    SetActiveWindow(root);
    if (!inFront)
        GetDisplay().Activate(root);
    return TRUE;
}

HWND GetForegroundWindow()
{
    const TreeLock lock;
    return Input().inFront ? Input().active : 0;
}

HWND SetFocus(HWND handle)
{
    HWND former = 0;
    HWND root = 0;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (handle && (!window || !CanHaveFocus(window))) {
            SetLastError(window ? ERROR_ACCESS_DENIED : ERROR_INVALID_HANDLE);
            return 0;
        }
        former = Input().focus;
        if (former == handle)
            return former;
        Window* top = window ? RootOf(window) : nullptr;
        root = top && !IsPassive(top) ? top->handle : 0;
    }
    if (root && GetActiveWindow() != root) {
        // The activation gives the focus to the window itself. It then moves on to the requested one.
        ActivateWindow(root, WA_ACTIVE);
        if (!IsWindow(handle) || GetFocus() == handle)
            return former;
        if (GetActiveWindow() != root)
            return former; // another window was activated meanwhile and has the focus
    }
    uint32_t change = 0;
    HWND losing = 0;
    {
        const TreeLock lock;
        losing = std::exchange(Input().focus, handle);
        change = ++Input().focusChanges;
        if (Window* window = FindWindowObject(handle))
            window->focusedAt = change;
        // The line around a window shows whether it has the focus.
        for (const HWND changed : {losing, handle})
            if (Window* window = FindWindowObject(changed);
                window && losing != handle && (window->style & WS_BORDER || window->exStyle & WS_EX_CLIENTEDGE))
                MarkFrame(window);
    }
    if (losing == handle)
        return former;
    NotifyGuestsOfFocus(losing, handle);
    if (losing)
        NotifyWindow(losing, WM_KILLFOCUS, handle, 0);
    {
        const TreeLock lock;
        if (Input().focusChanges != change)
            return former;
        if (handle && !FindWindowObject(handle)) {
            Input().focus = 0;
            return former;
        }
    }
    if (handle)
        NotifyWindow(handle, WM_SETFOCUS, IsWindow(losing) ? losing : 0, 0);
    return former;
}

HWND GetFocus()
{
    const TreeLock lock;
    return Input().focus;
}

HWND GetFormerFocus(HWND handle)
{
    const TreeLock lock;
    Window* const asking = FindWindowObject(handle);
    if (!asking)
        return 0;
    const Window* former = asking->parent;
    uint32_t latest = 0;
    const auto visit = [&](const auto& self, const Window* window) -> void {
        // The windows around the asking one have the focus each time before it reaches this one.
        if (window->focusedAt > latest && !IsInside(asking, window)) {
            former = window;
            latest = window->focusedAt;
        }
        for (const Window* child = window->children.top; child; child = child->lower)
            self(self, child);
    };
    visit(visit, RootOf(asking));
    // What the user types after the window was hidden or disabled must not go to another field.
    for (const Window* window = former; window; window = window->parent)
        if (!window->IsVisible() || window->style & WS_DISABLED)
            former = window->parent;
    return former && former != asking ? former->handle : 0;
}

void GiveFocusBack(HWND handle)
{
    {
        const TreeLock lock;
        if (Window* window = FindWindowObject(handle))
            window->focusedAt = 0;
    }
    if (const HWND former = GetFocus() == handle ? GetFormerFocus(handle) : 0)
        SetFocus(former);
}

void ActivateNext(HWND leaving)
{
    HWND next = 0;
    {
        const TreeLock lock;
        if (Input().active != leaving)
            return;
        // Windows of a minimised owner are hidden with it.
        const auto isMinimised = [](const Window* window) {
            while (window && !(window->style & WS_MINIMIZE))
                window = FindWindowObject(window->owner);
            return window != nullptr;
        };
        const auto isFit = [&](const Window* window) {
            return window && window->handle != leaving && window->IsVisible() && !window->isBeingDestroyed &&
                   !IsPassive(window) && !(window->style & WS_DISABLED) && !isMinimised(window);
        };
        const Window* window = FindWindowObject(leaving);
        const Window* candidate = window ? FindWindowObject(window->owner) : nullptr;
        if (!isFit(candidate))
            for (candidate = TopLevels().top; candidate && !isFit(candidate);)
                candidate = candidate->lower;
        next = candidate ? candidate->handle : 0;
    }
    ActivateWindow(next, WA_ACTIVE);
}

// Removes a destroyed window from the input state without sending messages.
void DropWindowFromInput(HWND handle)
{
    if (GetCapture() == handle)
        GetDisplay().Capture(0);
    const TreeLock lock;
    InputState& input = Input();
    if (input.focus == handle) {
        input.focus = 0;
        ++input.focusChanges;
    }
    if (input.active == handle) {
        input.active = 0;
        ++input.activeChanges;
    }
    if (input.capture == handle)
        input.capture = 0;
    if (input.tracked == handle)
        input.tracked = 0;
    if (input.lastClick.receiver == handle)
        input.lastClick = {};
}

// --- Walking through the controls of a dialog -----------------------------------------------------------------------

namespace {

bool CanStop(const Window* window)
{
    return window->IsVisible() && !(window->style & WS_DISABLED);
}

// Lists all controls in order, including those inside of panels with WS_EX_CONTROLPARENT.
void CollectControls(const Window* parent, std::vector<const Window*>& controls)
{
    for (const Window* child = parent->children.top; child; child = child->lower) {
        if (child->exStyle & WS_EX_CONTROLPARENT) {
            if (CanStop(child))
                CollectControls(child, controls);
        } else {
            controls.push_back(child);
        }
    }
}

template <class Test> HWND Next(HWND dialog, HWND control, bool previous, Test isWanted)
{
    const TreeLock lock;
    const Window* parent = FindWindowObject(dialog);
    if (!parent)
        return 0;
    std::vector<const Window*> controls;
    CollectControls(parent, controls);
    const int count = static_cast<int>(controls.size());
    int start = previous ? count : -1;
    // The focus may be in a window inside of a control, such as the text field of a combo box.
    for (const Window* window = FindWindowObject(control); window && window != parent; window = window->parent)
        if (const auto found = std::ranges::find(controls, window); found != controls.end())
            start = static_cast<int>(found - controls.begin());
    for (int step = 1; step <= count; ++step) {
        const int index = ((start + (previous ? -step : step)) % count + count) % count;
        const Window* candidate = controls[static_cast<size_t>(index)];
        if (CanStop(candidate) && isWanted(controls, start, index))
            return candidate->handle;
    }
    return control;
}

} // namespace

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous)
{
    return Next(dialog, control, previous, [](const std::vector<const Window*>& controls, int, int index) {
        return (controls[static_cast<size_t>(index)]->style & WS_TABSTOP) != 0;
    });
}

HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous)
{
    // A group begins at a control with WS_GROUP and ends before the next one.
    return Next(dialog, control, previous, [](const std::vector<const Window*>& controls, int start, int index) {
        const auto groupOf = [&](int at) {
            while (at > 0 && !(controls[static_cast<size_t>(at)]->style & WS_GROUP))
                --at;
            return at;
        };
        return start >= 0 && groupOf(std::min(start, static_cast<int>(controls.size()) - 1)) == groupOf(index);
    });
}

} // namespace platform
