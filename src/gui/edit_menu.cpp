#include "gui/edit_menu.h"

#include "resources/texts/common.h"

namespace client {

namespace {

constexpr MenuItem kEditItems[] = {
    {texts::kUndo, ID_EDIT_UNDO},
    {},
    {texts::kCut, ID_EDIT_CUT},
    {texts::kCopy, ID_EDIT_COPY},
    {texts::kPaste, ID_EDIT_PASTE},
    {texts::kDelete, kEditDelete},
    {},
    {texts::kSelectAll, ID_EDIT_SELECT_ALL},
};

} // namespace

std::span<const MenuItem> GetEditMenuItems()
{
    return kEditItems;
}

void UpdateMenuStates(CMenu& menu, const C_Gui_EditLineBase& edit)
{
    const auto enable = [&menu](UINT command, bool on) { menu.EnableMenuItem(command, on ? MF_ENABLED : MF_GRAYED); };
    const bool isSecret = edit.IsPassword();
    enable(ID_EDIT_UNDO, edit.CanUndo());
    enable(ID_EDIT_CUT, !isSecret && edit.CanCut());
    enable(ID_EDIT_COPY, !isSecret && edit.CanCopy());
    enable(ID_EDIT_PASTE, edit.CanPaste());
    enable(kEditDelete, edit.CanDelete());
}

void AppendEditCommands(C_Gui__BmpMenuBase& menu, const C_Gui_EditLineBase& edit, std::span<const MenuItem> commands)
{
    const auto graphicOf = [](UINT command) {
        switch (command) {
        case ID_EDIT_CUT: return 19;
        case ID_EDIT_COPY: return 20;
        case ID_EDIT_PASTE: return 21;
        case kEditDelete: return 22;
        default: return 0;
        }
    };
    CMenu source;
    source.Attach(BuildMenu(commands));
    UpdateMenuStates(source, edit);
    ConvertToBitmapMenu(nullptr, graphicOf, source, menu);
}

void ShowEditMenu(C_Gui_EditLineBase& edit, const POINT& point)
{
    constexpr size_t kUndoAndSeparator = 2;
    C_Gui__BmpMenuItemList items;
    C_Gui__BmpMenu menu(items);
    menu.CreatePopupMenu();
    edit.SetFocus();
    AppendEditCommands(menu, edit, GetEditMenuItems().subspan(edit.OffersUndo() ? 0 : kUndoAndSeparator));
    menu.Track(TPM_RIGHTBUTTON, point, &edit);
}

} // namespace client
