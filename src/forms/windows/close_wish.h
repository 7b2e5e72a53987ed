// Message to the main frame: the user wants to close a window that only the server can close. wParam is the window.
#pragma once

#include "base/client.h"

#include "platform/window/window.h"

namespace client {

inline constexpr UINT kCloseWishMessage = WM_USER + 83;

} // namespace client
