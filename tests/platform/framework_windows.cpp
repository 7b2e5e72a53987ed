// Windows as C++ objects: how messages reach their handlers, in which order, and which objects may be deleted
// meanwhile.
#include "platform/framework/thread.h"
#include "platform/framework/wnd.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

namespace platform {
namespace {

using Lines = std::vector<std::string>;
Lines gLines;

Lines Take()
{
    return std::exchange(gLines, {});
}

std::string CallText(const char* name, int a, int b)
{
    return std::string(name) + " " + std::to_string(a) + " " + std::to_string(b);
}

class Teller : public CWnd
{
public:
    explicit Teller(bool diesWithWindow = false)
        : mDiesWithWindow(diesWithWindow)
    {
    }
    ~Teller() override { gLines.push_back("deleted"); }

    std::function<void()> mOnClick;
    bool mTakesCommands = false;

protected:
    int OnCreate(CREATESTRUCT* create) override
    {
        gLines.push_back(CallText("create", create->cx, create->cy));
        return CWnd::OnCreate(create);
    }
    void OnSize(UINT type, int cx, int cy) override
    {
        gLines.push_back(CallText("size", cx, cy));
        CWnd::OnSize(type, cx, cy);
    }
    void OnLButtonUp(UINT, CPoint point) override
    {
        gLines.push_back(CallText("up", point.x, point.y));
        if (mOnClick)
            mOnClick();
    }
    void OnChar(UINT character, UINT, UINT) override
    {
        gLines.push_back(CallText("char", static_cast<int>(character), 0));
    }
    BOOL PreTranslateMessage(MSG* message) override
    {
        if (message->message == WM_CHAR)
            gLines.push_back("asked " + std::to_string(GetDlgCtrlID()));
        return message->message == WM_CHAR && message->wParam == 'x';
    }
    BOOL OnReflectedCommand(UINT code) override
    {
        gLines.push_back(CallText("own", static_cast<int>(code), GetDlgCtrlID()));
        return mTakesCommands;
    }
    BOOL OnControlCommand(UINT id, int code) override
    {
        gLines.push_back(CallText("child's", code, static_cast<int>(id)));
        return TRUE;
    }
    void PostNcDestroy() override
    {
        gLines.push_back("gone");
        if (mDiesWithWindow)
            delete this;
    }

private:
    const bool mDiesWithWindow;
};

class Objects : public ::testing::Test
{
protected:
    Objects() { gLines.clear(); }
    TestStage mStage;
};

TEST_F(Objects, ReceiveTheMessagesOfTheirWindow)
{
    {
        Teller parent;
        ASSERT_TRUE(parent.CreateEx(0, nullptr, u"P", WS_POPUP | WS_VISIBLE, {0, 0, 200, 100}, nullptr, 0));
        EXPECT_EQ(Take(), (Lines{"create 200 100", "size 200 100"}));
        Teller child;
        ASSERT_TRUE(child.Create(nullptr, u"C", WS_VISIBLE, {10, 20, 60, 40}, &parent, -7));
        EXPECT_EQ(child.GetDlgCtrlID(), -7);
        EXPECT_EQ(child.GetParent(), &parent);
        EXPECT_EQ(CWnd::FromHandlePermanent(child), &child);
        Take();
        Screen().Click(u"C");
        EXPECT_EQ(Take(), (Lines{"up 25 10"}));

        const HWND window = child.m_hWnd;
        child.DestroyWindow();
        EXPECT_EQ(Take(), (Lines{"gone"}));
        EXPECT_EQ(child.m_hWnd, 0u);
        EXPECT_EQ(CWnd::FromHandlePermanent(window), nullptr);
        child.SetWindowText(u"nothing happens");
        EXPECT_TRUE(child.Create(nullptr, u"C", 0, {}, &parent, 1)) << "an object may have one window after the other";
        Take();
    }
    EXPECT_EQ(Take(), (Lines{"deleted", "deleted"}));
    EXPECT_EQ(GetTopWindow(0), 0u);
}

TEST_F(Objects, CanBeDeletedInTheirHandlers)
{
    const struct
    {
        const char* name;
        std::function<void(Teller& parent, Teller*& child)> act;
    } cases[] = {{"destroys itself", [](Teller&, Teller*& child) { child->DestroyWindow(); }},
                 {"deletes itself", [](Teller&, Teller*& child) { delete child; }},
                 {"destroys its parent", [](Teller& parent, Teller*&) { parent.DestroyWindow(); }},
                 {"asks for more afterwards", [](Teller&, Teller*& child) {
                      const HWND window = *child;
                      child->DestroyWindow();
                      SendMessage(window, WM_SIZE, 0, 0);
                      InvalidateRect(window, nullptr, TRUE);
                  }}};
    for (const auto& c : cases) {
        Teller parent;
        ASSERT_TRUE(parent.CreateEx(0, nullptr, u"P", WS_POPUP | WS_VISIBLE, {0, 0, 200, 100}, nullptr, 0));
        auto* child = new Teller(true);
        ASSERT_TRUE(child->Create(nullptr, u"C", WS_VISIBLE, {10, 20, 60, 40}, &parent, 1));
        child->mOnClick = [&] { c.act(parent, child); };
        Take();
        Screen().Click(u"C");
        const Lines lines = Take();
        EXPECT_EQ(std::count(lines.begin(), lines.end(), "deleted"), 1) << c.name;
        EXPECT_EQ(Screen().Find(u"C"), 0u) << c.name;
    }
}

TEST_F(Objects, AFailedCreationIsReportedOnce)
{
    struct Refusing : Teller
    {
        using Teller::Teller;
        int OnCreate(CREATESTRUCT*) override { return -1; }
    };
    EXPECT_FALSE((new Refusing(true))->CreateEx(0, nullptr, u"", WS_POPUP, {}, nullptr, 0));
    EXPECT_EQ(Take(), (Lines{"gone", "deleted"}));
    EXPECT_FALSE((new Teller(true))->CreateEx(0, u"no such class", u"", WS_POPUP, {}, nullptr, 0));
    EXPECT_EQ(Take(), (Lines{"gone", "deleted"}));
    // After a failed creation, the next window must not be attached to the object that was meant for the failed one.
    const HWND other = CreateWindow(nullptr, u"", WS_POPUP, 0, 0, 1, 1, 0, 0, 0, nullptr);
    EXPECT_EQ(CWnd::FromHandlePermanent(other), nullptr);
}

TEST_F(Objects, GetTheirOwnNotificationsBeforeTheParent)
{
    Teller parent;
    parent.CreateEx(0, nullptr, u"P", WS_POPUP, {0, 0, 200, 100}, nullptr, 0);
    Teller child;
    child.Create(nullptr, u"C", 0, {10, 20, 60, 40}, &parent, 0x12345);
    Take();
    parent.SendMessage(WM_COMMAND, MAKEWPARAM(0x2345, 0x300), child.m_hWnd);
    EXPECT_EQ(Take(), (Lines{"own 768 74565", "child's 768 74565"}));
    child.mTakesCommands = true;
    parent.SendMessage(WM_COMMAND, MAKEWPARAM(0x2345, 0x300), child.m_hWnd);
    EXPECT_EQ(Take(), (Lines{"own 768 74565"}));
}

TEST_F(Objects, CanBeAttachedToWindowsAndDetached)
{
    const HWND window = CreateWindow(nullptr, u"W", WS_POPUP, 0, 0, 10, 10, 0, 0, 0, nullptr);
    const LONG_PTR original = GetWindowLong(window, GWL_WNDPROC);
    {
        Teller teller;
        EXPECT_TRUE(teller.SubclassWindow(window));
        MoveWindow(window, 0, 0, 20, 30, FALSE);
        Teller second;
        EXPECT_FALSE(second.SubclassWindow(window));
        EXPECT_EQ(teller.Detach(), window);
        MoveWindow(window, 0, 0, 25, 30, FALSE);
    }
    EXPECT_EQ(Take(), (Lines{"size 20 30", "deleted", "deleted"}));
    EXPECT_EQ(GetWindowLong(window, GWL_WNDPROC), original);
    EXPECT_EQ(CWnd::FromHandle(window)->GetWindowText(), u"W");
    EXPECT_EQ(CWnd::FromHandle(window), CWnd::FromHandle(window));
}

// --- Threads --------------------------------------------------------------------------------------------------------

class Thread : public CWinThread
{
public:
    BOOL InitInstance() override
    {
        parent.CreateEx(0, nullptr, u"P", WS_POPUP | WS_VISIBLE, {0, 0, 200, 100}, nullptr, 0);
        child.Create(nullptr, u"C", WS_VISIBLE, {10, 20, 60, 40}, &parent, 1);
        m_pMainWnd = &parent;
        Take();
        child.PostMessage(WM_CHAR, 'x');
        child.PostMessage(WM_CHAR, 'y');
        PostThreadMessage(WM_USER, 5);
        return TRUE;
    }
    void OnThreadMessage(UINT message, WPARAM wParam, LPARAM) override
    {
        gLines.push_back(CallText("thread", static_cast<int>(message), static_cast<int>(wParam)));
    }
    BOOL OnIdle(LONG count) override
    {
        gLines.push_back(CallText("idle", count, 0));
        if (count < 2)
            return TRUE;
        parent.PostMessage(WM_CLOSE);
        return FALSE;
    }
    int ExitInstance() override
    {
        gLines.push_back("exit");
        return 42;
    }

