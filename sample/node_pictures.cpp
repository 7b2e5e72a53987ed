/*
 * Draws small pictures as PNG files. The arrow is computed pixel by pixel from the distance to its
 * lines, which gives it smooth edges at each scale; the empty box is a single transparent pixel.
 * Both leave the encoding to ToPng.
 */
#include "sample/node_pictures.h"

#include "sample/scale.h"

#include "platform/draw/bitmap.h"

#include <algorithm>
#include <cmath>

namespace sample {

static std::vector<uint8_t> ToPng(const platform::Picture& picture)
{
    const std::vector<std::byte> png = platform::EncodePng(picture);
    const auto* first = reinterpret_cast<const uint8_t*>(png.data());
    return {first, first + png.size()};
}

std::vector<uint8_t> DrawNodeArrow(bool isOpen)
{
    constexpr int kSize = 11;
    constexpr double kReach = 3.5, kDepth = kReach / 2, kThickness = 1.6;
    constexpr uint32_t kColour = 0x5C6670;
    platform::Picture picture;
    picture.width = picture.height = Scaled(kSize);
    picture.hasAlpha = true;
    // Pixels per unit of the 11 by 11 grid in which the arrow is described.
    const double scale = double(picture.width) / kSize;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            // The coordinates are relative to the middle, as if the arrow pointed to the right. Its two lines are
            // symmetric.
            double along = (x + 0.5) / scale - kSize / 2.0, across = (y + 0.5) / scale - kSize / 2.0;
            // Swapping the axes makes the arrow point down instead of right.
            if (isOpen)
                std::swap(along, across);
            across = std::abs(across);
            // The nearest point of the line.
            const double nearest = std::clamp((across - along + kDepth) / 2, 0.0, kReach);
            // The line runs from the tip at (1.75, 0) to (-1.75, 3.5), and nearest is the second
            // coordinate of a point on it.
            const double distance = std::hypot(along - (kDepth - nearest), across - nearest);
            // The edge fades over one pixel: at scale 1 a distance of 0.3 gives full cover, 0.8
            // gives half and 1.3 gives none.
            const double cover = std::clamp((kThickness / 2 - distance) * scale + 0.5, 0.0, 1.0);
            picture.pixels.push_back(static_cast<uint32_t>(std::lround(cover * 255)) << 24 | kColour);
        }
    return ToPng(picture);
}

std::vector<uint8_t> DrawEmptyBox()
{
    platform::Picture picture;
    picture.width = picture.height = 1;
    picture.hasAlpha = true;
    picture.pixels = {0};
    return ToPng(picture);
}

} // namespace sample
