#include "forms/containers/containers.h"

#include "forms/element_types.h"
#include "forms/group_box_panel.h"

namespace client {

void RegisterContainers()
{
    static constexpr S_ElementType kTypes[] = {
        {COM_CreatePanel, C_Feme_Panel::Create, ContainerKind::Panel, kFixedPlaces},
        {COM_CreateGroupboxPanel, C_Feme_GroupboxPanel::Create, ContainerKind::Panel, kGroupBoxPanel},
        {COM_CreateGroupboxV12, C_Feme_GroupboxV12::Create, ContainerKind::Panel},
        {COM_CreateGroupboxV12Border, C_Feme_GroupboxV12Border::Create, ContainerKind::None,
         kNeverFocused | kStaysWithPanel},
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
