/*
 * Draws a picture and the ordinary cursor into one bitmap and makes a new cursor from it. The
 * result is kept for each thread together with the cursor and the name it was made from, and is
 * used again while both stay the same. The kept object owns the handle, so callers must not
 * destroy it.
 */
#include "services/drag_cursor.h"

#include "graphics/cache/graphic_cache.h"
#include "gui/lengths.h"

#include "platform/draw/context.h"
#include "platform/draw/gdi.h"

#include <algorithm>
#include <span>

namespace client {

namespace {

constexpr WidgetLength kPictureTop{24}; // in pixels; below the arrow
constexpr uint32_t kTransparent = 0xFDFDFF;

// The last cursor is kept, because a drag asks for it at every move of the mouse.
struct S_DragCursor
{
    ~S_DragCursor() { Clear(); }
    // Destroys the handle that BuildDragCursor gave out before, so it must no longer be in use. It
    // may be called repeatedly.
    void Clear()
    {
        if (combined)
            DestroyCursor(combined);
        combined = 0;
    }

    HCURSOR cursor = 0;
    C_StringA imageName;
    HCURSOR combined = 0;
};
thread_local S_DragCursor last;

HCURSOR Combine(HCURSOR cursor, C_GDIImage& picture)
{
    constexpr WidgetLength kCursorSize{32};
    const int32_t width = std::max<int32_t>(picture.GetWidth(), kCursorSize);
    // A picture of 20 by 20 pixels gives a bitmap of 32 by 44: the width is raised to that of the
    // cursor, and the height is 20 + 24.
    const int32_t height = std::max<int32_t>(picture.GetHeight() + kPictureTop, kCursorSize);
    const PixelBitmap bitmap(width, height);
    if (!bitmap.pixels)
        return 0;
    const std::span pixels(bitmap.pixels, static_cast<size_t>(width) * static_cast<size_t>(height));
    std::ranges::fill(pixels, kTransparent);
    const BitmapDC canvas(bitmap.Get());
    picture.Draw(canvas.Get(), 0, kPictureTop);
    // Drawn after the picture, so that the arrow stays on top where they overlap.
    DrawIcon(canvas.Get(), 0, 0, cursor);
    // Drawing with GDI leaves no reliable alpha, so the top byte is ignored in the comparison and
    // then set: untouched pixels become 0, and 0x102030 becomes 0xFF102030.
    for (uint32_t& pixel : pixels)
        pixel = (pixel & 0xFFFFFF) == kTransparent ? 0 : pixel | 0xFF000000;

    GpBitmap* image = nullptr;
    // The image uses these pixels without copying them, so `bitmap` must outlive it.
    GdipCreateBitmapFromScan0(width, height, width * 4, PixelFormat32bppARGB,
                              reinterpret_cast<const BYTE*>(bitmap.pixels), &image);
    const GpBitmapOwner owner(image);
    HICON icon = 0;
    GdipCreateHICONFromBitmap(image, &icon);
    ICONINFO parts, own;
    GetIconInfo(icon, &parts);
    GetIconInfo(cursor, &own);
    // FALSE makes a cursor instead of an icon. The hot spot of the original still fits, because
    // that cursor was drawn at 0, 0.
    parts.fIcon = FALSE;
    parts.xHotspot = own.xHotspot;
    parts.yHotspot = own.yHotspot;
    const HCURSOR combined = CreateIconIndirect(&parts);
    // GetIconInfo hands out copies of the bitmaps, which belong to the caller. CreateIconIndirect
    // has made its own by now.
    for (const HBITMAP part : {parts.hbmMask, parts.hbmColor, own.hbmMask, own.hbmColor})
        DeleteObject(part);
    DestroyIcon(icon);
    return combined;
}

} // namespace

HCURSOR BuildDragCursor(HCURSOR cursor, const C_Fe__GrafikCache& graphics, const C_StringA& imageName)
{
    if (imageName.IsEmpty()) {
        last.Clear();
        return cursor;
    }
    if (last.combined && last.cursor == cursor && last.imageName == imageName)
        return last.combined;
    const C_ImageValue image = graphics.FindImageByName(imageName);
    if (image.GetRepresentation().GetWidth() < 1)
        return cursor;
    last.Clear();
    last.cursor = cursor;
    last.imageName = imageName;
    last.combined = Combine(cursor, image.GetRepresentation());
    // After a failure `combined` is 0, so the next call tries again.
    return last.combined ? last.combined : cursor;
}

} // namespace client
