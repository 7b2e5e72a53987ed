#include "editors/engine/html_commands.h"

#include "editors/dialogs/html_dialogs.h"
#include "editors/engine/rte.h"
#include "editors/engine/rte_menus.h"

#include "platform/dialog/choices.h"
#include "platform/dialog/dialog.h"
#include "rich_text/html_reader.h"

#include <algorithm>
#include <span>

namespace client {

namespace {

using Engine = C_RichTextEngine;

// --- Looks ----------------------------------------------------------------------------------------------------------

template <uint32_t style> void Toggle(HWND, Engine& engine, DialogCountry)
{
    const bool isSet = engine.GetCharacterFormat().style & style;
    engine.ChangeCharacterFormat(
        [isSet](S_CharacterFormat& format) { format.style = isSet ? format.style & ~style : format.style | style; });
}
template <uint32_t style> bool Has(const Engine& engine)
{
    return engine.GetCharacterFormat().style & style;
}

constexpr char16_t kTypewriter[] = u"Courier New"; // as pages mean by "code", "kbd", "samp" and "tt"

void UseTypewriter(HWND, Engine& engine, DialogCountry)
{
    engine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.face = kTypewriter; });
}

void UsePlainText(HWND, Engine& engine, DialogCountry)
{
    const S_CharacterFormat usual = *engine.GetDocument().defaultFormat;
    engine.ChangeCharacterFormat([&usual](S_CharacterFormat& format) {
        S_CharacterFormat plain = usual;
        plain.field = format.field;
        plain.object = format.object;
        format = plain;
    });
}

void ChooseTextColour(HWND owner, Engine& engine, DialogCountry)
{
    const COLORREF now = engine.GetCharacterFormat().colour;
    ColorQuestion question{owner, now == kAutomaticColour ? 0 : now};
    if (ChooseColor(question))
        engine.ChangeCharacterFormat([&question](S_CharacterFormat& format) { format.colour = question.colour; });
}

template <TextAlignment alignment> void Align(HWND, Engine& engine, DialogCountry)
{
    engine.ChangeParagraphFormat([](S_ParagraphFormat& format) { format.alignment = alignment; });
}
template <TextAlignment alignment> bool IsAligned(const Engine& engine)
{
    return engine.GetParagraphFormat().alignment == alignment;
}

// --- Paragraphs -----------------------------------------------------------------------------------------------------

constexpr int16_t kNoHeading = 9;

// From the largest, 0, on; kNoHeading: an ordinary paragraph.
template <int16_t level> void MakeHeading(HWND, Engine& engine, DialogCountry)
{
    static constexpr int16_t kSmallest = 5;
    constexpr int32_t kGap = 120;
    constexpr bool isHeading = level < kNoHeading;
    const int32_t usual = engine.GetDocument().defaultFormat->size;
    const int32_t size = isHeading ? GetHeadingSize(usual, std::min(level, kSmallest)) : usual;
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    engine.ChangeParagraphFormat([size](S_ParagraphFormat& format) {
        format.outlineLevel = isHeading ? std::min(level, kSmallest) : kNoHeading;
        format.before = format.after = isHeading ? size * 2 / 3 : kGap;
        format.keepWithNext = isHeading;
    });
    const S_TextRange selection = engine.GetSelection();
    const S_TextRange range{engine.GetParagraphRange(selection.begin).begin,
                            engine.GetParagraphRange(selection.end).end};
    engine.ChangeCharacterFormat(range, [size](S_CharacterFormat& format) {
        format.size = size;
        format.style = isHeading ? format.style | kBold : format.style & ~uint32_t{kBold};
    });
}
template <int16_t level> bool IsHeading(const Engine& engine)
{
    return engine.GetParagraphFormat().outlineLevel == level;
}

void Indent(HWND, Engine& engine, DialogCountry)
{
    constexpr int32_t kQuote = 600;
    const int32_t by = engine.GetParagraphFormat().left >= kQuote ? -kQuote : kQuote;
    engine.ChangeParagraphFormat([by](S_ParagraphFormat& format) {
        format.left += by;
        format.right = std::max(format.right + by, 0);
    });
}

