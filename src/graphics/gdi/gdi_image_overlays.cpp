// Draws pictures into other pictures.
#include "graphics/gdi/gdi_image.h"

#include "graphics/gdi/locked_bits.h"

#include <algorithm>

namespace client {

namespace {

// Calls draw(x, y) for each tile that touches the area. The grid of tiles goes through the given point.
template <class DrawTile> void ForEachTile(SIZE area, SIZE tile, int32_t x, int32_t y, DrawTile draw)
{
    // Gives the last grid position at or before 0. With a step of 16, a start of 5 gives 5 - 16 =
    // -11, -20 gives -4 and 32 gives 0. The step must not be 0, which the callers check.
    const auto first = [](int32_t start, int32_t step) { return start % step - (start % step > 0 ? step : 0); };
    for (int32_t top = first(y, tile.cy); top < area.cy; top += tile.cy)
        for (int32_t left = first(x, tile.cx); left < area.cx; left += tile.cx)
            draw(left, top);
}

void Burn(uint8_t* pixel, const uint8_t* source)
{
    // White in the source changes nothing and black gives black: 200 and 100 give 200 + 100 - 255
    // = 45. Alpha, the fourth byte, stays as it is.
    for (int channel = 0; channel < 3; ++channel)
        pixel[channel] = static_cast<uint8_t>(std::max(0, pixel[channel] + source[channel] - 255));
}

} // namespace

void C_GDIImage::DrawIntoImage(C_GDIImage& source, int32_t x, int32_t y, bool tiled)
{
    GpGraphics* graphics = nullptr;
    // The size test also protects ForEachTile from dividing by zero. Without a GDI+ bitmap of its
    // own, this picture gets no graphics object and stays unchanged.
    if (source.mWidth <= 0 || source.mHeight <= 0 ||
        GdipGetImageGraphicsContext(mBitmap.get(), &graphics) != GpStatus::Ok)
        return;
    ReleaseGdiObjects();
    const GpGraphicsOwner owner(graphics);
    const auto draw = [&](int32_t left, int32_t top) { source.DrawToGraphics(graphics, left, top); };
    if (tiled)
        ForEachTile({mWidth, mHeight}, {source.mWidth, source.mHeight}, x, y, draw);
    else
        draw(x, y);
}

void C_GDIImage::DrawImageInto(GpBitmap* source, int32_t x, int32_t y)
{
    GpGraphics* graphics = nullptr;
    if (GdipGetImageGraphicsContext(mBitmap.get(), &graphics) != GpStatus::Ok)
        return;
    ReleaseGdiObjects();
    GdipDrawImageI(graphics, source, x, y);
    GdipDeleteGraphics(graphics);
}

void C_GDIImage::BurnInto(GpBitmap* source, int32_t x, int32_t y)
{
    if (!TakeGdiplusForm())
        return;
    const LockedBits from(source, ImageLockModeRead, PixelFormat32bppARGB);
    const LockedBits to(mBitmap.get(), ImageLockModeRead | ImageLockModeWrite, PixelFormat32bppARGB);
    // Only the overlap is visited. With x = -3 the loop starts at column 0 and reads source column
    // 3. A failed lock has size 0 and leaves nothing to visit.
    const int32_t right = std::min(to.Width(), x + from.Width());
    const int32_t bottom = std::min(to.Height(), y + from.Height());
    for (int32_t row = std::max(y, 0); row < bottom; ++row)
        for (int32_t column = std::max(x, 0); column < right; ++column)
            Burn(to.Row(row) + 4 * column, from.Row(row - y) + 4 * (column - x));
}

void C_GDIImage::BurnTiled(GpBitmap* source, bool tiled, int32_t x, int32_t y)
{
    UINT width = 0, height = 0;
    GdipGetImageWidth(source, &width);
    GdipGetImageHeight(source, &height);
    if (!tiled)
        BurnInto(source, x, y);
    else if (width && height)
        ForEachTile({mWidth, mHeight}, {static_cast<int32_t>(width), static_cast<int32_t>(height)}, x, y,
                    [&](int32_t left, int32_t top) { BurnInto(source, left, top); });
}

} // namespace client
