// The connection breaks while the user is working.

#include "tests/client_run.h"

#include "sample/elements/file_button.h"
#include "sample/elements/splitter.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"

#include "base/process/message_box.h"
#include "comm/commands.h"
#include "control/breakdown_dialog.h"
#include "control/wait_tip.h"
#include "forms/window_owners.h"
#include "platform/system/code_pages.h"
#include "platform/system/errors.h"
#include "platform/testing/answers.h"
#include "platform/testing/captions.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <memory>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

using namespace client;
using sample::Commands;
using sample::Fault;
using sample::Form;

namespace breakdown_test {

// Breaks the connection in different ways and checks what the user keeps, sees and can choose.
// Short faults are arranged with Next() and strike at the following exchange, after which the
// client must reconnect by itself. For a long breakdown the test destroys the server, so that new
// connections are refused and the client asks in a dialog. Answers for dialogs and menus are
// registered before the step that opens them, because they run while that step is still waiting.
class Breakdown : public ::testing::Test
{
protected:
    Breakdown()
        : mServer(std::make_unique<sample::Server>(
              Commands().Show(Form(100, "Order")
                                  .Add(sample::PushButton(205, "Save").At(10, 40, 80, 24))
                                  .Add(sample::MaskEdit(206).At(10, 80, 120, 22))
                                  .Add(sample::FileButton(207).At(10, 120, 120, 22)))))
        , mRun(*mServer)
    {
    }

