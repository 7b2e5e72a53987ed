// Asks how the rows, columns and cells of a table look.
#include "editors/dialogs/dialog_kit.h"
#include "rich_text/tables.h"

#include "resources/texts/pages_and_tables.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace client {

namespace {

// --- Margins of cells -----------------------------------------------------------------------------------------------

// Top, left, bottom, right; a value is missing where the cells differ.
using Margins = std::array<std::optional<int32_t>, 4>;

// The order must be that of Margins, since the dialog reaches the field of a side as kTopMargin +
// side.
enum { kTopMargin = 101, kLeftMargin, kBottomMargin, kRightMargin };

constexpr DialogItem kOptionItems[] = {
    Group(7, 5, 190, 46, texts::kCellMarginsCm),
    Label(13, 16, 36, texts::kTop),
    Field(kTopMargin, 50, 16, 44),
    Arrows(kTopMargin),
    Label(105, 16, 38, texts::kLeftLabel),
    Field(kLeftMargin, 145, 16, 44),
    Arrows(kLeftMargin),
    Label(13, 33, 36, texts::kBottom),
    Field(kBottomMargin, 50, 33, 44),
    Arrows(kBottomMargin),
    Label(105, 33, 38, texts::kRightLabel),
    Field(kRightMargin, 145, 33, 44),
    Arrows(kRightMargin),
    OkButton(93, 58),
    CancelButton(147, 58),
};
constexpr DialogTemplate kOptionDialog{texts::kCellOptions, 0, 204, 79, kOptionItems};

// Edits the margins of the caller in place, but only when OK is pressed and each filled field
// holds a valid measure.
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
            // A side on which the cells differ leaves its field empty, which OnOK reads back as a
            // missing value.
            if (mMargins[side])
                SetMeasure(kTopMargin + static_cast<int>(side), *mMargins[side]);
        }
        return TRUE;
    }

    void OnOK() override
    {
        // The values are gathered in a local array, so a wrong entry in the third field does not
        // leave the first two already changed in mMargins. An empty field stays missing and means
        // that the cells keep their own margins on that side.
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
    // Refers to the margins in the look of the properties dialog. They reach the table only if
    // that dialog is closed with OK too.
    Margins& mMargins;
};

// --- Table properties -----------------------------------------------------------------------------------------------

enum {
    kLeftTable = kPage,
    kCentreTable,
    kRightTable,
    kIndent,
    kTableBorders,
    kTableText = kPage + 400,

