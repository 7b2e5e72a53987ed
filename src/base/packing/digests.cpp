/*
 * Computes RIPEMD-160 and MD5 on top of the block transforms of Crypto++. For RIPEMD-160 the whole
 * blocks of 64 bytes are transformed here, and Ripemd160Final pads and adds the rest. MD5 is
 * available in one call or in pieces, where the context carries the state, the bit count and the
 * unfinished block from one Md5Update to the next.
 */
#include "base/packing/digests.h"

#include "base/records/buffer.h"

#include <algorithm>
#include <cstring>

// Opens the namespace Weak, in which Crypto++ keeps MD5; it has no effect behind the include.
#define CRYPTOPP_ENABLE_NAMESPACE_WEAK 1
#include <cryptopp/md5.h>
#include <cryptopp/ripemd.h>

namespace client {

namespace {

C_StringA HexText(std::span<const uint8_t> digest)
{
    C_StringA text;
    // The digits go straight into the text's own buffer, 40 for a digest of 20 bytes.
    char* next = text.GetFillBuffer(static_cast<int32_t>(2 * digest.size()));
    for (const uint8_t byte : digest) {
        HexByteLower(byte, next);
        next += 2;
    }
    return text;
}

} // namespace

void Ripemd160Transform(uint32_t* state, const uint32_t* words)
{
    CryptoPP::RIPEMD160::Transform(state, words);
}

void Ripemd160Final(const uint8_t* rest, uint32_t* state, uint32_t lengthLow, uint32_t lengthHigh)
{
    constexpr size_t kBlock = 16;
    const size_t filled = lengthLow % 64;
    // Room for two blocks, zeroed, so the padding between the marker byte and the length is
    // already there.
    std::array<uint32_t, 2 * kBlock> words{};
    auto* bytes = reinterpret_cast<uint8_t*>(words.data());
    std::copy_n(rest, filled, bytes);
    // The marker and the 8 length bytes must fit behind the rest: with 55 bytes one block is
    // enough, with 56 a second one is needed.
    bytes[filled] = 0x80;
    // The last block ends with the length of the content in bits.
    const size_t end = filled < 56 ? kBlock : 2 * kBlock;
    // Bytes become bits by a shift of 3, and the top three bits move to the upper word: 0x20000000
    // bytes give low 0 and high 1.
    words[end - 2] = lengthLow << 3;
    words[end - 1] = lengthHigh << 3 | lengthLow >> 29;
    for (size_t at = 0; at < end; at += kBlock)
        Ripemd160Transform(state, &words[at]);
}

C_StringA ComputeRipemd160Hex(int32_t length, const void* bytes)
{
    std::array<uint32_t, 5> state{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
    std::array<uint32_t, 16> words;
    std::span rest(static_cast<const uint8_t*>(bytes), static_cast<size_t>(std::max(length, 0)));
    for (; rest.size() >= sizeof words; rest = rest.subspan(sizeof words)) {
        // Copied because the bytes may not be aligned for 32-bit words. They are taken in memory
        // order, which fits the algorithm on a little-endian machine.
        std::memcpy(words.data(), rest.data(), sizeof words);
        Ripemd160Transform(state.data(), words.data());
    }
    // Gets the whole length, not that of the rest: both the fill of the last block and the bit
    // count come from it.
    Ripemd160Final(rest.data(), state.data(), static_cast<uint32_t>(std::max(length, 0)), 0);
    return HexText({reinterpret_cast<const uint8_t*>(state.data()), sizeof state});
}

C_StringA ComputeContentDigest(const C_Buffer& content)
{
    return ComputeRipemd160Hex(content.GetDataLength(), content.GetData());
}

void HexByteLower(uint8_t byte, char* twoCharacters)
{
    static constexpr char kDigits[] = "0123456789abcdef";
    twoCharacters[0] = kDigits[byte >> 4];
    twoCharacters[1] = kDigits[byte & 15];
}

void Md5Transform(uint32_t* state, const uint8_t* block)
{
    uint32_t words[16];
    std::memcpy(words, block, sizeof words);
    CryptoPP::Weak::MD5::Transform(state, words);
}

void Md5Update(S_Md5Context& context, const void* bytes, size_t length)
{
    const auto* next = static_cast<const uint8_t*>(bytes);
    // No separate fill counter exists, so bitCount must change only together with the buffer.
    size_t filled = context.bitCount / 8 % context.buffer.size();
    context.bitCount += uint64_t{length} * 8;
    while (length > 0) {
        const size_t count = std::min(length, context.buffer.size() - filled);
        std::memcpy(context.buffer.data() + filled, next, count);
        next += count;
        length -= count;
        filled += count;
        if (filled == context.buffer.size()) {
            // A block is transformed as soon as it is full, so fewer than 64 bytes wait between
            // calls.
            Md5Transform(context.state.data(), context.buffer.data());
            filled = 0;
        }
    }
}

void Md5Final(Md5Digest& digest, S_Md5Context& context)
{
    static constexpr uint8_t kPadding[64] = {0x80};
    const uint64_t bitCount = context.bitCount;
    const size_t filled = bitCount / 8 % 64;
    // Between 1 and 64 bytes: 55 waiting bytes need one, 56 need the whole table.
    Md5Update(context, kPadding, (filled < 56 ? 56 : 120) - filled);
    // These 8 bytes complete the last block, so the state is final afterwards.
    Md5Update(context, &bitCount, sizeof bitCount);
    std::memcpy(digest.data(), context.state.data(), digest.size());
    // The state becomes zeros, not the starting values; another digest needs a new context.
    context = S_Md5Context{{}, 0, {}};
}

Md5Digest ComputeMd5(const void* bytes, size_t length)
{
    Md5Digest digest;
    CryptoPP::Weak::MD5().CalculateDigest(digest.data(), static_cast<const uint8_t*>(bytes), length);
    return digest;
}

} // namespace client
