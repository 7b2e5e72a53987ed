// What the display reports, on its way into the queue of the thread that it concerns.
#include "platform/system/clock.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/input_state.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

namespace platform {

InputState& Input()
{
    static InputState state;
    return state;
}

void SetKeyNow(int key, bool down)
{
    if (key <= 0 || key > 255)
        return;
    BYTE& state = Input().keys[static_cast<size_t>(key)];
    if (down && !(state & 0x80))
        state ^= 1;
    state = static_cast<BYTE>((state & 1) | (down ? 0x80 : 0));
}

namespace {

int KeyOf(MouseButton button)
{
    return button == MouseButton::Left ? VK_LBUTTON : button == MouseButton::Right ? VK_RBUTTON : VK_MBUTTON;
}

class DisplayEvents : public DisplayListener
{
public:
    void OnMouseMove(POINT point) override
    {
        const TreeLock lock;
        Input().pointer = point;
        ToPointer({RawInput::Move, false, false, 0, 0, point});
    }

    void OnMouseButton(MouseButton button, bool down, POINT point) override
    {
        const TreeLock lock;
        Input().pointer = point;
        SetKeyNow(KeyOf(button), down);
        ToPointer({RawInput::Button, down, false, KeyOf(button), 0, point});
    }

    void OnMouseWheel(int delta, POINT point) override
    {
        const TreeLock lock;
        ToFocus({RawInput::Wheel, false, false, 0, delta, point});
    }

    void OnKey(int virtualKey, bool down, std::u16string_view text, bool repeated) override
    {
        const TreeLock lock;
        SetKeyNow(virtualKey, down);
        RawInput input{RawInput::Key, down, repeated, virtualKey, 0, Input().pointer};
        input.text = text;
        ToFocus(std::move(input));
    }

    void OnCloseRequest(HWND window) override { PostMessage(window, WM_SYSCOMMAND, SC_CLOSE, 0); }

    void OnPlaced(HWND handle, const RECT& rect) override
    {
        RECT known;
        if (GetWindowRect(handle, &known) && !(known == rect))
            PostMessage(handle, WM_NULL, 0, 0);
    }

    void OnFocusChanged(HWND handle) override
    {
        HWND former = 0;
        {
            const TreeLock lock;
            const bool gained = handle != 0;
            if (gained == Input().displayFocus)
                former = 0;
            else
                former = Input().active ? Input().active : handle;
            Input().displayFocus = gained;
        }
        if (former)
            PostMessage(former, WM_ACTIVATEAPP, handle != 0, 0);
    }

    void OnMonitorsChanged() override { PostMessage(HWND_BROADCAST, WM_DISPLAYCHANGE, 32, 0); }

private:
    static void Add(const Window* window, RawInput input)
    {
        if (!window)
            return;
        input.time = GetTickCount();
        window->queue->AddInput(std::move(input));
    }

    static void ToPointer(RawInput input)
    {
        const Window* window = FindWindowObject(Input().capture);
        if (!window)
            window = FindWindowObject(WindowFromPoint(input.point));
        if (!window) {
            // A disabled top-level window takes the event and drops it; a window that was left must hear of it.
            window = FindWindowObject(Input().tracked);
        }
        Add(window, std::move(input));
    }

    static void ToFocus(RawInput input)
    {
        const Window* window = FindWindowObject(Input().focus);
        Add(window ? window : FindWindowObject(Input().active), std::move(input));
    }
};

} // namespace

DisplayListener& DisplayInput()
{
    static DisplayEvents events;
    return events;
}

} // namespace platform
