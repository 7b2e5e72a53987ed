// Reduces the memory of images without changing their look.
#include "graphics/decoders/colour_set.h"

namespace client {

// One pixel with an alpha from 1 to 254 ends the check and leaves the planes as they are, because
// a mask could not store it.
void C_RawImage::DropNeedlessTransparency()
{
    bool anyTransparent = false;
    for (int32_t y = 0; y < mHeight; ++y) {
        for (int32_t x = 0; x < mWidth; ++x) {
            const uint8_t alpha = GetAlpha(x, y);
            if (alpha != 0 && alpha != 255)
                return;
            anyTransparent |= alpha == 0;
        }
    }
    // AlphaToMask reads the alpha plane, so the plane is released only after this step.
    if (!anyTransparent)
        mMask = {};
    else if (!mMask)
        AlphaToMask();
    mAlpha = {};
}

void C_RawImage::Optimize()
{
    if (IsEmpty())
        return;
    if (mAlpha || mMask)
        DropNeedlessTransparency();
    if (mBitsPerPixel != 24)
        return;

    const auto colourAt = [](const uint8_t* pixel) { return S_PaletteColour{pixel[0], pixel[1], pixel[2]}; };
    S_ColourSet set;
    for (int32_t y = 0; y < mHeight; ++y) {
        const uint8_t* pixel = Row(y);
        for (int32_t x = 0; x < mWidth; ++x, pixel += 3)
            if (IsVisible(x, y))
                set.Add(colourAt(pixel));
        // Checked once per row, so the set can exceed 256 for a moment. The pixels are still
        // unchanged at this point.
        if (set.colours.size() > 256)
            return;
    }
    // A palette needs at least two entries.
    constexpr S_PaletteColour black = {0, 0, 0}, white = {255, 255, 255};
    if (set.colours.empty())
        set.Add(black);
    if (set.colours.size() == 1)
        set.Add(set.colours[0] == white ? black : white);

    const PixelBlock pixels = std::move(mPixels);
    // GetStride depends on mBitsPerPixel, so the old value is taken before the depth changes.
    const size_t oldStride = GetStride();
    mBitsPerPixel = 8;
    if (set.colours.size() <= 16)
        mBitsPerPixel = set.colours.size() <= 2 ? 1 : 4;
    // The new block is all zeros, which the |= below relies on. Invisible pixels are skipped and
    // keep index 0.
    mPixels = PixelBlock(static_cast<size_t>(GetStride()) * mHeight);
    for (int32_t y = 0; y < mHeight; ++y) {
        const uint8_t* pixel = pixels.data() + RowOffset(y, static_cast<int32_t>(oldStride));
        uint8_t* row = Row(y);
        for (int32_t x = 0; x < mWidth; ++x, pixel += 3) {
            if (!IsVisible(x, y))
                continue;
            // With 4 bits and x = 3, bit is 12: byte 1, shifted by 8 - 4 - 4 = 0, which is the low
            // half.
            const int32_t bit = x * mBitsPerPixel;
            row[bit >> 3] |= set.Find(colourAt(pixel), false) << (8 - mBitsPerPixel - (bit & 7));
        }
    }
    mPalette = std::move(set.colours);
}

} // namespace client
