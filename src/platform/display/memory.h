// A display without a screen. Pictures of it are written as PNG.
#pragma once

#include "platform/display/display.h"

#include <string>

namespace platform {

std::shared_ptr<DisplayBackEnd> CreateMemoryDisplay();

// All visible windows from the bottom up, as they would lie on the screen; with a window only that one, cut out where other
// windows do not matter. `file` is a path of this system.
bool Screenshot(HWND window, const std::string& file);

// How many pixels were presented, and how often, since the last call: drawing that is not needed shows here.
struct PresentCount
{
    int64_t pixels = 0;
    int64_t presents = 0;
};
PresentCount TakePresentCount();

} // namespace platform