    Teller parent;
    Teller child;
};

TEST_F(Objects, ThreadsFilterMessagesAndRunIdleWork)
{
    Thread thread;
    thread.m_bAutoDelete = FALSE;
    ASSERT_TRUE(thread.CreateThread(CREATE_SUSPENDED));
    EXPECT_EQ(WaitForSingleObject(thread.m_hThread, 0), static_cast<DWORD>(WAIT_TIMEOUT));
    EXPECT_EQ(thread.ResumeThread(), 1u) << "it was suspended";
    EXPECT_EQ(WaitForSingleObject(thread.m_hThread, INFINITE), 0u);
    DWORD code = 0;
    GetExitCodeThread(thread.m_hThread, &code);
    EXPECT_EQ(code, 42u);
    EXPECT_EQ(Take(), (Lines{"asked 1", "asked 1", "asked 0", "char 121 0", "thread 1024 5", "idle 0 0", "idle 1 0",
                             "idle 2 0", "gone", "gone", "exit"}));
}

// A control in a foreign program has no message loop of its own, so a hook calls the filter. Loops that call the filter
// themselves must not do it twice.
TEST_F(Objects, FilterEachMessageOnce)
{
    CWinApp app;
    Teller window;
    window.CreateEx(0, nullptr, u"W", WS_POPUP, {0, 0, 10, 10}, nullptr, 0);
    for (const bool hooked : {false, true}) {
        const HHOOK hook = hooked ? SetWindowsHookEx(
                                        WH_GETMESSAGE,
                                        [](int, WPARAM, LPARAM message) -> LRESULT {
                                            return CWnd::WalkPreTranslateTree(0, reinterpret_cast<MSG*>(message));
                                        },
                                        0, GetCurrentThreadId())
                                  : 0;
        Take();
        window.PostMessage(WM_CHAR, 'y');
        window.PostMessage(WM_CHAR, 'y');
        Screen().Run();
        EXPECT_EQ(Take(), (Lines{"asked 0", "char 121 0", "asked 0", "char 121 0"}));
        UnhookWindowsHookEx(hook);
    }
}

} // namespace
} // namespace platform
