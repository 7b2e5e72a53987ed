// How the user works with panels: dragging their edges, and scrolling them with scroll bars that appear under the
// mouse.

#include "tests/client_run.h"

#include "forms/windows/slider_window.h"

#include "base/records/difference_arrays.h"
#include "platform/system/system_values.h"
#include "sample/elements/toolbar.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Anchor;
using sample::Commands;
using sample::Form;
using sample::Label;
using sample::Panel;
using sample::S_Anchoring;
using sample::S_Event;
using sample::Server;

namespace panels_test {

// The element extends from one side of the panel to the other.
constexpr S_Anchoring kStretches{.left = {Anchor::NearEdgeOf, 200}, .right = {Anchor::FarEdgeOf, 200}};

// Panel 200 reaches from 20 to 120 across and can be dragged at its right and lower edges. Panel
// 210 is 80 high, but its label ends at 170, so it has something to scroll.
TEST(Panels, EdgesAreDraggedAndScrollBarsAppearUnderTheMouse)
{
    const TestStage stage;
    const Form form = Form(100, "Order")
                          .Add(Panel(200)
                                   .At(20, 20, 100, 80)
                                   .Colours(0, 0xFFFFFF)
                                   .With(Panel::kDragRight | Panel::kDragBottom | Panel::kRedWhileDragged))
                          .Add(Panel(210, Panel::Bars::UnderMouse).At(200, 20, 100, 80))
                          .Add(Label(211, "Far down").In(210).At(0, 150, 90, 20));
    Server server(Commands().Show(form));
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());

    // x = 118 lies two dots inside the right edge at 120. Escape comes while the button is still
    // down, and the release after it must no longer change the size.
    Screen().Move(POINT{118, 60}).Press().Move(POINT{158, 60}).Key(VK_ESCAPE).Release();
    EXPECT_EQ(run.Find(200).GetWindow()->WindowRect().right, 120) << "the user gives the drag up";
    Screen().Move(POINT{118, 60}).Press().Move(POINT{158, 60});
    // A move by 40 takes the edge from 120 to 160, so x = 159 is the last column of the panel as
    // it is being dragged. The red belongs to the edge alone; the inside stays white.
    EXPECT_EQ(Screen().Pixel({159, 60}), RGB(255, 0, 0));
    EXPECT_EQ(Screen().Pixel({60, 60}), 0xFFFFFFu) << "its picture";
    Screen().Release();
    S_Event event;
    // Other events may come first and are skipped. The code -1 means that none came in time; it
    // ends the loop, so a missing report fails the check below instead of hanging the test.
    do
        event = server.NextEvent(1000);
    while (event.code != COM_Msk_UpdatePosSize && event.code != -1);
    EXPECT_EQ(event.element, 200);

    // The old edge still counts after the release: the client has told the server the new size,
    // and the panel keeps its place until the server changes it.
    const POINT edge{118, 60};
    const C_Client__Form& shown = *run.Controller().FindForm(100);
    EXPECT_EQ(shown.FindElementAtBorder(edge), run.Controller().FindElement(200));
    // The window is hidden directly, without telling the client's form. The search must therefore
    // look at the window itself and not just at the stored rectangle.
    ShowWindow(run.WindowOf(200), SW_HIDE);
    EXPECT_FALSE(shown.FindElementAtBorder(edge));

    // The first move makes the bars appear, as they aren't there before the mouse is over the
    // panel. The point is 8 dots away from the lower right corner at (300, 100).
    Screen().Move(POINT{292, 92}).Click(POINT{292, 92}); // the lower arrow of the scroll bar
    const auto& panel = run.Find<C_Client__PanelBase>(210);
    EXPECT_GT(panel.GetAccessor()->GetPanelScrollPosition().y, 0);

    // Attributes without Panel::kVisible hide the panel. Where its bar was, the same colour must
    // show as at x = 310, outside of the panel.
    run.Take(sample::Update(100).Attributes(210, Panel::kEnabled));
    Screen().Run();
    EXPECT_EQ(Screen().Pixel({292, 60}), Screen().Pixel({310, 60})) << "the bars go with their panel";
}

