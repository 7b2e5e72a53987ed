/*
 * Puts the flat list of paragraphs into an order in which tables can be relied upon, and finds
 * rows and columns in it. Tables have no objects of their own: the depth of a paragraph says how
 * many tables it is in, and its end says whether it closes a cell or a row. RepairTables feeds the
 * paragraphs one by one to C_TableRepair, which builds a new list and keeps one open row for each
 * table around the current place. The functions behind it walk over repaired texts and do not
 * check them again.
 */
#include "rich_text/tables.h"

#include <algorithm>

namespace client {

namespace {

// Add must be called for the paragraphs in order, then Finish once, which gives the result away.
// Paragraphs that are right are shared with the source; others are replaced by changed copies, so
// the source's own paragraphs stay as they are.
class C_TableRepair
{
public:
    explicit C_TableRepair(const TextStory& source) { mResult.reserve(source.size()); }

    void Add(const ParagraphPtr& paragraph)
    {
        // The end of a cell or row needs a table around it, so such a paragraph at depth 0 is
        // taken as one of depth 1.
        const int16_t depth = std::max<int16_t>(paragraph->depth, paragraph->end == ParagraphEnd::Paragraph ? 0 : 1);
        // Deeper tables are closed before the paragraph is added, so that the cells and rows
        // missing from them come before it. Going from depth 2 to 0 closes two tables.
        while (Depth() > depth)
            CloseTable();
        while (Depth() < depth)
            mOpen.push_back({});
        // Ends of rows are left to EndRow, which may have to add a cell before them or to replace
        // them.
        if (paragraph->end != ParagraphEnd::Row) {
            if (depth != paragraph->depth)
                Push(*paragraph, paragraph->end, depth);
            else
                mResult.push_back(paragraph);
        }
        switch (paragraph->end) {
        case ParagraphEnd::Paragraph:
            // Text in a table opens a cell, which stays open until an end of a cell comes.
            if (depth > 0)
                mOpen.back().hasOpenCell = true;
            break;
        case ParagraphEnd::Cell: CellEnded(); break;
        case ParagraphEnd::Row: EndRow(paragraph); break;
        }
    }

    TextStory Finish(const S_Paragraph& last)
    {
        while (Depth() > 0)
            CloseTable();
        // An empty text gets a paragraph, and a table at the end gets an empty one below it. It
        // takes its formats from `last`.
        if (mResult.empty() || mResult.back()->depth > 0)
            Push(last, ParagraphEnd::Paragraph, 0, true);
        return std::move(mResult);
    }

private:
    struct S_OpenRow
    {
        // The cells that have ended since the row began.
        size_t cells = 0;
        // Whether something stands behind the last end of a cell.
        bool hasOpenCell = false;
        RowFormatPtr last; // the format of the row before
    };

    int16_t Depth() const { return static_cast<int16_t>(mOpen.size()); }

    void CellEnded()
    {
        ++mOpen.back().cells;
        mOpen.back().hasOpenCell = false;
    }

    // Adds a copy with another end and depth. An empty one takes over only the formats and the
    // origin, not the text.
    void Push(const S_Paragraph& like, ParagraphEnd end, int16_t depth, bool isEmpty = false)
    {
        auto changed = isEmpty ? std::make_shared<S_Paragraph>() : std::make_shared<S_Paragraph>(like);
        changed->endFormat = like.endFormat;
        changed->format = like.format;
        changed->origin = like.origin;
        changed->end = end;
        changed->depth = depth;
        if (end != ParagraphEnd::Row)
            changed->row = nullptr;
        mResult.push_back(std::move(changed));
    }

    // Ends an open cell with its last paragraph, or with a new one if that paragraph is in a table inside the cell.
    void CloseCell()
    {
        // Nothing is open, and the row has a cell already. A row without any cell goes on and gets
        // an empty one.
        if (!mOpen.back().hasOpenCell && mOpen.back().cells > 0)
            return;
        const ParagraphPtr last = mResult.empty() ? nullptr : mResult.back();
        // The last paragraph can become the end of the cell only if it belongs to this very table
        // and ends nothing yet.
        if (last && mOpen.back().hasOpenCell && last->depth == Depth() && last->end == ParagraphEnd::Paragraph) {
            mResult.pop_back();
            Push(*last, ParagraphEnd::Cell, Depth());
        } else {
            // With nothing to go by, the first paragraph of a new document lends its formats. The
            // temporary document lives until Push has returned.
            Push(last ? *last : *C_TextDocument().GetParagraphs()[0], ParagraphEnd::Cell, Depth(), true);
        }
        CellEnded();
    }

