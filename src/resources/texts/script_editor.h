// The editors for plain texts and scripts: menus and search dialogs.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

// Holds the words for moving between bookmarks, checking spelling, and searching and replacing in
// a text editor. The first group, up to kCheckSpelling, has no & and so sets no shortcut letters;
// in the dialog texts after it, an & marks the letter for the keyboard. The same action appears in
// several wordings, with dots, without them or with a shortcut, so a text has to be chosen by its
// place and not only by its meaning.
inline constexpr UiText kNextBookmark{u"Next Bookmark", u"Zum nächsten Bookmark", u"Signet suivant",
                                      u"Segnalibro successivo", u"Marcador siguiente"};
inline constexpr UiText kPreviousBookmark{u"Previous Bookmark", u"Zum vorherigen Bookmark", u"Signet précédent",
                                          u"Segnalibro precedente", u"Marcador anterior"};
inline constexpr UiText kHighlightBraces{u"Highlight braces", u"Klammern hervorheben",
                                         u"Mettre les parenthèses en évidence", u"Evidenzia parentesi",
                                         u"Resaltar paréntesis"};
inline constexpr UiText kSearchCommand{u"Search...", u"Suchen...", u"Chercher...", u"Cerca...", u"Buscar..."};
inline constexpr UiText kReplaceInScript{u"Replace...", u"Ersetzen...", u"Remplacer...", u"Sostituisci...",
                                         u"Reemplazar..."};
inline constexpr UiText kSearch{u"Search", u"Suchen", u"Chercher...", u"Cerca", u"Buscar"};
// Differs from kReplaceOne in more than the &: the French text ends in dots here and has none
// there.
inline constexpr UiText kReplaceInText{u"Replace", u"Ersetzen", u"Remplacer...", u"Sostituisci", u"Reemplazar"};
inline constexpr UiText kCheckSpelling{u"Spell check", u"Rechtschreibprüfung", u"Correcteur d'orthographe",
                                       u"Controllo ortografia", u"Revisión ortográfica"};

// The dialogs
inline constexpr UiText kSearchTitle{u"Search", u"Suchen", u"Rechercher", u"Cerca", u"Buscar"};
inline constexpr UiText kFindLabel{u"Find what:", u"Suchen nach:", u"Rechercher :", u"Trova:", u"Buscar:"};
inline constexpr UiText kReplaceLabel{u"Replace with:", u"Ersetzen durch:", u"Remplacer par :", u"Sostituisci con:",
                                      u"Reemplazar con:"};
inline constexpr UiText kWholeWord{u"Match &whole word only", u"&Nur ganzes Wort suchen", u"Mot &entier uniquement",
                                   u"Solo &parole intere", u"Solo palabras &completas"};
inline constexpr UiText kLetterCase{u"Match &case", u"Gro&ß-/Kleinschreibung", u"Respecter la &casse",
                                    u"&Maiuscole/minuscole", u"Coincidir &mayúsculas"};
inline constexpr UiText kDirection{u"Direction", u"Suchrichtung", u"Direction", u"Direzione", u"Dirección"};
// English, French, Italian and Spanish speak of up and down, German of backwards and forwards; in
// each case this is the direction towards the start of the text.
inline constexpr UiText kBackwards{u"&Up", u"&Rückwärts", u"&Haut", u"&Su", u"&Arriba"};
inline constexpr UiText kForwards{u"&Down", u"&Vorwärts", u"&Bas", u"&Giù", u"A&bajo"};
inline constexpr UiText kReplaceIn{u"Replace in", u"Ersetzen in", u"Remplacer dans", u"Sostituisci in",
                                   u"Reemplazar en"};
// This and kInWholeFile are the two answers to kReplaceIn. Their letters differ from each other
// and from those of kWholeWord and kLetterCase in every language.
inline constexpr UiText kInSelection{u"&Selection", u"Au&swahl", u"Sé&lection", u"S&elezione", u"Se&lección"};
inline constexpr UiText kInWholeFile{u"Wh&ole File", u"Ganze &Datei", u"&Fichier", u"&File intero", u"Arc&hivo"};
inline constexpr UiText kReplaceOne{u"&Replace", u"&Ersetzen", u"&Remplacer", u"&Sostituisci", u"&Reemplazar"};

} // namespace client::texts
