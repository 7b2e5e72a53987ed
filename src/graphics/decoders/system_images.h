// Makes the decoders available to the platform's own image functions. For display they accept more kinds of files than
// C_RawImage does.
#pragma once

#include "graphics/decoders/raw_image.h"

namespace client {

// Call it when the program starts; from then on the platform reads all formats.
void RegisterImageDecoders();

// Like LoadAnyFormat, but GIFs keep their transparency and their position on the screen, TIFFs may have every layout
// that libtiff knows, and BMPs may have their rows from the top down.
bool LoadForDisplay(C_BitmapSource& source, C_RawImage& image);

// Reads TIFFs with all kinds of samples. The image gets an alpha plane when it has transparent pixels.
bool ReadAnyTiff(C_BitmapSource& source, C_RawImage& image);

bool ReadAnyBmp(C_BitmapSource& source, C_RawImage& image);

} // namespace client
