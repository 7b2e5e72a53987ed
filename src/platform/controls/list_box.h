// Lists of texts to choose from: class "ListBox".
#pragma once

#include "platform/window/messages.h"

namespace platform {

inline constexpr DWORD LBS_NOTIFY = 0x1;
inline constexpr DWORD LBS_SORT = 0x2;
inline constexpr DWORD LBS_MULTIPLESEL = 0x8; // a click toggles an item
inline constexpr DWORD LBS_OWNERDRAWFIXED = 0x10;
inline constexpr DWORD LBS_OWNERDRAWVARIABLE = 0x20;
inline constexpr DWORD LBS_HASSTRINGS = 0x40;
inline constexpr DWORD LBS_NOINTEGRALHEIGHT = 0x100; // no effect: lists never change their own height
inline constexpr DWORD LBS_EXTENDEDSEL = 0x800;      // several items can be selected with Shift and Ctrl
inline constexpr DWORD LBS_DISABLENOSCROLL = 0x1000;

// Sent to the parent as WM_COMMAND for actions of the user, if the list has LBS_NOTIFY.
inline constexpr UINT LBN_SELCHANGE = 1;
inline constexpr UINT LBN_DBLCLK = 2;
inline constexpr UINT LBN_SETFOCUS = 4;
inline constexpr UINT LBN_KILLFOCUS = 5;

inline constexpr LRESULT LB_ERR = -1;

inline constexpr UINT LB_ADDSTRING = 0x180;    // text; returns the index
inline constexpr UINT LB_INSERTSTRING = 0x181; // index or -1, text
inline constexpr UINT LB_DELETESTRING = 0x182; // returns the number of remaining items
inline constexpr UINT LB_RESETCONTENT = 0x183;
inline constexpr UINT LB_GETCOUNT = 0x184;
inline constexpr UINT LB_GETTEXT = 0x185; // index, buffer; returns the length
inline constexpr UINT LB_GETTEXTLEN = 0x186;
inline constexpr UINT LB_GETITEMDATA = 0x187;
inline constexpr UINT LB_SETITEMDATA = 0x188;
inline constexpr UINT LB_FINDSTRING = 0x189; // index after which the search begins, beginning of the text
inline constexpr UINT LB_FINDSTRINGEXACT = 0x18A;
inline constexpr UINT LB_SELECTSTRING = 0x18B;

inline constexpr UINT LB_GETCURSEL = 0x18C; // with multiple selection: the item with the caret
inline constexpr UINT LB_SETCURSEL = 0x18D; // -1: no item; this also returns -1
inline constexpr UINT LB_GETSEL = 0x18E;
inline constexpr UINT LB_SETSEL = 0x18F; // select, index or -1 for all; only for lists with multiple selection
inline constexpr UINT LB_GETSELCOUNT = 0x190;
inline constexpr UINT LB_GETSELITEMS = 0x191; // size, int*
inline constexpr UINT LB_GETCARETINDEX = 0x193;
inline constexpr UINT LB_SETCARETINDEX = 0x194;

inline constexpr UINT LB_GETTOPINDEX = 0x195;
inline constexpr UINT LB_SETTOPINDEX = 0x196;
inline constexpr UINT LB_GETITEMHEIGHT = 0x197;
inline constexpr UINT LB_SETITEMHEIGHT = 0x198; // index, height
inline constexpr UINT LB_GETITEMRECT = 0x199;   // index, RECT*
// Returns the nearest index; the high half is 1 outside of the client area.
inline constexpr UINT LB_ITEMFROMPOINT = 0x19A;

} // namespace platform
