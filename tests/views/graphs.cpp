// How the user works with the graph viewer, and where its nodes are placed.

#include "tests/client_run.h"

#include "graphics/drawing/snapshot.h"
#include "sample/elements/graph.h"
#include "sample/elements/table.h"
#include "views/pgv/viewer.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Graph;
using sample::S_Event;
using sample::S_GraphNode;
using sample::Server;

namespace {

S_Event NextOf(Server& server, int32_t code)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != code && event.code != -1);
    return event;
}

constexpr int32_t kNodesSelected = 143, kMovedOrResized = 324;

Commands ShowGraph(std::vector<S_GraphNode> nodes)
{
    return Commands()
        .Fonts({"Arial 14", "Arial 8"})
        .Show(Form(100, "Plan")
                  .Size(700, 500)
                  .Add(Graph(200, std::move(nodes)).At(0, 0, 700, 500).Without(Graph::kColouredFrame))
                  .Add(sample::NodePanel(300, 200, 7))
                  .Add(sample::MaskEdit(301, "Anna")
                           .In(300)
                           .At(70, 5, 100, 20)
                           .Font(2)
                           .Grows()
                           .Without(sample::MaskEdit::kColouredFrame)));
}

const std::vector<S_GraphNode> kPlan = {
    {.id = 1, .text = "Order", .x = 40, .y = 400, .tip = "What is wanted"},
    {.id = 2, .text = "Check", .x = 200, .y = 400},
    {.id = 7, .text = "", .x = 40, .y = 100, .width = 200, .height = 100},
};

C_Fe__PGVView::Nodes ReadNodes(C_Fe__PGVView& view, const std::vector<S_GraphNode>& nodes)
{
    C_Buffer record;
    Graph::Nodes(nodes).fields(record);
    C_Buffer reader = record;
    int64_t rootId;
    reader.ReadInt64(rootId);
    view.GetRoot().ReadRecord(reader);
    view.Relayout();
    return view.GetAllNodes();
}

TEST(Graphs, ReportSelectionsMovesAndSizes)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    ASSERT_TRUE(run.HasStarted());
    const auto expectPlace = [&](int32_t node, int32_t parts, std::vector<double> values) {
        const S_Event event = NextOf(server, kMovedOrResized);
        EXPECT_EQ(event.numbers, (std::vector<int64_t>{node, 0, parts}));
        for (size_t i = 0; i < values.size(); ++i)
            EXPECT_EQ(std::stod(event.GetText(i)), values[i]) << i;
    };
    Screen().Move(POINT{80, 80});
    EXPECT_EQ(run.Controller().FindElement(200)->GetTooltipText(), u"What is wanted");
    Screen().Drag(POINT{80, 80}, POINT{100, 110});
    expectPlace(1, 4, {60, 370, 0});
    EXPECT_NE(NextOf(server, kNodesSelected).code, -1);
    Screen().Drag(POINT{163, 133}, POINT{183, 143}); // drags the lower right corner
    expectPlace(1, 12, {60, 360, 0, 120, 50, 1});

    // A click with Ctrl adds a node to the selection, or removes it.
    const auto clickWithCtrl = [&](POINT point) {
        Screen().Wait(1000).HoldKey(VK_CONTROL).Click(point).LetKeyGo(VK_CONTROL);
        return NextOf(server, kNodesSelected).GetSelected();
    };
    EXPECT_EQ(clickWithCtrl({250, 80}), (std::vector<int32_t>{2, 1}));
    EXPECT_EQ(clickWithCtrl({250, 80}), (std::vector<int32_t>{1}));

    // The server removes the node that the user is moving.
    Screen().Move(POINT{80, 110}).Press().Move(POINT{90, 130});
    const C_Buffer update = sample::Update(100).Set(200, Graph::Nodes({kPlan[1]})).Write();
    C_Buffer reader = update;
    UpdateDialog(run.Controller(), reader);
    Screen().Move(POINT{95, 140}).Release();
    EXPECT_EQ(dynamic_cast<C_Feme_PGV*>(run.Controller().FindElement(200))->GetView().GetAllNodes().size(), 1u);
    EXPECT_FALSE(run.Controller().FindElement(300)) << "a panel goes with its node";
}

TEST(Graphs, ReportTheNodeUnderTheMouse)
{
    constexpr int32_t kNodeUnderMouse = 556;
    const TestStage stage;
    Graph graph(200, kPlan);
    Server server(Commands()
                      .Fonts({"Arial 14"})
                      .Show(Form(100, "Plan").Size(700, 500).Add(graph.At(0, 0, 700, 500).Reports(Graph::kHover))));
    const ClientRun run(server, 700, 500);
    for (const auto& [point, node] : {std::pair{POINT{80, 80}, 1}, {POINT{250, 80}, 2}, {POINT{500, 400}, -1}}) {
        Screen().Move(point).Move(POINT{point.x + 3, point.y}).Wait(1000);
        EXPECT_EQ(NextOf(server, kNodeUnderMouse).numbers, std::vector<int64_t>{node});
        EXPECT_EQ(server.NextEvent(300).code, -1) << "once";
    }
}

