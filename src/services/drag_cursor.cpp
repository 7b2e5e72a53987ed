#include "services/drag_cursor.h"

#include "graphics/cache/graphic_cache.h"

#include "platform/draw/context.h"
#include "platform/draw/gdi.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kPictureTop = 24; // in pixels; below the arrow
constexpr COLORREF kTransparent = RGB(0xFD, 0xFD, 0xFF);

// The last cursor is kept, because a drag asks for it at every move of the mouse.
struct S_DragCursor
{
    ~S_DragCursor() { Clear(); }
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
    constexpr int32_t kCursorSize = 32;
    const int32_t width = std::max(picture.GetWidth(), kCursorSize);
    const int32_t height = std::max(picture.GetHeight() + kPictureTop, kCursorSize);
    BITMAPINFO info;
    info.bmiHeader.biWidth = width;
    info.bmiHeader.biHeight = -height;
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    void* bits = nullptr;
    const HDC dc = CreateCompatibleDC(0);
    const HBITMAP bitmap = CreateDIBSection(dc, &info, DIB_RGB_COLORS, &bits, 0, 0);
    const HGDIOBJ former = SelectObject(dc, bitmap);
    const HBRUSH background = CreateSolidBrush(kTransparent);
    const RECT area{0, 0, width, height};
    FillRect(dc, &area, background);
    picture.Draw(dc, 0, kPictureTop);
    DrawIcon(dc, 0, 0, cursor);

    const auto* const pixels = static_cast<const uint32_t*>(bits);
    std::vector<uint32_t> opaque(pixels, pixels + static_cast<size_t>(width) * static_cast<size_t>(height));
    for (uint32_t& pixel : opaque)
        pixel = (pixel & 0xFFFFFF) == 0xFDFDFF ? 0 : pixel | 0xFF000000;
    SelectObject(dc, former);
    DeleteObject(background);
    DeleteObject(bitmap);
    DeleteDC(dc);

    GpBitmap* image = nullptr;
    GdipCreateBitmapFromScan0(width, height, width * 4, PixelFormat32bppARGB,
                              reinterpret_cast<const BYTE*>(opaque.data()), &image);
    const GpBitmapOwner owner(image);
    HICON icon = 0;
    GdipCreateHICONFromBitmap(image, &icon);
    ICONINFO parts, own;
    GetIconInfo(icon, &parts);
    GetIconInfo(cursor, &own);
    parts.fIcon = FALSE;
    parts.xHotspot = own.xHotspot;
    parts.yHotspot = own.yHotspot;
    const HCURSOR combined = CreateIconIndirect(&parts);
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
    return last.combined ? last.combined : cursor;
}

} // namespace client
