// To the main frame, when the user closes a window that only the server can close. The first parameter is the window.
#pragma once

#include "base/client.h"

#include "platform/window/window.h"

namespace client {

inline constexpr UINT kCloseWishMessage = WM_USER + 83;

} // namespace client
