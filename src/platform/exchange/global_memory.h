// Blocks of memory with a size and a handle, in which programs exchange data.
#pragma once

#include "platform/system/types.h"

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

inline constexpr UINT GMEM_MOVEABLE = 0x2;
inline constexpr UINT GMEM_ZEROINIT = 0x40; // has no effect, because blocks are always cleared
inline constexpr UINT GHND = GMEM_MOVEABLE | GMEM_ZEROINIT;

HGLOBAL GlobalAlloc(UINT flags, size_t size);
HGLOBAL GlobalFree(HGLOBAL block); // returns 0 on success
void* GlobalLock(HGLOBAL block);   // the address is valid until the block is freed or its size changes
BOOL GlobalUnlock(HGLOBAL block);
size_t GlobalSize(HGLOBAL block);

HGLOBAL GlobalFromBytes(std::span<const std::byte> bytes);
HGLOBAL GlobalFromText(std::u16string_view text); // includes a terminator
// These write and read the content of CF_HDROP.
HGLOBAL GlobalFromFiles(std::span<const std::u16string> files);
std::vector<std::u16string> FilesFromGlobal(HGLOBAL block);

} // namespace platform
