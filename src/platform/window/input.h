// Mouse, keys, focus, activation, caret and cursor.
#pragma once

#include "platform/window/messages.h"

namespace platform {

// --- Mouse ----------------------------------------------------------------------------------------------------------

HWND SetCapture(HWND window); // the loser hears WM_CAPTURECHANGED
BOOL ReleaseCapture();
HWND GetCapture();
// The deepest visible, enabled window; disabled ones are passed over to what lies beneath.
HWND WindowFromPoint(POINT point);
BOOL GetCursorPos(POINT* point);
BOOL SetCursorPos(int x, int y);
HCURSOR SetCursor(HCURSOR cursor); // 0 hides it
HCURSOR GetCursor();

inline constexpr DWORD TME_HOVER = 1;
inline constexpr DWORD TME_LEAVE = 2;
inline constexpr DWORD TME_CANCEL = 0x80000000;
struct TRACKMOUSEEVENT
{
    DWORD cbSize = sizeof(TRACKMOUSEEVENT);
    DWORD dwFlags = 0;
    HWND hwndTrack = 0;
    DWORD dwHoverTime = 0;
};
BOOL TrackMouseEvent(TRACKMOUSEEVENT* event); // one WM_MOUSELEAVE for a request
BOOL AwaitMouseLeave(HWND window);            // such a request
// Over another program or the bare desktop. Never where the display does not tell.
bool IsPointerElsewhere();

// --- Keys -----------------------------------------------------------------------------------------------------------

// As of the last message that the thread took. High bit: down; low bit: toggled.
SHORT GetKeyState(int key);
SHORT GetAsyncKeyState(int key); // now
BOOL SetKeyboardState(const BYTE* keys);
SHORT VkKeyScan(WCHAR character); // key in the low byte; 1 Shift, 2 Ctrl, 4 Alt in the high one; -1 for none

// --- Focus and activation -------------------------------------------------------------------------------------------

HWND SetFocus(HWND window); // answers the window that had it
HWND GetFocus();
HWND SetActiveWindow(HWND window);
HWND GetActiveWindow();
BOOL SetForegroundWindow(HWND window);
HWND GetForegroundWindow();

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous);
HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous);

// --- Caret ----------------------------------------------------------------------------------------------------------

// One a thread. It lies over the window's picture and does not blink, so that an idle program sleeps.
BOOL CreateCaret(HWND window, HBITMAP bitmap, int width, int height);
BOOL DestroyCaret();
BOOL SetCaretPos(int x, int y);
BOOL GetCaretPos(POINT* point);
BOOL ShowCaret(HWND window);
BOOL HideCaret(HWND window);

} // namespace platform
