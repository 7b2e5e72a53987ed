// The drawable form of every picture that the client shows.
#pragma once

#include "graphics/gdi/owned.h"
#include "graphics/values/transparency.h"

#include "base/records/containers.h"
#include "platform/draw/bitmap.h"
#include "platform/system/threads.h"

#include <cstdint>
#include <optional>
#include <unordered_set>
#include <vector>

namespace client {

// The pixels of a bitmap without the bitmap.
class StoredBitmap
{
public:
    explicit StoredBitmap(HBITMAP bitmap);
    GdiObjectOwner Restore() const; // none when there was none
    size_t GetSize() const { return mBits.size(); }

private:
    BITMAP mRecord;
    std::vector<uint8_t> mBits;
};

// What PrepareGdiBitmap made of an image.
enum GdiImageForm { kNoImage = 0, kGdiplusForm = 3, kGdiForm = 4 };

enum class Interpolation { Automatic = 0, Smooth = 1, NearestPixel = 2 };

// One picture at one size: a bitmap with alpha, or a plain bitmap with an optional mask (set = opaque; transparent
// pixels are black in the bitmap). Where both exist the plain one was made from the other.
class C_GDIImage : public C_LibID
{
public:
    explicit C_GDIImage(int32_t graphicId = -1);
    explicit C_GDIImage(GpBitmapOwner bitmap); // with its size and resolution
    // A copy, scaled when a size is given.
    C_GDIImage(C_GDIImage& source, int32_t width, int32_t height,
               Interpolation interpolation = Interpolation::Automatic);
    ~C_GDIImage() override;
    C_GDIImage(const C_GDIImage&) = delete;
    C_GDIImage& operator=(const C_GDIImage&) = delete;

    int32_t GetWidth() const { return mWidth; }
    int32_t GetHeight() const { return mHeight; }
    int32_t GetResolutionX() const { return mResolutionX; } // pixels per metre, 0 = unknown
    int32_t GetResolutionY() const { return mResolutionY; }
    GpBitmap* GetGdiplusBitmap() const { return mBitmap.get(); }
    HBITMAP GetGdiBitmap() const
    {
        Unpark();
        return mGdiBitmap.Get();
    }
    HBITMAP GetMask() const
    {
        Unpark();
        return mMask.Get();
    }
    bool IsOpaqueAt(int32_t x, int32_t y); // more than half; for clicks on pictures

    // --- Drawing ---

    void Draw(HDC dc, int32_t x, int32_t y);
    void DrawToGraphics(GpGraphics* graphics, int32_t x, int32_t y);
    // A negative size mirrors; the point is then in the last row or column.
    void DrawStretched(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height);
    void DrawStretchedToGraphics(GpGraphics* graphics, int32_t x, int32_t y, int32_t width, int32_t height);
    void DrawTiled(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height);
    // One row of copies upside down, with their lower edge on y.
    void DrawTiledMirrored(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height);
    // Cuts the clip of the graphics object to the area, which begins at the top.
    void DrawTiledToGraphics(GpGraphics* graphics, int32_t x, int32_t width, int32_t height);

    // --- Copies in other forms ---

    // Null when that fails. Format 0: with alpha where the picture has any.
    GpBitmapOwner ToGdiplusBitmap(PixelFormat format = 0);
    // For the clipboard: header and rows in one block, transparent pixels in the background colour. 0 on failure.
    HGLOBAL CreatePackedDib(COLORREF background);
    HICON CreateHIcon();

    // --- Changes ---

