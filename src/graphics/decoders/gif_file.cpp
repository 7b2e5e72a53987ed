/*
 * Walks through the blocks of a GIF file and unpacks its pictures. ReadScreen must come first,
 * since it sets the palette that pictures without their own table receive. Next then stops just
 * before the data of a picture, and ReadIndexes or SkipSubBlocks must consume them before Next is
 * called again. All of them share the position of one source, so their order is the order of the
 * file.
 */
#include "graphics/decoders/gif_file.h"

#include <algorithm>
#include <cstring>

namespace client {

bool GifFile::ReadGifColourTable(int bits, std::array<S_PaletteColour, 256>& palette)
{
    palette = {};
    // The callers pass 1 to 8 bits: packed & 7 equal to 1 gives 2 bits and thus 4 colours.
    for (int i = 0; i < 1 << bits; ++i) {
        uint8_t rgb[3];
        if (!mSource.Read(rgb, 3))
            return false;
        palette[i] = {rgb[2], rgb[1], rgb[0]};
    }
    return true;
}

bool GifFile::ReadScreen()
{
    uint32_t width, height, packed, background, aspect;
    if (!(mSource.ReadUInt16(width) && mSource.ReadUInt16(height) && mSource.ReadUInt8(packed) &&
          mSource.ReadUInt8(background) && mSource.ReadUInt8(aspect)))
        return false;
    mWidth = static_cast<int32_t>(width);
    mHeight = static_cast<int32_t>(height);
    if (packed & 0x80)
        return ReadGifColourTable((packed & 7) + 1, mPalette);
    // Without a table for the whole file, each index stands for the grey of the same value.
    for (int i = 0; i < 256; ++i) {
        const uint8_t grey = static_cast<uint8_t>(i);
        mPalette[i] = {grey, grey, grey};
    }
    return true;
}

// Each block starts with its length, and a length of zero ends the chain. False means that the
// source ended before that zero.
bool GifFile::SkipSubBlocks()
{
    uint8_t size;
    while (mSource.ReadByte(size)) {
        if (size == 0)
            return true;
        if (!mSource.Skip(size))
            return false;
    }
    return false;
}

// Only a graphic control extension is used; it describes the next picture. All others are skipped.
bool GifFile::ReadExtension(GifPicture& next)
{
    uint8_t label;
    if (!mSource.ReadByte(label))
        return false;
    if (label != 0xF9)
        return SkipSubBlocks();
    uint32_t size = 0, packed, delay, transparentIndex;
    // A size of zero is already the end of the chain, so nothing more may be skipped. A failed
    // read also leaves zero here, and Next then finds the end of the data itself.
    if (!mSource.ReadUInt8(size) || size != 4)
        return size == 0 || (mSource.Skip(size) && SkipSubBlocks());
    if (!mSource.ReadUInt8(packed) || !mSource.ReadUInt16(delay) || !mSource.ReadUInt8(transparentIndex))
        return false;
    next.transparentIndex = packed & 1 ? static_cast<int32_t>(transparentIndex) : -1;
    // The file counts in hundredths of a second: 5 becomes 50 ms.
    next.delay = static_cast<int32_t>(delay) * 10;
    // With packed = 0x09, bit 0 says that there is a transparent index, and the next three bits
    // give disposal 2.
    next.disposal = packed >> 2 & 7;
    return SkipSubBlocks();
}

GifFile::Found GifFile::Next(GifPicture& picture)
{
    // Clears what an extension set for the picture before. It happens once per call, so that
    // extensions met in the loop below still apply to the picture that follows them.
    picture = {};
    uint8_t mark;
    while (mSource.ReadByte(mark)) {
        if (mark == ';')
            return Found::Trailer;
        if (mark == '!' && !ReadExtension(picture))
            return Found::NoMoreData;
        // Finished extensions and unknown bytes between blocks both end up here and are passed
        // over.
        if (mark != ',')
            continue;
        uint32_t left, top, width, height, packed, codeSize;
        if (!(mSource.ReadUInt16(left) && mSource.ReadUInt16(top) && mSource.ReadUInt16(width) &&
              mSource.ReadUInt16(height) && mSource.ReadUInt8(packed)))
            return Found::NoMoreData;
        picture.left = static_cast<int32_t>(left);
        picture.top = static_cast<int32_t>(top);
        picture.width = static_cast<int32_t>(width);
        picture.height = static_cast<int32_t>(height);
        picture.interlaced = packed & 0x40;
        picture.palette = mPalette;
        // A table of its own replaces the common palette for this picture only. The code size is
        // read here too, so that the source stands at the first data block.
        if ((packed & 0x80 && !ReadGifColourTable((packed & 7) + 1, picture.palette)) || !mSource.ReadUInt8(codeSize))
            return Found::NoMoreData;
        picture.minimumCodeSize = static_cast<int>(codeSize);
        return Found::Picture;
    }
    return Found::NoMoreData;
}

bool GifFile::ReadIndexes(const GifPicture& picture, PixelBlock& indexes, bool& sound)
{
    std::vector<uint8_t> data;
    // Joins the blocks into one run of bytes, because codes may cross from one block to the next.
    // The starting size of 1 only lets the loop begin.
    for (uint8_t size = 1; size != 0;) {
        if (!mSource.ReadByte(size))
            return false;
        const size_t end = data.size();
        data.resize(end + size);
        if (!mSource.Read(data.data() + end, size))
            return false;
    }
    const size_t width = picture.width;
    indexes = PixelBlock(width * picture.height);
    sound = DecodeGifFrameLzw(data, picture.minimumCodeSize, {indexes.data(), indexes.size()});
    if (!picture.interlaced)
        return true;

    static constexpr struct
    {
        int32_t first, step;
    } passes[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
    PixelBlock sorted(indexes.size());
    const uint8_t* from = indexes.data();
    // Interlaced rows come in four passes. With 10 rows the order is 0, 8, then 4, then 2, 6, then
    // the odd ones, so the fifth decoded row belongs at row 6.
    for (const auto& pass : passes)
        for (int32_t y = pass.first; y < picture.height; y += pass.step, from += width)
            std::memcpy(sorted.data() + y * width, from, width);
    indexes = std::move(sorted);
    return true;
}

bool DecodeGifFrameLzw(std::span<const uint8_t> data, int minimumCodeSize, std::span<uint8_t> indexes)
{
    if (minimumCodeSize < 1 || minimumCodeSize > 11)
        return false;
    constexpr int kTableSize = 4096;
    // A string is a chain: its last index, and the entry for everything before it. Length and
    // first index are kept so that neither needs a walk along the chain.
    struct Entry
    {
        uint16_t prefix;
        uint16_t length;
        uint8_t first;
        uint8_t last;
    };
    std::vector<Entry> table(kTableSize);
    // With a minimum code size of 2, the codes 0 to 3 are single indexes, 4 clears, 5 ends, and
    // new strings start at 6 with codes of 3 bits.
    const int clear = 1 << minimumCodeSize;
    for (int i = 0; i < clear; ++i)
        table[i] = {0, 1, static_cast<uint8_t>(i), static_cast<uint8_t>(i)};

    int width = minimumCodeSize + 1;
    int next = clear + 2;
    int previous = -1;
    uint32_t bits = 0;
    int bitCount = 0;
    size_t done = 0;
    auto byte = data.begin();
    while (done < indexes.size()) {
        while (bitCount < width) {
            // Data that stop early do not count as damage; the remaining indexes are left
            // untouched.
            if (byte == data.end())
                return true;
            // New bytes go above the bits still waiting. At most 11 bits wait when 8 are added, so
            // 32 are enough.
            bits |= static_cast<uint32_t>(*byte++) << bitCount;
            bitCount += 8;
        }
        const int code = bits & ((1 << width) - 1);
        bits >>= width;
        bitCount -= width;

        if (code == clear) {
            width = minimumCodeSize + 1;
            next = clear + 2;
            previous = -1;
            continue;
        }
        if (code == clear + 1)
            return true;
        // The first code after a clear must be a single index. Later ones may also name the entry
        // about to be made, but nothing beyond it.
        if (previous < 0 ? code > clear : code > next)
            return false;
        // When the table is full, it does not change until the next clear code.
        if (previous >= 0 && next < kTableSize) {
            // If the code is the new entry itself, its last index equals the first of the previous
            // string. After code 1, code 6 with next = 6 becomes the string 1, 1. So the entry
            // must be made before the output below.
            const uint8_t last = table[code == next ? previous : code].first;
            table[next] = {static_cast<uint16_t>(previous), static_cast<uint16_t>(table[previous].length + 1),
                           table[previous].first, last};
            // The width grows once the next code no longer fits: at next = 8, codes go from 3 to 4
            // bits. It stops at 12, the width of a full table.
            if (++next == 1 << width && width < 12)
                ++width;
        }
        previous = code;

        // The table gives the string from its last index to its first.
        const size_t end = done + table[code].length;
        size_t place = end;
        // Fills the string backwards from its end. A string reaching beyond the picture is walked
        // in full, but only the part inside is stored.
        for (int at = code; place > done; at = table[at].prefix)
            if (--place < indexes.size())
                indexes[place] = table[at].last;
        done = std::min(end, indexes.size());
    }
    return true;
}

} // namespace client
