// The flat anti-aliased calls: pictures with alpha, smooth scaling and shapes, text inside layout boxes.
//
// Colours are 0xAARRGGBB, not premultiplied. Every call returns a status; one that fails draws nothing. Null objects
// are allowed everywhere and give InvalidParameter.
#pragma once

#include "platform/draw/gdi.h"
#include "platform/system/resources.h"
#include "platform/system/types.h"

#include <cstddef>
#include <span>
#include <vector>

namespace platform {

using ARGB = uint32_t;
using REAL = float;

// Callers work with opaque objects that a create call hands out through a pointer argument and a
// matching delete or dispose call takes back. Pixels come in as raw rows, file bytes, a resource
// or a GDI bitmap and become a GpImage. A GpGraphics made from an HDC or from such an image then
// carries the clip and modes for the drawing calls. While an image is locked, pixel access and
// drawing answer ObjectBusy. The numbers are those of the GDI+ status values, hence the gaps.
enum class GpStatus : int {
    Ok = 0,
    GenericError = 1,
    InvalidParameter = 2,
    OutOfMemory = 3,
    ObjectBusy = 4,
    InsufficientBuffer = 5,
    NotImplemented = 6,
    SystemError = 7,
    // The HDC behind a graphics no longer exists, for example because it was deleted before the
    // graphics object.
    WrongState = 8,
    FileNotFound = 10,
    // Also the answer for bytes that decode well but whose picture is refused for its size or for
    // the memory already in use.
    UnknownImageFormat = 13,
    FontFamilyNotFound = 14,
};

struct GpImage; // every image is a bitmap
using GpBitmap = GpImage;
// Holds a premultiplied copy of the pixels, made once, so drawing it again skips the conversion.
// Later changes to the bitmap do not reach it.
struct GpCachedBitmap;
struct GpGraphics;
struct GpImageAttributes;
struct GpBrush;
using GpSolidFill = GpBrush;
struct GpPen;
struct GpPath;
struct GpRegion;
struct GpFontFamily;
struct GpFont;
struct GpStringFormat;

struct GpPoint
{
    INT X = 0;
    INT Y = 0;
};

struct GpPointF
{
    REAL X = 0;
    REAL Y = 0;
};

// Width and Height are extents, unlike the far edges of a RECT: X 10 with Width 20 covers columns
// 10 to 29.
struct GpRect
{
    INT X = 0;
    INT Y = 0;
    INT Width = 0;
    INT Height = 0;
};

struct GpRectF
{
    REAL X = 0;
    REAL Y = 0;
    REAL Width = 0;
    REAL Height = 0;
};

// --- Images ---------------------------------------------------------------------------------------------------------

using PixelFormat = INT;
// One bit inside the format number, tested with &: 0x26200A contains 0x40000, the two RGB formats
// do not. Unlocking uses it to tell whether the fourth byte is alpha.
inline constexpr PixelFormat PixelFormatAlpha = 0x40000;
// The second byte from the right is the number of bits per pixel: 0x18 is 24, 0x20 is 32. Images
// can be made and locked in these three formats.
inline constexpr PixelFormat PixelFormat24bppRGB = 0x21808;
inline constexpr PixelFormat PixelFormat32bppRGB = 0x22009;
inline constexpr PixelFormat PixelFormat32bppARGB = 0x26200A;

// Copies the rows, so the caller may free them afterwards. Null `rows` gives a blank image, which
// is opaque black in the formats without alpha. A negative stride reads upwards from the row that
// `rows` points at.
GpStatus GdipCreateBitmapFromScan0(INT width, INT height, INT stride, PixelFormat format, const BYTE* rows,
                                   GpBitmap** bitmap);
GpStatus GdipCreateBitmapFromHBITMAP(HBITMAP handle, HANDLE palette, GpBitmap** bitmap);
// The bytes may be a PNG, icon or bitmap file, or whatever a registered decoder reads.
GpStatus GdipCreateBitmapFromBytes(std::span<const std::byte> bytes, GpBitmap** bitmap);
GpStatus GdipCreateBitmapFromResource(HINSTANCE instance, UINT id, GpBitmap** bitmap);
GpStatus GdipCloneBitmapAreaI(INT x, INT y, INT width, INT height, PixelFormat format, GpBitmap* source,
                              GpBitmap** clone);
// A graphics made from the image keeps pointing at it, so finish drawing through that graphics
// before the image is disposed of.
GpStatus GdipDisposeImage(GpImage* image);

inline constexpr UINT ImageFlagsHasAlpha = 2;
GpStatus GdipGetImageWidth(GpImage* image, UINT* width);
GpStatus GdipGetImageHeight(GpImage* image, UINT* height);
GpStatus GdipGetImageHorizontalResolution(GpImage* image, REAL* dpi);
GpStatus GdipGetImageVerticalResolution(GpImage* image, REAL* dpi);
GpStatus GdipGetImageFlags(GpImage* image, UINT* flags);
GpStatus GdipBitmapGetPixel(GpBitmap* bitmap, INT x, INT y, ARGB* colour);
GpStatus GdipBitmapSetPixel(GpBitmap* bitmap, INT x, INT y, ARGB colour);

// Filled by locking and read again by unlocking, which takes Stride, Format and Reserved from it.
// Pass the same structure back unchanged.
struct BitmapData
{
    UINT Width = 0;
    UINT Height = 0;
    // Bytes from one row to the next. When Scan0 points into the image, this is the stride of the
    // whole surface, even for a narrow area.
    INT Stride = 0;
    PixelFormat Format = 0;
    void* Scan0 = nullptr; // the top row
    // 0 while Scan0 points into the image itself; otherwise the address of the temporary copy that
    // unlocking frees.
    ULONG_PTR Reserved = 0;
};
inline constexpr UINT ImageLockModeRead = 1;
// The modes are bits, so read and write together are 3. Without the write bit, changes to a
// temporary copy are dropped on unlocking.
inline constexpr UINT ImageLockModeWrite = 2;
// Without a rectangle the whole bitmap is locked. While the bits are locked, the bitmap is busy for all other calls.
GpStatus GdipBitmapLockBits(GpBitmap* bitmap, const GpRect* rect, UINT mode, PixelFormat format, BitmapData* data);
GpStatus GdipBitmapUnlockBits(GpBitmap* bitmap, BitmapData* data);

// Transparent pixels show the background colour, whose own alpha is ignored.
GpStatus GdipCreateHBITMAPFromBitmap(GpBitmap* bitmap, HBITMAP* handle, ARGB background);
GpStatus GdipCreateHICONFromBitmap(GpBitmap* bitmap, HICON* icon);

// PNG is the only encoder.
struct ImageCodecInfo
{
    GUID Clsid;
    GUID FormatID;
    const WCHAR* CodecName = nullptr;
    const WCHAR* DllName = nullptr;
    const WCHAR* FormatDescription = nullptr;
    const WCHAR* FilenameExtension = nullptr;
    const WCHAR* MimeType = nullptr;
    DWORD Flags = 0;
    DWORD Version = 1;
    DWORD SigCount = 0;
    DWORD SigSize = 0;
    const BYTE* SigPattern = nullptr;
    const BYTE* SigMask = nullptr;
};
// Call this first: GdipGetImageEncoders accepts exactly the count and size given here, and the
// Clsid it fills in is what GdipSaveImageToBytes expects.
GpStatus GdipGetImageEncodersSize(UINT* count, UINT* size);
GpStatus GdipGetImageEncoders(UINT count, UINT size, ImageCodecInfo* encoders);
GpStatus GdipSaveImageToBytes(GpImage* image, std::vector<std::byte>* bytes, const GUID* encoder);

// --- Graphics -------------------------------------------------------------------------------------------------------

GpStatus GdipCreateFromHDC(HDC dc, GpGraphics** graphics);
// Makes a device context over the image's pixels that belongs to the graphics and goes with it.
// With GdipCreateFromHDC the context stays the caller's.
GpStatus GdipGetImageGraphicsContext(GpImage* image, GpGraphics** graphics);
GpStatus GdipDeleteGraphics(GpGraphics* graphics);

inline constexpr int InterpolationModeHighQuality = 2;
inline constexpr int InterpolationModeNearestNeighbor = 5;
inline constexpr int InterpolationModeHighQualityBicubic = 7;
inline constexpr int PixelOffsetModeHalf = 4;
inline constexpr int SmoothingModeNone = 3;
inline constexpr int SmoothingModeAntiAlias = 4;
GpStatus GdipSetInterpolationMode(GpGraphics* graphics, int mode);
GpStatus GdipSetPixelOffsetMode(GpGraphics* graphics, int mode);
GpStatus GdipSetSmoothingMode(GpGraphics* graphics, int mode);

inline constexpr int CombineModeReplace = 0;
inline constexpr int CombineModeIntersect = 1;
GpStatus GdipSetClipRectI(GpGraphics* graphics, INT x, INT y, INT width, INT height, int combineMode);
GpStatus GdipSetClipPath(GpGraphics* graphics, GpPath* path, int combineMode);

GpStatus GdipGraphicsClear(GpGraphics* graphics, ARGB colour); // fills only the clip; alpha is written, not blended

GpStatus GdipDrawImageI(GpGraphics* graphics, GpImage* image, INT x, INT y);
GpStatus GdipDrawImageRectI(GpGraphics* graphics, GpImage* image, INT x, INT y, INT width, INT height);
inline constexpr int UnitPixel = 2;
inline constexpr int UnitPoint = 3;
GpStatus GdipDrawImageRectRectI(GpGraphics* graphics, GpImage* image, INT x, INT y, INT width, INT height, INT sourceX,
                                INT sourceY, INT sourceWidth, INT sourceHeight, int unit,
                                const GpImageAttributes* attributes, void* callback, void* callbackData);

GpStatus GdipCreateCachedBitmap(GpBitmap* bitmap, GpGraphics* graphics, GpCachedBitmap** cached);
GpStatus GdipDeleteCachedBitmap(GpCachedBitmap* cached);
GpStatus GdipDrawCachedBitmap(GpGraphics* graphics, GpCachedBitmap* cached, INT x, INT y);

inline constexpr int WrapModeTileFlipXY = 3; // the edge continues mirrored, so borders do not fade
inline constexpr int WrapModeClamp = 4;
GpStatus GdipCreateImageAttributes(GpImageAttributes** attributes);
GpStatus GdipDisposeImageAttributes(GpImageAttributes* attributes);
GpStatus GdipSetImageAttributesWrapMode(GpImageAttributes* attributes, int wrapMode, ARGB colour, BOOL clamp);

// --- Shapes ---------------------------------------------------------------------------------------------------------

GpStatus GdipCreateSolidFill(ARGB colour, GpSolidFill** brush);
GpStatus GdipDeleteBrush(GpBrush* brush);
GpStatus GdipCreatePen1(ARGB colour, REAL width, int unit, GpPen** pen);
GpStatus GdipDeletePen(GpPen* pen);

GpStatus GdipFillRectangle(GpGraphics* graphics, GpBrush* brush, REAL x, REAL y, REAL width, REAL height);
GpStatus GdipFillRectangleI(GpGraphics* graphics, GpBrush* brush, INT x, INT y, INT width, INT height);
GpStatus GdipFillEllipse(GpGraphics* graphics, GpBrush* brush, REAL x, REAL y, REAL width, REAL height);
GpStatus GdipFillPath(GpGraphics* graphics, GpBrush* brush, GpPath* path);
GpStatus GdipDrawLine(GpGraphics* graphics, GpPen* pen, REAL x1, REAL y1, REAL x2, REAL y2);
GpStatus GdipDrawRectangle(GpGraphics* graphics, GpPen* pen, REAL x, REAL y, REAL width, REAL height);
GpStatus GdipDrawEllipse(GpGraphics* graphics, GpPen* pen, REAL x, REAL y, REAL width, REAL height);
// `start` and `sweep` are degrees, clockwise from the right.
GpStatus GdipDrawArc(GpGraphics* graphics, GpPen* pen, REAL x, REAL y, REAL width, REAL height, REAL start, REAL sweep);

// For a clip made from nested figures, Alternate leaves the inner one out and Winding keeps it.
inline constexpr int FillModeAlternate = 0;
inline constexpr int FillModeWinding = 1;
inline constexpr BYTE PathPointTypeStart = 0;
inline constexpr BYTE PathPointTypeLine = 1;
// `points` and `types` run in parallel, with `count` entries each; a Start entry opens a new
// figure.
GpStatus GdipCreatePath2I(const GpPoint* points, const BYTE* types, INT count, int fillMode, GpPath** path);
GpStatus GdipDeletePath(GpPath* path);

// --- Text -----------------------------------------------------------------------------------------------------------

inline constexpr INT FontStyleRegular = 0;
// Styles are bits and can be joined: bold and italic together are 3.
inline constexpr INT FontStyleBold = 1;
inline constexpr INT FontStyleItalic = 2;
inline constexpr INT FontStyleUnderline = 4;
inline constexpr INT FontStyleStrikeout = 8;
GpStatus GdipCreateFontFamilyFromName(const WCHAR* name, void* collection, GpFontFamily** family);
GpStatus GdipGetGenericFontFamilySansSerif(GpFontFamily** family);
GpStatus GdipDeleteFontFamily(GpFontFamily* family);
GpStatus GdipCreateFont(const GpFontFamily* family, REAL size, INT style, int unit, GpFont** font);
GpStatus GdipDeleteFont(GpFont* font);

inline constexpr int StringAlignmentNear = 0;
inline constexpr int StringAlignmentCenter = 1;
inline constexpr int StringAlignmentFar = 2;
inline constexpr INT StringFormatFlagsNoWrap = 0x1000;
inline constexpr INT StringFormatFlagsNoClip = 0x4000;
GpStatus GdipCreateStringFormat(INT flags, LANGID language, GpStringFormat** format);
GpStatus GdipDeleteStringFormat(GpStringFormat* format);
GpStatus GdipSetStringFormatAlign(GpStringFormat* format, int align);
GpStatus GdipSetStringFormatLineAlign(GpStringFormat* format, int align);

// Without a format the text stands at the top left and is wrapped. A width or height of 0 sets no limit.
GpStatus GdipDrawString(GpGraphics* graphics, const WCHAR* text, INT length, const GpFont* font, const GpRectF* layout,
                        const GpStringFormat* format, const GpBrush* brush);
GpStatus GdipMeasureString(GpGraphics* graphics, const WCHAR* text, INT length, const GpFont* font,
                           const GpRectF* layout, const GpStringFormat* format, GpRectF* bounds, INT* characters,
                           INT* lines);

// Counts UTF-16 units of the text: First 3 with Length 2 covers the units at index 3 and 4.
struct CharacterRange
{
    INT First = 0;
    INT Length = 0;
};
GpStatus GdipSetStringFormatMeasurableCharacterRanges(GpStringFormat* format, INT count, const CharacterRange* ranges);
// Measures the ranges stored in the format, so GdipSetStringFormatMeasurableCharacterRanges has to
// be called on it first.
GpStatus GdipMeasureCharacterRanges(GpGraphics* graphics, const WCHAR* text, INT length, const GpFont* font,
                                    const GpRectF& layout, const GpStringFormat* format, INT count, GpRegion** regions);
GpStatus GdipCreateRegion(GpRegion** region);
GpStatus GdipDeleteRegion(GpRegion* region);
GpStatus GdipGetRegionBounds(GpRegion* region, GpGraphics* graphics, GpRectF* bounds);

} // namespace platform
