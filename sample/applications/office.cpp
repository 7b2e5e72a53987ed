// The second demonstration's server: prints the port at which it waits, serves one client, and ends with it.

#include "sample/applications/office/office.h"
#include "sample/server.h"

#include <cstdio>

using namespace sample;

int main()
{
    Office office;
    Server server(office.Start(),
                  [&office](const S_Event& event, Commands& commands) { office.Answer(event, commands); });
    std::printf("%d\n", server.GetPort());
    std::fflush(stdout);
    server.WaitForEnd();
}
