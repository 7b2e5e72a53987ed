// Running a function on another thread that handles messages.
#pragma once

#include "platform/system/types.h"

#include <functional>

namespace platform {

// Runs the function on that thread and waits for it. On the calling thread it runs at once; another thread runs it when
// it next looks at its messages, waits or sends. Returns false when this takes longer than `timeout` milliseconds; the
// function may then still run later.
bool RunOnThread(DWORD thread, std::function<void()> run, DWORD timeout);

} // namespace platform
