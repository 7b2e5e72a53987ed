#include "platform/draw/glyph.h"

#include <algorithm>

namespace platform {

void Glyph::SetPicture(int coveredWidth, int coveredHeight, const uint8_t* cover, ptrdiff_t pitch)
{
    width = std::max(coveredWidth, kStripWidth);
    height = coveredHeight;
    // The last column of strips may overlap the one before. The strips are sorted by columns, so that overlapping ones
    // don't follow each other directly: a processor is slow to read again what it has only just written.
    for (int begin = 0; begin < coveredWidth; begin += kStripWidth) {
        const int x = std::min(begin, width - kStripWidth);
        const int end = std::min(begin + kStripWidth, coveredWidth);
        for (int y = 0; y < height; ++y) {
            const uint8_t* const row = cover + y * pitch;
            Strip strip = {static_cast<int16_t>(x), static_cast<int16_t>(y), {}};
            for (int i = begin; i < end; ++i)
                strip.ink[static_cast<size_t>(i - x)] = static_cast<uint16_t>(row[i] + (row[i] >> 7));
            if (strip.ink != StripInk())
                strips.push_back(strip);
        }
    }
    strips.shrink_to_fit();
}

TextBlender::TextBlender(uint32_t rgb)
{
    const auto blue = static_cast<uint16_t>(rgb & 0xFF);
    const auto green = static_cast<uint16_t>(rgb >> 8 & 0xFF);
    const auto red = static_cast<uint16_t>(rgb >> 16 & 0xFF);
    mBlueRed = Channels{blue, red, blue, red, blue, red, blue, red};
    mGreen = Channels{green, 0, green, 0, green, 0, green, 0};
}

} // namespace platform
