// How many rows and columns a new table has.
#include "editors/dialogs/dialog_kit.h"

#include "base/strings.h"

#include <algorithm>

namespace client {

namespace {

enum { kColumns = 101, kRows, kWidth };

constexpr DialogText kAuto = {u"Auto"};
constexpr DialogItem kInsertItems[] = {
    Label(7, 7, 104,
          {u"Number of &columns:", u"Anzahl der &Spalten:", u"Nombre de &colonnes :", u"Numero di &colonne:",
           u"N\u00FAmero de &columnas:"}),
    Field(kColumns, 113, 7),
    Arrows(kColumns),
    Label(7, 25, 104,
          {u"Number of &rows:", u"Anzahl der &Zeilen:", u"Nombre de &lignes :", u"Numero di &righe:",
           u"N\u00FAmero de &filas:"}),
    Field(kRows, 113, 25),
    Arrows(kRows),
    Label(7, 43, 104,
          {u"Fixed column &width (cm):", u"Feste Spalten&breite (cm):", u"L&argeur de colonne (cm) :",
           u"&Larghezza colonne (cm):", u"&Ancho de columna (cm):"}),
    Field(kWidth, 113, 43),
    Arrows(kWidth),
    OkButton(57, 64),
    CancelButton(111, 64),
};
constexpr DialogTemplate kInsertDialog{
    {u"Insert Table", u"Tabelle einf\u00FCgen", u"Ins\u00E9rer un tableau", u"Inserisci tabella", u"Insertar tabla"},
    0,
    168,
    85,
    kInsertItems};

class C_RtfTableCreateDlg : public C_EditorDialog
{
public:
    C_RtfTableCreateDlg(HWND owner, DialogCountry country)
        : C_EditorDialog(kInsertDialog, owner, country,
                         {{kColumns, 1, 63, MeasureUnit::Count},
                          {kRows, 1, 32767, MeasureUnit::Count},
                          {kWidth, kNoWidth, kWidest}})
    {
    }

    int32_t columns = 5;
    int32_t rows = 2;
    int32_t width = 0; // of a column; 0: all together as wide as the text

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        SetMeasure(kColumns, columns);
        SetMeasure(kRows, rows);
        SetMeasure(kWidth, CmToTwips(kNoWidth / 100.0));
        OnStepped(kWidth);
        return TRUE;
    }

    void OnStepped(int field) override
    {
        if (field == kWidth && PeekMeasure(kWidth).value_or(0) < CmToTwips(kNarrowest / 100.0))
            SetDlgItemText(kWidth, kAuto.ForThread());
    }

    void OnOK() override
    {
        if (!TakeMeasure(kColumns, columns) || !TakeMeasure(kRows, rows))
            return;
        const std::u16string text = GetDlgItemText(kWidth);
        width = 0;
        if (C_StringU(std::u16string_view(text)).CompareNoCase(kAuto.ForThread()) != 0) {
            const std::optional<int32_t> said = PeekMeasure(kWidth);
            if (!said || *said < CmToTwips(kNarrowest / 100.0) || *said > CmToTwips(kWidest / 100.0)) {
                ComplainAboutRange(kWidth, kNarrowest, kWidest, said.has_value());
                return;
            }
            width = *said;
        }
        EndDialog(IDOK);
    }

private:
    // Hundredths of a centimetre. The arrows' lowest value stands for no width.
    static constexpr int32_t kNoWidth = 28;
    static constexpr int32_t kNarrowest = 29;
    static constexpr int32_t kWidest = 1114;
};

// How wide a table is that fills the column of text, or the cell, with the caret.
int32_t FindRoom(const C_RichTextEngine& engine)
{
    if (const auto cell = engine.GetCell()) {
        const RowFormatPtr row = engine.GetRowFormat(*cell);
        const auto column = static_cast<size_t>(cell->column);
        return row->cells[column].right - row->GetCellLeft(column) - row->paddingLeft - row->paddingRight;
    }
    const S_SectionFormat& section = engine.GetSection();
    const int32_t gaps = (section.columns - 1) * section.columnGap;
    return (section.pageWidth - section.left - section.right - gaps) / std::max(section.columns, 1);
}

} // namespace

void ShowInsertTableDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    if (!engine.MayChange(engine.GetSelection()))
        return;
    C_RtfTableCreateDlg dialog(owner, country);
    if (dialog.DoModal() != IDOK)
        return;
    engine.InsertTable(dialog.rows, dialog.columns, dialog.width ? dialog.width * dialog.columns : FindRoom(engine));
}

} // namespace client
