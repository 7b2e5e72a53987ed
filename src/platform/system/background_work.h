// Runs work that may take long, such as a request to a server, on a thread of its own. Meanwhile the calling thread can
// react to the user.
#pragma once

#include "platform/system/types.h"

#include <functional>

namespace platform {

// Returns when the work is done. Meanwhile keepWaiting is called again and again, with the milliseconds since the
// beginning. When it returns false, so does RunInBackground, although the work continues. So the work must own whatever
// it uses, also that into which it writes its result.
bool RunInBackground(std::function<void()> work, const std::function<bool(DWORD milliseconds)>& keepWaiting);

} // namespace platform
