// Choosing a printer, and the progress of a print.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

// Holds the words for picking a printer, its paper and tray, the pages and the copies, and the
// messages when that fails. The five texts stand in the order English, German, French, Italian,
// Spanish. Some are format strings, whose placeholders have to be the same in each language,
// because one call with the same arguments serves them all.
inline constexpr UiText kPrint{u"Print", u"Drucken", u"Imprimer", u"Stampa", u"Imprimir"};
// Takes one integer: 3 gives "Page 3" in English and "Seite 3" in German.
inline constexpr UiText kNumberedPage{u"Page %d", u"Seite %d", u"Page %d", u"Pagina %d", u"Página %d"};
inline constexpr UiText kPrintIntoAFile{u"Print into a File", u"In eine Datei drucken", u"Imprimer dans un fichier",
                                        u"Stampa su file", u"Imprimir a un archivo"};
// From here to kCollate, each language marks a different letter in every text; a changed one has
// to stay unique.
inline constexpr UiText kPrinter{u"&Printer:", u"&Drucker:", u"&Imprimante :", u"&Stampante:", u"&Impresora:"};
inline constexpr UiText kIntoAFile{u"Into a &file", u"In eine D&atei", u"Dans un &fichier", u"Su &file",
                                   u"A un arc&hivo"};
inline constexpr UiText kPrinterPaper{u"Pap&er:", u"&Papier:", u"Pa&pier :", u"Ca&rta:", u"&Papel:"};
inline constexpr UiText kPrintPortrait{u"Portra&it", u"&Hochformat", u"P&ortrait", u"&Verticale", u"&Vertical"};
inline constexpr UiText kPrintLandscape{u"&Landscape", u"&Querformat", u"Pa&ysage", u"&Orizzontale", u"H&orizontal"};
inline constexpr UiText kTray{u"Tra&y:", u"S&chacht:", u"&Bac :", u"Cass&etto:", u"&Bandeja:"};
inline constexpr UiText kAllPages{u"&All pages", u"A&lle Seiten", u"&Toutes les pages", u"&Tutte le pagine",
                                  u"&Todas las páginas"};
inline constexpr UiText kPagesFrom{u"Pages f&rom", u"Seiten &von", u"Pages &de", u"Pagine &da", u"Páginas &de"};
// Completes kPagesFrom: with 2 and 5 the two read "Pages from 2 to 5", or "Seiten von 2 bis 5".
inline constexpr UiText kToPage{u"&to", u"&bis", u"&à", u"&a", u"&a"};
inline constexpr UiText kSelection{u"&Selection", u"&Markierung", u"&Sélection", u"Se&lezione", u"&Selección"};
inline constexpr UiText kCopies{u"&Copies:", u"&Exemplare:", u"&Copies :", u"&Copie:", u"&Copias:"};
inline constexpr UiText kCollate{u"C&ollate", u"&Sortieren", u"&Assembler", u"Fasc&icola", u"I&ntercalar"};
// Takes one string. The quotation marks belong to the text, as they differ by language, so the
// argument comes without any.
inline constexpr UiText kNotPrinted{u"Printing to \"%s\" failed.", u"Auf \"%s\" konnte nicht gedruckt werden.",
                                    u"L'impression sur « %s » a échoué.", u"La stampa su \"%s\" non è riuscita.",
                                    u"No se pudo imprimir en «%s»."};
inline constexpr UiText kNoSuchPrinter{u"There is no printer of this name.", u"Es gibt keinen Drucker dieses Namens.",
                                       u"Il n'y a pas d'imprimante de ce nom.",
                                       u"Non c'è nessuna stampante con questo nome.",
                                       u"No hay ninguna impresora con ese nombre."};

} // namespace client::texts
