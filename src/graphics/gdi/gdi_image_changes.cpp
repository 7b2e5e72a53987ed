// Scales pictures and makes them look disabled.
#include "graphics/gdi/gdi_image.h"

#include "graphics/gdi/locked_bits.h"
#include "graphics/values/colours.h"

#include "platform/draw/bitmap.h"

#include <algorithm>
#include <atomic>

namespace client {

// MakeDisabled copies these fields into a local style at its start, so that one picture is treated
// alike from its first to its last pixel.
S_DisabledStyle g_DisabledStyle;

namespace {

// The bits of a mask in memory (set: visible); each row has an even number of bytes.
class MaskBits
{
public:
    explicit MaskBits(HBITMAP mask)
    {
        // Without a mask GetObject fails and mBits stays empty, which IsVisible takes as visible
        // everywhere.
        BITMAP record;
        if (GetObject(mask, sizeof record, &record) == 0)
            return;
        // GetBitmapBits delivers rows padded to 16 bits: a width of 16 gives 31 / 16 * 2 = 2
        // bytes, a width of 17 gives 32 / 16 * 2 = 4.
        mStride = (record.bmWidth + 15) / 16 * 2;
        mBits.resize(static_cast<size_t>(mStride) * record.bmHeight);
        GetBitmapBits(mask, static_cast<LONG>(mBits.size()), mBits.data());
    }

