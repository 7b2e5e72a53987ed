// The demonstration's server: prints the port at which it waits, serves one client, and ends with it.

#include "sample/applications/order_desk/order_desk.h"
#include "sample/server.h"

#include <cstdio>

using namespace sample;

int main()
{
    OrderDesk desk;
    Server server(desk.Start(), [&desk](const S_Event& event, Commands& commands) { desk.Answer(event, commands); });
    std::printf("%d\n", server.GetPort());
    std::fflush(stdout);
    server.WaitForEnd();
}
