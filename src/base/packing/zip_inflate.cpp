// Deflate and Deflate64. Plain Deflate usually goes through zlib; this code only takes what zlib refuses.
#include "base/packing/zip_methods.h"

#include <algorithm>

namespace client {

namespace {

// A code symbol stands for a range: the base plus a number read from the extra bits. Length symbol
// 266 is index 9, {13, 1}, so one more bit selects 13 or 14.
struct Step
{
    uint32_t base;
    int extraBits;
};

constexpr int kEndOfBlock = 256;
constexpr size_t kLongestMatch = 28; // this length code means something else in Deflate64

constexpr Step kLengths[29] = {{3, 0},   {4, 0},   {5, 0},   {6, 0},   {7, 0},  {8, 0},  {9, 0},  {10, 0},
                               {11, 1},  {13, 1},  {15, 1},  {17, 1},  {19, 2}, {23, 2}, {27, 2}, {31, 2},
                               {35, 3},  {43, 3},  {51, 3},  {59, 3},  {67, 4}, {83, 4}, {99, 4}, {115, 4},
                               {131, 5}, {163, 5}, {195, 5}, {227, 5}, {258, 0}};

// Computes what would otherwise be a second table. Symbols come in pairs with the same number of
// extra bits: symbol 5 has one, its base is (2 + 1) << 1 = 6, and the added 1 gives distances 7
// and 8. Symbols 0 to 3 have no extra bits.
constexpr Step DistanceStep(int symbol)
{
    const int extraBits = std::max(symbol / 2 - 1, 0);
    const uint32_t base = symbol < 2 ? static_cast<uint32_t>(symbol) : (2u + (symbol & 1)) << extraBits;
    return {base + 1, extraBits};
}

class Inflater
{
public:
    Inflater(const S_ZipMember& member, C_ZipOutput& output)
        : mBits(member.packed)
        , mOutput(output)
        , mIsLarge(member.method == kZipDeflate64)
    {
    }

    // Succeeds only after the block that is marked as last. Block kind 3 does not exist and fails.
    bool Run()
    {
        bool isLast = false;
        while (!isLast) {
            isLast = mBits.ReadBit();
            const uint32_t kind = mBits.Read(2);
            const bool done = kind == 0   ? CopyBlock()
                              : kind == 1 ? UseFixedCodes() && ReadBlock()
                              : kind == 2 ? ReadCodes() && ReadBlock()
                                          : false;
            // Checked after every block because the block methods may return true although the
            // input ended inside them, as CopyBlock does.
            if (!done || mBits.HasOverrun())
                return false;
        }
        return true;
    }

private:
    bool CopyBlock()
    {
        // A stored block starts at a byte boundary. Its length is followed by the same 16 bits
        // inverted: 0x0005 needs 0xFFFA after it.
        mBits.SkipToByte();
        const uint32_t length = mBits.Read(16);
        if (length != (mBits.Read(16) ^ 0xFFFF))
            return false;
        for (uint32_t i = 0; i < length && !mBits.HasOverrun(); ++i)
            if (!mOutput.AddByte(static_cast<uint8_t>(mBits.Read(8))))
                return false;
        return true;
    }

    // Sets the code lengths that the format prescribes for blocks without tables of their own.
    // Symbols 286 and 287 take part in the code, but CopyMatch refuses them.
    bool UseFixedCodes()
    {
        uint8_t lengths[288 + 32];
        std::fill_n(lengths, 144, 8);
        std::fill_n(lengths + 144, 112, 9);
        std::fill_n(lengths + 256, 24, 7);
        std::fill_n(lengths + 280, 8, 8);
        std::fill_n(lengths + 288, 32, 5);
        return mLiterals.Build({lengths, 288}) && mDistances.Build({lengths + 288, 32});
    }

