// Signatures, sizes and flags of the structures in a ZIP archive, for its reader and its writer.
#pragma once

#include "base/client.h"

namespace client {

inline constexpr uint32_t kZipLocalSignature = 0x04034B50;
inline constexpr uint32_t kZipEntrySignature = 0x02014B50; // an entry of the central directory
inline constexpr uint32_t kZipEndSignature = 0x06054B50;

// The sizes of the structures without the names and extra fields that follow them.
inline constexpr size_t kZipLocalSize = 30;
inline constexpr size_t kZipEntrySize = 46;
inline constexpr size_t kZipEndSize = 22;

inline constexpr uint32_t kZipEncrypted = 1;
inline constexpr uint32_t kZipSizesFollow = 8;
inline constexpr uint32_t kZipUtf8Name = 0x800;

} // namespace client
