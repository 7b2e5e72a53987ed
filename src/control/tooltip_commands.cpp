// Commands that show a tooltip, or set the delay and duration of all tooltips.

#include "control/command_tables.h"

#include "forms/windows/tooltip_requests.h"

#include "base/records/buffer.h"
#include "comm/commands.h"

namespace client {

namespace {

void OnShowTooltip(C_ServerCommand& command)
{
    const C_Client__Element* element = command.controller.FindElement(command.reader.ReadInt32Or(-1));
    C_StringU text;
    command.reader.ReadMultiStringU(text);
    I_FormToolTip* tooltip = element && element->GetForm() ? element->GetForm()->GetToolTip() : nullptr;
    if (tooltip)
        ShowTipAtMouse(*tooltip, text);
    command.Answer(1);
}

void OnUpdateTooltipDelay(C_ServerCommand& command)
{
    auto& settings = command.controller.GetTooltipSettings();
    settings.autoPopTime = std::max(command.reader.ReadInt32Or(0), 0);
    const int32_t delay = command.GetProtocol() >= since::kTooltipDelays ? command.reader.ReadInt32Or(-1) : -1;
    if (delay >= 0)
        settings.delay = delay;
}

using E = S_CommandEntry;
constexpr E kTooltipCommands[] = {
    {COM_OOB_ShowTooltip, E::kRequest, OnShowTooltip},
    {COM_UpdateTooltipDelay, E::kOrder, OnUpdateTooltipDelay, E::kChangesUi},
};

} // namespace

std::span<const S_CommandEntry> GetTooltipCommands()
{
    return kTooltipCommands;
}

} // namespace client
