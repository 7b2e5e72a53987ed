// Lays pictures with alpha over pixels. Their colours are premultiplied: each channel is already multiplied by alpha.
#pragma once

#include "platform/draw/painting.h"
#include "platform/draw/pixels.h"

#include <vector>

namespace platform {

inline constexpr uint32_t kEverySecondByte = 0x00FF00FF;

// Multiplies all four bytes by alpha / 255, rounded as in Scale255, but two bytes at a time.
constexpr uint32_t Faded(uint32_t premultiplied, uint32_t alpha)
{
    const auto scaled = [alpha](uint32_t bytes) {
        const uint32_t products = (bytes & kEverySecondByte) * alpha + 0x00800080;
        return (products + ((products >> 8) & kEverySecondByte)) >> 8 & kEverySecondByte;
    };
    return scaled(premultiplied) | (scaled(premultiplied >> 8) << 8);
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
    const auto added = [](uint32_t a, uint32_t b) {
        const uint32_t sums = (a & kEverySecondByte) + (b & kEverySecondByte);
        const uint32_t full = (sums >> 8 & 0x00010001) * 0xFF; // 0xFF in each byte whose sum exceeds 255
        return (sums | full) & kEverySecondByte;
    };
    return added(rest, premultiplied) | (added(rest >> 8, premultiplied >> 8) << 8);
}

// `premultiplied` contains exactly the pixels of the rectangle, which is in surface coordinates or, with a context, in
// logical ones.
void LayOver(const Drawing& drawing, const RECT& rect, const std::vector<uint32_t>& premultiplied);
void LayOver(Context& context, const RECT& rect, const std::vector<uint32_t>& premultiplied);

} // namespace platform
