/*
 * Recognises a picture file by its first bytes, decodes it into rows of blue, green and red bytes
 * with an optional alpha plane, and hands the platform packed 32-bit pixels. The platform calls
 * the registered function, which wraps the bytes in a source and goes through LoadForDisplay. That
 * function peeks at the start, rewinds and lets one reader fill the image. An alpha plane in which
 * every pixel is opaque is dropped at the end, so HasAlpha then means that some pixel really shows
 * the background.
 */
#include "graphics/decoders/system_images.h"

#include "graphics/decoders/gif_file.h"

#include "platform/draw/bitmap.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string_view>

namespace client {

namespace {

// Draws the first picture onto an empty screen.
bool ReadGifWithAlpha(C_BitmapSource& source, C_RawImage& image)
{
    GifFile file(source);
    GifPicture picture;
    PixelBlock indexes;
    bool sound;
    if (!source.Skip(6) || !file.ReadScreen() || file.Next(picture) != GifFile::Found::Picture ||
        !IsPictureSize(picture.width, picture.height))
        return false;
    // A picture may reach beyond the screen, so the image grows to hold it: on a screen 10 wide, a
    // picture 5 wide at left 8 gives 13.
    const int32_t width = std::max(file.GetWidth(), picture.left + picture.width);
    const int32_t height = std::max(file.GetHeight(), picture.top + picture.height);
    if (!IsPictureSize(width, height) || !file.ReadIndexes(picture, indexes, sound) || !sound ||
        !image.Begin(width, height))
        return false;
    // Everything starts transparent. Pixels that the picture does not cover, or that have its
    // transparent index, stay so.
    image.CreateAlpha(0);
    const uint8_t* index = indexes.data();
    for (int32_t y = picture.top; y < picture.top + picture.height; ++y) {
        for (int32_t x = picture.left; x < picture.left + picture.width; ++x, ++index) {
            if (*index == picture.transparentIndex)
                continue;
            std::memcpy(image.Row(y) + 3 * static_cast<size_t>(x), &picture.palette[*index], 3);
            image.AlphaRow(y)[x] = 255;
        }
    }
    return true;
}

// Reads the alpha plane without asking whether there is one, so HasAlpha must be checked first.
bool IsOpaque(const C_RawImage& image)
{
    for (int32_t y = 0; y < image.GetHeight(); ++y) {
        const uint8_t* row = image.AlphaRow(y);
        if (!std::all_of(row, row + image.GetWidth(), [](uint8_t alpha) { return alpha == 255; }))
            return false;
    }
    return true;
}

double DotsPerInch(int32_t pixelsPerMetre)
{
    return std::round(pixelsPerMetre * 2.54) / 100; // 11811 pixels per metre are 300 dpi, not 299.9994
}

bool DecodeForPlatform(std::span<const std::byte> bytes, Picture* picture)
{
    C_MemoryBitmapSource source(bytes.data(), bytes.size());
    C_RawImage image;
    if (!LoadForDisplay(source, image))
        return false;
    picture->width = image.GetWidth();
    picture->height = image.GetHeight();
    picture->hasAlpha = image.HasAlpha();
    picture->dpiX = DotsPerInch(image.GetResolutionX());
    picture->dpiY = DotsPerInch(image.GetResolutionY());
    picture->pixels.resize(static_cast<size_t>(picture->width) * picture->height);
    uint32_t* to = picture->pixels.data();
    for (int32_t y = 0; y < picture->height; ++y) {
        const uint8_t* pixel = image.Row(y);
        // Without an alpha plane, the top byte of each pixel becomes 255.
        const uint8_t* alpha = picture->hasAlpha ? image.AlphaRow(y) : nullptr;
        for (int32_t x = 0; x < picture->width; ++x, pixel += 3)
            *to++ = (alpha ? alpha[x] : 255u) << 24 | pixel[2] << 16 | pixel[1] << 8 | pixel[0];
    }
    return true;
}

} // namespace

void RegisterImageDecoders()
{
    // The initialiser of a local static runs once, so repeated calls register the decoder a single
    // time.
    static const bool once = (RegisterPictureDecoder(DecodeForPlatform), true);
    static_cast<void>(once);
}

static bool ReadByFirstBytes(std::string_view first, C_BitmapSource& source, C_RawImage& image)
{
    const size_t begin = source.Tell();
    if (first.starts_with("GIF"))
        return ReadGifWithAlpha(source, image);
    if (first.starts_with("BM"))
        return ReadAnyBmp(source, image);
    // ReadAnyTiff shows no colour files with fewer than 8 bits, which LoadAnyFormat reads.
    if ((first.starts_with("II") || first.starts_with("MM")) && ReadAnyTiff(source, image))
        return true;
    // A TIFF reader that failed has moved the source, so it must go back before the general loader
    // tries. GIFs and BMPs get no second attempt.
    return source.Seek(begin) && image.LoadAnyFormat(source);
}

bool LoadForDisplay(C_BitmapSource& source, C_RawImage& image)
{
    char start[4];
    const size_t begin = source.Tell();
    // A file may have fewer than four bytes; the view then covers just those that were read.
    const std::string_view first(start, source.ReadUpTo(start, sizeof start));
    if (!source.Seek(begin))
        return false;
    const bool read = ReadByFirstBytes(first, source, image);
    if (read && image.HasAlpha() && IsOpaque(image))
        image.DropAlpha();
    return read;
}

} // namespace client
