// The nodes of a graph: which ones the mouse takes, how far they move and grow, and the panels in them.

#include "tests/views/graph_plan.h"

#include "graphics/drawing/snapshot.h"
#include "sample/elements/table.h"
#include "views/pgv/viewer.h"

#include <map>
#include <set>

namespace graphs_test {

// Fills a view without a server or a window: the nodes are written as the server would write them
// and read back by the view. What is returned belongs to the view, which therefore has to outlive
// it.
C_Fe__PGVView::Nodes ReadNodes(C_Fe__PGVView& view, const std::vector<S_GraphNode>& nodes)
{
    C_Buffer record;
    Graph::Nodes(nodes).fields(record);
    C_Buffer reader = record;
    int64_t rootId;
    // The fields begin with the id of the root, which ReadRecord() does not expect. It has to be
    // taken out first, or everything after it would be read from the wrong place.
    reader.ReadInt64(rootId);
    view.GetRoot().ReadRecord(reader);
    // The callers ask for screen rectangles right afterwards, so the layout has to be done here.
    view.Relayout();
    return view.GetAllNodes();
}

TEST(Graphs, ADragAddsToAMoveOfTheServer)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    Screen().Move(POINT{80, 80}).Press().Move(POINT{130, 80});
    // The button is still down when this arrives. The mouse has gone 50 to the right and the
    // server adds 100, so the node must end 150 from where it began. Taking the place from the
    // start of the drag would lose the 100.
    std::vector<S_GraphNode> moved = kPlan;
    moved[0].x += 100;
    run.Take(sample::Update(100).Set(200, Graph::Nodes(moved)));
    Screen().Run().Release();
    const auto told = Graph::GetMoved(NextOf(server, kMovedOrResized));
    ASSERT_TRUE(told);
    EXPECT_EQ(told->x, moved[0].x + 50);
}

TEST(Graphs, AReadOnlyFieldInANodeDragsTheNode)
{
    using sample::Element;
    const TestStage stage;
    // The attributes replace the former ones as a whole, so visible and enabled have to be named
    // again. With read-only alone the field would disappear.
    Server server(ShowGraph(kPlan).Change(
        sample::Update(100).Attributes(301, Element::kVisible | Element::kEnabled | Element::kReadOnly)));
    ClientRun run(server, 700, 500);
    Screen().Click(POINT{150, 315});
    EXPECT_FALSE(GetCapture()) << "who gets the press also gets the release, and the next click goes elsewhere";
    // Field 301 is in the panel of node 7, so a press on the field has to select that node.
    EXPECT_EQ(NextOf(server, kNodesSelected).GetSelected(), std::vector<int32_t>{7});
}

// All selected nodes are resized, each only within its limits. A node inside of another selected one is not resized
// twice.
TEST(Graphs, ResizeWhatIsSelected)
{
    const TestStage stage;
    // The inner node has no width of its own here and gets 100. Its place counts from the corner
    // of node 3.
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
        // NextOf() answers with the code -1 when no such event is left, which ends the loop.
        for (S_Event event = NextOf(server, kMovedOrResized); event.code != -1;
             event = NextOf(server, kMovedOrResized)) {
            // The bit tells whether the event carries a place before the size. If it is missing,
            // there is just the size, and so one value along x instead of two.
            const bool hasPlace = event.GetNumber(2) & kPlace;
            std::vector<double>& values = changes[event.GetNumber()];
            // Three texts make one point, x, y and z, so steps of three pick out the x of each
            // point.
            for (size_t i = 0; i < event.texts.size(); i += 3)
                values.push_back(std::stod(event.GetText(i)));
            EXPECT_EQ(values.size(), hasPlace ? 2u : 1u);
        }
        return changes;
    };
    using Changes = std::map<int64_t, std::vector<double>>;
    // Node 3 goes from 40 to 240, and the mouse takes it 3 pixels beside its border. Pulled 20 to
    // the left, it begins at 20 and is 220 wide. Node 4 is selected, too, and grows from 100 to
    // 120, but its place within node 3 stays, so none is sent.
    Screen().Drag(POINT{37, 250}, POINT{17, 250}); // drags the left border of the outer node
    EXPECT_EQ(listen(), (Changes{{3, {20, 220}}, {4, {120}}}));

    Screen().Wait(1000).Click(POINT{80, 80}).Wait(1000).HoldKey(VK_CONTROL).Click(POINT{215, 80}).LetKeyGo(VK_CONTROL);
    // The right border of node 1 is at 140. Pulled 80 to the left, node 1 shrinks from 100 to 20,
    // while node 2, with a width of 37, would fall below zero and stops at 10.
    Screen().Wait(1000).Drag(POINT{143, 80}, POINT{63, 80});
    EXPECT_EQ(listen(), (Changes{{1, {40, 20}}, {2, {200, 10}}})) << "the smallest that the server allows";

    // The server forbids the change.
    Screen().Wait(1000).Move(POINT{63, 80}).Press().Move(POINT{103, 80});
    const sample::S_Change forbidden{0x1000000, [](C_Buffer& buffer) {
                                         buffer.WriteInt32(1);
                                         buffer.WriteInt32(-1);
                                     }};
    // The update is handed to the dialog directly, between the press and the release. The release
    // then finds a drag that has been called off, and no event may follow.
    const C_Buffer update = sample::Update(100).Set(200, forbidden).Write();
    C_Buffer reader = update;
    UpdateDialog(run.Controller(), reader);
    Screen().Release();
    EXPECT_EQ(listen(), Changes());
}

