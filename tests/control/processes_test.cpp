// Parallel processes of one application: each has a thread, windows and a server of its own.

#include "tests/client_run.h"
#include "tests/free_port.h"

#include "comm/commands.h"
#include "control/processes/registry.h"
#include "diagnostics/html_trace.h"
#include "forms/windows/form_base.h"

#include "sample/elements/process_panel.h"
#include "sample/processes.h"

#include "platform/dialog/dialog.h"
#include "platform/display/display.h"
#include "platform/system/paths.h"
#include "platform/testing/answers.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <initializer_list>
#include <optional>
#include <semaphore>
#include <string>
#include <string_view>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Label;
using sample::Panel;
using sample::ProcessPanel;
using sample::PushButton;
using sample::S_Event;
using sample::Server;
using sample::Update;

namespace processes_test {

// Skips events until one with this code comes, and returns an event with code -1 when none does.
// Skipped events are lost, so a test must ask for events in the order in which they are expected.
S_Event Next(Server& server, int32_t code)
{
    S_Event event;
    do
        event = server.NextEvent(2000);
    while (event.code != -1 && event.code != code);
    return event;
}

// Searches depth first and tests a window before its children, but not the parent itself. Ids can
// occur in several windows, and the first match wins. Returns 0 when there is none.
HWND FindElementWindow(HWND parent, int32_t id)
{
    for (HWND part = platform::GetWindow(parent, GW_CHILD); part; part = platform::GetWindow(part, GW_HWNDNEXT)) {
        if (platform::GetDlgCtrlID(part) == id)
            return part;
        if (const HWND inside = FindElementWindow(part, id))
            return inside;
    }
    return 0;
}

// The button gets the id of the form plus 5, so form 200 has button 205. The tests rely on this
// when they check who was clicked.
Commands FormWithButton(int32_t id, const char* caption, const char* button)
{
    return Commands().Show(Form(id, caption).Size(180, 100).Add(PushButton(id + 5, button).At(10, 10, 80, 24)));
}

// The form of the first process has two panels for the forms of others.
Form Desk()
{
    // The panels have the ids 110 and 111, so process 1 or 2 can get the panel 109 + id.
    return Form(100, "Desk")
        .Size(400, 300)
        .Add(PushButton(105, "Order").At(10, 10, 80, 24))
        .Add(ProcessPanel(110).At(10, 50, 180, 200))
        .Add(ProcessPanel(111).At(200, 50, 180, 200));
}

// Returns the number of the process, or 0 when it could not be started.
int32_t Start(Server& desk, ClientRun& run, const Server& process, int32_t id, const char* parameters = "")
{
    constexpr int32_t kStart = 10;
    Commands commands;
    // The parameters are put directly behind the start text, so they must begin with a space.
    sample::StartProcess(commands, kStart, id, process.GetStartText() + parameters);
    desk.Send(std::move(commands));
    // The server can't reach the client by itself: its commands lie ready until the client asks.
    // The heartbeat makes it ask now. Tests do the same after each command of the first server
    // that should take effect at once.
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    return Next(desk, COM_OOB_Returns_C_Buffer).GetAnswer();
}

TEST(Processes, ShowFormsInPanelsOfTheMainOne)
{
    TestStage stage;
    Server first(FormWithButton(200, "Stock", "Count"));
    Server second(FormWithButton(300, "Letters", "Write"));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);

    int32_t id = 0;
    for (const Server* process : {&first, &second}) {
        ++id;
        ASSERT_EQ(Start(desk, run, *process, id), id);
        desk.Send(Commands().Change(Update(100).Set(109 + id, ProcessPanel::Process(id))));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    }
    // The process of the desk runs in the thread of the test and is not counted.
    EXPECT_EQ(CountLiveMPFThreads(), 2);
    Screen().Click("Count");
    EXPECT_EQ(Next(first, COM_PB_Clicked).element, 205);
    Screen().Click("Write");
    EXPECT_EQ(Next(second, COM_PB_Clicked).element, 305);
    Screen().Click("Order");
    EXPECT_EQ(Next(desk, COM_PB_Clicked).element, 105);

    // The server of the first one stands in its debugger.
    first.Send(Commands().Raw(COM_DebuggerBreak));
    // The click makes the client send a request that gets no answer while the server stands in its
    // debugger. The wait gives the client time to notice and to mark the panel.
    Screen().Click("Count").Wait(3000);
    CRect panel;
    GetWindowRect(run.WindowOf(110), &panel);
    const CPoint middle = panel.CenterPoint();
    // Takes the middle of each side, two pixels inside the edge. The right and bottom of a
    // rectangle lie just outside it: for a panel from 0 to 180, the last column is 179, and 177 is
    // as far inside as 2 is on the left.
    for (const CPoint& side : {CPoint(panel.left + 2, middle.y), CPoint(panel.right - 3, middle.y),
                               CPoint(middle.x, panel.top + 2), CPoint(middle.x, panel.bottom - 3)})
        EXPECT_EQ(Screen().Pixel(side), RGB(255, 0, 0)) << side.x << ' ' << side.y;
}

