// Internal: the data behind the handle of a menu.
#pragma once

#include "platform/menu/menu.h"

#include <memory>
#include <mutex>

namespace platform {

struct MenuEntry
{
    UINT flags = 0; // MF_ flags; MF_POPUP: the item has a submenu
    UINT id = 0;
    HMENU submenu = 0;
    std::u16string text; // the shortcut follows behind a tab character
    ULONG_PTR data = 0;

    bool IsSeparator() const { return flags & MF_SEPARATOR; }
    bool IsEnabled() const { return !(flags & (MF_DISABLED | MF_GRAYED)); }
};

struct MenuTable
{
    std::vector<MenuEntry> entries;
};

// Returns a copy of the current items, because programs may change and destroy menus while they are shown. Empty for an
// invalid handle.
std::vector<MenuEntry> MenuEntries(HMENU menu);

} // namespace platform
