/*
 * Plays the user: actions put mouse and key events into the display's input and then call Run,
 * which handles messages until nothing is left to do. When the program waits in a loop of its own,
 * as for a menu, a dialog or a drag, Run does not return before that loop ends. The idle hook
 * ActWhenIdle then takes the steps that Later has queued, or fails the test after a long wait.
 * Begin must come first, on the thread that runs the test, and End reports steps that were never
 * taken.
 */
#include "platform/testing/screen.h"

#include "platform/dialog/dialog.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/framework/thread.h"
#include "platform/menu/menu_tracker.h"
#include "platform/system/code_pages.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/input_state.h"
#include "platform/window/painting.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <chrono>

namespace platform {

namespace {

constexpr int64_t kLongestWait = 10'000; // in real milliseconds; how long a loop may wait for input that never comes

// Real time, apart from the test clock, which may stand still while the program hangs.
int64_t RealMilliseconds()
{
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

// Looks at a window, then at everything inside of it, then at the next window; the first match
// wins. A hidden window hides its whole branch.
HWND FindIn(HWND parent, std::u16string_view caption)
{
    for (HWND window = GetWindow(parent, GW_CHILD); window; window = GetWindow(window, GW_HWNDNEXT)) {
        if (!IsWindowVisible(window))
            continue;
        std::u16string text = WindowText(window);
        std::erase(text, u'&'); // marks the letter that chooses the control
        if (text == caption)
            return window;
        if (const HWND below = FindIn(window, caption))
            return below;
    }
    return 0;
}

POINT MiddleOf(HWND window)
{
    RECT rect;
    if (!GetWindowRect(window, &rect)) {
        // The test fails but goes on, and the action then happens at -1, -1.
        ADD_FAILURE() << "there is no such window";
        return {-1, -1};
    }
    return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

POINT MiddleOf(std::u16string_view caption)
{
    if (const HWND window = Screen().Find(caption))
        return MiddleOf(window);
    ADD_FAILURE() << "no visible window is called \"" << Utf8FromWide(caption) << '"';
    return {-1, -1};
}

MouseButton ButtonOf(int key)
{
    switch (key) {
    case VK_RBUTTON: return MouseButton::Right;
    case VK_MBUTTON: return MouseButton::Middle;
    case VK_XBUTTON1: return MouseButton::Back;
    case VK_XBUTTON2: return MouseButton::Forward;
    default: return MouseButton::Left;
    }
}

POINT PointerNow()
{
    POINT at;
    GetCursorPos(&at);
    return at;
}

// Usually the user looks at the result of an action before he goes on, although the test clock stands still meanwhile.
void LookAtScreen()
{
    const TreeLock lock;
    Input().lostAt = 0;
    Input().question = 0;
}

// The last argument of OnKey says whether a key that goes down was down before; it is false for a
// release. No text is passed, unlike in Type.
void SetKeys(std::initializer_list<int> keys, bool down)
{
    LookAtScreen();
    for (const int key : keys)
        DisplayInput().OnKey(key, down, {}, down && GetAsyncKeyState(key) & 0x8000);
}

} // namespace

TestScreen& Screen()
{
    static TestScreen screen;
    return screen;
}

POINT OnScreen(HWND window, POINT inside)
{
    ClientToScreen(window, &inside);
    return inside;
}

// A place becomes a point as soon as it is built, before the action begins. A window that moves
// during the action is not followed.
TestScreen::Place::Place(HWND window)
    : point(MiddleOf(window))
{
}

TestScreen::Place::Place(const char* caption)
    : point(MiddleOf(WideFromUtf8(caption)))
{
}

TestScreen::Place::Place(const char16_t* caption)
    : point(MiddleOf(caption))
{
}

HWND TestScreen::Find(std::u16string_view caption) const
{
    return FindIn(GetDesktopWindow(), caption);
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

TestScreen& TestScreen::Move(Place to)
{
    DisplayInput().OnMouseMove(to.point);
    return Run();
}

// Presses where the pointer is, so Move comes first. If the press starts a loop, the release must
// already be queued with Later, or the loop waits until the test fails.
TestScreen& TestScreen::Press(int button)
{
    LookAtScreen();
    DisplayInput().OnMouseButton(ButtonOf(button), true, PointerNow());
    return Run();
}

TestScreen& TestScreen::Release(int button)
{
    DisplayInput().OnMouseButton(ButtonOf(button), false, PointerNow());
    return Run();
}

TestScreen& TestScreen::Click(Place at, int button)
{
    LookAtScreen();
    // All events are queued together, so that a loop that the press starts also gets the release.
    DisplayInput().OnMouseMove(at.point);
    DisplayInput().OnMouseButton(ButtonOf(button), true, at.point);
    DisplayInput().OnMouseButton(ButtonOf(button), false, at.point);
    return Run();
}

TestScreen& TestScreen::DoubleClick(Place at)
{
    Click(at);
    // The point was found once, so the second click hits the same spot even if the first one moved
    // or closed the window.
    return Click(at);
}

TestScreen& TestScreen::Drag(Place from, Place to)
{
    // The press may start a loop that takes each step itself. Otherwise, the steps are taken here.
    const size_t others = mSteps.size();
    const POINT middle = {(from.point.x + to.point.x) / 2, (from.point.y + to.point.y) / 2};
    // Pushed to the front in reverse: the steps are taken as middle, end, release, and all before
    // the steps that were queued earlier.
    mSteps.push_front([to] { DisplayInput().OnMouseButton(MouseButton::Left, false, to.point); });
    mSteps.push_front([to] { DisplayInput().OnMouseMove(to.point); });
    mSteps.push_front([middle] { DisplayInput().OnMouseMove(middle); });
    Move(from);
    Press();
    // With 2 earlier steps, the queue holds 5 before the press. If a loop of the program took the
    // three drag steps, 2 are left and nothing remains to be done here.
    while (mSteps.size() > others) {
        TakeStep();
        Run();
    }
    return *this;
}

TestScreen& TestScreen::Wheel(int notches)
{
    DisplayInput().OnMouseWheel(notches * WHEEL_DELTA, PointerNow());
    return Run();
}

// --- Keys -----------------------------------------------------------------------------------------------------------

TestScreen& TestScreen::Key(int key, std::initializer_list<int> held)
{
    // All events are queued before Run, so that a loop which the key opens also gets the releases.
    // 'S' with VK_CONTROL gives Control down, S down, S up, Control up.
    SetKeys(held, true);
    SetKeys({key}, true);
    SetKeys({key}, false);
    SetKeys(held, false);
    return Run();
}

TestScreen& TestScreen::HoldKey(int key)
{
    // The key stays down for later actions until LetKeyGo.
    SetKeys({key}, true);
    return Run();
}

TestScreen& TestScreen::LetKeyGo(int key)
{
    SetKeys({key}, false);
    return Run();
}

TestScreen& TestScreen::Type(std::u16string_view text)
{
    LookAtScreen();
    for (const char16_t& character : text) {
        // The low byte is the key, the high byte what must be held: 0x100 is Shift, 0x200 Control,
        // 0x400 Alt. On a US keyboard, 'A' gives 0x141, so Shift and key 0x41. A character without
        // a key gives -1, which has all bits set and so passes the test for 0x600 too.
        const SHORT scan = VkKeyScan(character == u'\n' ? u'\r' : character);
        if (scan & 0x600) { // the character has no key, or needs AltGr
            // Key 0 only carries the character, so no release follows.
            DisplayInput().OnKey(0, true, {&character, 1}, false);
            continue;
        }
        const bool shift = scan & 0x100;
        const int key = scan & 0xFF;
        if (shift)
            SetKeys({VK_SHIFT}, true);
        DisplayInput().OnKey(key, true, {&character, 1}, false);
        DisplayInput().OnKey(key, false, {}, false);
        if (shift)
            SetKeys({VK_SHIFT}, false);
    }
    return Run();
}

// --- Loops ----------------------------------------------------------------------------------------------------------

void TestScreen::HandleAll()
{
    // An open menu or dialog handles messages in its own way.
    while (OpenMenu() ? PumpMenuMessage() : ModalDialog() && PumpDialogMessage()) {
    }
    // Still open, but without messages. The code below would handle later ones in the wrong way,
    // and OnIdle belongs to the outer loop.
    if (OpenMenu() || ModalDialog())
        return;
    MSG message;
    CWinThread* const thread = CWinThread::Current();
    // PumpMessage takes the message from the queue itself, so here it is only looked at. Without a
    // thread object it is taken at once, and WM_QUIT must be posted again.
    while (PeekMessage(&message, 0, 0, 0, thread ? PM_NOREMOVE : PM_REMOVE)) {
        if (message.message == WM_QUIT) {
            // WM_QUIT is left to the thread's outermost loop.
            if (!thread)
                PostQuitMessage(static_cast<int>(message.wParam));
            return;
        }
        if (thread) {
            thread->PumpMessage();
        } else {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    }
    // OnIdle gets 0, 1, 2 and so on until it returns false, which means that it has no more to do.
    for (LONG count = 0; thread && thread->OnIdle(count); ++count) {
    }
}

// Returns false when no other thread has anything to do. The test clock then moves on to the end of the shortest sleep.
bool TestScreen::WaitForOthers()
{
    {
        // Held only for this block, not during the sleep below, when the other threads are to
        // work.
        const TreeLock lock;
        if (!mClock || ThreadQueue::Count() < 2)
            return false;
    }
    return Sleeper::Current().SleepUntil(Clock::Now() + 1);
}

TestScreen& TestScreen::Run()
{
    // The limit in ActWhenIdle counts from the last action, not from the begin of the test.
    mLastAction = RealMilliseconds();
    // Other threads may have sent something while this one slept, so messages are handled again
    // after each sleep.
    do
        HandleAll();
    while (WaitForOthers());
    return *this;
}

TestScreen& TestScreen::Wait(DWORD milliseconds)
{
    // Time advances in small steps, so that timers tick in the right order.
    constexpr DWORD kStep = 10;
    // Wait(25) takes steps of 10, 10 and 5, each followed by Run. The minimum keeps the unsigned
    // number from falling below 0. Wait(0) does nothing at all.
    for (; milliseconds > 0; milliseconds -= std::min(milliseconds, kStep)) {
        const DWORD step = std::min(milliseconds, kStep);
        if (mClock)
            mClock->Advance(step);
        else
            Sleep(step);
        Run();
    }
    return *this;
}

TestScreen& TestScreen::Later(std::function<void()> step)
{
    // Run does not take steps itself. They wait for ActWhenIdle, or for a Drag.
    mSteps.push_back(std::move(step));
    return *this;
}

void TestScreen::TakeStep()
{
    // There must be a step. It leaves the queue before it runs, because it may queue others or
    // start a loop that takes the next one.
    const std::function<void()> step = std::move(mSteps.front());
    mSteps.pop_front();
    mLastAction = RealMilliseconds();
    step();
}

// Called when the test's thread waits inside of the program. It takes the test's next step, waits for other threads, or
// fails the test when nothing will come.
bool TestScreen::ActWhenIdle(bool mayWait)
{
    TestScreen& screen = Screen();
    // The hook can be called on other threads, but the steps belong to the test's own.
    if (GetCurrentThreadId() != screen.mThread)
        return false;
    if (!screen.mSteps.empty()) {
        screen.TakeStep();
        return true;
    }
    // As long as `taken` changes between calls, the program is still busy, and the limit starts
    // anew.
    if (const uint64_t taken = ThreadQueue::Current().taken; taken != screen.mTaken) {
        screen.mTaken = taken;
        screen.mLastAction = RealMilliseconds();
    }
    if (RealMilliseconds() - screen.mLastAction > kLongestWait) {
        ADD_FAILURE() << "the program waits for a person";
        // WM_QUIT ends the waiting loops, so that the test can finish after its failure.
        PostQuitMessage(0);
        return true;
    }
    // With a timer ahead, the caller does the waiting.
    if (!mayWait || ThreadQueue::Current().NextTimer() != kNever)
        return false;
    Sleeper::Current().PollUntil({}, Clock::Now() + 100'000);
    return true;
}

// The clock is not owned and must live until End. Without one, Wait really sleeps and Run does not
// wait for other threads.
void TestScreen::Begin(TestClock* clock)
{
    mClock = clock;
    mThread = GetCurrentThreadId();
    mLastAction = RealMilliseconds();
    mSteps.clear();
    SetIdleHook(ActWhenIdle);
}

void TestScreen::End()
{
    if (!mSteps.empty())
        ADD_FAILURE() << mSteps.size() << " steps were never taken: no loop waited for them";
    // The one static screen serves all tests, so neither hook, steps nor clock may stay behind.
    SetIdleHook(nullptr);
    mSteps.clear();
    mClock = nullptr;
}

// --- Pictures -------------------------------------------------------------------------------------------------------

std::unique_ptr<Surface> TestScreen::TakePicture(HWND window)
{
    // Handles what is pending, so that the picture shows the finished state.
    Run();
    RECT rect = {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
    if (!window)
        return TakeScreenPicture(rect);
    const HWND root = GetAncestor(window, GA_ROOT);
    RECT corner;
    if (!GetWindowRect(window, &rect) || !GetWindowRect(root, &corner))
        return nullptr;
    // The picture is taken from the top-level window, in coordinates that start at its corner.
    // With the root at 100, 50, a control at 110, 70 is found at 10, 20.
    return TakeWindowPicture(root, Moved(rect, -corner.left, -corner.top));
}

std::vector<uint32_t> TestScreen::Pixels(HWND window)
{
    std::vector<uint32_t> pixels;
    if (const std::unique_ptr<Surface> picture = TakePicture(window)) {
        pixels.reserve(static_cast<size_t>(picture->Width()) * static_cast<size_t>(picture->Height()));
        // Rows follow one another without gaps: the pixel x, y is at y * width + x.
        for (int y = 0; y < picture->Height(); ++y)
            pixels.insert(pixels.end(), picture->Pixels(y), picture->Pixels(y) + picture->Width());
    }
    EXPECT_FALSE(pixels.empty());
    return pixels;
}

bool TestScreen::Picture(const std::string& file, HWND window)
{
    const std::unique_ptr<Surface> picture = TakePicture(window);
    // False when the window is gone or the file cannot be saved; the test does not fail by itself.
    return picture && SavePng(*picture, picture->Rect(), file);
}

COLORREF TestScreen::Pixel(POINT onScreen)
{
    Run();
    const HDC screen = GetDC(0);
    const COLORREF colour = GetPixel(screen, onScreen.x, onScreen.y);
    ReleaseDC(0, screen);
    return colour;
}

} // namespace platform
