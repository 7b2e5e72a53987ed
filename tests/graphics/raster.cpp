// Changes of raster images: transparency, palettes, and pictures drawn over pictures. Also colour arithmetic.
#include "graphics/decoders/raw_image.h"
#include "graphics/values/colours.h"

#include <gtest/gtest.h>

#include <array>
#include <string>

namespace client {

namespace {

// Pictures as text: one letter a pixel, rows between blanks. '.' is a transparent pixel, 'h' half-transparent red.
constexpr struct
{
    char letter;
    // The three numbers are blue, green and red, in this order, so 'r' is {0, 0, 255}. Draw copies
    // them straight into the pixels.
    S_PaletteColour colour;
} kLetters[] = {{'k', {0, 0, 0}}, {'w', {255, 255, 255}}, {'r', {0, 0, 255}}, {'g', {0, 255, 0}}, {'b', {255, 0, 0}}};

// The first blank gives the width, and a row with its blank takes width + 1 characters: "kkk kkk"
// has 7, which makes (7 + 1) / (3 + 1) = 2 rows. The rows must be equally long.
C_RawImage Draw(const std::string& text, bool alpha = false)
{
    const int width = static_cast<int>(std::min(text.find(' '), text.size()));
    C_RawImage image(width, static_cast<int>((text.size() + 1) / (width + 1)), 0);
    if (alpha)
        image.CreateAlpha(255);
    else if (text.find('.') != text.npos)
        image.SetTransparentColour(0, 0, 0);
    // '.' finds no letter in the table and leaves the pixel as it was created; 'h' borrows the
    // colour of 'r'. A set mask bit means visible, the highest bit being the leftmost: x = 10 sets
    // 0x20 in byte 1.
    for (int y = 0; y < image.GetHeight(); ++y)
        for (int x = 0; x < width; ++x) {
            const char letter = text[y * (width + 1) + x];
            for (auto& known : kLetters)
                if (known.letter == (letter == 'h' ? 'r' : letter))
                    std::copy_n(&known.colour.blue, 3, image.Row(y) + 3 * x);
            if (alpha)
                image.AlphaRow(y)[x] = letter == '.' ? 0 : letter == 'h' ? 128 : 255;
            else if (image.HasMask() && letter != '.')
                image.MaskRow(y)[x >> 3] |= 0x80 >> (x & 7);
        }
    return image;
}

// The way back from Draw. Transparency wins over colour: alpha 0 is '.', and a value between 0 and
// 255 is 'h', whatever the colour. A visible colour without a letter becomes '?'.
std::string Show(const C_RawImage& image)
{
    std::string text;
    // y is raised already when the blank is added, so none follows the last row.
    for (int y = 0; y < image.GetHeight(); ++y, text += y < image.GetHeight() ? " " : "")
        for (int x = 0; x < image.GetWidth(); ++x) {
            S_PaletteColour c;
            image.GetPixel(x, y, c.red, c.green, c.blue);
            char letter = '?';
            for (auto& known : kLetters)
                if (known.colour == c)
                    letter = known.letter;
            const int alpha = image.GetAlpha(x, y);
            text += alpha == 0 ? '.' : alpha == 255 ? letter : 'h';
        }
    return text;
}

} // namespace

TEST(RawImage, OptimizeKeepsTheLook)
{
    // 257 different colours, one more than a palette of 8 bits can hold. Blue is the low byte of x
    // and green the high one, so x = 256 differs from x = 0.
    C_RawImage many(257, 1, 0);
    for (int x = 0; x < 257; ++x)
        many.Row(0)[3 * x] = static_cast<uint8_t>(x), many.Row(0)[3 * x + 1] = static_cast<uint8_t>(x >> 8);

    struct
    {
        const char* name;
        C_RawImage image;
        // Three colours don't fit into one bit, so 4 are expected. An alpha channel of nothing but
        // 0 and 255 shrinks to a mask, or goes if no pixel is transparent; a value like 128 needs
        // the channel.
        int bits;
        bool mask, alpha;
        // Letters in the order of the palette. A picture of one colour gets a second entry, since
        // one bit has two values.
        std::string palette;
    } cases[] = {
        {"one colour", Draw("rrrrr"), 1, false, false, "rw"},
        {"white alone", Draw("ww"), 1, false, false, "kw"},
        {"nothing visible", Draw(".....", true), 1, true, false, "kw"},
        {"all visible", Draw("rgrgr gggrb", true), 4, false, false, "gbr"},
        {"holes", Draw("rg.gr", true), 1, true, false, "gr"},
        {"half transparent", Draw("rghgr", true), 1, false, true, "gr"},
        {"too many colours", many, 24, false, false, ""},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        const std::string before = Show(c.image);
        c.image.Optimize();
        EXPECT_EQ(Show(c.image), before);
        EXPECT_EQ(c.image.GetBitsPerPixel(), c.bits);
        EXPECT_EQ(c.image.HasMask(), c.mask);
        EXPECT_EQ(c.image.HasAlpha(), c.alpha);
        std::string palette;
        for (S_PaletteColour colour : c.image.GetPalette())
            for (auto& known : kLetters)
                if (known.colour == colour)
                    palette += known.letter;
        EXPECT_EQ(palette, c.palette);
        c.image.ToTrueColour();
        EXPECT_EQ(Show(c.image), before);
    }
}

TEST(RawImage, OverlayRespectsBothTransparencies)
{
    struct
    {
        // The pictures meet at the upper left corner, and what juts out is cut: "rgb r.b bbb" over
        // two by two pixels gives "rg rk".
        C_RawImage under, over;
        std::string result;
    } cases[] = {
        {Draw("kkk kkk"), Draw("rg"), "rgk kkk"},      {Draw("kk kk"), Draw("rgb r.b bbb"), "rg rk"},
        {Draw(".. .k"), Draw("r. .g"), "r. .g"},       {Draw(".. .k", true), Draw("r. .g"), "r. .g"},
        {Draw(".. .k"), Draw("rh", true), "rh .k"}, // only an alpha channel can store half transparency
        {Draw("rr rr"), Draw("hg .g", true), "rg rg"}, {Draw(".w"), Draw("h.", true), "hw"},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.result);
        // The same picture is laid over in true colour and with a palette. Both must give the same
        // result, each on a fresh copy of the lower picture.
        C_RawImage palette = c.over;
        palette.Optimize();
        for (const C_RawImage& over : {c.over, palette}) {
            C_RawImage target = c.under;
            target.Overlay(over);
            EXPECT_EQ(Show(target), c.result);
        }
    }
}

