// Counts the existing drawing objects and windows for reports, because a program that leaks them becomes slow.
#pragma once

#include "platform/system/types.h"

namespace platform {

inline constexpr DWORD GR_GDIOBJECTS = 0;
inline constexpr DWORD GR_USEROBJECTS = 1;

// Always counts the objects of this process. It takes no lock, because crash reports use it.
DWORD GetGuiResources(HANDLE process, DWORD kind);

} // namespace platform