TEST(Processes, AreInTheReportOfRequests)
{
    TestStage stage;
    // The process id keeps test runs at the same time from writing to the same report.
    const std::string base = std::filesystem::temp_directory_path() / ("requests-" + std::to_string(getpid()));
    SetHtmlTraceBase(C_StringU(platform::UnmapPath(base)));
    // The idle event travels with the first form, so that the report has a line from a process
    // other than the first one.
    Server stock(FormWithButton(200, "Stock", "Count").Raw(COM_InputIdle), [](const S_Event& event, Commands& answer) {
        if (sample::IsCall(event))
            sample::AnswerCall(answer, "5");
    });
    Server desk(Commands().Show(Desk()));
    {
        // The run lives in a block of its own, so that the client has ended before its report is
        // read.
        ClientRun run(desk);
        ASSERT_EQ(Start(desk, run, stock, 1), 1);
        // The first call succeeds and the second has no target. The report must show them in this
        // order.
        for (const auto& [process, result] : {std::pair{1, "5"}, {7, ""}}) { // there is no process 7
            Commands call;
            sample::CallProcess(call, 11, process, "count");
            desk.Send(std::move(call));
            run.Controller().SendHeartbeat(true);
            Screen().Run();
            EXPECT_EQ(sample::GetCallText(Next(desk, COM_OOB_Returns_C_Buffer)), result);
        }
    }
    // The trace is global and would go on in the tests that follow.
    g_IsHtmlTraceOn = false;
    std::ifstream file(base + ".requests.html");
    const std::string text(std::istreambuf_iterator<char>(file), {});
    EXPECT_NE(text.find("COM_OOB_MPFProcess_Create: 1 created"), text.npos);
    EXPECT_NE(text.find("MPF Process 1 received InputIdle Event."), text.npos);
    // When the call is missing, find returns npos, and substr would throw for it. The limit turns
    // this into an empty text, for which the next check fails in the normal way.
    const std::string call = text.substr(std::min(text.find("'COM_OOB_MPFProcess_Call'"), text.size()));
    EXPECT_LT(call.find("synchronous Process"), call.find("CALL SUCCEEDED")) << call;
    EXPECT_LT(call.find("CALL SUCCEEDED"), call.find("Target MPFID 7 is not valid")) << call;
    for (const char* ending : {".requests.html", ".trace.html"})
        std::filesystem::remove(base + ending);
}

TEST(Processes, GetTheFocusWhenTheNextFormHasNoOtherField)
{
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"));
    // The desk has no form yet, so the process is already running when the first form with a panel
    // for it appears.
    Server desk{Commands()};
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    // The panel names process 1 from the beginning, in contrast to the tests that set it with a
    // later update.
    desk.Send(Commands().Show(Form(100, "Desk").Size(400, 300).Add(ProcessPanel(110, 1).At(10, 50, 180, 200))));
    run.Controller().SendHeartbeat(true);
    // The space bar presses the button that has the focus. A click event from 205 thus proves
    // where the focus was, without a mouse click that would move it there.
    Screen().Run().Key(VK_SPACE);
    EXPECT_EQ(Next(other, COM_PB_Clicked).element, 205);
}

TEST(Processes, GetTheFocusWhenTheFormHasNoOtherField)
{
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"));
    Server desk(Commands().Show(Form(100, "Desk").Size(400, 300).Add(ProcessPanel(110).At(10, 50, 180, 200))));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    // The process has been started, but no panel shows it yet, so its button must not have taken
    // the focus.
    EXPECT_TRUE(IsWindowVisible(platform::GetFocus())) << "nobody types into what has no place yet";
    desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(1))));
    run.Controller().SendHeartbeat(true);
    Screen().Run().Key(VK_SPACE);
    EXPECT_EQ(Next(other, COM_PB_Clicked).element, 205);
    // Takes the focus out of the form, and then activates the form the way the client does it. As
    // there is one field in all, the Tab key must lead back to the same button.
    platform::SetFocus(run.Host());
    dynamic_cast<C_Fe_FormBase&>(*run.Controller().FindForm(100)).SetActiveForm();
    Screen().Run().Key(VK_TAB).Key(VK_SPACE);
    EXPECT_EQ(Next(other, COM_PB_Clicked).element, 205);
}

TEST(Processes, GetTheFocusFromTheOneThatTheyReplace)
{
    TestStage stage;
    Server first(FormWithButton(200, "Stock", "Count"));
    Server second(FormWithButton(300, "Letters", "Write"));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, first, 1), 1);
    ASSERT_EQ(Start(desk, run, second, 2), 2);
    // Puts another process into the same panel, or none with 0.
    const auto show = [&](int32_t process) {
        desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(process))));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    };
    show(1);
    // A real click gives the first process the focus, which the second one must take over when it
    // replaces it.
    Screen().Click("Count");
    EXPECT_EQ(Next(first, COM_PB_Clicked).element, 205);
    show(2);
    Screen().Key(VK_SPACE);
    EXPECT_EQ(Next(second, COM_PB_Clicked).element, 305);
    // The panel is empty in between, so the focus has to go elsewhere and then find its way back
    // into the process.
    show(0);
    show(1);
    Screen().Key(VK_SPACE);
    EXPECT_EQ(Next(first, COM_PB_Clicked).element, 205);
}

TEST(Processes, GetTheFocusInTheFirstFieldOrBackwardsInTheLastOne)
{
    TestStage stage;
    Server other(Commands().Show(Form(200, "Stock")
                                     .Size(180, 100)
                                     .Add(PushButton(205, "Count").At(10, 10, 80, 24))
                                     .Add(PushButton(206, "Fill").At(10, 40, 80, 24))));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(1))));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    // Forwards from the button of the desk, the first stop is 205. Backwards the order wraps round
    // to the end, where the empty panel 111 is passed over, and enters the process at its last
    // button, 206.
    for (const bool backwards : {false, true}) {
        // The space bar of the round before has left the focus in the other process, so each round
        // starts from the desk again.
        SetFocus(run.WindowOf(105));
        backwards ? Screen().Key(VK_TAB, {VK_SHIFT}) : Screen().Key(VK_TAB);
        Screen().Key(VK_SPACE);
        EXPECT_EQ(Next(other, COM_PB_Clicked).element, backwards ? 206 : 205);
    }
}

// The user can't close a form in a panel. So it must not block other windows, even if it is modal.
TEST(Processes, AModalFormInAPanelBlocksNoOtherWindow)
{
    TestStage stage;
    const Form stock = Form(200, "Stock").Modal().Size(180, 100).Add(PushButton(205, "Count").At(10, 10, 80, 24));
    // The modal form is shown first, so that the second one has to work while the modal one is
    // open.
    Server other(
        Commands().Show(stock).Show(Form(300, "Shelf").Size(180, 100).Add(PushButton(305, "Fill").At(10, 10, 80, 24))));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    // If the modal form blocked the other one, this click would not reach button 305.
    Screen().Click("Fill");
    EXPECT_EQ(Next(other, COM_PB_Clicked).element, 305);
}

