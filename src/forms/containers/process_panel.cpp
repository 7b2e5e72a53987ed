#include "forms/containers/process_panel.h"

#include "forms/stand_in.h"

namespace client {

C_Client__Element* C_Feme_MPFPanel::Create(C_Buffer& reader, C_Client__Form* form)
{
    auto* panel = new C_Feme_MPFPanel(reader, form);
    panel->CreatePanelWindow(reader);
    panel->ReadMPFAttributes(reader, kAllGroups);
    return panel;
}

uint32_t C_Feme_MPFPanel::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Feme_Panel::ApplyServerUpdate(reader);
    ReadMPFAttributes(reader, groups);
    return groups;
}

void C_Feme_MPFPanel::ReadMPFAttributes(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kProcessGroup = 0x10000;
    if (groups & kProcessGroup)
        reader.ReadInt32(mProcessId);
}

void C_Feme_MPFPanel::OnPaint()
{
    PaintStandIn(*this, *this);
}

} // namespace client