    // Reads the tables of a block in two stages: a small code for code lengths, then the lengths
    // of both real codes written with it. All 32 distance codes are accepted here, which is what
    // zlib refuses.
    bool ReadCodes()
    {
        static constexpr uint8_t kOrder[19] = {16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15};
        const size_t literals = mBits.Read(5) + 257;
        const size_t distances = mBits.Read(5) + 1;
        const size_t codes = mBits.Read(4) + 4;
        if (literals > 286)
            return false;
        uint8_t codeLengths[19] = {};
        // Lengths that are not sent stay 0, so those symbols have no code.
        for (size_t i = 0; i < codes; ++i)
            codeLengths[kOrder[i]] = static_cast<uint8_t>(mBits.Read(3));
        C_ZipCode lengthCode;
        if (!lengthCode.Build(codeLengths))
            return false;
        uint8_t lengths[286 + 32] = {};
        // Literal and distance lengths form one sequence, so a repeat may begin in the first part
        // and end in the second.
        for (size_t at = 0; at < literals + distances;) {
            const int symbol = lengthCode.Read(mBits);
            uint8_t length = 0;
            size_t count = 1;
            // Symbol 16 repeats the length before it, so it cannot come first.
            if (symbol < 0 || (symbol == 16 && at == 0))
                return false;
            // Symbols below 16 are lengths themselves. 16 repeats the last length 3 to 6 times, 17
            // writes 3 to 10 zeros and 18 writes 11 to 138.
            if (symbol < 16)
                length = static_cast<uint8_t>(symbol);
            else if (symbol == 16)
                length = lengths[at - 1], count = 3 + mBits.Read(2);
            else
                count = symbol == 17 ? 3 + mBits.Read(3) : 11 + mBits.Read(7);
            // This must precede the fill: a repeat that passes the announced total could also pass
            // the end of the array.
            if (at + count > literals + distances)
                return false;
            std::fill_n(lengths + at, count, length);
            at += count;
        }
        return mLiterals.Build({lengths, literals}) && mDistances.Build({lengths + literals, distances});
    }

    bool ReadBlock()
    {
        while (!mBits.HasOverrun()) {
            const int symbol = mLiterals.Read(mBits);
            if (symbol == kEndOfBlock)
                return true;
            if (symbol < 0 ||
                !(symbol < kEndOfBlock ? mOutput.AddByte(static_cast<uint8_t>(symbol)) : CopyMatch(symbol)))
                return false;
        }
        return false;
    }

    // Must read in the order of the format: extra bits of the length, distance symbol, extra bits
    // of the distance.
    bool CopyMatch(int symbol)
    {
        const auto index = static_cast<size_t>(symbol - kEndOfBlock - 1);
        if (index > kLongestMatch)
            return false;
        // In Deflate64 symbol 285 means 3 plus 16 extra bits, thus up to 65538 bytes, instead of a
        // fixed 258.
        const Step length = mIsLarge && index == kLongestMatch ? Step{3, 16} : kLengths[index];
        const size_t count = length.base + mBits.Read(length.extraBits);
        const int distanceSymbol = mDistances.Read(mBits);
        // Plain Deflate gives distance symbols 30 and 31 no meaning. They may be declared in a
        // table but not used.
        if (distanceSymbol < 0 || (distanceSymbol >= 30 && !mIsLarge))
            return false;
        const Step step = DistanceStep(distanceSymbol);
        const size_t distance = step.base + mBits.Read(step.extraBits);
        // A match cannot reach back before the first byte of the output.
        return distance <= mOutput.GetSize() && mOutput.CopyBack(distance, count);
    }

    C_ZipBits mBits;
    C_ZipOutput& mOutput;
    const bool mIsLarge;
    // Both codes are built anew by each block that uses them, before ReadBlock runs.
    C_ZipCode mLiterals;
    C_ZipCode mDistances;
};

} // namespace

bool InflateByHand(const S_ZipMember& member, C_ZipOutput& output)
{
    return Inflater(member, output).Run();
}

} // namespace client
