// The engine's part for tables: selecting cells, and changing rows and columns.
#include "rich_text/engine.h"

#include "platform/system/text.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <span>
#include <utility>

namespace client {

namespace {

// Stands for an edge beyond the table on either side, so that a row's cells all lie between the
// two.
constexpr int32_t kFarEdge = 1'000'000;

// Takes the formats of another paragraph but not its text or runs. The result is a complete cell,
// as its single paragraph ends it.
ParagraphPtr EmptyCell(const S_Paragraph& like, int16_t depth)
{
    auto cell = std::make_shared<S_Paragraph>();
    cell->endFormat = like.endFormat;
    cell->format = like.format;
    cell->origin = like.origin;
    cell->end = ParagraphEnd::Cell;
    cell->depth = depth;
    return cell;
}

ParagraphPtr RowEnd(const S_Paragraph& like, S_RowFormat format)
{
    // Makes a new paragraph, since the old one may still be held by the document or by another
    // row.
    auto end = std::make_shared<S_Paragraph>(like);
    end->row = std::make_shared<const S_RowFormat>(std::move(format));
    return end;
}

// A row of a table that was taken apart: its cells with their paragraphs.
struct S_Row
{
    // Each story includes the paragraph that ends its cell. It has the same index as the cell's
    // format in format.cells, so both lists must be changed together.
    std::vector<TextStory> cells;
    ParagraphPtr end;
    // A copy to work on. PutTogether compares it with the format in end to see whether the row
    // needs a new end.
    S_RowFormat format;
};

// The rows share their paragraphs with the story. Changing the lists leaves the document as it is
// until the result is put back with Replace.
std::vector<S_Row> TakeApart(const TextStory& story, size_t begin, int16_t depth)
{
    std::vector<S_Row> rows;
    for (const S_TableRow& source : FindRows(story, begin, depth)) {
        S_Row& row = rows.emplace_back();
        size_t first = source.begin;
        for (const size_t cellEnd : source.cellEnds) {
            // The + 1 takes the paragraph that ends the cell along, and the next cell begins right
            // behind it.
            row.cells.emplace_back(story.begin() + static_cast<ptrdiff_t>(first),
                                   story.begin() + static_cast<ptrdiff_t>(cellEnd) + 1);
            first = cellEnd + 1;
        }
        row.end = story[source.end];
        row.format = *row.end->row;
    }
    return rows;
}

TextStory PutTogether(std::vector<S_Row> rows)
{
    TextStory story;
    for (S_Row& row : rows) {
        for (TextStory& cell : row.cells)
            std::ranges::move(cell, std::back_inserter(story));
        // An unchanged row keeps its own end paragraph instead of getting an equal copy.
        story.push_back(row.format == *row.end->row ? row.end : RowEnd(*row.end, std::move(row.format)));
    }
    return story;
}

size_t CountParagraphs(const std::vector<S_Row>& rows)
{
    // Each row has one end paragraph besides its cells, so two rows of three single-paragraph
    // cells give 8. Callers count before they change the rows, because Replace needs the number of
    // paragraphs the table has in the document.
    size_t count = rows.size();
    for (const S_Row& row : rows) {
        for (const TextStory& cell : row.cells)
            count += cell.size();
    }
    return count;
}

// Moves the text of a cell to the end of another one.
void JoinCells(TextStory& target, const TextStory& source)
{
    // An empty cell adds nothing, not even an empty line.
    const bool isEmpty = source.size() == 1 && source[0]->text.empty();
    if (isEmpty)
        return;
    if (target.size() == 1 && target[0]->text.empty()) {
        target = source;
        return;
    }
    // The former last paragraph ended the cell. It becomes an ordinary one, because the source
    // brings its own cell end and two of them would make two cells.
    auto inner = std::make_shared<S_Paragraph>(*target.back());
    inner->end = ParagraphEnd::Paragraph;
    target.back() = std::move(inner);
    target.insert(target.end(), source.begin(), source.end());
}

// Returns an empty row that continues a table.
S_Row MakeNextRow(const S_Row& last)
{
    // Starts from a copy, so widths, borders and cells merged sideways carry on, while texts and
    // merging downwards do not.
    S_Row next = last;
    for (TextStory& cell : next.cells)
        cell = {EmptyCell(*cell.back(), cell.back()->depth)};
    for (S_CellFormat& look : next.format.cells)
        look.down = CellMerge::None;
    next.format.isHeader = next.format.beginsTable = false;
    return next;
}

bool HasProtectedText(const TextStory& cell)
{
    return std::ranges::any_of(cell, [](const ParagraphPtr& paragraph) {
        return std::ranges::any_of(paragraph->runs,
                                   [](const S_TextRun& run) { return run.format->style & kProtectedText; });
    });
}

// Puts the texts of a row into the cells between two edges. What is merged into the cell on its left is no cell.
// Returns false if there are too few cells. Copied tables often end with empty columns, which need none.
bool FillRow(S_Row& row, int32_t left, int32_t right, const S_Row& source, bool repeats)
{
    std::vector<const TextStory*> texts;
    for (size_t cell = 0; cell < source.cells.size(); ++cell) {
        // The first cell counts even if it is marked as continued, so a source row with cells
        // gives at least one text and the division below has no zero.
        if (cell == 0 || source.format.cells[cell].across != CellMerge::Continued)
            texts.push_back(&source.cells[cell]);
    }
    const auto [from, to] = FindColumns(row.format, left, right);
    size_t next = 0;
    // With repeats, the texts start again until the columns are full: two texts over five columns
    // give 0, 1, 0, 1, 0. Without it, each text is used once and the remaining cells stay as they
    // are.
    for (size_t column = from; column < to && (repeats || next < texts.size()); ++column) {
        const S_CellFormat& look = row.format.cells[column];
        if (look.across == CellMerge::Continued)
            continue;
        const bool isKept = !repeats && HasProtectedText(row.cells[column]); // nobody has selected it
        if (look.down != CellMerge::Continued && !isKept)                    // under a merged cell nobody sees the text
            row.cells[column] = *texts[next % texts.size()];
        // Counts on even if the text was not put in. A text that meets a protected cell or one
        // under a merged cell is dropped, and those behind it keep their columns.
        ++next;
    }
    const auto IsEmpty = [](const TextStory* text) { return text->size() == 1 && text->front()->text.empty(); };
    // Texts left over are a failure unless they are all empty.
    return repeats || std::all_of(texts.begin() + static_cast<ptrdiff_t>(next), texts.end(), IsEmpty);
}

} // namespace

std::optional<S_CellPlace> C_RichTextEngine::GetCell(TextPlace place) const
{
    const TextStory& story = mDocument.GetParagraphs();
    const size_t paragraph = mDocument.FindParagraph(std::clamp(place, 0, GetLastPlace()));
    S_CellPlace cell;
    // Depth 0 means outside of tables. Deeper paragraphs belong to nested tables, and the cell
    // found is the innermost one.
    cell.depth = story[paragraph]->depth;
    if (cell.depth == 0)
        return std::nullopt;
    cell.tableBegin = FindTableBegin(story, paragraph, cell.depth);
    const std::vector<S_TableRow> rows = FindRows(story, cell.tableBegin, cell.depth);
    // Rows are in order, so the first one whose end is not in front of the paragraph contains it.
    const auto row = std::ranges::lower_bound(rows, paragraph, {}, &S_TableRow::end);
    if (row == rows.end())
        return std::nullopt;
    cell.rowCount = static_cast<int32_t>(rows.size());
    cell.row = static_cast<int32_t>(row - rows.begin());
    cell.columnCount = static_cast<int32_t>(row->cellEnds.size());
    const auto column = std::ranges::lower_bound(row->cellEnds, paragraph);
    // The paragraph that ends the row lies behind all cell ends. It counts as part of the last
    // column.
    cell.column = std::min(static_cast<int32_t>(column - row->cellEnds.begin()), cell.columnCount - 1);
    const S_RowFormat& format = *story[row->end]->row;
    cell.left = format.GetCellLeft(static_cast<size_t>(cell.column));
    cell.right = format.cells[static_cast<size_t>(cell.column)].right;
    return cell;
}

// The range leaves out the place of the cell's end: a cell with just "ab" that starts at 10 gives
// 10 to 12, though the next one starts at 13. A row or column that doesn't exist gives an empty
// range.
S_TextRange C_RichTextEngine::GetCellRange(const S_CellPlace& cell) const
{
    const std::vector<S_TableRow> rows = FindRows(mDocument.GetParagraphs(), cell.tableBegin, cell.depth);
    if (cell.row < 0 || cell.row >= static_cast<int32_t>(rows.size()))
        return {};
    const S_TableRow& row = rows[static_cast<size_t>(cell.row)];
    if (cell.column < 0 || cell.column >= static_cast<int32_t>(row.cellEnds.size()))
        return {};
    const auto column = static_cast<size_t>(cell.column);
    return {mDocument.GetStart(column ? row.cellEnds[column - 1] + 1 : row.begin),
            mDocument.GetStart(row.cellEnds[column] + 1) - 1};
}

RowFormatPtr C_RichTextEngine::GetRowFormat(const S_CellPlace& cell) const
{
    const std::vector<S_TableRow> rows = FindRows(mDocument.GetParagraphs(), cell.tableBegin, cell.depth);
    // Unlike GetCellRange, this throws for a row behind the table's end.
    return mDocument.GetParagraph(rows.at(static_cast<size_t>(cell.row)).end).row;
}

std::vector<RowFormatPtr> C_RichTextEngine::GetRowFormats(const S_CellPlace& cell) const
{
    std::vector<RowFormatPtr> formats;
    for (const S_TableRow& row : FindRows(mDocument.GetParagraphs(), cell.tableBegin, cell.depth))
        formats.push_back(mDocument.GetParagraph(row.end).row);
    return formats;
}

// Finds the first column of the first row and the last column of the last row that belong to the rectangle.
void C_RichTextEngine::FitColumns(std::pair<S_CellPlace, S_CellPlace>& cells) const
{
    // Columns are found by their edges, because rows of one table can have different numbers of
    // cells. Whoever changes left or right of the pair must call this again before using the
    // columns.
    auto& [first, last] = cells;
    const S_RowFormat& top = *GetRowFormat(first);
    const S_RowFormat& bottom = *GetRowFormat(last);
    first.columnCount = static_cast<int32_t>(top.cells.size());
    last.columnCount = static_cast<int32_t>(bottom.cells.size());
    first.column = 0;
    // With right edges 100, 200 and 300 and a left edge of 100, the first cell ends where the
    // rectangle begins, so the result is column 1. The last cell is taken if none reaches further.
    while (first.column + 1 < first.columnCount &&
           top.cells[static_cast<size_t>(first.column)].right <= first.left + kSameEdge)
        ++first.column;
    last.column = last.columnCount - 1;
    while (last.column > 0 && bottom.GetCellLeft(static_cast<size_t>(last.column)) >= last.right - kSameEdge)
        --last.column;
}

std::optional<std::pair<S_CellPlace, S_CellPlace>> C_RichTextEngine::GetSelectedCells() const
{
    // Cells selected as such are used unchanged; otherwise the rectangle comes from the ends of
    // the text selection.
    if (mSelectedCells)
        return mSelectedCells;
    const S_TextRange selection = GetSelection();
    auto first = GetCell(selection.begin);
    auto last = GetCell(selection.end);
    // Ends in different tables, at different depths or outside of a table span no rectangle, so
    // the caret's cell is taken alone.
    if (!first || !last || first->depth != last->depth || first->tableBegin != last->tableBegin)
        last = first = GetCell();
    if (!first)
        return std::nullopt;
    // The upper end may lie further right than the lower one. With 100 to 200 above and 0 to 100
    // below, the rectangle becomes 0 to 200.
    first->left = std::min(first->left, last->left);
    last->right = std::max(first->right, last->right);
    std::pair cells(*first, *last);
    FitColumns(cells);
    return cells;
}

// The row and column count within the table the caret stands in, so the caret must be there first.
// On false it has not moved.
bool C_RichTextEngine::GoToCell(int32_t row, int32_t column)
{
    auto cell = GetCell();
    if (!cell || row < 0 || column < 0 || row >= cell->rowCount)
        return false;
    const std::vector<S_TableRow> rows = FindRows(mDocument.GetParagraphs(), cell->tableBegin, cell->depth);
    // Checked against the row aimed at, which may have fewer cells than the caret's.
    if (column >= static_cast<int32_t>(rows[static_cast<size_t>(row)].cellEnds.size()))
        return false;
    cell->row = row;
    cell->column = column;
    SetCaret(GetCellRange(*cell).begin);
    return true;
}

bool C_RichTextEngine::IsUnderMergedCell(TextPlace place) const
{
    const auto cell = GetCell(place);
    if (!cell)
        return false;
    const S_CellFormat& look = GetRowFormat(*cell)->cells[static_cast<size_t>(cell->column)];
    // In the first row a continued cell has nothing above it, so it counts as visible.
    return look.across == CellMerge::Continued || (look.down == CellMerge::Continued && cell->row > 0);
}

bool C_RichTextEngine::GoToNextCell(bool backwards)
{
    const auto cell = GetCell();
    if (!cell)
        return false;
    const int32_t step = backwards ? -1 : 1;
    // Tries the next cell in the row, then, going forwards, the first one of the next row. Landing
    // under a merged cell repeats the step from there.
    if (GoToCell(cell->row, cell->column + step) || (!backwards && GoToCell(cell->row + 1, 0)))
        return !IsUnderMergedCell(mCaret) || GoToNextCell(backwards);
    if (backwards) {
        // In front of the first cell the caret stays, and the key still counts as handled.
        if (cell->row == 0)
            return true;
        // Enters the row above by its first cell, so that GetCell then tells how many cells that
        // row has.
        GoToCell(cell->row - 1, 0);
        GoToCell(cell->row - 1, GetCell()->columnCount - 1);
        return !IsUnderMergedCell(mCaret) || GoToNextCell(true);
    }
    // Behind the last cell a new row is added, unless the text is read-only.
    if (mIsReadOnly)
        return true;
    InsertRow(true);
    return GoToCell(cell->row + 1, 0);
}

// Widens the selected cells to whole rows, columns, or the table.
static void Widen(S_CellPlace& first, S_CellPlace& last, CellScope scope)
{
    // Changes rows and edges but not the column numbers, which the caller has to find again from
    // the edges.
    if (scope == CellScope::Column || scope == CellScope::Table) {
        first.row = 0;
        last.row = last.rowCount - 1;
    }
    if (scope == CellScope::Row || scope == CellScope::Table) {
        first.left = -kFarEdge;
        last.right = kFarEdge;
    }
}

void C_RichTextEngine::SelectCells(CellScope scope)
{
    auto cells = GetSelectedCells();
    if (!cells)
        return;
    auto& [first, last] = *cells;
    Widen(first, last, scope);
    FitColumns(*cells);
    const TextPlace end = GetCellRange(last).end;
    Select(GetCellRange(first).begin, end);
    // Set behind Select, which clears it. The second Notify is needed because the first one went
    // out before the cells were known.
    mSelectedCells = cells;
    Notify();
}

std::vector<S_TextRange> C_RichTextEngine::GetSelectedParts() const
{
    const S_TextRange selection = GetSelection();
    // A selection of text is a single range. After SelectAll it is one place longer, to take in
    // the end of the last paragraph.
    if (!mSelectedCells)
        return {{selection.begin, selection.end + mHasAllSelected}};
    const auto& [first, last] = *mSelectedCells;
    const std::vector<S_TableRow> rows = FindRows(mDocument.GetParagraphs(), first.tableBegin, first.depth);
    std::vector<S_TextRange> parts;
    // Gives one range per row, since the selected cells of a row lie side by side while other
    // cells may stand between two rows.
    for (auto index = static_cast<size_t>(first.row); index < std::min<size_t>(last.row + 1, rows.size()); ++index) {
        const S_TableRow& row = rows[index];
        const auto [from, to] = FindColumns(*mDocument.GetParagraph(row.end).row, first.left, last.right);
        if (from < to) // with the ends of the cells, since an empty cell has nothing else
            parts.push_back({mDocument.GetStart(from ? row.cellEnds[from - 1] + 1 : row.begin),
                             mDocument.GetStart(row.cellEnds[to - 1] + 1)});
    }
    return parts;
}

// Needs mSelectedCells to be set. The result is a table of its own, with its outermost rows at
// depth 1.
TextStory C_RichTextEngine::CopySelectedCells() const
{
    const auto& [first, last] = *mSelectedCells;
    std::vector<S_Row> rows = TakeApart(mDocument.GetParagraphs(), first.tableBegin, first.depth);
    // Cuts off the rows behind the rectangle first, so that the numbers of those in front are
    // still right for the second step.
    rows.resize(static_cast<size_t>(last.row) + 1);
    rows.erase(rows.begin(), rows.begin() + first.row);
    for (S_Row& row : rows) {
        const auto [from, to] = FindColumns(row.format, first.left, last.right);
        // The first cell kept moves to the row's left edge. If it reached from 200 to 300 in a row
        // that starts at 0, its right edge becomes 100.
        const int32_t moved = row.format.GetCellLeft(from) - row.format.left;
        const auto Keep = [from = static_cast<ptrdiff_t>(from), to = static_cast<ptrdiff_t>(to)](auto& cells) {
            cells = {cells.begin() + from, cells.begin() + to};
        };
        Keep(row.cells);
        Keep(row.format.cells);
        for (S_CellFormat& cell : row.format.cells) {
            cell.right -= moved;
            // The cell in which the merged one began was not copied, so it begins in the first
            // copied row.
            if (&row == &rows.front() && cell.down == CellMerge::Continued)
                cell.down = CellMerge::First;
        }
    }
    // Rows in which a wider cell reaches over the edges of the selection have no cells left.
    std::erase_if(rows, [](const S_Row& row) { return row.cells.empty(); });
    TextStory story = PutTogether(std::move(rows));
    for (ParagraphPtr& paragraph : story) {
        auto free = std::make_shared<S_Paragraph>(*paragraph);
        // A nested table keeps its distance: copied from depth 2, a paragraph of depth 3 gets 2.
        // The paragraph is copied first because the document shares it.
        free->depth = static_cast<int16_t>(free->depth - first.depth + 1);
        paragraph = std::move(free);
    }
    RepairTables(story);
    return story;
}

// Erases letters of one paragraph, but not what stands beside them. Returns the place behind that.
TextPlace C_RichTextEngine::EraseLetters(S_TextRange letters)
{
    // Works from the end, so erasing doesn't move the places still to be looked at. For letters 10
    // to 15 with something beside the text at 12, 13 to 15 goes first, then 10 to 12. What was
    // kept now stands at 10, and the result is 11.
    TextPlace behind = letters.begin;
    for (TextPlace place = letters.end; place-- > letters.begin;) {
        if (!mDocument.IsBesideText(place))
            continue;
        mEditor.Erase(place + 1, letters.end);
        letters.end = place;
        ++behind;
    }
    mEditor.Erase(letters.begin, letters.end);
    return behind;
}

// Selected cells of several rows are emptied one by one, so that those between them keep their texts. Returns where the
// caret belongs.
TextPlace C_RichTextEngine::EraseSelected()
{
    const S_TextRange selection = GetSelection();
    const C_EditStep step(mEditor, mCaret);
    FreeCutTexts(selection);
    // Within a paragraph, what stands beside the letters is spared. It is erased too if everything
    // or nothing but such objects is selected.
    if (!mSelectedCells && !mHasAllSelected && !HasOnlyObjects() &&
        GetParagraphRange(selection.begin).end >= selection.end)
        return EraseLetters(selection);
    // Text over several paragraphs and cells of one row are a single range without foreign cells
    // in it.
    if (!mSelectedCells || mSelectedCells->first.row == mSelectedCells->second.row) {
        mEditor.Erase(selection.begin, selection.end);
        return selection.begin;
    }
    const auto [first, last] = *mSelectedCells;
    S_CellPlace cell = first;
    for (cell.row = last.row; cell.row >= first.row; --cell.row) {
        // The columns are found anew for each row, as its cells may have other edges. GetCellRange
        // leaves out the cell ends, so the cells remain and the row and column numbers stay valid.
        const auto [from, to] = FindColumns(*GetRowFormat(cell), first.left, last.right);
        for (size_t column = to; column-- > from;) {
            cell.column = static_cast<int32_t>(column);
            const S_TextRange range = GetCellRange(cell);
            mEditor.Erase(range.begin, range.end);
        }
    }
    return selection.begin;
}

// Needs the caret in a table. False means that the parts don't fit, and the table in the document
// has not been replaced.
bool C_RichTextEngine::FillCells(const C_TextDocument& part)
{
    auto [first, last] = *GetSelectedCells();
    std::vector<S_Row> rows = TakeApart(mDocument.GetParagraphs(), first.tableBegin, first.depth);
    const std::vector<S_Row> pasted = TakeApart(part.GetParagraphs(), 0, 1);
    const bool isOneCell = !HasSelectedCells() && pasted.size() == 1 && pasted[0].cells.size() == 1;
    // A table of a single cell is not treated as a grid to fill. It accepts just one pasted cell,
    // and only while it is empty.
    const bool isFrame = !HasSelectedCells() && rows.size() == 1 && rows[0].cells.size() == 1;
    if (isFrame && !(isOneCell && GetCellRange(first).IsEmpty()))
        return false;
    TextStory story = TakeLooks(part);
    for (ParagraphPtr& paragraph : story) {
        auto inner = std::make_shared<S_Paragraph>(*paragraph);
        // Pasted rows have depth 1. Going into a table of depth 2 they become 2, and tables nested
        // in them move down by the same amount.
        inner->depth = static_cast<int16_t>(inner->depth + first.depth - 1);
        paragraph = std::move(inner);
    }
    const std::vector<S_Row> source = TakeApart(story, 0, first.depth);
    // Counted before rows are added below, since this is what Replace has to take out.
    const size_t count = CountParagraphs(rows);
    const auto begin = static_cast<size_t>(first.row);
    // Selected cells set how many rows are filled. Without them the pasted rows do, and the table
    // grows at its end if it is too short.
    const size_t end = HasSelectedCells() ? static_cast<size_t>(last.row) + 1 : begin + source.size();
    while (rows.size() < end)
        rows.push_back(MakeNextRow(rows.back()));
    for (size_t row = begin; row < end; ++row) {
        // Source rows repeat over a larger selection: two rows into five give 0, 1, 0, 1, 0.
        // Without selected cells, the texts may run on to the end of the row.
        if (!FillRow(rows[row], first.left, HasSelectedCells() ? last.right : kFarEdge,
                     source[(row - begin) % source.size()], HasSelectedCells()))
            return false;
    }
    mEditor.Replace(first.tableBegin, count, PutTogether(std::move(rows)));
    const S_TextRange filled = GetCellRange(first);
    AfterChange(isOneCell ? filled.end : filled.begin); // the user goes on writing behind the text of one cell
    return true;
}

void C_RichTextEngine::InsertTable(int32_t rows, int32_t columns, int32_t width, bool fitsTexts)
{
    rows = std::clamp(rows, 1, 32767);
    columns = std::clamp(columns, 1, 63);
    LeaveFields();
    S_RowFormat format;
    for (int32_t column = 0; column < columns; ++column) {
        S_CellFormat cell;
        // Each edge is taken from the full width, so rounding errors don't add up: 1000 in three
        // columns gives 333, 667 and 1000.
        cell.right = MulDiv(width, column + 1, columns);
        cell.fitsText = fitsTexts;
        const S_Border line{BorderStyle::Single, 10, 0, kAutomaticColour};
        cell.borders = {line, line, line, line};
        format.cells.push_back(cell);
    }
    S_Paragraph like;
    like.endFormat = FormatOfNewText();
    auto plain = std::make_shared<S_ParagraphFormat>(GetParagraphFormat());
    // Cells don't take over indents or list marks from the paragraph at the caret.
    plain->left = plain->right = plain->first = 0;
    plain->list = 0;
    plain->listText.clear();
    like.format = std::move(plain);
    const ParagraphPtr cell = EmptyCell(like, 1);
    like.end = ParagraphEnd::Row;
    like.depth = 1;
    const ParagraphPtr end = RowEnd(like, format);
    TextStory table;
    for (int32_t row = 0; row < rows; ++row) {
        // All cells share one paragraph and all rows one end, so neither may be changed in place
        // later.
        table.insert(table.end(), static_cast<size_t>(columns), cell);
        table.push_back(end);
    }
    // An ordinary paragraph follows the table, so that there is a place for text behind it.
    auto last = std::make_shared<S_Paragraph>();
    last->endFormat = like.endFormat;
    last->format = like.format;
    table.push_back(std::move(last));
    // Selected text goes into the first cell, without the end of its last line.
    const S_TextRange selection = GetSelection();
    TextStory selected;
    const C_EditStep step(mEditor, mCaret);
    if (!selection.IsEmpty() && !mSelectedCells) {
        // Looks at the last selected place. If it is a line end, it is not copied, as it would
        // leave an empty line in the cell, but it is erased with the rest.
        const bool endsLine = GetText({selection.end - 1, selection.end}) == u"\n";
        selected = CopyText(mDocument, selection.begin, selection.end - endsLine);
        mEditor.Erase(selection.begin, selection.end);
    }
    // Inside a paragraph, the part in front of the table gets an end of its own, so the first cell
    // begins one place later.
    const bool isAtStart = GetParagraphRange(selection.begin).begin == selection.begin;
    mEditor.InsertStory(selection.begin, table);
    const TextPlace first = isAtStart ? selection.begin : selection.begin + 1;
    if (!selected.empty())
        mEditor.InsertStory(first, selected);
    AfterChange(first);
}

void C_RichTextEngine::InsertRow(bool below)
{
    const auto cells = GetSelectedCells();
    if (!cells)
        return;
    // With several cells selected, the new row goes below the last or above the first of them.
    const S_CellPlace place = below ? cells->second : cells->first;
    const TextStory& story = mDocument.GetParagraphs();
    const std::vector<S_TableRow> rows = FindRows(story, place.tableBegin, place.depth);
    const S_TableRow& source = rows[static_cast<size_t>(place.row)];
    S_RowFormat format = *story[source.end]->row;
    format.isHeader = false;
    TextStory fresh;
    for (size_t column = 0; column < source.cellEnds.size(); ++column) {
        // Each new cell takes its formats from the cell in the same column of the row beside it.
        fresh.push_back(EmptyCell(*story[source.cellEnds[column]], place.depth));
        // A new row inside a merged cell becomes a part of that cell.
        const bool isInside =
            below && place.row + 1 < place.rowCount && format.cells[column].down != CellMerge::None &&
            column < rows[static_cast<size_t>(place.row) + 1].cellEnds.size() &&
            story[rows[static_cast<size_t>(place.row) + 1].end]->row->cells[column].down == CellMerge::Continued;
        // Below, a column stays merged if the next row continues it. Above, a cell that begins a
        // merged one is not copied as such, since it still begins in the old row, while a
        // continued one remains a part of it.
        if (below)
            format.cells[column].down = isInside ? CellMerge::Continued : CellMerge::None;
        else if (format.cells[column].down == CellMerge::First)
            format.cells[column].down = CellMerge::None;
    }
    const size_t index = below ? source.end + 1 : source.begin;
    const C_EditStep step(mEditor, mCaret);
    if (format.beginsTable && below) {
        format.beginsTable = false;
    } else if (format.beginsTable) { // the new row is the first one now
        S_RowFormat second = *story[source.end]->row;
        second.beginsTable = false;
        // Swaps one paragraph for another, so the index and the row's numbers are still right for
        // the insertion that follows.
        mEditor.Replace(source.end, 1, {RowEnd(*story[source.end], std::move(second))});
    }
    fresh.push_back(RowEnd(*story[source.end], std::move(format)));
    mEditor.Replace(index, 0, std::move(fresh));
    AfterChange(mDocument.GetStart(index));
}

void C_RichTextEngine::InsertColumn(bool right)
{
    const auto cells = GetSelectedCells();
    if (!cells)
        return;
    const S_CellPlace place = right ? cells->second : cells->first;
    const RowFormatPtr own = GetRowFormat(place);
    const auto column = static_cast<size_t>(place.column);
    // The edge, not the column number, decides where the other rows get their cell, because they
    // may be divided differently.
    const int32_t edge = right ? own->cells[column].right : own->GetCellLeft(column);
    const int32_t width = own->cells[column].right - own->GetCellLeft(column);
    std::vector<S_Row> rows = TakeApart(mDocument.GetParagraphs(), place.tableBegin, place.depth);
    const size_t count = CountParagraphs(rows);
    const int32_t total = own->cells.back().right - own->left;
    for (S_Row& row : rows) {
        std::vector<S_CellFormat>& looks = row.format.cells;
        size_t behind = 0; // the first cell behind the edge
        while (behind < looks.size() && looks[behind].right <= edge + kSameEdge)
            ++behind;
        // A title over several columns becomes wider; other rows get a cell.
        if (behind == looks.size() || std::abs(row.format.GetCellLeft(behind) - edge) <= kSameEdge) {
            // The look comes from the neighbour on the side of the selected cell, or from the
            // nearest cell at the ends of a row.
            const size_t before = behind ? behind - 1 : 0;
            const size_t like = right ? before : std::min(behind, looks.size() - 1);
            S_CellFormat look = looks[like];
            look.across = CellMerge::None;
            // The new cell starts without width. The loop below adds it, since the cell then
            // stands at behind itself.
            look.right = row.format.GetCellLeft(behind);
            row.cells.insert(row.cells.begin() + static_cast<ptrdiff_t>(behind),
                             TextStory{EmptyCell(*row.cells[like].back(), place.depth)});
            looks.insert(looks.begin() + static_cast<ptrdiff_t>(behind), look);
        }
        // Two cells ending at 100 and 200 with a column added behind the first become 100, 200 and
        // 300. Scaled by 200 / 300, they end at 67, 133 and 200. All rows use the same ratio, so
        // common edges stay common.
        for (; behind < looks.size(); ++behind)
            looks[behind].right += width;
        for (S_CellFormat& look : looks) // the table stays as wide as it was
            look.right = row.format.left + MulDiv(look.right - row.format.left, total, total + width);
    }
    mEditor.Replace(place.tableBegin, count, PutTogether(std::move(rows)));
    // GoToCell starts from the caret's table, so the caret is put into it first.
    SetCaret(mDocument.GetStart(place.tableBegin));
    GoToCell(place.row, place.column + (right ? 1 : 0));
}

void C_RichTextEngine::DeleteCells(CellScope scope)
{
    const auto cells = GetSelectedCells();
    if (!cells)
        return;
    auto [first, last] = *cells;
    std::vector<S_Row> rows = TakeApart(mDocument.GetParagraphs(), first.tableBegin, first.depth);
    const size_t count = CountParagraphs(rows);
    Widen(first, last, scope);
    // Goes upwards, so that erasing a row doesn't change the numbers of those still to come.
    for (int32_t index = last.row; index >= first.row; --index) {
        S_Row& row = rows[static_cast<size_t>(index)];
        const auto [from, to] = FindColumns(row.format, first.left, last.right);
        // A row that loses all its cells is removed. If it began the table, the next one takes
        // over that mark.
        if (from == 0 && to == row.cells.size()) {
            const bool beginsTable = row.format.beginsTable;
            const auto next = rows.erase(rows.begin() + index);
            if (beginsTable && next != rows.end())
                next->format.beginsTable = true;
            continue;
        }
        // Cells behind the deleted ones move to the left, and a title over several columns becomes narrower.
        for (S_CellFormat& cell : row.format.cells)
            cell.right -= std::clamp(cell.right, first.left, last.right) - first.left;
        // The edges were moved while the deleted cells were still in the list. With right edges
        // 100, 200 and 300 and 100 to 200 deleted, they become 100, 100 and 200, and erasing the
        // middle one leaves 100 and 200.
        row.cells.erase(row.cells.begin() + static_cast<ptrdiff_t>(from),
                        row.cells.begin() + static_cast<ptrdiff_t>(to));
        row.format.cells.erase(row.format.cells.begin() + static_cast<ptrdiff_t>(from),
                               row.format.cells.begin() + static_cast<ptrdiff_t>(to));
    }
    // A merged cell whose first row was deleted begins in the next one.
    for (size_t index = 0; index < rows.size(); ++index) {
        for (S_CellFormat& cell : rows[index].format.cells) {
            const auto above = index == 0 ? nullptr : &rows[index - 1].format.cells;
            // The cell above is recognised by the same right edge, since column numbers may
            // differ. Going downwards matters: a cell made the first one here counts as the
            // beginning for the next row.
            const bool hasBegin = above && std::ranges::any_of(*above, [&](const S_CellFormat& other) {
                                      return other.right == cell.right && other.down != CellMerge::None;
                                  });
            if (cell.down == CellMerge::Continued && !hasBegin)
                cell.down = CellMerge::First;
        }
    }
    TextStory rest = PutTogether(std::move(rows));
    if (rest.empty() && first.depth > 1) { // a cell whose only text was this table still needs a paragraph
        rest.push_back(mDocument.GetParagraphs()[first.tableBegin + count]);
        mEditor.Replace(first.tableBegin, count + 1, std::move(rest));
    } else {
        mEditor.Replace(first.tableBegin, count, std::move(rest));
    }
    // If nothing is left behind the table, the caret goes to the last paragraph.
    SetCaret(mDocument.GetStart(std::min(first.tableBegin, mDocument.GetParagraphs().size() - 1)));
    // The table may be gone. If the caret is still in one, it goes to the row that moved up, or to
    // the last row if there is none.
    if (GetCell())
        GoToCell(std::min(first.row, GetCell()->rowCount - 1), 0);
}

// Widens a part of some rows until no cell reaches over its edges.
static std::pair<int32_t, int32_t> FindWholeCells(std::span<const S_Row> rows, int32_t left, int32_t right)
{
    // Repeats until a pass changes nothing, because widening for one row can cut a cell in
    // another. From 100 to 200, a cell from 150 to 300 moves the right edge to 300, which may now
    // cut a cell from 250 to 400 in a row already looked at.
    for (bool hasGrown = true; std::exchange(hasGrown, false);) {
        for (const S_Row& row : rows) {
            for (size_t cell = 0; cell < row.format.cells.size(); ++cell) {
                const int32_t from = row.format.GetCellLeft(cell);
                const int32_t to = row.format.cells[cell].right;
                // Cells outside and cells wholly inside need no widening. Merely touching an edge,
                // within kSameEdge, counts as outside.
                if (from >= right - kSameEdge || to <= left + kSameEdge || (from >= left && to <= right))
                    continue;
                left = std::min(left, from);
                right = std::max(right, to);
                hasGrown = true;
            }
        }
    }
    return {left, right};
}

bool C_RichTextEngine::MergeCells()
{
    const auto cells = GetSelectedCells();
    // A single cell has nothing to be merged with.
    if (!cells || (cells->first.row == cells->second.row && cells->first.column == cells->second.column))
        return false;
    const auto [first, last] = *cells;
    std::vector<S_Row> rows = TakeApart(mDocument.GetParagraphs(), first.tableBegin, first.depth);
    const size_t count = CountParagraphs(rows);
    const auto [left, right] = FindWholeCells(
        std::span(rows).subspan(static_cast<size_t>(first.row), static_cast<size_t>(last.row - first.row) + 1),
        first.left, last.right);
    TextStory merged;
    for (int32_t index = first.row; index <= last.row; ++index) {
        const S_Row& row = rows[static_cast<size_t>(index)];
        const auto [from, to] = FindColumns(row.format, left, right);
        // A row without cells between the edges can't take part. Up to here only copies were read,
        // so the table is unchanged.
        if (from >= to)
            return false;
        if (merged.empty())
            merged = row.cells[from];
        // In the first row the first cell is left out, as merged began as its copy. Texts are
        // joined row by row, from left to right.
        for (size_t cell = from + (index == first.row); cell < to; ++cell)
            JoinCells(merged, row.cells[cell]);
    }
    for (int32_t index = first.row; index <= last.row; ++index) {
        S_Row& row = rows[static_cast<size_t>(index)];
        const auto [from, to] = FindColumns(row.format, left, right);
        const auto begin = static_cast<ptrdiff_t>(from);
        const auto end = static_cast<ptrdiff_t>(to);
        // The whole text goes into the top left cell. Rows below keep an empty cell there, marked
        // as continued, because the merged cell still needs one in each row.
        row.cells[from] = index == first.row ? merged : TextStory{EmptyCell(*row.cells[from].back(), first.depth)};
        // The remaining cell reaches to the right edge of the last one and takes its right border.
        // This has to be read before the others are erased.
        row.format.cells[from].right = row.format.cells[to - 1].right;
        row.format.cells[from].borders.right = row.format.cells[to - 1].borders.right;
        if (first.row != last.row)
            row.format.cells[from].down = index == first.row ? CellMerge::First : CellMerge::Continued;
        row.format.cells.erase(row.format.cells.begin() + begin + 1, row.format.cells.begin() + end);
        row.cells.erase(row.cells.begin() + begin + 1, row.cells.begin() + end);
    }
    mEditor.Replace(first.tableBegin, count, PutTogether(std::move(rows)));
    SetCaret(mDocument.GetStart(first.tableBegin));
    GoToCell(first.row, first.column);
    return true;
}

bool C_RichTextEngine::SplitCell(int32_t columns)
{
    const auto place = GetCell();
    if (!place || columns < 2 || columns > 63)
        return false;
    const std::vector<S_TableRow> rows = FindRows(mDocument.GetParagraphs(), place->tableBegin, place->depth);
    const S_TableRow& row = rows[static_cast<size_t>(place->row)];
    const auto column = static_cast<size_t>(place->column);
    S_RowFormat format = *mDocument.GetParagraph(row.end).row;
    const int32_t left = format.GetCellLeft(column);
    const S_CellFormat whole = format.cells[column];
    // All parts start as copies of the whole cell, so they keep its borders and merging and differ
    // only in their right edges.
    std::vector<S_CellFormat> parts(static_cast<size_t>(columns), whole);
    for (size_t part = 0; part < parts.size(); ++part)
        parts[part].right = left + MulDiv(whole.right - left, static_cast<int32_t>(part) + 1, columns);
    format.cells.erase(format.cells.begin() + place->column);
    format.cells.insert(format.cells.begin() + place->column, parts.begin(), parts.end());
    const C_EditStep step(mEditor, mCaret);
    // Replacing the row end one for one leaves the paragraph numbers valid for the next step. That
    // step puts empty cells behind the old one, so the text stays in the first part.
    mEditor.Replace(row.end, 1, {RowEnd(mDocument.GetParagraph(row.end), std::move(format))});
    const ParagraphPtr empty = EmptyCell(mDocument.GetParagraph(row.cellEnds[column]), place->depth);
    mEditor.Replace(row.cellEnds[column] + 1, 0, TextStory(static_cast<size_t>(columns) - 1, empty));
    Notify();
    return true;
}

// Keeps the same cells selected when they have become wider or have moved.
void C_RichTextEngine::FollowEdges(const std::vector<RowFormatPtr>& former)
{
    if (!mSelectedCells)
        return;
    auto& [first, last] = *mSelectedCells;
    // Compares with the edges as they were before, since first and last change during the loop and
    // a moved edge could otherwise match a second time.
    const S_CellPlace old[] = {first, last};
    const std::vector<RowFormatPtr> rows = GetRowFormats(first);
    for (size_t row = 0; row < std::min(rows.size(), former.size()); ++row) {
        for (size_t cell = 0; cell < std::min(rows[row]->cells.size(), former[row]->cells.size()); ++cell) {
            // Finds the selection's edges among the former ones and takes over the new ones from
            // the same cells. If a right edge went from 200 to 260, a selection that ended at 200
            // now ends at 260.
            if (std::abs(former[row]->GetCellLeft(cell) - old[0].left) <= kSameEdge)
                first.left = rows[row]->GetCellLeft(cell);
            if (std::abs(former[row]->cells[cell].right - old[1].right) <= kSameEdge)
                last.right = rows[row]->cells[cell].right;
        }
    }
}

// The callback gets the cell's format with its row and column in the table, so it can treat outer
// cells differently. It works on a copy of the row's format.
void C_RichTextEngine::ChangeCells(CellScope scope, const std::function<void(S_CellFormat&, int32_t, int32_t)>& change)
{
    const auto cells = GetSelectedCells();
    if (!cells)
        return;
    const auto [first, last] = *cells;
    const std::vector<S_TableRow> rows = FindRows(mDocument.GetParagraphs(), first.tableBegin, first.depth);
    // Taken before anything is changed, because FollowEdges needs the old edges to find the
    // selected cells again.
    const std::vector<RowFormatPtr> former = GetRowFormats(first);
    const C_EditStep step(mEditor, mCaret);
    const bool allRows = scope == CellScope::Column || scope == CellScope::Table;
    const bool allColumns = scope == CellScope::Row || scope == CellScope::Table;
    for (int32_t row = allRows ? 0 : first.row; row <= (allRows ? first.rowCount - 1 : last.row); ++row) {
        const size_t end = rows[static_cast<size_t>(row)].end;
        S_RowFormat format = *mDocument.GetParagraph(end).row;
        // Whole rows go by cell count instead of edges, so every cell is reached wherever it lies.
        const auto [from, to] = allColumns ? std::pair<size_t, size_t>(0, format.cells.size())
                                           : FindColumns(format, first.left, last.right);
        for (size_t column = from; column < to; ++column)
            change(format.cells[column], row, static_cast<int32_t>(column));
        // Only rows that really differ are replaced. One paragraph takes the place of one, so the
        // row ends found at the beginning stay right.
        if (format != *mDocument.GetParagraph(end).row)
            mEditor.Replace(end, 1, {RowEnd(mDocument.GetParagraph(end), std::move(format))});
    }
    FollowEdges(former);
    Notify();
}

// Works like ChangeCells, but hands over the format of the whole row, for the selected rows or all
// of them.
void C_RichTextEngine::ChangeRows(bool all, const std::function<void(S_RowFormat&)>& change)
{
    const auto cells = GetSelectedCells();
    if (!cells)
        return;
    const std::vector<S_TableRow> rows =
        FindRows(mDocument.GetParagraphs(), cells->first.tableBegin, cells->first.depth);
    const std::vector<RowFormatPtr> former = GetRowFormats(cells->first);
    const C_EditStep step(mEditor, mCaret);
    for (size_t row = 0; row < rows.size(); ++row) {
        if (!all && (row < static_cast<size_t>(cells->first.row) || row > static_cast<size_t>(cells->second.row)))
            continue;
        S_RowFormat format = *mDocument.GetParagraph(rows[row].end).row;
        change(format);
        if (format != *mDocument.GetParagraph(rows[row].end).row)
            mEditor.Replace(rows[row].end, 1, {RowEnd(mDocument.GetParagraph(rows[row].end), std::move(format))});
    }
    FollowEdges(former);
    Notify();
}

} // namespace client
