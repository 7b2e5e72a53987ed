// The colours of the menus that the client draws itself.
#pragma once

#include "base/text/strings.h"

namespace client {

struct S_MenuPalette
{
    COLORREF imageColumn = 0xCACACA;
    COLORREF checkFill = 0xCACACA; // the same as imageColumn: check marks have no box
    COLORREF checkFrame = 0xCACACA;
    COLORREF text = 0x000000;
    COLORREF disabledText = 0xA0A0A0;
    COLORREF background = 0xFFFFFF;
    COLORREF selectedFill = 0xDDA3AD;
    COLORREF selectedFrame = 0x840000;
    COLORREF separator = 0x666666;

    // Up to seven colours of eight hexadecimal digits, separated by ";". Missing ones, FFFFFFFF and FC000000 change
    // nothing.
    static S_MenuPalette FromSetting(const C_StringA& text);
};

// The colours of context menus, shared by all threads.
S_MenuPalette GetMenuPalette();
void SetMenuPalette(const S_MenuPalette& palette);
void SetClientMenuPalette(); // the colours until the server chooses others

} // namespace client