TEST(Panels, AreMovedByAHandleWhenAllEdgesAreFree)
{
    const TestStage stage;
    const auto allEdges = Panel::kDragLeft | Panel::kDragTop | Panel::kDragRight | Panel::kDragBottom;
    Server server(Commands().Show(Form(100, "Order")
                                      .Add(Panel(200).At(40, 40, 100, 80).With(allEdges))
                                      .Add(Panel(201).At(200, 40, 100, 80).With(Panel::kDragLeft | Panel::kDragTop))));
    ClientRun run(server);
    // Performs one drag and returns the position and size that the client reports as x, y, width
    // and height, or an empty list if no report comes within 300 ms. The rest at (170, 200) takes
    // the mouse away from the panels first, so that a drag doesn't begin with the grips of the one
    // before.
    const auto dragged = [&server](POINT from, POINT to) {
        Screen().Move(POINT{170, 200}).Wait(200).Move(from).Press().Move(to).Release();
        S_Event event;
        do
            event = server.NextEvent(300);
        while (event.code != COM_Msk_UpdatePosSize && event.code != -1);
        return event.numbers;
    };
    // The handle lies outside the upper left corner, 8 dots from it both ways. Moving it by (30,
    // 20) shifts the panel from (40, 40) to (70, 60) and leaves its size alone.
    EXPECT_EQ(dragged({32, 32}, {62, 52}), (std::vector<int64_t>{70, 60, 100, 80}));
    // This starts at the original corner again, because the server never confirmed the move.
    // Dragging the corner by (-10, -20) moves left and top to 30 and 20, and the size grows to 110
    // x 100, so that the right and lower edges stay.
    EXPECT_EQ(dragged({42, 42}, {32, 22}), (std::vector<int64_t>{30, 20, 110, 100}));
    // Panel 201 has just its left and top edges free, so at the same distance from its corner
    // there is no handle and nothing is reported.
    EXPECT_EQ(dragged({192, 32}, {222, 52}), std::vector<int64_t>()) << "it can't be moved";
    // At the left edge only the horizontal part of the move counts: x goes from 200 to 190 and the
    // width from 100 to 110, while the 10 dots downwards are ignored.
    EXPECT_EQ(dragged({202, 80}, {192, 90}), (std::vector<int64_t>{190, 40, 110, 80}));

    server.Send(Commands().Show(Form(300, "Window").Size(300, 200).Add(Panel(400).At(40, 40, 100, 80).With(allEdges))));
    Screen().Wait(1500);
    // The mouse works in screen coordinates, and this window doesn't start at the screen's origin,
    // so the place at the right edge has to be converted.
    const POINT edge = OnScreen(run.WindowOf(400), {98, 40});
    EXPECT_EQ(dragged(edge, {edge.x + 30, edge.y}), (std::vector<int64_t>{40, 40, 130, 80})) << "in another window";
}

TEST(Panels, DraggedInAScrolledOneKeepTheirPlaceInItsContent)
{
    const TestStage stage;
    Server server(Commands().Show(Form(100, "Order")
                                      .Add(Panel(200, Panel::Bars::Own).At(20, 20, 200, 150))
                                      .Add(Panel(201).In(200).At(60, 120, 100, 60).With(Panel::kDragBottom))
                                      .Add(Label(202, "Far").In(200).At(400, 600, 50, 20))));
    ClientRun run(server);
    // Scrolled by (40, 90), the inner panel is seen at (20, 30) within the outer one. The report
    // must still name its place in the content, (60, 120); only the height changes, from 60 to 75.
    run.Find<C_Client__PanelBase>(200).ScrollTo(40, 90);
    Screen().Run();
    const POINT edge = OnScreen(run.WindowOf(201), {50, 58});
    Screen().Move(edge).Press().Move(POINT{edge.x, edge.y + 15}).Release();
    S_Event event;
    do
        event = server.NextEvent(300);
    while (event.code != COM_Msk_UpdatePosSize && event.code != -1);
    EXPECT_EQ(event.numbers, (std::vector<int64_t>{60, 120, 100, 75}));
}

TEST(Panels, TheMouseShowsOnlyWhereTheyCanScroll)
{
    constexpr UINT kDown = 31005, kDownRight = 31006;
    const TestStage stage;
    const Server server(Commands().Show(Form(100, "Order")
                                            .Add(Panel(200, Panel::Bars::Own).At(0, 0, 200, 150))
                                            .Add(Label(201, "Far down").In(200).At(0, 600, 50, 20))
                                            .Add(Panel(210, Panel::Bars::Own).At(300, 0, 200, 150))
                                            .Add(Label(211, "Far away").In(210).At(600, 600, 50, 20))));
    const ClientRun run(server);
    // The middle button starts scrolling by mouse, and the move goes right and down by 50 in both
    // cases. Panel 200 has content only further down, so its cursor must not promise the other
    // direction; panel 210 has content both ways.
    for (const auto& [x, cursor] : {std::pair{60, kDown}, {360, kDownRight}}) {
        Screen().Wait(1000).Click(POINT{x, 60}, VK_MBUTTON).Move(POINT{x + 50, 110}).Wait(100);
        EXPECT_EQ(GetCursor(), LoadCursor(0, cursor));
        Screen().Click(POINT{x, 60}); // ends it
    }
    // If both cursors were the same, the checks above couldn't tell the two panels apart.
    EXPECT_NE(LoadCursor(0, kDown), LoadCursor(0, kDownRight));
}

