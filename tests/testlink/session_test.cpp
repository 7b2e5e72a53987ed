// A user's visit is recorded and replayed by a test tool that is connected to the client.

#include "tests/client_run.h"
#include "tests/testlink/test_tool.h"

#include "base/process/message_box.h"
#include "control/test_recording.h"
#include "diagnostics/crash_report.h"
#include "forms/element_description.h"
#include "forms/shortcuts.h"
#include "graphics/drawing/snapshot.h"
#include "sample/applications/recorder/comparison.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/long_text.h"
#include "sample/elements/process_panel.h"
#include "sample/processes.h"

#include "platform/controls/edit.h"
#include "platform/system/paths.h"
#include "platform/testing/answers.h"

#include <gtest/gtest.h>

#include <atomic>
#include <set>
#include <thread>

using namespace client;
using namespace sample;

namespace session_test {

enum { kForm = 100, kName = 201, kSave = 202, kDone = 203 };

Form Order()
{
    return Form(kForm, "Order")
        .Size(300, 120)
        .Add(MaskEdit(kName, "Name", 0).At(10, 10, 200, 20).Reports(MaskEdit::kLeaving))
        .Add(PushButton(kSave, "&Save").At(10, 40, 90, 26))
        .Add(Label(kDone, "").At(10, 80, 200, 20));
}

void Answer(const S_Event& event, Commands& commands)
{
    if (event.IsClick(kSave))
        commands.Change(Update(kForm).Caption(kDone, "Saved"));
}

C_StringU StartText(const Server& server, const Tool& tool)
{
    return C_StringA(server.GetStartText() + tool.GetStartText()).ToStringU();
}

Commands Start(const Form& form)
{
    return Commands().Formats({{2, "1*"}}).Show(form);
}

std::array<C_StringList, 3> Record(const Form& form = Order(), const char16_t* passwordKey = u"between us")
{
    const TestStage stage;
    SetPasswordKey(passwordKey);
    Server server(Start(form), Answer);
    Tool tool;
    tool.Begin({u"QTD2IEP_ACTION", u"RECORD", {}});
    {
        ClientRun run(StartText(server, tool));
        Screen().Click(run.WindowOf(kName)).Key('A', {VK_CONTROL}).Type(u"Anna");
        Screen().Click("Save");
        EXPECT_TRUE(Screen().Find(u"Saved"));
    }
    const auto result = tool.GetResult();
    EXPECT_TRUE(result && result->value == u"IEP2QTD_EndRecordingSession");
    return result ? result->lists : std::array<C_StringList, 3>();
}

std::optional<S_RecorderAction> Replay(const std::array<C_StringList, 3>& recorded, const Form& form,
                                       std::string* value = nullptr, const char16_t* modification = u"",
                                       const Form* question = nullptr)
{
    const TestStage stage;
    SetPasswordKey();
    Commands start = Start(form);
    if (question)
        start.Show(*question);
    Server server(start, [value](const S_Event& event, Commands& commands) {
        if (value && event.IsValueOf(kName))
            *value = event.GetText();
        Answer(event, commands);
    });
    Tool tool;
    StepLists steps = WithStart(recorded, u"-start=order");
    steps[2][1] = modification;
    tool.Begin({u"QTD2IEP_REPLAY", u"", steps});
    {
        const ClientRun run(StartText(server, tool));
    }
    return tool.GetResult();
}

TEST(TestLink, RecordsAndRepeatsAVisit)
{
    const auto recorded = Record();
    ASSERT_EQ(recorded[2].GetCount(), 1);
    const auto result = Replay(recorded, Order());
    ASSERT_TRUE(result);
    EXPECT_EQ(result->value, u"IEP2QTD_EndReplaySession");
    EXPECT_TRUE(result->lists[1].IsEmpty());
    ASSERT_EQ(result->lists[0].GetCount(), 4);
    EXPECT_EQ(result->lists[0][0], u"Version 1:SUCCEEDED:");
    EXPECT_EQ(Unpack(result->lists[0][1]), Unpack(recorded[0][0])); // all forms look the same as in the recording
    EXPECT_EQ(EventsOf(result->lists[0][3]), EventsOf(recorded[2][0]));
}

TEST(TestLink, RepeatsPasswordsOnlyWithTheirKey)
{
    const Form login = Form(kForm, "Login")
                           .Size(300, 120)
                           .Add(MaskEdit(kName, "", 2).At(10, 10, 200, 20))
                           .Add(PushButton(kSave, "&Save").At(10, 40, 90, 26))
                           .Add(Label(kDone, "").At(10, 80, 200, 20));
    for (const char16_t* key : {u"", u"another", u"between us"}) {
        const bool isKnown = key == std::u16string_view(u"between us");
        const S_RecorderAction recorded{u"", u"", Record(login, key)};
        std::string typed;
        const auto replayed = Replay(recorded.lists, login, &typed);
        ASSERT_TRUE(replayed);
        EXPECT_EQ(typed, isKnown ? "Anna" : "");
        const TestStage stage;
        SetPasswordKey();
        std::ostringstream report;
        EXPECT_EQ(recorder::Compare(recorded, *replayed, report), isKnown) << report.str();
        EXPECT_EQ(report.str().find("ValueKey") != std::string::npos, !isKnown) << report.str();
    }
}

// The server can begin a step without the user. A replay waits until it does.
TEST(TestLink, WaitsForStepsThatTheServerBegins)
{
    C_Buffer data;
    data.WriteBlobA("zip");
    const auto visit = [&data](S_RecorderAction first, const std::function<void(ClientRun&)>& act) {
        const TestStage stage;
        SetPasswordKey();
        bool isTold = false;
        std::optional<Server> server;
        server.emplace(Start(Order()).Raw(COM_InputIdle).Raw(COM_TD_DataShotData_DF, data), [&](const S_Event& event,
                                                                                                Commands& commands) {
            Answer(event, commands);
            if (!std::exchange(isTold, true)) // comes with the next answer
                server->Send(Commands().Change(Update(kForm).Caption(kDone, "News")).Raw(COM_TD_DataShotData_DF, data));
        });
        Tool tool;
        tool.Begin(std::move(first));
        {
            ClientRun run(StartText(*server, tool));
            act(run);
        }
        return tool.GetResult().value_or(S_RecorderAction());
    };
    const S_RecorderAction recorded = visit({u"QTD2IEP_ACTION", u"RECORD", {}}, [](ClientRun& run) {
        run.Controller().SendHeartbeat(true);
        EXPECT_TRUE(Screen().Run().Find(u"News"));
        Screen().Click("Save");
    });
    const S_RecorderAction result =
        visit({u"QTD2IEP_REPLAY", u"", WithStart(recorded.lists, u"-start=order")}, [](ClientRun&) {});
    EXPECT_EQ(result.value, u"IEP2QTD_EndReplaySession");
    ASSERT_EQ(recorded.lists[0].GetCount(), 3); // the beginning, the news, and the click
    ASSERT_EQ(result.lists[0].GetCount(), 13);
    for (int32_t step = 0; step < 3; ++step)
        EXPECT_EQ(Unpack(result.lists[0][3 * step + 4]), Unpack(recorded.lists[0][step])) << step;
}

// A recording contains passwords, but encrypted.
TEST(TestLink, EncryptsPasswords)
{
    constexpr int32_t kPassword = 2;
    const Form form = Form(kForm, "Order")
                          .Size(300, 120)
                          .Add(MaskEdit(kName, "Name", kPassword).At(10, 10, 200, 20).Reports(MaskEdit::kLeaving))
                          .Add(PushButton(kSave, "&Save").At(10, 40, 90, 26))
                          .Add(Label(kDone, "").At(10, 80, 200, 20));
    const auto recorded = Record(form);
    ASSERT_EQ(recorded[2].GetCount(), 1);
    EXPECT_EQ(EventsOf(recorded[2][0]).Find("QQBuAG4AYQA"), -1); // "Anna" in Base64
    std::string value;
    ASSERT_TRUE(Replay(recorded, form, &value));
    EXPECT_EQ(value, "Anna");
}

TEST(TestLink, ReportsWhatAChangedApplicationLacks)
{
    const auto recorded = Record();
    const Form withoutButton = Form(kForm, "Order")
                                   .Size(300, 120)
                                   .Add(MaskEdit(kName, "Name", 0).At(10, 10, 200, 20).Reports(MaskEdit::kLeaving));
    const auto result = Replay(recorded, withoutButton);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->value, u"IEP2QTD_ReplayStepFailed");
    EXPECT_TRUE(result->lists[0][0] == u"Version 1:FAILED:");
    EXPECT_EQ(GetErrors(*result), "6 10");
}

