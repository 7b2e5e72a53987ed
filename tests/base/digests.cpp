/*
 * Checks digests against known values, and the search for known blocks in a content. MD5 can take
 * its input in pieces through a context, which must lead to the same digest as one call. For the
 * search, signatures are built from the content first and the index from the signatures. The index
 * then finds a block by its weak sum, and the bytes decide between blocks whose sums are equal.
 */
#include "base/packing/digests.h"
#include "base/packing/block_signatures.h"
#include "base/records/buffer.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(Digests, MatchThePublishedVectors)
{
    EXPECT_EQ(ComputeRipemd160Hex(0, ""), "9c1185a5c5e9fc54612808977ee8f548b2258d31");
    C_Buffer column; // two cells and the selected row
    EXPECT_EQ(ComputeContentDigest(column), ComputeRipemd160Hex(0, ""));
    column.WriteStringU(u"a");
    column.WriteStringU(u"b");
    column.WriteInt32(1);
    EXPECT_EQ(ComputeContentDigest(column), "2fa0f1542ab2b86600fb2ae67282e3cfbc943945");
    EXPECT_EQ(ComputeRipemd160Hex(3, "abc"), "8eb208f7e05d987a9b044a8e98c6b087f15a0bfc");
    const std::string million(1'000'000, 'a');
    EXPECT_EQ(ComputeRipemd160Hex(1'000'000, million.data()), "52783243c1697bdbe16d37f97f68f08325dc1528");

    // MD5 gives the same digest for a text in one piece and in several.
    for (const size_t length : {0, 55, 56, 64, 1025}) {
        S_Md5Context context;
        Md5Update(context, million.data(), length / 3);
        Md5Update(context, million.data(), length - length / 3);
        Md5Digest digest;
        Md5Final(digest, context);
        EXPECT_EQ(digest, ComputeMd5(million.data(), length)) << length;
    }
    const Md5Digest abc{0x90, 0x01, 0x50, 0x98, 0x3C, 0xD2, 0x4F, 0xB0, 0xD6, 0x96, 0x3F, 0x7D, 0x28, 0xE1, 0x7F, 0x72};
    EXPECT_EQ(ComputeMd5("abc", 3), abc);
}

TEST(BlockSignatures, FindTheBlocksOfAContentInAnother)
{
    std::vector<uint8_t> content(3 * 512 + 1);
    for (size_t i = 0; i < content.size(); ++i)
        content[i] = static_cast<uint8_t>(i * i >> 3);
    // The third block has the same weak sum as the second one, but other bytes.
    std::fill_n(content.begin() + 512, 3, 50);
    std::copy_n(content.begin() + 512, 512, content.begin() + 1024);
    // Adding 1, -2 and 1 to neighbours keeps the plain sum, and also a sum with falling weights: w
    // - 2(w - 1) + (w - 2) = 0. Starting from 50, no byte overflows.
    content[1024] += 1, content[1025] -= 2, content[1026] += 1;

    C_BlockSignatures signatures;
    signatures.Build(content.data(), static_cast<uint32_t>(content.size()));
    ASSERT_EQ(signatures.GetEntries().size(), 4u);
    EXPECT_EQ(signatures.GetEntries()[1].weakSum, signatures.GetEntries()[2].weakSum);
    C_BlockIndex index;
    index.Build(signatures);
    for (int32_t block = 0; block < 4; ++block) {
        const auto bytes = std::span(content).subspan(static_cast<size_t>(block) * 512).first(block < 3 ? 512 : 1);
        EXPECT_EQ(index.FindBlock(bytes, ComputeWeakSum(bytes)), block);
    }
    // Blocks are known only at the places where Build cut them, so one byte further nothing is
    // found.
    const auto shifted = std::span(content).subspan(1, 512);
    EXPECT_EQ(index.FindBlock(shifted, ComputeWeakSum(shifted)), -1);
}

TEST(BlockSignatures, HaveAnEmptyEntryBehindWholeBlocks)
{
    const uint8_t bytes[512] = {1, 2};
    struct
    {
        uint32_t length;
        size_t entries;
    } cases[] = {{0, 0}, {1, 1}, {511, 1}, {512, 2}};
    for (const auto& c : cases) {
        C_BlockSignatures signatures;
        signatures.Build(bytes, c.length);
        EXPECT_TRUE(signatures.IsBuilt());
        EXPECT_EQ(signatures.GetEntries().size(), c.entries) << c.length;
        if (c.length == 512) {
            EXPECT_EQ(signatures.GetEntries()[1].weakSum, 0u);
            EXPECT_EQ(signatures.GetEntries()[1].digest, Md5Digest{});
        }
    }
    // Each byte adds 13 more than its value: 1 leads to 14, then 2 to 29. The lower half is the
    // last sum, the upper half adds up the sums on the way.
    EXPECT_EQ(ComputeWeakSum(std::span(bytes, 2)), (14u + 29u) << 16 | 29u);
}

} // namespace
} // namespace client
