// Pictures from files of several kinds.
#pragma once

#include "platform/draw/bitmap.h"
#include "platform/draw/surface.h"

namespace platform {

// Reads an icon or cursor file, which holds a picture in several sizes, in the size nearest to the wanted one (0: the
// largest).
bool DecodeIconFile(std::span<const std::byte> bytes, int wantedSize, Picture* picture, POINT* hotSpot);

// Reads any picture, in the size that fits best when there are several.
bool DecodePictureForSize(std::span<const std::byte> bytes, int wantedSize, Picture* picture, POINT* hotSpot);

// Copies the pixels of an area, which must be inside of the surface. Takes the lock.
Picture PictureOfSurface(const Surface& surface, const RECT& area);
inline Picture PictureOfSurface(const Surface& surface)
{
    return PictureOfSurface(surface, surface.Rect());
}

// Reads a whole file; `path` is as OpenStream takes it. Returns false, with the last error set, when that fails.
bool ReadPictureFile(const WCHAR* path, std::vector<std::byte>* bytes);

} // namespace platform