// A replay repeats the last visit. From its end on, the user's own steps are recorded.
TEST(TestLink, LetsTheUserGoOnAfterALightReplay)
{
    const auto [sessions, dataShots, packages] = Record();
    StepLists steps{packages, sessions, {}};
    steps[2].Add({});
    const TestStage stage;
    SetPasswordKey();
    std::vector<std::string> names;
    Server server(Start(Order()), [&names](const S_Event& event, Commands& commands) {
        if (event.IsValueOf(kName))
            names.push_back(event.GetText());
        Answer(event, commands);
    });
    Tool tool;
    tool.Begin({u"QTD2IEP_LIGHTREPLAY", u"", steps}, 2);
    {
        ClientRun run(StartText(server, tool));
        EXPECT_TRUE(Screen().Find(u"Saved"));
        Screen().Click("Anna").Key('A', {VK_CONTROL}).Type(u"Berta").Click("Save");
    }
    EXPECT_EQ(names, (std::vector<std::string>{"Anna", "Berta"}));
    const auto result = tool.GetResult();
    ASSERT_TRUE(result);
    EXPECT_EQ(result->value, u"IEP2QTD_EndRecordingSession");
    ASSERT_EQ(result->lists[2].GetCount(), 2); // the first step leads to where the user begins
    EXPECT_NE(EventsOf(result->lists[2][1]).GetView().find(EncodeBase64U(u"Berta").GetView()), std::string_view::npos);
}

