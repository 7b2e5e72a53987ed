// Derives colours from others, and decodes the colour words in records.
#pragma once

#include "base/client.h"

namespace client {

inline constexpr COLORREF kColourNotSet = 0xFC000000;

COLORREF ShadeColor(COLORREF colour, int32_t amount); // lighter, or darker for a negative amount; in 1/255
COLORREF ThemeShadeDark(COLORREF colour);
COLORREF ThemeShadeSoft(COLORREF colour);
COLORREF ThemeShadeDeep(COLORREF colour);
COLORREF ContrastColor(COLORREF colour);

// The hue is in sixths of the circle, or -1 for greys; saturation and value are from 0 to 1.
void ColorRgbToHsv(uint8_t red, uint8_t green, uint8_t blue, float& hue, float& saturation, float& value);

// kColourNotSet is returned unchanged; -1 and words of the form 0xFD...... stand for system colours.
// Without `allowRgb` every word stands for a system colour.
COLORREF ResolveColorWord(COLORREF word, COLORREF defaultWord, bool allowRgb);

} // namespace client
