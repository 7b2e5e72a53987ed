// A display without a screen: it keeps a record of what it was told, and writes pictures.
#pragma once

#include "platform/display/display.h"

#include <memory>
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

// A part of the screen, with caret and bands. Nothing when the part is empty.
std::unique_ptr<Surface> TakeScreenPicture(const RECT& area);
// A top-level window, or a part of it, whatever lies over it.
std::unique_ptr<Surface> TakeWindowPicture(HWND topLevel, const RECT& part);

// The same as PNG. `file` is a path of this system.
bool WriteScreenPicture(const RECT& area, const std::string& file);
bool WriteWindowPicture(HWND topLevel, const RECT& part, const std::string& file);

} // namespace platform
