#include "platform/testing/screen.h"

#include "platform/display/memory.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/text.h"
#include "platform/system/registry.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/input_state.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

namespace platform {

namespace {

TestClock* currentClock = nullptr;

HWND FindIn(HWND parent, std::u16string_view caption)
{
    for (HWND window = GetWindow(parent, GW_CHILD); window; window = GetWindow(window, GW_HWNDNEXT)) {
        if (!IsWindowVisible(window))
            continue;
        // "&" marks the letter that chooses the control.
        std::u16string text = WindowText(window);
        std::erase(text, u'&');
        if (text == caption)
            return window;
        if (const HWND below = FindIn(window, caption))
            return below;
    }
    return 0;
}

std::u16string Widened(const char* text)
{
    std::u16string wide;
    for (; *text; ++text)
        wide.push_back(static_cast<unsigned char>(*text));
    return wide;
}

POINT MiddleOf(HWND window)
{
    RECT rect;
    if (!GetWindowRect(window, &rect))
        return {-1, -1};
    return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

MouseButton ButtonOf(int key)
{
    return key == VK_LBUTTON ? MouseButton::Left : key == VK_RBUTTON ? MouseButton::Right : MouseButton::Middle;
}

} // namespace

TestScreen& Screen()
{
    static TestScreen screen;
    return screen;
}

TestScreen::Place::Place(HWND window) : point(MiddleOf(window)) {}
TestScreen::Place::Place(const char* caption) : point(MiddleOf(Screen().Find(Widened(caption)))) {}
TestScreen::Place::Place(const char16_t* caption) : point(MiddleOf(Screen().Find(caption))) {}

HWND TestScreen::Find(std::u16string_view caption) const
{
    return FindIn(GetDesktopWindow(), caption);
}

TestScreen& TestScreen::Move(Place to)
{
    DisplayInput().OnMouseMove(to.point);
    return Run();
}

TestScreen& TestScreen::Press(int button)
{
    POINT at;
    GetCursorPos(&at);
    DisplayInput().OnMouseButton(ButtonOf(button), true, at);
    return Run();
}

TestScreen& TestScreen::Release(int button)
{
    POINT at;
    GetCursorPos(&at);
    DisplayInput().OnMouseButton(ButtonOf(button), false, at);
    return Run();
}

TestScreen& TestScreen::Click(Place at, int button)
{
    // Queued together, so that a loop which the press starts meets the release.
    DisplayInput().OnMouseMove(at.point);
    DisplayInput().OnMouseButton(ButtonOf(button), true, at.point);
    DisplayInput().OnMouseButton(ButtonOf(button), false, at.point);
    return Run();
}

TestScreen& TestScreen::DoubleClick(Place at)
{
    Click(at);
    return Click(at);
}

TestScreen& TestScreen::Drag(Place from, Place to)
{
    DisplayInput().OnMouseMove(from.point);
    DisplayInput().OnMouseButton(MouseButton::Left, true, from.point);
    DisplayInput().OnMouseMove({(from.point.x + to.point.x) / 2, (from.point.y + to.point.y) / 2});
    DisplayInput().OnMouseMove(to.point);
    DisplayInput().OnMouseButton(MouseButton::Left, false, to.point);
    return Run();
}

TestScreen& TestScreen::Wheel(int notches)
{
    POINT at;
    GetCursorPos(&at);
    DisplayInput().OnMouseWheel(notches * WHEEL_DELTA, at);
    return Run();
}

TestScreen& TestScreen::Key(int key, std::initializer_list<int> held)
{
    for (const int other : held)
        DisplayInput().OnKey(other, true, {}, false);
    DisplayInput().OnKey(key, true, {}, false);
    DisplayInput().OnKey(key, false, {}, false);
    for (const int other : held)
        DisplayInput().OnKey(other, false, {}, false);
    return Run();
}

TestScreen& TestScreen::HoldKey(int key)
{
    DisplayInput().OnKey(key, true, {}, false);
    return Run();
}

TestScreen& TestScreen::LetKeyGo(int key)
{
    DisplayInput().OnKey(key, false, {}, false);
    return Run();
}

TestScreen& TestScreen::Type(std::u16string_view text)
{
    for (const char16_t character : text) {
        const SHORT scan = VkKeyScan(character);
        const int key = scan == -1 ? 0 : scan & 0xFF;
        const bool shift = scan != -1 && scan & 0x100;
        if (shift)
            DisplayInput().OnKey(VK_SHIFT, true, {}, false);
        DisplayInput().OnKey(key, true, {&character, 1}, false);
        DisplayInput().OnKey(key, false, {}, false);
        if (shift)
            DisplayInput().OnKey(VK_SHIFT, false, {}, false);
    }
    return Run();
}

TestScreen& TestScreen::Run()
{
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
        if (message.message == WM_QUIT) {
            PostQuitMessage(static_cast<int>(message.wParam));
            break;
        }
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    return *this;
}

TestScreen& TestScreen::Wait(DWORD milliseconds)
{
    // In steps, so that timers tick in their order.
    while (milliseconds > 0) {
        const DWORD step = std::min<DWORD>(milliseconds, 10);
        if (currentClock)
            currentClock->Advance(step);
        else
            Sleep(step);
        milliseconds -= step;
        Run();
    }
    return *this;
}

bool TestScreen::Picture(const std::string& file, HWND window)
{
    Run();
    return Screenshot(window, file);
}

COLORREF TestScreen::Pixel(POINT onScreen)
{
    Run();
    const HDC screen = GetDC(0);
    const COLORREF colour = GetPixel(screen, onScreen.x, onScreen.y);
    ReleaseDC(0, screen);
    return colour;
}

TestStage::TestStage(bool testFont)
{
    currentClock = &mClock;
    SetDisplay(CreateMemoryDisplay());
    SetRegistryFile("");
    ResetSystemValues();
    UseTestFont(testFont);
    const TreeLock lock;
    Input() = InputState();
    ThreadQueue::Current().keys.fill(0);
}

TestStage::~TestStage()
{
    for (HWND window = GetWindow(GetDesktopWindow(), GW_CHILD); window; window = GetWindow(GetDesktopWindow(), GW_CHILD))
        if (!DestroyWindow(window))
            break;
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
    }
    UseTestFont(false);
    ResetSystemValues();
    currentClock = nullptr;
}

} // namespace platform
