// The window of the program. While it is connected, the server decides whether it closes.

#include "tests/control/watched_window.h"

#include "comm/commands.h"
#include "control/control_module.h"
#include "control/program_window.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/push_button.h"
#include "sample/server.h"

#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "platform/window/queue.h"

#include <gtest/gtest.h>

#include <atomic>
#include <optional>

using namespace client;

namespace program_window_test {

class WithProgramWindow : public testing::Test
{
protected:
    void Open(const std::string& start)
    {
        mApplication.InitInstance();
        auto* window = new C_ProgramWindow; // deletes itself
        window->Open({start.begin(), start.end()});
        mWindow = window->m_hWnd;
        Screen().Run();
    }
    ~WithProgramWindow() override
    {
        DestroyWindow(mWindow);
        HasProgramEnded();
        mApplication.ExitInstance();
    }
    void Close() const
    {
        RECT place;
        GetWindowRect(mWindow, &place);
        Screen().Wait(1000).Click(POINT{place.right - 20, place.top + 12});
    }
    static bool HasProgramEnded()
    {
        MSG message;
        return PeekMessage(&message, 0, WM_QUIT, WM_QUIT, PM_REMOVE) && message.message == WM_QUIT;
    }

    const TestStage mStage;
    CQuarnDeskFrontApp mApplication;
    HWND mWindow = 0;
};

class ProgramWindow : public WithProgramWindow
{
protected:
    ProgramWindow()
    {
        mServer.emplace(mDesk.Start(), [this](const sample::S_Event& event, sample::Commands& commands) {
            mDesk.Answer(event, commands);
        });
        Open(mServer->GetStartText());
        Screen().Click("Add");
    }

