// How the user works with the graph viewer, and what the server hears of it.

#include "tests/step_recorder.h"
#include "tests/views/graph_plan.h"

#include "views/pgv/viewer.h"

#include <functional>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

namespace graphs_test {

TEST(Graphs, ReportSelectionsMovesAndSizes)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    ASSERT_TRUE(run.HasStarted());
    // The third number tells what has changed: 4 is the place, 8 the size, 12 both. Only as many
    // texts are compared as the caller gives values.
    const auto expectPlace = [&](int32_t node, int32_t parts, std::vector<double> values) {
        const S_Event event = NextOf(server, kMovedOrResized);
        EXPECT_EQ(event.numbers, (std::vector<int64_t>{node, 0, parts}));
        for (size_t i = 0; i < values.size(); ++i)
            EXPECT_EQ(std::stod(event.GetText(i)), values[i]) << i;
    };
    Screen().Move(POINT{80, 80});
    EXPECT_EQ(run.Controller().FindElement(200)->GetTooltipText(), u"What is wanted");
    // The mouse goes 20 right and 30 down, and y counts upwards: 40 + 20 = 60, 400 - 30 = 370.
    Screen().Drag(POINT{80, 80}, POINT{100, 110});
    expectPlace(1, 4, {60, 370, 0});
    // The move is sent before the selection, so asking for the selection first would drop the
    // move.
    EXPECT_NE(NextOf(server, kNodesSelected).code, -1);
    Screen().Drag(POINT{163, 133}, POINT{183, 143}); // drags the lower right corner
    // The corner went 20 right and 10 down. The size grows from 100 x 40 to 120 x 50, and as y is
    // the lower edge, it falls from 370 to 360.
    expectPlace(1, 12, {60, 360, 0, 120, 50, 1});

    // A click with Ctrl adds a node to the selection, or removes it.
    const auto clickWithCtrl = [&](POINT point) {
        Screen().Wait(1000).HoldKey(VK_CONTROL).Click(point).LetKeyGo(VK_CONTROL);
        return NextOf(server, kNodesSelected).GetSelected();
    };
    // The node that was added last comes first.
    EXPECT_EQ(clickWithCtrl({250, 80}), (std::vector<int32_t>{2, 1}));
    EXPECT_EQ(clickWithCtrl({250, 80}), (std::vector<int32_t>{1}));

    // The server removes the node that the user is moving.
    Screen().Move(POINT{80, 110}).Press().Move(POINT{90, 130});
    // The list replaces the whole former one: nodes 1 and 7 are gone, and only node 2 is left.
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
        // The second move stays in the same node, so it would bring a second event if each move
        // were reported.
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
        // No node has the id -1, so this start value can't be taken for the empty selection that
        // the first click must report.
        std::vector<int32_t> known{-1};
        const auto listen = [&] {
            int32_t count = 0;
            // Reads until nothing more comes, and waits longer for the first event. Afterwards
            // known holds the last selection that was told, or the former one if none was.
            for (S_Event event = server.NextEvent(1000); event.code != -1; event = server.NextEvent(300)) {
                if (event.code != kNodesSelected)
                    continue;
                known = event.GetSelected();
                ++count;
            }
            return count;
        };
        // Nothing was selected before, but the server has not been told so yet. The second click
        // at the same place changes nothing and must be silent.
        Screen().Click(POINT{500, 400});
        EXPECT_EQ(listen(), 1) << "also that nothing is selected";
        EXPECT_EQ(known, std::vector<int32_t>());
        Screen().Wait(1000).Click(POINT{500, 400});
        EXPECT_EQ(listen(), 0) << "once";
        Screen().Wait(1000).Click(POINT{80, 80}).Wait(1000);
        Screen().HoldKey(VK_CONTROL).Click(POINT{250, 80}).LetKeyGo(VK_CONTROL).Wait(1000);
        // This click without Ctrl hits one of two selected nodes. If the selection is sent on
        // release, it shrinks to node 1; if it is sent on press, both stay selected.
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
    // The click and the update both fall into the held phase, and the update has the nodes as they
    // were first sent. It must not clear the selection.
    run.Controller().GetRules().mPhase = SendPhase::Held;
    Screen().Click(POINT{80, 80});
    run.Take(sample::Update(100).Set(200, Graph::Nodes(kPlan)));
    run.Controller().GetRules().mPhase = SendPhase::Free;
    ASSERT_EQ(view.GetMarkedNodes().size(), 1u);
    EXPECT_EQ(view.GetMarkedNodes().front()->GetId(), 1);
    Screen().Drag(POINT{3, 3}, POINT{690, 490});
    EXPECT_EQ(view.GetMarkedNodes().size(), 3u) << "all nodes in the rectangle";
}

