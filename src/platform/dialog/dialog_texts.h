// Texts of the buttons and dialogs that every program needs. Programs use them, too, so that each text exists only
// once. The languages are English, German, French, Italian and Spanish. "&" stands before the letter that selects a
// control.
#pragma once

#include "platform/system/ui_text.h"

namespace platform::texts {

inline constexpr UiText kOk{u"OK"};
inline constexpr UiText kCancel{u"Cancel", u"Abbrechen", u"Annuler", u"Annulla", u"Cancelar"};

// Message boxes
inline constexpr UiText kAbort{u"&Abort", u"&Abbrechen", u"&Abandonner", u"&Interrompi", u"&Anular"};
inline constexpr UiText kRetry{u"&Retry", u"&Wiederholen", u"&Réessayer", u"&Riprova", u"&Reintentar"};
inline constexpr UiText kIgnore{u"&Ignore", u"&Ignorieren", u"&Ignorer", u"I&gnora", u"&Omitir"};
inline constexpr UiText kYes{u"&Yes", u"&Ja", u"&Oui", u"&Sì", u"&Sí"};
inline constexpr UiText kNo{u"&No", u"&Nein", u"&Non", u"&No", u"&No"};

// Files
inline constexpr UiText kOpen{u"Open", u"Öffnen", u"Ouvrir", u"Apri", u"Abrir"};
inline constexpr UiText kSaveAs{u"Save As", u"Speichern unter", u"Enregistrer sous", u"Salva con nome",
                                u"Guardar como"};
inline constexpr UiText kChooseFolder{u"Choose Folder", u"Ordner auswählen", u"Choisir un dossier", u"Scegli cartella",
                                      u"Elegir carpeta"};
inline constexpr UiText kAskToReplaceFile{
    u" already exists.\nDo you want to replace it?", u" existiert bereits.\nMöchten Sie die Datei ersetzen?",
    u" existe déjà.\nVoulez-vous le remplacer ?", u" esiste già.\nSostituirlo?", u" ya existe.\n¿Desea reemplazarlo?"};
inline constexpr UiText kFileIsMissing{u"\nThere is no such file.", u"\nDiese Datei gibt es nicht.",
                                       u"\nCe fichier n'existe pas.", u"\nQuesto file non esiste.",
                                       u"\nEste archivo no existe."};
inline constexpr UiText kFolderIsMissing{u"\nThere is no such folder.", u"\nDiesen Ordner gibt es nicht.",
                                         u"\nCe dossier n'existe pas.", u"\nQuesta cartella non esiste.",
                                         u"\nEsta carpeta no existe."};
inline constexpr UiText kHome{u"Home", u"Persönlicher Ordner", u"Dossier personnel", u"Home", u"Carpeta personal"};
inline constexpr UiText kComputer{u"Computer", u"Rechner", u"Ordinateur", u"Computer", u"Equipo"};
inline constexpr UiText kFolderUp{u"&Up", u"&Hoch", u"&Haut", u"&Su", u"&Arriba"};
inline constexpr UiText kNameLabel{u"&Name:", u"&Name:", u"&Nom :", u"&Nome:", u"&Nombre:"};
inline constexpr UiText kTypeLabel{u"&Type:", u"&Typ:", u"&Type :", u"&Tipo:", u"&Tipo:"};

// Colours
inline constexpr UiText kRed{u"&Red:", u"&Rot:", u"&Rouge :", u"&Rosso:", u"&Rojo:"};
inline constexpr UiText kGreen{u"&Green:", u"&Grün:", u"&Vert :", u"&Verde:", u"&Verde:"};
inline constexpr UiText kBlue{u"&Blue:", u"&Blau:", u"&Bleu :", u"&Blu:", u"&Azul:"};
inline constexpr UiText kColour{u"Colour", u"Farbe", u"Couleur", u"Colore", u"Color"};

// Fonts
inline constexpr UiText kFontLabel{u"&Font:", u"&Schriftart:", u"&Police :", u"&Carattere:", u"&Fuente:"};
inline constexpr UiText kStyleLabel{u"S&tyle:", u"S&chnitt:", u"S&tyle :", u"S&tile:", u"Es&tilo:"};
inline constexpr UiText kSizeLabel{u"Si&ze:", u"&Grad:", u"T&aille :", u"&Punti:", u"Ta&maño:"};
inline constexpr UiText kUnderline{u"&Underline", u"&Unterstrichen", u"&Souligné", u"&Sottolineato", u"S&ubrayado"};
inline constexpr UiText kStrikeout{u"Stri&keout", u"&Durchgestrichen", u"&Barré", u"&Barrato", u"T&achado"};
inline constexpr UiText kFontColour{u"&Colour...", u"&Farbe...", u"&Couleur...", u"C&olore...", u"&Color..."};
inline constexpr UiText kRegular{u"Regular", u"Standard", u"Normal", u"Normale", u"Normal"};
inline constexpr UiText kItalic{u"Italic", u"Kursiv", u"Italique", u"Corsivo", u"Cursiva"};
inline constexpr UiText kBold{u"Bold", u"Fett", u"Gras", u"Grassetto", u"Negrita"};
inline constexpr UiText kBoldItalic{u"Bold Italic", u"Fett Kursiv", u"Gras italique", u"Grassetto corsivo",
                                    u"Negrita cursiva"};
inline constexpr UiText kFont{u"Font", u"Schriftart", u"Police", u"Carattere", u"Fuente"};

// Search
inline constexpr UiText kFindWhat{u"Fi&nd what:", u"Suchen &nach:", u"Re&chercher :", u"Tro&va:", u"&Buscar:"};
inline constexpr UiText kFindNext{u"&Find Next", u"&Weitersuchen", u"&Suivant", u"&Trova successivo",
                                  u"Buscar &siguiente"};
inline constexpr UiText kMatchWholeWordOnly{u"Match &whole word only", u"Nur &ganzes Wort", u"Mot &entier",
                                            u"Solo &parole intere", u"Sólo palabras &completas"};
inline constexpr UiText kMatchCase{u"Match &case", u"Groß-/&Kleinschreibung", u"Respecter la c&asse",
                                   u"&Maiuscole/minuscole", u"Coincidir &mayúsculas"};
inline constexpr UiText kUpwards{u"&Up", u"&Aufwärts", u"&Haut", u"&Su", u"&Arriba"};
inline constexpr UiText kDownwards{u"&Down", u"A&bwärts", u"&Bas", u"&Giù", u"Aba&jo"};
inline constexpr UiText kReplaceWith{u"Re&place:", u"&Ersetzen:", u"Rem&placer :", u"Sostitu&isci:", u"Reem&plazar:"};
inline constexpr UiText kReplaceNow{u"&Replace", u"E&rsetzen", u"&Remplacer", u"&Sostituisci", u"&Reemplazar"};
inline constexpr UiText kReplaceAll{u"Replace &All", u"&Alle ersetzen", u"Remplacer &tout", u"Sostituisci t&utto",
                                    u"Reemplazar &todo"};
inline constexpr UiText kFind{u"Find", u"Suchen", u"Rechercher", u"Trova", u"Buscar"};
inline constexpr UiText kReplace{u"Replace", u"Ersetzen", u"Remplacer", u"Sostituisci", u"Reemplazar"};

} // namespace platform::texts
