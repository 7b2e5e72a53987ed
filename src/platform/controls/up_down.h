// Two small arrows that change a number in the window beside them, the buddy: class "msctls_updown32".
#pragma once

#include "platform/window/messages.h"

namespace platform {

inline constexpr DWORD UDS_WRAP = 0x1;
inline constexpr DWORD UDS_SETBUDDYINT = 0x2; // writes the number into the buddy
inline constexpr DWORD UDS_ALIGNRIGHT = 0x4;  // is placed at the buddy's right side
inline constexpr DWORD UDS_ALIGNLEFT = 0x8;
inline constexpr DWORD UDS_AUTOBUDDY = 0x10; // the buddy is the sibling that was created before this control
inline constexpr DWORD UDS_HORZ = 0x40;
inline constexpr DWORD UDS_NOTHOUSANDS = 0x80; // has no effect, because there are never any separators

// Positions and ranges are signed 32-bit numbers. Only steps by the user are reported, by WM_VSCROLL or WM_HSCROLL.
inline constexpr UINT UDM_SETBUDDY = 0x469; // returns the previous one
inline constexpr UINT UDM_SETRANGE32 = 0x46F;
inline constexpr UINT UDM_GETRANGE32 = 0x470; // int* lower, int* upper
inline constexpr UINT UDM_SETPOS32 = 0x471;
// Reads the buddy's text; BOOL* in lParam: set to true when that is no number in the range.
inline constexpr UINT UDM_GETPOS32 = 0x472;

} // namespace platform
