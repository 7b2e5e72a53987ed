// A trace that answers "my click was ignored". With PLATFORM_TRACE=presses in the environment, each press of a key or
// button that does nothing, because a rule drops it, writes a line with that rule to the error output.
#pragma once

#include "platform/window/messages.h"

namespace platform {

void TraceDropped(HWND window, const char* rule); // the window would have got the press; 0: there is none

} // namespace platform
