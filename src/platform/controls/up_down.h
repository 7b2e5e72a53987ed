// Two small arrows that count a number up and down in the window beside them: class "msctls_updown32".
#pragma once

#include "platform/window/messages.h"

namespace platform {

inline constexpr DWORD UDS_WRAP = 0x1;
inline constexpr DWORD UDS_SETBUDDYINT = 0x2; // writes the number into the buddy
inline constexpr DWORD UDS_ALIGNRIGHT = 0x4;  // takes its place from the buddy's right side
inline constexpr DWORD UDS_ALIGNLEFT = 0x8;
inline constexpr DWORD UDS_AUTOBUDDY = 0x10; // the buddy is the sibling that was created before
inline constexpr DWORD UDS_HORZ = 0x40;
inline constexpr DWORD UDS_NOTHOUSANDS = 0x80; // there never are any separators

// Positions and ranges have 32 bits and a sign. Only the user's steps are reported, by WM_VSCROLL or WM_HSCROLL.
inline constexpr UINT UDM_SETBUDDY = 0x469; // answers the former one
inline constexpr UINT UDM_GETBUDDY = 0x46A;
inline constexpr UINT UDM_SETRANGE32 = 0x46F;
inline constexpr UINT UDM_GETRANGE32 = 0x470; // int* lower, int* upper
inline constexpr UINT UDM_SETPOS32 = 0x471;
inline constexpr UINT UDM_GETPOS32 = 0x472; // reads the buddy's text; BOOL* in lParam: was that no number in range?
inline constexpr UINT UDM_SETPOS = UDM_SETPOS32;
inline constexpr UINT UDM_GETPOS = UDM_GETPOS32;

} // namespace platform
