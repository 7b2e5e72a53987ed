#include "base/text/base64.h"

#include <array>
#include <bit>

namespace client {

namespace {

constexpr char kAlphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// The two characters for each value of 12 bits, the first one in the low byte.
constexpr auto kPairs = [] {
    std::array<uint16_t, 4096> pairs{};
    for (size_t bits = 0; bits < pairs.size(); ++bits)
        pairs[bits] = static_cast<uint16_t>(kAlphabet[bits >> 6] | kAlphabet[bits & 63] << 8);
    return pairs;
}();

// The bits that each character contributes at each of the four places of its group, in the byte order of the output.
constexpr uint32_t kInvalid = 0x80000000;
constexpr auto kBits = [] {
    std::array<std::array<uint32_t, 256>, 4> bits{};
    for (auto& place : bits)
        place.fill(kInvalid);
    for (uint32_t value = 0; value < 64; ++value) {
        const auto character = static_cast<uint8_t>(kAlphabet[value]);
        bits[0][character] = value << 2;
        bits[1][character] = value >> 4 | (value & 15) << 12;
        bits[2][character] = (value >> 2) << 8 | (value & 3) << 22;
        bits[3][character] = value << 16;
    }
    return bits;
}();

uint32_t GroupBits(const char* group)
{
    return kBits[0][static_cast<uint8_t>(group[0])] | kBits[1][static_cast<uint8_t>(group[1])] |
           kBits[2][static_cast<uint8_t>(group[2])] | kBits[3][static_cast<uint8_t>(group[3])];
}

void StorePair(char*& target, uint32_t bits)
{
    std::memcpy(target, &kPairs[bits & 4095], 2);
    target += 2;
}

bool IsLineEnd(char character)
{
    return character == '\r' || character == '\n';
}

} // namespace

bool Base64Encode(int32_t length, const void* bytes, C_StringA& target)
{
    if (length <= 0 || !bytes)
        return true;
    const auto* source = static_cast<const uint8_t*>(bytes);
    const uint8_t* const end = source + length;
    char* text = target.GrowBytes((int64_t{length} + 2) / 3 * 4);
    // Reads eight bytes at once, of which it uses six.
    for (; end - source >= 8; source += 6) {
        uint64_t bits;
        std::memcpy(&bits, source, sizeof bits);
        bits = __builtin_bswap64(bits);
        StorePair(text, static_cast<uint32_t>(bits >> 52));
        StorePair(text, static_cast<uint32_t>(bits >> 40));
        StorePair(text, static_cast<uint32_t>(bits >> 28));
        StorePair(text, static_cast<uint32_t>(bits >> 16));
    }
    for (; end - source >= 3; source += 3) {
        const uint32_t bits = uint32_t{source[0]} << 16 | uint32_t{source[1]} << 8 | source[2];
        StorePair(text, bits >> 12);
        StorePair(text, bits);
    }
    if (source < end) {
        const bool two = end - source == 2;
        const uint32_t bits = uint32_t{source[0]} << 16 | (two ? uint32_t{source[1]} << 8 : 0);
        StorePair(text, bits >> 12);
        text[0] = two ? kAlphabet[bits >> 6 & 63] : '=';
        text[1] = '=';
    }
    return true;
}

bool Base64EncodeToStringA(int32_t length, const void* bytes, C_StringA& target)
{
    C_StringA text;
    Base64Encode(length, bytes, text);
    target = text;
    return true;
}

bool Base64DecodeLine(std::string_view text, C_StringA& target)
{
    if (text.starts_with("+ "))
        text.remove_prefix(2);
    if (text.empty() || IsLineEnd(text[0]))
        return false;
    const int32_t before = target.GetByteLength();
    char* const start = target.GrowBytes(static_cast<int64_t>(text.size() / 4 * 3));
    char* bytes = start;
    const char* from = text.data();
    const char* const end = from + text.size();
    const auto store = [&bytes](uint32_t bits, int count) {
        for (int i = 0; i < count; ++i)
            *bytes++ = static_cast<char>(bits >> 8 * i);
    };
    const auto decode = [&] {
        while (true) {
            // Writes four bytes for each group of three. The next group or the terminator overwrites the fourth.
            for (uint32_t bits; end - from >= 4 && !((bits = GroupBits(from)) & kInvalid); from += 4, bytes += 3)
                std::memcpy(bytes, &bits, 4);
            while (from < end && IsLineEnd(*from))
                ++from;
            if (from == end)
                return true;
            if (end - from < 4)
                return false;
            // This group has padding, or a line break stands before it.
            const char group[4] = {from[0], from[1], from[2] == '=' ? 'A' : from[2], from[3] == '=' ? 'A' : from[3]};
            const uint32_t bits = GroupBits(group);
            if (bits & kInvalid)
                return false;
            if (from[2] == '=')
                store(bits, 1);
            else
                store(bits, from[3] == '=' ? 2 : 3);
            if (from[3] == '=')
                return true;
            from += 4;
        }
    };
    const bool complete = decode();
    target.SetLength(before + static_cast<int32_t>(bytes - start), 0);
    return complete;
}

C_StringU Base64DecodeToStringU(const C_StringA& text)
{
    C_StringA bytes;
    Base64DecodeLine(text.GetView(), bytes);
    std::u16string units(static_cast<size_t>(bytes.GetByteLength() / 2), u'\0');
    std::memcpy(units.data(), bytes.GetText(), units.size() * 2);
    return C_StringU(units.data(), static_cast<int32_t>(units.size()));
}

} // namespace client
