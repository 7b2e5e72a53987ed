// Finds out which cells of a page's table are in which columns, and how wide the columns are.
#pragma once

#include "rich_text/html_nodes.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

struct S_HtmlCell
{
    const xmlNode* node = nullptr; // null: a cell from above reaches down
    int columns = 1;               // 0: another cell of the row reaches over this column
    int rowsLeft = 0;
};

struct S_HtmlRow
{
    const xmlNode* node = nullptr;
    std::vector<S_HtmlCell> cells;       // one for each column
    std::shared_ptr<const xmlNode> made; // owns `node` where cells without a row got one
};

std::vector<S_HtmlRow> ReadHtmlRows(const xmlNode& table);

// What stands in a table but in none of its cells: captions, descriptions of columns, and texts between rows.
struct S_HtmlBetween
{
    const xmlNode* first = nullptr;
    const xmlNode* behind = nullptr; // the node behind the last one
};
std::vector<S_HtmlBetween> FindBetweenCells(const xmlNode& table);

// Returns the edges in twips, from the left one on: as the table states them, or else as the texts in the columns need.
// `available` is the room around the table, `padding` the distance in each cell beside its text, unless the cell's
// style states another one. `fontSize` is that of the text around the table.
std::vector<int32_t> FindColumnEdges(const xmlNode& table, const std::vector<S_HtmlRow>& rows, int32_t available,
                                     int32_t padding, int32_t fontSize, const HtmlStyleSource& styleOf);

} // namespace client
