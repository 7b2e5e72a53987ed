/*
 * Creates, converts and frees the pictures of the client. A picture holds a GDI+ bitmap, a plain
 * bitmap with an optional mask, or both; PrepareGdiBitmap goes from the first form to the second
 * after looking at the alpha values. Where both exist, the GDI+ bitmap is the source, so changes
 * are made there and the derived objects are dropped. Images enter a shared table when constructed
 * and leave it when destroyed, under the factory's lock.
 */
#include "graphics/gdi/gdi_image.h"

#include "graphics/gdi/locked_bits.h"

#include "platform/system/clock.h"
#include "platform/system/system_values.h"

#include <mutex>

namespace client {

C_GDIImageFactory& C_GDIImageFactory::Get()
{
    // Never destroyed, because static images are removed from the table after main has ended.
    static C_GDIImageFactory& factory = *new C_GDIImageFactory;
    return factory;
}

// The other constructors delegate to this one, so they register the image too.
C_GDIImage::C_GDIImage(int32_t graphicId)
    : C_LibID(graphicId)
    , mLastUse(GetTickCount())
    , mThread(GetCurrentThreadId())
{
    C_GDIImageFactory& factory = C_GDIImageFactory::Get();
    const std::lock_guard lock(factory.mLock);
    factory.mImages.insert(this);
}

C_GDIImage::C_GDIImage(GpBitmapOwner bitmap)
    : C_GDIImage()
{
    SetGdiplusBitmap(std::move(bitmap));
}

C_GDIImage::C_GDIImage(C_GDIImage& source, int32_t width, int32_t height, Interpolation interpolation)
    : C_GDIImage()
{
    // Copying counts as a use of the source, which delays its parking.
    source.mLastUse = mLastUse;
    TakeSize(source.mWidth, source.mHeight);
    SetResolution(source.mResolutionX, source.mResolutionY);
    // A negative side keeps that of the source: from 32 x 16, the sizes -1 and 8 give 32 x 8.
    Resample(width < 0 ? mWidth : width, height < 0 ? mHeight : height, source.GetGdiplusBitmap(),
             source.GetGdiBitmap(), source.GetMask(), interpolation);
}

C_GDIImage::~C_GDIImage()
{
    C_GDIImageFactory& factory = C_GDIImageFactory::Get();
    const std::lock_guard lock(factory.mLock);
    factory.mImages.erase(this);
}

void C_GDIImage::TakeSize(int32_t width, int32_t height)
{
    mWidth = width;
    mHeight = height;
}

void C_GDIImage::SetGdiplusBitmap(GpBitmapOwner bitmap)
{
    ReleaseAll();
    mBitmap = std::move(bitmap);
    UINT width = 0, height = 0;
    REAL dpiX = 0, dpiY = 0;
    GdipGetImageWidth(mBitmap.get(), &width);
    GdipGetImageHeight(mBitmap.get(), &height);
    GdipGetImageHorizontalResolution(mBitmap.get(), &dpiX);
    GdipGetImageVerticalResolution(mBitmap.get(), &dpiY);
    TakeSize(static_cast<int32_t>(width), static_cast<int32_t>(height));
    // From dots per inch to pixels per metre: 96 * 10000 / 254 gives 3779.
    SetResolution(static_cast<int32_t>(dpiX * 10000 / 254), static_cast<int32_t>(dpiY * 10000 / 254));
}

void C_GDIImage::ReleaseGdiObjects()
{
    // Comes first, because parked pixels may be the only copy of the picture. For the same reason
    // the plain bitmap and mask are kept below when there is no GDI+ bitmap.
    Unpark();
    mCachedBitmap.reset();
    if (!mBitmap)
        return;
    mGdiBitmap.Reset();
    mMask.Reset();
}

void C_GDIImage::ReleaseAll()
{
    mBitmap.reset();
    mCachedBitmap.reset();
    mGdiBitmap.Reset();
    mMask.Reset();
    // Parked pixels are dropped without being restored. Size and resolution keep their values.
    mParked.reset();
    mTransparency = kNotAnalysed;
}

uint32_t AnalyseTransparency(GpBitmap* bitmap)
{
    if (!HasAlphaChannel(bitmap))
        return kOpaque;
    const LockedBits bits(bitmap, ImageLockModeRead, PixelFormat32bppARGB);
    uint32_t result = kOpaque;
    for (int32_t y = 0; y < bits.Height(); ++y) {
        // Alpha is the last of the four bytes of a pixel in memory.
        const uint8_t* alpha = bits.Row(y) + 3;
        for (int32_t x = 0; x < bits.Width(); ++x, alpha += 4) {
            if (*alpha == 0)
                result = kFullyTransparentPixels;
            else if (*alpha != 255)
                return kPartlyTransparentPixels;
        }
    }
    return result;
}

namespace {

// Sets a bit for each visible pixel. Returns no mask when all pixels are visible.
GdiObjectOwner MaskFromAlpha(GpBitmap* bitmap)
{
    const LockedBits bits(bitmap, ImageLockModeRead, PixelFormat32bppARGB);
    // Rounds up to an even number of bytes: a width of 9 gives (2 + 1) & ~1 = 2, and 17 gives (3 +
    // 1) & ~1 = 4.
    const int32_t stride = ((bits.Width() + 7) / 8 + 1) & ~1;
    std::vector<uint8_t> mask(static_cast<size_t>(stride) * bits.Height());
    bool anyTransparent = false;
    for (int32_t y = 0; y < bits.Height(); ++y)
        for (int32_t x = 0; x < bits.Width(); ++x) {
            if (bits.Row(y)[4 * x + 3] == 0)
                anyTransparent = true;
            else
                mask[static_cast<size_t>(y) * stride + x / 8] |= 0x80 >> (x & 7);
        }
    return GdiObjectOwner(anyTransparent ? CreateBitmap(bits.Width(), bits.Height(), 1, 1, mask.data()) : 0);
}

} // namespace

GdiImageForm C_GDIImage::PrepareGdiBitmap(uint32_t hint, bool keepGdiplusBitmap)
{
    if (!mBitmap)
        return kNoImage;
    if (GetSystemMetrics(SM_REMOTESESSION))
        return kGdiplusForm;
    // A larger value is no combination of the two flags, so the pixels decide. The result is
    // stored, and later calls need no new analysis.
    if (hint > (kFullyTransparentPixels | kPartlyTransparentPixels)) {
        if (mTransparency & kNotAnalysed)
            mTransparency = AnalyseTransparency(mBitmap.get()) | (mTransparency & ~kNotAnalysed);
        hint = mTransparency;
    }
    // A mask with one bit per pixel cannot express partial transparency.
    if (hint & kPartlyTransparentPixels)
        return kGdiplusForm;
    // Made while the GDI+ bitmap still exists, since the alpha values are lost in the plain one.
    GdiObjectOwner mask = hint & kFullyTransparentPixels ? MaskFromAlpha(mBitmap.get()) : GdiObjectOwner();
    HBITMAP plain = 0;
    if (GdipCreateHBITMAPFromBitmap(mBitmap.get(), &plain, 0xFF000000) != GpStatus::Ok || !plain)
        return kGdiplusForm;
    // The members change only after the conversion has succeeded; a failure leaves the picture in
    // its old form.
    mGdiBitmap = GdiObjectOwner(plain);
    mMask = std::move(mask);
    if (!keepGdiplusBitmap)
        mBitmap.reset();
    return kGdiForm;
}

void C_GDIImage::CreateEmpty(int32_t width, int32_t height, uint32_t colourWord, PixelFormat format)
{
    ReleaseAll();
    SetGdiplusBitmap(CreateGdiplusBitmap(width, height, format));
    // Must follow SetGdiplusBitmap, which takes over the resolution of the new bitmap.
    SetResolution(0, 0);
    // Without an alpha channel the colour is made opaque. With one, a colour word starting with
    // 0x80 keeps 0x80 as its alpha.
    const uint32_t alpha = format & PixelFormatAlpha ? colourWord & 0xFF000000 : 0xFF000000;
    GpGraphics* graphics = nullptr;
    GdipGetImageGraphicsContext(mBitmap.get(), &graphics);
    GdipGraphicsClear(graphics, alpha | ToRgb(colourWord));
    GdipDeleteGraphics(graphics);
}

void C_GDIImage::FillRect(int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour)
{
    if (!mBitmap)
        return;
    // The objects made for drawing would still show the old pixels.
    ReleaseGdiObjects();
    GpGraphics* graphics = nullptr;
    GpSolidFill* brush = nullptr;
    GdipGetImageGraphicsContext(mBitmap.get(), &graphics);
    GdipCreateSolidFill(0xFF000000 | ToRgb(colour), &brush);
    GdipFillRectangleI(graphics, brush, x, y, width, height);
    GdipDeleteBrush(brush);
    GdipDeleteGraphics(graphics);
}

GpBitmapOwner CreateGdiplusBitmap(int32_t width, int32_t height, PixelFormat format)
{
    GpBitmap* bitmap = nullptr;
    // With no stride and no pixels given, GDI+ allocates the memory itself. On failure the pointer
    // stays null, and so does the returned owner.
    GdipCreateBitmapFromScan0(width, height, 0, format, nullptr, &bitmap);
    return GpBitmapOwner(bitmap);
}

bool HasAlphaChannel(GpBitmap* bitmap)
{
    UINT flags = 0;
    // A failed query counts as no alpha, so AnalyseTransparency then reports an opaque picture.
    return GdipGetImageFlags(bitmap, &flags) == GpStatus::Ok && (flags & ImageFlagsHasAlpha);
}

GpBitmapOwner BitmapFromHandle(HBITMAP handle)
{
    GpBitmap* bitmap = nullptr;
    GdipCreateBitmapFromHBITMAP(handle, 0, &bitmap);
    return GpBitmapOwner(bitmap);
}

} // namespace client
