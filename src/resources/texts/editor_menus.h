// The menus of the editors for rich text and web pages.
#pragma once

#include "resources/texts/common.h"

namespace client::texts {

inline constexpr UiText kSaveAsCommand{u"Save &As...", u"Speichern &unter...", u"Enregistrer &sous...",
                                       u"Salva &con nome...", u"&Guardar como..."};
inline constexpr UiText kPageSetup{u"Page Set&up...", u"&Seite einrichten...", u"&Mise en page...",
                                   u"&Imposta pagina...", u"&Configurar página..."};
inline constexpr UiText kPrintPreview{u"Print Pre&view", u"Seiten&ansicht", u"&Aperçu avant impression",
                                      u"Antepri&ma di stampa", u"&Vista preliminar"};
inline constexpr UiText kPrintCommand{u"&Print...", u"&Drucken...", u"&Imprimer...", u"&Stampa...", u"&Imprimir..."};
inline constexpr UiText kContents{u"&Contents", u"&Inhalt", u"&Contenu", u"&Contenuto", u"&Contenido"};
inline constexpr UiText kPageBreak{u"Page &Break", u"&Seitenwechsel", u"&Saut de page", u"&Interruzione di pagina",
                                   u"&Salto de página"};
inline constexpr UiText kPasteContents{u"Paste C&ontents...", u"In&halte einfügen...", u"Collage &spécial...",
                                       u"Incolla s&peciale...", u"Pe&gado especial..."};
inline constexpr UiText kClear{u"Cle&ar", u"&Löschen", u"&Effacer", u"Canc&ella", u"&Borrar"};
inline constexpr UiText kFindCommand{u"&Find...", u"&Suchen...", u"&Rechercher...", u"&Trova...", u"B&uscar..."};
inline constexpr UiText kReplaceCommand{u"R&eplace...", u"E&rsetzen...", u"Re&mplacer...", u"S&ostituisci...",
                                        u"&Reemplazar..."};
inline constexpr UiText kGoTo{u"&Go To...", u"&Gehe zu...", u"&Atteindre...", u"&Vai a...", u"&Ir a..."};
inline constexpr UiText kNormal{u"&Normal", u"&Normal", u"&Normal", u"&Normale", u"&Normal"};
inline constexpr UiText kWebLayout{u"&Web Layout", u"&Weblayout", u"&Web", u"Layout &Web", u"Diseño &web"};
inline constexpr UiText kPrintLayout{u"&Print Layout", u"&Seitenlayout", u"&Page", u"Layout di &stampa",
                                     u"Diseño de &impresión"};
inline constexpr UiText kRuler{u"&Ruler", u"&Lineal", u"&Règle", u"&Righello", u"&Regla"};
inline constexpr UiText kToolbar{u"&Toolbar", u"S&ymbolleiste", u"Barre d'&outils", u"Barra degli &strumenti",
                                 u"Barra de &herramientas"};
inline constexpr UiText kMenuBar{u"&Menubar", u"&Menüleiste", u"Barre de &menus", u"Barra dei &menu",
                                 u"Barra de &menús"};
inline constexpr UiText kShowParagraphMarkers{u"Show Paragraph M&arkers", u"&Absatzmarken anzeigen",
                                              u"&Marques de paragraphe", u"Mostra segni di &paragrafo",
                                              u"Mostrar marcas de &párrafo"};
inline constexpr UiText kShowGrid{u"Show &Grid", u"&Gitternetz anzeigen", u"&Quadrillage", u"Mostra &griglia",
                                  u"Mostrar &cuadrícula"};
inline constexpr UiText kRefresh{u"R&efresh", u"Ak&tualisieren", u"&Actualiser", u"Aggi&orna", u"&Actualizar"};
inline constexpr UiText kHorizontal{u"&Horizontal", u"&Waagerecht", u"&Horizontale", u"&Orizzontale", u"&Horizontal"};
inline constexpr UiText kVerticalTopToBottom{u"Vertical (&top to bottom)", u"Senkrecht (von &oben nach unten)",
                                             u"Verticale (de &haut en bas)", u"Verticale (dall'&alto in basso)",
                                             u"Vertical (de &arriba abajo)"};
inline constexpr UiText kVerticalBottomToTop{u"Vertical (&bottom to top)", u"Senkrecht (von &unten nach oben)",
                                             u"Verticale (de &bas en haut)", u"Verticale (dal &basso in alto)",
                                             u"Vertical (de a&bajo arriba)"};
inline constexpr UiText kLine{u"&Line", u"&Linie", u"&Ligne", u"&Linea", u"&Línea"};
inline constexpr UiText kRectangle{u"&Rectangle", u"&Rechteck", u"&Rectangle", u"&Rettangolo", u"&Rectángulo"};
inline constexpr UiText kPageNumber{u"&Page Number", u"&Seitenzahl", u"&Numéro de page", u"&Numero di pagina",
                                    u"&Número de página"};
inline constexpr UiText kNumberOfPages{u"&Number of Pages", u"&Anzahl der Seiten", u"N&ombre de pages",
                                       u"Numero &totale di pagine", u"Número &total de páginas"};
inline constexpr UiText kPagesInSection{u"Number of Pages in the &Section", u"Anzahl der Seiten im A&bschnitt",
                                        u"Nombre de pages de la &section", u"Numero di pagine della &sezione",
                                        u"Número de páginas de la &sección"};
inline constexpr UiText kPageNumbers{u"Page &Numbers", u"Seiten&zahlen", u"&Numéros de page", u"&Numeri di pagina",
                                     u"&Números de página"};
inline constexpr UiText kHeaderAndFooter{u"&Header and Footer...", u"&Kopf- und Fußzeile...",
                                         u"&En-tête et pied de page...", u"Intestazione e piè di &pagina...",
                                         u"&Encabezado y pie de página..."};
inline constexpr UiText kDateAndTime{u"&Date and Time...", u"&Datum und Uhrzeit...", u"&Date et heure...",
                                     u"&Data e ora...", u"&Fecha y hora..."};
inline constexpr UiText kPicture{u"&Picture...", u"&Grafik...", u"&Image...", u"I&mmagine...", u"&Imagen..."};
inline constexpr UiText kTextBox{u"&Text Box", u"&Textfeld", u"&Zone de texte", u"&Casella di testo",
                                 u"&Cuadro de texto"};
inline constexpr UiText kAutoShape{u"Auto&Shape", u"&Form", u"F&orme", u"&Forma", u"F&orma"};
inline constexpr UiText kFile{u"&File...", u"D&atei...", u"&Fichier...", u"Fi&le...", u"&Archivo..."};
inline constexpr UiText kFileAsLink{u"File as &Link...", u"Datei als &Verknüpfung...", u"Fichier comme &lien...",
                                    u"File come colle&gamento...", u"Archivo como &vínculo..."};
inline constexpr UiText kObject{u"&Object...", u"&Objekt...", u"O&bjet...", u"&Oggetto...", u"&Objeto..."};
inline constexpr UiText kFontCommand{u"&Font...", u"&Zeichen...", u"&Police...", u"&Carattere...", u"&Fuente..."};
inline constexpr UiText kParagraph{u"&Paragraph...", u"&Absatz...", u"P&aragraphe...", u"&Paragrafo...",
                                   u"&Párrafo..."};
inline constexpr UiText kBulletsAndNumbering{u"Bullets and &Numbering...", u"&Nummerierung und Aufzählungen...",
                                             u"P&uces et numéros...", u"Elenchi p&untati e numerati...",
                                             u"&Numeración y viñetas..."};
inline constexpr UiText kMoreColumns{u"More &Columns...", u"Weitere &Spalten...", u"Autres &colonnes...",
                                     u"Altre c&olonne...", u"Más &columnas..."};
inline constexpr UiText kBordersAndShading{u"B&orders and Shading...", u"&Rahmen und Schattierung...",
                                           u"&Bordures et trame...", u"&Bordi e sfondo...", u"&Bordes y sombreado..."};
inline constexpr UiText kTabs{u"&Tabs...", u"&Tabstopps...", u"&Tabulations...", u"&Tabulazioni...",
                              u"&Tabulaciones..."};
inline constexpr UiText kObjectCommand{u"Ob&ject...", u"Ob&jekt...", u"Ob&jet...", u"O&ggetto...", u"Ob&jeto..."};
inline constexpr UiText kEditStyles{u"&Edit Styles...", u"Formatvorlagen &bearbeiten...", u"&Modifier les styles...",
                                    u"&Modifica stili...", u"&Modificar estilos..."};
inline constexpr UiText kDeleteStyle{u"&Delete Style...", u"Formatvorlage &löschen...", u"&Supprimer le style...",
                                     u"&Elimina stile...", u"&Eliminar estilo..."};
inline constexpr UiText kSpellCheck{u"&Spell check", u"Rechtschreib&prüfung", u"Correcteur d'&orthographe",
                                    u"Controllo o&rtografia", u"&Revisión ortográfica"};
inline constexpr UiText kLanguage{u"&Language", u"Sprac&he", u"&Langue", u"&Lingua", u"&Idioma"};
inline constexpr UiText kTable{u"&Table...", u"&Tabelle...", u"&Tableau...", u"&Tabella...", u"&Tabla..."};
inline constexpr UiText kRowsAbove{u"Rows &Above", u"Zeilen &oberhalb", u"Lignes au-&dessus", u"Righe &sopra",
                                   u"Filas en la parte &superior"};
inline constexpr UiText kRowsBelow{u"Rows &Below", u"Zeilen &unterhalb", u"Lignes en de&ssous", u"Righe s&otto",
                                   u"Filas en la parte &inferior"};
inline constexpr UiText kColumnsToTheLeft{u"Columns to the &Left", u"Spalten nach &links", u"Colonnes à &gauche",
                                          u"Colonne a &sinistra", u"Columnas a la &izquierda"};
inline constexpr UiText kColumnsToTheRight{u"Columns to the &Right", u"Spalten nach &rechts", u"Colonnes à &droite",
                                           u"Colonne a &destra", u"Columnas a la &derecha"};
inline constexpr UiText kTableChoice{u"&Table", u"&Tabelle", u"&Tableau", u"&Tabella", u"&Tabla"};
inline constexpr UiText kColumns{u"&Columns", u"&Spalten", u"&Colonnes", u"&Colonne", u"&Columnas"};
inline constexpr UiText kRows{u"&Rows", u"&Zeilen", u"&Lignes", u"&Righe", u"&Filas"};
inline constexpr UiText kCells{u"C&ells", u"Z&ellen", u"C&ellules", u"C&elle", u"C&eldas"};
inline constexpr UiText kColumn{u"&Column", u"&Spalte", u"&Colonne", u"&Colonna", u"&Columna"};
inline constexpr UiText kRow{u"&Row", u"&Zeile", u"&Ligne", u"&Riga", u"&Fila"};
inline constexpr UiText kInsert{u"&Insert", u"&Einfügen", u"&Insérer", u"&Inserisci", u"&Insertar"};
inline constexpr UiText kDeleteChoice{u"&Delete", u"&Löschen", u"&Supprimer", u"&Elimina", u"&Eliminar"};
inline constexpr UiText kSelect{u"&Select", u"&Markieren", u"Sé&lectionner", u"&Seleziona", u"&Seleccionar"};
inline constexpr UiText kMergeCells{u"&Merge Cells", u"Zellen &verbinden", u"&Fusionner les cellules", u"&Unisci celle",
                                    u"&Combinar celdas"};
inline constexpr UiText kSplitCell{u"S&plit Cell", u"Zelle &teilen", u"&Diviser la cellule", u"&Dividi cella",
                                   u"&Dividir celda"};
inline constexpr UiText kTableProperties{u"Table P&roperties...", u"Tabellen&eigenschaften...",
                                         u"P&ropriétés du tableau...", u"P&roprietà tabella...",
                                         u"P&ropiedades de tabla..."};
inline constexpr UiText kFileChoice{u"&File", u"&Datei", u"&Fichier", u"&File", u"&Archivo"};
inline constexpr UiText kEdit{u"&Edit", u"&Bearbeiten", u"&Édition", u"&Modifica", u"&Edición"};
inline constexpr UiText kView{u"&View", u"&Ansicht", u"&Affichage", u"&Visualizza", u"&Ver"};
inline constexpr UiText kInsertChoice{u"&Insert", u"&Einfügen", u"&Insertion", u"&Inserisci", u"&Insertar"};
inline constexpr UiText kFormat{u"F&ormat", u"F&ormat", u"F&ormat", u"F&ormato", u"F&ormato"};

inline constexpr UiText kPictureCommand{u"P&icture...", u"Gra&fik...", u"Ima&ge...", u"&Immagine...", u"&Imagen..."};
inline constexpr UiText kTextBoxCommand{u"Te&xt Box...", u"Te&xtfeld...", u"Zone de te&xte...", u"Casella di te&sto...",
                                        u"Cuadro de te&xto..."};
inline constexpr UiText kAutoShapeCommand{u"AutoS&hape...", u"&Form...", u"&Forme...", u"&Forma...", u"F&orma..."};

inline constexpr UiText kEditor{u"Editor", u"Editor", u"Éditeur", u"Editor", u"Editor"};
inline constexpr UiText kBrowser{u"Browser", u"Browser", u"Navigateur", u"Browser", u"Navegador"};
inline constexpr UiText kHtmlMenuBar{u"Menu Bar", u"Menüleiste", u"Barre de menus", u"Barra dei menu",
                                     u"Barra de menús"};
inline constexpr UiText kLink{u"Link...", u"Link...", u"Lien...", u"Collegamento...", u"Vínculo..."};
inline constexpr UiText kName{u"Name...", u"Name...", u"Nom...", u"Nome...", u"Nombre..."};
inline constexpr UiText kImage{u"Image...", u"Grafik...", u"Image...", u"Immagine...", u"Imagen..."};
inline constexpr UiText kHorizontalSeparator{u"Horizontal Separator", u"Horizontale Linie", u"Ligne horizontale",
                                             u"Linea orizzontale", u"Línea horizontal"};
inline constexpr UiText kSuperscribe{u"Superscribe", u"Hochgestellt", u"Exposant", u"Apice", u"Superíndice"};
inline constexpr UiText kSubscribe{u"Subscribe", u"Tiefgestellt", u"Indice", u"Pedice", u"Subíndice"};
inline constexpr UiText kStrike{u"Strike", u"Durchgestrichen", u"Barré", u"Barrato", u"Tachado"};
inline constexpr UiText kNormalType{u"Normal Type", u"Normale Schrift", u"Type normal", u"Tipo normale",
                                    u"Tipo normal"};
inline constexpr UiText kExample{u"Example", u"Beispiel", u"Exemple", u"Esempio", u"Ejemplo"};
inline constexpr UiText kKeyboard{u"Keyboard", u"Tastatur", u"Clavier", u"Tastiera", u"Teclado"};
inline constexpr UiText kSample{u"Sample", u"Muster", u"Échantillon", u"Campione", u"Muestra"};
inline constexpr UiText kVariable{u"Variable", u"Variable", u"Variable", u"Variabile", u"Variable"};
inline constexpr UiText kTypewriter{u"Typewriter", u"Schreibmaschine", u"Machine à écrire", u"Macchina da scrivere",
                                    u"Máquina de escribir"};
inline constexpr UiText kSize{u"Size...", u"Größe...", u"Taille...", u"Dimensione...", u"Tamaño..."};
inline constexpr UiText kColor{u"Color...", u"Farbe...", u"Couleur...", u"Colore...", u"Color..."};
inline constexpr UiText kLeft{u"Left", u"Links", u"Gauche", u"Sinistra", u"Izquierda"};
inline constexpr UiText kRight{u"Right", u"Rechts", u"Droite", u"Destra", u"Derecha"};
inline constexpr UiText kCenter{u"Center", u"Zentriert", u"Centré", u"Centro", u"Centro"};
inline constexpr UiText kJustify{u"Justify", u"Blocksatz", u"Justifié", u"Giustificato", u"Justificado"};
inline constexpr UiText kHeader1{u"Header 1", u"Überschrift 1", u"Titre 1", u"Titolo 1", u"Título 1"};
inline constexpr UiText kHeader2{u"Header 2", u"Überschrift 2", u"Titre 2", u"Titolo 2", u"Título 2"};
inline constexpr UiText kHeader3{u"Header 3", u"Überschrift 3", u"Titre 3", u"Titolo 3", u"Título 3"};
inline constexpr UiText kHeader4{u"Header 4", u"Überschrift 4", u"Titre 4", u"Titolo 4", u"Título 4"};
inline constexpr UiText kHeader5{u"Header 5", u"Überschrift 5", u"Titre 5", u"Titolo 5", u"Título 5"};
inline constexpr UiText kHeader6{u"Header 6", u"Überschrift 6", u"Titre 6", u"Titolo 6", u"Título 6"};
inline constexpr UiText kHeader7{u"Header 7", u"Überschrift 7", u"Titre 7", u"Titolo 7", u"Título 7"};
inline constexpr UiText kEnumerations{u"Enumerations", u"Aufzählung", u"Énumération", u"Elenco puntato",
                                      u"Enumeración"};
inline constexpr UiText kNumeric{u"Numeric", u"Nummerierung", u"Numérotation", u"Elenco numerato", u"Numeración"};
inline constexpr UiText kLevel1{u"Level 1", u"Ebene 1", u"Niveau 1", u"Livello 1", u"Nivel 1"};
inline constexpr UiText kLevel2{u"Level 2", u"Ebene 2", u"Niveau 2", u"Livello 2", u"Nivel 2"};
inline constexpr UiText kLevel3{u"Level 3", u"Ebene 3", u"Niveau 3", u"Livello 3", u"Nivel 3"};
inline constexpr UiText kLevel4{u"Level 4", u"Ebene 4", u"Niveau 4", u"Livello 4", u"Nivel 4"};
inline constexpr UiText kLevel5{u"Level 5", u"Ebene 5", u"Niveau 5", u"Livello 5", u"Nivel 5"};
inline constexpr UiText kLevel6{u"Level 6", u"Ebene 6", u"Niveau 6", u"Livello 6", u"Nivel 6"};
inline constexpr UiText kLevel7{u"Level 7", u"Ebene 7", u"Niveau 7", u"Livello 7", u"Nivel 7"};
inline constexpr UiText kBlockQuote{u"Block quote", u"Zitat", u"Citation", u"Citazione", u"Cita"};
inline constexpr UiText kAddress{u"Address", u"Adresse", u"Adresse", u"Indirizzo", u"Dirección"};
inline constexpr UiText kPreformat{u"Preformat", u"Vorformatiert", u"Préformaté", u"Preformattato", u"Preformateado"};
inline constexpr UiText kAlignment{u"Alignment", u"Ausrichtung", u"Alignement", u"Allineamento", u"Alineación"};
inline constexpr UiText kHeader{u"Header", u"Überschrift", u"Titre", u"Titolo", u"Título"};
inline constexpr UiText kList{u"List", u"Liste", u"Liste", u"Elenco", u"Lista"};
inline constexpr UiText kOther{u"Other", u"Weitere", u"Autres", u"Altro", u"Otros"};
inline constexpr UiText kFontTitle{u"Font", u"Schrift", u"Police", u"Carattere", u"Fuente"};
inline constexpr UiText kParagraphTitle{u"Paragraph", u"Absatz", u"Paragraphe", u"Paragrafo", u"Párrafo"};
inline constexpr UiText kHorizontalRule{u"Horizontal Rule...", u"Horizontale Linie...", u"Ligne horizontale...",
                                        u"Linea orizzontale...", u"Línea horizontal..."};
inline constexpr UiText kInsertColumn{u"Insert Column", u"Spalte einfügen", u"Insérer une colonne",
                                      u"Inserisci colonna", u"Insertar columna"};
inline constexpr UiText kAppendColumn{u"Append Column", u"Spalte anfügen", u"Ajouter une colonne", u"Aggiungi colonna",
                                      u"Agregar columna"};
inline constexpr UiText kInsertRow{u"Insert Row", u"Zeile einfügen", u"Insérer une ligne", u"Inserisci riga",
                                   u"Insertar fila"};
inline constexpr UiText kAppendRow{u"Append Row", u"Zeile anfügen", u"Ajouter une ligne", u"Aggiungi riga",
                                   u"Agregar fila"};
inline constexpr UiText kBorder{u"Border...", u"Rahmen...", u"Bordure...", u"Bordo...", u"Borde..."};
inline constexpr UiText kBorderColor{u"Border Color...", u"Rahmenfarbe...", u"Couleur de bordure...",
                                     u"Colore del bordo...", u"Color del borde..."};
inline constexpr UiText kTablePropertiesTitle{u"Table Properties", u"Tabelleneigenschaften", u"Propriétés du tableau",
                                              u"Proprietà tabella", u"Propiedades de tabla"};

inline constexpr UiText kPageOfPages{u"Page %d of %d", u"Seite %d von %d", u"Page %d sur %d", u"Pagina %d di %d",
                                     u"Página %d de %d"};
inline constexpr UiText kWholePage{u"Whole page", u"Ganze Seite", u"Page entière", u"Pagina intera",
                                   u"Página completa"};
inline constexpr UiText kPageWidth{u"Page width", u"Seitenbreite", u"Largeur de page", u"Larghezza pagina",
                                   u"Ancho de página"};
inline constexpr UiText kClose{u"&Close", u"S&chließen", u"&Fermer", u"&Chiudi", u"&Cerrar"};

inline constexpr UiText kPrintPreviewTitle{u"Print Preview", u"Seitenansicht", u"Aperçu avant impression",
                                           u"Anteprima di stampa", u"Vista preliminar"};
inline constexpr UiText kPageBefore{u"Back", u"Zurück", u"Retour", u"Indietro", u"Atrás"};

} // namespace client::texts
