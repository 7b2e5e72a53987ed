// Posting messages to windows that may not exist yet.
#pragma once

#include "base/client.h"

#include "platform/window/queue.h"

namespace client {

// Does nothing without a window. PostMessage would send the message to the thread instead.
inline BOOL PostMessageIfWindow(HWND window, UINT message)
{
    return window ? PostMessage(window, message, 0, 0) : FALSE;
}

} // namespace client
