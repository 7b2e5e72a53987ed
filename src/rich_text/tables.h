// Tables in a text: rows of cells, each of which ends with a paragraph.
#pragma once

#include "rich_text/document.h"

namespace client {

// Repairs a text so that each cell ends with a paragraph of its depth, each row with an end that has a format for just
// its cells, and no text ends in a table. All other code relies on that.
void RepairTables(TextStory& story);

// True for a table and nothing else. The line below it is empty, as no text ends in a table.
bool IsTable(const TextStory& story);

inline constexpr int32_t kSameEdge = 30; // edges in files that are meant as one may differ by so much

// A row of a table: its paragraphs, and where its cells end.
struct S_TableRow
{
    size_t begin = 0;
    size_t end = 0; // the paragraph that ends the row
    std::vector<size_t> cellEnds;
};
// Returns the rows of the table that begins at this paragraph. `depth` is the table's.
std::vector<S_TableRow> FindRows(const TextStory& story, size_t begin, int16_t depth);
// Returns the first cell between two edges and the one behind the last; none where a wider cell reaches over an edge.
std::pair<size_t, size_t> FindColumns(const S_RowFormat& row, int32_t left, int32_t right);
// Returns the first paragraph of the table in which a paragraph of at least this depth is.
size_t FindTableBegin(const TextStory& story, size_t paragraph, int16_t depth);

} // namespace client
