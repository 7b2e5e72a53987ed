// The same decoders for the system's own image loading, which shows more of a file than the raster readers promise.
#pragma once

#include "graphics/decoders/raw_image.h"

namespace client {

// From now on the platform reads all formats. Called when the program starts.
void RegisterImageDecoders();

// As LoadAnyFormat, but GIFs come with their transparency at their place on the screen, TIFFs in every layout that
// libtiff knows, and BMPs also with rows from the top down.
bool LoadForDisplay(C_BitmapSource& source, C_RawImage& image);

// Any TIFF whatever its samples; with an alpha plane when it has partly or fully transparent pixels.
bool ReadAnyTiff(C_BitmapSource& source, C_RawImage& image);

bool ReadAnyBmp(C_BitmapSource& source, C_RawImage& image);

} // namespace client
