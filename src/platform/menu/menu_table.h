// Inside of this folder: what stands behind the handle of a menu.
#pragma once

#include "platform/menu/menu.h"

#include <memory>
#include <mutex>

namespace platform {

struct MenuEntry
{
    UINT flags = 0; // MF_ flags; with MF_POPUP there is a submenu
    UINT id = 0;
    HMENU submenu = 0;
    std::u16string text; // an accelerator follows behind a tab
    ULONG_PTR data = 0;

    bool IsSeparator() const { return flags & MF_SEPARATOR; }
    bool IsEnabled() const { return !(flags & (MF_DISABLED | MF_GRAYED)); }
};

struct MenuTable
{
    std::vector<MenuEntry> entries;
};

// A copy of what is there now: programs change and destroy menus while they are shown. Empty for a dead handle.
std::vector<MenuEntry> MenuEntries(HMENU menu);

} // namespace platform
