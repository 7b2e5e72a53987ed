// The main program of a server that shows its forms at the resolution of the client's screen. It prints its port,
// serves one client, and ends with it.
#pragma once

#include "sample/server.h"

namespace sample {

void RunDemonstration(const std::function<Commands()>& start,
                      const std::function<void(const S_Event& event, Commands& commands)>& answer);

} // namespace sample
