// Random messages, input, timers and paintings wait for loops that take only some of them. What the loops get, in which
// order, is the same as in an earlier run.
#include "random_windows.h"

#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

class Traffic
{
public:
    explicit Traffic(uint32_t seed)
        : mDice(seed)
    {
        SetMonitors({{{0, 0, 200, 100}, {0, 0, 200, 100}}});
        const HWND first = Create(u"telling double", 0, 0);
        mWindows = {first, Create(u"telling", first, 20), Create(u"telling", 0, 110)};
        mHook = SetWindowsHookEx(WH_GETMESSAGE, Hook, 0, 0);
    }
    ~Traffic() { UnhookWindowsHookEx(mHook); } // it would last longer than the windows
    Traffic(const Traffic&) = delete;
    Traffic& operator=(const Traffic&) = delete;

    std::string Run()
    {
        static constexpr void (Traffic::*kSteps[])() = {
            &Traffic::Post,  &Traffic::Post,  &Traffic::PostToThread, &Traffic::SetATimer, &Traffic::Mark,
            &Traffic::Mouse, &Traffic::Mouse, &Traffic::Key,          &Traffic::Key,       &Traffic::Focus,
            &Traffic::Peek,  &Traffic::Peek,  &Traffic::Peek,         &Traffic::Peek,      &Traffic::PassTime};
        for (int i = 0; i < 150; ++i) {
            (this->*mDice.Pick(kSteps))();
            mTelling.story << '\n';
        }
        Screen().Run();
        return mTelling.story.str();
    }

private:
    static HWND Create(const WCHAR* name, HWND parent, int left)
    {
        return CreateWindow(name, u"", (parent ? WS_CHILD : WS_POPUP) | WS_VISIBLE, left, 0, 80, 90, parent, 0, 0,
                            nullptr);
    }
    // Suppresses one message, as the client's hooks do.
    static LRESULT Hook(int code, WPARAM removed, LPARAM data)
    {
        MSG& message = *reinterpret_cast<MSG*>(data);
        if (message.message == WM_USER + 1)
            message.message = WM_NULL;
        return CallNextHookEx(0, code, removed, data);
    }
    HWND Any() { return mDice.Pick(mWindows); }

    void Post()
    {
        const HWND window = mDice.OneIn(8) ? HWND_BROADCAST : Any();
        const UINT message = mDice.Pick({WM_USER, WM_USER + 1, WM_USER + 2, UINT{WM_CANCELMODE}});
        mTelling.story << "post " << PostMessage(window, message, static_cast<WPARAM>(mDice.UpTo(9)), 0);
    }
    void PostToThread()
    {
        mTelling.story << "to thread " << PostThreadMessage(GetCurrentThreadId(), WM_USER + 3, 1, 2);
        if (mDice.OneIn(5))
            PostQuitMessage(mDice.UpTo(4));
    }
    void SetATimer()
    {
        const HWND window = Any();
        const auto id = static_cast<ULONG_PTR>(mDice.UpTo(3));
        mTelling.story << "timer "
                       << (mDice.OneIn(3) ? KillTimer(window, id)
                                          : SetTimer(window, id, static_cast<UINT>(mDice.UpTo(90)), nullptr) != 0);
    }
    void Mark()
    {
        const HWND window = Any();
        mTelling.story << "mark " << InvalidateRect(window, nullptr, mDice.OneIn(2));
    }
    void Mouse()
    {
        const POINT point{mDice.UpTo(200), 50};
        DisplayInput().OnMouseMove(point);
        if (mDice.OneIn(2))
            DisplayInput().OnMouseButton(mDice.Pick({MouseButton::Left, MouseButton::Right}), mDice.OneIn(2), point);
        mTelling.story << "mouse " << point;
    }
    void Key()
    {
        const int key = mDice.Pick({int{'A'}, VK_RETURN, VK_F10, VK_SHIFT});
        const bool down = !mDice.OneIn(3);
        DisplayInput().OnKey(key, down, down && key == 'A' ? u"a" : u"", mDice.OneIn(4));
        mTelling.story << "key " << key << down;
    }
    void Focus() { mTelling.story << "focus " << mTelling.NameOf(SetFocus(Any())); }
    void PassTime()
    {
        mStage.Clock().Advance(static_cast<DWORD>(mDice.UpTo(120)));
        mTelling.story << "time " << GetTickCount();
    }

    // A loop that takes some messages, from all windows or from one.
    void Peek()
    {
        static constexpr std::pair<UINT, UINT> kRanges[] = {{0, 0},
                                                            {0, 0},
                                                            {WM_KEYFIRST, WM_KEYLAST},
                                                            {WM_MOUSEFIRST, WM_MOUSELAST},
                                                            {WM_PAINT, WM_PAINT},
                                                            {WM_TIMER, WM_TIMER},
                                                            {WM_USER, WM_USER + 3},
                                                            {WM_KEYDOWN, WM_KEYDOWN}};
        const HWND window = mDice.OneIn(2) ? 0 : mDice.OneIn(4) ? INVALID_HANDLE_VALUE : Any();
        const auto [first, last] = mDice.Pick(kRanges);
        const UINT remove = mDice.OneIn(4) ? PM_NOREMOVE : PM_REMOVE;
        mTelling.story << "peek " << mTelling.NameOf(window) << ' ' << first << ' ' << last << ' ' << remove;
        MSG message;
        for (int i = mDice.UpTo(5); i >= 0 && PeekMessage(&message, window, first, last, remove); --i) {
            mTelling.story << " got " << mTelling.NameOf(message.hwnd) << ' ' << message.message << ' '
                           << message.wParam << " at " << message.time << message.pt << GetMessageTime() << '\n';
            if (remove == PM_REMOVE) {
                TranslateMessage(&message);
                DispatchMessage(&message);
            }
        }
    }

    TestStage mStage{true};
    Chance mDice;
    TellingWindows mTelling;
    std::array<HWND, 3> mWindows;
    HHOOK mHook = 0;
};

TEST(RandomTraffic, ReachesItsLoopsInTheSameOrder)
{
    for (uint32_t seed = 0; seed < 30; ++seed)
        ExpectOutcome("platform/window_outcomes.txt", "traffic " + std::to_string(seed), Traffic(seed).Run());
}

} // namespace
} // namespace platform
