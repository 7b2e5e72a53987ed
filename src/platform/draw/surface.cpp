#include "platform/draw/surface.h"

#include "platform/draw/surface_memory.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>
#include <utility>

namespace platform {

namespace {

std::atomic<int64_t> gTotalBytes{0};

} // namespace

int64_t GetSurfaceBytes()
{
    return gTotalBytes;
}

Surface::Surface(int width, int height)
{
    Resize(width, height);
}

Surface::Surface(int width, int height, int bitsPerPixel, int stride, std::shared_ptr<std::byte[]> memory,
                 std::vector<uint32_t> palette)
    : mWidth(width)
    , mHeight(height)
    , mStride(stride)
    , mBitsPerPixel(bitsPerPixel)
    , mMemory(std::move(memory))
    , mTopRow(stride < 0 ? mMemory.get() - static_cast<ptrdiff_t>(stride) * (height - 1) : mMemory.get())
    , mPalette(std::move(palette))
{
}

void Surface::Resize(int width, int height)
{
    width = std::max(width, 0);
    height = std::max(height, 0);
    const std::scoped_lock lock(mLock);
    if (width == mWidth && height == mHeight)
        return;
    const size_t stride = static_cast<size_t>(width) * 4;
    // Fresh pages are zero already: what is never painted costs nothing.
    void* const zeros = std::calloc(std::max<size_t>(stride * static_cast<size_t>(height), 1), 1);
    if (!zeros)
        throw std::bad_alloc();
    const auto size = static_cast<int64_t>(stride) * height;
    gTotalBytes += size;
    const std::shared_ptr<std::byte[]> memory(static_cast<std::byte*>(zeros), [size](std::byte* bytes) {
        std::free(bytes);
        gTotalBytes -= size;
    });
    for (int y = 0; y < std::min(height, Height()); ++y)
        std::memcpy(memory.get() + stride * y, Row(y), static_cast<size_t>(std::min(width, Width())) * 4);
    mWidth = width;
    mHeight = height;
    mStride = static_cast<int>(stride);
    mMemory = memory;
    mTopRow = mMemory.get();
}

} // namespace platform
