/*
 * Runs owner-drawn popup menus, whose entries in the system's menu store just the id of an item
 * object. Each menu registers itself in a list of its thread, because the messages to the owner
 * window bring a menu handle: FromHandle finds the object for it, and GetItemAt finds the item for
 * a position. HandleBmpMenuMessage builds on both to refresh, measure and draw entries and to
 * answer typed letters. ConvertToBitmapMenu rebuilds a plain menu in this form, including its
 * submenus.
 */
#include "gui/bitmap_menu.h"

#include "gui/menu_windows.h"
#include "gui/open_menu.h"
#include "gui/thread_resources.h"

#include "graphics/cache/graphic_cache.h"
#include "platform/system/letters.h"
#include "platform/window/underlined.h"

#include <atomic>

namespace client {

namespace {

// Menus belong to the thread that made them, so each thread has its own list.
std::vector<C_Gui__BmpMenuBase*>& LivingMenus()
{
    thread_local std::vector<C_Gui__BmpMenuBase*> menus;
    return menus;
}

// WM_MEASUREITEM does not name its menu, but it follows right after the WM_INITMENUPOPUP that does.
thread_local HMENU announcedMenu = 0;

} // namespace

// --- Items ----------------------------------------------------------------------------------------------------------

C_StringU GetPlainCaption(const C_StringU& caption)
{
    const std::u16string_view whole = caption.GetView();
    std::u16string plain;
    for (size_t i = 0; i < whole.size(); ++i) {
        // The index moves on only at an "&", and the character after it is then taken as it is.
        // "&Save && E&xit" becomes "Save & Exit", and an "&" at the very end is dropped.
        if (whole[i] != u'&' || ++i < whole.size()) // "&&" shows one "&"
            plain += whole[i];
    }
    return C_StringU(plain);
}

C_Gui__BmpMenuItem::C_Gui__BmpMenuItem(int32_t id, const C_StringU& text, C_Gui__BmpMenuItem* parent,
                                       C_Gui__BmpMenuBase& menu)
    : C_LibID(id)
    , mParent(parent)
    , mMenu(&menu)
{
    const auto whole = text.GetView();
    // The text is split at the first "^" or tab, so "Open^Ctrl+O" gives the caption "Open" and the
    // accelerator "Ctrl+O". Without a mark the caption is the whole text.
    const size_t mark = whole.find_first_of(u"^\t");
    caption = C_StringU(whole.substr(0, mark));
    if (mark != whole.npos)
        accelerator = C_StringU(whole.substr(mark + 1));
}

C_Gui__BmpMenuItem::~C_Gui__BmpMenuItem() = default;

bool C_Gui__BmpMenuItem::MatchesCaptionPath(std::span<const C_StringU> path) const
{
    // Walks from the item to its parents while the path is read from its end. A name fits with or
    // without the "&" marks, and case doesn't matter.
    const C_Gui__BmpMenuItem* item = this;
    for (; item && !path.empty(); path = path.first(path.size() - 1), item = item->mParent) {
        if (item->caption.CompareNoCase(path.back()) != 0 &&
            GetPlainCaption(item->caption).CompareNoCase(path.back()) != 0)
            return false;
    }
    // Both must end together, so a path of two names fits only an item directly below a top item.
    return !item && path.empty();
}

char16_t C_Gui__BmpMenuItem::GetMnemonic() const
{
    return ToLower(platform::UnderlinedLetter(caption.GetView()));
}

RECT C_Gui__BmpMenuItem::GetScreenRect() const
{
    RECT rect{};
    // The rectangle stays all 0 if the menu has no entry for this item.
    for (int i = 0; i < mMenu->GetMenuItemCount(); ++i) {
        if (mMenu->GetItemAt(i) == this)
            GetMenuItemRect(0, mMenu->GetSafeHmenu(), static_cast<UINT>(i), &rect);
    }
    return rect;
}

// A size of 0 takes the thread's own images, and another size asks the graphic table for a square
// of that size. The result is null if the thread has no icons or no usable image is found.
C_GDIImage* C_Gui__BmpMenuItem::GetImage(bool disabled, int32_t size) const
{
    C_Gui__ThreadIcons* thread = C_Gui__ThreadIcons::GetCurrent();
    if (!thread)
        return nullptr;
    C_Fe__GrafikCache& graphics = thread->GetGraphicTable();
    const auto find = [&](int32_t id, bool greyed) -> C_GDIImage* {
        C_GDIImage* image;
        if (size)
            image = greyed ? graphics.GetDisabledGDIImage(id, size, size) : graphics.GetGDIImage(id, size, size);
        else
            image = greyed ? GetThreadDisabledImageRepresentation(id) : GetThreadImageRepresentation(id);
        // An image without width counts as missing, so that the caller can fall back to another
        // one.
        return image && image->GetWidth() > 0 ? image : nullptr;
    };
    // A graphic meant for the disabled state is shown unchanged. If there is none, the normal
    // graphic is greyed instead.
    C_GDIImage* own = disabled && disabledGraphicId >= 0 ? find(disabledGraphicId, false) : nullptr;
    return own ? own : find(graphicId, disabled);
}

C_Gui__BmpMenuItem* C_Gui__BmpMenuItemList::FindByPath(std::span<const C_StringU> path) const
{
    const auto found =
        std::find_if(begin(), end(), [&](const C_Gui__BmpMenuItem* item) { return item->MatchesCaptionPath(path); });
    return path.empty() || found == end() ? nullptr : *found;
}

int32_t C_Gui__BmpMenuItemList::TakeId()
{
    // Commands have 16 bits, so these ids are above all of them.
    static std::atomic<int32_t> last{0x10000};
    // The first id is 0x10001. The counter is atomic because menus of several threads draw from
    // it.
    return ++last;
}

// --- Menus ----------------------------------------------------------------------------------------------------------

C_Gui__BmpMenuBase::C_Gui__BmpMenuBase(C_Gui__BmpMenuItemList& items)
    : mItems(items)
    , mColumnWidth(ScaleWidgetSize(22))
{
    LivingMenus().push_back(this);
}

C_Gui__BmpMenuBase::~C_Gui__BmpMenuBase()
{
    // Without this, FromHandle could return a menu that no longer exists.
    std::erase(LivingMenus(), this);
}

C_Gui__BmpMenuBase* C_Gui__BmpMenuBase::FromHandle(HMENU menu)
{
    const auto& menus = LivingMenus();
    const auto found = std::ranges::find(menus, menu, &C_Gui__BmpMenuBase::GetSafeHmenu);
    // Menus whose handle isn't created yet are in the list with a handle of 0, so a search for 0
    // could find one of them and must give null.
    return menu && found != menus.end() ? *found : nullptr;
}

C_Gui__BmpMenuItem* C_Gui__BmpMenuBase::GetItemAt(int position) const
{
    // Reads back the item id that AppendItem stored as the entry's data. The result is null if no
    // item has that id, which the callers here test for.
    MENUITEMINFO info;
    info.fMask = MIIM_DATA;
    return GetMenuItemInfo(static_cast<UINT>(position), &info, TRUE)
               ? mItems.FindById(static_cast<int32_t>(info.dwItemData))
               : nullptr;
}

HMENU C_Gui__BmpMenuBase::LendHandle()
{
    // Detach clears the handle in this object, but FromHandle must still find the submenu by it
    // when the system sends messages, so it is put back.
    const HMENU handle = Detach();
    m_hMenu = handle;
    return handle;
}

void C_Gui__BmpMenuBase::AppendItem(C_Gui__BmpMenuItem& item, UINT command)
{
    ULONG_PTR id = command;
    UINT flags = MF_OWNERDRAW;
    if (item.subMenu) {
        // For a popup entry the id is the submenu's handle, so the submenu must have been created
        // before its item is appended.
        id = item.subMenu->LendHandle();
        flags |= MF_POPUP;
    }
    AppendMenu(flags, id, reinterpret_cast<const WCHAR*>(static_cast<ULONG_PTR>(item.GetId()))); // the entry's data
    // The text is not drawn, but entries can be found by it.
    std::u16string text(item.caption.GetView());
    // The last argument of AppendMenu is already taken by the id, so the text is set afterwards on
    // the entry just added, which is at the last position.
    MENUITEMINFO info;
    info.fMask = MIIM_STRING;
    info.dwTypeData = text.data();
    SetMenuItemInfo(static_cast<UINT>(GetMenuItemCount() - 1), &info, TRUE);
}

void C_Gui__BmpMenuBase::RefreshStates()
{
    for (int i = 0; i < GetMenuItemCount(); ++i) {
        const C_Gui__BmpMenuItem* item = GetItemAt(i);
        if (!item)
            continue;
        const auto position = static_cast<UINT>(i);
        // Both the set and the cleared state are written, so an item that is enabled again loses
        // its grey.
        EnableMenuItem(position, MF_BYPOSITION |
                                     (item->Has(C_Gui__BmpMenuItem::kDisabled) ? MF_GRAYED | MF_DISABLED : MF_ENABLED));
        CheckMenuItem(position, MF_BYPOSITION | (item->Has(C_Gui__BmpMenuItem::kChecked) ? MF_CHECKED : MF_UNCHECKED));
    }
}

BOOL C_Gui__BmpMenuBase::Track(UINT flags, const POINT& point, CWnd* owner, const RECT* exclude)
{
    // Must come first, because TrackPopupMenu returns only after the menu has closed.
    PrepareMenuWindows(GetMenuPalette());
    return TrackPopupMenu(flags, point.x, point.y, owner, exclude);
}

// --- Messages of the owner ------------------------------------------------------------------------------------------

bool IsMenuOpen(const C_Gui__BmpMenuItemList& items)
{
    // Compares the lists and not the menus, so an open submenu that uses the same list counts as
    // well. Only menus of the calling thread are found.
    const C_Gui__BmpMenuBase* open = C_Gui__BmpMenuBase::FromHandle(OpenMenu());
    return open && &open->GetItems() == &items;
}

// True means that the message is answered with `result`. False leaves it to the caller's usual
// handling, even where something was done here first.
bool HandleBmpMenuMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result)
{
    switch (message) {
    case WM_EXITMENULOOP:
        if (g_OnMenuClosed)
            g_OnMenuClosed();
        return false;
    case WM_INITMENUPOPUP:
        announcedMenu = static_cast<HMENU>(wParam);
        // This is the last moment before the menu shows, so changes of the items' states up to now
        // become visible.
        if (C_Gui__BmpMenuBase* menu = C_Gui__BmpMenuBase::FromHandle(announcedMenu)) {
            menu->RefreshStates();
            if (!GetMenuWindows().isFramed) // the platform opened it from a window's own menu bar
                PrepareMenuWindows(GetMenuPalette());
        }
        return false;
    case WM_MEASUREITEM: {
        auto& entry = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
        // The message also comes for owner-drawn controls, which are left to the caller.
        C_Gui__BmpMenuBase* menu = entry.CtlType == ODT_MENU ? C_Gui__BmpMenuBase::FromHandle(announcedMenu) : nullptr;
        if (!menu)
            return false;
        menu->MeasureItem(entry);
        break;
    }
    case WM_DRAWITEM: {
        const auto& entry = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
        // For a menu, hwndItem holds the menu's handle, so the announced menu isn't needed here.
        C_Gui__BmpMenuBase* menu = entry.CtlType == ODT_MENU ? C_Gui__BmpMenuBase::FromHandle(entry.hwndItem) : nullptr;
        if (!menu)
            return false;
        menu->DrawItem(entry);
        break;
    }
    case WM_MENUCHAR: {
        const C_Gui__BmpMenuBase* menu = C_Gui__BmpMenuBase::FromHandle(static_cast<HMENU>(lParam));
        const char16_t typed = ToLower(static_cast<char16_t>(LOWORD(wParam)));
        // The loop is skipped for a foreign menu and for a character of 0. If several items have
        // the same letter, the first one is chosen.
        for (int i = 0; menu && typed && i < menu->GetMenuItemCount(); ++i) {
            const C_Gui__BmpMenuItem* item = menu->GetItemAt(i);
            if (item && item->GetMnemonic() == typed) {
                // The low word is the entry's position and the high word tells the system to
                // execute it.
                result = MAKELPARAM(static_cast<unsigned>(i), MNC_EXECUTE);
                return true;
            }
        }
        return false;
    }
    default: return false;
    }
    // Reached only after an entry was measured or drawn.
    result = TRUE;
    return true;
}

