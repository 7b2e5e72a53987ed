/*
 * Gives drawing operations locked pixels in 32 bits and fills rectangles and regions in them. A
 * Drawing cuts the wanted bounds to the context's drawable region, locks the surface and points
 * into its pixels or into a converted copy; its destructor writes the copy back, unlocks and tells
 * the listener. An Ink turns a brush into a colour or a pattern of 8 x 8 pixels, and the Fill
 * functions apply it part by part through ForEachPart.
 */
#include "platform/draw/painting.h"

#include "platform/draw/hatches.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <cwchar>
#include <span>
#include <utility>

namespace platform {

Drawing::Drawing(Context& context, const RECT& bounds, const Surface* source)
    : mContext(context)
    , mSurface(context.surface.get())
    , mArea(Intersection(bounds, context.Drawable().Bounds()))
{
    if (!context.Drawable().IsRectangle())
        TakePieces(context.Drawable());
    // Leaves without a lock; the empty area makes the Drawing false and tells the destructor to do
    // nothing.
    if (IsRectEmpty(mArea) || !mSurface) {
        mArea = {};
        return;
    }
    mLock = std::unique_lock(mSurface->Lock(), std::defer_lock);
    // std::lock takes both without deadlock, even if another thread copies between the same
    // surfaces the other way. If both are one surface, it is locked once, since a thread can't
    // take a std::mutex twice.
    if (source && source != mSurface) {
        mSourceLock = std::unique_lock(source->Lock(), std::defer_lock);
        std::lock(mLock, mSourceLock);
    } else {
        mLock.lock();
    }
    // The surface may have become smaller since the context was made.
    mArea = Intersection(mArea, mSurface->Rect());
    if (IsRectEmpty(mArea))
        return;
    if (mSurface->BitsPerPixel() == 32) {
        mTopLeft = reinterpret_cast<std::byte*>(mSurface->Pixels(mArea.top) + mArea.left);
        mStride = mSurface->Stride();
        return;
    }
    const int width = mArea.right - mArea.left;
    // Surfaces of other depths are worked on in a copy of the area, which the destructor stores.
    // At needs mTopLeft and mStride, so they are set before the rows are loaded.
    mConverted.resize(static_cast<size_t>(width) * (mArea.bottom - mArea.top));
    mTopLeft = reinterpret_cast<std::byte*>(mConverted.data());
    mStride = static_cast<ptrdiff_t>(width) * 4;
    for (int y = mArea.top; y < mArea.bottom; ++y)
        LoadRow(*mSurface, mArea.left, y, width, At(mArea.left, y));
}

void Drawing::TakePieces(const Region& drawable)
{
    const RECT wanted = std::exchange(mArea, {});
    for (const RECT& rect : drawable) {
        // This needs the rectangles of the region sorted by their top; so does ForEachPart.
        if (rect.top >= wanted.bottom)
            break;
        const RECT piece = Intersection(rect, wanted);
        if (IsRectEmpty(piece))
            continue;
        mPieces.push_back(piece);
        mArea = Bounds(mArea, piece);
    }
    // A single piece is the same as mArea, and an empty list means that all of the area may be
    // drawn.
    if (mPieces.size() == 1)
        mPieces.clear();
}

Drawing::~Drawing()
{
    if (IsRectEmpty(mArea))
        return;
    if (!mConverted.empty())
        for (int y = mArea.top; y < mArea.bottom; ++y)
            StoreRow(*mSurface, mArea.left, y, mArea.right - mArea.left, At(mArea.left, y));
    // The listener is called without the locks, so it may lock the surface itself.
    mLock.unlock();
    if (mSourceLock)
        mSourceLock.unlock();
    if (!mContext.listener)
        return;
    constexpr size_t kFew = 4;
    // Up to four pieces are reported singly, more as one rectangle around them. The pieces were
    // cut before the surface's own size was applied, hence the Intersection below.
    const bool hasFew = !mPieces.empty() && mPieces.size() <= kFew;
    for (const RECT& piece : hasFew ? std::span<const RECT>(mPieces) : std::span<const RECT>(&mArea, 1))
        mContext.listener->OnDrawn(Intersection(piece, mArea));
}

// --- Colours of pens and brushes ------------------------------------------------------------------------------------

namespace {

COLORREF BrushColour(const Context& context, const Brush& brush)
{
    if (brush.ofContext)
        return context.now.brushColour;
    // A brush of a system colour keeps its index, so it follows when that colour changes.
    return brush.systemColour >= 0 ? GetSysColor(brush.systemColour) : brush.colour;
}

} // namespace

Ink::Ink(const Context& context, const Brush& brush)
    : nothing(brush.style == BS_NULL)
    , colour(SwapRedBlue(BrushColour(context, brush)))
    , patternOrigin{context.origin.x + context.now.brushOrigin.x, context.origin.y + context.now.brushOrigin.y}
{
    const uint32_t text = SwapRedBlue(context.now.textColour);
    const uint32_t back = SwapRedBlue(context.now.backColour);
    if (brush.style == BS_HATCHED) {
        const uint32_t gap = context.now.backMode == OPAQUE ? back : kGap;
        for (int i = 0; i < 64; ++i)
            storage[i] = IsHatched(brush.hatch, i % 8, i / 8) ? colour : gap;
        pattern = storage.data();
    } else if (brush.style == BS_PATTERN && brush.monochrome) {
        for (int i = 0; i < 64; ++i)
            storage[i] = brush.pattern[i] ? back : text;
        pattern = storage.data();
    } else if (brush.style == BS_PATTERN) {
        // Points into the brush, which must therefore outlive the ink.
        pattern = brush.pattern.data();
    }
}

// --- Filling --------------------------------------------------------------------------------------------------------

namespace {

// The number of a mode less 1 is its truth table. Bit 0 is the result where neither pen nor pixel is set, bit 1 where
// only the pixel is, bit 2 where only the pen is, bit 3 where both are.
uint32_t Combine(uint32_t pen, uint32_t pixel, int rop2)
{
    // R2_COPYPEN is 13, so the table is 12, bits 2 and 3: the result is set wherever the pen is.
    // R2_XORPEN is 7 and gives 6, bits 1 and 2: set where just one of them is.
    const int table = rop2 - 1;
    return ((table & 1 ? ~pen & ~pixel : 0) | (table & 2 ? ~pen & pixel : 0) | (table & 4 ? pen & ~pixel : 0) |
            (table & 8 ? pen & pixel : 0)) &
           kRgb;
}

void FillPlain(const Drawing& drawing, const RECT& part, uint32_t colour)
{
    static_assert(sizeof(wchar_t) == sizeof(uint32_t));
    constexpr size_t kNarrow = 4; // in pixels: sides of frames, and gaps between children
    const auto width = static_cast<size_t>(part.right - part.left);
    const ptrdiff_t stride = drawing.Stride();
    uint32_t* row = drawing.At(part.left, part.top);
    for (int rest = part.bottom - part.top; rest > 0; --rest, row += stride) {
        if (width <= kNarrow)
            for (size_t i = 0; i < width; ++i)
                row[i] = colour;
        else // the C library uses the widest stores of the processor
            std::wmemset(reinterpret_cast<wchar_t*>(row), static_cast<wchar_t>(colour), width);
    }
}

void FillPattern(const Drawing& drawing, const RECT& part, const Ink& ink, int rop2)
{
    for (int y = part.top; y < part.bottom; ++y) {
        // `& 7` works for negative differences, too: one pixel before the origin, -1 & 7 is 7, the
        // last of the 8.
        const uint32_t* row = ink.pattern + ((y - ink.patternOrigin.y) & 7) * 8;
        uint32_t* pixel = drawing.At(part.left, y);
        for (int x = part.left; x < part.right; ++x, ++pixel) {
            const uint32_t pen = row[(x - ink.patternOrigin.x) & 7];
            if (pen != Ink::kGap)
                *pixel = rop2 == R2_COPYPEN ? pen & kRgb : Combine(pen, *pixel, rop2);
        }
    }
}

} // namespace

void Fill(const Drawing& drawing, const RECT& rect, const Ink& ink, int rop2)
{
    if (ink.nothing || rop2 == R2_NOP)
        return;
    drawing.ForEachPart(rect, [&](const RECT& part) {
        if (ink.pattern) {
            FillPattern(drawing, part, ink, rop2);
            return;
        }
        if (rop2 == R2_COPYPEN) {
            FillPlain(drawing, part, ink.colour);
            return;
        }
        for (int y = part.top; y < part.bottom; ++y) {
            uint32_t* pixel = drawing.At(part.left, y);
            std::transform(pixel, pixel + (part.right - part.left), pixel,
                           [&](uint32_t old) { return Combine(ink.colour, old, rop2); });
        }
    });
}

void Fill(Context& context, const RECT& rect, const Ink& ink, int rop2)
{
    // The temporary Drawing lives until the inner Fill has returned, and only then reports.
    if (!ink.nothing)
        Fill(Drawing(context, rect), rect, ink, rop2);
}

void Fill(Context& context, const Region& region, const Ink& ink, int rop2)
{
    if (ink.nothing || region.IsEmpty())
        return;
    // One Drawing for all rectangles means one lock and at most one conversion.
    const Drawing drawing(context, region.Bounds());
    for (const RECT& rect : region)
        Fill(drawing, rect, ink, rop2);
}

} // namespace platform