    bool IsVisible(int32_t x, int32_t y) const
    {
        // The leftmost pixel is the highest bit. For x = 10 this is byte 1 of the row and the bit
        // 0x80 >> 2 = 0x20. Places behind the end of the mask count as visible.
        const size_t byte = static_cast<size_t>(y) * mStride + x / 8;
        return byte >= mBits.size() || (mBits[byte] & 0x80 >> (x & 7));
    }

private:
    std::vector<uint8_t> mBits; // empty without a mask; then everything is visible
    int32_t mStride = 0;
};

// Returns a new handle that the caller has to own. Transparent parts are blended with opaque
// black. The callers test for 0 and then keep the GDI+ form.
HBITMAP HandleFromBitmap(GpBitmap* bitmap)
{
    HBITMAP handle = 0;
    GdipCreateHBITMAPFromBitmap(bitmap, &handle, 0xFF000000);
    return handle;
}

// Scales the whole source. Beyond its edges the pixels are mirrored, so that borders don't fade.
GpBitmapOwner Scale(GpBitmap* source, int32_t width, int32_t height, PixelFormat format, int mode)
{
    UINT sourceWidth = 0, sourceHeight = 0;
    GdipGetImageWidth(source, &sourceWidth);
    GdipGetImageHeight(source, &sourceHeight);
    GpBitmapOwner target = CreateGdiplusBitmap(width, height, format);
    GpGraphics* graphics = nullptr;
    GpImageAttributes* attributes = nullptr;
    GdipGetImageGraphicsContext(target.get(), &graphics);
    // The graphics object refers to the target, so its owner is declared after the target and
    // deletes it first.
    const GpGraphicsOwner graphicsOwner(graphics);
    GdipCreateImageAttributes(&attributes);
    const GpImageAttributesOwner attributesOwner(attributes);
    GdipSetImageAttributesWrapMode(attributes, WrapModeTileFlipXY, 0xFF000000, FALSE);
    GdipSetInterpolationMode(graphics, mode);
    // Puts the sample points in the middle of the pixels. Without it, enlarging from 2 to 4 pixels
    // with nearest neighbour would shift the picture by half a source pixel instead of giving each
    // source pixel two target pixels.
    GdipSetPixelOffsetMode(graphics, PixelOffsetModeHalf);
    GdipDrawImageRectRectI(graphics, source, 0, 0, width, height, 0, 0, static_cast<INT>(sourceWidth),
                           static_cast<INT>(sourceHeight), UnitPixel, attributes, nullptr, nullptr);
    return target;
}

PixelFormat FormatLike(GpBitmap* bitmap)
{
    return HasAlphaChannel(bitmap) ? PixelFormat32bppARGB : PixelFormat24bppRGB;
}

S_ColourMatrix ShiftMatrix(int32_t red, int32_t green, int32_t blue)
{
    // A channel spans 0 to 255, so a shift of 300 is cut to 255 and one of -300 to -255.
    const auto limited = [](int32_t shift) { return std::clamp(shift, -255, 255); };
    S_ColourMatrix matrix;
    ColourMatrixSetIdentity(matrix);
    ColourMatrixTranslate(matrix, limited(red), limited(green), limited(blue));
    return matrix;
}

// Pictures that grow by whole factors are not smoothed, so that their edges stay sharp.
int ChooseMode(Interpolation wanted, int32_t oldWidth, int32_t oldHeight, int32_t width, int32_t height)
{
    // From 16 x 16, a size of 32 x 32 counts as whole factors, but 24 x 24 doesn't, since 24 % 16
    // is 8. The old sizes are tested first because they are divisors.
    const bool wholeFactors = oldWidth > 0 && oldHeight > 0 && (width > oldWidth || height > oldHeight) &&
                              width % oldWidth == 0 && height % oldHeight == 0;
    const bool nearest = wanted == Interpolation::NearestPixel || (wanted == Interpolation::Automatic && wholeFactors);
    return nearest ? InterpolationModeNearestNeighbor : InterpolationModeHighQuality;
}

} // namespace

// Expects mWidth and mHeight to fit the source already. A GDI+ source is cloned; GDI bitmaps are
// rebuilt from their bytes, so the picture owns bitmaps apart from the source's. A null mask
// simply gives a null mask.
void C_GDIImage::CopyPixels(GpBitmap* sourceBitmap, HBITMAP sourceGdiBitmap, HBITMAP sourceMask)
{
    if (sourceBitmap) {
        GpBitmap* clone = nullptr;
        GdipCloneBitmapAreaI(0, 0, mWidth, mHeight, FormatLike(sourceBitmap), sourceBitmap, &clone);
        mBitmap.reset(clone);
        return;
    }
    mGdiBitmap = StoredBitmap(sourceGdiBitmap).Restore();
    mMask = StoredBitmap(sourceMask).Restore();
}

// The source may be another picture's bitmaps or this picture's own. GDI+ sources keep their kind
// of format, a bitmap with a mask becomes a GDI+ bitmap with alpha, and a plain GDI bitmap stays
// one if a handle can be made.
void C_GDIImage::Resample(int32_t width, int32_t height, GpBitmap* sourceBitmap, HBITMAP sourceGdiBitmap,
                          HBITMAP sourceMask, Interpolation interpolation)
{
    ReleaseGdiObjects();
    // At an unchanged size, the picture's own pixels need no work, while foreign ones must still
    // be copied.
    const bool own = sourceBitmap ? sourceBitmap == mBitmap.get() : sourceGdiBitmap == mGdiBitmap.Get();
    if (width == mWidth && height == mHeight) {
        if (!own) {
            ReleaseAll();
            CopyPixels(sourceBitmap, sourceGdiBitmap, sourceMask);
        }
        return;
    }
    // The mode depends on the ratio of old to new size, so it is chosen before TakeSize is called.
    const int mode = ChooseMode(interpolation, mWidth, mHeight, width, height);
    TakeSize(width, height);

    GpBitmapOwner made;
    if (sourceBitmap) {
        made = Scale(sourceBitmap, width, height, FormatLike(sourceBitmap), mode);
    } else if (sourceMask) {
        made = Scale(BitmapWithMask(sourceGdiBitmap, sourceMask).get(), width, height, PixelFormat32bppARGB, mode);
    } else if (sourceGdiBitmap) {
        made = Scale(BitmapFromHandle(sourceGdiBitmap).get(), width, height, PixelFormat24bppRGB, mode);
        // A plain bitmap stays plain.
        if (const HBITMAP handle = HandleFromBitmap(made.get())) {
            ReleaseAll();
            mGdiBitmap = GdiObjectOwner(handle);
            return;
        }
    }
    // The old bitmaps go only after scaling, since the source may be one of them. Without a source
    // `made` is null, and the picture ends up without a bitmap.
    ReleaseAll();
    mBitmap = std::move(made);
}

GpBitmapOwner BitmapWithMask(HBITMAP bitmap, HBITMAP mask)
{
    const GpBitmapOwner plain = BitmapFromHandle(bitmap);
    UINT width = 0, height = 0;
    GdipGetImageWidth(plain.get(), &width);
    GdipGetImageHeight(plain.get(), &height);
    GpBitmap* result = nullptr;
    // The clone has 32 bits per pixel, which gives each pixel an alpha byte at offset 3 for the
    // loop below to fill.
    GdipCloneBitmapAreaI(0, 0, static_cast<INT>(width), static_cast<INT>(height), PixelFormat32bppARGB, plain.get(),
                         &result);
    const MaskBits visible(mask);
    const LockedBits bits(result, ImageLockModeRead | ImageLockModeWrite, PixelFormat32bppARGB);
    for (int32_t y = 0; y < bits.Height(); ++y)
        for (int32_t x = 0; x < bits.Width(); ++x)
            bits.Row(y)[4 * x + 3] = visible.IsVisible(x, y) ? 255 : 0;
    return GpBitmapOwner(result);
}

void C_GDIImage::ShrinkToIcon()
{
    constexpr int32_t kSide = 16;
    const int32_t longer = std::max(mWidth, mHeight);
    if (longer <= kSide)
        return;
    // The same factor for both sides keeps the proportions: 64 x 40 gives 0.25 and thus 16 x 10.
    // Fractions are cut off.
    const double factor = static_cast<double>(kSide) / longer;
    Resample(static_cast<int32_t>(mWidth * factor), static_cast<int32_t>(mHeight * factor), mBitmap.get(),
             GetGdiBitmap(), GetMask(), Interpolation::Automatic);
}

void C_GDIImage::ShiftColours(int32_t red, int32_t green, int32_t blue)
{
    // The change is made in GDI+ form, which the picture keeps afterwards. If it can't be
    // converted, it stays as it was.
    if (!TakeGdiplusForm())
        return;
    const S_ColourMatrix matrix = ShiftMatrix(red, green, blue);
    const LockedBits bits(mBitmap.get(), ImageLockModeRead | ImageLockModeWrite, PixelFormat32bppARGB);
    for (int32_t y = 0; y < bits.Height(); ++y)
        ColourMatrixApply(matrix, bits.Row(y), static_cast<size_t>(bits.Width()), 4);
}

// A GDI bitmap is turned into GDI+ form for the work on its pixels and back at the end. A picture
// that is already in GDI+ form is changed in place.
void C_GDIImage::MakeDisabled()
{
    ReleaseGdiObjects();
    const MaskBits visible(mMask.Get());
    const bool wasPlain = static_cast<bool>(mGdiBitmap);
    if (wasPlain) {
        mBitmap = BitmapFromHandle(mGdiBitmap.Get());
        mGdiBitmap.Reset();
    }
    // Another thread may be changing the style for its server.
    const auto read = [](int32_t& value) { return std::atomic_ref<int32_t>(value).load(std::memory_order_relaxed); };
    S_DisabledStyle& shared = g_DisabledStyle;
    const S_DisabledStyle style{read(shared.percentBelow),
                                read(shared.pivot),
                                {read(shared.shift[0]), read(shared.shift[1]), read(shared.shift[2])},
                                read(shared.percentAbove)};
    // One kNoShift among the three channels switches off the shift for all of them.
    const bool shifts = std::ranges::count(style.shift, S_DisabledStyle::kNoShift) == 0;
    const S_ColourMatrix matrix = ShiftMatrix(style.shift[0], style.shift[1], style.shift[2]);
    {
        // The block ends the lock before HandleFromBitmap reads the bitmap.
        const LockedBits bits(mBitmap.get(), ImageLockModeRead | ImageLockModeWrite, PixelFormat32bppARGB);
        for (int32_t y = 0; y < bits.Height(); ++y) {
            uint8_t* pixel = bits.Row(y);
            for (int32_t x = 0; x < bits.Width(); ++x, pixel += 4) {
                if (!visible.IsVisible(x, y))
                    continue;
                // Bytes are in the order blue, green, red. Green counts twice, red once and blue
                // not at all: red 200 and green 80 give 360 / 3 = 120.
                const int32_t grey = (2 * pixel[1] + pixel[2]) / 3;
                const int32_t percentage = grey < style.pivot ? style.percentBelow : style.percentAbove;
                // Moves the grey towards the pivot: 0 percent keeps it, 100 percent gives the
                // pivot itself. With a pivot of 128 and 50 percent, 28 becomes 28 + 50 = 78. Other
                // percentages can leave the range of a byte, hence the limits in the next step.
                const int32_t paler = grey - (grey - style.pivot) * percentage / 100;
                std::fill_n(pixel, 3, static_cast<uint8_t>(std::clamp(paler, 0, 255)));
                if (shifts)
                    ColourMatrixApply(matrix, pixel, 1);
            }
        }
    }
    if (!wasPlain)
        return;
    // If no handle can be made, the changed picture stays in GDI+ form.
    if (const HBITMAP handle = HandleFromBitmap(mBitmap.get())) {
        mGdiBitmap = GdiObjectOwner(handle);
        mBitmap.reset();
    }
}

} // namespace client
