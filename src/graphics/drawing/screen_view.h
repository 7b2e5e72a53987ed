// Pictures put on the screen for somebody who looks for a fault: the debug entries of the forms' system menus use it.
#pragma once

#include "base/client.h"

#include "platform/system/types.h"

namespace client {

// In a small window above all others, until it is clicked. The next picture takes the place of the last one.
void ShowBitmapOnScreen(HBITMAP bitmap);

} // namespace client
