// Converts single pixels and rows of them from and to 0x00RRGGBB, whatever the depth of their surface. The top byte of
// 32-bit surfaces is kept.
#pragma once

#include "platform/draw/surface.h"
#include "platform/system/types.h"

#include <array>
#include <vector>

namespace platform {

inline constexpr uint32_t kRgb = 0x00FFFFFF;

// Converts between 0x00BBGGRR and 0x00RRGGBB, in either direction.
constexpr uint32_t SwapRedBlue(uint32_t colour)
{
    return (colour & 0xFF00FF00) | ((colour & 0xFF) << 16) | ((colour >> 16) & 0xFF);
}

constexpr int Brightness(uint32_t rgb)
{
    return (static_cast<int>((rgb >> 16) & 0xFF) * 77 + static_cast<int>((rgb >> 8) & 0xFF) * 150 +
            static_cast<int>(rgb & 0xFF) * 29) >>
           8;
}

// x * y / 255, rounded.
constexpr uint32_t Scale255(uint32_t x, uint32_t y)
{
    const uint32_t product = x * y + 128;
    return (product + (product >> 8)) >> 8;
}

// A monochrome surface has no colours of its own: copies to and from it use the colours of the contexts.
bool IsMonochrome(const Surface& surface);

void LoadRow(const Surface& surface, int x, int y, int count, uint32_t* pixels);
// Colours that the surface does not have become the nearest one.
void StoreRow(const Surface& surface, int x, int y, int count, const uint32_t* pixels);

// 2, 16 or 256 usual colours for 1, 4 and 8 bits; none for other depths.
std::vector<uint32_t> DefaultPalette(int bitsPerPixel);

} // namespace platform
