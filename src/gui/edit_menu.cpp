#include "gui/edit_menu.h"

#include "base/values/country_codes.h"

#include <array>

namespace client {

namespace {

using Captions = std::array<const char16_t*, 6>;
using Items = std::array<MenuItem, 8>;

constexpr Items MakeItems(const Captions& captions)
{
    return {{{captions[0], ID_EDIT_UNDO, {}, 0},
             {},
             {captions[1], ID_EDIT_CUT, {}, 0},
             {captions[2], ID_EDIT_COPY, {}, 0},
             {captions[3], ID_EDIT_PASTE, {}, 0},
             {captions[4], kEditDelete, {}, 0},
             {},
             {captions[5], ID_EDIT_SELECT_ALL, {}, 0}}};
}

constexpr Items kGerman =
    MakeItems({u"&Rückgängig", u"&Ausschneiden", u"&Kopieren", u"&Einfügen", u"&Löschen", u"Alles &markieren"});
constexpr Items kEnglish = MakeItems({u"&Undo", u"Cu&t", u"&Copy", u"&Paste", u"&Delete", u"Select &All"});
constexpr Items kFrench =
    MakeItems({u"&Annuler", u"Co&uper", u"&Copier", u"C&oller", u"&Supprimer", u"&Tout sélectionner"});
constexpr Items kItalian =
    MakeItems({u"&Annulla", u"&Taglia", u"&Copia", u"&Incolla", u"&Elimina", u"&Seleziona tutto"});
constexpr Items kSpanish =
    MakeItems({u"&Deshacer", u"Cor&tar", u"&Copiar", u"&Pegar", u"&Eliminar", u"&Seleccionar todo"});

} // namespace

std::span<const MenuItem> GetEditMenuItems(int32_t countryCode)
{
    constexpr uint16_t kFrance = 33, kItaly = 39;
    const auto country = static_cast<uint16_t>(countryCode);
    return IsGermanSpeakingCountry(country)    ? kGerman
           : IsSpanishSpeakingCountry(country) ? kSpanish
           : country == kFrance                ? kFrench
           : country == kItaly                 ? kItalian
                                               : kEnglish;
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

void ShowEditMenu(C_Gui_EditLineBase& edit, int32_t countryCode, const POINT& point)
{
    constexpr size_t kUndoAndSeparator = 2;
    C_Gui__BmpMenuItemList items;
    C_Gui__BmpMenu menu(items);
    menu.CreatePopupMenu();
    edit.SetFocus();
    AppendEditCommands(menu, edit, GetEditMenuItems(countryCode).subspan(edit.OffersUndo() ? 0 : kUndoAndSeparator));
    menu.Track(TPM_RIGHTBUTTON, point, &edit);
}

} // namespace client
