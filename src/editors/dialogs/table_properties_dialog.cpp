// How the rows, columns and cells of a table look.
#include "editors/dialogs/dialog_kit.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace client {

namespace {

// --- Margins of cells -----------------------------------------------------------------------------------------------

using Margins = std::array<std::optional<int32_t>, 4>; // top, left, bottom, right; none where the cells differ

enum { kTopMargin = 101, kLeftMargin, kBottomMargin, kRightMargin };

constexpr DialogItem kOptionItems[] = {
    Group(7, 5, 190, 46,
          {u"Cell margins (cm)", u"Zellenbegrenzungen (cm)", u"Marges des cellules (cm)", u"Margini delle celle (cm)",
           u"M\u00E1rgenes de celda (cm)"}),
    Label(13, 16, 36, {u"&Top:", u"&Oben:", u"&Haut :", u"&Superiore:", u"&Superior:"}),
    Field(kTopMargin, 50, 16, 44),
    Arrows(kTopMargin),
    Label(105, 16, 38, {u"&Left:", u"&Links:", u"&Gauche :", u"Si&nistro:", u"I&zquierdo:"}),
    Field(kLeftMargin, 145, 16, 44),
    Arrows(kLeftMargin),
    Label(13, 33, 36, {u"&Bottom:", u"&Unten:", u"&Bas :", u"&Inferiore:", u"&Inferior:"}),
    Field(kBottomMargin, 50, 33, 44),
    Arrows(kBottomMargin),
    Label(105, 33, 38, {u"&Right:", u"&Rechts:", u"&Droite :", u"&Destro:", u"&Derecho:"}),
    Field(kRightMargin, 145, 33, 44),
    Arrows(kRightMargin),
    OkButton(93, 58),
    CancelButton(147, 58),
};
constexpr DialogTemplate kOptionDialog{
    {u"Cell Options", u"Zellenoptionen", u"Options de cellule", u"Opzioni cella", u"Opciones de celda"},
    0,
    204,
    79,
    kOptionItems};

class C_RtfCellOptionsDlg : public C_EditorDialog
{
public:
    C_RtfCellOptionsDlg(HWND owner, Margins& margins, DialogCountry country)
        : C_EditorDialog(kOptionDialog, owner, country,
                         {{kTopMargin, 0, 214}, {kLeftMargin, 0, 214}, {kBottomMargin, 0, 214}, {kRightMargin, 0, 214}})
        , mMargins(margins)
    {
    }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        for (size_t side = 0; side < mMargins.size(); ++side) {
            if (mMargins[side])
                SetMeasure(kTopMargin + static_cast<int>(side), *mMargins[side]);
        }
        return TRUE;
    }

    void OnOK() override
    {
        Margins margins;
        for (size_t side = 0; side < margins.size(); ++side) {
            const int field = kTopMargin + static_cast<int>(side);
            if (!GetDlgItemText(field).empty() && !TakeMeasure(field, margins[side].emplace()))
                return;
        }
        mMargins = margins;
        EndDialog(IDOK);
    }

private:
    Margins& mMargins;
};

// --- Table properties -----------------------------------------------------------------------------------------------

enum {
    kLeftTable = kPage,
    kCentreTable,
    kRightTable,
    kIndent,
    kBorders,
    kTableText = kPage + 400,

    kHasHeight = 2 * kPage,
    kHeight,
    kHeightRule,
    kMayBreak,
    kIsHeader,
    kRowText = 2 * kPage + 400,

    kColumnWidth = 3 * kPage,
    kHasWidth,

    kTopText = 4 * kPage,
    kMiddleText,
    kBottomText,
    kCellOptions,
    kCellText = 4 * kPage + 400,
};

constexpr DialogText kPageTitles[] = {{u"Table", u"Tabelle", u"Tableau", u"Tabella", u"Tabla"},
                                      {u"Row", u"Zeile", u"Ligne", u"Riga", u"Fila"},
                                      {u"Column", u"Spalte", u"Colonne", u"Colonna", u"Columna"},
                                      {u"Cell", u"Zelle", u"Cellule", u"Cella", u"Celda"}};
constexpr DialogText kHeightRules[] = {{u"At least", u"Mindestens", u"Au moins", u"Minima", u"M\u00EDnimo"},
                                       {u"Exactly", u"Genau", u"Exactement", u"Esatta", u"Exacto"}};
constexpr DWORD kThreeStates = WS_TABSTOP | BS_3STATE;

