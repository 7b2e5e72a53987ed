#include "forms/containers/tab_page.h"

namespace client {

C_Client__Element* C_Feme_Registerseite::Create(C_Buffer& reader, C_Client__Form* form)
{
    auto* page = new C_Feme_Registerseite(reader, form);
    page->CreatePanelWindow(reader);
    page->ReadPageAttributes(reader, kAllGroups);
    return page;
}

uint32_t C_Feme_Registerseite::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Feme_Panel::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadPageAttributes(reader, groups);
    return groups;
}

void C_Feme_Registerseite::ReadPageAttributes(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kCaptionGroup = 0x10000;
    constexpr uint32_t kIndexGroup = 0x20000;
    constexpr uint32_t kGraphicGroup = 0x40000;
    constexpr uint32_t kSelectedColourGroup = 0x100000;
    constexpr uint32_t kStyleSheetGroup = 0x200000;
    if (groups & kCaptionGroup)
        reader.ReadMultiStringU(mCaption);
    if (groups & kIndexGroup)
        mPageIndex = reader.ReadInt32Or(-1);
    if (groups & kGraphicGroup)
        reader.ReadInt32(mGraphicId);
    if (groups & kSelectedColourGroup && GetProtocol() >= 218) {
        reader.ReadUInt32(mSelectedTextColour);
        reader.ReadUInt32(mSelectedTabColour);
    }
    if (groups & kStyleSheetGroup && GetProtocol() >= 504)
        mStyleSheet.ReadNested(reader);
}

} // namespace client