TEST(RawImage, OneColourBecomesTransparentOrAnother)
{
    C_RawImage image = Draw("rgrg rrrg");
    image.Optimize();
    C_RawImage mask = image, alpha = image;
    // Here the order is red, green, blue, while the structure for ReplaceColour below begins with
    // blue: (255, 0, 0) and {0, 0, 255} are both red.
    mask.SetTransparentColour(255, 0, 0);
    EXPECT_EQ(Show(mask), ".g.g ...g");
    EXPECT_TRUE(mask.IsTransparent(0, 1));
    alpha.CreateAlpha(255);
    alpha.SetTransparentColour(0, 255, 0);
    EXPECT_EQ(Show(alpha), "r.r. rrr.");
    image.ReplaceColour({0, 0, 255}, {255, 255, 255});
    EXPECT_EQ(Show(image), "wgwg wwwg");
}

TEST(Colours, GoToHueAndBack)
{
    struct
    {
        std::array<uint8_t, 3> rgb;
        // Hue is in degrees, with red at 360 instead of 0; greys have hue and saturation 0. For
        // {64, 128, 64} the lightness is (128 + 64) / 510 and the saturation (128 - 64) / (128 +
        // 64) = 1/3.
        float hue, saturation, lightness;
    } cases[] = {
        {{255, 0, 0}, 360, 1, 0.5f},
        {{0, 255, 255}, 180, 1, 0.5f},
        {{128, 128, 128}, 0, 0, 128 / 255.0f},
        {{255, 255, 255}, 0, 0, 1},
        {{0, 255, 0}, 120, 1, 0.5f},
        {{0, 0, 0}, 0, 0, 0},
        {{64, 128, 64}, 120, 1 / 3.0f, 192 / 510.0f},
    };
    for (auto& c : cases) {
        float hue, saturation, lightness;
        ColorRgbToHsl(c.rgb[0], c.rgb[1], c.rgb[2], hue, saturation, lightness);
        EXPECT_FLOAT_EQ(hue, c.hue);
        EXPECT_FLOAT_EQ(saturation, c.saturation);
        EXPECT_FLOAT_EQ(lightness, c.lightness);
        std::array<uint8_t, 3> back;
        ColorHslToRgb(hue, saturation, lightness, back[0], back[1], back[2]);
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(back[i], c.rgb[i], 1);
    }
    std::array<uint8_t, 3> rgb;
    // This hue counts sixths of the circle, not degrees: 4 is blue and 5 magenta, so 4.5 has half
    // of the red, 127.5 rounded to 128.
    ColorHsvToRgb(4.5f, 1, 1, rgb[0], rgb[1], rgb[2]);
    EXPECT_EQ(rgb, (std::array<uint8_t, 3>{128, 0, 255}));
}

TEST(Colours, MatrixShiftsAndClamps)
{
    S_ColourMatrix matrix;
    ColourMatrixSetIdentity(matrix);
    // The shifts are for red, green and blue, but the pixels begin with blue: 10 - 300 ends at 0
    // and 30 + 300 at 255. The fourth byte must stay as it is.
    ColourMatrixTranslate(matrix, 300, 0, -300);
    std::array<uint8_t, 8> pixels = {10, 20, 30, 40, 50, 60, 70, 80}; // blue, green, red, and a fourth byte
    ColourMatrixApply(matrix, pixels.data(), 2, 4);
    EXPECT_EQ(pixels, (std::array<uint8_t, 8>{0, 20, 255, 40, 0, 60, 255, 80}));
}

} // namespace client
