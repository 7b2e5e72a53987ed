// The window tree: classes, creation and destruction, parents and order, position, words, texts.
//
// Every operation checks its handle; a dead one gives a failure. Handlers may destroy any window, also the one that the
// operation is about: the layer looks its windows up again after each call.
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
    WNDPROC lpfnWndProc = nullptr; // null: DefWindowProc
    HINSTANCE hInstance = 0;
    HICON hIcon = 0;
    HCURSOR hCursor = 0;
    HBRUSH hbrBackground = 0; // a brush, or a system colour's number plus 1; 0: the window erases itself
    const WCHAR* lpszClassName = nullptr;
};

// Names ignore case. A class under the name of a built-in one takes its place for windows created later; whoever does
// that asks GetClassInfo for the procedure that stood there first. 0 when the client has registered the name already.
WORD RegisterClass(const WNDCLASS* windowClass);
WORD RegisterBuiltinClass(const WNDCLASS& windowClass); // by the modules of this layer
BOOL UnregisterClass(const WCHAR* name, HINSTANCE instance);
BOOL GetClassInfo(HINSTANCE instance, const WCHAR* name, WNDCLASS* windowClass);
std::u16string ClassNameOf(HWND window);

// --- Life -----------------------------------------------------------------------------------------------------------

inline constexpr int CW_USEDEFAULT = static_cast<int>(0x80000000);

// Without a class name: double clicks, arrow cursor, no background. A child's menu argument is its id, any int32. A
// child without a living parent and an unknown class give 0. For a top-level window the parent is its owner.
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

HWND GetDesktopWindow();     // an alias for "no parent"; it paints and hears nothing
HWND GetParent(HWND window); // of a top-level window: its owner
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
HWND GetWindow(HWND window, UINT which); // siblings from the top down
inline HWND GetTopWindow(HWND window)
{
    return GetWindow(window ? window : GetDesktopWindow(), GW_CHILD);
}
BOOL IsChild(HWND ancestor, HWND window);
HWND GetDlgItem(HWND window, int id);
int GetDlgCtrlID(HWND window);
using WNDENUMPROC = BOOL (*)(HWND window, LPARAM data);
BOOL EnumChildWindows(HWND parent, WNDENUMPROC visit, LPARAM data); // all descendants that lived at the start
BOOL EnumThreadWindows(DWORD thread, WNDENUMPROC visit, LPARAM data);
DWORD GetWindowThreadProcessId(HWND window, DWORD* process);

// --- Words and texts ------------------------------------------------------------------------------------------------

inline constexpr int GWL_WNDPROC = -4;
inline constexpr int GWL_ID = -12;
inline constexpr int GWL_STYLE = -16;
inline constexpr int GWL_EXSTYLE = -20;
inline constexpr int GWL_USERDATA = -21;
// Answer the former value. Style words are replaced whole; the frame follows at the next SWP_FRAMECHANGED or new size.
LONG_PTR SetWindowLong(HWND window, int index, LONG_PTR value);
LONG_PTR GetWindowLong(HWND window, int index);
inline constexpr auto& SetWindowLongPtr = SetWindowLong;
inline constexpr auto& GetWindowLongPtr = GetWindowLong;

BOOL SetWindowText(HWND window, const WCHAR* text); // by WM_SETTEXT
int GetWindowText(HWND window, WCHAR* text, int size);
int GetWindowTextLength(HWND window);
std::u16string WindowText(HWND window);

BOOL SetProp(HWND window, const WCHAR* name, LONG_PTR value);
LONG_PTR GetProp(HWND window, const WCHAR* name);
LONG_PTR RemoveProp(HWND window, const WCHAR* name);

// One object a window, for the framework: found without a search.
void SetWindowObject(HWND window, void* object);
void* GetWindowObject(HWND window);
// Called once, before the first message of the next window that this thread creates: the moment to give it an object
// and a procedure. Null takes the order back.
using BIRTHPROC = void (*)(HWND window, void* object);
void CallAtNextCreation(BIRTHPROC procedure, void* object);

// --- Position, size, showing ----------------------------------------------------------------------------------------

inline constexpr UINT SWP_NOSIZE = 0x1;
inline constexpr UINT SWP_NOMOVE = 0x2;
inline constexpr UINT SWP_NOZORDER = 0x4;
inline constexpr UINT SWP_NOREDRAW = 0x8;
inline constexpr UINT SWP_NOACTIVATE = 0x10;
inline constexpr UINT SWP_FRAMECHANGED = 0x20;
inline constexpr UINT SWP_DRAWFRAME = SWP_FRAMECHANGED;
inline constexpr UINT SWP_SHOWWINDOW = 0x40;
inline constexpr UINT SWP_HIDEWINDOW = 0x80;
inline constexpr UINT SWP_NOCOPYBITS = 0x100;
inline constexpr UINT SWP_NOOWNERZORDER = 0x200;
inline constexpr UINT SWP_NOSENDCHANGING = 0x400;
inline constexpr UINT SWP_ASYNCWINDOWPOS = 0x4000; // windows of other threads never hold up the caller anyway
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
inline constexpr int SW_MAXIMIZE = 3;
inline constexpr int SW_SHOWNOACTIVATE = 4;
inline constexpr int SW_SHOW = 5;
inline constexpr int SW_MINIMIZE = 6;
inline constexpr int SW_SHOWMINNOACTIVE = 7;
inline constexpr int SW_SHOWNA = 8;
inline constexpr int SW_RESTORE = 9;
inline constexpr int SW_SHOWDEFAULT = 10;
BOOL ShowWindow(HWND window, int command); // was it visible?
BOOL IsWindowVisible(HWND window);         // with all its ancestors
BOOL IsIconic(HWND window);
BOOL IsZoomed(HWND window);
BOOL EnableWindow(HWND window, BOOL enable); // was it disabled?
BOOL IsWindowEnabled(HWND window);

BOOL GetWindowRect(HWND window, RECT* rect); // on the screen
BOOL GetClientRect(HWND window, RECT* rect);
BOOL ClientToScreen(HWND window, POINT* point);
BOOL ScreenToClient(HWND window, POINT* point);
int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count);
inline int MapWindowPoints(HWND from, HWND to, RECT* rect)
{
    return MapWindowPoints(from, to, reinterpret_cast<POINT*>(rect), 2);
}
BOOL AdjustWindowRectEx(RECT* rect, DWORD style, BOOL menu, DWORD exStyle);

int SetWindowRgn(HWND window, HRGN region, BOOL redraw); // the window owns the region afterwards

inline constexpr auto& RegisterClassW = RegisterClass;
inline constexpr auto& CreateWindowExW = CreateWindowEx;
inline constexpr auto& DefWindowProcW = DefWindowProc;
inline constexpr auto& SetWindowTextW = SetWindowText;
inline constexpr auto& GetWindowTextW = GetWindowText;
inline constexpr auto& SetWindowLongW = SetWindowLong;
inline constexpr auto& GetWindowLongW = GetWindowLong;

} // namespace platform
