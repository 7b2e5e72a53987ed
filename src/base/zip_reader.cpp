/*
 * Reads a ZIP archive in memory that has exactly one member. Open works from the back: it finds
 * the end record, computes from it where the directory lies, reads the single directory entry and
 * follows that to the local header and the packed bytes. The name and the data are stored only
 * after unpacking and checksum have succeeded. Positions in the archive are reached through
 * Structure, which yields nothing when a structure does not fit.
 */
#include "base/zip_reader.h"

#include "base/zip_methods.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include <zlib.h>

namespace client {

namespace {

constexpr uint32_t kEndSignature = 0x06054B50;
constexpr uint32_t kEntrySignature = 0x02014B50;
constexpr uint32_t kLocalSignature = 0x04034B50;
constexpr size_t kEndSize = 22;
constexpr size_t kEntrySize = 46;
constexpr size_t kLocalSize = 30;
constexpr size_t kLongestName = 259;

// Numbers at fixed offsets of a structure that lies inside the archive.
class Structure
{
public:
    // The size is only the least that must be there; the view runs on to the end of the archive,
    // so that Behind can reach what follows a header. If it does not fit, the view stays empty.
    Structure(std::span<const uint8_t> archive, int64_t offset, size_t size)
    {
        if (offset >= 0 && static_cast<uint64_t>(offset) + size <= archive.size())
            mBytes = archive.subspan(static_cast<size_t>(offset));
    }

    bool Has(uint32_t signature) const { return !mBytes.empty() && Word(0) == signature; }
    // Numbers are little-endian: the bytes 50 4B give 0x4B50. There is no range check, so Has must
    // have succeeded before this or Word is used.
    uint32_t Half(size_t at) const { return mBytes[at] | static_cast<uint32_t>(mBytes[at + 1]) << 8; }
    uint32_t Word(size_t at) const { return Half(at) | Half(at + 2) << 16; }