template <int32_t kind> void MakeList(HWND, Engine& engine, DialogCountry)
{
    const S_ListLevel* now = engine.GetList();
    S_ListLevel level;
    level.numberKind = kind;
    level.text = kind == S_ListLevel().numberKind ? std::u16string(u"\u2022") : std::u16string{u'\0', u'.'};
    engine.SetList(now && now->numberKind == kind ? std::nullopt : std::optional(level));
}
template <int32_t kind> bool IsList(const Engine& engine)
{
    return engine.GetList() && engine.GetList()->numberKind == kind;
}
template <int16_t level> void SetListLevel(HWND, Engine& engine, DialogCountry)
{
    if (engine.GetList())
        engine.ChangeListLevel(level - engine.GetParagraphFormat().listLevel);
}

void InsertRule(HWND, Engine& engine, DialogCountry)
{
    Engine page;
    page.SetHtmlText("<p></p><hr><p></p>");
    engine.PasteRtf(page.GetRtfText({0, page.GetLastPlace()}));
}

// --- Tables ---------------------------------------------------------------------------------------------------------

bool IsInTable(const Engine& engine)
{
    return engine.GetCell().has_value();
}

template <bool behind> void InsertColumn(HWND, Engine& engine, DialogCountry)
{
    engine.InsertColumn(behind);
}
template <bool behind> void InsertRow(HWND, Engine& engine, DialogCountry)
{
    engine.InsertRow(behind);
}
template <CellScope scope> void Delete(HWND, Engine& engine, DialogCountry)
{
    engine.DeleteCells(scope);
}

void ChooseBorderColour(HWND owner, Engine& engine, DialogCountry)
{
    ColorQuestion question{owner, 0};
    if (!ChooseColor(question))
        return;
    engine.ChangeCells(CellScope::Table, [&question](S_CellFormat& cell, int32_t, int32_t) {
        for (S_Border* border : {&cell.borders.left, &cell.borders.top, &cell.borders.right, &cell.borders.bottom})
            border->colour = question.colour;
    });
}

// --- Commands -------------------------------------------------------------------------------------------------------

enum : uint32_t {
    kFirstHeading = 12112,
    kQuote = 12119,
    kPreformatted = 12121,
    kTypewriterText = 12122,
    kAddress = 12123,
    kParagraph = 12124,
    kAlignLeft = 12125,
    kAlignRight = 12126,
    kAlignCentre = 12127,
    kJustify = 12128,
    kBoldText = 12129,
    kItalicText = 12130,
    kUnderlinedText = 12131,
    kSuper = 12132,
    kSub = 12133,
    kStrike = 12134,
    kPlainText = 12135,
    kNumbered = 12136,
    kBulleted = 12137,
    kFirstListLevel = 12138,
    kExample = 12148,
    kKeyboard = 12149,
    kSample = 12150,
    kVariable = 12151,
    kNormalType = 12152,
    kRule = 12153,
    kRuleLook = 12154,
    kPicture = 12155,
    kLink = 12156,
    kTable = 12166,
    kRowAbove = 12167,
    kRowBelow = 12168,
    kDeleteRow = 12169,
    kColumnLeft = 12170,
    kColumnRight = 12171,
    kDeleteColumn = 12172,
    kColour = 12174,
    kFontSize = 12175,
    kEditLink = 12176,
    kInsertName = 12301,
    kBorders = 701,
    kBorderColour = 786,
};
constexpr int32_t kBullets = 23, kNumbers = 0;