TEST(Panels, TellPlacesInTheirContentHoweverTheyAreScrolled)
{
    constexpr int32_t kAsked = 7;
    const TestStage stage;
    Server server(Commands().Show(Form(100, "Order")
                                      .Add(Panel(200, Panel::Bars::Own).At(20, 20, 150, 100))
                                      .Add(Label(201, "Near").In(200).At(10, 60, 50, 20))
                                      .Add(Label(202, "Far").In(200).At(300, 400, 50, 20))
                                      .Add(Label(203, "Below").At(0, 900, 50, 20))));
    ClientRun run(server);
    // Puts a question about one element to the client and returns the record of its answer. Events
    // that aren't the answer to kAsked are skipped, and -1 ends the wait.
    const auto ask = [&](int32_t code, int32_t id) {
        C_Buffer fields;
        fields.WriteInt32(id);
        server.Send(Commands().Ask(code, kAsked, fields));
        run.Controller().SendHeartbeat(true);
        S_Event event;
        do
            event = server.NextEvent(1000);
        while (event.code != -1 && !event.IsAnswerTo(kAsked));
        return event.GetAnswerRecord();
    };
    C_Client__PanelBase& root = *run.Controller().FindForm(100)->GetRootPanel();
    for (const int32_t scrolled : {0, 15}) {
        // The panel and the form around it are scrolled by different amounts, (30, 15) and (0,
        // 15), so that forgetting either of them gives a wrong place. The label at y = 900 makes
        // the form high enough to scroll.
        run.Find<C_Client__PanelBase>(200).ScrollTo(2 * scrolled, scrolled);
        root.ScrollTo(0, scrolled);
        Screen().Run();
        // Makes sure that the form has really scrolled; otherwise the second round would merely
        // repeat the first.
        EXPECT_EQ(root.GetAccessor()->GetPanelScrollPosition().y, scrolled);
        // The first answer holds the place of the label within its panel, (10, 60). The second
        // begins with the element's number, 200, followed by the panel's place in the form, (20,
        // 20).
        C_Buffer inPanel = ask(COM_OOB_GetAbsolutPos, 201), inForm = ask(COM_OOB_GetPosSizeV14, 200);
        EXPECT_EQ(inPanel.ReadInt32Or(-1), 10);
        EXPECT_EQ(inPanel.ReadInt32Or(-1), 60);
        EXPECT_EQ(inForm.ReadInt32Or(-1), 200);
        EXPECT_EQ(inForm.ReadInt32Or(-1), 20);
        EXPECT_EQ(inForm.ReadInt32Or(-1), 20);
    }
}

TEST(Panels, ChangesAreShownWhileTheMouseRestsAtAnEdge)
{
    const TestStage stage;
    Server server(Commands().Show(
        Form(100, "Order").Add(Panel(200).At(20, 20, 100, 80).Colours(0, 0xFFFFFF).With(Panel::kDragRight))));
    ClientRun run(server);
    // The mouse stays here for the whole test, so the grip is visible while the updates arrive.
    Screen().Move(POINT{118, 60});
    EXPECT_NE(Screen().Pixel({119, 60}), RGB(255, 255, 255)) << "the grip";
    const auto say = [&](const sample::Update& update) {
        server.Send(Commands().Change(update));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    };
    // The new colour must get through to the screen although the grip is shown at that moment.
    say(sample::Update(100).Colours(200, 0, RGB(0, 200, 0)));
    EXPECT_EQ(Screen().Pixel({70, 60}), RGB(0, 200, 0));
    // Without Panel::kVisible the panel disappears. x = 119 must then look like x = 150, which was
    // never part of it.
    say(sample::Update(100).Attributes(200, Panel::kEnabled));
    Screen().Wait(200);
    EXPECT_EQ(Screen().Pixel({119, 60}), Screen().Pixel({150, 60})) << "its grips go with it";
}

TEST(Panels, TheirFrameCanBeDragged)
{
    const TestStage stage;
    const Server server(Commands().Show(Form(100, "Order")
                                            .Add(Panel(200).At(20, 20, 100, 80).Framed().With(Panel::kDragRight))
                                            .Add(Panel(201).At(200, 20, 100, 80).With(Panel::kDragRight))));
    const ClientRun run(server);
    // 120 and 300 are the right edges of the framed and the plain panel. The grip takes the mouse
    // capture when the mouse reaches it, and the rest at x = 150 lets the previous grip go before
    // the next check.
    for (const int right : {120, 300})
        for (const int inside : {1, 5}) {
            Screen().Move(POINT{150, 60}).Wait(200).Move(POINT{right - inside, 60});
            EXPECT_TRUE(GetCapture()) << inside << " dots inside of " << right;
        }
}

