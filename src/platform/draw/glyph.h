// The picture of a letter: how much of each pixel it covers, independent of the colour of the text.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <vector>

namespace platform {

inline namespace drawing {

// The ink of neighbouring pixels, from 0 to 256 each.
inline constexpr int kStripWidth = 4;
using StripInk = std::array<uint16_t, kStripWidth>;

// Only strips with ink are kept. Most pixels around a letter are empty, and skipping them doubles the speed of all
// text.
struct Glyph
{
    struct Strip
    {
        int16_t x; // from the top left corner of the picture
        int16_t y;
        StripInk ink;
    };
    int left = 0; // from the pen position to the picture
    int top = 0;  // from the baseline to the picture, less than 0 above it
    int width = 0;
    int height = 0;
    std::vector<Strip> strips;

    // Takes how much of each pixel is covered, from 0 to 255: rows that begin `pitch` bytes apart. The picture is at
    // least as wide as a strip.
    void SetPicture(int coveredWidth, int coveredHeight, const uint8_t* cover, ptrdiff_t pitch);
};

// Mixes the colour of a text with what lies under it, four pixels at once.
class TextBlender
{
public:
    explicit TextBlender(uint32_t rgb);

    void Lay(const StripInk& ink, uint32_t* pixels) const
    {
        const Channels share = {ink[0], ink[0], ink[1], ink[1], ink[2], ink[2], ink[3], ink[3]};
        Channels under;
        std::memcpy(&under, pixels, sizeof under);
        const Channels blueRed = under & 0xFF;
        const Channels green = under >> 8;
        const Channels mixed =
            ((blueRed * 256 + (mBlueRed - blueRed) * share) >> 8) | ((green * 256 + (mGreen - green) * share) & 0xFF00);
        // The top byte, which was mixed together with the green, becomes 0 where ink lies.
        const Channels result = mixed & (reinterpret_cast<Channels>(share == 0) | kColours);
        std::memcpy(pixels, &result, sizeof result);
    }

private:
    // Every second channel of the pixels, with room to be multiplied.
    using Channels = uint16_t __attribute__((vector_size(16)));
    static constexpr Channels kColours = {0xFFFF, 0xFF, 0xFFFF, 0xFF, 0xFFFF, 0xFF, 0xFFFF, 0xFF};

    Channels mBlueRed;
    Channels mGreen;
};

} // namespace drawing

} // namespace platform
