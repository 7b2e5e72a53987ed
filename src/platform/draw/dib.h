// Bitmaps as bytes: a header, a palette, rows.
#pragma once

#include "platform/draw/bitmap.h"
#include "platform/draw/surface.h"

#include <memory>
#include <optional>
#include <span>

namespace platform {

// The bytes that a row takes when its length is rounded up to a multiple of `roundedTo` bits.
constexpr int64_t RowBytes(int64_t width, int bitsPerPixel, int roundedTo = 32)
{
    return (width * bitsPerPixel + roundedTo - 1) / roundedTo * roundedTo / 8;
}

BITMAPINFOHEADER DibHeader(const Surface& surface);

inline namespace drawing {

// What a header says. ReadDibLayout returns nothing for depths, compressions and sizes that are not supported.
struct DibLayout
{
    int width = 0;
    int height = 0; // always positive
    int bitsPerPixel = 0;
    int stride = 0; // less than 0 when the rows run from the bottom up
    std::vector<uint32_t> palette;
    size_t paletteBytes = 0;

    size_t Size() const { return static_cast<size_t>(stride < 0 ? -stride : stride) * height; }
};

} // namespace drawing

// The palette follows the header. `available` is the number of bytes from the header on; without it, the caller's
// structure is trusted to be complete.
std::optional<DibLayout> ReadDibLayout(const void* header, size_t available = SIZE_MAX);

// Makes a surface over the caller's bytes, without a copy. The bytes must outlive the surface.
std::shared_ptr<Surface> SurfaceOver(const DibLayout& layout, void* bits);

// Copies all pixels, converting the depth. Both must have the same size. The target is not locked, so no other thread
// may use it yet.
void CopyPixels(const Surface& source, Surface& target);

HBITMAP AddBitmap(std::shared_ptr<Surface> surface, std::byte* sharedBits = nullptr);

} // namespace platform