    void EndRow(const ParagraphPtr& end)
    {
        // This comes first, as it may add a cell, and the count is compared with the format below.
        CloseCell();
        S_OpenRow& open = mOpen.back();
        // A row without a format takes that of the row before it, if there is one.
        const RowFormatPtr& format = end->row ? end->row : open.last;
        // An end that fits in all respects is kept as it is; otherwise a new one is made with a
        // fitting copy of the format.
        if (end->row && format->cells.size() == open.cells && end->text.empty() && end->depth == Depth()) {
            mResult.push_back(end);
        } else {
            auto fitting = format ? std::make_shared<S_RowFormat>(*format) : std::make_shared<S_RowFormat>();
            FitCells(*fitting, open.cells);
            // A borrowed format must not begin a table a second time.
            fitting->beginsTable = fitting->beginsTable && end->row;
            Push(*end, ParagraphEnd::Row, Depth(), true);
            auto row = std::make_shared<S_Paragraph>(*mResult.back());
            row->row = std::move(fitting);
            mResult.back() = std::move(row);
        }
        // The next row starts without cells but remembers this format.
        open = {0, false, mResult.back()->row};
    }

    // Cuts off surplus cells, or adds copies of the last one, each kWidth wide. If a row with one
    // cell up to 3000 needs three, the new ones end at 4500 and 6000.
    static void FitCells(S_RowFormat& row, size_t count)
    {
        constexpr int32_t kWidth = 1500;
        while (row.cells.size() < count) {
            S_CellFormat cell = row.cells.empty() ? S_CellFormat() : row.cells.back();
            cell.right = (row.cells.empty() ? row.left : row.cells.back().right) + kWidth;
            row.cells.push_back(std::move(cell));
        }
        row.cells.resize(count);
    }

    void CloseTable()
    {
        // After a complete row there is nothing to finish. Otherwise the row gets an end without a
        // format, and EndRow finds one for it.
        if (mOpen.back().cells > 0 || mOpen.back().hasOpenCell) {
            CloseCell();
            auto end = std::make_shared<S_Paragraph>();
            end->endFormat = mResult.back()->endFormat;
            end->format = mResult.back()->format;
            end->origin = mResult.back()->origin;
            end->end = ParagraphEnd::Row;
            end->depth = Depth();
            EndRow(end);
        }
        mOpen.pop_back();
        // The closed table stood in a cell of the outer one, and that cell still needs an end of
        // its own.
        if (!mOpen.empty())
            mOpen.back().hasOpenCell = true;
    }

    TextStory mResult;
    std::vector<S_OpenRow> mOpen; // one for each table around the place
};

} // namespace

void RepairTables(TextStory& story)
{
    // Most of the work is spared for a text without tables. An empty text also fulfils the
    // condition, but has to get its paragraph, hence the second test.
    if (std::ranges::all_of(story,
                            [](const ParagraphPtr& paragraph) {
                                return paragraph->depth == 0 && paragraph->end == ParagraphEnd::Paragraph;
                            }) &&
        !story.empty())
        return;
    C_TableRepair repair(story);
    for (const ParagraphPtr& paragraph : story)
        repair.Add(paragraph);
    // Holds the last paragraph while the story is replaced.
    const ParagraphPtr last = story.empty() ? C_TextDocument().GetParagraphs()[0] : story.back();
    story = repair.Finish(*last);
}

bool IsTable(const TextStory& story)
{
    return story.size() > 1 && story.back()->text.empty() &&
           std::all_of(story.begin(), story.end() - 1,
                       [](const ParagraphPtr& paragraph) { return paragraph->depth > 0; });
}

std::vector<S_TableRow> FindRows(const TextStory& story, size_t begin, int16_t depth)
{
    std::vector<S_TableRow> rows;
    S_TableRow row{begin, begin, {}};
    // A paragraph of lesser depth ends the table. If cells end at 3 and 4 and the row at 5, the
    // row is {3, 5, {3, 4}} and the next one begins at 6.
    for (size_t index = begin; index < story.size() && story[index]->depth >= depth; ++index) {
        const S_Paragraph& paragraph = *story[index];
        // Paragraphs of tables inside a cell, and plain ones, mark no end in this table.
        if (paragraph.depth > depth || paragraph.end == ParagraphEnd::Paragraph)
            continue;
        if (paragraph.end == ParagraphEnd::Cell) {
            row.cellEnds.push_back(index);
        } else {
            row.end = index;
            rows.push_back(std::move(row));
            row = {index + 1, index + 1, {}};
            row.cellEnds.reserve(rows.back().cellEnds.size());
        }
    }
    return rows;
}

std::pair<size_t, size_t> FindColumns(const S_RowFormat& row, int32_t left, int32_t right)
{
    size_t begin = 0;
    // With edges at 0, 1000, 2000 and 3000, asking for 1010 to 2990 gives {1, 3}, as each edge may
    // be off by kSameEdge. A cell from 1000 to 4000 would end the search at once and give an empty
    // range.
    while (begin < row.cells.size() && row.GetCellLeft(begin) < left - kSameEdge)
        ++begin;
    size_t end = begin;
    while (end < row.cells.size() && row.cells[end].right <= right + kSameEdge)
        ++end;
    return {begin, end};
}

size_t FindTableBegin(const TextStory& story, size_t paragraph, int16_t depth)
{
    // Deeper paragraphs are passed as well, since they stand inside the cells of this table.
    while (paragraph > 0 && story[paragraph - 1]->depth >= depth)
        --paragraph;
    return paragraph;
}

} // namespace client
