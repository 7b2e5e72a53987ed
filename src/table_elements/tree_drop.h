// Where dragged nodes of a tree go: they stay below their parent and only change their order.
#pragma once

#include "table_elements/tree_nodes.h"

namespace client {

inline constexpr int32_t kNoDropHere = -1;

// The key of the node behind which the dragged ones come, 0 for the first place. `percent` says how far down the mouse
// is on the node under it. Servers up to 115 take the new place among the children instead.
int32_t FindDropPosition(const C_Fe__TreeNode& parent, const std::vector<const C_Fe__TreeNode*>& dragged,
                         const C_Fe__TreeNode& underMouse, int32_t percent, int32_t protocol);

} // namespace client
