/*
 * Moves rows of pixels between surfaces of 1, 4, 8, 24 or 32 bits and arrays of 32-bit colours.
 * LoadRow unpacks a run of pixels, looking up palette entries for the low depths, and StoreRow
 * packs such a run again, choosing an index for each colour through PaletteSearch. Both take x and
 * count in pixels and check neither against the surface, so callers must clip first.
 * DefaultPalette supplies colour tables for the depths that use indices.
 */
#include "platform/draw/pixels.h"

#include <climits>
#include <cstring>

namespace platform {

namespace {

// A palette may be shorter than the depth allows, so an index behind its end gives black.
uint32_t PaletteColour(const std::vector<uint32_t>& palette, size_t index)
{
    return index < palette.size() ? palette[index] : 0;
}

// Compares by the sum of the squared differences in the three colour bytes, at most 3 * 255 * 255
// = 195075. Of equally near entries the first one wins.
unsigned NearestIndex(const std::vector<uint32_t>& palette, uint32_t colour)
{
    int best = INT_MAX;
    unsigned nearest = 0;
    for (size_t i = 0; i < palette.size(); ++i) {
        int distance = 0;
        for (int shift = 0; shift < 24; shift += 8) {
            const int difference =
                static_cast<int>((palette[i] >> shift) & 0xFF) - static_cast<int>((colour >> shift) & 0xFF);
            distance += difference * difference;
        }
        if (distance < best) {
            best = distance;
            nearest = static_cast<unsigned>(i);
        }
    }
    return nearest;
}

// Remembers the last answer, because neighbouring pixels mostly have the same colour.
class PaletteSearch
{
public:
    explicit PaletteSearch(const std::vector<uint32_t>& palette)
        : mPalette(palette)
    {
    }
    unsigned operator()(uint32_t colour)
    {
        colour &= kRgb;
        if (colour != mColour) {
            mColour = colour;
            // Without a palette the result is 0 for dark and 1 for bright colours, which agrees
            // with the black and white that LoadRow assumes for 1 bit.
            mIndex = mPalette.empty() ? Brightness(colour) >= 128 : NearestIndex(mPalette, colour);
        }
        return mIndex;
    }

private:
    // Only a reference, so the palette must outlive the search.
    const std::vector<uint32_t>& mPalette;
    // The top byte is set, which no colour masked with kRgb can match, so the first call is sure
    // to search.
    uint32_t mColour = 0xFFFFFFFF;
    unsigned mIndex = 0;
};

} // namespace

// The order of the colours counts: a 1-bit surface with white at index 0 is treated as a coloured
// one.
bool IsMonochrome(const Surface& surface)
{
    const std::vector<uint32_t>& palette = surface.Palette();
    return surface.BitsPerPixel() == 1 &&
           (palette.empty() || (palette.size() == 2 && palette[0] == 0 && palette[1] == kRgb));
}

void LoadRow(const Surface& surface, int x, int y, int count, uint32_t* pixels)
{
    const auto* row = reinterpret_cast<const uint8_t*>(surface.Row(y));
    const std::vector<uint32_t>& palette = surface.Palette();
    switch (surface.BitsPerPixel()) {
    case 32: std::memcpy(pixels, row + static_cast<size_t>(x) * 4, static_cast<size_t>(count) * 4); break;
    case 24:
        row += static_cast<size_t>(x) * 3;
        for (int i = 0; i < count; ++i, row += 3)
            pixels[i] = static_cast<uint32_t>(row[0] | (row[1] << 8) | (row[2] << 16));
        break;
    case 8:
        for (int i = 0; i < count; ++i)
            pixels[i] = PaletteColour(palette, row[x + i]);
        break;
    case 4:
        // The left pixel of a pair is in the high half of the byte: pixel 5 is the low half of
        // byte 2.
        for (int i = 0; i < count; ++i)
            pixels[i] = PaletteColour(palette, (row[(x + i) / 2] >> ((x + i) % 2 ? 0 : 4)) & 0xF);
        break;
    default: {
        const uint32_t colours[2] = {palette.empty() ? 0 : palette[0], palette.size() < 2 ? kRgb : palette[1]};
        // The leftmost pixel is the highest bit: pixel 10 is in byte 1, shifted down by 5.
        for (int i = 0; i < count; ++i)
            pixels[i] = colours[(row[(x + i) / 8] >> (7 - (x + i) % 8)) & 1];
    }
    }
}

void StoreRow(const Surface& surface, int x, int y, int count, const uint32_t* pixels)
{
    auto* row = reinterpret_cast<uint8_t*>(surface.Row(y));
    PaletteSearch index(surface.Palette());
    switch (surface.BitsPerPixel()) {
    case 32: std::memcpy(row + static_cast<size_t>(x) * 4, pixels, static_cast<size_t>(count) * 4); break;
    case 24:
        row += static_cast<size_t>(x) * 3;
        for (int i = 0; i < count; ++i, row += 3) {
            row[0] = static_cast<uint8_t>(pixels[i]);
            row[1] = static_cast<uint8_t>(pixels[i] >> 8);
            row[2] = static_cast<uint8_t>(pixels[i] >> 16);
        }
        break;
    case 8:
        for (int i = 0; i < count; ++i)
            row[x + i] = static_cast<uint8_t>(index(pixels[i]));
        break;
    case 4:
        for (int i = 0; i < count; ++i) {
            uint8_t& byte = row[(x + i) / 2];
            const unsigned value = index(pixels[i]) & 0xF;
            // The other half of the byte is kept, because it may belong to a pixel outside of the
            // run.
            byte = static_cast<uint8_t>((x + i) % 2 ? (byte & 0xF0) | value : (byte & 0x0F) | (value << 4));
        }
        break;
    default:
        for (int i = 0; i < count; ++i) {
            uint8_t& byte = row[(x + i) / 8];
            const unsigned bit = 0x80u >> ((x + i) % 8);
            byte = static_cast<uint8_t>(index(pixels[i]) ? byte | bit : byte & ~bit);
        }
    }
}

// For 8 bits the index itself holds the colour: 73 is 010 010 01 in binary, so red and green are 2
// * 255 / 7 = 72, blue is 1 * 255 / 3 = 85, and the entry is 0x484855.
std::vector<uint32_t> DefaultPalette(int bitsPerPixel)
{
    if (bitsPerPixel == 1)
        return {0, kRgb};
    std::vector<uint32_t> palette;
    if (bitsPerPixel == 4) {
        palette = {0x000000, 0x800000, 0x008000, 0x808000, 0x000080, 0x800080, 0x008080, 0xC0C0C0,
                   0x808080, 0xFF0000, 0x00FF00, 0xFFFF00, 0x0000FF, 0xFF00FF, 0x00FFFF, 0xFFFFFF};
    } else if (bitsPerPixel == 8) {
        // 3 bits of red and green, 2 of blue.
        for (uint32_t i = 0; i < 256; ++i)
            palette.push_back((((i >> 5) * 255 / 7) << 16) | ((((i >> 2) & 7) * 255 / 7) << 8) | ((i & 3) * 255 / 3));
    }
    return palette;
}

} // namespace platform
