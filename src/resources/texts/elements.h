// Texts of elements for which the server sends none.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

// Fixed texts for elements and the web pages they show, held as constants that are ready at
// compile time. The wordings stand in the order English, German, French, Italian, Spanish, and
// only that position tells the languages apart. A new text therefore needs its five literals in
// the same order. Being inline, a constant is one shared object however many sources include the
// header.
inline constexpr UiText kBrowse{u"Browse", u"Durchsuchen", u"Parcourir", u"Sfoglia", u"Examinar"};
inline constexpr UiText kClickSymbol{u"Click symbol for explanation!", u"Für Erklärung Symbol anklicken!",
                                     u"Cliquez sur le symbole pour une explication !",
                                     u"Fate clic sul simbolo per una spiegazione!",
                                     u"¡Haga clic en el símbolo para ver la explicación!"};

// Web pages
inline constexpr UiText kWebPage{u"Web page", u"Webseite", u"Page web", u"Pagina web",
                                 u"Página web"}; // followed by the page's server
inline constexpr UiText kNoMorePageBoxes{
    u"Show no more messages of this page", u"Keine weiteren Meldungen dieser Seite anzeigen",
    u"Ne plus afficher de messages de cette page", u"Non mostrare altri messaggi di questa pagina",
    u"No mostrar más mensajes de esta página"};
inline constexpr UiText kPageEnded{u"The web page has ended unexpectedly.", u"Die Webseite wurde unerwartet beendet.",
                                   u"La page web s'est arrêtée de façon inattendue.",
                                   u"La pagina web si è chiusa in modo imprevisto.",
                                   u"La página web se cerró inesperadamente."};
// Belongs directly after kPageEnded: "it" and the pronouns in the other languages refer to the web
// page named there, and "sie", "mostrarla" agree in gender with "Webseite" and "pagina". Neither
// text carries a space at the joint, so code that puts both on one line must add it.
inline constexpr UiText kShowPageAgain{u"Click here to show it again.", u"Klicken Sie hier, um sie wieder zu zeigen.",
                                       u"Cliquez ici pour l'afficher de nouveau.",
                                       u"Fate clic qui per mostrarla di nuovo.",
                                       u"Haga clic aquí para volver a mostrarla."};
inline constexpr UiText kNoBrowser{
    u"The web browser control could not be created!", u"Der Webbrowser konnte nicht gestartet werden!",
    u"Le navigateur web n'a pas pu être créé !", u"Non è stato possibile creare il browser web!",
    u"¡No se pudo crear el navegador web!"};
inline constexpr UiText kPageNotRead{u"File read error", u"Fehler beim Lesen der Datei",
                                     u"Erreur de lecture du fichier", u"Errore di lettura del file",
                                     u"Error al leer el archivo"};
// Separate from kPageNotRead so that a missing file can be told from one that exists but fails
// while being read.
inline constexpr UiText kPageNotFound{u"File not found!", u"Datei nicht gefunden!", u"Fichier introuvable !",
                                      u"File non trovato!", u"¡No se encuentra el archivo!"};

} // namespace client::texts
