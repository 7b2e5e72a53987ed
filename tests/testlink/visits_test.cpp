// Visits to whole applications are recorded and replayed against a new server: events, texts and pictures must be
// equal.

#include "tests/client_run.h"
#include "tests/control/game/hand.h"
#include "tests/platform/display_of_test.h"
#include "tests/testlink/test_tool.h"

#include "forms/windows/inner_form.h"
#include "sample/applications/address_book/address_book.h"
#include "sample/applications/office/office.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/applications/planner/planner.h"
#include "sample/applications/showroom/showroom.h"
#include "sample/applications/workplace/workplace.h"
#include "sample/elements/hover_form.h"
#include "sample/elements/month_calendar.h"

#include "platform/testing/answers.h"

#include <gtest/gtest.h>

using namespace client;
using namespace sample;

namespace visits_test {

// Drives a client through a sample application while it records, then lets it replay the recording
// and compares both runs. Visit makes one run with its own server, application and tool, and hands
// back the last answer that the tool received. RecordAndReplay calls it twice: the scripted user
// acts only in the first run, and the lists recorded there, preceded by a start step, are the
// input of the second. An application type needs Start for its first commands and Answer for each
// event. A visit is passed as a plain function pointer, so its lambda cannot capture anything.
template <class Application> std::optional<S_RecorderAction> Visit(S_RecorderAction word, void (*visit)())
{
    const TestStage stage;
    SetPasswordKey();
    Application application;
    // The handler keeps a reference to the application, which must therefore be declared before
    // the server and be destroyed after it.
    const Server server(application.Start(), [&application](const S_Event& event, Commands& commands) {
        application.Answer(event, commands);
    });
    Tool tool;
    // Begin starts the thread that accepts the client and sends it the word, so it comes before
    // the client runs. A client that does not connect in time leaves the result empty.
    tool.Begin(std::move(word));
    {
        // The run has a block of its own, so the client is gone before the result is awaited
        // below.
        const ClientRun run(C_StringA(server.GetStartText() + tool.GetStartText()).ToStringU(), 700, 480);
        if (visit)
            visit();
    }
    // This blocks until the thread of the tool has finished. The future behind it can be read only
    // once, which is enough because each visit has its own tool.
    return tool.GetResult();
}

std::string Events(const C_StringU& package)
{
    return std::string(EventsOf(package).GetView());
}

// `steps` is the number of event packages that the recording must contain. A failed ASSERT leaves
// only this function, so a test with several calls still makes the later ones.
template <class Application> void RecordAndReplay(int steps, void (*visit)())
{
    const auto recorded = Visit<Application>({u"QTD2IEP_ACTION", u"RECORD", {}}, visit);
    ASSERT_TRUE(recorded);
    EXPECT_EQ(recorded->lists[2].GetCount(), steps);
    const auto replayed =
        Visit<Application>({u"QTD2IEP_REPLAY", u"", WithStart(recorded->lists, u"-start=visit")}, nullptr);
    ASSERT_TRUE(replayed);
    EXPECT_EQ(replayed->value, u"IEP2QTD_EndReplaySession");
    for (const C_StringU& line : replayed->lists[1])
        ADD_FAILURE() << line.ToStringA().GetText();
    // WithStart puts one step in front, so the list of the replay is shifted against the
    // recording: the session of a step is at 3 * step + 1 and its events are at 3 * step + 3. For
    // step 2 these are entries 7 and 9 of ten. The second condition ends the loop where a replay
    // is shorter.
    for (int32_t step = 0; step < recorded->lists[2].GetCount() && 3 * step + 3 < replayed->lists[0].GetCount();
         ++step) {
        SCOPED_TRACE("step " + std::to_string(step));
        EXPECT_EQ(Events(replayed->lists[0][3 * step + 3]), Events(recorded->lists[2][step]));
        // Comparing the first difference with an empty text keeps the message to one pair of lines
        // instead of two whole sessions.
        EXPECT_EQ(FirstDifference(Unpack(recorded->lists[0][step]), Unpack(replayed->lists[0][3 * step + 1])), "");
    }
}

TEST(Visits, ToTheOrderDeskAreRepeated)
{
    RecordAndReplay<OrderDesk>(9, [] {
        Screen().Click(POINT{150, 35}).Type(u"Anna");
        Screen().Click("Coffee").Click("Add").Click("Tea").Click("Add");
        Answers().Menu("About");
        Screen().Click(POINT{65, 10}).Key(VK_RETURN);
        Screen().Click("Send").Key('Y');
        const C_Client__Controller& controller = *C_Client__Controller::GetCurrent();
        // The cast to a reference throws if the first form is of another type, so a wrong order of
        // forms ends the test at once.
        dynamic_cast<C_Fe_OCXForm&>(*controller.GetForms()[0]).SendCloseRequest(0);
        Screen().Run();
    });
}

// The server ends the client program itself. The test tool must still get the recording.
TEST(Visits, AreReportedWhenTheServerEndsThem)
{
    const platform::DisplayOfTest display;
    Server server(Commands().Show(Form(100, "Order").Size(200, 100)));
    Tool tool;
    tool.Begin({u"QTD2IEP_ACTION", u"RECORD", {}});
    // The client is a separate program here, expected in the same folder as the test program, so
    // it must have been built before this test runs.
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "deskfront";
    server.Send(Commands().CloseClient());
    display.Run("'" + program + "' " + server.GetStartText() + tool.GetStartText());
    const auto result = tool.GetResult();
    ASSERT_TRUE(result);
    EXPECT_EQ(result->value, u"IEP2QTD_EndRecordingSession");
}

TEST(Visits, ToTheOfficeAreRepeated)
{
    RecordAndReplay<Office>(5, [] {
        constexpr POINT kInvoice{197, 153}, kPeople{266, 110}, kAnswer{141, 12};
        Screen().Click(kInvoice).Click(kPeople);
        Screen().Click(kAnswer).Click("Thank you for your letter.");
        RECT letter;
        GetWindowRect(GetAncestor(Screen().Find(u"Thank you for your letter."), GA_ROOT), &letter);
        // The window is looked up at run time and dragged by 30 to the right and 30 down. If its
        // corner is at (200, 80), the mouse goes from (300, 92) to (330, 122).
        Screen().Drag(POINT{letter.left + 100, letter.top + 12}, POINT{letter.left + 130, letter.top + 42});
    });
}

// Actions that the server is not told about, such as some keys, a year with two digits, and a drag of a caption's edge.
TEST(Visits, ShowInEachStepWhatTheServerKnows)
{
    // These are static so that the lambdas below can use them without a capture.
    static constexpr POINT kColours{279, 164}, kYear{125, 188}, kEdgeOfCaption{582, 225}, kNode{649, 431},
        kBarOfPeople{461, 268};
    RecordAndReplay<Showroom>(2, [] {
        Screen().Key(VK_LEFT, {VK_SHIFT}).Key(VK_DOWN).Key(VK_LEFT);
        Screen().Click(kColours).Key(VK_ESCAPE).Wait(1000).Click("Extras");
    });
    RecordAndReplay<AddressBook>(
        2, [] { Screen().Click(kBarOfPeople).Wait(1000).Key(VK_LEFT, {VK_SHIFT}).Click("5000 people").Wait(1000); });
    RecordAndReplay<OrderDesk>(4, [] {
        Screen().Click(kYear).Type(u"12").Key(VK_RETURN).Wait(1000);
        Screen().Drag(kEdgeOfCaption, POINT{kEdgeOfCaption.x - 20, kEdgeOfCaption.y}).Wait(1000).Click("Tip");
    });
    // The node is dragged from (649, 431) to (499, 457), which must give a single step.
    RecordAndReplay<Planner>(1, [] { Screen().Drag(kNode, POINT{kNode.x - 150, kNode.y + 26}).Wait(1000); });
}

// The desk asks the stock, which is another process, before it answers. The user orders a second time meanwhile.
TEST(Visits, RepeatAnOrderThatWasSentTwice)
{
    const auto recorded = Visit<Workplace>({u"QTD2IEP_ACTION", u"RECORD", {}}, [] {
        constexpr POINT kOrder{80, 33};
        Screen().Wait(300).Click(kOrder).Wait(1000);
        // Nothing waits between these two clicks, so the second can arrive while the first order
        // is still unanswered. With the click before them they make the three steps expected
        // below.
        for (int i = 0; i < 2; ++i)
            game::hand::Click(kOrder);
        Screen().Wait(300);
    });
    ASSERT_TRUE(recorded);
    ASSERT_EQ(recorded->lists[2].GetCount(), 3);
    const auto replayed =
        Visit<Workplace>({u"QTD2IEP_REPLAY", u"", WithStart(recorded->lists, u"-start=visit")}, nullptr);
    // Three recorded steps give 3 * 3 + 1 = 10 entries. Entry 7 is thus the session that belongs
    // to recorded step 2.
    ASSERT_TRUE(replayed && replayed->lists[0].GetCount() == 10);
    for (const C_StringU& session : {recorded->lists[0][2], replayed->lists[0][7]})
        EXPECT_NE(Unpack(session).find("Ordered: 25 crates are left"), std::string::npos);
}

// The calendar has no date, so it begins with today. One button is only visible under the mouse.
class Diary
{
public:
    enum { kCorner = 210, kSecret };

