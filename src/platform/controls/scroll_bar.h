// Scroll bars as separate windows: class "ScrollBar". SetScrollInfo and similar functions access them with SB_CTL.
#pragma once

#include "platform/window/scrolling.h"

namespace platform {

inline constexpr DWORD SBS_HORZ = 0;
inline constexpr DWORD SBS_VERT = 1;

inline constexpr UINT SBM_SETPOS = 0xE0; // position, redraw; returns the previous position
inline constexpr UINT SBM_GETPOS = 0xE1;
inline constexpr UINT SBM_SETRANGE = 0xE2;
inline constexpr UINT SBM_GETRANGE = 0xE3; // int* minimum, int* maximum
inline constexpr UINT SBM_ENABLE_ARROWS = 0xE4;
inline constexpr UINT SBM_SETSCROLLINFO = 0xE9; // redraw, SCROLLINFO*; returns the position
inline constexpr UINT SBM_GETSCROLLINFO = 0xEA; // SCROLLINFO* in lParam

} // namespace platform
