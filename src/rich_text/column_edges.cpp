/*
 * Works out how wide table columns become when they fit their texts, and maps the edges that a
 * document states to the places where they are shown. The constructor of C_ColumnEdges gathers the
 * edges of the rows, has ColumnMeasure find a least and a wanted width for the strips between
 * them, lets ShareRoom fit these into the room, and adds the widths up from the leftmost edge.
 * Later lookups only search the finished pairs.
 */
#include "rich_text/column_edges.h"

#include <algorithm>
#include <numeric>

namespace client {

void S_WantedWidth::Include(const S_WantedWidth& other)
{
    least = std::max(least, other.least);
    most = std::max(most, other.most);
}

S_WantedWidth MeasureParagraph(const S_LayoutContext& context, const ParagraphPtr& paragraph, size_t index)
{
    constexpr int32_t kEndless = 1'000'000;
    // A layout for a limited width serves as well as an endless one if its single line has room to
    // spare. The list number must match too, since another one may take more room.
    const auto known = context.known.find(paragraph.get());
    // A full line may want more room, and so may tabs and objects, which end with the line. Gaps move it.
    const bool isKnown = known != context.known.end() && known->second->lines.size() == 1 &&
                         known->second->lines[0].width < known->second->width && known->second->ownWidths.empty() &&
                         known->second->gaps.empty() &&
                         (index >= context.numbers.size() || known->second->number == context.numbers[index]);
    const auto layout = isKnown ? known->second : LayOutParagraph(context, paragraph, kEndless, index);
    const S_ParagraphFormat& format = *paragraph->format;
    const int32_t left = std::max(format.left + std::max(format.first, 0), 0);
    const TextAlignment usual = format.rightToLeft ? TextAlignment::Right : TextAlignment::Left;
    // Only a line at its usual side starts at a distance that does not depend on the width. A
    // centred one would stand near the middle of the endless line, so it counts with the indent
    // alone.
    const bool isAtStart = format.alignment == usual || format.alignment == TextAlignment::Justified;
    S_WantedWidth room;
    for (const S_TextLine& line : layout->lines) {
        // From right to left the start is counted from the right edge. In an endless line the
        // plain distance from the left would be close to a million.
        const int32_t start = format.rightToLeft ? layout->width - line.left - line.width : line.left;
        room.most = std::max(room.most, (isAtStart ? start : left) + line.width);
    }
    const AdvancesPtr advances = layout->GetAdvances();
    int32_t word = 0;
    for (size_t place = 0; place < paragraph->text.size(); ++place) {
        // Blanks and control characters end a word, hyphens do not. With advances of 100 for each
        // letter, "ab cde" gives 200 and then 300.
        word = paragraph->text[place] <= u' ' ? 0 : word + (*advances)[place];
        room.least = std::max(room.least, word);
    }
    const int32_t right = std::max(format.right, 0);
    return {room.least + left + right, room.most + right};
}

namespace {

const S_RowFormat& FormatOf(const TextStory& story, const S_TableRow& row)
{
    return *story[row.end]->row;
}

// The strip between two neighbouring edges, whatever rows these are from.
struct S_EdgeColumn
{
    bool fits = false; // a cell in it is as wide as its text
    S_WantedWidth room;
};

// A cell over several columns, which widens them only where it must.
struct S_WideCell
{
    size_t from, to;
    S_WantedWidth room;
};

class ColumnMeasure
{
public:
    // `edges` must hold at least one edge, rising and without duplicates. mColumns takes its size
    // from mEdges, so mEdges has to stay declared before it.
    ColumnMeasure(const S_LayoutContext& context, const TextStory& story, int16_t depth, std::vector<int32_t> edges)
        : mContext(context)
        , mStory(story)
        , mDepth(depth)
        , mEdges(std::move(edges))
        , mColumns(mEdges.size() - 1)
    {
    }

