// Converts pictures to other forms, and parks pictures that are not drawn.
#include "graphics/gdi/gdi_image.h"

#include "graphics/gdi/locked_bits.h"

#include "platform/exchange/global_memory.h"
#include "platform/system/clock.h"

#include <cstring>
#include <mutex>

namespace client {

// --- Other forms ----------------------------------------------------------------------------------------------------

GpBitmapOwner C_GDIImage::ToGdiplusBitmap(PixelFormat format)
{
    // Park empties mGdiBitmap and mMask, so a parked picture would look empty to the tests below.
    Unpark();
    if (format == 0)
        format = mBitmap || mMask ? PixelFormat32bppARGB : PixelFormat24bppRGB;
    GpBitmapOwner made;
    GpBitmap* source = mBitmap.get();
    if (!source && mGdiBitmap) {
        // `made` owns the converted picture until the function ends, because `source` only points
        // to it.
        made = mMask ? BitmapWithMask(mGdiBitmap.Get(), mMask.Get()) : BitmapFromHandle(mGdiBitmap.Get());
        source = made.get();
    }
    GpBitmapOwner copy = CreateGdiplusBitmap(mWidth, mHeight, format);
    GpGraphics* graphics = nullptr;
    if (!source || GdipGetImageGraphicsContext(copy.get(), &graphics) != GpStatus::Ok)
        return nullptr;
    const GpGraphicsOwner owner(graphics);
    // Starts with white of alpha 0, so that places the picture doesn't cover stay transparent in
    // formats with alpha.
    GdipGraphicsClear(graphics, 0x00FFFFFF);
    // The explicit size keeps GDI+ from scaling by the resolution stored in the source.
    GdipDrawImageRectI(graphics, source, 0, 0, mWidth, mHeight);
    return copy;
}

// The result belongs to the picture or to `copy`, so it is valid only while both remain unchanged.
// It is null if the conversion failed.
GpBitmap* C_GDIImage::BorrowBitmap(GpBitmapOwner& copy)
{
    if (!mBitmap)
        copy = ToGdiplusBitmap();
    return mBitmap ? mBitmap.get() : copy.get();
}

bool C_GDIImage::TakeGdiplusForm()
{
    ReleaseGdiObjects();
    if (mBitmap)
        return true;
    // The conversion reads the old bitmaps, so they are released only after it has succeeded.
    GpBitmapOwner bitmap = ToGdiplusBitmap();
    if (!bitmap)
        return false;
    ReleaseAll();
    mBitmap = std::move(bitmap);
    return true;
}

// Returns header and rows in one movable block, which the caller has to free, or 0 on failure.
// Transparent parts are blended with the background.
HGLOBAL C_GDIImage::CreatePackedDib(COLORREF background)
{
    GpBitmapOwner copy;
    GpBitmap* const bitmap = BorrowBitmap(copy);
    HBITMAP plain = 0;
    if (GdipCreateHBITMAPFromBitmap(bitmap, &plain, 0xFF000000 | ToRgb(background)) != GpStatus::Ok)
        return 0;
    const GdiObjectOwner owner(plain);

    BITMAPINFO info;
    info.bmiHeader.biWidth = mWidth;
    info.bmiHeader.biHeight = mHeight;
    info.bmiHeader.biBitCount = HasAlphaChannel(bitmap) ? 32 : 24;
    info.bmiHeader.biXPelsPerMeter = mResolutionX;
    info.bmiHeader.biYPelsPerMeter = mResolutionY;
    // Rows end at multiples of 32 bits: 5 pixels of 24 bits are 120 bits, and (120 + 31) / 32 * 4
    // gives 16 bytes.
    const size_t rowBytes = (static_cast<size_t>(mWidth) * info.bmiHeader.biBitCount + 31) / 32 * 4;
    const HGLOBAL block = GlobalAlloc(GHND, sizeof info.bmiHeader + rowBytes * mHeight);
    auto* const bytes = static_cast<std::byte*>(GlobalLock(block));
    if (!bytes)
        return 0;
    // GetDIBits may write to fields of `info`, so the header for the block is copied before the
    // call.
    const BITMAPINFOHEADER header = info.bmiHeader;
    GetDIBits(0, plain, 0, static_cast<UINT>(mHeight), bytes + sizeof header, &info, DIB_RGB_COLORS);
    std::memcpy(bytes, &header, sizeof header);
    GlobalUnlock(block);
    return block;
}

HICON C_GDIImage::CreateHIcon()
{
    GpBitmapOwner copy;
    HICON icon = 0;
    GdipCreateHICONFromBitmap(BorrowBitmap(copy), &icon);
    return icon;
}

bool C_GDIImage::IsOpaqueAt(int32_t x, int32_t y)
{
    constexpr uint32_t kHalf = 128;
    GpBitmapOwner copy;
    ARGB pixel = 0;
    // An alpha of 128 is not enough, 129 is. Points outside the picture make the call fail and
    // count as not opaque.
    return GdipBitmapGetPixel(BorrowBitmap(copy), x, y, &pixel) == GpStatus::Ok && pixel >> 24 > kHalf;
}

// --- Memory of unused images ----------------------------------------------------------------------------------------

StoredBitmap::StoredBitmap(HBITMAP bitmap)
{
    if (GetObject(bitmap, sizeof mRecord, &mRecord) == 0)
        return;
    mBits.resize(static_cast<size_t>(mRecord.bmWidthBytes) * mRecord.bmHeight);
    GetBitmapBits(bitmap, static_cast<LONG>(mBits.size()), mBits.data());
}

GdiObjectOwner StoredBitmap::Restore() const
{
    // An empty store, as made from a null bitmap, gives a null owner. That is how a missing mask
    // survives parking.
    if (mBits.empty())
        return GdiObjectOwner();
    return GdiObjectOwner(
        CreateBitmap(mRecord.bmWidth, mRecord.bmHeight, mRecord.bmPlanes, mRecord.bmBitsPixel, mBits.data()));
}

bool C_GDIImage::Park()
{
    constexpr size_t kLargest = 300000;
    if (mParked)
        return false;
    ReleaseGdiObjects();
    if (mBitmap || !mGdiBitmap)
        return false;
    StoredBitmap pixels(mGdiBitmap.Get());
    if (pixels.GetSize() > kLargest)
        return false;
    // Both bitmaps are copied to memory before their handles are deleted. Pictures in GDI+ form
    // never get here.
    mParked = {std::move(pixels), StoredBitmap(mMask.Get())};
    mGdiBitmap.Reset();
    mMask.Reset();
    return true;
}

void C_GDIImage::Unpark() const
{
    if (!mParked)
        return;
    mGdiBitmap = mParked->bitmap.Restore();
    mMask = mParked->mask.Restore();
    mParked.reset();
}

void C_GDIImageFactory::ParkIdleImages()
{
    constexpr DWORD kBetweenSweeps = 5000; // in ms
    constexpr DWORD kIdleFor = 15000;
    // Starts at the current time, so the first call on a thread only starts the interval.
    thread_local DWORD lastSweep = GetTickCount();
    const DWORD now = GetTickCount();
    // The unsigned difference stays right when the tick count wraps: from 0xFFFFFF00 to 0x1400 it
    // is 0x1500, or 5376 ms.
    if (now - lastSweep < kBetweenSweeps)
        return;
    lastSweep = now;
    const DWORD thread = GetCurrentThreadId();
    const std::lock_guard lock(mLock);
    for (C_GDIImage* image : mImages) {
        if (image->mThread != thread || image->mParked || now - image->mLastUse <= kIdleFor)
            continue;
        // Also set when Park refuses, so such a picture is not tried again until it has been idle
        // for another full period.
        image->mLastUse = now;
        image->Park();
    }
}

} // namespace client
