// Dialogs that have no owner.
#pragma once

#include "platform/system/types.h"

namespace platform {

// The desktop keeps the dialog above this window and on the same workspace. 0 ends that.
void KeepWith(HWND dialog, HWND window);

} // namespace platform
