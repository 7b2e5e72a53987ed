// Bitmaps as bytes: a header, a palette, rows.
#pragma once

#include "platform/draw/bitmap.h"
#include "platform/draw/surface.h"

#include <memory>
#include <optional>
#include <span>

namespace platform {

// How many bytes a row takes when it is rounded to so many bits.
constexpr int64_t RowBytes(int64_t width, int bitsPerPixel, int roundedTo = 32)
{
    return (width * bitsPerPixel + roundedTo - 1) / roundedTo * roundedTo / 8;
}

BITMAPINFOHEADER DibHeader(const Surface& surface);

inline namespace drawing {

// What a header says, checked. Nothing for depths, compressions and sizes that are not supported.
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

// The palette follows the header. `available` is the number of bytes there; structures of callers are trusted.
std::optional<DibLayout> ReadDibLayout(const void* header, size_t available = SIZE_MAX);

// The same pixels without a copy. The bytes must outlive the surface.
std::shared_ptr<Surface> SurfaceOver(const DibLayout& layout, void* bits);

// Copies all pixels, converting the depth. Both must have the same size; nobody else may know the target.
void CopyPixels(const Surface& source, Surface& target);

HBITMAP AddBitmap(std::shared_ptr<Surface> surface, std::byte* sharedBits = nullptr);

} // namespace platform
