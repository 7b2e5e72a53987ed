// The diagnostic logs that start parameters switch on: "mpfdebug", "smtpdebug", "trafficdebug", "httpdebug", "axdebug".
#pragma once

#include "base/containers.h"

namespace client {

// Each is opened at most once in a process. Paths of the caller's own count only when they are trusted.
void OpenDebugLogs(const C_StringPairList& arguments, bool mayNamePaths);

} // namespace client