TEST(TestLink, TheToolCanRepeatALightReplay)
{
    const auto [sessions, dataShots, packages] = Record();
    StepLists steps{packages, sessions, {}};
    steps[2].Add({});
    const TestStage stage;
    SetPasswordKey();
    std::atomic<int> clicks = 0;
    Server server(Start(Order()), [&clicks](const S_Event& event, Commands& commands) {
        clicks += event.IsClick(kSave);
        Answer(event, commands);
    });
    Tool tool;
    const S_RecorderAction again{u"QTD2IEP_LIGHTREPLAY", u"", steps};
    tool.Begin(again, 3, again);
    {
        const ClientRun run(StartText(server, tool));
        for (int i = 0; clicks < 2 && i < 1000; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10)); // until the tool's thread has sent it
            Screen().Run();
        }
    }
    EXPECT_EQ(clicks, 2);
}

TEST(TestLink, ALightReplaySkipsMissingElements)
{
    const auto [sessions, dataShots, packages] = Record();
    StepLists steps{packages, sessions, {}};
    steps[2].Add({});
    const TestStage stage;
    Form form(kForm, "Order");
    form.Add(Label(250, "No field").At(10, 10, 200, 20)).Add(PushButton(kSave, "&Save").At(10, 40, 90, 26));
    Server server(Start(form.Add(Label(kDone, "").At(10, 80, 200, 20))), Answer);
    Tool tool;
    tool.Begin({u"QTD2IEP_LIGHTREPLAY", u"", steps}, 2);
    {
        const ClientRun run(StartText(server, tool));
        EXPECT_TRUE(Screen().Find(u"Saved"));
    }
    const auto result = tool.GetResult();
    ASSERT_TRUE(result);
    EXPECT_EQ(result->value, u"IEP2QTD_EndRecordingSession");
}

