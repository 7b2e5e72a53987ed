// Tables as they lie in a text: rows of cells, each ending with a paragraph.
#pragma once

#include "rich_text/document.h"

namespace client {

// Makes a text hold what everybody relies on: each cell ends with a paragraph of its depth, each row with an end that
// has a format for just its cells, and no text ends in a table.
void RepairTables(TextStory& story);

inline constexpr int32_t kSameEdge = 30; // files place what is one edge so far apart

// A row of a table: its paragraphs, and where its cells end.
struct S_TableRow
{
    size_t begin = 0;
    size_t end = 0; // the paragraph that ends the row
    std::vector<size_t> cellEnds;
};
// The rows of the table whose first paragraph is here. `depth` is that of the table.
std::vector<S_TableRow> FindRows(const TextStory& story, size_t begin, int16_t depth);
// Of a row: its cells between two edges, the last one excluded. None where a wider cell reaches over one of them.
std::pair<size_t, size_t> FindColumns(const S_RowFormat& row, int32_t left, int32_t right);
// The first paragraph of the table in which a paragraph of at least this depth is.
size_t FindTableBegin(const TextStory& story, size_t paragraph, int16_t depth);

} // namespace client
