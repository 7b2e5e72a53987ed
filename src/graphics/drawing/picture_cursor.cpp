/*
 * Turns a bitmap into a mouse cursor in which pixels of the key colour are transparent. The
 * picture is read as 32-bit pixels, a one-bit mask is derived from them, and Windows joins mask
 * and picture into a cursor. Each thread keeps one such cursor, which lives until the next call on
 * that thread or the thread's end.
 */
#include "graphics/drawing/picture_cursor.h"

#include "graphics/gdi/owned.h"

#include "platform/draw/bitmap.h"

#include <vector>

namespace client {

namespace {

class OwnCursor
{
public:
    OwnCursor() = default;
    ~OwnCursor() { Set(0); }
    OwnCursor(const OwnCursor&) = delete;
    OwnCursor& operator=(const OwnCursor&) = delete;
    HCURSOR Set(HCURSOR cursor)
    {
        // The former handle becomes invalid here, even when the new one is 0.
        DestroyCursor(mCursor);
        return mCursor = cursor;
    }

private:
    HCURSOR mCursor = 0;
};

// Builds the mask with one bit per pixel; each row has an even number of bytes.
GdiObjectOwner MakeMask(const std::vector<uint32_t>& pixels, int width, int height)
{
    constexpr uint32_t kKeyPixel = 0xFFFEFD; // kCursorKey in the order of these pixels, where red and blue are swapped
    // Rounds up to whole 16-bit words, as CreateBitmap expects: a width of 17 gives 32 / 16 * 2 =
    // 4 bytes.
    const int rowBytes = (width + 15) / 16 * 2;
    std::vector<uint8_t> mask(static_cast<size_t>(rowBytes) * height);
    for (int i = 0; i < width * height; ++i) {
        // The highest bit is the leftmost pixel. At width 17, i = 19 is row 1, column 2, so byte 4
        // gets 0x20.
        if ((pixels[static_cast<size_t>(i)] & 0xFFFFFF) == kKeyPixel)
            mask[static_cast<size_t>(i / width * rowBytes + i % width / 8)] |= 0x80 >> i % width % 8;
    }
    return GdiObjectOwner(CreateBitmap(width, height, 1, 1, mask.data()));
}

} // namespace

HCURSOR SetGlobalBitmapCursor(HBITMAP picture, int32_t hotX, int32_t hotY)
{
    static thread_local OwnCursor cursor;
    BITMAP size;
    if (!GetObject(picture, sizeof size, &size))
        return cursor.Set(0);
    BITMAPINFO info{};
    info.bmiHeader.biSize = sizeof info.bmiHeader;
    info.bmiHeader.biWidth = size.bmWidth;
    info.bmiHeader.biHeight = -size.bmHeight; // rows from the top down
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    info.bmiHeader.biCompression = BI_RGB;
    std::vector<uint32_t> pixels(static_cast<size_t>(size.bmWidth) * size.bmHeight);
    GetDIBits(0, picture, 0, static_cast<UINT>(size.bmHeight), pixels.data(), &info, DIB_RGB_COLORS);
    const GdiObjectOwner mask = MakeMask(pixels, size.bmWidth, size.bmHeight);
    ICONINFO icon;
    icon.fIcon = FALSE;
    icon.xHotspot = static_cast<DWORD>(hotX);
    icon.yHotspot = static_cast<DWORD>(hotY);
    icon.hbmMask = mask.Get();
    icon.hbmColor = picture;
    // CreateIconIndirect copies both bitmaps, so the mask can be freed on return and the caller
    // still owns the picture.
    return cursor.Set(CreateIconIndirect(&icon));
}

} // namespace client
