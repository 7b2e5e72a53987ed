// The RC4 stream cipher. Encrypting and decrypting are the same; a copy goes on from where the original stands.
#pragma once

#include "base/client.h"

#include <span>

namespace client {

class Rc4
{
public:
    void SetKey(std::span<const uint8_t> key); // and back to the start of the stream; an empty key changes nothing
    void Apply(void* bytes, int64_t length);   // in place

private:
    uint8_t mState[256] = {};
    uint8_t mI = 0;
    uint8_t mJ = 0;
};

} // namespace client
