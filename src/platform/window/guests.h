// Windows that a helper program fills: it puts a window of its own there, which moves, is cut and is hidden with the
// one here, and has the keys while that one has the focus. Above `display/`, nobody else knows of it.
#pragma once

#include "platform/system/types.h"

#include <functional>
#include <string>

namespace platform {

// For the helper's variable DISPLAY; empty: this display has no place for other programs.
std::string GuestDisplay();

// `onReady` hears, on any thread, under which number the helper finds its place. The mouse reaches it while the window
// is enabled and `takesMouse` says so, which is asked on the window's thread. Every call is one for DismissGuest, in
// WM_DESTROY at the latest.
void WelcomeGuest(
    HWND window, std::function<void(unsigned long place)> onReady,
    std::function<bool()> takesMouse = [] { return true; });
void DismissGuest(HWND window);

} // namespace platform
