/*
 * Holds pictures in representations that several values can share, and decodes their bytes when
 * Realize is called. WaitForDecoding stores the bytes, and Realize uses them up, either as a
 * picture or as the marker of a cache file. The kind then tells which form is ready to draw. Since
 * a change would show in every sharing value, FillRect first makes the representation unique.
 */
#include "graphics/values/image_value.h"

#include "graphics/cache/cache_folder.h"
#include "graphics/gdi/locked_bits.h"

#include <cstring>

namespace client {

C_ImageValueRepresentation::C_ImageValueRepresentation(C_ImageValueRepresentation& source)
    : C_GDIImage(source, -1, -1)
    , mKind(source.mKind)
{
}

void C_ImageValueRepresentation::FromBitmapValue(C_BitmapValue value)
{
    if (value.IsEmpty())
        return;
    // The loops below copy three bytes per pixel, so images with another depth are converted
    // first.
    if (value.GetImage()->GetBitsPerPixel() != 24)
        value.GetImageForChange()->ToTrueColour();
    const C_RawImage& image = *value.GetImage();
    const bool transparent = image.HasAlpha() || image.HasMask();
    const PixelFormat format = transparent ? PixelFormat32bppARGB : PixelFormat24bppRGB;
    SetGdiplusBitmap(CreateGdiplusBitmap(image.GetWidth(), image.GetHeight(), format));
    SetResolution(image.GetResolutionX(), image.GetResolutionY());
    // The lock object lives only for this statement, so it is gone before PrepareGdiBitmap works
    // on the bitmap.
    if (const LockedBits bits(GetGdiplusBitmap(), ImageLockModeWrite, format); bits) {
        for (int32_t y = 0; y < bits.Height(); ++y) {
            const uint8_t* from = image.Row(y);
            uint8_t* to = bits.Row(y);
            if (!transparent) {
                std::memcpy(to, from, image.GetRowBytes());
                continue;
            }
            for (int32_t x = 0; x < bits.Width(); ++x, from += 3, to += 4) {
                std::memcpy(to, from, 3);
                to[3] = image.GetAlpha(x, y);
            }
        }
    }
    // Alpha is tested first, so an image with both alpha and a mask counts as partly transparent.
    const uint32_t hint = image.HasAlpha()  ? kPartlyTransparentPixels
                          : image.HasMask() ? kFullyTransparentPixels
                                            : kOpaque;
    mKind = static_cast<Kind>(PrepareGdiBitmap(hint, false));
}

void C_ImageValueRepresentation::WaitForDecoding(C_StringA bytes)
{
    mWaitingBytes = std::move(bytes);
    mKind = kUndecoded;
}

C_ImageValueRepresentation::Kind C_ImageValueRepresentation::Realize(uint32_t transparency)
{
    // Later calls end here, and the transparency they pass has no effect.
    if (mKind != kUndecoded)
        return mKind;
    ReleaseAll();
    // Set before the attempt, so bytes that can't be decoded leave an empty picture and are not
    // tried again. The exchange below also takes the bytes out of the member.
    mKind = kEmpty;
    const C_StringA bytes = std::exchange(mWaitingBytes, C_StringA());
    GpBitmap* bitmap = nullptr;
    if (GdipCreateBitmapFromBytes(std::as_bytes(bytes.GetBytes()), &bitmap) == GpStatus::Ok) {
        SetGdiplusBitmap(GpBitmapOwner(bitmap));
        mKind = static_cast<Kind>(PrepareGdiBitmap(transparency, false));
        return mKind;
    }
    // The bytes may be the marker of a cache file, which the server got in place of a snapshot.
    if (const auto name = S_CacheMarker::ReadName(bytes.GetBytes())) {
        C_BitmapValue value;
        if (C_GrafikCacheFolder::GetProcessFolder().ReadBitmapValue(*name, value))
            FromBitmapValue(std::move(value));
    }
    return mKind;
}

void C_ImageValueRepresentation::CreateColourBar(int32_t width, COLORREF colour)
{
    CreateEmpty(width, 22, colour, PixelFormat32bppRGB);
    mKind = kGdiplusBitmap;
}

C_ImageValue::C_ImageValue(const C_BitmapValue& value, int32_t graphicId)
    : C_ImageValue(graphicId)
{
    mRepresentation->FromBitmapValue(value);
}

void C_ImageValue::MakeUnique()
{
    // A representation with a single owner is changed in place, without the cost of a copy.
    if (mRepresentation.use_count() > 1)
        mRepresentation = std::make_shared<C_ImageValueRepresentation>(*mRepresentation);
}

void C_ImageValue::CreateColourBar(int32_t width, COLORREF colour)
{
    // A new representation replaces the old one, so values that shared it keep their picture.
    mRepresentation = std::make_shared<C_ImageValueRepresentation>();
    mRepresentation->CreateColourBar(width, colour);
}

void C_ImageValue::FillRect(int32_t width, COLORREF colour)
{
    MakeUnique();
    // Leaves a line of the frame above and below, as 1 + 20 + 1 is the bar's height of 22. For the
    // same line at both sides, the width must be 2 less than the bar's, such as 50 for a bar of
    // 52.
    mRepresentation->FillRect(1, 1, width, 20, colour);
}

} // namespace client
