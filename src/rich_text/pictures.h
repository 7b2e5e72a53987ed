// Files of pictures, as documents hold them.
#pragma once

#include "rich_text/document.h"

namespace client {

// In its own size. Without data for what is no picture.
S_TextObject MakePicture(std::string_view file);

// A bitmap, with the header of its file or without; empty when it cannot be read.
std::string MakePngOfBitmap(std::string_view bitmap);

} // namespace client
