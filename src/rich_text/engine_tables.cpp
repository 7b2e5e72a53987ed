// Working in tables.
#include "rich_text/engine.h"

#include "platform/system/text.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace client {

namespace {

ParagraphPtr EmptyCell(const S_Paragraph& like, int16_t depth)
{
    auto cell = std::make_shared<S_Paragraph>();
    cell->endFormat = like.endFormat;
    cell->format = like.format;
    cell->end = ParagraphEnd::Cell;
    cell->depth = depth;
    return cell;
}

ParagraphPtr RowEnd(const S_Paragraph& like, S_RowFormat format)
{
    auto end = std::make_shared<S_Paragraph>(like);
    end->row = std::make_shared<const S_RowFormat>(std::move(format));
    return end;
}

// A table taken apart: cells with their paragraphs.
struct S_Row
{
    std::vector<TextStory> cells;
    ParagraphPtr end;
    S_RowFormat format;
};

std::vector<S_Row> TakeApart(const TextStory& story, size_t begin, int16_t depth)
{
    std::vector<S_Row> rows;
    for (const S_TableRow& source : FindRows(story, begin, depth)) {
        S_Row& row = rows.emplace_back();
        size_t first = source.begin;
        for (const size_t cellEnd : source.cellEnds) {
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
        story.push_back(row.format == *row.end->row ? row.end : RowEnd(*row.end, std::move(row.format)));
    }
    return story;
}

// The text of a cell moves to the end of another one.
void JoinCells(TextStory& target, const TextStory& source)
{
    const bool isEmpty = source.size() == 1 && source[0]->text.empty();
    if (isEmpty)
        return;
    if (target.size() == 1 && target[0]->text.empty()) {
        target = source;
        return;
    }
    auto inner = std::make_shared<S_Paragraph>(*target.back());
    inner->end = ParagraphEnd::Paragraph;
    target.back() = std::move(inner);
    target.insert(target.end(), source.begin(), source.end());
}

} // namespace

std::optional<S_CellPlace> C_RichTextEngine::GetCell(TextPlace place) const
{
    const TextStory& story = mDocument.GetParagraphs();
    const size_t paragraph = mDocument.FindParagraph(std::clamp(place, 0, GetLastPlace()));
    S_CellPlace cell;
    cell.depth = story[paragraph]->depth;
    if (cell.depth == 0)
        return std::nullopt;
    cell.tableBegin = FindTableBegin(story, paragraph, cell.depth);
    const std::vector<S_TableRow> rows = FindRows(story, cell.tableBegin, cell.depth);
    const auto row = std::ranges::lower_bound(rows, paragraph, {}, &S_TableRow::end);
    if (row == rows.end())
        return std::nullopt;
    cell.rowCount = static_cast<int32_t>(rows.size());
    cell.row = static_cast<int32_t>(row - rows.begin());
    cell.columnCount = static_cast<int32_t>(row->cellEnds.size());
    const auto column = std::ranges::lower_bound(row->cellEnds, paragraph);
    cell.column = std::min(static_cast<int32_t>(column - row->cellEnds.begin()), cell.columnCount - 1);
    return cell;
}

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
    return mDocument.GetParagraph(rows.at(static_cast<size_t>(cell.row)).end).row;
}

std::vector<RowFormatPtr> C_RichTextEngine::GetRowFormats(const S_CellPlace& cell) const
{
    std::vector<RowFormatPtr> formats;
    for (const S_TableRow& row : FindRows(mDocument.GetParagraphs(), cell.tableBegin, cell.depth))
        formats.push_back(mDocument.GetParagraph(row.end).row);
    return formats;
}

// Rows may have more or less cells than the one from which a column comes.
S_CellPlace C_RichTextEngine::Fitting(S_CellPlace cell) const
{
    cell.columnCount = static_cast<int32_t>(GetRowFormat(cell)->cells.size());
    cell.column = std::clamp(cell.column, 0, cell.columnCount - 1);
    return cell;
}

std::optional<std::pair<S_CellPlace, S_CellPlace>> C_RichTextEngine::GetSelectedCells() const
{
    if (mSelectedCells)
        return mSelectedCells;
    const S_TextRange selection = GetSelection();
    auto first = GetCell(selection.begin);
    auto last = GetCell(selection.end);
    if (!first || !last || first->depth != last->depth || first->tableBegin != last->tableBegin)
        last = first = GetCell();
    if (!first)
        return std::nullopt;
    if (first->column > last->column)
        std::swap(first->column, last->column);
    return std::pair(Fitting(*first), Fitting(*last));
}

