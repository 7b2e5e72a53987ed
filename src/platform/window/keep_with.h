// Dialogs that the user must answer before he can go on in other windows.
#pragma once

#include "platform/system/types.h"

namespace platform {

// The desktop keeps the dialog above this window and on the same workspace, and passes over the window when the user
// goes from one program to the next. 0 ends that. A dialog that has an owner stays above that one.
void KeepWith(HWND dialog, HWND window);

} // namespace platform