TEST(Panels, ScrollLargeContentUnlessTheServerForbidsIt)
{
    const TestStage stage;
    Server server(Commands().Show(Form(100, "Order")
                                      .Add(Panel(200).At(0, 0, 100, 80))
                                      .Add(Label(201, "Far down").In(200).At(0, 150, 90, 20))
                                      .Add(Panel(210, Panel::Bars::None).At(200, 0, 100, 80))
                                      .Add(Label(211, "Far down").In(210).At(0, 150, 90, 20))));
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    // The label ends at 150 + 20 = 170. The panel with default bars counts that as its content,
    // whereas the one with Bars::None reports 0 and so has nothing to scroll.
    for (const auto& [id, height] : {std::pair{200, 170}, std::pair{210, 0}}) {
        const auto& panel = run.Find<C_Client__PanelBase>(id);
        EXPECT_EQ(panel.GetAccessor()->GetPanelTotalSize().cy, height) << id;
    }
}

TEST(Panels, ShowTheFieldThatTabLeadsTo)
{
    const TestStage stage;
    Server server(
        Commands().Show(Form(100, "Order")
                            .Add(Panel(200, Panel::Bars::Own).At(20, 20, 150, 80))
                            .Add(sample::MaskEdit(201, "First").In(200).At(0, 0, 90, 20))
                            .Add(sample::MaskEdit(202, "Seen, too").In(200).At(0, 30, 90, 20))
                            .Add(sample::MaskEdit(203, "Far down").In(200).At(0, 150, 90, 20))
                            .Add(sample::MaskEdit(204, "Higher than the panel").In(200).At(0, 200, 90, 120))));
    ClientRun run(server);
    Screen().Click(POINT{40, 30});
    const auto& panel = run.Find<C_Client__PanelBase>(200);
    // The click puts the focus into the first field. The second ends at 50 and is already seen in
    // the 80 dots of the panel. The third ends at 170, so 170 - 80 = 90 is enough. The fourth is
    // 120 high and can't fit, so its top at 200 is shown. The last Tab returns to the first field.
    for (const int32_t position : {0, 90, 200, 0}) {
        Screen().Key(VK_TAB);
        EXPECT_EQ(panel.GetAccessor()->GetPanelScrollPosition().y, position);
    }
}

// A framed panel takes its width from one child. Other children are anchored to its right border, and must not get
// lost.
TEST(Panels, ContentSizedOnesKeepElementsAnchoredToTheirEdge)
{
    const TestStage stage;
    const Form form = Form(100, "Order")
                          .Add(Panel(200)
                                   .At(10, 20, 100, 40)
                                   .Framed()
                                   .Anchored({.right = Anchor::FitsContent, .bottom = Anchor::FitsContent}))
                          .Add(Label(201, "The widest").In(200).At(0, 0, 150, 10))
                          .Add(Label(202, "Moves").In(200).At(60, 24, 30, 10).MovesRight())
                          .Add(Label(203, "Stretches").In(200).At(5, 12, -5, 10).Anchored(kStretches));
    Server server(Commands().Show(form));
    ClientRun run(server);
    // The second round calculates the layout again from its own result. The panel must not grow or
    // shrink by its frame, nor the anchored labels drift, when that happens.
    for (const char* when : {"at first", "once more"}) {
        const auto rectOf = [&run](int32_t id) { return run.Find(id).GetWindowRect(); };
        // The widest label needs 150 and the lowest ends at 34. The frame adds 2 on each side,
        // which gives 154 x 38 and the corner (164, 58).
        EXPECT_EQ(rectOf(200), (S_Rect4{10, 20, 164, 58})) << when;
        // The label ended at 90 within the original inner width of 96, 6 dots from the border. It
        // keeps that distance: 150 - 6 = 144.
        EXPECT_EQ(rectOf(202), (S_Rect4{114, 24, 144, 34})) << when;
        // This one keeps 5 dots on both sides of the inner width, so it runs from 5 to 145.
        EXPECT_EQ(rectOf(203), (S_Rect4{5, 12, 145, 22})) << when;
        run.Controller().FindForm(100)->SetPendingGeometry();
    }
}

