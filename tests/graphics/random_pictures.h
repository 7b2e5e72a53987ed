// Random pictures, and what outcomes say about a picture.
#pragma once

#include "tests/random_rows.h"

#include "graphics/decoders/raw_image.h"

namespace client {

// Little-endian numbers and bytes, of which files consist.
struct S_FileBytes : std::vector<uint8_t>
{
    S_FileBytes& Add(uint32_t value, int size)
    {
        for (int i = 0; i < size; ++i)
            push_back(static_cast<uint8_t>(value >> 8 * i));
        return *this;
    }
    S_FileBytes& AddText(std::string_view text)
    {
        insert(end(), text.begin(), text.end());
        return *this;
    }
    S_FileBytes& AddNoise(Dice& dice, int count)
    {
        while (count-- > 0)
            push_back(static_cast<uint8_t>(dice.UpTo(256)));
        return *this;
    }
};

// Colours and alpha as everybody sees them, and the form in which they are stored.
inline std::string Describe(const C_RawImage& image)
{
    std::vector<uint8_t> seen;
    for (int32_t y = 0; y < image.GetHeight(); ++y) {
        for (int32_t x = 0; x < image.GetWidth(); ++x) {
            uint8_t red = 0, green = 0, blue = 0;
            image.GetPixel(x, y, red, green, blue);
            for (const uint8_t value : {red, green, blue, image.GetAlpha(x, y), uint8_t{image.IsTransparent(x, y)}})
                seen.push_back(value);
        }
    }
    return ShownAll(image.GetWidth(), image.GetHeight(), image.GetBitsPerPixel(), image.GetColourCount(),
                    image.HasMask(), image.HasAlpha(), image.GetResolutionX(), image.GetResolutionY(),
                    DigestOf(seen.data(), seen.size()));
}

} // namespace client
