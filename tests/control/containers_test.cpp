// Panels that place or show their elements by their own rules.

#include "tests/client_run.h"

#include "forms/containers/hover_form.h"
#include "sample/elements/grid_panel.h"
#include "sample/elements/hover_form.h"

#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::GridPanel;
using sample::HoverForm;
using sample::Label;
using sample::MaskEdit;
using sample::Panel;
using sample::S_Event;
using sample::Server;

namespace containers_test {

// Shows forms with grid and hover panels in a client and checks where their elements end up, what
// is visible and what is reported. Each test describes a form, hands it to a server, and starts a
// ClientRun that has it on the screen once it is built. Later changes come from run.Take, or from
// the server with the next exchange. Rectangles of elements are relative to their panel, while
// mouse positions and pixels belong to the screen. Grid elements are numbered upwards from kFirst,
// in the order in which the panel places them.
constexpr int32_t kForm = 100, kGrid = 200, kFirst = 201;

class Containers : public testing::Test
{
protected:
    // A member of the fixture, so it exists before the servers and runs in a test's body and
    // outlives them.
    const TestStage mStage;
};

TEST_F(Containers, GridPanelsWrapTheirElements)
{
    Form form(kForm, "Cards");
    form.Add(GridPanel(kGrid, 10, 25).At(0, 0, 220, 120).With(GridPanel::kRowsCentre).Reports(GridPanel::kScrolling));
    // The position 300, 300 must have no effect, as the grid uses the sizes alone. The second
    // element is taller, which makes centring visible in the first row.
    for (int32_t i = 0; i < 8; ++i)
        form.Add(Panel(kFirst + i).In(kGrid).At(300, 300, 60, i == 1 ? 50 : 30));
    Server server(Commands().Show(form));
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    const auto placeOf = [&](int32_t i) { return run.Find(kFirst + i).GetWindowRect(); };
    // Two elements fit in a row beside the scroll bar. Lower ones are centred vertically in their row.
    EXPECT_EQ(placeOf(0), (S_Rect4{25, 35, 85, 65}));
    // With a margin of 25 and gaps of 10, the second element starts at 25 + 60 + 10 = 95. Its
    // height of 50 sets that of the row, so the first one, 30 high, moves down by 10 to 35. The
    // next row begins at 75 + 10 = 85.
    EXPECT_EQ(placeOf(1), (S_Rect4{95, 25, 155, 75}));
    EXPECT_EQ(placeOf(2), (S_Rect4{25, 85, 85, 115}));

    // This scrolls by less than the space above the first row, which is reported all the same.
    Screen().Click(POINT{212, 90});
    S_Event event;
    // Skips other events. The code -1 means that none came within the time, which ends the loop
    // and makes the check below fail instead of hanging.
    do
        event = server.NextEvent(1000);
    while (event.code != COM_ScrollTrigger && event.code != -1);
    EXPECT_EQ(event.element, kGrid);
}

TEST_F(Containers, GridPanelsAlignTheirElements)
{
    // The margin is 10 and the gap 5. In rows, the third element would end at 140 + 80 = 220,
    // beyond the panel, so it moves to 10 + 60 + 5 = 75 from the top. In columns, it would end at
    // 100 + 60 = 160, beyond the 150 that the margin leaves, so it moves to 10 + 80 + 5 = 95 from
    // the left. The small element has 40 pixels to spare in either direction: centring shifts it
    // by 20, the far end by 40.
    const struct
    {
        sample::Look<GridPanel> look;
        S_Rect4 small, next; // the small element beside a larger one, and the one that needs a new line
    } cases[] = {
        {{}, {10, 10, 50, 30}, {10, 75, 90, 135}},
        {GridPanel::kRowsCentre, {10, 30, 50, 50}, {10, 75, 90, 135}},
        {GridPanel::kRowsBottom, {10, 50, 50, 70}, {10, 75, 90, 135}},
        {GridPanel::kInColumns, {10, 10, 50, 30}, {95, 10, 175, 70}},
        {GridPanel::kInColumns | GridPanel::kColumnsCentre, {30, 10, 70, 30}, {95, 10, 175, 70}},
        {GridPanel::kInColumns | GridPanel::kColumnsRight, {50, 10, 90, 30}, {95, 10, 175, 70}},
        {GridPanel::kColumnsRight, {10, 10, 50, 30}, {10, 75, 90, 135}}, // not in rows
    };
    for (const auto& row : cases) {
        Server server(Commands().Show(Form(kForm, "Cards")
                                          .Add(GridPanel(kGrid, 5, 10).At(0, 0, 185, 160).With(row.look))
                                          .Add(Panel(kFirst).In(kGrid).At(0, 0, 40, 20))
                                          .Add(Panel(kFirst + 1).In(kGrid).At(0, 0, 80, 60))
                                          .Add(Panel(kFirst + 2).In(kGrid).At(0, 0, 80, 60))));
        ClientRun run(server);
        EXPECT_EQ(run.Find(kFirst).GetWindowRect(), row.small) << row.look.attributes;
        EXPECT_EQ(run.Find(kFirst + 2).GetWindowRect(), row.next) << row.look.attributes;
    }
}

TEST_F(Containers, GridPanelsUseTheirWholeWidth)
{
    // Inside the margins there are 185 - 20 = 165 pixels. With the gaps, 40 + 5 + 80 + 5 + 35
    // fills them exactly, and one pixel more sends the last element to the next row, at 10 + 20 +
    // 5 = 35.
    for (const auto& [width, top] : {std::pair{35, 10}, {36, 35}}) {
        Server server(Commands().Show(Form(kForm, "Cards")
                                          .Add(GridPanel(kGrid, 5, 10).At(0, 0, 185, 160))
                                          .Add(Panel(kFirst).In(kGrid).At(0, 0, 40, 20))
                                          .Add(Panel(kFirst + 1).In(kGrid).At(0, 0, 80, 20))
                                          .Add(Panel(kFirst + 2).In(kGrid).At(0, 0, width, 20))));
        ClientRun run(server);
        EXPECT_EQ(run.Find(kFirst + 2).GetWindowRect().top, top) << width;
    }
}

TEST_F(Containers, GridPanelsReportTheirFirstRowHoweverTheyAreScrolled)
{
    Form form(kForm, "Cards");
    form.Add(GridPanel(kGrid, 0).At(0, 0, 100, 100).Reports(GridPanel::kScrolling));
    for (int32_t i = 0; i < 30; ++i)
        form.Add(MaskEdit(kFirst + i).In(kGrid).At(0, 0, 80, 20));
    Server server(Commands().Show(form));
    ClientRun run(server);
    const auto heard = [&] { // the vertical position, and the line at it
        std::vector<int64_t> places;
        // Reads until nothing has come for 200 ms, so a call also empties the queue for the next
        // step.
        for (S_Event event; (event = server.NextEvent(200)).code != -1;)
            if (event.code == COM_ScrollTrigger)
                places.push_back(event.GetNumber(1));
        return places;
    };
    // The movements and the release are queued before the press, because they have to arrive while
    // the bar is being dragged.
    for (const LONG y : {35, 50})
        Screen().Later([y] { platform::DisplayInput().OnMouseMove({92, y}); });
    Screen().Later([] { platform::DisplayInput().OnMouseButton(platform::MouseButton::Left, false, {92, 50}); });
    Screen().Move(POINT{92, 22}).Press();
    const std::vector<int64_t> dragged = heard();
    // The two movements must not be reported one by one, so a single event is expected for the
    // whole drag.
    ASSERT_EQ(dragged.size(), 1u) << "the bar, when the user lets it go";
    EXPECT_GT(dragged[0], 100);
    // Back to the start, so that the wheel begins at 0. What this reports is read and thrown away,
    // or it would be counted with the wheel's event.
    run.Find<C_Client__PanelBase>(kGrid).ScrollTo(0, 0);
    Screen().Run();
    heard();
    Screen().Move(POINT{30, 30}).Wheel(-1);
    const std::vector<int64_t> first = heard();
    ASSERT_EQ(first.size(), 1u) << "the wheel";
    EXPECT_GT(first[0], 0);
    // Without gaps, element 20 begins 400 pixels down, and Tab leads on to element 21.
    run.Find(kFirst + 20).SetFocus(false);
    Screen().Run().Key(VK_TAB);
    const std::vector<int64_t> second = heard();
    ASSERT_FALSE(second.empty()) << "Tab";
    // Element 21 reaches from about 420 to 440, and the panel shows 100 pixels, so it cannot be in
    // view unless the panel has scrolled far beyond 200. The last report counts, as there may be
    // several on the way.
    EXPECT_GT(second.back(), 200);
}

TEST_F(Containers, GridPanelsHaveNoEndlessGaps)
{
    const Server server(Commands().Show(Form(kForm, "Cards")
                                            .Add(GridPanel(kGrid, 1000, 10).At(0, 0, 390, 160))
                                            .Add(Panel(kFirst).In(kGrid).At(0, 0, 40, 20))
                                            .Add(Panel(kFirst + 1).In(kGrid).At(0, 0, 40, 20))));
    ClientRun run(server);
    // The gap of 1000 is cut to 255: 10 + 40 + 255 = 305. The second element still fits in the
    // row, as it ends at 345 and the margin begins at 380.
    EXPECT_EQ(run.Find(kFirst + 1).GetWindowRect(), (S_Rect4{305, 10, 345, 30}));
}

// The panel takes its size from its elements. One of them grows with the panel and another one fills it, which must not
// make the panel grow without end.
TEST_F(Containers, GridPanelsAsLargeAsTheirElementsKeepTheirSize)
{
    // Ties an element's lower edge to that of the panel, whose own height depends on its elements.
    // This is the circle that the layout has to break.
    const sample::S_Edge toItsEnd(sample::Anchor::FarEdgeOf, kGrid);
    Form form(kForm, "Cards");
    form.Add(GridPanel(kGrid, 10, 5)
                 .At(10, 20, 90, 90)
                 .Anchored({.right = sample::Anchor::FitsContent, .bottom = sample::Anchor::FitsContent}))
        .Add(Panel(kFirst).In(kGrid).At(30, 30, 60, 30).Grows())
        .Add(Panel(kFirst + 1)
                 .In(kGrid)
                 .At(0, 0, 40, -10)
                 .Anchored({.right = sample::Anchor::KeepsSize, .bottom = toItsEnd}));
    Server server(Commands().Show(form));
    ClientRun run(server);
    for (const char* when : {"at first", "once more"}) {
        const auto placeOf = [&](int32_t id) { return run.Find(id).GetWindowRect(); };
        // The given 90 by 90 is replaced. The width is 5 + 60 + 10 + 40 + 5 = 120, and the height
        // 5 + 30 + 5 = 40. The element that fills the panel gets these 40 less its 10, which is 30
        // and so no more than its neighbour needs.
        EXPECT_EQ(placeOf(kGrid), (S_Rect4{10, 20, 130, 60})) << when;
        EXPECT_EQ(placeOf(kFirst), (S_Rect4{5, 5, 65, 35})) << when;
        EXPECT_EQ(placeOf(kFirst + 1), (S_Rect4{75, 5, 115, 35})) << when;
        // Discards the layout and computes it again. If the filling element counted towards the
        // panel's height, the second pass could come out larger than the first.
        run.Controller().FindForm(kForm)->InvalidateLayoutFrom(nullptr);
        run.Controller().FindForm(kForm)->SetPendingGeometry();
    }
}

// Without room for the vertical scroll bar, the panel would also need a horizontal one.
TEST_F(Containers, GridPanelsAsWideAsTheirElementsHaveRoomForTheirScrollBar)
{
    Form form(kForm, "Cards");
    // Two elements need 5 + 60 + 10 + 60 + 5 = 140 pixels, and a third would need 210, above the
    // maximum of 180. Eight elements thus make four rows, 160 high in a panel of 90, which calls
    // for the vertical bar.
    form.Add(GridPanel(kGrid, 10, 5)
                 .At(10, 20, 90, 90)
                 .Anchored({.left = {sample::Anchor::FixNearEdgeOf, kForm + 1},
                            .right = sample::Anchor::FitsContent,
                            .maximumWidth = 180}));
    for (int32_t i = 0; i < 8; ++i)
        form.Add(Panel(kFirst + i).In(kGrid).At(0, 0, 60, 30));
    Server server(Commands().Show(form));
    ClientRun run(server);
    const HWND grid = run.WindowOf(kGrid);
    // Both bars are masked out of the style, so the comparison demands the vertical one and rules
    // out the horizontal one.
    EXPECT_EQ(GetWindowLong(grid, GWL_STYLE) & (WS_VSCROLL | WS_HSCROLL), WS_VSCROLL);
    EXPECT_EQ(run.Find(kFirst + 1).GetWindowRect(), (S_Rect4{75, 5, 135, 35}));
}

TEST_F(Containers, HoverFormsShowMoreUnderTheMouse)
{
    Server server(
        Commands().Show(Form(kForm, "Help")
                            .Add(HoverForm(200, 0x00FFFF).At(100, 100, 100, 100).Colours(0, 0xFFFFFF))
                            .Add(Label(201, "More").In(200).At(0, 0, 50, 20).With(HoverForm::kShownUnderMouse))
                            .Add(MaskEdit(202, "Less").In(200).At(0, 30, 50, 20).With(HoverForm::kShownElse))));
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    const auto windowOf = [&](int32_t id) { return run.WindowOf(id); };
    const auto isSeen = [&](int32_t id) { return IsWindowVisible(windowOf(id)) != 0; };
    // This field is visible only while the mouse is elsewhere. When it disappears, the focus must
    // pass to the hover form, and return once the mouse has left.
    SetFocus(windowOf(202));
    for (const bool isOver : {false, true, false}) {
        Screen().Move(isOver ? POINT{190, 190} : POINT{20, 20});
        EXPECT_EQ(isSeen(201), isOver);
        EXPECT_EQ(isSeen(202), !isOver);
        EXPECT_EQ(GetFocus(), windowOf(isOver ? 200 : 202)) << "nobody types into what he cannot see";
        // The point lies within the hover form but outside both of its elements, so its pixel
        // shows the form's own background.
        EXPECT_EQ(Screen().Pixel({190, 190}), isOver ? 0x00FFFFu : 0xFFFFFFu);
    }
    Screen().Move(POINT{190, 190});
    // Changes the ordinary colour while the other one is showing. The new colour may appear only
    // after the mouse has left.
    run.Take(sample::Update(kForm).Colours(200, 0, 0x00FF00));
    for (const bool isOver : {true, false, true}) {
        Screen().Move(isOver ? POINT{190, 190} : POINT{20, 20});
        EXPECT_EQ(Screen().Pixel({190, 190}), isOver ? 0x00FFFFu : 0x00FF00u) << "changed under the mouse";
    }
    Screen().Move(POINT{20, 20});
    for (const bool isOver : {true, false}) { // as in a recording
        // Names a window to be treated as the one under the mouse. The real pointer stays at 20,
        // 20, outside the hover form.
        C_Feme_SubmaskeHoverSubmaske::PointAt(windowOf(isOver ? 200 : kForm + 1));
        EXPECT_EQ(isSeen(201), isOver);
    }
    // The function belongs to the class and not to a form, so the chosen window has to be cleared
    // here or it could affect later tests.
    C_Feme_SubmaskeHoverSubmaske::PointAt({});
}

TEST_F(Containers, HoverFormsAreAsLargeAsWhatTheyShow)
{
    Server server(Commands().Show(
        Form(kForm, "Help")
            .Add(HoverForm(200, 0x00FFFF)
                     .At(100, 100, 10, 10)
                     .Anchored({.right = sample::Anchor::FitsContent, .bottom = sample::Anchor::FitsContent}))
            .Add(Label(201, "Less").In(200).At(0, 0, 80, 20).With(HoverForm::kShownElse))
            .Add(Label(202, "More").In(200).At(0, 0, 50, 90).With(HoverForm::kShownUnderMouse))));
    ClientRun run(server);
    const S_Rect4 less{100, 100, 180, 120}, more{100, 100, 150, 190};
    // The two states differ in shape: 80 by 20 and 50 by 90. At x = 170 the mouse is over the
    // small state, but no longer over the form once it has opened. It must stay open all the same,
    // also when the mouse moves on to 175, or it would flicker between the two.
    const std::pair<POINT, S_Rect4> steps[] = {{{20, 20}, less},   {{110, 110}, more}, {{20, 20}, less},
                                               {{170, 110}, more}, {{175, 110}, more}, {{20, 20}, less}};
    for (const auto& [mouse, place] : steps) {
        Screen().Move(mouse);
        EXPECT_EQ(run.Find(200).GetWindowRect(), place) << mouse.x;
        // Neither state may bring up a scroll bar because of the size that the other one needs.
        EXPECT_EQ(GetWindowLong(run.WindowOf(200), GWL_STYLE) & (WS_VSCROLL | WS_HSCROLL), 0);
    }
}

TEST_F(Containers, HoverFormsOpenForTheFieldThatTheServerChooses)
{
    Server server(Commands().Show(Form(kForm, "Help")
                                      .Add(MaskEdit(201).At(10, 10, 50, 20))
                                      .Add(HoverForm(200, 0x00FFFF).At(100, 100, 100, 100))
                                      .Add(MaskEdit(202).In(200).At(0, 0, 50, 20).With(HoverForm::kShownUnderMouse))));
    ClientRun run(server);
    // Keeps the mouse off the hover form, so that the focus is the only reason for it to open.
    Screen().Move(POINT{20, 60});
    server.Send(Commands().Change(sample::Update(kForm).Focus(202)));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    Screen().Type(u"ab");
    // The text arrives only if the field has become visible and has the focus. Otherwise the
    // letters would go elsewhere, for example to field 201.
    EXPECT_EQ(platform::WindowText(run.WindowOf(202)), u"ab");
}

// The server sends the name of an effect together with a change. The old picture moves away, and must leave nothing
// behind.
TEST_F(Containers, PanelsChangeWithAMovement)
{
    Server server(Commands().Show(Form(kForm, "Pages").Add(Panel(200).At(0, 0, 200, 100).Colours(0, 0x0000FF))));
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    const sample::Update update = sample::Update(kForm).Effect(200, "shift_l2r_style2").Colours(200, 0, 0xFF0000);
    run.Take(update);
    // Stops in the middle of the movement: the new colour has come in from the left, while the
    // right side still shows the old one.
    Screen().Wait(170);
    EXPECT_EQ(Screen().Pixel({10, 50}), 0xFF0000u);
    EXPECT_EQ(Screen().Pixel({190, 50}), 0x0000FFu);
    Screen().Wait(400);
    EXPECT_EQ(Screen().Pixel({190, 50}), 0xFF0000u);
    // The panel itself must be on top again, not something that was put there for the movement.
    EXPECT_EQ(WindowFromPoint({190, 50}), run.WindowOf(200));
}

// The former page has the parts A and B, the new one C and D. "-" is what lies behind them.
TEST_F(Containers, EachMovementShowsPartsOfBothPages)
{
    // The part covers the lower right quarter of the page. A line through the middle of the lower
    // or right half therefore crosses first the page's colour and then the part's, for 100 pixels
    // each.
    constexpr int32_t kPage = 200, kPart = 201;
    constexpr std::pair<char, uint32_t> kColours[] = {
        {'A', 0x0000FF}, {'B', 0x00FF00}, {'C', 0xFF0000}, {'D', 0x808080}};
    // Each letter stands for 25 pixels. In "CCAABBBB" the new page covers the old one, which stays
    // in place; in "CCAAAABB" the old one has been pushed along by 50 pixels; in "DDAAAABB" the
    // new one moves too, so its far end comes in first. STYLE4 has two rows, as the old page
    // leaves before the new one comes. The SWITCH styles have no direction, so both of their texts
    // are equal.
    const struct
    {
        const char* style;
        int time;
        std::string_view forwards, backwards; // from left to right, or down, and the other way
    } cases[] = {
        {"SHIFT_%s_STYLE1", 90, "CCAABBBB", "AAAABBDD"},  {"SHIFT_%s_STYLE2", 90, "CCAAAABB", "AAAABBCC"},
        {"SHIFT_%s_STYLE3", 90, "DDAAAABB", "AABBBBCC"},  {"SHIFT_%s_STYLE4", 90, "----AAAA", "AAAA----"},
        {"SHIFT_%s_STYLE4", 270, "---CCCCD", "CCCCD---"}, {"SWITCH_STYLE1", 90, "CCCCDDDD", "CCCCDDDD"},
        {"SWITCH_STYLE2", 90, "AAAABBBB", "AAAABBBB"},    {"SWITCH_STYLE2", 270, "CCCCDDDD", "CCCCDDDD"},
        {"SWITCH_STYLE3", 270, "AAAABBBB", "AAAABBBB"},   {"SHIFT_%s_STYLE5", 120, "CCCCDDAA", "AAACDDDD"},
    };
    // Takes two neighbouring colours: 0 gives the former page with A and B, 2 the new one with C
    // and D.
    const auto paint = [&kColours](int first) {
        return sample::Update(kForm)
            .Colours(kPage, 0, static_cast<int32_t>(kColours[first].second))
            .Colours(kPart, 0, static_cast<int32_t>(kColours[first + 1].second));
    };
    Server server(Commands().Show(
        Form(kForm, "Pages").Add(Panel(kPage).At(0, 0, 200, 200)).Add(Panel(kPart).In(kPage).At(100, 100, 100, 100))));
    ClientRun run(server);
    for (const auto& row : cases) {
        for (const char* direction : {"L2R", "R2L", "T2B", "B2T"}) {
            const bool isDown = direction[1] == '2' && (direction[0] == 'T' || direction[0] == 'B');
            const bool isForwards = direction[0] == 'L' || direction[0] == 'T';
            if (isDown && std::string_view(row.style).ends_with('5')) // only from side to side
                continue;
            const auto seen = [&] {
                std::string letters;
                // Samples eight points, from 12 to 187, close to the middle of each section, so
                // that small differences in timing seldom change a letter.
                for (int along = 12; along < 200; along += 25) {
                    const COLORREF pixel = Screen().Pixel(isDown ? POINT{150, along} : POINT{along, 150});
                    const auto known = std::ranges::find(kColours, pixel, &std::pair<char, uint32_t>::second);
                    letters += known == std::end(kColours) ? '-' : known->first;
                }
                return letters;
            };
            std::string style = row.style;
            if (const size_t place = style.find("%s"); place != style.npos)
                style.replace(place, 2, direction);
            // Restores the former page without an effect and lets it be painted, since the
            // movement needs it as the old picture.
            run.Take(paint(0));
            Screen().Run();
            run.Take(paint(2).Effect(kPage, style));
            Screen().Wait(row.time);
            EXPECT_EQ(seen(), isForwards ? row.forwards : row.backwards) << style << " after " << row.time;
            // Brings the total to 400 ms, by which time every style must have finished and show
            // the new page at rest.
            Screen().Wait(400 - row.time);
            EXPECT_EQ(seen(), "CCCCDDDD") << style;
        }
    }
}

// The user need not wait for the movement: clicks and letters are for the page that comes.
TEST_F(Containers, PagesThatSlideInCanBeUsedAtOnce)
{
    constexpr int32_t kNext = 201, kField = 202;
    // Each page has a field of its own number at the same place, so text typed there shows which
    // page received it.
    const auto field = [](int32_t page) { return MaskEdit(kField + page).In(kGrid).At(10, 50, 100, 20); };
    int32_t page = 0;
    Server server(Commands().Show(Form(kForm, "Pages")
                                      .Add(Panel(kGrid).At(0, 0, 200, 100))
                                      .Add(sample::PushButton(kNext, "Next").In(kGrid).At(10, 10, 80, 24))
                                      .Add(field(0))),
                  [&](const S_Event& event, Commands& commands) {
                      if (!event.IsClick(kNext))
                          return;
                      sample::Update update(kForm);
                      // Removes the field of the current page before the counter moves on. At the
                      // first click this takes away 202 and adds 203.
                      update.Effect(kGrid, "shift_r2l_style2").Remove(kField + page);
                      commands.Change(update.Add(field(++page)));
                  });
    ClientRun run(server);
    // Clicks every 50 ms, while the page before is still sliding in. The button must already react
    // at its final place, or some clicks would be lost and the count would stay below five.
    for (int i = 0; i < 5; ++i)
        Screen().Click("Next").Wait(50);
    EXPECT_EQ(page, 5);
    // The point lies in the field's final rectangle, from 10, 50 to 110, 70, although the last
    // movement has only just begun.
    Screen().Click(POINT{50, 60}).Type(u"here");
    EXPECT_EQ(platform::WindowText(run.WindowOf(kField + page)), u"here");
}

} // namespace containers_test