TEST(Panels, ContentSizedOnesHaveRoomForTheLeastSizeOfTheirElements)
{
    const TestStage stage;
    // The field takes its right and lower edges from the panel, while the panel takes its size
    // from its content. The least size of 120 x 60 gives the two a fixed point to start from.
    const S_Anchoring fills{.left = {Anchor::FixNearEdgeOf, 200},
                            .top = {Anchor::FixNearEdgeOf, 200},
                            .right = {Anchor::FarEdgeOf, 200},
                            .bottom = {Anchor::FarEdgeOf, 200},
                            .minimumWidth = 120,
                            .minimumHeight = 60};
    Server server(Commands().Show(
        Form(100, "Order")
            .Add(Panel(200).At(10, 20, 50, 40).Anchored({.right = Anchor::FitsContent, .bottom = Anchor::FitsContent}))
            .Add(Label(201, "Short").In(200).At(0, 0, 40, 10))
            .Add(sample::MaskEdit(202, "Fills").In(200).At(5, 15, -5, -5).Anchored(fills))));
    ClientRun run(server);
    // The field starts at (5, 15) in the panel and needs at least 120 x 60, so the panel becomes
    // 125 x 75. The 5 dots that the field keeps from the far edges aren't added.
    EXPECT_EQ(run.Find(200).GetWindowRect(), (S_Rect4{10, 20, 10 + 5 + 120, 20 + 15 + 60}));
}

TEST(Panels, LeaveRoomForTheirScrollBars)
{
    // Such an element keeps its width and reaches from near the top of the panel to near its
    // bottom.
    constexpr S_Anchoring kReaches{
        .top = {Anchor::NearEdgeOf, 200}, .right = Anchor::KeepsSize, .bottom = {Anchor::FarEdgeOf, 200}};
    const TestStage stage;
    const Form form = Form(100, "Order")
                          .Add(Panel(200, Panel::Bars::Own).At(10, 20, 100, 80))
                          .Add(Label(201, "High").In(200).At(0, 0, 20, 200))
                          .Add(Label(202, "Wide").In(200).At(5, 12, -5, 10).Anchored(kStretches))
                          .Add(Label(203, "Deep").In(200).At(30, 5, 10, -5).Anchored(kReaches));
    Server server(Commands().Show(form));
    ClientRun run(server);
    // The label of 200 needs a vertical bar in a panel 80 high. The wide label therefore ends 5
    // dots before the bar and not before the panel's edge: 100 - 5 less the width of the bar.
    EXPECT_EQ(run.Find(202).GetWindowRect().right, 95 - GetSystemMetrics(SM_CXVSCROLL));
    // Nothing is wider than the panel, so no height is lost: 80 - 5 = 75.
    EXPECT_EQ(run.Find(203).GetWindowRect().bottom, 75) << "there is no bar below";
}

TEST(Panels, ElementsOutsideCanFollowOneInside)
{
    const TestStage stage;
    const Form form = Form(400, "Window")
                          .Size(300, 200)
                          .Add(Panel(405).At(0, 0, 200, 100).Grows())
                          .Add(Label(406, "Grows").In(405).At(10, 10, 150, 20).Grows())
                          .Add(Label(407, "Beside")
                                   .At(5, 120, 40, 20)
                                   .Anchored({.left = {Anchor::FarEdgeOf, 406}, .right = Anchor::KeepsSize}));
    Server server(Commands().Show(Form(100, "Order")).Show(form));
    ClientRun run(server);
    const auto rectOf = [&run](int32_t id) { return run.Find(id).GetWindowRect(); };
    // Each change starts from the current width, so the window is 300, 360 and then 320 wide.
    // Label 406 grows with its panel, and 407 must be placed after that, or it would follow the
    // old edge. The panel stands at (0, 0), so both rectangles can be compared directly.
    for (const int32_t wider : {0, 60, -40}) {
        CWnd& window = *run.Controller().FindForm(400)->GetFormWindow();
        const CRect rect = window.WindowRect();
        window.MoveWindow(rect.left, rect.top, rect.Width() + wider, rect.Height());
        EXPECT_EQ(rectOf(407).left, rectOf(406).right + 5) << wider;
    }
}

TEST(Panels, ElementsFollowAnotherOneAlsoWhenTheyCameLater)
{
    const TestStage stage;
    const Server server(Commands().Show(
        Form(100, "Order").Add(Label(201, "Name").At(10, 10, 50, 20)).Add(Label(202, "Town").At(10, 40, 50, 20))));
    ClientRun run(server);
    // This update comes before the star is added, so that the star joins a form whose elements
    // have already been changed.
    run.Take(sample::Update(100).Place(202, 10, 50, 50, 20));
    run.Take(sample::Update(100).Add(
        Label(203, "*").At(5, 10, 20, 20).Anchored({.left = {Anchor::FarEdgeOf, 201}, .right = Anchor::KeepsSize})));
    // The first width equals the present one and the second widens the label. The star must stand
    // 5 dots behind it both times, at 10 + 50 + 5 = 65 and 10 + 80 + 5 = 95.
    for (const int32_t width : {50, 80}) {
        run.Take(sample::Update(100).Place(201, 10, 10, width, 20));
        EXPECT_EQ(run.Find(203).GetWindowRect().left, 10 + width + 5);
    }
}

