// Where a window stands among its siblings, for whoever asks thousands of them.
#pragma once

#include "platform/system/types.h"

namespace platform {

bool StandsAt(HWND window, const RECT& inParent); // false for a top-level window

} // namespace platform
