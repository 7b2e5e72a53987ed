// Gives access to the pixels of a bitmap while it exists.
#pragma once

#include "graphics/gdi/owned.h"

namespace client {

class LockedBits
{
public:
    LockedBits(GpBitmap* bitmap, UINT mode, PixelFormat format)
        : mBitmap(bitmap)
    {
        mLocked = GdipBitmapLockBits(bitmap, nullptr, mode, format, &mData) == GpStatus::Ok;
        if (!mLocked)
            mData = {};
    }
    LockedBits(const LockedBits&) = delete;
    LockedBits& operator=(const LockedBits&) = delete;
    ~LockedBits()
    {
        if (mLocked)
            GdipBitmapUnlockBits(mBitmap, &mData);
    }

    explicit operator bool() const { return mLocked; }
    // 0 when the bitmap could not be locked.
    int32_t Width() const { return static_cast<int32_t>(mData.Width); }
    int32_t Height() const { return static_cast<int32_t>(mData.Height); }
    uint8_t* Row(int32_t y) const
    {
        return static_cast<uint8_t*>(mData.Scan0) + static_cast<ptrdiff_t>(y) * mData.Stride;
    }

private:
    GpBitmap* mBitmap;
    BitmapData mData;
    bool mLocked;
};

// Converts a colour word, whose low byte is red, to the pixels of these bitmaps, whose low byte is blue.
constexpr ARGB ToRgb(COLORREF colour)
{
    return static_cast<ARGB>(GetRValue(colour)) << 16 | GetGValue(colour) << 8 | GetBValue(colour);
}

} // namespace client
