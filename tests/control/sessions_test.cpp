// The user, the client and its server together: message boxes, windows, slow answers, and a runtime on this machine.

#include "tests/client_run.h"

#include "base/process/input_state.h"
#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "comm/commands.h"
#include "forms/windows/form_tooltip.h"

#include "platform/dialog/message_box.h"
#include "platform/display/display.h"
#include "platform/system/formatting.h"
#include "platform/system/paths.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <memory>
#include <netinet/in.h>
#include <string>
#include <string_view>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;

namespace sessions_test {

// Drops events with other codes until one fits, so a test has to ask for events in the order in
// which they arrive. An event with code -1 ends the search and is returned itself; a test that
// expects nothing checks for that -1.
S_Event Next(Server& server, int32_t code)
{
    S_Event event;
    do
        event = server.NextEvent(300);
    while (event.code != -1 && event.code != code);
    return event;
}

// The button's id is the form's id plus 5, so form 100 has button 105 and form 400 has button 405.
// The tests use these numbers directly in IsClick, FindElement and their checks.
Form WithButton(int32_t id, const char* caption, const char* button)
{
    return Form(id, caption).Size(300, 200).Add(sample::PushButton(id + 5, button).At(10, 40, 80, 24));
}

TEST(Session, MessageBoxesDisableFormsUntilTheyAreAnswered)
{
    // The low hex digit of the kind chooses the buttons as in the Windows MB_ flags: 0 for OK, 4
    // for Yes and No, 3 for Yes, No and Cancel. The number beside a caption is the ID value that
    // Windows returns for this button.
    const struct
    {
        int32_t kind;
        std::vector<std::pair<const char16_t*, int32_t>> buttons;
    } cases[] = {
        {0x40, {{u"OK", 1}}},
        {0x24, {{u"Yes", 6}, {u"No", 7}}},
        {0x33, {{u"Yes", 6}, {u"No", 7}, {u"Cancel", 2}}},
    };
    TestStage stage;
    Server server(Commands().Show(WithButton(100, "Order", "Save")));
    ClientRun run(server);
    int32_t request = 10;
    for (const auto& [kind, buttons] : cases) {
        for (const auto& [caption, answer] : buttons) {
            // Each box gets a number of its own, 11 to 16 over the six buttons, so an answer left
            // over from an earlier box could not pass for the current one.
            server.Send(Commands().Message(++request, "Order", "Shall it go?", static_cast<sample::MessageKind>(kind)));
            // Send only makes the commands ready at the server. The client gets them in the
            // exchange that this heartbeat starts, and Screen().Run() then lets it show the box.
            run.Controller().SendHeartbeat(true);
            Screen().Run();
            EXPECT_FALSE(run.Controller().FindForm(100)->TakesInput());
            Screen().Click(caption);
            EXPECT_EQ(Next(server, COM_OOB_Returns_int).numbers, (std::vector<int64_t>{request, answer}));
            EXPECT_TRUE(run.Controller().FindForm(100)->TakesInput());
        }
    }
}

// Nobody presses a button here, so the dialog has to end by its own time. It must still be there
// at 2900 ms and be gone at 3100 ms, which encloses the 3 seconds written into the request.
TEST(Session, AnErrorDialogClosesAfterItsTime)
{
    TestStage stage;
    Server server(Commands().Show(WithButton(100, "Order", "Save")));
    ClientRun run(server);
    C_Buffer fields;
    fields.WriteStringKindA("Orders");
    fields.WriteStringKindA("Line 5: no such item");
    fields.WriteStringA("");
    fields.WriteBoolByte(true);
    fields.WriteStringA("");
    fields.WriteStringA("");
    fields.WriteInt32(3); // in seconds
    server.Send(Commands().Ask(COM_OOB_CreateErrorDlg, 9, fields));
    run.Controller().SendHeartbeat(true);
    Screen().Wait(2900);
    // The handle is taken while the dialog is still open, as IsWindow needs it afterwards to show
    // that the window itself is gone and not merely hidden.
    const HWND dialog = GetActiveWindow();
    EXPECT_NE(dialog, run.Host());
    Screen().Wait(200);
    // The first number is the 9 of the request, the second the result. It is 0 because no button
    // was chosen.
    EXPECT_EQ(Next(server, COM_OOB_Returns_int).numbers, (std::vector<int64_t>{9, 0}));
    EXPECT_FALSE(IsWindow(dialog));
}

TEST(Session, MessageBoxesHaveTheStyleOfTheServer)
{
    TestStage stage;
    // The request below also names a button for the Enter key, so the server is created with the
    // protocol level at which default buttons exist.
    Server server({}, {}, {.protocol = since::kDefaultButtons});
    ClientRun run(server);

    constexpr COLORREF kWindow = RGB(255, 255, 0), kText = RGB(0, 255, 255), kButton = RGB(0, 255, 0);
    C_Buffer looks;
    looks.SetLevel(1);
    // Three style records follow each other, for the window, the text and the buttons. Each gets a
    // different back colour, so a record applied to the wrong part shows in the pixel checks
    // below.
    for (const COLORREF back : {kWindow, kText, kButton}) {
        // Version, text colour, background, frame, flags.
        for (const int32_t value : {1, 0, static_cast<int32_t>(back), 0, 0})
            looks.WriteInt32(value);
        looks.WriteInt16(1); // the id of the font
        looks.EndRecord();
    }
    // Sends the same question with a chosen country and returns while the box is still open; the
    // caller has to answer it. Both calls use request 9, so the first answer must be read before
    // the second question is asked.
    const auto ask = [&](int16_t country) {
        C_Buffer fields;
        fields.WriteInt16(country);
        fields.WriteInt16(1);
        fields.WriteStringKindA("Shall it go?");
        fields.WriteStringKindA("Order");
        fields.WriteInt32(static_cast<int32_t>(sample::MessageKind::YesNo));
        fields.WriteBlob(looks);
        fields.WriteInt32(IDNO); // the button for the Enter key
        server.Send(Commands().Ask(COM_OOB_CreateWindowsMessageBox3, 9, fields));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    };
    ask(44);

    // Reads a pixel near the lower left corner of the window with this caption. With out = 0 it
    // lies 4 pixels inside both edges; a larger value moves it diagonally outwards. So 3 gives a
    // point 1 pixel from the edges, still inside, and 8 a point 4 pixels outside.
    const auto lowerLeft = [](const char16_t* caption, int out) {
        RECT rect{};
        GetWindowRect(Screen().Find(caption), &rect);
        return Screen().Pixel({rect.left + 4 - out, rect.bottom - 4 + out});
    };
    EXPECT_EQ(lowerLeft(u"Yes", 0), kButton);
    // 8 steps outwards from the inner point leave the button, so the colour found there is that of
    // the box around it.
    EXPECT_EQ(lowerLeft(u"Yes", 8), kWindow);
    EXPECT_EQ(lowerLeft(u"Shall it go?", 3), kText);
    // Yes stands first, but the request named IDNO for the Enter key, so Enter has to answer No.
    Screen().Key(VK_RETURN);
    EXPECT_TRUE(Next(server, COM_OOB_Returns_int).IsAnswer(9, IDNO));

    // Country 33 brings French captions, so the Yes button is reached with another letter although
    // the server sent the same fields.
    ask(33);
    Screen().Wait(1000).Key('O'); // as "Oui" has it underlined
    EXPECT_TRUE(Next(server, COM_OOB_Returns_int).IsAnswer(9, IDYES));
}

// 200 lines are far more than a box of ordinary height holds. The buttons must still lie below the
// text, where the user can reach them.
TEST(Session, MessageBoxesWithLongTextsShowTheirButtons)
{
    TestStage stage;
    Server server(Commands().Show(WithButton(100, "Order", "Save")));
    ClientRun run(server);
    std::string text;
    for (int i = 0; i < 200; ++i)
        text += "Nothing is left.\n";
    server.Send(Commands().Message(7, "Order", text, sample::MessageKind::Information));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    RECT lines{}, button{};
    // The text window is found by its whole content, therefore the narrow string is converted in
    // the same way as the client's own strings.
    GetWindowRect(Screen().Find(C_StringA(text.c_str()).ToStringU().GetView()), &lines);
    GetWindowRect(Screen().Find(u"OK"), &button);
    // The first check proves that the text is really tall, without which the second would say
    // little. The second allows the text to touch the button but not to cover it.
    EXPECT_GT(lines.bottom, 500);
    EXPECT_LE(lines.bottom, button.top);
    // Ctrl+C in a message box copies its text, as in Windows. The clipboard wants CR LF at line
    // ends, so the single \n of the server must come back as \r\n.
    Screen().Key('C', {VK_CONTROL});
    std::u16string copied;
    EXPECT_TRUE(platform::GetClipboardText(copied));
    EXPECT_TRUE(copied.starts_with(u"Nothing is left.\r\nNothing"));
    Screen().Click("OK");
}

// A short wait must not make the pointer flicker. The clock of the stage is moved by hand, which
// allows the limit to be checked to the millisecond: nothing happens at 333, the pointer changes
// at 334.
TEST(Session, TheMousePointerShowsALongWaitEverywhere)
{
    TestStage stage;
    Server server(Commands().Show(WithButton(100, "Order", "Save")));
    ClientRun run(server);
    Screen().Move("Save");
    // Taken with the mouse already over the button, so that later differences come from the wait
    // and not from another window below the mouse.
    const HCURSOR arrow = GetCursor();
    run.Controller().BeginWait();
    stage.Clock().Advance(333);
    run.Controller().OnWaitTick(true);
    EXPECT_EQ(GetCursor(), arrow);
    stage.Clock().Advance(1);
    run.Controller().OnWaitTick(true);
    const HCURSOR busy = GetCursor();
    EXPECT_NE(busy, arrow);
    // Windows ask for their own pointer when the mouse enters them. Leaving the button and coming
    // back shows that the wait overrides this too.
    Screen().Move(POINT{20, 20}).Move("Save");
    EXPECT_EQ(GetCursor(), busy);
    // No mouse movement follows, so the client itself has to restore the pointer; otherwise it
    // would stay busy until the user moves the mouse.
    run.Controller().EndWait();
    Screen().Run();
    EXPECT_EQ(GetCursor(), arrow) << "although the mouse rests";
}

TEST(Session, AServerThatRefusesTheClientSaysWhy)
{
    for (const bool isOld : {false, true}) { // old servers tell only the font, new ones also the language
        SCOPED_TRACE(isOld);
        TestStage stage;
        // The text has a line "Inner 1" that the user must not see, and a byte 0xFC that has to
        // arrive as the character U+00FC. The search for the shown text below checks both at once.
        const char* const text = "This client is not compatible!\nInner 1\nQuarn.Mendro Version: 12-1\nM\xFCller\n";
        C_Buffer fields;
        if (!isOld)
            fields.WriteInt16(44);
        fields.WriteInt16(-1);
        fields.WriteStringKindA(text);
        fields.WriteStringKindA("Quarn");
        fields.WriteInt32(0);
        // The refusal is put into the options, since the server has to give it when the client
        // connects, before any form could be shown.
        sample::S_ServerOptions options;
        options.refusal.Ask(COM_OOB_CreateWindowsMessageBox, 5, fields);
        Server server({}, {}, options);
        ClientRun run(server);
        // The box has to stay open until it is answered, however long that takes; only the click
        // on OK ends the connection.
        Screen().Wait(5000); // the user reads
        EXPECT_TRUE(Screen().Find(u"This client is not compatible!\nQuarn.Mendro Version: 12-1\nM\u00FCller\n"));
        Screen().Click("OK");
        EXPECT_TRUE(run.Controller().mbCOMCloseReceived);
    }
}

// Both codes close the connection but differ in the rest: COM_AbortFrontend removes the form
// without a word, while COM_FrontendStarted shows one message and leaves the form standing.
TEST(Session, TheServerCanEndTheClientInSeveralWays)
{
    for (const int32_t code : {COM_AbortFrontend, COM_FrontendStarted}) {
        const TestStage stage;
        Server server(Commands().Show(WithButton(100, "Order", "Save")));
        ClientRun run(server);
        // The handler takes the place of real boxes, so nothing waits for a click. It returns the
        // new count, which is 1 for the first message and thus the same as IDOK.
        int messages = 0;
        const MessageHandler former =
            SetMessageHandler([&](HWND, const C_StringU&, const C_StringU&, UINT) { return ++messages; });
        server.Send(Commands().Raw(code));
        run.Controller().SendHeartbeat(true);
        // The former handler comes back before the checks, as the lambda refers to a local
        // variable that ends with this round of the loop.
        SetMessageHandler(former);
        EXPECT_TRUE(run.Controller().mbCOMCloseReceived) << code;
        EXPECT_EQ(!run.Controller().FindForm(100), code == COM_AbortFrontend);
        EXPECT_EQ(messages, code == COM_FrontendStarted) << "the versions do not fit";
    }
}

TEST(Session, TheServerChoosesHowOftenItHearsOfARestingClient)
{
    for (const int32_t delay : {3000, 20'000}) {
        const TestStage stage;
        C_Buffer fields;
        fields.WriteInt32(delay);
        Server server(Commands().Raw(COM_UpdateHeartbeatDelay, fields).Show(WithButton(100, "Order", "Save")));
        ClientRun run(server);
        // The first minute lets the traffic of the start and of the new delay die down. Only the
        // second is counted: 60,000 / 3000 gives 20 packages, 60,000 / 20,000 gives 3.
        Screen().Wait(60'000);
        const size_t before = server.GetPackages().size();
        Screen().Wait(60'000);
        EXPECT_EQ(server.GetPackages().size() - before, static_cast<size_t>(60'000 / delay));
    }
}

// What a timer of the server changes could disturb a user who is typing.
TEST(Session, TimersWaitForAPauseOfTheUserWhenTheServerWantsIt)
{
    constexpr int32_t kField = 205, kButton = 206;
    // Only the middle case holds the timer back. The first has no pause set, and in the third the
    // focus is on a button, where keys do not count as typing into a field.
    for (const auto& [pause, typedIn] : {std::pair{0, kField}, {2000, kField}, {2000, kButton}}) {
        const bool waits = pause != 0 && typedIn == kField;
        const TestStage stage;
        C_Buffer delay, timer;
        delay.WriteInt32(pause);
        // Timer 20 is due after 1000 ms, which falls into the middle of the typing below.
        timer.WriteInt32(20);
        timer.WriteInt32(1000);
        timer.WriteStringKindA("Reminder");
        timer.WriteBoolByte(false);
        Server server(Commands()
                          .Raw(COM_UpdateTimerDelay, delay)
                          .Show(Form(100, "Order")
                                    .Size(300, 200)
                                    .Add(sample::MaskEdit(kField).At(10, 40, 80, 24))
                                    .Add(sample::PushButton(kButton, "Save").At(10, 80, 80, 24))));
        ClientRun run(server);
        Screen().Click(run.WindowOf(typedIn));
        if (!waits && typedIn == kField)
            Screen().Press(); // he selects text
        server.Send(Commands().Ask(COM_OOB_StartTimer, 1, timer));
        run.Controller().SendHeartbeat(true);
        // Four keys at intervals of 600 ms make 2400 ms, well past the 1000 ms of the timer. No
        // gap reaches the pause of 2000 ms, so a timer that waits cannot have come yet.
        for (int key = 0; key < 4; ++key) {
            run.Controller().SetLastKeyTime(platform::GetTickCount()); // the message filter of the program does it
            Screen().Type(u"a").Wait(600);
        }
        EXPECT_EQ(Next(server, COM_TimerExpired).IsTimer(20), !waits);
        Screen().Release();
        // With the 600 ms after the last key this makes 2600 ms of rest, longer than the pause, so
        // a timer held back comes now. In the other cases it came before and must not come a
        // second time.
        Screen().Wait(2000);
        EXPECT_EQ(Next(server, COM_TimerExpired).IsTimer(20), waits);
    }
}

TEST(Session, TheTipOfALongWaitFollowsTheWork)
{
    const TestStage stage;
    Server server(Commands().Show(Form(100, "Order").Size(300, 200)));
    ClientRun run(server);
    const C_Gui_ToolTip& tip = run.Controller().FindForm(100)->GetToolTip()->GetWindow();
    // Away from the screen's corner, window and screen coordinates differ, so a tip placed with
    // the wrong ones would be noticed.
    SetWindowPos(run.Host(), 0, 200, 100, 0, 0, SWP_NOSIZE);
    // Empty at first, so the comparison in the first round succeeds with any picture. In the
    // second round the picture of "80 %" is compared with that of "10 %", which fails if the tip
    // is not drawn again.
    std::vector<uint32_t> former;
    for (const char16_t* text : {u"10 %", u"80 %"}) {
        run.Controller().GetWaitTip().Show(text);
        Screen().Run();
        ASSERT_TRUE(tip.IsShown());
        EXPECT_NE(std::exchange(former, Screen().Pixels(tip.m_hWnd)), Screen().Pixels(tip.m_hWnd)) << "is the same";
        CRect form;
        // The tip's upper left corner must lie over the form that is waiting, in screen
        // coordinates for both.
        GetWindowRect(run.WindowOf(100), &form);
        EXPECT_TRUE(form.PtInRect(tip.WindowRect().TopLeft()));
    }
    run.Controller().GetWaitTip().Hide();
    EXPECT_FALSE(tip.IsShown());
}

// Closing a form is a question to the client, which stops reading the package there. The new form must still come.
TEST(Session, AFormCanReplaceAnotherInOnePackage)
{
    TestStage stage;
    Server server(Commands().Show(WithButton(100, "First", "Next")), [](const S_Event& event, Commands& commands) {
        if (event.IsClick(105))
            commands.CloseForm(100).Show(WithButton(200, "Second", "Back"));
    });
    ClientRun run(server);
    // The click brings one answer that holds both the closing of form 100 and the new form 200, so
    // finding "Back" proves that the rest of the package was read after the close.
    Screen().Click("Next");
    EXPECT_TRUE(Screen().Find(u"Back"));
    EXPECT_FALSE(Screen().Find(u"Next"));
}

TEST(Session, AFormInAWindowOfItsOwnIsMovedMinimisedAndClosed)
{
    TestStage stage;
    // Form 400 reports its moves, otherwise the server would hear nothing of the drag that is
    // checked below.
    Server server(Commands().Show(Form(100, "Order")).Show(WithButton(400, "Second", "Go").Reports(Form::kMoves)),
                  [](const S_Event& event, Commands& commands) {
                      // A click on the close button is only a request. The window goes away
                      // because the server answers with CloseForm.
                      if (event.IsCloseRequest())
                          commands.CloseForm(event.form);
                  });
    ClientRun run(server);
    const HWND window = Screen().Find(u"Second");
    ASSERT_TRUE(window);
    RECT before, after;
    GetWindowRect(window, &before);
    // 12 pixels below the upper edge is inside the caption, and 60 from the left is clear of the
    // icon and the buttons at the right.
    const POINT caption{before.left + 60, before.top + 12};
    Screen().Drag(caption, POINT{caption.x + 30, caption.y + 20});
    GetWindowRect(window, &after);
    EXPECT_EQ(after.left - before.left, 30);
    EXPECT_EQ(after.top - before.top, 20);
    EXPECT_EQ(Next(server, COM_Msk_UpdatePosSize).form, 400);

    SendMessage(window, WM_SYSCOMMAND, SC_MINIMIZE, 0);
    Screen().Run();
    EXPECT_TRUE(IsIconic(window));
    // Restored first, so that the window is closed from its normal state and not while it is an
    // icon.
    SendMessage(window, WM_SYSCOMMAND, SC_RESTORE, 0);

    SendMessage(window, WM_SYSCOMMAND, SC_CLOSE, 0);
    Screen().Run();
    // Closing is a question with an answer of its own. The numbers are the request, here 0, and
    // the result 1.
    EXPECT_EQ(Next(server, COM_OOB_Returns_int).numbers, (std::vector<int64_t>{0, 1}));
    EXPECT_FALSE(IsWindow(window));
    EXPECT_FALSE(run.Controller().FindForm(400));
    EXPECT_FALSE(run.Controller().FindElement(405));
    // The closed form is kept for a while, since one of its handlers may still be waiting for the server.
    EXPECT_EQ(run.Controller().CountLeftForms(), 1);
    Screen().Wait(8000);
    EXPECT_EQ(run.Controller().CountLeftForms(), 0);
}

// The server's handler plays the user while the client still waits for its answer. It does so once
// directly and once after 1000 ms on the clock, when the wait is already long enough for the busy
// pointer.
TEST(Session, TheUserCanMoveWindowsDuringAWait)
{
    for (const DWORD wait : {0, 1000}) {
        TestStage stage;
        // Declared before the server because the handler refers to it, but set only after the
        // client has created the window. The handler needs it first at the click on Save.
        HWND window = 0;
        const auto leftOf = [&window] {
            RECT frame;
            GetWindowRect(window, &frame);
            return frame.left;
        };
        LONG moved = 0;
        Server server(Commands().Show(WithButton(100, "Order", "Save")).Show(WithButton(400, "Second", "Go")),
                      [&](const S_Event& event, Commands&) {
                          if (!event.IsClick(105))
                              return;
                          // The mouse input goes straight into the display, since Screen() is busy
                          // with the click that led here. Height 212 is 12 pixels into the caption
                          // of the window placed at 200 below.
                          stage.Clock().Advance(wait);
                          const LONG start = leftOf();
                          DisplayInput().OnMouseButton(MouseButton::Left, true, {start + 60, 212});
                          DisplayInput().OnMouseMove({start + 90, 212});
                          DisplayInput().OnMouseButton(MouseButton::Left, false, {start + 90, 212});
                          // Waits in real time, at most 500 times 10 ms, that is 5 seconds. It
                          // ends as soon as the window has moved, so only a failure takes the
                          // whole time.
                          for (int i = 0; i < 500 && leftOf() == start; ++i)
                              std::this_thread::sleep_for(std::chrono::milliseconds(10));
                          moved = leftOf() - start;
                      });
        ClientRun run(server);
        window = Screen().Find(u"Second");
        SetWindowPos(window, 0, 450, 200, 0, 0, SWP_NOSIZE);
        Screen().Click("Save");
        EXPECT_EQ(moved, 30) << wait;
    }
}

// The user closes a window while the server still works on a click. The request must neither be
// lost nor disturb the running exchange: it follows afterwards, and the server's CloseForm then
// removes the window.
TEST(Session, ACloseRequestDuringAWaitIsSentAfterTheAnswer)
{
    TestStage stage;
    HWND window = 0;
    Server server(Commands().Show(WithButton(100, "Order", "Save")).Show(WithButton(400, "Second", "Go")),
                  [&](const S_Event& event, Commands& commands) {
                      if (event.IsCloseRequest())
                          commands.CloseForm(event.form);
                      if (!event.IsClick(105))
                          return;
                      stage.Clock().Advance(1000);
                      // Posted and not sent, as SendMessage would hold up this handler until the
                      // window has dealt with the message, while the client waits for the
                      // handler's answer.
                      PostMessage(window, WM_SYSCOMMAND, SC_CLOSE, 0);
                      // Real time, in which the client can take the posted message out of its
                      // queue before the answer arrives.
                      std::this_thread::sleep_for(std::chrono::milliseconds(60));
                  });
    ClientRun run(server);
    window = Screen().Find(u"Second");
    SetWindowPos(window, 0, 450, 200, 0, 0, SWP_NOSIZE);
    Screen().Click("Save");
    EXPECT_FALSE(IsWindow(window));
}

// Two modal forms lie above an ordinary one. Only the one shown last takes input, and closing it
// hands the input to the one below, not straight to form 100.
TEST(Session, OnlyTheNewestMessageBoxTakesInput)
{
    TestStage stage;
    Server server(Commands()
                      .Show(Form(100, "Order"))
                      .Show(WithButton(400, "First", "A").Modal())
                      .Show(WithButton(500, "Second", "B").Modal()));
    ClientRun run(server);
    C_DeskFrontController& controller = run.Controller();
    const auto takesInput = [&](int32_t id) { return controller.FindForm(id)->TakesInput(); };
    EXPECT_TRUE(!takesInput(100) && !takesInput(400) && takesInput(500));
    // Windows that take no input can still be moved, and stay open.
    const auto drag = [&](int32_t id) {
        const CWnd* window = controller.FindForm(id)->GetFormWindow();
        const CRect before = window->WindowRect();
        Screen().Drag(POINT{before.left + 60, before.top + 12}, POINT{before.left + 60, before.top + 112});
        return window->WindowRect().top - before.top;
    };
    // The newest form follows the mouse by the full 100 pixels. Form 400 takes no input at this
    // point, and the same drag leaves it where it is.
    EXPECT_EQ(drag(500), 100);
    EXPECT_EQ(drag(400), 0);
    // The newest is closed first. After 500, form 400 is the current dialog and form 100 is still
    // blocked; after 400 no dialog is left, which gives -1, and form 100 takes input again.
    for (const int32_t id : {500, 400}) {
        C_Buffer form;
        form.WriteInt32(id);
        server.Send(Commands().Ask(COM_OOB_CloseDialog, id, form));
        controller.SendHeartbeat(true);
        Screen().Run();
        EXPECT_EQ(takesInput(100), id == 400);
        EXPECT_EQ(controller.GetOpenDialogs().GetCurrentDialogId(), id == 400 ? -1 : 400);
    }
}

TEST(Session, AFormCanBecomeModalAndModelessAgain)
{
    TestStage stage;
    Server server(Commands().Show(WithButton(100, "Order", "Save")).Show(WithButton(400, "Question", "Go").Modal()));
    ClientRun run(server);
    // Moved aside so that it does not cover the button Save, which has to be clicked in both
    // states.
    SetWindowPos(Screen().Find(u"Question"), 0, 450, 200, 0, 0, SWP_NOSIZE);
    // The first round sets what the form already is, and the state must hold. The other two switch
    // it off and on again.
    for (const bool waits : {true, false, true}) {
        server.Send(Commands().Change(sample::Update(400).Modal(waits)));
        run.Controller().SendHeartbeat(true);
        Screen().Run().Click("Save").Click("Go");
        // Both buttons are clicked in each round. While the question is modal, the click on Save
        // must leave no event, so the first one found is from 400; otherwise 100 comes first and
        // 400 second.
        for (const int32_t form : waits ? std::vector{400} : std::vector{100, 400})
            EXPECT_EQ(Next(server, COM_PB_Clicked).form, form);
    }
}

TEST(Session, AClickOnADisabledFormActivatesTheQuestion)
{
    TestStage stage;
    Server server(
        Commands()
            .Show(WithButton(100, "Order", "Save"))
            .Show(WithButton(500, "Other", "Go"))
            .Show(Form(400, "Question").Size(200, 60).Modal().Add(sample::MaskEdit(405).At(10, 10, 100, 21))));
    ClientRun run(server);
    const HWND field = run.WindowOf(405);
    SetWindowPos(GetAncestor(field, GA_ROOT), 0, 450, 200, 0, 0, SWP_NOSIZE);
    // The click on Save hits a disabled form. It must not take the focus from the field, so that
    // the "b" lands behind the "a".
    Screen().Click(field).Type(u"a").Click("Save").Type(u"b");
    SetActiveWindow(run.Host()); // the user clicks on the window's caption, or chooses it in a list of windows
    SetFocus(Screen().Find(u"Save"));
    Screen().Type(u"c");
    EXPECT_EQ(WindowText(field), u"abc") << "and goes on where he was";
    // Choosing another disabled window must also lead back to the question, not only choosing the
    // main window.
    SetActiveWindow(Screen().Find(u"Other"));
    EXPECT_EQ(GetActiveWindow(), GetAncestor(field, GA_ROOT));

    server.Send(Commands().Message(7, "", "Shall it go?", sample::MessageKind::YesNo));
    run.Controller().SendHeartbeat(true);
    // With the message box open even the field of the question is disabled, so the clicks change
    // nothing and N still reaches the box. The answer has two sevens: the number of the request
    // and IDNO.
    Screen().Run().Click(field).Click("Save").Click("Save").Key('N');
    EXPECT_EQ(Next(server, COM_OOB_Returns_int).numbers, (std::vector<int64_t>{7, 7}));
}

TEST(Session, TheFocusReturnsAfterAMessageBox)
{
    TestStage stage;
    // Two fields per form, with ids 5 and 6 above that of the form, so that "where the user was"
    // and "where the server wants him" are different windows.
    const auto form = [](int32_t id) {
        return Form(id, "Order")
            .Size(200, 100)
            .Add(sample::MaskEdit(id + 5).At(10, 10, 100, 21))
            .Add(sample::MaskEdit(id + 6).At(10, 40, 100, 21));
    };
    Server server(Commands().Show(form(100)).Show(form(400)));
    ClientRun run(server);
    SetWindowPos(run.Controller().FindForm(400)->GetFormWindow()->m_hWnd, 0, 450, 200, 0, 0, SWP_NOSIZE);
    // Form 400 has a window of its own and form 100 lies in the main window; the focus has to
    // return in both.
    for (const int32_t id : {400, 100}) {
        SCOPED_TRACE(id);
        const HWND first = run.WindowOf(id + 5);
        const HWND second = run.WindowOf(id + 6);
        // Leaves no box behind: the question is fetched and shown, then Y answers it. What the
        // caller checks next is the state after the box.
        const auto answer = [&](const Commands& question) {
            server.Send(question);
            run.Controller().SendHeartbeat(true);
            Screen().Run().Key('Y');
        };
        SetWindowText(first, u"");
        Screen().Click(first).Type(u"a");
        answer(Commands().Message(7, "", "Shall it go?", sample::MessageKind::YesNo));
        Screen().Type(u"b");
        EXPECT_EQ(WindowText(first), u"ab");
        // The change of focus comes before the question in the same package. The box takes the
        // focus at once, so the wish has to be remembered until the answer and then beats the
        // field used last.
        answer(Commands()
                   .Change(sample::Update(id).Focus(id + 6))
                   .Message(8, "", "Shall it go?", sample::MessageKind::YesNo));
        EXPECT_EQ(GetFocus(), second) << "where the server wants the user to go on";
    }
}

TEST(Session, FormsAreEnabledAfterTheLastMessageBox)
{
    TestStage stage;
    Server server(Commands().Show(WithButton(100, "Order", "Save")));
    ClientRun run(server);
    // The boxes lie on top of each other and have different buttons, so a caption is enough to say
    // which one is answered.
    for (const auto& [request, kind] :
         {std::pair{7, sample::MessageKind::YesNo}, {8, sample::MessageKind::Information}}) {
        server.Send(Commands().Message(request, "Order", "Shall it go?", kind));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    }
    // OK closes the newer box only. The click on Save must have no effect, since the older
    // question is still open.
    Screen().Click("OK").Click("Save");
    EXPECT_FALSE(run.Controller().FindForm(100)->TakesInput());
    Screen().Click("Yes");
    EXPECT_TRUE(run.Controller().FindForm(100)->TakesInput());
}

TEST(Session, NewAndClosingFormsLeaveTheFocusInTheMessageBox)
{
    TestStage stage;
    Server server(Commands().Show(WithButton(100, "Order", "Save")));
    ClientRun run(server);
    const auto say = [&](Commands commands) {
        server.Send(std::move(commands));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    };
    C_Buffer second;
    second.WriteInt32(400);
    // Form 400 is the one in use when the question comes, and it is closed below while the box is
    // still open. The client must then not try to return to it.
    say(Commands().Show(WithButton(400, "Second", "Go").ForgetsFocus()));
    Screen().Click("Go");
    say(Commands().Message(7, "", "Shall it go?", sample::MessageKind::YesNo));
    SetActiveWindow(Screen().Find(u"Second")); // the user chooses it in a list of windows
    // The caption still has the & that marks its letter, as the text of the window is compared and
    // not what is drawn.
    EXPECT_EQ(WindowText(GetFocus()), u"&Yes");
    say(Commands().Show(WithButton(500, "Third", "Stop")));
    EXPECT_EQ(WindowText(GetFocus()), u"&Yes");
    EXPECT_FALSE(run.Controller().FindForm(500)->TakesInput());
    say(Commands().Ask(COM_OOB_CloseDialog, 8, second));
    Screen().Key('Y');
    // Form 400 is gone by now, so the form that came during the question becomes active and takes
    // input for the first time.
    EXPECT_EQ(GetActiveWindow(), Screen().Find(u"Third"));
    EXPECT_TRUE(run.Controller().FindForm(500)->TakesInput());
}

TEST(Session, MenusAndHiddenWorkFormsDoNotMoveTheFocus)
{
    TestStage stage;
    Server server(Commands()
                      .Show(Form(100, "Order").Add(sample::MaskEdit(105).At(10, 200, 100, 21)))
                      .Show(WithButton(400, "Second", "Go")));
    ClientRun run(server);
    const HWND field = run.WindowOf(105);
    SetWindowPos(Screen().Find(u"Second"), 0, 450, 200, 0, 0, SWP_NOSIZE);
    // The second form is used just before the field, which makes it the likely target if the
    // client gave the focus to the wrong window after the menu.
    Screen().Click("Go").Click(field);
    server.Send(Commands().Show(Form(500, "Work").With(Form::kNeverSeen)).Popup(7, {{3, "&Yes"}}));
    // Arranged before the heartbeat, since the menu opens during that exchange and needs someone
    // to close it. Escape does so without a choice.
    Screen().Later([&run] {
        EXPECT_EQ(GetForegroundWindow(), run.Host());
        POINT mouse;
        GetCursorPos(&mouse);
        EXPECT_FALSE(IsChild(run.Host(), WindowFromPoint({mouse.x + 5, mouse.y + 5}))) << "the menu opens there";
        Screen().Key(VK_ESCAPE);
    });
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_EQ(GetFocus(), field);
}

TEST(Session, ClosingAFormActivatesTheOneUsedBefore)
{
    TestStage stage;
    Server server(Commands().Show(WithButton(100, "Order", "Save")).Show(WithButton(400, "Second", "Go")));
    ClientRun run(server);
    const auto answer = [&](Commands commands) {
        server.Send(std::move(commands));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    };
    // First part: the box belongs to the time when the second form was in use, so this one and not
    // the main window must be active after OK.
    Screen().Click("Go");
    answer(Commands().Message(7, "Second", "Shall it go?", static_cast<sample::MessageKind>(0x40)));
    Screen().Click("OK");
    EXPECT_EQ(GetActiveWindow(), Screen().Find(u"Second"));
    // Now the main window is used last. A third form opens and closes again, and the activation
    // must go back to the main window.
    Screen().Wait(100).Click("Save").Wait(100);
    answer(Commands().Show(WithButton(500, "Third", "Stop")));
    EXPECT_EQ(GetActiveWindow(), Screen().Find(u"Third"));
    C_Buffer form;
    form.WriteInt32(500);
    answer(Commands().Ask(COM_OOB_CloseDialog, 9, form));
    EXPECT_EQ(GetActiveWindow(), run.Host());

    SetWindowPos(Screen().Find(u"Second"), 0, 450, 200, 0, 0, SWP_NOSIZE);
    Screen().Click("Go").Wait(100);
    // The third form is modal this time. The click on Save meets a disabled form and must not
    // count as use, so the second form stays the last one used.
    answer(Commands().Show(WithButton(500, "Third", "Stop").Modal()));
    SetWindowPos(Screen().Find(u"Third"), 0, 450, 400, 0, 0, SWP_NOSIZE);
    Screen().Wait(100).Click("Save");
    answer(Commands().Ask(COM_OOB_CloseDialog, 9, form));
    EXPECT_EQ(GetActiveWindow(), Screen().Find(u"Second")) << "a form that waited was not where he was";
}

TEST(Session, ClosingTheClientAsksToCloseItsForms)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Order")));
    // The client starts and is destroyed at once. The server lives longer, so its events can still
    // be read afterwards.
    std::make_unique<ClientRun>(server).reset();
    EXPECT_EQ(Next(server, COM_RequestCloseDialog).form, 100);
}

TEST(Session, AClickElsewhereClosesContainersThatNeedTheFocus)
{
    TestStage stage;
    // Field 301 lies inside the container 300, field 302 outside it. The container asks to be
    // hidden when the user goes elsewhere.
    const Form form = Form(100, "Order")
                          .Add(sample::Panel(300).At(0, 0, 200, 100).With(sample::Panel::kHidesWhenLeft))
                          .Add(sample::MaskEdit(301).At(10, 10, 100, 21).In(300))
                          .Add(sample::MaskEdit(302).At(10, 150, 100, 21));
    Server server(Commands().Show(form));
    ClientRun run(server);
    // Gives the mouse message to the frame's filter directly, as the message loop would do before
    // delivery. The window itself does not get it, so the filter alone has to notice the click.
    const auto press = [&run](int32_t id) {
        const HWND window = run.WindowOf(id);
        MSG message{};
        message.hwnd = window;
        message.message = WM_LBUTTONDOWN;
        run.Frame().FilterMessage(message);
        Screen().Run();
    };
    Screen().Click(run.WindowOf(301));
    press(301);
    // A press inside the container must cause no request. Next finds none and returns the event
    // with code -1.
    EXPECT_EQ(Next(server, COM_RequestHideElement).code, -1);
    press(302);
    EXPECT_EQ(Next(server, COM_RequestHideElement).element, 300);
}

// --- A runtime on this machine --------------------------------------------------------------------------------------

int ConnectTo(uint16_t port)
{
    // Closed on exec, because one of the tests starts a real process. If that inherited the
    // socket, the connection would stay open after this side has closed it.
    const int end = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return connect(end, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 ? end : -1;
}

// Plays the runtime program that the client starts: it connects back, and a sample server communicates through it.
class Runtime
{
public:
    // Only a reference is kept, so the server has to be declared before the runtime and outlive
    // it, as in the tests below.
    explicit Runtime(const Server& server)
        : mServer(server)
    {
    }
    // The order matters. End() wakes the threads out of recv, then they are joined, and only then
    // are the sockets closed; a descriptor closed earlier could be given out again while a thread
    // still reads from it.
    ~Runtime()
    {
        End();
        for (std::thread& thread : mThreads)
            thread.join();
        for (const int end : mEnds)
            close(end);
    }

    // Takes the place of starting a program. The port is read from the arguments, for example 5000
    // from "-port=5000", and two connections are made: the first to the client, the second to the
    // sample server. Without such an argument it returns false, but HowStarted() still tells what
    // was asked for.
    bool Start(const ProgramStart& start)
    {
        mStart = start;
        constexpr std::u16string_view kPort = u"-port=";
        for (const std::u16string& argument : start.arguments)
            if (argument.starts_with(kPort))
                mEnds = {ConnectTo(static_cast<uint16_t>(ParseInt(std::u16string_view(argument).substr(kPort.size())))),
                         ConnectTo(mServer.GetPort())};
        if (mEnds.size() != 2)
            return false;
        // One thread for each direction, as both sides may send at any time and recv blocks.
        mThreads.emplace_back(Carry, mEnds[0], mEnds[1]);
        mThreads.emplace_back(Carry, mEnds[1], mEnds[0]);
        return true;
    }
    // Cuts both connections but keeps the descriptors, which the threads may still be using. A
    // test can call it to play a runtime that dies; the destructor then calls it once more.
    void End()
    {
        for (const int end : mEnds)
            shutdown(end, SHUT_RDWR);
    }
    const ProgramStart& HowStarted() const { return mStart; }

private:
    // Copies bytes until the sender ends or a call fails, without looking at packages. Closing
    // only the writing half passes the end on to the other side, while the opposite direction can
    // still run.
    static void Carry(int from, int to)
    {
        char bytes[4096];
        for (ssize_t count; (count = recv(from, bytes, sizeof bytes, 0)) > 0;)
            if (send(to, bytes, static_cast<size_t>(count), MSG_NOSIGNAL) != count)
                break;
        shutdown(to, SHUT_WR);
    }

    const Server& mServer;
    ProgramStart mStart;
    std::vector<int> mEnds;
    std::vector<std::thread> mThreads;
};

TEST(Session, StartsARuntimeWhichConnectsBack)
{
    TestStage stage;
    Server server(Commands().Show(WithButton(100, "Order", "Save")));
    // Declared after the server and before the client, so that at the end the client goes first,
    // then the runtime that carries its bytes, then the server.
    Runtime runtime(server);
    SetProgramStarter([&](const ProgramStart& start) { return runtime.Start(start); });
    ClientRun run(u"-nosharedmem -apx=orders");
    ASSERT_TRUE(run.HasStarted());
    EXPECT_TRUE(runtime.HowStarted().program.ends_with(u"QuarnMendroPE.exe"));
    EXPECT_EQ(runtime.HowStarted().arguments[0], u"-hbdelay=50");
    Screen().Click("Save");
    // The click has gone through both connections of the runtime to get here, which proves that it
    // carries the client's side to the server.
    EXPECT_EQ(Next(server, COM_PB_Clicked).element, 105);

    UINT buttons = 0;
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU&, const C_StringU&, UINT style) {
        buttons = style;
        return IDOK;
    });
    // The runtime dies while the client is running. The client notices it at the next exchange,
    // and the long wait covers what it tries before it gives up and tells the user.
    runtime.End();
    Screen().Click("Save").Wait(20'000);
    SetMessageHandler(former);
    EXPECT_EQ(buttons, UINT{MB_ICONERROR | MB_OK}) << "no question whether to restart it";
    EXPECT_TRUE(runtime.HowStarted().program.ends_with(u"QuarnMendroPE.exe")) << "and it is not done";
    EXPECT_TRUE(run.Frame().IsOffline());
}

TEST(Session, AFileCanNameTheRuntime)
{
    TestStage stage;
    // The process id in the name keeps test programs that run at the same time from using each
    // other's file.
    const std::string list = std::filesystem::temp_directory_path() / ("programs-" + std::to_string(getpid()));
    std::ofstream(list) << "C:\\Shop\\Runtime.exe\r\n\r\n\r\n\r\n";
    Server server(Commands().Show(WithButton(100, "Order", "Save")));
    Runtime runtime(server);
    SetProgramStarter([&](const ProgramStart& start) { return runtime.Start(start); });
    // The path is put in quotes inside the command line, so that it stays one argument even with a
    // space in it.
    ClientRun run(C_StringA("-nosharedmem -apx=orders -crgb=\"" + list + "\"").ToStringU());
    EXPECT_TRUE(runtime.HowStarted().program.ends_with(u"Runtime.exe"));
    std::filesystem::remove(list);
}

TEST(Session, StartsTheRuntimeOfItsInstallation)
{
    TestStage stage;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("installation-" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    // An empty folder would not do: the client is to find the program file in its installation. It
    // is never run, since the starter below takes over.
    std::ofstream(folder / "QuarnMendroPE.exe") << "program";
    // The client works with paths in the Windows form, so the folder of this machine is translated
    // before it is used as the installation and in the checks.
    const std::u16string installation = platform::UnmapPath(folder.string());
    SetInstallationDirectory(C_StringU(installation));
    Server server(Commands().Show(WithButton(100, "Order", "Save")));
    Runtime runtime(server);
    SetProgramStarter([&](const ProgramStart& start) { return runtime.Start(start); });
    const ClientRun run(u"-apx=orders");
    // The directory is a setting for the whole program. It is reset before the checks so that
    // later tests do not inherit it.
    SetInstallationDirectory({});
    EXPECT_TRUE(run.HasStarted());
    // Compared as UTF-8, which makes a failure readable in the output.
    EXPECT_EQ(Utf8FromWide(runtime.HowStarted().program), Utf8FromWide(installation + u"\\QuarnMendroPE.exe"));
    EXPECT_TRUE(std::ranges::any_of(runtime.HowStarted().arguments, [&](const std::u16string& argument) {
        return argument.starts_with(u"-Quarndir=" + installation);
    }));
    std::filesystem::remove_all(folder);
}

TEST(Session, WaitsForARuntimeThatTakesItsTime)
{
    TestStage stage;
    // An empty starter removes the one that an earlier test may have set; it would refer to a
    // runtime that no longer exists.
    SetProgramStarter({}); // so that there is a process
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("runtime-" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    const std::filesystem::path program = folder / "runtime", started = folder / "runtime.started";
    // The script writes its arguments to a side file and renames it, so that whoever waits for
    // "runtime.started" finds it complete. Then it stays alive for as long as its own file exists.
    std::ofstream(program) << "#!/bin/sh\n"
                              "echo \"$@\" > \"$0.part\" && mv \"$0.part\" \"$0.started\"\n"
                              "while [ -e \"$0\" ]; do sleep 0.1; done\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    std::ofstream(folder / "list") << Utf8FromWide(platform::UnmapPath(program.string())) << "\n\n\n\n";

    Server server(Commands().Show(WithButton(100, "Order", "Save")));
    Runtime runtime(server);
    // Does the connecting for the script, on a thread of its own because the client's constructor
    // is waiting meanwhile. It waits up to 5 seconds for the process and then 200 ms more, so the
    // client sees a running program that has not connected yet. Declared after the runtime, it is
    // joined before that is destroyed.
    std::jthread loading([&] {
        for (int i = 0; i < 500 && !std::filesystem::exists(started); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        ProgramStart start;
        std::ifstream file(started);
        // Splits at spaces, which is enough here, since only the argument with the port matters to
        // Start.
        for (std::string word; file >> word;)
            start.arguments.emplace_back(word.begin(), word.end());
        runtime.Start(start);
    });
    {
        const std::string list = (folder / "list").string();
        ClientRun run(C_StringA("-nosharedmem -apx=orders -crgb=\"" + list + "\"").ToStringU());
        EXPECT_TRUE(run.HasStarted());
        EXPECT_TRUE(Screen().Find(u"Save"));
    }
    // Comes after the client has ended, and also ends the script: its loop stops once its own file
    // is gone.
    std::filesystem::remove_all(folder);
}

} // namespace sessions_test