    kHasHeight = 2 * kPage,
    kRowHeight,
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

constexpr UiText kTablePageTitles[] = {texts::kTableTitle, texts::kRowTitle, texts::kColumnTitle, texts::kCell};
// The position matters: OnInitDialog selects entry 1 for a negative height, and OnOK makes the
// height negative when entry 1 is chosen.
constexpr UiText kHeightRules[] = {texts::kAtLeast, texts::kExactly};
// BS_3STATE does not change by itself when clicked, unlike BS_AUTO3STATE, so OnItem has to set the
// new state. The third state stands for rows that differ.
constexpr DWORD kThreeStates = WS_TABSTOP | BS_3STATE;

constexpr DialogItem kPropertyItems[] = {
    Group(14, 26, 228, 30, texts::kAlignment, kTableText),
    Radio(kLeftTable, 22, 38, 66, texts::kToTheLeft, true),
    Radio(kCentreTable, 92, 38, 66, texts::kInTheCenter),
    Radio(kRightTable, 162, 38, 66, texts::kToTheRight),
    Label(14, 64, 112, texts::kIndentFromLeftCm, kTableText),
    Field(kIndent, 128, 64),
    Arrows(kIndent),
    Button(kTableBorders, 14, 84, 110, texts::kBordersAndShadingCommand),

    Control(kHasHeight, WC_BUTTON, kThreeStates, 14, 30, 90, 11, texts::kSpecifyHeightCm),
    Field(kRowHeight, 106, 29),
    Arrows(kRowHeight),
    Label(14, 47, 90, texts::kRowHeightIs, kRowText),
    Choices(kHeightRule, 106, 47, 72),
    Control(kMayBreak, WC_BUTTON, kThreeStates, 14, 68, 228, 11, texts::kBreakRowAcrossPages),
    Control(kIsHeader, WC_BUTTON, kThreeStates, 14, 83, 228, 11, texts::kRepeatHeaderRow),

    Control(kHasWidth, WC_BUTTON, kThreeStates, 14, 30, 118, 11, texts::kPreferredWidthCm),
    Field(kColumnWidth, 136, 29),
    Arrows(kColumnWidth),

    Group(14, 26, 228, 30, texts::kVerticalAlignment, kCellText),
    Radio(kTopText, 22, 38, 66, texts::kAtTheTop, true),
    Radio(kMiddleText, 92, 38, 66, texts::kInTheCenter),
    Radio(kBottomText, 162, 38, 66, texts::kAtTheBottom),
    Button(kCellOptions, 14, 64, 60, texts::kOptions),

    OkButton(145, 113),
    CancelButton(199, 113),
    Control(kTabs, WC_TABCONTROL, WS_TABSTOP | WS_CLIPSIBLINGS, 7, 7, 242, 100),
};
constexpr DialogTemplate kPropertyDialog{texts::kTablePropertiesTitle, 0, 256, 134, kPropertyItems};

// Negative, so that it can't be mistaken for a width from the field, whose lowest value is 0.
constexpr int32_t kFitsText = -1;

// A value is missing where the selected rows or cells differ.
struct S_TableLook
{
    TextAlignment alignment = TextAlignment::Left;
    int32_t indent = 0;
    // The sign carries the rule: 0 is no set height, 500 is at least 500, and -500 is exactly 500.
    std::optional<int32_t> height;
    std::optional<bool> mayBreak;
    std::optional<bool> isHeader;
    bool mayBeHeader = false;
    std::optional<int32_t> width; // of a column; kFitsText: as wide as its texts
    std::optional<S_CellFormat::Vertical> vertical;
    Margins margins;
};

// Compares a further value with the common one, which is lost if they differ.
template <class T> void Compare(std::optional<T>& common, T value, bool isFirst)
{
    if (isFirst)
        common = value;
    else if (common != value)
        common.reset();
}

// Both arrays follow the order of Margins, so that one index serves for the margin, the cell and
// the row.
constexpr int16_t S_CellFormat::*kCellPaddings[] = {&S_CellFormat::paddingTop, &S_CellFormat::paddingLeft,
                                                    &S_CellFormat::paddingBottom, &S_CellFormat::paddingRight};
constexpr int16_t S_RowFormat::*kRowPaddings[] = {&S_RowFormat::paddingTop, &S_RowFormat::paddingLeft,
                                                  &S_RowFormat::paddingBottom, &S_RowFormat::paddingRight};

// Returns where the columns of the table begin and end, in any of its rows.
std::vector<int32_t> FindEdges(const std::vector<RowFormatPtr>& rows)
{
    std::vector<int32_t> all;
    for (const RowFormatPtr& row : rows) {
        all.push_back(row->left);
        for (const S_CellFormat& cell : row->cells)
            all.push_back(cell.right);
    }
    std::ranges::sort(all);
    std::vector<int32_t> edges;
    for (const int32_t edge : all) {
        // Each edge is compared with the last one kept, not with its neighbour in the sorted list,
        // so a chain of small steps can't merge into one edge. If kSameEdge were 10, then 100, 108
        // and 112 would give 100 and 112.
        if (edges.empty() || edge > edges.back() + kSameEdge)
            edges.push_back(edge);
    }
    return edges;
}

// Reads the selected rows once and narrows each value with Compare. The places must be in order,
// with first.row not above last.row, as both are used as indexes into the rows.
S_TableLook ReadLook(const C_RichTextEngine& engine, const S_CellPlace& first, const S_CellPlace& last)
{
    S_TableLook look;
    look.mayBeHeader = first.row == 0;
    bool isFirstCell = true;
    const std::vector<RowFormatPtr> rows = engine.GetRowFormats(first);
    const std::vector<int32_t> edges = FindEdges(rows);
    bool isWide = false;
    for (int32_t index = first.row; index <= last.row; ++index) {
        const RowFormatPtr& row = rows[static_cast<size_t>(index)];
        const bool isFirst = index == first.row;
        if (isFirst) {
            look.alignment = row->alignment;
            look.indent = row->left;
        }
        Compare(look.height, row->height, isFirst);
        // The format stores the opposite of what the dialog asks, so the value is turned round
        // here and turned back in ApplyTableLook.
        Compare(look.mayBreak, !row->keepTogether, isFirst);
        Compare(look.isHeader, row->isHeader, isFirst);
        const auto [from, to] = FindColumns(*row, first.left, last.right);
        for (size_t column = from; column < to; ++column) {
            const S_CellFormat& cell = row->cells[column];
            const int32_t left = row->GetCellLeft(column);
            // A cell is wide if an edge from any row lies inside it, further than kSameEdge from
            // both its sides. With edges at 0, 1000 and 2000, a cell from 0 to 2000 has 1000
            // inside and so covers two columns.
            isWide = isWide || std::ranges::any_of(edges, [&](int32_t edge) {
                         return edge > left + kSameEdge && edge < cell.right - kSameEdge;
                     });
            // Only the first selected row tells the width. The other rows matter just through
            // isWide, since their cells share the same columns.
            if (isFirst)
                Compare(look.width, cell.fitsText ? kFitsText : cell.right - left, isFirstCell);
            Compare(look.vertical, cell.vertical, isFirstCell);
            for (size_t side = 0; side < look.margins.size(); ++side) {
                // A negative padding means that the cell has none of its own, and that of its row
                // counts.
                const int32_t own = cell.*kCellPaddings[side];
                Compare(look.margins[side], own >= 0 ? own : int32_t{(*row).*kRowPaddings[side]}, isFirstCell);
            }
            // Cleared after the first cell of the whole selection, not of each row, so that later
            // rows are compared with the earlier ones.
            isFirstCell = false;
        }
    }
    if (isWide) // a cell over several columns does not tell the width of one
        look.width.reset();
    return look;
}

// Shows a look on four pages and writes it back in OnOK. Only the margins are changed earlier, by
// the options dialog. The engine is not changed through this look until ApplyTableLook runs.
class C_RtfTablePropertiesDlg : public C_EditorDialog
{
public:
    C_RtfTablePropertiesDlg(HWND owner, S_TableLook& look, C_RichTextEngine& engine, DialogCountry country)
        : C_EditorDialog(kPropertyDialog, owner, country,
                         {{kIndent, -3809, 3809}, {kRowHeight, 0, 5587}, {kColumnWidth, 0, 5587}})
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
        // An indent counts only for a table on the left; OnOK stores 0 for the other alignments.
        Enable(kIndent, IsChecked(kLeftTable));

