// Dialogs and messages of the editors for rich text and web pages.
#pragma once

#include "resources/texts/paragraphs.h"

namespace client::texts {

inline constexpr UiText kNoMeasurement{u"This is not a valid measurement.", u"Das ist kein gültiges Maß.",
                                       u"Cette mesure n'est pas valide.", u"La misura non è valida.",
                                       u"La medida no es válida."};
inline constexpr UiText kNumberOutOfRange{
    u"The number must be between %d and %d.", u"Die Zahl muss zwischen %d und %d liegen.",
    u"Le nombre doit être compris entre %d et %d.", u"Il numero deve essere compreso tra %d e %d.",
    u"El número debe estar entre %d y %d."};
inline constexpr UiText kCentimetresOutOfRange{
    u"The measurement must be between %1 cm and %2 cm.", u"Das Maß muss zwischen %1 cm und %2 cm liegen.",
    u"La mesure doit être comprise entre %1 cm et %2 cm.", u"La misura deve essere compresa tra %1 cm e %2 cm.",
    u"La medida debe estar entre %1 cm y %2 cm."};
inline constexpr UiText kPointsOutOfRange{
    u"The measurement must be between %d pt and %d pt.", u"Das Maß muss zwischen %d pt und %d pt liegen.",
    u"La mesure doit être comprise entre %d pt et %d pt.", u"La misura deve essere compresa tra %d pt e %d pt.",
    u"La medida debe estar entre %d pt y %d pt."};
inline constexpr UiText kAutomatic{u"Automatic", u"Automatisch", u"Automatique", u"Automatico", u"Automático"};

inline constexpr UiText kGoToTitle{u"Go to", u"Gehe zu", u"Atteindre", u"Vai a", u"Ir a"};
inline constexpr UiText kDeleteTitle{u"Delete", u"Löschen", u"Supprimer", u"Elimina", u"Eliminar"};
inline constexpr UiText kDeleteStyleTitle{u"Delete Style", u"Formatvorlage löschen", u"Supprimer un style",
                                          u"Elimina stile", u"Eliminar estilo"};
inline constexpr UiText kAvailableFormats{u"&Available formats:", u"&Verfügbare Formate:", u"&Formats disponibles :",
                                          u"&Formati disponibili:", u"&Formatos disponibles:"};
inline constexpr UiText kDateAndTimeTitle{u"Date and Time", u"Datum und Uhrzeit", u"Date et heure", u"Data e ora",
                                          u"Fecha y hora"};
inline constexpr UiText kLanguageTitle{u"Language", u"Sprache", u"Langue", u"Lingua", u"Idioma"};
inline constexpr UiText kPasteAs{u"&As:", u"&Als:", u"&En tant que :", u"&Come:", u"&Como:"};
inline constexpr UiText kPasteContentsTitle{u"Paste Contents", u"Inhalte einfügen", u"Collage spécial",
                                            u"Incolla speciale", u"Pegado especial"};
inline constexpr UiText kTextLine{u"Line", u"Zeile", u"Ligne", u"Riga", u"Línea"};
inline constexpr UiText kPage{u"Page", u"Seite", u"Page", u"Pagina", u"Página"};
inline constexpr UiText kGoToLabel{u"Go t&o:", u"G&ehe zu:", u"&Atteindre :", u"&Vai a:", u"&Ir a:"};
inline constexpr UiText kNumberLabel{u"Input &Number:", u"&Nummer eingeben:", u"&Numéro :", u"&Numero:", u"&Número:"};
inline constexpr UiText kGoToChoice{u"&Go to", u"&Gehe zu", u"A&tteindre", u"V&ai a", u"I&r a"};
inline constexpr UiText kCloseTitle{u"Close", u"Schließen", u"Fermer", u"Chiudi", u"Cerrar"};

inline constexpr UiText kPlainNameLabel{u"Name:", u"Name:", u"Nom :", u"Nome:", u"Nombre:"};
inline constexpr UiText kDocument{u"Document:", u"Dokument:", u"Document :", u"Documento:", u"Documento:"};
inline constexpr UiText kText{u"&Text", u"&Text", u"&Texte", u"&Testo", u"&Texto"};
inline constexpr UiText kGraphic{u"&Graphic", u"&Grafik", u"&Image", u"I&mmagine", u"&Imagen"};
inline constexpr UiText kGraphicFiles{u"Graphic Files", u"Grafikdateien", u"Fichiers d'image", u"File grafici",
                                      u"Archivos gráficos"};
inline constexpr UiText kAllFiles{u"All Files", u"Alle Dateien", u"Tous les fichiers", u"Tutti i file",
                                  u"Todos los archivos"};
inline constexpr UiText kFontSize{u"Font Size", u"Schriftgröße", u"Taille", u"Dimensione", u"Tamaño"};
inline constexpr UiText kRelative{u"&Relative", u"&Relativ", u"&Relative", u"&Relativa", u"&Relativo"};
inline constexpr UiText kFontSizeTitle{u"Font Size", u"Schriftgröße", u"Taille de police", u"Dimensione carattere",
                                       u"Tamaño de fuente"};
inline constexpr UiText kFileTitle{u"File", u"Datei", u"Fichier", u"File", u"Archivo"};
inline constexpr UiText kToTheTop{u"&Top", u"&Oben", u"&Haut", u"&Alto", u"&Arriba"};
inline constexpr UiText kToTheMiddle{u"&Middle", u"&Mitte", u"&Milieu", u"&Centro", u"&Medio"};
inline constexpr UiText kToTheBottom{u"&Bottom", u"&Unten", u"&Bas", u"&Basso", u"A&bajo"};
inline constexpr UiText kInsertPicture{u"Insert Picture", u"Grafik einfügen", u"Insérer une image",
                                       u"Inserisci immagine", u"Insertar imagen"};
inline constexpr UiText kHeightPt{u"&Height (pt):", u"&Höhe (pt):", u"&Hauteur (pt) :", u"&Altezza (pt):",
                                  u"&Alto (pt):"};
inline constexpr UiText kFillColorLabel{u"&Color:", u"&Farbe:", u"&Couleur :", u"&Colore:", u"&Color:"};
inline constexpr UiText kHorizontalRuleTitle{u"Horizontal Rule", u"Horizontale Linie", u"Ligne horizontale",
                                             u"Linea orizzontale", u"Línea horizontal"};
inline constexpr UiText kDocumentTitle{u"Document", u"Dokument", u"Document", u"Documento", u"Documento"};
inline constexpr UiText kEditLink{u"Edit Link", u"Link bearbeiten", u"Modifier le lien", u"Modifica collegamento",
                                  u"Editar vínculo"};
inline constexpr UiText kInsertLink{u"Insert Link", u"Link einfügen", u"Insérer un lien", u"Inserisci collegamento",
                                    u"Insertar vínculo"};
inline constexpr UiText kInsertName{u"Insert Name", u"Namen einfügen", u"Insérer un nom", u"Inserisci nome",
                                    u"Insertar nombre"};

inline constexpr UiText kFormatPicture{u"Format Picture", u"Grafik formatieren", u"Format de l'image",
                                       u"Formato immagine", u"Formato de imagen"};
inline constexpr UiText kFormatTextBox{u"Format Text Box", u"Textfeld formatieren", u"Format de la zone de texte",
                                       u"Formato casella di testo", u"Formato de cuadro de texto"};
inline constexpr UiText kFormatAutoShape{u"Format AutoShape", u"Form formatieren", u"Format de la forme",
                                         u"Formato forma", u"Formato de autoforma"};
inline constexpr UiText kHeightCm{u"&Height (cm):", u"&Höhe (cm):", u"&Hauteur (cm) :", u"&Altezza (cm):",
                                  u"&Alto (cm):"};
inline constexpr UiText kWidthCm{u"Wi&dth (cm):", u"&Breite (cm):", u"&Largeur (cm) :", u"&Larghezza (cm):",
                                 u"A&ncho (cm):"};
inline constexpr UiText kLockAspectRatio{u"Lock &aspect ratio", u"&Seitenverhältnis beibehalten",
                                         u"Conserver les &proportions", u"&Mantieni proporzioni",
                                         u"&Mantener proporciones"};
inline constexpr UiText kFillTitle{u"Fill", u"Füllung", u"Remplissage", u"Riempimento", u"Relleno"};
inline constexpr UiText kTransparency{u"&Transparency", u"&Durchsichtig", u"&Transparent", u"&Trasparente",
                                      u"&Transparente"};
inline constexpr UiText kDrawnLine{u"Line", u"Linie", u"Ligne", u"Linea", u"Línea"};
inline constexpr UiText kLineColorLabel{u"C&olor:", u"F&arbe:", u"C&ouleur :", u"C&olore:", u"C&olor:"};
inline constexpr UiText kLineStyleLabel{u"&Style:", u"A&rt:", u"&Style :", u"&Stile:", u"&Estilo:"};
inline constexpr UiText kWeightPt{u"&Weight (pt):", u"Stär&ke (pt):", u"Ép&aisseur (pt) :", u"S&pessore (pt):",
                                  u"&Grosor (pt):"};
inline constexpr UiText kSizeTitle{u"Size", u"Größe", u"Taille", u"Dimensioni", u"Tamaño"};
inline constexpr UiText kZOrder{u"&Z-Order:", u"&Z-Folge:", u"Ordre &Z :", u"Ordine &Z:", u"Orden &Z:"};

inline constexpr UiText kReadError{u"Error while reading the file!", u"Fehler beim Lesen der Datei!",
                                   u"Erreur lors de la lecture du fichier !", u"Errore durante la lettura del file!",
                                   u"¡Error al leer el archivo!"};
inline constexpr UiText kNotSaved{u"The file could not be saved!", u"Die Datei konnte nicht gespeichert werden!",
                                  u"Le fichier n'a pas pu être enregistré !", u"Impossibile salvare il file!",
                                  u"¡No se pudo guardar el archivo!"};
inline constexpr UiText kSaveErrorTitle{u"Save Error", u"Fehler beim Speichern", u"Erreur d'enregistrement",
                                        u"Errore di salvataggio", u"Error al guardar"};
inline constexpr UiText kSearchFinished{u"Search finished.", u"Die Suche ist beendet.", u"Recherche terminée.",
                                        u"Ricerca terminata.", u"Búsqueda terminada."};
inline constexpr UiText kFormattedText{u"Formatted text", u"Formatierter Text", u"Texte mis en forme",
                                       u"Testo formattato", u"Texto con formato"};
inline constexpr UiText kUnformattedText{u"Unformatted text", u"Unformatierter Text", u"Texte sans mise en forme",
                                         u"Testo non formattato", u"Texto sin formato"};
inline constexpr UiText kPictureTitle{u"Picture", u"Grafik", u"Image", u"Immagine", u"Imagen"};

} // namespace client::texts
