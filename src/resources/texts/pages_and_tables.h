// Pages and tables in rich text: dialogs, headers and footers.
#pragma once

#include "resources/texts/paragraphs.h"

namespace client::texts {

// Labels, choices and titles for setting up pages, columns, tables, borders, headers and footers.
// An '&' marks the next letter as the access key of a control, so it is chosen per language, and
// labels shown together need different letters. Units are written into the labels, and a number
// shown beside one must already be in that unit. This first text has a numbered placeholder, %1,
// which printf-style formatting would not fill. Its limit applies to the sum of the margins: with
// 20 cm allowed, 12 and 9 are too much, though each alone would fit.
inline constexpr UiText kMarginsTooWide{
    u"The margins leave no room for text. Together they may have %1 cm.",
    u"Die Ränder lassen keinen Platz für Text. Zusammen dürfen sie %1 cm haben.",
    u"Les marges ne laissent pas de place au texte. Ensemble, elles peuvent mesurer %1 cm.",
    u"I margini non lasciano spazio al testo. Insieme possono misurare %1 cm.",
    u"Los márgenes no dejan sitio para el texto. Juntos pueden medir %1 cm."};
// From here to kLetterTransverse come names of paper sizes. They follow the order of the Windows
// DMPAPER constants but leave gaps: after envelope C65 comes B5, with no B4 between. A position in
// this list therefore cannot be used as a paper code; each name has to be tied to its constant
// explicitly. The texts are for display only and carry no dimensions that code could calculate
// with.
inline constexpr UiText kPaper10x14{u"10x14 inch", u"10x14 Zoll", u"10x14 pouces", u"10x14 pollici", u"10x14 pulgadas"};
inline constexpr UiText kEnvelope9{u"Envelope #9", u"Umschlag #9", u"Enveloppe nº 9", u"Busta n. 9", u"Sobre n.º 9"};
inline constexpr UiText kEnvelope10{u"Envelope #10", u"Umschlag #10", u"Enveloppe nº 10", u"Busta n. 10",
                                    u"Sobre n.º 10"};
inline constexpr UiText kEnvelope11{u"Envelope #11", u"Umschlag #11", u"Enveloppe nº 11", u"Busta n. 11",
                                    u"Sobre n.º 11"};
inline constexpr UiText kEnvelope12{u"Envelope #12", u"Umschlag #12", u"Enveloppe nº 12", u"Busta n. 12",
                                    u"Sobre n.º 12"};
inline constexpr UiText kEnvelope14{u"Envelope #14", u"Umschlag #14", u"Enveloppe nº 14", u"Busta n. 14",
                                    u"Sobre n.º 14"};
inline constexpr UiText kCSizeSheet{u"C size sheet", u"Blatt C", u"Feuille C", u"Foglio C", u"Hoja C"};
inline constexpr UiText kDSizeSheet{u"D size sheet", u"Blatt D", u"Feuille D", u"Foglio D", u"Hoja D"};
inline constexpr UiText kESizeSheet{u"E size sheet", u"Blatt E", u"Feuille E", u"Foglio E", u"Hoja E"};
inline constexpr UiText kEnvelopeDL{u"Envelope DL", u"Umschlag DL", u"Enveloppe DL", u"Busta DL", u"Sobre DL"};
inline constexpr UiText kEnvelopeC5{u"Envelope C5", u"Umschlag C5", u"Enveloppe C5", u"Busta C5", u"Sobre C5"};
inline constexpr UiText kEnvelopeC3{u"Envelope C3", u"Umschlag C3", u"Enveloppe C3", u"Busta C3", u"Sobre C3"};
inline constexpr UiText kEnvelopeC4{u"Envelope C4", u"Umschlag C4", u"Enveloppe C4", u"Busta C4", u"Sobre C4"};
inline constexpr UiText kEnvelopeC6{u"Envelope C6", u"Umschlag C6", u"Enveloppe C6", u"Busta C6", u"Sobre C6"};
inline constexpr UiText kEnvelopeC65{u"Envelope C65", u"Umschlag C65", u"Enveloppe C65", u"Busta C65", u"Sobre C65"};
inline constexpr UiText kEnvelopeB5{u"Envelope B5", u"Umschlag B5", u"Enveloppe B5", u"Busta B5", u"Sobre B5"};
inline constexpr UiText kEnvelopeB6{u"Envelope B6", u"Umschlag B6", u"Enveloppe B6", u"Busta B6", u"Sobre B6"};
inline constexpr UiText kEnvelopeItaly{u"Envelope Italy", u"Umschlag Italien", u"Enveloppe Italie", u"Busta Italia",
                                       u"Sobre Italia"};
inline constexpr UiText kEnvelopeMonarch{u"Envelope Monarch", u"Umschlag Monarch", u"Enveloppe Monarch",
                                         u"Busta Monarch", u"Sobre Monarch"};
inline constexpr UiText kEnvelopePersonal{u"Envelope Personal", u"Umschlag Personal", u"Enveloppe personnelle",
                                          u"Busta personale", u"Sobre personal"};
inline constexpr UiText kUSStdFanfold{u"US Std Fanfold", u"US Std Endlos", u"US Std en continu", u"US Std continuo",
                                      u"US Std continuo"};
inline constexpr UiText kGermanStdFanfold{u"German Std Fanfold", u"Deutsch Std Endlos", u"Allemand Std en continu",
                                          u"Tedesco Std continuo", u"Alemán Std continuo"};
inline constexpr UiText kJapanesePostcard{u"Japanese Postcard", u"Japanische Postkarte", u"Carte postale japonaise",
                                          u"Cartolina giapponese", u"Postal japonesa"};
inline constexpr UiText kPaper9x11{u"9x11 inch", u"9x11 Zoll", u"9x11 pouces", u"9x11 pollici", u"9x11 pulgadas"};
inline constexpr UiText kPaper10x11{u"10x11 inch", u"10x11 Zoll", u"10x11 pouces", u"10x11 pollici", u"10x11 pulgadas"};
inline constexpr UiText kPaper15x11{u"15x11 inch", u"15x11 Zoll", u"15x11 pouces", u"15x11 pollici", u"15x11 pulgadas"};
inline constexpr UiText kEnvelopeInvite{u"Envelope Invite", u"Umschlag Einladung", u"Enveloppe invitation",
                                        u"Busta invito", u"Sobre invitación"};
inline constexpr UiText kLetterTransverse{u"Letter Transverse", u"Letter quer", u"Letter horizontal",
                                          u"Letter trasversale", u"Letter transversal"};
inline constexpr UiText kMarginsCm{u"Margins (cm)", u"Ränder (cm)", u"Marges (cm)", u"Margini (cm)", u"Márgenes (cm)"};
inline constexpr UiText kTop{u"&Top:", u"&Oben:", u"&Haut :", u"&Superiore:", u"&Superior:"};
inline constexpr UiText kBottom{u"&Bottom:", u"&Unten:", u"&Bas :", u"&Inferiore:", u"&Inferior:"};
inline constexpr UiText kLeftLabel{u"&Left:", u"&Links:", u"&Gauche :", u"Si&nistro:", u"I&zquierdo:"};
inline constexpr UiText kRightLabel{u"&Right:", u"&Rechts:", u"&Droite :", u"&Destro:", u"&Derecho:"};
// These distances are measured from the edge of the paper and not from the text, so they are
// different values from the page margins above, although both are given in cm.
inline constexpr UiText kHeaderDistancesCm{
    u"Headers and footers, from edge (cm)", u"Kopf- und Fußzeile, Abstand vom Rand (cm)",
    u"En-têtes et pieds de page, à partir du bord (cm)", u"Intestazioni e piè di pagina, dal bordo (cm)",
    u"Encabezados y pies de página, desde el borde (cm)"};
// The colon belongs to the label, and French has a space before it. Code should not append a colon
// itself, as that would double it and ignore the French spacing.
inline constexpr UiText kHeaderLabel{u"&Header:", u"&Kopfzeile:", u"&En-tête :", u"In&testazione:", u"&Encabezado:"};
inline constexpr UiText kFooter{u"&Footer:", u"&Fußzeile:", u"&Pied de page :", u"&Piè di pagina:", u"&Pie de página:"};
inline constexpr UiText kPaper{u"Paper", u"Papier", u"Papier", u"Carta", u"Papel"};
inline constexpr UiText kPortrait{u"P&ortrait", u"&Hochformat", u"P&ortrait", u"&Verticale", u"&Vertical"};
inline constexpr UiText kLandscape{u"L&andscape", u"&Querformat", u"P&aysage", u"&Orizzontale", u"&Horizontal"};
inline constexpr UiText kPapersize{u"&Papersize:", u"For&mat:", u"&Format :", u"&Formato:", u"&Tamaño:"};
inline constexpr UiText kPageSetupTitle{u"Page Setup", u"Seite einrichten", u"Mise en page", u"Imposta pagina",
                                        u"Configurar página"};
// Pairs with kSpacingCm, which is why German has "A&bstand": A is already taken by "&Anzahl".
inline constexpr UiText kNumberOfColumns{u"&Number of Columns:", u"&Anzahl der Spalten:", u"&Nombre de colonnes :",
                                         u"&Numero di colonne:", u"&Número de columnas:"};
inline constexpr UiText kSpacingCm{u"&Spacing (cm):", u"A&bstand (cm):", u"&Espacement (cm) :", u"&Spaziatura (cm):",
                                   u"&Espaciado (cm):"};
inline constexpr UiText kColumnsTitle{u"Columns", u"Spalten", u"Colonnes", u"Colonne", u"Columnas"};

inline constexpr UiText kInsertTable{u"Insert Table", u"Tabelle einfügen", u"Insérer un tableau", u"Inserisci tabella",
                                     u"Insertar tabla"};
// Reads like kNumberOfColumns but has its key on another word. In the table dialog the label for
// rows begins with "Number" too, so the key sits on the word that differs: C for columns and R for
// rows. Exchanging the two constants would look right on screen yet change the key, and could make
// it clash with a neighbor.
inline constexpr UiText kNumberOfColumnsLabel{u"Number of &columns:", u"Anzahl der &Spalten:", u"Nombre de &colonnes :",
                                              u"Numero di &colonne:", u"Número de &columnas:"};
inline constexpr UiText kNumberOfRows{u"Number of &rows:", u"Anzahl der &Zeilen:", u"Nombre de &lignes :",
                                      u"Numero di &righe:", u"Número de &filas:"};
inline constexpr UiText kAutoFitBehavior{u"AutoFit behavior", u"Einstellung für optimale Breite",
                                         u"Comportement de l'ajustement automatique", u"Adattamento automatico",
                                         u"Autoajuste"};
// Four labels, the two counts, this one and kAutoFitToContents, keep their keys apart in each
// language. French takes the A of "L&argeur" because "&lignes" has L, and Spanish "Au&toajustar"
// takes T because "&Ancho" has A.
inline constexpr UiText kFixedColumnWidthCm{u"Fixed column &width (cm):", u"Feste Spalten&breite (cm):",
                                            u"L&argeur de colonne (cm) :", u"&Larghezza colonne (cm):",
                                            u"&Ancho de columna (cm):"};
inline constexpr UiText kAutoFitToContents{u"Auto&Fit to contents", u"&Optimale Breite: Inhalt", u"Ajuster au conten&u",
                                           u"&Adatta al contenuto", u"Au&toajustar al contenido"};

inline constexpr UiText kCellMarginsCm{u"Cell margins (cm)", u"Zellenbegrenzungen (cm)", u"Marges des cellules (cm)",
                                       u"Margini delle celle (cm)", u"Márgenes de celda (cm)"};
inline constexpr UiText kCellOptions{u"Cell Options", u"Zellenoptionen", u"Options de cellule", u"Opzioni cella",
                                     u"Opciones de celda"};
inline constexpr UiText kRowTitle{u"Row", u"Zeile", u"Ligne", u"Riga", u"Fila"};
inline constexpr UiText kColumnTitle{u"Column", u"Spalte", u"Colonne", u"Colonna", u"Columna"};
// Has no colon, as it names a choice and not a field to fill in. In the five languages its key
// differs from those of kToTheRight and kLeftBorder, with which it can form a left, center and
// right group, and also from those of kAtTheTop and kAtTheBottom for a vertical one.
inline constexpr UiText kInTheCenter{u"&Center", u"&Zentriert", u"&Centré", u"&Centrato", u"&Centro"};
inline constexpr UiText kToTheRight{u"&Right", u"&Rechts", u"&Droite", u"&Destra", u"&Derecha"};
// The key avoids those of the left, center and right choices in each language. Italian, for
// instance, can use R here because its word for right is "&Destra".
inline constexpr UiText kIndentFromLeftCm{u"&Indent from left (cm):", u"&Einzug von links (cm):",
                                          u"&Retrait à gauche (cm) :", u"&Rientro da sinistra (cm):",
                                          u"&Sangría izquierda (cm):"};
inline constexpr UiText kBordersAndShadingCommand{u"&Borders and Shading...", u"Rah&men und Schattierung...",
                                                  u"&Bordures et trame...", u"&Bordi e sfondo...",
                                                  u"&Bordes y sombreado..."};
// The row texts from here to kRepeatHeaderRow do not repeat a key within a language. German shows
// how tight this is: H for "&Höhe", Z for "&Zeilenhöhe", S for "&Seiten" and Ü for "&Überschrift".
inline constexpr UiText kSpecifyHeightCm{u"&Specify height (cm):", u"&Höhe angeben (cm):", u"&Hauteur (cm) :",
                                         u"&Altezza (cm):", u"&Alto (cm):"};
// The English wording is an unfinished sentence, "Row height is:", meant to be completed by what
// stands beside it, while the other languages use a plain noun. Text placed next to it should
// therefore read well in both forms.
inline constexpr UiText kRowHeightIs{u"Row height &is:", u"&Zeilenhöhe:", u"Hauteur de &ligne :", u"Altezza &riga:",
                                     u"Alto de &fila:"};
inline constexpr UiText kBreakRowAcrossPages{u"Allow row to brea&k across pages", u"Zeilenwechsel auf &Seiten zulassen",
                                             u"Autoriser le fractionnement des lignes sur plusieurs pages",
                                             u"Consenti in&terruzione di riga tra pagine",
                                             u"&Permitir dividir las filas entre páginas"};
inline constexpr UiText kRepeatHeaderRow{
    u"Repeat as &header row at the top of each page", u"Als &Überschrift auf jeder Seite wiederholen",
    u"Répéter en haut de chaque page en tant que ligne d'en-tête", u"Ripeti come riga di &intestazione in ogni pagina",
    u"&Repetir como fila de encabezado en cada página"};
inline constexpr UiText kPreferredWidthCm{u"Preferred &width (cm):", u"Bevorzugte &Breite (cm):",
                                          u"&Largeur préférée (cm) :", u"&Larghezza preferita (cm):",
                                          u"&Ancho preferido (cm):"};
inline constexpr UiText kVerticalAlignment{u"Vertical alignment", u"Vertikale Ausrichtung", u"Alignement vertical",
                                           u"Allineamento verticale", u"Alineación vertical"};
inline constexpr UiText kAtTheTop{u"&Top", u"&Oben", u"&Haut", u"In &alto", u"&Arriba"};
// Spanish uses B in "A&bajo" because "&Arriba" already has A.
inline constexpr UiText kAtTheBottom{u"&Bottom", u"&Unten", u"&Bas", u"In &basso", u"A&bajo"};
// German moves the key to P, since "&Oben" of kAtTheTop has O. The dots tell the user that another
// dialog follows before anything is changed.
inline constexpr UiText kOptions{u"&Options...", u"O&ptionen...", u"&Options...", u"&Opzioni...", u"&Opciones..."};

// Heads the choice of cells to which a setting applies. The four choices that follow have keys
// that differ from each other and also from the four sides, kLeftBorder, kToTheRight, kAtTheTop
// and kAtTheBottom, so range and sides can stand in one dialog. English "R&ows" leaves R to
// "&Right", and Italian "s&elezionate" avoids the S, which is free, but keeps clear of T, C and R.
inline constexpr UiText kRange{u"Range", u"Bereich", u"Plage", u"Intervallo", u"Ámbito"};
inline constexpr UiText kAllCells{u"&All Cells", u"&Alle Zellen", u"&Toutes les cellules", u"&Tutte le celle",
                                  u"&Todas las celdas"};
inline constexpr UiText kSelectedCells{u"&Selected Cells", u"&Markierte Zellen", u"Cellules &choisies",
                                       u"Celle s&elezionate", u"Celdas &marcadas"};
// Differs from kColumnsTitle only by the key. A title has no use for one, and the '&' could show
// up there as a character, so the two are kept apart.
inline constexpr UiText kColumnsChoice{u"&Columns", u"&Spalten", u"C&olonnes", u"&Colonne", u"&Columnas"};
inline constexpr UiText kRowsChoice{u"R&ows", u"&Zeilen", u"&Lignes", u"&Righe", u"&Filas"};
// Border widths and text margins are in mm, unlike the cm of the page, row and column sizes. A
// width of 0.5 here means half a millimeter; if it were handled as cm, the line would be ten times
// as thick.
inline constexpr UiText kBorderWidthMm{u"Border Width (mm)", u"Rahmenbreite (mm)", u"Épaisseur (mm)",
                                       u"Spessore bordo (mm)", u"Grosor del borde (mm)"};
// Same words as kLeftLabel without the colon: this one names a side to choose, the other stands
// before an input field.
inline constexpr UiText kLeftBorder{u"&Left", u"&Links", u"&Gauche", u"Si&nistro", u"I&zquierdo"};
inline constexpr UiText kTextMarginMm{u"Text Margin (mm)", u"Textabstand (mm)", u"Marge du texte (mm)",
                                      u"Margine testo (mm)", u"Margen del texto (mm)"};
inline constexpr UiText kBorderTitle{u"Border", u"Rahmen", u"Bordure", u"Bordo", u"Borde"};

inline constexpr UiText kHeaderAndFooterTitle{u"Header and Footer", u"Kopf- und Fußzeile", u"En-tête et pied de page",
                                              u"Intestazione e piè di pagina", u"Encabezado y pie de página"};
inline constexpr UiText kTextBoxTitle{u"Text Box", u"Textfeld", u"Zone de texte", u"Casella di testo",
                                      u"Cuadro de texto"};
inline constexpr UiText kHeaderTitle{u"Header", u"Kopfzeile", u"En-tête", u"Intestazione", u"Encabezado"};
inline constexpr UiText kFooterTitle{u"Footer", u"Fußzeile", u"Pied de page", u"Piè di pagina", u"Pie de página"};
// First and left pages have titles of their own, so the user can see which of several headers is
// being edited. kHeaderTitle names none of these pages and would be ambiguous where they differ.
// Footers follow the same pattern.
inline constexpr UiText kHeaderOfTheFirstPage{u"Header of the first page", u"Kopfzeile der ersten Seite",
                                              u"En-tête de la première page", u"Intestazione della prima pagina",
                                              u"Encabezado de la primera página"};
inline constexpr UiText kFooterOfTheFirstPage{u"Footer of the first page", u"Fußzeile der ersten Seite",
                                              u"Pied de la première page", u"Piè della prima pagina",
                                              u"Pie de la primera página"};
inline constexpr UiText kHeaderOfLeftPages{u"Header of left pages", u"Kopfzeile linker Seiten",
                                           u"En-tête des pages de gauche", u"Intestazione delle pagine di sinistra",
                                           u"Encabezado de páginas izquierdas"};
inline constexpr UiText kFooterOfLeftPages{u"Footer of left pages", u"Fußzeile linker Seiten",
                                           u"Pied des pages de gauche", u"Piè delle pagine di sinistra",
                                           u"Pie de páginas izquierdas"};
// The entries from here to kDateCommand have different keys in each language. French needs
// "N&ombre" for the number of pages because "&Numéro" already has N. The two also differ in
// meaning: this one is the number of the current page, the next one the total.
inline constexpr UiText kPageNumberChoice{u"&Page Number", u"&Seitenzahl", u"&Numéro", u"&Numero pagina", u"&Número"};
inline constexpr UiText kNumberOfPagesChoice{u"&Number of Pages", u"&Anzahl der Seiten", u"N&ombre de pages",
                                             u"&Totale pagine", u"&Total de páginas"};
// Unlike the two entries before it, this one ends in dots, the usual sign that a further choice,
// such as the form of the date, comes before the command takes effect.
inline constexpr UiText kDateCommand{u"&Date...", u"&Datum...", u"&Date...", u"&Data...", u"&Fecha..."};

} // namespace client::texts
