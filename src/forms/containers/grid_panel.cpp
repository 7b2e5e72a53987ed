#include "forms/containers/grid_panel.h"

namespace client {

C_Client__Element* C_Feme_GridPanel::Create(C_Buffer& reader, C_Client__Form* form)
{
    auto* panel = new C_Feme_GridPanel(reader, form);
    panel->CreatePanelWindow(reader);
    panel->ReadSpacing(reader);
    return panel;
}

uint32_t C_Feme_GridPanel::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Feme_Panel::ApplyServerUpdate(reader);
    if (groups == kAllGroups)
        ReadSpacing(reader);
    return groups;
}

void C_Feme_GridPanel::ReadSpacing(C_Buffer& reader)
{
    constexpr int32_t kFirstWithInsets = 817;
    constexpr int32_t kWidest = 255;
    ReadInsets(reader, kFirstWithInsets);
    for (int32_t& spacing : mSpacing) {
        reader.ReadInt32(spacing);
        spacing = std::min(spacing, kWidest);
    }
}

} // namespace client
