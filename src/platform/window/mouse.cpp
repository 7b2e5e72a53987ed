// Finds the window for each event of the mouse, and does everything that belongs to the delivery.
#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/system/clock.h"
#include "platform/system/system_values.h"
#include "platform/window/arrow.h"
#include "platform/window/frame.h"
#include "platform/window/input.h"
#include "platform/window/input_state.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <algorithm>
#include <atomic>

namespace platform {

namespace {

// The window's rectangle lies in the parent's client coordinates, and so must the point.
bool Hits(const Window* window, POINT inParent)
{
    // While another thread has switched off the drawing of its window, the window is still visible on the screen.
    const bool isHidden = !window->IsVisible() || (window->redrawOff && window->queue == &ThreadQueue::Current());
    if (isHidden || !PtInRect(&window->rect, inParent))
        return false;
    // A shape is measured from the window's upper left corner, so a point at x 130 in a window
    // whose left edge is 100 is tested at 30.
    return !window->shape ||
           window->shape->Contains(POINT{inParent.x - window->rect.left, inParent.y - window->rect.top});
}

// Returns the innermost window that takes the mouse at a point of the parent's client area. Windows in `passed` are
// skipped.
Window* Deepest(Window* window, POINT inParent, const std::vector<HWND>& passed)
{
    // Two offsets lead from the parent's client area to this one: with the window's left edge at
    // 100 and its client area 4 further in, x 150 becomes 46.
    const POINT inClient = {inParent.x - window->rect.left - window->client.left,
                            inParent.y - window->rect.top - window->client.top};
    const RECT client = window->ClientArea();
    // A point on the frame belongs to the window itself, so its children are not asked.
    if (!PtInRect(&client, inClient))
        return window;
    Window* hit = nullptr;
    ForChildrenIn(window, {inClient.x, inClient.y, inClient.x + 1, inClient.y + 1}, [&](Window* child) {
        // The highest rank wins, whatever order the children come in. A disabled child is skipped,
        // so a sibling below it or the parent takes the mouse.
        if ((!hit || child->rank > hit->rank) && !(child->style & WS_DISABLED) && Hits(child, inClient) &&
            std::find(passed.begin(), passed.end(), child->handle) == passed.end())
            hit = child;
    });
    return hit ? Deepest(hit, inClient, passed) : window;
}

// `over` is the window that the display has reported. It is ignored when it is no longer at this point.
Window* AtPoint(POINT point, const std::vector<HWND>& passed, bool& disabled, std::optional<HWND> over = {})
{
    // An empty `over` means that nothing was reported, and the position alone decides. A handle of
    // 0 means that the pointer is over none of these windows, and the result is null.
    const Window* known = FindWindowObject(over.value_or(0));
    if (known && !Hits(known, point))
        known = nullptr;
    if (over == HWND(0))
        return nullptr;
    for (Window* window = TopLevels().top; window; window = window->lower) {
        const bool letsThrough =
            LetsMouseThrough(window) || std::find(passed.begin(), passed.end(), window->handle) != passed.end();
        // Clearing `known` ends the skipping, so the reported window and those below it are tested
        // in the usual way.
        if (window == known)
            known = nullptr;
        else if (known)
            continue; // the display has reported a lower window, so this one is not visible there
        if (letsThrough || window->style & WS_MINIMIZE || !Hits(window, point))
            continue;
        // A disabled top-level window ends the search and is returned with the flag set. Otherwise
        // the press would fall through to a window below it.
        disabled = window->style & WS_DISABLED;
        return disabled ? window : Deepest(window, point, passed);
    }
    return nullptr;
}

// Both message families have the same order: down, up and double click for left, right and middle,
// then the X buttons at 10. Releasing the right button in the client area gives 0x201 + 1 + 3 =
// 0x205, WM_RBUTTONUP.
UINT ButtonMessage(int button, bool down, bool isClient)
{
    const UINT first = isClient ? WM_LBUTTONDOWN : WM_NCLBUTTONDOWN;
    const UINT message = first + (down ? 0 : 1);
    switch (button) {
    case VK_LBUTTON: return message;
    case VK_RBUTTON: return message + 3;
    case VK_MBUTTON: return message + 6;
    default: return message + 10;
    }
}

UINT MessageFor(const RawInput& input, bool isClient)
{
    if (input.kind == RawInput::Move)
        return isClient ? WM_MOUSEMOVE : WM_NCMOUSEMOVE;
    return ButtonMessage(input.key, input.down, isClient);
}

WPARAM KeyFlags(const std::array<BYTE, 256>& keys)
{
    // The high bit of a key's byte says that it is down.
    const auto flag = [&](int key, WPARAM bit) { return keys[static_cast<size_t>(key)] & 0x80 ? bit : 0; };
    return flag(VK_LBUTTON, MK_LBUTTON) | flag(VK_RBUTTON, MK_RBUTTON) | flag(VK_MBUTTON, MK_MBUTTON) |
           flag(VK_XBUTTON1, MK_XBUTTON1) | flag(VK_XBUTTON2, MK_XBUTTON2) | flag(VK_SHIFT, MK_SHIFT) |
           flag(VK_CONTROL, MK_CONTROL);
}

// Outside of the client area, all windows get double clicks.
bool IsDoubleClick(const RawInput& input, HWND window, bool isClient)
{
    const TreeLock lock;
    const Window* target = FindWindowObject(window);
    RawInput& last = Input().lastClick;
    // The comparison has to come before `last` is overwritten below. In the client area, the
    // window's class must also have asked for double clicks.
    const bool isSecond =
        target && (!isClient || target->windowClass->style & CS_DBLCLKS) && IsSecondPress(input, window);
    // A third press begins a new click.
    last = isSecond ? RawInput() : input;
    // The window that really gets the press is stored, because IsSecondPress compares with it and
    // the event may name another receiver or none.
    last.receiver = window;
    return isSecond;
}

void NotifyParents(HWND window, UINT message, POINT point)
{
    for (HWND parent = ParentOfThread(window); parent; parent = ParentOfThread(parent)) {
        POINT inParent = point;
        ScreenToClient(parent, &inParent);
        CallWindow(parent, WM_PARENTNOTIFY, message, PointWord(inParent));
    }
}

// Returns false when the window must not get the press.
bool ActivateByPress(const InputTarget& target, UINT message)
{
    // The press activates the top-level window, even when it hits a child.
    const HWND root = GetAncestor(target.window, GA_ROOT);
    const LPARAM what = MAKELPARAM(target.hit, message);
    const LRESULT answer = CallWindow(target.window, WM_MOUSEACTIVATE, root, what);
    bool passive = false;
    {
        // Looked up only after WM_MOUSEACTIVATE, since its handler may have destroyed the window.
        // A missing one counts as passive and is not activated.
        const TreeLock lock;
        const Window* window = FindWindowObject(root);
        passive = !window || IsPassive(window);
    }
    if (!passive && answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT)
        ActivateWindow(root, WA_CLICKACTIVE);
    // Activation and delivery are separate answers: MA_ACTIVATEANDEAT activates but swallows the
    // press, MA_NOACTIVATE does the reverse.
    return answer != MA_ACTIVATEANDEAT && answer != MA_NOACTIVATEANDEAT;
}

// Needs the lock.
HWND FindUnderPointer()
{
    const Window* window = FindUnder(Input().pointer, Input().pointerOver);
    return window ? window->handle : 0;
}

// `now` is the window whose client area is under the mouse.
void ReportLeave(HWND now)
{
    const TreeLock lock;
    // The exchange clears the request, so each one yields a single WM_MOUSELEAVE. With `now` as 0,
    // any tracked window is left.
    if (Input().tracked && Input().tracked != now)
        PostMessage(std::exchange(Input().tracked, 0), WM_MOUSELEAVE, 0, 0);
}

bool DeliverKey(ThreadQueue& queue, const RawInput& input, MSG& message)
{
    message.wParam = static_cast<WPARAM>(input.key);
    // Bits 0 to 15 hold the repeat count 1, bits 16 to 23 the key code, bit 29 Alt, bit 30 that
    // the key was down before, bit 31 a release. Releasing A (0x41) without Alt gives 0xC0410001.
    message.lParam = 1 | static_cast<LPARAM>(input.key & 0xFF) << 16 |
                     (input.keys[VK_MENU] & 0x80 ? LPARAM{1} << 29 : 0) |
                     (input.repeated || !input.down ? LPARAM{1} << 30 : 0) | (input.down ? 0 : LPARAM{1} << 31);
    if (input.down) {
        queue.pendingText = input.text;
        queue.pendingKey = input.key;
    }
    return true;
}

// A window belongs to another thread, perhaps only since the event arrived, or the window above it has let the mouse
// through. That thread must take the input. Needs the lock.
bool PassesOn(const RawInput& input, const Window* window)
{
    if (window->queue == &ThreadQueue::Current())
        return false;
    // The waiting event is found by its serial number and gets the new receiver, so that
    // FindReceiver leads the other thread to this window instead of searching again.
    const auto same = std::ranges::find(Input().waiting, input.serial, &RawInput::serial);
    if (same != Input().waiting.end())
        same->receiver = window->handle;
    window->queue->WakeForInput();
    return true;
}

// The wheel scrolls the window under the pointer. When the mouse is captured or outside of all windows, the focus
// window gets it.
const Window* WheelTarget(const RawInput& input)
{
    bool disabled = false;
    const Window* window = Input().capture ? nullptr : AtPoint(input.point, {}, disabled, input.over);
    return disabled ? nullptr : window;
}

// Returns the focus window. While a menu or a drag of another thread captures the mouse, that one gets the keys.
const Window* KeyTarget()
{
    const Window* const focus = FindWindowObject(Input().focus);
    // Without a focus window, the active one gets the keys. A capture within the same thread
    // changes nothing.
    const Window* const receiver = focus ? focus : FindWindowObject(Input().active);
    const Window* const captured = FindWindowObject(Input().capture);
    return captured && receiver && captured->queue != receiver->queue ? captured : receiver;
}

InputTarget FindKeyTarget(const RawInput& input)
{
    InputTarget target;
    {
        const TreeLock lock;
        const Window* const window = FindReceiver(input);
        if (!window)
            return {};
        target.window = window->handle;
        if (PassesOn(input, window))
            return target;
    }
    if (input.kind == RawInput::Wheel) {
        target.message = WM_MOUSEWHEEL;
        return target;
    }
    // Keys with Alt, and F10, send system messages. So does releasing Alt when nothing else was pressed since.
    const bool withAlt = input.keys[VK_MENU] & 0x80 || (input.key == VK_MENU && !input.repeated);
    // Alt together with Ctrl counts as ordinary typing, so Alt+F4 sends WM_SYSKEYDOWN but
    // Ctrl+Alt+E sends WM_KEYDOWN. F10 is a system key even with Ctrl.
    const bool isSystem = input.key == VK_F10 || (withAlt && !(input.keys[VK_CONTROL] & 0x80));
    target.message = (isSystem ? WM_SYSKEYDOWN : WM_KEYDOWN) + (input.down ? 0 : 1);
    return target;
}

} // namespace

// Unlike WindowFromPoint, this also returns a disabled top-level window.
Window* FindUnder(POINT point, std::optional<HWND> over)
{
    bool disabled = false;
    return AtPoint(point, {}, disabled, over);
}

// The order matters: capture comes before the receiver noted by PassesOn, and that one before a
// search by position. Callers need the lock while they use the result.
const Window* FindReceiver(const RawInput& input)
{
    if (input.act)
        return FindWindowObject(input.receiver);
    if (input.kind == RawInput::Key)
        return KeyTarget();
    if (input.kind == RawInput::Wheel) {
        const Window* const below = WheelTarget(input);
        return below ? below : KeyTarget();
    }
    if (const Window* const captured = FindWindowObject(Input().capture))
        return captured;
    if (const Window* const known = FindWindowObject(input.receiver))
        return known;
    const Window* const under = FindUnder(input.point, input.over);
    return under ? under : FindWindowObject(Input().tracked); // a window that waits for WM_MOUSELEAVE must get it
}

// Sets the state that CheckWindowUnderPointer compares with later. The caller must hold the lock.
void NoteWindowUnderPointer()
{
    Input().lastUnderPointer = FindUnderPointer();
    Input().rearranged = false;
}

// When windows have moved under a resting mouse, a move to the same place is made up, so that the
// new window there learns of the pointer.
void CheckWindowUnderPointer()
{
    POINT pointer;
    {
        const TreeLock lock;
        InputState& input = Input();
        // During a capture `rearranged` stays set, so the check is made up for after the release.
        if (!input.rearranged || !input.lastUnderPointer || input.capture)
            return;
        input.rearranged = false;
        if (FindUnderPointer() == *input.lastUnderPointer)
            return;
        pointer = input.pointer;
    }
    DisplayInput().OnMouseMove(pointer);
}

HWND WindowFromPoint(POINT point)
{
    const TreeLock lock;
    bool disabled = false;
    const Window* window = AtPoint(point, {}, disabled);
    return window && !disabled ? window->handle : 0;
}

// Needs the lock. Half of each metric applies to either side of the first press: a width of 4
// allows 2 pixels left or right.
bool IsSecondPress(const RawInput& input, HWND window)
{
    const RawInput& last = Input().lastClick;
    return last.receiver == window && last.key == input.key && input.time - last.time <= GetDoubleClickTime() &&
           std::abs(last.point.x - input.point.x) <= GetSystemMetrics(SM_CXDOUBLECLK) / 2 &&
           std::abs(last.point.y - input.point.y) <= GetSystemMetrics(SM_CYDOUBLECLK) / 2;
}

InputTarget FindInputTarget(const RawInput& input)
{
    if (input.kind == RawInput::Wheel || input.kind == RawInput::Key)
        return FindKeyTarget(input);
    InputTarget target;
    std::vector<HWND> passed;
    // The lock ends with the loop's body, so WM_NCHITTEST in the condition is sent without it. The
    // handler may then change windows, which is why each round looks up everything again.
    do {
        const TreeLock lock;
        bool disabled = false;
        const Window* window = FindWindowObject(Input().capture);
        target.captured = window != nullptr;
        if (window)
            Input().lastUnderPointer = window->handle; // the window under the mouse gets no moves meanwhile
        else if (passed.empty() && input.receiver)
            window = FindWindowObject(input.receiver);
        else
            window = AtPoint(input.point, passed, disabled, input.over);
        // Nobody takes the mouse here, so the tracked window gets its leave message and the frame
        // highlight goes out.
        if (!window || disabled) {
            ReportLeave(0);
            HighlightFrame(0, 0);
            return {};
        }
        target.window = window->handle;
        if (PassesOn(input, window))
            return target;
        // A captured mouse needs no hit test, since all its events count as being in the client
        // area.
        if (target.captured)
            break;
        // A window that answers HTTRANSPARENT is skipped in the next round, which finds the one
        // beneath it.
        passed.push_back(target.window);
    } while ((target.hit = static_cast<int>(CallWindow(target.window, WM_NCHITTEST, 0, PointWord(input.point)))) ==
             HTTRANSPARENT);
    const bool isClient = target.captured || target.hit == HTCLIENT;
    target.message = MessageFor(input, isClient);
    if (input.down && isClient) {
        const LRESULT code = CallWindow(target.window, WM_GETDLGCODE, 0, 0);
        target.usesKeys = code != 0;
        target.hasRows = code & DLGC_HASROWS;
    }
    return target;
}

// `message.message` must already hold the type from FindInputTarget, because it is only adjusted
// here. False means that the message must not be delivered.
bool DeliverInput(ThreadQueue& queue, const RawInput& input, const InputTarget& target, MSG& message)
{
    queue.messagePoint = input.point;
    queue.messageTime =
        static_cast<DWORD>(input.time); // also for messages that are sent before the press itself is delivered
    queue.keys = input.keys;
    if (input.kind == RawInput::Key)
        return DeliverKey(queue, input, message);
    if (input.kind == RawInput::Wheel) {
        // The wheel keeps screen coordinates, unlike the other mouse messages of the client area.
        message.wParam = MAKEWPARAM(KeyFlags(queue.keys), input.delta);
        message.lParam = PointWord(input.point);
        return true;
    }
    const bool isClient = target.captured || target.hit == HTCLIENT;
    const bool isPress = input.kind == RawInput::Button && input.down;
    if (!target.captured) {
        // Over the frame the client area counts as left, so 0 is passed.
        ReportLeave(isClient ? target.window : 0);
        HighlightFrame(isClient ? 0 : target.window, target.hit);
    }
    // The double click lies two after the press: 0x201 becomes 0x203, WM_LBUTTONDBLCLK.
    if (isPress && IsDoubleClick(input, target.window, isClient))
        message.message += 2;
    if (isPress && !target.captured) {
        // Parents are told of a plain client press, even for a second press or one on the frame.
        NotifyParents(target.window, ButtonMessage(input.key, true, true), input.point);
        if (!ActivateByPress(target, message.message))
            return false;
    }
    if (!target.captured)
        CallWindow(target.window, WM_SETCURSOR, target.window, MAKELPARAM(target.hit, message.message));
    // The handlers called above may have destroyed the window.
    if (!IsWindow(target.window))
        return false;
    POINT point = input.point;
    if (isClient)
        ScreenToClient(target.window, &point);
    unsigned extraButton = 0;
    if (input.key == VK_XBUTTON1 || input.key == VK_XBUTTON2)
        extraButton = input.key == VK_XBUTTON1 ? 1 : 2;
    // The low word holds the pressed keys in the client area and the hit code on the frame. The
    // high word is 1 or 2 for an X button, otherwise 0.
    message.wParam = MAKEWPARAM(isClient ? KeyFlags(queue.keys) : static_cast<WPARAM>(target.hit), extraButton);
    message.lParam = PointWord(point);
    return true;
}

// --- Capture --------------------------------------------------------------------------------------------------------

HWND SetCapture(HWND window)
{
    HWND former;
    {
        const TreeLock lock;
        if (window && !FindWindowObject(window))
            return 0;
        former = std::exchange(Input().capture, window);
        // Once the capture is given up, another window may be under the mouse, so
        // CheckWindowUnderPointer has to look. Passing it on to another window does not need this.
        Input().rearranged |= former && !window;
    }
    if (former != window)
        GetDisplay().Capture(window ? GetAncestor(window, GA_ROOT) : 0);
    // Sent after the lock is released and the new capture is in place, so the handler already sees
    // the new state.
    if (former && former != window)
        CallWindow(former, WM_CAPTURECHANGED, 0, window);
    return former;
}

BOOL ReleaseCapture()
{
    SetCapture(0);
    return TRUE;
}

HWND GetCapture()
{
    const TreeLock lock;
    return Input().capture;
}

// --- Points ---------------------------------------------------------------------------------------------------------

BOOL GetCursorPos(POINT* point)
{
    if (!point)
        return FALSE;
    const TreeLock lock;
    *point = Input().pointer;
    return TRUE;
}

BOOL TrackMouseEvent(TRACKMOUSEEVENT* event)
{
    const TreeLock lock;
    if (!event || !FindWindowObject(event->hwndTrack))
        return FALSE;
    if (event->dwFlags & TME_CANCEL) {
        if (Input().tracked == event->hwndTrack)
            Input().tracked = 0;
        return TRUE;
    }
    if (!(event->dwFlags & TME_LEAVE))
        return FALSE;
    // There is one tracked window at a time, so a different earlier one gets its leave message
    // first. ReportLeave takes the lock again, which must therefore allow nesting.
    ReportLeave(event->hwndTrack);
    Input().tracked = event->hwndTrack;
    ReportLeave(FindUnderPointer()); // the mouse may already have left
    return TRUE;
}

BOOL AwaitMouseLeave(HWND window)
{
    TRACKMOUSEEVENT request;
    // TrackMouseEvent reads just these two fields, so the others stay unset.
    request.dwFlags = TME_LEAVE;
    request.hwndTrack = window;
    return TrackMouseEvent(&request);
}

bool IsPointerElsewhere()
{
    const TreeLock lock;
    // An empty value means that nothing was reported, and does not count as elsewhere.
    return Input().pointerOver == HWND(0);
}

// --- Cursor ---------------------------------------------------------------------------------------------------------

namespace {

// Atomic because it is read and exchanged without the lock. 0 means no replacement.
std::atomic<HCURSOR> newArrow{0};

// Only the standard arrow is swapped, and only on the display: GetCursor still returns what the
// program has set.
void ShowCursorOf(HCURSOR cursor)
{
    const HCURSOR arrow = newArrow;
    GetDisplay().SetCursor(arrow && cursor == LoadCursor(0, IDC_ARROW) ? arrow : cursor);
}

} // namespace

void ReplaceArrow(HCURSOR cursor)
{
    if (newArrow.exchange(cursor) != cursor)
        ShowCursorOf(GetCursor());
}

HCURSOR SetCursor(HCURSOR cursor)
{
    HCURSOR former;
    {
        const TreeLock lock;
        former = std::exchange(Input().cursor, cursor);
    }
    // An unchanged cursor is not sent to the display again.
    if (former != cursor)
        ShowCursorOf(cursor);
    return former;
}

HCURSOR GetCursor()
{
    const TreeLock lock;
    return Input().cursor;
}

} // namespace platform
