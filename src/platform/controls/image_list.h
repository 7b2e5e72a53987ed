// Lists of pictures of the same size, which are found by their index.
#pragma once

#include "platform/system/types.h"

namespace platform {

inline constexpr UINT ILC_COLOR32 = 0x20;
inline constexpr COLORREF CLR_DEFAULT = 0xFF000000;

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initial, int grow);
BOOL ImageList_Destroy(HIMAGELIST images);
BOOL ImageList_GetIconSize(HIMAGELIST images, int* width, int* height);
// The bitmap may contain several pictures side by side. Both return the index of the first new one, or -1 when they
// fail. With `transparent` CLR_DEFAULT, the colour of the first pixel is transparent.
int ImageList_Add(HIMAGELIST images, HBITMAP bitmap, HBITMAP mask);
int ImageList_AddMasked(HIMAGELIST images, HBITMAP bitmap, COLORREF transparent);

inline constexpr UINT ILD_TRANSPARENT = 1;
inline constexpr UINT ILD_DISABLED = 0x1000; // draws the picture in grey
BOOL ImageList_Draw(HIMAGELIST images, int index, HDC dc, int x, int y, UINT flags);

} // namespace platform