// The selection on the screen is the one that the server knows, whether it is sent on press or on release.
TEST(Graphs, ReportTheirSelection)
{
    for (const bool onPress : {false, true}) {
        const TestStage stage;
        Graph graph(200, kPlan);
        graph.At(0, 0, 700, 500);
        if (onPress)
            graph.With(Graph::kTellsOnPress);
        Server server(Commands().Fonts({"Arial 14"}).Show(Form(100, "Plan").Size(700, 500).Add(graph)));
        ClientRun run(server, 700, 500);
        const auto& view = dynamic_cast<C_Feme_PGV*>(run.Controller().FindElement(200))->GetView();
        std::vector<int32_t> known{-1};
        const auto listen = [&] {
            int32_t count = 0;
            for (S_Event event = server.NextEvent(1000); event.code != -1; event = server.NextEvent(300)) {
                if (event.code != kNodesSelected)
                    continue;
                known = event.GetSelected();
                ++count;
            }
            return count;
        };
        Screen().Click(POINT{500, 400});
        EXPECT_EQ(listen(), 1) << "also that nothing is selected";
        EXPECT_EQ(known, std::vector<int32_t>());
        Screen().Wait(1000).Click(POINT{500, 400});
        EXPECT_EQ(listen(), 0) << "once";
        Screen().Wait(1000).Click(POINT{80, 80}).Wait(1000);
        Screen().HoldKey(VK_CONTROL).Click(POINT{250, 80}).LetKeyGo(VK_CONTROL).Wait(1000);
        Screen().Click(POINT{80, 80});
        listen();
        std::vector<int32_t> seen;
        for (const auto* node : view.GetMarkedNodes())
            seen.push_back(node->GetId());
        EXPECT_EQ(seen, known) << "told on press: " << onPress;
        EXPECT_EQ(seen.size(), onPress ? 2u : 1u);
    }
}

TEST(Graphs, KeepWhatWasSelectedWhileTheServerThinks)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    const auto& view = dynamic_cast<C_Feme_PGV*>(run.Controller().FindElement(200))->GetView();
    run.Controller().GetRules().mPhase = SendPhase::Held;
    Screen().Click(POINT{80, 80});
    run.Take(sample::Update(100).Set(200, Graph::Nodes(kPlan)));
    run.Controller().GetRules().mPhase = SendPhase::Free;
    ASSERT_EQ(view.GetMarkedNodes().size(), 1u);
    EXPECT_EQ(view.GetMarkedNodes().front()->GetId(), 1);
    Screen().Drag(POINT{3, 3}, POINT{690, 490});
    EXPECT_EQ(view.GetMarkedNodes().size(), 3u) << "all nodes in the rectangle";
}

TEST(Graphs, ReportTheSelectionWhenADragIsCancelled)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    Screen().Move(POINT{80, 80}).Press().Move(POINT{120, 110}).Key(VK_ESCAPE).Release();
    EXPECT_EQ(NextOf(server, kNodesSelected).GetSelected(), std::vector<int32_t>{1});
    EXPECT_EQ(NextOf(server, kMovedOrResized).code, -1);
    Screen().Key(VK_APPS);
    EXPECT_EQ(NextOf(server, COM_RequestContextMenu).code, COM_RequestContextMenu) << "as with the right button";
}

TEST(Graphs, ADragAddsToAMoveOfTheServer)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    Screen().Move(POINT{80, 80}).Press().Move(POINT{130, 80});
    std::vector<S_GraphNode> moved = kPlan;
    moved[0].x += 100;
    run.Take(sample::Update(100).Set(200, Graph::Nodes(moved)));
    Screen().Run().Release();
    const auto told = Graph::GetMoved(NextOf(server, kMovedOrResized));
    ASSERT_TRUE(told);
    EXPECT_EQ(told->x, moved[0].x + 50);
}

TEST(Graphs, TheFirstClickSelectsANodeAndEnablesItsPanel)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    Screen().Click(POINT{150, 315});
    EXPECT_EQ(GetFocus(), run.Controller().FindElement(301)->GetHwnd());
    EXPECT_NE(NextOf(server, kNodesSelected).code, -1);

    const auto width = [&run] { return run.Controller().FindElement(301)->GetWindowRect().right; };
    const LONG before = width();
    Screen().Drag(POINT{243, 350}, POINT{303, 350}); // drags the right border of the node
    EXPECT_EQ(width(), before + 60) << "the field grows with its node";
    Screen().Click(POINT{500, 300});
    EXPECT_FALSE(IsWindowEnabled(run.Controller().FindElement(300)->GetHwnd()));
}

TEST(Graphs, AReadOnlyFieldInANodeDragsTheNode)
{
    using sample::Element;
    const TestStage stage;
    Server server(ShowGraph(kPlan).Change(
        sample::Update(100).Attributes(301, Element::kVisible | Element::kEnabled | Element::kReadOnly)));
    ClientRun run(server, 700, 500);
    Screen().Click(POINT{150, 315});
    EXPECT_FALSE(GetCapture()) << "who gets the press also gets the release, and the next click goes elsewhere";
    EXPECT_EQ(NextOf(server, kNodesSelected).GetSelected(), std::vector<int32_t>{7});
}

