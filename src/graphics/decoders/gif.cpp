// Reads the first picture of a GIF file as a plain raster.
#include "graphics/decoders/gif_file.h"

#include <cstring>

namespace client {

// Continues after the signature's first three letters, so the version comes next.
bool C_RawImage::ReadGif(C_BitmapSource& source)
{
    char version[3];
    if (!source.Read(version, 3) || (std::memcmp(version, "87a", 3) != 0 && std::memcmp(version, "89a", 3) != 0))
        return false;
    GifFile file(source);
    if (!file.ReadScreen())
        return false;
    for (GifPicture picture;;) {
        const GifFile::Found found = file.Next(picture);
        // Having the picture is not enough: the file must go on to its trailer or to another
        // picture that is not empty, otherwise the result is false.
        if (found != GifFile::Found::Picture)
            return found == GifFile::Found::Trailer && !IsEmpty();
        if (picture.width == 0 || picture.height == 0)
            return false;
        if (!IsEmpty())
            return true;
        PixelBlock indexes;
        // Damaged data do not fail the read; the pixels decoded so far are kept.
        bool sound;
        if (!Begin(picture.width, picture.height) || !file.ReadIndexes(picture, indexes, sound))
            return false;
        const uint8_t* index = indexes.data();
        for (int32_t y = 0; y < mHeight; ++y) {
            uint8_t* pixel = Row(y);
            // Copying three bytes relies on the palette colour beginning with blue, green and red,
            // as the raster does.
            for (int32_t x = 0; x < mWidth; ++x, pixel += 3)
                std::memcpy(pixel, &picture.palette[*index++], 3);
        }
    }
}

} // namespace client
