// Colours made from others, and colour words of records.
#pragma once

#include "base/client.h"

namespace client {

COLORREF ShadeColor(COLORREF colour, int32_t amount); // lighter, or darker for a negative amount, in 1/255
COLORREF ThemeShadeDark(COLORREF colour);
COLORREF ThemeShadeSoft(COLORREF colour);
COLORREF ThemeShadeDeep(COLORREF colour);
COLORREF ContrastColor(COLORREF colour);

// Hue in sixths of the circle, -1 for greys; saturation and value from 0 to 1.
void ColorRgbToHsv(uint8_t red, uint8_t green, uint8_t blue, float& hue, float& saturation, float& value);

// 0xFC000000 means not set and stays; -1 and words of the kind 0xFD...... name system colours. Where no RGB is allowed,
// every word does.
COLORREF ResolveColorWord(COLORREF word, COLORREF defaultWord, bool allowRgb);

} // namespace client
