// Draws pictures on contexts and graphics objects: plain, scaled and tiled.
#include "graphics/gdi/gdi_image.h"

#include "platform/system/clock.h"

#include <algorithm>

namespace client {

namespace {

// Used as a temporary argument, it lives until the drawing call has returned and then deletes the
// graphics object.
class GraphicsOn
{
public:
    explicit GraphicsOn(HDC dc) { GdipCreateFromHDC(dc, &mGraphics); }
    ~GraphicsOn() { GdipDeleteGraphics(mGraphics); }
    GraphicsOn(const GraphicsOn&) = delete;
    GraphicsOn& operator=(const GraphicsOn&) = delete;
    operator GpGraphics*() const { return mGraphics; }

private:
    GpGraphics* mGraphics = nullptr;
};

// Clips a context while this object exists.
class ClipTo
{
public:
    ClipTo(HDC dc, const RECT& rect)
        : mDC(dc)
        , mDepth(SaveDC(dc))
    {
        IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
    }
    ~ClipTo() { RestoreDC(mDC, mDepth); }
    ClipTo(const ClipTo&) = delete;
    ClipTo& operator=(const ClipTo&) = delete;

private:
    HDC mDC;
    int mDepth;
};

} // namespace

// Drawing needs premultiplied pixels. They are kept until the picture was not drawn for a while.
void C_GDIImage::PrepareForDraw(GpGraphics* graphics)
{
    // Counts as a use even if the cached form exists; otherwise ParkIdleImages would take a
    // picture in constant use for idle.
    mLastUse = GetTickCount();
    if (mCachedBitmap)
        return;
    // The cached bitmap has its own pixels, so a converted copy may go at the end of this call.
    GpBitmapOwner copy;
    GpCachedBitmap* cached = nullptr;
    GdipCreateCachedBitmap(BorrowBitmap(copy), graphics, &cached);
    mCachedBitmap.reset(cached);
}

void C_GDIImage::Draw(HDC dc, int32_t x, int32_t y)
{
    // A plain GDI bitmap without transparency can be copied directly and needs no cached form.
    if (!mBitmap && GetGdiBitmap() && !mMask) {
        mLastUse = GetTickCount();
        BitBlt(dc, x, y, mWidth, mHeight, BitmapDC(mGdiBitmap.Get()).Get(), 0, 0, SRCCOPY);
        return;
    }
    DrawToGraphics(GraphicsOn(dc), x, y);
}

void C_GDIImage::DrawToGraphics(GpGraphics* graphics, int32_t x, int32_t y)
{
    PrepareForDraw(graphics);
    GdipDrawCachedBitmap(graphics, mCachedBitmap.get(), x, y);
}

void C_GDIImage::DrawStretched(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height)
{
    // At the original size Draw can use the direct copy or the cached form instead of scaling
    // again.
    if (width == mWidth && height == mHeight)
        Draw(dc, x, y);
    else
        DrawStretchedToGraphics(GraphicsOn(dc), x, y, width, height);
}

void C_GDIImage::DrawStretchedToGraphics(GpGraphics* graphics, int32_t x, int32_t y, int32_t width, int32_t height)
{
    if (width == mWidth && height == mHeight) {
        DrawToGraphics(graphics, x, y);
        return;
    }
    mLastUse = GetTickCount();
    GpBitmapOwner copy;
    // Negative sizes mirror the picture. The start then moves by one so that the given pixel is
    // included: x = 10 and a width of -4 run from 11 back to 7 and fill the pixels 7 to 10.
    GdipDrawImageRectI(graphics, BorrowBitmap(copy), x + (width < 0), y + (height < 0), width, height);
}

void C_GDIImage::DrawTiled(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height)
{
    if (mWidth <= 0 || mHeight <= 0)
        return;
    const ClipTo clip(dc, {x, y, x + width, y + height});
    RECT seen{};
    GetClipBox(dc, &seen); // only a small part of a large area may be visible
    // Skips whole tiles before the visible part. With y = 10, a tile height of 20 and a visible
    // top of 75, this is 10 + 65 / 20 * 20 = 70. The lower limit of 0 keeps the first tile from
    // starting before the area.
    const int32_t firstTop = y + std::max<int32_t>(seen.top - y, 0) / mHeight * mHeight;
    const int32_t firstLeft = x + std::max<int32_t>(seen.left - x, 0) / mWidth * mWidth;
    for (int32_t top = firstTop; top < seen.bottom; top += mHeight)
        for (int32_t left = firstLeft; left < seen.right; left += mWidth)
            Draw(dc, left, top);
}

void C_GDIImage::DrawTiledMirrored(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height)
{
    if (mWidth <= 0 || mHeight <= 0)
        return;
    // The area extends upwards from y. Row y belongs to it, and since the bottom of a rectangle is
    // exclusive, the clip ends at y + 1.
    const ClipTo clip(dc, {x, y - height, x + width, y + 1});
    // Draws a single row of tiles, turned upside down by the negative height.
    for (int32_t left = x; left < x + width; left += mWidth)
        DrawStretched(dc, left, y, mWidth, -mHeight);
}

void C_GDIImage::DrawTiledToGraphics(GpGraphics* graphics, int32_t x, int32_t width, int32_t height)
{
    if (mWidth <= 0 || mHeight <= 0)
        return;
    // The clip only narrows the existing one and remains set on the caller's graphics object. The
    // rows of tiles start at 0, not at a given y.
    GdipSetClipRectI(graphics, x, 0, width, height, CombineModeIntersect);
    for (int32_t top = 0; top < height; top += mHeight)
        for (int32_t left = x; left < x + width; left += mWidth)
            DrawToGraphics(graphics, left, top);
}

} // namespace client
