// What the compression methods of archives share: bits read from the lowest on, codes of different lengths, and the
// bytes of a member as they grow.
#pragma once

#include "base/text/string_a.h"

#include <array>
#include <span>

namespace client {

// Beyond the end it answers zeros and says so.
class C_ZipBits
{
public:
    explicit C_ZipBits(std::span<const uint8_t> bytes)
        : mBytes(bytes)
    {
    }

    uint32_t Read(int count); // up to 16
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

// Codes numbered in ascending order within each length, shorter ones first.
class C_ZipCode
{
public:
    // Length 0 means that the symbol does not occur. False when no such code exists or some bits lead nowhere; a code
    // of a single bit may miss its second symbol.
    bool Build(std::span<const uint8_t> lengths);

    // `flip` 1 reads every bit inverted. -1 for bits that mean nothing.
    int Read(C_ZipBits& bits, uint32_t flip = 0) const;

private:
    static constexpr int kLongest = 16;
    std::array<uint16_t, kLongest + 1> mCounts{};
    std::array<uint16_t, 320> mSymbols{};
};

// Grows with what is written, never with what was announced.
class C_ZipOutput
{
public:
    // No member may become larger: a few bytes can stand for gigabytes.
    static inline int64_t s_Limit = 0x40000000;

    C_ZipOutput(size_t announced, size_t packed);

    size_t GetSize() const { return mSize; }
    // False at the limit.
    bool AddByte(uint8_t byte);
    bool CopyBack(size_t distance, size_t length); // what lies before the start is zero

    // Room to write into, empty at the limit; then say how much was written.
    std::span<uint8_t> GetRoom();
    void Added(size_t count);

    uint32_t GetCrc(); // of everything so far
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
