// A user's visit is recorded and replayed by a test tool that is connected to the client.

#include "tests/testlink/order.h"

#include "base/packing/digests.h"
#include "base/packing/keyed_cipher.h"
#include "base/process/message_box.h"
#include "comm/recorded_passwords.h"
#include "diagnostics/crash_report.h"
#include "forms/shortcuts.h"
#include "sample/applications/recorder/comparison.h"
#include "testlink/secrets.h"
#include "testlink/tool_link.h"

#include "platform/dialog/message_box.h"
#include "platform/system/paths.h"
#include "platform/system/whole_file.h"

#include <atomic>
#include <set>
#include <thread>

namespace session_test {

// The tool sends one action, stays silent for 750 ms while the link's patience is 500 ms, and then
// sends two more without a pause. The silence must not end the link, and neither of the two close
// actions may be lost.
TEST(ToolLink, HearsAToolThatWasSilentForLong)
{
    constexpr int kPatience = 500; // in ms
    const TestStage stage;
    const std::string path = "/tmp/silent-tool-" + std::to_string(getpid()) + ".socket";
    // Listens before the thread starts and before the link connects, so there is something to
    // connect to whichever of them is faster.
    platform::LocalListener listener(path);
    // The thread is joined when it is destroyed. The link is declared later and so goes first; its
    // end releases the tool from its last receive. In the reverse order, the join would wait for a
    // connection that is still open.
    std::jthread tool([&listener] {
        platform::LocalSocket client = listener.Accept(10000);
        SendRecorderAction(client, {u"QTD2IEP_ACTION", u"first", {}});
        std::this_thread::sleep_for(std::chrono::milliseconds(kPatience * 3 / 2));
        SendRecorderAction(client, {u"QTD2IEP_ACTION", u"second", {}});
        SendRecorderAction(client, {u"QTD2IEP_ACTION", u"third", {}});
        ReceiveRecorderAction(client); // waits for the end
    });
    // Declared before the link, whose callback writes into it, so that it outlives the link.
    std::vector<C_StringU> heard;
    C_ToolLink link;
    ASSERT_TRUE(link.Connect(
        C_StringA(path.c_str()).ToStringU(), [&](const S_RecorderAction& action) { heard.push_back(action.value); },
        kPatience));
    // Gives up after 100 rounds of 20 ms, thus 2 seconds, which leaves ample time beyond the
    // silence of 750 ms. Too few actions then show in the comparison below.
    for (int i = 0; i < 100 && heard.size() < 3; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        Screen().Run();
    }
    EXPECT_EQ(heard, (std::vector<C_StringU>{u"first", u"second", u"third"}));
}

// Records a short visit, a name and a click on Save, and returns the three lists of the result:
// sessions, data shots and step packages, in this order. The form needs a field kName, a button
// "Save" and a place where "Saved" appears.
std::array<C_StringList, 3> Record(const Form& form = Order(), const char16_t* passwordKey = u"between us")
{
    const TestStage stage;
    SetPasswordKey(passwordKey);
    Server server(Start(form), Answer);
    Tool tool;
    tool.Begin({u"QTD2IEP_ACTION", u"RECORD", {}});
    {
        ClientRun run(StartText(server, tool));
        // Ctrl+A selects what the field already contains, so that the typed name replaces it.
        Screen().Click(run.WindowOf(kName)).Key('A', {VK_CONTROL}).Type(u"Anna");
        Screen().Click("Save");
        // Also makes sure that the server's answer has arrived before the client ends; the
        // recorded step would otherwise lack its outcome.
        EXPECT_TRUE(Screen().Find(u"Saved"));
    }
    const auto result = tool.GetResult();
    EXPECT_TRUE(result && result->value == u"IEP2QTD_EndRecordingSession");
    // Without a result, the failure is already noted, and empty lists come back. Callers that need
    // a step check the count before they index.
    return result ? result->lists : std::array<C_StringList, 3>();
}

// Replays a recording against a form that may differ from the recorded one. The value, if wanted,
// receives what the server hears from the field kName; the question is a second form that is open
// from the start. The result is empty if the tool got none.
std::optional<S_RecorderAction> Replay(const std::array<C_StringList, 3>& recorded, const Form& form,
                                       std::string* value = nullptr, const char16_t* modification = u"",
                                       const Form* question = nullptr)
{
    const TestStage stage;
    SetPasswordKey();
    Commands start = Start(form);
    if (question)
        start.Show(*question);
    // The pointer itself is copied into the handler and may be null, hence the check. If the
    // server hears nothing from the field, the caller's string stays as it was.
    Server server(start, [value](const S_Event& event, Commands& commands) {
        if (value && event.IsValueOf(kName))
            *value = event.GetText();
        Answer(event, commands);
    });
    Tool tool;
    StepLists steps = WithStart(recorded, u"-start=order");
    // WithStart leaves an entry for this in the third list. An empty text means a replay without
    // modification.
    steps[2][1] = modification;
    tool.Begin({u"QTD2IEP_REPLAY", u"", steps});
    {
        // Nobody clicks here: starting and ending the client is enough, as the replay does the
        // steps.
        const ClientRun run(StartText(server, tool));
    }
    return tool.GetResult();
}

TEST(TestLink, RecordsAndRepeatsAVisit)
{
    const auto recorded = Record();
    ASSERT_EQ(recorded[2].GetCount(), 1);
    EXPECT_NE(Unpack(recorded[1][0]).find("element=\"202\""), std::string::npos) << "what the server heard";
    const auto result = Replay(recorded, Order());
    ASSERT_TRUE(result);
    EXPECT_EQ(result->value, u"IEP2QTD_EndReplaySession");
    EXPECT_TRUE(result->lists[1].IsEmpty());
    // The verdict comes first, and then three entries for the only step. The first of these is
    // compared with the recorded session, the last with the recorded events.
    ASSERT_EQ(result->lists[0].GetCount(), 4);
    EXPECT_EQ(result->lists[0][0], u"Version 1:SUCCEEDED:");
    EXPECT_EQ(Unpack(result->lists[0][1]), Unpack(recorded[0][0])); // all forms look the same as in the recording
    EXPECT_EQ(EventsOf(result->lists[0][3]), EventsOf(recorded[2][0]));
}

// The tool finds the content of a file by its name, and checks it.
TEST(TestLink, ExportsAreReadWithTheKeyOfTheUser)
{
    constexpr char16_t kText[] = u"Anna has pressed Save";
    const TestStage stage;
    const std::string path = "/tmp/test-export-" + std::to_string(getpid());
    // The same file has two names: the client gets the unmapped one, while the test reads and
    // deletes it by the name that the system knows.
    const C_StringU file(platform::UnmapPath(path));
    // Both must be false. Since there is no key yet, the right side is reached, and it has to
    // refuse to write.
    EXPECT_FALSE(HasExportKey() || WriteExportFile(file, kText));
    CreateProductRootKey(kUserSettings);
    RegWriteStringValue(u"Quarn.TrialDepot\\ExportKey", kSettingsOfAllProducts, u"ours");
    ASSERT_TRUE(HasExportKey() && WriteExportFile(file, kText));
    const std::string archive = platform::RealFileContent(path.c_str());
    // Removed as soon as the content is in memory, so that a failure further down leaves no file
    // behind.
    std::filesystem::remove(path);
    C_ZipReader zip;
    ASSERT_TRUE(zip.Open({reinterpret_cast<const uint8_t*>(archive.data()), archive.size()}));
    // The archive counts bytes and the text has two bytes for each character: the 21 characters of
    // kText make 42 bytes.
    std::u16string text(static_cast<size_t>(zip.data.GetByteLength() / 2), u'\0');
    std::memcpy(text.data(), zip.data.GetDataBytes(), text.size() * 2);
    const auto length = static_cast<int32_t>(text.size() * 2);
    // Decrypts in place. The name checked below contains the digest of the plain text, so this
    // must happen before the digest is computed.
    C_KeyedStreamCipher("ours").Apply(text.data(), length);
    EXPECT_EQ(text, kText);
    EXPECT_EQ(zip.name, C_StringA("c").Concat(ComputeRipemd160Hex(length, text.data())).Concat(".utx"));
}

TEST(TestLink, RepeatsPasswordsOnlyWithTheirKey)
{
    const Form login = Form(kForm, "Login")
                           .Size(300, 120)
                           .Add(MaskEdit(kName, "", 2).At(10, 10, 200, 20))
                           .Add(PushButton(kSave, "&Save").At(10, 40, 90, 26))
                           .Add(Label(kDone, "").At(10, 80, 200, 20));
    // The recording is made with each of these keys, while Replay always uses the default of
    // SetPasswordKey. Only the last one fits, and only then may the server hear "Anna".
    for (const char16_t* key : {u"", u"another", u"between us"}) {
        const bool isKnown = key == std::u16string_view(u"between us");
        const S_RecorderAction recorded{u"", u"", Record(login, key)};
        std::string typed;
        const auto replayed = Replay(recorded.lists, login, &typed);
        ASSERT_TRUE(replayed);
        EXPECT_EQ(typed, isKnown ? "Anna" : "");
        // Record and Replay had stages of their own, which are gone by now, so the key is set once
        // more before the comparison.
        const TestStage stage;
        SetPasswordKey();
        std::ostringstream report;
        EXPECT_EQ(recorder::Compare(recorded, *replayed, report), isKnown) << report.str();
        // With a wrong key, it isn't enough that the comparison fails: the report must also name
        // the key as the cause.
        EXPECT_EQ(report.str().find("ValueKey") != std::string::npos, !isKnown) << report.str();
    }
}

// The server can begin a step without the user. A replay waits until it does.
TEST(TestLink, WaitsForStepsThatTheServerBegins)
{
    C_Buffer data;
    data.WriteBlobA("zip");
    // Runs the recording and the replay against the same server, so that they differ only in the
    // tool's first word and in what the user does.
    const auto visit = [&data](S_RecorderAction first, const std::function<void(ClientRun&)>& act) {
        const TestStage stage;
        SetPasswordKey();
        bool isTold = false;
        // The handler uses the server that is being made, so the variable must exist before the
        // handler does. It is filled before a client can connect.
        std::optional<Server> server;
        server.emplace(Start(Order()).Raw(COM_InputIdle).Raw(COM_TD_DataShotData_DF, data), [&](const S_Event& event,
                                                                                                Commands& commands) {
            Answer(event, commands);
            // The exchange returns false only for the first event, so the news is sent once,
            // however many events follow.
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
        // The heartbeat gives the server an occasion to answer without a step of the user. The
        // news must be visible before the click, or it would become part of the click's step.
        run.Controller().SendHeartbeat(true);
        EXPECT_TRUE(Screen().Run().Find(u"News"));
        Screen().Click("Save");
    });
    const S_RecorderAction result =
        visit({u"QTD2IEP_REPLAY", u"", WithStart(recorded.lists, u"-start=order")}, [](ClientRun&) {});
    EXPECT_EQ(result.value, u"IEP2QTD_EndReplaySession");
    ASSERT_EQ(recorded.lists[0].GetCount(), 3); // the beginning, the news, and the click
    // The verdict and four groups of three entries. The recorded sessions are compared from the
    // second group on, with the entries 4, 7 and 10.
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
    // The four letters are eight bytes in UTF-16, whose Base64 ends with a padding sign. The
    // search leaves it out, and -1 means that nothing was found.
    EXPECT_EQ(EventsOf(recorded[2][0]).Find("QQBuAG4AYQA"), -1); // "Anna" in Base64
    std::string value;
    ASSERT_TRUE(Replay(recorded, form, &value));
    // The password must be encrypted in the recording only; the server gets it as it was typed.
    EXPECT_EQ(value, "Anna");

    const TestStage stage;
    SetPasswordKey();
    std::set<int32_t> lengths;
    // The same four letters are encrypted a hundred times. With a fixed padding, the set would
    // hold a single length; more than five show that the length varies from one call to the next.
    for (int i = 0; i < 100; ++i)
        lengths.insert(EncryptRecordedPassword(u"Anna").GetLength());
    EXPECT_GT(lengths.size(), 5u) << "nobody can see how long it is";
}

TEST(TestLink, ReportsWhatAChangedApplicationLacks)
{
    const auto recorded = Record();
    // The form and its field are as before, so the name can still be typed. The step then fails at
    // the click, for which there is no button.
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
    // Record returns the sessions first, but a light replay wants the packages first and the
    // sessions second. Its third list gets one empty entry, and the data shots aren't used.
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
        // The user hasn't done anything yet, so only the replay can have pressed Save.
        EXPECT_TRUE(Screen().Find(u"Saved"));
        // Finds the field by the text that the replay has typed into it, which checks the typing
        // as well.
        Screen().Click("Anna").Key('A', {VK_CONTROL}).Type(u"Berta").Click("Save");
    }
    // Each name is heard once: "Anna" from the replay and "Berta" from the user. A replay that
    // went on beside the user would add to the list.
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
    // Counted in the server's handler while the loop below reads it, hence atomic.
    std::atomic<int> clicks = 0;
    Server server(Start(Order()), [&clicks](const S_Event& event, Commands& commands) {
        clicks += event.IsClick(kSave);
        Answer(event, commands);
    });
    Tool tool;
    const S_RecorderAction again{u"QTD2IEP_LIGHTREPLAY", u"", steps};
    // The same action is handed over twice, as the beginning and as what the tool sends later on.
    tool.Begin(again, 3, again);
    {
        const ClientRun run(StartText(server, tool));
        // Without this loop, the client could end before the second replay has begun. It waits for
        // at most 1000 rounds of 10 ms, thus about 10 seconds.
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
    // A label takes the place and size of the field, so the recorded typing has no target. The
    // button is still there, and "Saved" shows that the light replay went on to it. A full replay
    // fails when an element is missing.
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
    // Builds the form of the recording anew and lets each caller change the field or the button
    // before they are added. Everything else stays equal, so a failure can only come from that
    // change.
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
        // The third error entry holds the words for the tester. They must give the actual reason,
        // not only say that the step failed.
        EXPECT_GE(result->lists[1][2].ToStringA().Find(reason), 0) << result->lists[1][2].ToStringA().GetText();
    }
}

TEST(TestLink, TellsWhichElementsAreNewOrMissing)
{
    constexpr int32_t kOld = 204, kNew = 205;
    // Both notes stand at the same place, so the number and the text are what differs between
    // them.
    const auto note = [](int32_t id, const char* text) { return Label(id, text).At(100, 40, 100, 20); };
    const auto recorded = Record(Order().Add(note(kOld, "By post")));
    const auto result = Replay(recorded, Order().Add(note(kNew, "By train")));
    ASSERT_TRUE(result);
    // No step uses the note, so the replay runs through: the verdict and three entries, as for an
    // unchanged form.
    ASSERT_EQ(result->lists[0].GetCount(), 4);
    // A minus marks a number that only the recording has, and a plus one that only the replayed
    // form has.
    EXPECT_NE(Unpack(result->lists[0][1]).find("D=\"-204;+205;\""), std::string::npos);
}

// A step must fail when its whole form is missing.
TEST(TestLink, FailsWhenAFormIsMissing)
{
    // The title is the same, but the form has another number and lacks the elements of the
    // recorded step. The errors are those of a missing button.
    const auto result = Replay(Record(), Form(kForm + 1, "Order").Size(300, 120));
    ASSERT_TRUE(result);
    EXPECT_EQ(result->value, u"IEP2QTD_ReplayStepFailed");
    EXPECT_EQ(GetErrors(*result), "6 10");
}

// A question that wasn't asked in the recording stops a replay, unless other forms remain usable beside it.
TEST(TestLink, FailsBehindAQuestion)
{
    const auto recorded = Record();
    // The two rounds differ only in whether the question is modal. Beside a form that isn't modal,
    // the order can still be used, so the replay must end well and without errors.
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
    // Not const, because the package of the only step is replaced in each round below.
    auto recorded = Record();
    ASSERT_EQ(recorded[2].GetCount(), 1);
    C_RecordedStep step;
    const C_StringA nowhere = "7:/-1,7,0,\"\"/-1,8,0,\"\"/-10,9,-1";
    // The first action presses the button, to which the server answers. The second is for the
    // element 7 and comes too late; the modification goes with this case only.
    step.Add({.elementId = kSave, .action = ShortcutAction::Press, .parameters = "-1~0;"}, {});
    step.Add({.elementId = 7, .action = ShortcutAction::Press, .parameters = "-1~0;"}, {.path = nowhere});
    const C_StringU late = BuildStepPackage(step, {}, {}).ToStringU();
    // Each case has a package, a modification and the errors expected from it. The first package
    // is a real one that breaks off after 60 characters.
    const std::tuple<C_StringU, const char16_t*, const char*> cases[] = {
        {C_StringU(recorded[2][0].GetView().substr(0, 60)), u"", "13"},
        {u"Version 2", u"", "13"},
        {late, u"CRTSTMP^0^1500", "5 10"}, // the step has ended by then
    };
    for (const auto& [package, modification, errors] : cases) {
        // The replacement stays: after the loop, the recording still contains the package of the
        // last case.
        recorded[2][0] = package;
        const auto result = Replay(recorded, Order(), nullptr, modification);
        ASSERT_TRUE(result);
        EXPECT_EQ(result->value, u"IEP2QTD_ReplayStepFailed");
        EXPECT_EQ(GetErrors(*result), errors);
    }
    const TestStage stage;
    Server server(Start(Order()), Answer);
    Tool tool;
    StepLists steps = WithStart(recorded, u"-start=order");
    // The recording used here is the one with the last damaged package, yet only the error 8 is
    // expected. The surplus entry is thus reported in place of that step's own errors.
    steps[1].Add({}); // belongs to no step
    tool.Begin({u"QTD2IEP_REPLAY", u"", steps});
    {
        const ClientRun run(StartText(server, tool));
    }
    const auto result = tool.GetResult();
    ASSERT_TRUE(result);
    EXPECT_EQ(GetErrors(*result), "8");
}

TEST(TestLink, ReportsWhyTheConnectionFailed)
{
    // A recording and a replay must report the failed connection in the same way.
    for (const char16_t* word : {u"QTD2IEP_ACTION", u"QTD2IEP_REPLAY"}) {
        const TestStage stage;
        // Nobody could answer a message box during a test, so each one counts as a failure. IDOK
        // lets the client go on regardless, and the former handler is put back at the end of the
        // round.
        const MessageHandler former = SetMessageHandler([](HWND, const C_StringU& text, const C_StringU&, UINT) {
            ADD_FAILURE() << "a question: " << text.ToStringA().GetText();
            return IDOK;
        });
        Tool tool;
        tool.Begin({word, u"RECORD", {}});
        {
            // This relies on nothing listening at port 1. The tool is connected all the same, so
            // it can be told why there is no server.
            const ClientRun run(C_StringA("-host=127.0.0.1 -port=1" + tool.GetStartText()).ToStringU());
            EXPECT_FALSE(run.HasStarted());
        }
        const auto result = tool.GetResult();
        ASSERT_TRUE(result);
        EXPECT_EQ(result->value, u"IEP2QTD_ConnectFailed");
        ASSERT_GE(result->lists[1].GetCount(), 7);
        EXPECT_EQ(result->lists[1][2], u"Cannot start interpreter for application to test.");
        // The host and the port must appear in what the tester reads, so that a wrong address can
        // be recognized.
        EXPECT_NE(recorder::FindStartFailure(*result).find("127.0.0.1:1. "), std::string::npos);
        SetMessageHandler(former);
    }
}

TEST(TestLink, EndsAReplayWhoseServerIsGone)
{
    const auto recorded = Record();
    const TestStage stage;
    SetPasswordKey();
    // The handler can't name the server while that is still being made, so it calls this function,
    // which is filled right after. It must be filled before the client starts, because calling an
    // empty std::function throws.
    std::function<void()> hangUpNext; // called instead of answering the replayed click
    Server server(Start(Order()), [&](const S_Event&, Commands&) { hangUpNext(); });
    hangUpNext = [&server] { server.Next(Fault::HangUp); };
    Tool tool;
    tool.Begin({u"QTD2IEP_REPLAY", u"", WithStart(recorded, u"-start=order")});
    // Measures the whole run, start of the client included. The difference is unsigned, so it
    // stays right even if the tick count begins again at zero in between.
    const DWORD start = platform::GetTickCount();
    {
        const ClientRun run(StartText(server, tool));
        // The switch is off only while the replay runs; the check behind the block makes sure that
        // the client turns it on again for a user.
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

// No test tool is connected: the recording is written into a folder, where a tool finds it later.
TEST(TestLink, ExportsAVisitThatTheStartTextAsksFor)
{
    const TestStage stage;
    // The process number keeps test runs that happen at the same time out of each other's folders.
    const std::string folder = std::filesystem::temp_directory_path() / ("visits-" + std::to_string(getpid()));
    CreateProductRootKey(kMachineSettings);
    CreateProductRootKey(kUserSettings);
    // The client gets the folder under its own kind of path, while the test goes on with the
    // system's.
    RegWriteStringValue(u"Dir", kMachineSettings, C_StringU(platform::UnmapPath(folder)).GetText());
    RegWriteStringValue(u"Quarn.TrialDepot\\ExportKey", kSettingsOfAllProducts, u"between us");
    {
        Server server(Start(Order()), Answer);
        // The start text carries two things to check in the export: a password, which must not be
        // written, and a start name with both kinds of slashes, which can't be part of a folder's
        // name as they are. From a/b\c the folder gets " a_b_c".
        const ClientRun run(
            C_StringA(server.GetStartText() + " -TrialDepotExport -backuphost=anna:Summer@b -start=a/b\\c")
                .ToStringU());
        Screen().Click("Save");
        EXPECT_TRUE(Screen().Find(u"Saved"));
    }
    // A multiset, so that a file that was written twice in different folders isn't overlooked.
    std::multiset<std::string> files;
    // Runs after the client has ended, when the export is complete. If the folder was never made,
    // the iterator throws, and the test fails here.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder + "/_Logs")) {
        if (entry.is_regular_file())
            files.insert(entry.path().filename());
        if (entry.path().filename() == ".param") {
            const std::string visit = entry.path().parent_path().filename();
            EXPECT_TRUE(visit.starts_with("20") && visit.ends_with(" a_b_c")) << visit;
            std::string text = platform::RealFileContent(entry.path().c_str());
            // The parameters have two bytes for each character. Without the zero bytes, plain
            // letters can be searched for as ordinary text.
            std::erase(text, '\0');
            // Shows that the text is readable this way; otherwise the missing password in the next
            // check would prove nothing.
            EXPECT_NE(text.find("start=a"), text.npos) << text;
            EXPECT_EQ(text.find("Summer"), text.npos) << text;
        }
    }
    EXPECT_EQ(files, (std::multiset<std::string>{".param", "00000000.qtdds", "00000000.qtdes", "00000000.qtdvs"}));
    // The checks above are all of the kind that lets the test go on, so this is also reached after
    // one of them has failed.
    std::filesystem::remove_all(folder);
}

} // namespace session_test
