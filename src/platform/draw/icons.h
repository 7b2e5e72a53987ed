// The objects behind the handles of icons and cursors.
#pragma once

#include "platform/draw/bitmap.h"

#include <memory>

namespace platform {

inline namespace drawing {

struct Icon
{
    Picture picture; // always with alpha
    POINT hotSpot;
    UINT systemId = 0; // IDC_ number of a system cursor, or 0
    bool isIcon = true;
    bool shared = false; // loaded by number: lives as long as the program
};

} // namespace drawing

HICON AddIcon(Icon icon);
std::shared_ptr<const Icon> FindIcon(HICON handle);

// The picture in another size, premultiplied, row by row.
std::vector<uint32_t> ScaledPicture(const Picture& picture, int width, int height);

// These are drawn with shapes, because the layer has no picture files of its own.
Icon SystemIcon(UINT id);
Icon SystemCursor(UINT id);

} // namespace platform
