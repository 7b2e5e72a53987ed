// Pixels in memory, and how the window tree makes contexts that draw into them.
#pragma once

#include "platform/draw/region.h"
#include "platform/system/types.h"

#include <atomic>
#include <cstddef>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace platform {

// Top-level windows draw into surfaces of 32 bits: B, G, R and a byte that only pictures with alpha use. Bitmaps live
// in surfaces, too; theirs may have 1, 4, 8 or 24 bits and rows that run upwards. The lock guards the pixels and is
// held for a single drawing operation.
class Surface
{
public:
    Surface(int width, int height);
    // Rows are `stride` bytes apart, less than 0 when they run upwards in memory; `memory` begins at the lowest
    // address. The palette holds 0x00RRGGBB.
    Surface(int width, int height, int bitsPerPixel, int stride, std::shared_ptr<std::byte[]> memory,
            std::vector<uint32_t> palette = {});
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    int Width() const { return mWidth; }
    int Height() const { return mHeight; }
    int Stride() const { return mStride; }
    int BitsPerPixel() const { return mBitsPerPixel; }
    RECT Rect() const { return {0, 0, mWidth, mHeight}; }

    std::byte* Row(int y) const { return mTopRow + static_cast<ptrdiff_t>(y) * mStride; }
    // Only for surfaces of 32 bits.
    uint32_t* Pixels(int y) const { return reinterpret_cast<uint32_t*>(Row(y)); }

    // Gives a surface of 32 bits a new size. What both sizes have in common keeps its pixels; the rest is 0. Takes the
    // lock.
    void Resize(int width, int height);

    std::mutex& Lock() const { return mLock; }

    const std::vector<uint32_t>& Palette() const { return mPalette; }

private:
    // Both may be read without the lock, but fit the rows for certain only while it is held.
    std::atomic<int> mWidth = 0;
    std::atomic<int> mHeight = 0;
    int mStride = 0;
    int mBitsPerPixel = 32;
    std::shared_ptr<std::byte[]> mMemory;
    std::byte* mTopRow = nullptr;
    std::vector<uint32_t> mPalette;
    mutable std::mutex mLock;
};

// Learns which pixels of a surface a context has drawn, right after each operation, on the drawing thread, with no lock
// held.
class DamageListener
{
public:
    virtual ~DamageListener() = default;
    virtual void OnDrawn(const RECT& surfaceRect) = 0;
};

// --- Contexts of windows --------------------------------------------------------------------------------------------

// A context with all defaults. `origin` is where its point (0, 0) lies in the surface, `visible` (in surface
// coordinates) is all that it may draw on. Making and releasing one costs well below a microsecond, because contexts
// are kept for reuse.
HDC CreateSurfaceDC(std::shared_ptr<Surface> surface, POINT origin, Region visible,
                    std::shared_ptr<DamageListener> listener = nullptr, HWND window = 0);
BOOL ReleaseSurfaceDC(HDC dc); // DeleteDC does the same

// Puts every attribute and selected object back to the default.
BOOL RestoreDefaults(HDC dc);

// The surface behind a context and where its origin lies there. Null for an invalid handle.
std::shared_ptr<Surface> GetDCSurface(HDC dc, POINT* origin = nullptr);

// The window that was named at creation, 0 for all other contexts.
HWND WindowFromDC(HDC dc);

// --- The screen -----------------------------------------------------------------------------------------------------

// The context of the screen measures and reads, but draws nothing. The window tree registers a composer for reading: it
// fills the whole target with the given area of the screen.
HDC CreateScreenDC();
using ScreenComposer = std::function<void(Surface& target, const RECT& area)>;
void SetScreenComposer(ScreenComposer composer);

// Dots per inch that all contexts report, across and down; 96 at start.
void SetScreenDpi(SIZE dpi);
int ScreenDpi(); // the one down, which texts follow

} // namespace platform
