// The files that tools/draw-pictures.py draws while the program is built: one after another in one string, with a list.
#pragma once

#include "platform/system/resources.h"

namespace client {

struct S_PictureFile
{
    platform::ResourceKind kind;
    platform::UINT id;
    uint16_t width; // of one for screens with more dots an inch; 0: as the table says
    size_t start;
    size_t size;
};

extern const char kPictureBytes[];
extern const S_PictureFile kPictureFiles[];
extern const size_t kPictureCount;

} // namespace client
