// Pictures from files of several kinds.
#pragma once

#include "platform/draw/bitmap.h"

namespace platform {

// An icon or cursor file, which holds a picture in several sizes: the one nearest to the wanted size (0: the largest).
bool DecodeIconFile(std::span<const std::byte> bytes, int wantedSize, Picture* picture, POINT* hotSpot);

// Any picture, in the size that fits best when there are several.
bool DecodePictureForSize(std::span<const std::byte> bytes, int wantedSize, Picture* picture, POINT* hotSpot);

// The whole file by a path as the client names it; false with the last error set.
bool ReadPictureFile(const WCHAR* path, std::vector<std::byte>* bytes);

} // namespace platform