// The forms fill the panel again when its size changes.
TEST(Processes, FormsInPanelsKeepThePlaceThatTheServerGave)
{
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(1))));
    run.Controller().SendHeartbeat(true);
    Screen().Run();

    const auto placeInPanel = [&run] {
        const HWND panel = run.WindowOf(110);
        CRect form;
        // The form is two levels above its button. Its rectangle is in screen coordinates, which
        // the next call turns into those of the panel.
        GetWindowRect(GetParent(GetParent(Screen().Find(u"Count"))), &form);
        MapWindowPoints(0, panel, &form);
        return form;
    };
    // Without a place from the server, the form fills the panel, which the desk has made 180 by
    // 200.
    EXPECT_EQ(placeInPanel(), CRect(0, 0, 180, 200));
    // The place is given as position and size, while CRect has corners: 20 + 120 = 140 and 30 + 90
    // = 120.
    other.Send(Commands().Change(Update(200).PlaceForm(20, 30, 120, 90)));
    // No heartbeat is forced for this server, so the wait must be long enough for the process to
    // send its own.
    Screen().Wait(2500);
    EXPECT_EQ(placeInPanel(), CRect(20, 30, 140, 120));
    // The new size of the panel, 150 by 100, replaces the place that the server of the form had
    // given.
    desk.Send(Commands().Change(Update(100).Place(110, 10, 50, 150, 100)));
    run.Controller().SendHeartbeat(true);
    Screen().Wait(100);
    EXPECT_EQ(placeInPanel(), CRect(0, 0, 150, 100));
}

// The server that starts a process can send notes to the server of that process.
TEST(Processes, PassNotesToTheirServers)
{
    constexpr int32_t kStart = 10;
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    const std::string notes[] = {"Room 7", "In a hurry"};
    Commands commands;
    sample::StartProcess(commands, kStart, 1, other.GetStartText(), notes);
    desk.Send(std::move(commands));
    run.Controller().SendHeartbeat(true);
    Screen().Run();

    const auto packages = other.GetPackages();
    // Stops the test here, since the second package is read below.
    ASSERT_GE(packages.size(), 2u);
    C_Buffer list;
    // Builds the list as it is expected in the package: the count first, then the texts.
    list.WriteInt32(2);
    for (const std::string& note : notes)
        list.WriteStringA(note.c_str());
    // The header belongs to this buffer alone. The package contains the fields in the midst of
    // others, so just their bytes are searched for.
    const auto notesAsSent = list.GetBytes().subspan(C_Buffer::kHeader);
    const auto received = packages[1].body.GetBytes();
    EXPECT_NE(std::search(received.begin(), received.end(), notesAsSent.begin(), notesAsSent.end()), received.end());
}

TEST(Processes, AnswerAtOnceWhetherTheyClose)
{
    constexpr int32_t kClose = 20, kPatience = 30;
    for (const bool closes : {false, true}) {
        TestStage stage;
        // The server either agrees to the close request or shows a form with a question in place
        // of an answer, as a program with unsaved data would.
        Server other(FormWithButton(200, "Stock", "Count"), [closes](const S_Event& event, Commands& commands) {
            if (event.IsCloseRequest())
                closes ? commands.CloseClient() : commands.Show(Form(300, "Save?").Size(100, 50));
        });
        Server desk(Commands().Show(Desk()));
        ClientRun run(desk);
        ASSERT_EQ(Start(desk, run, other, 1), 1);
        Commands commands;
        sample::CloseProcess(commands, kClose, 1, kPatience);
        desk.Send(std::move(commands));
        run.Controller().SendHeartbeat(true);
        const DWORD start = platform::GetTickCount();
        S_Event answer = desk.NextEvent();
        // Events other than the answer are dropped. The limit of ten seconds ends the loop if no
        // answer comes. The unsigned difference stays right even when the tick count wraps round
        // to zero.
        while (answer.code != COM_OOB_Returns_int && platform::GetTickCount() - start < 10000) {
            Screen().Wait(100);
            answer = desk.NextEvent();
        }
        // The answer is 1 if the process closes and 0 if it doesn't.
        EXPECT_TRUE(answer.IsAnswer(kClose, closes));
        // Checked just for the process that stays, because the thread of one that closes may need
        // some more time to end.
        EXPECT_TRUE(closes || CountLiveMPFThreads() == 1);
    }
}

