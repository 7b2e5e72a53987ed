// Contexts and what is selected into them; lines, rectangles, shapes; clipping.
//
// All operations ignore null handles and answer a failure for invalid ones. Rectangles leave out their right and bottom
// edge, lines their last point.
#pragma once

#include "platform/draw/region.h"
#include "platform/system/types.h"

namespace platform {

// --- Contexts -------------------------------------------------------------------------------------------------------

// A memory context begins with a bitmap of 1 x 1 pixel in black and white.
HDC CreateCompatibleDC(HDC dc);
BOOL DeleteDC(HDC dc);

// Selects a pen, brush, font or bitmap and returns the one that was selected before, 0 on failure. A region becomes the
// clip, and the answer is its kind. A bitmap can be in one context only.
HGDIOBJ SelectObject(HDC dc, HGDIOBJ object);
HGDIOBJ GetCurrentObject(HDC dc, UINT type); // OBJ_PEN and so on

int SaveDC(HDC dc);                // returns the new depth
BOOL RestoreDC(HDC dc, int depth); // -1: the last one saved

inline constexpr int HORZSIZE = 4; // millimetres
inline constexpr int VERTSIZE = 6;
inline constexpr int HORZRES = 8; // pixels
inline constexpr int VERTRES = 10;
inline constexpr int BITSPIXEL = 12;
inline constexpr int PLANES = 14;
inline constexpr int NUMCOLORS = 24;
inline constexpr int RASTERCAPS = 38;
inline constexpr int LOGPIXELSX = 88;
inline constexpr int LOGPIXELSY = 90;
inline constexpr int PHYSICALWIDTH = 110;
inline constexpr int PHYSICALHEIGHT = 111;
int GetDeviceCaps(HDC dc, int index);

// --- Objects --------------------------------------------------------------------------------------------------------

// A selected object lives on until it is deselected. Stock objects and system brushes are never deleted.
BOOL DeleteObject(HGDIOBJ object);

// Copies the object's record (LOGPEN, LOGBRUSH, LOGFONT, BITMAP, DIBSECTION) and returns its size; without a buffer
// only the size. 0 for an invalid handle.
int GetObject(HGDIOBJ object, int size, void* record);

inline constexpr DWORD OBJ_PEN = 1;
inline constexpr DWORD OBJ_BRUSH = 2;
inline constexpr DWORD OBJ_DC = 3;
inline constexpr DWORD OBJ_FONT = 6;
inline constexpr DWORD OBJ_BITMAP = 7;
inline constexpr DWORD OBJ_REGION = 8;
inline constexpr DWORD OBJ_MEMDC = 10;
DWORD GetObjectType(HGDIOBJ object);

inline constexpr int WHITE_BRUSH = 0;
inline constexpr int LTGRAY_BRUSH = 1;
inline constexpr int GRAY_BRUSH = 2;
inline constexpr int DKGRAY_BRUSH = 3;
inline constexpr int BLACK_BRUSH = 4;
inline constexpr int NULL_BRUSH = 5;
inline constexpr int WHITE_PEN = 6;
inline constexpr int BLACK_PEN = 7;
inline constexpr int NULL_PEN = 8;
inline constexpr int ANSI_FIXED_FONT = 11;
inline constexpr int ANSI_VAR_FONT = 12;
inline constexpr int SYSTEM_FONT = 13;
inline constexpr int SYSTEM_FIXED_FONT = 16;
inline constexpr int DEFAULT_GUI_FONT = 17;
inline constexpr int DC_BRUSH = 18;
inline constexpr int DC_PEN = 19;
HGDIOBJ GetStockObject(int index);
// Sets the colour of the stock object DC_BRUSH in this context.
COLORREF SetDCBrushColor(HDC dc, COLORREF colour);

// --- Pens and brushes -----------------------------------------------------------------------------------------------

inline constexpr DWORD PS_SOLID = 0;
inline constexpr DWORD PS_DASH = 1;
inline constexpr DWORD PS_DOT = 2;
inline constexpr DWORD PS_DASHDOT = 3;
inline constexpr DWORD PS_DASHDOTDOT = 4;
inline constexpr DWORD PS_NULL = 5;
inline constexpr DWORD PS_INSIDEFRAME = 6;
inline constexpr DWORD PS_ALTERNATE = 8;
inline constexpr DWORD PS_STYLE_MASK = 0xF;
inline constexpr DWORD PS_GEOMETRIC = 0x10000;

struct LOGPEN
{
    UINT lopnStyle = 0;
    POINT lopnWidth;
    COLORREF lopnColor = 0;
};

struct LOGBRUSH
{
    UINT lbStyle = 0;
    COLORREF lbColor = 0;
    ULONG_PTR lbHatch = 0; // a hatch number or a bitmap handle
};

inline constexpr UINT BS_SOLID = 0;
inline constexpr UINT BS_NULL = 1;
inline constexpr UINT BS_HATCHED = 2;
inline constexpr UINT BS_PATTERN = 3;

HPEN CreatePen(int style, int width, COLORREF colour);

inline constexpr int HS_HORIZONTAL = 0;
inline constexpr int HS_BDIAGONAL = 3;
inline constexpr int HS_DIAGCROSS = 5;

HBRUSH CreateSolidBrush(COLORREF colour);
HBRUSH CreateHatchBrush(int hatch, COLORREF colour);
// The brush takes the first 8 x 8 pixels of the bitmap. A black-and-white one takes its colours from the context: 0
// stands for the text colour, 1 for the background colour.
HBRUSH CreatePatternBrush(HBITMAP bitmap);
HBRUSH CreateBrushIndirect(const LOGBRUSH* brush);
// One brush for each system colour; it follows the colour when that changes.
HBRUSH GetSysColorBrush(int index);

// --- Attributes -----------------------------------------------------------------------------------------------------

inline constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;
inline constexpr int TRANSPARENT = 1;
inline constexpr int OPAQUE = 2;

// Each returns the former value; CLR_INVALID or 0 for an invalid handle.
COLORREF SetTextColor(HDC dc, COLORREF colour);
COLORREF GetTextColor(HDC dc);
COLORREF SetBkColor(HDC dc, COLORREF colour);
COLORREF GetBkColor(HDC dc);
int SetBkMode(HDC dc, int mode);
int GetBkMode(HDC dc);
int SetPolyFillMode(HDC dc, int mode);

inline constexpr int R2_BLACK = 1;
inline constexpr int R2_XORPEN = 7;
inline constexpr int R2_MASKPEN = 9;
inline constexpr int R2_NOP = 11;
inline constexpr int R2_COPYPEN = 13;
inline constexpr int R2_WHITE = 16;
int SetROP2(HDC dc, int mode);

BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* former);
BOOL GetViewportOrgEx(HDC dc, POINT* origin);
BOOL OffsetViewportOrgEx(HDC dc, int dx, int dy, POINT* former);
BOOL SetBrushOrgEx(HDC dc, int x, int y, POINT* former);
BOOL LPtoDP(HDC dc, POINT* points, int count);

