// The dialogs for paragraphs: indents, tabs, bullets, borders and styles.
#pragma once

#include "resources/texts/editor_menus.h"

namespace client::texts {

// Holds the words for alignment, indents, line spacing, tab stops, lists, borders and paragraph
// styles. Each constant lists its texts as English, German, French, Italian, Spanish; a swapped
// pair would still compile and only show as the wrong language on screen. An & makes the next
// character the keyboard shortcut, so the letters have to be chosen per language and per group of
// labels. The constants are inline, so several sources can include them, and they share one
// namespace with the other text headers, where a name can be defined only once.
inline constexpr UiText kAtCm{u"At (cm):", u"Um (cm):", u"De (cm) :", u"Valore (cm):", u"En (cm):"};
// The words of kAtCm without the unit, for a value that is not in centimetres, as a multiple of
// the line height would not be.
inline constexpr UiText kAtLabel{u"At:", u"Um:", u"De :", u"Valore:", u"En:"};
// Adjectives follow the noun of kAlignmentLabel: Spanish is feminine for "Alineación", Italian
// masculine for "Allineamento".
inline constexpr UiText kCentered{u"Centered", u"Zentriert", u"Centré", u"Centrato", u"Centrada"};
inline constexpr UiText kJustified{u"Justified", u"Blocksatz", u"Justifié", u"Giustificato", u"Justificada"};
// Not interchangeable with kNoneTitle, kNoneChoice and kNoLeader: besides the brackets, Spanish
// has the feminine "ninguna" here and "Ninguno" in those three.
inline constexpr UiText kNone{u"(none)", u"(ohne)", u"(aucun)", u"(nessuno)", u"(ninguna)"};
inline constexpr UiText kFirstLine{u"First line", u"Erste Zeile", u"Première ligne", u"Prima riga", u"Primera línea"};
inline constexpr UiText kHanging{u"Hanging", u"Hängend", u"Suspendu", u"Sporgente", u"Francesa"};
// From here to kMultiple, Italian is feminine to agree with "Interlinea" in kLineSpacing, while
// Spanish, where the word shows a gender, is masculine for "Interlineado".
inline constexpr UiText kSingle{u"Single", u"Einfach", u"Simple", u"Singola", u"Sencillo"};
inline constexpr UiText kDouble{u"Double", u"Doppelt", u"Double", u"Doppia", u"Doble"};
inline constexpr UiText kAtLeast{u"At least", u"Mindestens", u"Au moins", u"Minima", u"Mínimo"};
inline constexpr UiText kExactly{u"Exactly", u"Genau", u"Exactement", u"Esatta", u"Exacto"};
inline constexpr UiText kMultiple{u"Multiple", u"Mehrfach", u"Multiple", u"Multipla", u"Múltiple"};
// From here to kPageBreakBefore, no language marks the same letter twice; German, for example,
// uses r, l, e, x, u, v, a, z, s, c, i and h. A new label or a changed letter has to keep this,
// since a shared letter no longer leads straight to one control.
inline constexpr UiText kAlignmentLabel{u"Ali&gnment:", u"Aus&richtung:", u"Align&ement :", u"Alli&neamento:",
                                        u"Ali&neación:"};
inline constexpr UiText kIndentation{u"Indentation", u"Einzug", u"Retrait", u"Rientro", u"Sangría"};
inline constexpr UiText kLeftCm{u"&Left (cm):", u"&Links (cm):", u"&Gauche (cm) :", u"&Sinistra (cm):",
                                u"&Izquierda (cm):"};
// German marks the e because "Aus&richtung" in kAlignmentLabel already has the r.
inline constexpr UiText kRightCm{u"&Right (cm):", u"R&echts (cm):", u"&Droite (cm) :", u"&Destra (cm):",
                                 u"&Derecha (cm):"};
inline constexpr UiText kSpecial{u"&Special:", u"E&xtra:", u"De 1re l&igne :", u"Sp&eciale:", u"E&special:"};
// Three languages mark the m of the unit, because both letters of their short word are in use. In
// French, D belongs to "&Droite" and e to "Align&ement"; in Italian, D to "&Destra" and i to
// "&Interlinea"; in Spanish, e to "Int&erlineado" and n to "Ali&neación".
inline constexpr UiText kByCm{u"&By (cm):", u"&Um (cm):", u"De (c&m) :", u"Di (c&m):", u"En (c&m):"};
inline constexpr UiText kSpacing{u"Spacing", u"Abstand", u"Espacement", u"Spaziatura", u"Espaciado"};
inline constexpr UiText kBeforeCm{u"B&efore (cm):", u"&Vor (cm):", u"A&vant (cm) :", u"&Prima (cm):", u"&Antes (cm):"};
inline constexpr UiText kAfterCm{u"A&fter (cm):", u"N&ach (cm):", u"&Après (cm) :", u"D&opo (cm):", u"Des&pués (cm):"};
inline constexpr UiText kLineSpacing{u"Li&ne spacing:", u"&Zeilenabstand:", u"I&nterligne :", u"&Interlinea:",
                                     u"Int&erlineado:"};
inline constexpr UiText kWidowOrphanControl{u"&Widow/Orphan control", u"Ab&satzkontrolle",
                                            u"Éviter veuves et &orphelines", u"&Controllo righe isolate",
                                            u"&Control de viudas"};
// German has "nicht" both here and in kKeepLinesTogether and takes a different letter from it each
// time, c here and i there.
inline constexpr UiText kKeepWithNext{u"Keep with ne&xt", u"Ni&cht vom nächsten trennen", u"&Paragraphes solidaires",
                                      u"Mantieni con successi&vo", u"C&onservar con el siguiente"};
inline constexpr UiText kKeepLinesTogether{u"&Keep lines together", u"Zeilen n&icht trennen", u"&Lignes solidaires",
                                           u"M&antieni assieme le righe", u"Conservar &líneas juntas"};
inline constexpr UiText kPageBreakBefore{u"Page break bef&ore", u"Seitenwechsel ober&halb", u"Sa&ut de page avant",
                                         u"Interr&uzione pagina prima", u"Salto de pá&gina anterior"};
// A second set of shortcuts starts here and runs to kClearAll, again without a repeated letter in
// any language. Letters of the set above may return in it, such as the English l and r.
inline constexpr UiText kTabStopPositionCm{u"&Tab stop position (cm):", u"&Tabstoppposition (cm):", u"&Position (cm) :",
                                           u"Posizione &tabulazione (cm):", u"&Posición (cm):"};
inline constexpr UiText kDefaultTabStopsCm{u"De&fault tab stops (cm):", u"&Standardabstand (cm):",
                                           u"Taquets par &défaut (cm) :", u"Tabulazioni predef&inite (cm):",
                                           u"Pre&determinadas (cm):"};
inline constexpr UiText kToTheLeft{u"&Left", u"&Links", u"&Gauche", u"&Sinistra", u"&Izquierda"};
// French and Spanish mark the r, unlike in kRightCm, because kDefaultTabStopsCm takes their d with
// "&défaut" and "Pre&determinadas".
inline constexpr UiText kRightTab{u"&Right", u"&Rechts", u"D&roite", u"&Destra", u"De&recha"};
inline constexpr UiText kCenterTab{u"&Center", u"&Zentriert", u"&Centré", u"&Centrato", u"&Centrada"};
inline constexpr UiText kDecimal{u"&Decimal", u"&Dezimal", u"Déci&mal", u"Deci&male", u"Deci&mal"};
inline constexpr UiText kLeader{u"Leader", u"Füllzeichen", u"Points de suite", u"Riempimento", u"Relleno"};
// The shortcut is the digit, so it is the same in every language and takes no letter from the
// labels around it.
inline constexpr UiText kNoLeader{u"&1 None", u"&1 Ohne", u"&1 Aucun", u"&1 Nessuno", u"&1 Ninguno"};
inline constexpr UiText kSetTab{u"&Set", u"S&etzen", u"Dé&finir", u"Im&posta", u"&Fijar"};
inline constexpr UiText kClearChoice{u"Cl&ear", u"L&öschen", u"&Effacer", u"Canc&ella", u"&Eliminar"};
inline constexpr UiText kClearAll{u"Clear &All", u"&Alle löschen", u"Effacer &tout", u"Cancella t&utto",
                                  u"Eliminar &todas"};
inline constexpr UiText kTabsTitle{u"Tabs", u"Tabstopps", u"Tabulations", u"Tabulazioni", u"Tabulaciones"};

inline constexpr UiText kNoneTitle{u"None", u"Ohne", u"Aucun", u"Nessuno", u"Ninguno"};
inline constexpr UiText kBulleted{u"Bulleted", u"Aufzählung", u"Puces", u"Punti elenco", u"Viñetas"};
inline constexpr UiText kNumbered{u"Numbered", u"Nummerierung", u"Numéros", u"Numeri", u"Números"};
inline constexpr UiText kRestartNumbering{u"&Restart numbering", u"Neu &nummerieren", u"&Recommencer la numérotation",
                                          u"&Ricomincia numerazione", u"&Reiniciar numeración"};
inline constexpr UiText kContinuePreviousList{u"&Continue previous list", u"Liste &fortführen",
                                              u"&Continuer la liste précédente", u"&Continua elenco precedente",
                                              u"&Continuar lista anterior"};
inline constexpr UiText kBulletsAndNumberingTitle{u"Bullets and Numbering", u"Nummerierung und Aufzählungszeichen",
                                                  u"Puces et numéros", u"Elenchi puntati e numerati",
                                                  u"Numeración y viñetas"};

// From here to kApplyTo, leaving out kShadingLabel, the marked letters differ within each
// language. Texts without an &, such as kBorders or kCell, take no part in this.
inline constexpr UiText kGrid{u"&Grid", u"&Gitternetz", u"G&rille", u"&Griglia", u"Cuad&rícula"};
// More than kDouble with an & added: Italian is masculine here, "Doppio", but "Doppia" for line
// spacing.
inline constexpr UiText kDoubleChoice{u"&Double", u"&Doppelt", u"Do&uble", u"Doppio", u"Do&ble"};
inline constexpr UiText kBorders{u"Borders", u"Rahmen", u"Bordures", u"Bordi", u"Bordes"};
inline constexpr UiText kShading{u"Shading", u"Schattierung", u"Trame de fond", u"Sfondo", u"Sombreado"};
inline constexpr UiText kCell{u"Cell", u"Zelle", u"Cellule", u"Cella", u"Celda"};
inline constexpr UiText kTableTitle{u"Table", u"Tabelle", u"Tableau", u"Tabella", u"Tabla"};
inline constexpr UiText kSetting{u"Setting", u"Einstellung", u"Type", u"Predefiniti", u"Valor"};
inline constexpr UiText kNoneChoice{u"&None", u"Oh&ne", u"&Aucun", u"&Nessuno", u"&Ninguno"};
inline constexpr UiText kBox{u"Bo&x", u"&Kontur", u"&Encadrement", u"&Casella", u"C&uadro"};
inline constexpr UiText kCustom{u"C&ustom", u"An&passen", u"&Personnalisé", u"&Personalizzato", u"&Personalizado"};
inline constexpr UiText kTopBorder{u"&Top", u"&Oben", u"&Haut", u"&Superiore", u"&Superior"};
inline constexpr UiText kBottomBorder{u"&Bottom", u"&Unten", u"&Bas", u"&Inferiore", u"&Inferior"};
// Italian marks the t because kTopBorder has the S, and Spanish the z because kBottomBorder has
// the I. The endings differ from kToTheLeft too, "Sinistro" against "Sinistra", so the two cannot
// be merged.
inline constexpr UiText kLeftBorderChoice{u"&Left", u"&Links", u"&Gauche", u"Sinis&tro", u"I&zquierdo"};
inline constexpr UiText kRightBorder{u"&Right", u"&Rechts", u"&Droite", u"&Destro", u"&Derecho"};
inline constexpr UiText kInsideHorizontal{u"Inside &horizontal", u"Innen &waagerecht", u"Intérieur h&orizontal",
                                          u"Interno &orizzontale", u"Interior &horizontal"};
inline constexpr UiText kInsideVertical{u"Inside &vertical", u"Innen &senkrecht", u"Intérieur &vertical",
                                        u"Interno &verticale", u"Interior &vertical"};
inline constexpr UiText kBorderStyleLabel{u"St&yle:", u"&Art:", u"St&yle :", u"Stil&e:", u"Es&tilo:"};
inline constexpr UiText kBorderWidthLabel{u"&Width:", u"&Breite:", u"&Largeur :", u"&Larghezza:", u"&Ancho:"};
inline constexpr UiText kBorderColorLabel{u"&Color:", u"&Farbe:", u"&Couleur :", u"Colo&re:", u"C&olor:"};
// Italian and Spanish use the word of kLeader here, but the other three languages do not, so both
// constants are needed.
inline constexpr UiText kFill{u"Fill:", u"Füllung:", u"Remplissage :", u"Riempimento:", u"Relleno:"};
inline constexpr UiText kShadingLabel{u"&Shading (%):", u"&Schattierung (%):", u"&Trame (%) :", u"&Sfondo (%):",
                                      u"&Sombreado (%):"};
inline constexpr UiText kApplyTo{u"A&pply to:", u"Anw&enden auf:", u"Appli&quer à :", u"&Applica a:", u"Ap&licar a:"};
inline constexpr UiText kBordersAndShadingTitle{u"Borders and Shading", u"Rahmen und Schattierung",
                                                u"Bordures et trame", u"Bordi e sfondo", u"Bordes y sombreado"};

inline constexpr UiText kStyles{u"&Styles:", u"&Formatvorlagen:", u"&Styles :", u"&Stili:", u"&Estilos:"};
inline constexpr UiText kStyleFont{u"&Font...", u"Zei&chen...", u"&Police...", u"&Carattere...", u"&Fuente..."};
// Italian and Spanish mark the l, since their A is the shortcut of kNewStyle.
inline constexpr UiText kApply{u"&Apply", u"&Zuweisen", u"App&liquer", u"App&lica", u"Ap&licar"};
inline constexpr UiText kNewStyle{u"N&ew", u"&Hinzufügen", u"Aj&outer", u"&Aggiungi", u"&Agregar"};
inline constexpr UiText kEditStylesTitle{u"Edit Styles", u"Formatvorlagen bearbeiten", u"Modifier les styles",
                                         u"Modifica stili", u"Modificar estilos"};

} // namespace client::texts