constexpr S_HtmlCommand kCommands[] = {
    {kFirstHeading, MakeHeading<0>, IsHeading<0>},
    {kFirstHeading + 1, MakeHeading<1>, IsHeading<1>},
    {kFirstHeading + 2, MakeHeading<2>, IsHeading<2>},
    {kFirstHeading + 3, MakeHeading<3>, IsHeading<3>},
    {kFirstHeading + 4, MakeHeading<4>, IsHeading<4>},
    {kFirstHeading + 5, MakeHeading<5>, IsHeading<5>},
    {kFirstHeading + 6, MakeHeading<6>}, // pages know six
    {kQuote, Indent},
    {kPreformatted, UseTypewriter},
    {kTypewriterText, UseTypewriter},
    {kAddress, Toggle<kItalic>},
    {kParagraph, MakeHeading<kNoHeading>, IsHeading<kNoHeading>},
    {kAlignLeft, Align<TextAlignment::Left>, IsAligned<TextAlignment::Left>},
    {kAlignRight, Align<TextAlignment::Right>, IsAligned<TextAlignment::Right>},
    {kAlignCentre, Align<TextAlignment::Centre>, IsAligned<TextAlignment::Centre>},
    {kJustify, Align<TextAlignment::Justified>, IsAligned<TextAlignment::Justified>},
    {kBoldText, Toggle<kBold>, Has<kBold>},
    {kItalicText, Toggle<kItalic>, Has<kItalic>},
    {kUnderlinedText, Toggle<kUnderlined>, Has<kUnderlined>},
    {kSuper, Toggle<kSuperscript>, Has<kSuperscript>},
    {kSub, Toggle<kSubscript>, Has<kSubscript>},
    {kStrike, Toggle<kStruckOut>, Has<kStruckOut>},
    {kPlainText, UsePlainText},
    {kNumbered, MakeList<kNumbers>, IsList<kNumbers>},
    {kBulleted, MakeList<kBullets>, IsList<kBullets>},
    {kFirstListLevel, SetListLevel<0>},
    {kFirstListLevel + 1, SetListLevel<1>},
    {kFirstListLevel + 2, SetListLevel<2>},
    {kFirstListLevel + 3, SetListLevel<3>},
    {kFirstListLevel + 4, SetListLevel<4>},
    {kFirstListLevel + 5, SetListLevel<5>},
    {kFirstListLevel + 6, SetListLevel<6>},
    {kExample, UseTypewriter},
    {kKeyboard, UseTypewriter},
    {kSample, UseTypewriter},
    {kVariable, Toggle<kItalic>},
    {kNormalType, UsePlainText},
    {kRule, InsertRule},
    {kRuleLook, ShowHtmlRuleDialog, nullptr, IsHtmlRule},
    {kPicture, ShowHtmlPictureDialog},
    {kLink, ShowHtmlLinkDialog},
    {kTable, ShowInsertPageTableDialog},
    {kRowAbove, InsertRow<false>, nullptr, IsInTable},
    {kRowBelow, InsertRow<true>, nullptr, IsInTable},
    {kDeleteRow, Delete<CellScope::Row>, nullptr, IsInTable},
    {kColumnLeft, InsertColumn<false>, nullptr, IsInTable},
    {kColumnRight, InsertColumn<true>, nullptr, IsInTable},
    {kDeleteColumn, Delete<CellScope::Column>, nullptr, IsInTable},
    {kColour, ChooseTextColour},
    {kFontSize, ShowHtmlFontSizeDialog},
    {kEditLink, ShowHtmlLinkEditDialog},
    {kInsertName, ShowHtmlNameDialog},
    {kBorders, ShowTableBorderDialog, nullptr, IsInTable},
    {kBorderColour, ChooseBorderColour, nullptr, IsInTable},
};

// --- Menus ----------------------------------------------------------------------------------------------------------

struct S_Entry
{
    uint32_t command; // 0: a separator, or a menu when there are entries
    DialogText text;  // "^" before the name of the key
    std::span<const S_Entry> entries;
    bool isInResults = false;
};

