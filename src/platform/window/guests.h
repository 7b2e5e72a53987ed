// Windows that a helper program fills. The helper puts its own window there, which follows this window's position,
// clipping and visibility, and gets the keys while this window has the focus. Only this folder and `display/` know
// about such windows.
#pragma once

#include "platform/system/types.h"

#include <functional>
#include <string>

namespace platform {

// The value for the helper's environment variable DISPLAY; empty: this display supports no helpers.
std::string GuestDisplay();

// `onReady` is called on any thread, with the number under which the helper finds its place. The helper gets the mouse
// while the window is enabled and `takesMouse` returns true, which is called on the window's thread. Each call needs
// one of RemoveGuest, at the latest in WM_DESTROY.
void AddGuest(
    HWND window, std::function<void(unsigned long place)> onReady,
    std::function<bool()> takesMouse = [] { return true; });
void RemoveGuest(HWND window);

} // namespace platform