        const int32_t height = mLook.height.value_or(0);
        FillChoices(kHeightRule, kHeightRules, height < 0);
        if (height)
            SetMeasure(kRowHeight, std::abs(height));
        // A missing height becomes the third state, a height of 0 an empty box and any other a
        // ticked one.
        ShowState(kHasHeight, mLook.height ? std::optional(height != 0) : std::nullopt);
        ShowState(kMayBreak, mLook.mayBreak);
        ShowState(kIsHeader, mLook.isHeader);
        Enable(kIsHeader, mLook.mayBeHeader);

        // A missing width is treated like kFitsText here, so the field stays empty in both cases.
        // The box below still tells them apart, because it looks at mLook.width itself.
        const bool hasWidth = mLook.width.value_or(kFitsText) != kFitsText;
        if (hasWidth)
            SetMeasure(kColumnWidth, *mLook.width);
        ShowState(kHasWidth, mLook.width ? std::optional(hasWidth) : std::nullopt);
        EnableSizes();
        // Vertical is used as an offset, so the ids of the three radio buttons must stay in the
        // order of its values. OnOK depends on this as well.
        if (mLook.vertical)
            CheckDlgButton(kTopText + static_cast<int>(*mLook.vertical), TRUE);
        AddPages(kTablePageTitles, sLastPage);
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
        case kTableBorders:
            // The editor may have gone while this dialog was open, and mEngine is only a
            // reference.
            if (IsEditorThere())
                ShowBordersDialog(m_hWnd, mEngine, GetCountry());
            break;
        case kCellOptions: C_RtfCellOptionsDlg(m_hWnd, mLook.margins, GetCountry()).DoModal(); break;
        default: break;
        }
    }

    void OnOK() override
    {
        // Works on a copy, so that returning early for a wrong field leaves mLook as it was and
        // the dialog open.
        S_TableLook look = mLook;
        look.alignment = IsChecked(kCentreTable)  ? TextAlignment::Centre
                         : IsChecked(kRightTable) ? TextAlignment::Right
                                                  : TextAlignment::Left;
        look.indent = 0;
        if (look.alignment == TextAlignment::Left && !Take(0, kIndent, look.indent))
            return;
        // This asks whether the box has a definite state, not whether it is ticked. The third
        // state gives a missing height, which keeps that of each row; an empty box gives 0; a
        // ticked one gets its value from the field below.
        look.height = GetState(kHasHeight) ? std::optional(0) : std::nullopt;
        if (IsChecked(kHasHeight)) {
            if (!Take(1, kRowHeight, *look.height))
                return;
            if (GetChoice(kHeightRule) == 1)
                look.height = -*look.height;
        }
        look.mayBreak = GetState(kMayBreak);
        look.isHeader = GetState(kIsHeader);
        look.width = GetState(kHasWidth) ? std::optional(kFitsText) : std::nullopt;
        if (IsChecked(kHasWidth) && !Take(2, kColumnWidth, *look.width))
            return;
        // If the cells differed and the user chose no button, nothing is set here, and the cells
        // keep their own alignment.
        look.vertical.reset();
        for (const auto vertical : {S_CellFormat::Top, S_CellFormat::Middle, S_CellFormat::Bottom}) {
            if (IsChecked(kTopText + static_cast<int>(vertical)))
                look.vertical = vertical;
        }
        mLook = look;
        EndDialog(IDOK);
    }