// A process can give its caller a handle in place of a result. The caller goes on, and fetches the result later.
TEST(Processes, TellTheirStateAndLateResults)
{
    constexpr int32_t kHandle = 77, kNoSuch = 78, kEnd = -1, kRequest = 30, kPatience = 60'000;
    // These come first in the answer to a wait and tell why it has ended. The number of the
    // process or the result follows.
    constexpr int32_t kStateChanged = 0x10000, kHasResult = 0x40000;
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"), [](const S_Event& event, Commands& commands) {
        if (!sample::IsCall(event))
            return;
        C_Buffer fields;
        // The empty blob stands where the result would be, and the handle after it tells the
        // caller to fetch the result later.
        fields.WriteBlob(C_Buffer());
        fields.WriteInt32(kHandle);
        commands.Ask(COM_OOB_MPFProcess_CallResult, 1, fields);
    });
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    const auto send = [&](int32_t code, std::initializer_list<int32_t> numbers) {
        C_Buffer fields;
        for (const int32_t number : numbers)
            fields.WriteInt32(number);
        // All questions have the same number here, so the answer to one must be heard before the
        // next is sent.
        desk.Send(Commands().Ask(code, kRequest, fields));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    };
    const auto hear = [&] {
        C_Buffer answer = Next(desk, COM_OOB_Returns_C_Buffer).GetAnswerRecord();
        std::vector<int32_t> numbers;
        // Reads until the buffer has no more numbers, so an answer without fields gives an empty
        // list.
        for (int32_t number = 0; answer.ReadInt32(number);)
            numbers.push_back(number);
        return numbers;
    };
    using Numbers = std::vector<int32_t>;
    constexpr auto kUnknown = C_MPFEventController::kUnknown, kIdle = C_MPFEventController::kIdle;
    send(COM_OOB_MPFProcess_GetStateV1, {1, 7, kEnd});
    // The states come in the order of the processes asked for. There is no process 7, which is no
    // error but a state of its own.
    EXPECT_EQ(hear(), (Numbers{kIdle, kUnknown}));
    // The fields are the patience, the count of processes, their numbers, and last a handle or 0.
    // Here {60000, 1, 1, 0} waits for one process, which is number 1. Below, a count of 0 is
    // followed directly by the handle.
    send(COM_OOB_MPFProcess_GetWaitJob, {kPatience, 1, 1, 0}); // until the only process 1 has nothing to do
    Screen().Wait(1000);
    EXPECT_EQ(hear(), (Numbers{kStateChanged, 1}));
    send(COM_OOB_MPFProcess_GetWaitJob, {3000, 0, 0}); // for calls, of which none comes
    Screen().Wait(2000);
    // Two of the three seconds have passed, so there must be no answer yet. After two more the
    // patience has run out, and the answer has no numbers.
    EXPECT_EQ(desk.NextEvent().code, -1);
    Screen().Wait(2000);
    EXPECT_EQ(hear(), Numbers());

    Commands call;
    sample::CallProcess(call, kRequest, 1, "count");
    desk.Send(std::move(call));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    // Takes the answer with the handle out of the queue, since the next check would read it
    // otherwise.
    hear();
    // A handle with a result to come is answered with 0, and an unknown one with its own number.
    // As in the question for states, -1 ends the list.
    send(COM_OOB_MPFProcess_CallHandleState, {kHandle, kNoSuch, kEnd});
    EXPECT_EQ(hear(), (Numbers{0, kNoSuch})) << "0 stands for a result that is still to come";
    send(COM_OOB_MPFProcess_GetWaitJob, {kPatience, 0, kHandle});
    Screen().Wait(5000);
    // The server has not set a result yet and the patience is far from over, so no numbers may
    // come.
    EXPECT_EQ(hear(), Numbers());

    C_Buffer count, result;
    count.WriteInt32(12);
    // The fields stand in the order of the first answer to the call: the result as a blob, then
    // its handle.
    result.WriteBlob(count);
    result.WriteInt32(kHandle);
    other.Send(Commands().Ask(COM_OOB_MPFProcess_CallReturnValueSet, 2, result));
    Screen().Wait(5000);
    const auto hearResult = [&] {
        C_Buffer answer = Next(desk, COM_OOB_Returns_C_Buffer).GetAnswerRecord();
        // The flag must be read first, as the result lies behind it. A missing field reads as 0
        // and so fails the checks.
        EXPECT_EQ(answer.ReadInt32Or(0), kHasResult);
        C_Buffer late;
        answer.ReadSubBuffer(late);
        return late.ReadInt32Or(0);
    };
    EXPECT_EQ(hearResult(), 12);

    // What has arrived outlives the process that has sent it.
    Commands again, end;
    sample::CallProcess(again, kRequest, 1, "count");
    desk.Send(std::move(again));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    hear();
    other.Send(Commands().Ask(COM_OOB_MPFProcess_CallReturnValueSet, 2, result));
    // The result must have arrived at the client before the process is closed, or there would be
    // nothing to outlive it.
    Screen().Wait(5000);
    sample::CloseProcess(end, kRequest, 1, 0);
    desk.Send(std::move(end));
    run.Controller().SendHeartbeat(true);
    for (int second = 0; second < 20 && CountLiveMPFThreads() > 0; ++second)
        Screen().Wait(1000);
    // The checks below mean something only when the process has really ended.
    ASSERT_EQ(CountLiveMPFThreads(), 0);
    send(COM_OOB_MPFProcess_GetWaitJob, {kPatience, 1, 1, 0});
    Screen().Wait(1000);
    // The process has ended long before this wait begins, and the wait still reports it as changed
    // and does not use up its patience.
    EXPECT_EQ(hear(), (Numbers{kStateChanged, 1})) << "nobody waits for a process that has ended";
    send(COM_OOB_MPFProcess_GetWaitJob, {kPatience, 0, kHandle});
    Screen().Wait(1000);
    EXPECT_EQ(hearResult(), 12);
}

// A server whose call was refused waits for calls, and hears when it may try again.
TEST(Processes, MayRepeatARefusedCallWhenTheOtherHasEnded)
{
    constexpr int32_t kCall = 30, kWait = 31, kPatience = 60'000, kBusy = -1;
    TestStage stage;
    // Atomic, because it is written while the server handles its events and read by the test.
    std::atomic<bool> isCalled = false;
    Server first(FormWithButton(200, "Stock", "Count"),
                 [&](const S_Event& event, Commands&) { isCalled = isCalled || sample::IsCall(event); });
    Server second(FormWithButton(300, "Letters", "Write"));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, first, 1), 1);
    ASSERT_EQ(Start(desk, run, second, 2), 2);
    Commands call, other, wait, answer;
    sample::CallProcess(call, kCall, 1, "count");
    desk.Send(std::move(call));
    run.Controller().SendHeartbeat(true);
    Screen().Wait(1000);
    // The first call must have arrived before the second process tries, or the wrong one of the
    // two would be refused.
    ASSERT_TRUE(isCalled);
    sample::CallProcess(other, kCall, 1, "count");
    second.Send(std::move(other));
    Screen().Wait(2500);
    // The first server has not answered the desk, so its process is busy and refuses a second
    // caller at once.
    EXPECT_EQ(Next(second, COM_OOB_Returns_C_Buffer).GetAnswer(), kBusy);
    sample::WaitForCalls(wait, kWait, kPatience);
    second.Send(std::move(wait));
    Screen().Wait(2500);
    // The answer to the desk makes the first process free again, and this is what must end the
    // wait of the second one.
    sample::AnswerCall(answer, "5");
    first.Send(std::move(answer));
    Screen().Wait(5000);
    EXPECT_EQ(sample::GetCallText(Next(desk, COM_OOB_Returns_C_Buffer)), "5");
    // Just the fact of an answer counts, long before the patience of the wait has run out. It
    // carries no call, since nobody has called the second process.
    EXPECT_TRUE(Next(second, COM_OOB_Returns_C_Buffer).IsAnswerTo(kWait));
}