TEST(Panels, AWindowCanFitItsContent)
{
    constexpr int32_t kForm = 400, kRoot = 401, kLabel = 405;
    constexpr uint32_t kAnchoringGroup = 0x10, kPlaceGroup = 0x200;
    const TestStage stage;
    Server server(Commands()
                      .Show(Form(100, "Order"))
                      .Show(Form(kForm, "Window").Size(300, 200).Add(Label(kLabel, "Text").At(10, 10, 180, 20))));
    ClientRun run(server);
    // Writes one group of fields of an element as the server would, lets the client read it and
    // returns the size that the root panel has afterwards. The update goes straight to
    // UpdateDialog, without the server.
    const auto change = [&](int32_t id, uint32_t groups, std::vector<int32_t> fields) {
        const C_Buffer update = sample::Update(kForm)
                                    .Set(id, {groups,
                                              [fields](C_Buffer& buffer) {
                                                  for (const int32_t field : fields)
                                                      buffer.WriteInt32(field);
                                              }})
                                    .Write();
        // Reading needs a buffer that can change, so the constant update is copied.
        C_Buffer reader = update;
        UpdateDialog(run.Controller(), reader);
        run.Controller().WaitWithMessagePump(true, false);
        Screen().Run();
        return run.Controller().FindForm(kForm)->GetRootPanel()->GetWindow()->WindowRect().Size();
    };
    // The root panel now takes its size from the label: 10 + 180 = 190 wide and 10 + 20 = 30 high,
    // instead of the window's 300 x 200.
    EXPECT_EQ(change(kRoot, kAnchoringGroup, {-1, 0x0404, 0, 0, 0, 0, -1, -1}), CSize(190, 30));
    // The label's fields are x, y, width and height. The content now ends at 20 + 300 = 320 and 30
    // + 250 = 280, beyond the size that the window had at first.
    EXPECT_EQ(change(kLabel, kPlaceGroup, {20, 30, 300, 250}), CSize(320, 280));
    EXPECT_EQ(change(kLabel, kPlaceGroup, {20, 30, 300, 150}), CSize(320, 180)) << "only its height changes";
    EXPECT_EQ(change(kLabel, kPlaceGroup, {20, 30, 200, 150}), CSize(220, 180));
}

TEST(Panels, ScrollingStopsAtSnapPoints)
{
    constexpr int32_t kOwnBars = 1;
    const TestStage stage;
    // Writes the panel's own fields by hand, because this test needs the list at their end: the
    // numbers 201 to 203, the elements at which scrolling stops. Label 204 isn't in it; at y = 900
    // it only makes the content long enough.
    const auto writeFields = [](C_Buffer& buffer) {
        for (const int32_t value : {-1, -1, kOwnBars, 0})
            buffer.WriteInt32(value);
        C_LongDifferenceArray().Write(buffer);
        C_LongDifferenceArray ids;
        for (int32_t i = 0; i < 3; ++i)
            ids.SetAt(i, 201 + i);
        ids.Write(buffer);
    };
    const Form form = Form(100, "Order")
                          .Add(sample::Element(200, COM_CreatePanel).Own(writeFields).At(20, 20, 150, 100))
                          .Add(Label(201, "First").In(200).At(0, 100, 50, 20))
                          .Add(Label(202, "Second").In(200).At(0, 300, 50, 20))
                          .Add(Label(203, "Top").In(200).At(0, 0, 50, 20))
                          .Add(Label(204, "Any").In(200).At(0, 900, 50, 20));
    const Server server(Commands().Show(form));
    ClientRun run(server);
    const auto& panel = run.Find<C_Client__PanelBase>(200);
    // The arrows of the vertical bar: the panel reaches from (20, 20) to (170, 120), and both
    // points lie 5 dots inside its right edge.
    const POINT up{165, 25}, down{165, 115};
    // Stops are taken by place and not by the order of the list, where the element at 0 comes
    // last. Down leads from 0 to 100 and 300 and then stays there, as no further stop follows; up
    // leads back over 100 to 0.
    const struct
    {
        POINT arrow;
        int32_t position;
    } clicks[] = {{down, 100}, {down, 300}, {down, 300}, {up, 100}, {up, 0}};
    for (const auto& click : clicks) {
        Screen().Click(click.arrow).Run();
        EXPECT_EQ(panel.GetAccessor()->GetPanelScrollPosition().y, click.position);
    }
    // The panel stands at 0 again, so without the stop at 100 one click goes straight to 300.
    run.Take(sample::Update(100).Remove(201));
    Screen().Click(down).Run();
    EXPECT_EQ(panel.GetAccessor()->GetPanelScrollPosition().y, 300) << "nothing stands at 100 any more";
    // The panel is at 300 where the element used to be. The next click has to use its present
    // place, 400.
    run.Take(sample::Update(100).Place(202, 0, 400, 50, 20));
    Screen().Click(down).Run();
    EXPECT_EQ(panel.GetAccessor()->GetPanelScrollPosition().y, 400) << "it has moved";
    // With 201 gone before, this removes the last of the three stops. The arrow must then scroll
    // in the usual way instead of doing nothing.
    run.Take(sample::Update(100).Remove(202).Remove(203));
    Screen().Click(down).Run();
    EXPECT_GT(panel.GetAccessor()->GetPanelScrollPosition().y, 400) << "none is left";
}