// A replay must fail at steps that no user could do, such as a click on a disabled button.
TEST(TestLink, FailsAtStepsThatNoUserCouldDo)
{
    const auto recorded = Record();
    const auto form = [](auto changeField, auto changeButton) {
        auto name = MaskEdit(kName, "Name", 0).At(10, 10, 200, 20).Reports(MaskEdit::kLeaving);
        auto save = PushButton(kSave, "&Save").At(10, 40, 90, 26);
        changeField(name);
        changeButton(save);
        return Form(kForm, "Order").Size(300, 120).Add(name).Add(save).Add(Label(kDone, "").At(10, 80, 200, 20));
    };
    const auto asBefore = [](auto&) {};
    const std::pair<Form, const char*> cases[] = {
        {form([](auto& name) { name.ReadOnly(); }, asBefore), "can only be read"},
        {form(asBefore, [](auto& save) { save.Disabled(); }), "is disabled"},
        {form(asBefore, [](auto& save) { save.Hidden(); }), "is hidden"},
    };
    for (const auto& [changed, reason] : cases) {
        const auto result = Replay(recorded, changed);
        ASSERT_TRUE(result);
        EXPECT_EQ(result->value, u"IEP2QTD_ReplayStepFailed") << reason;
        ASSERT_GE(result->lists[1].GetCount(), 3) << reason;
        EXPECT_GE(result->lists[1][2].ToStringA().Find(reason), 0) << result->lists[1][2].ToStringA().GetText();
    }
}

TEST(TestLink, TellsWhichElementsAreNewOrMissing)
{
    constexpr int32_t kOld = 204, kNew = 205;
    const auto note = [](int32_t id, const char* text) { return Label(id, text).At(100, 40, 100, 20); };
    const auto recorded = Record(Order().Add(note(kOld, "By post")));
    const auto result = Replay(recorded, Order().Add(note(kNew, "By train")));
    ASSERT_TRUE(result);
    ASSERT_EQ(result->lists[0].GetCount(), 4);
    EXPECT_NE(Unpack(result->lists[0][1]).find("D=\"-204;+205;\""), std::string::npos);
}

// A step must fail when its whole form is missing.
TEST(TestLink, FailsWhenAFormIsMissing)
{
    const auto result = Replay(Record(), Form(kForm + 1, "Order").Size(300, 120));
    ASSERT_TRUE(result);
    EXPECT_EQ(result->value, u"IEP2QTD_ReplayStepFailed");
    EXPECT_EQ(GetErrors(*result), "6 10");
}

// A question that wasn't asked in the recording stops a replay, unless other forms remain usable beside it.
TEST(TestLink, FailsBehindAQuestion)
{
    const auto recorded = Record();
    for (const bool isModal : {true, false}) {
        Form question = Form(300, "Question").Size(60, 40);
        if (isModal)
            question.Modal();
        const auto result = Replay(recorded, Order(), nullptr, u"", &question);
        ASSERT_TRUE(result);
        EXPECT_EQ(result->value, isModal ? u"IEP2QTD_ReplayStepFailed" : u"IEP2QTD_EndReplaySession");
        EXPECT_EQ(GetErrors(*result), isModal ? "14" : "");
    }
}

// Damaged recordings must not crash the client.
TEST(TestLink, SurvivesDamagedRecordings)
{
    auto recorded = Record();
    ASSERT_EQ(recorded[2].GetCount(), 1);
    C_RecordedStep step;
    const C_StringA nowhere = "7:/-1,7,0,\"\"/-1,8,0,\"\"/-10,9,-1";
    step.Add({.elementId = kSave, .action = ShortcutAction::Press, .parameters = "-1~0;"}, {});
    step.Add({.elementId = 7, .action = ShortcutAction::Press, .parameters = "-1~0;"}, {.path = nowhere});
    const C_StringU late = BuildStepPackage(step, {}, {}).ToStringU();
    const std::tuple<C_StringU, const char16_t*, const char*> cases[] = {
        {C_StringU(recorded[2][0].GetView().substr(0, 60)), u"", "13"},
        {u"Version 2", u"", "13"},
        {late, u"CRTSTMP^0^1500", "5 10"}, // the step has ended by then
    };
    for (const auto& [package, modification, errors] : cases) {
        recorded[2][0] = package;
        const auto result = Replay(recorded, Order(), nullptr, modification);
        ASSERT_TRUE(result);
        EXPECT_EQ(result->value, u"IEP2QTD_ReplayStepFailed");
        EXPECT_EQ(GetErrors(*result), errors);
    }
}

