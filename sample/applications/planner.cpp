// A server for people who plan: prints the port at which it waits, serves one client, and ends with it.

#include "sample/applications/planner/planner.h"
#include "sample/server.h"

#include <cstdio>

using namespace sample;

int main()
{
    Planner planner;
    Server server(planner.Start(),
                  [&planner](const S_Event& event, Commands& commands) { planner.Answer(event, commands); });
    std::printf("%d\n", server.GetPort());
    std::fflush(stdout);
    server.WaitForEnd();
}
