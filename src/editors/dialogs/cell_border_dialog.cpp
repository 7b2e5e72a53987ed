// Asks how thick the borders of cells are, and how far these are from the texts.
#include "editors/dialogs/dialog_kit.h"
#include "rich_text/tables.h"

#include "resources/texts/pages_and_tables.h"

#include "platform/window/input.h"

#include <algorithm>
#include <array>

namespace client {

namespace {

enum {
    kAllCells = 101,
    kSelectedCells,
    kAllColumns,
    kAllRows,
    kTopWidth,
    kBottomWidth,
    kLeftWidth,
    kRightWidth,
    kCellMargin
};

// Unlike Field, this makes a field that has no Arrows after it. Its limits are kept by Read
// instead.
constexpr DialogItem MmField(int id, int x, int y)
{
    return Control(id, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, x, y, 40, 13);
}

constexpr DialogItem kCellBorderItems[] = {
    Group(7, 5, 92, 66, texts::kRange),
    Radio(kAllCells, 13, 17, 82, texts::kAllCells, true),
    Radio(kSelectedCells, 13, 30, 82, texts::kSelectedCells),
    Radio(kAllColumns, 13, 43, 82, texts::kColumnsChoice),
    Radio(kAllRows, 13, 56, 82, texts::kRowsChoice),
    Group(106, 5, 96, 80, texts::kBorderWidthMm),
    Label(112, 16, 42, texts::kTopBorder),
    MmField(kTopWidth, 156, 16),
    Label(112, 33, 42, texts::kBottomBorder),
    MmField(kBottomWidth, 156, 33),
    Label(112, 50, 42, texts::kLeftBorder),
    MmField(kLeftWidth, 156, 50),
    Label(112, 67, 42, texts::kRightBorder),
    MmField(kRightWidth, 156, 67),
    Group(7, 76, 92, 31, texts::kTextMarginMm),
    MmField(kCellMargin, 13, 88),
    OkButton(98, 113),
    CancelButton(152, 113),
};
constexpr DialogTemplate kCellBorderDialog{texts::kBorderTitle, 0, 209, 134, kCellBorderItems};

// The first four stand in the order of kSides, because ReadCells and ShowTableBorderDialog use one
// index for both. kCellMargin has to stay last, as it is reached through back().
constexpr std::array kFields = {int{kTopWidth}, int{kBottomWidth}, int{kLeftWidth}, int{kRightWidth}, int{kCellMargin}};
constexpr double kTwipsOfMm = 1440 / 25.4;

// The values of the fields, in their order. A value is missing where the cells differ.
using Measures = std::array<std::optional<int32_t>, kFields.size()>;

constexpr S_Border S_Borders::*kSides[] = {&S_Borders::top, &S_Borders::bottom, &S_Borders::left, &S_Borders::right};

// The base class has a private list that is also called mMeasures. It stays empty here, so the
// base's handling of arrows and keys passes these fields by.
class C_RtfTableBorderDlg : public C_EditorDialog
{
public:
    C_RtfTableBorderDlg(HWND owner, const Measures& measures, DialogCountry country)
        : C_EditorDialog(kCellBorderDialog, owner, country)
        , mMeasures(measures)
    {
    }

    // After IDOK each of the five has a value, since OnOK closes the dialog only then.
    const Measures& GetMeasures() const { return mMeasures; }
    CellScope GetScope() const { return mScope; }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        for (size_t index = 0; index < kFields.size(); ++index) {
            // A field stays empty where the cells differ.
            if (mMeasures[index])
                Show(kFields[index], *mMeasures[index]);
        }
        CheckDlgButton(kSelectedCells, TRUE);
        return TRUE;
    }

    // A value outside of a field's limits is corrected when the user leaves the field.
    void OnItem(int id, UINT code) override
    {
        if (code != EN_KILLFOCUS || std::ranges::find(kFields, id) == kFields.end())
            return;
        // An empty field turns into 0 here, while a text that is no number stays until OnOK
        // refuses it. Typing 2 for a border gives 113 twips, which are cut to 60, and the field
        // then reads 1.06.
        if (const std::optional<int32_t> entered = GetDlgItemText(id).empty() ? 0 : Read(id))
            Show(id, *entered);
    }

