// The cipher of the connection. Every package begins at the start of the keystream.
#pragma once

#include "base/packing/rc4.h"
#include "base/text/strings.h"

#include <span>

namespace client {

class C_RC4Crypt
{
public:
    bool IsKeyed() const { return mbKeyed; }

    // Encrypts or decrypts the bytes in place; both are the same operation. Without a key the bytes stay as they are.
    void Apply(std::span<uint8_t> bytes) const;
    // Does the same for a package in pieces: each call continues the keystream of this object.
    void ApplyOn(std::span<uint8_t> bytes);

    // The key that the server wrapped for this session, as Base64. Without the deployment's channel key it cannot be
    // unwrapped, and the server's packages stay unreadable.
    void SetSessionKey(const C_StringA& text);

    // Takes the key that both sides have from the start, for a package that came encrypted before any session key.
    // False when this deployment has none.
    bool UseChannelKey();

private:
    void SetKey(const C_StringA& key);

    bool mbKeyed = false;
    Rc4 mSession;
};

} // namespace client
