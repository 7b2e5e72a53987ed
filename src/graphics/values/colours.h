// Arithmetic with colours: between RGB, HSL and HSV, and the matrix that shifts the colours of pixel rows.
#pragma once

#include "base/client.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace client {

// Hue in degrees, saturation and lightness from 0 to 1.
void ColorRgbToHsl(uint8_t red, uint8_t green, uint8_t blue, float& hue, float& saturation, float& lightness);
void ColorHslToRgb(float hue, float saturation, float lightness, uint8_t& red, uint8_t& green, uint8_t& blue);
// Hue in sixths of the circle, 0 to 6; -1 is grey. Any other hue outside leaves the outputs alone.
void ColorHsvToRgb(float hue, float saturation, float value, uint8_t& red, uint8_t& green, uint8_t& blue);

COLORREF BrightenColor(COLORREF colour, int32_t amount); // that is added to red, green and blue

// Rows 0 to 2 weigh red, green and blue, row 3 is added; column 0 to 2 are the new red, green and blue.
struct S_ColourMatrix
{
    std::array<std::array<int32_t, 4>, 4> m;
};

void ColourMatrixSetIdentity(S_ColourMatrix& matrix);
void ColourMatrixTranslate(S_ColourMatrix& matrix, int32_t red, int32_t green, int32_t blue);
// Pixels are blue, green, red; a step of 4 leaves the fourth byte of each pixel alone.
void ColourMatrixApply(const S_ColourMatrix& matrix, uint8_t* pixels, size_t count, size_t step = 3);

} // namespace client
