// Messages to windows that may not be there yet.
#pragma once

#include "base/client.h"

#include "platform/window/queue.h"

namespace client {

// Posts nothing without a window, where PostMessage would address the thread.
inline BOOL PostMessageIfWindow(HWND window, UINT message)
{
    return window ? PostMessage(window, message, 0, 0) : FALSE;
}

} // namespace client
