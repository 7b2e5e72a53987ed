// Texts of tooltips, laid out and drawn: "<b>Fresh</b><br>every <ct=0x0000b0>morning".
//
// Such a text is read twice. Measuring finds the size of every line and what the text says about the tip itself,
// drawing takes the same steps with these numbers.
//
// | Tag | Does |
// |---|---|
// | b, i, u, s | bold, italic, underlined, struck out, until the closing tag |
// | br=n, t=n | ends the line and leaves n - 1 empty ones; n tab steps |
// | ct, cb | colour of the text, and behind it |
// | al_l, al_c, al_r | where the following lines stand |
// | font='Arial 10B' | another font from here on |
// | hr=50%, hr=20 | a line across that part of the tip, or of so many pixels |
// | img=id, dimg=id | a picture; with cx and cy at that size, dimg with y so much lower |
// | tabdef='50;100', tabwidth=n, tabdebug=1 | tab stops; the width of the steps behind the last one; shows the steps |
// | bg or bg_t, bg_m, bg_b, bd, mg_x, mg_y | the tip: colours at top, middle and bottom, border, margins |
#pragma once

#include "base/client.h"

#include <functional>
#include <string>
#include <vector>

namespace client {

class C_GDIImage;

struct S_TipLook
{
    enum Background { kSolid, kTwoColours, kThreeColours };
    Background background = kSolid;
    COLORREF top = 0xFFFFFF;
    COLORREF middle = 0xFFFFFF;
    COLORREF bottom = 0xFFFFFF;
    COLORREF border = 0;
    int32_t marginX = 0;
    int32_t marginY = 0;
};

class C_TipMarkup
{
public:
    // A picture at that size, or at its own when that is 0; null for none.
    using Images = std::function<C_GDIImage*(int32_t id, const SIZE& size)>;

    C_TipMarkup() = default;
    C_TipMarkup(std::u16string text, const LOGFONT& font, Images images);

    // Tags in the text may change the look.
    SIZE Measure(HDC dc, S_TipLook& look);
    void Draw(HDC dc, const RECT& rect, const S_TipLook& look);

private:
    class Pass;
    struct S_Line
    {
        int32_t width;
        int32_t height;
        int32_t percent; // width of its rules, as a part of the widest line
    };

    std::u16string mText;
    LOGFONT mFont;
    Images mImages;
    std::vector<S_Line> mLines; // as measured
};

} // namespace client
