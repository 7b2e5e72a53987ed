#include "platform/menu/menu.h"

#include "platform/menu/menu_table.h"
#include "platform/system/errors.h"
#include "platform/system/handles.h"
#include "platform/system/resources.h"

#include <algorithm>

namespace platform {

namespace {

constexpr UINT kEntryStates = MF_GRAYED | MF_DISABLED | MF_CHECKED | MF_HILITE;
constexpr UINT kTypes = MF_SEPARATOR | MF_OWNERDRAW | MF_BITMAP;
constexpr UINT kNone = static_cast<UINT>(-1);

struct AllMenus
{
    std::recursive_mutex lock;
    HandleTable<std::unique_ptr<MenuTable>> table;
};

AllMenus& Menus()
{
    static AllMenus menus;
    return menus;
}

MenuTable* FindMenu(HMENU menu)
{
    std::unique_ptr<MenuTable>* found = Menus().table.Find(menu);
    if (!found)
        SetLastError(ERROR_INVALID_HANDLE);
    return found ? found->get() : nullptr;
}

struct EntryPlace
{
    MenuTable* menu = nullptr;
    size_t index = 0;
    explicit operator bool() const { return menu; }
    MenuEntry& operator*() const { return menu->entries[index]; }
    MenuEntry* operator->() const { return &menu->entries[index]; }
};

// With a command id, items of submenus are found, too.
EntryPlace FindEntry(HMENU handle, UINT item, bool byPosition)
{
    MenuTable* menu = FindMenu(handle);
    if (!menu)
        return {};
    if (byPosition)
        return item < menu->entries.size() ? EntryPlace{menu, item} : EntryPlace{};
    for (size_t i = 0; i < menu->entries.size(); ++i)
        if (menu->entries[i].id == item && !menu->entries[i].submenu)
            return {menu, i};
    for (const MenuEntry& entry : menu->entries)
        if (entry.submenu)
            if (const EntryPlace place = FindEntry(entry.submenu, item, false))
                return place;
    return {};
}

MenuEntry MakeEntry(UINT flags, ULONG_PTR id, const WCHAR* text)
{
    MenuEntry entry;
    entry.flags = flags & (kEntryStates | kTypes | MF_POPUP);
    entry.id = static_cast<UINT>(id);
    if (flags & MF_POPUP)
        entry.submenu = static_cast<HMENU>(id);
    if (flags & MF_OWNERDRAW)
        entry.data = reinterpret_cast<ULONG_PTR>(text);
    else if (text && !(flags & MF_BITMAP))
        entry.text = text;
    else if (!(flags & MF_BITMAP))
        entry.flags |= MF_SEPARATOR; // an item without text is shown as a separator
    return entry;
}

void ApplyInfo(const MENUITEMINFO& info, MenuEntry& entry)
{
    if (info.fMask & MIIM_FTYPE)
        entry.flags = (entry.flags & ~kTypes) | (info.fType & kTypes);
    if (info.fMask & MIIM_STATE)
        entry.flags = (entry.flags & ~kEntryStates) | (info.fState & kEntryStates);
    if (info.fMask & MIIM_ID)
        entry.id = info.wID;
    if (info.fMask & MIIM_SUBMENU) {
        entry.submenu = info.hSubMenu;
        entry.flags = info.hSubMenu ? entry.flags | MF_POPUP : entry.flags & ~MF_POPUP;
    }
    if (info.fMask & MIIM_DATA)
        entry.data = info.dwItemData;
    if (info.fMask & MIIM_STRING)
        entry.text = info.dwTypeData ? info.dwTypeData : u"";
}

HMENU AddMenu()
{
    const std::lock_guard guard(Menus().lock);
    return Menus().table.Add(std::make_unique<MenuTable>());
}

} // namespace

std::vector<MenuEntry> MenuEntries(HMENU menu)
{
    const std::lock_guard guard(Menus().lock);
    const MenuTable* found = FindMenu(menu);
    return found ? found->entries : std::vector<MenuEntry>();
}

HMENU CreateMenu()
{
    return AddMenu();
}

HMENU CreatePopupMenu()
{
    return AddMenu();
}

BOOL DestroyMenu(HMENU menu)
{
    const std::lock_guard guard(Menus().lock);
    const std::unique_ptr<MenuTable> dead = Menus().table.Remove(menu);
    if (!dead)
        return FALSE;
    for (const MenuEntry& entry : dead->entries)
        if (entry.submenu)
            DestroyMenu(entry.submenu);
    return TRUE;
}

BOOL IsMenu(HMENU menu)
{
    const std::lock_guard guard(Menus().lock);
    return Menus().table.Find(menu) != nullptr;
}

// --- Building -------------------------------------------------------------------------------------------------------

BOOL AppendMenu(HMENU handle, UINT flags, ULONG_PTR id, const WCHAR* text)
{
    return InsertMenu(handle, kNone, flags | MF_BYPOSITION, id, text);
}

BOOL InsertMenu(HMENU handle, UINT before, UINT flags, ULONG_PTR id, const WCHAR* text)
{
    const std::lock_guard guard(Menus().lock);
    MenuTable* menu = FindMenu(handle);
    if (!menu)
        return FALSE;
    EntryPlace place = FindEntry(handle, before, flags & MF_BYPOSITION);
    if (!place)
        place = {menu, menu->entries.size()};
    place.menu->entries.insert(place.menu->entries.begin() + static_cast<ptrdiff_t>(place.index),
                               MakeEntry(flags, id, text));
    return TRUE;
}

BOOL ModifyMenu(HMENU menu, UINT item, UINT flags, ULONG_PTR id, const WCHAR* text)
{
    const std::lock_guard guard(Menus().lock);
    const EntryPlace place = FindEntry(menu, item, flags & MF_BYPOSITION);
    if (!place)
        return FALSE;
    const HMENU former = place->submenu;
    *place = MakeEntry(flags, id, text);
    if (former && former != place->submenu)
        DestroyMenu(former);
    return TRUE;
}

BOOL RemoveMenu(HMENU menu, UINT item, UINT flags)
{
    const std::lock_guard guard(Menus().lock);
    const EntryPlace place = FindEntry(menu, item, flags & MF_BYPOSITION);
    if (!place)
        return FALSE;
    place.menu->entries.erase(place.menu->entries.begin() + static_cast<ptrdiff_t>(place.index));
    return TRUE;
}

BOOL DeleteMenu(HMENU menu, UINT item, UINT flags)
{
    const std::lock_guard guard(Menus().lock);
    const EntryPlace place = FindEntry(menu, item, flags & MF_BYPOSITION);
    const HMENU submenu = place ? place->submenu : 0;
    if (!RemoveMenu(menu, item, flags))
        return FALSE;
    if (submenu)
        DestroyMenu(submenu);
    return TRUE;
}

// --- Asking and changing --------------------------------------------------------------------------------------------

int GetMenuItemCount(HMENU menu)
{
    const std::lock_guard guard(Menus().lock);
    const MenuTable* found = FindMenu(menu);
    return found ? static_cast<int>(found->entries.size()) : -1;
}

UINT GetMenuItemID(HMENU menu, int position)
{
    const std::lock_guard guard(Menus().lock);
    const EntryPlace place = position < 0 ? EntryPlace{} : FindEntry(menu, static_cast<UINT>(position), true);
    return !place || place->submenu ? kNone : place->id;
}

UINT GetMenuState(HMENU menu, UINT item, UINT flags)
{
    const std::lock_guard guard(Menus().lock);
    const EntryPlace place = FindEntry(menu, item, flags & MF_BYPOSITION);
    if (!place)
        return kNone;
    const auto count = place->submenu ? static_cast<UINT>(std::max(GetMenuItemCount(place->submenu), 0)) : 0;
    return place->submenu ? (place->flags & 0xFF) | MF_POPUP | count << 8 : place->flags;
}

std::u16string MenuText(HMENU menu, UINT item, UINT flags)
{
    const std::lock_guard guard(Menus().lock);
    const EntryPlace place = FindEntry(menu, item, flags & MF_BYPOSITION);
    return place ? place->text : std::u16string();
}

HMENU GetSubMenu(HMENU menu, int position)
{
    const std::lock_guard guard(Menus().lock);
    const EntryPlace place = position < 0 ? EntryPlace{} : FindEntry(menu, static_cast<UINT>(position), true);
    return place ? place->submenu : 0;
}

namespace {

UINT ChangeEntryState(HMENU menu, UINT item, UINT flags, UINT mask)
{
    const std::lock_guard guard(Menus().lock);
    const EntryPlace place = FindEntry(menu, item, flags & MF_BYPOSITION);
    if (!place)
        return kNone;
    const UINT former = place->flags & mask;
    place->flags = (place->flags & ~mask) | (flags & mask);
    return former;
}

} // namespace

UINT EnableMenuItem(HMENU menu, UINT item, UINT flags)
{
    return ChangeEntryState(menu, item, flags, MF_GRAYED | MF_DISABLED);
}

UINT CheckMenuItem(HMENU menu, UINT item, UINT flags)
{
    return ChangeEntryState(menu, item, flags, MF_CHECKED);
}

BOOL SetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, const MENUITEMINFO* info)
{
    const std::lock_guard guard(Menus().lock);
    const EntryPlace place = FindEntry(menu, item, byPosition != 0);
    if (!place || !info)
        return FALSE;
    ApplyInfo(*info, *place);
    return TRUE;
}