TEST(Graphs, TabSkipsPanelsOfUnselectedNodes)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    const HWND graph = run.Controller().FindElement(200)->GetHwnd();
    Screen().Click(POINT{80, 80});
    run.Take(sample::Update(100).Focus(301));
    Screen().Run();
    EXPECT_EQ(GetFocus(), graph);
    EXPECT_EQ(run.Controller().GetFocusedElement()->GetId(), 200) << "the form knows where the user types";
}

// All selected nodes are resized, each only within its limits. A node inside of another selected one is not resized
// twice.
TEST(Graphs, ResizeWhatIsSelected)
{
    const TestStage stage;
    const std::vector<S_GraphNode> inside = {{.id = 4, .text = "In it", .x = 20, .y = 20, .isSelected = true}};
    Server server(Commands()
                      .Fonts({"Arial 14"})
                      .Show(Form(100, "Plan")
                                .Size(700, 500)
                                .Add(Graph(200, {{.id = 1, .text = "Wide", .x = 40, .y = 400},
                                                 {.id = 2, .text = "", .x = 200, .y = 400, .width = 37},
                                                 {.id = 3,
                                                  .text = "",
                                                  .x = 40,
                                                  .y = 200,
                                                  .width = 200,
                                                  .height = 100,
                                                  .isSelected = true,
                                                  .children = inside}})
                                         .At(0, 0, 700, 500))));
    ClientRun run(server, 700, 500);
    const auto listen = [&] { // the node, and its changes along x
        std::map<int64_t, std::vector<double>> changes;
        constexpr int64_t kPlace = 4;
        for (S_Event event = NextOf(server, kMovedOrResized); event.code != -1;
             event = NextOf(server, kMovedOrResized)) {
            const bool hasPlace = event.GetNumber(2) & kPlace;
            std::vector<double>& values = changes[event.GetNumber()];
            for (size_t i = 0; i < event.texts.size(); i += 3)
                values.push_back(std::stod(event.GetText(i)));
            EXPECT_EQ(values.size(), hasPlace ? 2u : 1u);
        }
        return changes;
    };
    using Changes = std::map<int64_t, std::vector<double>>;
    Screen().Drag(POINT{37, 250}, POINT{17, 250}); // drags the left border of the outer node
    EXPECT_EQ(listen(), (Changes{{3, {20, 220}}, {4, {120}}}));

    Screen().Wait(1000).Click(POINT{80, 80}).Wait(1000).HoldKey(VK_CONTROL).Click(POINT{215, 80}).LetKeyGo(VK_CONTROL);
    Screen().Wait(1000).Drag(POINT{143, 80}, POINT{63, 80});
    EXPECT_EQ(listen(), (Changes{{1, {40, 20}}, {2, {200, 10}}})) << "the smallest that the server allows";

    // The server forbids the change.
    Screen().Wait(1000).Move(POINT{63, 80}).Press().Move(POINT{103, 80});
    const sample::S_Change forbidden{0x1000000, [](C_Buffer& buffer) {
                                         buffer.WriteInt32(1);
                                         buffer.WriteInt32(-1);
                                     }};
    const C_Buffer update = sample::Update(100).Set(200, forbidden).Write();
    C_Buffer reader = update;
    UpdateDialog(run.Controller(), reader);
    Screen().Release();
    EXPECT_EQ(listen(), Changes());
}

TEST(Graphs, HavePanelsThatBelongToTheirNodes)
{
    const TestStage stage;
    const sample::S_Change lines{0x400000, [](C_Buffer& buffer) {
                                     for (int axis = 0; axis < 3; ++axis)
                                         buffer.WriteDouble(25);
                                 }};
    Server server(ShowGraph(kPlan).Change(sample::Update(100).Attributes(
        301, sample::Element::kVisible | sample::Element::kEnabled | sample::Element::kReadOnly)));
    ClientRun run(server, 700, 500);
    const auto change = [&](const sample::S_Change& wanted) {
        run.Take(sample::Update(100).Set(200, wanted));
        Screen().Run();
    };
    for (const POINT& point : {POINT{100, 300}, POINT{239, 315}})
        EXPECT_EQ(Screen().Pixel(point), 0u) << "the frame of the node, also beside the field: " << point.x;
    C_Gui__Snapshot picture(run.Host(), C_Gui__Snapshot::Area::Client);
    C_Gui__SnapshotEle::RenderTree(run.Host(), picture);
    EXPECT_EQ(picture.GetPixel(100, 300), 0u) << "also in pictures for the server";
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/node-panel.png");

    // Only the menu of the field opens.
    Screen().Click(POINT{200, 380}).Wait(1000);
    Screen().Later([] { Screen().Key(VK_ESCAPE); });
    Screen().Click(POINT{150, 315}, VK_RBUTTON);
    EXPECT_FALSE(Screen().HasSteps());
    EXPECT_EQ(NextOf(server, COM_RequestContextMenu).code, -1);

    std::vector<S_GraphNode> higher = kPlan;
    higher[0].y = 900;
    change(Graph::Nodes(higher));
    change(lines);
    Screen().Move(POINT{600, 250}).Wheel(-1);
    EXPECT_EQ(run.Controller().FindElement(200)->GetScrollStateString().GetView(), "0;25");
    Screen().Wheel(1);
    EXPECT_EQ(run.Controller().FindElement(200)->GetScrollStateString().GetView(), "") << "back at the beginning";

    platform::SetFocus(run.Controller().FindElement(301)->GetHwnd());
    change(Graph::Nodes({kPlan[0]}));
    EXPECT_FALSE(run.Controller().FindElement(300));
    EXPECT_EQ(GetFocus(), run.Controller().FindElement(200)->GetHwnd()) << "whoever typed there goes on in the graph";
}