const S_Entry kFile[] = {
    {kEditorSaveAs,
     {u"Save As...", u"Speichern unter...", u"Enregistrer sous...", u"Salva con nome...", u"Guardar como..."},
     {},
     true},
    {kEditorPrint,
     {u"Print...^Ctrl+P", u"Drucken...^Strg+P", u"Imprimer...^Ctrl+P", u"Stampa...^Ctrl+P", u"Imprimir...^Ctrl+P"},
     {},
     true},
};
const S_Entry kEdit[] = {
    {kRteUndo, {u"Undo^Ctrl+Z", u"Rückgängig^Strg+Z", u"Annuler^Ctrl+Z", u"Annulla^Ctrl+Z", u"Deshacer^Ctrl+Z"}},
    {kRteCut, {u"Cut^Ctrl+X", u"Ausschneiden^Strg+X", u"Couper^Ctrl+X", u"Taglia^Ctrl+X", u"Cortar^Ctrl+X"}},
    {kRteCopy, {u"Copy^Ctrl+C", u"Kopieren^Strg+C", u"Copier^Ctrl+C", u"Copia^Ctrl+C", u"Copiar^Ctrl+C"}, {}, true},
    {kRtePaste, {u"Paste^Ctrl+V", u"Einfügen^Strg+V", u"Coller^Ctrl+V", u"Incolla^Ctrl+V", u"Pegar^Ctrl+V"}},
    {kRteSelectAll,
     {u"Select All^Ctrl+A", u"Alles markieren^Strg+A", u"Tout sélectionner^Ctrl+A", u"Seleziona tutto^Ctrl+A",
      u"Seleccionar todo^Ctrl+A"},
     {},
     true},
    {kEditorFind,
     {u"Find...^Ctrl+F", u"Suchen...^Strg+F", u"Rechercher...^Ctrl+F", u"Trova...^Ctrl+F", u"Buscar...^Ctrl+F"},
     {},
     true},
    {kEditorReplace,
     {u"Replace...^Ctrl+H", u"Ersetzen...^Strg+H", u"Remplacer...^Ctrl+H", u"Sostituisci...^Ctrl+H",
      u"Reemplazar...^Ctrl+H"}},
};
const S_Entry kView[] = {
    {kEditorEditingView, {u"Editor", u"Editor", u"Éditeur", u"Editor", u"Editor"}},
    {kEditorBrowserView, {u"Browser", u"Browser", u"Navigateur", u"Browser", u"Navegador"}},
    {0},
    {kEditorToolbar,
     {u"Toolbar", u"Symbolleiste", u"Barre d'outils", u"Barra degli strumenti", u"Barra de herramientas"}},
    {kEditorRuler, {u"Ruler", u"Lineal", u"Règle", u"Righello", u"Regla"}},
    {kEditorMenuBar, {u"Menu Bar", u"Menüleiste", u"Barre de menus", u"Barra dei menu", u"Barra de menús"}, {}, true},
    {kRteShowMarks,
     {u"Show Paragraph Markers", u"Absatzmarken anzeigen", u"Marques de paragraphe", u"Mostra segni di paragrafo",
      u"Mostrar marcas de párrafo"},
     {},
     true},
    {kRteRefresh, {u"Refresh", u"Aktualisieren", u"Actualiser", u"Aggiorna", u"Actualizar"}},
};
const S_Entry kInsert[] = {
    {kLink, {u"Link...", u"Link...", u"Lien...", u"Collegamento...", u"Vínculo..."}},
    {kInsertName, {u"Name...", u"Name...", u"Nom...", u"Nome...", u"Nombre..."}},
    {kPicture, {u"Image...", u"Grafik...", u"Image...", u"Immagine...", u"Imagen..."}},
    {kRule,
     {u"Horizontal Separator", u"Horizontale Linie", u"Ligne horizontale", u"Linea orizzontale", u"Línea horizontal"}},
};
const S_Entry kFont[] = {
    {kPlainText, {u"Normal", u"Normal", u"Normal", u"Normale", u"Normal"}},
    {kBoldText, {u"Bold", u"Fett", u"Gras", u"Grassetto", u"Negrita"}},
    {kUnderlinedText, {u"Underline", u"Unterstrichen", u"Souligné", u"Sottolineato", u"Subrayado"}},
    {kItalicText, {u"Italic", u"Kursiv", u"Italique", u"Corsivo", u"Cursiva"}},
    {kSuper, {u"Superscribe", u"Hochgestellt", u"Exposant", u"Apice", u"Superíndice"}},
    {kSub, {u"Subscribe", u"Tiefgestellt", u"Indice", u"Pedice", u"Subíndice"}},
    {kStrike, {u"Strike", u"Durchgestrichen", u"Barré", u"Barrato", u"Tachado"}},
    {0},
    {kNormalType, {u"Normal Type", u"Normale Schrift", u"Type normal", u"Tipo normale", u"Tipo normal"}},
    {kExample, {u"Example", u"Beispiel", u"Exemple", u"Esempio", u"Ejemplo"}},
    {kKeyboard, {u"Keyboard", u"Tastatur", u"Clavier", u"Tastiera", u"Teclado"}},
    {kSample, {u"Sample", u"Muster", u"Échantillon", u"Campione", u"Muestra"}},
    {kVariable, {u"Variable", u"Variable", u"Variable", u"Variabile", u"Variable"}},
    {kTypewriterText,
     {u"Typewriter", u"Schreibmaschine", u"Machine à écrire", u"Macchina da scrivere", u"Máquina de escribir"}},
    {0},
    {kFontSize, {u"Size...", u"Größe...", u"Taille...", u"Dimensione...", u"Tamaño..."}},
    {kColour, {u"Color...", u"Farbe...", u"Couleur...", u"Colore...", u"Color..."}},
};
const S_Entry kAlignment[] = {
    {kAlignLeft, {u"Left", u"Links", u"Gauche", u"Sinistra", u"Izquierda"}},
    {kAlignRight, {u"Right", u"Rechts", u"Droite", u"Destra", u"Derecha"}},
    {kAlignCentre, {u"Center", u"Zentriert", u"Centré", u"Centro", u"Centro"}},
    {kJustify, {u"Justify", u"Blocksatz", u"Justifié", u"Giustificato", u"Justificado"}},
};
const S_Entry kHeader[] = {
    {kFirstHeading, {u"Header 1", u"Überschrift 1", u"Titre 1", u"Titolo 1", u"Título 1"}},
    {kFirstHeading + 1, {u"Header 2", u"Überschrift 2", u"Titre 2", u"Titolo 2", u"Título 2"}},
    {kFirstHeading + 2, {u"Header 3", u"Überschrift 3", u"Titre 3", u"Titolo 3", u"Título 3"}},
    {kFirstHeading + 3, {u"Header 4", u"Überschrift 4", u"Titre 4", u"Titolo 4", u"Título 4"}},
    {kFirstHeading + 4, {u"Header 5", u"Überschrift 5", u"Titre 5", u"Titolo 5", u"Título 5"}},
    {kFirstHeading + 5, {u"Header 6", u"Überschrift 6", u"Titre 6", u"Titolo 6", u"Título 6"}},
    {kFirstHeading + 6, {u"Header 7", u"Überschrift 7", u"Titre 7", u"Titolo 7", u"Título 7"}},
};
const S_Entry kList[] = {
    {kBulleted, {u"Enumerations", u"Aufzählung", u"Énumération", u"Elenco puntato", u"Enumeración"}},
    {kNumbered, {u"Numeric", u"Nummerierung", u"Numérotation", u"Elenco numerato", u"Numeración"}},
    {0},
    {kFirstListLevel, {u"Level 1", u"Ebene 1", u"Niveau 1", u"Livello 1", u"Nivel 1"}},
    {kFirstListLevel + 1, {u"Level 2", u"Ebene 2", u"Niveau 2", u"Livello 2", u"Nivel 2"}},
    {kFirstListLevel + 2, {u"Level 3", u"Ebene 3", u"Niveau 3", u"Livello 3", u"Nivel 3"}},
    {kFirstListLevel + 3, {u"Level 4", u"Ebene 4", u"Niveau 4", u"Livello 4", u"Nivel 4"}},
    {kFirstListLevel + 4, {u"Level 5", u"Ebene 5", u"Niveau 5", u"Livello 5", u"Nivel 5"}},
    {kFirstListLevel + 5, {u"Level 6", u"Ebene 6", u"Niveau 6", u"Livello 6", u"Nivel 6"}},
    {kFirstListLevel + 6, {u"Level 7", u"Ebene 7", u"Niveau 7", u"Livello 7", u"Nivel 7"}},
};
const S_Entry kOther[] = {
    {kQuote, {u"Block quote", u"Zitat", u"Citation", u"Citazione", u"Cita"}},
    {kAddress, {u"Address", u"Adresse", u"Adresse", u"Indirizzo", u"Dirección"}},
    {kPreformatted, {u"Preformat", u"Vorformatiert", u"Préformaté", u"Preformattato", u"Preformateado"}},
};
const S_Entry kParagraphs[] = {
    {kParagraph, {u"Normal", u"Normal", u"Normal", u"Normale", u"Normal"}},
    {0, {u"Alignment", u"Ausrichtung", u"Alignement", u"Allineamento", u"Alineación"}, kAlignment},
    {0, {u"Header", u"Überschrift", u"Titre", u"Titolo", u"Título"}, kHeader},
    {0, {u"List", u"Liste", u"Liste", u"Elenco", u"Lista"}, kList},
    {0, {u"Other", u"Weitere", u"Autres", u"Altro", u"Otros"}, kOther},
};
const S_Entry kFormat[] = {
    {0, {u"Font", u"Schrift", u"Police", u"Carattere", u"Fuente"}, kFont},
    {0, {u"Paragraph", u"Absatz", u"Paragraphe", u"Paragrafo", u"Párrafo"}, kParagraphs},
    {kRuleLook,
     {u"Horizontal Rule...", u"Horizontale Linie...", u"Ligne horizontale...", u"Linea orizzontale...",
      u"Línea horizontal..."}},
    {kEditLink, {u"Link...", u"Link...", u"Lien...", u"Collegamento...", u"Vínculo..."}},
};
const S_Entry kTableInsert[] = {
    {kTable, {u"Table...", u"Tabelle...", u"Tableau...", u"Tabella...", u"Tabla..."}},
    {kColumnLeft,
     {u"Insert Column", u"Spalte einfügen", u"Insérer une colonne", u"Inserisci colonna", u"Insertar columna"}},
    {kColumnRight,
     {u"Append Column", u"Spalte anfügen", u"Ajouter une colonne", u"Aggiungi colonna", u"Agregar columna"}},
    {kRowAbove, {u"Insert Row", u"Zeile einfügen", u"Insérer une ligne", u"Inserisci riga", u"Insertar fila"}},
    {kRowBelow, {u"Append Row", u"Zeile anfügen", u"Ajouter une ligne", u"Aggiungi riga", u"Agregar fila"}},
};
const S_Entry kTableDelete[] = {
    {kDeleteColumn, {u"Column", u"Spalte", u"Colonne", u"Colonna", u"Columna"}},
    {kDeleteRow, {u"Row", u"Zeile", u"Ligne", u"Riga", u"Fila"}},
};
const S_Entry kTableLooks[] = {
    {kBorders, {u"Border...", u"Rahmen...", u"Bordure...", u"Bordo...", u"Borde..."}},
    {kBorderColour,
     {u"Border Color...", u"Rahmenfarbe...", u"Couleur de bordure...", u"Colore del bordo...", u"Color del borde..."}},
};
const S_Entry kTables[] = {
    {0, {u"Insert", u"Einfügen", u"Insérer", u"Inserisci", u"Insertar"}, kTableInsert},
    {0, {u"Delete", u"Löschen", u"Supprimer", u"Elimina", u"Eliminar"}, kTableDelete},
    {0,
     {u"Table Properties", u"Tabelleneigenschaften", u"Propriétés du tableau", u"Proprietà tabella",
      u"Propiedades de tabla"},
     kTableLooks},
};
const S_Entry kMenus[] = {
    {0, {u"File", u"Datei", u"Fichier", u"File", u"Archivo"}, kFile, true},
    {0, {u"Edit", u"Bearbeiten", u"Édition", u"Modifica", u"Edición"}, kEdit, true},
    {0, {u"View", u"Ansicht", u"Affichage", u"Visualizza", u"Ver"}, kView, true},
    {0, {u"Insert", u"Einfügen", u"Insertion", u"Inserisci", u"Insertar"}, kInsert},
    {0, {u"Format", u"Format", u"Format", u"Formato", u"Formato"}, kFormat},
    {0, {u"Table", u"Tabelle", u"Tableau", u"Tabella", u"Tabla"}, kTables},
};

HMENU Build(std::span<const S_Entry> entries, bool isResult, bool isTop)
{
    return BuildEditorMenu(isTop ? CreateMenu() : CreatePopupMenu(), entries,
                           [isResult](const S_Entry& entry) { return isResult && !entry.isInResults; });
}

} // namespace

const S_HtmlCommand* FindHtmlCommand(uint32_t id)
{
    const auto found = std::ranges::find(kCommands, id, &S_HtmlCommand::id);
    return found == std::end(kCommands) ? nullptr : &*found;
}

HMENU BuildHtmlMenu(bool isResult)
{
    return Build(kMenus, isResult, true);
}

} // namespace client
