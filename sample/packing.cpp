/*
 * Packs bytes as LZ data or as a ZIP archive, and encrypts a session key and turns it into text.
 * PackLz goes through its input once and finds earlier occurrences by a hash of three bytes. The
 * functions share no state.
 */
#include "sample/packing.h"

#include "base/packing/rc4.h"
#include "base/packing/zip_writer.h"
#include "base/process/deployment.h"
#include "base/text/base64.h"

#include <algorithm>
#include <array>

namespace sample {

using namespace client;

namespace {

// A reference takes two bytes, so it pays from three bytes on. It has 4 bits for the length, as 18
// - 3 = 15, and 12 bits for the distance, up to 4095.
constexpr size_t kShortest = 3;
constexpr size_t kLongest = 18;
constexpr size_t kFarthest = 4095;

// earlier has to be less than at. The two ranges may overlap: in a run of equal bytes a match at
// distance 1 can be 18 long.
size_t MatchLength(std::span<const uint8_t> bytes, size_t at, size_t earlier)
{
    size_t length = 0;
    while (length < kLongest && at + length < bytes.size() && bytes[earlier + length] == bytes[at + length])
        ++length;
    return length;
}

} // namespace

std::vector<uint8_t> PackLz(std::span<const uint8_t> bytes)
{
    std::vector<uint8_t> packed;
    std::array<size_t, 1 << 16> places; // for each hash of three bytes: the last offset with that hash, plus one
    places.fill(0);
    size_t flags = 0;
    // 16 makes the first item open a group of flags; empty input opens none and gives an empty
    // result.
    unsigned items = 16;
    for (size_t at = 0; at < bytes.size(); ++items) {
        if (items == 16) {
            // Kept as an offset, since packed can move in memory as it grows.
            flags = packed.size();
            packed.resize(flags + 2);
            items = 0;
        }
        size_t length = 0;
        size_t distance = 0;
        if (at + kShortest <= bytes.size()) {
            size_t& place = places[(bytes[at] * 31u + bytes[at + 1] * 1021u + bytes[at + 2] * 7919u) & 0xFFFF];
            // Different bytes can share a hash, so MatchLength compares them; fewer than three
            // equal bytes are not worth a reference.
            if (place && at - (place - 1) <= kFarthest) {
                distance = at - (place - 1);
                length = MatchLength(bytes, at, place - 1);
            }
            place = at + 1;
        }
        if (length < kShortest) {
            packed.push_back(bytes[at++]);
            continue;
        }
        packed[flags + items / 8] |= static_cast<uint8_t>(1 << items % 8);
        // Distance 300, which is 0x12C, and length 5 give the bytes 0x12 and 0x2C.
        packed.push_back(static_cast<uint8_t>((distance >> 8) << 4 | (length - kShortest)));
        packed.push_back(static_cast<uint8_t>(distance));
        at += length;
    }
    return packed;
}

std::vector<uint8_t> PackZip(std::span<const uint8_t> bytes)
{
    C_StringA archive;
    CreateZipFromBuffer(archive, "0", bytes.data(), static_cast<int32_t>(bytes.size()));
    const auto* const first = reinterpret_cast<const uint8_t*>(archive.GetText());
    return {first, first + archive.GetByteLength()};
}

std::string WrapSessionKey(std::string key)
{
    const C_StringA channelKey = GetDeploymentSetting(kChannelKey);
    Rc4 channel;
    channel.SetKey(
        {reinterpret_cast<const uint8_t*>(channelKey.GetText()), static_cast<size_t>(channelKey.GetLength())});
    // Encrypts this function's own copy in place. The result can contain any byte, so Base64 makes
    // text of it.
    channel.Apply(key.data(), static_cast<int64_t>(key.size()));
    C_StringA text;
    Base64Encode(static_cast<int32_t>(key.size()), key.data(), text);
    return std::string(text.GetView());
}

} // namespace sample
