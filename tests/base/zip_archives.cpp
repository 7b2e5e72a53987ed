/*
 * Checks that zip archives with a single member are written with the right header fields and read
 * back whole, or refused. Most archives are packed in memory; the tests then read single fields
 * out of the bytes, or change bytes at known offsets to make damaged and unusual archives. Those
 * offsets rest on the fixed record sizes of the format: 30 bytes for a local header, 46 for a
 * directory entry and 22 for the end record. C_ZipOutput::s_Limit is shared by all readers, so a
 * test that lowers it must put it back.
 */
#include "base/packing/zip_methods.h"
#include "base/packing/zip_reader.h"
#include "base/packing/zip_writer.h"
#include "tests/data.h"

#include <gtest/gtest.h>

#include <functional>
#include <malloc.h>
#include <random>

#include <zlib.h>

namespace client {
namespace {

using Bytes = std::string;

// The default name has one character, and the tests count on that: the data then begins at byte 31
// and a directory entry takes 47 bytes. Another default would shift all their offsets.
Bytes Pack(const Bytes& data, const char* name = "0")
{
    C_ZipTS holder;
    CreateZipFromBuffer(holder.archive, name, data.data(), static_cast<int32_t>(data.size()));
    return Bytes(holder.archive.GetView());
}

// The span only points into the string, which must live as long as the span is used.
std::span<const uint8_t> AsBytes(const Bytes& text)
{
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// Zip fields have their lowest byte first, so the loop starts at the last byte: 50 4B 03 04 gives
// 0x04034B50. Without the cast a byte above 7F would be extended with ones and spoil the higher
// bytes.
uint32_t NumberAt(const Bytes& bytes, size_t at, size_t size)
{
    uint32_t value = 0;
    for (size_t i = size; i-- > 0;)
        value = value << 8 | static_cast<uint8_t>(bytes[at + i]);
    return value;
}

// About 40,000 bytes of lines that differ but share much, so they pack well without being trivial.
Bytes Letters()
{
    Bytes text;
    for (int i = 0; i < 3000; ++i)
        text += "Zeile " + std::to_string(i * i) + "\n";
    return text;
}

Bytes Noise(size_t size)
{
    // The fixed seed gives the same bytes in every run.
    std::mt19937 random(7);
    Bytes noise;
    while (noise.size() < size)
        noise += static_cast<char>(random());
    return noise;
}

TEST(ZipWriter, PacksWhatBecomesSmallerAndStoresTheRest)
{
    // A single control character among 10,000 letters is enough to lose the text mark, though the
    // data still shrinks.
    const Bytes almostText = Bytes(10000, 'a') + '\1';
    struct
    {
        Bytes data;
        const char* name;
        // Method 0 is stored and 8 deflated, which need versions 10 and 20 of the format. Flag
        // 0x800 marks a UTF-8 name and is set only for the name outside ASCII.
        uint32_t method, version, flags, isText;
    } cases[] = {
        {"", "a.txt", 0, 10, 0, 0},
        {"a", "a.txt", 0, 10, 0, 1},
        {Noise(100000), "a.txt", 0, 10, 0, 0},
        {Bytes(10000, 'a'), "a.txt", 8, 20, 0, 1},
        {almostText, "a.txt", 8, 20, 0, 0},
        {Letters(), "\xC3\xA4.txt", 8, 20, 0x800, 1},
    };
    for (const auto& c : cases) {
        const Bytes archive = Pack(c.data, c.name);
        // Counted from the end: 22 bytes of end record, then the only directory entry with its
        // name. This holds because the writer adds neither a comment nor extra fields.
        const size_t directory = archive.size() - 22 - 46 - strlen(c.name);
        EXPECT_EQ(NumberAt(archive, 0, 4), 0x04034B50u);
        EXPECT_EQ(NumberAt(archive, directory, 4), 0x02014B50u);
        // The entry starts with one more two-byte field, the version that made it, so its shared
        // fields begin at 6 instead of 4.
        for (const size_t at : {size_t{4}, directory + 6}) { // the local header and the directory have the same fields
            EXPECT_EQ(NumberAt(archive, at, 2), c.version);
            EXPECT_EQ(NumberAt(archive, at + 2, 2), c.flags);
            EXPECT_EQ(NumberAt(archive, at + 4, 2), c.method);
            EXPECT_EQ(NumberAt(archive, at + 10, 4), crc32_z(0, AsBytes(c.data).data(), c.data.size()));
            // The packed size must be all that lies between the local header with its name and the
            // directory.
            EXPECT_EQ(NumberAt(archive, at + 14, 4), directory - 30 - strlen(c.name));
            EXPECT_EQ(NumberAt(archive, at + 18, 4), c.data.size());
        }
        EXPECT_EQ(NumberAt(archive, directory + 4, 2), 0x0B17u);
        EXPECT_EQ(NumberAt(archive, directory + 36, 2), c.isText);
        EXPECT_EQ(NumberAt(archive, directory + 38, 4), 0x01A40000u);
        C_ZipReader reader;
        EXPECT_TRUE(reader.Open(AsBytes(archive)));
        EXPECT_EQ(reader.name.GetView(), c.name);
        // An empty member must read as empty but not null, since null data means that no member
        // was read.
        EXPECT_TRUE(reader.data.GetView() == c.data && !reader.data.IsNull());
    }
}

TEST(ZipReader, KnowsTheOldMethods)
{
    for (const char* file : {"shrunk.zip", "imploded-4k.zip", "imploded-8k-literals.zip", "deflate64.zip"}) {
        const Bytes archive = ReadTestData(std::string("base/data/") + file);
        C_ZipReader reader;
        EXPECT_TRUE(reader.Open(AsBytes(archive))) << file;
        EXPECT_EQ(reader.name, "0");
        EXPECT_GT(reader.data.GetByteLength(), 5000);
    }
}

// Archives are normally unpacked by zlib. The client's own decoder is for streams that zlib refuses, and must give the
// same result.
TEST(ZipReader, InflatesByHandAsTheLibraryDoes)
{
    for (const Bytes& data : {Letters(), Bytes(10000, 'a'), Letters() + Noise(70000), Bytes("a")}) {
        // The blanks make even the one-letter text worth packing. Without them it would be stored,
        // and there would be no deflate stream to decode.
        const Bytes archive = Pack(data + Bytes(100, ' '));
        const uint32_t size = NumberAt(archive, 18, 4);
        C_ZipOutput output(0, size);
        ASSERT_TRUE(InflateByHand({kZipDeflated, 0, AsBytes(archive).subspan(31, size), 0}, output));
        EXPECT_EQ(output.GetCrc(), NumberAt(archive, 14, 4));
        // Every text here has at least 101 bytes, so a limit of 50 must stop the decoder. The
        // check after it is an EXPECT, not an ASSERT, so that the limit is put back even if it
        // fails.
        const int64_t usual = std::exchange(C_ZipOutput::s_Limit, 50);
        C_ZipOutput small(0, size);
        EXPECT_FALSE(InflateByHand({kZipDeflated, 0, AsBytes(archive).subspan(31, size), 0}, small));
        C_ZipOutput::s_Limit = usual;
    }
}

TEST(ZipReader, TakesOneWholeMemberOrNothing)
{
    const Bytes plain = Pack(Letters());
    const size_t directory = plain.size() - 22 - 47;
    const size_t end = plain.size() - 22;
    // Gives a copy of the good archive with single bytes replaced, each as a pair of offset and
    // value.
    const auto with = [&](std::initializer_list<std::pair<size_t, int>> changes) {
        Bytes archive = plain;
        for (const auto& [at, byte] : changes)
            archive[at] = static_cast<char>(byte);
        return archive;
    };
    // Two members in one directory.
    Bytes two = plain.substr(0, end) + plain.substr(directory, 47) + plain.substr(end);
    // Adjusts the end record to the second entry: both member counts become 2, and the directory
    // size becomes 2 * 47 = 94.
    two[two.size() - 14] = 2, two[two.size() - 12] = 2, two[two.size() - 10] = 94;

    struct
    {
        const char* what;
        Bytes archive;
        // Null means that the archive must be refused; otherwise this is the name that the reader
        // must give.
        const char* name;
    } cases[] = {
        {"nothing", "", nullptr},
        {"three bytes", "PK\3", nullptr},
        {"no local header first", "x" + plain, nullptr},
        {"a comment", with({{plain.size() - 2, 3}}) + "abc", "0"},
        {"bytes in front", plain.substr(0, 50) + plain, "0"},
        {"two members", two, nullptr},
        {"a wrong checksum", with({{14, 1}, {15, 2}}), nullptr},
        {"encrypted", with({{directory + 8, 1}}), nullptr},
        {"method 12", with({{directory + 10, 12}}), nullptr},
        {"version 4.5", with({{directory + 6, 45}}), nullptr},
        {"sizes only in the directory", with({{6, 8}, {14, 0}, {18, 0}, {19, 0}, {22, 0}}), "0"},
        {"data cut", plain.substr(0, 100) + plain.substr(directory), nullptr},
        {"cut", plain.substr(0, end), nullptr},
        {"a name of the old console", with({{directory + 5, 0}, {directory + 46, 0x84}}), "\xE4"},
        {"a UTF-8 name", with({{directory + 5, 0}, {directory + 9, 8}, {directory + 46, 0x84}}), "\x84"},
        {"a name of 300 bytes", Pack("data", Bytes(300, 'n').c_str()), nullptr},
    };
    const Bytes cutName(259, 'n');
    // Fills in the last row, whose 300-byte name must come back cut to 259. That row has to stay
    // the last one, and cutName must live until the loop is done.
    std::end(cases)[-1].name = cutName.c_str();
    for (const auto& c : cases) {
        C_ZipReader reader;
        EXPECT_EQ(reader.Open(AsBytes(c.archive)), c.name != nullptr) << c.what;
        // A refused archive must leave neither a name nor data behind.
        EXPECT_EQ(reader.name.GetView(), c.name ? c.name : "") << c.what;
        EXPECT_EQ(reader.data.IsNull(), c.name == nullptr) << c.what;
    }
}

TEST(ZipReader, GivesItsMemoryBack)
{
    const Bytes archive = Pack(Letters());
    const auto open = [&] {
        for (int i = 0; i < 100; ++i)
            EXPECT_TRUE(C_ZipReader().Open(AsBytes(archive)));
        return mallinfo2().uordblks;
    };
    // The first hundred archives let the heap and the libraries take what they keep for good. If
    // each further one lost its 40,000 unpacked bytes, the second hundred would add about 4
    // million, far over the margin.
    const size_t before = open();
    EXPECT_LT(open(), before + 100'000);
}

TEST(ZipReader, KeepsWithinItsLimit)
{
    const Bytes archive = Pack(Bytes(50'000'000, 0));
    // Zeros pack to a tiny fraction of their size, so only the unpacked size can trip the limit.
    ASSERT_LT(archive.size(), 300'000u);
    C_ZipReader reader;
    const int64_t usual = std::exchange(C_ZipOutput::s_Limit, 10'000'000);
    EXPECT_FALSE(reader.Open(AsBytes(archive)));
    C_ZipOutput::s_Limit = usual;
    // The same reader must work again after its failure, now that the usual limit is back.
    EXPECT_TRUE(reader.Open(AsBytes(archive)));
}

} // namespace
} // namespace client
