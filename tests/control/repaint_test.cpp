// Only changed parts are laid out and painted again. The result must be the same as if everything had been repainted.

#include "tests/client_run.h"
#include "tests/control/game/hand.h"
#include "tests/control/game/seeds.h"

#include "sample/applications/letter/letter.h"
#include "sample/applications/office/office.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/applications/planner/planner.h"
#include "sample/applications/showroom/showroom.h"
#include "sample/applications/workshop/workshop.h"
#include "sample/elements/calendar.h"
#include "sample/elements/graph.h"
#include "sample/elements/list_box.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/sub_form_combo.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/table.h"

#include "forms/form.h"

#include "platform/system/system_values.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Update;

namespace repaint_test {

// Checks that painting only the changed parts leaves the same picture as painting everything. The
// comparison follows one pattern: act, keep the pixels, force a full repaint and compare the
// pixels again. The actions are updates from the server, changes of the focus, mouse and keyboard
// steps, and random visits to sample applications. The test with the mouse also limits how many
// pixels a step may paint, and the last test watches an animated picture instead.
TEST(Repaint, ChangesLeaveNoOldPixels)
{
    TestStage stage;
    constexpr RECT kScreen{0, 0, 400, 300};
    SetMonitors({{kScreen, kScreen}});
    using sample::Anchor;
    // Label 211 keeps its size and hangs on 205: with 205 at 10 and 60 wide, the offset of 5 puts
    // it at 75. When the step "moved" places 205 at 150 with a width of 90, it must follow to 245,
    // although the update does not name it.
    constexpr sample::S_Anchoring kBeside205{
        {Anchor::FarEdgeOf, 205}, {Anchor::NearEdgeOf, 205}, Anchor::KeepsSize, Anchor::KeepsSize};
    const Form form = Form(100, "Order")
                          .Add(sample::Panel(300).At(0, 100, 380, 150).Framed())
                          .Add(sample::GroupBox(301, "Box").In(300).Framed())
                          .Add(sample::Label(201, "A long text in a label").At(10, 10, 200, 20))
                          .Add(sample::PushButton(202, "Button").At(10, 40, 80, 24))
                          .Add(sample::CheckBox(203, "Choice").At(110, 40, 90, 20))
                          .Add(sample::MaskEdit(204, "Field").At(220, 40, 90, 20))
                          .Add(sample::Label(205, "Moves").At(10, 70, 60, 20).Colours(0x0000FF, 0xFFFF00))
                          .Add(sample::Label(211, "Follows").At(5, 0, 50, 20).Anchored(kBeside205))
                          .Add(sample::PushButton(206, "Inside").At(20, 30, 80, 24).In(300))
                          .Add(sample::MaskEdit(208).At(320, 40, 70, 20))
                          .Add(sample::Graphic(209, -1).At(0, 255, 180, 40))
                          .Add(sample::Label(210, "Wider than its label").At(5, 5, 40, 20).In(209));
    using sample::Element;
    using sample::MaskEdit;
    // Each step starts from what the steps before have left, so the order counts: the panel must
    // be hidden before it can come back, and 212 removed before it is added again. Attributes
    // gives the whole set, so a flag that is left out is taken away: 202 with kEnabled alone is
    // hidden. The first 212 ends at 350 + 45 = 395, inside the screen, while the second reaches
    // 380 + 60 = 440, beyond it.
    const std::pair<const char*, Update> steps[] = {
        {"shorter text", Update(100).Caption(201, "short")},
        {"shorter text on a picture", Update(100).Caption(210, "short")},
        {"hidden", Update(100).Attributes(202, Element::kEnabled)},
        {"shown again", Update(100).Attributes(202, Element::kEnabled | Element::kVisible)},
        {"disabled", Update(100).Attributes(203, Element::kVisible)},
        {"checked", Update(100).Set(203, sample::CheckBox::Value(1))},
        {"coloured", Update(100).Colours(201, 0x00FF00, 0x800000)},
        {"moved", Update(100).Place(205, 150, 72, 90, 22)},
        {"hint", Update(100).Set(208, MaskEdit::Placeholder("Hint"))},
        {"focus", Update(100).Focus(208)},
        {"focus colours", Update(100).Set(208, MaskEdit::FocusColours(0x800000, 0xC0FFFF))},
        {"panel hidden", Update(100).Attributes(300, Element::kEnabled)},
        {"panel back", Update(100).Attributes(300, Element::kEnabled | Element::kVisible | Element::kFramed)},
        {"removed", Update(100).Remove(206)},
        {"added", Update(100).Add(sample::Label(207, "New").At(250, 10, 60, 20))},
        {"added at the end", Update(100).Add(sample::Label(212, "Last").At(350, 275, 45, 20))},
        {"removed at the end", Update(100).Remove(212)},
        {"added beyond the end", Update(100).Add(sample::Label(212, "Far").At(380, 275, 60, 20))},
        {"removed beyond the end", Update(100).Remove(212)},
        {"removed with what is in it", Update(100).Remove(300).Remove(301)},
    };
    sample::Server server(Commands().Show(form));
    ClientRun run(server);
    std::vector<uint32_t> former;
    for (const auto& [name, update] : steps) {
        const C_Buffer written = update.Write();
        C_Buffer record = written; // reading begins at its first value
        UpdateDialog(run.Controller(), record);
        run.Controller().WaitWithMessagePump(true, false);
        Screen().Run();
        const std::vector<uint32_t> partly = Screen().Pixels();
        const I_Client__PanelWndAccessor& view = *run.Controller().FindForm(100)->GetRootPanel()->GetAccessor();
        const SIZE content = view.GetPanelContentSize();
        // The size so far comes from the update alone. Now the whole form has to be laid out anew,
        // and this must not give another size.
        run.Controller().FindForm(100)->SetPendingGeometry();
        EXPECT_EQ(content, view.GetPanelContentSize()) << name;
        run.Controller().RedrawAllForms();
        Screen().Run();
        EXPECT_TRUE(partly == Screen().Pixels()) << name;
        // The exchange keeps this picture for the next round and returns the one before. A step
        // that changes nothing would pass the comparison above without proving anything. In the
        // first round the former picture is empty, so it differs, too.
        EXPECT_TRUE(partly != std::exchange(former, partly)) << name << " changes nothing";
    }
}

TEST(Repaint, TheFocusMarkFollowsTheKeyboard)
{
    TestStage stage;
    constexpr RECT kScreen{0, 0, 400, 300};
    SetMonitors({{kScreen, kScreen}});
    const sample::Server server(Commands().Show(Form(100, "Order")
                                                    .Add(sample::ListBox(201, {"Tea"}, {}).At(10, 10, 120, 60).Framed())
                                                    .Add(sample::SubFormCombo(202, 90, 90).At(10, 80, 120, 21).Framed())
                                                    .Add(sample::SpinControl(203, 0, 9, 5).At(10, 110, 120, 21))));
    ClientRun run(server);
    // In this order each of the three elements gets the focus and loses it again, so both drawing
    // the mark and removing it are compared.
    for (const int32_t id : {202, 201, 203, 202}) {
        SetFocus(run.WindowOf(id));
        const std::vector<uint32_t> partly = Screen().Pixels();
        // RDW_FRAME includes the borders, where a focus mark may be, and RDW_ALLCHILDREN the
        // windows of the elements. Without them the host alone would be painted again, and old
        // pixels in an element would stay unnoticed.
        RedrawWindow(run.Host(), nullptr, 0, RDW_INVALIDATE | RDW_FRAME | RDW_ALLCHILDREN);
        EXPECT_TRUE(partly == Screen().Pixels()) << id;
    }
}

TEST(Repaint, MovingTheMouseRepaintsOnlyWhatIsUnderIt)
{
    TestStage stage;
    constexpr RECT kScreen{0, 0, 1000, 600};
    SetMonitors({{kScreen, kScreen}});
    using sample::TabControl;
    using sample::TabPage;
    // Numbers beyond the end of the month are used, too: February 2024 has 29 days, so day(39)
    // relies on being carried over to 10 March. From day(5) on, this makes 35 days or five weeks.
    const auto day = [](int number) { return C_Date::FromYmd(2024, 2, number); };
    std::vector<std::string> cities;
    for (int i = 0; i < 100; ++i)
        cities.push_back("City " + std::to_string(i));
    // The clicks below count on y going upwards from the lower edge of the graph, which is at 250.
    // The first node begins at y 10 and is hit at 250 - 20 = 230 on the screen.
    const std::vector<sample::S_GraphNode> nodes = {
        {.id = 1, .text = "One", .x = 10, .y = 10, .width = 60},
        {.id = 2, .text = "Two", .x = 50, .y = 30, .width = 60},
        {.id = 3,
         .text = "All",
         .x = 120,
         .y = 10,
         .width = 150,
         .height = 90,
         .children = {{.id = 4, .text = "Part"}}},
    };
    const sample::Server server(Commands().Show(
        Form(100, "All")
            .Size(1000, 600)
            // The frame that shows the focus is switched off, as it would be repainted, too.
            .Add(sample::MonthCalendar(201, day(14)).At(0, 0, 300, 250).Without(sample::MonthCalendar::kColouredFrame))
            .Add(sample::Calendar(202, day(5), day(39), {{C_DateTime(day(13)), C_DateTime(day(15)), "Fair"}})
                     .At(310, 0, 300, 250)
                     .Without(sample::Calendar::kColouredFrame))
            .Add(sample::Graph(203, nodes).At(620, 0, 300, 250).Without(sample::Graph::kColouredFrame))
            .Add(TabControl(300, 310).At(0, 260, 300, 250).Framed())
            .Add(TabPage(310, "Address").In(300).With(TabPage::kClosable))
            .Add(TabPage(320, "Orders").In(300).With(TabPage::kClosable))
            .Add(TabControl(400, 410).At(310, 260, 300, 250).With(TabControl::kStrip))
            .Add(TabPage(410, "Address").In(400).With(TabPage::kClosable))
            .Add(TabPage(420, "Orders").In(400).With(TabPage::kClosable))
            .Add(sample::Table(204, 100).At(620, 260, 350, 250).Without(sample::Table::kColouredFrame))
            .Add(sample::TextColumn(205, "City", 100, cities).In(204))
            .Add(sample::EditColumn(206, "Other", 100, cities).In(204))));
    ClientRun run(server, 1000, 600);
    // These return a function that acts later, when its step is reached. The coordinates are
    // captured by value, because the parameters are gone by then.
    const auto move = [](LONG x, LONG y) { return [=] { Screen().Move(POINT{x, y}); }; };
    const auto click = [](LONG x, LONG y) { return [=] { Screen().Click(POINT{x, y}); }; };
    const struct
    {
        const char* what;
        std::function<void()> act;
        int64_t mostPixels; // of the 75,000 pixels of each element; more where an element gets the focus
    } steps[] = {
        {"day under the mouse", move(86, 83), 1000},
        {"chosen day", click(86, 83), 1000},
        {"day on another page", click(86, 167), 1000},
        {"arrow under the mouse", move(35, 23), 3000},
        {"today under the mouse", move(60, 119), 3000},
        {"tab under the mouse", move(30, 273), 3000},
        {"other tab under the mouse", move(80, 273), 3000},
        {"tab of a strip under the mouse", move(340, 270), 3000},
        {"other tab of a strip under the mouse", move(395, 270), 3000},
        {"day with appointments", click(420, 30), 170000},
        {"other day", click(420, 130), 10000},
        {"appointment", click(375, 90), 10000},
        {"first node", click(635, 230), 170000},
        {"node that lies over it", click(720, 190), 10000},
        {"node with all in it", click(870, 160), 30000},
        {"no node", click(640, 20), 30000},
        {"row", click(650, 325), 180000},
        {"next row", [] { Screen().Key(VK_DOWN); }, 20000},
        {"next column", [] { Screen().Key(VK_RIGHT); }, 20000},
        {"row further down", click(650, 451), 20000},
        {"row that comes into sight", [] { Screen().Key(VK_DOWN).Key(VK_DOWN); }, 35000},
    };
    for (const auto& step : steps) {
        // Drops what has been counted up to now. This matters from the second step on, as the full
        // repaint at the end of each round is counted as well and would exceed the limits.
        TakeMemoryRecord();
        step.act();
        const int64_t pixels = TakeMemoryRecord().pixels;
        // A step that paints nothing has missed its target, for example after a change of the
        // layout, and would keep within its limit without testing anything.
        EXPECT_GT(pixels, 0) << step.what;
        EXPECT_LE(pixels, step.mostPixels) << step.what;
        const std::vector<uint32_t> partly = Screen().Pixels();
        RedrawWindow(run.Host(), nullptr, 0, RDW_INVALIDATE | RDW_FRAME | RDW_ALLCHILDREN);
        EXPECT_TRUE(partly == Screen().Pixels()) << step.what;
    }
}

// The user clicks and types anywhere, and also uses the dialogs that open. VISITS chooses other visits (game/seeds.h).
template <class Application> void Visit(Application application)
{
    // The function plays one visit and returns an empty text if all is well, or else a complaint.
    // The application is shared by the visits of this call, while stage, server and client are new
    // for each.
    game::PlaySeeds("VISITS", "1-1", 150, [&](uint32_t, const game::Steps& steps, const game::Teller& tell) {
        const TestStage stage;
        const sample::Server server(application.Start(), [&](const sample::S_Event& event, Commands& commands) {
            application.Answer(event, commands);
        });
        ClientRun run(server, 900, 560);
        const HWND host = run.Host();
        game::Dice dice(0);
        const auto act = [&] { tell("The user " + game::ActSomehow(dice, {&host, 1})); };
        // Registers its successor before it acts, because the action may open a dialog and not
        // return until that is closed. The next step then acts in the dialog, so the visit goes on
        // from inside.
        const std::function<void()> goOn = [&] {
            Screen().Later(goOn);
            act();
        };
        Screen().Later(goOn);
        for (const uint32_t step : steps) {
            // New dice for each step make its action depend on its own number and the state of the
            // screen, not on how often earlier steps have thrown.
            dice = game::Dice(step);
            act();
            Screen().Run();
        }
        // A step is still waiting, as each one registers the next. It must not act between the two
        // pictures, nor after this function has ended, since it refers to its local variables.
        Screen().DropSteps();
        const std::vector<uint32_t> partly = Screen().Pixels();
        RedrawWindow(run.Host(), nullptr, 0, RDW_INVALIDATE | RDW_FRAME | RDW_ALLCHILDREN);
        return std::string(partly == Screen().Pixels() ? "" : "a full repaint changes the picture");
    });
}

// Each application is handed over by value and starts in its first state. The visits chosen by
// VISITS are played with each of them in turn.
TEST(Repaint, RandomVisitsLeaveNoOldPixels)
{
    Visit(sample::OrderDesk{});
    Visit(sample::Office{});
    Visit(sample::Showroom{});
    Visit(sample::Planner{});
    Visit(sample::Workshop{});
    Visit(sample::Letter{});
}

TEST(Repaint, AnimatedPicturesMove)
{
    // A picture with a single pixel, which is red and blue in turns of 100 ms.
    constexpr uint8_t kBlinking[] = {
        'G', 'I', 'F', '8', '9', 'a',  1,    0, 1, 0, 0x80, 0, 0, 255, 0, 0, 0, 0,    255,  0x21, 0xF9, 4,
        0,   10,  0,   0,   0,   0x2C, 0,    0, 0, 0, 1,    0, 1, 0,   0, 2, 2, 0x44, 1,    0,    0x21, 0xF9,
        4,   0,   10,  0,   0,   0,    0x2C, 0, 0, 0, 0,    1, 0, 1,   0, 0, 2, 2,    0x4C, 1,    0,    0x3B};
    TestStage stage;
    sample::Server server(Commands()
                              .Image(1, "blink", kBlinking)
                              .Show(Form(100, "Order").Add(sample::Graphic(201, 1).At(10, 10, 21, 21))));
    ClientRun run(server);
    RECT rect;
    GetWindowRect(run.WindowOf(201), &rect);
    std::map<COLORREF, int> seen;
    // Twenty samples 50 ms apart span ten turns, which makes about ten samples for each colour.
    // One run through the two frames gives only two of each, so a count of five also shows that
    // the picture starts again. In the 21 pixels of the element, offset 10 is the middle.
    for (int i = 0; i < 20; ++i)
        ++seen[Screen().Wait(50).Pixel({rect.left + 10, rect.top + 10})];
    // The size is checked before the counts, since operator[] adds a missing colour to the map.
    // Two entries also mean that no background shows between the frames.
    EXPECT_EQ(seen.size(), 2u);
    EXPECT_GE(seen[RGB(255, 0, 0)], 5);
    EXPECT_GE(seen[RGB(0, 0, 255)], 5);
}

} // namespace repaint_test
