// The diagnostic logs that start parameters switch on: "mpfdebug", "smtpdebug", "trafficdebug", "httpdebug", "axdebug".
// A message tells the user of each, since they hold what he does.
#pragma once

#include "base/records/containers.h"

namespace client {

// Each is opened at most once in a process. Paths of the caller's own count only when they are trusted: any web page
// can start the client with a text of its own.
void OpenDebugLogs(const C_StringPairList& arguments, bool mayNamePaths);

} // namespace client
