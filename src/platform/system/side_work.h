// Work that may take long, such as talking to a server, runs on a thread of its own. Meanwhile the calling thread can
// go on serving the user.
#pragma once

#include "platform/system/types.h"

#include <functional>

namespace platform {

// Returns when the work is done, with the last error that it left. Meanwhile keepWaiting is called again and again,
// with the milliseconds since the beginning. When it returns false, so does WorkAside, and the work goes on alone. So
// the work must own whatever it uses.
bool WorkAside(std::function<void()> work, const std::function<bool(DWORD milliseconds)>& keepWaiting);

} // namespace platform
