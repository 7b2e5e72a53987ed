#include "forms/containers/containers.h"

#include "forms/containers/grid_panel.h"
#include "forms/containers/hover_form.h"
#include "forms/containers/process_panel.h"
#include "forms/containers/splitter.h"
#include "forms/containers/tab_control.h"
#include "forms/containers/tab_page.h"
#include "forms/element_kinds.h"
#include "forms/group_box_panel.h"

#include "comm/commands.h"

namespace client {

void RegisterContainers()
{
    constexpr auto kPanel = ContainerKind::Panel;
    constexpr auto kEdge = WindowFrame::ClientEdge;
    static constexpr S_ElementType kTypes[] = {
        Kind<C_Feme_Panel>(COM_CreatePanel, "Panel", kPanel, kFixedPlaces | kComesAlone, kEdge),
        Kind<C_Feme_GroupboxPanel>(COM_CreateGroupboxPanel, "GroupboxPanel", kPanel, kGroupBoxPanel, kEdge),
        Kind<C_Feme_GroupboxV12>(COM_CreateGroupboxV12, "GroupboxV12", kPanel),
        Kind<C_Feme_GroupboxV12Border>(COM_CreateGroupboxV12Border, "GroupboxV12Border", ContainerKind::None,
                                       kNeverFocused | kStaysWithPanel),
        Kind<C_Feme_Register>(COM_CreateRegister, "TabFrame", ContainerKind::TabControl, kComesAlone),
        Kind<C_Feme_Registerseite>(COM_CreateRegisterSeite, "TabPage", kPanel, kTabPage | kFixedPlaces | kComesAlone,
                                   kEdge),
        Kind<C_Feme_Splitter>(COM_CreateSplitter, "Splitter", ContainerKind::Splitter, kNeverFocused | kComesAlone),
        // Splitters make their panes themselves.
        {COM_CreateSplitterPane, "", nullptr, kPanel, kStaysWithPanel, kEdge, &C_Feme_Panel::kCommands},
        Kind<C_Feme_MPFPanel>(COM_CreateMPFPanel, "MPFPanel", kPanel, kOneTabStop, kEdge),
        Kind<C_Feme_GridPanel>(COM_CreateGridPanel, "GridPanel", ContainerKind::GridPanel, 0, kEdge),
        Kind<C_Feme_SubmaskeHoverSubmaske>(COM_CreateSubmaskeHoverSubmaske, "HoverSubmaske", ContainerKind::HoverForm,
                                           kNeverFocused, kEdge),
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
