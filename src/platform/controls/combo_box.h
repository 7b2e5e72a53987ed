// Fields with a drop-down list: class "ComboBox". Kinds with a text field have a child of class "Edit", which programs
// may subclass.
#pragma once

#include "platform/window/messages.h"

namespace platform {

inline constexpr DWORD CBS_SIMPLE = 0x1; // the list is always open
inline constexpr DWORD CBS_DROPDOWN = 0x2;
inline constexpr DWORD CBS_DROPDOWNLIST = 0x3; // no text field
inline constexpr DWORD CBS_OWNERDRAWFIXED = 0x10;
inline constexpr DWORD CBS_OWNERDRAWVARIABLE = 0x20;
inline constexpr DWORD CBS_AUTOHSCROLL = 0x40;
inline constexpr DWORD CBS_SORT = 0x100;
inline constexpr DWORD CBS_HASSTRINGS = 0x200;
inline constexpr DWORD CBS_NOINTEGRALHEIGHT = 0x400;

// Sent to the parent as WM_COMMAND.
inline constexpr UINT CBN_SELCHANGE = 1;
inline constexpr UINT CBN_SETFOCUS = 3;
inline constexpr UINT CBN_KILLFOCUS = 4;
inline constexpr UINT CBN_EDITCHANGE = 5;
inline constexpr UINT CBN_EDITUPDATE = 6;
inline constexpr UINT CBN_DROPDOWN = 7;
inline constexpr UINT CBN_CLOSEUP = 8;
inline constexpr UINT CBN_SELENDOK = 9;
inline constexpr UINT CBN_SELENDCANCEL = 10;

inline constexpr LRESULT CB_ERR = -1;

inline constexpr UINT CB_ADDSTRING = 0x140;
inline constexpr UINT CB_RESETCONTENT = 0x143;
inline constexpr UINT CB_GETCOUNT = 0x144;
inline constexpr UINT CB_GETLBTEXT = 0x145;
inline constexpr UINT CB_GETLBTEXTLEN = 0x146;
inline constexpr UINT CB_FINDSTRINGEXACT = 0x14A;
inline constexpr UINT CB_GETCURSEL = 0x14C;
inline constexpr UINT CB_SETCURSEL = 0x14D;
inline constexpr UINT CB_SETEDITSEL = 0x14F; // start and end in the halves of lParam
inline constexpr UINT CB_GETDROPPEDSTATE = 0x152;
inline constexpr UINT CB_GETITEMHEIGHT = 0x156;

} // namespace platform
