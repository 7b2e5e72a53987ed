#include "comm/package_decoder.h"

#include "base/zip_reader.h"

namespace client {

std::optional<C_Buffer> DecodePacketLZ(std::span<const uint8_t> source, int32_t size)
{
    constexpr size_t kShortestCopy = 3;
    constexpr int32_t kSlack = 256; // servers may send a little more than they announce
    // A reference of two bytes gives at most 18, so a far larger size is a lie.
    if (size < 0 || size > kLargestPackage || static_cast<uint64_t>(size) / 9 > source.size() + 1)
        return std::nullopt;
    C_StringA decoded = C_StringA::Sized(size + kSlack);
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
            // Byte by byte: an overlapping copy repeats what it has just written.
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
    if (!archive.Open(source) || !(archive.name == "0") || archive.data.GetByteLength() != size)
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

} // namespace client
