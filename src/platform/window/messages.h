// The numbers and structures of window messages. Servers may send messages by number, so the numbers must not change.
#pragma once

#include "platform/system/types.h"

namespace platform {

using WNDPROC = LRESULT (*)(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
using TIMERPROC = void (*)(HWND window, UINT message, ULONG_PTR id, DWORD time);

// PostMessage and PostThreadMessage fill this by position, so the order of the members must stay.
struct MSG
{
    // 0 for messages that were posted to a thread instead of a window.
    HWND hwnd = 0;
    UINT message = 0;
    WPARAM wParam = 0;
    // For WM_TIMER this may hold a TIMERPROC, which DispatchMessage then calls.
    LPARAM lParam = 0;
    // The tick count at the time of posting, not of taking.
    DWORD time = 0;
    // Where the pointer was when the message was posted.
    POINT pt;
};

// DispatchMessage drops it without calling a window.
inline constexpr UINT WM_NULL = 0;
// creation, destruction and size
inline constexpr UINT WM_CREATE = 0x1;
// Reaches a parent before its children, so the children still exist when the parent handles it.
inline constexpr UINT WM_DESTROY = 0x2;
// `lParam` holds the corner of the client area, x in the low word and y in the high word. Both
// halves are signed: a window may lie left of or above the origin.
inline constexpr UINT WM_MOVE = 0x3;
// `lParam` holds the size of the client area without the frame: 800 x 600 is 0x02580320, with the
// width in the low word.
inline constexpr UINT WM_SIZE = 0x5;
inline constexpr UINT WM_ACTIVATE = 0x6;
inline constexpr UINT WM_SETFOCUS = 0x7;
inline constexpr UINT WM_KILLFOCUS = 0x8;
inline constexpr UINT WM_ENABLE = 0xA;
inline constexpr UINT WM_SETREDRAW = 0xB;
inline constexpr UINT WM_SETTEXT = 0xC;
inline constexpr UINT WM_GETTEXT = 0xD;
inline constexpr UINT WM_GETTEXTLENGTH = 0xE;
inline constexpr UINT WM_PAINT = 0xF;
inline constexpr UINT WM_CLOSE = 0x10;
// Makes GetMessage return FALSE. The exit code is in `wParam`.
inline constexpr UINT WM_QUIT = 0x12;
inline constexpr UINT WM_ERASEBKGND = 0x14;
inline constexpr UINT WM_SYSCOLORCHANGE = 0x15;
inline constexpr UINT WM_SHOWWINDOW = 0x18;
inline constexpr UINT WM_ACTIVATEAPP = 0x1C;
inline constexpr UINT WM_CANCELMODE = 0x1F;
inline constexpr UINT WM_SETCURSOR = 0x20;
inline constexpr UINT WM_MOUSEACTIVATE = 0x21;
inline constexpr UINT WM_GETMINMAXINFO = 0x24;
inline constexpr UINT WM_DRAWITEM = 0x2B;
inline constexpr UINT WM_MEASUREITEM = 0x2C;
inline constexpr UINT WM_DELETEITEM = 0x2D;
inline constexpr UINT WM_SETFONT = 0x30;
inline constexpr UINT WM_GETFONT = 0x31;
// The receiver may change the WINDOWPOS behind `lParam` before it takes effect; with
// WM_WINDOWPOSCHANGED it is only a report.
inline constexpr UINT WM_WINDOWPOSCHANGING = 0x46;
inline constexpr UINT WM_WINDOWPOSCHANGED = 0x47;
inline constexpr UINT WM_COPYDATA = 0x4A;
// `lParam` points to an NMHDR, often the start of a larger structure.
inline constexpr UINT WM_NOTIFY = 0x4E;
inline constexpr UINT WM_HELP = 0x53;
inline constexpr UINT WM_CONTEXTMENU = 0x7B;
inline constexpr UINT WM_STYLECHANGED = 0x7D;
inline constexpr UINT WM_DISPLAYCHANGE = 0x7E;
inline constexpr UINT WM_GETICON = 0x7F;
inline constexpr UINT WM_SETICON = 0x80;
inline constexpr UINT WM_NCCREATE = 0x81;
// The last message of a window, sent to children before their parents, the reverse of WM_DESTROY.
// The handle still works here, so data that belongs to the window can be released.
inline constexpr UINT WM_NCDESTROY = 0x82;
// With a nonzero `wParam`, `lParam` points to NCCALCSIZE_PARAMS, otherwise to a single RECT.
inline constexpr UINT WM_NCCALCSIZE = 0x83;
inline constexpr UINT WM_NCHITTEST = 0x84;
inline constexpr UINT WM_NCPAINT = 0x85;
inline constexpr UINT WM_NCACTIVATE = 0x86;
inline constexpr UINT WM_GETDLGCODE = 0x87;
// non-client mouse, in the order of the client area's mouse messages
inline constexpr UINT WM_NCMOUSEMOVE = 0xA0;
// Each of these is 0x160 below its client counterpart: WM_LBUTTONDOWN 0x201 gives 0xA1.
inline constexpr UINT WM_NCLBUTTONDOWN = 0xA1;
inline constexpr UINT WM_NCLBUTTONUP = 0xA2;
inline constexpr UINT WM_NCLBUTTONDBLCLK = 0xA3;
inline constexpr UINT WM_NCRBUTTONDOWN = 0xA4;
inline constexpr UINT WM_NCRBUTTONUP = 0xA5;
inline constexpr UINT WM_NCRBUTTONDBLCLK = 0xA6;
inline constexpr UINT WM_NCMBUTTONDOWN = 0xA7;
inline constexpr UINT WM_NCMBUTTONUP = 0xA8;
inline constexpr UINT WM_NCMBUTTONDBLCLK = 0xA9;
// 0xAA is left out, because its counterpart would be WM_MOUSEWHEEL.
inline constexpr UINT WM_NCXBUTTONDOWN = 0xAB;
inline constexpr UINT WM_NCXBUTTONUP = 0xAC;
inline constexpr UINT WM_NCXBUTTONDBLCLK = 0xAD;
// keys
inline constexpr UINT WM_KEYFIRST = 0x100;
// Equal to WM_KEYFIRST, which serves as the lower end of a filter range for PeekMessage and
// GetMessage.
inline constexpr UINT WM_KEYDOWN = 0x100;
inline constexpr UINT WM_KEYUP = 0x101;
inline constexpr UINT WM_CHAR = 0x102;
inline constexpr UINT WM_DEADCHAR = 0x103;
// The four system key messages follow in the same order as the plain ones, each 4 higher.
inline constexpr UINT WM_SYSKEYDOWN = 0x104;
inline constexpr UINT WM_SYSKEYUP = 0x105;
inline constexpr UINT WM_SYSCHAR = 0x106;
inline constexpr UINT WM_SYSDEADCHAR = 0x107;
inline constexpr UINT WM_KEYLAST = 0x109;
// commands
inline constexpr UINT WM_INITDIALOG = 0x110;
inline constexpr UINT WM_COMMAND = 0x111;
inline constexpr UINT WM_SYSCOMMAND = 0x112;
// `wParam` is the id of the timer. A nonzero `lParam` is a callback that is called in place of the
// window procedure.
inline constexpr UINT WM_TIMER = 0x113;
inline constexpr UINT WM_HSCROLL = 0x114;
inline constexpr UINT WM_VSCROLL = 0x115;
inline constexpr UINT WM_INITMENU = 0x116;
inline constexpr UINT WM_INITMENUPOPUP = 0x117;
inline constexpr UINT WM_MENUSELECT = 0x11F;
inline constexpr UINT WM_MENUCHAR = 0x120;
inline constexpr UINT WM_ENTERIDLE = 0x121;
inline constexpr UINT WM_UNINITMENUPOPUP = 0x125;
// The seven colour messages run from 0x132 to 0x138 without a gap.
inline constexpr UINT WM_CTLCOLORMSGBOX = 0x132;
inline constexpr UINT WM_CTLCOLOREDIT = 0x133;
inline constexpr UINT WM_CTLCOLORLISTBOX = 0x134;
inline constexpr UINT WM_CTLCOLORBTN = 0x135;
inline constexpr UINT WM_CTLCOLORDLG = 0x136;
inline constexpr UINT WM_CTLCOLORSCROLLBAR = 0x137;
inline constexpr UINT WM_CTLCOLORSTATIC = 0x138;
// mouse
inline constexpr UINT WM_MOUSEFIRST = 0x200;
inline constexpr UINT WM_MOUSEMOVE = 0x200;
// Each button has three numbers in the order down, up, double click. The wheel sits between the
// middle and the extra buttons.
inline constexpr UINT WM_LBUTTONDOWN = 0x201;
inline constexpr UINT WM_LBUTTONUP = 0x202;
// Takes the place of the second WM_LBUTTONDOWN, and only for windows whose class has CS_DBLCLKS.
inline constexpr UINT WM_LBUTTONDBLCLK = 0x203;
inline constexpr UINT WM_RBUTTONDOWN = 0x204;
inline constexpr UINT WM_RBUTTONUP = 0x205;
inline constexpr UINT WM_RBUTTONDBLCLK = 0x206;
inline constexpr UINT WM_MBUTTONDOWN = 0x207;
inline constexpr UINT WM_MBUTTONUP = 0x208;
inline constexpr UINT WM_MBUTTONDBLCLK = 0x209;
inline constexpr UINT WM_MOUSEWHEEL = 0x20A;
inline constexpr UINT WM_XBUTTONDOWN = 0x20B;
inline constexpr UINT WM_XBUTTONUP = 0x20C;
inline constexpr UINT WM_XBUTTONDBLCLK = 0x20D;
// One above WM_XBUTTONDBLCLK, so a filter up to here lets 0x20E pass as well.
inline constexpr UINT WM_MOUSELAST = 0x20E;
inline constexpr UINT WM_PARENTNOTIFY = 0x210;
inline constexpr UINT WM_ENTERMENULOOP = 0x211;
inline constexpr UINT WM_EXITMENULOOP = 0x212;
inline constexpr UINT WM_SIZING = 0x214;
inline constexpr UINT WM_CAPTURECHANGED = 0x215;
inline constexpr UINT WM_MOVING = 0x216;
inline constexpr UINT WM_ENTERSIZEMOVE = 0x231;
inline constexpr UINT WM_EXITSIZEMOVE = 0x232;
inline constexpr UINT WM_MOUSELEAVE = 0x2A3;
inline constexpr UINT WM_TABLET_QUERYSYSTEMGESTURESTATUS = 0x2CC; // always returns 0
// clipboard
inline constexpr UINT WM_CUT = 0x300;
inline constexpr UINT WM_COPY = 0x301;
inline constexpr UINT WM_PASTE = 0x302;
inline constexpr UINT WM_CLEAR = 0x303;
inline constexpr UINT WM_UNDO = 0x304;
inline constexpr UINT WM_PRINT = 0x317;
inline constexpr UINT WM_PRINTCLIENT = 0x318;
// messages of the framework
inline constexpr UINT WM_IDLEUPDATECMDUI = 0x363;
inline constexpr UINT WM_RECALCPARENT = 0x368;
// Private messages start here. They must stay below 0xC000, where the numbers of
// RegisterWindowMessage begin.
inline constexpr UINT WM_USER = 0x400;

// --- Styles ---------------------------------------------------------------------------------------------------------

inline constexpr DWORD WS_POPUP = 0x80000000;
// Decides whether `hwndParent` is a parent or an owner. With the desktop as the parent, the window
// is top-level nevertheless.
inline constexpr DWORD WS_CHILD = 0x40000000;
// FindPaint passes over top-level windows with this style.
inline constexpr DWORD WS_MINIMIZE = 0x20000000;
// Kept out of the style until ShowWindow runs at the end of CreateWindowEx, so the creation
// messages reach a window that is still hidden.
inline constexpr DWORD WS_VISIBLE = 0x10000000;
inline constexpr DWORD WS_DISABLED = 0x08000000;
// Without it, a window may draw over higher siblings of its own thread, but never over those of
// other threads.
inline constexpr DWORD WS_CLIPSIBLINGS = 0x04000000;
// Removes visible children from the area that the parent may draw on. With
// MarkDepth::NotBelowClipping, marking also stops at such a window.
inline constexpr DWORD WS_CLIPCHILDREN = 0x02000000;
// Wins over WS_MINIMIZE when a new visible top-level window has both.
inline constexpr DWORD WS_MAXIMIZE = 0x01000000;
// Consists of WS_BORDER and WS_DLGFRAME, so a test for a title bar must compare both bits: a
// window with only a border also gives a nonzero result.
inline constexpr DWORD WS_CAPTION = 0x00C00000;
inline constexpr DWORD WS_BORDER = 0x00800000;
inline constexpr DWORD WS_DLGFRAME = 0x00400000;
inline constexpr DWORD WS_VSCROLL = 0x00200000;
inline constexpr DWORD WS_HSCROLL = 0x00100000;
inline constexpr DWORD WS_SYSMENU = 0x00080000;
inline constexpr DWORD WS_THICKFRAME = 0x00040000;
inline constexpr DWORD WS_GROUP = 0x00020000;
inline constexpr DWORD WS_TABSTOP = 0x00010000;
// The same bit as WS_GROUP. Which meaning applies depends on the kind of window: groups concern
// controls in a dialog, the box concerns title bars.
inline constexpr DWORD WS_MINIMIZEBOX = WS_GROUP;
inline constexpr DWORD WS_MAXIMIZEBOX = WS_TABSTOP;
// The sum of WS_CAPTION, WS_SYSMENU, WS_THICKFRAME, WS_MINIMIZEBOX and WS_MAXIMIZEBOX.
inline constexpr DWORD WS_OVERLAPPEDWINDOW = 0x00CF0000;

inline constexpr DWORD WS_EX_DLGMODALFRAME = 0x1;
// A new owned window takes this over from its owner.
inline constexpr DWORD WS_EX_TOPMOST = 0x8;
// Such a window does not cut anything out of the windows below it, and is marked again when those
// are painted.
inline constexpr DWORD WS_EX_TRANSPARENT = 0x20;
inline constexpr DWORD WS_EX_TOOLWINDOW = 0x80;
inline constexpr DWORD WS_EX_CLIENTEDGE = 0x200;
inline constexpr DWORD WS_EX_CONTROLPARENT = 0x10000;
inline constexpr DWORD WS_EX_LAYERED = 0x80000;
inline constexpr DWORD WS_EX_NOACTIVATE = 0x08000000;

inline constexpr UINT CS_DBLCLKS = 0x8;

// --- Numbers in messages --------------------------------------------------------------------------------------------

inline constexpr int SIZE_RESTORED = 0;
inline constexpr int SIZE_MINIMIZED = 1;
inline constexpr int SIZE_MAXIMIZED = 2;
inline constexpr int WA_INACTIVE = 0;
inline constexpr int WA_ACTIVE = 1;
inline constexpr int WA_CLICKACTIVE = 2;
inline constexpr int MA_ACTIVATE = 1;
// The variants with EAT also discard the click that caused the question.
inline constexpr int MA_ACTIVATEANDEAT = 2;
inline constexpr int MA_NOACTIVATE = 3;
inline constexpr int MA_NOACTIVATEANDEAT = 4;

// Negative, so hit test results must be handled as signed numbers.
inline constexpr int HTTRANSPARENT = -1;
inline constexpr int HTNOWHERE = 0;
inline constexpr int HTCLIENT = 1;
inline constexpr int HTCAPTION = 2;
inline constexpr int HTSYSMENU = 3;
inline constexpr int HTMENU = 5;
inline constexpr int HTHSCROLL = 6;
inline constexpr int HTVSCROLL = 7;
inline constexpr int HTMINBUTTON = 8;
inline constexpr int HTMAXBUTTON = 9;
// The eight edges and corners are 9 plus 1 for left or 2 for right, plus 3 for top or 6 for
// bottom. The bottom right corner is 9 + 2 + 6 = 17.
inline constexpr int HTLEFT = 10;
inline constexpr int HTRIGHT = 11;
inline constexpr int HTTOP = 12;
inline constexpr int HTTOPLEFT = 13;
inline constexpr int HTTOPRIGHT = 14;
inline constexpr int HTBOTTOM = 15;
inline constexpr int HTBOTTOMLEFT = 16;
inline constexpr int HTBOTTOMRIGHT = 17;
inline constexpr int HTBORDER = 18;
inline constexpr int HTCLOSE = 20;

// Bits that can be combined: the left button with Shift is 0x5.
inline constexpr WPARAM MK_LBUTTON = 0x1;
inline constexpr WPARAM MK_RBUTTON = 0x2;
inline constexpr WPARAM MK_SHIFT = 0x4;
inline constexpr WPARAM MK_CONTROL = 0x8;
inline constexpr WPARAM MK_MBUTTON = 0x10;
inline constexpr WPARAM MK_XBUTTON1 = 0x20;
inline constexpr WPARAM MK_XBUTTON2 = 0x40;
// One notch of the wheel. Finer devices send smaller amounts, which have to be added up.
inline constexpr int WHEEL_DELTA = 120;

// The low four bits of `wParam` in WM_SYSCOMMAND are not part of the command. Mask with 0xFFF0
// before comparing: 0xF012 is then SC_MOVE.
inline constexpr WPARAM SC_SIZE = 0xF000;
inline constexpr WPARAM SC_MOVE = 0xF010;
inline constexpr WPARAM SC_MINIMIZE = 0xF020;
inline constexpr WPARAM SC_MAXIMIZE = 0xF030;
inline constexpr WPARAM SC_CLOSE = 0xF060;
inline constexpr WPARAM SC_MOUSEMENU = 0xF090;
inline constexpr WPARAM SC_KEYMENU = 0xF100;
inline constexpr WPARAM SC_RESTORE = 0xF120;

// The answers to WM_GETDLGCODE are bits, so a default push button can report 0x2010.
inline constexpr LRESULT DLGC_WANTARROWS = 0x1;
inline constexpr LRESULT DLGC_WANTTAB = 0x2;
inline constexpr LRESULT DLGC_WANTALLKEYS = 0x4;
inline constexpr LRESULT DLGC_HASSETSEL = 0x8;
inline constexpr LRESULT DLGC_DEFPUSHBUTTON = 0x10;
inline constexpr LRESULT DLGC_UNDEFPUSHBUTTON = 0x20;
inline constexpr LRESULT DLGC_RADIOBUTTON = 0x40;
inline constexpr LRESULT DLGC_WANTCHARS = 0x80;
inline constexpr LRESULT DLGC_STATIC = 0x100;
inline constexpr LRESULT DLGC_BUTTON = 0x2000;
// Lies above the low 16 bits, so the answer must not be cut to a word.
inline constexpr LRESULT DLGC_HASROWS = 0x10000; // the fields beside this list may show its chosen row

inline constexpr WPARAM ICON_SMALL = 0;
inline constexpr WPARAM ICON_BIG = 1;
// Bits for the `lParam` of WM_PRINT: client area and background together are 12.
inline constexpr LPARAM PRF_CHECKVISIBLE = 1;
inline constexpr LPARAM PRF_NONCLIENT = 2;
inline constexpr LPARAM PRF_CLIENT = 4;
inline constexpr LPARAM PRF_ERASEBKGND = 8;
inline constexpr LPARAM PRF_CHILDREN = 16;

// --- Records --------------------------------------------------------------------------------------------------------

struct CREATESTRUCT
{
    // CreateWindowEx fills the structure by position, so the order must not change. This is its
    // last argument, passed through untouched for the WM_CREATE handler.
    void* lpCreateParams = nullptr;
    HINSTANCE hInstance = 0;
    HMENU hMenu = 0; // for a child: its id
    // The owner when the window is top-level, and 0 when the desktop was given.
    HWND hwndParent = 0;
    // The sizes and positions stand in reverse order, height before width and y before x.
    int cy = 0;
    int cx = 0;
    int y = 0;
    // CW_USEDEFAULT has already been replaced by a real position when WM_CREATE is sent.
    int x = 0;
    // Signed, unlike the style constants, so WS_POPUP makes it negative. Cast to DWORD before
    // working with the bits.
    LONG style = 0;
    // May be null, which leaves the window's text empty. It is the caller's pointer, so a handler
    // that needs the text later must copy it.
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
    // Tells which of the other members count; a position or size that is to stay the same may hold
    // anything.
    UINT flags = 0;
};

struct NCCALCSIZE_PARAMS
{
    // The first rectangle comes in as the new window rectangle and goes back as the client area.
    RECT rgrc[3];
    WINDOWPOS* lppos = nullptr;
};

// The receiver of WM_GETMINMAXINFO changes the prefilled limits in place. The maximized size and
// the largest size for dragging are separate values.
struct MINMAXINFO
{
    POINT ptReserved;
    POINT ptMaxSize;
    POINT ptMaxPosition;
    POINT ptMinTrackSize;
    POINT ptMaxTrackSize;
};

// Must be the first member of any larger notification structure, as the receiver looks at `code`
// before it casts to the full type.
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
    // Says why drawing is needed, while `itemState` says how the item must look.
    UINT itemAction = 0;
    UINT itemState = 0;
    HWND hwndItem = 0; // for a menu item: the menu
    // Lent by the sender for this message, so the receiver must restore what it selects into it
    // and must not release it.
    HDC hDC = 0;
    RECT rcItem;
    ULONG_PTR itemData = 0;
};

struct MEASUREITEMSTRUCT
{
    UINT CtlType = 0;
    UINT CtlID = 0;
    UINT itemID = 0;
    // The width and height are the answer, written by the receiver; the other members describe the
    // question.
    UINT itemWidth = 0;
    UINT itemHeight = 0;
    ULONG_PTR itemData = 0;
};

// The ODT values are plain numbers to be compared, while the ODS values below are bits.
inline constexpr UINT ODT_MENU = 1;
inline constexpr UINT ODT_LISTBOX = 2;
inline constexpr UINT ODT_COMBOBOX = 3;
inline constexpr UINT ODT_BUTTON = 4;
inline constexpr UINT ODT_STATIC = 5;
inline constexpr UINT ODA_DRAWENTIRE = 1;
// States add up: a selected item with the focus has 0x11.
inline constexpr UINT ODS_SELECTED = 1;
inline constexpr UINT ODS_GRAYED = 2;
inline constexpr UINT ODS_DISABLED = 4;
inline constexpr UINT ODS_CHECKED = 8;
inline constexpr UINT ODS_FOCUS = 0x10;

struct HELPINFO
{
    // The size is filled in by default, so code that creates the structure need not set it.
    UINT cbSize = sizeof(HELPINFO);
    int iContextType = 1;
    int iCtrlId = 0;
    HWND hItemHandle = 0;
    ULONG_PTR dwContextId = 0;
    POINT MousePos;
};

// --- Keys -----------------------------------------------------------------------------------------------------------

inline constexpr int VK_LBUTTON = 1;
inline constexpr int VK_RBUTTON = 2;
inline constexpr int VK_MBUTTON = 4;
inline constexpr int VK_XBUTTON1 = 5;
inline constexpr int VK_XBUTTON2 = 6;
inline constexpr int VK_BACK = 8;
inline constexpr int VK_TAB = 9;
inline constexpr int VK_RETURN = 13;
inline constexpr int VK_SHIFT = 16;
inline constexpr int VK_CONTROL = 17;
// The Alt key.
inline constexpr int VK_MENU = 18;
inline constexpr int VK_CAPITAL = 20;
inline constexpr int VK_ESCAPE = 27;
inline constexpr int VK_SPACE = 32;
// Page Up, and VK_NEXT is Page Down.
inline constexpr int VK_PRIOR = 33;
inline constexpr int VK_NEXT = 34;
inline constexpr int VK_END = 35;
inline constexpr int VK_HOME = 36;
inline constexpr int VK_LEFT = 37;
inline constexpr int VK_UP = 38;
inline constexpr int VK_RIGHT = 39;
inline constexpr int VK_DOWN = 40;
inline constexpr int VK_INSERT = 45;
inline constexpr int VK_DELETE = 46;
inline constexpr int VK_LWIN = 91;
inline constexpr int VK_APPS = 93;
// The digits of the number pad follow one another, so 7 is 96 + 7 = 103.
inline constexpr int VK_NUMPAD0 = 96;
inline constexpr int VK_MULTIPLY = 106;
inline constexpr int VK_ADD = 107;
inline constexpr int VK_SUBTRACT = 109;
inline constexpr int VK_DECIMAL = 110;
inline constexpr int VK_DIVIDE = 111;
// Function key n is VK_F1 + n - 1, which also covers the keys not listed: F24 is 112 + 23 = 135.
inline constexpr int VK_F1 = 112;
inline constexpr int VK_F2 = 113;
inline constexpr int VK_F3 = 114;
inline constexpr int VK_F4 = 115;
inline constexpr int VK_F5 = 116;
inline constexpr int VK_F6 = 117;
inline constexpr int VK_F7 = 118;
inline constexpr int VK_F8 = 119;
inline constexpr int VK_F9 = 120;
inline constexpr int VK_F10 = 121;
inline constexpr int VK_F24 = 135;
inline constexpr int VK_NUMLOCK = 144;
// What this key types depends on the keyboard layout, as for VK_OEM_3 and VK_OEM_7. Code that
// needs the character should use WM_CHAR.
inline constexpr int VK_OEM_1 = 186;
// This and the next three are key codes and not character codes: 187 is not the code of a plus
// sign.
inline constexpr int VK_OEM_PLUS = 187;
inline constexpr int VK_OEM_COMMA = 188;
inline constexpr int VK_OEM_MINUS = 189;
inline constexpr int VK_OEM_PERIOD = 190;
inline constexpr int VK_OEM_3 = 192;
inline constexpr int VK_OEM_7 = 222;

} // namespace platform
