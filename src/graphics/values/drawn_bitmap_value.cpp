/*
 * Draws bitmap values through GDI, using bitmaps that are made from the image on demand and then
 * kept. Opaque drawing copies one colour bitmap, while transparent drawing combines a one-bit mask
 * with a picture on black. ReleaseGdiObjects drops all of them, and the next drawing makes new
 * ones from the current image.
 */
#include "graphics/values/drawn_bitmap_value.h"

#include "platform/draw/bitmap.h"

#include <algorithm>

namespace client {

HBITMAP CreateDDB(const C_BitmapValue& value, HDC dc)
{
    if (value.IsEmpty())
        return 0;
    const C_RawImage& image = *value.GetImage();
    // The colour table has to follow the header directly, because CreateDIBitmap reads both
    // through one BITMAPINFO pointer.
    struct
    {
        BITMAPINFOHEADER header;
        S_PaletteColour colours[256];
    } info;
    info.header.biWidth = image.GetWidth();
    info.header.biHeight = image.GetHeight();
    info.header.biBitCount = static_cast<WORD>(image.GetBitsPerPixel());
    info.header.biXPelsPerMeter = image.GetResolutionX();
    info.header.biYPelsPerMeter = image.GetResolutionY();
    info.header.biClrUsed = image.GetColourCount();
    std::ranges::copy(image.GetPalette(), info.colours);
    // CBM_INIT makes the system fill the new bitmap with the pixels. The caller owns the returned
    // handle.
    return CreateDIBitmap(dc, &info.header, CBM_INIT, image.GetPixels(), reinterpret_cast<const BITMAPINFO*>(&info),
                          DIB_RGB_COLORS);
}

void C_BitmapValueMFC::EnsureColourBitmap(HDC dc)
{
    if (!mColourBitmap)
        mColourBitmap = GdiObjectOwner(CreateDDB(*this, dc));
}

void C_BitmapValueMFC::EnsureMaskBitmaps(HDC dc)
{
    // Both bitmaps are made together, so testing one is enough.
    if (mMaskedColourBitmap)
        return;
    C_BitmapValue onBlack;
    onBlack.Create(GetWidth(), GetHeight(), 0);
    onBlack.Overlay(*this);
    mMaskedColourBitmap = GdiObjectOwner(CreateDDB(onBlack, dc));
    // Reads the mask that DrawStretched requests with EnsureMask before it calls this method.
    mMaskBitmap = GdiObjectOwner(CreateBitmap(GetWidth(), GetHeight(), 1, 1, GetImage()->GetMask()));
}

void C_BitmapValueMFC::ReleaseGdiObjects()
{
    mColourBitmap.Reset();
    mMaskedColourBitmap.Reset();
    mMaskBitmap.Reset();
}

void C_BitmapValueMFC::Copy(HDC dc, const RECT& target, HBITMAP bitmap, DWORD operation) const
{
    const int width = target.right - target.left, height = target.bottom - target.top;
    const BitmapDC source(bitmap);
    if (width == GetWidth() && height == GetHeight()) {
        BitBlt(dc, target.left, target.top, width, height, source.Get(), 0, 0, operation);
        return;
    }
    // HALFTONE averages source pixels when shrinking. The context belongs to the caller, so its
    // former mode is put back.
    const int former = SetStretchBltMode(dc, HALFTONE);
    StretchBlt(dc, target.left, target.top, width, height, source.Get(), 0, 0, GetWidth(), GetHeight(), operation);
    SetStretchBltMode(dc, former);
}

void C_BitmapValueMFC::DrawStretchedOpaque(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height)
{
    if (IsEmpty())
        return;
    EnsureColourBitmap(dc);
    Copy(dc, {x, y, x + width, y + height}, mColourBitmap.Get(), SRCCOPY);
}

void C_BitmapValueMFC::DrawStretched(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height)
{
    if (IsEmpty() || (!GetImage()->HasMask() && !GetImage()->HasAlpha())) {
        DrawStretchedOpaque(dc, x, y, width, height);
        return;
    }
    EnsureMask();
    EnsureMaskBitmaps(dc);
    // The visible area is painted black first. Then the image is added, which is black where it is transparent.
    const RECT target = {x, y, x + width, y + height};
    // GDI turns set bits of a one-bit bitmap into the background colour and clear bits into the
    // text colour. Visible pixels are thus combined with black and become 0, while transparent
    // ones are combined with white and keep the target. The caller's colours are restored
    // afterwards.
    const COLORREF background = SetBkColor(dc, RGB(0, 0, 0)), text = SetTextColor(dc, RGB(255, 255, 255));
    Copy(dc, target, mMaskBitmap.Get(), SRCAND);
    Copy(dc, target, mMaskedColourBitmap.Get(), SRCPAINT);
    SetBkColor(dc, background);
    SetTextColor(dc, text);
}

} // namespace client
