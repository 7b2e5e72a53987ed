#include "inputs/sub_form_combo.h"

#include "base/archived_values.h"

namespace client {

void C_Feme_SubmaskeCombobox::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kSizeGroup = 0x10000, kButtonImageGroup = 0x20000;
    if (groups & kSizeGroup) {
        C_Rect size;
        size.ReadNested(reader);
        mDropDownWidth = size.right;
        mDropDownHeight = size.bottom;
    }
    if (groups & kButtonImageGroup && GetProtocol() >= 860)
        mButtonImageId = reader.ReadInt32Or(-1);
}

} // namespace client
