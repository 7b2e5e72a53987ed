// Reads BMP files with all common headers, depths and compressions.
#include "graphics/decoders/raw_image.h"
#include "graphics/decoders/system_images.h"

#include <algorithm>
#include <array>
#include <bit>
#include <limits>
#include <span>
#include <vector>

namespace client {

namespace {

// The order matters: the values 0 to 3 are compared directly with the compression number from the
// file.
enum Compression : uint32_t { kUncompressed, kRle8, kRle4, kBitFields };

// Fields that a short header lacks keep their zeros. A 12-byte header therefore counts as
// uncompressed, without a resolution and with a colour table of full length.
struct BmpHeader
{
    uint32_t size = 0;
    uint32_t width = 0;
    // Kept unsigned as read; a negative number, seen after a cast to int32_t, means that the rows
    // run from the top down.
    uint32_t height = 0;
    uint32_t planes = 0;
    uint32_t bits = 0;
    uint32_t compression = 0;
    uint32_t resolutionX = 0;
    uint32_t resolutionY = 0;
    uint32_t colours = 0;
    uint32_t masks[4] = {}; // red, green, blue, alpha

    bool HasOwnMasks() const { return size == 52 || size == 56 || size >= 108; }
    bool IsRare() const { return size == 52 || size == 56 || static_cast<int32_t>(height) < 0; }
};

// Reads the header from its size field on and leaves the source right behind it. Sizes other than
// those checked here are refused, because the size decides which fields follow.
bool ReadBmpInfoHeader(C_BitmapSource& source, BmpHeader& header)
{
    if (!source.ReadUInt32(header.size))
        return false;
    if (header.size == 12)
        return source.ReadUInt16(header.width) && source.ReadUInt16(header.height) &&
               source.ReadUInt16(header.planes) && source.ReadUInt16(header.bits);
    if (header.size != 40 && header.size != 52 && header.size != 56 && header.size != 64 && header.size != 108 &&
        header.size != 124)
        return false;
    // Both numbers are read only to move the source on; the decoder does without them.
    uint32_t imageSize, important;
    if (!(source.ReadUInt32(header.width) && source.ReadUInt32(header.height) && source.ReadUInt16(header.planes) &&
          source.ReadUInt16(header.bits) && source.ReadUInt32(header.compression) && source.ReadUInt32(imageSize) &&
          source.ReadUInt32(header.resolutionX) && source.ReadUInt32(header.resolutionY) &&
          source.ReadUInt32(header.colours) && source.ReadUInt32(important)))
        return false;
    // Counts the bytes consumed so far, including the size field. With 108 bytes, four masks bring
    // it to 56 and the last line skips 52; with 52 bytes, three masks leave nothing to skip.
    uint32_t read = 40;
    if (header.HasOwnMasks()) {
        for (uint32_t& mask : std::span(header.masks).first(header.size == 52 ? 3 : 4)) {
            if (!source.ReadUInt32(mask))
                return false;
            read += 4;
        }
    }
    return source.Skip(header.size - read);
}

// Lets through only the combinations that ReadPixels can handle, so the row readers need not check
// depth or compression again.
bool IsSupported(const BmpHeader& header)
{
    const uint32_t bits = header.bits;
    if (header.planes != 1 || (bits != 1 && bits != 4 && bits != 8 && bits != 16 && bits != 24 && bits != 32))
        return false;
    // Keeps the colour table within the 256 palette entries: 4 bits allow at most 16 colours. At
    // greater depths the number is ignored, since no table is read.
    if (bits <= 8 && header.colours > 1u << bits)
        return false;
    switch (header.compression) {
    case kUncompressed: return true;
    case kRle8: return bits == 8;
    case kRle4: return bits == 4;
    case kBitFields: return bits == 16 || bits == 32;
    default: return false;
    }
}

// Refuses masks that share a bit or reach beyond a 16-bit pixel. 0xF800, 0x07E0 and 0x001F pass;
// 0x7C00 and 0x0C00 together do not. A mask of zero passes and makes its channel 0.
bool AreMasksSound(const BmpHeader& header)
{
    uint32_t seen = 0;
    for (uint32_t mask : header.masks) {
        if (mask & seen || (header.bits == 16 && mask > 0xFFFF))
            return false;
        seen |= mask;
    }
    return true;
}

// Shifts the bits of the mask so that the highest one becomes the highest bit of the channel.
uint8_t Channel(uint32_t pixel, uint32_t mask)
{
    // For the mask 0x03E0 the top bit is 9, so the value moves right by 2 and a full channel gives
    // 0xF8. For 0x001F it is 4, and the value moves left by 3. An empty mask gives -1, which only
    // shifts a zero.
    const int top = 31 - std::countl_zero(mask);
    const uint32_t value = pixel & mask;
    return static_cast<uint8_t>(top >= 7 ? value >> (top - 7) : value << (7 - top));
}

using Palette = std::array<S_PaletteColour, 256>;

// The raster stores each pixel as blue, green, red, which is also the order of the file.
void Put(uint8_t* pixel, S_PaletteColour colour)
{
    pixel[0] = colour.blue;
    pixel[1] = colour.green;
    pixel[2] = colour.red;
}

// Reads uncompressed indexes of 1, 4 or 8 bits.
bool ReadIndexedRows(C_RawImage& image, C_BitmapSource& source, int bits, const Palette& palette)
{
    const int32_t width = image.GetWidth();
    // Each row in the file fills whole groups of 32 bits: 33 pixels of 1 bit take 8 bytes, not 5.
    std::vector<uint8_t> line((static_cast<size_t>(width) * bits + 31) / 32 * 4);
    const int mask = (1 << bits) - 1;
    // The file begins with the bottom row, so the raster is filled upwards.
    for (int32_t y = image.GetHeight() - 1; y >= 0; --y) {
        if (!source.Read(line.data(), line.size()))
            return false;
        uint8_t* pixel = image.Row(y);
        for (int32_t x = 0; x < width; ++x, pixel += 3) {
            const size_t bit = static_cast<size_t>(x) * bits;
            // The leftmost pixel is in the highest bits. With 1 bit per pixel, x = 10 is in byte 1
            // and is shifted right by 8 - 1 - 2 = 5. The mask keeps the index below 1 << bits, so
            // it stays inside the palette.
            Put(pixel, palette[line[bit >> 3] >> (8 - bits - (bit & 7)) & mask]);
        }
    }
    return true;
}

// Reads run-length encoded indexes of 4 or 8 bits, with escape codes for line ends, jumps and the end. Pixels outside
// the picture are ignored.
bool ReadRuns(C_RawImage& image, C_BitmapSource& source, int bits, const Palette& palette)
{
    // Rows are counted from the bottom here, and paint turns them over. Both numbers may pass the
    // edges of the picture, so paint checks them before it touches the raster.
    int64_t x = 0, row = 0;
    const auto paint = [&](uint8_t index) {
        if (x < image.GetWidth() && row < image.GetHeight())
            Put(image.Row(static_cast<int32_t>(image.GetHeight() - 1 - row)) + 3 * x, palette[index]);
        ++x;
    };
    // The high half comes first, so a 4-bit run with the value 0x12 paints 1, 2, 1, 2 and so on.
    const auto nibble = [](uint8_t value, int i) -> uint8_t { return i & 1 ? value & 15 : value >> 4; };

    // Data that fill the last row may stop there with a line end; the end code is not required.
    // Running out of bytes before that is a failure.
    while (row < image.GetHeight()) {
        uint8_t count, value;
        if (!source.ReadByte(count) || !source.ReadByte(value))
            return false;
        if (count > 0) {
            for (int i = 0; i < count; ++i)
                paint(bits == 8 ? value : nibble(value, i));
        } else if (value == 0) {
            x = 0;
            ++row;
        } else if (value == 1) {
            return true;
        } else if (value == 2) {
            uint8_t right, up;
            if (!source.ReadByte(right) || !source.ReadByte(up))
                return false;
            // A jump moves relative to the current place and paints nothing, so the pixels passed
            // over keep what they had.
            x += right;
            row += up;
        } else {
            uint8_t literal[256];
            // Literal codes run from 3 to 255 and are padded to an even number of bytes. Five
            // 4-bit indexes take 3 bytes, so 4 are read; 255 indexes of 8 bits take 256, exactly
            // the buffer.
            const size_t bytes = bits == 8 ? value : (value + 1) / 2;
            if (!source.Read(literal, (bytes + 1) & ~size_t(1)))
                return false;
            for (int i = 0; i < value; ++i)
                paint(bits == 8 ? literal[i] : nibble(literal[i / 2], i));
        }
    }
    return true;
}

// Reads two-byte pixels through the masks of the file, or with five bits for each channel when the
// file is uncompressed.
bool ReadBmpPixels16(C_RawImage& image, C_BitmapSource& source, const BmpHeader& header)
{
    static constexpr uint32_t kFive[] = {0x7C00, 0x03E0, 0x001F};
    const uint32_t* masks = header.compression == kBitFields ? header.masks : kFive;
    // Rounds the row up to a multiple of 4 bytes: 3 pixels take 6 bytes and are stored in 8.
    std::vector<uint8_t> line((2 * static_cast<size_t>(image.GetWidth()) + 3) & ~size_t(3));
    for (int32_t y = image.GetHeight() - 1; y >= 0; --y) {
        if (!source.Read(line.data(), line.size()))
            return false;
        uint8_t* pixel = image.Row(y);
        for (int32_t x = 0; x < image.GetWidth(); ++x, pixel += 3) {
            const uint32_t value = line[2 * x] | line[2 * x + 1] << 8;
            // The masks stand as red, green, blue but the colour takes blue first, hence the
            // falling indexes.
            Put(pixel, {Channel(value, masks[2]), Channel(value, masks[1]), Channel(value, masks[0])});
        }
    }
    return true;
}

// Reads straight into the raster without a line buffer. This depends on the raster having the same
// pixel order and the same row length, padding included, as the file.
bool ReadBmpPixels24(C_RawImage& image, C_BitmapSource& source)
{
    for (int32_t y = image.GetHeight() - 1; y >= 0; --y)
        if (!source.Read(image.Row(y), image.GetStride()))
            return false;
    return true;
}

bool ReadBmpPixels32(C_RawImage& image, C_BitmapSource& source, const BmpHeader& header)
{
    static constexpr uint32_t kBytes[] = {0xFF0000, 0xFF00, 0xFF, 0xFF000000};
    const uint32_t* masks = header.compression == kBitFields ? header.masks : kBytes;
    // The alpha mask of the header alone decides whether there is an alpha plane. Without one the
    // fourth byte is dropped, so a file that leaves it at zero does not turn out transparent.
    if (header.masks[3])
        image.CreateAlpha(255);
    // Four bytes per pixel always end on a multiple of 4, so no padding is added.
    std::vector<uint8_t> line(4 * static_cast<size_t>(image.GetWidth()));
    for (int32_t y = image.GetHeight() - 1; y >= 0; --y) {
        if (!source.Read(line.data(), line.size()))
            return false;
        uint8_t* pixel = image.Row(y);
        const uint8_t* bytes = line.data();
        for (int32_t x = 0; x < image.GetWidth(); ++x, pixel += 3, bytes += 4) {
            const uint32_t value = bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<uint32_t>(bytes[3]) << 24;
            Put(pixel, {Channel(value, masks[2]), Channel(value, masks[1]), Channel(value, masks[0])});
            if (image.HasAlpha())
                image.AlphaRow(y)[x] = Channel(value, masks[3]);
        }
    }
    return true;
}

// Entries are blue, green, red, and a fourth byte is read but not used. The count must not exceed
// 256, which IsSupported ensures.
bool ReadBmpPalette(C_BitmapSource& source, uint32_t count, size_t entrySize, Palette& palette)
{
    for (uint32_t i = 0; i < count; ++i) {
        uint8_t entry[4];
        if (!source.Read(entry, entrySize))
            return false;
        palette[i] = {entry[0], entry[1], entry[2]};
    }
    return true;
}

// Swaps rows from the outside in. With 5 rows it swaps 0 with 4 and 1 with 3, and row 2 stays
// where it is.
void TurnOver(C_RawImage& image)
{
    for (int32_t y = 0; y < image.GetHeight() / 2; ++y) {
        const int32_t other = image.GetHeight() - 1 - y;
        std::swap_ranges(image.Row(y), image.Row(y) + image.GetStride(), image.Row(other));
        if (image.HasAlpha())
            std::swap_ranges(image.AlphaRow(y), image.AlphaRow(y) + image.GetAlphaStride(), image.AlphaRow(other));
    }
}

// Run-length data must be sorted out first, because their depths of 4 and 8 bits would also match
// the reader for plain indexes.
bool ReadPixels(C_RawImage& image, C_BitmapSource& source, const BmpHeader& header, const Palette& palette)
{
    const int bits = static_cast<int>(header.bits);
    if (header.compression == kRle4 || header.compression == kRle8)
        return ReadRuns(image, source, bits, palette);
    if (bits <= 8)
        return ReadIndexedRows(image, source, bits, palette);
    if (bits == 16)
        return ReadBmpPixels16(image, source, header);
    return bits == 24 ? ReadBmpPixels24(image, source) : ReadBmpPixels32(image, source, header);
}

// Rows from the top down, and headers of 52 or 56 bytes, are accepted only with `takesRareOnes`, which is set for
// showing a picture.
bool ReadBmpFile(C_RawImage& image, C_BitmapSource& source, bool takesRareOnes)
{
    // The caller has already passed the two signature bytes, but the pixel offset counts from the
    // start of the file.
    const size_t start = source.Tell() - 2;
    uint32_t fileSize, reserved, pixelOffset;
    BmpHeader header;
    if (!source.ReadUInt32(fileSize) || !source.ReadUInt32(reserved) || !source.ReadUInt32(pixelOffset) ||
        !ReadBmpInfoHeader(source, header) || !IsSupported(header) || (header.IsRare() && !takesRareOnes))
        return false;
    if (header.compression == kBitFields) {
        // Shorter headers are followed by three separate masks and none for alpha, so such files
        // get no alpha plane.
        for (int i = 0; i < 3 && !header.HasOwnMasks(); ++i)
            if (!source.ReadUInt32(header.masks[i]))
                return false;
        if (!AreMasksSound(header))
            return false;
    }
    Palette palette; // indexes beyond the colour table are black
    uint32_t colours = 0;
    if (header.bits <= 8)
        colours = header.colours ? header.colours : 1u << header.bits;
    if (!ReadBmpPalette(source, colours, header.size == 12 ? 3 : 4, palette))
        return false;

    const auto height = static_cast<int32_t>(header.height);
    // The lowest 32-bit number has no positive counterpart, so it is not negated and goes to Begin
    // as it stands.
    const bool isTurnedOver = height < 0 && height > std::numeric_limits<int32_t>::min();
    if (!image.Begin(static_cast<int32_t>(header.width), isTurnedOver ? -height : height))
        return false;
    image.SetResolution(static_cast<int32_t>(header.resolutionX), static_cast<int32_t>(header.resolutionY));
    const size_t read = source.Tell() - start;
    // Jumps over whatever lies between the tables and the pixels. With a 40-byte header and no
    // table, 54 bytes have been read, so an offset of 54 skips nothing. A smaller offset is
    // ignored and reading goes on from here.
    if (pixelOffset > read && !source.Skip(pixelOffset - read))
        return false;

    if (!ReadPixels(image, source, header, palette))
        return false;
    // The row readers put the first row of the file at the bottom, so a picture stored from the
    // top down is upside down until now.
    if (isTurnedOver)
        TurnOver(image);
    return true;
}

} // namespace

// The source must stand just after the two signature bytes.
bool C_RawImage::ReadBmp(C_BitmapSource& source)
{
    return ReadBmpFile(*this, source, false);
}

// Starts at the signature instead, and passes over it without looking at it.
bool ReadAnyBmp(C_BitmapSource& source, C_RawImage& image)
{
    return source.Skip(2) && ReadBmpFile(image, source, true);
}

} // namespace client
