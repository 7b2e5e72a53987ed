/*
 * Computes digests with Crypto++ and writes them as lower-case hexadecimal text. MD5 also works in
 * pieces: Md5Update collects bytes into blocks of 64 and passes each full one to Md5Transform, and
 * Md5Final pads the rest and takes the digest from the state.
 */
#include "base/digests.h"

#include <algorithm>
#include <cstring>

// Has to stand before md5.h, or Crypto++ does not offer MD5 in the namespace Weak used below.
#define CRYPTOPP_ENABLE_NAMESPACE_WEAK 1
#include <cryptopp/md5.h>
#include <cryptopp/ripemd.h>
#include <cryptopp/sha.h>

namespace client {

namespace {

template <class Digest> C_StringA ComputeHex(const void* bytes, size_t length)
{
    uint8_t digest[Digest::DIGESTSIZE];
    Digest().CalculateDigest(digest, static_cast<const uint8_t*>(bytes), length);
    // Two characters for each byte, 40 for SHA-1, without a terminator; hence the explicit length
    // below.
    char text[2 * sizeof digest];
    for (size_t i = 0; i < sizeof digest; ++i)
        HexByteLower(digest[i], text + 2 * i);
    return C_StringA(std::string_view(text, sizeof text));
}

} // namespace

C_StringA ComputeRipemd160Hex(int32_t length, const void* bytes)
{
    // A negative length counts as empty.
    return ComputeHex<CryptoPP::RIPEMD160>(bytes, static_cast<size_t>(std::max(length, 0)));
}

C_StringA ComputeSha1Hex(const C_StringA& text)
{
    return ComputeHex<CryptoPP::SHA1>(text.GetBytes().data(), text.GetBytes().size());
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
    // The copy lets the block start at any address.
    std::memcpy(words, block, sizeof words);
    CryptoPP::Weak::MD5::Transform(state, words);
}

void Md5Update(S_Md5Context& context, const void* bytes, size_t length)
{
    const auto* next = static_cast<const uint8_t*>(bytes);
    // The bit count also tells how full the buffer is: after 70 bytes, 6 are waiting.
    size_t filled = context.bitCount / 8 % context.buffer.size();
    context.bitCount += uint64_t{length} * 8;
    while (length > 0) {
        const size_t count = std::min(length, context.buffer.size() - filled);
        std::memcpy(context.buffer.data() + filled, next, count);
        next += count;
        length -= count;
        filled += count;
        if (filled == context.buffer.size()) {
            Md5Transform(context.state.data(), context.buffer.data());
            filled = 0;
        }
    }
}

void Md5Final(Md5Digest& digest, S_Md5Context& context)
{
    static constexpr uint8_t kPadding[64] = {0x80};
    // Saved first, because the padding below raises the count in the context.
    const uint64_t bitCount = context.bitCount;
    const size_t filled = bitCount / 8 % 64;
    // Pads until 8 bytes are left in a block: 10 waiting bytes get 46 more, while 60 get 60 and
    // run into a second block.
    Md5Update(context, kPadding, (filled < 56 ? 56 : 120) - filled);
    Md5Update(context, &bitCount, sizeof bitCount);
    std::memcpy(digest.data(), context.state.data(), digest.size());
    context = S_Md5Context{{}, 0, {}};
}

Md5Digest ComputeMd5(const void* bytes, size_t length)
{
    Md5Digest digest;
    CryptoPP::Weak::MD5().CalculateDigest(digest.data(), static_cast<const uint8_t*>(bytes), length);
    return digest;
}

} // namespace client
