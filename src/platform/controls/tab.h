// Tabs for choosing a page: class "SysTabControl32". The pages themselves belong to the program.
#pragma once

#include "platform/window/messages.h"

#include <string>

namespace platform {

inline constexpr DWORD TCS_BOTTOM = 0x2;
inline constexpr DWORD TCS_MULTILINE = 0x200; // tabs that do not fit are put into further rows
inline constexpr DWORD TCS_FOCUSONBUTTONDOWN = 0x1000;
inline constexpr DWORD TCS_OWNERDRAWFIXED = 0x2000;
inline constexpr DWORD TCS_FOCUSNEVER = 0x8000;

// Sent to the parent as WM_NOTIFY when the user chooses a tab.
inline constexpr UINT TCN_SELCHANGE = static_cast<UINT>(-551);
inline constexpr UINT TCN_SELCHANGING = static_cast<UINT>(-552); // a result other than 0 prevents the change

inline constexpr UINT TCIF_TEXT = 1;
inline constexpr UINT TCIF_IMAGE = 2;
inline constexpr UINT TCIF_PARAM = 8;
struct TCITEM
{
    UINT mask = 0;
    DWORD dwState = 0;
    DWORD dwStateMask = 0;
    WCHAR* pszText = nullptr;
    int cchTextMax = 0; // size of the buffer for a requested text
    int iImage = -1;
    LPARAM lParam = 0;
};

struct TCHITTESTINFO
{
    POINT pt;
    UINT flags = 0; // result: 1 not on a tab, 6 on a tab
};

inline constexpr UINT ODT_TAB = 101; // in WM_DRAWITEM; the rectangle is inside of the tab

inline constexpr UINT TCM_INSERTITEM = 0x240; // index, const TCITEM*; returns the index
inline constexpr UINT TCM_DELETEALLITEMS = 0x242;
inline constexpr UINT TCM_GETITEMCOUNT = 0x243;
inline constexpr UINT TCM_GETCURSEL = 0x246;
inline constexpr UINT TCM_SETCURSEL = 0x247; // sends no notification; returns the previous index
inline constexpr UINT TCM_GETITEMRECT = 0x248;
inline constexpr UINT TCM_HITTEST = 0x249; // TCHITTESTINFO*; returns -1 when there is no tab
// True: from the page's rectangle to that of the control, false: the reverse; RECT*.
inline constexpr UINT TCM_ADJUSTRECT = 0x24A;
inline constexpr UINT TCM_SETIMAGELIST = 0x24B;
// Width and height in the halves of lParam; 0: the size that the text needs.
inline constexpr UINT TCM_SETITEMSIZE = 0x24E;
inline constexpr UINT TCM_SETPADDING = 0x24F;

} // namespace platform
