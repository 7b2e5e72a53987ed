// What the compression methods of archives share: reading bits from the lowest one on, codes of different lengths, and
// the growing output.
#pragma once

#include "base/text/string_a.h"

#include <array>
#include <span>

namespace client {

// Reads bits. Behind the end of the bytes it returns zeros and remembers that they ended.
class C_ZipBits
{
public:
    explicit C_ZipBits(std::span<const uint8_t> bytes)
        : mBytes(bytes)
    {
    }

    uint32_t Read(int count); // count: up to 16
    uint32_t ReadBit() { return Read(1); }
    void SkipToByte();
    bool HasOverrun() const { return mOverrun; }

private:
    std::span<const uint8_t> mBytes;
    size_t mNext = 0;
    uint32_t mBits = 0;
    int mCount = 0;
    bool mOverrun = false;
};

// A prefix code whose codes ascend within each length, shorter ones first.
class C_ZipCode
{
public:
    // A length of 0 means that the symbol does not occur. Returns false when no such code exists or when some bit
    // sequences have no symbol; only a code of a single bit may lack its second symbol.
    bool Build(std::span<const uint8_t> lengths);

    // With `flip` 1 every bit is read inverted. Returns -1 for bits that are no code.
    int Read(C_ZipBits& bits, uint32_t flip = 0) const;

private:
    static constexpr int kLongest = 16;
    std::array<uint16_t, kLongest + 1> mCounts{};
    std::array<uint16_t, 320> mSymbols{};
};

// The unpacked bytes of a member. Memory grows with what is written, because the announced size may be wrong.
class C_ZipOutput
{
public:
    // The limit for one member: a few packed bytes can unpack to gigabytes.
    static inline int64_t s_Limit = 0x40000000;

    C_ZipOutput(size_t announced, size_t packed);

    size_t GetSize() const { return mSize; }
    // Returns false at the limit.
    bool AddByte(uint8_t byte);
    bool CopyBack(size_t distance, size_t length); // bytes before the start count as zero

    // Returns room to write into, which is empty at the limit. The writer then reports with Added how much it wrote.
    std::span<uint8_t> GetRoom();
    void Added(size_t count);

    uint32_t GetCrc(); // the checksum of everything written so far
    C_StringA TakeData();

private:
    bool HasRoom(size_t count);
    void SetCapacity(size_t capacity);

    C_StringA mData;
    uint8_t* mBytes = nullptr;
    size_t mCapacity = 0;
    size_t mSize = 0;
    size_t mSummed = 0;
    uint32_t mCrc = 0;
};

} // namespace client