TEST(Panels, WindowlessOnesMoveTheirChildren)
{
    const TestStage stage;
    const Server server(Commands().Show(Form(100, "Order")
                                            .Add(Panel(200).At(20, 20, 100, 80).With(Panel::kWithoutWindow))
                                            .Add(Label(201, "Inside").In(200).At(10, 10, 80, 20))
                                            .Add(Label(202, "Far down").In(200).At(10, 400, 80, 20))
                                            .Add(Panel(210).At(150, 20, 100, 80).Disabled())));
    ClientRun run(server);
    const auto change = [&run](const sample::Update& update) {
        run.Take(update);
        Screen().Run();
    };
    const C_Client__PanelBase* root = run.Controller().FindForm(100)->GetRootPanel();
    // A panel without a window can't scroll, so its content counts for the form: 20 + 400 + 20 =
    // 440. Once the far label is hidden, everything fits and the total is 0.
    EXPECT_EQ(root->GetAccessor()->GetPanelTotalSize().cy, 440);
    change(sample::Update(100).Visible(202, false));
    EXPECT_EQ(root->GetAccessor()->GetPanelTotalSize().cy, 0) << "there is nothing to scroll to";
    const HWND label = run.WindowOf(201);
    // There is no window of panel 200 that could get in the way: the point belongs to the label
    // inside it.
    EXPECT_EQ(run.Controller().FindForm(100)->ElementFromPoint(OnScreen(label, {5, 5})), &run.Find(201));
    // The label's window isn't a child of its panel, so Windows doesn't hide it along with the
    // panel. The client has to do this itself, and to show the label again below.
    change(sample::Update(100).Attributes(200, Panel::kEnabled));
    EXPECT_FALSE(IsWindowVisible(label));
    change(sample::Update(100).Attributes(200, Panel::kEnabled | Panel::kVisible));
    EXPECT_TRUE(IsWindowVisible(label));
    change(sample::Update(100).MoveInto(200, 210));
    // Panel 200 still has no window, so the label's window must go to the next one outwards, that
    // of panel 210. As 210 is disabled, the label becomes disabled, too.
    EXPECT_EQ(platform::GetParent(label), run.WindowOf(210));
    EXPECT_FALSE(IsWindowEnabled(label));
    // Removing the panel must also destroy the label's window, which is attached to panel 210.
    change(sample::Update(100).Remove(200));
    EXPECT_FALSE(IsWindow(label));
}

