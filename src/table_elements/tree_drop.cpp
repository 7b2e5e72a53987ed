#include "table_elements/tree_drop.h"

#include "base/records/since.h"

#include <algorithm>

namespace client {

int32_t FindDropPosition(const C_Fe__TreeNode& parent, const std::vector<const C_Fe__TreeNode*>& dragged,
                         const C_Fe__TreeNode& underMouse, int32_t percent, int32_t protocol)
{
    if (&underMouse == &parent)
        return percent > 50 ? 0 : kNoDropHere;
    if (underMouse.GetParent() != &parent || (percent > 32 && percent < 67))
        return kNoDropHere;
    const bool isBehind = percent >= 67;
    int32_t place = 0;
    while (&parent.GetChild(place) != &underMouse)
        ++place;
    if (protocol < since::kDraggedNodes) {
        place += isBehind;
        const auto isBefore = [&](const C_Fe__TreeNode* node) {
            for (int32_t i = 0; i < place; ++i) {
                if (&parent.GetChild(i) == node)
                    return true;
            }
            return false;
        };
        return place - static_cast<int32_t>(std::ranges::count_if(dragged, isBefore));
    }
    if (isBehind)
        return underMouse.GetId();
    return place > 0 ? parent.GetChild(place - 1).GetId() : 0;
}

} // namespace client
