// Places the edges of columns that are as wide as their texts.
#pragma once

#include "rich_text/layout.h"
#include "rich_text/tables.h"

#include <span>

namespace client {

// The least width of a text, and the width that it would like to have.
struct S_WantedWidth
{
    int32_t least = 0;
    int32_t most = 0;

    void Include(const S_WantedWidth& other);
};
S_WantedWidth MeasureParagraph(const S_LayoutContext& context, const ParagraphPtr& paragraph, size_t index);

class C_ColumnEdges
{
public:
    // `room` is the width that the table may fill.
    C_ColumnEdges(const S_LayoutContext& context, const TextStory& story, std::span<const S_TableRow> rows,
                  int16_t depth, int32_t room);

    // Returns where an edge of the document is shown. It stays in tables without columns that fit their texts.
    int32_t operator()(int32_t edge) const;

private:
    std::vector<std::pair<int32_t, int32_t>> mEdges;
};

} // namespace client
