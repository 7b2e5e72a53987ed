// Says whether a menu is open, and when one has closed.
#pragma once

#include "gui/bitmap_menu.h"

namespace client {

// Whether the open menu is made of these items.
bool IsMenuOpen(const C_Gui__BmpMenuItemList& items);

// Called when a menu has closed whose window passes its messages to HandleBmpMenuMessage.
inline thread_local void (*g_OnMenuClosed)() = nullptr;

} // namespace client
