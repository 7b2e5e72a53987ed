#include "sample/demonstration.h"

#include <cstdio>

namespace sample {

void RunDemonstration(const std::function<Commands()>& start,
                      const std::function<void(const S_Event& event, Commands& commands)>& answer)
{
    Server server(start, answer);
    std::printf("%d\n", server.GetPort());
    std::fflush(stdout);
    server.WaitForEnd();
}

} // namespace sample