TEST(Graphs, KeepWhereTheUserPutANodeWhileTheServerThinks)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    run.Controller().GetRules().mPhase = SendPhase::Held;
    Screen().Drag(POINT{80, 80}, POINT{100, 110});
    // The update still says 40 and 400 for node 1. The place that the user chose, 40 + 20 and 400
    // - 30, must win over it.
    run.Take(sample::Update(100).Set(200, Graph::Nodes(kPlan)));
    run.Controller().GetRules().mPhase = SendPhase::Free;
    const auto* node = run.Find<C_Feme_PGV>(200).GetView().FindNode(1);
    ASSERT_TRUE(node);
    EXPECT_EQ(node->GetRelativePosition()[0], 60);
    EXPECT_EQ(node->GetRelativePosition()[1], 370);
}

TEST(Graphs, ReportTheSelectionWhenADragIsCancelled)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    // Escape comes before the release, so node 1 stays where it was, but the press has selected
    // it.
    Screen().Move(POINT{80, 80}).Press().Move(POINT{120, 110}).Key(VK_ESCAPE).Release();
    EXPECT_EQ(NextOf(server, kNodesSelected).GetSelected(), std::vector<int32_t>{1});
    EXPECT_EQ(NextOf(server, kMovedOrResized).code, -1);
    Screen().Key(VK_APPS);
    EXPECT_EQ(NextOf(server, COM_RequestContextMenu).code, COM_RequestContextMenu) << "as with the right button";
}

TEST(Graphs, GiveUpADragWhenAnotherWindowTakesTheMouse)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    Screen().Move(POINT{80, 80}).Press().Move(POINT{120, 110});
    // The window that loses the mouse capture is told so by WM_CAPTURECHANGED, though the button
    // is still down. The later move and the release must not count as the rest of the drag.
    SetCapture(run.Host());
    ReleaseCapture();
    Screen().Move(POINT{130, 120}).Release();
    EXPECT_EQ(NextOf(server, kMovedOrResized).code, -1);
}

TEST(Graphs, TheFirstClickSelectsANodeAndEnablesItsPanel)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    // Node 7 begins at (40, 300) on the screen and the field at (70, 5) in its panel, so the field
    // covers 110 to 210 across and 305 to 325 down. One click must both select the node and put
    // the keyboard into the field.
    Screen().Click(POINT{150, 315});
    EXPECT_EQ(GetFocus(), run.Controller().FindElement(301)->GetHwnd());
    EXPECT_NE(NextOf(server, kNodesSelected).code, -1);

    const auto width = [&run] { return run.Controller().FindElement(301)->GetWindowRect().right; };
    const LONG before = width();
    Screen().Drag(POINT{243, 350}, POINT{303, 350}); // drags the right border of the node
    EXPECT_EQ(width(), before + 60) << "the field grows with its node";
    Screen().Click(POINT{500, 300});
    EXPECT_FALSE(IsWindowEnabled(run.Controller().FindElement(300)->GetHwnd()));
    // Only the visible attribute is sent, without one for enabled. Selecting the node again must
    // not undo what the server has set.
    run.Take(sample::Update(100).Attributes(300, sample::Element::kVisible));
    Screen().Wait(1000).Click(POINT{150, 315});
    EXPECT_FALSE(IsWindowEnabled(run.Controller().FindElement(300)->GetHwnd())) << "the server has disabled it";
}

