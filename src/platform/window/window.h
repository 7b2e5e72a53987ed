// The window tree: classes, creation and destruction, parents and order, position, words and texts. Every operation
// checks its handles and fails for an invalid one. Message handlers may destroy any window, even the one of the current
// operation, so the operations look their windows up again after each call.
#pragma once

#include "platform/draw/region.h"
#include "platform/window/messages.h"

#include <functional>
#include <string>
#include <string_view>

namespace platform {

// --- Classes --------------------------------------------------------------------------------------------------------

struct WNDCLASS
{
    UINT style = 0;
    WNDPROC lpfnWndProc = nullptr; // null means DefWindowProc
    HINSTANCE hInstance = 0;
    HICON hIcon = 0;
    HCURSOR hCursor = 0;
    // A brush, or the number of a system colour plus 1; 0: the window paints its own background.
    HBRUSH hbrBackground = 0;
    const WCHAR* lpszClassName = nullptr;
};

// Class names ignore case. A class with the name of a built-in one replaces it for windows that are created later. To
// use the built-in procedure as well, the program asks GetClassInfo for it first. Returns 0 when the program has
// already registered that name.
WORD RegisterClass(const WNDCLASS* windowClass);
WORD RegisterBuiltinClass(const WNDCLASS& windowClass); // only for the modules of the platform
BOOL UnregisterClass(const WCHAR* name, HINSTANCE instance);
BOOL GetClassInfo(HINSTANCE instance, const WCHAR* name, WNDCLASS* windowClass);
std::u16string ClassNameOf(HWND window);

// --- Creation and destruction ---------------------------------------------------------------------------------------

inline constexpr int CW_USEDEFAULT = static_cast<int>(0x80000000);

// Without a class name, the window knows double clicks, has an arrow cursor and no background. For a child, the menu
// argument is its id, which may be any int32. For a top-level window, the parent is its owner. Returns 0 for an unknown
// class, and for a child without an existing parent.
HWND CreateWindowEx(DWORD exStyle, const WCHAR* className, const WCHAR* text, DWORD style, int x, int y, int width,
                    int height, HWND parent, HMENU menuOrId, HINSTANCE instance, void* parameter);
inline HWND CreateWindow(const WCHAR* className, const WCHAR* text, DWORD style, int x, int y, int width, int height,
                         HWND parent, HMENU menuOrId, HINSTANCE instance, void* parameter)
{
    return CreateWindowEx(0, className, text, style, x, y, width, height, parent, menuOrId, instance, parameter);
}
BOOL DestroyWindow(HWND window);
BOOL IsWindow(HWND window);
LRESULT DefWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT CallWindowProc(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// --- Tree -----------------------------------------------------------------------------------------------------------

HWND GetDesktopWindow();     // stands for "no parent"; it does not paint and gets no messages
HWND GetParent(HWND window); // for a top-level window: its owner
HWND SetParent(HWND window, HWND parent);
inline constexpr UINT GA_PARENT = 1;
inline constexpr UINT GA_ROOT = 2;
inline constexpr UINT GA_ROOTOWNER = 3;
HWND GetAncestor(HWND window, UINT which);
inline constexpr UINT GW_HWNDFIRST = 0;
inline constexpr UINT GW_HWNDLAST = 1;
inline constexpr UINT GW_HWNDNEXT = 2;
inline constexpr UINT GW_HWNDPREV = 3;
inline constexpr UINT GW_OWNER = 4;
inline constexpr UINT GW_CHILD = 5;
HWND GetWindow(HWND window, UINT which); // siblings are ordered from the top down
inline HWND GetTopWindow(HWND window)
{
    return GetWindow(window ? window : GetDesktopWindow(), GW_CHILD);
}
BOOL IsChild(HWND ancestor, HWND window);
HWND GetDlgItem(HWND window, int id);
int GetDlgCtrlID(HWND window);
using WNDENUMPROC = BOOL (*)(HWND window, LPARAM data);
// Visits all descendants that exist when the call begins.
BOOL EnumChildWindows(HWND parent, WNDENUMPROC visit, LPARAM data);
BOOL EnumThreadWindows(DWORD thread, WNDENUMPROC visit, LPARAM data);
DWORD GetWindowThreadProcessId(HWND window, DWORD* process);

// --- Words and texts ------------------------------------------------------------------------------------------------

inline constexpr int GWL_WNDPROC = -4;
inline constexpr int GWL_ID = -12;
inline constexpr int GWL_STYLE = -16;
inline constexpr int GWL_EXSTYLE = -20;
inline constexpr int GWL_USERDATA = -21;
// Returns the previous value. A style word is replaced completely. A changed frame appears with the next
// SWP_FRAMECHANGED or change of size.
LONG_PTR SetWindowLong(HWND window, int index, LONG_PTR value);
LONG_PTR GetWindowLong(HWND window, int index);
inline constexpr auto& SetWindowLongPtr = SetWindowLong;
inline constexpr auto& GetWindowLongPtr = GetWindowLong;

BOOL SetWindowText(HWND window, const WCHAR* text); // sends WM_SETTEXT
int GetWindowText(HWND window, WCHAR* text, int size);
int GetWindowTextLength(HWND window);
std::u16string WindowText(HWND window);

BOOL SetProp(HWND window, const WCHAR* name, LONG_PTR value);
LONG_PTR GetProp(HWND window, const WCHAR* name);
LONG_PTR RemoveProp(HWND window, const WCHAR* name);

// An object of the framework for each window, which is found without a search.
void SetWindowObject(HWND window, void* object);
void* GetWindowObject(HWND window);
// Sets a function that is called once, before the first message of the next window that this thread creates. It can set
// the window's object and procedure. Null cancels it.
using CREATIONPROC = void (*)(HWND window, void* object);
void CallAtNextCreation(CREATIONPROC procedure, void* object);

// --- Position, size, showing ----------------------------------------------------------------------------------------

inline constexpr UINT SWP_NOSIZE = 0x1;
inline constexpr UINT SWP_NOMOVE = 0x2;
inline constexpr UINT SWP_NOZORDER = 0x4;
inline constexpr UINT SWP_NOREDRAW = 0x8;
inline constexpr UINT SWP_NOACTIVATE = 0x10;
inline constexpr UINT SWP_FRAMECHANGED = 0x20;
inline constexpr UINT SWP_SHOWWINDOW = 0x40;
inline constexpr UINT SWP_HIDEWINDOW = 0x80;
inline constexpr UINT SWP_NOCOPYBITS = 0x100;
inline constexpr UINT SWP_NOOWNERZORDER = 0x200;
inline constexpr UINT SWP_NOSENDCHANGING = 0x400;
// Values for `insertAfter` that stand for places among the windows.
inline constexpr HWND HWND_TOP = 0;
inline constexpr HWND HWND_BOTTOM = 1;
inline constexpr HWND HWND_TOPMOST = 0xFFFFFFFF;
inline constexpr HWND HWND_NOTOPMOST = 0xFFFFFFFE;
BOOL SetWindowPos(HWND window, HWND insertAfter, int x, int y, int width, int height, UINT flags);
BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint);
BOOL BringWindowToTop(HWND window);

using HDWP = HANDLE;
HDWP BeginDeferWindowPos(int count);
HDWP DeferWindowPos(HDWP list, HWND window, HWND insertAfter, int x, int y, int width, int height, UINT flags);
BOOL EndDeferWindowPos(HDWP list);

inline constexpr int SW_HIDE = 0;
inline constexpr int SW_SHOWNORMAL = 1;
inline constexpr int SW_SHOWMINIMIZED = 2;
inline constexpr int SW_SHOWMAXIMIZED = 3;
inline constexpr int SW_SHOWNOACTIVATE = 4;
inline constexpr int SW_SHOW = 5;
inline constexpr int SW_MINIMIZE = 6;
inline constexpr int SW_SHOWMINNOACTIVE = 7;
inline constexpr int SW_SHOWNA = 8;
inline constexpr int SW_RESTORE = 9;
BOOL ShowWindow(HWND window, int command); // returns whether the window was visible
BOOL IsWindowVisible(HWND window);         // true when all its ancestors are visible, too
BOOL IsIconic(HWND window);
BOOL IsZoomed(HWND window);
BOOL EnableWindow(HWND window, BOOL enable); // returns whether the window was disabled
BOOL IsWindowEnabled(HWND window);

BOOL GetWindowRect(HWND window, RECT* rect); // in screen coordinates
BOOL GetClientRect(HWND window, RECT* rect);
BOOL ClientToScreen(HWND window, POINT* point);
BOOL ScreenToClient(HWND window, POINT* point);
int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count);
inline int MapWindowPoints(HWND from, HWND to, RECT* rect)
{
    return MapWindowPoints(from, to, reinterpret_cast<POINT*>(rect), 2);
}
BOOL AdjustWindowRectEx(RECT* rect, DWORD style, BOOL menu, DWORD exStyle);

int SetWindowRgn(HWND window, HRGN region, BOOL redraw); // the window then owns the region

} // namespace platform