// Otherwise the caller's server would wait for ever, and nobody else could call.
TEST(Processes, FailTheirCallersWhenTheyEnd)
{
    constexpr int32_t kCall = 30, kEnded = 0;
    TestStage stage;
    // Closes the client of this process and leaves the call without an answer.
    Server first(FormWithButton(200, "Stock", "Count"), [](const S_Event& event, Commands& commands) {
        if (sample::IsCall(event))
            commands.CloseClient();
    });
    Server second(FormWithButton(300, "Letters", "Write"));
    Server third(FormWithButton(400, "Calendar", "Add"));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, first, 1), 1);
    ASSERT_EQ(Start(desk, run, second, 2), 2);
    // The number 2 is taken, so the start returns 0. The same server is used again below with the
    // free number 3.
    EXPECT_EQ(Start(desk, run, third, 2), 0) << "there is such a process";
    const auto call = [&](int32_t process) {
        Commands commands;
        sample::CallProcess(commands, kCall, process, "count");
        desk.Send(std::move(commands));
        run.Controller().SendHeartbeat(true);
        Screen().Wait(1000);
    };
    call(1);
    EXPECT_TRUE(Next(desk, COM_OOB_Returns_C_Buffer).IsAnswer(kCall, kEnded));
    ASSERT_EQ(Start(desk, run, third, 3), 3);
    // The second server doesn't answer by itself. The call is still open when the third process
    // ends, and the test answers it afterwards.
    call(2);
    third.Send(Commands().CloseClient()); // has nothing to do with that call
    // The first process has ended with its call and the third one ends now, which leaves the
    // thread of the second.
    for (int second = 0; second < 20 && CountLiveMPFThreads() > 1; ++second)
        Screen().Wait(1000);
    Commands answer;
    sample::AnswerCall(answer, "5");
    second.Send(std::move(answer));
    Screen().Wait(5000);
    EXPECT_EQ(sample::GetCallText(Next(desk, COM_OOB_Returns_C_Buffer)), "5");
}

// The client would lose their connections.
TEST(Processes, KeepServersFromRestarting)
{
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    // The desk is refused because a process is running, and the other one because it is such a
    // process. The reasons differ, so both texts are checked.
    for (Server* server : {&desk, &other}) {
        server->Send(Commands().Ask(COM_OOB_RestartServer, 30));
        // Long enough for a heartbeat of the other process, which can't be forced from here.
        Screen().Wait(12'000);
        const S_Event answer = Next(*server, COM_OOB_Returns_C_Buffer);
        EXPECT_EQ(answer.GetAnswer(), 0);
        EXPECT_EQ(sample::GetCallText(answer),
                  server == &desk ? "Not allowed if MPF processes are running." : "Not allowed for MPF processes.");
    }
}

TEST(Processes, ARefusalOfTheirServerIsNoFailedStart)
{
    TestStage stage;
    sample::S_ServerOptions options;
    // This server refuses the session with a message and has no form to show.
    options.refusal.Message(5, "Quarn", "Come back tomorrow", sample::MessageKind::Information);
    Server other({}, {}, options);
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    // The process itself has come into being, so the desk gets its number and not 0. What its
    // server says is a matter between that server and the user.
    EXPECT_EQ(Start(desk, run, other, 1), 1);
    Screen().Click("OK");
}

TEST(Processes, ShowFormsInElementsThatAreCreatedLater)
{
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);

    C_Buffer content; // the form is for panel 104 of the first process
    content.WriteBlob(Form(250, "").Docks(104).Size(150, 60).Add(PushButton(255, "Inside").At(10, 10, 80, 24)).Write());
    // The title is changed while the form still has no place. The client must keep the form and
    // accept updates for it until the panel exists.
    other.Send(Commands().Raw(COM_CreateMPFSubFormDialog, content).Change(Update(250).Title("Counted")));
    Screen().Wait(2500);
    // The desk has no panel 104 yet, so the form must not appear anywhere, not even as a window of
    // its own.
    EXPECT_FALSE(Screen().Find(u"Inside"));

    constexpr sample::Look<Panel> kHostsWindow{.style = 0x1000};
    // The panel starts with 10 by 10, and the button inside begins at 10, 10. It can be clicked
    // only after the panel has grown with its content.
    desk.Send(Commands().Change(
        Update(100).Add(Panel(104)
                            .With(kHostsWindow)
                            .At(200, 5, 10, 10)
                            .Anchored({.right = sample::Anchor::FitsContent, .bottom = sample::Anchor::FitsContent}))));
    run.Controller().SendHeartbeat(true);
    Screen().Wait(2500);
    // The panel has grown to the size that the button of the other process needs.
    Screen().Click("Inside");
    EXPECT_EQ(Next(other, COM_PB_Clicked).element, 255);
    // Removing the panel does not simply destroy the form in it. Its server gets a request to
    // close the form, as it would from the user.
    desk.Send(Commands().Change(Update(100).Remove(104)));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_EQ(Next(other, COM_RequestCloseDialog).form, 250) << "its own server closes it";
}

