#include "forms/containers/tab_control.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_Register::C_Feme_Register(C_Buffer& reader, C_Client__Form* form)
    : C_StandInContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
}

void C_Feme_Register::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kPageGroup = 0x10000;
    constexpr uint32_t kStyleSheetGroup = 0x20000;
    constexpr uint32_t kTabWidthGroup = 0x40000;
    const int32_t protocol = GetProtocol();
    if (groups & kPageGroup) {
        reader.ReadInt32(mRequestedPage);
        if (protocol >= 707 && reader.ReadBoolOr(false))
            mUnreportedPages.push_back(mRequestedPage);
    }
    if (groups & kStyleSheetGroup && protocol >= 504)
        mStyleSheet.ReadNested(reader);
    if (groups & kTabWidthGroup && protocol >= 532) {
        const int32_t widths = reader.ReadInt32Or(-1);
        mMinimumTabWidth = static_cast<int16_t>(widths & 0xFFFF);
        mMaximumTabWidth = static_cast<int16_t>(widths >> 16);
    }
}

} // namespace client