    // Turns the picture into a plain bitmap with a mask unless it is partly transparent; the hint is a Transparency,
    // and anything unknown is analysed.
    GdiImageForm PrepareGdiBitmap(uint32_t hint, bool keepGdiplusBitmap);
    void CreateEmpty(int32_t width, int32_t height, uint32_t colourWord, PixelFormat format);
    void FillRect(int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour);
    // To another size, from the image's own pixels or those given.
    void Resample(int32_t width, int32_t height, GpBitmap* sourceBitmap, HBITMAP sourceGdiBitmap, HBITMAP sourceMask,
                  Interpolation interpolation);
    void ShrinkToIcon(); // 16 pixels on the longer side at most
    void MakeDisabled();
    void ShiftColours(int32_t red, int32_t green, int32_t blue); // added to every pixel, -255 to 255
    // Another picture laid over this one, once or as a grid over all of it.
    void DrawIntoImage(C_GDIImage& source, int32_t x, int32_t y, bool tiled);
    void DrawImageInto(GpBitmap* source, int32_t x, int32_t y);
    // Darkens: white in the source changes nothing, black makes black.
    void BurnInto(GpBitmap* source, int32_t x, int32_t y);
    void BurnTiled(GpBitmap* source, bool tiled, int32_t x, int32_t y);

    void ReleaseGdiObjects(); // what was made for drawing
    void ReleaseAll();
    // Puts the pixels of plain bitmaps aside, so that they need no handles, until somebody wants them. False for
    // pictures that are too large for that, or have another form.
    bool Park();
    bool IsParked() const { return mParked.has_value(); }

protected:
    void SetGdiplusBitmap(GpBitmapOwner bitmap);
    void SetResolution(int32_t x, int32_t y)
    {
        mResolutionX = x;
        mResolutionY = y;
    }

private:
    friend class C_GDIImageFactory;
    void Unpark() const;
    void PrepareForDraw(GpGraphics* graphics);
    // The picture with its alpha; `copy` keeps it when it has to be made.
    GpBitmap* BorrowBitmap(GpBitmapOwner& copy);
    bool TakeGdiplusForm(); // false without pixels
    void TakeSize(int32_t width, int32_t height);
    void CopyPixels(GpBitmap* sourceBitmap, HBITMAP sourceGdiBitmap, HBITMAP sourceMask);

    GpBitmapOwner mBitmap;
    GpCachedBitmapOwner mCachedBitmap;
    // Parked or not is nothing that anybody sees.
    mutable GdiObjectOwner mGdiBitmap;
    mutable GdiObjectOwner mMask;
    struct S_Parked
    {
        StoredBitmap bitmap;
        StoredBitmap mask;
    };
    mutable std::optional<S_Parked> mParked;
    DWORD mLastUse;
    const DWORD mThread; // that made it, and alone draws it
    uint32_t mTransparency = kNotAnalysed;
    int32_t mWidth = 0;
    int32_t mHeight = 0;
    int32_t mResolutionX = 0;
    int32_t mResolutionY = 0;
};

// Every living image, so that those which nobody draws can be found.
class C_GDIImageFactory
{
public:
    static C_GDIImageFactory& Get();

    // For idle times: parks the calling thread's images that have not been drawn for 15 seconds. Every 5 seconds at
    // most.
    void ParkIdleImages();

private:
    friend class C_GDIImage;
    CRITICAL_SECTION mLock;
    std::unordered_set<C_GDIImage*> mImages;
};

// The greyed look of pictures that cannot be used now. Greys move towards the pivot by a percentage, which differs
// below and above it; then the colours are shifted.
struct S_DisabledStyle
{
    int32_t percentBelow = 50;
    int32_t pivot = 205;
    int32_t shift[3] = {kNoShift, kNoShift, kNoShift}; // red, green, blue
    int32_t percentAbove = 40;

    static constexpr int32_t kNoShift = 0x10000;
};
extern S_DisabledStyle g_DisabledStyle;

uint32_t AnalyseTransparency(GpBitmap* bitmap);
GpBitmapOwner CreateGdiplusBitmap(int32_t width, int32_t height, PixelFormat format);
GpBitmapOwner BitmapFromHandle(HBITMAP bitmap);
// A plain bitmap and its mask as one bitmap with alpha.
GpBitmapOwner BitmapWithMask(HBITMAP bitmap, HBITMAP mask);
bool HasAlphaChannel(GpBitmap* bitmap);

} // namespace client