TEST(Graphs, HaveFieldsThatGrowWithTheirNodes)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    const auto getWidth = [&] {
        const auto rect = run.Controller().FindElement(301)->GetWindowRect();
        return rect.right - rect.left;
    };
    const int32_t former = getWidth();
    Screen().Click(POINT{200, 380}).Wait(1000).Drag(POINT{242, 350}, POINT{282, 350});
    EXPECT_EQ(getWidth(), former + 40);
}

TEST(Graphs, NodesFitPanelsThatArriveLater)
{
    const TestStage stage;
    const std::vector<S_GraphNode> nodes = {{.id = 7, .text = "", .x = 40, .y = 100, .width = 60, .fitsPanel = true}};
    constexpr sample::Anchor kContent = sample::Anchor::FitsContent;
    Server server(
        Commands().Show(Form(100, "Plan")
                            .Size(700, 500)
                            .Add(Graph(200, nodes).At(0, 0, 700, 500))
                            .Add(sample::NodePanel(300, 200, 7).Anchored({.right = kContent, .bottom = kContent}))
                            .Add(sample::MaskEdit(301, "Anna").In(300).At(10, 5, 200, 20))));
    ClientRun run(server, 700, 500);
    const auto& view = dynamic_cast<C_Feme_PGV*>(run.Controller().FindElement(200))->GetView();
    const C_Point3D size = view.FindNode(7)->GetSize();
    EXPECT_EQ(size.x, 210);
    run.Take(sample::Update(100).Set(200, Graph::Nodes(nodes)));
    Screen().Run();
    EXPECT_EQ(view.FindNode(7)->GetSize(), size) << "the server has sent the old one again";
}

TEST(Graphs, TheHeaderOfATableDragsItsNode)
{
    const TestStage stage;
    Server server(Commands()
                      .Fonts({"Arial 14"})
                      .Show(Form(100, "Plan")
                                .Size(700, 500)
                                .Add(Graph(200, kPlan).At(0, 0, 700, 500))
                                .Add(sample::NodePanel(300, 200, 7))
                                .Add(sample::Table(400, 2).In(300).At(5, 5, 180, 80))
                                .Add(sample::TextColumn(401, "Article", 100, {"Tea", "Coffee"}).In(400))));
    ClientRun run(server, 700, 500);
    Screen().Click(POINT{236, 396}); // the click is beside the table
    Screen().Wait(1000).Drag(POINT{75, 315}, POINT{95, 285});
    const auto moved = Graph::GetMoved(NextOf(server, kMovedOrResized));
    ASSERT_TRUE(moved);
    EXPECT_EQ(moved->x, 60);
    EXPECT_EQ(moved->y, 130);
}

// Nodes can also be dragged to other windows when they can't be moved in the graph. The server is told that the move
// inside has ended.
TEST(Graphs, NodesCanBeDraggedToOtherWindows)
{
    constexpr uint32_t kServerDrags = 0x200, kDropPlaces = 0x10000;
    constexpr int32_t kDropPlace = 557;
    const struct
    {
        Graph graph;
        std::vector<int32_t> events;
    } cases[] = {
        {Graph(200, kPlan), {kDropPlace, kDropPlace, kNodesSelected, COM_DAD_BeginDrag}},
        {Graph(200, kPlan).FixNodes(), {kDropPlace, kNodesSelected, COM_DAD_BeginDrag}},
    };
    for (auto [graph, events] : cases) {
        const TestStage stage;
        graph.At(0, 0, 500, 500).Reports({kServerDrags | kDropPlaces});
        Server server(Commands().Fonts({"Arial 14"}).Show(Form(100, "Plan").Size(700, 500).Add(graph)));
        ClientRun run(server, 700, 500);
        Screen().Move(POINT{80, 80}).Press().Move(POINT{90, 110}).Move(POINT{600, 80});
        std::vector<int32_t> got;
        for (S_Event event = server.NextEvent(1000); event.code != -1; event = server.NextEvent(300)) {
            if (event.code != 10) // the code for a change of the focus
                got.push_back(event.code);
        }
        EXPECT_EQ(got, events);
        Screen().Release();
    }
}

