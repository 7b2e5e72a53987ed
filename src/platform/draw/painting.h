// What every drawing operation does: lock the pixels that it may touch, fill or change them, report them as drawn.
#pragma once

#include "platform/draw/context.h"
#include "platform/draw/pixels.h"

#include <mutex>
#include <vector>

namespace platform {

inline namespace drawing {

// The pixels under one drawing operation, as 32-bit rows whatever the surface holds. All coordinates are the surface's.
// It reports the drawn area when it is destroyed.
class Drawing
{
public:
    // `source` is a surface that is read meanwhile and needs its lock, too.
    Drawing(Context& context, const RECT& bounds, const Surface* source = nullptr);
    ~Drawing();
    Drawing(const Drawing&) = delete;
    Drawing& operator=(const Drawing&) = delete;

    explicit operator bool() const { return !IsRectEmpty(mArea); }
    const RECT& Area() const { return mArea; } // bounds, cut to what may be drawn
    uint32_t* At(int x, int y) const
    {
        return reinterpret_cast<uint32_t*>(mTopLeft + (y - mArea.top) * mStride) + (x - mArea.left);
    }

    ptrdiff_t Stride() const { return mStride / 4; } // in pixels

    // Calls paint(part) for each part of the rectangle that may be drawn.
    template <class Paint> void ForEachPart(const RECT& rect, Paint paint) const
    {
        const RECT wanted = Intersection(rect, mArea);
        if (IsRectEmpty(wanted))
            return;
        if (mPieces.empty()) {
            paint(wanted);
            return;
        }
        for (const RECT& piece : mPieces) {
            if (piece.top >= wanted.bottom)
                return;
            const RECT part = Intersection(piece, wanted);
            if (!IsRectEmpty(part))
                paint(part);
        }
    }

private:
    void TakePieces(const Region& drawable);

    Context& mContext;
    Surface* mSurface;
    std::unique_lock<std::mutex> mLock;
    std::unique_lock<std::mutex> mSourceLock;
    RECT mArea;
    std::vector<RECT> mPieces; // the parts of the area that may be drawn; empty if all of it may
    std::byte* mTopLeft = nullptr;
    ptrdiff_t mStride = 0;
    std::vector<uint32_t> mConverted; // the pixels, if the surface doesn't have 32 bits
};

// A brush as it looks in a context.
struct Ink
{
    bool nothing = false;
    uint32_t colour = 0;
    // 8 x 8 pixels, or null without a pattern. Where one has the top bit set, the target's pixel stays as it is.
    const uint32_t* pattern = nullptr;
    POINT patternOrigin;
    std::array<uint32_t, 64> storage;

    static constexpr uint32_t kGap = 0x80000000;

    Ink() = default;
    explicit Ink(uint32_t rgb)
        : colour(rgb)
    {
    }
    Ink(const Context& context, const Brush& brush);
    Ink(const Ink&) = delete; // the pattern may point into it
    Ink& operator=(const Ink&) = delete;
};

} // namespace drawing

// Fills the part of the rectangle or region that may be drawn. The mode is one of the sixteen R2_ modes.
void Fill(const Drawing& drawing, const RECT& rect, const Ink& ink, int rop2 = R2_COPYPEN);
void Fill(Context& context, const RECT& rect, const Ink& ink, int rop2 = R2_COPYPEN);
void Fill(Context& context, const Region& region, const Ink& ink, int rop2 = R2_COPYPEN);

// Returns a copy of a part of the screen, for contexts that read it.
std::shared_ptr<Surface> ReadScreen(const RECT& area);

} // namespace platform
