// Enhanced metafiles: drawings kept as the bytes of their records, played into any rectangle.
#pragma once

#include "platform/system/types.h"

namespace platform {

// The beginning of every metafile. It is recognised by " EMF" at byte 40.
struct ENHMETAHEADER
{
    DWORD iType = 1;
    DWORD nSize = 108;
    RECT rclBounds; // of what is drawn, in pixels of the device it was made for
    RECT rclFrame;  // in 1/100 mm
    DWORD dSignature = 0x464D4520;
    DWORD nVersion = 0x10000;
    DWORD nBytes = 0;
    DWORD nRecords = 0;
    WORD nHandles = 0;
    WORD sReserved = 0;
    DWORD nDescription = 0;
    DWORD offDescription = 0;
    DWORD nPalEntries = 0;
    SIZE szlDevice;
    SIZE szlMillimeters;
    DWORD cbPixelFormat = 0;
    DWORD offPixelFormat = 0;
    DWORD bOpenGL = 0;
    SIZE szlMicrometers;
};
static_assert(sizeof(ENHMETAHEADER) == 108);

HENHMETAFILE SetEnhMetaFileBits(UINT size, const BYTE* bytes);      // 0 for bytes that are no metafile
UINT GetEnhMetaFileBits(HENHMETAFILE file, UINT size, BYTE* bytes); // without a buffer the size
UINT GetEnhMetaFileHeader(HENHMETAFILE file, UINT size, ENHMETAHEADER* header);
BOOL DeleteEnhMetaFile(HENHMETAFILE file);

// The frame of the drawing fills the rectangle. It is mirrored when the rectangle's left lies right of its right or its
// top below its bottom. Records for lines, shapes, texts, pictures and selected objects are played, others ignored.
BOOL PlayEnhMetaFile(HDC dc, HENHMETAFILE file, const RECT* rect);

} // namespace platform