TEST(Graphs, NodesCanBeDraggedToOtherWindowsDuringAWait)
{
    for (const bool isHeld : {true, false}) {
        const TestStage stage;
        Server server(
            Commands()
                .Fonts({"Arial 14"})
                .Show(Form(100, "Plan").Size(700, 500).Add(Graph(200, kPlan).At(0, 0, 500, 500).Reports({0x200}))));
        ClientRun run(server, 700, 500);
        Screen().Move(POINT{80, 80}).Press();
        run.Controller().GetRules().mPhase = SendPhase::Held;
        Screen().Move(POINT{90, 110}).Move(POINT{600, 80});
        if (!isHeld)
            Screen().Release();
        run.Controller().GetRules().mPhase = SendPhase::Free;
        run.Controller().PostBufferMessage();
        Screen().Run();
        EXPECT_EQ(NextOf(server, COM_DAD_BeginDrag).code, isHeld ? COM_DAD_BeginDrag : -1);
        Screen().Release();
    }
}

// After scrolling and moving, the picture must be the same as when everything is repainted.
TEST(Graphs, ScrollingAndMovingLeaveNoOldPixels)
{
    const TestStage stage;
    std::vector<S_GraphNode> nodes = kPlan;
    nodes.push_back({.id = 8, .text = "Far away", .x = 1500, .y = 900});
    Server server(ShowGraph(nodes));
    ClientRun run(server, 700, 500);
    auto* viewer = dynamic_cast<C_Feme_PGV*>(run.Controller().FindElement(200));
    viewer->SetScrollPosition(0, 500);
    Screen().Run().Click(POINT{80, 85});
    const std::function<void()> steps[] = {
        [&] { viewer->SetScrollPosition(23, 481); },
        [] {
            Screen().Move(POINT{60, 100}).Wheel(1);
        },
        [] {
            Screen().Press().Move(POINT{90, 120}).Move(POINT{220, 140});
        },
        [] { Screen().Release(); },
    };
    for (const auto& step : steps) {
        step();
        Screen().Run();
        const std::vector<uint32_t> moved = Screen().Pixels();
        RedrawWindow(viewer->m_hWnd, nullptr, 0, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_UPDATENOW);
        EXPECT_EQ(moved == Screen().Pixels(), true) << "step " << &step - steps;
    }
}

// The lines of one graph are higher than those of the other one, which is seen from another side.
TEST(Graphs, ScrollTogetherByLines)
{
    const TestStage stage;
    const std::vector<S_GraphNode> nodes{{.id = 1, .text = "Far away", .x = 3000, .y = 3000, .z = 3000}};
    Form form(100, "Plan");
    form.Size(700, 500).Add(Graph(200, nodes, Graph::Side::Right).At(0, 0, 340, 500));
    form.Add(Graph(201, nodes).At(350, 0, 340, 500));
    Server server(Commands().Fonts({"Arial 14"}).Show(form));
    ClientRun run(server, 700, 500);
    const auto viewer = [&](int32_t id) { return dynamic_cast<C_Feme_PGV*>(run.Controller().FindElement(id)); };
    const auto setLines = [&](int32_t id, std::initializer_list<double> sizes) {
        run.Take(sample::Update(100).Set(id, sample::S_Change{0x400000, [sizes = std::vector(sizes)](C_Buffer& buffer) {
                                                                  for (const double size : sizes)
                                                                      buffer.WriteDouble(size);
                                                              }}));
    };
    setLines(200, {50, 30, 20});
    setLines(201, {50, 40, 20});
    for (const auto& [leader, follower] : {std::pair{200, 201}, {201, 200}}) {
        viewer(leader)->ScrollAcrossWith(follower);
        viewer(leader)->ScrollDownWith(follower);
    }
    viewer(200)->SendMessage(WM_HSCROLL, SB_LINERIGHT);
    viewer(200)->SendMessage(WM_VSCROLL, SB_LINEDOWN);
    Screen().Run();
    EXPECT_EQ(viewer(200)->GetScrollStateString(), "20;30");
    EXPECT_EQ(viewer(201)->GetScrollStateString(), "50;40");
    viewer(201)->SendMessage(WM_HSCROLL, SB_LINERIGHT);
    Screen().Run();
    EXPECT_EQ(viewer(200)->GetScrollStateString(), "40;30");
}

// For every side and every direction of the axes, a dragged node follows the mouse, and a dragged corner keeps the
// opposite corner where it is.
TEST(Graphs, FollowTheMouseFromAllSides)
{
    for (int32_t side = 0; side < kViewpoints; ++side) {
        for (int directions = 0; directions < 8; ++directions) {
            C_Fe__PGVView view;
            view.SetViewpoint(side);
            view.SetAxisDirections({(directions & 1) != 0, (directions & 2) != 0, (directions & 4) != 0});
            view.SetClientSize({700, 500});
            const auto* node = ReadNodes(view, {{.id = 1, .text = "", .x = 100, .y = 100, .z = 100}}).front();
            const C_Fe__PGVTracker tracker(view, *node);
            const RECT from = node->GetScreenRect();
            const auto about = [&] { return "side " + std::to_string(side) + ", axes " + std::to_string(directions); };

            RECT moved = from;
            OffsetRect(&moved, 17, -9);
            const auto result = tracker.AdjustTrackRect(C_Fe__PGVTracker::kMiddle, moved, {}, {});
            ASSERT_TRUE(result) << about();
            EXPECT_TRUE(EqualRect(&*result, &moved)) << about();

            for (int32_t corner = 0; corner < 4; ++corner) {
                RECT pulled = from;
                (corner == 0 || corner == 3 ? pulled.left : pulled.right) += corner == 0 || corner == 3 ? -20 : 20;
                (corner < 2 ? pulled.top : pulled.bottom) += corner < 2 ? -30 : 30;
                const auto resized = tracker.AdjustTrackRect(corner, pulled, {}, {});
                EXPECT_TRUE(resized && EqualRect(&*resized, &pulled)) << about() << ", corner " << corner;
            }
        }
    }
}

