// Bitmap values that can draw themselves: fixed images of widgets, calendar pages, and pictures in mails.
#pragma once

#include "graphics/gdi/owned.h"
#include "graphics/values/bitmap_value.h"

namespace client {

// The bitmaps are created at the first drawing. Later changes of the image are not drawn.
class C_BitmapValueMFC : public C_LibID, public C_BitmapValue
{
public:
    C_BitmapValueMFC() = default;
    explicit C_BitmapValueMFC(const C_BitmapValue& value)
        : C_BitmapValue(value)
    {
    }

    // Partly transparent pixels are drawn if their alpha is 128 or more, blended with black.
    void Draw(HDC dc, int32_t x, int32_t y) { DrawStretched(dc, x, y, GetWidth(), GetHeight()); }
    void DrawStretched(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height);
    void DrawOpaque(HDC dc, int32_t x, int32_t y) { DrawStretchedOpaque(dc, x, y, GetWidth(), GetHeight()); }
    void DrawStretchedOpaque(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height);

    void ReleaseGdiObjects();

private:
    void EnsureColourBitmap(HDC dc);
    void EnsureMaskBitmaps(HDC dc);
    void Copy(HDC dc, const RECT& target, HBITMAP bitmap, DWORD operation) const;

    GdiObjectOwner mColourBitmap;
    GdiObjectOwner mMaskedColourBitmap; // black where the image is transparent
    GdiObjectOwner mMaskBitmap;         // set where the image is visible
};

// Returns 0 for an empty value.
HBITMAP CreateDDB(const C_BitmapValue& value, HDC dc);

} // namespace client
