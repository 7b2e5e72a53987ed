// The colours of the menus that the client draws itself.
#pragma once

#include "base/text/strings.h"

namespace client {

struct S_MenuPalette
{
    COLORREF imageColumn = 0xCACACA;
    COLORREF checkFill = 0xCACACA; // the same as the column: check marks stand without a box
    COLORREF checkFrame = 0xCACACA;
    COLORREF text = 0x000000;
    COLORREF disabledText = 0xA0A0A0;
    COLORREF background = 0xFFFFFF;
    COLORREF selectedFill = 0xDDA3AD;
    COLORREF selectedFrame = 0x840000;
    COLORREF separator = 0x666666;

    // Up to seven colours of eight hexadecimal digits; those left out, FFFFFFFF and FC000000 change nothing.
    static S_MenuPalette FromSetting(const C_StringA& text);
};

// Of the context menus, shared by all threads.
S_MenuPalette GetMenuPalette();
void SetMenuPalette(const S_MenuPalette& palette);
void SetClientMenuPalette(); // what holds until the server chooses colours

} // namespace client
