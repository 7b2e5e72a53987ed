/*
 * Reads the borders and shading that paragraphs or cells share into one S_BorderLook, and writes
 * such a look back to them. ReadBorders chooses between paragraphs, selected cells and the whole
 * table. For cells, FindBlock builds an S_CellBlock, whose Find functions say which edge of the
 * block a side of a cell is; ReadBlock and ApplyToCells both go by them, so that reading and
 * writing agree. A value is missing from the look where the parts differ, and the setters skip
 * missing values, so mixed formatting survives.
 */
#include "editors/dialogs/border_look.h"

#include "rich_text/tables.h"

#include <algorithm>
#include <utility>

namespace client {

namespace {

// Each absent border gives the same default edge, so two of them compare equal whatever width or
// colour they still hold.
S_Edge ToEdge(const S_Border& border)
{
    return border ? S_Edge{border.style, border.width, border.colour} : S_Edge{};
}

// A missing edge leaves the border alone, while an edge with style None overwrites it. The
// distance to the text is not touched in either case.
void SetBorder(S_Border& border, const std::optional<S_Edge>& edge)
{
    if (!edge)
        return;
    border.style = edge->style;
    border.width = static_cast<int16_t>(edge->width);
    border.colour = edge->colour;
}

// Shading is stored in hundredths of a percent, so 2500 is read as 25. Paragraphs have no line
// between columns; the last edge is a known empty one, since a missing value would mean that the
// paragraphs differ.
S_BorderLook ReadParagraph(const S_ParagraphFormat& format)
{
    const S_Borders& own = format.borders;
    S_BorderLook look;
    look.edges = {ToEdge(own.top),   ToEdge(own.bottom),     ToEdge(own.left),
                  ToEdge(own.right), ToEdge(format.between), S_Edge{}};
    look.percent = format.shading.percent / 100;
    look.fill = format.shading.fill;
    return look;
}

// Starts with the look of the first paragraph, so there must be at least one. A value that was
// reset stays missing, as a missing one never equals the value of a later paragraph.
S_BorderLook ReadParagraphs(const std::vector<ParagraphFormatPtr>& formats)
{
    S_BorderLook common = ReadParagraph(*formats[0]);
    for (const ParagraphFormatPtr& format : formats) {
        const S_BorderLook own = ReadParagraph(*format);
        for (size_t edge = 0; edge < kEdges; ++edge) {
            if (common.edges[edge] != own.edges[edge])
                common.edges[edge].reset();
        }
        if (common.percent != own.percent)
            common.percent.reset();
        if (common.fill != own.fill)
            common.fill.reset();
    }
    return common;
}

// A block of cells in a table.
struct S_CellBlock
{
    S_CellPlace first;
    S_CellPlace last;
    std::vector<RowFormatPtr> rows; // all rows of the table

