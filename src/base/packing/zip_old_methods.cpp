// Shrink and Implode, which packers used before Deflate.
#include "base/packing/zip_methods.h"

#include <algorithm>

namespace client {

namespace {

// Shrink gives numbers to the strings that it has seen. Each is stored as an earlier string and one more byte.
class Shrunk
{
public:
    Shrunk(std::span<const uint8_t> packed, C_ZipOutput& output)
        : mPacked(packed)
        , mBits(packed)
        , mOutput(output)
    {
        std::fill(std::begin(mPrefix), std::end(mPrefix), kFree);
        std::fill_n(mPrefix, kCommand, kNone);
        for (int i = 0; i < kCommand; ++i)
            mLast[i] = static_cast<uint8_t>(i);
    }

    bool Run()
    {
        int previous = kNone;
        while (HasCode()) {
            const int code = ReadCode();
            if (code == kCommand) {
                if (!HasCode() || !RunCommand(ReadCode()))
                    return false;
                continue;
            }
            if (!WriteString(code, previous))
                return false;
            if (previous != kNone)
                AddString(previous);
            previous = code;
        }
        return true;
    }

private:
    static constexpr int kCodes = 0x2000;
    static constexpr int kCommand = 256;
    static constexpr int16_t kFree = -1;
    static constexpr int16_t kNone = -2; // marks a single byte, which has no string before it

    bool HasCode() const { return mBitsRead + static_cast<size_t>(mCodeSize) <= mPacked.size() * 8; }

    int ReadCode()
    {
        mBitsRead += static_cast<size_t>(mCodeSize);
        return static_cast<int>(mBits.Read(mCodeSize));
    }

    bool RunCommand(int command)
    {
        if (command == 1)
            return ++mCodeSize <= 13;
        if (command != 2)
            return false;
        // Strings that no other string builds on are removed.
        bool isNeeded[kCodes] = {};
        for (int code = kCommand + 1; code < kCodes; ++code)
            if (mPrefix[code] >= 0)
                isNeeded[mPrefix[code]] = true;
        for (int code = kCommand + 1; code < kCodes; ++code)
            if (!isNeeded[code])
                mPrefix[code] = kFree;
        mNextFree = kCommand + 1;
        return true;
    }

    // A code may be used in the step that defines it. It then stands for the previous string followed by its own first
    // byte.
    bool WriteString(int code, int previous)
    {
        uint8_t string[kCodes];
        size_t start = sizeof string;
        while (code != kNone) {
            if (start == 0)
                return false;
            if (mPrefix[code] != kFree) {
                string[--start] = mLast[code];
                code = mPrefix[code];
            } else if (previous != kNone) {
                string[--start] = mFirstByte;
                code = previous;
            } else {
                return false;
            }
        }
        mFirstByte = string[start];
        for (; start < sizeof string; ++start)
            if (!mOutput.AddByte(string[start]))
                return false;
        return true;
    }

    void AddString(int previous)
    {
        while (mNextFree < kCodes && mPrefix[mNextFree] != kFree)
            ++mNextFree;
        if (mNextFree == kCodes)
            return;
        mPrefix[mNextFree] = static_cast<int16_t>(previous);
        mLast[mNextFree] = mFirstByte;
    }

    std::span<const uint8_t> mPacked;
    C_ZipBits mBits;
    C_ZipOutput& mOutput;
    size_t mBitsRead = 0;
    int mCodeSize = 9;
    int mNextFree = kCommand + 1;
    uint8_t mFirstByte = 0; // the first byte of the string that was written last
    int16_t mPrefix[kCodes];
    uint8_t mLast[kCodes];
};

// An imploded member begins with its code tables, stored as pairs: a code length and the number of successive symbols
// that have it.
bool ReadLengthTable(C_ZipBits& bits, size_t symbols, C_ZipCode& code)
{
    uint8_t lengths[256];
    size_t filled = 0;
    for (uint32_t pairs = bits.Read(8) + 1; pairs > 0; --pairs) {
        const auto length = static_cast<uint8_t>(bits.Read(4) + 1);
        const size_t count = bits.Read(4) + 1;
        if (filled + count > symbols)
            return false;
        std::fill_n(lengths + filled, count, length);
        filled += count;
    }
    return filled == symbols && code.Build({lengths, symbols});
}

} // namespace

bool Unshrink(const S_ZipMember& member, C_ZipOutput& output)
{
    return Shrunk(member.packed, output).Run();
}

bool Explode(const S_ZipMember& member, C_ZipOutput& output)
{
    constexpr uint32_t kFlip = 1; // imploded codes have every bit inverted
    constexpr int kLongLength = 63;
    const int lowBits = member.flags & 2 ? 7 : 6; // for a window of 8 or 4 KB
    const bool hasLiteralCode = member.flags & 4;
    C_ZipBits bits(member.packed);
    C_ZipCode literals, lengths, distances;
    if ((hasLiteralCode && !ReadLengthTable(bits, 256, literals)) || !ReadLengthTable(bits, 64, lengths) ||
        !ReadLengthTable(bits, 64, distances))
        return false;
    while (output.GetSize() < member.size) {
        if (bits.HasOverrun())
            return false;
        if (bits.ReadBit()) {
            const int literal = hasLiteralCode ? literals.Read(bits, kFlip) : static_cast<int>(bits.Read(8));
            if (literal < 0 || !output.AddByte(static_cast<uint8_t>(literal)))
                return false;
            continue;
        }
        const uint32_t low = bits.Read(lowBits);
        const int high = distances.Read(bits, kFlip);
        const int length = lengths.Read(bits, kFlip);
        if (high < 0 || length < 0)
            return false;
        const size_t count =
            static_cast<size_t>(length) + (length == kLongLength ? bits.Read(8) : 0) + (hasLiteralCode ? 3 : 2);
        const size_t distance = (static_cast<size_t>(high) << lowBits) + low + 1;
        if (!output.CopyBack(distance, std::min(count, member.size - output.GetSize())))
            return false;
    }
    return !bits.HasOverrun();
}

} // namespace client
