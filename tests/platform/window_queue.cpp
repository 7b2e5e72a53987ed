// The order of messages, and loops that only handle some of them.
#include "window_log.h"

namespace platform {
namespace {

class WindowQueue : public LoggingWindows
{
protected:
    // Gives the window the focus, so that keys go to it, and throws away what that and its
    // creation have logged. The tests can then compare the whole log.
    WindowQueue()
    {
        SetFocus(mWindow);
        Screen().Run();
        Take();
    }

    // A loop like those in the client: removes and dispatches the messages that the filter allows.
    static int Pump(UINT first, UINT last)
    {
        int handled = 0;
        MSG message;
        // Takes messages for any window of the thread, but does not translate keys, so a loop like
        // this yields no characters.
        for (; PeekMessage(&message, 0, first, last, PM_REMOVE); ++handled)
            DispatchMessage(&message);
        return handled;
    }

    const HWND mWindow = Make(u"W", 0, {0, 0, 100, 100});
};

TEST_F(WindowQueue, ReturnsPostedMessagesThenInputThenPaintThenTimers)
{
    SetTimer(mWindow, 1, 50, nullptr);
    // The timer of 50 ms is now due, once.
    mStage.Clock().Advance(60);
    InvalidateRect(mWindow, nullptr, FALSE);
    DisplayInput().OnKey('A', true, u"a", false);
    PostMessage(mWindow, WM_USER, 1, 0);
    PostMessage(mWindow, WM_USER, 2, 0);

    MSG message;
    EXPECT_TRUE(PeekMessage(&message, 0, WM_TIMER, WM_TIMER, PM_NOREMOVE)) << "a filter sees past the others";
    EXPECT_FALSE(PeekMessage(&message, 0, WM_MOUSEFIRST, WM_MOUSELAST, PM_REMOVE));
    // Asked for before the pump, which is limited to WM_PAINT and must leave it for the GetMessage
    // below.
    PostQuitMessage(7);
    Pump(WM_PAINT, WM_PAINT);
    EXPECT_EQ(Take(), (Lines{"W paint 0 0 100 100"})) << "and leaves them in their order, the end of the thread too";
    // The pump has painted the window, so there must be something to paint again for the order
    // below.
    InvalidateRect(mWindow, nullptr, FALSE);

    EXPECT_TRUE(GetMessage(&message, 0, 0, 0));
    EXPECT_EQ(message.wParam, 1u);
    EXPECT_TRUE(GetMessage(&message, 0, 0, 0));
    EXPECT_EQ(message.wParam, 2u);
    // The end comes after both posted messages but ahead of the key, the paint and the timer,
    // which Run handles afterwards.
    EXPECT_FALSE(GetMessage(&message, 0, 0, 0));
    EXPECT_EQ(message.wParam, 7u);
    Screen().Run();
    EXPECT_EQ(Take(), (Lines{"W key 65", "W char 97", "W paint 0 0 100 100", "W timer 1"}));
}

TEST_F(WindowQueue, TheProgramAlsoEndsWhileTheUserMovesAWindow)
{
    Screen().Later([] { PostQuitMessage(7); });
    // Starts the loop that moves the window, and returns only when that has ended. The step above
    // runs inside it.
    SendMessage(mWindow, WM_NCLBUTTONDOWN, HTCAPTION, 0);
    MSG message;
    // The inner loop must leave the end of the thread to the outer one, or the program would go
    // on. Without the message its wParam could not be compared, hence ASSERT.
    ASSERT_TRUE(PeekMessage(&message, 0, WM_QUIT, WM_QUIT, PM_REMOVE));
    EXPECT_EQ(message.wParam, 7u);
}

TEST_F(WindowQueue, RepetitionsEndWhenTheKeyIsReleased)
{
    DisplayInput().OnKey('X', true, u"x", false);
    for (int i = 0; i < 50; ++i) // typed faster than the program handles them
        DisplayInput().OnKey('X', true, u"x", true);
    // Released before the program has handled any of the 51 presses. Only two of their characters,
    // 120, are left, while the two separate presses of Y keep both of theirs.
    DisplayInput().OnKey('X', false, {}, false);
    for (int i = 0; i < 2; ++i) { // two single key presses, not one that is held
        DisplayInput().OnKey('Y', true, u"y", false);
        DisplayInput().OnKey('Y', false, {}, false);
    }
    Screen().Run();
    EXPECT_EQ(Take({"char"}), (Lines{"W char 120", "W char 120", "W char 121", "W char 121"}));
}

TEST_F(WindowQueue, RepeatedPaintingDoesNotKeepALoopBusy)
{
    // This window invalidates itself whenever it is painted, which would keep a loop busy for ever. The time stamps end
    // the loop after 16 ms.
    mReact = [&](HWND window, UINT message, WPARAM, LPARAM) {
        if (message != WM_ERASEBKGND)
            return;
        mStage.Clock().Advance(5);
        InvalidateRect(window, nullptr, TRUE);
    };
    InvalidateRect(mWindow, nullptr, TRUE);
    const DWORD start = GetTickCount();
    MSG message;
    int paints = 0;
    while (PeekMessage(&message, 0, WM_PAINT, WM_PAINT, PM_REMOVE)) {
        DispatchMessage(&message);
        ++paints;
        // Each paint moves the clock by 5 ms, so the stamps are 0, 5, 10, 15 and 20 ms after the
        // start. The fifth is the first above 16. The unsigned difference stays right when the
        // tick count wraps.
        if (message.time - start > 16)
            break;
    }
    EXPECT_EQ(paints, 5);
    // The reaction would otherwise still run for messages that come after the test, such as those
    // when the window goes.
    mReact = nullptr;
}

TEST_F(WindowQueue, HooksCanSuppressMessages)
{
    // This hook is set first and so is called last, through CallNextHookEx of the other one.
    const HHOOK hook = SetWindowsHookEx(
        WH_GETMESSAGE,
        [](int, WPARAM, LPARAM lParam) -> LRESULT {
            MSG& message = *reinterpret_cast<MSG*>(lParam);
            if (message.message == WM_USER && message.wParam == 1)
                message.message = WM_NULL;
            return CallNextHookEx(0, 0, PM_REMOVE, lParam);
        },
        0, GetCurrentThreadId());
    // An open drop-down list sets a second hook. What it does may handle other messages meanwhile.
    const HHOOK later = SetWindowsHookEx(
        WH_GETMESSAGE,
        [](int, WPARAM, LPARAM lParam) -> LRESULT {
            MSG inner;
            // On the message with 1 this takes the one with 2 from the queue and dispatches it.
            // Only then does the first hook turn the outer message into WM_NULL, so the log has "W
            // user 2" alone.
            if (reinterpret_cast<const MSG*>(lParam)->wParam == 1 && PeekMessage(&inner, 0, 0, 0, PM_REMOVE))
                DispatchMessage(&inner);
            return CallNextHookEx(0, 0, PM_REMOVE, lParam);
        },
        0, GetCurrentThreadId());
    PostMessage(mWindow, WM_USER, 1, 0);
    PostMessage(mWindow, WM_USER, 2, 0);
    Screen().Run();
    EXPECT_EQ(Take(), (Lines{"W user 2"}));
    EXPECT_TRUE(UnhookWindowsHookEx(later));
    EXPECT_TRUE(UnhookWindowsHookEx(hook));
    // It is gone already, so removing it again fails.
    EXPECT_FALSE(UnhookWindowsHookEx(hook));
}

TEST_F(WindowQueue, RunsTimers)
{
    SetTimer(mWindow, 1, 50, nullptr);
    // Ticks at 50 and 100 ms, while the next would come at 150.
    Screen().Wait(120);
    EXPECT_EQ(Take(), (Lines{"W timer 1", "W timer 1"}));
    mStage.Clock().Advance(500);
    Screen().Run();
    EXPECT_EQ(Take(), (Lines{"W timer 1"})) << "at most one tick waits";

    // A timer message that is already due still arrives after KillTimer.
    mStage.Clock().Advance(60);
    // The tick was due at this point. The second call finds no timer any more.
    EXPECT_TRUE(KillTimer(mWindow, 1));
    EXPECT_FALSE(KillTimer(mWindow, 1));
    Screen().Run();
    EXPECT_EQ(Take(), (Lines{"W timer 1"}));
    Screen().Wait(200);
    EXPECT_TRUE(Take().empty());

    // A timer without a window gets a new id, and calls its procedure.
    static int ticks;
    // A lambda that becomes a plain function pointer cannot capture, so the counter is static and
    // needs a fresh start when the test is repeated.
    ticks = 0;
    const ULONG_PTR id = SetTimer(0, 5, 1, [](HWND, UINT, ULONG_PTR, DWORD) { ++ticks; });
    Screen().Wait(30);
    // The interval of 1 ms is raised to 10, so 30 ms hold 3 ticks.
    EXPECT_EQ(ticks, 3) << "every 10 ms at most";
    EXPECT_TRUE(KillTimer(0, id));
}

TEST_F(WindowQueue, WaitsOnlyForNewMessages)
{
    PostMessage(mWindow, WM_USER, 0, 0);
    SetTimer(mWindow, 1, 10, nullptr);
    mStage.Clock().Advance(20);
    // Without handles, 0 is WAIT_OBJECT_0 plus their number and means that there is a message.
    EXPECT_EQ(MsgWaitForMultipleObjects(0, nullptr, FALSE, 50, QS_ALLINPUT), 0u);
    Pump(WM_PAINT, WM_PAINT);
    EXPECT_EQ(MsgWaitForMultipleObjects(0, nullptr, FALSE, 50, QS_ALLINPUT), DWORD{WAIT_TIMEOUT})
        << "what a filtered pump left there does not count again";
    // Signalled from the start and reset by the wait that it ends. The first wait thus returns its
    // index, 0, and the next one 1, which stands for the new message.
    const HANDLE event = CreateEvent(nullptr, FALSE, TRUE);
    EXPECT_EQ(MsgWaitForMultipleObjects(1, &event, FALSE, 50, QS_ALLINPUT), 0u);
    PostMessage(mWindow, WM_USER, 1, 0);
    EXPECT_EQ(MsgWaitForMultipleObjects(1, &event, FALSE, 50, QS_ALLINPUT), 1u);
    CloseHandle(event);
    Screen().Run();
    EXPECT_EQ(Take({"user"}), (Lines{"W user 0", "W user 1"}));
    KillTimer(mWindow, 1);
    for (const WPARAM number : {2, 3})
        PostMessage(mWindow, WM_USER, number, 0);
    MSG first;
    // Takes only the message with 2. The one with 3 was never looked at, so the wait below returns
    // at once.
    PeekMessage(&first, 0, 0, 0, PM_REMOVE);
    EXPECT_EQ(MsgWaitForMultipleObjects(0, nullptr, FALSE, 50, QS_ALLINPUT), 0u)
        << "the thread has not looked at the second one";
}

} // namespace
} // namespace platform
