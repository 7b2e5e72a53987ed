// Reads PCX files: run-length encoded, with one plane and a palette, or up to four planes of one bit.
#include "graphics/decoders/raw_image.h"

#include <algorithm>
#include <array>
#include <vector>

namespace client {

namespace {

// Decodes the runs of the file line by line. A run that would go beyond the end of the picture ends the data.
class PcxRuns
{
public:
    PcxRuns(C_BitmapSource& source, uint64_t total)
        : mSource(source)
        , mLeft(total)
    {
    }

    // False at the end of the data; the line then contains what was read before.
    bool ReadLine(std::vector<uint8_t>& line)
    {
        std::fill(line.begin(), line.end(), 0);
        for (size_t done = 0; done < line.size();) {
            if (mCount == 0 && !NextRun())
                return false;
            const size_t now = std::min<size_t>(mCount, line.size() - done);
            std::fill_n(line.begin() + done, now, mValue);
            done += now;
            mCount -= now;
        }
        return true;
    }

private:
    bool NextRun()
    {
        while (mCount == 0) {
            if (!mSource.ReadByte(mValue))
                return false;
            mCount = 1;
            if (mValue >= 0xC0) {
                mCount = mValue & 0x3F;
                if (!mSource.ReadByte(mValue))
                    return false;
            }
        }
        if (mCount > mLeft)
            return false;
        mLeft -= mCount;
        return true;
    }

    C_BitmapSource& mSource;
    uint64_t mLeft;
    size_t mCount = 0;
    uint8_t mValue = 0;
};

// Splits the bytes into one value per pixel; the leftmost is in the highest bits.
void UnpackPcxLine(const uint8_t* line, uint8_t* target, size_t bytes, int bits)
{
    const int mask = (1 << bits) - 1;
    for (size_t i = 0; i < bytes; ++i)
        for (int shift = 8 - bits; shift >= 0; shift -= bits)
            *target++ = line[i] >> shift & mask;
}

using Palette = std::array<S_PaletteColour, 256>;

bool ReadPcxPalette(C_BitmapSource& source, int count, Palette& palette)
{
    for (int i = 0; i < count; ++i) {
        uint8_t rgb[3];
        if (!source.Read(rgb, 3))
            return false;
        palette[i] = {rgb[2], rgb[1], rgb[0]};
    }
    return true;
}

// The palette of 256 colours is at the end of the file, after a byte with the value 12.
bool ReadTrailer(C_BitmapSource& source, Palette& palette)
{
    constexpr size_t size = 1 + 3 * 256;
    uint8_t mark;
    return source.Size() >= size && source.Seek(source.Size() - size) && source.ReadByte(mark) && mark == 12 &&
           ReadPcxPalette(source, 256, palette);
}

} // namespace

bool C_RawImage::ReadPcx(C_BitmapSource& source)
{
    const size_t start = source.Tell() - 1;
    uint32_t version, encoding, bits, left, top, right, bottom, dpiX, dpiY, reserved, planes, lineBytes;
    Palette palette;
    if (!(source.ReadUInt8(version) && source.ReadUInt8(encoding) && source.ReadUInt8(bits) &&
          source.ReadUInt16(left) && source.ReadUInt16(top) && source.ReadUInt16(right) && source.ReadUInt16(bottom) &&
          source.ReadUInt16(dpiX) && source.ReadUInt16(dpiY) && ReadPcxPalette(source, 16, palette) &&
          source.ReadUInt8(reserved) && source.ReadUInt8(planes) && source.ReadUInt16(lineBytes)))
        return false;
    if (encoding != 1 || (bits != 1 && bits != 2 && bits != 4 && bits != 8) || planes < 1 ||
        planes > (bits == 1 ? 4 : 1))
        return false;
    if (!Begin(int64_t(right) - left + 1, int64_t(bottom) - top + 1))
        return false;
    SetResolution(static_cast<int32_t>(dpiX * 10000 / 254), static_cast<int32_t>(dpiY * 10000 / 254));

    const size_t values = lineBytes * size_t(8) / bits;
    if (values < static_cast<size_t>(mWidth))
        return false;
    if (bits == 8 && !ReadTrailer(source, palette))
        return false;
    if (!source.Seek(start + 128))
        return false;

    std::vector<uint8_t> line(static_cast<size_t>(lineBytes) * planes), plane(values), indexes(values);
    PcxRuns runs(source, static_cast<uint64_t>(line.size()) * mHeight);
    bool more = true;
    for (int32_t y = 0; y < mHeight && more; ++y) {
        more = runs.ReadLine(line); // a truncated file keeps its lines, and the rest is black
        std::fill(indexes.begin(), indexes.end(), 0);
        for (uint32_t k = 0; k < planes; ++k) {
            UnpackPcxLine(line.data() + static_cast<size_t>(k) * lineBytes, plane.data(), lineBytes,
                          static_cast<int>(bits));
            for (int32_t x = 0; x < mWidth; ++x)
                indexes[x] |= plane[x] << k;
        }
        uint8_t* pixel = Row(y);
        for (int32_t x = 0; x < mWidth; ++x, pixel += 3) {
            const S_PaletteColour colour = palette[indexes[x]];
            pixel[0] = colour.blue;
            pixel[1] = colour.green;
            pixel[2] = colour.red;
        }
    }
    return true;
}

} // namespace client