    std::span<const uint8_t> Behind(size_t at, size_t size) const
    {
        return at + size <= mBytes.size() ? mBytes.subspan(at, size) : std::span<const uint8_t>();
    }

private:
    std::span<const uint8_t> mBytes;
};

std::optional<size_t> FindEnd(std::span<const uint8_t> archive)
{
    // The search runs backwards because a comment of any length may follow the record. The counter
    // is one more than the offset, so the unsigned loop can end at 0: with 100 bytes it starts at
    // 79, which tests offset 78.
    for (size_t from = archive.size() < kEndSize ? 0 : archive.size() - kEndSize + 1; from > 0; --from)
        if (Structure(archive, static_cast<int64_t>(from) - 1, kEndSize).Has(kEndSignature))
            return from - 1;
    return std::nullopt;
}

struct Entry
{
    uint32_t madeBy;
    uint32_t flags;
    uint32_t method;
    uint32_t crc;
    uint32_t compressedSize;
    uint32_t size;
    uint32_t externalAttributes;
    uint32_t localOffset;
    C_StringA name;
};

// Names from old hosts are in the code page of their console.
bool HasConsoleName(const Entry& entry)
{
    // The high byte is the host, the low byte the version: 0x0B32 gives host 11 and version 50,
    // whose names are converted.
    const uint32_t host = std::min(entry.madeBy >> 8, 31u);
    const uint32_t version = entry.madeBy & 0xFF;
    // This flag marks a UTF-8 name, which must not go through the code page conversion.
    if (entry.flags & 0x800)
        return false;
    const bool newer = version == 25 || version == 26 || version == 40;
    return (host == 0 && !(newer && entry.externalAttributes > 0xFFFF)) || host == 6 || (host == 11 && version == 50);
}

bool IsSupported(const Structure& header)
{
    const uint32_t needed = header.Half(6);
    const uint32_t method = header.Half(10);
    // The low byte of the needed version may be at most 21. Bit 0 of the flags means encryption,
    // which is refused.
    return (needed & 0xFF) <= 21 && needed >> 8 != 2 && !(header.Half(8) & 1) && IsZipMethodKnown(method);
}

// The only member of the directory; nothing when there are several or it is of a kind that cannot be read.
std::optional<Entry> ReadOnlyEntry(std::span<const uint8_t> archive, int64_t directory)
{
    const Structure header(archive, directory, kEntrySize);
    if (!header.Has(kEntrySignature) || !IsSupported(header))
        return std::nullopt;
    Entry entry{header.Half(4),  header.Half(8),  header.Half(10), header.Word(16), header.Word(20),
                header.Word(24), header.Word(38), header.Word(42), {}};
    // Longer names are cut to 259 bytes. If the name would reach past the archive, it is empty,
    // but the entry still counts.
    const auto name = header.Behind(kEntrySize, std::min<size_t>(header.Half(28), kLongestName));
    entry.name = C_StringA(std::string_view(reinterpret_cast<const char*>(name.data()), name.size()));
    if (HasConsoleName(entry))
        entry.name = ConsoleToAnsi(entry.name);
    return entry;
}

std::optional<C_StringA> Unpack(std::span<const uint8_t> archive, Entry entry, int64_t prefix)
{
    const Structure local(archive, entry.localOffset + prefix, kLocalSize);
    if (!local.Has(kLocalSignature))
        return std::nullopt;
    // With bit 3 set, checksum and sizes follow the data instead of standing in the local header,
    // so the directory's values are kept.
    if (!(entry.flags & 8)) {
        entry.crc = local.Word(14);
        entry.compressedSize = local.Word(18);
        entry.size = local.Word(22);
    }
    // Stored data is not compressed, so both sizes are the same.
    if (entry.method == 0)
        entry.size = entry.compressedSize;
    // The name and extra lengths come from the local header, as they may differ from those in the
    // directory. A name of 8 bytes without extra data puts the packed bytes at 38.
    const auto packed = local.Behind(kLocalSize + local.Half(26) + local.Half(28), entry.compressedSize);
    // Behind returns an empty span when the bytes do not fit, which shows here as a different
    // size.
    if (packed.size() != entry.compressedSize || entry.size > 0x7FFFFFFF)
        return std::nullopt;
    std::optional<C_StringA> data = UnpackZipMember(entry.method, entry.flags, packed, entry.size);
    if (!data)
        return std::nullopt;
    const auto bytes = data->GetBytes();
    return crc32_z(0, bytes.data(), bytes.size()) == entry.crc ? data : std::nullopt;
}

} // namespace

bool C_ZipReader::Open(std::span<const uint8_t> archive)
{
    *this = C_ZipReader();
    if (!Structure(archive, 0, 4).Has(kLocalSignature))
        return false;
    const std::optional<size_t> endOffset = FindEnd(archive);
    if (!endOffset)
        return false;
    const Structure end(archive, static_cast<int64_t>(*endOffset), kEndSize);
    const int64_t directorySize = end.Word(12);
    const int64_t directoryOffset = end.Word(16);
    // The directory ends where the end record starts, so this is how far the real positions lie
    // behind the recorded ones. With the record at 150 and a directory of 50 bytes recorded at 80,
    // the prefix is 20 and the directory is at 100.
    const int64_t prefix = static_cast<int64_t>(*endOffset) - directoryOffset - directorySize;
    if (prefix < 0 || end.Half(10) != 1)
        return false;
    // This is set before the member is read, so it remains even if unpacking fails.
    prefixBytes = static_cast<int32_t>(prefix);
    const std::optional<Entry> entry = ReadOnlyEntry(archive, directoryOffset + prefix);
    std::optional<C_StringA> unpacked = entry ? Unpack(archive, *entry, prefix) : std::nullopt;
    if (!unpacked)
        return false;
    name = entry->name;
    data = std::move(*unpacked);
    return true;
}

} // namespace client