BOOL GetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, MENUITEMINFO* info)
{
    const std::lock_guard guard(Menus().lock);
    const EntryPlace place = FindEntry(menu, item, byPosition != 0);
    if (!place || !info)
        return FALSE;
    info->fType = place->flags & kTypes;
    info->fState = place->flags & kEntryStates;
    info->wID = place->id;
    info->hSubMenu = place->submenu;
    info->dwItemData = place->data;
    if (info->fMask & MIIM_STRING) {
        if (info->dwTypeData && info->cch) {
            const size_t count = place->text.copy(info->dwTypeData, info->cch - 1);
            info->dwTypeData[count] = 0;
        }
        info->cch = static_cast<UINT>(place->text.size());
    }
    return TRUE;
}

// --- Tables ---------------------------------------------------------------------------------------------------------

std::u16string MenuCaption(const UiText& text, const WCHAR* key)
{
    constexpr struct
    {
        std::u16string_view name;
        UiText text;
    } kKeys[] = {
        {u"Ctrl", {u"Ctrl", u"Strg", u"Ctrl", u"Ctrl", u"Ctrl"}},
        {u"Del", {u"Del", u"Entf", u"Suppr", u"Canc", u"Supr"}},
        {u"Enter", {u"Enter", u"Eingabe", u"Entr\u00E9e", u"Invio", u"Intro"}},
    };
    std::u16string caption = text.ForThread();
    if (!key)
        return caption;
    std::u16string shown = key;
    for (const auto& [name, own] : kKeys)
        if (const size_t at = shown.find(name); at != shown.npos)
            shown.replace(at, name.size(), own.ForThread());
    return caption + u"\t" + shown;
}

HMENU BuildMenu(std::span<const MenuItem> items)
{
    const HMENU menu = CreatePopupMenu();
    for (const MenuItem& item : items) {
        if (item.text.IsEmpty())
            AppendMenu(menu, MF_SEPARATOR, item.id, nullptr);
        else if (!item.items.empty())
            AppendMenu(menu, item.flags | MF_POPUP, BuildMenu(item.items), item.text.ForThread());
        else
            AppendMenu(menu, item.flags, item.id, MenuCaption(item.text, item.key).c_str());
    }
    return menu;
}

} // namespace platform