    sample::OrderDesk mDesk;
    std::optional<sample::Server> mServer;
};

using FormInProgramWindow = WithProgramWindow;

TEST_F(FormInProgramWindow, OpensInTheWantedSizeAndReportsIt)
{
    using sample::Form;
    sample::Server server(
        sample::Commands().Show(Form(100, "Order").Size(500, 300).With(Form::kMaximised).Reports(Form::kMoves)));
    Open(server.GetStartText());
    EXPECT_TRUE(IsZoomed(mWindow));
    SendMessage(mWindow, WM_SYSCOMMAND, SC_RESTORE, 0);
    Screen().Run();
    EXPECT_FALSE(IsZoomed(mWindow));
    sample::S_Event event;
    while (event.code != -1 && !event.IsPlaceOf(100))
        event = server.NextEvent(1000);
    EXPECT_EQ(event.GetPlace().width, 500);
    EXPECT_EQ(event.GetPlace().height, 300);
    SendMessage(mWindow, WM_SYSCOMMAND, SC_MAXIMIZE, 0);
    Screen().Run();
    do
        event = server.NextEvent(1000);
    while (event.code != -1 && !event.IsPlaceOf(100));
    EXPECT_GT(event.GetPlace().width, 500);
}

TEST_F(FormInProgramWindow, GetsTheKeyboardWhenTheUserComesBack)
{
    sample::Server server(sample::Commands().Show(
        sample::Form(100, "Order").Size(300, 100).Add(sample::MaskEdit(105).At(10, 10, 100, 21))));
    Open(server.GetStartText());
    const HWND field = GetFocus();
    CFrameWnd other;
    other.CreateEx(0, nullptr, u"Other", WS_POPUP | WS_VISIBLE, 700, 0, 100, 100, 0, 0);
    SetActiveWindow(other.m_hWnd);
    Screen().Run().Type(u"a");
    SetActiveWindow(mWindow);
    Screen().Run().Type(u"b");
    EXPECT_EQ(WindowText(field), u"b");
}

// Servers replace a form in two ways: they show the new one first, or close the old one first.
TEST_F(FormInProgramWindow, IsReplacedByTheFormAfterTheLogin)
{
    using sample::Commands, sample::Form, sample::PushButton;
    constexpr int32_t kLogin = 100, kDesk = 200, kLogOut = 210;
    const auto login = [] {
        return Form(kLogin, "Login").Size(200, 100).Add(PushButton(110, "Log in").At(10, 10, 80, 24));
    };
    const auto desk = [] {
        return Form(kDesk, "Desk").Size(600, 400).Add(PushButton(kLogOut, "Log out").At(10, 10, 80, 24));
    };
    bool showsFirst = false;
    sample::Server server(Commands().Show(login()), [&](const sample::S_Event& event, Commands& commands) {
        if (event.code != COM_PB_Clicked)
            return;
        if (event.element == kLogOut)
            commands.CloseForm(kDesk).Show(login());
        else if (showsFirst)
            commands.Show(desk()).CloseForm(kLogin);
        else
            commands.CloseForm(kLogin).Show(desk());
    });
    Open(server.GetStartText());
    const auto sizeOfContent = [this] {
        RECT client;
        GetClientRect(mWindow, &client);
        return std::pair(client.right, client.bottom);
    };
    EXPECT_EQ(sizeOfContent(), std::pair(200, 100));
    const POINT corner = OnScreen(mWindow, {});
    Screen().Click("Log in").Wait(1000);
    EXPECT_EQ(sizeOfContent(), std::pair(600, 400));
    EXPECT_EQ(OnScreen(mWindow, {}), corner);
    Screen().Click("Log out").Wait(1000);
    EXPECT_EQ(sizeOfContent(), std::pair(200, 100));
    SetWindowPos(mWindow, 0, GetSystemMetrics(SM_CXSCREEN) - 300, 100, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    Screen().Click("Log in").Wait(1000);
    EXPECT_LE(OnScreen(mWindow, {600, 0}).x, GetSystemMetrics(SM_CXSCREEN));
    Screen().Click("Log out").Wait(1000);

    showsFirst = true;
    Screen().Click("Log in").Wait(1000);
    EXPECT_FALSE(IsWindowVisible(mWindow)) << "there is nothing in it";
    EXPECT_EQ(WindowText(GetActiveWindow()), u"Desk");
    Screen().Click("Log out").Wait(1000);
    EXPECT_TRUE(IsWindowVisible(mWindow));
    EXPECT_EQ(WindowText(GetActiveWindow()), u"Login");
}

TEST_F(FormInProgramWindow, KeepsTheSizeOfTheUserWhenItComesAgain)
{
    using sample::Commands, sample::Form;
    const auto form = [] {
        return Form(100, "Page").Size(200, 100).Add(sample::PushButton(110, "Next").At(10, 10, 80, 24));
    };
    sample::Server server(Commands().Show(form()), [&](const sample::S_Event& event, Commands& commands) {
        if (event.IsClick(110))
            commands.CloseForm(100).Show(form());
    });
    Open(server.GetStartText());
    SetWindowPos(mWindow, 0, 0, 0, 500, 400, SWP_NOMOVE | SWP_NOZORDER);
    Screen().Run().Click("Next").Wait(1000);
    RECT place;
    GetWindowRect(mWindow, &place);
    EXPECT_EQ(place.right - place.left, 500);
    EXPECT_EQ(place.bottom - place.top, 400);
}

TEST_F(ProgramWindow, ClosesWhenTheServerAgrees)
{
    EXPECT_EQ(WindowText(mWindow), u"Order desk");
    Close();
    EXPECT_TRUE(Screen().Find(u"This order has not been sent. Throw it away?"));
    Screen().Key('N');
    EXPECT_FALSE(HasProgramEnded());
    Close();
    Screen().Key('Y');
    EXPECT_TRUE(HasProgramEnded());
}

TEST_F(ProgramWindow, ClosesWithoutAServer)
{
    mServer.reset();
    Answers().Dialog([](HWND) { Screen().Click("Offline"); }); // the user answers the message about the lost connection
    Answers().Box(IDNO).Box(IDYES);                            // what he has written is nowhere else
    Close();
    EXPECT_TRUE(IsWindow(mWindow));
    Close();
    EXPECT_FALSE(IsWindow(mWindow));
    EXPECT_TRUE(HasProgramEnded());
}

TEST_F(ProgramWindow, StaysOpenUntilItIsKnownWhetherTheServerIsThere)
{
    mServer.reset();
    SetTimer(mWindow, 99, 2000, [](HWND window, UINT, ULONG_PTR id, DWORD) {
        KillTimer(window, id);
        PostMessage(window, WM_SYSCOMMAND, SC_CLOSE, 0);
    });
    Answers().Dialog([](HWND) { Screen().Click("Offline"); });
    CQuarnDeskFrontApp::Current()->GetFrame()->GetController()->SendHeartbeat(true);
    Screen().Wait(20000);
    EXPECT_TRUE(IsWindow(mWindow));
}

// The window is painted while the server takes its time before the first form.
TEST_F(FormInProgramWindow, SaysToWhomItConnectsUntilThereIsAForm)
{
    constexpr int32_t kQuestion = 5;
    class Witness : public WatchedWindow
    {
    public:
        explicit Witness(const HWND& program)
            : mProgram(program)
        {
        }
        // Can be called from any thread. Returns false when there was no text for a while.
        bool SeesText()
        {
            for (int paints = 0; paints < 50 && !mHasSeenText && IsPaintedAgain(); ++paints) {
            }
            return mHasSeenText;
        }

    private:
        void OnPaint() override
        {
            const POINT start = OnScreen(platform::GetWindow(mProgram, GW_CHILD), {20, 20});
            const HDC screen = platform::GetDC(0);
            for (LONG i = 0; i < 1000; ++i) // a text of 100 pixels
                if (GetPixel(screen, start.x + i % 100, start.y + i / 100) != GetPixel(screen, start.x, start.y - 10))
                    mHasSeenText = true;
            platform::ReleaseDC(0, screen);
            WatchedWindow::OnPaint();
        }
        const HWND& mProgram;
        std::atomic<bool> mHasSeenText{false};
    };
    Witness witness(mWindow);
    sample::Server server(sample::Commands().Ask(COM_OOB_StillAlive, kQuestion),
                          [&](const sample::S_Event& event, sample::Commands& commands) {
                              if (event.IsAnswerTo(kQuestion) && witness.SeesText())
                                  commands.Show(sample::Form(100, "Order"));
                          });
    Open(server.GetStartText());
    EXPECT_TRUE(Screen().Find(u"Order"));
}

TEST(ProgramOfOthers, KeepsRunningAndKeepsItsTitle)
{
    const TestStage stage;
    sample::OrderDesk desk;
    sample::Server server(desk.Start());
    CQuarnDeskFrontApp application;
    application.InitInstance();
    CFrameWnd window;
    window.CreateEx(0, nullptr, u"Accounts", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 700, 500, 0, 0);
    ControlHost host;
    const std::string start = server.GetStartText();
    host.SetProperty(u"CMDLN", {start.begin(), start.end()});
    ASSERT_EQ(host.Show(kControlProgId, window.m_hWnd, {0, 0, 700, 500}), S_OK);
    EXPECT_TRUE(Screen().Run().Find(u"Add"));

    // There is one client in a process, so another control stays empty.
    CFrameWnd other;
    other.CreateEx(0, nullptr, u"Empty", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 700, 0, 100, 100, 0, 0);
    ControlHost second;
    second.SetProperty(u"BGCOLOR", u"#FF8000");
    ASSERT_EQ(second.Show(kControlProgId, other.m_hWnd, {0, 0, 100, 100}), S_OK);
    EXPECT_EQ(Screen().Run().Pixel({750, 50}), RGB(255, 128, 0));
    second.Close();

    server.Send(sample::Commands().CloseClient());
    Screen().Click("Add");
    EXPECT_FALSE(Screen().Find(u"Add"));
    MSG message;
    EXPECT_FALSE(PeekMessage(&message, 0, WM_QUIT, WM_QUIT, PM_REMOVE));
    EXPECT_EQ(WindowText(window.m_hWnd), u"Accounts");
    host.Close();
    application.ExitInstance();
}

} // namespace program_window_test
