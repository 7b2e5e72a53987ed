/*
 * Keeps the rows, columns and cells of a table in step while they are added, removed, sorted and
 * changed, and settles the fonts and colours they are drawn with. Removals first let go of an edit
 * or a selection that points at cells about to vanish, then change the lists, and then mark the
 * layout for a later RecalcLayout, such as the one in OnPaint. Column changes end in RebuildOrder,
 * which renumbers columns, cells and header entries together. Sorting really moves rows and cells,
 * and mOrder holds the maps between their places and the server's rows.
 */
#include "table/grid.h"

#include "table/stamps.h"
#include "table/tree_stamp.h"

#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

// Each takes memory, also an empty one, and servers may ask for any number of rows.
constexpr int32_t kMostCells = 50'000'000;

// Column 0 is inserted here and RemoveColumn refuses it, so code elsewhere may use
// mColumns.front() and header entry 0 without a test.
C_Gui_Table::C_Gui_Table()
    : mHeader(*this)
{
    SetColors(true, {});
    auto numbers = std::make_unique<C_Gui_TabStampNumCol>(*this);
    InsertColumn({}, std::move(numbers), 16, true);
    mHeader.GetEntry(0)->resizable = false;
}

C_Gui_Table::~C_Gui_Table()
{
    // The window must go while this object is still a C_Gui_Table; in a base destructor the
    // virtual OnDestroy of this class would no longer be reached.
    DestroyWindow();
    // mEdit, mGridSelection and mHeader are declared after mColumns and so would be destroyed
    // before it. Emptying the columns here lets dying cells still report to ForgetCell.
    while (!mColumns.empty())
        mColumns.pop_back();
}

int C_Gui_Table::OnCreate(CREATESTRUCT* create)
{
    // A result of -1 makes Windows give up creating the window.
    if (CWnd::OnCreate(create) < 0)
        return -1;
    if (C_Gui_ToolTip* tip = GetToolTip())
        tip->AddTool(m_hWnd);
    return 0;
}

void C_Gui_Table::OnDestroy()
{
    // The edit ends first, while the window, its bars and the painter still exist. The base class
    // comes last for the same reason.
    mEdit.End(EditEnd::CellChanged);
    if (C_Gui_ToolTip* tip = GetToolTip())
        tip->RemoveTool(m_hWnd);
    mScroll.FreeBars();
    mPainter.OnDestroy();
    CWnd::OnDestroy();
}

// --- Columns --------------------------------------------------------------------------------------------------------

C_Gui_TabColumn* C_Gui_Table::InsertColumn(const C_StringU& caption, std::unique_ptr<C_Gui_TabStamp> stamp,
                                           int32_t width, bool fixed, int32_t position, bool ownsCells, int32_t tag)
{
    // The default of -1 and positions past the end both append. The same position is used for the
    // header entry and for the column, which keeps the two lists parallel.
    if (position < 0 || position > GetColumnCount())
        position = GetColumnCount();
    C_Gui_TabHeaderInfo& entry = mHeader.AddEntry(caption, width, fixed, position);
    // Must be asked before the stamp is moved into the column. With several tree columns the one
    // inserted last counts.
    if (C_Gui_TabStampTree* tree = stamp->AsTreeStamp())
        mTreeStamp = tree;
    auto column = std::make_unique<C_Gui_TabColumn>(*this, entry, std::move(stamp), ownsCells, tag);
    // With 3 columns and 13,000,000 rows, a fourth column allows 50,000,000 / 4 = 12,500,000, so
    // the rows are cut to 6,500,000. Half is always enough, because one more column at most
    // doubles the number of columns.
    if (GetRowCount() > kMostCells / (GetColumnCount() + 1))
        SetRowCount(GetRowCount() / 2); // leaves room for columns that may follow
    // Reads the row count after the possible cut above, which did not touch this column as it is
    // not yet in mColumns.
    column->ResizeFieldList(GetRowCount());
    C_Gui_TabColumn* inserted = column.get();
    mColumns.insert(mColumns.begin() + position, std::move(column));
    RebuildOrder();
    return inserted;
}