    void OnOK() override
    {
        // Collected apart, so that a refused field leaves mMeasures as it was; Read compares the
        // texts with it.
        Measures measures;
        for (size_t index = 0; index < kFields.size(); ++index) {
            measures[index] = Read(kFields[index]);
            // Read has already forced numbers into the limits, so only a text that is no number
            // gets here. The two zeros are then not used.
            if (!measures[index]) {
                ComplainAboutRange(kFields[index], 0, 0, false);
                return;
            }
        }
        mMeasures = measures;
        mScope = IsChecked(kAllCells)     ? CellScope::Table
                 : IsChecked(kAllColumns) ? CellScope::Column
                 : IsChecked(kAllRows)    ? CellScope::Row
                                          : CellScope::Cells;
        EndDialog(IDOK);
    }

private:
    std::u16string ToText(int32_t twips) const { return FormatMeasure(twips / kTwipsOfMm, GetCountry()); }
    void Show(int field, int32_t twips) { SetDlgItemText(field, ToText(twips).c_str()); }
    // Returns the nearest value that the field allows. What the user has not changed stays as it is.
    std::optional<int32_t> Read(int field) const
    {
        constexpr int32_t kThickest = 60;
        // The field must be one of kFields, or the index would lie behind the array. OnItem checks
        // that before it calls.
        const auto& former = mMeasures[static_cast<size_t>(std::ranges::find(kFields, field) - kFields.begin())];
        // A border of 80 twips from the document reads 1.41. Parsing that would give 80 again, but
        // cut to 60; comparing the texts first keeps the 80.
        if (former && GetDlgItemText(field) == ToText(*former))
            return former;
        const std::optional<double> entered = ParseMeasure(GetDlgItemText(field), GetCountry());
        if (!entered)
            return std::nullopt;
        // The margin's limit is the largest int16_t, the type to which ShowTableBorderDialog casts
        // it.
        return std::clamp(RoundToInt(*entered * kTwipsOfMm), 0, field == kCellMargin ? 32767 : kThickest);
    }

    Measures mMeasures;
    CellScope mScope = CellScope::Cells;
};

// Needs selected cells, as the result of GetSelectedCells is dereferenced at once.
// ShowTableBorderDialog checks this before.
Measures ReadCells(const C_RichTextEngine& engine)
{
    const auto [first, last] = *engine.GetSelectedCells();
    const std::vector<RowFormatPtr> rows = engine.GetRowFormats(first);
    Measures measures;
    bool isFirst = true;
    for (int32_t index = first.row; index <= last.row; ++index) {
        const S_RowFormat& row = *rows[static_cast<size_t>(index)];
        // The columns are looked up for each row anew, and `to` is exclusive.
        const auto [from, to] = FindColumns(row, first.left, last.right);
        for (size_t column = from; column < to; ++column) {
            const S_CellFormat& cell = row.cells[column];
            Measures own;
            for (size_t side = 0; side < std::size(kSides); ++side)
                own[side] = cell.borders.*kSides[side] ? (cell.borders.*kSides[side]).width : 0;
            // A negative padding means that the cell has none of its own and the row's applies.
            // The left side stands for all four.
            own.back() = cell.paddingLeft >= 0 ? cell.paddingLeft : row.paddingLeft;
            for (size_t field = 0; field < own.size(); ++field) {
                // The first cell is told apart because an empty entry otherwise means that cells
                // differ. Widths of 15, 30 and 15 give 15, then nothing, and the last 15 does not
                // bring it back, since an empty entry never equals a number.
                if (isFirst)
                    measures[field] = own[field];
                else if (measures[field] != own[field])
                    measures[field].reset();
            }
            isFirst = false;
        }
    }
    return measures;
}

} // namespace

void ShowTableBorderDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    if (engine.IsReadOnly() || !engine.GetSelectedCells())
        return;
    const Measures old = ReadCells(engine);
    C_RtfTableBorderDlg dialog(owner, old, country);
    if (dialog.DoModal() != IDOK)
        return;
    const Measures& measures = dialog.GetMeasures();
    engine.ChangeCells(dialog.GetScope(), [&](S_CellFormat& cell, int32_t, int32_t) {
        for (size_t side = 0; side < std::size(kSides); ++side) {
            S_Border& border = cell.borders.*kSides[side];
            border.width = static_cast<int16_t>(*measures[side]);
            // A width of 0 clears the style as well. A border that was none before becomes a
            // single line, and one that exists keeps its style.
            if (border.width == 0)
                border = {};
            else if (!border)
                border.style = BorderStyle::Single;
        }
        // The margin is written only if it changed, since writing it makes all four sides equal
        // and replaces what the cell takes from its row. Where the cells differed, the old value
        // is empty, so the entered one always counts as changed.
        if (measures.back() != old.back())
            cell.paddingLeft = cell.paddingTop = cell.paddingRight = cell.paddingBottom =
                static_cast<int16_t>(*measures.back());
    });
}

} // namespace client
