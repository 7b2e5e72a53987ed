// The diagnostic logs that start parameters switch on: "mpfdebug", "smtpdebug", "trafficdebug", "httpdebug", "axdebug".
// A message tells the user of each log, since it records the user's work.
#pragma once

#include "base/records/containers.h"

namespace client {

// Opens each log at most once in a process. Paths in the arguments are used only with `mayNamePaths`, because any web
// page can start the client with arguments of its own.
void OpenDebugLogs(const C_StringPairList& arguments, bool mayNamePaths);

} // namespace client
