#include "graphics/decoders/system_images.h"

#include "graphics/decoders/gif_file.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace client {

namespace {

// The first picture on an empty screen.
bool ReadGifWithAlpha(C_BitmapSource& source, C_RawImage& image)
{
    GifFile file(source);
    GifPicture picture;
    PixelBlock indexes;
    bool sound;
    if (!source.Skip(6) || !file.ReadScreen() || file.Next(picture) != GifFile::Found::Picture ||
        !IsPictureSize(picture.width, picture.height))
        return false;
    const int32_t width = std::max(file.GetWidth(), picture.left + picture.width);
    const int32_t height = std::max(file.GetHeight(), picture.top + picture.height);
    if (!IsPictureSize(width, height) || !file.ReadIndexes(picture, indexes, sound) || !sound ||
        !image.Begin(width, height))
        return false;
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

bool IsAlphaAll(const C_RawImage& image, uint8_t alpha)
{
    for (int32_t y = 0; y < image.GetHeight(); ++y) {
        const uint8_t* row = image.AlphaRow(y);
        if (!std::all_of(row, row + image.GetWidth(), [alpha](uint8_t a) { return a == alpha; }))
            return false;
    }
    return true;
}

} // namespace

bool LoadForDisplay(C_BitmapSource& source, C_RawImage& image)
{
    char start[4];
    const size_t begin = source.Tell();
    const std::string_view first(start, source.ReadUpTo(start, sizeof start));
    if (!source.Seek(begin))
        return false;
    const bool isBmp = first.starts_with("BM");
    const bool isTiff = first.starts_with("II") || first.starts_with("MM");
    const bool read = first.starts_with("GIF") ? ReadGifWithAlpha(source, image)
                      : isTiff                 ? ReadAnyTiff(source, image)
                                               : image.LoadAnyFormat(source);
    // Programs that know no alpha leave its bytes at 0.
    if (read && image.HasAlpha() && (IsAlphaAll(image, 255) || (isBmp && IsAlphaAll(image, 0))))
        image.DropAlpha();
    return read;
}

} // namespace client
