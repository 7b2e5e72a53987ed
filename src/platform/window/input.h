// Mouse, keys, focus, activation, caret and cursor.
#pragma once

#include "platform/window/messages.h"

namespace platform {

// --- Mouse ----------------------------------------------------------------------------------------------------------

HWND SetCapture(HWND window); // the window that loses it gets WM_CAPTURECHANGED
BOOL ReleaseCapture();
HWND GetCapture();
// Returns the innermost visible and enabled window. Disabled controls are skipped in favour of the window below.
HWND WindowFromPoint(POINT point);
BOOL GetCursorPos(POINT* point);
HCURSOR SetCursor(HCURSOR cursor); // 0 hides it
HCURSOR GetCursor();

inline constexpr DWORD TME_LEAVE = 2;
inline constexpr DWORD TME_CANCEL = 0x80000000;
struct TRACKMOUSEEVENT
{
    DWORD cbSize = sizeof(TRACKMOUSEEVENT);
    DWORD dwFlags = 0;
    HWND hwndTrack = 0;
    DWORD dwHoverTime = 0;
};
BOOL TrackMouseEvent(TRACKMOUSEEVENT* event); // requests one WM_MOUSELEAVE
BOOL AwaitMouseLeave(HWND window);            // makes such a request
// True when the pointer is over another program or the empty desktop. Always false when the display does not report
// this.
bool IsPointerElsewhere();
// The press that is being handled comes again, before all other input, for what lies there without the capture.
void RepeatPress();

// --- Keys -----------------------------------------------------------------------------------------------------------

// Returns the state at the last message that the thread took. High bit: pressed; low bit: toggled.
SHORT GetKeyState(int key);
SHORT GetAsyncKeyState(int key); // the current state
BOOL SetKeyboardState(const BYTE* keys);
SHORT VkKeyScan(WCHAR character); // key in the low byte; 1 Shift, 2 Ctrl, 4 Alt in the high one; -1: no key

// --- Focus and activation -------------------------------------------------------------------------------------------

HWND SetFocus(HWND window); // returns the previous focus
HWND GetFocus();
// Returns the window that had the focus last, of all others in the same top-level window, or the one around it.
HWND GetFormerFocus(HWND window);
// For a window that has the focus only for a while: gives it back, and will not get it again by itself.
void GiveFocusBack(HWND window);
HWND SetActiveWindow(HWND window);
HWND GetActiveWindow();
BOOL SetForegroundWindow(HWND window);
HWND GetForegroundWindow();

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous);
HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous);

// --- Caret ----------------------------------------------------------------------------------------------------------

// Each thread has one caret. It is shown over the window's picture and does not blink, so that an idle program can
// sleep.
BOOL CreateCaret(HWND window, HBITMAP bitmap, int width, int height);
BOOL DestroyCaret();
BOOL SetCaretPos(int x, int y);
BOOL GetCaretPos(POINT* point);
BOOL ShowCaret(HWND window);

} // namespace platform