TEST(Graphs, HavePanelsThatBelongToTheirNodes)
{
    const TestStage stage;
    // One value per axis: how far a notch of the wheel scrolls. The check for "0;25" below rests
    // on this 25.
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
    // Node 7 covers 40 to 240 across and 300 to 400 down the screen. So (100, 300) is in its first
    // row and (239, 315) in its last column.
    for (const POINT& point : {POINT{100, 300}, POINT{239, 315}})
        EXPECT_EQ(Screen().Pixel(point), 0u) << "the frame of the node, also beside the field: " << point.x;
    // A snapshot is rendered apart from the screen, so the frame has to be checked in it
    // separately.
    C_Gui__Snapshot picture(run.Host(), C_Gui__Snapshot::Area::Client);
    C_Gui__SnapshotEle::RenderTree(run.Host(), picture);
    EXPECT_EQ(picture.GetPixel(100, 300), 0u) << "also in pictures for the server";
    // Keeps a picture to look at if the variable names a folder. The result of the test does not
    // depend on it.
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/node-panel.png");

    // Only the menu of the field opens.
    Screen().Click(POINT{200, 380}).Wait(1000);
    // An open menu runs a message loop of its own, and the click below returns only when the menu
    // has closed. The key that closes it therefore has to be queued before the click.
    Screen().Later([] { Screen().Key(VK_ESCAPE); });
    Screen().Click(POINT{150, 315}, VK_RBUTTON);
    EXPECT_FALSE(Screen().HasSteps());
    // The graph asks the server for its menu with this event. The right click was meant for the
    // field, so it must not come.
    EXPECT_EQ(NextOf(server, COM_RequestContextMenu).code, -1);

    std::vector<S_GraphNode> higher = kPlan;
    // At 900 the node lies beyond the 500 pixels of the graph, which gives the wheel something to
    // scroll.
    higher[0].y = 900;
    change(Graph::Nodes(higher));
    change(lines);
    Screen().Move(POINT{600, 250}).Wheel(-1);
    EXPECT_EQ(run.Controller().FindElement(200)->GetScrollStateString().GetView(), "0;25");
    Screen().Wheel(1);
    EXPECT_EQ(run.Controller().FindElement(200)->GetScrollStateString().GetView(), "") << "back at the beginning";

    platform::SetFocus(run.Controller().FindElement(301)->GetHwnd());
    // Node 7 is missing from the new list. Its panel 300 goes with it, and so does field 301,
    // which has the focus at this moment.
    change(Graph::Nodes({kPlan[0]}));
    EXPECT_FALSE(run.Controller().FindElement(300));
    EXPECT_EQ(GetFocus(), run.Controller().FindElement(200)->GetHwnd()) << "whoever typed there goes on in the graph";
}

TEST(Graphs, HidePanelsThatTheServerHides)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    // The second true checks that a hidden panel comes back. Its window has to outlast the hiding,
    // as the same element is asked again.
    for (const bool isVisible : {true, false, true}) {
        run.Take(
            sample::Update(100).Attributes(300, isVisible ? sample::Element::kVisible : sample::Element::kEnabled));
        Screen().Run();
        EXPECT_EQ(platform::IsWindowVisible(run.WindowOf(300)), isVisible);
    }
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
    // The first click, below the field, selects node 7. Its right border is at 240, so 242 takes
    // hold of it, and 350 is the middle of its height. The field has to gain the same 40 pixels as
    // the node.
    Screen().Click(POINT{200, 380}).Wait(1000).Drag(POINT{242, 350}, POINT{282, 350});
    EXPECT_EQ(getWidth(), former + 40);
}

