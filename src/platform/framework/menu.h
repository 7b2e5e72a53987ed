// A menu with its operations as members. One made from a handle only borrows it. Attach and the Create operations take
// the menu over; it is then destroyed with the object, all its submenus included.
#pragma once

#include "platform/framework/wnd.h"
#include "platform/menu/menu.h"

#include <utility>

namespace platform {

class CMenu
{
public:
    CMenu() = default;
    explicit CMenu(HMENU borrowed)
        : m_hMenu(borrowed)
    {
    }
    CMenu(const CMenu&) = delete;
    CMenu& operator=(const CMenu&) = delete;
    virtual ~CMenu() { DestroyMenu(); }

    BOOL Attach(HMENU menu)
    {
        DestroyMenu();
        m_hMenu = menu;
        mOwned = menu != 0;
        return mOwned;
    }
    HMENU Detach()
    {
        mOwned = false;
        return std::exchange(m_hMenu, 0);
    }
    BOOL CreateMenu() { return Attach(platform::CreateMenu()); }
    BOOL CreatePopupMenu() { return Attach(platform::CreatePopupMenu()); }
    BOOL DestroyMenu()
    {
        const bool owned = mOwned;
        const HMENU menu = Detach();
        return owned && platform::DestroyMenu(menu);
    }
    HMENU GetSafeHmenu() const { return m_hMenu; }
    operator HMENU() const { return m_hMenu; }

    // With MF_POPUP the id is the submenu, which belongs to this menu then.
    BOOL AppendMenu(UINT flags, ULONG_PTR id = 0, const WCHAR* text = nullptr)
    {
        return platform::AppendMenu(m_hMenu, flags, id, text);
    }
    BOOL InsertMenu(UINT before, UINT flags, ULONG_PTR id = 0, const WCHAR* text = nullptr)
    {
        return platform::InsertMenu(m_hMenu, before, flags, id, text);
    }
    BOOL RemoveMenu(UINT item, UINT flags) { return platform::RemoveMenu(m_hMenu, item, flags); }
    BOOL DeleteMenu(UINT item, UINT flags) { return platform::DeleteMenu(m_hMenu, item, flags); }

    int GetMenuItemCount() const { return platform::GetMenuItemCount(m_hMenu); }
    UINT GetMenuItemID(int position) const { return platform::GetMenuItemID(m_hMenu, position); }
    UINT GetMenuState(UINT item, UINT flags) const { return platform::GetMenuState(m_hMenu, item, flags); }
    std::u16string GetMenuString(UINT item, UINT flags) const { return MenuText(m_hMenu, item, flags); }
    HMENU GetSubMenu(int position) const { return platform::GetSubMenu(m_hMenu, position); }
    UINT EnableMenuItem(UINT item, UINT flags) { return platform::EnableMenuItem(m_hMenu, item, flags); }
    UINT CheckMenuItem(UINT item, UINT flags) { return platform::CheckMenuItem(m_hMenu, item, flags); }
    BOOL SetMenuItemInfo(UINT item, const MENUITEMINFO* info, BOOL byPosition = FALSE)
    {
        return platform::SetMenuItemInfo(m_hMenu, item, byPosition, info);
    }
    BOOL GetMenuItemInfo(UINT item, MENUITEMINFO* info, BOOL byPosition = FALSE) const
    {
        return platform::GetMenuItemInfo(m_hMenu, item, byPosition, info);
    }

    // With TPM_RETURNCMD this returns the chosen command; otherwise the owner gets it as a message when the menu has
    // closed.
    BOOL TrackPopupMenu(UINT flags, int x, int y, CWnd* owner, const RECT* exclude = nullptr)
    {
        TPMPARAMS place;
        if (exclude)
            place.rcExclude = *exclude;
        return TrackPopupMenuEx(m_hMenu, flags, x, y, owner ? owner->m_hWnd : 0, exclude ? &place : nullptr);
    }

    HMENU m_hMenu = 0;

private:
    bool mOwned = false;
};

} // namespace platform