// The node is 100 x 40 at (100, 100), on a canvas of 700 x 500 in which both axes point right and down.
TEST(Graphs, KeepNodesWithinTheirLimits)
{
    constexpr C_Point3D kFree{kNoLower, kNoLower, kNoLower}, kOpen{kNoUpper, kNoUpper, kNoUpper};
    constexpr int32_t kMove = C_Fe__PGVTracker::kMiddle, kLowerRight = 2, kRight = 5;
    const struct
    {
        const char* about;
        C_Point3D min, max, minSize, maxSize, grid;
        int32_t handle;
        RECT wanted, expected;
    } cases[] = {
        {"free", kFree, kOpen, kFree, kOpen, {}, kMove, {30, 20, 130, 60}, {30, 20, 130, 60}},
        {"against the lower limit", {50, 50, 0}, kOpen, kFree, kOpen, {}, kMove, {30, 20, 130, 60}, {50, 50, 150, 90}},
        {"against the upper limit",
         kFree,
         {210, 200, 9},
         kFree,
         kOpen,
         {},
         kMove,
         {180, 0, 280, 40},
         {110, 0, 210, 40}},
        {"locked across", kFree, {-1, 400, 9}, kFree, kOpen, {}, kMove, {180, 0, 280, 40}, {100, 0, 200, 40}},
        {"in steps of a grid",
         kFree,
         kOpen,
         kFree,
         kOpen,
         {20.0005, 0, 0},
         kMove,
         {131, 7, 231, 47},
         {145, 7, 245, 47}},
        {"too small", kFree, kOpen, {60, 30, 0}, kOpen, {}, kLowerRight, {100, 100, 110, 110}, {100, 100, 160, 130}},
        {"too large", kFree, kOpen, kFree, {150, 90, 9}, {}, kRight, {100, 100, 400, 140}, {100, 100, 250, 140}},
        {"turned inside out", kFree, kOpen, kFree, kOpen, {}, kRight, {100, 100, 60, 140}, {100, 100, 100, 140}},
        {"grown to the limit",
         kFree,
         {230, 400, 9},
         kFree,
         kOpen,
         {},
         kRight,
         {100, 100, 400, 140},
         {100, 100, 230, 140}},
    };
    for (const auto& c : cases) {
        C_Buffer record;
        for (const int32_t children : {1, 0}) {
            record.WriteInt16(!children);
            if (!children) {
                C_FLib__PGVTexture().WriteNested(record);
                for (const C_Point3D& point :
                     {C_Point3D{100, 100, 0}, c.min, c.max, C_Point3D{100, 40, 1}, c.minSize, c.maxSize, C_Point3D()})
                    WritePoint(record, point);
                record.WriteInt32(0) && record.WriteInt16(0) && record.WriteInt8(1);
            }
            record.WriteInt32(children);
            if (children)
                record.WriteInt32(1);
        }
        C_Fe__PGVView view;
        view.SetAxisDirections({true, true, true});
        view.SetClientSize({700, 500});
        C_Buffer reader = record;
        view.GetRoot().ReadRecord(reader);
        view.Relayout();
        const auto result =
            C_Fe__PGVTracker(view, *view.GetAllNodes().front()).AdjustTrackRect(c.handle, c.wanted, c.grid, {});
        ASSERT_TRUE(result) << c.about;
        const std::vector<LONG> got{result->left, result->top, result->right, result->bottom};
        EXPECT_EQ(got, (std::vector<LONG>{c.expected.left, c.expected.top, c.expected.right, c.expected.bottom}))
            << c.about;
    }
}

TEST(Graphs, NodesReachTheirLimitsWithAProtrudingChild)
{
    const TestStage stage;
    const std::vector<S_GraphNode> child = {{.id = 2, .text = "Beside it", .x = -60, .y = 5, .width = 50}};
    Server server(ShowGraph({{.id = 1, .text = "Order", .x = 200, .y = 400, .children = child, .lowest = 0}}));
    const ClientRun run(server, 700, 500);
    Screen().Drag(POINT{250, 80}, POINT{10, 80});
    const auto moved = Graph::GetMoved(NextOf(server, kMovedOrResized));
    ASSERT_TRUE(moved);
    EXPECT_EQ(moved->x, 0);
}

