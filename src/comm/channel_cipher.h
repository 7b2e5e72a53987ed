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

    // In place; nothing while there is no key. Encrypting and decrypting are the same.
    void Apply(std::span<uint8_t> bytes) const;
    // The same for a package in pieces: this copy goes on from where it stands.
    void ApplyOn(std::span<uint8_t> bytes);

    // The key that the server wrapped for this session, as Base64. Without the deployment's channel key it cannot be
    // unwrapped, and the server's packages stay unreadable.
    void SetSessionKey(const C_StringA& text);

    // For a package that came encrypted before any session key: the key that both sides have from the start. False when
    // this deployment has none.
    bool UseChannelKey();

private:
    void SetKey(const C_StringA& key);

    bool mbKeyed = false;
    Rc4 mSession;
};

} // namespace client
