// Inside of the window module: what the default procedure does outside the client area.
#pragma once

#include "platform/window/messages.h"

namespace platform {

void ShrinkToClient(HWND window, RECT& rect); // from the window's rectangle to its client area
void PaintFrame(HWND window, HDC dc);         // origin at the window's corner
int HitFrame(HWND window, POINT screenPoint);
void PressFrame(HWND window, int hit, POINT screenPoint);
void LightFrame(HWND window, int hit); // the part under the mouse; no window: none
// The window itself, or the one from which it has dropped down: that one's title bar shows whether it is active.
HWND FindTitledWindow(HWND window);
void RunSystemCommand(HWND window, WPARAM command, LPARAM lParam);

// The row of menus below the caption and the system menu belong to another module, which registers here.
struct FrameMenu
{
    bool (*hasRow)(HWND window) = [](HWND) { return false; };
    void (*draw)(HWND window, HDC dc, const RECT& row) = [](HWND, HDC, const RECT&) {};
    // WM_SYSCOMMAND with SC_MOUSEMENU (low bits HTSYSMENU, HTMENU or HTCAPTION; lParam the point) or SC_KEYMENU
    // (lParam the letter, in its high word another one that may be meant; 0 for the key alone).
    void (*open)(HWND window, WPARAM command, LPARAM lParam) = [](HWND, WPARAM, LPARAM) {};
};
void SetFrameMenu(const FrameMenu& menu);

bool WindowBarRect(HWND window, int bar, RECT& rect); // relative to the window; false without that bar

} // namespace platform
