// The sample in which a calendar and a graph show the same steps.

#include "tests/control/client_run.h"

#include "sample/applications/planner/planner.h"
#include "views/pgv/viewer.h"

#include <gtest/gtest.h>

using namespace client;

TEST(Planner, SelectsTheSameStepInBoth)
{
    const TestStage stage;
    sample::Planner planner(C_Date::FromYmd(2026, 3, 4));
    const sample::Server server(planner.Start(), [&](const sample::S_Event& event, sample::Commands& commands) {
        planner.Answer(event, commands);
    });
    ClientRun run(server, 980, 540);
    ASSERT_TRUE(run.HasStarted());
    const auto selected = [&run] {
        const auto* graph = dynamic_cast<C_Feme_PGV*>(run.Controller().FindElement(130));
        const auto& marked = graph->GetView().GetMarkedNodes();
        return marked.size() == 1 ? marked.front()->GetId() : -1;
    };
    Screen().Click(POINT{700, 125});
    EXPECT_TRUE(Screen().Find(u"Idea: Garden"));
    EXPECT_EQ(selected(), 1);
    Screen().Click(POINT{80, 225}); // Draft, on Tuesday
    Screen().Wait(1000);
    EXPECT_TRUE(Screen().Find(u"Draft: Room 4"));
    EXPECT_EQ(selected(), 2);
}
