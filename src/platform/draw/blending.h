// Pictures with alpha over pixels. In between, colours are premultiplied: each channel already counts only as much as
// alpha.
#pragma once

#include "platform/draw/painting.h"
#include "platform/draw/pixels.h"

#include <vector>

namespace platform {

// All four bytes times alpha / 255.
constexpr uint32_t Faded(uint32_t premultiplied, uint32_t alpha)
{
    return Scale255(premultiplied & 0xFF, alpha) | (Scale255((premultiplied >> 8) & 0xFF, alpha) << 8) |
           (Scale255((premultiplied >> 16) & 0xFF, alpha) << 16) | (Scale255(premultiplied >> 24, alpha) << 24);
}

constexpr uint32_t Premultiplied(uint32_t argb)
{
    const uint32_t alpha = argb >> 24;
    return alpha == 255 ? argb : (Faded(argb, alpha) & kRgb) | (alpha << 24);
}

constexpr uint32_t Straight(uint32_t premultiplied)
{
    const uint32_t alpha = premultiplied >> 24;
    if (alpha == 0 || alpha == 255)
        return premultiplied;
    uint32_t argb = alpha << 24;
    for (int shift = 0; shift < 24; shift += 8) {
        const uint32_t channel = (((premultiplied >> shift) & 0xFF) * 255 + alpha / 2) / alpha;
        argb |= (channel < 255 ? channel : 255) << shift;
    }
    return argb;
}

constexpr uint32_t Over(uint32_t pixel, uint32_t premultiplied)
{
    if (premultiplied >> 24 == 255)
        return premultiplied;
    const uint32_t rest = Faded(pixel, 255 - (premultiplied >> 24));
    uint32_t sum = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const uint32_t channel = ((rest >> shift) & 0xFF) + ((premultiplied >> shift) & 0xFF);
        sum |= (channel < 255 ? channel : 255) << shift;
    }
    return sum;
}

// The picture covers exactly the rectangle.
void LayOver(const Drawing& drawing, const RECT& rect, const std::vector<uint32_t>& premultiplied);

} // namespace platform