bool C_RichTextEngine::GoToCell(int32_t row, int32_t column)
{
    auto cell = GetCell();
    if (!cell || row < 0 || column < 0 || row >= cell->rowCount)
        return false;
    const std::vector<S_TableRow> rows = FindRows(mDocument.GetParagraphs(), cell->tableBegin, cell->depth);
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
    return look.across == CellMerge::Continued || (look.down == CellMerge::Continued && cell->row > 0);
}

bool C_RichTextEngine::GoToNextCell(bool backwards)
{
    const auto cell = GetCell();
    if (!cell)
        return false;
    const int32_t step = backwards ? -1 : 1;
    if (GoToCell(cell->row, cell->column + step) || (!backwards && GoToCell(cell->row + 1, 0)))
        return !IsUnderMergedCell(mCaret) || GoToNextCell(backwards);
    if (backwards) {
        if (cell->row == 0)
            return true;
        GoToCell(cell->row - 1, 0);
        GoToCell(cell->row - 1, GetCell()->columnCount - 1);
        return !IsUnderMergedCell(mCaret) || GoToNextCell(true);
    }
    if (mIsReadOnly)
        return true;
    InsertRow(true);
    return GoToCell(cell->row + 1, 0);
}

void C_RichTextEngine::SelectCells(CellScope scope)
{
    const auto cells = GetSelectedCells();
    if (!cells)
        return;
    auto [first, last] = *cells;
    if (scope == CellScope::Column || scope == CellScope::Table) {
        first.row = 0;
        last.row = last.rowCount - 1;
    }
    if (scope == CellScope::Row || scope == CellScope::Table) {
        first.column = 0;
        last.column = std::numeric_limits<int32_t>::max();
    }
    first = Fitting(first);
    last = Fitting(last);
    const TextPlace end = GetCellRange(last).end;
    Select(GetCellRange(first).begin, end);
    mSelectedCells = std::pair(first, last);
    Notify();
}

void C_RichTextEngine::InsertTable(int32_t rows, int32_t columns, int32_t width, bool fitsTexts)
{
    rows = std::clamp(rows, 1, 32767);
    columns = std::clamp(columns, 1, 63);
    S_RowFormat format;
    for (int32_t column = 0; column < columns; ++column) {
        S_CellFormat cell;
        cell.right = MulDiv(width, column + 1, columns);
        cell.fitsText = fitsTexts;
        const S_Border line{BorderStyle::Single, 10, 0, kAutomaticColour};
        cell.borders = {line, line, line, line};
        format.cells.push_back(cell);
    }
    S_Paragraph like;
    like.endFormat = FormatOfNewText(mCaret);
    auto plain = std::make_shared<S_ParagraphFormat>(GetParagraphFormat());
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
        table.insert(table.end(), static_cast<size_t>(columns), cell);
        table.push_back(end);
    }
    auto last = std::make_shared<S_Paragraph>();
    last->endFormat = like.endFormat;
    last->format = like.format;
    table.push_back(std::move(last));
    const S_TextRange selection = GetSelection();
    const C_EditStep step(mEditor, mCaret);
    mEditor.Erase(selection.begin, selection.end);
    const bool isAtStart = GetParagraphRange(selection.begin).begin == selection.begin;
    mEditor.InsertStory(selection.begin, table);
    AfterChange(isAtStart ? selection.begin : selection.begin + 1);
}

void C_RichTextEngine::InsertRow(bool below)
{
    const auto cells = GetSelectedCells();
    if (!cells)
        return;
    const S_CellPlace place = below ? cells->second : cells->first;
    const TextStory& story = mDocument.GetParagraphs();
    const std::vector<S_TableRow> rows = FindRows(story, place.tableBegin, place.depth);
    const S_TableRow& source = rows[static_cast<size_t>(place.row)];
    S_RowFormat format = *story[source.end]->row;
    format.isHeader = false;
    TextStory fresh;
    for (size_t column = 0; column < source.cellEnds.size(); ++column) {
        fresh.push_back(EmptyCell(*story[source.cellEnds[column]], place.depth));
        // Inside a cell that reaches down the new one belongs to it.
        const bool isInside =
            below && place.row + 1 < place.rowCount && format.cells[column].down != CellMerge::None &&
            column < rows[static_cast<size_t>(place.row) + 1].cellEnds.size() &&
            story[rows[static_cast<size_t>(place.row) + 1].end]->row->cells[column].down == CellMerge::Continued;
        if (below)
            format.cells[column].down = isInside ? CellMerge::Continued : CellMerge::None;
        else if (format.cells[column].down == CellMerge::First)
            format.cells[column].down = CellMerge::None;
    }
    fresh.push_back(RowEnd(*story[source.end], std::move(format)));
    const size_t index = below ? source.end + 1 : source.begin;
    mEditor.Replace(index, 0, std::move(fresh));
    AfterChange(mDocument.GetStart(index));
}