// Returns false for a wrong index and for column 0, the row numbers.
bool C_Gui_Table::RemoveColumn(int32_t column)
{
    if (column <= 0 || column >= GetColumnCount())
        return false;
    if (mEdit.GetCell() && mEdit.GetCell()->GetColumn() == column)
        mEdit.End(EditEnd::CellChanged);
    mGridSelection.ForgetColumn(column);
    // The column lives until the function returns: its stamp is still compared below, and its
    // cells are destroyed after the lists agree again.
    const std::unique_ptr<C_Gui_TabColumn> removed = std::move(mColumns[static_cast<size_t>(column)]);
    mColumns.erase(mColumns.begin() + column);
    // mTreeStamp is a bare pointer into a stamp that the column owns, so it would dangle once the
    // column is gone.
    if (mTreeStamp && mTreeStamp == removed->GetStamp().AsTreeStamp())
        mTreeStamp = nullptr;
    mHeader.RemoveEntry(column);
    RebuildOrder();
    return true;
}

// Afterwards the columns, their cells and the entries of the header have the same indexes.
void C_Gui_Table::RebuildOrder()
{
    // A tree's other cells belong to its nodes, so their columns can't tell them their new place.
    std::vector<std::pair<C_Gui_TabField*, const C_Gui_TabColumn*>> known;
    // The edited and the current cell are matched with their columns while these still have their
    // old indexes; the next loop overwrites them.
    for (C_Gui_TabField* cell : {mEdit.GetCell(), mGridSelection.GetCurrent()}) {
        for (const auto& column : mColumns) {
            if (cell && column->GetIndex() == cell->GetColumn())
                known.emplace_back(cell, column.get());
        }
    }
    std::vector<C_Gui_TabHeaderInfo*> entries;
    // From here on the index of a column equals its place in mColumns, and the entries are
    // collected in that same order for the header.
    for (int32_t i = 0; i < GetColumnCount(); ++i) {
        mColumns[static_cast<size_t>(i)]->SetIndex(i);
        entries.push_back(&mColumns[static_cast<size_t>(i)]->GetEntry());
    }
    for (const auto& [cell, column] : known)
        cell->SetPlace(column->GetIndex(), cell->GetRow());
    mHeader.Reorder(entries);
    UpdateLayout();
    // Comes last, when columns, cells and header agree again.
    mHeader.ReportInterruptedDrag();
}

// Sorts by the place in the given list. Columns not in it all compare as the end of the list, so
// the stable sort keeps their order behind the others: A B C D with the list D, B becomes D B A C.
// Starting at begin() + 1 keeps the row numbers in front.
void C_Gui_Table::ReorderColumns(const std::vector<C_Gui_TabColumn*>& columns)
{
    std::stable_sort(mColumns.begin() + 1, mColumns.end(), [&](const auto& first, const auto& second) {
        return std::find(columns.begin(), columns.end(), first.get()) <
               std::find(columns.begin(), columns.end(), second.get());
    });
    RebuildOrder();
}

// Takes the block of count columns from first and puts it behind the column with index behind.
// Moving 1 and 2 behind 4 turns 0 1 2 3 4 into 0 3 4 1 2. A target inside the block or directly
// before it moves nothing. The indexes are not checked, so callers must pass valid ones, with
// first at least 1 and behind at least 0 to keep column 0 in front.
void C_Gui_Table::MoveColumns(int32_t first, int32_t count, int32_t behind)
{
    const auto begin = mColumns.begin();
    if (behind >= first + count)
        std::rotate(begin + first, begin + first + count, begin + behind + 1);
    else if (behind < first - 1)
        std::rotate(begin + behind + 1, begin + first, begin + first + count);
    RebuildOrder();
}

int32_t C_Gui_Table::GetColumnWidth(int32_t column) const
{
    return GetColumn(column) ? mHeader.GetColumnWidth(column) : -1;
}

void C_Gui_Table::SetRowNumbersShown(bool shown)
{
    // The column is hidden in the header but stays in mColumns, so the indexes of the others do
    // not shift.
    mHeader.SetColumnHidden(0, !shown);
}

void C_Gui_Table::SetHeaderFont(uint16_t fontId)
{
    mHeader.SetFontId(fontId);
    mColumns.front()->GetStamp().fontId = fontId;
    mDefaultStyle.fontId = fontId;
    UpdateLayout();
}

// --- Rows and cells -------------------------------------------------------------------------------------------------

