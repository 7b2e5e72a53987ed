/*
 * Keeps a picture as one pixel plane with an optional mask and alpha plane, and converts, edits
 * and combines them. Begin sets the size and gives zeroed pixels of 24 bits. Rows are found by
 * strides that follow from width and depth, so a change of depth needs a new pixel block. Colours
 * can be read at every depth, but the functions that change them call ToTrueColour first. GetAlpha
 * turns whichever plane is there into one value from 0 to 255, with which Overlay blends after it
 * has brought both images into a suitable form.
 */
#include "graphics/decoders/raw_image.h"

#include <algorithm>
#include <cstring>

namespace client {

namespace {

// Reads the index of a pixel in a row of 1, 4 or 8 bits.
uint8_t IndexAt(const uint8_t* row, int32_t x, int32_t bits)
{
    // The leftmost pixel is in the highest bits. For x = 10 with 1 bit this takes byte 1 and
    // shifts by 5; for x = 3 with 4 bits it takes the low half of byte 1.
    switch (bits) {
    case 1: return row[x >> 3] >> (7 - (x & 7)) & 1;
    case 4: return x & 1 ? row[x >> 1] & 15 : row[x >> 1] >> 4;
    default: return row[x];
    }
}

uint8_t Blend(int source, int target, int alpha)
{
    // Alpha 255 gives the source and 0 the target. The division rounds down: 200 over 100 with
    // alpha 128 is 38300 / 255 = 150.
    return static_cast<uint8_t>(std::min(255, (source * alpha + target * (255 - alpha)) / 255));
}

bool IsColour(const uint8_t* pixel, S_PaletteColour colour)
{
    return pixel[0] == colour.blue && pixel[1] == colour.green && pixel[2] == colour.red;
}

} // namespace

C_RawImage::C_RawImage(int32_t width, int32_t height, uint8_t fill)
{
    if (Begin(width, height) && fill != 0)
        std::memset(mPixels.data(), fill, mPixels.size());
}

bool C_RawImage::Begin(int64_t width, int64_t height)
{
    *this = C_RawImage();
    if (!IsPictureSize(width, height))
        return false;
    mWidth = static_cast<int32_t>(width);
    mHeight = static_cast<int32_t>(height);
    mPixels = PixelBlock(static_cast<size_t>(GetStride()) * mHeight);
    return true;
}

int32_t C_RawImage::GetRowBytes() const
{
    switch (mBitsPerPixel) {
    case 1: return (mWidth + 7) >> 3;
    case 4: return (mWidth + 1) >> 1;
    case 8: return mWidth;
    case 24: return 3 * mWidth;
    default: return 0;
    }
}

int32_t C_RawImage::GetStride() const
{
    // Rounds up to a multiple of 4: 5 pixels of 24 bits have 15 bytes and a stride of 16.
    return (GetRowBytes() + 3) & ~3;
}

bool C_RawImage::GetPixel(int32_t x, int32_t y, uint8_t& red, uint8_t& green, uint8_t& blue) const
{
    if (!Contains(x, y))
        return false;
    if (mBitsPerPixel == 24) {
        const uint8_t* pixel = Row(y) + 3 * static_cast<size_t>(x);
        blue = pixel[0];
        green = pixel[1];
        red = pixel[2];
        return true;
    }
    const size_t index = IndexAt(Row(y), x, mBitsPerPixel);
    // An index beyond the palette is black, the same as in ToTrueColour.
    const S_PaletteColour colour = index < mPalette.size() ? mPalette[index] : S_PaletteColour();
    blue = colour.blue;
    green = colour.green;
    red = colour.red;
    return true;
}

bool C_RawImage::GetRowRgb(int32_t y, uint8_t* buffer, int32_t count) const
{
    if (y < 0 || y >= mHeight || GetRowBytes() == 0)
        return false;
    count = std::min(count, mWidth);
    for (int32_t x = 0; x < count; ++x, buffer += 3)
        GetPixel(x, y, buffer[0], buffer[1], buffer[2]);
    return true;
}

int32_t C_RawImage::GetPixelIndex(int32_t x, int32_t y) const
{
    return Contains(x, y) && mBitsPerPixel != 24 ? IndexAt(Row(y), x, mBitsPerPixel) : -1;
}

bool C_RawImage::IsTransparent(int32_t x, int32_t y) const
{
    if (!Contains(x, y))
        return false;
    return mMask ? IsMasked(x, y) : mAlpha && AlphaRow(y)[x] < 128;
}

uint8_t C_RawImage::GetAlpha(int32_t x, int32_t y) const
{
    if (!Contains(x, y))
        return 0;
    if (mAlpha)
        return AlphaRow(y)[x];
    return mMask && IsMasked(x, y) ? 0 : 255;
}

bool C_RawImage::IsVisible(int32_t x, int32_t y) const
{
    return GetAlpha(x, y) != 0;
}

void C_RawImage::ToTrueColour()
{
    if (mBitsPerPixel == 24)
        return;
    const int32_t bits = mBitsPerPixel;
    std::vector<S_PaletteColour> palette = std::move(mPalette);
    palette.resize(256); // indexes beyond the palette are black
    const PixelBlock indexes = std::move(mPixels);
    // Must be taken before the depth changes, since it describes the old rows.
    const size_t stride = GetStride();

    mPalette.clear();
    mBitsPerPixel = 24;
    mPixels = PixelBlock(static_cast<size_t>(GetStride()) * mHeight);
    // Here the rows count in memory order. Both blocks go from the bottom up, so no row has to
    // change its place.
    for (int32_t row = 0; row < mHeight; ++row) {
        const uint8_t* from = indexes.data() + row * stride;
        uint8_t* to = mPixels.data() + row * static_cast<size_t>(GetStride());
        for (int32_t x = 0; x < mWidth; ++x, to += 3)
            std::memcpy(to, &palette[IndexAt(from, x, bits)], 3);
    }
}

void C_RawImage::CreateAlpha(uint8_t fill)
{
    mAlpha = PixelBlock(static_cast<size_t>(GetAlphaStride()) * mHeight);
    if (fill != 0)
        std::memset(mAlpha.data(), fill, mAlpha.size());
}

void C_RawImage::CreateMask(uint8_t fill)
{
    mMask = PixelBlock(static_cast<size_t>(GetMaskStride()) * mHeight);
    if (fill != 0)
        std::memset(mMask.data(), fill, mMask.size());
}

void C_RawImage::MaskToAlpha()
{
    if (!mMask)
        return;
    CreateAlpha(0);
    for (int32_t y = 0; y < mHeight; ++y) {
        uint8_t* alpha = AlphaRow(y);
        for (int32_t x = 0; x < mWidth; ++x)
            alpha[x] = IsMasked(x, y) ? 0 : 255;
    }
}

void C_RawImage::AlphaToMask()
{
    if (!mAlpha)
        return;
    // Starts with every pixel hidden, then sets the bits of the visible ones: for x = 10 that is
    // 0x20 in byte 1.
    CreateMask(0);
    for (int32_t y = 0; y < mHeight; ++y) {
        const uint8_t* alpha = AlphaRow(y);
        uint8_t* mask = MaskRow(y);
        for (int32_t x = 0; x < mWidth; ++x)
            if (alpha[x] >= 128)
                mask[x >> 3] |= 0x80 >> (x & 7);
    }
}

void C_RawImage::SetTransparentColour(uint8_t red, uint8_t green, uint8_t blue)
{
    if (IsEmpty())
        return;
    ToTrueColour();
    // Only one plane is updated below. An existing mask is reused, so pixels that were hidden stay
    // hidden; a new one starts with all pixels visible.
    if (mAlpha)
        mMask = {};
    else if (!mMask)
        CreateMask(0xFF);
    const S_PaletteColour colour = {blue, green, red};
    for (int32_t y = 0; y < mHeight; ++y) {
        const uint8_t* pixel = Row(y);
        for (int32_t x = 0; x < mWidth; ++x, pixel += 3) {
            if (!IsColour(pixel, colour))
                continue;
            if (mAlpha)
                AlphaRow(y)[x] = 0;
            else
                MaskRow(y)[x >> 3] &= ~(0x80 >> (x & 7));
        }
    }
}

void C_RawImage::ReplaceColour(S_PaletteColour from, S_PaletteColour to)
{
    ToTrueColour();
    for (int32_t y = 0; y < mHeight; ++y) {
        uint8_t* pixel = Row(y);
        for (int32_t x = 0; x < mWidth; ++x, pixel += 3)
            if (IsColour(pixel, from))
                std::memcpy(pixel, &to, 3);
    }
}

void C_RawImage::Overlay(const C_RawImage& source)
{
    if (IsEmpty() || source.IsEmpty())
        return;
    // The source is const, so a copy is converted. The copy has 24 bits, so the call repeats only
    // once.
    if (source.mBitsPerPixel != 24) {
        C_RawImage copy = source;
        copy.ToTrueColour();
        Overlay(copy);
        return;
    }
    ToTrueColour();
    // A mask can't store the partial transparency of the source.
    if (source.mAlpha && mMask && !mAlpha)
        MaskToAlpha();
    // OverlayPixels updates the mask only when there is no alpha plane, so a mask beside one would
    // become stale.
    if (mAlpha)
        mMask = {};
    OverlayPixels(source, std::min(mWidth, source.mWidth), std::min(mHeight, source.mHeight));
}

void C_RawImage::OverlayPixels(const C_RawImage& source, int32_t width, int32_t height)
{
    for (int32_t y = 0; y < height; ++y) {
        const uint8_t* from = source.Row(y);
        uint8_t* to = Row(y);
        for (int32_t x = 0; x < width; ++x, from += 3, to += 3) {
            const int alpha = source.GetAlpha(x, y);
            if (alpha == 0)
                continue;
            for (int channel = 0; channel < 3; ++channel)
                to[channel] = Blend(from[channel], to[channel], alpha);
            // A pixel never becomes less opaque: alpha 100 under a source alpha of 128 becomes
            // 45340 / 255 = 177. In the mask branch the source alpha is 255, because Overlay has
            // replaced the mask if the source has an alpha plane.
            if (mAlpha)
                AlphaRow(y)[x] = Blend(255, AlphaRow(y)[x], alpha);
            else if (mMask)
                MaskRow(y)[x >> 3] |= 0x80 >> (x & 7);
        }
    }
}

} // namespace client
