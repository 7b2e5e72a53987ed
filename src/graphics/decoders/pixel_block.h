// Memory for pixels, and the largest size of a picture.
#pragma once

#include "base/client.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <new>

namespace client {

// Sizes come from files and from the server, so larger ones are refused before memory is allocated. Only the fuzzer
// changes this limit, to test more files.
inline int64_t gMaxPixels = 64'000'000;

inline bool IsPictureSize(int64_t width, int64_t height)
{
    return width > 0 && height > 0 && width <= gMaxPixels && height <= gMaxPixels && width * height <= gMaxPixels;
}

// A memory block that is filled with zeros and copied with its contents. calloc returns large blocks as untouched
// pages, so the zeros cost nothing.
class PixelBlock
{
public:
    PixelBlock() = default;
    explicit PixelBlock(size_t size)
        : mBytes(size ? static_cast<uint8_t*>(std::calloc(size, 1)) : nullptr)
        , mSize(size)
    {
        if (size && !mBytes)
            throw std::bad_alloc();
    }
    PixelBlock(const PixelBlock& other)
        : PixelBlock(other.mSize)
    {
        if (mSize)
            std::memcpy(mBytes.get(), other.mBytes.get(), mSize);
    }
    PixelBlock(PixelBlock&& other) noexcept { Swap(other); }
    PixelBlock& operator=(PixelBlock other) noexcept
    {
        Swap(other);
        return *this;
    }

    explicit operator bool() const { return mSize != 0; }
    uint8_t* data() { return mBytes.get(); }
    const uint8_t* data() const { return mBytes.get(); }
    size_t size() const { return mSize; }

private:
    struct Free
    {
        void operator()(uint8_t* bytes) const { std::free(bytes); }
    };

    void Swap(PixelBlock& other) noexcept
    {
        std::swap(mBytes, other.mBytes);
        std::swap(mSize, other.mSize);
    }

    std::unique_ptr<uint8_t[], Free> mBytes;
    size_t mSize = 0;
};

} // namespace client
