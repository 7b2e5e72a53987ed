/*
 * Paints boxes that are lighter at the top and encodes them as PNG files. Paint fills the rows
 * with shades from Mixed, and for an outlined box the edge is painted over before MakeFile encodes
 * the picture.
 */
#include "sample/box_picture.h"

#include "platform/draw/bitmap.h"

#include <algorithm>

namespace sample {

namespace {

// Mixes part/whole of a grey into each colour channel.
uint32_t Mixed(uint32_t colour, uint32_t grey, int part, int whole)
{
    // The highest byte is FF whatever colour has there; the loop fills the three below it.
    uint32_t mixed = 0xFF000000;
    for (int shift = 0; shift < 24; shift += 8) {
        const int channel = static_cast<int>(colour >> shift & 0xFF);
        // The difference is negative when darkening, so this is done with int. Channel 64 with
        // grey 255 and 32/64 gives 64 + 95 = 159.
        mixed |= static_cast<uint32_t>(channel + (static_cast<int>(grey) - channel) * part / whole) << shift;
    }
    return mixed;
}

platform::Picture Paint(uint32_t colour, int width, int height)
{
    platform::Picture picture;
    picture.width = width;
    picture.height = height;
    // The first row is half white, the last only 1/(2 * height).
    for (int y = 0; y < height; ++y)
        picture.pixels.insert(picture.pixels.end(), static_cast<size_t>(width),
                              Mixed(colour, 255, height - y, 2 * height));
    return picture;
}

std::vector<uint8_t> MakeFile(const platform::Picture& picture)
{
    const std::vector<std::byte> png = platform::EncodePng(picture);
    const auto* first = reinterpret_cast<const uint8_t*>(png.data());
    return {first, first + png.size()};
}

} // namespace

std::vector<uint8_t> DrawBox(uint32_t colour)
{
    // The pixels of a row are all alike, so a few columns are enough.
    return MakeFile(Paint(colour, 4, 32));
}

std::vector<uint8_t> DrawOutlinedBox(uint32_t colour, int width, int height)
{
    const uint32_t line = Mixed(colour, 0, 1, 4);
    platform::Picture picture = Paint(colour, width, height);
    for (int y = 0; y < height; ++y) {
        const auto row = picture.pixels.begin() + static_cast<ptrdiff_t>(y) * width;
        row[0] = row[width - 1] = line;
        if (y == 0 || y == height - 1)
            std::fill_n(row, width, line);
    }
    return MakeFile(picture);
}

} // namespace sample
