// For windows that paint around their children although they do not have WS_CLIPCHILDREN.
#pragma once

#include "platform/system/types.h"

namespace platform {

void ExcludeChildren(HWND window, HDC dc); // removes the visible children from the clip region

} // namespace platform
