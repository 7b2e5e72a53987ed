// Packages that are packed, encrypted or broken.
#include "comm/package_decoder.h"

#include "comm/channel_cipher.h"
#include "sample/packing.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

// Unpacks packages and decodes replies, and compares the bytes as strings. The helpers turn texts
// into bytes and back, so a test can write a package down as a literal with zeros in it. Packages
// that are refused come out empty. The cipher is tested both with the replies, which decoding
// decrypts, and by itself.
std::string Text(const C_Buffer& buffer)
{
    return {reinterpret_cast<const char*>(buffer.GetData()), static_cast<size_t>(buffer.GetDataLength())};
}

std::span<const uint8_t> Bytes(std::string_view text)
{
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

std::string Int32(int32_t value)
{
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

using namespace std::string_literals;

} // namespace

TEST(Packages, ReferencesRepeatWhatWasWritten)
{
    // The first two bytes say with one bit each, lowest first, whether a byte or a reference
    // follows. In the first case 2 means: copy a, then follow a reference. Its bytes 0 and 1 mean
    // three bytes from one place back, which makes aaaa; with 0F the length is 15 + 3, and 19
    // letters come out.
    const struct
    {
        std::string source;
        int32_t size;
        std::string text; // empty: the package is refused
    } cases[] = {
        {"\x02\0a\0\x01"s, 4, "aaaa"},
        {"\x02\0a\x0F\x01"s, 19, std::string(19, 'a')},
        {"\0\0abc"s, 3, "abc"},
        {"\0\0abc"s, 2, "ab"},     // a little more than the announced size
        {"\0\0abc"s, 4, ""},       // less than the announced size
        {"\x02\0a\0\0"s, 4, ""},   // a reference without any bytes before it
        {"\x02\0a\0\x02"s, 4, ""}, // a reference to bytes before the start
        {"\x02\0a\0"s, 4, ""},     // half of a reference
        {"\0\0a"s, -1, ""},
        {"\0\0a"s, 0x7FFFFFFF, ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Text(UnpackPackage(S_PackageFlag::kLz, Bytes(c.source), c.size)), c.text) << c.size;
}

TEST(Packages, ComeOutAsTheyWentIn)
{
    std::string text;
    for (int i = 0; i < 3000; ++i)
        text += std::to_string(i * i % 977) + (i % 7 ? " " : "the same again and again");
    const auto size = static_cast<int32_t>(text.size());
    for (const uint8_t kind : {S_PackageFlag::kLz, S_PackageFlag::kZip, S_PackageFlag::kLzCounted}) {
        const std::vector<uint8_t> packed =
            kind == S_PackageFlag::kZip ? sample::PackZip(Bytes(text)) : sample::PackLz(Bytes(text));
        EXPECT_LT(packed.size(), text.size());
        EXPECT_EQ(Text(UnpackPackage(kind, packed, size)), text);
        EXPECT_EQ(Text(UnpackPackage(kind, packed, size + 1000)), "");
    }
    EXPECT_EQ(Text(UnpackPackage(4, Bytes(text), size)), "");
}

TEST(Packages, OverHttpTheKeyDecidesAndNotTheFlag)
{
    setenv("DESKFRONT_CHANNEL_KEY", "shared", 1);
    C_RC4Crypt key;
    key.SetSessionKey(sample::WrapSessionKey("secret").c_str());
    // Applying the cipher a second time with the same key gives the text again, so the decoder can
    // undo this with the same key object.
    const auto encrypted = [&](std::string text) {
        key.Apply({reinterpret_cast<uint8_t*>(text.data()), text.size()});
        return text;
    };
    const std::string packed = "\0\0abc"s;
    // A reply is a flag byte, a length, the counter and the content. The length includes the four
    // bytes of the counter: 4 + 3 = 7 for the plain text. With flag 1 the unpacked size follows
    // outside the length, 4 + 5 = 9; with flag 3 it is counted too, which makes 13.
    const struct
    {
        const char* name;
        std::string reply;
        std::string text;
    } cases[] = {
        {"plain", "\0"s + Int32(7) + Int32(9) + encrypted("abc"), "abc"},
        {"references, never encrypted", "\1" + Int32(9) + Int32(9) + packed + Int32(3), "abc"},
        {"references, size inside", "\3" + Int32(13) + Int32(9) + encrypted(packed) + Int32(3), "abc"},
        {"too short for a counter", "\0"s + Int32(3) + "abc", ""},
        {"too short for a size", "\3" + Int32(7) + Int32(9) + "abc", ""},
        {"shorter than announced", "\0"s + Int32(8) + Int32(9) + "abc", ""},
        {"negative", "\0"s + Int32(-1) + Int32(9), ""},
    };
    for (const auto& c : cases) {
        std::vector<uint8_t> reply(c.reply.begin(), c.reply.end());
        const I_Transport::S_Received received = DecodeHttpReply(reply, true, key);
        EXPECT_EQ(Text(received.package), c.text) << c.name;
        // A refused reply may report -1 because its counter was not read; otherwise the counter
        // must be 9.
        EXPECT_EQ(received.counter, c.text.empty() && received.counter == -1 ? -1 : 9) << c.name;
    }
    std::vector<uint8_t> end{0, 0, 0, 0, 0};
    EXPECT_TRUE(DecodeHttpReply(end, true, key).serverEnded);
}

TEST(Packages, EachBeginsAtTheStartOfTheKeystream)
{
    setenv("DESKFRONT_CHANNEL_KEY", "shared", 1);
    C_RC4Crypt cipher;
    std::array<uint8_t, 8> first{}, second{};
    cipher.Apply(first);
    EXPECT_EQ(first, second); // no key is set yet
    cipher.SetSessionKey(sample::WrapSessionKey("key\0rest"s).c_str());
    // Applied to zeros, the cipher gives the keystream itself, so equal results show that both
    // calls began at its start.
    cipher.Apply(first);
    cipher.Apply(second);
    EXPECT_EQ(first, second);
    C_RC4Crypt shorter;
    shorter.SetSessionKey(sample::WrapSessionKey("key").c_str());
    // Zeros come back, so the longer key acted just like the short one: it ends at its zero byte.
    shorter.Apply(first);
    EXPECT_EQ(first, (std::array<uint8_t, 8>{}));
}