constexpr DialogItem kPropertyItems[] = {
    Group(14, 26, 228, 30, {u"Alignment", u"Ausrichtung", u"Alignement", u"Allineamento", u"Alineaci\u00F3n"},
          kTableText),
    Radio(kLeftTable, 22, 38, 66, {u"&Left", u"&Links", u"&Gauche", u"&Sinistra", u"&Izquierda"}, true),
    Radio(kCentreTable, 92, 38, 66, {u"&Center", u"&Zentriert", u"&Centr\u00E9", u"&Centrato", u"&Centro"}),
    Radio(kRightTable, 162, 38, 66, {u"&Right", u"&Rechts", u"&Droite", u"&Destra", u"&Derecha"}),
    Label(14, 64, 112,
          {u"&Indent from left (cm):", u"&Einzug von links (cm):", u"&Retrait \u00E0 gauche (cm) :",
           u"&Rientro da sinistra (cm):", u"&Sangr\u00EDa izquierda (cm):"},
          kTableText),
    Field(kIndent, 128, 64),
    Arrows(kIndent),
    Button(kBorders, 14, 84, 110,
           {u"&Borders and Shading...", u"Rah&men und Schattierung...", u"&Bordures et trame...", u"&Bordi e sfondo...",
            u"&Bordes y sombreado..."}),

    Control(
        kHasHeight, WC_BUTTON, kThreeStates, 14, 30, 90, 11,
        {u"&Specify height (cm):", u"&H\u00F6he angeben (cm):", u"&Hauteur (cm) :", u"&Altezza (cm):", u"&Alto (cm):"}),
    Field(kHeight, 106, 29),
    Arrows(kHeight),
    Label(14, 47, 90,
          {u"Row height &is:", u"&Zeilenh\u00F6he:", u"Hauteur de &ligne :", u"Altezza &riga:", u"Alto de &fila:"},
          kRowText),
    Choices(kHeightRule, 106, 47, 72),
    Control(kMayBreak, WC_BUTTON, kThreeStates, 14, 68, 228, 11,
            {u"Allow row to brea&k across pages", u"Zeilenwechsel auf &Seiten zulassen",
             u"Autoriser le fractionnement des lignes sur plusieurs pages",
             u"Consenti in&terruzione di riga tra pagine", u"&Permitir dividir las filas entre p\u00E1ginas"}),
    Control(kIsHeader, WC_BUTTON, kThreeStates, 14, 83, 228, 11,
            {u"Repeat as &header row at the top of each page", u"Als &\u00DCberschrift auf jeder Seite wiederholen",
             u"R\u00E9p\u00E9ter en haut de chaque page en tant que ligne d'en-t\u00EAte",
             u"Ripeti come riga di &intestazione in ogni pagina",
             u"&Repetir como fila de encabezado en cada p\u00E1gina"}),

    Control(kHasWidth, WC_BUTTON, kThreeStates, 14, 30, 118, 11,
            {u"Preferred &width (cm):", u"Bevorzugte &Breite (cm):", u"&Largeur pr\u00E9f\u00E9r\u00E9e (cm) :",
             u"&Larghezza preferita (cm):", u"&Ancho preferido (cm):"}),
    Field(kColumnWidth, 136, 29),
    Arrows(kColumnWidth),

    Group(14, 26, 228, 30,
          {u"Vertical alignment", u"Vertikale Ausrichtung", u"Alignement vertical", u"Allineamento verticale",
           u"Alineaci\u00F3n vertical"},
          kCellText),
    Radio(kTopText, 22, 38, 66, {u"&Top", u"&Oben", u"&Haut", u"In &alto", u"&Arriba"}, true),
    Radio(kMiddleText, 92, 38, 66, {u"&Center", u"&Zentriert", u"&Centr\u00E9", u"&Centrato", u"&Centro"}),
    Radio(kBottomText, 162, 38, 66, {u"&Bottom", u"&Unten", u"&Bas", u"In &basso", u"A&bajo"}),
    Button(kCellOptions, 14, 64, 60,
           {u"&Options...", u"O&ptionen...", u"&Options...", u"&Opzioni...", u"&Opciones..."}),

    OkButton(145, 113),
    CancelButton(199, 113),
    Control(kTabs, WC_TABCONTROL, WS_TABSTOP | WS_CLIPSIBLINGS, 7, 7, 242, 100),
};
constexpr DialogTemplate kPropertyDialog{{u"Table Properties", u"Tabelleneigenschaften",
                                          u"Propri\u00E9t\u00E9s du tableau", u"Propriet\u00E0 tabella",
                                          u"Propiedades de tabla"},
                                         0,
                                         256,
                                         134,
                                         kPropertyItems};

constexpr int32_t kFitsText = -1;

// None where the selected rows or cells differ.
struct S_TableLook
{
    TextAlignment alignment = TextAlignment::Left;
    int32_t indent = 0;
    std::optional<int32_t> height;
    std::optional<bool> mayBreak;
    std::optional<bool> isHeader;
    bool mayBeHeader = false;
    std::optional<int32_t> width; // of a column; kFitsText: as its texts want
    std::optional<S_CellFormat::Vertical> vertical;
    Margins margins;
};

