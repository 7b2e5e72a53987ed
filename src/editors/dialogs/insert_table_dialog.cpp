// Asks how many rows and columns a new table has.
#include "editors/dialogs/dialog_kit.h"

#include "base/process/client_settings.h"
#include "base/text/strings.h"
#include "resources/texts/pages_and_tables.h"

#include <algorithm>

namespace client {

namespace {

enum { kColumns = 101, kRows, kWidth, kIsFixed, kFitsTexts };

// Shown in the width field in place of a number, and recognised there by OnOK whatever its case.
constexpr UiText kAuto = {u"Auto"};
constexpr DialogItem kCountItems[] = {
    Label(7, 7, 104, texts::kNumberOfColumnsLabel),
    Field(kColumns, 113, 7),
    Arrows(kColumns),
    Label(7, 25, 104, texts::kNumberOfRows),
    Field(kRows, 113, 25),
    Arrows(kRows),
    OkButton(57, 46),
    CancelButton(111, 46),
};
// The first six entries are the rows for columns and rows of the smaller dialog. Reordering
// kCountItems therefore changes this dialog too; only the buttons have places of their own.
constexpr DialogItem kInsertItems[] = {
    kCountItems[0],
    kCountItems[1],
    kCountItems[2],
    kCountItems[3],
    kCountItems[4],
    kCountItems[5],
    Group(7, 43, 192, 46, texts::kAutoFitBehavior),
    Radio(kIsFixed, 13, 55, 120, texts::kFixedColumnWidthCm, true),
    Field(kWidth, 141, 54),
    Arrows(kWidth),
    Radio(kFitsTexts, 13, 71, 180, texts::kAutoFitToContents),
    OkButton(95, 96),
    CancelButton(149, 96),
};
constexpr DialogTemplate kCountDialog{texts::kInsertTable, 0, 168, 67, kCountItems};
constexpr DialogTemplate kInsertDialog{texts::kInsertTable, 0, 206, 117, kInsertItems};

class C_RtfTableCreateDlg : public C_EditorDialog
{
public:
    C_RtfTableCreateDlg(HWND owner, bool asksForWidth, DialogCountry country)
        : C_EditorDialog(asksForWidth ? kInsertDialog : kCountDialog, owner, country, Measures(asksForWidth))
        , mAsksForWidth(asksForWidth)
    {
    }

    int32_t columns = 5;
    int32_t rows = 2;
    int32_t width = 0; // of each column; 0: the table is as wide as the text
    bool fitsTexts = false;

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        SetMeasure(kColumns, columns);
        SetMeasure(kRows, rows);
        if (!mAsksForWidth)
            return TRUE;
        // The lowest value is set first, because OnStepped reads it from the field and then puts
        // "Auto" in its place.
        SetMeasure(kWidth, CmToTwips(kNoWidth / 100.0));
        OnStepped(kWidth);
        CheckDlgButton(kIsFixed, TRUE);
        Enable(kFitsTexts, g_ClientSettings.rtfTableAutoWidth != 0);
        return TRUE;
    }

    void OnItem(int id, UINT code) override
    {
        if (code == BN_CLICKED && (id == kIsFixed || id == kFitsTexts))
            Enable(kWidth, id == kIsFixed);
    }

    void OnStepped(int field) override
    {
        // Stepping down from 0.29 cm reaches 0.28, which is shown as "Auto". A field without a
        // readable number counts as 0 and becomes "Auto" as well.
        if (field == kWidth && PeekMeasure(kWidth).value_or(0) < CmToTwips(kNarrowest / 100.0))
            SetDlgItemText(kWidth, kAuto.ForThread());
    }

    void OnOK() override
    {
        if (!TakeMeasure(kColumns, columns) || !TakeMeasure(kRows, rows))
            return;
        fitsTexts = mAsksForWidth && IsChecked(kFitsTexts);
        const std::u16string text = GetDlgItemText(kWidth);
        width = 0;
        // The width stays 0 for "Auto", for columns that fit their texts, and in the dialog that
        // has no width field.
        if (mAsksForWidth && !fitsTexts && C_StringU(std::u16string_view(text)).CompareNoCase(kAuto.ForThread()) != 0) {
            // TakeMeasure isn't used here, since the range given to the field begins at kNoWidth
            // and would let 0.28 cm through as a real width. This check begins at kNarrowest.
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
    // In hundredths of a centimetre. The arrows' lowest value stands for "no width".
    static constexpr int32_t kNoWidth = 28;
    static constexpr int32_t kNarrowest = 29;
    static constexpr int32_t kWidest = 1114;

    // Static because it runs before the base is constructed. The width is listed only for the
    // dialog that has its field.
    static std::vector<S_Measure> Measures(bool asksForWidth)
    {
        std::vector<S_Measure> measures = {{kColumns, 1, 63, MeasureUnit::Count},
                                           {kRows, 1, 32767, MeasureUnit::Count}};
        if (asksForWidth)
            measures.push_back({kWidth, kNoWidth, kWidest});
        return measures;
    }

    const bool mAsksForWidth;
};

// Returns the width of a table that fills the column of text, or the cell, with the caret.
int32_t FindRoom(const C_RichTextEngine& engine)
{
    if (const auto cell = engine.GetCell()) {
        const RowFormatPtr row = engine.GetRowFormat(*cell);
        const auto column = static_cast<size_t>(cell->column);
        // For a cell from 2000 to 5000 with paddings of 100 on each side, 2800 remain.
        return row->cells[column].right - row->GetCellLeft(column) - row->paddingLeft - row->paddingRight;
    }
    // Takes the narrowest column, so that the table fits whichever column of the section it lands
    // in. There must be at least one.
    return std::ranges::min(engine.GetSection().GetColumns(), {}, &S_TextColumn::width).width;
}

void InsertTable(HWND owner, C_RichTextEngine& engine, DialogCountry country, bool asksForWidth)
{
    if (!engine.MayChange(engine.GetSelection()))
        return;
    C_RtfTableCreateDlg dialog(owner, asksForWidth, country);
    if (dialog.DoModal() != IDOK)
        return;
    // The engine gets the width of the whole table: 3 columns of 1000 make 3000. A width of 0
    // means that the table fills the room at the caret.
    engine.InsertTable(dialog.rows, dialog.columns, dialog.width ? dialog.width * dialog.columns : FindRoom(engine),
                       dialog.fitsTexts);
}

} // namespace

void ShowInsertTableDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    InsertTable(owner, engine, country, true);
}

void ShowInsertPageTableDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    // Without a width field, the table takes all the room there is and its columns don't adapt to
    // their texts.
    InsertTable(owner, engine, country, false);
}

} // namespace client
