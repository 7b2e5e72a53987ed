// How a package of the client begins, and how long it may be.
#pragma once

#include "base/records/buffer.h"

namespace client {

// In place of the start byte, just before sending.
inline constexpr uint8_t kRecords = 1;
inline constexpr uint8_t kWrapper = 0; // two packages inside: what was collected, then the events

// The head of a record that no form sends.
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

// Neither side sends more at once; a greater length is a broken package.
inline constexpr int32_t kLargestPackage = 256 << 20;
// Of one value, which leaves room for what travels with it.
inline constexpr int32_t kLargestContent = 255 << 20;

} // namespace client
