// What belongs to a recorded step: pictures, menus, timers, and what happens in a parallel process.

#include "tests/testlink/order.h"

#include "control/test_recording.h"
#include "forms/element_description.h"
#include "forms/shortcuts.h"
#include "graphics/drawing/snapshot.h"
#include "sample/applications/recorder/comparison.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/long_text.h"
#include "sample/elements/process_panel.h"
#include "sample/processes.h"

#include "platform/controls/edit.h"
#include "platform/testing/answers.h"

#include <atomic>
#include <regex>
#include <thread>

namespace session_test {

// The picture at the end of a step shows the value that the server knows, not a text that is still being typed.
TEST(TestLink, TakesPicturesOfWhatTheServerKnows)
{
    constexpr int32_t kSize = 204;
    const TestStage stage;
    Server server(Start(Order().Add(TextCombo(kSize, {"Small", "Large"}, "Small").At(110, 40, 120, 21))));
    ClientRun run(server);
    // The cast gives both list entries one type, because kName is an enumerator and a braced list
    // of mixed types would not compile.
    for (const int32_t id : {int32_t{kName}, kSize}) {
        const C_Client__Element& element = *run.Controller().FindElement(id);
        const HWND window = element.GetHwnd();
        Screen().Click(window);
        // Typed text goes to the focused window, which in a combo box can be a child of the
        // element's own window. Text and selection are therefore read from the focus, while the
        // picture is taken of the element.
        const HWND edit = platform::GetFocus();
        // Taken after the click, so that both pictures show the element with the focus and can
        // differ by the typed text alone.
        const C_StringA before = StorePicture(run.Controller(), window);
        Screen().Key('A', {VK_CONTROL}).Type(u"Anna").Key('A', {VK_CONTROL});
        EXPECT_EQ(StorePicture(run.Controller(), window), before);
        EXPECT_EQ(WindowText(edit), u"Anna");
        // EM_GETSEL returns the start in the low word and the end in the high word, so 0 and 4
        // mean that all of "Anna" is still selected. Taking a picture must leave both the typed
        // text and its selection as they were.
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
    // Ctrl+End puts the caret behind the x, a word that occurs once, so the first picture has no
    // equal words to mark.
    Screen().Click(window).Key(VK_END, {VK_CONTROL});
    const C_StringA before = StorePicture(run.Controller(), window);
    // The caret now stands behind the first letter of the first "one", and the second "one" in
    // that line is its equal. The pictures would differ here if marks were drawn into them.
    Screen().Key(VK_HOME, {VK_CONTROL}).Key(VK_RIGHT);
    EXPECT_EQ(StorePicture(run.Controller(), window), before);
}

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
    // The tool begins before the client starts, because the client's start text is made from the
    // server and the tool. Its result is read after the inner block, when the client has ended.
    tool.Begin({u"QTD2IEP_ACTION", u"RECORD", {}});
    {
        ClientRun run(StartText(server, tool));
        C_QTDRecorder& recorder = *C_TestRecording::Of(run.Controller());
        // The third list has one entry for each recorded step. It is built anew on each call, so
        // the count is always the current one.
        const auto countSteps = [&recorder] { return recorder.BuildResultLists()[2].GetCount(); };
        const int32_t before = countSteps();
        // This must be set before the right click, since it is called while the menu is open. Even
        // an explicit request to complete the step must not add one then.
        Answers().MenuPart([&] {
            recorder.CompleteRecordedStep();
            EXPECT_EQ(countSteps(), before);
            Screen().Run().Key(VK_ESCAPE); // the user has seen the menu, however long the server took
        });
        Screen().Click("More", VK_RBUTTON);
        // Escape has closed the menu by now, so nothing holds the step back any longer and the
        // count may grow.
        EXPECT_GT(countSteps(), before);
    }
    EXPECT_TRUE(tool.GetResult());
}

// A window in a form that is notified when the picture of a step is made.
struct Onlooker : CWnd
{
    void OnPaint() override
    {
        // The paint context is needed even though nothing is drawn: it validates the window.
        // Without it, Windows would send WM_PAINT again and again.
        const CPaintDC dc(this);
        if (t_SnapshotRendering)
            whenPictured();
    }
    // Must be set before the window is first pictured, because calling an empty std::function
    // throws.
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
        // Returns how many packages one heartbeat has sent: 0 while a picture is being made, 1
        // when the step is complete.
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
        // The window becomes a visible child of the form that holds the Save button, so a picture
        // of that form has to paint it too.
        onlooker.CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 220, 10, 20, 20, form, 0);
        Screen().Click("Save");
        // Without this check the test would also pass if no picture had been made, as the
        // expectation in the callback would never have run.
        EXPECT_GT(pictures, 0);
        EXPECT_EQ(countPackages(false), 1);
        onlooker.DestroyWindow();
    }
    EXPECT_TRUE(tool.GetResult());
}

enum { kWhich = 20, kReminder = 21 };

// The server opens a menu after the click, and changes something by itself a while later.
void AskAndRemind(const S_Event& event, Commands& commands)
{
    // The label tells how far the visit has come: "Coffee" after the second menu item, "Hot
    // coffee" after the timer. Choosing tea changes nothing.
    if (event.IsClick(kSave))
        commands.Popup(kWhich, {{1, "&Tea"}, {2, "&Coffee"}});
    else if (event.IsAnswer(kWhich, 2))
        commands.Change(Update(kForm).Caption(kDone, "Coffee"));
    else if (event.code == COM_TimerExpired)
        commands.Change(Update(kForm).Caption(kDone, "Hot coffee"));
}

