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
    const auto known = context.known.find(paragraph.get());
    const bool isKnown = known != context.known.end() && known->second->lines.size() == 1 &&
                         known->second->lines[0].width < known->second->width && // else it may want more
                         (index >= context.numbers.size() || known->second->number == context.numbers[index]);
    const auto layout = isKnown ? known->second : LayOutParagraph(context, paragraph, kEndless, index);
    const S_ParagraphFormat& format = *paragraph->format;
    const int32_t left = std::max(format.left + std::max(format.first, 0), 0);
    const bool isAtLeft = format.alignment == TextAlignment::Left || format.alignment == TextAlignment::Justified;
    S_WantedWidth room;
    for (const S_TextLine& line : layout->lines)
        room.most = std::max(room.most, (isAtLeft ? line.left : left) + line.width);
    int32_t word = 0;
    for (size_t place = 0; place < paragraph->text.size(); ++place) {
        word = paragraph->text[place] <= u' ' ? 0 : word + layout->advances[place];
        room.least = std::max(room.least, word);
    }
    const int32_t right = std::max(format.right, 0);
    return {room.least + left + right, room.most + right};
}

C_ColumnEdges::C_ColumnEdges(const S_LayoutContext& context, const TextStory& story, std::span<const S_TableRow> rows,
                             int16_t depth, int32_t room)
{
    const auto FormatOf = [&](const S_TableRow& row) -> const S_RowFormat& { return *story[row.end]->row; };
    if (std::ranges::none_of(rows, [&](const S_TableRow& row) {
            return std::ranges::any_of(FormatOf(row).cells, &S_CellFormat::fitsText);
        }))
        return;
    std::vector<int32_t> edges;
    for (const S_TableRow& row : rows) {
        edges.push_back(FormatOf(row).left);
        for (const S_CellFormat& cell : FormatOf(row).cells)
            edges.push_back(cell.right);
    }
    std::ranges::sort(edges);
    edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
    const auto ColumnAt = [&](int32_t edge) {
        return static_cast<size_t>(std::ranges::lower_bound(edges, edge) - edges.begin());
    };

    // Cells of one column first; those over several only widen these where they must.
    struct S_Column
    {
        bool fits = false;
        S_WantedWidth room;
    };
    std::vector<S_Column> columns(edges.size() - 1);
    struct S_WideCell
    {
        size_t from, to;
        S_WantedWidth room;
    };
    std::vector<S_WideCell> wideCells;
    for (const S_TableRow& row : rows) {
        const S_RowFormat& format = FormatOf(row);
        size_t begin = row.begin;
        for (size_t index = 0; index < row.cellEnds.size(); begin = row.cellEnds[index++] + 1) {
            const S_CellFormat& cell = format.cells[index];
            const size_t from = ColumnAt(format.GetCellLeft(index));
            const size_t to = ColumnAt(cell.right);
            if (!cell.fitsText || from >= to)
                continue;
            const int32_t padding = (cell.paddingLeft >= 0 ? cell.paddingLeft : format.paddingLeft) +
                                    (cell.paddingRight >= 0 ? cell.paddingRight : format.paddingRight);
            constexpr int32_t kEmpty = 300; // so that a click finds it
            S_WantedWidth needed{kEmpty, kEmpty};
            for (size_t paragraph = begin; paragraph <= row.cellEnds[index]; ++paragraph) {
                if (cell.textUpwards || cell.textDownwards) {
                    const int32_t line = story[paragraph]->endFormat->size * 6 / 5;
                    needed.least = needed.most = (paragraph == begin ? 0 : needed.most) + line;
                } else if (story[paragraph]->depth > depth) { // a table in it stays as wide as it is
                    needed.Include({edges[to] - edges[from], edges[to] - edges[from]});
                } else {
                    needed.Include(MeasureParagraph(context, story[paragraph], paragraph));
                }
            }
            needed.least += padding;
            needed.most += padding;
            for (size_t column = from; column < to; ++column)
                columns[column].fits = true;
            if (to == from + 1)
                columns[from].room.Include(needed);
            else
                wideCells.push_back({from, to, needed});
        }
    }
    for (size_t column = 0; column < columns.size(); ++column) {
        if (!columns[column].fits)
            columns[column].room = {edges[column + 1] - edges[column], edges[column + 1] - edges[column]};
    }
    for (const S_WideCell& cell : wideCells) {
        const auto Widen = [&](int32_t S_WantedWidth::*size) {
            int32_t missing = cell.room.*size;
            int32_t fitting = 0;
            for (size_t column = cell.from; column < cell.to; ++column) {
                missing -= columns[column].room.*size;
                fitting += columns[column].fits;
            }
            for (size_t column = cell.from; column < cell.to && missing > 0; ++column) {
                if (!columns[column].fits)
                    continue;
                const int32_t share = missing / fitting--;
                columns[column].room.*size += share;
                missing -= share;
            }
        };
        Widen(&S_WantedWidth::least);
        Widen(&S_WantedWidth::most);
    }

    // All get what they like; where that is too much, those that like the most give the most.
    S_WantedWidth wanted;
    for (const S_Column& column : columns) {
        if (column.fits) {
            wanted.least += column.room.least;
            wanted.most += column.room.most;
        } else {
            room -= column.room.least;
        }
    }
    // Where even words must be divided, those of narrow columns stay whole.
    int32_t widest = 0;
    for (int32_t passed = -1; wanted.least > room && passed != widest;) {
        passed = widest;
        int32_t left = room;
        int32_t wide = 0;
        for (const S_Column& column : columns) {
            if (column.fits && column.room.least < passed)
                left -= column.room.least;
            else
                wide += column.fits;
        }
        widest = std::max(left / std::max(wide, 1), 100);
    }
    int32_t edge = edges.front();
    mEdges.emplace_back(edge, edge);
    for (size_t column = 0; column < columns.size(); ++column) {
        const S_WantedWidth& own = columns[column].room;
        int64_t width = own.most;
        if (columns[column].fits && wanted.least >= room)
            width = std::min(own.least, widest);
        else if (columns[column].fits && wanted.most > room)
            width = own.least + int64_t{room - wanted.least} * (own.most - own.least) / (wanted.most - wanted.least);
        edge += static_cast<int32_t>(width);
        mEdges.emplace_back(edges[column + 1], edge);
    }
}

int32_t C_ColumnEdges::operator()(int32_t edge) const
{
    const auto found = std::ranges::lower_bound(mEdges, edge, {}, &std::pair<int32_t, int32_t>::first);
    return found == mEdges.end() || found->first != edge ? edge : found->second;
}

} // namespace client