void C_RichTextEngine::InsertColumn(bool right)
{
    const auto cells = GetSelectedCells();
    if (!cells)
        return;
    const S_CellPlace place = right ? cells->second : cells->first;
    const int32_t edge = right ? GetRowFormat(place)->cells[static_cast<size_t>(place.column)].right
                               : GetRowFormat(place)->GetCellLeft(static_cast<size_t>(place.column));
    std::vector<S_Row> rows = TakeApart(mDocument.GetParagraphs(), place.tableBegin, place.depth);
    size_t count = 0;
    for (S_Row& row : rows) {
        for (const TextStory& cell : row.cells)
            count += cell.size();
        ++count;
        size_t column = 0; // the one behind the edge
        while (column < row.cells.size() && row.format.cells[column].right <= edge + 20)
            ++column;
        if (!right && edge <= row.format.left + 20)
            column = 0;
        const size_t like = column ? column - 1 : 0;
        S_CellFormat format = row.format.cells[like];
        const int32_t width = format.right - row.format.GetCellLeft(like);
        const int32_t total = row.format.cells.back().right - row.format.left;
        format.across = CellMerge::None;
        format.right = (column ? format.right : row.format.left) + width;
        row.cells.insert(row.cells.begin() + static_cast<ptrdiff_t>(column),
                         TextStory{EmptyCell(*row.cells[like].back(), place.depth)});
        row.format.cells.insert(row.format.cells.begin() + static_cast<ptrdiff_t>(column), format);
        for (size_t behind = column + 1; behind < row.format.cells.size(); ++behind)
            row.format.cells[behind].right += width;
        for (S_CellFormat& cell : row.format.cells) // the table stays as wide as it was
            cell.right = row.format.left + MulDiv(cell.right - row.format.left, total, total + width);
    }
    mEditor.Replace(place.tableBegin, count, PutTogether(std::move(rows)));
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
    size_t count = 0;
    for (const S_Row& row : rows) {
        for (const TextStory& cell : row.cells)
            count += cell.size();
        ++count;
    }
    if (scope == CellScope::Column || scope == CellScope::Table) {
        first.row = 0;
        last.row = last.rowCount - 1;
    }
    for (int32_t index = last.row; index >= first.row; --index) {
        S_Row& row = rows[static_cast<size_t>(index)];
        const bool isWhole = scope == CellScope::Row || scope == CellScope::Table;
        const auto from = static_cast<size_t>(isWhole ? 0 : first.column);
        const size_t to = isWhole ? row.cells.size() : std::min(static_cast<size_t>(last.column) + 1, row.cells.size());
        if (from == 0 && to == row.cells.size()) {
            rows.erase(rows.begin() + index);
            continue;
        }
        if (from >= to)
            continue;
        const int32_t width = row.format.cells[to - 1].right - row.format.GetCellLeft(from);
        row.cells.erase(row.cells.begin() + static_cast<ptrdiff_t>(from),
                        row.cells.begin() + static_cast<ptrdiff_t>(to));
        row.format.cells.erase(row.format.cells.begin() + static_cast<ptrdiff_t>(from),
                               row.format.cells.begin() + static_cast<ptrdiff_t>(to));
        for (size_t behind = from; behind < row.format.cells.size(); ++behind)
            row.format.cells[behind].right -= width;
    }
    // What began in a row that is gone begins in the next one.
    for (size_t index = 0; index < rows.size(); ++index) {
        for (S_CellFormat& cell : rows[index].format.cells) {
            const auto above = index == 0 ? nullptr : &rows[index - 1].format.cells;
            const bool hasBegin = above && std::ranges::any_of(*above, [&](const S_CellFormat& other) {
                                      return other.right == cell.right && other.down != CellMerge::None;
                                  });
            if (cell.down == CellMerge::Continued && !hasBegin)
                cell.down = CellMerge::First;
        }
    }
    TextStory rest = PutTogether(std::move(rows));
    if (rest.empty() && first.depth > 1) { // a cell keeps a text
        rest.push_back(mDocument.GetParagraphs()[first.tableBegin + count]);
        mEditor.Replace(first.tableBegin, count + 1, std::move(rest));
    } else {
        mEditor.Replace(first.tableBegin, count, std::move(rest));
    }
    SetCaret(mDocument.GetStart(std::min(first.tableBegin, mDocument.GetParagraphs().size() - 1)));
    if (GetCell())
        GoToCell(std::min(first.row, GetCell()->rowCount - 1), 0);
}

