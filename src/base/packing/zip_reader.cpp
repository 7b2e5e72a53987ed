/*
 * Reads an archive with one member from the back to the front. Open finds the end record, computes
 * from it where the directory lies, checks the single entry there, and follows it to the local
 * header and the packed bytes. Each step takes its numbers through Structure, whose signature test
 * must succeed before fields are read. The member's name and data are handed out only after its
 * checksum has matched.
 */
#include "base/packing/zip_reader.h"

#include "base/packing/zip_format.h"
#include "base/packing/zip_methods.h"
#include "base/text/console_text.h"

#include <algorithm>
#include <optional>

namespace client {

namespace {

// Reads numbers at fixed offsets of a structure in the archive. A structure that does not fit into the archive counts
// as one without a signature.
class Structure
{
public:
    Structure(std::span<const uint8_t> archive, int64_t offset, size_t size)
    {
        // The view runs on to the end of the archive, not just over the fixed size, so that
        // GetPart can reach the name, extra fields and packed data behind the structure.
        if (offset >= 0 && static_cast<uint64_t>(offset) + size <= archive.size())
            mBytes = archive.subspan(static_cast<size_t>(offset));
    }

    bool Has(uint32_t signature) const { return !mBytes.empty() && Word(0) == signature; }
    // Numbers are little-endian: bytes 0x50 0x4B give 0x4B50. The offset is not checked, so call
    // this only after Has has returned true.
    uint32_t Half(size_t at) const { return mBytes[at] | static_cast<uint32_t>(mBytes[at + 1]) << 8; }
    uint32_t Word(size_t at) const { return Half(at) | Half(at + 2) << 16; }

    std::optional<std::span<const uint8_t>> GetPart(size_t at, size_t size) const
    {
        if (at + size > mBytes.size())
            return std::nullopt;
        return mBytes.subspan(at, size);
    }

private:
    std::span<const uint8_t> mBytes;
};

// Finds the last end record. The search runs backwards because a comment may follow the record.
std::optional<int64_t> FindEnd(std::span<const uint8_t> archive)
{
    // The position is signed, so an archive shorter than an end record starts below zero and is
    // not searched.
    for (auto at = static_cast<int64_t>(archive.size()) - int64_t{kZipEndSize}; at >= 0; --at)
        if (Structure(archive, at, kZipEndSize).Has(kZipEndSignature))
            return at;
    return std::nullopt;
}

bool IsSupported(const Structure& entry)
{
    constexpr uint32_t kNewestVersion = 21;
    constexpr uint32_t kHostWithQuestions = 2; // its members ask the user questions
    // The low byte is the version and the high byte the host: 0x0014 is version 20 for host 0 and
    // passes.
    const uint32_t needed = entry.Half(6);
    return (needed & 0xFF) <= kNewestVersion && needed >> 8 != kHostWithQuestions && !(entry.Half(8) & kZipEncrypted) &&
           IsZipMethodKnown(entry.Half(10));
}

// Decides whether the name is in the console's code page and needs conversion. The UTF-8 flag
// overrules the host. An entry made by 0x0B32 is host 11, version 50 and is converted; 0x0B17,
// which the writer of this program uses, is version 23 and is not.
bool HasConsoleName(const Structure& entry)
{
    constexpr uint32_t kFat = 0, kHpfs = 6, kNtfs = 11;
    const uint32_t host = std::min(entry.Half(4) >> 8, 31u);
    const uint32_t version = entry.Half(4) & 0xFF;
    if (entry.Half(8) & kZipUtf8Name)
        return false;
    const bool writesAnsi = version == 25 || version == 26 || version == 40;
    return (host == kFat && !(writesAnsi && entry.Word(38) > 0xFFFF)) || host == kHpfs ||
           (host == kNtfs && version == 50);
}

C_StringA ReadName(const Structure& entry)
{
    constexpr size_t kLongestName = 259;
    // The part can be taken without a test because FindOnlyEntry has already made sure that the
    // whole entry, name included, lies in the archive. Longer names are cut.
    const auto bytes = *entry.GetPart(kZipEntrySize, std::min<size_t>(entry.Half(28), kLongestName));
    const C_StringA name(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
    return HasConsoleName(entry) ? ConsoleToAnsi(name) : name;
}

// Returns the only entry of the directory, or nothing when it cannot be read.
std::optional<Structure> FindOnlyEntry(std::span<const uint8_t> archive, int64_t directory, uint32_t announced)
{
    const Structure entry(archive, directory, kZipEntrySize);
    if (announced > 1 || !entry.Has(kZipEntrySignature) || !IsSupported(entry))
        return std::nullopt;
    // Name, extra field and comment follow the fixed part. With an 8-byte name alone, the next
    // signature is expected at 46 + 8 = 54. It must exist, and must not start another entry,
    // whatever count was announced.
    const size_t size = kZipEntrySize + entry.Half(28) + entry.Half(30) + entry.Half(32);
    const auto next = entry.GetPart(size, 4);
    if (!next || Structure(*next, 0, 4).Has(kZipEntrySignature))
        return std::nullopt;
    return entry;
}

std::optional<C_StringA> Unpack(std::span<const uint8_t> archive, const Structure& entry, int64_t prefix)
{
    // Offsets in the archive do not count the bytes in front of it, so the prefix is added.
    const Structure local(archive, entry.Word(42) + prefix, kZipLocalSize);
    if (!local.Has(kZipLocalSignature))
        return std::nullopt;
    // A packer that writes a stream knows checksum and sizes only afterwards, so they are then in the directory entry.
    const bool isAnnounced = !(local.Half(6) & kZipSizesFollow);
    const uint32_t crc = isAnnounced ? local.Word(14) : entry.Word(16);
    const uint32_t packedSize = isAnnounced ? local.Word(18) : entry.Word(20);
    const uint32_t size = isAnnounced ? local.Word(22) : entry.Word(24);
    // The local header has its own name and extra field lengths, which may differ from those of
    // the directory entry.
    const auto packed = local.GetPart(kZipLocalSize + local.Half(26) + local.Half(28), packedSize);
    if (!packed)
        return std::nullopt;
    C_ZipOutput output(size, packedSize);
    if (!UnpackZipMember({local.Half(8), local.Half(6), *packed, size}, output) || output.GetCrc() != crc)
        return std::nullopt;
    return output.TakeData();
}

} // namespace

bool C_ZipReader::Open(std::span<const uint8_t> archive)
{
    *this = C_ZipReader();
    const std::optional<int64_t> endOffset =
        Structure(archive, 0, 4).Has(kZipLocalSignature) ? FindEnd(archive) : std::nullopt;
    if (!endOffset)
        return false;
    const Structure end(archive, *endOffset, kZipEndSize);
    const int64_t directory = end.Word(16);
    // The directory ends where the end record begins, so any difference is data in front. With the
    // record at 1100, a directory offset of 900 and a size of 100, the prefix is 100.
    const int64_t prefix = *endOffset - directory - end.Word(12);
    // A negative prefix means that the numbers contradict each other. A directory at 0 leaves no
    // space for a member before it.
    if (prefix < 0 || directory == 0)
        return false;
    prefixBytes = static_cast<int32_t>(prefix);
    const std::optional<Structure> entry = FindOnlyEntry(archive, directory + prefix, end.Half(10));
    std::optional<C_StringA> unpacked = entry ? Unpack(archive, *entry, prefix) : std::nullopt;
    if (!unpacked)
        return false;
    name = ReadName(*entry);
    data = std::move(*unpacked);
    return true;
}

} // namespace client
