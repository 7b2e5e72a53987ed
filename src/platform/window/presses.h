// What messages of the mouse have in common.
#pragma once

#include "platform/window/messages.h"

namespace platform {

// A button goes down, once or for the second time of a double click, in a window or on its frame.
constexpr bool IsPress(UINT message)
{
    const UINT first = message < WM_MOUSEFIRST ? WM_NCLBUTTONDOWN : WM_LBUTTONDOWN;
    return message >= first && message <= first + 8 && (message - first) % 3 != 1;
}

} // namespace platform
