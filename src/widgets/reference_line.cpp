/*
 * Reads the ids of the linked elements on completion, and again when an update brings their group,
 * which then asks for a new layout.
 */
#include "widgets/reference_line.h"

namespace client {

void C_Feme_ReferenceLine::Complete(C_Buffer& reader)
{
    mLinkedIds.Read(reader);
    ExecuteQueued();
}

uint32_t C_Feme_ReferenceLine::ApplyServerUpdate(C_Buffer& reader)
{
    constexpr uint32_t kLinkedIdGroup = 0x10000;
    // The base class reads first and tells which groups follow.
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kLinkedIdGroup) {
        mLinkedIds.Read(reader);
        InvalidateLayout();
    }
    return groups;
}

} // namespace client
