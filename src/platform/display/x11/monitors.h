// The monitors and their work areas, which panels leave free.
#pragma once

#include "platform/display/x11/server.h"
#include "platform/system/system_values.h"

namespace platform::x11 {

std::vector<Monitor> ReadMonitors(Server& server); // the primary one comes first
// Dots per inch, horizontally and vertically: the desktop's setting for all programs, else the measured size of the
// screen. At least 96.
SIZE ReadResolution(Server& server);
// Asks the server to report changes. Returns the number of that event; -1: the server cannot report them.
int WatchMonitors(Server& server);

} // namespace platform::x11
