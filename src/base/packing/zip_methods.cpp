/*
 * Unpacks an archive member by finding its method number in a table and calling the function
 * listed there. These functions share one signature, append to the caller's output and return
 * false on failure. zlib handles plain Deflate; when it reports bad data, the output is started
 * afresh and the member is unpacked again by InflateByHand. Comparing the checksum is left to the
 * caller.
 */
#include "base/packing/zip_methods.h"

#include <algorithm>
#include <cstring>

#include <zlib.h>

namespace client {

namespace {

bool CopyStored(const S_ZipMember& member, C_ZipOutput& output)
{
    // The room may be smaller than the rest, so each round copies what fits, reports it with Added
    // and asks again.
    for (auto rest = member.packed; !rest.empty();) {
        const auto room = output.GetRoom();
        if (room.empty())
            return false;
        const size_t count = std::min(room.size(), rest.size());
        std::memcpy(room.data(), rest.data(), count);
        output.Added(count);
        rest = rest.subspan(count);
    }
    return true;
}

// Returns the zlib code that ended the loop. When the input stops too early, inflate can make no
// more progress and returns Z_BUF_ERROR, so the loop ends there too.
int RunInflate(z_stream& stream, C_ZipOutput& output)
{
    // The output is unpacked in pieces that are still in the processor's cache when their checksum is calculated.
    constexpr size_t kPiece = 0x40000;
    int result = Z_OK;
    while (result == Z_OK) {
        const auto room = output.GetRoom();
        const size_t size = std::min(room.size(), kPiece);
        if (size == 0)
            return Z_MEM_ERROR;
        stream.next_out = room.data();
        stream.avail_out = static_cast<uInt>(size);
        result = inflate(&stream, Z_NO_FLUSH);
        output.Added(size - stream.avail_out);
        // Called for its work on the new piece; the result is not needed yet.
        output.GetCrc();
    }
    return result;
}

bool Inflate(const S_ZipMember& member, C_ZipOutput& output)
{
    z_stream stream{};
    // Negative window bits select raw Deflate data, as archives store it without a zlib header.
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK)
        return false;
    stream.next_in = const_cast<Bytef*>(member.packed.data());
    stream.avail_in = static_cast<uInt>(member.packed.size());
    const int result = RunInflate(stream, output);
    inflateEnd(&stream);
    // Only bad data is worth a second attempt. Missing input or a lack of room fails at once.
    if (result != Z_DATA_ERROR)
        return result == Z_STREAM_END;
    // The library refuses blocks that declare the two unused distance codes, but some packers write them.
    output = C_ZipOutput(member.size, member.packed.size());
    return InflateByHand(member, output);
}

struct Method
{
    uint32_t number;
    bool (*unpack)(const S_ZipMember&, C_ZipOutput&);
};

// A method that is missing here counts as unknown, both for IsZipMethodKnown and for unpacking.
constexpr Method kMethods[] = {
    {kZipStored, CopyStored}, {kZipShrunk, Unshrink},         {kZipImploded, Explode},
    {kZipDeflated, Inflate},  {kZipDeflate64, InflateByHand},
};

const Method* FindMethod(uint32_t number)
{
    const auto* found = std::ranges::find(kMethods, number, &Method::number);
    return found == std::end(kMethods) ? nullptr : found;
}

} // namespace

bool IsZipMethodKnown(uint32_t method)
{
    return FindMethod(method) != nullptr;
}

bool UnpackZipMember(const S_ZipMember& member, C_ZipOutput& output)
{
    const Method* method = FindMethod(member.method);
    return method && method->unpack(member, output);
}

} // namespace client
