// Menus: tables of items, and the loop in which the user chooses one. While a menu is open, timers run, windows are
// painted and posted messages are delivered. Each open menu is a window of class "#32768". A program can register that
// class itself to put its own procedure before the built-in one.
#pragma once

#include "platform/system/ui_text.h"
#include "platform/window/messages.h"

#include <functional>
#include <span>
#include <string>
#include <vector>

namespace platform {

inline constexpr UINT MF_BYCOMMAND = 0;
inline constexpr UINT MF_BYPOSITION = 0x400;

inline constexpr UINT MF_ENABLED = 0;
inline constexpr UINT MF_UNCHECKED = 0;
inline constexpr UINT MF_STRING = 0;
inline constexpr UINT MF_GRAYED = 0x1;
inline constexpr UINT MF_DISABLED = 0x2;
inline constexpr UINT MF_BITMAP = 0x4;
inline constexpr UINT MF_CHECKED = 0x8;
inline constexpr UINT MF_POPUP = 0x10;
inline constexpr UINT MF_HILITE = 0x80;
inline constexpr UINT MF_OWNERDRAW = 0x100;
inline constexpr UINT MF_SEPARATOR = 0x800;
inline constexpr UINT MF_MOUSESELECT = 0x8000; // in WM_MENUSELECT

HMENU CreateMenu();
HMENU CreatePopupMenu();
BOOL DestroyMenu(HMENU menu); // also destroys its submenus
BOOL IsMenu(HMENU menu);

// With MF_POPUP, `id` is the submenu. With MF_OWNERDRAW, `text` is the item's data.
BOOL AppendMenu(HMENU menu, UINT flags, ULONG_PTR id, const WCHAR* text);
BOOL InsertMenu(HMENU menu, UINT before, UINT flags, ULONG_PTR id, const WCHAR* text);
BOOL ModifyMenu(HMENU menu, UINT item, UINT flags, ULONG_PTR id, const WCHAR* text);
BOOL RemoveMenu(HMENU menu, UINT item, UINT flags); // a submenu is not destroyed
BOOL DeleteMenu(HMENU menu, UINT item, UINT flags);

// These return -1 when there is no such item. GetMenuItemID also returns -1 for a submenu.
int GetMenuItemCount(HMENU menu);
UINT GetMenuItemID(HMENU menu, int position);
UINT GetMenuState(HMENU menu, UINT item, UINT flags); // for a submenu, the high byte is its number of items
std::u16string MenuText(HMENU menu, UINT item, UINT flags);
HMENU GetSubMenu(HMENU menu, int position);
UINT EnableMenuItem(HMENU menu, UINT item, UINT flags); // returns the previous state, or -1 when there is no such item
UINT CheckMenuItem(HMENU menu, UINT item, UINT flags);

inline constexpr UINT MIIM_STATE = 0x1;
inline constexpr UINT MIIM_ID = 0x2;
inline constexpr UINT MIIM_SUBMENU = 0x4;
inline constexpr UINT MIIM_DATA = 0x20;
inline constexpr UINT MIIM_STRING = 0x40;
inline constexpr UINT MIIM_FTYPE = 0x100;
struct MENUITEMINFO
{
    UINT cbSize = sizeof(MENUITEMINFO);
    UINT fMask = 0;  // which fields are valid
    UINT fType = 0;  // MF_OWNERDRAW, MF_SEPARATOR
    UINT fState = 0; // MF_DISABLED, MF_GRAYED, MF_CHECKED
    UINT wID = 0;
    HMENU hSubMenu = 0;
    ULONG_PTR dwItemData = 0; // an int32 in owner-drawn items
    WCHAR* dwTypeData = nullptr;
    UINT cch = 0; // size of the text buffer; afterwards the length of the text
};
BOOL SetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, const MENUITEMINFO* info);
BOOL GetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, MENUITEMINFO* info);

// --- Tables ---------------------------------------------------------------------------------------------------------

// The items of a submenu are inside of its own item.
struct MenuItem
{
    UiText text; // empty for a separator
    UINT id = 0;
    // The English name of the shortcut, such as "Ctrl+Z"; it is shown in the user's language.
    const WCHAR* key = nullptr;
    std::span<const MenuItem> items;
    UINT flags = 0;
};
HMENU BuildMenu(std::span<const MenuItem> items);
std::u16string MenuCaption(const UiText& text, const WCHAR* key);

// --- Showing --------------------------------------------------------------------------------------------------------

inline constexpr UINT TPM_LEFTBUTTON = 0;
inline constexpr UINT TPM_RIGHTBUTTON = 0x2;
inline constexpr UINT TPM_CENTERALIGN = 0x4;
inline constexpr UINT TPM_RIGHTALIGN = 0x8;
inline constexpr UINT TPM_VCENTERALIGN = 0x10;
inline constexpr UINT TPM_BOTTOMALIGN = 0x20;
// With an excluded rectangle: the menu is put above or below it, not beside it.
inline constexpr UINT TPM_VERTICAL = 0x40;
inline constexpr UINT TPM_NONOTIFY = 0x80;
inline constexpr UINT TPM_RETURNCMD = 0x100; // returns the chosen command instead of posting it

struct TPMPARAMS
{
    UINT cbSize = sizeof(TPMPARAMS);
    RECT rcExclude; // in screen coordinates
};
// Returns when the menu is closed. The chosen command is posted as WM_COMMAND, after WM_EXITMENULOOP.
BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS* exclude);
BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner, const RECT* exclude);
BOOL EndMenu();   // closes the open menu of this thread without a choice; may be called inside of its loop
HMENU OpenMenu(); // the innermost open menu of this thread; 0: none

BOOL GetMenuItemRect(HWND owner, HMENU menu, UINT position, RECT* screenRect); // only for open menus

// Called whenever the loop of an open menu would wait; `isNew` is set the first time. Tests use it to act as the user.
struct MenuStep
{
    enum Kind { Wait, Choose, Key, Close } kind = Wait;
    int value = 0; // Choose: position of the item in the innermost open menu, which may open a submenu; Key: the key
};
using MenuHook = std::function<MenuStep(HMENU menu, HWND owner, bool isNew)>;
MenuHook SetMenuHook(MenuHook hook); // returns the previous hook

// Results of WM_MENUCHAR: one of these in the high half, and the position in the low half.
inline constexpr UINT MNC_CLOSE = 1;
inline constexpr UINT MNC_EXECUTE = 2;
inline constexpr UINT MNC_SELECT = 3;

// --- Menus of windows -----------------------------------------------------------------------------------------------

HMENU GetMenu(HWND window);
BOOL SetMenu(HWND window, HMENU menu);
BOOL DrawMenuBar(HWND window);
HMENU GetSystemMenu(HWND window, BOOL revert);

} // namespace platform
