// Owners for the platform's drawing objects.
#pragma once

#include "base/client.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/flat.h"
#include "platform/draw/gdi.h"

#include <memory>
#include <utility>

namespace client {

template <auto Release> struct T_GdipRelease
{
    template <class T> void operator()(T* object) const { Release(object); }
};

using GpBitmapOwner = std::unique_ptr<GpBitmap, T_GdipRelease<GdipDisposeImage>>;
using GpGraphicsOwner = std::unique_ptr<GpGraphics, T_GdipRelease<GdipDeleteGraphics>>;
using GpCachedBitmapOwner = std::unique_ptr<GpCachedBitmap, T_GdipRelease<GdipDeleteCachedBitmap>>;
using GpFontOwner = std::unique_ptr<GpFont, T_GdipRelease<GdipDeleteFont>>;
using GpImageAttributesOwner = std::unique_ptr<GpImageAttributes, T_GdipRelease<GdipDisposeImageAttributes>>;

// A bitmap, brush, pen, font or region that is deleted with its owner.
class GdiObjectOwner
{
public:
    explicit GdiObjectOwner(HGDIOBJ object = 0)
        : mObject(object)
    {
    }
    GdiObjectOwner(GdiObjectOwner&& other) noexcept
        : mObject(std::exchange(other.mObject, 0))
    {
    }
    GdiObjectOwner& operator=(GdiObjectOwner&& other) noexcept
    {
        std::swap(mObject, other.mObject);
        return *this;
    }
    ~GdiObjectOwner() { Reset(); }

    HGDIOBJ Get() const { return mObject; }
    explicit operator bool() const { return mObject != 0; }
    void Reset()
    {
        if (mObject)
            DeleteObject(std::exchange(mObject, 0));
    }

private:
    HGDIOBJ mObject;
};

// A bitmap of 32-bit pixels, with the rows from the top down.
class PixelBitmap
{
public:
    PixelBitmap(LONG width, LONG height)
    {
        BITMAPINFO info;
        info.bmiHeader.biWidth = width;
        info.bmiHeader.biHeight = -height;
        info.bmiHeader.biBitCount = 32;
        mBitmap = GdiObjectOwner(CreateDIBSection(0, &info, DIB_RGB_COLORS, reinterpret_cast<void**>(&pixels)));
    }
    HBITMAP Get() const { return mBitmap.Get(); }

    uint32_t* pixels = nullptr; // stays null if the bitmap is too large

private:
    GdiObjectOwner mBitmap;
};

// A memory context with the bitmap selected, for copying from it.
class BitmapDC
{
public:
    explicit BitmapDC(HBITMAP bitmap)
        : mDC(CreateCompatibleDC(0))
        , mFormer(SelectObject(mDC, bitmap))
    {
    }
    BitmapDC(const BitmapDC&) = delete;
    BitmapDC& operator=(const BitmapDC&) = delete;
    ~BitmapDC()
    {
        SelectObject(mDC, mFormer);
        DeleteDC(mDC);
    }
    HDC Get() const { return mDC; }

private:
    HDC mDC;
    HGDIOBJ mFormer;
};

} // namespace client
