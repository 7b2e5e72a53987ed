#include "resources/pictures.h"

#include "resources/picture_file.h"

namespace client {

void RegisterPictures()
{
    for (const S_PictureFile& file : std::span(kPictureFiles, kPictureCount))
        RegisterResource(file.kind, file.id, {std::as_bytes(std::span(kPictureBytes + file.start, file.size))});
}

} // namespace client