// The picture at the end of a step shows the value that the server knows, not a text that is still being typed.
TEST(TestLink, TakesPicturesOfWhatTheServerKnows)
{
    constexpr int32_t kSize = 204;
    const TestStage stage;
    Server server(Start(Order().Add(TextCombo(kSize, {"Small", "Large"}, "Small").At(110, 40, 120, 21))));
    ClientRun run(server);
    for (const int32_t id : {int32_t{kName}, kSize}) {
        const C_Client__Element& element = *run.Controller().FindElement(id);
        const HWND window = element.GetHwnd();
        Screen().Click(window);
        const HWND edit = platform::GetFocus();
        const C_StringA before = StorePicture(run.Controller(), window);
        Screen().Key('A', {VK_CONTROL}).Type(u"Anna").Key('A', {VK_CONTROL});
        EXPECT_EQ(StorePicture(run.Controller(), window), before);
        EXPECT_EQ(WindowText(edit), u"Anna");
        EXPECT_EQ(platform::SendMessage(edit, EM_GETSEL, 0, 0), MAKELONG(0, 4));
    }
}

// The editor marks all words that are equal to the one at the caret. Pictures don't contain these marks.
TEST(TestLink, TakesPicturesOfScriptsWithoutMarks)
{
    const TestStage stage;
    constexpr int32_t kScript = 204;
    Server server(Start(Order().Add(LongText(kScript, "one := one;\nx", "IF THEN").At(110, 40, 160, 60))));
    ClientRun run(server);
    const HWND window = run.Controller().FindElement(kScript)->GetHwnd();
    Screen().Click(window).Key(VK_END, {VK_CONTROL});
    const C_StringA before = StorePicture(run.Controller(), window);
    Screen().Key(VK_HOME, {VK_CONTROL}).Key(VK_RIGHT);
    EXPECT_EQ(StorePicture(run.Controller(), window), before);
}

// --- Unattended clients --------------------------------------------------------------------------------------------

TEST(TestLink, ReportsWhyTheConnectionFailed)
{
    for (const char16_t* word : {u"QTD2IEP_ACTION", u"QTD2IEP_REPLAY"}) {
        const TestStage stage;
        const MessageHandler former = SetMessageHandler([](HWND, const C_StringU& text, const C_StringU&, UINT) {
            ADD_FAILURE() << "a question: " << text.ToStringA().GetText();
            return IDOK;
        });
        Tool tool;
        tool.Begin({word, u"RECORD", {}});
        {
            const ClientRun run(C_StringA("-host=127.0.0.1 -port=1" + tool.GetStartText()).ToStringU());
            EXPECT_FALSE(run.HasStarted());
        }
        const auto result = tool.GetResult();
        ASSERT_TRUE(result);
        EXPECT_EQ(result->value, u"IEP2QTD_ConnectFailed");
        ASSERT_GE(result->lists[1].GetCount(), 7);
        EXPECT_EQ(result->lists[1][2], u"Cannot start interpreter for application to test.");
        EXPECT_NE(recorder::FindStartFailure(*result).find("127.0.0.1:1. "), std::string::npos);
        SetMessageHandler(former);
    }
}

