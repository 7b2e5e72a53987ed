// The one list of what the folders below offer.

#include "control/command_tables.h"
#include "control/controller.h"

#include "forms/element_types.h"
#include "forms/group_box_panel.h"
#include "inputs/inputs.h"
#include "resources/pictures.h"
#include "resources/texts.h"
#include "widgets/widgets.h"

#include "graphics/decoders/system_images.h"
#include "platform/controls/controls.h"

#include <mutex>

namespace client {

void RegisterAll()
{
    static std::once_flag once;
    std::call_once(once, [] {
        RegisterControls();
        RegisterImageDecoders();
        RegisterTexts();
        RegisterPictures();
        constexpr std::span<const S_CommandEntry> (*kCommands[])() = {
            GetUnservedCommands, // the others take what they serve
            GetLifecycleCommands, GetDialogCommands,   GetWindowCommands,  GetCacheCommands,       GetQuestionCommands,
            GetTooltipCommands,   GetGeometryCommands, GetSettingCommands, GetSystemValueCommands,
        };
        for (const auto commands : kCommands)
            RegisterCommands(commands());
        static constexpr S_ElementType kPanels[] = {
            {COM_CreatePanel, C_Feme_Panel::Create, ContainerKind::Panel, kFixedPlaces},
            {COM_CreateGroupboxPanel, C_Feme_GroupboxPanel::Create, ContainerKind::Panel, kGroupBoxPanel},
            {COM_CreateGroupboxV12, C_Feme_GroupboxV12::Create, ContainerKind::Panel},
            {COM_CreateGroupboxV12Border, C_Feme_GroupboxV12Border::Create, ContainerKind::None,
             kNeverFocused | kStaysWithPanel},
        };
        RegisterElementTypes(kPanels);
        RegisterWidgets();
        RegisterInputs();
    });
}

} // namespace client