TEST(Processes, ShowFormsInElementsOfOthersThatTheyName)
{
    TestStage stage;
    constexpr sample::Look<Panel> kHostsWindow{.style = 0x1000};
    Server former(FormWithButton(200, "Stock", "Count"), [](const S_Event& event, Commands& commands) {
        if (sample::IsCall(event))
            commands.CloseClient();
    });
    Server letters(FormWithButton(200, "Letters", "Write"));
    Server stock(
        Commands().Show(Form(300, "Stock").Size(200, 100).Add(Panel(304).With(kHostsWindow).At(10, 10, 180, 80))));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    // The first and the third process get the same -mpf_sid. The first one ends before the form is
    // sent, so a search that still found it would miss panel 304.
    ASSERT_EQ(Start(desk, run, former, 1, " -mpf_sid=stock"), 1);
    ASSERT_EQ(Start(desk, run, letters, 2), 2);
    ASSERT_EQ(Start(desk, run, stock, 3, " -mpf_sid=stock"), 3);
    Commands call;
    sample::CallProcess(call, 30, 1, "end");
    desk.Send(std::move(call));
    run.Controller().SendHeartbeat(true);
    // Waits until the first process has gone and the threads of the other two are left.
    for (int second = 0; second < 20 && CountLiveMPFThreads() > 2; ++second)
        Screen().Wait(1000);
    // Process 3 must be visible in the desk, since the click below needs its panel on the screen.
    desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(3))));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    C_Buffer content;
    // Panel 304 belongs to process 3, neither to the sender nor to the desk. Three processes thus
    // lie inside each other: the desk, the stock and the letters.
    content.WriteBlob(
        Form(250, "Stock").Docks(304).Size(150, 60).Add(PushButton(255, "Inside").At(10, 10, 80, 24)).Write());
    letters.Send(Commands().Raw(COM_CreateMPFSubFormDialog, content));
    Screen().Wait(2500).Click("Inside");
    EXPECT_EQ(Next(letters, COM_PB_Clicked).element, 255);
}

TEST(Processes, ReturnTheFocusWhenTheyEnd)
{
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"), [](const S_Event& event, Commands& commands) {
        // The process ends because of the user's click on its own button, so it has the focus at
        // that moment.
        if (event.IsClick(205))
            commands.CloseClient();
    });
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(1))));
    run.Controller().SendHeartbeat(true);
    Screen().Run().Click("Count");
    for (int second = 0; second < 20 && CountLiveMPFThreads() > 0; ++second)
        Screen().Wait(1000);
    EXPECT_EQ(CountLiveMPFThreads(), 0);
    // Tries up to 50 times with 10 milliseconds between, about half a second, until the focus is
    // back in a window of the desk.
    for (int i = 0; i < 50 && !IsChild(run.Host(), platform::GetFocus()); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10)); // the thread may not have ended yet
        Screen().Run();
    }
    EXPECT_TRUE(IsChild(run.Host(), platform::GetFocus()));
    // Shows that the keyboard really works again, as the focus on some window of the desk would
    // not prove it: Tab leads to the button, and the space bar presses it.
    Screen().Key(VK_TAB).Key(VK_SPACE);
    EXPECT_TRUE(Next(desk, COM_PB_Clicked).IsClick(105));
}

TEST(Processes, LiveOnWhenTheirPanelIsRemoved)
{
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    // The process is shown, loses its panel and is then shown in the other one. If it had ended
    // with its panel, the last step would have nothing to show.
    for (const Update& update : {Update(100).Set(110, ProcessPanel::Process(1)), Update(100).Remove(110),
                                 Update(100).Set(111, ProcessPanel::Process(1))}) {
        desk.Send(Commands().Change(update));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    }
    Screen().Click("Count");
    EXPECT_EQ(Next(other, COM_PB_Clicked).element, 205);
}

// Such as one that reads a folder on a server that is gone.
TEST(Processes, ThatHangAreLeftBehindWhenTheClientCloses)
{
    // Static, because the timer function below can't capture anything, and because the thread that
    // uses them goes on after the client has closed.
    static std::atomic<bool> sHangs;
    static std::binary_semaphore sGoesOn{0};
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"));
    Server desk(Commands().Show(Desk()));
    {
        ClientRun run(desk);
        ASSERT_EQ(Start(desk, run, other, 1), 1);
        desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(1))));
        run.Controller().SendHeartbeat(true);
        Screen().Run().Click("Count");
        // The function runs in the thread that handles the messages of this button, which is that
        // of the process, and blocks it there.
        SetTimer(Screen().Find(u"Count"), 1, 10, [](HWND window, UINT, UINT_PTR timer, DWORD) {
            // Without this, the timer would fire again after the function returns.
            KillTimer(window, timer);
            sHangs = true;
            // The limit of 30 seconds lets the thread end even if the test never gets to the
            // release.
            [[maybe_unused]] const bool isTold = sGoesOn.try_acquire_for(std::chrono::seconds(30));
            sHangs = false;
        });
        // The client may close only after the thread hangs, or the test would prove nothing. It
        // waits ten seconds at most.
        for (int i = 0; i < 100 && !sHangs; ++i)
            Screen().Wait(100);
    }
    // The flag goes back to false when the thread goes on. As it is still true here, the client
    // has closed without waiting for the thread.
    EXPECT_TRUE(sHangs) << "the client waited for it";
    sGoesOn.release();
    // Gives the released thread up to five seconds to end, so that it doesn't reach into the next
    // test.
    for (int i = 0; i < 500 && CountLiveMPFThreads() > 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(CountLiveMPFThreads(), 0);
}