bool C_RichTextEngine::MergeCells()
{
    const auto cells = GetSelectedCells();
    if (!cells || (cells->first.row == cells->second.row && cells->first.column == cells->second.column))
        return false;
    const auto [first, last] = *cells;
    std::vector<S_Row> rows = TakeApart(mDocument.GetParagraphs(), first.tableBegin, first.depth);
    size_t count = 0;
    for (const S_Row& row : rows) {
        for (const TextStory& cell : row.cells)
            count += cell.size();
        ++count;
    }
    const auto column = static_cast<size_t>(first.column);
    TextStory& target = rows[static_cast<size_t>(first.row)].cells[column];
    for (int32_t index = first.row; index <= last.row; ++index) {
        S_Row& row = rows[static_cast<size_t>(index)];
        if (column >= row.cells.size())
            return false;
        const size_t to = std::min(static_cast<size_t>(last.column) + 1, row.cells.size());
        for (size_t merged = column; merged < to; ++merged) {
            if (merged == column && index == first.row)
                continue;
            JoinCells(target, row.cells[merged]);
        }
        if (index > first.row)
            row.cells[column] = {EmptyCell(*row.cells[column].back(), first.depth)};
        row.format.cells[column].right = row.format.cells[to - 1].right;
        row.format.cells[column].borders.right = row.format.cells[to - 1].borders.right;
        row.format.cells.erase(row.format.cells.begin() + first.column + 1,
                               row.format.cells.begin() + static_cast<ptrdiff_t>(to));
        row.cells.erase(row.cells.begin() + first.column + 1, row.cells.begin() + static_cast<ptrdiff_t>(to));
        if (first.row != last.row)
            row.format.cells[column].down = index == first.row ? CellMerge::First : CellMerge::Continued;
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
    std::vector<S_CellFormat> parts(static_cast<size_t>(columns), whole);
    for (size_t part = 0; part < parts.size(); ++part)
        parts[part].right = left + MulDiv(whole.right - left, static_cast<int32_t>(part) + 1, columns);
    format.cells.erase(format.cells.begin() + place->column);
    format.cells.insert(format.cells.begin() + place->column, parts.begin(), parts.end());
    const C_EditStep step(mEditor, mCaret);
    mEditor.Replace(row.end, 1, {RowEnd(mDocument.GetParagraph(row.end), std::move(format))});
    const ParagraphPtr empty = EmptyCell(mDocument.GetParagraph(row.cellEnds[column]), place->depth);
    mEditor.Replace(row.cellEnds[column] + 1, 0, TextStory(static_cast<size_t>(columns) - 1, empty));
    Notify();
    return true;
}

void C_RichTextEngine::ChangeCells(CellScope scope, const std::function<void(S_CellFormat&, int32_t, int32_t)>& change)
{
    const auto cells = GetSelectedCells();
    if (!cells)
        return;
    const auto [first, last] = *cells;
    const std::vector<S_TableRow> rows = FindRows(mDocument.GetParagraphs(), first.tableBegin, first.depth);
    const C_EditStep step(mEditor, mCaret);
    const bool allRows = scope == CellScope::Column || scope == CellScope::Table;
    const bool allColumns = scope == CellScope::Row || scope == CellScope::Table;
    for (int32_t row = allRows ? 0 : first.row; row <= (allRows ? first.rowCount - 1 : last.row); ++row) {
        const size_t end = rows[static_cast<size_t>(row)].end;
        S_RowFormat format = *mDocument.GetParagraph(end).row;
        const auto count = static_cast<int32_t>(format.cells.size());
        for (int32_t column = allColumns ? 0 : first.column;
             column <= (allColumns ? count - 1 : std::min(last.column, count - 1)); ++column)
            change(format.cells[static_cast<size_t>(column)], row, column);
        if (format != *mDocument.GetParagraph(end).row)
            mEditor.Replace(end, 1, {RowEnd(mDocument.GetParagraph(end), std::move(format))});
    }
    Notify();
}

void C_RichTextEngine::ChangeRows(bool all, const std::function<void(S_RowFormat&)>& change)
{
    const auto cells = GetSelectedCells();
    if (!cells)
        return;
    const std::vector<S_TableRow> rows =
        FindRows(mDocument.GetParagraphs(), cells->first.tableBegin, cells->first.depth);
    const C_EditStep step(mEditor, mCaret);
    for (size_t row = 0; row < rows.size(); ++row) {
        if (!all && (row < static_cast<size_t>(cells->first.row) || row > static_cast<size_t>(cells->second.row)))
            continue;
        S_RowFormat format = *mDocument.GetParagraph(rows[row].end).row;
        change(format);
        if (format != *mDocument.GetParagraph(rows[row].end).row)
            mEditor.Replace(rows[row].end, 1, {RowEnd(mDocument.GetParagraph(rows[row].end), std::move(format))});
    }
    Notify();
}

} // namespace client
