/*
 * Mixes a table of 256 bytes with the key, then draws a key stream from it and combines that with
 * the data by XOR.
 */
#include "base/packing/rc4.h"

#include <numeric>
#include <utility>

namespace client {

void Rc4::SetKey(std::span<const uint8_t> key)
{
    if (key.empty())
        return;
    std::iota(std::begin(mState), std::end(mState), uint8_t{0});
    mI = mJ = 0;
    uint8_t j = 0;
    for (size_t i = 0; i < 256; ++i) {
        // A short key repeats; sums wrap at 256.
        j = static_cast<uint8_t>(j + mState[i] + key[i % key.size()]);
        std::swap(mState[i], mState[j]);
    }
}

void Rc4::Apply(void* bytes, int64_t length)
{
    uint8_t i = mI;
    uint8_t j = mJ;
    for (auto *byte = static_cast<uint8_t*>(bytes), *end = byte + length; byte < end; ++byte) {
        const uint8_t a = mState[++i];
        const uint8_t b = mState[j = static_cast<uint8_t>(j + a)];
        mState[i] = b;
        mState[j] = a;
        *byte ^= mState[static_cast<uint8_t>(a + b)];
    }
    // Stored so that the next call continues the stream: two calls in a row give the same bytes as
    // one.
    mI = i;
    mJ = j;
}

} // namespace client