// The server's order counts: rows come and go at its end, wherever sorting has put them on the screen.
void C_Gui_Table::SetRowCount(int32_t count)
{
    // The limit is on cells, not rows: 5 columns allow 10,000,000 rows. A negative count becomes
    // 0.
    count = std::clamp(count, 0, kMostCells / std::max(GetColumnCount(), 1));
    if (count == GetRowCount())
        return;
    // The sort has to be noted before RestoreOrder. The rows are then cut or extended in the
    // server's order and sorted again at the end.
    const int32_t sortColumn = mHeader.sortEntry;
    const C_Gui_TabHeaderInfo* sortEntry = mHeader.GetEntry(sortColumn);
    const int32_t sortMode = sortEntry ? sortEntry->sortMarker : kNotSorted;
    RestoreOrder();

    mReportedHeight = -1;
    // After RestoreOrder the cell's row is the server's row, so this comparison finds the edits
    // whose cells are about to be deleted. Edit and selection must let go before the columns
    // shrink.
    if (mEdit.GetCell() && mEdit.GetCell()->GetRow() >= count)
        mEdit.End(EditEnd::CellChanged);
    mGridSelection.ForgetRowsFrom(count);
    for (const auto& column : mColumns)
        column->ResizeFieldList(count);
    // The minimum makes this harmless when the table grows: from 5 to 8 rows nothing is erased and
    // the loop adds 3, from 8 to 5 rows 5 to 7 are erased and the loop adds none.
    mRows.erase(mRows.begin() + std::min(count, GetRowCount()), mRows.end());
    mRows.reserve(static_cast<size_t>(count));
    while (GetRowCount() < count)
        mRows.emplace_back(*this);
    mRowHeights.SetRowCount(count);

    if (sortMode != kNotSorted)
        ApplySort(sortColumn, sortMode);
    // A top row that is gone or lies before the first shown one would leave the view on nothing;
    // after a cut from 100 to 10 rows, a top row of 40 is replaced.
    if (mScroll.GetTopRow() < GetPositions().NextShown(-1) || mScroll.GetTopRow() >= count)
        mScroll.ShowFirstRow();
    UpdateRowNumberWidth();
    NeedLayout();
    OnTopRowChanged(mScroll.GetTopRow());
}

// The column of the row numbers is as wide as the largest number.
void C_Gui_Table::UpdateRowNumberWidth()
{
    constexpr WidgetLength kNarrowest{16}, kBesideNumber{10};
    C_Gui_TabHeaderInfo& entry = *mHeader.GetEntry(0);
    // A string of fives stands for the number, so the width depends on the count of digits alone:
    // offset 1 and 250 rows give 251, measured as 555.
    const std::u16string digits(std::to_string(options.rowNumberOffset + GetRowCount()).size(), u'5');
    const S_CellMargins margins = mColumns.front()->GetStamp().GetMargins();
    const int32_t text = TextWidth(GetFont(mColumns.front()->GetStamp().fontId), digits);
    const int32_t width = std::max<int32_t>(margins.left + text + margins.right + kBesideNumber, kNarrowest);
    // An unchanged width saves the header a new layout, the usual case when rows are added one by
    // one.
    if (entry.requestedWidth == width)
        return;
    entry.requestedWidth = width;
    mHeader.ForceLayout();
}

bool C_Gui_Table::SetNumberCellValue(int32_t column, int32_t row, double value)
{
    C_Gui_TabFieldNum* cell = AsNumberCell(GetField(column, row));
    if (cell)
        cell->SetValue(value);
    return cell;
}

const C_StringU& C_Gui_Table::GetCellText(int32_t column, int32_t row) const
{
    // The result is a reference, so the empty text has to outlive the call.
    static const C_StringU nothing;
    C_Gui_TabField* cell = GetField(column, row);
    return cell ? cell->GetText() : nothing;
}

void C_Gui_Table::ForgetCell(C_Gui_TabField& cell)
{
    mEdit.ForgetCell(cell);
    mGridSelection.ForgetCell(cell);
}

void C_Gui_Table::FillNewCell(C_Gui_TabField& cell)
{
    // A counter rather than a flag, so that filling one cell may fill another without ending the
    // outer state. CellChanged does nothing while it is above 0.
    ++mFilling;
    FillCell(cell);
    --mFilling;
}

// Chooses the smallest update that covers the change: the row's height if it depends on the cell,
// then the whole layout, the column widths, or just the cell.
void C_Gui_Table::CellChanged(C_Gui_TabField& cell)
{
    if (mFilling > 0 || !IsRow(cell.GetRow()))
        return;
    const C_Gui_TabStamp* stamp = cell.GetStamp();
    if (!stamp)
        return;
    if (stamp->HasVariableHeight() || mRows[static_cast<size_t>(cell.GetRow())].Has(C_Gui_TabRow::kMeasuredAlone))
        mRowHeights.MeasureRowAgain(cell.GetRow());
    const C_Gui_TabHeaderInfo* entry = stamp->GetEntry();
    if (entry && entry->groupsEqualValues) {
        UpdateLayout(); // the cell may join or leave a group of equal values
    } else if (entry && entry->autoSize) {
        // The width of this column follows its contents, so a new value can shift the columns
        // beside it.
        mHeader.ForceLayout();
        NeedLayout();
    } else {
        InvalidateCell(cell.GetColumn(), cell.GetRow());
    }
}