TEST(Processes, AreLeftAndEnteredAgainFromAnotherWindow)
{
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"));
    const auto note = sample::MaskEdit(405).At(10, 10, 80, 20).Reports(sample::MaskEdit::kLeaving);
    Server desk(Commands().Show(Desk()).Show(Form(400, "Note").Size(200, 80).Add(note)));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(1))));
    run.Controller().SendHeartbeat(true);
    // Moves the note to the right of the desk, which is 400 wide, so that neither window covers
    // the fields of the other.
    SetWindowPos(platform::GetAncestor(run.WindowOf(405), platform::GA_ROOT), 0, 450, 0, 0, 0, SWP_NOSIZE);
    Screen().Run();
    // The second round leaves the note again after the process has been entered once, which must
    // work in the same way.
    for (const char16_t* text : {u"first", u"second"}) {
        Screen().Click(run.WindowOf(405)).Type(text).Click("Count");
        // The value has to come before the trigger. In the opposite order, this call would skip
        // the trigger, and the next one would not find it.
        EXPECT_EQ(Next(desk, COM_UpdateElement).element, 405);
        EXPECT_EQ(Next(desk, COM_OutTrigger).element, 405);
        // The button belongs to the other process, but for the desk's controller the active form
        // is the one with the panel.
        EXPECT_EQ(run.Controller().GetActiveFormId(), 100);
    }
}

// When the user goes to the form of another process, the field that loses the focus must send its value.
TEST(Processes, ReceiveTheValueWhenTheUserGoesToAnotherOne)
{
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"));
    Server desk(Commands().Show(
        Desk().Add(sample::MaskEdit(106, "").At(100, 10, 100, 20).Reports(sample::MaskEdit::kLeaving))));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(1))));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    // The point is the middle of field 106: 100 + 100 / 2 = 150 and 10 + 20 / 2 = 20.
    Screen().Click(POINT{150, 20}).Type(u"Anna").Click("Count");
    EXPECT_EQ(Next(desk, COM_UpdateElement).GetText(), "Anna");

    // He comes back to it from another window.
    const HWND button = platform::GetFocus();
    CWnd elsewhere;
    elsewhere.CreateEx(0, nullptr, u"Elsewhere", WS_POPUP | WS_VISIBLE, 500, 0, 50, 50, 0, 0);
    platform::SetActiveWindow(elsewhere.m_hWnd);
    Screen().Run();
    platform::SetActiveWindow(run.Host());
    Screen().Run();
    // The focus must return to the very button inside the panel, and not to the first field of the
    // desk.
    EXPECT_EQ(platform::GetFocus(), button);
    elsewhere.DestroyWindow();
}

TEST(Processes, AreEnteredAgainInThePanelWhereTheUserWas)
{
    TestStage stage;
    // Both forms have the same ids on purpose, 200 and 205. Ids are separate for each process, so
    // the buttons are told apart by their captions.
    Server stock(FormWithButton(200, "Stock", "Count"));
    Server sales(FormWithButton(200, "Sales", "Sell"));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, stock, 1), 1);
    ASSERT_EQ(Start(desk, run, sales, 2), 2);
    desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(1)).Set(111, ProcessPanel::Process(2))));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    CWnd elsewhere;
    elsewhere.CreateEx(0, nullptr, u"Elsewhere", WS_POPUP | WS_VISIBLE, 500, 0, 50, 50, 0, 0);
    // Goes from one panel to the other and back, so that neither the first panel nor a place
    // remembered once can pass for the right one.
    for (const char16_t* button : {u"Count", u"Sell", u"Count"}) {
        Screen().Click(Screen().Find(button));
        platform::SetActiveWindow(elsewhere.m_hWnd);
        Screen().Run();
        platform::SetActiveWindow(run.Host());
        Screen().Run();
        EXPECT_EQ(platform::GetFocus(), Screen().Find(button));
    }
    elsewhere.DestroyWindow();
}

TEST(Processes, ReceiveTheTextWhenTheirPanelIsHiddenOrDisabled)
{
    TestStage stage;
    constexpr auto kVisible = sample::Element::kVisible, kEnabled = sample::Element::kEnabled;
    Server other(
        Commands().Show(Form(200, "Stock")
                            .Size(180, 100)
                            .Add(sample::MaskEdit(205, "").At(10, 10, 80, 24).Reports(sample::MaskEdit::kLeaving))));
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, other, 1), 1);
    const auto say = [&](Commands commands) {
        desk.Send(std::move(commands));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    };
    std::string text;
    // Four ways to take the field from the user: the panel is disabled, hidden, emptied, or
    // disabled and emptied in one update. In each case the typed text must be sent before the
    // field is out of reach.
    for (const Update& end : {Update(100).Attributes(110, kVisible), Update(100).Attributes(110, kEnabled),
                              Update(100).Set(110, ProcessPanel::Process(0)),
                              Update(100).Attributes(110, kEnabled).Set(110, ProcessPanel::Process(0))}) {
        // Undoes the end of the round before, so that each round starts with a visible and enabled
        // panel that shows the process.
        say(Commands().Change(Update(100).Attributes(110, kVisible | kEnabled).Set(110, ProcessPanel::Process(1))));
        say(Commands().Change(Update(100).Focus(110)));
        // The End key puts the caret behind the text of the earlier rounds, which the field has
        // kept. So the texts are "a", "aa", "aaa" and "aaaa".
        Screen().Key(VK_END).Type(u"a");
        say(Commands().Change(end));
        EXPECT_EQ(Next(other, COM_UpdateElement).GetText(), text += 'a');
        // The focus must not stay in the field that has just disappeared.
        EXPECT_TRUE(IsWindowVisible(platform::GetFocus()));
    }
}