TEST(Panels, ShowAnElementWhereTheServerWantsIt)
{
    const TestStage stage;
    constexpr int32_t kCorner = 201, kFar = 202;
    Server server(Commands().Show(Form(100, "Order")
                                      .Add(Panel(200, Panel::Bars::Own).At(20, 20, 150, 100))
                                      .Add(Label(kCorner, "First").In(200).At(0, 30, 50, 20))
                                      .Add(Label(kFar, "Far").In(200).At(300, 400, 50, 20))
                                      .Add(Label(203, "High").In(200).At(0, 500, 20, 200))
                                      .Add(Label(204, "Wide").In(200).At(600, 900, 300, 20))));
    ClientRun run(server);
    // With both bars the panel shows 150 - bar by 100 - bar of its content, so the cases that
    // align to the right or lower edge depend on the bar's width.
    const LONG bar = GetSystemMetrics(SM_CXVSCROLL);
    // TOP:10 leaves 10 dots above the element: 400 - 10 = 390. For bottom:10 it is 400 + 20 + 10 -
    // (100 - bar) = 330 + bar, and names may be in small letters. A negative or malformed distance
    // counts as 0, a result below 0 becomes 0, and NO leaves that direction as it is.
    const struct
    {
        int32_t element;
        const char* options;
        CPoint position;
    } cases[] = {
        {kFar, "", {300, 400}},
        {kFar, "TOP:10;LEFT:5", {295, 390}},
        {kFar, "bottom:10;right:5", {205 + bar, 330 + bar}},
        {kFar, "TOP:-5", {300, 400}},
        {kFar, "TOP:1000", {300, 0}},
        {kFar, "VERTICAL:NO;TOP:10", {300, 0}},
        {kFar, "HORIZONTAL:no", {0, 400}},
        {kFar, "HORIZONTAL:NO;VERTICAL:NO", {0, 0}},
        {kFar, "HORIZONTAL:YES;TOP:1:2", {300, 400}},
        {kCorner, "BOTTOM:0", {0, 0}},
        {203, "BOTTOM:10", {0, 500}}, // higher than the panel
    };
    const auto& panel = run.Find<C_Client__PanelBase>(200);
    for (const auto& row : cases) {
        // The first wish of each pair brings the panel back to (0, 0), as the corner label stands
        // at y = 30. Without it, a row would start where the one before it ended.
        for (const auto& [element, options] : {std::pair{kCorner, "TOP:30"}, {row.element, row.options}}) {
            C_Buffer wish, fields;
            wish.WriteInt32(element);
            wish.WriteStringA(options);
            fields.WriteBlob(wish);
            server.Send(Commands().Raw(COM_EnsureVisible, fields));
            run.Controller().SendHeartbeat(true);
            Screen().Run();
        }
        EXPECT_EQ(CPoint(panel.GetAccessor()->GetPanelScrollPosition()), row.position) << row.options;
        const auto [x, y] = row.position;
        // The text holds both positions, such as 295;390, and is empty when the panel isn't
        // scrolled at all.
        EXPECT_EQ(panel.GetScrollStateString().GetView(),
                  x || y ? std::to_string(x) + ";" + std::to_string(y) : std::string())
            << "as test tools read it";
    }
}

// The server leads the user to a field, and the menu key to the menu.
TEST(Panels, ScrollToWhereTheUserIsLed)
{
    const TestStage stage;
    constexpr int32_t kFar = 202;
    Server server(
        Commands().Show(Form(100, "Order")
                            .Add(Panel(200, Panel::Bars::Own).At(0, 0, 180, 100))
                            .Add(sample::MenuBar(201).In(200).At(0, 0, 100, 21).Menu({{"&File", {{1, "&Open"}}}}))
                            .Add(Label(205, "&Name").In(200).At(10, 280, 90, 18))
                            .Add(sample::MaskEdit(kFar).In(200).At(10, 300, 90, 21))
                            .Add(sample::Toolbar(204, {1, 2})
                                     .In(200)
                                     .At(0, 330, 400, 22)
                                     .Menu({{1, "A button with a long text", sample::MenuLook::WithCaption},
                                            {2, "Another button", sample::MenuLook::WithCaption}}))
                            .Add(sample::MaskEdit(203).At(10, 120, 90, 21))));
    ClientRun run(server);
    // The menu bar stands at the top of the panel's content and the field at 300, far below the
    // 100 dots that are seen. So position 0 means that the menu bar is in view, and any other that
    // the panel went to the field.
    const auto isAtTop = [&run] {
        return run.Find<C_Client__PanelBase>(200).GetAccessor()->GetPanelScrollPosition().y == 0;
    };
    // The focus starts in the field outside of the panel, so what follows is caused by the
    // server's wish and not by the click.
    Screen().Click(run.WindowOf(203));
    EXPECT_TRUE(isAtTop());
    server.Send(Commands().Change(sample::Update(100).Focus(kFar)));
    Screen().Wait(1500);
    EXPECT_FALSE(isAtTop());
    // Alt activates the menu bar, which must come into view for that. Escape gives the focus back
    // to the far field, and the panel has to follow it down again.
    Screen().Key(VK_MENU);
    EXPECT_TRUE(isAtTop());
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(isAtTop());

    Screen().Click(run.WindowOf(203)).Key('N', {VK_MENU});
    EXPECT_FALSE(isAtTop()) << "the field behind a label";
    // This is queued before Alt+F is pressed, since the check has to run while the menu is open.
    // Its Escape closes the menu, so that the key call below can return.
    Screen().Later([&] {
        EXPECT_TRUE(isAtTop()) << "a menu opens where its bar is seen";
        Screen().Key(VK_ESCAPE);
    });
    Screen().Key('F', {VK_MENU});
    EXPECT_FALSE(isAtTop()) << "back in the field";
}

} // namespace panels_test
