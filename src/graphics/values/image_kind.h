// Finds the kind of a picture by its first bytes.
#pragma once

#include "base/client.h"

#include <cstddef>
#include <cstdint>

namespace client {

// These numbers are also used in records.
enum ImageDataKind : int32_t {
    kImageUnknown = 0,
    kImageBmp = 1,
    kImageGif = 2,
    kImageTiff = 3,
    kImageJpeg = 4,
    kImagePcx = 5,
    kImageEmf = 6,
    kImagePng = 7,
    kImageCacheReference = 8, // the name of a file in the graphic cache
    kImageSvg = 9,
    kImageVideo = 11,
};

ImageDataKind DetectImageDataKind(const void* data, size_t length);

} // namespace client
