#include "forms/containers/containers.h"

#include "forms/containers/grid_panel.h"
#include "forms/containers/hover_form.h"
#include "forms/containers/process_panel.h"
#include "forms/containers/splitter.h"
#include "forms/containers/tab_control.h"
#include "forms/containers/tab_page.h"
#include "forms/element_kinds.h"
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
        {COM_CreateRegister, CreateElement<C_Feme_Register>, ContainerKind::TabControl},
        {COM_CreateRegisterSeite, C_Feme_Registerseite::Create, ContainerKind::Panel, kTabPage | kFixedPlaces},
        {COM_CreateSplitter, C_Feme_Splitter::Create, ContainerKind::Splitter, kNeverFocused},
        // Splitters make their panes themselves.
        {COM_CreateSplitterPane, nullptr, ContainerKind::Panel, kStaysWithPanel},
        {COM_CreateMPFPanel, C_Feme_MPFPanel::Create, ContainerKind::Panel},
        {COM_CreateGridPanel, C_Feme_GridPanel::Create, ContainerKind::GridPanel},
        {COM_CreateSubmaskeHoverSubmaske, C_Feme_SubmaskeHoverSubmaske::Create, ContainerKind::HoverForm,
         kNeverFocused},
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
