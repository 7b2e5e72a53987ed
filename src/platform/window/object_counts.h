// How many drawing objects and windows live: reports show it, since a program that forgets them slows down.
#pragma once

#include "platform/system/types.h"

namespace platform {

inline constexpr DWORD GR_GDIOBJECTS = 0;
inline constexpr DWORD GR_USEROBJECTS = 1;

// Of this process, whatever handle is given. Takes no lock: a crash report may ask.
DWORD GetGuiResources(HANDLE process, DWORD kind);

} // namespace platform
