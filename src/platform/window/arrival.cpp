// Takes events from the display and puts them into the input queue. It also answers the display's questions.
#include "platform/system/clock.h"
#include "platform/window/frame.h"
#include "platform/window/input.h"
#include "platform/window/input_state.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <algorithm>
#include <atomic>

namespace platform {

InputState& Input()
{
    static InputState state;
    return state;
}

namespace {

int ButtonKey(MouseButton button)
{
    static constexpr int kKeys[] = {VK_LBUTTON, VK_RBUTTON, VK_MBUTTON, VK_XBUTTON1, VK_XBUTTON2};
    return kKeys[static_cast<size_t>(button)];
}

void NoteKey(int key, bool down)
{
    if (key <= 0 || key > 255)
        return;
    BYTE& state = Input().keys[static_cast<size_t>(key)];
    if (down && !(state & 0x80))
        state ^= 1;
    state = static_cast<BYTE>((state & 1) | (down ? 0x80 : 0));
}

// --- All of these need the lock ---

// Releasing Alt opens the menu, but only if no other key or button was pressed or held since Alt was pressed.
void NoteAlt(RawInput& input)
{
    const auto isHeld = [](BYTE key) { return (key & 0x80) != 0; };
    if (input.kind == RawInput::Wheel || (input.IsAction() && !input.repeated))
        Input().altAlone = input.key == VK_MENU && std::ranges::count_if(Input().keys, isHeld) == 1;
    else if (input.kind == RawInput::Key && input.key == VK_MENU && !input.down)
        input.repeated |= !Input().altAlone;
}

void AddAtEnd(RawInput input)
{
    NoteAlt(input);
    input.time = GetTickCount64();
    input.keys = Input().keys;
    input.over = Input().pointerOver;
    AddInput(std::move(input));
}

void ToPointer(RawInput input)
{
    Input().pointer = input.point;
    NoteWindowUnderPointer();
    if (Window* const under = FindWindowObject(Input().lastUnderPointer.value_or(0))) {
        input.under = under->handle;
        input.root = RootOf(under)->handle;
    }
    AddAtEnd(std::move(input));
}

void AddKey(int key, bool down, std::u16string_view text, bool repeated)
{
    NoteKey(key, down);
    RawInput input{RawInput::Key, down, repeated, key, 0, Input().pointer};
    input.text = text;
    AddAtEnd(std::move(input));
}

// --- The display's focus has changed; these run on the thread of the window -----------------------------------------

void ReportActivation(bool active)
{
    for (const HWND window : TopLevelHandles())
        CallWindow(window, WM_ACTIVATEAPP, active, 0);
}

// A window manager can also give the focus to a window that is disabled by its own dialog. The dialog gets it then.
HWND FindEnabledWindow(HWND handle)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!window || !(window->style & WS_DISABLED))
        return handle;
    for (const Window* other = TopLevels().top; other; other = other->lower) {
        if (other->style & WS_DISABLED || !other->IsVisible() || IsPassive(other))
            continue;
        for (const Window* owner = FindWindowObject(other->owner); owner; owner = FindWindowObject(owner->owner))
            if (owner == window)
                return other->handle;
    }
    return handle;
}

// True when the program has activated a window of another thread since the change with that number.
bool HasActivatedOtherThread(uint32_t activeChanges)
{
    const TreeLock lock;
    const Window* const active = FindWindowObject(Input().active);
    return active && active->queue != &ThreadQueue::Current() && Input().activeChanges != activeChanges;
}

HWND GetShownFocus()
{
    const TreeLock lock;
    return Input().shownFocus;
}

// Activates the window to which the display has moved the focus, or none.
void FollowFocus(HWND handle)
{
    {
        const TreeLock lock;
        InputState& input = Input();
        if (input.active && input.active != handle) {
            input.left = input.active;
            input.leftAt = GetTickCount64();
        }
    }
    ActivateWindow(handle, handle ? WA_ACTIVE : WA_INACTIVE);
}

void LoseDisplayFocus(uint32_t activeChanges)
{
    if (HasActivatedOtherThread(activeChanges))
        return;
    FollowFocus(0);
    SetFocus(0);
    ReportActivation(false);
}

void GainDisplayFocus(HWND handle, uint32_t activeChanges)
{
    ReportActivation(true);
    if (HasActivatedOtherThread(activeChanges))
        return;
    FollowFocus(FindEnabledWindow(handle));
}

void Follow(Window* window, bool& isFollowing)
{
    if (!window->top->followsPlace && !window->top->followsState)
        window->queue->Call([handle = window->handle] { FollowDisplay(handle); });
    isFollowing = true;
}

// Queues the closing of a window, or the switch to it, behind the earlier input.
void AddStep(RawInput::Kind kind, HWND window, std::function<void()> act)
{
    RawInput step{kind};
    step.receiver = window;
    step.act = std::move(act);
    AddAtEnd(std::move(step));
}

std::atomic<DragHandler> dragHandler{nullptr};

class DisplayEvents : public DisplayListener
{
public:
    void OnPointerOver(HWND window) override
    {
        const TreeLock lock;
        Input().pointerOver = window;
    }

    void OnMouseMove(POINT point) override
    {
        const TreeLock lock;
        ToPointer({RawInput::Move, false, false, 0, 0, point});
    }