TEST(Graphs, NodesFitPanelsThatArriveLater)
{
    const TestStage stage;
    // The width of 60 is less than the panel needs, so a node that ignored its panel would be
    // noticed.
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
    // A copy, as the update below may change or replace the node from which it comes.
    const C_Point3D size = view.FindNode(7)->GetSize();
    // The field begins at 10 and is 200 wide, so the content ends at 210.
    EXPECT_EQ(size.x, 210);
    // The record still says 60. If the node took it over, it would shrink below its panel until
    // the panel was laid out again.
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
    // The table begins 5 pixels inside the node, at (45, 305), so 315 is in its header. The drag
    // goes 20 to the right and 30 up. As y grows upwards in the graph, the node gets from (40,
    // 100) to (60, 130).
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
    // The cases are constant, but the graph still gets its place and its reports below, so each
    // case is copied.
    for (auto [graph, events] : cases) {
        const TestStage stage;
        // The graph takes 500 of the 700 pixels of the form, which leaves room on its right: the
        // move to x = 600 leaves the graph.
        graph.At(0, 0, 500, 500).Reports({kServerDrags | kDropPlaces});
        Server server(Commands().Fonts({"Arial 14"}).Show(Form(100, "Plan").Size(700, 500).Add(graph)));
        ClientRun run(server, 700, 500);
        Screen().Move(POINT{80, 80}).Press().Move(POINT{90, 110}).Move(POINT{600, 80});
        std::vector<int32_t> got;
        // The first event may take a second to come, the later ones 300 milliseconds each. The
        // list ends with the first wait that brings nothing.
        for (S_Event event = server.NextEvent(1000); event.code != -1; event = server.NextEvent(300)) {
            if (event.code != 10) // the code for a change of the focus
                got.push_back(event.code);
        }
        EXPECT_EQ(got, events);
        // The button goes up after the comparison, so that events from the release can't get into
        // the list.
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
        // Sets the phase by hand, as if the client were waiting for an answer. The moves below
        // fall into this time.
        run.Controller().GetRules().mPhase = SendPhase::Held;
        Screen().Move(POINT{90, 110}).Move(POINT{600, 80});
        if (!isHeld)
            Screen().Release();
        run.Controller().GetRules().mPhase = SendPhase::Free;
        // Setting the phase back does not send anything by itself. The message makes the client
        // take up what it has kept.
        run.Controller().PostBufferMessage();
        Screen().Run();
        // The drag is worth telling only if the button is still down after the wait. If it went up
        // in the meantime, there is nothing left to drag.
        EXPECT_EQ(NextOf(server, COM_DAD_BeginDrag).code, isHeld ? COM_DAD_BeginDrag : -1);
        Screen().Release();
    }
}

