// Reads, draws and converts the pictures in documents.
#pragma once

#include "rich_text/document.h"

namespace client {

// Makes a picture in its own size. It has no data if the file is no picture.
S_TextObject MakePicture(std::string_view file);

// Converts a bitmap, with the header of its file or without. Returns nothing when it cannot be read.
std::string MakePngOfBitmap(std::string_view bitmap);

// Returns false for a picture that can't be drawn.
bool DrawPicture(HDC dc, const RECT& place, const S_TextObject& picture);

// Returns a picture as it is seen, as a bitmap without the header of a file; nothing when it can't be drawn.
std::string MakeBitmapOfPicture(const S_TextObject& picture);

// Makes a PNG of a picture for programs that can show neither drawings nor cropped pictures.
std::string MakePngOfPicture(const S_TextObject& picture);

} // namespace client
