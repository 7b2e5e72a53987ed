// The planner sample, in which a calendar and a graph show the same steps.

#include "tests/client_run.h"

#include "sample/applications/planner/planner.h"
#include "views/appointments/calendar.h"
#include "views/pgv/viewer.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

// The server starts with the planner's commands and calls it for each answer, so the planner is
// declared first and outlives it. The fixed date, a Wednesday, makes the dates that the tests
// expect independent of today.
struct PlannerTest : testing::Test
{
    const TestStage stage;
    sample::Planner planner{C_Date::FromYmd(2026, 3, 4)};
    const sample::Server server{planner.Start(), [this](const sample::S_Event& event, sample::Commands& commands) {
                                    planner.Answer(event, commands);
                                }};
    ClientRun run{server, 980, 540};
};

TEST_F(PlannerTest, SelectsTheSameStepInBoth)
{
    ASSERT_TRUE(run.HasStarted());
    const auto selected = [this] {
        const auto* graph = dynamic_cast<C_Feme_PGV*>(run.Controller().FindElement(130));
        const auto& marked = graph->GetView().GetMarkedNodes();
        // -1 stands for none as well as for several, so a match also says that no other node is
        // marked.
        return marked.size() == 1 ? marked.front()->GetId() : -1;
    };
    Screen().Click(POINT{700, 125});
    EXPECT_TRUE(Screen().Find(u"Idea: Garden"));
    EXPECT_EQ(selected(), 1);
    Screen().Click(POINT{80, 225}); // Draft, on Tuesday
    Screen().Wait(1000);
    EXPECT_TRUE(Screen().Find(u"Draft: Room 4"));
    EXPECT_EQ(selected(), 2);
    Screen().Click("Day");
    // The selected draft is on 3 March, so the day view must begin there and not on the planner's
    // own date, 4 March.
    EXPECT_EQ(run.Find<C_Feme_Termine>(120).GetRangeStart(), C_Date::FromYmd(2026, 3, 3)) << "that day is shown alone";
}

TEST_F(PlannerTest, KeepsStepsInSightThatTheUserDragsOutOfTheGraph)
{
    const auto& view = dynamic_cast<C_Feme_PGV*>(run.Controller().FindElement(130))->GetView();
    // The first drag goes 250 to the left, the second 250 down, almost to the lower edge of the
    // window, which is 540 high.
    for (const auto& [from, to] : {std::pair{POINT{700, 125}, POINT{450, 125}}, {POINT{860, 285}, POINT{860, 535}}}) {
        Screen().Drag(from, to).Wait(1000);
        ASSERT_EQ(view.GetMarkedNodes().size(), 1u);
        const RECT& step = view.GetMarkedNodes().front()->GetScreenRect();
        EXPECT_GE(step.left, 0);
        EXPECT_LE(step.bottom, 490);
    }
}

// The tab key goes through the nodes of the graph, into the panel in the last node, and out again.
TEST_F(PlannerTest, IsWalkedThroughByTab)
{
    enum { kMonth = 112, kCalendar = 120, kGraph = 130, kNotes = 142 };
    Screen().Click("Month");
    std::vector<int32_t> stops;
    for (int i = 0; i < 12; ++i) {
        const int32_t stop = run.Controller().GetFocusedElement()->GetId();
        // The graph keeps the focus while Tab goes from node to node, so a stop is noted only when
        // it differs from the last one. Twelve rounds must close the circle and end at Month,
        // before the calendar comes again.
        if (stops.empty() || stops.back() != stop)
            stops.push_back(stop);
        Screen().Key(VK_TAB);
    }
    EXPECT_EQ(stops, (std::vector<int32_t>{kMonth, kCalendar, kGraph, kNotes, kMonth}));
}

} // namespace
