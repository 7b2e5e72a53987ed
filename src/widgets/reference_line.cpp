#include "widgets/reference_line.h"

namespace client {

C_Client__Element* C_Feme_ReferenceLine::Create(C_Buffer& reader, C_Client__Form* form)
{
    auto* line = new C_Feme_ReferenceLine(reader, form);
    line->mLinkedIds.Read(reader);
    line->ExecuteQueued();
    return line;
}

uint32_t C_Feme_ReferenceLine::ApplyServerUpdate(C_Buffer& reader)
{
    constexpr uint32_t kLinkedIdGroup = 0x10000;
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kLinkedIdGroup) {
        mLinkedIds.Read(reader);
        InvalidateLayout();
    }
    return groups;
}

} // namespace client