    // Cells over several columns come last, since they add only what the columns under them still
    // lack, which is known once the other cells and the stated widths are in. The result is moved
    // out, so an object serves for one call.
    std::vector<S_EdgeColumn> Measure(std::span<const S_TableRow> rows)
    {
        for (const S_TableRow& row : rows)
            MeasureRow(row);
        for (size_t column = 0; column < mColumns.size(); ++column) {
            if (!mColumns[column].fits)
                mColumns[column].room = GetGivenWidth(column, column + 1);
        }
        for (const S_WideCell& cell : mWideCells) {
            Widen(cell, &S_WantedWidth::least);
            Widen(cell, &S_WantedWidth::most);
        }
        return std::move(mColumns);
    }

private:
    size_t ColumnAt(int32_t edge) const
    {
        return static_cast<size_t>(std::ranges::lower_bound(mEdges, edge) - mEdges.begin());
    }
    S_WantedWidth GetGivenWidth(size_t from, size_t to) const // that the document states
    {
        return {mEdges[to] - mEdges[from], mEdges[to] - mEdges[from]};
    }

    void MeasureRow(const S_TableRow& row)
    {
        const S_RowFormat& format = FormatOf(mStory, row);
        size_t begin = row.begin;
        for (size_t index = 0; index < row.cellEnds.size(); begin = row.cellEnds[index++] + 1) {
            const size_t from = ColumnAt(format.GetCellLeft(index));
            const size_t to = ColumnAt(format.cells[index].right);
            if (!format.cells[index].fitsText || from >= to)
                continue;
            const S_WantedWidth needed =
                MeasureCell(format, index, begin, row.cellEnds[index], GetGivenWidth(from, to));
            // One fitting cell is enough to free a column from its stated width. Cells of other
            // rows that do not fit their texts are not measured and do not hold it open.
            for (size_t column = from; column < to; ++column)
                mColumns[column].fits = true;
            if (to == from + 1)
                mColumns[from].room.Include(needed);
            else
                mWideCells.push_back({from, to, needed});
        }
    }

    S_WantedWidth MeasureCell(const S_RowFormat& row, size_t index, size_t begin, size_t end,
                              const S_WantedWidth& given) const
    {
        constexpr int32_t kEmpty = 300; // an empty cell has some width, so that a click finds it
        const S_CellFormat& cell = row.cells[index];
        S_WantedWidth needed{kEmpty, kEmpty};
        for (size_t paragraph = begin; paragraph <= end; ++paragraph) {
            // Turned text grows sideways, and each paragraph counts as one line, so the heights
            // add up instead of being compared. Three paragraphs of size 240 need 3 * 288 = 864.
            if (cell.textUpwards || cell.textDownwards) {
                const int32_t line = mStory[paragraph]->endFormat->size * 6 / 5;
                needed.least = needed.most = (paragraph == begin ? 0 : needed.most) + line;
            } else if (mStory[paragraph]->depth > mDepth) { // a table in the cell stays as wide as it is
                needed.Include(given);
            } else {
                needed.Include(MeasureParagraph(mContext, mStory[paragraph], paragraph));
            }
        }
        // A padding below 0 means that the cell states none and that of the row counts.
        const int32_t padding = (cell.paddingLeft >= 0 ? cell.paddingLeft : row.paddingLeft) +
                                (cell.paddingRight >= 0 ? cell.paddingRight : row.paddingRight);
        return {needed.least + padding, needed.most + padding};
    }

    // The columns under the cell that fit their texts share the width that it still needs.
    void Widen(const S_WideCell& cell, int32_t S_WantedWidth::*size)
    {
        int32_t missing = cell.room.*size;
        int32_t fitting = 0;
        for (size_t column = cell.from; column < cell.to; ++column) {
            missing -= mColumns[column].room.*size;
            fitting += mColumns[column].fits;
        }
        for (size_t column = cell.from; column < cell.to && missing > 0; ++column) {
            if (!mColumns[column].fits)
                continue;
            // Dividing by the columns still to be served hands the remainder on to the later ones:
            // 100 over three columns gives 33, 33 and 34.
            const int32_t share = missing / fitting--;
            mColumns[column].room.*size += share;
            missing -= share;
        }
    }