    TestStage mStage;
    // Held by pointer so that a test can end the server with reset() while the client runs on.
    std::unique_ptr<sample::Server> mServer;
    ClientRun mRun;
};

TEST_F(Breakdown, AShortOnePassesWithoutAQuestion)
{
    mServer->Next(Fault::HangUp);
    Screen().Click("Save").Wait(6000);
    EXPECT_EQ(mRun.Controller().GetFeState(), C_DeskFrontController::kConnected);
    EXPECT_FALSE(mRun.Frame().IsOffline());
    EXPECT_EQ(GetFocus(), Screen().Find(u"Save"));
    // 59903 is the badge that a form carries while the connection is broken; it must be gone
    // again.
    EXPECT_FALSE(GetDlgItem(mRun.Controller().FindForm(100)->GetFormWindow()->m_hWnd, 59903));
}

TEST_F(Breakdown, TypingContinuesDuringAShortOne)
{
    const HWND field = mRun.WindowOf(206);
    Screen().Click(field).Type(u"A").Wait(500);
    // The question makes the client send an answer, and the fault strikes after that one.
    mServer->Send(Commands().Ask(client::COM_OOB_StillAlive, 5));
    mServer->Next(Fault::HangUpAfter); // the heartbeat after that answer notices it
    // The timer strikes while the client is busy with the connection. It would repeat, so the
    // callback ends it first; otherwise the letters would come again.
    SetTimer(field, 99, 4000, [](HWND window, UINT, ULONG_PTR id, DWORD) {
        KillTimer(window, id);
        Sleep(20); // so that the letters are not handled together with the current messages
        for (const char16_t letter : {u'n', u'n', u'a'})
            PostMessage(window, WM_CHAR, letter, 0);
    });
    Screen().Wait(3600);
    EXPECT_EQ(mRun.Controller().GetFeState(), C_DeskFrontController::kConnected);
    // The "A" was typed before the break, and "nna" was posted during it. A lost letter or a
    // changed order would show here.
    EXPECT_EQ(WindowText(field), u"Anna");
}

// An open menu or dialog must not block the reconnect, and must stay open during it.
TEST_F(Breakdown, AnOpenMenuOrDialogDoesNotDelayTheReconnect)
{
    // Leaves the file question to the dialog, which has to be open for this test.
    SetChoiceHooks({.file = [](FileQuestion&) { return Choice::Ask; }});
    // Runs inside the open menu or dialog, so the reconnect has to succeed before Escape closes
    // it. It takes any arguments because it serves both kinds of answer.
    const auto expectReconnect = [this](auto&&...) {
        Screen().Wait(7000);
        EXPECT_EQ(mRun.Controller().GetFeState(), C_DeskFrontController::kConnected);
        Screen().Key(VK_ESCAPE);
    };
    Answers().MenuPart(expectReconnect).Dialog(expectReconnect);
    // The messages are posted, not sent: a menu or dialog keeps its own loop, and a sent message
    // would return only after it was closed.
    const auto press = [](HWND window, UINT, ULONG_PTR id, DWORD) {
        KillTimer(window, id);
        if (FindElementAround(window)->GetId() == 206) {
            PostMessage(window, WM_CONTEXTMENU, window, MAKELPARAM(20, 90));
        } else {
            PostMessage(window, WM_LBUTTONDOWN, 0, 0);
            PostMessage(window, WM_LBUTTONUP, 0, 0);
        }
    };
    // 206 opens its context menu, 207 its file dialog.
    for (const int32_t id : {206, 207}) {
        mServer->Send(Commands().Ask(client::COM_OOB_StillAlive, 5));
        mServer->Next(Fault::HangUpAfter);
        SetTimer(mRun.WindowOf(id), 99, 4000, press);
        Screen().Wait(1000).Wait(1000).Wait(3000);
        EXPECT_EQ(mRun.Controller().GetFeState(), C_DeskFrontController::kConnected);
    }
    // Without these counts the test would also pass if neither had opened.
    EXPECT_EQ(Answers().Menus().size(), 1u);
    EXPECT_EQ(Answers().Dialogs().size(), 1u);
}

TEST_F(Breakdown, BarsAndPagesStayWhereTheyWere)
{
    mServer->Send(Commands().Show(
        Form(300, "Mail")
            .Size(400, 300)
            .Add(sample::Splitter(310, 311, 312).At(0, 0, 400, 300).Grows().With(sample::Splitter::kSideBySide))
            .Add(sample::TabControl(320).In(312).At(0, 0, 190, 200))
            .Add(sample::TabPage(330, "Address").In(320))
            .Add(sample::PushButton(331, "Look up").In(330).At(5, 5, 80, 24))
            .Add(sample::TabPage(340, "Orders").In(320))
            .Add(sample::PushButton(341, "Order").In(340).At(5, 5, 80, 24))));
    // Makes the client fetch the new form now, since the positions are measured next.
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    const auto rightOf = [&](int32_t id) {
        RECT rect;
        GetWindowRect(mRun.WindowOf(id), &rect);
        return rect.right;
    };
    // Two pixels right of the left pane is a point on the bar. With a pane ending at 198, the bar
    // is taken at 200 and dragged to 140, so the pane must end below 150.
    const int32_t bar = rightOf(311) + 2;
    Screen().Drag(POINT{bar, 250}, POINT{bar - 60, 250});
    // With the focus on the tabs, the right arrow key turns to the page "Orders", which holds the
    // button clicked below.
    mRun.Find(320).SetFocus(false);
    Screen().Key(VK_RIGHT);
    const int32_t moved = rightOf(311);
    EXPECT_LT(moved, bar - 50);
    mServer->Next(Fault::HangUp);
    // This click meets the fault. Afterwards neither the bar nor the page may be back where the
    // server first put them.
    Screen().Click("Order").Wait(6000);
    EXPECT_EQ(mRun.Controller().GetFeState(), C_DeskFrontController::kConnected);
    EXPECT_EQ(rightOf(311), moved);
    EXPECT_TRUE(IsWindowVisible(mRun.WindowOf(341)));
}

TEST_F(Breakdown, TheDialogFitsInAllLanguages)
{
    ExpectReadableInAllLanguages("breakdown", [this] { C_RestartOfflineDlg(mRun.Controller(), nullptr).DoModal(); });
}

TEST_F(Breakdown, ALongOneLetsTheUserChoose)
{
    mServer.reset();
    std::vector<std::string> captions;
    // One answer for each of two dialogs: "Reconnect" fails again, as no server is left, and leads
    // to the second, where "Offline" ends the attempts.
    for (const char* choice : {"Reconnect", "Offline"})
        Answers().Dialog([this, &captions, choice](HWND dialog) {
            captions.push_back(Utf8FromWide(WindowText(dialog)));
            // This 205 is a text in the dialog, not the button "Save", which has the same number
            // in the form.
            const std::u16string reason = WindowText(GetDlgItem(dialog, 205));
            EXPECT_TRUE(reason.starts_with(u"127.0.0.1:") && reason.ends_with(SystemErrorText(WSAECONNREFUSED)));
            // The tip is requested while the dialog is open and must stay hidden.
            mRun.Controller().GetWaitTip().Show(u"80 %");
            EXPECT_FALSE(mRun.Controller().GetWaitTip().IsShown()) << "the user waits for nothing else";
            Screen().Click(choice);
        });
    Screen().Click("Save").Wait(20000);
    ASSERT_EQ(captions.size(), 2u);
    // 10061 is WSAECONNREFUSED; the number before it counts the failures.
    EXPECT_EQ(captions[0], "Connection failure 1   (Errorcode: 10061)");
    EXPECT_EQ(captions[1], "Connection failure 2   (Errorcode: 10061)");
    EXPECT_TRUE(mRun.Frame().IsOffline());
    EXPECT_TRUE(Screen().Find(u"Save")); // the form stays, so that the user can copy from it

    constexpr int kBadge = 59903;
    const HWND form = mRun.Controller().FindForm(100)->GetFormWindow()->m_hWnd;
    const HWND badge = GetDlgItem(form, kBadge);
    ASSERT_TRUE(badge);
    EXPECT_EQ(GetWindow(form, GW_CHILD), badge); // the first child is on top of the others
    // The colour of one point inside the badge; it must differ a second later, because the lamp
    // blinks.
    const auto lamp = [badge] { return Screen().Pixel(OnScreen(badge, {17, 51})); };
    const COLORREF before = lamp();
    Screen().Wait(1000);
    EXPECT_NE(lamp(), before);

    // A click on the badge must reach the element behind it.
    Screen().Click(mRun.WindowOf(206));
    // The focus was moved to 206 first, so finding it on "Save" proves that the click went through
    // the badge.
    Screen().Click(badge);
    EXPECT_EQ(GetFocus(), Screen().Find(u"Save"));
}

// The server has much to do with what the client sends once more.
TEST(Reconnect, TakesTheBadgeAwayBeforeTheServerAnswers)
{
    constexpr int kBadge = 59903;
    // Static because the timer callback below is a plain function and cannot capture. Atomic
    // because the server's handler reads isShown while the client's timer writes it.
    static std::atomic<bool> isShown, wasShown;
    isShown = wasShown = false;
    TestStage stage;
    std::atomic<bool> staysShown = false;
    sample::Server server(Commands().Show(Form(100, "Order").Add(sample::PushButton(205, "Save").At(10, 40, 80, 24))),
                          [&](const sample::S_Event& event, Commands&) {
                              if (!event.IsClick(205))
                                  return;
                              // Holds back the answer until the badge is gone. If the client
                              // waited for the answer first, the loop would run out after 1000
                              // rounds, about five seconds, and staysShown would be true. The
                              // clock of the stage advances so that timers of the client can run
                              // meanwhile.
                              for (int i = 0; i < 1000 && isShown; ++i) {
                                  stage.Clock().Advance(100);
                                  std::this_thread::sleep_for(std::chrono::milliseconds(5));
                              }
                              staysShown = isShown.load();
                          });
    ClientRun run(server);
    SetTimer(run.Controller().FindForm(100)->GetFormWindow()->m_hWnd, 99, 50, [](HWND form, UINT, ULONG_PTR, DWORD) {
        isShown = GetDlgItem(form, kBadge) != 0;
        // Once true it stays true, so a short appearance is not missed. Without it the test would
        // also pass if the badge never came.
        wasShown = wasShown || isShown;
    });
    server.Next(Fault::HangUp);
    Screen().Click("Save").Wait(6000);
    EXPECT_TRUE(wasShown) << "while the connection was broken";
    EXPECT_FALSE(staysShown);
}

bool HasProgramEnded()
{
    MSG message;
    // Looks for WM_QUIT alone and removes it, so one end of the program is reported once and does
    // not reach a later test.
    return PeekMessage(&message, 0, WM_QUIT, WM_QUIT, PM_REMOVE);
}

TEST_F(Breakdown, WithoutAChoiceTheClientTriesAgain)
{
    mServer.reset();
    int questions = 0;
    Answers()
        .Dialog([&](HWND dialog) {
            // The dialog must still be there after 29 seconds and gone after 30.5, when the client
            // tries again by itself.
            Screen().Wait(29000);
            EXPECT_TRUE(IsWindow(dialog)) << "the user may still read it";
            Screen().Wait(1500);
            ++questions;
            // If the dialog did not close, this click lets the test finish; the count of questions
            // is then 1 and fails.
            if (IsWindow(dialog))
                Screen().Click("Offline");
        })
        .Dialog([&](HWND) {
            ++questions;
            Screen().Click("Offline");
        });
    Screen().Click("Save").Wait(20000);
    EXPECT_EQ(questions, 2);
    EXPECT_EQ(mRun.Controller().miReconnectFailures, 2);
}

TEST_F(Breakdown, TheUserMayEndTheProgram)
{
    mServer.reset();
    Answers().Dialog([](HWND) { Screen().Click("Exit"); });
    Screen().Click("Save").Wait(20000);
    // Ending differs from "Restart" in that no new program is started.
    EXPECT_TRUE(mStage.Programs().empty());
    EXPECT_TRUE(HasProgramEnded());
}

TEST_F(Breakdown, WhoClosesTheDialogKeepsHisForms)
{
    mServer.reset();
    // Closing the window counts like "Offline" and not like "Exit".
    Answers().Dialog([](HWND dialog) { PostMessage(dialog, WM_CLOSE, 0, 0); });
    Screen().Click("Save").Wait(20000);
    EXPECT_TRUE(mRun.Frame().IsOffline());
    EXPECT_FALSE(HasProgramEnded());
}

// Presses keys like somebody who looks at his paper and not at the screen.
void TypeOn(std::u16string_view text)
{
    for (const char16_t& character : text) {
        // The low byte is the key; the high byte with the shift state is dropped, so the text must
        // need no shift.
        const int key = VkKeyScan(character) & 0xFF;
        platform::DisplayInput().OnKey(key, true, {&character, 1}, false);
        platform::DisplayInput().OnKey(key, false, {}, false);
        Screen().Wait(400);
    }
}

TEST_F(Breakdown, WhatTheUserTypesOnIsNoChoice)
{
    mServer.reset();
    Answers().Dialog([this](HWND) {
        Screen().Wait(1000);
        // The text holds what could choose by mistake: the "o" of "Offline", then Tab, Escape and
        // the space bar, which presses a focused button.
        TypeOn(u"only\t\x1B\t ");
        EXPECT_FALSE(mRun.Frame().IsOffline());
    });
    Answers().Dialog([](HWND) {
        Screen().Wait(1000).Drag("Exit", POINT{5, 5}).Key(VK_ESCAPE); // he changes his mind while he presses the button
    });
    // Together with Alt the same letter is a deliberate choice and must work.
    Answers().Dialog([](HWND) { Screen().Key('O', {VK_MENU}); });
    Screen().Click("Save").Wait(20000);
    EXPECT_TRUE(mRun.Frame().IsOffline());
    EXPECT_FALSE(HasProgramEnded());
}

TEST_F(Breakdown, OfflineTheUserCopiesFromTheFormsBehindAModalOne)
{
    mServer->Send(Commands().Show(
        Form(300, "Question").Modal().Size(200, 100).Add(sample::PushButton(305, "Yes").At(10, 10, 80, 24))));
    mRun.Controller().SendHeartbeat(true);
    Screen().Run().Click(mRun.WindowOf(206));
    // Shows that the modal form does block the field while connected; otherwise the check at the
    // end would prove nothing.
    EXPECT_NE(GetFocus(), mRun.WindowOf(206));
    mServer.reset();
    Answers().Dialog([](HWND) { Screen().Click("Offline"); });
    Screen().Click("Yes").Wait(20000);
    Screen().Click(mRun.WindowOf(206));
    EXPECT_EQ(GetFocus(), mRun.WindowOf(206));
}

TEST(Start, AServerThatStartsNothingIsNamed)
{
    // The two ways to fail: the server hangs up without a word, or it greets and then starts
    // nothing. The client must name them differently.
    const struct
    {
        bool greets;
        std::string_view text;
    } cases[] = {{false, "closed the connection before any data"}, {true, "did not start an application"}};
    for (const auto& [greets, expected] : cases) {
        TestStage stage;
        const std::unique_ptr<sample::Wire> wire = sample::MakeWire(sample::Transport::Socket);
        // greets gets a capture of its own, because before C++20 a lambda cannot capture a
        // structured binding directly.
        std::thread server([&, greets = greets] {
            sample::S_Incoming package;
            if (!wire->Accept() || !wire->Read(package)) // what lies there unread would be an error for the client
                return;
            if (greets)
                wire->Write({.flag = 'S', .bytes = {'S', 'H', '-', '2', '.', '0'}});
            wire->HangUp();
        });
        std::vector<std::string> texts;
        // Collects the messages and answers them with 1, which is IDOK, so that no box waits for a
        // user.
        const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU&, UINT) {
            texts.push_back(Utf8FromWide(text.GetView()));
            return 1;
        });
        // The connection is tried and fails within this constructor, so the handler can be put
        // back right after it. It refers to texts, which ends with this round.
        ClientRun run(C_StringA(wire->GetStartText().c_str()).ToStringU());
        SetMessageHandler(former);
        // Joined before the ASSERT below, which may leave the function: destroying a thread that
        // was not joined would end the whole test program.
        server.join();
        EXPECT_FALSE(run.HasStarted());
        ASSERT_EQ(texts.size(), 1u);
        EXPECT_TRUE(texts[0].starts_with("Target destination server:    127.0.0.1:")) << texts[0];
        EXPECT_NE(texts[0].find(expected), std::string::npos) << texts[0];
        // Also removes WM_QUIT, so the second case cannot pass on the message of the first.
        EXPECT_TRUE(HasProgramEnded());
    }
}

TEST_F(Breakdown, TheClientMayStartAnew)
{
    mServer.reset();
    Answers().Dialog([](HWND) { Screen().Click("Restart"); });
    Screen().Click("Save").Wait(20000);
    // An ASSERT, because the next line reads the first entry.
    ASSERT_EQ(mStage.Programs().size(), 1u);
    // The new client must be told the port of the server; the position of the argument does not
    // matter.
    EXPECT_TRUE(std::ranges::any_of(mStage.Programs()[0].arguments,
                                    [](const std::u16string& text) { return text.starts_with(u"-port="); }));
    EXPECT_TRUE(HasProgramEnded());
}

} // namespace breakdown_test