// Takes a further value into one that all have in common.
template <class T> void Compare(std::optional<T>& common, T value, bool isFirst)
{
    if (isFirst)
        common = value;
    else if (common != value)
        common.reset();
}

constexpr int16_t S_CellFormat::*kCellPaddings[] = {&S_CellFormat::paddingTop, &S_CellFormat::paddingLeft,
                                                    &S_CellFormat::paddingBottom, &S_CellFormat::paddingRight};
constexpr int16_t S_RowFormat::*kRowPaddings[] = {&S_RowFormat::paddingTop, &S_RowFormat::paddingLeft,
                                                  &S_RowFormat::paddingBottom, &S_RowFormat::paddingRight};

S_TableLook ReadLook(const C_RichTextEngine& engine, const S_CellPlace& first, const S_CellPlace& last)
{
    S_TableLook look;
    look.mayBeHeader = first.row == 0;
    bool isFirstCell = true;
    const std::vector<RowFormatPtr> rows = engine.GetRowFormats(first);
    for (int32_t index = first.row; index <= last.row; ++index) {
        const RowFormatPtr& row = rows[static_cast<size_t>(index)];
        const bool isFirst = index == first.row;
        if (isFirst) {
            look.alignment = row->alignment;
            look.indent = row->left;
        }
        Compare(look.height, row->height, isFirst);
        Compare(look.mayBreak, !row->keepTogether, isFirst);
        Compare(look.isHeader, row->isHeader, isFirst);
        const auto [from, to] = FindColumns(*row, first.left, last.right);
        for (size_t column = from; column < to; ++column) {
            const S_CellFormat& cell = row->cells[column];
            Compare(look.width, cell.fitsText ? kFitsText : cell.right - row->GetCellLeft(column), isFirstCell);
            Compare(look.vertical, cell.vertical, isFirstCell);
            for (size_t side = 0; side < look.margins.size(); ++side) {
                const int32_t own = cell.*kCellPaddings[side];
                Compare(look.margins[side], own >= 0 ? own : int32_t{(*row).*kRowPaddings[side]}, isFirstCell);
            }
            isFirstCell = false;
        }
    }
    return look;
}

class C_RtfTablePropertiesDlg : public C_EditorDialog
{
public:
    C_RtfTablePropertiesDlg(HWND owner, S_TableLook& look, C_RichTextEngine& engine, DialogCountry country)
        : C_EditorDialog(kPropertyDialog, owner, country,
                         {{kIndent, -3809, 3809}, {kHeight, 0, 5587}, {kColumnWidth, 0, 5587}})
        , mLook(look)
        , mEngine(engine)
    {
    }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        const TextAlignment alignment = mLook.alignment;
        CheckDlgButton(alignment == TextAlignment::Centre  ? kCentreTable
                       : alignment == TextAlignment::Right ? kRightTable
                                                           : kLeftTable,
                       TRUE);
        SetMeasure(kIndent, mLook.indent);
        Enable(kIndent, IsChecked(kLeftTable));

        const int32_t height = mLook.height.value_or(0);
        FillChoices(kHeightRule, kHeightRules, height < 0);
        if (height)
            SetMeasure(kHeight, std::abs(height));
        ShowState(kHasHeight, mLook.height ? std::optional(height != 0) : std::nullopt);
        ShowState(kMayBreak, mLook.mayBreak);
        ShowState(kIsHeader, mLook.isHeader);
        Enable(kIsHeader, mLook.mayBeHeader);

