// A back end without a screen. It records its calls and can write pictures of the windows.
#pragma once

#include "platform/display/display.h"

#include <memory>
#include <string>

namespace platform {

struct MemoryRecord
{
    int64_t presents = 0;
    int64_t pixels = 0; // number of presented pixels; shows unnecessary drawing
    int beeps = 0;
    std::vector<HCURSOR> cursors; // all cursors that were set, in order
    HWND activated = 0;
};

std::shared_ptr<DisplayBackEnd> CreateMemoryDisplay();

// Returns what was recorded since the last call.
MemoryRecord TakeMemoryRecord();

// Returns a part of the screen with the caret, or null when the part is empty.
std::unique_ptr<Surface> TakeScreenPicture(const RECT& area);
// Returns a top-level window or a part of it, even where other windows cover it.
std::unique_ptr<Surface> TakeWindowPicture(HWND topLevel, const RECT& part);

// These write the same pictures as PNG. `file` is a path of the real file system.
bool WriteScreenPicture(const RECT& area, const std::string& file);
bool WriteWindowPicture(HWND topLevel, const RECT& part, const std::string& file);

} // namespace platform
