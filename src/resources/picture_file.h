// The picture files that tools/draw-pictures.py draws during the build. They are joined in one string, and a list gives
// their places.
#pragma once

#include "platform/system/resources.h"

namespace client {

struct S_PictureFile
{
    platform::ResourceKind kind;
    platform::UINT id;
    uint16_t width; // of a copy for screens with more dots per inch; 0: the size in the table
    size_t start;
    size_t size;
};

extern const char kPictureBytes[];
extern const S_PictureFile kPictureFiles[];
extern const size_t kPictureCount;

} // namespace client