TEST(TestLink, EndsAReplayWhoseServerIsGone)
{
    const auto recorded = Record();
    const TestStage stage;
    SetPasswordKey();
    std::function<void()> hangUpNext; // called instead of answering the replayed click
    Server server(Start(Order()), [&](const S_Event&, Commands&) { hangUpNext(); });
    hangUpNext = [&server] { server.Next(Fault::HangUp); };
    Tool tool;
    tool.Begin({u"QTD2IEP_REPLAY", u"", WithStart(recorded, u"-start=order")});
    const DWORD start = platform::GetTickCount();
    {
        const ClientRun run(StartText(server, tool));
        EXPECT_FALSE(g_ReportInteractive); // after a crash, the client must not wait for an answer either
    }
    EXPECT_TRUE(g_ReportInteractive);
    EXPECT_LT(platform::GetTickCount() - start, 5000u);
    const auto result = tool.GetResult();
    ASSERT_TRUE(result);
    EXPECT_EQ(result->value, u"IEP2QTD_ReplayStepFailed");
    ASSERT_GE(result->lists[1].GetCount(), 3);
    EXPECT_EQ(result->lists[1][2], u"Quarn.MendroPE terminated unexpected.");
}

// --- When a step ends -----------------------------------------------------------------------------------------------

TEST(TestLink, AnOpenMenuKeepsTheStepOpen)
{
    constexpr int32_t kMore = 204;
    const TestStage stage;
    Server server(Start(Order().Add(Label(kMore, "More").At(110, 40, 100, 20).With(Label::kServerMenu))),
                  [](const S_Event& event, Commands& commands) {
                      if (event.code == COM_RequestContextMenu)
                          commands.Change(Update(kForm).Menu(event.element, {{7, "&Copy"}}));
                  });
    Tool tool;
    tool.Begin({u"QTD2IEP_ACTION", u"RECORD", {}});
    {
        ClientRun run(StartText(server, tool));
        C_QTDRecorder& recorder = *C_TestRecording::Of(run.Controller());
        const auto countSteps = [&recorder] { return recorder.BuildResultLists()[2].GetCount(); };
        const int32_t before = countSteps();
        Answers().MenuPart([&] {
            recorder.CompleteRecordedStep();
            EXPECT_EQ(countSteps(), before);
            Screen().Run().Key(VK_ESCAPE); // the user has seen the menu, however long the server took
        });
        Screen().Click("More", VK_RBUTTON);
        EXPECT_GT(countSteps(), before);
    }
    EXPECT_TRUE(tool.GetResult());
}

// A window in a form that is notified when the picture of a step is made.
struct Onlooker : CWnd
{
    void OnPaint() override
    {
        const CPaintDC dc(this);
        if (t_SnapshotRendering)
            whenPictured();
    }
    std::function<void()> whenPictured;
};

// An answer of the server during the picture would change what it shows.
TEST(TestLink, SendsNoHeartbeatWhileAStepIsCompleted)
{
    const TestStage stage;
    Server server(Start(Order()), Answer);
    Tool tool;
    tool.Begin({u"QTD2IEP_ACTION", u"RECORD", {}});
    {
        ClientRun run(StartText(server, tool));
        const auto countPackages = [&](bool isForced) {
            const int32_t before = server.GetPackageCount();
            run.Controller().SendHeartbeat(isForced);
            return server.GetPackageCount() - before;
        };
        int32_t pictures = 0;
        Onlooker onlooker;
        onlooker.whenPictured = [&] {
            ++pictures;
            EXPECT_EQ(countPackages(false), 0);
        };
        const HWND form = GetParent(Screen().Find(u"Save"));
        onlooker.CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 220, 10, 20, 20, form, 0);
        Screen().Click("Save");
        EXPECT_GT(pictures, 0);
        EXPECT_EQ(countPackages(false), 1);
        onlooker.DestroyWindow();
    }
    EXPECT_TRUE(tool.GetResult());
}

// --- What the server asks and does ---------------------------------------------------------------------------------

enum { kWhich = 20, kReminder = 21 };

// The server opens a menu after the click, and changes something by itself a while later.
void AskAndRemind(const S_Event& event, Commands& commands)
{
    if (event.IsClick(kSave))
        commands.Popup(kWhich, {{1, "&Tea"}, {2, "&Coffee"}});
    else if (event.IsAnswer(kWhich, 2))
        commands.Change(Update(kForm).Caption(kDone, "Coffee"));
    else if (event.code == COM_TimerExpired)
        commands.Change(Update(kForm).Caption(kDone, "Hot coffee"));
}

