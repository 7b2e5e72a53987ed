#include "sample/box_picture.h"

#include "platform/draw/bitmap.h"

#include <algorithm>

namespace sample {

std::vector<uint8_t> DrawBox(uint32_t colour)
{
    constexpr int kWidth = 4, kHeight = 32;
    platform::Picture picture;
    picture.width = kWidth;
    picture.height = kHeight;
    for (int y = 0; y < kHeight; ++y) {
        uint32_t row = 0xFF000000;
        for (int shift = 0; shift < 24; shift += 8) {
            const int part = static_cast<int>(colour >> shift & 0xFF);
            row |= static_cast<uint32_t>(part + (255 - part) * (kHeight - y) / (2 * kHeight)) << shift;
        }
        picture.pixels.insert(picture.pixels.end(), kWidth, row);
    }
    const std::vector<std::byte> png = platform::EncodePng(picture);
    const auto* first = reinterpret_cast<const uint8_t*>(png.data());
    return {first, first + png.size()};
}

} // namespace sample