// The new server knows nothing of the session. What the user has typed is still there to be copied.
TEST(Processes, AskWhatToDoWhenTheirServerWasRestarted)
{
    TestStage stage;
    // A fixed port lets the second server take the place of the first, so that the client finds a
    // stranger at the known address.
    const sample::S_ServerOptions options{.port = FreePort()};
    std::optional<Server> other(std::in_place, FormWithButton(200, "Stock", "Count"), Server::Answer(), options);
    Server desk(Commands().Show(Desk()));
    ClientRun run(desk);
    ASSERT_EQ(Start(desk, run, *other, 1), 1);
    desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(1))));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    // The first server must be gone before the second one can use its port.
    other.reset();
    other.emplace(Commands(), Server::Answer(), options);
    platform::SetDialogHook([](HWND) { return false; }); // it belongs to another thread, and is answered below
    // The click needs the server, and so brings out that it doesn't know the session.
    Screen().Click("Count");
    for (int second = 0; second < 60 && !Screen().Find(u"Offline"); ++second)
        Screen().Wait(1000);
    const HWND question = platform::GetActiveWindow();
    // The question belongs to the process, so the user can still go to the main window and finds
    // the focus on the same button. Then he returns to the question and answers it.
    platform::SetActiveWindow(run.Host());
    Screen().Run();
    EXPECT_EQ(platform::GetFocus(), Screen().Find(u"Count"));
    platform::SetActiveWindow(question);
    Screen().Click("Offline");
    EXPECT_FALSE(Screen().Find(u"Offline"));
    // Offline, the question goes away and the form stays.
    EXPECT_TRUE(Screen().Find(u"Count"));
}

// Their forms would cover the question, and stay usable when it has an answer.
TEST(Processes, AreHiddenWhileTheUserIsAskedAboutALostServer)
{
    TestStage stage;
    Server other(FormWithButton(200, "Stock", "Count"));
    // Optional, so that the test can end this server while the client is still running.
    std::optional<Server> desk(Commands().Show(Desk()));
    ClientRun run(*desk);
    ASSERT_EQ(Start(*desk, run, other, 1), 1);
    desk->Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(1))));
    run.Controller().SendHeartbeat(true);
    // The form must be visible at first, or its absence during the question would say nothing.
    EXPECT_TRUE(Screen().Run().Find(u"Count"));
    desk.reset();
    // Must be set before the click that leads to the question. While the question is open, the
    // button of the other process can't be found.
    Answers().Dialog([](HWND) {
        EXPECT_FALSE(Screen().Run().Find(u"Count"));
        Screen().Click("Offline");
    });
    // The click needs the lost server, and the wait gives the client time to give up and ask.
    // After the answer, the form of the other process is back and works with its own server.
    Screen().Click("Order").Wait(20'000).Run().Click("Count");
    EXPECT_EQ(Next(other, COM_PB_Clicked).element, 205);
}

// The user types into one process, and then goes to another one. The text must still reach the first one.
TEST(Processes, HandleInputInTheUsersOrder)
{
    constexpr int32_t kName = 106, kTown = 107, kCount = 205, kLines = 305;
    // The user goes once to the field in the panel of the desk, and once to one in a separate
    // window of the same process.
    for (const int32_t other : {kCount, kLines}) {
        TestStage stage;
        Server process(Commands()
                           .Show(Form(200, "Stock").Size(180, 100).Add(sample::MaskEdit(kCount).At(10, 10, 80, 24)))
                           .Show(Form(300, "Letter").Size(180, 100).Add(sample::MaskEdit(kLines).At(10, 10, 80, 24))));
        // Searches all windows on the screen, since the fields belong to two threads and several
        // forms. The ids are unique within this test.
        const auto find = [](int32_t id) {
            HWND found = 0;
            for (const HWND window : platform::TopLevelHandles())
                if (!found)
                    found = FindElementWindow(window, id);
            return found;
        };
        const auto type = [](int key, std::u16string_view text) {
            // Puts the keys into the input of the display directly, as if the user typed while the
            // client still waits for its server.
            DisplayInput().OnKey(key, true, text, false);
            DisplayInput().OnKey(key, false, {}, false);
        };
        bool isFirst = true;
        const auto field = [](int32_t id, int32_t x) {
            return sample::MaskEdit(id).At(x, 10, 80, 20).Reports(sample::MaskEdit::kLeaving);
        };
        Server desk(Commands().Show(Desk().Add(field(kName, 100)).Add(field(kTown, 200))),
                    [&](const S_Event& event, Commands&) {
                        // Acts once, on the first value of the name. The id is tested first, so
                        // that other events don't use up the flag.
                        if (!event.IsValueOf(kName) || !std::exchange(isFirst, false))
                            return;
                        // All this input arrives before the server has answered. The "bb" belongs
                        // to the next field, and the click and the "gg" must wait until it is
                        // there.
                        type('B', u"b");
                        type('B', u"b");
                        RECT rect{};
                        GetWindowRect(find(other), &rect);
                        const POINT middle{(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
                        DisplayInput().OnMouseMove(middle);
                        for (const bool down : {true, false})
                            DisplayInput().OnMouseButton(MouseButton::Left, down, middle);
                        type('G', u"g");
                        type('G', u"g");
                    });
        ClientRun run(desk);
        ASSERT_EQ(Start(desk, run, process, 1), 1);
        desk.Send(Commands().Change(Update(100).Set(110, ProcessPanel::Process(1))));
        run.Controller().SendHeartbeat(true);
        SetWindowPos(platform::GetAncestor(find(kLines), platform::GA_ROOT), 0, 450, 0, 0, 0, SWP_NOSIZE);
        // Tab leaves the name, which sends its value and so starts the input above.
        Screen().Run().Click(find(kName)).Type(u"aa").Key(VK_TAB).Run();
        // A click handled too early would have taken keys from this field, and one handled too
        // late would have left "gg" here.
        EXPECT_EQ(WindowText(find(kTown)), u"bb") << other;
        EXPECT_EQ(WindowText(find(other)), u"gg");
        EXPECT_EQ(platform::GetFocus(), find(other));
        EXPECT_EQ(Next(desk, COM_UpdateElement).GetText(), "aa");
        EXPECT_EQ(Next(desk, COM_UpdateElement).GetText(), "bb");
        platform::SetActiveWindow(run.Host());
        Screen().Run();
        // The field in the panel is part of the main window and keeps the focus there. The other
        // one has a window of its own, so the main window goes back to the town, its last field.
        EXPECT_EQ(platform::GetFocus(), find(other == kCount ? kCount : kTown)) << "he goes on where he was";
    }
}

} // namespace processes_test
