// The flat look of all controls: its colours, and functions that draw with them.
#pragma once

#include "platform/system/system_values.h"

namespace platform::look {

struct Surface
{
    COLORREF face;
    COLORREF line;
};

inline constexpr COLORREF kAccent = RGB(kAccentRgb >> 16, kAccentRgb >> 8, kAccentRgb);

// For push buttons, check boxes and the buttons inside of other controls.
inline constexpr Surface kButton = {RGB(0xFB, 0xFC, 0xFC), RGB(0xB4, 0xBA, 0xC0)};
inline constexpr Surface kHotButton = {RGB(0xE6, 0xF0, 0xFA), RGB(0x7F, 0xAD, 0xDC)};
inline constexpr Surface kPressedButton = {RGB(0xCD, 0xE0, 0xF3), kAccent};
inline constexpr Surface kDisabledButton = {RGB(0xF4, 0xF5, 0xF5), RGB(0xD6, 0xD9, 0xDC)};

inline constexpr COLORREF kField = RGB(0xA4, 0xAB, 0xB2);     // line around input fields
inline constexpr COLORREF kIndicator = RGB(0x7B, 0x87, 0x93); // line around check boxes and radio buttons
inline constexpr COLORREF kDisabledField = RGB(0xCF, 0xD3, 0xD7);
inline constexpr COLORREF kMark = RGB(0x3C, 0x46, 0x50); // arrows and check marks
inline constexpr COLORREF kDisabledMark = RGB(0xB0, 0xB5, 0xBA);
inline constexpr COLORREF kGroup = RGB(0xD3, 0xD7, 0xDB); // lines around groups and pages

// Title bars.
inline constexpr COLORREF kTitle = RGB(0xDB, 0xE3, 0xEB);
inline constexpr COLORREF kInactiveTitle = RGB(0xF0, 0xF0, 0xF0);
inline constexpr COLORREF kInactiveTitleText = RGB(0x6D, 0x75, 0x7D);

// Menus. Most menus are drawn by the client, with the same colours.
inline constexpr COLORREF kMenu = RGB(0xFF, 0xFF, 0xFF);
inline constexpr COLORREF kChosenEntry = RGB(0xB1, 0xD6, 0xF0);
inline constexpr COLORREF kChosenDisabledEntry = RGB(0xEE, 0xF0, 0xF2);
inline constexpr COLORREF kMenuLine = RGB(0xE4, 0xE4, 0xE4);

// Scroll bars. The skins in ../../resources/pictures/scroll_bars.txt have the same colours.
inline constexpr COLORREF kTrack = RGB(0xEE, 0xF1, 0xF4);
inline constexpr COLORREF kThumb = RGB(0xBF, 0xC7, 0xCF);
inline constexpr COLORREF kHotThumb = RGB(0x95, 0xA0, 0xAB);
inline constexpr COLORREF kHeldThumb = RGB(0x7B, 0x87, 0x93);

// Draws a rectangle with a line around it.
void DrawSurface(HDC dc, const RECT& rect, const Surface& colours, int thickness = 1);
// Draws the same with round corners, on a background of the colour `ground`.
void DrawButton(HDC dc, const RECT& rect, const Surface& colours, COLORREF ground);
// Draws a ring inside of the line around the focused control.
void DrawFocusRing(HDC dc, RECT rect, COLORREF face);
COLORREF MixColours(COLORREF one, COLORREF other); // returns the average
void FillColour(HDC dc, const RECT& rect, COLORREF colour);

} // namespace platform::look
