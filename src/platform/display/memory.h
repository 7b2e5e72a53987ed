// A display without a screen: it keeps a record of what it was told, and writes pictures.
#pragma once

#include "platform/display/display.h"

#include <string>

namespace platform {

struct MemoryRecord
{
    int64_t presents = 0;
    int64_t pixels = 0; // presented: drawing that is not needed shows here
    int beeps = 0;
    std::vector<HCURSOR> cursors; // as they changed
    HWND activated = 0;
};

std::shared_ptr<DisplayBackEnd> CreateMemoryDisplay();

// What was recorded since the last call.
MemoryRecord TakeMemoryRecord();

// A PNG of a part of the screen, with caret and bands. `file` is a path of this system.
bool WriteScreenPicture(const RECT& area, const std::string& file);
// A PNG of a top-level window, or of a part of it, whatever lies over it.
bool WriteWindowPicture(HWND topLevel, const RECT& part, const std::string& file);

} // namespace platform
