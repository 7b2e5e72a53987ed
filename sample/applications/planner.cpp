// A server for the steps of a project.

#include "sample/applications/planner/planner.h"
#include "sample/demonstration.h"

using namespace sample;

int main()
{
    Planner planner;
    RunDemonstration([&planner] { return planner.Start(); },
                     [&planner](const S_Event& event, Commands& commands) { planner.Answer(event, commands); });
}
