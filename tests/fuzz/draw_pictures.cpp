// links: platform
// Picture files and metafiles, which come from servers and the clipboard.
#include "platform/draw/bitmap.h"
#include "platform/draw/metafile.h"
#include "platform/draw/surface.h"

#include <algorithm>
#include <cstring>
#include <vector>

using namespace platform;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    Picture picture;
    if (DecodePicture(std::as_bytes(std::span(data, size)), &picture) && picture.width < 256 && picture.height < 256)
        DeleteObject(CreateBitmapFromPicture(picture));

    // The same bytes as records after a valid header.
    ENHMETAHEADER header;
    header.rclBounds = {0, 0, 40, 30};
    std::vector<BYTE> file(sizeof header + size);
    std::memcpy(file.data(), &header, sizeof header);
    std::copy_n(data, size, file.data() + sizeof header);
    static const auto surface = std::make_shared<Surface>(40, 30);
    const HDC dc = CreateSurfaceDC(surface, {}, surface->Rect());
    const HENHMETAFILE metafile = SetEnhMetaFileBits(static_cast<UINT>(file.size()), file.data());
    const RECT rect = {35, 2, 3, 29};
    PlayEnhMetaFile(dc, metafile, &rect);
    DeleteEnhMetaFile(metafile);
    DeleteDC(dc);
    return 0;
}
