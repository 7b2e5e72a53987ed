// The RC4 stream cipher. Encrypting and decrypting are the same operation. A copy continues where the original stands.
#pragma once

#include "base/client.h"

#include <span>

namespace client {

class Rc4
{
public:
    void SetKey(std::span<const uint8_t> key); // also returns to the start of the stream; an empty key changes nothing
    void Apply(void* bytes, int64_t length);   // changes the bytes in place

private:
    uint8_t mState[256] = {};
    uint8_t mI = 0;
    uint8_t mJ = 0;
};

} // namespace client
