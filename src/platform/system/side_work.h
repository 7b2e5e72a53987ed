// Work that may take long, such as talking to a server: it happens on a thread of its own, while the thread that asked
// stays alive for its user.
#pragma once

#include "platform/system/types.h"

#include <functional>

namespace platform {

// Returns when the work is done, with the last error that it left. Meanwhile keepWaiting is asked again and again, with
// the milliseconds since the beginning; after a false the work is left behind, and the answer is false. Therefore the
// work owns whatever it uses.
bool WorkAside(std::function<void()> work, const std::function<bool(DWORD milliseconds)>& keepWaiting);

} // namespace platform