// For every side and every direction of the axes, a dragged node follows the mouse, and a dragged corner keeps the
// opposite corner where it is.
TEST(Graphs, FollowTheMouseFromAllSides)
{
    for (int32_t side = 0; side < kViewpoints; ++side) {
        // The three bits are the directions of x, y and z: 5 turns on x and z, but not y.
        for (int directions = 0; directions < 8; ++directions) {
            C_Fe__PGVView view;
            view.SetViewpoint(side);
            view.SetAxisDirections({(directions & 1) != 0, (directions & 2) != 0, (directions & 4) != 0});
            view.SetClientSize({700, 500});
            // The place is 100 along all three axes, so the node has a comparable place from
            // whichever side it is seen.
            const auto* node = ReadNodes(view, {{.id = 1, .text = "", .x = 100, .y = 100, .z = 100}}).front();
            const C_Fe__PGVTracker tracker(view, *node);
            const RECT from = node->GetScreenRect();
            const auto about = [&] { return "side " + std::to_string(side) + ", axes " + std::to_string(directions); };

            RECT moved = from;
            OffsetRect(&moved, 17, -9);
            // The rectangle is turned into a place in the graph and back. Without limits or a grid
            // it has to come out as it went in. A wrong sign on one axis would move it the other
            // way.
            const auto result = tracker.AdjustTrackRect(C_Fe__PGVTracker::kMiddle, moved, {}, {});
            ASSERT_TRUE(result) << about();
            EXPECT_TRUE(EqualRect(&*result, &moved)) << about();

            // The corners go clockwise from the upper left one. Each is pulled outwards by 20 and
            // 30, so the node grows and no smallest size interferes. Corner 3, for example, moves
            // the left side by -20 and the bottom by 30, and the top and the right side have to
            // stay.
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
// A graph that takes what is dropped.
class DropGraph : public sample::ElementOf<DropGraph>
{
public:
    static constexpr sample::S_EventFields kEvents[] = {{COM_DAD_F2S_SimpleDrop, "iidddii"}};

    explicit DropGraph(std::vector<S_GraphNode> nodes)
        : ElementOf(200, COM_CreatePixelGraphicViewer)
        , mGraph(200, std::move(nodes))
    {
        constexpr sample::Report<DropGraph> kDrops{0x80000};
        At(0, 0, 700, 500).Reports(kDrops);
    }
    void WriteOwnFields(C_Buffer& buffer) const { mGraph.WriteOwnFields(buffer); }

private:
    // This graph is not added to a form. It only writes the fields with the nodes, while the
    // element around it adds the report of drops.
    Graph mGraph;
};

TEST(Graphs, TellTheNodeOnWhichSomethingIsDroppedHoweverTheyAreScrolled)
{
    const TestStage stage;
    Server server(Commands()
                      .Fonts({"Arial 14"})
                      .Show(Form(100, "Plan")
                                .Size(700, 540)
                                .Add(sample::MaskEdit(201, "Lunch").At(0, 510, 100, 20))
                                .Add(DropGraph({{.id = 1, .text = "Near", .x = 600, .y = 400},
                                                {.id = 2, .text = "Far", .x = 900, .y = 400}}))));
    ClientRun run(server, 700, 540);
    // After scrolling by 300, "Far" begins at 600 on the screen and "Near" at 300. The drop at 640
    // therefore hits node 2. Without regard to the scrolling it would be counted for node 1, which
    // covers 600 to 700 in the graph.
    run.Find<C_Feme_PGV>(200).SetScrollPosition(300, 0);
    platform::SetFocus(run.WindowOf(201)); // selects the whole text
    Screen().Run().Drag(OnScreen(run.WindowOf(201), {4, 8}), POINT{640, 80});
    const S_Event event = NextOf(server, COM_DAD_F2S_SimpleDrop);
    ASSERT_FALSE(event.numbers.empty());
    // The id of the node is the last number of the event.
    EXPECT_EQ(event.numbers.back(), 2);
}

TEST(Graphs, KeepNodesWithinTheirLimits)
{
    constexpr C_Point3D kFree{kNoLower, kNoLower, kNoLower}, kOpen{kNoUpper, kNoUpper, kNoUpper};
    // Handles 0 to 3 are the corners. The sides have the numbers after them, and a side moves just
    // one border.
    constexpr int32_t kMove = C_Fe__PGVTracker::kMiddle, kLowerRight = 2, kRight = 5, kLeft = 7;
    const struct
    {
        const char* about;
        // The lower limit holds for the left and upper border, the upper one for the right and
        // lower border: with 210 a node 100 wide stops at 110. An upper limit of -1 locks the
        // axis, so the node stays at 100. A grid of 0 leaves an axis free, so 7 remains 7.
        C_Point3D min, max, minSize, maxSize, grid;
        int32_t handle;
        // Both are screen rectangles. They can be compared with the limits directly because the
        // axes point right and down here.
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
        {"in steps of a grid, left of where it begins",
         kFree,
         kOpen,
         kFree,
         kOpen,
         {20.0005, 0, 0},
         kMove,
         {-31, 7, 69, 47},
         {-35, 7, 65, 47}},
        {"too small", kFree, kOpen, {60, 30, 0}, kOpen, {}, kLowerRight, {100, 100, 110, 110}, {100, 100, 160, 130}},
        {"too large", kFree, kOpen, kFree, {150, 90, 9}, {}, kRight, {100, 100, 400, 140}, {100, 100, 250, 140}},
        {"grown to the lower limit",
         {50, kNoLower, kNoLower},
         kOpen,
         kFree,
         kOpen,
         {},
         kLeft,
         {30, 100, 200, 140},
         {50, 100, 200, 140}},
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
        // Two passes write two nested records. The first is the root: 0 for no look, one child,
        // and the child's id 1. The second is that child: 1, its look and points, and no children.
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
        // Without this, y would grow upwards, and the limits and rectangles of the cases would not
        // fit each other.
        view.SetAxisDirections({true, true, true});
        view.SetClientSize({700, 500});
        C_Buffer reader = record;
        view.GetRoot().ReadRecord(reader);
        view.Relayout();
        const auto result =
            C_Fe__PGVTracker(view, *view.GetAllNodes().front()).AdjustTrackRect(c.handle, c.wanted, c.grid, {});
        ASSERT_TRUE(result) << c.about;
        // RECT has no comparison of its own. Vectors have one, and a failed check also prints
        // their values.
        const std::vector<LONG> got{result->left, result->top, result->right, result->bottom};
        EXPECT_EQ(got, (std::vector<LONG>{c.expected.left, c.expected.top, c.expected.right, c.expected.bottom}))
            << c.about;
    }
}

TEST(Graphs, ANodeInsideAMovingOneIsNotMovedTwice)
{
    const TestStage stage;
    const std::vector<S_GraphNode> inside = {{.id = 4, .text = "In it", .x = 20, .y = 20, .isSelected = true}};
    Server server(ShowGraph({{.id = 1, .text = "Order", .x = 40, .y = 400, .isSelected = true},
                             {.id = 3,
                              .text = "",
                              .x = 40,
                              .y = 200,
                              .width = 200,
                              .height = 100,
                              .isSelected = true,
                              .children = inside}}));
    const ClientRun run(server, 700, 500);
    Screen().Drag(POINT{80, 80}, POINT{120, 80});
    std::set<int64_t> moved;
    for (S_Event event; (event = NextOf(server, kMovedOrResized)).code != -1;)
        moved.insert(event.GetNumber());
    // Node 4 is selected, but it is carried along by node 3. An event of its own would add the
    // same 40 pixels to it a second time.
    EXPECT_EQ(moved, (std::set<int64_t>{1, 3}));
}

TEST(Graphs, NodesReachTheirLimitsWithAProtrudingChild)
{
    const TestStage stage;
    const std::vector<S_GraphNode> child = {{.id = 2, .text = "Beside it", .x = -60, .y = 5, .width = 50}};
    Server server(ShowGraph({{.id = 1, .text = "Order", .x = 200, .y = 400, .children = child, .lowest = 0}}));
    const ClientRun run(server, 700, 500);
    // The mouse goes 240 to the left, which would put the node at -40, so its limit stops it at 0.
    // The child sticks out by 60. If it counted towards the limit, the node would already stop at
    // 60.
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
        // Half a width or height still overlaps the node. With 9 pixels more than its full size
        // there is a gap.
        int x, y;
        bool isTouched;
    } cases[] = {{-width / 2, -height / 2, true}, {width / 2, height / 2, true}, {-width - 9, 0, false},
                 {width + 9, 0, false},           {0, -height - 9, false},       {0, height + 9, false}};
    for (const auto& [x, y, isTouched] : cases) {
        // With false, touching is enough, and the single node is found once or not at all, so the
        // count can be compared with the flag.
        EXPECT_EQ(view.HitTestRect(moved(x, y), false).size(), isTouched) << x << ", " << y;
        // With true, the rectangle has to hold the whole node. Each of the shifts leaves a part of
        // it outside, so the count is 0 even where the two overlap. The rectangle of the node
        // itself, below, is just large enough.
        EXPECT_EQ(view.HitTestRect(moved(x, y), true).size(), 0u) << x << ", " << y;
    }
    EXPECT_EQ(view.HitTestRect(box, true).size(), 1u);
}

TEST(Graphs, ClicksSelectTheFrontNodeAndThenThoseBehind)
{
    C_Fe__PGVView view;
    view.SetClientSize({700, 500});
    ReadNodes(view, {{.id = 1, .text = "", .z = 1}, {.id = 2, .text = "", .z = 3}, {.id = 3, .text = "", .z = 2}});
    // The hits are collected once, before the loop. Selecting a node changes the paint order, and
    // the clicks have to go through the stack as it was.
    const auto hits = view.HitTest({50, 480}, C_Fe__PGVView::HitOrder::ByDepth);
    std::vector<int32_t> order;
    C_Fe__PGVGrafikNode* node = nullptr;
    for (int i = 0; i < 4; ++i) {
        // Without a former node the search begins with the front one, and after the last it begins
        // again. The depths 3, 2 and 1 belong to the nodes 2, 3 and 1, so the fourth click gets
        // back to node 2.
        node = C_Fe__PGVView::PickNextStacked(hits, node);
        view.DeselectAll();
        view.SelectNode(*node);
        order.push_back(node->GetId());
        // The selected node heads the paint order whatever its depth is, even node 1, which lies
        // behind the others.
        EXPECT_EQ(view.GetPaintOrder().front(), node);
    }
    EXPECT_EQ(order, (std::vector<int32_t>{2, 3, 1, 2}));
}

} // namespace graphs_test
