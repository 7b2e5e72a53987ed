// The marks at the beginning of a client package, and the size limits of packages.
#pragma once

#include "base/records/buffer.h"

namespace client {

// The two marks replace the start byte just before sending.
inline constexpr uint8_t kRecords = 1;
inline constexpr uint8_t kWrapper = 0; // contains two packages: collected reports, then the events

// Writes the head of a record that comes from no form.
inline void WriteHead(C_Buffer& buffer, int32_t code)
{
    buffer.WriteInt32(0);
    buffer.WriteInt32(0);
    buffer.WriteInt16(code);
}

inline bool IsEmptyPackage(const C_Buffer& buffer)
{
    constexpr int32_t kHeaderAndStartByte = 9;
    return buffer.GetDataLength() <= kHeaderAndStartByte;
}

inline constexpr int32_t kFirstCountedVersion = 190;

// The limit of both sides; a greater length is taken for a broken package.
inline constexpr int32_t kLargestPackage = 256 << 20;
// The limit of a single value, which leaves room for the rest of the package.
inline constexpr int32_t kLargestContent = 255 << 20;

} // namespace client
