// From the bytes of a server package, as any transport brings them, to the records in it.
#pragma once

#include "comm/package_marks.h"
#include "comm/transport.h"

#include <optional>
#include <span>

namespace client {

class C_RC4Crypt;

// The first byte of a package says how the rest was packed.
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

// Literals and back references in groups of 16. Nothing for a reference to before the start and for a stream that gives
// fewer than `size` bytes.
std::optional<C_Buffer> DecodePacketLZ(std::span<const uint8_t> source, int32_t size);
// An archive whose first member is named "0".
std::optional<C_Buffer> UnzipPacket(std::span<const uint8_t> source, int32_t size);

// Unpacks by kind; empty for unknown kinds and broken streams.
C_Buffer UnpackPackage(uint8_t kind, std::span<const uint8_t> payload, int32_t size);

// The body of an HTTP reply: [flag][int32 length][bytes], and the unpacked size behind them when the flag is exactly 1.
// How many bytes it must have, as far as the first five tell; -1 for a length that cannot be.
int64_t HttpReplySize(std::span<const uint8_t> reply);
// Here a key, once there is one, decides about decryption, not the flag; kind 1 is never encrypted. Bytes are decrypted
// in place.
I_Transport::S_Received DecodeHttpReply(std::span<uint8_t> reply, bool withCounter, C_RC4Crypt& cipher);

} // namespace client
