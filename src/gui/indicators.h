// The ring of radio buttons and the box of check boxes, drawn smoothly at any size.
#pragma once

#include "base/client.h"

#include "platform/draw/gdi.h"

namespace client {

enum class IndicatorLook { Plain, Flat, Framed };

struct S_Indicator
{
    int32_t size = 0;
    int32_t value = 0; // 0 off, 1 on, 2 neither
    IndicatorLook look = IndicatorLook::Plain;
    bool isEnabled = true;
    bool isHot = false; // the mouse is over it
    COLORREF background = 0xFFFFFF;
    COLORREF frame = 0xFFFFFFFF; // of the framed look; -1: the system's light and shadow
};

int32_t GetRingSize();
int32_t GetBoxSize();
int32_t GetIndicatorIndent(); // from the indicator's edge to the caption
void DrawRadioRing(HDC dc, int32_t x, int32_t y, const S_Indicator& indicator);
void DrawCheckBox(HDC dc, int32_t x, int32_t y, const S_Indicator& indicator);

} // namespace client