private:
    void EnableSizes()
    {
        Enable(kRowHeight, IsChecked(kHasHeight));
        Enable(kHeightRule, IsChecked(kHasHeight));
        Enable(kColumnWidth, IsChecked(kHasWidth));
    }

    // Turns to the page of a wrong field, so that the user sees it.
    bool Take(int page, int field, int32_t& value)
    {
        // After a valid entry the former page returns, so pressing OK does not leave the user
        // elsewhere if a later field is wrong. After a wrong one the page stays turned.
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

// Gives the selected columns a width, and moves what stands to their right. A title over some of them grows with them.
void ApplyWidth(C_RichTextEngine& engine, int32_t width)
{
    constexpr int32_t kNarrowest = 30;
    const auto [first, last] = *engine.GetSelectedCells();
    const bool fitsText = width == kFitsText;
    // The edges are taken before any row changes. Move measures against these old positions, so it
    // gives the same answer for each row, whatever has been moved already.
    const std::vector<int32_t> edges = FindEdges(engine.GetRowFormats(first));
    // Adds up how much each selected column at or before an edge grows. With edges at 0, 1000,
    // 2000 and 3000, the column from 1000 to 2000 selected and a width of 1500, the edge 1000
    // stays, 2000 becomes 2500 and 3000 becomes 3500. A title from 0 to 3000 then ends at 3500 as
    // well.
    const auto Move = [&, left = first.left, right = last.right](int32_t edge) {
        int32_t moved = edge;
        for (size_t column = 1; column < edges.size() && edges[column] <= edge + kSameEdge; ++column) {
            if (edges[column - 1] >= left - kSameEdge && edges[column] <= right + kSameEdge)
                moved += std::max(width, kNarrowest) - (edges[column] - edges[column - 1]);
        }
        return moved;
    };
    engine.ChangeRows(true, [&, left = first.left, right = last.right](S_RowFormat& row) {
        const auto [from, to] = FindColumns(row, left, right);
        for (size_t column = 0; column < row.cells.size(); ++column) {
            if (column >= from && column < to)
                row.cells[column].fitsText = fitsText;
            // A column that fits its texts gets only the flag; its edges stay where they are.
            if (!fitsText)
                row.cells[column].right = Move(row.cells[column].right);
        }
    });
}

// Writes only what differs between the two looks, or what the user has settled, so rows and cells
// that differed and were left alone keep their own values.
void ApplyTableLook(C_RichTextEngine& engine, const S_TableLook& old, const S_TableLook& look)
{
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    if (look.alignment != old.alignment || look.indent != old.indent) {
        engine.ChangeRows(true, [&](S_RowFormat& row) {
            // The right edges are positions, not widths, so they move with the left one. A row
            // from 100 with cells ending at 600 and 1100 and an indent of 300 moves by 200, to
            // 300, 800 and 1300.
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
            // With a missing value the two negations cancel out, and the row keeps its own
            // setting.
            row.keepTogether = !look.mayBreak.value_or(!row.keepTogether);
            row.isHeader = look.isHeader.value_or(row.isHeader);
        });
    }
    // ApplyWidth asks the engine for the selection and the rows again, so it starts from the
    // positions after the indent above.
    if (look.width && look.width != old.width)
        ApplyWidth(engine, *look.width);
    engine.ChangeCells(CellScope::Cells, [&](S_CellFormat& cell, int32_t, int32_t) {
        cell.vertical = look.vertical.value_or(cell.vertical);
        for (size_t side = 0; side < look.margins.size(); ++side) {
            // Unchanged margins are skipped. Writing them would give a cell that takes its padding
            // from the row a value of its own.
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
        ApplyTableLook(engine, old, look);
}

} // namespace client
