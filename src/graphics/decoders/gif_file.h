// The pictures inside a GIF file, one after the other, for still images and animations alike.
#pragma once

#include "graphics/decoders/raw_image.h"

#include <array>
#include <span>
#include <vector>

namespace client {

struct GifPicture
{
    int32_t left = 0;
    int32_t top = 0;
    int32_t width = 0;
    int32_t height = 0;
    bool interlaced = false;
    int32_t transparentIndex = -1;
    int32_t delay = 100; // ms
    int32_t disposal = 0;
    std::array<S_PaletteColour, 256> palette;
    int minimumCodeSize = 0;
};

class GifFile
{
public:
    explicit GifFile(C_BitmapSource& source)
        : mSource(source)
    {
    }

    // Stands behind signature and version.
    bool ReadScreen();
    int32_t GetWidth() const { return mWidth; }
    int32_t GetHeight() const { return mHeight; }

    enum class Found { Picture, Trailer, NoMoreData };
    // Goes on to the next picture's head. Its codes must be read or skipped with one of the two operations below.
    Found Next(GifPicture& picture);
    // The palette index of each pixel, rows from the top. Codes that end early leave 0. False when the file ends
    // inside; sound tells whether the codes made sense.
    bool ReadIndexes(const GifPicture& picture, PixelBlock& indexes, bool& sound);
    bool SkipSubBlocks();

private:
    bool ReadGifColourTable(int bits, std::array<S_PaletteColour, 256>& palette);
    bool ReadExtension(GifPicture& next);

    C_BitmapSource& mSource;
    int32_t mWidth = 0;
    int32_t mHeight = 0;
    std::array<S_PaletteColour, 256> mPalette;
};

// Fills the indexes in the order of the file. False for codes that cannot be.
bool DecodeGifFrameLzw(std::span<const uint8_t> data, int minimumCodeSize, std::span<uint8_t> indexes);

} // namespace client