// --- Clipping -------------------------------------------------------------------------------------------------------

// Regions are in device coordinates, rectangles in logical ones. Each returns the kind of the new clip.
int SelectClipRgn(HDC dc, HRGN region); // 0: no clip but the visible region
int IntersectClipRect(HDC dc, int left, int top, int right, int bottom);
// The rectangle is subtracted only when something is drawn, so the answer is always COMPLEXREGION.
int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom);
int GetClipBox(HDC dc, RECT* box); // box around all that can be drawn on
BOOL RectVisible(HDC dc, const RECT* rect);

// --- Lines and shapes -----------------------------------------------------------------------------------------------

BOOL MoveToEx(HDC dc, int x, int y, POINT* former);
BOOL LineTo(HDC dc, int x, int y);
BOOL Polyline(HDC dc, const POINT* points, int count);
BOOL Polygon(HDC dc, const POINT* points, int count);
BOOL Rectangle(HDC dc, int left, int top, int right, int bottom);
BOOL RoundRect(HDC dc, int left, int top, int right, int bottom, int cornerWidth, int cornerHeight);
BOOL Ellipse(HDC dc, int left, int top, int right, int bottom);

COLORREF SetPixel(HDC dc, int x, int y, COLORREF colour);
BOOL SetPixelV(HDC dc, int x, int y, COLORREF colour);
COLORREF GetPixel(HDC dc, int x, int y); // CLR_INVALID outside

// The brush may also be the number of a system colour plus 1.
int FillRect(HDC dc, const RECT* rect, HBRUSH brush);
int FrameRect(HDC dc, const RECT* rect, HBRUSH brush); // one pixel wide
BOOL DrawFocusRect(HDC dc, const RECT* rect);          // inverts the pixels of a frame; the second call erases it

inline constexpr DWORD PATCOPY = 0x00F00021;
BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD operation);

// --- Rectangles -----------------------------------------------------------------------------------------------------

BOOL SetRect(RECT* rect, int left, int top, int right, int bottom);
BOOL InflateRect(RECT* rect, int dx, int dy);
BOOL OffsetRect(RECT* rect, int dx, int dy);
BOOL IntersectRect(RECT* target, const RECT* first,
                   const RECT* second); // false and all 0 when they have nothing in common
BOOL IsRectEmpty(const RECT* rect);
BOOL EqualRect(const RECT* first, const RECT* second);
BOOL PtInRect(const RECT* rect, POINT point);

} // namespace platform
