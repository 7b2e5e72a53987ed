// Memory that several processes of the user share by name, and files mapped into memory.
#pragma once

#include "platform/system/types.h"

#include <cstddef>

namespace platform {

inline constexpr DWORD PAGE_READONLY = 2;
inline constexpr DWORD PAGE_READWRITE = 4;
inline constexpr DWORD FILE_MAP_WRITE = 2;
inline constexpr DWORD FILE_MAP_READ = 4;
inline constexpr DWORD FILE_MAP_ALL_ACCESS = 0xF001F;

// INVALID_HANDLE_VALUE gives a block of zeros, a file's handle maps the file. A name that exists already opens that
// block and sets the last error to 183. A block vanishes with its last handle and view in any process.
HANDLE CreateFileMapping(HANDLE file, void* security, DWORD protection, DWORD sizeHigh, DWORD sizeLow,
                         const WCHAR* name);
// Returns 0 when there is no such block.
HANDLE OpenFileMapping(DWORD access, BOOL inherit, const WCHAR* name);
// A size of 0 means all from the offset on. A view outlives its mapping's handle.
void* MapViewOfFile(HANDLE mapping, DWORD access, DWORD offsetHigh, DWORD offsetLow, size_t size);
BOOL UnmapViewOfFile(const void* view);

} // namespace platform
