#include "widgets/toolbar.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_ToolbarWidget::C_Feme_ToolbarWidget(C_Buffer& reader, C_Client__Form* form)
    : C_StandInElement(reader, form, false)
{
    SetDefaultColours(kColourNotSet, COLOR_BTNFACE);
    if (GetProtocol() < 700)
        ReadMenu(true, reader, GetProtocol(), false); // later servers send it with what all elements have
}

void C_Feme_ToolbarWidget::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kItemGroup = 0x10000;
    constexpr uint32_t kSkinGroup = 0x20000;
    if (groups & kItemGroup)
        mItemValues.Read(reader);
    if (groups & kSkinGroup && GetProtocol() >= 805)
        reader.ReadUInt32(mSkinColour);
}

} // namespace client
