// The user's presses of keys and buttons.
#pragma once

#include "platform/window/messages.h"

namespace platform {

// True for a press in a window or on its frame, also for the second press of a double click.
constexpr bool IsPress(UINT message)
{
    const UINT first = message < WM_MOUSEFIRST ? WM_NCLBUTTONDOWN : WM_LBUTTONDOWN;
    return message >= first && message <= first + 8 && (message - first) % 3 != 1;
}

} // namespace platform
