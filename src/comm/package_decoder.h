// Turns the bytes of a server package, as any transport brings them, into the records in it.
#pragma once

#include "comm/package_marks.h"
#include "comm/transport.h"

#include <optional>
#include <span>

namespace client {

class C_RC4Crypt;

// The first byte of a package tells how the rest is packed.
struct S_PackageFlag
{
    enum Kind : uint8_t { kPlain = 0, kLz = 1, kZip = 2, kLzCounted = 3 };
    static constexpr uint8_t kEncrypted = 0x80;

    explicit S_PackageFlag(uint8_t byte)
        : isEncrypted(byte & kEncrypted)
        , kind(byte & 0x7F)
    {
    }

    bool isEncrypted;
    uint8_t kind;
};

// Decodes literals and back references in groups of 16. Nothing for a reference to before the start, or for a stream
// that yields fewer than `size` bytes.
std::optional<C_Buffer> DecodePacketLZ(std::span<const uint8_t> source, int32_t size);
// Unpacks an archive whose first member is named "0".
std::optional<C_Buffer> UnzipPacket(std::span<const uint8_t> source, int32_t size);

// Unpacks by kind; empty for unknown kinds and broken data.
C_Buffer UnpackPackage(uint8_t kind, std::span<const uint8_t> payload, int32_t size);

// The size that the body of an HTTP reply must have, as far as its first five bytes tell; -1 for an impossible length.
// The body is [flag][int32 length][bytes], followed by the unpacked size when the flag is exactly 1.
int64_t HttpReplySize(std::span<const uint8_t> reply);
// Decodes a whole HTTP reply; its bytes are decrypted in place. Once there is a key, everything but kind 1 is
// decrypted, whatever the flag says.
I_Transport::S_Received DecodeHttpReply(std::span<uint8_t> reply, bool withCounter, C_RC4Crypt& cipher);

} // namespace client
