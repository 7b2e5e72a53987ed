// Scroll bars as windows of their own: class "ScrollBar". SetScrollInfo and its relatives work on them with SB_CTL.
#pragma once

#include "platform/window/scrolling.h"

namespace platform {

inline constexpr DWORD SBS_HORZ = 0;
inline constexpr DWORD SBS_VERT = 1;

inline constexpr UINT SBM_SETPOS = 0xE0; // position, redraw; answers the former position
inline constexpr UINT SBM_GETPOS = 0xE1;
inline constexpr UINT SBM_SETRANGE = 0xE2;
inline constexpr UINT SBM_GETRANGE = 0xE3; // int* minimum, int* maximum
inline constexpr UINT SBM_ENABLE_ARROWS = 0xE4;
inline constexpr UINT SBM_SETSCROLLINFO = 0xE9; // redraw, SCROLLINFO*; answers the position
inline constexpr UINT SBM_GETSCROLLINFO = 0xEA; // SCROLLINFO* in lParam

} // namespace platform
