// Internal: the default handling of everything outside of a window's client area.
#pragma once

#include "platform/window/messages.h"

namespace platform {

constexpr LPARAM PointWord(POINT point)
{
    return MAKELPARAM(point.x, point.y);
}

void ShrinkToClient(HWND window, RECT& rect); // converts the window's rectangle to that of its client area
void PaintFrame(HWND window, HDC dc);         // the context's origin is the window's corner
int HitFrame(HWND window, POINT screenPoint);
void PressFrame(HWND window, int hit, POINT screenPoint);
void HighlightFrame(HWND window, int hit); // highlights the part under the mouse; window 0: none
// Returns the window itself, or the one from which it has dropped down. The title bar of that window shows whether it
// is active.
HWND FindTitledWindow(HWND window);
void RunSystemCommand(HWND window, WPARAM command, LPARAM lParam);

// The menu bar and the system menu belong to another module, which registers its functions here.
struct FrameMenu
{
    bool (*hasRow)(HWND window) = [](HWND) { return false; };
    void (*draw)(HWND window, HDC dc, const RECT& row) = [](HWND, HDC, const RECT&) {};
    // Handles WM_SYSCOMMAND with SC_MOUSEMENU or SC_KEYMENU. For SC_MOUSEMENU, the low bits are HTSYSMENU, HTMENU or
    // HTCAPTION, and lParam is the point. For SC_KEYMENU, lParam is the letter, with an alternative letter in its high
    // word; 0: only the menu key was pressed.
    void (*open)(HWND window, WPARAM command, LPARAM lParam) = [](HWND, WPARAM, LPARAM) {};
};
void SetFrameMenu(const FrameMenu& menu);

bool WindowBarRect(HWND window, int bar, RECT& rect); // relative to the window; returns false when there is no such bar

} // namespace platform
