// The platform's windows of open menus: the client gives them a frame in the menu's colours, and learns which arrow
// keys were pressed in them.
#pragma once

#include "gui/menu_palette.h"

#include "platform/system/types.h"

#include <functional>

namespace client {

// Each thread has its own.
struct S_MenuWindows
{
    S_MenuPalette palette; // of the menus that are open now
    bool isFramed = false; // menus have the frame until the last of them has closed
    int32_t count = 0;
    WPARAM arrowKey = 0; // pressed last, VK_LEFT or VK_RIGHT; 0 once it has been acted on
    std::function<void()> onArrowKey;
};
S_MenuWindows& GetMenuWindows();

// To be called right before a menu opens.
void PrepareMenuWindows(const S_MenuPalette& palette, bool framed = true);

} // namespace client
