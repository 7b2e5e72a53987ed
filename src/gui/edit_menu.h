// The menu that an edit line opens with the right mouse button: undo, clipboard, select all.
#pragma once

#include "gui/bitmap_menu.h"
#include "gui/edit_line.h"

namespace client {

enum EditCommand : UINT {
    kEditDelete = 309, // the others are the platform's ID_EDIT_ commands
};

std::span<const MenuItem> GetEditMenuItems();
// Enables the commands that the control can carry out now.
void UpdateMenuStates(CMenu& menu, const C_Gui_EditLineBase& edit);
// Appends the commands with their pictures to a menu.
void AppendEditCommands(C_Gui__BmpMenuBase& menu, const C_Gui_EditLineBase& edit, std::span<const MenuItem> commands);
// Opens the menu at a point of the screen; the control gets the chosen command.
void ShowEditMenu(C_Gui_EditLineBase& edit, const POINT& point);

// An edit line that opens this menu, and allows what its state allows.
template <class T_EditLine> class WithEditMenu : public T_EditLine
{
public:
    bool CanCut() const override { return !this->IsLocked() && CanCopy(); }
    bool CanCopy() const override { return !this->GetSelection().IsEmpty(); }
    bool CanPaste() const override { return !this->IsLocked() && IsClipboardFormatAvailable(CF_UNICODETEXT); }
    bool CanDelete() const override { return CanCut(); }

    void OnContextMenu(CWnd*, CPoint point) override { ShowEditMenu(*this, point); }
};

} // namespace client