        const bool hasWidth = mLook.width.value_or(kFitsText) != kFitsText;
        if (hasWidth)
            SetMeasure(kColumnWidth, *mLook.width);
        ShowState(kHasWidth, mLook.width ? std::optional(hasWidth) : std::nullopt);
        EnableSizes();
        if (mLook.vertical)
            CheckDlgButton(kTopText + static_cast<int>(*mLook.vertical), TRUE);
        AddPages(kPageTitles, sLastPage);
        return TRUE;
    }

    void OnPageShown() override { sLastPage = GetPage(); }

    void OnItem(int id, UINT code) override
    {
        if (code != BN_CLICKED)
            return;
        switch (id) {
        case kLeftTable:
        case kCentreTable:
        case kRightTable: Enable(kIndent, id == kLeftTable); break;
        case kHasHeight:
        case kHasWidth:
        case kMayBreak:
        case kIsHeader:
            ShowState(id, !IsChecked(id));
            EnableSizes();
            break;
        case kBorders:
            if (IsEditorThere())
                ShowBordersDialog(m_hWnd, mEngine, GetCountry());
            break;
        case kCellOptions: C_RtfCellOptionsDlg(m_hWnd, mLook.margins, GetCountry()).DoModal(); break;
        default: break;
        }
    }

    void OnOK() override
    {
        S_TableLook look = mLook;
        look.alignment = IsChecked(kCentreTable)  ? TextAlignment::Centre
                         : IsChecked(kRightTable) ? TextAlignment::Right
                                                  : TextAlignment::Left;
        look.indent = 0;
        if (look.alignment == TextAlignment::Left && !Take(0, kIndent, look.indent))
            return;
        look.height = GetState(kHasHeight) ? std::optional(0) : std::nullopt;
        if (IsChecked(kHasHeight)) {
            if (!Take(1, kHeight, *look.height))
                return;
            if (GetChoice(kHeightRule) == 1)
                look.height = -*look.height;
        }
        look.mayBreak = GetState(kMayBreak);
        look.isHeader = GetState(kIsHeader);
        look.width = GetState(kHasWidth) ? std::optional(kFitsText) : std::nullopt;
        if (IsChecked(kHasWidth) && !Take(2, kColumnWidth, *look.width))
            return;
        look.vertical.reset();
        for (const auto vertical : {S_CellFormat::Top, S_CellFormat::Middle, S_CellFormat::Bottom}) {
            if (IsChecked(kTopText + static_cast<int>(vertical)))
                look.vertical = vertical;
        }
        mLook = look;
        EndDialog(IDOK);
    }

private:
    void ShowState(int id, std::optional<bool> state)
    {
        CheckDlgButton(id, !state ? BST_INDETERMINATE : *state ? BST_CHECKED : BST_UNCHECKED);
    }
    std::optional<bool> GetState(int id) const
    {
        const UINT state = IsDlgButtonChecked(id);
        return state == BST_INDETERMINATE ? std::nullopt : std::optional(state == BST_CHECKED);
    }

    void EnableSizes()
    {
        Enable(kHeight, IsChecked(kHasHeight));
        Enable(kHeightRule, IsChecked(kHasHeight));
        Enable(kColumnWidth, IsChecked(kHasWidth));
    }

    // A field that is wrong can be seen.
    bool Take(int page, int field, int32_t& value)
    {
        const int former = GetPage();
        TurnTo(page);
        if (!TakeMeasure(field, value))
            return false;
        TurnTo(former);
        return true;
    }

    static inline int sLastPage = 0; // the dialog opens where it was left
    S_TableLook& mLook;
    C_RichTextEngine& mEngine;
};

void ApplyLook(C_RichTextEngine& engine, const S_TableLook& old, const S_TableLook& look)
{
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    if (look.alignment != old.alignment || look.indent != old.indent) {
        engine.ChangeRows(true, [&](S_RowFormat& row) {
            const int32_t distance = look.indent - row.left;
            row.alignment = look.alignment;
            row.left += distance;
            for (S_CellFormat& cell : row.cells)
                cell.right += distance;
        });
    }
    if (look.height != old.height || look.mayBreak != old.mayBreak || look.isHeader != old.isHeader) {
        engine.ChangeRows(false, [&](S_RowFormat& row) {
            row.height = look.height.value_or(row.height);
            row.keepTogether = !look.mayBreak.value_or(!row.keepTogether);
            row.isHeader = look.isHeader.value_or(row.isHeader);
        });
    }
    if (look.width && look.width != old.width) {
        const auto cells = engine.GetSelectedCells();
        engine.ChangeRows(true, [&](S_RowFormat& row) {
            int32_t wider = 0;
            int32_t left = row.left;
            const auto [from, to] = FindColumns(row, cells->first.left, cells->second.right);
            for (size_t column = 0; column < row.cells.size(); ++column) {
                const int32_t right = row.cells[column].right;
                if (column >= from && column < to) {
                    row.cells[column].fitsText = look.width == kFitsText;
                    if (look.width != kFitsText)
                        wider += std::max(*look.width, 30) - (right - left);
                }
                left = right;
                row.cells[column].right = right + wider;
            }
        });
    }
    engine.ChangeCells(CellScope::Cells, [&](S_CellFormat& cell, int32_t, int32_t) {
        cell.vertical = look.vertical.value_or(cell.vertical);
        for (size_t side = 0; side < look.margins.size(); ++side) {
            if (look.margins[side] && look.margins[side] != old.margins[side])
                cell.*kCellPaddings[side] = static_cast<int16_t>(*look.margins[side]);
        }
    });
}

} // namespace

void ShowTablePropertiesDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    const auto cells = engine.GetSelectedCells();
    if (engine.IsReadOnly() || !cells)
        return;
    const S_TableLook old = ReadLook(engine, cells->first, cells->second);
    S_TableLook look = old;
    if (C_RtfTablePropertiesDlg(owner, look, engine, country).DoModal() == IDOK)
        ApplyLook(engine, old, look);
}

} // namespace client
