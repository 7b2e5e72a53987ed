#include "gui/edit_menu.h"

#include <algorithm>

namespace client {

namespace {

constexpr MenuItem kSeparator{};
constexpr MenuItem kGerman[] = {
    {u"&R\u00FCckg\u00E4ngig", ID_EDIT_UNDO, {}, 0},
    kSeparator,
    {u"&Ausschneiden", ID_EDIT_CUT, {}, 0},
    {u"&Kopieren", ID_EDIT_COPY, {}, 0},
    {u"&Einf\u00FCgen", ID_EDIT_PASTE, {}, 0},
    {u"&L\u00F6schen", kEditDelete, {}, 0},
    kSeparator,
    {u"Alles &markieren", ID_EDIT_SELECT_ALL, {}, 0},
};
constexpr MenuItem kFrench[] = {
    {u"&Annuler", ID_EDIT_UNDO, {}, 0},
    kSeparator,
    {u"Co&uper", ID_EDIT_CUT, {}, 0},
    {u"&Copier", ID_EDIT_COPY, {}, 0},
    {u"C&oller", ID_EDIT_PASTE, {}, 0},
    {u"&Supprimer", kEditDelete, {}, 0},
    kSeparator,
    {u"&Tout s\u00E9lectionner", ID_EDIT_SELECT_ALL, {}, 0},
};
constexpr MenuItem kEnglish[] = {
    {u"&Undo", ID_EDIT_UNDO, {}, 0},
    kSeparator,
    {u"Cu&t", ID_EDIT_CUT, {}, 0},
    {u"&Copy", ID_EDIT_COPY, {}, 0},
    {u"&Paste", ID_EDIT_PASTE, {}, 0},
    {u"&Delete", kEditDelete, {}, 0},
    kSeparator,
    {u"Select &All", ID_EDIT_SELECT_ALL, {}, 0},
};

} // namespace

std::span<const MenuItem> GetEditMenuItems(int32_t countryCode)
{
    static constexpr int32_t kGermanSpeaking[] = {49, 41, 43, 352};
    constexpr int32_t kFrance = 33;
    if (std::ranges::find(kGermanSpeaking, countryCode) != std::end(kGermanSpeaking))
        return kGerman;
    return countryCode == kFrance ? std::span<const MenuItem>(kFrench) : kEnglish;
}

void UpdateEditMenuStates(CMenu& menu, const C_Gui_EditLineBase& edit)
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
    UpdateEditMenuStates(source, edit);
    ConvertToBitmapMenu(nullptr, graphicOf, source, menu);
}

void ShowEditMenu(C_Gui_EditLineBase& edit, int32_t countryCode, const POINT& point)
{
    constexpr size_t kUndoAndSeparator = 2; // only other menus offer them
    C_Gui__BmpMenuItemList items;
    C_Gui__BmpMenu menu(items);
    menu.CreatePopupMenu();
    edit.SetFocus();
    AppendEditCommands(menu, edit, GetEditMenuItems(countryCode).subspan(kUndoAndSeparator));
    menu.Track(TPM_RIGHTBUTTON, point, &edit);
}

} // namespace client
