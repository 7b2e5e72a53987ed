// RIPEMD-160, MD5 and SHA-1.
#pragma once

#include "base/text/string_a.h"

#include <array>

namespace client {

class C_Buffer;

// Returns 40 lower-case hexadecimal characters. They serve as a fingerprint, so that contents can be compared without
// being kept or sent.
C_StringA ComputeRipemd160Hex(int32_t length, const void* bytes);
C_StringA ComputeContentDigest(const C_Buffer& content);         // includes the headers of its records
void Ripemd160Transform(uint32_t* state, const uint32_t* words); // state: 5 words; words: 16 words
// Takes the bytes behind the last whole block, and the length of the whole content.
void Ripemd160Final(const uint8_t* rest, uint32_t* state, uint32_t lengthLow, uint32_t lengthHigh);

void HexByteLower(uint8_t byte, char* twoCharacters);

using Md5Digest = std::array<uint8_t, 16>;

// The state of an MD5 digest whose bytes are added in pieces.
struct S_Md5Context
{
    std::array<uint32_t, 4> state{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
    uint64_t bitCount = 0;
    std::array<uint8_t, 64> buffer{};
};

void Md5Transform(uint32_t* state, const uint8_t* block); // 64 bytes
void Md5Update(S_Md5Context& context, const void* bytes, size_t length);
void Md5Final(Md5Digest& digest, S_Md5Context& context); // also clears the context

Md5Digest ComputeMd5(const void* bytes, size_t length);

} // namespace client
