// Messages and the queues of threads: sending, posting, taking and dispatching messages; timers and hooks. A thread
// gets its messages in this order: sent ones, posted ones, input, WM_PAINT, WM_TIMER. The last two are only created
// when there is nothing else.
#pragma once

#include "platform/system/threads.h"
#include "platform/window/messages.h"

#include <span>

namespace platform {

// A message to a window of another thread is handled when that thread looks at its queue, waits or sends. While this
// function waits for that, it handles messages to its own thread.
LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam); // window 0: posts to the calling thread
BOOL PostThreadMessage(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam);
void PostQuitMessage(int exitCode);
inline constexpr HWND HWND_BROADCAST = 0xFFFF;

inline constexpr UINT PM_NOREMOVE = 0;
inline constexpr UINT PM_REMOVE = 1;
// The filter limits messages by window, with its descendants, and by number. Other messages stay in the queue in their
// order, even WM_QUIT.
BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove);
BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last); // returns false for WM_QUIT
// For message loops inside of a handler. Returns false for WM_QUIT, too, but leaves it for the outer loop.
bool GetInnerMessage(MSG* message);
LRESULT DispatchMessage(const MSG* message);
// Puts the characters that a key types directly behind its message.
BOOL TranslateMessage(const MSG* message);
BOOL WaitMessage();
DWORD GetMessageTime();

inline constexpr DWORD QS_ALLINPUT = 0x4FF;
// Also returns when something has arrived since the thread last looked at its queue. The result is then the number of
// handles. Messages that a filter has left in the queue do not count.
DWORD MsgWaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds, DWORD mask);

// Returns the same number for the same name; case is ignored.
UINT RegisterWindowMessage(const WCHAR* name);

// --- Timers ---------------------------------------------------------------------------------------------------------

// Times below 10 ms count as 10 ms. Setting a timer again replaces it. Without a window, a new id is created.
ULONG_PTR SetTimer(HWND window, ULONG_PTR id, UINT milliseconds, TIMERPROC procedure);
BOOL KillTimer(HWND window, ULONG_PTR id); // a tick that is already due is still delivered

// --- Hooks ----------------------------------------------------------------------------------------------------------

using HOOKPROC = LRESULT (*)(int code, WPARAM removed, LPARAM message);
inline constexpr int WH_GETMESSAGE = 3;
// The hooks of a thread see each message when it is taken, beginning with the hook that was set last. They may change
// the message to WM_NULL.
HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE instance, DWORD thread);
BOOL UnhookWindowsHookEx(HHOOK hook);
LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM removed, LPARAM message);

} // namespace platform
