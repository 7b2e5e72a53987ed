// The same decoders for the system's own image loading, which shows more of a file than the raster readers promise.
#pragma once

#include "graphics/decoders/raw_image.h"

namespace client {

// As LoadAnyFormat, but GIFs come with their transparency at their place on the screen, TIFFs in every layout that
// libtiff knows, and bitmaps whose alpha bytes were never set are opaque.
bool LoadForDisplay(C_BitmapSource& source, C_RawImage& image);

// Any TIFF whatever its samples; with an alpha plane when it has partly or fully transparent pixels.
bool ReadAnyTiff(C_BitmapSource& source, C_RawImage& image);

} // namespace client
