/*
 * Builds a complete archive with one entry in memory. Pack first chooses between compressed and
 * original bytes, since both headers need the method and packed size. Then the local header, name,
 * data, directory entry, name again and end record are appended in this order through ZipWriter.
 * The offsets in the last two structures follow from that order, so it cannot change alone.
 */
#include "base/packing/zip_writer.h"

#include "base/packing/zip_format.h"
#include "base/packing/zip_methods.h"
#include "base/text/multi_string.h"

#include <memory>
#include <new>

#include <zlib.h>

namespace client {

namespace {

// The bytes belong either to the caller, whose data must then outlive this object, or to the
// buffer. Moving the object keeps the pointer valid because the buffer stays where it is on the
// heap.
struct Packed
{
    uint32_t method = kZipStored;
    const void* bytes = nullptr;
    uint32_t size = 0;
    bool isText = false;
    std::unique_ptr<uint8_t[]> buffer;
};

// Data that packing does not make smaller is stored as it is.
Packed Pack(const void* data, uint32_t size)
{
    constexpr int kLevel = 3;
    constexpr int kMemory = 8;
    Packed packed{kZipStored, data, size, false, nullptr};
    if (size == 0)
        return packed;
    z_stream stream{};
    // Negative window bits leave out the zlib header and trailer, which archives do not contain.
    if (deflateInit2(&stream, kLevel, Z_DEFLATED, -MAX_WBITS, kMemory, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
    constexpr uint32_t kSmallestBlock = 16; // lets the library examine even a single byte and class it as text or not
    packed.buffer = std::make_unique_for_overwrite<uint8_t[]>(size_t{size} + kSmallestBlock);
    stream.next_in = static_cast<Bytef*>(const_cast<void*>(data));
    stream.avail_in = size;
    stream.next_out = packed.buffer.get();
    stream.avail_out = size + kSmallestBlock;
    // If the output does not fit, deflate does not return Z_STREAM_END and the data stays stored.
    // The same happens when both sizes are equal.
    if (deflate(&stream, Z_FINISH) == Z_STREAM_END && stream.total_out < size) {
        packed.method = kZipDeflated;
        packed.bytes = packed.buffer.get();
        packed.size = static_cast<uint32_t>(stream.total_out);
    }
    packed.isText = stream.data_type == Z_TEXT;
    deflateEnd(&stream);
    return packed;
}

class ZipWriter
{
public:
    explicit ZipWriter(C_StringA& target)
        : mTarget(target)
    {
    }

    // Appends the low byte first and ignores the bits above 16, which lets Word pass its whole
    // value for the lower half.
    ZipWriter& Half(uint32_t value)
    {
        const uint8_t bytes[] = {static_cast<uint8_t>(value), static_cast<uint8_t>(value >> 8)};
        return Bytes(bytes, sizeof bytes);
    }
    ZipWriter& Word(uint32_t value) { return Half(value).Half(value >> 16); }
    ZipWriter& Bytes(const void* bytes, uint32_t size)
    {
        mTarget.AppendBytes(bytes, static_cast<int32_t>(size));
        return *this;
    }

private:
    C_StringA& mTarget;
};

} // namespace

void CreateZipFromBuffer(C_StringA& result, const char* name, const void* data, int32_t size)
{
    constexpr uint32_t kMadeBy = 0x0B17;
    constexpr uint32_t kAttributes = 0x01A40000;
    const C_StringA entryName(name);
    const auto nameSize = static_cast<uint32_t>(entryName.GetLength());
    const Packed packed = Pack(data, static_cast<uint32_t>(size));
    // The checksum covers the original bytes, not the packed ones. For an empty block the data
    // pointer is not used.
    const auto crc =
        static_cast<uint32_t>(size ? crc32_z(0, static_cast<const Bytef*>(data), static_cast<size_t>(size)) : 0);

    // Without the flag, readers take the name for text in their own code page.
    const bool isUtf8 = DiffersAsUtf8(entryName.GetDataBytes(), entryName.GetByteLength());
    // The local header and the directory entry share these fields.
    const auto describe = [&](ZipWriter& writer) {
        // The version a reader needs: 10 for stored data, 20 for Deflate.
        writer.Half(packed.method == kZipStored ? 10 : 20).Half(isUtf8 ? kZipUtf8Name : 0);
        writer.Half(packed.method)
            .Word(0 /* time and date */)
            .Word(crc)
            .Word(packed.size)
            .Word(static_cast<uint32_t>(size));
        writer.Half(nameSize).Half(0 /* extra field */);
    };
    // The archive grows in a local string, so an exception leaves the caller's result as it was.
    C_StringA archive;
    // The name is counted twice because it follows both headers. A 5-byte name and 100 packed
    // bytes make 100 + 10 + 98 = 208 bytes, plus the spare one.
    archive.Reserve(CheckSizeFitsInt(int64_t{packed.size} + 2 * int64_t{nameSize} +
                                     int64_t{kZipLocalSize + kZipEntrySize + kZipEndSize} + 1));
    ZipWriter writer(archive);
    writer.Word(kZipLocalSignature);
    describe(writer);
    writer.Bytes(entryName.GetText(), nameSize).Bytes(packed.bytes, packed.size);
    writer.Word(kZipEntrySignature).Half(kMadeBy);
    describe(writer);
    // The offset is 0 because the local header is the first thing in the archive.
    writer.Half(0 /* comment */).Half(0 /* disk */).Half(packed.isText).Word(kAttributes).Word(0 /* offset */);
    writer.Bytes(entryName.GetText(), nameSize);
    // The directory's size and then its offset. For a 5-byte name and 100 packed bytes these are
    // 51 and 135, so this record starts at 186.
    writer.Word(kZipEndSignature).Half(0).Half(0).Half(1).Half(1).Word(static_cast<uint32_t>(kZipEntrySize) + nameSize);
    writer.Word(static_cast<uint32_t>(kZipLocalSize) + nameSize + packed.size).Half(0);
    result = std::move(archive);
}

} // namespace client
