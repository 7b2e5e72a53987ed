// Archives of all methods with random damage, and random bytes in digests and ciphers.
#include "tests/base/hex.h"
#include "tests/random_rows.h"

#include "base/packing/block_signatures.h"
#include "base/packing/digests.h"
#include "base/packing/keyed_cipher.h"
#include "base/packing/zip_methods.h"
#include "base/packing/zip_reader.h"
#include "base/packing/zip_writer.h"
#include "tests/data.h"

#include <gtest/gtest.h>

namespace client::random_archives {
namespace {

// UpTo leaves out its limit, so the length lies between 0 and most, both included.
std::string AnyBytes(Dice& dice, int most)
{
    std::string bytes(static_cast<size_t>(dice.UpTo(most + 1)), '\0');
    for (char& byte : bytes)
        byte = static_cast<char>(dice.UpTo(256));
    return bytes;
}

// The result only points into the text, which has to live as long as the span is used.
std::span<const uint8_t> AsBytes(std::string_view text)
{
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// Picks an archive, damages up to two places in it and tells what the reader makes of it. The
// reader's fields go into the story also when Open fails, so a change in what it leaves behind
// then shows up too.
std::string OpenArchive(Dice& dice)
{
    static const std::string archives[] = {
        ReadTestData("base/data/shrunk.zip"), ReadTestData("base/data/imploded-4k.zip"),
        ReadTestData("base/data/imploded-8k-literals.zip"), ReadTestData("base/data/deflate64.zip"), [] {
            C_StringA stored; // bytes without any order are stored as they are
            // The list is static and is filled by whichever call comes first. A fixed seed of its
            // own keeps this archive the same, whatever the dice of that call are.
            Dice dice(3);
            const std::string bytes = AnyBytes(dice, 300);
            CreateZipFromBuffer(stored, "n\xC3\xA4me", bytes.data(), static_cast<int32_t>(bytes.size()));
            return std::string(stored.GetView());
        }()};
    const int which = dice.UpTo(std::size(archives));
    std::string archive = archives[which];
    std::string story = std::to_string(which);
    // These are the signatures of a directory entry and of the end record. The search runs
    // backwards because both stand behind the content.
    const size_t directory = archive.rfind("PK\1\2"), end = archive.rfind("PK\5\6");
    for (int damages = dice.UpTo(3); damages > 0; --damages) {
        const size_t start = dice.Pick(std::initializer_list<size_t>{0, directory, end, 30}); // the last is the content
        // The limits follow the ZIP layout: the end record has 22 bytes without a comment, and the
        // fixed part of a directory entry has 46. The content starts behind the 30 fixed bytes and
        // the name.
        const size_t place = start + static_cast<size_t>(dice.UpTo(start == 30 ? 400 : start == end ? 22 : 47));
        if (place >= archive.size())
            continue;
        // Either one bit is flipped or the byte is changed at random. The second way may give 0,
        // which leaves the byte as it is.
        const int change = dice.OneIn(2) ? 1 << dice.UpTo(8) : dice.UpTo(256);
        archive[place] = static_cast<char>(archive[place] ^ change);
        story += ShownAll(" ", place, change);
    }
    C_ZipReader reader;
    const bool isOpen = reader.Open(AsBytes(archive));
    return ShownAll(story, isOpen, reader.name.GetView(), reader.prefixBytes,
                    DigestOf(reader.data.GetText(), reader.data.GetBytes().size()));
}

// Streams that zlib refuses are unpacked by the client's own decoder. Mostly these are codes without sense, of each
// kind of block.
std::string InflateNoise(Dice& dice)
{
    std::string packed = AnyBytes(dice, dice.OneIn(4) ? 300 : 40);
    if (packed.size() < 6)
        packed.resize(6);
    const int kind = dice.UpTo(4); // stored, with fixed codes, with codes of its own, unknown
    // A deflate block begins with three bits: the lowest marks the last block and the next two are
    // its kind. The other five bits stay random.
    packed[0] = static_cast<char>((packed[0] & ~7) | kind << 1 | dice.UpTo(2));
    if (kind == 0) { // the length and its complement come first
        // The length is below the size of the noise, so the bytes suffice: of 6 bytes, one holds
        // the header bits and at most 5 are content. One time in six the check is not the
        // complement, which makes the block invalid.
        const int length = dice.UpTo(packed.size()), check = dice.OneIn(6) ? length : ~length;
        const char head[] = {static_cast<char>(length), static_cast<char>(length >> 8), static_cast<char>(check),
                             static_cast<char>(check >> 8)};
        // The length of a stored block starts at the next whole byte behind the header bits, hence
        // at position 1.
        packed.insert(1, head, sizeof head);
    }
    const bool isLarge = dice.OneIn(2);
    C_ZipOutput output(0, packed.size());
    const bool isWhole = InflateByHand({isLarge ? kZipDeflate64 : kZipDeflated, 0, AsBytes(packed), 0}, output);
    const uint32_t sum = output.GetCrc();
    return ShownAll(kind, isLarge, isWhole, output.GetSize(), sum);
}

std::string MakeDigests(Dice& dice)
{
    const std::string bytes = AnyBytes(dice, 200), key = AnyBytes(dice, 20);
    S_Md5Context context;
    Md5Update(context, bytes.data(), bytes.size());
    Md5Update(context, key.data(), key.size());
    Md5Digest digest;
    Md5Final(digest, context);
    // The cipher changes its data in place, so it works on a copy; the plain bytes are still
    // needed for the digests below.
    std::string scrambled = bytes;
    C_KeyedStreamCipher cipher{C_StringA(std::string_view(key))};
    cipher.Apply(scrambled.data(), static_cast<int32_t>(scrambled.size()));
    return ShownAll(ComputeRipemd160Hex(static_cast<int32_t>(bytes.size()), bytes.data()).GetView(), Hex(digest),
                    Hex(ComputeMd5(bytes.data(), bytes.size())), DigestOf(scrambled.data(), scrambled.size()));
}

// Editors send only the blocks that the server does not have yet.
std::string FindBlocks(Dice& dice)
{
    std::string text = AnyBytes(dice, 3000);
    // Cutting to whole blocks covers contents that end exactly at the border of a block, and empty
    // ones.
    if (dice.OneIn(3))
        text.resize(text.size() / kSignatureBlock * kSignatureBlock);
    C_BlockSignatures signatures;
    signatures.Build(text.data(), static_cast<uint32_t>(text.size()));
    C_BlockIndex index;
    index.Build(signatures);
    std::string story = ShownAll(signatures.GetLength(), signatures.GetEntries().size());
    for (size_t start = 0; start < text.size(); start += kSignatureBlock) {
        std::string block = text.substr(start, kSignatureBlock);
        // The swap makes a block that was not in the content, unless both ends are equal. The loop
        // stops before the end of the text, so the block has at least one byte for front and back.
        if (dice.OneIn(4))
            std::swap(block.front(), block.back());
        const uint32_t sum = ComputeWeakSum(AsBytes(block));
        // The second search gives a wrong weak sum for the same bytes, to show what the index
        // answers when sum and bytes disagree.
        story += ShownAll(" ", sum, index.FindBlock(AsBytes(block), sum), index.FindBlock(AsBytes(block), sum + 1));
    }
    return story;
}

// A story depends on the order in which the dice are drawn. One more draw in a function shifts
// those after it and so changes its outcomes.
constexpr S_RandomRow kRows[] = {
    {"damaged archives", OpenArchive},
    {"inflated noise", InflateNoise},
    {"digests and ciphers", MakeDigests},
    {"blocks are found", FindBlocks},
};

TEST(RandomArchives, ComeOutAsBefore)
{
    ExpectRows("base/outcomes.txt", kRows, 500);
}

} // namespace
} // namespace client::random_archives
