// Inside of the window module: what the default procedure does outside the client area.
#pragma once

#include "platform/window/messages.h"

namespace platform {

void ShrinkToClient(HWND window, RECT& rect); // from the window's rectangle to its client area
void PaintFrame(HWND window, HDC dc);         // origin at the window's corner
int HitFrame(HWND window, POINT screenPoint);
void PressFrame(HWND window, int hit, POINT screenPoint);
void RunSystemCommand(HWND window, WPARAM command);
bool WindowBarRect(HWND window, int bar, RECT& rect); // relative to the window; false without that bar

} // namespace platform
