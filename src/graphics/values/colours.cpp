/*
 * Converts single colours between RGB, HSL and HSV in floating point, and shifts or mixes the
 * channels of pixels with integer matrices. The HSL functions count the hue in degrees and the HSV
 * function in sixths of the circle, so a hue must be scaled before it goes from one to the other.
 * A matrix starts as the identity, then collects translations, and is applied to a run of pixels
 * at the end. No state is kept between calls.
 */
#include "graphics/values/colours.h"

#include <algorithm>
#include <cmath>

namespace client {

namespace {

// Clamps before the cast, because converting a float outside the range of a byte is undefined. The
// fraction is cut off: 0.5 at scale 255 gives 127.
uint8_t ToByte(float channel, float scale)
{
    return static_cast<uint8_t>(std::clamp(channel * scale, 0.0f, 255.0f));
}

// Computes one channel of a colour whose channels are between low and high.
float ChannelAt(float angle, float low, float high)
{
    // One turn is enough here, since the callers add or subtract 120 from a hue that should be
    // within 0 to 360.
    if (angle > 360)
        angle -= 360;
    if (angle < 0)
        angle += 360;
    // The channel rises for 60 degrees, stays high until 180, falls until 240 and is low for the
    // rest. With low 0 and high 1, an angle of 30 gives 0.5, and so does 210.
    if (angle < 60)
        return low + (high - low) * angle / 60;
    if (angle < 180)
        return high;
    if (angle < 240)
        return low + (high - low) * (240 - angle) / 60;
    return low;
}

} // namespace

void ColorRgbToHsl(uint8_t red, uint8_t green, uint8_t blue, float& hue, float& saturation, float& lightness)
{
    const int highest = std::max({red, green, blue});
    const int lowest = std::min({red, green, blue});
    const int sum = highest + lowest;
    const int delta = highest - lowest;
    lightness = sum / 510.0f;
    hue = saturation = 0;
    if (delta == 0)
        return;
    // The divisor is the largest difference possible at this lightness. It can't be 0, as black
    // and white have left with delta 0. For 200, 100, 100 the sum is 300, so the saturation is 100
    // / 210.
    saturation = static_cast<float>(delta) / (lightness <= 0.5f ? sum : 510 - sum);

    const auto distance = [&](int channel) { return static_cast<float>(highest - channel) / delta; };
    // When two channels share the maximum, the later one counts.
    if (red == highest)
        hue = (distance(blue) + 6 - distance(green)) * 60;
    if (green == highest)
        hue = (distance(red) + 2 - distance(blue)) * 60;
    if (blue == highest)
        hue = (distance(green) + 4 - distance(red)) * 60;
    // Red counts from 6 to keep the hue positive, so hues past red exceed the circle: 255, 128, 0
    // gives about 390, which becomes 30. Pure red stays at 360.
    if (hue > 360)
        hue -= 360;
}

void ColorHslToRgb(float hue, float saturation, float lightness, uint8_t& red, uint8_t& green, uint8_t& blue)
{
    saturation = std::clamp(saturation, 0.0f, 1.0f);
    lightness = std::clamp(lightness, 0.0f, 1.0f);
    if (saturation == 0) {
        red = green = blue = ToByte(lightness, 255);
        return;
    }
    const float high =
        lightness <= 0.5f ? lightness * (1 + saturation) : lightness + saturation - lightness * saturation;
    // Lightness is the mean of the highest and lowest channel, which gives low once high is known.
    const float low = 2 * lightness - high;
    red = ToByte(ChannelAt(hue + 120, low, high), 255);
    green = ToByte(ChannelAt(hue, low, high), 255);
    blue = ToByte(ChannelAt(hue - 120, low, high), 255);
}

void ColorHsvToRgb(float hue, float saturation, float value, uint8_t& red, uint8_t& green, uint8_t& blue)
{
    saturation = std::clamp(saturation, 0.0f, 1.0f);
    value = std::clamp(value, 0.0f, 1.0f);
    if (hue == -1) {
        red = green = blue = ToByte(value, 256);
        return;
    }
    // Written as a negation so that NaN is refused too. The check also keeps the sector within the
    // seven rows of the table.
    if (!(hue >= 0 && hue < 7))
        return;
    const int sector = static_cast<int>(hue);
    const float fraction = hue - sector;
    // The middle channel rises in even sectors and falls in odd ones. Hue 1.25 at full saturation
    // and value has sector 1 and a middle channel of 0.75, so the result is 192, 255, 0.
    const float falling = sector & 1 ? fraction : 1 - fraction;
    const float channels[] = {value, (1 - falling * saturation) * value, (1 - saturation) * value};
    // For red, green and blue in each sector: 0 is the highest channel, 1 the middle one, 2 the lowest.
    static constexpr uint8_t order[7][3] = {{0, 1, 2}, {1, 0, 2}, {2, 0, 1}, {2, 1, 0},
                                            {1, 2, 0}, {0, 2, 1}, {0, 1, 2}};
    red = ToByte(channels[order[sector][0]], 256);
    green = ToByte(channels[order[sector][1]], 256);
    blue = ToByte(channels[order[sector][2]], 256);
}

COLORREF BrightenColor(COLORREF colour, int32_t amount)
{
    const auto channel = [amount](int32_t value) { return static_cast<BYTE>(std::min(value + amount, 255)); };
    return RGB(channel(GetRValue(colour)), channel(GetGValue(colour)), channel(GetBValue(colour)));
}

void ColourMatrixSetIdentity(S_ColourMatrix& matrix)
{
    matrix = {};
    for (int i = 0; i < 4; ++i)
        matrix.m[i][i] = 1;
}

void ColourMatrixTranslate(S_ColourMatrix& matrix, int32_t red, int32_t green, int32_t blue)
{
    const int64_t offsets[] = {red, green, blue};
    // Multiplies by a translation matrix, so each row moves by its own fourth column. After the
    // identity that is 1 in row 3 alone, and the offsets are simply added there.
    for (auto& row : matrix.m)
        for (int column = 0; column < 3; ++column)
            row[column] = static_cast<int32_t>(row[column] + row[3] * offsets[column]);
}

void ColourMatrixApply(const S_ColourMatrix& matrix, uint8_t* pixels, size_t count, size_t step)
{
    const auto& m = matrix.m;
    for (; count > 0; --count, pixels += step) {
        // All three channels are read before any is written, because each new channel may depend
        // on all the old ones.
        const int64_t blue = pixels[0], green = pixels[1], red = pixels[2];
        const auto channel = [&](int column) {
            const int64_t sum = red * m[0][column] + green * m[1][column] + blue * m[2][column] + m[3][column];
            return static_cast<uint8_t>(std::clamp<int64_t>(sum, 0, 255));
        };
        pixels[0] = channel(2);
        pixels[1] = channel(1);
        pixels[2] = channel(0);
    }
}

} // namespace client
