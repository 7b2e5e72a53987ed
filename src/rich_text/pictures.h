// Files of pictures, as documents hold them.
#pragma once

#include "rich_text/document.h"

namespace client {

// In its own size. Without data for what is no picture.
S_TextObject MakePicture(std::string_view file);

// A bitmap, with the header of its file or without; empty when it cannot be read.
std::string MakePngOfBitmap(std::string_view bitmap);

// False for a picture that nobody here can draw.
bool DrawPicture(HDC dc, const RECT& place, const S_TextObject& picture);

// A picture as others show it, who know neither drawings nor pictures that are shown in part.
std::string MakePngOfPicture(const S_TextObject& picture);

} // namespace client
