// Work for other threads that look at their messages.
#pragma once

#include "platform/system/types.h"

#include <functional>

namespace platform {

// Has something done there, and waits for it: at once on the own thread, otherwise when the other one next looks at its
// messages, waits or sends. False when it does not answer in time; then it may still be done later.
bool RunOnThread(DWORD thread, std::function<void()> run, DWORD patience);

} // namespace platform
