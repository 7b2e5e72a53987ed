// Bitmap values that draw themselves with plain copies: fixed images of widgets, calendar pages, pictures in mails.
#pragma once

#include "graphics/gdi/owned.h"
#include "graphics/values/bitmap_value.h"

namespace client {

// Its bitmaps are made on first use; a change of the image afterwards does not show.
class C_BitmapValueMFC : public C_LibID, public C_BitmapValue
{
public:
    C_BitmapValueMFC() = default;
    explicit C_BitmapValueMFC(const C_BitmapValue& value)
        : C_BitmapValue(value)
    {
    }

    // Partly transparent pixels are drawn from alpha 128 on, blended with black.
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
    GdiObjectOwner mMaskBitmap;         // set where it is visible
};

// 0 for an empty value.
HBITMAP CreateDDB(const C_BitmapValue& value, HDC dc);

} // namespace client
