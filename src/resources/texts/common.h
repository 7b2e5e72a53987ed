// The basis of all texts for the user, and those that all subjects share. README.md tells how to add one.
#pragma once

#include "base/client.h"

#include "platform/dialog/dialog_texts.h"

namespace client::texts {

using namespace platform::texts; // words of buttons and of the dialogs for files, colours and fonts

inline constexpr UiText kProgramName{u"Quarn.DeskFront"};

// The edit menu. The tables of the menus add the keys.
inline constexpr UiText kUndo{u"&Undo", u"&Rückgängig", u"&Annuler", u"&Annulla", u"&Deshacer"};
inline constexpr UiText kRedo{u"&Redo", u"&Wiederherstellen", u"&Rétablir", u"&Ripeti", u"&Rehacer"};
inline constexpr UiText kCut{u"Cu&t", u"&Ausschneiden", u"Co&uper", u"&Taglia", u"Cor&tar"};
inline constexpr UiText kCopy{u"&Copy", u"&Kopieren", u"&Copier", u"&Copia", u"&Copiar"};
inline constexpr UiText kPaste{u"&Paste", u"&Einfügen", u"C&oller", u"&Incolla", u"&Pegar"};
inline constexpr UiText kDelete{u"&Delete", u"&Löschen", u"&Supprimer", u"Canc&ella", u"&Borrar"};
inline constexpr UiText kSelectAll{u"Select A&ll", u"Alles &markieren", u"Sélectionner &tout", u"&Seleziona tutto",
                                   u"&Seleccionar todo"};

} // namespace client::texts
