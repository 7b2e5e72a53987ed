// How the rows of a table become a tree: each row says how deep it lies.
#pragma once

#include "base/records/difference_arrays.h"

#include <vector>

namespace client {

struct S_LevelNode
{
    int32_t row = -1;      // -1: the node only fills a level that was left out
    int32_t parent = -1;   // the index of the parent among the nodes; the root has none
    int32_t level = 0;     // 1 stands for the top level
    bool hasLevel = false; // the row has a level of its own, not that of the row before
    friend bool operator==(const S_LevelNode&, const S_LevelNode&) = default;
};

// Each flags word has the level in bits 12 to 19; without one, a row lies beside the one before it. Levels that are
// left out are filled with nodes without a row.
std::vector<S_LevelNode> ArrangeByLevel(const C_LongDifferenceArray& flags, int32_t rows);

} // namespace client