    void OnMouseButton(MouseButton button, bool down, POINT point) override
    {
        const TreeLock lock;
        NoteKey(ButtonKey(button), down);
        ToPointer({RawInput::Button, down, false, ButtonKey(button), 0, point});
    }

    void OnMouseWheel(int delta, POINT point) override
    {
        const TreeLock lock;
        if (point != Input().pointer) { // the pointer came to this place without an event
            Input().rearranged = true;
            Input().lastUnderPointer = Input().lastUnderPointer.value_or(0);
        }
        Input().pointer = point;
        AddAtEnd({RawInput::Wheel, false, false, 0, delta, point});
    }

    // Each character has a key-down before it, even if an input method has made the text.
    void OnKey(int virtualKey, bool down, std::u16string_view text, bool repeated) override
    {
        const TreeLock lock;
        if (virtualKey != 0) {
            AddKey(virtualKey, down, text.substr(0, 1), repeated);
            text = text.substr(text.empty() ? 0 : 1);
        }
        for (const char16_t& character : text) {
            AddKey(kTextWithoutKey, true, {&character, 1}, false);
            AddKey(kTextWithoutKey, false, {}, false);
        }
    }

    void OnCloseRequest(HWND window) override
    {
        const TreeLock lock;
        AddStep(RawInput::Close, window, [window] {
            if (IsWindowEnabled(window)) // a dialog of this window must be closed first
                PostMessage(window, WM_SYSCOMMAND, SC_CLOSE, 0);
        });
    }

    void OnLocks(bool capsLock, bool numLock) override
    {
        const TreeLock lock;
        for (const auto& [key, on] : {std::pair(VK_CAPITAL, capsLock), std::pair(VK_NUMLOCK, numLock)}) {
            BYTE& state = Input().keys[static_cast<size_t>(key)];
            state = static_cast<BYTE>((state & 0x80) | (on ? 1 : 0));
        }
    }

    // A busy thread only handles the last of several places.
    void OnPlaced(HWND handle, const RECT& known, const RECT& rect) override
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window || !window->top)
            return;
        TopLevel& top = *window->top;
        if (known != top.shownPlace || (!top.followsPlace && window->rect != known))
            return;
        top.shownPlace = rect;
        Follow(window, top.followsPlace);
    }

    void OnStateChanged(HWND handle, ShownState known, ShownState state) override
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window || !window->top)
            return;
        TopLevel& top = *window->top;
        if (known != top.shownState || (!top.followsState && StateOf(window) != known))
            return;
        top.shownState = state;
        Follow(window, top.followsState);
    }

    void OnFocusChanged(HWND handle) override
    {
        const TreeLock lock;
        InputState& input = Input();
        const bool wasInFront = std::exchange(input.inFront, handle != 0);
        const bool isNew = std::exchange(input.shownFocus, handle) != handle; // the program has not asked for it
        const Window* window = FindWindowObject(handle ? handle : input.active);
        if (!window)
            return;
        // A busy program handles this change later. Its title bar must show at once whether it has the keyboard.
        if (Window* const titled = FindWindowObject(FindTitledWindow(window->handle));
            titled && wasInFront != input.inFront)
            MarkFrame(titled);
        if (handle == 0) // later input is for other programs
            AddStep(RawInput::Switch, window->handle, [changes = input.activeChanges] { LoseDisplayFocus(changes); });
        else if (!wasInFront)
            AddStep(RawInput::Switch, handle,
                    [=, changes = input.activeChanges] { GainDisplayFocus(handle, changes); });
        else if (isNew)
            AddStep(RawInput::Switch, handle, [=] {
                if (GetShownFocus() == handle) // otherwise the program, or the user, has moved it on since
                    FollowFocus(FindEnabledWindow(handle));
            });
    }

    void OnMonitorsChanged() override { PostMessage(HWND_BROADCAST, WM_DISPLAYCHANGE, 32, 0); }

    DWORD OnDrag(DragStep step, POINT point, const DataOffer& data, DWORD allowed) override
    {
        const DragHandler handler = dragHandler;
        return handler ? handler(step, point, data, allowed) : 0;
    }

    std::vector<ShownWindow> ShownWindows() override
    {
        std::vector<ShownWindow> shown;
        const TreeLock lock;
        for (const Window* window = TopLevels().bottom; window; window = window->higher) {
            if (!window->IsVisible() || window->style & WS_MINIMIZE)
                continue;
            const Region whole(RECT{0, 0, window->Width(), window->Height()});
            shown.push_back(
                {window->handle, window->rect, window->shape ? *window->shape : whole, window->top->hasAlpha});
            shown.back().shape.Intersect(whole);
        }
        return shown;
    }

    POINT CaretIn(HWND handle) override
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        return window && window->top ? POINT{window->top->caret.left, window->top->caret.bottom} : POINT();
    }

    unsigned CountMoves(HWND handle) override
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        return window && window->top ? window->top->CountMoves() : 0;
    }
    bool ReadPicture(HWND window, const RECT& area, uint32_t* pixels, ptrdiff_t stride, bool withCaret) override
    {
        return ReadWindowPicture(window, area, pixels, stride, withCaret);
    }
};

} // namespace

void SetDragHandler(DragHandler handler)
{
    dragHandler = handler;
}

DisplayListener& DisplayInput()
{
    static DisplayEvents& events = *new DisplayEvents; // never deleted: its thread may outlive main
    return events;
}

} // namespace platform