TEST(TestLink, AnswersMenusAndLetsTimersExpireAsRecorded)
{
    Commands start = Start(Order());
    C_Buffer timer;
    timer.WriteInt32(kReminder);
    timer.WriteInt32(3000);
    timer.WriteStringKindA("Reminder");
    timer.WriteBoolByte(false);
    start.Ask(COM_OOB_StartTimer, 1, timer);
    const auto visit = [&start](S_RecorderAction word, bool isRecording) {
        const TestStage stage;
        const Server server(start, AskAndRemind);
        Tool tool;
        tool.Begin(std::move(word));
        {
            const ClientRun run(StartText(server, tool));
            if (isRecording) {
                Answers().Menu("Coffee");
                Screen().Click("Save").Wait(4000);
                EXPECT_TRUE(Screen().Find(u"Hot coffee"));
            }
        }
        return tool.GetResult();
    };
    const auto recorded = visit({u"QTD2IEP_ACTION", u"RECORD", {}}, true);
    ASSERT_TRUE(recorded);
    ASSERT_EQ(recorded->lists[2].GetCount(), 2);
    const auto replayed = visit({u"QTD2IEP_REPLAY", u"", WithStart(recorded->lists, u"-start=order")}, false);
    ASSERT_TRUE(replayed);
    EXPECT_EQ(replayed->value, u"IEP2QTD_EndReplaySession");
    ASSERT_EQ(replayed->lists[0].GetCount(), 7);
    for (int32_t step = 0; step < 2; ++step)
        EXPECT_EQ(FirstDifference(Unpack(recorded->lists[0][step]), Unpack(replayed->lists[0][3 * step + 1])), "");
}

// Menus are requested when the user opens them, but a replay chooses their items without opening them.
TEST(TestLink, ChoosesFromAMenuThatWasNeverOpened)
{
    constexpr int32_t kItem = 7;
    const TestStage stage;
    std::atomic<bool> isChosen{false};
    const Server server(Start(Order()), [&isChosen](const S_Event& event, Commands& commands) {
        if (event.IsMenuRequest())
            commands.Change(Update(kForm).Menu(event.element, {{kItem, "&Seldom seen"}}));
        isChosen = isChosen || event.IsMenuItem(kItem);
    });
    ClientRun run(server);
    S_ShortcutEntry entry;
    entry.action = ShortcutAction::ChooseInMenu;
    entry.narrowText = EncodeBase64U(u"&Seldom seen");
    ExecuteShortcutAction(*run.Controller().FindElement(kDone), entry);
    Screen().Run();
    EXPECT_TRUE(isChosen);
}

// No test tool is connected: the recording is written into a folder, where a tool finds it later.
TEST(TestLink, ExportsAVisitThatTheStartTextAsksFor)
{
    const TestStage stage;
    const std::string folder = std::filesystem::temp_directory_path() / ("visits-" + std::to_string(getpid()));
    CreateProductRootKey(kMachineSettings);
    CreateProductRootKey(kUserSettings);
    RegWriteStringValue(u"Dir", kMachineSettings, C_StringU(platform::UnmapPath(folder)).GetText());
    RegWriteStringValue(u"Quarn.TrialDepot\\ExportKey", kSettingsOfAllProducts, u"between us");
    {
        Server server(Start(Order()), Answer);
        const ClientRun run(C_StringA(server.GetStartText() + " -TrialDepotExport").ToStringU());
        Screen().Click("Save");
        EXPECT_TRUE(Screen().Find(u"Saved"));
    }
    std::multiset<std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder + "/_Logs")) {
        if (entry.is_regular_file())
            files.insert(entry.path().filename());
    }
    EXPECT_EQ(files, (std::multiset<std::string>{".param", "00000000.qtdds", "00000000.qtdes", "00000000.qtdvs"}));
    std::filesystem::remove_all(folder);
}

// --- With a parallel process ---------------------------------------------------------------------------------------

enum { kStart = 10, kRoom = 210, kStock = 300, kCount = 305, kLeft = 306 };

