/*
 * Provides the parts an unpacker combines: C_ZipBits delivers bits, C_ZipCode turns them into
 * symbols, and C_ZipOutput collects the resulting bytes. Errors are reported by return values or,
 * for the input, by a flag that stays set. The output grows on demand up to a limit and keeps a
 * running checksum.
 */
#include "base/packing/zip_bits.h"

#include <algorithm>
#include <cstring>

#include <zlib.h>

namespace client {

uint32_t C_ZipBits::Read(int count)
{
    // New bytes go above the waiting bits. With count up to 16, at most 23 bits are held, so 32
    // are enough. Behind the end mCount still rises, which yields the zeros.
    while (mCount < count) {
        mOverrun |= mNext >= mBytes.size();
        if (!mOverrun)
            mBits |= uint32_t{mBytes[mNext++]} << mCount;
        mCount += 8;
    }
    const uint32_t value = mBits & ((1u << count) - 1);
    mBits >>= count;
    mCount -= count;
    return value;
}

void C_ZipBits::SkipToByte()
{
    // Bytes are loaded whole, so the remainder belongs to the current byte: of 13 waiting bits 5
    // are dropped.
    Read(mCount % 8);
}

bool C_ZipCode::Build(std::span<const uint8_t> lengths)
{
    mCounts.fill(0);
    for (const uint8_t length : lengths)
        ++mCounts[length];
    mCounts[0] = 0;
    std::array<uint16_t, kLongest + 2> places{};
    int free = 1;
    int longest = 0;
    for (int length = 1; length <= kLongest; ++length) {
        const auto at = static_cast<size_t>(length);
        // Counts the codes still unused at this length. Lengths 1, 2, 2 give 1, then 0: complete.
        // Lengths 1, 1, 1 give -1: too many symbols.
        free = 2 * free - mCounts[at];
        if (free < 0)
            return false;
        if (mCounts[at])
            longest = length;
        places[at + 1] = static_cast<uint16_t>(places[at] + mCounts[at]);
    }
    // Going through the symbols in order keeps them ascending within each length, as Read expects.
    for (size_t symbol = 0; symbol < lengths.size(); ++symbol)
        if (lengths[symbol])
            mSymbols[places[lengths[symbol]]++] = static_cast<uint16_t>(symbol);
    return free == 0 || longest <= 1;
}

int C_ZipCode::Read(C_ZipBits& bits, uint32_t flip) const
{
    uint32_t code = 0;
    uint32_t first = 0; // the first code of this length
    uint32_t place = 0; // the place of its symbol
    for (size_t length = 1; length <= kLongest; ++length) {
        code = code << 1 | (bits.ReadBit() ^ flip);
        first <<= 1;
        const uint32_t count = mCounts[length];
        // With lengths 1, 2, 2 the bits 1, 0 pass length 1, then give code 2 with first 2 and
        // place 1: symbol 1.
        if (code < first + count)
            return mSymbols[place + code - first];
        first += count;
        place += count;
    }
    return -1;
}

C_ZipOutput::C_ZipOutput(size_t announced, size_t packed)
{
    constexpr size_t kUsualGain = 12;
    // The announced size counts only up to 12 times the packed one, but at least 4096: 1000 packed
    // bytes start with at most 12001.
    SetCapacity(std::min(announced, std::max<size_t>(packed * kUsualGain, 0x1000)) + 1);
}

void C_ZipOutput::SetCapacity(size_t capacity)
{
    // The upper bound keeps the size within int32_t for the text.
    capacity = std::min(capacity, static_cast<size_t>(std::clamp<int64_t>(s_Limit, 1, 0x7FFFFFF0)));
    if (capacity <= mCapacity)
        return;
    C_StringA larger = C_StringA::Sized(static_cast<int32_t>(capacity));
    auto* bytes = reinterpret_cast<uint8_t*>(larger.GetBytesForWrite());
    if (mSize)
        std::memcpy(bytes, mBytes, mSize);
    mData = std::move(larger);
    mBytes = bytes;
    mCapacity = capacity;
}

bool C_ZipOutput::HasRoom(size_t count)
{
    // Doubling keeps copying rare; at the limit the capacity stays and the check below fails.
    if (mCapacity - mSize < count)
        SetCapacity(std::max(mCapacity * 2, mSize + count));
    return mCapacity - mSize >= count;
}

bool C_ZipOutput::AddByte(uint8_t byte)
{
    if (!HasRoom(1))
        return false;
    mBytes[mSize++] = byte;
    return true;
}

bool C_ZipOutput::CopyBack(size_t distance, size_t length)
{
    if (!HasRoom(length))
        return false;
    // Goes byte by byte because source and target may overlap: distance 1 and length 5 repeat the
    // last byte five times.
    for (const size_t end = mSize + length; mSize < end; ++mSize)
        mBytes[mSize] = distance <= mSize ? mBytes[mSize - distance] : 0;
    return true;
}

std::span<uint8_t> C_ZipOutput::GetRoom()
{
    HasRoom(1);
    return {mBytes + mSize, mCapacity - mSize};
}

void C_ZipOutput::Added(size_t count)
{
    mSize += count;
}

uint32_t C_ZipOutput::GetCrc()
{
    // Adds only the bytes written since the last call.
    mCrc = static_cast<uint32_t>(crc32_z(mCrc, mBytes + mSummed, mSize - mSummed));
    mSummed = mSize;
    return mCrc;
}

C_StringA C_ZipOutput::TakeData()
{
    if (mSize == 0)
        return C_StringA("");
    // Cuts off the unused capacity. The memory leaves with the text, so this must be the last call
    // on the output.
    mData.SetLength(static_cast<int32_t>(mSize), 0);
    return std::move(mData);
}

} // namespace client
