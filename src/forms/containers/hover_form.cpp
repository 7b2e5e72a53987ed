#include "forms/containers/hover_form.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_SubmaskeHoverSubmaske::C_Feme_SubmaskeHoverSubmaske(C_Buffer& reader, C_Client__Form* form)
    : C_Feme_Panel(reader, form)
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
}

C_Client__Element* C_Feme_SubmaskeHoverSubmaske::Create(C_Buffer& reader, C_Client__Form* form)
{
    auto* panel = new C_Feme_SubmaskeHoverSubmaske(reader, form);
    panel->CreateBareWindow();
    panel->ReadColour(reader, kAllGroups);
    panel->FinishWindow(panel->m_hWnd);
    return panel;
}

// It has none of the sizes and scroll bars of other panels.
uint32_t C_Feme_SubmaskeHoverSubmaske::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadColour(reader, groups);
    return groups;
}

void C_Feme_SubmaskeHoverSubmaske::ReadColour(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kHoverColourGroup = 0x10000;
    if (GetProtocol() < 1021)
        SetBackColor(GetParentElement()->GetBackColor());
    else if (groups & kHoverColourGroup)
        reader.ReadUInt32(mHoverColour);
}

} // namespace client
