/*
 * Allocates the pixels of surfaces and keeps a total of the bytes that are in use. Resize makes a
 * zeroed block, copies the part that both sizes share and then switches to the new block. Memory
 * is shared, so an old block lives on, and stays in the total, until its last holder lets go.
 * Memory that is handed to the second constructor is not counted here.
 */
#include "platform/draw/surface.h"

#include "platform/draw/surface_memory.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>
#include <sys/mman.h>
#include <utility>

namespace platform {

namespace {

std::atomic<int64_t> gTotalBytes{0};

// Fresh pages are zero already, so parts that are never painted cost nothing. The first access to a page takes longer
// than filling it, so large surfaces ask for large pages.
std::shared_ptr<std::byte[]> MakeZeros(size_t size)
{
    constexpr size_t kLargePage = 2 << 20;
    if (size < kLargePage) {
        // calloc may return null for a size of 0, which would look like a failure, so at least one
        // byte is requested.
        auto* const zeros = static_cast<std::byte*>(std::calloc(std::max<size_t>(size, 1), 1));
        if (!zeros)
            throw std::bad_alloc();
        return {zeros, [](std::byte* bytes) { std::free(bytes); }};
    }
    // Rounds up to whole large pages: 3 MB become 4 MB used and 6 MB mapped.
    const size_t used = (size + kLargePage - 1) / kLargePage * kLargePage;
    const size_t mapped = used + kLargePage; // room to begin at a large page
    void* const start = mmap(nullptr, mapped, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (start == MAP_FAILED)
        throw std::bad_alloc();
    void* first = start;
    size_t room = mapped;
    // Moves `first` up to the next multiple of a large page; the spare page guarantees that `used`
    // bytes still fit behind it.
    std::align(kLargePage, used, first, room);
    // This is only advice. If the system declines, the memory works with ordinary pages, so the
    // result is not checked.
    madvise(first, used, MADV_HUGEPAGE);
    // The whole mapping must be released from its real start, which can lie before the pointer
    // that is handed out.
    return {static_cast<std::byte*>(first), [start, mapped](std::byte*) { munmap(start, mapped); }};
}

} // namespace

int64_t GetSurfaceBytes()
{
    return gTotalBytes;
}

Surface::Surface(int width, int height)
{
    Resize(width, height);
}

// A negative stride means that the bottom row comes first in memory. With stride -400 and height 3
// the top row begins 800 bytes in, and each further row lies 400 bytes before the last.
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
    // The same size keeps both the memory and its contents.
    if (width == mWidth && height == mHeight)
        return;
    const size_t stride = static_cast<size_t>(width) * 4;
    const auto size = static_cast<int64_t>(stride) * height;
    // If this throws, the surface and the total are still unchanged.
    std::shared_ptr<std::byte[]> zeros = MakeZeros(static_cast<size_t>(size));
    gTotalBytes += size;
    std::byte* const bytes = zeros.get();
    // Wraps the block in a second owner, whose deleter frees the memory and then takes its size
    // off the total. The raw pointer is fetched beforehand because `zeros` is moved into the
    // deleter.
    const std::shared_ptr<std::byte[]> memory(bytes, [size, zeros = std::move(zeros)](std::byte*) mutable {
        zeros.reset();
        gTotalBytes -= size;
    });
    // Row, Height and Width still describe the old picture here, so the members may change only
    // after this loop. Areas that are new stay zero.
    for (int y = 0; y < std::min(height, Height()); ++y)
        std::memcpy(memory.get() + stride * y, Row(y), static_cast<size_t>(std::min(width, Width())) * 4);
    mWidth = width;
    mHeight = height;
    mStride = static_cast<int>(stride);
    mMemory = memory;
    mTopRow = mMemory.get();
}

} // namespace platform