TEST(TestLink, AnswersMenusAndLetsTimersExpireAsRecorded)
{
    // Both visits start from these same commands, so the replay meets the same timer as the
    // recording.
    Commands start = Start(Order());
    C_Buffer timer;
    timer.WriteInt32(kReminder);
    timer.WriteInt32(3000);
    timer.WriteStringKindA("Reminder");
    timer.WriteBoolByte(false);
    start.Ask(COM_OOB_StartTimer, 1, timer);
    // Each visit has its own stage, server and tool, so the replay can't profit from anything that
    // the recording has left behind. A user acts during the recording alone; in the replay, the
    // steps come from the tool.
    const auto visit = [&start](S_RecorderAction word, bool isRecording) {
        const TestStage stage;
        const Server server(start, AskAndRemind);
        Tool tool;
        tool.Begin(std::move(word));
        {
            const ClientRun run(StartText(server, tool));
            if (isRecording) {
                // The answer is laid ready before the click that makes the server open the menu.
                // The wait of 4000 then outlasts the 3000 of the timer, so its expiry is recorded
                // as well.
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
    EXPECT_NE(EventsOf(recorded->lists[2][1]).Find("UgBlAG0AaQBuAGQAZQByAA"), -1) << "Reminder";
    const auto replayed = visit({u"QTD2IEP_REPLAY", u"", WithStart(recorded->lists, u"-start=order")}, false);
    ASSERT_TRUE(replayed);
    EXPECT_EQ(replayed->value, u"IEP2QTD_EndReplaySession");
    // One entry comes first and three more follow for each step, so two steps give 1 + 3 * 2 = 7.
    // The forms of step 0 are at index 1 and those of step 1 at index 4.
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
        // Once set, the flag stays set, whatever events come after the choice.
        isChosen = isChosen || event.IsMenuItem(kItem);
    });
    ClientRun run(server);
    S_ShortcutEntry entry;
    entry.action = ShortcutAction::ChooseInMenu;
    // The entry names the item by its encoded caption, including the ampersand, and not by its
    // number 7. The client can match the two only after it has asked the server for the menu.
    entry.narrowText = EncodeBase64U(u"&Seldom seen");
    ExecuteShortcutAction(*run.Controller().FindElement(kDone), entry);
    Screen().Run();
    EXPECT_TRUE(isChosen);
}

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
        // The form is made larger than the plain order, so that the panel for the other process
        // has room below.
        Form form = Order();
        form.Size(300, 260).Add(ProcessPanel(kRoom).At(10, 110, 280, 140));
        Commands commands = Start(form);
        // The stock's whole start text travels inside the desk's first commands. Without the stock
        // no process is started and the panel stays empty.
        if (mbHasStock)
            StartProcess(commands, kStart, 1, mStock.GetStartText() + " -mpf_sid=stock");
        return commands;
    }

    // The order of these three members matters: the initializer of mDesk calls StartDesk, which
    // reads mbHasStock and mStock, so both must be declared before it.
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
                     // The answer to the start command identifies the new process. Putting it into
                     // the panel is what makes the stock's form appear inside the desk.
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
        // Waits for the step of the stock, at least 5 seconds in all (1000 times 5 ms), and
        // handles messages in between so that the report can arrive. If Save were clicked earlier,
        // the order of the two steps would be uncertain.
        for (int patience = 1000; patience > 0 && recorder.BuildResultLists()[2].IsEmpty(); --patience) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            Screen().Run();
        }
        Screen().Click("Save");
    }
    const auto result = tool.GetResult();
    // Without a result the lists are empty, so the caller's check of the count fails instead of an
    // empty optional being read.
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

// The forms of a step. Whether the form of one process has the focus before the user comes to it depends on whether
// that of the other one has opened earlier.
std::string FormsWithoutFocus(const C_StringU& session)
{
    // The space before F belongs to the pattern, so attributes whose names merely end in F are
    // kept. Both F="204" and F="-1" are removed.
    return std::regex_replace(Unpack(session), std::regex(R"( F="-?\d+")"), "");
}

TEST(TestLink, RecordsAndRepeatsParallelProcesses)
{
    const auto recorded = RecordBoth();
    ASSERT_EQ(recorded[2].GetCount(), 2);
    // Process 1, the stock, was used first and is expected at index 0; process 0, the desk, at
    // index 1.
    for (const int32_t process : {1, 0}) // in the order in which the steps happened
        EXPECT_EQ(C_QTDPackage(recorded[2][1 - process].ToStringA()).GetProcess(), process);

    const auto result = ReplayBoth(recorded, true);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->value, u"IEP2QTD_EndReplaySession");
    EXPECT_TRUE(result->lists[1].IsEmpty());
    ASSERT_EQ(result->lists[0].GetCount(), 7);
    for (int32_t step = 0; step < 2; ++step) {
        EXPECT_EQ(
            FirstDifference(FormsWithoutFocus(recorded[0][step]), FormsWithoutFocus(result->lists[0][3 * step + 1])),
            "");
        EXPECT_EQ(EventsOf(result->lists[0][3 * step + 3]), EventsOf(recorded[2][step]));
    }

    // The same recording is replayed without the stock. Its first step belongs to a process that
    // doesn't exist now, so the replay must report a failure instead of reaching its end.
    const auto without = ReplayBoth(recorded, false);
    ASSERT_TRUE(without);
    EXPECT_EQ(without->value, u"IEP2QTD_ReplayStepFailed");
    ASSERT_GE(without->lists[1].GetCount(), 3);
    EXPECT_EQ(without->lists[1][0], u"QuarnTrialDepot errorcode : 11");
}

} // namespace session_test