    Commands Start() const
    {
        return Commands().Show(
            Form(100, "Diary")
                .Size(300, 200)
                .Add(MonthCalendar(201, C_Date::Empty()).At(10, 10, 180, 150))
                .Add(PushButton(202, "Read").At(200, 10, 80, 24))
                .Add(HoverForm(kCorner, 0xFEF7F0).At(200, 40, 90, 60))
                .Add(PushButton(kSecret, "Secret").In(kCorner).At(5, 5, 80, 24).With(HoverForm::kShownUnderMouse)));
    }
    // No event needs an answer, but Visit calls this for every application.
    void Answer(const S_Event&, Commands&) const {}
};

TEST(Visits, UseTheDateOfTheRecording)
{
    // Day 60 is in the upper half and the year in the lower: 31 days of January and 29 of February
    // make it the 29th of February 2024.
    constexpr int32_t kLeapDay = 60 << 16 | 2024;
    SetSubstituteNow(kLeapDay, 0);
    RecordAndReplay<Diary>(1, [] {
        Screen().Click("Read").Wait(1000);
        // The visit runs only while recording, so the substitute is already reset when the replay
        // starts. Equal sessions then show that the date came from the recording.
        SetSubstituteNow(0, 0);
    });
}

TEST(Visits, ExpandHoverForms)
{
    RecordAndReplay<Diary>(3, [] {
        const auto windowOf = [](int32_t id) { return C_Client__Controller::GetCurrent()->FindElement(id)->GetHwnd(); };
        // The mouse must be over the corner before the hidden button can be found and clicked. The
        // three clicks are the three expected steps; moving the mouse adds none.
        Screen().Move(windowOf(Diary::kCorner)).Wait(300).Click("Secret").Wait(1000).Click("Read").Wait(1000);
        Screen().Click("Read").Move(windowOf(Diary::kCorner)).Wait(1000);
    });
}

// Clicks on containers, a window that opens, and a shortcut.
class House
{
public:
    enum { kForm = 100, kRoom = 201, kCorner = 202, kBell = 203, kKitchen = 300, kStove = 401 };

