// The demonstration's server: prints the port at which it waits, serves one client, and ends with it.

#include "sample/order_desk.h"
#include "sample/server.h"

#include <cstdio>

int main()
{
    sample::OrderDesk desk;
    sample::Server server(desk.Start(), [&desk](const std::vector<sample::S_Event>& events,
                                                sample::Commands& commands) { desk.Answer(events, commands); });
    server.Remember(desk.GetForm().GetElements());
    std::printf("%d\n", static_cast<int>(server.GetPort()));
    std::fflush(stdout);
    server.WaitForEnd();
}
