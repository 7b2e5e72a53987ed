// The user's actions in containers are recorded by a test tool and replayed.

#include "tests/client_run.h"
#include "tests/step_recorder.h"

#include "sample/elements/splitter.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"

#include "base/text/base64.h"
#include "forms/containers/tab_control.h"
#include "forms/shortcuts.h"
#include "forms/windows/docking_form.h"

#include <gmock/gmock.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Server;
using sample::Splitter;
using sample::TabControl;
using sample::TabPage;

namespace recorded_containers_test {

// Checks containers in both directions: what the mouse does must appear in the recorded events,
// and a replayed step must bring the containers back to a given state. Each test builds its form
// on a test server and lets the client show it. Positions and pages are read from the client's own
// elements, so the event text is compared with what has really happened, and ExecuteShortcutAction
// is judged by the same readings.
constexpr int32_t kForm = 100, kSplitter = 200, kLeft = 201, kRight = 202, kTabs = 300, kFirst = 310, kSecond = 320;

TEST(RecordedContainers, MoveTheirBarAndTurnTheirPagesAgain)
{
    const TestStage stage;
    Server server(Commands().Show(
        Form(kForm, "Mail")
            .Size(400, 300)
            .Add(Splitter(kSplitter, kLeft, kRight).At(0, 0, 400, 300).Grows().With(Splitter::kSideBySide))
            .Add(TabControl(kTabs, kFirst).In(kRight).At(0, 0, 190, 200))
            .Add(TabPage(kFirst, "Address").In(kTabs))
            .Add(sample::Label(311, "Street").In(kFirst).At(5, 5, 50, 20))
            .Add(TabPage(kSecond, "Orders").In(kTabs))
            .Add(sample::Label(321, "Coffee").In(kSecond).At(5, 5, 50, 20))));
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    C_Client__Controller& controller = run.Controller();
    StepRecorder recorder(controller);
    // This must refer to the element's own rectangle: its right edge is read again after the drag
    // and after the replay, where a copy would still hold the first width.
    const auto& pane = controller.FindElement(kLeft)->GetWindowRect();
    auto& tabs = dynamic_cast<C_Feme_Register&>(*controller.FindElement(kTabs));

    // Two pixels to the right of the left pane is already on the bar, which the drag then takes 50
    // pixels to the left.
    const int32_t bar = pane.right + 2;
    Screen().Drag(POINT{bar, 50}, POINT{bar - 50, 50});
    const int32_t length = pane.right;
    EXPECT_NE(recorder.TakeEvents().find("e200^95~28~" + std::to_string(length) + ";"), std::string::npos);

    // The rectangle is in the client coordinates of the tab control, while the mouse takes screen
    // coordinates.
    RECT tab = tabs.GetTabRect(*tabs.FindPageByCaption(u"Orders"));
    MapWindowPoints(tabs.m_hWnd, 0, &tab);
    Screen().Click(POINT{tab.left + 5, tab.top + 8});
    EXPECT_NE(recorder.TakeEvents().find("e320^45~0~0;"), std::string::npos);

    S_ShortcutEntry moveBar{.action = ShortcutAction::MoveBar};
    moveBar.parameters.Add(u"90");
    ExecuteShortcutAction(*controller.FindElement(kSplitter), moveBar);
    EXPECT_EQ(pane.right, 90);
    // The page to open is named by its caption in Base64, and the step is given to the page now
    // shown.
    S_ShortcutEntry turnPage{.text = EncodeBase64U(u"Address").ToStringU()};
    ExecuteShortcutAction(*controller.FindElement(kSecond), turnPage);
    EXPECT_EQ(tabs.GetCurrentPage()->GetId(), kFirst);
}

// Where there is no room for all tabs, the same ones are seen as in the recording.
TEST(RecordedContainers, ScrollTheirTabsAsTheUserHad)
{
    const TestStage stage;
    Form form(kForm, "Mail");
    form.Add(TabControl(kTabs, kFirst).At(0, 0, 160, 100));
    // Six tabs of eight letters each are too wide for 160 pixels. The pages are 310 to 315, with
    // captions from AAAAAAAA to FFFFFFFF.
    for (int32_t i = 0; i < 6; ++i)
        form.Add(TabPage(kFirst + i, std::string(8, static_cast<char>('A' + i))).In(kTabs));
    Server server(Commands().Show(form));
    ClientRun run(server);
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    // Both rounds choose the same page, so in the second one it is already open and just the tabs
    // have to move.
    for (const int32_t first : {3, 2}) {
        S_ShortcutEntry turnPage{.text = EncodeBase64U(u"DDDDDDDD").ToStringU()};
        turnPage.parameters.Add(sample::Text(std::to_string(first)));
        ExecuteShortcutAction(*run.Controller().FindElement(kFirst), turnPage);
        EXPECT_EQ(tabs.GetFirstTab(), first);
    }
}

TEST(RecordedContainers, PutToolsWhereTheyWere)
{
    constexpr int32_t kLetter = 400, kTool = 500;
    const TestStage stage;
    Server server(Commands()
                      .Show(Form(kForm, "Desk"))
                      .Show(Form(kLetter, "Letter").Size(500, 300))
                      .Show(Form(kTool, "Phrases").Size(160, 120).Docks(kLetter)));
    ClientRun run(server);
    StepRecorder recorder(run.Controller());
    auto& tool = dynamic_cast<C_Fe_DockingForm&>(*run.Controller().FindForm(kTool));
    const auto place = [&tool] {
        CRect rect;
        GetWindowRect(tool.GetRootPanel()->GetHwnd(), &rect);
        return rect;
    };
    const CRect before = place();
    // The root panel begins below the caption, so ten pixels above its top edge the mouse takes
    // hold of the caption.
    const POINT caption{before.left + 30, before.top - 10};
    Screen().Drag(caption, POINT{caption.x + 200, caption.y + 150});
    const CRect after = place();
    EXPECT_NE(after, before);
    std::string numbers;
    // The event lists left, top, width and height: a panel at 210, 160 with 160 by 120 pixels
    // gives ~210~160~160~120.
    for (const LONG number : {after.left, after.top, LONG{after.Width()}, LONG{after.Height()}})
        numbers += '~' + std::to_string(number);
    EXPECT_THAT(recorder.TakeEvents(), ::testing::HasSubstr("~1001" + numbers));

    S_ShortcutEntry move{.action = ShortcutAction::MoveAndSize};
    for (const LONG number : {before.left, before.top, LONG{before.Width()}, LONG{before.Height()}})
        move.parameters.Add(sample::Text(std::to_string(number)));
    ExecuteShortcutAction(tool, move);
    EXPECT_EQ(place(), before);

    ExecuteShortcutAction(tool, {.action = ShortcutAction::Close});
    Screen().Run();
    sample::S_Event event;
    // Other events may come before the request to close. Code -1 also ends the loop, so a missing
    // request cannot hang the test.
    do
        event = server.NextEvent(1000);
    while (event.code != -1 && !event.IsCloseRequest());
    EXPECT_EQ(event.form, kTool) << "its user has closed it";
}

} // namespace recorded_containers_test
