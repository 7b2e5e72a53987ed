// The windows in which open menus stand: they get a frame in the colours of the menu, and tell which arrow keys were
// pressed.
#pragma once

#include "gui/menu_palette.h"

#include "platform/system/types.h"

#include <functional>

namespace client {

// Of the calling thread.
struct S_MenuWindows
{
    S_MenuPalette palette; // of the menus that are open now
    bool isFramed = false; // until the last of them has closed
    int32_t count = 0;
    WPARAM arrowKey = 0; // pressed last, VK_LEFT or VK_RIGHT; whoever acts on it clears it
    std::function<void()> onArrowKey;
    // A double click on one of the first 16 items closes the menu, and whoever opened it hears of it here.
    bool closesOnDoubleClick = false;
    bool wasDoubleClicked = false;
};
S_MenuWindows& GetMenuWindows();

// Right before a menu opens.
void PrepareMenuWindows(const S_MenuPalette& palette, bool framed = true);

} // namespace client
