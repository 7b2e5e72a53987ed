// Reads the pictures of a GIF file one by one, for still images and animations.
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
    int32_t delay = 100; // in ms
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

    // The source must stand after the signature and version.
    bool ReadScreen();
    int32_t GetWidth() const { return mWidth; }
    int32_t GetHeight() const { return mHeight; }

    enum class Found { Picture, Trailer, NoMoreData };
    // Finds the head of the next picture. Its data must then be read or skipped with one of the two functions below.
    Found Next(GifPicture& picture);
    // Returns the palette index of each pixel, rows from the top; missing pixels are 0. False when the file ends too
    // early. `sound` is false when the data are damaged.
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

// Decodes the indexes in the order of the file. False when the data are damaged.
bool DecodeGifFrameLzw(std::span<const uint8_t> data, int minimumCodeSize, std::span<uint8_t> indexes);

} // namespace client