    const S_LayoutContext& mContext;
    const TextStory& mStory;
    int16_t mDepth;
    std::vector<int32_t> mEdges;
    std::vector<S_EdgeColumn> mColumns;
    std::vector<S_WideCell> mWideCells;
};

std::vector<int32_t> CollectEdges(const TextStory& story, std::span<const S_TableRow> rows)
{
    std::vector<int32_t> edges;
    for (const S_TableRow& row : rows) {
        edges.push_back(FormatOf(story, row).left);
        for (const S_CellFormat& cell : FormatOf(story, row).cells)
            edges.push_back(cell.right);
    }
    std::ranges::sort(edges);
    edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
    return edges;
}

// Returns the greatest width for a column where the room is too small even for whole words. Narrower columns keep
// theirs whole.
int32_t FindWidest(const std::vector<S_EdgeColumn>& columns, int32_t room)
{
    constexpr int32_t kLeast = 100;
    int32_t widest = 0;
    // Each round takes the columns that are narrower than the last result out of the division,
    // which leaves more for the others, until nothing changes. With a room of 3000 and longest
    // words of 500, 2000 and 2500, the result goes from 1000 to (3000 - 500) / 2 = 1250 and stays
    // there.
    for (int32_t passed = -1; passed != widest;) {
        passed = widest;
        int32_t left = room;
        int32_t wide = 0;
        for (const S_EdgeColumn& column : columns) {
            if (column.fits && column.room.least < passed)
                left -= column.room.least;
            else
                wide += column.fits;
        }
        // Columns of stated width may have used up the room, even to below 0, so the result has a
        // lower limit, and the table may then become wider than its room.
        widest = std::max(left / std::max(wide, 1), kLeast);
    }
    return widest;
}

// Each column gets the width that it wants. Where the room is too small for that, those that want the most give the
// most.
std::vector<int32_t> ShareRoom(const std::vector<S_EdgeColumn>& columns, int32_t room)
{
    S_WantedWidth wanted;
    for (const S_EdgeColumn& column : columns) {
        if (column.fits) {
            wanted.least += column.room.least;
            wanted.most += column.room.most;
        } else {
            room -= column.room.least;
        }
    }
    const int32_t widest = wanted.least > room ? FindWidest(columns, room) : 0;
    std::vector<int32_t> widths;
    for (const S_EdgeColumn& column : columns) {
        const S_WantedWidth& own = column.room;
        // Between the two sums, spare room is shared in proportion to what each column wants
        // beyond its least width. In a room of 3000, columns of 500 to 1000 and of 1000 to 3500
        // have 1500 to spare and get 750 and 2250. The divisor is above 0 there, since the room
        // lies below the wanted sum but not below the least one.
        int64_t width = own.most;
        if (column.fits && wanted.least > room)
            width = std::min(own.least, widest);
        else if (column.fits && wanted.most > room)
            width = own.least + int64_t{room - wanted.least} * (own.most - own.least) / (wanted.most - wanted.least);
        widths.push_back(static_cast<int32_t>(width));
    }
    return widths;
}

} // namespace

C_ColumnEdges::C_ColumnEdges(const S_LayoutContext& context, const TextStory& story, std::span<const S_TableRow> rows,
                             int16_t depth, int32_t room)
{
    const auto fitsText = [&](const S_TableRow& row) {
        return std::ranges::any_of(FormatOf(story, row).cells, &S_CellFormat::fitsText);
    };
    // The list then stays empty, and each edge is shown where the document states it. No rows at
    // all end here too, so `edges` below has a first entry.
    if (std::ranges::none_of(rows, fitsText))
        return;
    const std::vector<int32_t> edges = CollectEdges(story, rows);
    const std::vector<S_EdgeColumn> columns = ColumnMeasure(context, story, depth, edges).Measure(rows);
    const std::vector<int32_t> widths = ShareRoom(columns, room);
    int32_t edge = edges.front();
    // The leftmost edge stays in place. Edges 0, 1000 and 3000 with widths 750 and 2250 give the
    // pairs (0, 0), (1000, 750) and (3000, 3000), in the rising order that the lookup needs.
    mEdges.emplace_back(edge, edge);
    for (size_t column = 0; column < widths.size(); ++column) {
        edge += widths[column];
        mEdges.emplace_back(edges[column + 1], edge);
    }
}

int32_t C_ColumnEdges::operator()(int32_t edge) const
{
    const auto found = std::ranges::lower_bound(mEdges, edge, {}, &std::pair<int32_t, int32_t>::first);
    return found == mEdges.end() || found->first != edge ? edge : found->second;
}

} // namespace client
