// Shows the windows of this program on an X server, with or without a window manager.
#pragma once

namespace platform {

// Called at the start of a program, before its first window. `server` is a name such as ":1"; null: the one in DISPLAY.
// Returns false and keeps the current back end when no server answers.
bool UseX11Display(const char* server = nullptr);

// Call this when the program is about to end and its windows are closed: the desktop then keeps what was copied here, if
// it can, and no input comes any more while the process ends.
void LeaveX11Clipboard();

// Waits until the server has drawn everything that was presented so far, for tests and measurements.
void FinishX11Drawing();

} // namespace platform