// Searches column by column, from the top of each, and takes the first cell where either of its
// two element ids matches. Rows for which a column has no cell are skipped.
bool C_Gui_Table::FocusEmbeddedElementCell(int32_t elementId)
{
    for (int32_t column = 1; column < GetColumnCount(); ++column) {
        for (int32_t row = 0; row < GetRowCount(); ++row) {
            const C_Gui_TabField* cell = GetColumn(column)->FindField(row);
            if (!cell ||
                (cell->GetEmbeddedElementId(true) != elementId && cell->GetEmbeddedElementId(false) != elementId))
                continue;
            // The typed value is taken over before the current cell moves away.
            mEdit.ApplyValue();
            mGridSelection.SetCurrent(column, row, {.makeVisible = false, .byUser = true, .announceColumn0 = true});
            return true;
        }
    }
    return false;
}

// --- Looks ----------------------------------------------------------------------------------------------------------

void C_Gui_Table::SetColors(bool force, const S_GridColours& words)
{
    // The two special words must be tested first: -1 would otherwise be masked to 0xFFFFFF, white.
    // A high byte of 0xFD names a system colour by its index, so 0xFD000005 gives COLOR_WINDOW.
    const auto resolve = [](COLORREF word, COLORREF usual) {
        if (word == kUnsetColour)
            return word;
        if (word == kDefaultColour)
            return usual;
        return word >> 24 == 0xFD ? GetSysColor(word & 0xFFFFFF) : word & 0xFFFFFF;
    };
    const auto set = [&](COLORREF& colour, COLORREF word, COLORREF usual) {
        if (force || colour == kUnsetColour)
            colour = resolve(word, usual);
    };
    // The selection colours are set anew in each call, whatever force says.
    colours.selectionText = resolve(words.selectionText, GetSysColor(COLOR_HIGHLIGHTTEXT));
    colours.selectionBack = resolve(words.selectionBack, GetSysColor(COLOR_HIGHLIGHT));
    colours.inactiveText = resolve(words.inactiveText, GetSysColor(COLOR_MENUTEXT));
    colours.inactiveBack = resolve(words.inactiveBack, GetSysColor(COLOR_INACTIVEBORDER));
    // These two are plain colours.
    colours.dropMarker = words.dropMarker == kDefaultColour ? 0x2020FF : words.dropMarker;
    colours.auxMarker = words.auxMarker == kDefaultColour ? 0 : words.auxMarker;
    set(colours.hotBack, words.hotBack, kUnsetColour);
    set(colours.hotText, words.hotText, kUnsetColour);
    set(colours.alternateBack, words.alternateBack, kUnsetColour);
    set(colours.background, words.background, GetSysColor(COLOR_WINDOW));
    // The area without cells has to be filled with something, so an unset background falls back to
    // the window colour.
    if (colours.background == kUnsetColour)
        colours.background = GetSysColor(COLOR_WINDOW);
    Invalidate();
}

// The first font that is set wins: selection, cell, row, stamp, table. An unselected cell without
// a font of its own, in a row with font 7, gets 7 even if the stamp has font 4. Row numbers ignore
// all but the table's font.
uint16_t C_Gui_Table::GetCellFontId(const C_Gui_TabField& cell, bool focused, bool selected) const
{
    if (cell.GetColumn() == 0)
        return mDefaultStyle.fontId;
    if (const uint16_t font = options.selectionFonts[focused ? 0 : 1]; selected && font != kNoTableFont)
        return font;
    if (const S_TabCellStyle* style = cell.GetStyle(); style && style->fontId != kNoTableFont)
        return style->fontId;
    const C_Gui_TabRow* row = GetRow(cell.GetRow());
    if (row && row->GetStyle() && row->GetStyle()->fontId != kNoTableFont)
        return row->GetStyle()->fontId;
    const C_Gui_TabStamp* stamp = cell.GetStamp();
    return stamp && stamp->fontId != kNoTableFont ? stamp->fontId : mDefaultStyle.fontId;
}

