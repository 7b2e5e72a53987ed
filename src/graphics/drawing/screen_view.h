// Shows pictures on the screen for debugging. The debug entries in the system menus of forms use it.
#pragma once

#include "base/client.h"

#include "platform/system/types.h"

namespace client {

// Shows the picture in a small window above all others, until it is clicked. The next picture replaces it.
void ShowBitmapOnScreen(HBITMAP bitmap);

} // namespace client
