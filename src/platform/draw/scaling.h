// Pictures in another size.
#pragma once

#include "platform/system/types.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace platform {

inline namespace drawing {

// A block of pixels that the caller owns.
struct PixelView
{
    const uint32_t* first = nullptr;
    ptrdiff_t stride = 0; // in pixels
    int width = 0;
    int height = 0;

    const uint32_t* Row(int y) const { return first + y * stride; }
};

} // namespace drawing

// These return the given part of the picture scaled to width x height, row by row. All four bytes of a pixel are
// treated alike, so pictures with alpha must be premultiplied for smooth scaling. Edges continue with their last pixel.
std::vector<uint32_t> ScaleToNearest(const PixelView& source, int width, int height, const RECT& part);
std::vector<uint32_t> ScaleSmoothly(const PixelView& source, int width, int height, const RECT& part);

} // namespace platform
