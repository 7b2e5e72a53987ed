// The raster into which every decoder writes, and from which all pictures of the client are made.
#pragma once

#include "graphics/decoders/bitmap_source.h"
#include "graphics/decoders/pixel_block.h"

#include <cstdint>
#include <span>
#include <vector>

namespace client {

class C_Buffer;
class C_WriteBuffer;

// The layout of palette entries in files and in device-independent bitmaps.
struct S_PaletteColour
{
    uint8_t blue = 0;
    uint8_t green = 0;
    uint8_t red = 0;
    uint8_t unused = 0;
    friend bool operator==(const S_PaletteColour&, const S_PaletteColour&) = default;
};

// Pixels have 1, 4 or 8 bits (with a palette) or 24 bits (blue, green, red); rows go from the bottom up, each padded to
// 4 bytes. There may also be a mask (1 bit per pixel, set: visible; rows from the top, padded to 2 bytes) and an alpha
// plane (8 bits per pixel, rows from the bottom, padded to 4 bytes). When there are both, the alpha plane is used.
//
// All functions count rows from the top.
class C_RawImage
{
public:
    C_RawImage() = default;
    // Creates an image of 24 bits with every byte set to `fill`. It stays empty when the size is not allowed for a
    // picture.
    C_RawImage(int32_t width, int32_t height, uint8_t fill);

    bool IsEmpty() const { return mWidth <= 0 || mHeight <= 0; }
    int32_t GetWidth() const { return mWidth; }
    int32_t GetHeight() const { return mHeight; }
    int32_t GetBitsPerPixel() const { return mBitsPerPixel; }
    int32_t GetColourCount() const { return static_cast<int32_t>(mPalette.size()); }
    std::span<const S_PaletteColour> GetPalette() const { return mPalette; }
    // In pixels per metre; 0: unknown.
    int32_t GetResolutionX() const { return mResolutionX; }
    int32_t GetResolutionY() const { return mResolutionY; }
    void SetResolution(int32_t x, int32_t y)
    {
        mResolutionX = x;
        mResolutionY = y;
    }

    int32_t GetStride() const;
    int32_t GetRowBytes() const; // without the padding
    bool HasMask() const { return static_cast<bool>(mMask); }
    bool HasAlpha() const { return static_cast<bool>(mAlpha); }
    int32_t GetMaskStride() const { return ((mWidth + 7) / 8 + 1) & ~1; }
    int32_t GetAlphaStride() const { return (mWidth + 3) & ~3; }

    // The planes in memory; null when there is none.
    const uint8_t* GetPixels() const { return mPixels.data(); }
    const uint8_t* GetMask() const { return mMask.data(); }
    uint8_t* Row(int32_t y) { return mPixels.data() + RowOffset(y, GetStride()); }
    const uint8_t* Row(int32_t y) const { return mPixels.data() + RowOffset(y, GetStride()); }
    uint8_t* AlphaRow(int32_t y) { return mAlpha.data() + RowOffset(y, GetAlphaStride()); }
    const uint8_t* AlphaRow(int32_t y) const { return mAlpha.data() + RowOffset(y, GetAlphaStride()); }
    uint8_t* MaskRow(int32_t y) { return mMask.data() + static_cast<size_t>(y) * GetMaskStride(); }
    const uint8_t* MaskRow(int32_t y) const { return mMask.data() + static_cast<size_t>(y) * GetMaskStride(); }

    // For places outside the image these return false, -1 or 0.
    bool GetPixel(int32_t x, int32_t y, uint8_t& red, uint8_t& green, uint8_t& blue) const;
    bool GetRowRgb(int32_t y, uint8_t* buffer, int32_t count) const; // as red, green, blue
    int32_t GetPixelIndex(int32_t x, int32_t y) const;               // -1 also for images of 24 bits
    bool IsTransparent(int32_t x, int32_t y) const;
    uint8_t GetAlpha(int32_t x, int32_t y) const;

    void ToTrueColour();
    void MaskToAlpha(); // keeps the mask
    void AlphaToMask(); // pixels with alpha 128 or more are visible; keeps the alpha plane
    void DropAlpha() { mAlpha = {}; }
    void SetTransparentColour(uint8_t red, uint8_t green, uint8_t blue);
    void ReplaceColour(S_PaletteColour from, S_PaletteColour to); // converts to 24 bits; keeps mask and alpha plane
    // Draws the other image onto this one, aligned at the top left corner.
    void Overlay(const C_RawImage& source);
    // Converts to the smallest form that looks the same: removes unnecessary planes, and uses a palette for up to 256
    // visible colours.
    void Optimize();

    // Uses two records; see bitmap_value.h.
    bool ReadArchive(C_Buffer& buffer);
    void WriteArchive(C_WriteBuffer& writer) const;

    // Chooses the decoder by the first bytes. After a failure the content is undefined.
    bool LoadAnyFormat(C_BitmapSource& source);
    // The decoders continue after the signature, which LoadAnyFormat has read.
    bool ReadBmp(C_BitmapSource& source);
    bool ReadPcx(C_BitmapSource& source);
    bool ReadTiff(C_BitmapSource& source, bool bigEndian);
    bool ReadGif(C_BitmapSource& source); // the first picture, opaque
    bool ReadPng(C_BitmapSource& source);
    bool ReadJpeg(C_BitmapSource& source); // reads from the start of the source

    bool WritePng(std::vector<uint8_t>& target) const; // appends to the target

    // For decoders: makes this a black image of 24 bits without planes. False when the size is not allowed for a
    // picture.
    bool Begin(int64_t width, int64_t height);
    void CreateAlpha(uint8_t fill);

private:
    bool Contains(int32_t x, int32_t y) const { return x >= 0 && y >= 0 && x < mWidth && y < mHeight; }
    size_t RowOffset(int32_t y, int32_t stride) const { return static_cast<size_t>(mHeight - 1 - y) * stride; }
    bool IsMasked(int32_t x, int32_t y) const { return !(MaskRow(y)[x >> 3] & 0x80 >> (x & 7)); }
    void CreateMask(uint8_t fill);
    bool ReadPlanes(C_Buffer& buffer, int32_t colours, bool hasMask);
    void OverlayPixels(const C_RawImage& source, int32_t width, int32_t height);
    void DropNeedlessTransparency();
    bool IsVisible(int32_t x, int32_t y) const;

    int32_t mWidth = 0;
    int32_t mHeight = 0;
    int32_t mBitsPerPixel = 24;
    int32_t mResolutionX = 0;
    int32_t mResolutionY = 0;
    std::vector<S_PaletteColour> mPalette;
    PixelBlock mPixels;
    PixelBlock mMask;
    PixelBlock mAlpha;
};

} // namespace client
