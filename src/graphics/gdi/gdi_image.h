// The form in which the client draws all pictures.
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

// A copy of a bitmap's pixels that needs no bitmap handle.
class StoredBitmap
{
public:
    explicit StoredBitmap(HBITMAP bitmap);
    GdiObjectOwner Restore() const; // 0 when it was made from no bitmap
    size_t GetSize() const { return mBits.size(); }

private:
    BITMAP mRecord;
    std::vector<uint8_t> mBits;
};

// The form that PrepareGdiBitmap has chosen.
enum GdiImageForm { kNoImage = 0, kGdiplusForm = 3, kGdiForm = 4 };

enum class Interpolation { Automatic = 0, Smooth = 1, NearestPixel = 2 };

// A picture at one size: a bitmap with alpha, or a plain bitmap with an optional mask (set: opaque; transparent pixels
// are black in the bitmap). When there are both, the plain one was made from the other.
class C_GDIImage : public C_LibID
{
public:
    explicit C_GDIImage(int32_t graphicId = -1);
    explicit C_GDIImage(GpBitmapOwner bitmap); // takes its size and resolution
    // Copies the source, and scales the copy when a size is given.
    C_GDIImage(C_GDIImage& source, int32_t width, int32_t height,
               Interpolation interpolation = Interpolation::Automatic);
    ~C_GDIImage() override;
    C_GDIImage(const C_GDIImage&) = delete;
    C_GDIImage& operator=(const C_GDIImage&) = delete;

    int32_t GetWidth() const { return mWidth; }
    int32_t GetHeight() const { return mHeight; }
    int32_t GetResolutionX() const { return mResolutionX; } // in pixels per metre; 0: unknown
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
    bool IsOpaqueAt(int32_t x, int32_t y); // more than half opaque; for clicks on pictures

    // --- Drawing ---

    void Draw(HDC dc, int32_t x, int32_t y);
    void DrawToGraphics(GpGraphics* graphics, int32_t x, int32_t y);
    // With a negative size the picture is mirrored, and the point is in its last row or column.
    void DrawStretched(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height);
    void DrawStretchedToGraphics(GpGraphics* graphics, int32_t x, int32_t y, int32_t width, int32_t height);
    void DrawTiled(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height);
    // Draws one row of mirrored copies, with their lower edge at y.
    void DrawTiledMirrored(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height);
    // Clips the graphics object to the area, which begins at y = 0.
    void DrawTiledToGraphics(GpGraphics* graphics, int32_t x, int32_t width, int32_t height);

    // --- Copies in other forms ---

    // Null on failure. Format 0: with alpha if the picture has any.
    GpBitmapOwner ToGdiplusBitmap(PixelFormat format = 0);
    // For the clipboard: header and rows in one block, with the background colour in place of transparent pixels. 0 on
    // failure.
    HGLOBAL CreatePackedDib(COLORREF background);
    HICON CreateHIcon();

    // --- Changes ---

    // Converts the picture into a plain bitmap with a mask, unless it is partly transparent. `hint` is a Transparency;
    // when it is unknown, the pixels are analysed.
    GdiImageForm PrepareGdiBitmap(uint32_t hint, bool keepGdiplusBitmap);
    void CreateEmpty(int32_t width, int32_t height, uint32_t colourWord, PixelFormat format);
    void FillRect(int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour);
    // Scales to another size, from the image's own pixels or from the given ones.
    void Resample(int32_t width, int32_t height, GpBitmap* sourceBitmap, HBITMAP sourceGdiBitmap, HBITMAP sourceMask,
                  Interpolation interpolation);
    void ShrinkToIcon(); // at most 16 pixels on the longer side
    void MakeDisabled();
    void ShiftColours(int32_t red, int32_t green, int32_t blue); // added to every pixel, -255 to 255
    // Draws another picture onto this one, once or repeated over the whole area.
    void DrawIntoImage(C_GDIImage& source, int32_t x, int32_t y, bool tiled);
    void DrawImageInto(GpBitmap* source, int32_t x, int32_t y);
    // Darkens by the source: white changes nothing, black gives black.
    void BurnInto(GpBitmap* source, int32_t x, int32_t y);
    void BurnTiled(GpBitmap* source, bool tiled, int32_t x, int32_t y);

    void ReleaseGdiObjects(); // frees the objects that were made for drawing
    void ReleaseAll();
    // Stores the pixels of a plain bitmap without handles until they are needed again. False for pictures that are too
    // large or have another form.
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
    // Returns the picture with its alpha. When it has to be created, `copy` owns it.
    GpBitmap* BorrowBitmap(GpBitmapOwner& copy);
    bool TakeGdiplusForm(); // false when there are no pixels
    void TakeSize(int32_t width, int32_t height);
    void CopyPixels(GpBitmap* sourceBitmap, HBITMAP sourceGdiBitmap, HBITMAP sourceMask);

    GpBitmapOwner mBitmap;
    GpCachedBitmapOwner mCachedBitmap;
    // Mutable, because parking does not change what callers see.
    mutable GdiObjectOwner mGdiBitmap;
    mutable GdiObjectOwner mMask;
    struct S_Parked
    {
        StoredBitmap bitmap;
        StoredBitmap mask;
    };
    mutable std::optional<S_Parked> mParked;
    DWORD mLastUse;
    const DWORD mThread; // the thread that created the image; only this thread may draw it
    uint32_t mTransparency = kNotAnalysed;
    int32_t mWidth = 0;
    int32_t mHeight = 0;
    int32_t mResolutionX = 0;
    int32_t mResolutionY = 0;
};

// A table of all images, to find those that were not drawn for a while.
class C_GDIImageFactory
{
public:
    static C_GDIImageFactory& Get();

    // Call it in idle times: parks the calling thread's images that were not drawn for 15 seconds. Does nothing within
    // 5 seconds of the last time.
    void ParkIdleImages();

private:
    friend class C_GDIImage;
    CRITICAL_SECTION mLock;
    std::unordered_set<C_GDIImage*> mImages;
};

// The look of disabled pictures. Their greys move towards the pivot by a percentage, which differs below and above it;
// then the colours are shifted.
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
// Joins a plain bitmap and its mask into a bitmap with alpha.
GpBitmapOwner BitmapWithMask(HBITMAP bitmap, HBITMAP mask);
bool HasAlphaChannel(GpBitmap* bitmap);

} // namespace client
