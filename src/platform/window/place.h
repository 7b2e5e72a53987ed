// A fast comparison for layouts, which check the places of thousands of windows.
#pragma once

#include "platform/system/types.h"

namespace platform {

bool IsPlacedAt(HWND window, const RECT& inParent); // false for a top-level window

} // namespace platform
