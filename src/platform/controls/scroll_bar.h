// Scroll bars as separate windows: class "ScrollBar". SetScrollInfo and similar functions access them with SB_CTL.
#pragma once

#include "platform/window/scrolling.h"

namespace platform {

inline constexpr DWORD SBS_VERT = 1;

inline constexpr UINT SBM_GETPOS = 0xE1;
inline constexpr UINT SBM_SETSCROLLINFO = 0xE9; // redraw, SCROLLINFO*; returns the position
inline constexpr UINT SBM_GETSCROLLINFO = 0xEA; // SCROLLINFO* in lParam

} // namespace platform
