/*
 * Paints a table that has been laid out already: the backgrounds of all cells in a first pass,
 * then cell by cell the grid, the borders and the text. The cells of a layout and those of the
 * row's format belong together by index, so both lists must be of the same length. Places are in
 * units of the document, and `from` and `to` bound the strip that has to be painted; rows and
 * cells outside it are passed over. Borders lie centred on the edges of cells, which is why the
 * order of the two passes matters.
 */
#include "rich_text/painter.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace client {

namespace {

constexpr COLORREF kGridColour = 0xC8C8C8;

} // namespace

void C_DocumentPainter::PaintTable(const S_FlowBlock& block, int32_t x, int32_t y, int32_t from, int32_t to)
{
    for (const S_RowLayout& row : block.rows) { // the backgrounds come first, since borders reach into the next cells
        // Rows follow each other downwards, so the first one below the strip ends the loop.
        if (y + row.top >= to)
            break;
        for (size_t index = 0; index < row.cells.size(); ++index) {
            const S_CellLayout& cell = row.cells[index];
            const COLORREF colour = row.format->cells[index].shading.GetColour();
            // The height is that of the cell, which need not be that of its row: a tall cell can
            // reach into the strip although its row begins far above it.
            if (!cell.isHidden && colour != kAutomaticColour && y + row.top + cell.height > from)
                Fill(x + cell.left, y + row.top, x + cell.left + cell.width, y + row.top + cell.height, colour);
        }
    }
    for (const S_RowLayout& row : block.rows) {
        if (y + row.top >= to)
            break;
        // One cell that reaches into the strip is enough for the row to be painted.
        const bool isSeen =
            std::ranges::any_of(row.cells, [&](const S_CellLayout& cell) { return y + row.top + cell.height > from; });
        if (!isSeen)
            continue;
        for (size_t index = 0; index < row.cells.size(); ++index) {
            if (!row.cells[index].isHidden)
                PaintCell(block, row, index, x, y, from, to);
        }
    }
}

// The order is that of layers: borders cover the grid, and the text covers both.
void C_DocumentPainter::PaintCell(const S_FlowBlock& table, const S_RowLayout& row, size_t index, int32_t x, int32_t y,
                                  int32_t from, int32_t to)
{
    const S_CellLayout& cell = row.cells[index];
    const int32_t left = x + cell.left;
    const int32_t top = y + row.top;
    if (mOptions.showsGrid)
        PaintGrid(table, row, index, x, y);
    PaintBorders(row, index, x, top);
    if (cell.origin.direction == S_TextObject::Across) {
        PaintFlow(*cell.content, x + cell.origin.x, top + cell.origin.y, from, to);
        return;
    }
    // Text that runs up or down is painted by a painter with coordinates of its own, in which the
    // lines run across again.
    PaintTurned(cell.origin.direction, left, top, left + cell.width, top + cell.height,
                [&](C_DocumentPainter& painter) {
                    const bool runsUp = cell.origin.direction == S_TextObject::Up;
                    // The corner at which the turned text begins, measured from the left of the
                    // table and the top of the row: the lower left one for text that runs up,
                    // otherwise the upper right one.
                    const auto [along, below] =
                        cell.origin.ToInside(runsUp ? cell.left : cell.left + cell.width, runsUp ? cell.height : 0);
                    // Moving the content back by that corner brings it to the origin of the turned
                    // painter. Lines are stacked across the cell there, so the strip to paint is
                    // as high as the cell is wide.
                    painter.PaintFlow(*cell.content, -along, -below, 0, cell.width);
                });
}

// Paints the edges of a cell at which neither it nor a neighbour has a border.
void C_DocumentPainter::PaintGrid(const S_FlowBlock& table, const S_RowLayout& row, size_t index, int32_t x, int32_t y)
{
    const S_CellLayout& cell = row.cells[index];
    const S_Borders& own = row.format->cells[index].borders;
    const int32_t right = cell.left + cell.width;
    const int32_t bottom = row.top + cell.height;
    // Tells whether a cell of another row that shares some of this cell's width has a border at
    // the given side. Overlaps of up to kSameEdge do not count: beside a cell from 1000 to 2500,
    // one that begins at 2480 is no neighbour.
    const auto HasBorder = [&](const S_RowLayout& beside, S_Border S_Borders::*side) {
        for (size_t other = 0; other < beside.cells.size(); ++other) {
            const S_CellLayout& neighbour = beside.cells[other];
            if (beside.format->cells[other].borders.*side && neighbour.left + kSameEdge < right &&
                neighbour.left + neighbour.width - kSameEdge > cell.left)
                return true;
        }
        return false;
    };
    // The row must be an element of table.rows and not a copy, since its address is used to reach
    // the rows around it.
    const std::span rows(&row, table.rows.data() + table.rows.size());
    // A cell may reach over several rows, so the row below it is the first that begins at its
    // bottom or lower, not simply the next one.
    const auto below = std::ranges::find_if(rows, [&](const S_RowLayout& next) { return next.top >= bottom; });
    // The size of a pixel in units of the document, rounded up so that a line does not vanish: a
    // scale of 0.4 gives 3.
    const auto pixel = static_cast<int32_t>(std::ceil(1 / mScale));
    // The first row is tested before the row above is looked at, as there is none.
    if (!own.top && (&row == &table.rows.front() || !HasBorder(*(&row - 1), &S_Borders::bottom)))
        Fill(x + cell.left, y + row.top, x + right, y + row.top + pixel, kGridColour);
    if (!own.bottom && (below == rows.end() || !HasBorder(*below, &S_Borders::top)))
        Fill(x + cell.left, y + bottom, x + right, y + bottom + pixel, kGridColour);
    // Neighbours to the left and right are in the same row, so the index finds them without a
    // search.
    if (!own.left && (index == 0 || !row.format->cells[index - 1].borders.right))
        Fill(x + cell.left, y + row.top, x + cell.left + pixel, y + bottom, kGridColour);
    if (!own.right && (index + 1 == row.cells.size() || !row.format->cells[index + 1].borders.left))
        Fill(x + right, y + row.top, x + right + pixel, y + bottom, kGridColour);
}

