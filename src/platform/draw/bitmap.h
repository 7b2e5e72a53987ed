// Bitmaps, copies between contexts, icons and cursors, pictures from resources and files.
#pragma once

#include "platform/draw/gdi.h"
#include "platform/draw/surface.h"
#include "platform/system/types.h"

#include <cstddef>
#include <functional>
#include <span>
#include <string>
#include <vector>

namespace platform {

// --- Copies ---------------------------------------------------------------------------------------------------------

inline constexpr DWORD SRCCOPY = 0x00CC0020;
inline constexpr DWORD SRCPAINT = 0x00EE0086; // or
inline constexpr DWORD SRCAND = 0x008800C6;
inline constexpr DWORD SRCINVERT = 0x00660046; // exclusive or

// If only one of the two contexts is monochrome, colours are converted: a 0 bit becomes the target's text colour, a 1
// bit its background colour. In the other direction pixels of the source's background colour become 1, all others 0.
// Transparent copies rely on this.
BOOL BitBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, DWORD operation);
// A negative width or height mirrors the picture.
BOOL StretchBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, DWORD operation);

inline constexpr int BLACKONWHITE = 1;
inline constexpr int HALFTONE = 4; // scales smoothly
int SetStretchBltMode(HDC dc, int mode);

struct BLENDFUNCTION
{
    BYTE BlendOp = 0;
    BYTE BlendFlags = 0;
    BYTE SourceConstantAlpha = 255;
    BYTE AlphaFormat = 0; // AC_SRC_ALPHA: the source has alpha and is premultiplied
};
inline constexpr BYTE AC_SRC_OVER = 0;
inline constexpr BYTE AC_SRC_ALPHA = 1;
BOOL AlphaBlend(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, BLENDFUNCTION blend);

// --- Bitmaps --------------------------------------------------------------------------------------------------------

struct BITMAP
{
    LONG bmType = 0;
    LONG bmWidth = 0;
    LONG bmHeight = 0;
    LONG bmWidthBytes = 0;
    WORD bmPlanes = 1;
    WORD bmBitsPixel = 0;
    void* bmBits = nullptr; // only for DIB sections
};

struct BITMAPINFOHEADER
{
    DWORD biSize = 40;
    LONG biWidth = 0;
    LONG biHeight = 0; // less than 0: rows from the top down
    WORD biPlanes = 1;
    WORD biBitCount = 0;
    DWORD biCompression = 0;
    DWORD biSizeImage = 0;
    LONG biXPelsPerMeter = 0;
    LONG biYPelsPerMeter = 0;
    DWORD biClrUsed = 0;
    DWORD biClrImportant = 0;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40);

struct RGBQUAD
{
    BYTE rgbBlue = 0;
    BYTE rgbGreen = 0;
    BYTE rgbRed = 0;
    BYTE rgbReserved = 0;
};

struct BITMAPINFO
{
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1]; // as many as the depth asks for
};

struct DIBSECTION
{
    BITMAP dsBm;
    BITMAPINFOHEADER dsBmih;
    DWORD dsBitfields[3] = {};
    HANDLE dshSection = 0;
    DWORD dsOffset = 0;
};

inline constexpr DWORD BI_RGB = 0;
inline constexpr UINT DIB_RGB_COLORS = 0;
inline constexpr DWORD CBM_INIT = 4;

// The bitmap gets the depth of the one selected in a memory context; for all other contexts it has 32 bits.
HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height);
// `bits` holds the rows from the top down, each rounded to 2 bytes.
HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits);
HBITMAP CreateDIBitmap(HDC dc, const BITMAPINFOHEADER* header, DWORD flags, const void* bits, const BITMAPINFO* info,
                       UINT usage);
// The caller and the bitmap share the memory.
HBITMAP CreateDIBSection(HDC dc, const BITMAPINFO* info, UINT usage, void** bits, HANDLE section = 0, DWORD offset = 0);
// Rows run from the bottom up (from the top down if biHeight is negative), each rounded to 4 bytes. Without a buffer
// GetDIBits fills in sizes (and with a bit count of 0 the whole header). Both answer the number of rows.
int GetDIBits(HDC dc, HBITMAP bitmap, UINT firstRow, UINT rows, void* bits, BITMAPINFO* info, UINT usage);
int SetDIBits(HDC dc, HBITMAP bitmap, UINT firstRow, UINT rows, const void* bits, const BITMAPINFO* info, UINT usage);
// Copies the raw rows from the top down, in the layout that GetObject reports. Returns the number of bytes.
LONG GetBitmapBits(HBITMAP bitmap, LONG size, void* bits);

// --- Icons and cursors ----------------------------------------------------------------------------------------------

struct ICONINFO
{
    BOOL fIcon = TRUE;
    DWORD xHotspot = 0;
    DWORD yHotspot = 0;
    HBITMAP hbmMask = 0;  // a 1 bit is transparent
    HBITMAP hbmColor = 0; // 0: the mask holds both, one above the other
};

HICON CreateIconIndirect(const ICONINFO* info); // copies the bitmaps
BOOL GetIconInfo(HICON icon, ICONINFO* info);   // the caller deletes the bitmaps
BOOL DestroyIcon(HICON icon);                   // those that were loaded from resources stay
BOOL DestroyCursor(HCURSOR cursor);

