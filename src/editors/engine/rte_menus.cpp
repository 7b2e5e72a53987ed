#include "editors/engine/rte_menus.h"

#include "editors/engine/rte.h"
#include "platform/dialog/dialog.h"
#include "platform/framework/command.h"

#include <algorithm>
#include <span>

namespace client {

namespace {

enum class In : uint8_t { Both, Editor };

struct S_Entry
{
    uint32_t command; // 0: a separator, or a menu when there are entries
    DialogText text;  // "^" before the name of the key
    std::span<const S_Entry> entries;
    In in = In::Editor;
};

const S_Entry kFile[] = {
    {kEditorSaveAs,
     {u"Save &As...", u"Speichern &unter...", u"Enregistrer &sous...", u"Salva &con nome...", u"&Guardar como..."},
     {},
     In::Both},
    {kEditorPageSetup,
     {u"Page Set&up...", u"&Seite einrichten...", u"&Mise en page...", u"&Imposta pagina...",
      u"&Configurar p\u00E1gina..."}},
    {kEditorPreview,
     {u"Print Pre&view", u"Seiten&ansicht", u"&Aper\u00E7u avant impression", u"Antepri&ma di stampa",
      u"&Vista preliminar"},
     {},
     In::Both},
    {kEditorPrint,
     {u"&Print...^Ctrl+P", u"&Drucken...^Strg+P", u"&Imprimer...^Ctrl+P", u"&Stampa...^Ctrl+P", u"&Imprimir...^Ctrl+P"},
     {},
     In::Both},
};
const S_Entry kClear[] = {
    {kEditorContents,
     {u"&Contents^Del", u"&Inhalt^Entf", u"&Contenu^Suppr", u"&Contenuto^Canc", u"&Contenido^Supr"}},
    {kEditorRemovePageBreak,
     {u"Page &Break", u"&Seitenwechsel", u"&Saut de page", u"&Interruzione di pagina", u"&Salto de p\u00E1gina"}},
};
const S_Entry kEdit[] = {
    {kRteUndo,
     {u"&Undo^Ctrl+Z", u"&R\u00FCckg\u00E4ngig^Strg+Z", u"&Annuler^Ctrl+Z", u"&Annulla^Ctrl+Z", u"&Deshacer^Ctrl+Z"}},
    {kRteRedo,
     {u"&Redo^Ctrl+Y", u"&Wiederherstellen^Strg+Y", u"&R\u00E9tablir^Ctrl+Y", u"&Ripeti^Ctrl+Y", u"&Rehacer^Ctrl+Y"}},
    {0},
    {kRteCut, {u"Cu&t^Ctrl+X", u"&Ausschneiden^Strg+X", u"Co&uper^Ctrl+X", u"&Taglia^Ctrl+X", u"Cor&tar^Ctrl+X"}},
    {kRteCopy,
     {u"&Copy^Ctrl+C", u"&Kopieren^Strg+C", u"&Copier^Ctrl+C", u"&Copia^Ctrl+C", u"&Copiar^Ctrl+C"},
     {},
     In::Both},
    {kRtePaste, {u"&Paste^Ctrl+V", u"&Einf\u00FCgen^Strg+V", u"C&oller^Ctrl+V", u"&Incolla^Ctrl+V", u"&Pegar^Ctrl+V"}},
    {kEditorPasteContents,
     {u"Paste C&ontents...", u"In&halte einf\u00FCgen...", u"Collage &sp\u00E9cial...", u"Incolla s&peciale...",
      u"Pe&gado especial..."}},
    {0, {u"C&lear", u"&L\u00F6schen", u"&Effacer", u"Canc&ella", u"&Borrar"}, kClear},
    {kRteSelectAll,
     {u"Select &All^Ctrl+A", u"Alles &markieren^Strg+A", u"&Tout s\u00E9lectionner^Ctrl+A", u"&Seleziona tutto^Ctrl+A",
      u"&Seleccionar todo^Ctrl+A"},
     {},
     In::Both},
    {0, {}, {}, In::Both},
    {kEditorFind,
     {u"&Find...^Ctrl+F", u"&Suchen...^Strg+F", u"&Rechercher...^Ctrl+F", u"&Trova...^Ctrl+F", u"B&uscar...^Ctrl+F"},
     {},
     In::Both},
    {kEditorReplace,
     {u"R&eplace...^Ctrl+H", u"E&rsetzen...^Strg+H", u"Re&mplacer...^Ctrl+H", u"S&ostituisci...^Ctrl+H",
      u"&Reemplazar...^Ctrl+H"}},
    {kEditorGoTo,
     {u"&Go To...^Ctrl+G", u"&Gehe zu...^Strg+G", u"&Atteindre...^Ctrl+G", u"&Vai a...^Ctrl+G", u"&Ir a...^Ctrl+G"},
     {},
     In::Both},
};
const S_Entry kView[] = {
    {kEditorNormalView, {u"&Normal", u"&Normal", u"&Normal", u"&Normale", u"&Normal"}, {}, In::Both},
    {kRteWebLayout, {u"&Web Layout", u"&Weblayout", u"&Web", u"Layout &Web", u"Dise\u00F1o &web"}, {}, In::Both},
    {kRtePageLayout,
     {u"&Print Layout", u"&Seitenlayout", u"&Page", u"Layout di &stampa", u"Dise\u00F1o de &impresi\u00F3n"},
     {},
     In::Both},
    {0, {}, {}, In::Both},
    {kEditorRuler, {u"&Ruler", u"&Lineal", u"&R\u00E8gle", u"&Righello", u"&Regla"}},
    {kEditorToolbar,
     {u"&Toolbar", u"S&ymbolleiste", u"Barre d'&outils", u"Barra degli &strumenti", u"Barra de &herramientas"}},
    {kEditorMenuBar,
     {u"&Menubar", u"&Men\u00FCleiste", u"Barre de &menus", u"Barra dei &menu", u"Barra de &men\u00FAs"},
     {},
     In::Both},
    {kRteShowMarks,
     {u"Show Paragraph M&arkers", u"&Absatzmarken anzeigen", u"&Marques de paragraphe", u"Mostra segni di &paragrafo",
      u"Mostrar marcas de &p\u00E1rrafo"},
     {},
     In::Both},
    {kRteShowGrid,
     {u"Show &Grid", u"&Gitternetz anzeigen", u"&Quadrillage", u"Mostra &griglia", u"Mostrar &cuadr\u00EDcula"},
     {},
     In::Both},
    {kRteRefresh, {u"R&efresh", u"Ak&tualisieren", u"&Actualiser", u"Aggi&orna", u"&Actualizar"}},
};
const S_Entry kTextBox[] = {
    {kEditorTextBox, {u"&Horizontal", u"&Waagerecht", u"&Horizontale", u"&Orizzontale", u"&Horizontal"}},
    {kEditorTextBoxDown,
     {u"Vertical (&top to bottom)", u"Senkrecht (von &oben nach unten)", u"Verticale (de &haut en bas)",
      u"Verticale (dall'&alto in basso)", u"Vertical (de &arriba abajo)"}},
    {kEditorTextBoxUp,
     {u"Vertical (&bottom to top)", u"Senkrecht (von &unten nach oben)", u"Verticale (de &bas en haut)",
      u"Verticale (dal &basso in alto)", u"Vertical (de a&bajo arriba)"}},
};
const S_Entry kShapes[] = {
    {kEditorLine, {u"&Line", u"&Linie", u"&Ligne", u"&Linea", u"&L\u00EDnea"}},
    {kEditorRectangle, {u"&Rectangle", u"&Rechteck", u"&Rectangle", u"&Rettangolo", u"&Rect\u00E1ngulo"}},
};
const S_Entry kNumbers[] = {
    {kEditorPageNumber,
     {u"&Page Number", u"&Seitenzahl", u"&Num\u00E9ro de page", u"&Numero di pagina", u"&N\u00FAmero de p\u00E1gina"}},
    {kEditorPageCount,
     {u"&Number of Pages", u"&Anzahl der Seiten", u"N&ombre de pages", u"Numero &totale di pagine",
      u"N\u00FAmero &total de p\u00E1ginas"}},
    {kEditorSectionPages,
     {u"Number of Pages in the &Section", u"Anzahl der Seiten im A&bschnitt", u"Nombre de pages de la &section",
      u"Numero di pagine della &sezione", u"N\u00FAmero de p\u00E1ginas de la &secci\u00F3n"}},
};
const S_Entry kInsert[] = {
    {kRtePageBreak,
     {u"Page &Break^Ctrl+Enter", u"&Seitenwechsel^Strg+Eingabe", u"&Saut de page^Ctrl+Entr\u00E9e",
      u"&Interruzione di pagina^Ctrl+Invio", u"&Salto de p\u00E1gina^Ctrl+Intro"}},
    {0,
     {u"Page &Numbers", u"Seiten&zahlen", u"&Num\u00E9ros de page", u"&Numeri di pagina",
      u"&N\u00FAmeros de p\u00E1gina"},
     kNumbers},
    {kEditorHeaders,
     {u"&Header and Footer...", u"&Kopf- und Fu\u00DFzeile...", u"&En-t\u00EAte et pied de page...",
      u"Intestazione e pi\u00E8 di &pagina...", u"&Encabezado y pie de p\u00E1gina..."}},
    {kEditorDate,
     {u"&Date and Time...", u"&Datum und Uhrzeit...", u"&Date et heure...", u"&Data e ora...", u"&Fecha y hora..."}},
    {0},
    {kEditorPicture, {u"&Picture...", u"&Grafik...", u"&Image...", u"I&mmagine...", u"&Imagen..."}},
    {0, {u"&Text Box", u"&Textfeld", u"&Zone de texte", u"&Casella di testo", u"&Cuadro de texto"}, kTextBox},
    {0, {u"Auto&Shape", u"&Form", u"F&orme", u"&Forma", u"F&orma"}, kShapes},
    {0},
    {kEditorInsertFile, {u"&File...", u"D&atei...", u"&Fichier...", u"Fi&le...", u"&Archivo..."}},
    {kEditorFileLink,
     {u"File as &Link...", u"Datei als &Verkn\u00FCpfung...", u"Fichier comme &lien...", u"File come colle&gamento...",
      u"Archivo como &v\u00EDnculo..."}},
    {kEditorInsertObject, {u"&Object...", u"&Objekt...", u"O&bjet...", u"&Oggetto...", u"&Objeto..."}},
};
const S_Entry kFormat[] = {
    {kRteFont, {u"&Font...", u"&Zeichen...", u"&Police...", u"&Carattere...", u"&Fuente..."}},
    {kEditorParagraph, {u"&Paragraph...", u"&Absatz...", u"P&aragraphe...", u"&Paragrafo...", u"&P\u00E1rrafo..."}},
    {kEditorBullets,
     {u"Bullets and &Numbering...", u"&Nummerierung und Aufz\u00E4hlungen...", u"P&uces et num\u00E9ros...",
      u"Elenchi p&untati e numerati...", u"&Numeraci\u00F3n y vi\u00F1etas..."}},
    {kEditorColumns,
     {u"More &Columns...", u"Weitere &Spalten...", u"Autres &colonnes...", u"Altre c&olonne...",
      u"M\u00E1s &columnas..."}},
    {kEditorBorders,
     {u"B&orders and Shading...", u"&Rahmen und Schattierung...", u"&Bordures et trame...", u"&Bordi e sfondo...",
      u"&Bordes y sombreado..."}},
    {kEditorTabs, {u"&Tabs...", u"&Tabstopps...", u"&Tabulations...", u"&Tabulazioni...", u"&Tabulaciones..."}},
    {kEditorObject, {u"Ob&ject...", u"Ob&jekt...", u"Ob&jet...", u"O&ggetto...", u"Ob&jeto..."}},
    {0},
    {kEditorStyles,
     {u"&Edit Styles...", u"Formatvorlagen &bearbeiten...", u"&Modifier les styles...", u"&Modifica stili...",
      u"&Modificar estilos..."}},
    {kEditorDeleteStyle,
     {u"&Delete Style...", u"Formatvorlage &l\u00F6schen...", u"&Supprimer le style...", u"&Elimina stile...",
      u"&Eliminar estilo..."}},
    {0},
    {kEditorSpelling,
     {u"&Spell check^F7", u"Rechtschreib&pr\u00FCfung^F7", u"Correcteur d'&orthographe^F7", u"Controllo o&rtografia^F7",
      u"&Revisi\u00F3n ortogr\u00E1fica^F7"}},
    {kEditorLanguage, {u"&Language", u"Sprac&he", u"&Langue", u"&Lingua", u"&Idioma"}},
};
const S_Entry kTableInsert[] = {
    {kEditorInsertTable, {u"&Table...", u"&Tabelle...", u"&Tableau...", u"&Tabella...", u"&Tabla..."}},
    {0},
    {kRteRowAbove,
     {u"Rows &Above", u"Zeilen &oberhalb", u"Lignes au-&dessus", u"Righe &sopra", u"Filas en la parte &superior"}},
    {kEditorRowBelow,
     {u"Rows &Below", u"Zeilen &unterhalb", u"Lignes en de&ssous", u"Righe s&otto", u"Filas en la parte &inferior"}},
    {kRteColumnLeft,
     {u"Columns to the &Left", u"Spalten nach &links", u"Colonnes \u00E0 &gauche", u"Colonne a &sinistra",
      u"Columnas a la &izquierda"}},
    {kEditorColumnRight,
     {u"Columns to the &Right", u"Spalten nach &rechts", u"Colonnes \u00E0 &droite", u"Colonne a &destra",
      u"Columnas a la &derecha"}},
};
const S_Entry kTableDelete[] = {
    {kEditorDeleteTable, {u"&Table", u"&Tabelle", u"&Tableau", u"&Tabella", u"&Tabla"}},
    {kEditorDeleteColumns, {u"&Columns", u"&Spalten", u"&Colonnes", u"&Colonne", u"&Columnas"}},
    {kEditorDeleteRows, {u"&Rows", u"&Zeilen", u"&Lignes", u"&Righe", u"&Filas"}},
    {kEditorDeleteCells, {u"C&ells", u"Z&ellen", u"C&ellules", u"C&elle", u"C&eldas"}},
};
const S_Entry kTableSelect[] = {
    {kEditorSelectTable, {u"&Table", u"&Tabelle", u"&Tableau", u"&Tabella", u"&Tabla"}},
    {kEditorSelectColumn, {u"&Column", u"&Spalte", u"&Colonne", u"&Colonna", u"&Columna"}},
    {kEditorSelectRow, {u"&Row", u"&Zeile", u"&Ligne", u"&Riga", u"&Fila"}},
};
const S_Entry kTable[] = {
    {0, {u"&Insert", u"&Einf\u00FCgen", u"&Ins\u00E9rer", u"&Inserisci", u"&Insertar"}, kTableInsert},
    {0, {u"&Delete", u"&L\u00F6schen", u"&Supprimer", u"&Elimina", u"&Eliminar"}, kTableDelete},
    {0, {u"&Select", u"&Markieren", u"S\u00E9&lectionner", u"&Seleziona", u"&Seleccionar"}, kTableSelect},
    {0},
    {kEditorMergeCells,
     {u"&Merge Cells", u"Zellen &verbinden", u"&Fusionner les cellules", u"&Unisci celle", u"&Combinar celdas"}},
    {kEditorSplitCell, {u"S&plit Cell", u"Zelle &teilen", u"&Diviser la cellule", u"&Dividi cella", u"&Dividir celda"}},
    {kEditorTableProperties,
     {u"Table P&roperties...", u"Tabellen&eigenschaften...", u"P&ropri\u00E9t\u00E9s du tableau...",
      u"P&ropriet\u00E0 tabella...", u"P&ropiedades de tabla..."}},
};
const S_Entry kMenus[] = {
    {0, {u"&File", u"&Datei", u"&Fichier", u"&File", u"&Archivo"}, kFile, In::Both},
    {0, {u"&Edit", u"&Bearbeiten", u"&\u00C9dition", u"&Modifica", u"&Edici\u00F3n"}, kEdit, In::Both},
    {0, {u"&View", u"&Ansicht", u"&Affichage", u"&Visualizza", u"&Ver"}, kView, In::Both},
    {0, {u"&Insert", u"&Einf\u00FCgen", u"&Insertion", u"&Inserisci", u"&Insertar"}, kInsert},
    {0, {u"F&ormat", u"F&ormat", u"F&ormat", u"F&ormato", u"F&ormato"}, kFormat},
    {0, {u"&Table", u"&Tabelle", u"&Tableau", u"&Tabella", u"&Tabla"}, kTable},
};

HMENU Build(std::span<const S_Entry> entries, bool isResult, bool isPopup)
{
    return BuildEditorMenu(isPopup ? CreatePopupMenu() : CreateMenu(), entries,
                           [isResult](const S_Entry& entry) { return isResult && entry.in == In::Editor; });
}

} // namespace

uint32_t ToEditorCommand(uint32_t command)
{
    static constexpr std::pair<uint32_t, uint32_t> kOthers[] = {
        {ID_EDIT_COPY, kRteCopy},
        {ID_EDIT_CUT, kRteCut},
        {ID_EDIT_PASTE, kRtePaste},
        {ID_EDIT_UNDO, kRteUndo},
        {ID_EDIT_REDO, kRteRedo},
        {ID_EDIT_FIND, kEditorFind},
        {634, kEditorFind},
        {ID_EDIT_REPLACE, kEditorReplace},
        {ID_FILE_PRINT, kEditorPrint},
        {kRteDelete, kEditorContents},
        {kRteSpelling, kEditorSpelling},
    };
    const auto found = std::ranges::find(kOthers, command, &std::pair<uint32_t, uint32_t>::first);
    return found == std::end(kOthers) ? command : found->second;
}

int32_t GetEditorGraphic(uint32_t command)
{
    static constexpr std::pair<uint32_t, int32_t> kGraphics[] = {
        {kEditorPreview, 29}, {kEditorPrint, 28},     {kRteUndo, 24},          {kRteRedo, 25},
        {kRteCut, 19},        {kRteCopy, 20},         {kRtePaste, 21},         {kEditorContents, 22},
        {kEditorFind, 23},    {kRteFont, 26},         {kEditorParagraph, 27},  {kEditorBullets, 33},
        {kRteShowGrid, 30},   {kEditorSplitCell, 31}, {kEditorMergeCells, 32},
    };
    const auto found = std::ranges::find(kGraphics, command, &std::pair<uint32_t, int32_t>::first);
    return found == std::end(kGraphics) ? 0 : found->second;
}

HMENU BuildEditorMenu(bool isResult)
{
    return Build(kMenus, isResult, false);
}

HMENU BuildEditorContextMenu(bool isResult, bool isInTable)
{
    const HMENU menu = Build(std::span(kEdit).first(9), isResult, true);
    if (isResult)
        return menu;
    AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
    for (const S_Entry& entry : std::span(kFormat).first(3))
        AppendMenu(menu, MF_STRING, entry.command, entry.text.ForThread());
    if (isInTable) {
        AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
        AppendMenu(menu, MF_POPUP | MF_STRING, Build(kTable, isResult, true), kMenus[5].text.ForThread());
    }
    return menu;
}

} // namespace client
