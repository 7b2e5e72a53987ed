/*
 * Changes colours by converting them to hue and lightness or brightness, shifting one part and
 * converting back, and turns stored colour words into real colours. S_Hsl limits its parts only on
 * the way back, so calculations in between may leave the range from 0 to 1. System colours are
 * looked up at each call, so a result that is kept does not follow later changes of the system's
 * colours.
 */
#include "graphics/drawing/colour_words.h"

#include "graphics/values/colours.h"
#include "platform/draw/gdi.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

constexpr COLORREF kNoColour = 0xFFFFFFFF;
constexpr COLORREF kSystemColour = 0xFD000000;
constexpr COLORREF kLowBits = 0xFFFFFF;

struct S_Hsl
{
    explicit S_Hsl(COLORREF colour)
    {
        ColorRgbToHsl(GetRValue(colour), GetGValue(colour), GetBValue(colour), hue, saturation, lightness);
    }
    COLORREF ToColour() const
    {
        uint8_t red, green, blue;
        ColorHslToRgb(hue, std::clamp(saturation, 0.0f, 1.0f), std::clamp(lightness, 0.0f, 1.0f), red, green, blue);
        return RGB(red, green, blue);
    }

    float hue = 0;
    float saturation = 0;
    float lightness = 0;
};

// When the colour would become darker than black, the lightness wraps around and it becomes light.
COLORREF ThemeShade(COLORREF colour, float darker, float saturation)
{
    constexpr float kGreyDarker = 0.3f;
    S_Hsl hsl(colour);
    // A grey has no hue, so setting a saturation would tint it. It gets a fixed step instead,
    // whatever `darker` says.
    if (hsl.saturation == 0) {
        // Going through a signed integer makes negative results wrap around: black gives -76,
        // which becomes 180.
        const auto grey = static_cast<uint8_t>(static_cast<int32_t>((hsl.lightness - kGreyDarker) * 255));
        return RGB(grey, grey, grey);
    }
    hsl.lightness -= darker;
    // One addition is enough because the callers subtract at most 0.4; a lightness of 0.1 less 0.3
    // becomes 0.8.
    if (hsl.lightness < 0)
        hsl.lightness += 1;
    hsl.saturation = saturation;
    return hsl.ToColour();
}

} // namespace

COLORREF ShadeColor(COLORREF colour, int32_t amount)
{
    S_Hsl hsl(colour);
    // ToColour limits the sum, so large amounts end at white or black.
    hsl.lightness += static_cast<float>(amount) / 255;
    return hsl.ToColour();
}

COLORREF ThemeShadeDark(COLORREF colour)
{
    return ThemeShade(colour, 0.3f, 1.0f);
}
COLORREF ThemeShadeSoft(COLORREF colour)
{
    return ThemeShade(colour, 0.2f, 0.9f);
}
COLORREF ThemeShadeDeep(COLORREF colour)
{
    return ThemeShade(colour, 0.4f, 1.0f);
}

COLORREF ContrastColor(COLORREF colour)
{
    float hue, saturation, value;
    ColorRgbToHsv(GetRValue(colour), GetGValue(colour), GetBValue(colour), hue, saturation, value);
    // Moves the value by exactly half of the range, so it stays between 0 and 1: 0.2 becomes 0.7,
    // and 0.8 becomes 0.3.
    value += value < 0.5f ? 0.5f : -0.5f;
    uint8_t red = 0, green = 0, blue = 0;
    ColorHsvToRgb(hue, saturation, value, red, green, blue);
    return RGB(red, green, blue);
}

void ColorRgbToHsv(uint8_t red, uint8_t green, uint8_t blue, float& hue, float& saturation, float& value)
{
    const int32_t highest = std::max({red, green, blue});
    const int32_t spread = highest - std::min({red, green, blue});
    value = static_cast<float>(highest) / 255;
    hue = -1;
    saturation = 0;
    // Greys and black stop here, which also prevents both divisions by zero below.
    if (spread == 0)
        return;
    saturation = static_cast<float>(spread) / static_cast<float>(highest);
    const auto part = [spread](int32_t from, int32_t to) {
        return static_cast<float>(from - to) / static_cast<float>(spread);
    };
    // When blue exceeds green, the part is negative, and adding 6 keeps the hue in the circle: red
    // 255, green 0, blue 51 gives -0.2 + 6 = 5.8.
    if (highest == red)
        hue = part(green, blue) + (green < blue ? 6 : 0);
    else if (highest == green)
        hue = part(blue, red) + 2;
    else
        hue = part(red, green) + 4;
}

COLORREF ResolveColorWord(COLORREF word, COLORREF defaultWord, bool allowRgb)
{
    // Must come first, because the mask at the end would turn this word into black.
    if (word == kColourNotSet || defaultWord == kColourNotSet)
        return word;
    // The default is used directly as the index of a system colour. If it is -1 too, the word goes
    // on, and with `allowRgb` becomes white.
    if (word == kNoColour && defaultWord != kNoColour)
        return GetSysColor(static_cast<int>(defaultWord));
    // The low 24 bits are the index, so 0xFD000005 is system colour 5.
    if ((word & ~kLowBits) == kSystemColour || !allowRgb)
        return GetSysColor(static_cast<int>(word & kLowBits));
    return word & kLowBits;
}

} // namespace client
