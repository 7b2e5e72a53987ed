// Menus: tables of items, and the loop that lets the user choose from them.
//
// While a menu is open, timers run, windows paint and posted messages arrive. Each open menu is a window of class
// "#32768"; a program can put its own procedure before the built-in one by registering that name.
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
inline constexpr UINT MF_DEFAULT = 0x1000;
inline constexpr UINT MF_SYSMENU = 0x2000;
inline constexpr UINT MF_MOUSESELECT = 0x8000; // in WM_MENUSELECT

HMENU CreateMenu();
HMENU CreatePopupMenu();
BOOL DestroyMenu(HMENU menu); // with all its submenus
BOOL IsMenu(HMENU menu);

// With MF_POPUP the id is the submenu. With MF_OWNERDRAW the text is the item's data.
BOOL AppendMenu(HMENU menu, UINT flags, ULONG_PTR id, const WCHAR* text);
BOOL InsertMenu(HMENU menu, UINT before, UINT flags, ULONG_PTR id, const WCHAR* text);
BOOL ModifyMenu(HMENU menu, UINT item, UINT flags, ULONG_PTR id, const WCHAR* text);
BOOL RemoveMenu(HMENU menu, UINT item, UINT flags); // a submenu lives on
BOOL DeleteMenu(HMENU menu, UINT item, UINT flags);

// -1 when there is no such item; of a submenu GetMenuItemID also answers -1.
int GetMenuItemCount(HMENU menu);
UINT GetMenuItemID(HMENU menu, int position);
UINT GetMenuState(HMENU menu, UINT item, UINT flags); // of a submenu: its item count in the high byte
int GetMenuString(HMENU menu, UINT item, WCHAR* text, int size, UINT flags);
std::u16string MenuText(HMENU menu, UINT item, UINT flags);
HMENU GetSubMenu(HMENU menu, int position);
UINT EnableMenuItem(HMENU menu, UINT item, UINT flags); // the former state, -1 for no such item
UINT CheckMenuItem(HMENU menu, UINT item, UINT flags);
BOOL SetMenuDefaultItem(HMENU menu, UINT item, UINT byPosition);

inline constexpr UINT MIIM_STATE = 0x1;
inline constexpr UINT MIIM_ID = 0x2;
inline constexpr UINT MIIM_SUBMENU = 0x4;
inline constexpr UINT MIIM_DATA = 0x20;
inline constexpr UINT MIIM_STRING = 0x40;
inline constexpr UINT MIIM_FTYPE = 0x100;
struct MENUITEMINFO
{
    UINT cbSize = sizeof(MENUITEMINFO);
    UINT fMask = 0;  // which fields count
    UINT fType = 0;  // MF_OWNERDRAW, MF_SEPARATOR
    UINT fState = 0; // MF_DISABLED, MF_GRAYED, MF_CHECKED, MF_DEFAULT
    UINT wID = 0;
    HMENU hSubMenu = 0;
    ULONG_PTR dwItemData = 0; // an int32 in owner-drawn items
    WCHAR* dwTypeData = nullptr;
    UINT cch = 0; // room for the text; afterwards its length
};
BOOL SetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, const MENUITEMINFO* info);
BOOL GetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, MENUITEMINFO* info);

// --- Resources ------------------------------------------------------------------------------------------------------

// The record of ResourceKind::Menu is a MenuResource. Its items are the entries of a menu with its submenus inside.
struct MenuItem
{
    UiText text; // none: a separator
    UINT id = 0;
    const WCHAR* key = nullptr; // in English, such as "Ctrl+Z"; it is shown as keyboards name it
    std::span<const MenuItem> items;
    UINT flags = 0;
};
struct MenuResource
{
    std::span<const MenuItem> items;
};
HMENU LoadMenu(HINSTANCE instance, UINT id);
HMENU BuildMenu(std::span<const MenuItem> items);
std::u16string MenuCaption(const UiText& text, const WCHAR* key);

// --- Showing --------------------------------------------------------------------------------------------------------

inline constexpr UINT TPM_LEFTBUTTON = 0;
inline constexpr UINT TPM_LEFTALIGN = 0;
inline constexpr UINT TPM_TOPALIGN = 0;
inline constexpr UINT TPM_RIGHTBUTTON = 0x2;
inline constexpr UINT TPM_CENTERALIGN = 0x4;
inline constexpr UINT TPM_RIGHTALIGN = 0x8;
inline constexpr UINT TPM_VCENTERALIGN = 0x10;
inline constexpr UINT TPM_BOTTOMALIGN = 0x20;
inline constexpr UINT TPM_VERTICAL = 0x40; // with an excluded rectangle: rather above or below it than beside it
inline constexpr UINT TPM_NONOTIFY = 0x80;
inline constexpr UINT TPM_RETURNCMD = 0x100; // the choice is the answer, and nothing is posted

struct TPMPARAMS
{
    UINT cbSize = sizeof(TPMPARAMS);
    RECT rcExclude; // on the screen
};
// Returns when the menu is closed. The command comes as a posted WM_COMMAND, after WM_EXITMENULOOP.
BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS* exclude);
BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner, const RECT* exclude);
BOOL EndMenu();   // closes the thread's open menu without a choice, also from inside its loop
HMENU OpenMenu(); // the menu that the thread shows now, the innermost one; 0 for none

BOOL GetMenuItemRect(HWND owner, HMENU menu, UINT position, RECT* screenRect); // of a menu that is open

// Asked whenever an open menu has nothing to do but wait; `isNew` the first time. Tests play the user here.
struct MenuStep
{
    enum Kind { Wait, Choose, Key, Close } kind = Wait;
    int value = 0; // the position to choose in the innermost open menu, which may open a submenu; or the key
};
using MenuHook = std::function<MenuStep(HMENU menu, HWND owner, bool isNew)>;
MenuHook SetMenuHook(MenuHook hook); // answers the former one

// Answers of WM_MENUCHAR: this in the high half and the position below.
inline constexpr UINT MNC_IGNORE = 0;
inline constexpr UINT MNC_CLOSE = 1;
inline constexpr UINT MNC_EXECUTE = 2;
inline constexpr UINT MNC_SELECT = 3;
inline constexpr UINT MN_DBLCLK = 0x1F1; // to the menu's window: item position, 0

// --- Menus of windows -----------------------------------------------------------------------------------------------

HMENU GetMenu(HWND window);
BOOL SetMenu(HWND window, HMENU menu);
BOOL DrawMenuBar(HWND window);
HMENU GetSystemMenu(HWND window, BOOL revert);

} // namespace platform
