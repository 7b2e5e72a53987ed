// The flat look that all controls share: fixed colours, and the surfaces that are drawn with them.
#pragma once

#include "platform/system/types.h"

namespace platform::look {

struct Surface
{
    COLORREF face;
    COLORREF line;
};

// Push buttons, the boxes of check boxes, the buttons of other controls.
inline constexpr Surface kButton = {RGB(0xE1, 0xE1, 0xE1), RGB(0xAD, 0xAD, 0xAD)};
inline constexpr Surface kHotButton = {RGB(0xE5, 0xF1, 0xFB), RGB(0x00, 0x78, 0xD7)};
inline constexpr Surface kPressedButton = {RGB(0xCC, 0xE4, 0xF7), RGB(0x00, 0x54, 0x99)};
inline constexpr Surface kDisabledButton = {RGB(0xEC, 0xEC, 0xEC), RGB(0xD0, 0xD0, 0xD0)};

inline constexpr COLORREF kField = RGB(0x7A, 0x7A, 0x7A); // line around what can be filled in
inline constexpr COLORREF kDisabledField = RGB(0xCC, 0xCC, 0xCC);
inline constexpr COLORREF kMark = RGB(0x33, 0x33, 0x33); // arrows and check marks
inline constexpr COLORREF kDisabledMark = RGB(0xB0, 0xB0, 0xB0);
inline constexpr COLORREF kGroup = RGB(0xDC, 0xDC, 0xDC); // lines around groups and pages

// A rectangle with a line around it; a thicker line marks the default button.
void DrawSurface(HDC dc, const RECT& rect, const Surface& colours, int thickness = 1);
void FillColour(HDC dc, const RECT& rect, COLORREF colour);

} // namespace platform::look