// --- Other menus with pictures --------------------------------------------------------------------------------------

void ConvertToBitmapMenu(C_Gui__BmpMenuItem* parent, const GraphicOfCommand& graphics, HMENU source,
                         C_Gui__BmpMenuBase& target)
{
    struct S_StateBit
    {
        UINT flag;
        uint32_t state;
    };
    // An entry counts as disabled if either of the two flags is set.
    constexpr S_StateBit kStateBits[] = {{MF_CHECKED, C_Gui__BmpMenuItem::kChecked},
                                         {MF_DISABLED | MF_GRAYED, C_Gui__BmpMenuItem::kDisabled}};

    const CMenu menu(source);
    for (int i = 0; i < menu.GetMenuItemCount(); ++i) {
        const UINT flags = menu.GetMenuState(static_cast<UINT>(i), MF_BYPOSITION);
        const HMENU below = menu.GetSubMenu(i);
        // For an entry with a submenu, GetMenuState puts the number of its entries into the high
        // byte. A submenu of 8 entries gives 0x800, which equals MF_SEPARATOR, so the flag alone
        // would drop it.
        if (flags & MF_SEPARATOR && !below) {
            target.AppendSeparator();
            continue;
        }
        const UINT command = menu.GetMenuItemID(i);
        // Entries with a submenu have no command of their own, since GetMenuItemID gives -1 for
        // each, so they take a generated id.
        const int32_t id = below ? C_Gui__BmpMenuItemList::TakeId() : static_cast<int32_t>(command);
        const C_StringU text{std::u16string_view(menu.GetMenuString(static_cast<UINT>(i), MF_BYPOSITION))};
        auto* item = target.GetItems().InsertSorted(new C_Gui__BmpMenuItem(id, text, parent, target));
        // An item that the list didn't take gets no entry in the menu.
        if (!item)
            continue;
        for (const S_StateBit& bit : kStateBits)
            item->state |= flags & bit.flag ? bit.state : 0;
        if (below) {
            item->subMenu = target.MakeSubMenu();
            // The handle must exist before the recursion appends to it and before AppendItem below
            // lends it to the target. The item is passed on as the parent, which caption paths
            // rely on.
            item->subMenu->CreatePopupMenu();
            ConvertToBitmapMenu(item, graphics, below, *item->subMenu);
        } else {
            item->graphicId = graphics ? graphics(command) : 0;
        }
        target.AppendItem(*item, command);
    }
}

} // namespace client
