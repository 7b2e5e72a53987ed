// A server for people who choose a car: prints the port at which it waits, serves one client, and ends with it.

#include "sample/applications/showroom/showroom.h"
#include "sample/server.h"

#include <cstdio>

using namespace sample;

int main()
{
    Showroom showroom;
    Server server(showroom.Start(),
                  [&showroom](const S_Event& event, Commands& commands) { showroom.Answer(event, commands); });
    std::printf("%d\n", server.GetPort());
    std::fflush(stdout);
    server.WaitForEnd();
}
