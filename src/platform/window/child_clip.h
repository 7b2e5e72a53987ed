// For windows that paint around their children without WS_CLIPCHILDREN.
#pragma once

#include "platform/system/types.h"

namespace platform {

void ExcludeChildren(HWND window, HDC dc); // takes the visible ones out of the clip

} // namespace platform
