// The compression methods of archives.
#pragma once

#include "base/packing/zip_bits.h"

namespace client {

struct S_ZipMember
{
    uint32_t method;
    uint32_t flags;
    std::span<const uint8_t> packed;
    uint32_t size; // as announced; only one old method relies on it
};

bool IsZipMethodKnown(uint32_t method);

// False for bytes that the method does not understand, too few of them, or more output than allowed.
bool UnpackZipMember(const S_ZipMember& member, C_ZipOutput& output);

// The ones that no library knows.
bool InflateByHand(const S_ZipMember& member, C_ZipOutput& output); // deflate, and deflate64 with its larger window
bool Unshrink(const S_ZipMember& member, C_ZipOutput& output);
bool Explode(const S_ZipMember& member, C_ZipOutput& output);

inline constexpr uint32_t kZipStored = 0;
inline constexpr uint32_t kZipShrunk = 1;
inline constexpr uint32_t kZipImploded = 6;
inline constexpr uint32_t kZipDeflated = 8;
inline constexpr uint32_t kZipDeflate64 = 9;

} // namespace client
