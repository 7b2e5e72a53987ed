// Windows of several threads in one window tree.
#include "window_log.h"

#include "platform/controls/controls.h"
#include "platform/menu/menu.h"
#include "platform/testing/answers.h"
#include "platform/window/input_state.h"
#include "platform/window/tree.h"
#include "platform/window/typed_ahead.h"

#include <atomic>
#include <thread>

namespace platform {
namespace {

constexpr int kRounds = 10000;
std::atomic<int> presses = 0, letters = 0, turns = 0;
std::atomic<bool> isSlow = false;

// Returns one more than the number sent, after it has sent one less to the window in its user data.
LRESULT AskBack(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_USER) {
        const HWND other = static_cast<HWND>(GetWindowLong(window, GWL_USERDATA));
        return 1 + (wParam > 0 ? SendMessage(other, WM_USER, wParam - 1, 0) : 0);
    }
    if (message == WM_LBUTTONDOWN) {
        while (isSlow)
            Sleep(1);
        SetFocus(window);
        SetCapture(window);
        ++presses;
    }
    if (message == WM_GETDLGCODE)
        return DLGC_WANTCHARS | (GetParent(window) ? 0 : DLGC_HASROWS);
    letters += message == WM_CHAR;
    if (message == WM_MOUSEWHEEL)
        return ++turns, 0; // it scrolls, so the parent gets nothing
    if (message == WM_LBUTTONUP)
        ReleaseCapture();
    if (message != WM_PAINT)
        return DefWindowProc(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(window, &paint);
    RECT client;
    GetClientRect(window, &client);
    const HBRUSH brush = CreateSolidBrush(GetParent(window) ? RGB(0, 255, 0) : RGB(255, 0, 0));
    FillRect(dc, &client, brush);
    DeleteObject(brush);
    EndPaint(window, &paint);
    return 0;
}

HWND MakeAsking(HWND parent, const RECT& rect)
{
    WNDCLASS asking;
    asking.lpfnWndProc = AskBack;
    asking.lpszClassName = u"asking";
    RegisterClass(&asking);
    return CreateWindow(u"asking", u"", (parent ? WS_CHILD : WS_POPUP) | WS_VISIBLE, rect.left, rect.top,
                        rect.right - rect.left, rect.bottom - rect.top, parent, 0, 0, nullptr);
}

void Work(HWND own, HWND other)
{
    MSG message;
    for (int i = 0; i < kRounds; ++i) {
        if (i % 10 == 0) {
            EXPECT_EQ(SendMessage(other, WM_USER, 5, 0), 6);
        }
        InvalidateRect(own, nullptr, FALSE);
        while (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
            DispatchMessage(&message);
    }
}

TEST(WindowThreads, SendAndPaintAtTheSameTime)
{
    const TestStage stage;
    const HWND parent = MakeAsking(0, {0, 0, 100, 100});
    std::atomic<HWND> child = 0;
    std::atomic<bool> linked = false;
    std::atomic<bool> finished = false;
    std::thread other([&] {
        child = MakeAsking(parent, {20, 20, 60, 60}); // this thread waits for no other
        while (!linked)
            Sleep(1);
        Work(child, parent);
        finished = true;
        PostMessage(parent, WM_NULL, 0, 0);
        // The frame is closed from another thread while this one handles messages.
        MSG message;
        while (IsWindow(child) && GetMessage(&message, 0, 0, 0))
            DispatchMessage(&message);
    });
    while (!child)
        Sleep(1);
    SetWindowLong(parent, GWL_USERDATA, child);
    SetWindowLong(child, GWL_USERDATA, parent);
    linked = true;
    Work(parent, child);
    MSG message;
    while (!finished && GetMessage(&message, 0, 0, 0))
        DispatchMessage(&message);

    // This thread moves the child, which gets the messages on its own thread.
    MoveWindow(child, 30, 20, 40, 40, TRUE);
    EXPECT_EQ(Screen().Pixel({10, 10}), RGB(255, 0, 0));
    EXPECT_EQ(Screen().Pixel({25, 40}), RGB(255, 0, 0));
    EXPECT_EQ(Screen().Pixel({65, 40}), RGB(0, 255, 0)) << "no thread draws over the windows of another";
    const DWORD thread = GetWindowThreadProcessId(child, nullptr);
    DestroyWindow(parent);
    PostThreadMessage(thread, WM_NULL, 0, 0);
    EXPECT_FALSE(IsWindow(child));
    other.join();
}

// A form that changes suspends drawing, also for windows of other threads in it. They must be painted afterwards.
TEST(WindowThreads, SuspendedWindowsOfOtherThreadsArePaintedAfterwards)
{
    const TestStage stage;
    const HWND parent = MakeAsking(0, {0, 0, 100, 100});
    std::atomic<HWND> child = 0;
    std::thread other([&] {
        child = MakeAsking(parent, {20, 20, 60, 60});
        MSG message;
        while (IsWindow(child) && GetMessage(&message, 0, 0, 0))
            DispatchMessage(&message);
    });
    while (!child)
        Sleep(1);
    SendMessage(parent, WM_SETREDRAW, FALSE, 0);
    InvalidateRect(child, nullptr, TRUE);
    Screen().Run();
    SendMessage(parent, WM_SETREDRAW, TRUE, 0);
    Screen().Run();
    EXPECT_FALSE(GetUpdateRect(child, nullptr, FALSE));
    const DWORD thread = GetWindowThreadProcessId(child, nullptr);
    DestroyWindow(parent);
    PostThreadMessage(thread, WM_NULL, 0, 0);
    other.join();
}

TEST(WindowThreads, ABusyThreadGetsTheReleaseAfterThePress)
{
    const TestStage stage;
    presses = letters = 0;
    const HWND parent = MakeAsking(0, {0, 0, 100, 100});
    std::atomic<HWND> child = 0;
    std::atomic<bool> isBusy = true;
    std::thread other([&] {
        child = MakeAsking(parent, {20, 20, 60, 60});
        MSG message;
        for (; isBusy; Sleep(1)) // handles only messages that other threads send
            PeekMessage(&message, 0, WM_USER, WM_USER, PM_REMOVE);
        while (IsWindow(child) && GetMessage(&message, 0, 0, 0)) {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    });
    while (!child)
        Sleep(1);
    DisplayInput().OnMouseMove({30, 30});
    DisplayInput().OnMouseButton(MouseButton::Left, true, {30, 30});
    DisplayInput().OnMouseMove({80, 80});
    DisplayInput().OnMouseButton(MouseButton::Left, false, {80, 80});
    DisplayInput().OnKey('A', true, u"a", false);
    Sleep(20);
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    EXPECT_EQ(letters, 0);
    isBusy = false;
    for (int i = 0; i < 1000 && (presses == 0 || GetCapture() || letters == 0); ++i)
        Sleep(1);
    EXPECT_EQ(presses, 1);
    EXPECT_EQ(GetCapture(), 0);
    EXPECT_EQ(letters, 1);
    EXPECT_EQ(GetFocus(), child);
    const DWORD thread = GetWindowThreadProcessId(child, nullptr);
    DestroyWindow(parent);
    PostThreadMessage(thread, WM_NULL, 0, 0);
    other.join();
}

TEST(WindowThreads, WhatIsTypedWaitsForTheClickBefore)
{
    const TestStage stage;
    const HWND parent = MakeAsking(0, {0, 0, 100, 100});
    std::atomic<HWND> child = 0;
    std::thread other([&] {
        child = MakeAsking(parent, {20, 20, 60, 60});
        MSG message;
        while (IsWindow(child) && GetMessage(&message, 0, 0, 0)) {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    });
    while (!child)
        Sleep(1);
    SetFocus(parent);
    isSlow = true;
    letters = 0;
    DisplayInput().OnMouseButton(MouseButton::Left, true, {30, 30});
    DisplayInput().OnKey('A', true, u"a", false);
    const auto handleFor = [](int rounds, auto isEnough) {
        MSG message;
        for (int i = 0; i < rounds && !isEnough(); ++i, Sleep(1))
            while (PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
                TranslateMessage(&message);
                DispatchMessage(&message);
            }
    };
    handleFor(30, [] { return false; });
    EXPECT_EQ(letters, 0) << "the click may lead to another field";
    isSlow = false;
    handleFor(1000, [] { return letters > 0; });
    EXPECT_EQ(letters, 1);
    EXPECT_EQ(GetFocus(), child);
    const DWORD thread = GetWindowThreadProcessId(child, nullptr);
    DestroyWindow(parent);
    PostThreadMessage(thread, WM_NULL, 0, 0);
    other.join();
}

// The user does not know which windows belong to one thread.
TEST(WindowThreads, ADroppedPressTakesAlongWhatIsTypedBehindItInAllWindows)
{
    TestStage stage;
    const HWND own = MakeAsking(0, {0, 0, 100, 100});
    const HWND field = MakeAsking(own, {60, 60, 100, 100});
    std::atomic<HWND> other = 0;
    std::atomic<bool> hasEnded = false;
    turns = 0;
    std::thread thread([&] {
        other = MakeAsking(own, {20, 20, 60, 60});
        MSG message;
        while (IsWindow(other) && GetMessage(&message, 0, 0, 0)) {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
        hasEnded = true;
    });
    while (!other)
        Sleep(1);
    const auto settle = [&] {
        const auto hasInput = [] { return TreeLock(), !Input().waiting.empty(); };
        MSG message;
        do {
            while (PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
                TranslateMessage(&message);
                DispatchMessage(&message);
            }
            SendMessage(other, WM_NULL, 0, 0);
        } while (hasInput());
        SendMessage(other, WM_NULL, 0, 0);
    };
    const auto press = [](POINT point) {
        for (const bool isDown : {true, false})
            DisplayInput().OnMouseButton(MouseButton::Left, isDown, point);
    };
    const auto click = [&](POINT point) {
        presses = 0;
        press(point);
        settle();
        return presses.exchange(0);
    };
    const auto type = [&](int pause) {
        stage.Clock().Advance(pause);
        for (const bool isDown : {true, false})
            DisplayInput().OnKey('A', isDown, isDown ? u"a" : u"", false);
        settle();
        return letters.exchange(0);
    };
    const auto dropInWait = [] {
        MSG message;
        while (TakeInWait(message, [](const MSG&) { return Fate::Dropped; }))
            DispatchMessage(&message);
    };
    const auto pressInAWait = [&](POINT point) {
        press(point);
        dropInWait();
        stage.Clock().Advance(1);
    };
    SetFocus(other);
    type(1000);
    EXPECT_EQ(type(100), 1);
    pressInAWait({10, 10});
    EXPECT_EQ(type(100), 0) << "it was meant for the pressed window";
    EXPECT_EQ(type(1100), 1);
    SetFocus(field);
    EXPECT_EQ(type(100), 1) << "the pause counts for all windows";
    pressInAWait({10, 10});
    EXPECT_EQ(click({70, 70}), 0) << "a field beside a list is still for the row that was chosen before";
    EXPECT_EQ(click({10, 10}), 1) << "it chooses a row";
    pressInAWait({10, 10});
    EXPECT_EQ(click({70, 70}), 1) << "the second press of a double click is on the row that the first one has chosen";
    pressInAWait({70, 70});
    EXPECT_EQ(click({30, 30}), 1) << "no click on a row was lost";
    EXPECT_EQ(type(100), 1);
    press({10, 10});
    for (MSG counts; TakeInWait(counts, [](const MSG&) { return Fate::Counts; });)
        DispatchMessage(&counts);
    EXPECT_EQ(type(100), 1) << "a press that counts takes nothing along";
    const DWORD id = GetWindowThreadProcessId(other, nullptr);

    SetFocus(other);
    press({10, 10});
    DisplayInput().OnMouseWheel(WHEEL_DELTA, {30, 30});
    std::this_thread::sleep_for(std::chrono::milliseconds(50)); // the other thread finds that it is not its turn
    dropInWait();
    MSG message;
    PeekMessage(&message, 0, WM_USER, WM_USER, PM_REMOVE);
    for (int i = 0; i < 1000 && turns == 0; ++i)
        Sleep(1);
    EXPECT_EQ(turns, 1) << "it waited for the dropped press";

    press({10, 10});
    DisplayInput().OnKey('A', true, u"a", false);
    stage.Clock().Advance(1000);
    EXPECT_FALSE(TakeInWait(message, [](const MSG&) { return Fate::Waits; })) << "the key of the other thread waits";
    DestroyWindow(own);
    PostThreadMessage(id, WM_NULL, 0, 0);
    while (!hasEnded) { // it may still be passing the wheel on to the parent, which belongs to this thread
        PeekMessage(&message, 0, 0, 0, PM_NOREMOVE);
        Sleep(1);
    }
    thread.join();
}

TEST(WindowThreads, WhoAsksAThreadThatEndsIsNotLeftWaiting)
{
    const TestStage stage;
    std::atomic<HWND> window = 0;
    std::atomic<bool> isAsked = false;
    std::thread other([&] {
        window = MakeAsking(0, {0, 0, 100, 100});
        while (!isAsked)
            Sleep(1);
        Sleep(20); // the question arrives, and is never read
    });
    while (!window)
        Sleep(1);
    isAsked = true;
    EXPECT_EQ(SendMessage(window, WM_USER, 0, 0), 0);
    other.join();
}

TEST(WindowThreads, AClickThroughALabelReachesTheThreadBelow)
{
    const TestStage stage;
    RegisterControls();
    const HWND parent = MakeAsking(0, {0, 0, 100, 100});
    std::atomic<HWND> child = 0;
    std::thread other([&] {
        child = MakeAsking(parent, {20, 20, 60, 60});
        MSG message;
        while (IsWindow(child) && GetMessage(&message, 0, 0, 0))
            DispatchMessage(&message);
    });
    while (!child)
        Sleep(1);
    const HWND label = CreateWindow(WC_STATIC, u"", WS_CHILD | WS_VISIBLE, 20, 20, 40, 40, parent, 0, 0, nullptr);
    SetWindowPos(label, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    Screen().Run();
    presses = 0;
    for (const bool down : {true, false})
        DisplayInput().OnMouseButton(MouseButton::Left, down, {30, 30});
    for (int i = 0; i < 1000 && presses == 0; ++i) {
        MSG message;
        PeekMessage(&message, 0, 0, 0, PM_REMOVE);
        Sleep(1);
    }
    EXPECT_EQ(presses, 1);
    const DWORD thread = GetWindowThreadProcessId(child, nullptr);
    DestroyWindow(parent);
    PostThreadMessage(thread, WM_NULL, 0, 0);
    other.join();
}

TEST(WindowThreads, FindWindowsWhoseRedrawIsOff)
{
    const TestStage stage;
    const HWND parent = MakeAsking(0, {0, 0, 100, 100});
    const HWND child = MakeAsking(parent, {20, 20, 60, 60});
    SendMessage(child, WM_SETREDRAW, FALSE, 0);
    HWND seen = 0;
    std::thread([&] { seen = WindowFromPoint({30, 30}); }).join();
    EXPECT_EQ(seen, child);
    DestroyWindow(parent);
}

TEST(WindowThreads, CapturingTheMouseClosesTheMenuOfAnotherOne)
{
    const TestStage stage;
    const HWND owner = MakeAsking(0, {0, 0, 100, 100});
    const HMENU menu = CreatePopupMenu();
    AppendMenu(menu, MF_STRING, 11, u"One");
    Answers().MenuPart([&] {
        std::atomic<bool> isDone = false;
        std::thread other([&] {
            const HWND own = MakeAsking(0, {100, 0, 200, 100});
            SetCapture(own);
            ReleaseCapture();
            DestroyWindow(own);
            isDone = true;
        });
        MSG message;
        while (!isDone) // the menu's window must get its messages
            PeekMessage(&message, 0, WM_NULL, WM_NULL, PM_NOREMOVE);
        other.join();
    });
    EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD, 10, 10, 0, owner, nullptr), 0);
    DestroyMenu(menu);
    DestroyWindow(owner);
}

// The display thread reads the picture while the user resizes the window.
TEST(WindowThreads, ResizingIsSafeWhileThePictureIsRead)
{
    const TestStage stage;
    constexpr RECT kLarge{0, 0, 100, 100};
    const HWND window = MakeAsking(0, kLarge);
    std::atomic<bool> finished = false;
    std::thread reader([&] {
        std::vector<uint32_t> pixels(size_t{100} * 100);
        while (!finished)
            EXPECT_TRUE(ReadWindowPicture(window, kLarge, pixels.data(), 400, true));
    });
    for (int i = 0; i < kRounds; ++i)
        MoveWindow(window, 0, 0, i % 2 ? 100 : 30, i % 2 ? 100 : 30, FALSE);
    finished = true;
    reader.join();
}

} // namespace
} // namespace platform