// An order desk that shows the stock's form in its own. Each has a server of its own.
class TwoServers
{
public:
    explicit TwoServers(bool hasStock)
        : mbHasStock(hasStock)
    {
    }
    std::string GetStartText() const { return mDesk.GetStartText(); }

private:
    Commands StartDesk() const
    {
        Form form = Order();
        form.Size(300, 260).Add(ProcessPanel(kRoom).At(10, 110, 280, 140));
        Commands commands = Start(form);
        if (mbHasStock)
            StartProcess(commands, kStart, 1, mStock.GetStartText() + " -mpf_sid=stock");
        return commands;
    }

    const bool mbHasStock;
    Server mStock{Start(Form(kStock, "Stock")
                            .Size(200, 100)
                            .Add(PushButton(kCount, "&Count").At(10, 10, 90, 26))
                            .Add(Label(kLeft, "").At(10, 50, 150, 20))),
                  [](const S_Event& event, Commands& commands) {
                      if (event.IsClick(kCount))
                          commands.Change(Update(kStock).Caption(kLeft, "40 crates"));
                  }};
    Server mDesk{StartDesk(), [](const S_Event& event, Commands& commands) {
                     if (event.IsAnswerTo(kStart))
                         commands.Change(Update(kForm).Set(kRoom, ProcessPanel::Process(event.GetAnswer())));
                     else
                         Answer(event, commands);
                 }};
};

std::array<C_StringList, 3> RecordBoth()
{
    const TestStage stage;
    const TwoServers servers(true);
    Tool tool;
    tool.Begin({u"QTD2IEP_ACTION", u"RECORD", {}});
    {
        ClientRun run(C_StringA(servers.GetStartText() + tool.GetStartText()).ToStringU());
        Screen().Wait(300);
        Screen().Click("Count");
        Screen().Wait(300);
        EXPECT_TRUE(Screen().Find(u"40 crates"));
        // The other process reports its step later.
        const C_QTDRecorder& recorder = *C_TestRecording::Of(run.Controller());
        for (int patience = 1000; patience > 0 && recorder.BuildResultLists()[2].IsEmpty(); --patience) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            Screen().Run();
        }
        Screen().Click("Save");
    }
    const auto result = tool.GetResult();
    return result ? result->lists : std::array<C_StringList, 3>();
}

std::optional<S_RecorderAction> ReplayBoth(const std::array<C_StringList, 3>& recorded, bool hasStock)
{
    const TestStage stage;
    const TwoServers servers(hasStock);
    Tool tool;
    tool.Begin({u"QTD2IEP_REPLAY", u"", WithStart(recorded, u"-start=order")});
    {
        const ClientRun run(C_StringA(servers.GetStartText() + tool.GetStartText()).ToStringU());
    }
    return tool.GetResult();
}

TEST(TestLink, RecordsAndRepeatsParallelProcesses)
{
    const auto recorded = RecordBoth();
    ASSERT_EQ(recorded[2].GetCount(), 2);
    for (const int32_t process : {1, 0}) // in the order in which the steps happened
        EXPECT_EQ(C_QTDPackage(recorded[2][1 - process].ToStringA()).GetProcess(), process);

    const auto result = ReplayBoth(recorded, true);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->value, u"IEP2QTD_EndReplaySession");
    EXPECT_TRUE(result->lists[1].IsEmpty());
    ASSERT_EQ(result->lists[0].GetCount(), 7);
    for (int32_t step = 0; step < 2; ++step) {
        EXPECT_EQ(FirstDifference(Unpack(recorded[0][step]), Unpack(result->lists[0][3 * step + 1])), "");
        EXPECT_EQ(EventsOf(result->lists[0][3 * step + 3]), EventsOf(recorded[2][step]));
    }

    const auto without = ReplayBoth(recorded, false);
    ASSERT_TRUE(without);
    EXPECT_EQ(without->value, u"IEP2QTD_ReplayStepFailed");
    ASSERT_GE(without->lists[1].GetCount(), 3);
    EXPECT_EQ(without->lists[1][0], u"QuarnTrialDepot errorcode : 11");
}

} // namespace session_test
