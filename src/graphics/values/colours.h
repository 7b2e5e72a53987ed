// Converts colours between RGB, HSL and HSV, and changes the colours of pixel rows with a matrix.
#pragma once

#include "base/client.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace client {

// The hue is in degrees; saturation and lightness are from 0 to 1.
void ColorRgbToHsl(uint8_t red, uint8_t green, uint8_t blue, float& hue, float& saturation, float& lightness);
void ColorHslToRgb(float hue, float saturation, float lightness, uint8_t& red, uint8_t& green, uint8_t& blue);
// The hue is in sixths of the circle, from 0 to 6, or -1 for grey. For any other hue the results are not changed.
void ColorHsvToRgb(float hue, float saturation, float value, uint8_t& red, uint8_t& green, uint8_t& blue);

COLORREF BrightenColor(COLORREF colour, int32_t amount); // adds the amount to red, green and blue

// Rows 0 to 2 are the weights of red, green and blue, and row 3 is added. Columns 0 to 2 give the new red, green and
// blue.
struct S_ColourMatrix
{
    std::array<std::array<int32_t, 4>, 4> m;
};

void ColourMatrixSetIdentity(S_ColourMatrix& matrix);
void ColourMatrixTranslate(S_ColourMatrix& matrix, int32_t red, int32_t green, int32_t blue);
// Pixels are blue, green, red. With a step of 4, the fourth byte of each pixel is not changed.
void ColourMatrixApply(const S_ColourMatrix& matrix, uint8_t* pixels, size_t count, size_t step = 3);

} // namespace client
