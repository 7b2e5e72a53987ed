// Scroll bars as separate windows: class "ScrollBar". SetScrollInfo and similar functions access them with SB_CTL.
#pragma once

#include "platform/window/scrolling.h"

namespace platform {

inline constexpr DWORD SBS_VERT = 1;

inline constexpr UINT SBM_GETPOS = 0xE1; // two more messages are in window/scrolling.h

} // namespace platform
