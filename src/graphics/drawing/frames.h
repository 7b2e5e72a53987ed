// Draws borders, edges and fills of the widgets.
#pragma once

#include "base/client.h"

#include "platform/draw/gdi.h"

namespace client {

inline constexpr COLORREF kSystemEdge = 0xFFFFFFFF; // in place of a colour: the system's light and shadow colours

// A side with its flag set gets the inner colour, so that it looks like a part of the content.
enum SideFlag : uint32_t {
    kLeftBlends = 0x10,
    kTopBlends = 0x20,
    kRightBlends = 0x40,
    kBottomBlends = 0x80,
    kAnyBlends = 0xF0
};

void FillSolid(HDC dc, const RECT& rect, COLORREF colour);
void FillSolid(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour);
void FillVerticalGradient(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF from, COLORREF to);
void SetPixelOpaque(HDC dc, int32_t x, int32_t y, COLORREF colour);

void DrawRectFrame(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour);
void DrawRectFrameFromRect(HDC dc, const RECT& rect, COLORREF colour);
void FillFrameWithBrush(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, HBRUSH brush, int32_t thickness);
// Marks the field with the focus at its top left corner. The small mark is for fields with a coloured frame.
void DrawFocusCorner(HDC dc, int32_t x, int32_t y, bool small, COLORREF colour);
void DrawTwoPenFrame(HDC dc, int32_t left, int32_t top, int32_t width, int32_t height); // a grey frame with dots

// These edges are two pixels wide.
void DrawEdgeRect(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, bool raised);
void DrawClientEdge(HDC dc, const RECT& rect);

void Draw3DBorder(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour, COLORREF inner,
                  bool raised, uint32_t sides);
void Draw3DBorderInRect(const RECT& rect, HDC dc, COLORREF colour, COLORREF inner, uint32_t sides);
void DrawRoundedBorder(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour, COLORREF inner,
                       COLORREF corner, uint32_t sides);
void Draw3DEdgeLines(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour, COLORREF inner,
                     uint32_t sides);
// A null frame brush gives the system's edge; a null inner brush leaves out the inner ring.
void DrawBrushFrame(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, HBRUSH frame, HBRUSH inner,
                    uint32_t sides);

} // namespace client