    Commands Start() const
    {
        return Commands().Show(
            Form(kForm, "House")
                .Size(400, 300)
                .Reports(Form::kActivation | Form::kDeactivation)
                .Shortcut(Ctrl + Key::S)
                .Add(Panel(kRoom).At(10, 10, 100, 60).Reports(Panel::kClicks))
                .Add(GroupBox(kCorner, "Corner").At(120, 10, 100, 60).Reports(Report<GroupBox>{0x20000}))
                .Add(Label(kBell, "Bell").At(10, 80, 100, 20).Reports(Report<Label>{0x8})));
    }
    void Answer(const S_Event& event, Commands& commands) const
    {
        if (event.IsClick(kRoom))
            commands.Show(Form(kKitchen, "Kitchen")
                              .Size(200, 100)
                              .Reports(Form::kActivation | Form::kDeactivation)
                              .Add(Panel(kStove).At(10, 10, 100, 60).Reports(Panel::kClicks)));
    }
};

TEST(Visits, ToOtherWindowsAreRepeated)
{
    RecordAndReplay<House>(6, [] {
        const auto middleOf = [](int32_t id) { return C_Client__Controller::GetCurrent()->FindElement(id)->GetHwnd(); };
        Screen().Click(middleOf(House::kCorner)).Key('S', {VK_CONTROL}).DoubleClick("Bell");
        // Each argument is evaluated only after the call before it in the chain. The stove is
        // therefore looked up when the click on the room has been made, as its window does not
        // exist earlier.
        Screen().Click(middleOf(House::kRoom)).Click(middleOf(House::kStove)).Click(middleOf(House::kCorner));
    });
}

} // namespace visits_test