// --- Borders --------------------------------------------------------------------------------------------------------

int32_t C_DocumentPainter::BorderWidth(const S_Border& border)
{
    // A double border needs room for a line, a gap and a line: a width of 10 gives 30, and 20 for
    // a thick one. Very thin borders count as 5.
    const int32_t width = std::max<int32_t>(border.width, 5);
    if (border.style == BorderStyle::Double)
        return width * 3;
    return border.style == BorderStyle::Thick ? width * 2 : width;
}

// Each rectangle reaches half the width of its border to both sides of the edge. Two neighbours
// that both have a border at their common edge thus paint over the same place instead of side by
// side.
void C_DocumentPainter::PaintBorders(const S_RowLayout& row, size_t index, int32_t x, int32_t y)
{
    const S_CellLayout& cell = row.cells[index];
    const S_CellFormat& format = row.format->cells[index];
    const int32_t left = x + cell.left;
    const int32_t right = left + cell.width;
    const int32_t bottom = y + cell.height;
    const auto Around = [](const S_Border& border) { return BorderWidth(border) / 2; };
    PaintBorder(format.borders.top, left, y - Around(format.borders.top), right, y + Around(format.borders.top));
    PaintBorder(format.borders.bottom, left, bottom - Around(format.borders.bottom), right,
                bottom + Around(format.borders.bottom));
    PaintBorder(format.borders.left, left - Around(format.borders.left), y, left + Around(format.borders.left), bottom);
    PaintBorder(format.borders.right, right - Around(format.borders.right), y, right + Around(format.borders.right),
                bottom);
}

// Paints a border into the rectangle, which is as thick as the border. No border is thinner than a pixel.
void C_DocumentPainter::PaintBorder(const S_Border& border, int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    if (!border)
        return;
    const COLORREF colour = border.colour == kAutomaticColour ? 0 : border.colour;
    // The longer side tells the direction. This is decided before the rectangle is made thicker,
    // which could change the answer for very short borders.
    const bool isFlat = right - left > bottom - top;
    const auto pixel = static_cast<int32_t>(std::ceil(1 / mScale));
    if (isFlat)
        bottom = std::max(bottom, top + pixel);
    else
        right = std::max(right, left + pixel);
    // Paints a part of the length at full thickness, so that the styles below need not know the
    // direction.
    const auto Part = [&](int32_t from, int32_t to) {
        if (isFlat)
            Fill(from, top, to, bottom, colour);
        else
            Fill(left, from, right, to, colour);
    };
    const int32_t begin = isFlat ? left : top;
    const int32_t end = isFlat ? right : bottom;
    switch (border.style) {
    case BorderStyle::Dotted:
    case BorderStyle::Dashed: {
        // A dot is as long as the border is wide and a dash four times that; gaps are as long as
        // what stands before them. With a width of 10, dashes of 40 alternate with gaps of 40, and
        // the last one is cut off at the end.
        const int32_t dash = std::max<int32_t>(border.width, pixel) * (border.style == BorderStyle::Dotted ? 1 : 4);
        for (int32_t place = begin; place < end; place += 2 * dash)
            Part(place, std::min(place + dash, end));
        break;
    }
    case BorderStyle::Double: {
        // Both lines and the gap get at least a pixel each, even if the border then becomes wider
        // than its rectangle; otherwise the two lines would run into one.
        const int32_t third = std::max((isFlat ? bottom - top : right - left) / 3, pixel);
        if (isFlat) {
            Fill(left, top, right, top + third, colour);
            Fill(left, top + 2 * third, right, top + 3 * third, colour);
        } else {
            Fill(left, top, left + third, bottom, colour);
            Fill(left + 2 * third, top, left + 3 * third, bottom, colour);
        }
        break;
    }
    // Thick borders come here too: their rectangle is already wider.
    default: Part(begin, end);
    }
}

} // namespace client
