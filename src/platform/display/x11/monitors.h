// Where the monitors lie, and what of them panels leave free.
#pragma once

#include "platform/display/x11/server.h"
#include "platform/system/system_values.h"

namespace platform::x11 {

std::vector<Monitor> ReadMonitors(Server& server); // the primary one first
// Dots per inch, across and down: as the desktop sets them for all programs, else as the screen is measured. Never below 96.
SIZE ReadResolution(Server& server);
// Asks the server to tell of changes; answers the number of that event, -1 for none.
int WatchMonitors(Server& server);

} // namespace platform::x11
