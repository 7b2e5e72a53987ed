// The numbers and records of window messages. Servers may send messages by number, so the numbers are fixed.
#pragma once

#include "platform/system/types.h"

namespace platform {

using WNDPROC = LRESULT (*)(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
using TIMERPROC = void (*)(HWND window, UINT message, ULONG_PTR id, DWORD time);

struct MSG
{
    HWND hwnd = 0;
    UINT message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    DWORD time = 0;
    POINT pt;
};

enum Message : UINT {
    WM_NULL = 0,
    // life and size
    WM_CREATE = 0x1,
    WM_DESTROY = 0x2,
    WM_MOVE = 0x3,
    WM_SIZE = 0x5,
    WM_ACTIVATE = 0x6,
    WM_SETFOCUS = 0x7,
    WM_KILLFOCUS = 0x8,
    WM_ENABLE = 0xA,
    WM_SETREDRAW = 0xB,
    WM_SETTEXT = 0xC,
    WM_GETTEXT = 0xD,
    WM_GETTEXTLENGTH = 0xE,
    WM_PAINT = 0xF,
    WM_CLOSE = 0x10,
    WM_QUIT = 0x12,
    WM_ERASEBKGND = 0x14,
    WM_SYSCOLORCHANGE = 0x15,
    WM_SHOWWINDOW = 0x18,
    WM_ACTIVATEAPP = 0x1C,
    WM_CANCELMODE = 0x1F,
    WM_SETCURSOR = 0x20,
    WM_MOUSEACTIVATE = 0x21,
    WM_GETMINMAXINFO = 0x24,
    WM_DRAWITEM = 0x2B,
    WM_MEASUREITEM = 0x2C,
    WM_DELETEITEM = 0x2D,
    WM_SETFONT = 0x30,
    WM_GETFONT = 0x31,
    WM_WINDOWPOSCHANGING = 0x46,
    WM_WINDOWPOSCHANGED = 0x47,
    WM_COPYDATA = 0x4A,
    WM_NOTIFY = 0x4E,
    WM_HELP = 0x53,
    WM_CONTEXTMENU = 0x7B,
    WM_STYLECHANGED = 0x7D,
    WM_DISPLAYCHANGE = 0x7E,
    WM_GETICON = 0x7F,
    WM_SETICON = 0x80,
    WM_NCCREATE = 0x81,
    WM_NCDESTROY = 0x82,
    WM_NCCALCSIZE = 0x83,
    WM_NCHITTEST = 0x84,
    WM_NCPAINT = 0x85,
    WM_NCACTIVATE = 0x86,
    WM_GETDLGCODE = 0x87,
    // non-client mouse, in the order of the client's
    WM_NCMOUSEMOVE = 0xA0,
    WM_NCLBUTTONDOWN = 0xA1,
    WM_NCLBUTTONUP = 0xA2,
    WM_NCLBUTTONDBLCLK = 0xA3,
    WM_NCRBUTTONDOWN = 0xA4,
    WM_NCRBUTTONUP = 0xA5,
    WM_NCRBUTTONDBLCLK = 0xA6,
    WM_NCMBUTTONDOWN = 0xA7,
    WM_NCMBUTTONUP = 0xA8,
    WM_NCMBUTTONDBLCLK = 0xA9,
    // keys
    WM_KEYFIRST = 0x100,
    WM_KEYDOWN = 0x100,
    WM_KEYUP = 0x101,
    WM_CHAR = 0x102,
    WM_DEADCHAR = 0x103,
    WM_SYSKEYDOWN = 0x104,
    WM_SYSKEYUP = 0x105,
    WM_SYSCHAR = 0x106,
    WM_SYSDEADCHAR = 0x107,
    WM_KEYLAST = 0x109,
    // commands
    WM_INITDIALOG = 0x110,
    WM_COMMAND = 0x111,
    WM_SYSCOMMAND = 0x112,
    WM_TIMER = 0x113,
    WM_HSCROLL = 0x114,
    WM_VSCROLL = 0x115,
    WM_INITMENU = 0x116,
    WM_INITMENUPOPUP = 0x117,
    WM_MENUSELECT = 0x11F,
    WM_MENUCHAR = 0x120,
    WM_ENTERIDLE = 0x121,
    WM_UNINITMENUPOPUP = 0x125,
    WM_CTLCOLORMSGBOX = 0x132,
    WM_CTLCOLOREDIT = 0x133,
    WM_CTLCOLORLISTBOX = 0x134,
    WM_CTLCOLORBTN = 0x135,
    WM_CTLCOLORDLG = 0x136,
    WM_CTLCOLORSCROLLBAR = 0x137,
    WM_CTLCOLORSTATIC = 0x138,
    // mouse
    WM_MOUSEFIRST = 0x200,
    WM_MOUSEMOVE = 0x200,
    WM_LBUTTONDOWN = 0x201,
    WM_LBUTTONUP = 0x202,
    WM_LBUTTONDBLCLK = 0x203,
    WM_RBUTTONDOWN = 0x204,
    WM_RBUTTONUP = 0x205,
    WM_RBUTTONDBLCLK = 0x206,
    WM_MBUTTONDOWN = 0x207,
    WM_MBUTTONUP = 0x208,
    WM_MBUTTONDBLCLK = 0x209,
    WM_MOUSEWHEEL = 0x20A,
    WM_MOUSELAST = 0x20E,
    WM_PARENTNOTIFY = 0x210,
    WM_ENTERMENULOOP = 0x211,
    WM_EXITMENULOOP = 0x212,
    WM_SIZING = 0x214,
    WM_CAPTURECHANGED = 0x215,
    WM_MOVING = 0x216,
    WM_ENTERSIZEMOVE = 0x231,
    WM_EXITSIZEMOVE = 0x232,
    WM_MOUSELEAVE = 0x2A3,
    // clipboard
    WM_CUT = 0x300,
    WM_COPY = 0x301,
    WM_PASTE = 0x302,
    WM_CLEAR = 0x303,
    WM_UNDO = 0x304,
    WM_RENDERFORMAT = 0x305,
    WM_PRINT = 0x317,
    WM_PRINTCLIENT = 0x318,
    // of the framework
    WM_IDLEUPDATECMDUI = 0x363,
    WM_RECALCPARENT = 0x368,
    WM_USER = 0x400,
    WM_APP = 0x8000,
};

// --- Styles ---------------------------------------------------------------------------------------------------------

inline constexpr DWORD WS_OVERLAPPED = 0;
inline constexpr DWORD WS_POPUP = 0x80000000;
inline constexpr DWORD WS_CHILD = 0x40000000;
inline constexpr DWORD WS_MINIMIZE = 0x20000000;
inline constexpr DWORD WS_VISIBLE = 0x10000000;
inline constexpr DWORD WS_DISABLED = 0x08000000;
inline constexpr DWORD WS_CLIPSIBLINGS = 0x04000000;
inline constexpr DWORD WS_CLIPCHILDREN = 0x02000000;
inline constexpr DWORD WS_MAXIMIZE = 0x01000000;
inline constexpr DWORD WS_CAPTION = 0x00C00000;
inline constexpr DWORD WS_BORDER = 0x00800000;
inline constexpr DWORD WS_DLGFRAME = 0x00400000;
inline constexpr DWORD WS_VSCROLL = 0x00200000;
inline constexpr DWORD WS_HSCROLL = 0x00100000;
inline constexpr DWORD WS_SYSMENU = 0x00080000;
inline constexpr DWORD WS_THICKFRAME = 0x00040000;
inline constexpr DWORD WS_GROUP = 0x00020000;
inline constexpr DWORD WS_TABSTOP = 0x00010000;
inline constexpr DWORD WS_MINIMIZEBOX = WS_GROUP;
inline constexpr DWORD WS_MAXIMIZEBOX = WS_TABSTOP;
inline constexpr DWORD WS_OVERLAPPEDWINDOW = 0x00CF0000;
inline constexpr DWORD WS_POPUPWINDOW = WS_POPUP | WS_BORDER | WS_SYSMENU;

inline constexpr DWORD WS_EX_DLGMODALFRAME = 0x1;
inline constexpr DWORD WS_EX_TOPMOST = 0x8;
inline constexpr DWORD WS_EX_TRANSPARENT = 0x20;
inline constexpr DWORD WS_EX_TOOLWINDOW = 0x80;
inline constexpr DWORD WS_EX_WINDOWEDGE = 0x100;
inline constexpr DWORD WS_EX_CLIENTEDGE = 0x200;
inline constexpr DWORD WS_EX_CONTROLPARENT = 0x10000;
inline constexpr DWORD WS_EX_STATICEDGE = 0x20000;
inline constexpr DWORD WS_EX_APPWINDOW = 0x40000;
inline constexpr DWORD WS_EX_LAYERED = 0x80000;
inline constexpr DWORD WS_EX_NOACTIVATE = 0x08000000;

inline constexpr UINT CS_VREDRAW = 0x1;
inline constexpr UINT CS_HREDRAW = 0x2;
inline constexpr UINT CS_DBLCLKS = 0x8;
inline constexpr UINT CS_PARENTDC = 0x80;
inline constexpr UINT CS_SAVEBITS = 0x800;
inline constexpr UINT CS_DROPSHADOW = 0x20000;

// --- Numbers in messages --------------------------------------------------------------------------------------------

enum : int { SIZE_RESTORED = 0, SIZE_MINIMIZED = 1, SIZE_MAXIMIZED = 2 };
enum : int { WA_INACTIVE = 0, WA_ACTIVE = 1, WA_CLICKACTIVE = 2 };
enum : int { MA_ACTIVATE = 1, MA_ACTIVATEANDEAT = 2, MA_NOACTIVATE = 3, MA_NOACTIVATEANDEAT = 4 };

enum HitTest : int {
    HTERROR = -2,
    HTTRANSPARENT = -1,
    HTNOWHERE = 0,
    HTCLIENT = 1,
    HTCAPTION = 2,
    HTSYSMENU = 3,
    HTHSCROLL = 6,
    HTVSCROLL = 7,
    HTMINBUTTON = 8,
    HTMAXBUTTON = 9,
    HTLEFT = 10,
    HTRIGHT = 11,
    HTTOP = 12,
    HTTOPLEFT = 13,
    HTTOPRIGHT = 14,
    HTBOTTOM = 15,
    HTBOTTOMLEFT = 16,
    HTBOTTOMRIGHT = 17,
    HTBORDER = 18,
    HTCLOSE = 20,
};

enum : WPARAM { MK_LBUTTON = 0x1, MK_RBUTTON = 0x2, MK_SHIFT = 0x4, MK_CONTROL = 0x8, MK_MBUTTON = 0x10 };
inline constexpr int WHEEL_DELTA = 120;

enum : WPARAM {
    SC_SIZE = 0xF000,
    SC_MOVE = 0xF010,
    SC_MINIMIZE = 0xF020,
    SC_MAXIMIZE = 0xF030,
    SC_CLOSE = 0xF060,
    SC_KEYMENU = 0xF100,
    SC_RESTORE = 0xF120,
};

enum : LRESULT {
    DLGC_WANTARROWS = 0x1,
    DLGC_WANTTAB = 0x2,
    DLGC_WANTALLKEYS = 0x4,
    DLGC_HASSETSEL = 0x8,
    DLGC_DEFPUSHBUTTON = 0x10,
    DLGC_UNDEFPUSHBUTTON = 0x20,
    DLGC_RADIOBUTTON = 0x40,
    DLGC_WANTCHARS = 0x80,
    DLGC_STATIC = 0x100,
    DLGC_BUTTON = 0x2000,
};

enum : WPARAM { ICON_SMALL = 0, ICON_BIG = 1 };
enum : LPARAM { PRF_CHECKVISIBLE = 1, PRF_NONCLIENT = 2, PRF_CLIENT = 4, PRF_ERASEBKGND = 8, PRF_CHILDREN = 16 };

// --- Records --------------------------------------------------------------------------------------------------------

struct CREATESTRUCT
{
    void* lpCreateParams = nullptr;
    HINSTANCE hInstance = 0;
    HMENU hMenu = 0; // a child's id
    HWND hwndParent = 0;
    int cy = 0;
    int cx = 0;
    int y = 0;
    int x = 0;
    LONG style = 0;
    const WCHAR* lpszName = nullptr;
    const WCHAR* lpszClass = nullptr;
    DWORD dwExStyle = 0;
};

struct WINDOWPOS
{
    HWND hwnd = 0;
    HWND hwndInsertAfter = 0;
    int x = 0;
    int y = 0;
    int cx = 0;
    int cy = 0;
    UINT flags = 0;
};

struct NCCALCSIZE_PARAMS
{
    RECT rgrc[3];
    WINDOWPOS* lppos = nullptr;
};

struct MINMAXINFO
{
    POINT ptReserved;
    POINT ptMaxSize;
    POINT ptMaxPosition;
    POINT ptMinTrackSize;
    POINT ptMaxTrackSize;
};

struct NMHDR
{
    HWND hwndFrom = 0;
    ULONG_PTR idFrom = 0;
    UINT code = 0;
};

struct DRAWITEMSTRUCT
{
    UINT CtlType = 0;
    UINT CtlID = 0;
    UINT itemID = 0;
    UINT itemAction = 0;
    UINT itemState = 0;
    HWND hwndItem = 0; // of a menu item: the menu
    HDC hDC = 0;
    RECT rcItem;
    ULONG_PTR itemData = 0;
};

struct MEASUREITEMSTRUCT
{
    UINT CtlType = 0;
    UINT CtlID = 0;
    UINT itemID = 0;
    UINT itemWidth = 0;
    UINT itemHeight = 0;
    ULONG_PTR itemData = 0;
};

inline constexpr UINT ODT_MENU = 1;
inline constexpr UINT ODT_LISTBOX = 2;
inline constexpr UINT ODT_COMBOBOX = 3;
inline constexpr UINT ODT_BUTTON = 4;
inline constexpr UINT ODT_STATIC = 5;
inline constexpr UINT ODA_DRAWENTIRE = 1;
inline constexpr UINT ODA_SELECT = 2;
inline constexpr UINT ODA_FOCUS = 4;
inline constexpr UINT ODS_SELECTED = 1;
inline constexpr UINT ODS_GRAYED = 2;
inline constexpr UINT ODS_DISABLED = 4;
inline constexpr UINT ODS_CHECKED = 8;
inline constexpr UINT ODS_FOCUS = 0x10;

struct HELPINFO
{
    UINT cbSize = sizeof(HELPINFO);
    int iContextType = 1;
    int iCtrlId = 0;
    HWND hItemHandle = 0;
    ULONG_PTR dwContextId = 0;
    POINT MousePos;
};

// --- Keys -----------------------------------------------------------------------------------------------------------

enum VirtualKey : int {
    VK_LBUTTON = 1,
    VK_RBUTTON = 2,
    VK_MBUTTON = 4,
    VK_XBUTTON1 = 5,
    VK_XBUTTON2 = 6,
    VK_BACK = 8,
    VK_TAB = 9,
    VK_RETURN = 13,
    VK_SHIFT = 16,
    VK_CONTROL = 17,
    VK_MENU = 18,
    VK_PAUSE = 19,
    VK_CAPITAL = 20,
    VK_ESCAPE = 27,
    VK_SPACE = 32,
    VK_PRIOR = 33,
    VK_NEXT = 34,
    VK_END = 35,
    VK_HOME = 36,
    VK_LEFT = 37,
    VK_UP = 38,
    VK_RIGHT = 39,
    VK_DOWN = 40,
    VK_SNAPSHOT = 44,
    VK_INSERT = 45,
    VK_DELETE = 46,
    VK_LWIN = 91,
    VK_RWIN = 92,
    VK_APPS = 93,
    VK_NUMPAD0 = 96,
    VK_MULTIPLY = 106,
    VK_ADD = 107,
    VK_SEPARATOR = 108,
    VK_SUBTRACT = 109,
    VK_DECIMAL = 110,
    VK_DIVIDE = 111,
    VK_F1 = 112,
    VK_F4 = 115,
    VK_F10 = 121,
    VK_F24 = 135,
    VK_NUMLOCK = 144,
    VK_OEM_1 = 186,
    VK_OEM_PLUS = 187,
    VK_OEM_COMMA = 188,
    VK_OEM_MINUS = 189,
    VK_OEM_PERIOD = 190,
    VK_OEM_2 = 191,
    VK_OEM_3 = 192,
    VK_OEM_4 = 219,
    VK_OEM_5 = 220,
    VK_OEM_6 = 221,
    VK_OEM_7 = 222,
    VK_OEM_102 = 226,
};

} // namespace platform
