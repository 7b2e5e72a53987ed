#include "sample/cup_picture.h"

#include "sample/scale.h"

#include "platform/draw/bitmap.h"

#include <algorithm>
#include <cmath>

namespace sample {

namespace {

constexpr int kSize = 64; // the size for which the discs are given

struct S_Disc
{
    double x;
    double y;
    double radius;
    uint32_t colour;
};

// The part of the pixel that the disc covers, from 0 to 1, in a picture of the given size.
double Cover(const S_Disc& disc, int x, int y, int size)
{
    const double scale = double(size) / kSize;
    const double distance = std::hypot(x + 0.5 - disc.x * scale, y + 0.5 - disc.y * scale);
    return std::clamp(disc.radius * scale - distance + 0.5, 0.0, 1.0);
}

uint32_t Mix(uint32_t under, uint32_t over, double share)
{
    uint32_t result = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const double a = under >> shift & 0xFF;
        const double b = over >> shift & 0xFF;
        result |= static_cast<uint32_t>(std::lround(a + (b - a) * share)) << shift;
    }
    return result;
}

} // namespace

std::vector<uint8_t> DrawCup(uint32_t drinkColour)
{
    const S_Disc discs[] = {
        {32, 33, 30, 0xC9D3DC},                            // saucer with its rim
        {32, 33, 28.5, 0xE9EFF4},  {32, 34, 21, 0xB9C5D0}, // shadow, handle, cup, drink, light
        {52, 20, 6, 0xF7FAFC},     {32, 32, 20, 0xFFFFFF},
        {32, 32, 17, drinkColour}, {27, 27, 5, Mix(drinkColour, 0xFFFFFF, 0.25)},
    };
    const int size = Scaled(kSize);
    platform::Picture picture;
    picture.width = picture.height = size;
    picture.hasAlpha = true;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            uint32_t colour = discs[0].colour;
            for (const S_Disc& disc : discs)
                colour = Mix(colour, disc.colour, Cover(disc, x, y, size));
            const double alpha = std::max(Cover(discs[0], x, y, size), Cover(discs[3], x, y, size));
            picture.pixels.push_back(static_cast<uint32_t>(std::lround(alpha * 255)) << 24 | colour);
        }
    const std::vector<std::byte> png = platform::EncodePng(picture);
    const auto* first = reinterpret_cast<const uint8_t*>(png.data());
    return {first, first + png.size()};
}

} // namespace sample
