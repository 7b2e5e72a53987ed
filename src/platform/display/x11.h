// Shows the windows of this program on an X server, with or without a window manager.
#pragma once

namespace platform {

// At the start of a program, before its first window. `server` is a name such as ":1"; null: what DISPLAY says. False
// when no server answers there; then the display stays as it was.
bool UseX11Display(const char* server = nullptr);

// Waits until the server has drawn all that was presented so far. For tests and measurements.
void FinishX11Drawing();

} // namespace platform
