#include "table_elements/tree_levels.h"

namespace client {

std::vector<S_LevelNode> ArrangeByLevel(const C_LongDifferenceArray& flags, int32_t rows)
{
    std::vector<S_LevelNode> nodes;
    nodes.reserve(static_cast<size_t>(rows));
    std::vector<int32_t> open; // the last node of each level, down to the row before
    const auto add = [&](int32_t row, bool hasLevel) {
        const int32_t parent = open.empty() ? -1 : open.back();
        open.push_back(static_cast<int32_t>(nodes.size()));
        nodes.push_back({row, parent, static_cast<int32_t>(open.size()), hasLevel});
    };
    for (int32_t row = 0; row < rows; ++row) {
        const auto given = static_cast<size_t>(flags.GetAt(row) >> 12 & 0xFF);
        const size_t level = given ? given : std::max<size_t>(open.size(), 1);
        if (open.size() >= level)
            open.resize(level - 1);
        while (open.size() + 1 < level)
            add(-1, false);
        add(row, given != 0);
    }
    return nodes;
}

} // namespace client
