#include "comm/debug_logs.h"

namespace client {

void OpenDebugLogs(const C_StringPairList&, bool) {}

} // namespace client