TEST(Graphs, TabSkipsPanelsOfUnselectedNodes)
{
    const TestStage stage;
    Server server(ShowGraph(kPlan));
    ClientRun run(server, 700, 500);
    const HWND graph = run.Controller().FindElement(200)->GetHwnd();
    // Node 1 gets selected and node 7 does not, so the panel is disabled when the server asks for
    // the focus in its field. The focus must end up in the graph instead.
    Screen().Click(POINT{80, 80});
    run.Take(sample::Update(100).Focus(301));
    Screen().Run();
    EXPECT_EQ(GetFocus(), graph);
    EXPECT_EQ(run.Controller().GetFocusedElement()->GetId(), 200) << "the form knows where the user types";
}

// After scrolling and moving, the picture must be the same as when everything is repainted.
TEST(Graphs, ScrollingAndMovingLeaveNoOldPixels)
{
    const TestStage stage;
    std::vector<S_GraphNode> nodes = kPlan;
    // This node lies outside the 700 x 500 window, which gives the graph room to scroll.
    nodes.push_back({.id = 8, .text = "Far away", .x = 1500, .y = 900});
    Server server(ShowGraph(nodes));
    ClientRun run(server, 700, 500);
    auto* viewer = dynamic_cast<C_Feme_PGV*>(run.Controller().FindElement(200));
    viewer->SetScrollPosition(0, 500);
    Screen().Run().Click(POINT{80, 85});
    // The steps build on each other: the second puts the mouse in its place, the third presses the
    // button there and moves, and the fourth lets it go. Their order matters.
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
        // This picture must be taken before the repaint. RDW_UPDATENOW makes the windows paint
        // before the call returns, and RDW_ALLCHILDREN includes the panel and its field.
        const std::vector<uint32_t> moved = Screen().Pixels();
        RedrawWindow(viewer->m_hWnd, nullptr, 0, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_UPDATENOW);
        // Comparing the result with true keeps a failure from printing both lists of pixels.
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
        // The lambda keeps its own copy, because an initializer_list does not own its numbers.
        run.Take(sample::Update(100).Set(id, sample::S_Change{0x400000, [sizes = std::vector(sizes)](C_Buffer& buffer) {
                                                                  for (const double size : sizes)
                                                                      buffer.WriteDouble(size);
                                                              }}));
    };
    setLines(200, {50, 30, 20});
    setLines(201, {50, 40, 20});
    // Each graph leads and follows the other one, so a scroll must not go round in a circle.
    for (const auto& [leader, follower] : {std::pair{200, 201}, {201, 200}}) {
        viewer(leader)->ScrollAcrossWith(follower);
        viewer(leader)->ScrollDownWith(follower);
    }
    // One line right and one down. The graph that is seen from the right moves across by its third
    // size, 20, the other one by its first, 50. Downwards both use the second size, 30 and 40.
    viewer(200)->SendMessage(WM_HSCROLL, SB_LINERIGHT);
    viewer(200)->SendMessage(WM_VSCROLL, SB_LINEDOWN);
    Screen().Run();
    EXPECT_EQ(viewer(200)->GetScrollStateString(), "20;30");
    EXPECT_EQ(viewer(201)->GetScrollStateString(), "50;40");
    // Graph 200 comes along by one more line of its own: 20 + 20 = 40.
    viewer(201)->SendMessage(WM_HSCROLL, SB_LINERIGHT);
    Screen().Run();
    EXPECT_EQ(viewer(200)->GetScrollStateString(), "40;30");
    for (const int32_t id : {200, 201})
        setLines(id, {0, 0, 0});
    const C_StringA former = viewer(201)->GetScrollStateString();
    Screen().Move(OnScreen(run.WindowOf(200), {100, 100})).Wheel(-2).Run();
    EXPECT_NE(viewer(201)->GetScrollStateString(), former);
    EXPECT_EQ(viewer(201)->GetScrollStateString(), viewer(200)->GetScrollStateString()) << "without lines, too";
}

