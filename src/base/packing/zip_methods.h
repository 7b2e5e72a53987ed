// The compression methods of archives.
#pragma once

#include "base/packing/zip_bits.h"

namespace client {

struct S_ZipMember
{
    uint32_t method;
    uint32_t flags;
    std::span<const uint8_t> packed;
    uint32_t size; // as the archive announces it; only one old method relies on it
};

bool IsZipMethodKnown(uint32_t method);

// Returns false when the method does not understand the bytes, when bytes are missing, or when the output is too large.
bool UnpackZipMember(const S_ZipMember& member, C_ZipOutput& output);

// These methods are implemented here. The library does not know them, or refuses what some packers write.
bool InflateByHand(const S_ZipMember& member, C_ZipOutput& output); // Deflate and Deflate64
bool Unshrink(const S_ZipMember& member, C_ZipOutput& output);
bool Explode(const S_ZipMember& member, C_ZipOutput& output);

inline constexpr uint32_t kZipStored = 0;
inline constexpr uint32_t kZipShrunk = 1;
inline constexpr uint32_t kZipImploded = 6;
inline constexpr uint32_t kZipDeflated = 8;
inline constexpr uint32_t kZipDeflate64 = 9;

} // namespace client