// Starts with the stamp's colours, or black on white without a stamp. The cell's style replaces
// text and background separately, so a style with just a text colour keeps the stamp's background.
void C_Gui_Table::GetCellColors(const C_Gui_TabStamp* stamp, const C_Gui_TabField* cell, COLORREF& text,
                                COLORREF& back) const
{
    text = stamp ? stamp->textColour : 0;
    back = stamp ? stamp->backColour : 0xFFFFFF;
    const S_TabCellStyle* style = cell ? cell->GetStyle() : nullptr;
    if (style && IsPlainRgb(style->textColour))
        text = style->textColour;
    if (style && IsPlainRgb(style->backColour))
        back = style->backColour;
}

int32_t C_Gui_Table::GetStandardFontHeight(uint16_t fontId) const
{
    for (const auto& [font, height] : mFontHeights) {
        if (font == fontId)
            return height;
    }
    mFontHeights.emplace_back(fontId, GetFontHeight(fontId));
    return mFontHeights.back().second;
}

COLORREF C_Gui_Table::GetFrameColor() const
{
    return mHeader.faceColour == kUnsetColour ? GetSysColor(COLOR_BTNFACE) : mHeader.faceColour;
}

// --- Sorting --------------------------------------------------------------------------------------------------------

void C_Gui_Table::ClearSort()
{
    RestoreOrder();
    mHeader.SetSortMarker(-1, kNotSorted);
}

void C_Gui_Table::ReorderRows(std::span<const int32_t> rowOfDisplay)
{
    // Also the way out for a table that is not sorted: RestoreOrder then passes an empty order.
    if (rowOfDisplay.size() != mRows.size())
        return;
    // Column 0 is left out, so the row numbers stay in place while the rows move.
    for (const auto& column : mColumns) {
        if (column->GetIndex() > 0)
            column->ApplyPermutation(rowOfDisplay);
    }
    std::vector<C_Gui_TabRow> rows;
    rows.reserve(mRows.size());
    // Rows are moved out, so the order must name each row exactly once; a repeated index would
    // yield an emptied row.
    for (const int32_t row : rowOfDisplay)
        rows.push_back(std::move(mRows[static_cast<size_t>(row)]));
    mRows = std::move(rows);
    mGridSelection.OnRowsReordered(rowOfDisplay);
    mRowHeights.MeasureAll();
    NeedLayout();
}

// Applies the inverse map. If A B C was sorted to C A B, rowOfDisplay is 2 0 1 and displayOfRow is
// 1 2 0; fetching places 1, 2, 0 gives A B C again. mOrder is emptied first, so the table already
// counts as unsorted while the rows move.
void C_Gui_Table::RestoreOrder()
{
    const S_TabOrder order = std::exchange(mOrder, S_TabOrder());
    ReorderRows(order.displayOfRow);
}

// An index outside the order is returned unchanged, so an empty order maps each row to itself and
// -1 stays -1.
static int32_t LookUp(const std::vector<int32_t>& order, int32_t index)
{
    return index >= 0 && index < static_cast<int32_t>(order.size()) ? order[static_cast<size_t>(index)] : index;
}

// Rows of a tree stand in the order of its nodes.
int32_t C_Gui_Table::DisplayToRow(int32_t place) const
{
    return LookUp((mTreeStamp ? mTreeStamp->GetOrder() : mOrder).rowOfDisplay, place);
}

int32_t C_Gui_Table::RowToDisplay(int32_t row) const
{
    return LookUp((mTreeStamp ? mTreeStamp->GetOrder() : mOrder).displayOfRow, row);
}

// --- Painting -------------------------------------------------------------------------------------------------------

void C_Gui_Table::OnPaint()
{
    CPaintDC dc(this);
    // Must be read before RecalcLayout brings the layout up to date; the hosted elements are told
    // afterwards whether it had changed.
    const bool layoutChanged = !mbLayoutValid;
    RecalcLayout();
    mPainter.Paint(dc);
    GetHostedElements().OnPainted(layoutChanged);
}

void C_Gui_Table::OnNcPaint()
{
    // The own line is drawn only for a window with a border style and a border colour; otherwise
    // Windows draws the usual frame.
    if (!(GetStyle() & WS_BORDER) || colours.border == kDefaultColour) {
        CWnd::OnNcPaint();
        return;
    }
    CWindowDC dc(this);
    CRect rect = WindowRect();
    // WindowRect is in screen coordinates, while a window DC has its origin at the window's own
    // corner.
    rect.MoveToXY(0, 0);
    DrawRectFrameFromRect(dc, rect, colours.border);
}

} // namespace client
