// The files that tools/draw-pictures.py draws while the program is built: one after another in one string, with a list.
#pragma once

#include "platform/system/resources.h"

namespace client {

struct S_PictureFile
{
    platform::ResourceKind kind;
    platform::UINT id;
    size_t start;
    size_t size;
};

extern const char kPictureBytes[];
extern const S_PictureFile kPictureFiles[];
extern const size_t kPictureCount;

} // namespace client
