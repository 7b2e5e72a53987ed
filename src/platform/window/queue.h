// Messages and the queues of threads: sending, posting, taking, dispatching; timers and hooks.
//
// A thread's messages come in this order: sent ones, posted ones, input, then WM_PAINT and at last WM_TIMER, which are
// made when nothing else is there.
#pragma once

#include "platform/system/threads.h"
#include "platform/window/messages.h"

#include <span>

namespace platform {

// To another thread's window: runs there while that thread looks at its queue, waits or sends; messages to this thread
// are served meanwhile.
LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam); // window 0: to the own thread
BOOL PostThreadMessage(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam);
void PostQuitMessage(int exitCode);
inline constexpr HWND HWND_BROADCAST = 0xFFFF;

inline constexpr UINT PM_NOREMOVE = 0;
inline constexpr UINT PM_REMOVE = 1;
// Filter by window, with its descendants, and by number; what is left out keeps its order. A range without WM_QUIT
// leaves that in the queue.
BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove);
BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last); // false for WM_QUIT
LRESULT DispatchMessage(const MSG* message);
// Puts the characters of a key directly behind its message.
BOOL TranslateMessage(const MSG* message);
BOOL WaitMessage();
DWORD GetMessageTime();

inline constexpr DWORD QS_ALLINPUT = 0x4FF;
// Also ends, with the number of handles, when something came since the thread last looked at its queue. What a filtered
// pump left there does not count again.
DWORD MsgWaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds, DWORD mask);

// The same name gives the same number, case ignored.
UINT RegisterWindowMessage(const WCHAR* name);

// --- Timers ---------------------------------------------------------------------------------------------------------

// Below 10 ms counts as 10. Setting a timer again replaces it. Without a window a new id is made.
ULONG_PTR SetTimer(HWND window, ULONG_PTR id, UINT milliseconds, TIMERPROC procedure);
BOOL KillTimer(HWND window, ULONG_PTR id); // a tick that is due already still arrives

// --- Hooks ----------------------------------------------------------------------------------------------------------

using HOOKPROC = LRESULT (*)(int code, WPARAM removed, LPARAM message);
inline constexpr int WH_GETMESSAGE = 3;
// The thread's hooks see every message as it is taken, the last one set first, and may turn it into WM_NULL.
HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE instance, DWORD thread);
BOOL UnhookWindowsHookEx(HHOOK hook);
LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM removed, LPARAM message);

BOOL AttachThreadInput(DWORD thread, DWORD other, BOOL attach); // there is one input state anyway

inline constexpr auto& SendMessageW = SendMessage;
inline constexpr auto& PostMessageW = PostMessage;
inline constexpr auto& PeekMessageW = PeekMessage;
inline constexpr auto& GetMessageW = GetMessage;
inline constexpr auto& DispatchMessageW = DispatchMessage;

} // namespace platform