inline constexpr UINT DI_NORMAL = 3;
inline constexpr UINT DI_DEFAULTSIZE = 8;
// A size of 0 stands for the icon's own size, or with DI_DEFAULTSIZE for the system's icon size.
BOOL DrawIconEx(HDC dc, int x, int y, HICON icon, int width, int height, UINT frame, HBRUSH background, UINT flags);
BOOL DrawIcon(HDC dc, int x, int y, HICON icon);

// Numbers of the system's own icons and cursors. They are loaded with instance 0.
inline constexpr UINT IDI_APPLICATION = 32512;
inline constexpr UINT IDI_HAND = 32513;
inline constexpr UINT IDI_ERROR = IDI_HAND;
inline constexpr UINT IDI_QUESTION = 32514;
inline constexpr UINT IDI_EXCLAMATION = 32515;
inline constexpr UINT IDI_WARNING = IDI_EXCLAMATION;
inline constexpr UINT IDI_ASTERISK = 32516;
inline constexpr UINT IDI_INFORMATION = IDI_ASTERISK;

inline constexpr UINT IDC_ARROW = 32512;
inline constexpr UINT IDC_IBEAM = 32513;
inline constexpr UINT IDC_WAIT = 32514;
inline constexpr UINT IDC_CROSS = 32515;
inline constexpr UINT IDC_UPARROW = 32516;
inline constexpr UINT IDC_SIZENWSE = 32642;
inline constexpr UINT IDC_SIZENESW = 32643;
inline constexpr UINT IDC_SIZEWE = 32644;
inline constexpr UINT IDC_SIZENS = 32645;
inline constexpr UINT IDC_SIZEALL = 32646;
inline constexpr UINT IDC_NO = 32648;
inline constexpr UINT IDC_HAND = 32649;
inline constexpr UINT IDC_APPSTARTING = 32650;
inline constexpr UINT IDC_HELP = 32651;

// These load what the resource tables hold under a number: PNG, icon, cursor or bitmap files, or anything that a
// registered decoder reads. The same number always gives the same icon or cursor handle, because callers compare
// cursors; bitmaps are made anew. The system's own numbers work with any instance when no table has them.
HICON LoadIcon(HINSTANCE instance, UINT id);
HCURSOR LoadCursor(HINSTANCE instance, UINT id);
HBITMAP LoadBitmap(HINSTANCE instance, UINT id);

inline constexpr UINT IMAGE_BITMAP = 0;
inline constexpr UINT IMAGE_ICON = 1;
inline constexpr UINT IMAGE_CURSOR = 2;
inline constexpr UINT LR_LOADFROMFILE = 0x10;
inline constexpr UINT LR_DEFAULTSIZE = 0x40;
inline constexpr UINT LR_CREATEDIBSECTION = 0x2000;
// A size of 0 keeps the stored size. Of several sizes in a file the nearest is taken and scaled.
HANDLE LoadImage(HINSTANCE instance, UINT id, UINT type, int width, int height, UINT flags);
HANDLE LoadImage(HINSTANCE instance, const WCHAR* file, UINT type, int width, int height, UINT flags);

// The picture that a display shows for a cursor. Pixels are 0xAARRGGBB, not premultiplied; `systemId` is an IDC_ number
// or 0.
struct CursorImage
{
    int width = 0;
    int height = 0;
    POINT hotSpot;
    UINT systemId = 0;
    std::span<const uint32_t> pixels; // valid as long as the cursor exists
};
bool GetCursorImage(HCURSOR cursor, CursorImage* image);

// --- DrawState ------------------------------------------------------------------------------------------------------

using DRAWSTATEPROC = BOOL (*)(HDC dc, LPARAM data, WPARAM more, int width, int height);
inline constexpr UINT DST_COMPLEX = 0;
inline constexpr UINT DST_TEXT = 1;
inline constexpr UINT DST_ICON = 3;
inline constexpr UINT DST_BITMAP = 4;
inline constexpr UINT DSS_UNION = 0x10;
inline constexpr UINT DSS_DISABLED = 0x20; // pictures grey and half transparent, texts embossed
inline constexpr UINT DSS_MONO = 0x80;     // drawn in the colour of the brush
BOOL DrawState(HDC dc, HBRUSH brush, DRAWSTATEPROC callback, LPARAM data, WPARAM more, int x, int y, int width,
               int height, UINT flags);

// --- Pictures as bytes ----------------------------------------------------------------------------------------------

// Rows from the top down, 0xAARRGGBB, not premultiplied; alpha is 255 everywhere when hasAlpha is false.
struct Picture
{
    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels;
    bool hasAlpha = false;
    double dpiX = 0; // 0: unknown
    double dpiY = 0;
};

// Decoders read formats other than PNG, icon and bitmap files. A decoder returns false for bytes that it does not know.
using PictureDecoder = std::function<bool(std::span<const std::byte> bytes, Picture* picture)>;
void RegisterPictureDecoder(PictureDecoder decoder);

bool DecodePicture(std::span<const std::byte> bytes, Picture* picture);
bool DecodePng(std::span<const std::byte> bytes, Picture* picture);
std::vector<std::byte> EncodePng(const Picture& picture);

HBITMAP CreateBitmapFromPicture(const Picture& picture);

// Writes a rectangle of a surface, or a whole bitmap, for tests and screenshots. Alpha is ignored. `file` is a native
// path.
bool SavePng(const Surface& surface, const RECT& rect, const std::string& file);
bool SavePng(HBITMAP bitmap, const std::string& file);

} // namespace platform