    // Returns the first column of a row that belongs to the block, and the one behind the last.
    std::pair<int32_t, int32_t> GetColumns(int32_t row) const
    {
        // The columns are looked up for each row by horizontal position, since rows may be divided
        // differently and the same index can lie elsewhere.
        const auto [from, to] = FindColumns(*rows[static_cast<size_t>(row)], first.left, last.right);
        return {static_cast<int32_t>(from), static_cast<int32_t>(to)};
    }
    // Returns the cells of the block that touch a cell from below.
    std::vector<const S_CellFormat*> FindBelow(int32_t row, int32_t column) const
    {
        std::vector<const S_CellFormat*> found;
        if (row == last.row)
            return found;
        const S_RowFormat& own = *rows[static_cast<size_t>(row)];
        const S_RowFormat& next = *rows[static_cast<size_t>(row) + 1];
        const auto place = static_cast<size_t>(column);
        const auto [from, to] = GetColumns(row + 1);
        for (auto other = static_cast<size_t>(from); other < static_cast<size_t>(to); ++other) {
            // Cells that only meet at a corner do not count. Below a cell from 0 to 1000, with
            // kSameEdge under 500, cells at 0 to 500 and 500 to 1000 are found, but one at 1000 to
            // 1500 is not.
            if (next.GetCellLeft(other) + kSameEdge < own.cells[place].right &&
                next.cells[other].right > own.GetCellLeft(place) + kSameEdge)
                found.push_back(&next.cells[other]);
        }
        return found;
    }
    // These answer which edge of the block a side of a cell is.
    BorderEdge FindTop(int32_t row) const { return row == first.row ? kTopEdge : kAcross; }
    BorderEdge FindBottom(int32_t row) const { return row == last.row ? kBottomEdge : kAcross; }
    BorderEdge FindLeft(int32_t row, int32_t column) const
    {
        return column == GetColumns(row).first ? kLeftEdge : kDown;
    }
    BorderEdge FindRight(int32_t row, int32_t column) const
    {
        return column + 1 == GetColumns(row).second ? kRightEdge : kDown;
    }
};

S_CellBlock FindBlock(const C_RichTextEngine& engine, bool isWholeTable)
{
    S_CellBlock block;
    // The caret or selection must be in a table, because the result is used without a test.
    std::tie(block.first, block.last) = *engine.GetSelectedCells();
    block.rows = engine.GetRowFormats(block.first);
    if (isWholeTable) {
        constexpr int32_t kFarEdge = 1'000'000;
        block.first.row = 0;
        block.first.left = -kFarEdge;
        block.last.row = block.last.rowCount - 1;
        block.last.right = kFarEdge;
    }
    return block;
}

S_BorderLook ReadBlock(const S_CellBlock& block)
{
    S_BorderLook look;
    // Tells an edge not met yet from one whose value is missing because cells differ. The first
    // border sets the value, and a later one that differs clears it for good.
    std::array<bool, kEdges> isKnown{};
    const auto add = [&](BorderEdge edge, const S_Border& border) {
        if (!std::exchange(isKnown[edge], true))
            look.edges[edge] = ToEdge(border);
        else if (look.edges[edge] != ToEdge(border))
            look.edges[edge].reset();
    };
    bool isFirst = true;
    for (int32_t row = block.first.row; row <= block.last.row; ++row) {
        const auto [from, to] = block.GetColumns(row);
        for (int32_t column = from; column < to; ++column) {
            const S_CellFormat& cell = block.rows[static_cast<size_t>(row)]->cells[static_cast<size_t>(column)];
            if (row == block.first.row)
                add(kTopEdge, cell.borders.top);
            if (column == from)
                add(kLeftEdge, cell.borders.left);
            // Either of two cells may state the line between them.
            const S_Borders& own = cell.borders;
            const bool isLast = column + 1 == to;
            // The neighbour's left border counts only if this cell states none. The last column
            // has no neighbour in the block, so &cell + 1 is not used there.
            add(block.FindRight(row, column), own.right || isLast ? own.right : (&cell + 1)->borders.left);
            const std::vector<const S_CellFormat*> below = block.FindBelow(row, column);
            for (const S_CellFormat* other : below)
                add(kAcross, own.bottom ? own.bottom : other->borders.top);
            if (below.empty())
                add(block.FindBottom(row), own.bottom);
            if (std::exchange(isFirst, false)) {
                look.percent = cell.shading.percent / 100;
                look.fill = cell.shading.fill;
            }
            if (look.percent != cell.shading.percent / 100)
                look.percent.reset();
            if (look.fill != cell.shading.fill)
                look.fill.reset();
        }
    }
    // An edge that no cell had, such as kDown in a block of one column, is no line rather than a
    // mixed one.
    for (size_t edge = 0; edge < kEdges; ++edge) {
        if (!isKnown[edge])
            look.edges[edge] = S_Edge{};
    }
    return look;
}

void SetShading(S_Shading& shading, const S_BorderLook& look)
{
    if (look.percent)
        shading.percent = static_cast<int16_t>(*look.percent * 100);
    if (look.fill)
        shading.fill = *look.fill;
}

void ApplyToParagraphs(C_RichTextEngine& engine, const S_BorderLook& look)
{
    engine.ChangeParagraphFormat([&](S_ParagraphFormat& format) {
        S_Borders& own = format.borders;
        const std::pair<S_Border*, BorderEdge> sides[] = {{&own.top, kTopEdge},
                                                          {&own.bottom, kBottomEdge},
                                                          {&own.left, kLeftEdge},
                                                          {&own.right, kRightEdge},
                                                          {&format.between, kAcross}};
        for (const auto& [border, edge] : sides) {
            SetBorder(*border, look.edges[edge]);
            // Only a distance of 0 is replaced, so one that the paragraph already has is kept.
            if (*border && border->distance == 0) // so that the line does not touch the text
                border->distance = edge == kLeftEdge || edge == kRightEdge ? 80 : 20;
        }
        SetShading(format.shading, look);
    });
}

// A line inside the block is written twice, as the right of one cell and the left of the next, or
// as a bottom and a top, so that both cells agree.
void ApplyToCells(C_RichTextEngine& engine, const S_BorderLook& look, bool isWholeTable)
{
    const S_CellBlock block = FindBlock(engine, isWholeTable);
    engine.ChangeCells(isWholeTable ? CellScope::Table : CellScope::Cells,
                       [&](S_CellFormat& cell, int32_t row, int32_t column) {
                           SetBorder(cell.borders.top, look.edges[block.FindTop(row)]);
                           SetBorder(cell.borders.bottom, look.edges[block.FindBottom(row)]);
                           SetBorder(cell.borders.left, look.edges[block.FindLeft(row, column)]);
                           SetBorder(cell.borders.right, look.edges[block.FindRight(row, column)]);
                           SetShading(cell.shading, look);
                       });
}

} // namespace

std::pair<S_BorderLook, BorderTarget> ReadBorders(const C_RichTextEngine& engine)
{
    if (!engine.GetSelectedCells())
        return {ReadParagraphs(engine.GetParagraphFormats()), kParagraph};
    const S_CellBlock all = FindBlock(engine, true);
    const S_CellBlock selected = FindBlock(engine, false);
    // A selection from the first row to the last that has the same columns as the table in both of
    // these rows counts as the whole table. A caret without selected cells is treated the same way
    // below.
    const bool isWhole = selected.first.row == 0 && selected.last.row == all.last.row &&
                         selected.GetColumns(0) == all.GetColumns(0) &&
                         selected.GetColumns(all.last.row) == all.GetColumns(all.last.row);
    if (engine.HasSelectedCells() && !isWhole)
        return {ReadBlock(selected), kCells};
    return {ReadBlock(all), kTable};
}

void ApplyBorders(C_RichTextEngine& engine, const S_BorderLook& look, BorderTarget target)
{
    // The step has to be open before the first change and lasts until the function returns. For
    // kCells and kTable, the caret must be in a table.
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    if (target == kParagraph)
        ApplyToParagraphs(engine, look);
    else
        ApplyToCells(engine, look, target == kTable);
}

} // namespace client
