// Packs photos for documents. Drawings stay as they are, since packing photos costs a little sharpness.
#pragma once

#include "platform/draw/surface.h"

#include <string>

namespace platform {

// Returns these rows as a JPEG file; empty when they hold no photo.
std::string PackPhoto(const Surface& surface, int top, int bottom);

} // namespace platform
