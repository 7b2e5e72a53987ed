#include "comm/package_decoder.h"

#include "comm/channel_cipher.h"

#include "base/packing/zip_reader.h"

#include <cstring>

namespace client {

std::optional<C_Buffer> DecodePacketLZ(std::span<const uint8_t> source, int32_t size)
{
    constexpr size_t kShortestCopy = 3;
    constexpr int32_t kSlack = 256; // servers may send a little more than they announce
    // A back reference of two bytes yields at most 18 bytes, so a far larger size can't be true.
    if (size < 0 || size > kLargestPackage || static_cast<uint64_t>(size) / 9 > source.size() + 1)
        return std::nullopt;
    C_StringA decoded = C_Buffer::CreateWithCapacity(size + kSlack, size);
    auto* const target = reinterpret_cast<uint8_t*>(decoded.GetBytesForWrite());
    const auto room = static_cast<size_t>(size + kSlack);
    size_t written = 0;
    size_t read = 0;
    while (read + 2 <= source.size()) {
        unsigned flags = source[read] | static_cast<unsigned>(source[read + 1]) << 8;
        read += 2;
        for (int item = 0; item < 16 && read < source.size(); ++item, flags >>= 1) {
            if (!(flags & 1)) {
                if (written == room)
                    return std::nullopt;
                target[written++] = source[read++];
                continue;
            }
            if (read + 2 > source.size())
                return std::nullopt;
            const size_t distance = (source[read] >> 4) * 256u + source[read + 1];
            const size_t length = (source[read] & 0x0Fu) + kShortestCopy;
            read += 2;
            if (distance == 0 || distance > written || length > room - written)
                return std::nullopt;
            // Copied byte by byte, because an overlapping copy repeats what it has just written.
            for (size_t i = 0; i < length; ++i, ++written)
                target[written] = target[written - distance];
        }
    }
    if (written < static_cast<size_t>(size))
        return std::nullopt;
    return C_Buffer::FromBytes(target, size);
}

std::optional<C_Buffer> UnzipPacket(std::span<const uint8_t> source, int32_t size)
{
    C_ZipReader archive;
    if (size < 0 || !archive.Open(source) || !(archive.name == "0") || archive.data.GetByteLength() < size)
        return std::nullopt;
    return C_Buffer::FromBytes(archive.data.GetDataBytes(), size);
}

C_Buffer UnpackPackage(uint8_t kind, std::span<const uint8_t> payload, int32_t size)
{
    switch (kind) {
    case S_PackageFlag::kPlain: return C_Buffer::FromBytes(payload.data(), static_cast<int32_t>(payload.size()));
    case S_PackageFlag::kLz:
    case S_PackageFlag::kLzCounted: return DecodePacketLZ(payload, size).value_or(C_Buffer());
    case S_PackageFlag::kZip: return UnzipPacket(payload, size).value_or(C_Buffer());
    default: return C_Buffer();
    }
}

// --- HTTP -----------------------------------------------------------------------------------------------------------

namespace {

constexpr size_t kReplyHead = 5;

int32_t Int32At(std::span<const uint8_t> bytes, size_t position)
{
    int32_t value;
    std::memcpy(&value, bytes.data() + position, sizeof value);
    return value;
}

} // namespace

int64_t HttpReplySize(std::span<const uint8_t> reply)
{
    if (reply.size() < kReplyHead)
        return kReplyHead;
    const int32_t length = Int32At(reply, 1);
    if (length < 0 || length > kLargestPackage)
        return -1;
    return int64_t{kReplyHead} + length + (reply[0] == S_PackageFlag::kLz ? 4 : 0);
}

I_Transport::S_Received DecodeHttpReply(std::span<uint8_t> reply, bool withCounter, C_RC4Crypt& cipher)
{
    I_Transport::S_Received received;
    const int64_t whole = HttpReplySize(reply);
    if (whole < 0 || reply.size() < kReplyHead || reply.size() < static_cast<size_t>(whole))
        return received;
    const S_PackageFlag flag(reply[0]);
    const auto length = static_cast<size_t>(Int32At(reply, 1));
    received.bytesOnWire = static_cast<int32_t>(whole);
    received.serverEnded = length == 0;

    std::span<uint8_t> content = reply.subspan(kReplyHead, length);
    if (withCounter) {
        if (content.size() < 4)
            return received;
        received.counter = Int32At(content, 0);
        content = content.subspan(4);
    }
    int32_t size = -1;
    if (reply[0] == S_PackageFlag::kLz) {
        size = Int32At(reply, kReplyHead + length);
    } else if (flag.kind >= S_PackageFlag::kZip) {
        if (content.size() < 4)
            return received;
        size = Int32At(content, content.size() - 4);
        content = content.first(content.size() - 4);
    }
    if (flag.isEncrypted && !cipher.IsKeyed() && !cipher.UseChannelKey())
        return received;
    if (flag.kind != S_PackageFlag::kLz)
        cipher.Apply(content);
    received.package = UnpackPackage(flag.kind, content, size);
    received.size = received.package.GetDataLength();
    return received;
}

} // namespace client