TEST(Graphs, ARectangleSelectsWhatItTouchesOrHolds)
{
    const TestStage stage;
    C_Fe__PGVView view;
    view.SetClientSize({700, 500});
    const RECT box = ReadNodes(view, {{.id = 1, .text = ""}}).front()->GetScreenRect();
    const int width = box.right - box.left, height = box.bottom - box.top;
    const auto moved = [&box](int x, int y) { return RECT{box.left + x, box.top + y, box.right + x, box.bottom + y}; };
    const struct
    {
        int x, y;
        bool isTouched;
    } cases[] = {{-width / 2, -height / 2, true}, {width / 2, height / 2, true}, {-width - 9, 0, false},
                 {width + 9, 0, false},           {0, -height - 9, false},       {0, height + 9, false}};
    for (const auto& [x, y, isTouched] : cases) {
        EXPECT_EQ(view.HitTestRect(moved(x, y), false).size(), isTouched) << x << ", " << y;
        EXPECT_EQ(view.HitTestRect(moved(x, y), true).size(), 0u) << x << ", " << y;
    }
    EXPECT_EQ(view.HitTestRect(box, true).size(), 1u);
}

TEST(Graphs, ClicksSelectTheFrontNodeAndThenThoseBehind)
{
    C_Fe__PGVView view;
    view.SetClientSize({700, 500});
    ReadNodes(view, {{.id = 1, .text = "", .z = 1}, {.id = 2, .text = "", .z = 3}, {.id = 3, .text = "", .z = 2}});
    const auto hits = view.HitTest({50, 480}, C_Fe__PGVView::HitOrder::ByDepth);
    std::vector<int32_t> order;
    C_Fe__PGVGrafikNode* node = nullptr;
    for (int i = 0; i < 4; ++i) {
        node = C_Fe__PGVView::PickNextStacked(hits, node);
        view.DeselectAll();
        view.SelectNode(*node);
        order.push_back(node->GetId());
        EXPECT_EQ(view.GetPaintOrder().front(), node);
    }
    EXPECT_EQ(order, (std::vector<int32_t>{2, 3, 1, 2}));
}

// Node 3 lies on one half of node 2. Each action begins with a new graph.
TEST(Graphs, ReportWhatMouseAndKeysDo)
{
    const std::vector<S_GraphNode> nodes = {{.id = 1, .text = "Order", .x = 40, .y = 400},
                                            {.id = 2, .text = "Check", .x = 200, .y = 400},
                                            {.id = 3, .text = "Late", .x = 250, .y = 390, .width = 80, .z = 2}};
    constexpr POINT kOrder{80, 80}, kCheck{220, 80}, kBoth{270, 80}, kNothing{500, 300};
    const auto click = [](POINT at, int held = 0, int button = VK_LBUTTON) {
        return [=] {
            Screen().Wait(1000);
            if (held)
                Screen().HoldKey(held);
            Screen().Click(at, button);
            if (held)
                Screen().LetKeyGo(held);
        };
    };
    const auto drag = [](POINT from, POINT to, int held = 0) {
        return [=] {
            Screen().Wait(1000).Move(from).Press();
            if (held)
                Screen().HoldKey(held);
            Screen().Move(to).Release();
            if (held)
                Screen().LetKeyGo(held);
        };
    };
    const auto tab = [](int held = 0) { return [=] { held ? Screen().Key(VK_TAB, {held}) : Screen().Key(VK_TAB); }; };
    const struct
    {
        const char* deed;
        std::vector<std::function<void()>> acts;
        const char* heard; // of the last one
        bool isReadOnly = false;
    } cases[] = {
        {"a click where two are", {click(kBoth)}, "selected 3, "},
        {"the next one is below", {click(kBoth), click(kBoth)}, "selected 2, "},
        {"and then comes the first one again", {click(kBoth), click(kBoth), click(kBoth)}, "selected 3, "},
        {"with Alt at once", {click(kBoth), click(kBoth, VK_MENU)}, "selected 2, "},
        {"the right button", {click(kOrder), click(kCheck, 0, VK_RBUTTON)}, "selected 2, menu, "},
        {"one more by the right button",
         {click(kOrder), click(kCheck, VK_CONTROL, VK_RBUTTON)},
         "selected 2 1, menu, "},
        {"a menu for all that are selected",
         {click(kOrder), click(kCheck, VK_CONTROL), click(kOrder, 0, VK_RBUTTON)},
         "selected 1 2, menu, "},
        {"a menu for nothing", {click(kOrder), click(kNothing, 0, VK_RBUTTON)}, "menu, "},
        {"the right button ends a drag",
         {[=] { Screen().Move(kOrder).Press().Move(kNothing).Click(kNothing, VK_RBUTTON).Release(); }},
         "selected 1, "},
        {"a rectangle takes what it touches", {drag({100, 30}, {300, 130})}, "selected 1 2 3, "},
        {"with Alt only what is in it", {drag({100, 30}, {310, 130}, VK_MENU)}, "selected 2, "},
        {"Tab", {click(kOrder), tab()}, "selected 2, "},
        {"and back", {click(kOrder), tab(VK_SHIFT)}, "selected 3, "},
        {"a small move", {drag(kOrder, {80, 84})}, "moved 1 4 40 396 0, selected 1, "},
        {"with Ctrl it is none", {drag(kOrder, {80, 84}, VK_CONTROL)}, "selected 1, "},
        {"a handle moves one side", {click(kOrder), drag({143, 80}, {163, 80})}, "moved 1 12 40 400 0 120 40 1, "},
        {"with Alt all get the same size",
         {click(kOrder), click({320, 80}, VK_CONTROL), drag({143, 80}, {163, 80}, VK_MENU)},
         "moved 3 8 120 40 1, moved 1 8 120 40 1, "},
        {"nothing moves that is read-only", {drag(kOrder, {80, 184})}, "selected 1, ", true},
    };
    for (const auto& [deed, acts, heard, isReadOnly] : cases) {
        const TestStage stage;
        Graph graph(200, nodes);
        graph.At(0, 0, 700, 500);
        if (isReadOnly)
            graph.ReadOnly();
        Server server(Commands().Fonts({"Arial 14"}).Show(Form(100, "Plan").Size(700, 500).Add(graph)));
        const ClientRun run(server, 700, 500);
        std::string events;
        for (const auto& act : acts) {
            act();
            Screen().Wait(1000);
            events.clear();
            for (S_Event event; (event = server.NextEvent(&act == &acts.back() ? 30 : 10)).code != -1;) {
                if (event.code == kNodesSelected) {
                    events += "selected ";
                    for (const int32_t id : event.GetSelected())
                        events += std::to_string(id) + " ";
                } else if (event.code == kMovedOrResized) {
                    events +=
                        "moved " + std::to_string(event.GetNumber()) + " " + std::to_string(event.GetNumber(2)) + " ";
                    for (const std::string& number : event.texts)
                        events += number + " ";
                } else if (event.code == COM_RequestContextMenu) {
                    events += "menu ";
                } else {
                    continue;
                }
                events.back() = ',';
                events += " ";
            }
        }
        EXPECT_EQ(events, heard) << deed;
    }
}