// Node 3 lies on one half of node 2. Each action begins with a new graph.
TEST(Graphs, ReportWhatMouseAndKeysDo)
{
    const std::vector<S_GraphNode> nodes = {{.id = 1, .text = "Order", .x = 40, .y = 400},
                                            {.id = 2, .text = "Check", .x = 200, .y = 400},
                                            {.id = 3, .text = "Late", .x = 250, .y = 390, .width = 80, .z = 2}};
    // Node 2 covers 200 to 300 across and 60 to 100 down, node 3 250 to 330 and 70 to 110. So
    // (270, 80) is in both, and (220, 80) in node 2 only.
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
            // The button goes down before the key, so the key changes the drag and not the press.
            Screen().Wait(1000).Move(from).Press();
            if (held)
                Screen().HoldKey(held);
            Screen().Move(to).Release();
            if (held)
                Screen().LetKeyGo(held);
        };
    };
    const auto tab = [](int held = 0) { return [=] { held ? Screen().Key(VK_TAB, {held}) : Screen().Key(VK_TAB); }; };
    // The rectangle from 100 to 310 holds node 2 as a whole, but node 1 begins at 40 and node 3
    // ends at 330, so with Alt only node 2 is taken. Where two nodes are moved or sized, they are
    // told in the order of the selection, the one added last first.
    const struct
    {
        const char* deed;
        // Only the last act is judged; those before it bring the graph into the state that it
        // needs.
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
        {"leaves the graph where several are selected", {click(kOrder), click(kCheck, VK_CONTROL), tab()}, ""},
        {"all that are selected move together",
         {click(kOrder), click(kCheck, VK_CONTROL), drag(kCheck, {220, 100})},
         "moved 2 4 200 380 0, moved 1 4 40 380 0, "},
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
            // What the earlier acts brought is dropped here, so that only the events of the last
            // act remain.
            events.clear();
            // act is a reference into acts, so comparing addresses finds the last one, after which
            // the loop waits longer for each event.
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
                    // Other events leave no trace. They must skip the lines below, since back()
                    // needs a string that is not empty.
                    continue;
                }
                // The blank after the last item becomes a comma, so "selected 3 " turns into
                // "selected 3, ".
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
    StepRecorder recorder(run.Controller());
    // There is no node 99, so a choice of 1 and 99 is refused as a whole. A click needs three
    // coordinates; with two, no event is sent, though the graph still takes the keyboard. Where
    // the place is empty, only the size changes, which is reported as 8.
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
    run.Take(sample::Update(100).Set(200, {0x40000, [](C_Buffer& buffer) { // its scale; the steps have none
                                               sample::WriteInt32s(buffer, {sample::kNone, INT32_MAX});
                                               for (int axis = 0; axis < 4; ++axis)
                                                   buffer.WriteDouble(2);
                                           }}));
    for (const auto& [action, parameters, code, numbers, texts, takesKeyboard, inputState] : steps) {
        // The field below the graph gets the keyboard before each step, so the last check can tell
        // whether the step took it.
        platform::SetFocus(run.WindowOf(201));
        S_ShortcutEntry step{.action = action};
        step.inputState = inputState;
        for (const char16_t* parameter : parameters)
            step.parameters.Add(parameter);
        // Empties the recorder, so that the next call returns only what this step records.
        recorder.TakeEvents();
        ExecuteShortcutAction(run.Find(200), step);
        if (action == ShortcutAction::ClickInGraph) {
            // The click that is carried out is recorded in the same form, with 10*20*0 written as
            // 10.0*20.0*0.0. The one with two coordinates must not be.
            EXPECT_EQ(recorder.TakeEvents().ends_with("~10.0*20.0*0.0~0;"), !numbers.empty()) << "recorded again";
        }
        Screen().Run();
        S_Event event;
        do
            event = server.NextEvent(100);
        while (event.code != code && event.code != -1);
        const auto selected = event.GetSelected();
        // For a selection, the ids are compared instead of the event's numbers. They are 32 bits
        // wide and the table has 64, so they are copied into a vector of the wider type.
        EXPECT_EQ(code == kNodesSelected ? std::vector<int64_t>(selected.begin(), selected.end()) : event.numbers,
                  numbers)
            << Utf8FromWide(parameters[0]);
        if (code != kNodesSelected) {
            EXPECT_EQ(event.texts, texts) << Utf8FromWide(parameters[0]);
        }
        EXPECT_EQ(platform::GetFocus() == run.WindowOf(200), takesKeyboard) << Utf8FromWide(parameters[0]);
    }
}

} // namespace graphs_test
