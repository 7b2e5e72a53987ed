// The menus of a form's own window: the row below the caption, those of toolbar buttons, and that of the tray icon.
// Some servers decide only when a menu is about to open what is in it.

#include "forms/windows/frame_form.h"

#include "base/records/buffer.h"
#include "comm/commands.h"

namespace client {

void C_Fe_Maske::OnMenuChanged()
{
    if (m_hWnd) {
        SetMenu(m_hWnd, 0);
        SetMenu(m_hWnd, BuildWindowMenu());
    }
    OpenPendingMenu();
}

void C_Fe_Maske::OpenWhenComplete(std::function<void()> open)
{
    if (HasMenuFlag())
        open();
    else if (BeginEvent(COM_FullEvaluateFormMenu))
        mPendingMenu = std::move(open);
}

// The answer is still being read; a menu waits until that is done.
void C_Fe_Maske::OpenPendingMenu()
{
    if (mPendingMenu)
        PostMessage(kOpenMenuMessage);
}

void C_Fe_Maske::OnSysCommand(UINT id, LPARAM lParam)
{
    constexpr UINT kCommandBits = 0xFFF0;
    const UINT command = id & kCommandBits;
    const bool byKey = command == SC_KEYMENU && lParam != VK_SPACE; // the space bar opens the system menu
    const bool byMouse = command == SC_MOUSEMENU && (id & ~kCommandBits) == HTMENU;
    if (command == SC_MOUSEMENU || command == SC_KEYMENU)
        UpdateSystemMenu();
    if ((byKey || byMouse) && GetMenu(m_hWnd))
        OpenWhenComplete([this, id, lParam] { platform::DefWindowProc(m_hWnd, WM_SYSCOMMAND, id, lParam); });
    else
        C_DeskfrontFrameWnd::OnSysCommand(id, lParam);
    if (command == SC_MINIMIZE || command == SC_MAXIMIZE || command == SC_RESTORE)
        ReportPlace();
    RunDebugCommand(id);
}

void C_Fe_Maske::ShowToolbarMenu(int32_t item, const RECT& button)
{
    const C_Client__MenuItemV700* source = FindItem(item + kFirstMenuCommand);
    if (!source || source->Has(C_Client__MenuItemV700::kDisabled))
        return;
    OpenWhenComplete([this, item, button] { C_Fe_FormBase::ShowToolbarMenu(item, button); });
}

void C_Fe_Maske::ShowTrayMenu()
{
    // The menus of the menu bar, below each other.
    const CMenu row(GetMenu(m_hWnd));
    CMenu menu;
    menu.CreatePopupMenu();
    for (int i = 0; i < row.GetMenuItemCount(); ++i) {
        const auto position = static_cast<UINT>(i);
        const HMENU below = row.GetSubMenu(i);
        const UINT state =
            row.GetMenuState(position, MF_BYPOSITION) & (MF_GRAYED | MF_DISABLED | MF_CHECKED | MF_SEPARATOR);
        menu.AppendMenu(below ? (state & ~MF_SEPARATOR) | MF_POPUP : state, below ? below : row.GetMenuItemID(i),
                        row.GetMenuString(position, MF_BYPOSITION).c_str());
    }
    POINT cursor;
    GetCursorPos(&cursor);
    menu.TrackPopupMenu(TPM_RIGHTBUTTON, cursor.x, cursor.y, this);
    while (menu.GetMenuItemCount() > 0)
        menu.RemoveMenu(0, MF_BYPOSITION);
}

} // namespace client