TEST(Graphs, RepeatRecordedSteps)
{
    constexpr sample::Report<Graph> kClicks{0x4};
    const TestStage stage;
    Server server(Commands()
                      .Fonts({"Arial 14"})
                      .Show(Form(100, "Plan")
                                .Size(700, 500)
                                .Add(sample::MaskEdit(201).At(0, 480, 100, 20))
                                .Add(Graph(200, kPlan).At(0, 0, 700, 470).Reports(kClicks))));
    ClientRun run(server, 700, 500);
    const struct
    {
        ShortcutAction action;
        std::vector<const char16_t*> parameters;
        int32_t code;
        std::vector<int64_t> numbers;
        std::vector<std::string> texts;
        bool takesKeyboard = true;
        int32_t inputState = 0;
    } steps[] = {
        {ShortcutAction::ChooseInGraph, {u"1*2P"}, kNodesSelected, {2, 1}, {}},
        {ShortcutAction::ChooseInGraph, {u"1*99"}, kNodesSelected, {}, {}, false},
        {ShortcutAction::ChooseInGraph, {u"1"}, kNodesSelected, {1}, {}, false, kRightButtonDown},
        {ShortcutAction::ClickInGraph, {u"10*20*0"}, COM_SelectTrigger, {0}, {"10", "20", "0"}},
        {ShortcutAction::ClickInGraph, {u"10*20"}, COM_SelectTrigger, {}, {}},
        {ShortcutAction::MoveInGraph, {u"1", u"50*300*0"}, kMovedOrResized, {1, 0, 4}, {"50", "300", "0"}},
        {ShortcutAction::MoveInGraph, {u"2", u"", u"90*30*1"}, kMovedOrResized, {2, 0, 8}, {"90", "30", "1"}},
        {ShortcutAction::MoveInGraph, {u"99", u"50*300*0"}, kMovedOrResized, {}, {}},
        {ShortcutAction::DoubleClick, {u"50", u"80"}, COM_DoubleClick, {}, {}},
    };
    for (const auto& [action, parameters, code, numbers, texts, takesKeyboard, inputState] : steps) {
        platform::SetFocus(run.WindowOf(201));
        S_ShortcutEntry step{.action = action};
        step.inputState = inputState;
        for (const char16_t* parameter : parameters)
            step.parameters.Add(parameter);
        ExecuteShortcutAction(run.Find(200), step);
        Screen().Run();
        S_Event event;
        do
            event = server.NextEvent(100);
        while (event.code != code && event.code != -1);
        const auto selected = event.GetSelected();
        EXPECT_EQ(code == kNodesSelected ? std::vector<int64_t>(selected.begin(), selected.end()) : event.numbers,
                  numbers)
            << Utf8FromWide(parameters[0]);
        if (code != kNodesSelected) {
            EXPECT_EQ(event.texts, texts) << Utf8FromWide(parameters[0]);
        }
        EXPECT_EQ(platform::GetFocus() == run.WindowOf(200), takesKeyboard) << Utf8FromWide(parameters[0]);
    }
}

} // namespace
