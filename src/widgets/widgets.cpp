#include "widgets/widgets.h"

#include "forms/element_kinds.h"
#include "widgets/calendar.h"
#include "widgets/graphic.h"
#include "widgets/group_box.h"
#include "widgets/label.h"
#include "widgets/list_box.h"
#include "widgets/menu_bar.h"
#include "widgets/push_button.h"
#include "widgets/radio_button.h"
#include "widgets/reference_line.h"
#include "widgets/ribbon.h"
#include "widgets/toolbar.h"
#include "widgets/upload.h"
#include "widgets/vrml_tree.h"

#include "comm/commands.h"

namespace client {

void RegisterWidgets()
{
    constexpr auto kLeaf = ContainerKind::None;
    constexpr auto kEdge = WindowFrame::ClientEdge;
    static constexpr S_ElementType kTypes[] = {
        Kind<C_Feme_Label>(COM_CreateLabel, "Label", kLeaf, kNeverFocused | kLiesOnPictures | kComesAlone, kEdge),
        Kind<C_Feme_Grafik>(COM_CreateGrafik, "Graphic", ContainerKind::Graphic, kOneTabStop | kComesAlone, kEdge),
        Kind<C_Feme_Groupbox>(COM_CreateGroupBox, "Groupbox", kLeaf, kNeverFocused | kGroupFrame | kComesAlone),
        Kind<C_Feme_RadioButton>(COM_CreateRadioButton, "Radiobutton", kLeaf, kRadioButton | kComesAlone),
        Kind<C_Feme_PushButton>(COM_CreatePushButton, "Pushbutton", kLeaf, kComesAlone),
        Kind<C_Feme_Listbox>(COM_CreateListBox, "Listbox", kLeaf, kComesAlone, kEdge),
        Kind<C_Feme_Kalender>(COM_CreateKalender, "Kalender", kLeaf, kComesAlone, kEdge),
        Kind<C_Feme_UploadWidget>(COM_CreateUploadWidget, "UploadWidget", kLeaf, kComesAlone),
        Kind<C_Feme_MenubarWidget>(COM_CreateMenubarWidget, "Menubar", kLeaf, kNeverFocused, kEdge),
        Kind<C_Feme_ReferenceLine>(COM_CreateReferenceLine, "Referencebine", kLeaf, kNeverFocused | kReferenceLine),
        Kind<C_Feme_ToolbarWidget>(COM_CreateToolbarWidget, "Toolbar", kLeaf, kNeverFocused, kEdge),
        Kind<C_Feme_RibbonWidget>(COM_CreateRibbonWidget, "Ribbon", kLeaf, kNeverFocused, kEdge),
        Kind<C_Feme_VRMLTree>(COM_CreateVRML, "", kLeaf, kNeverFocused | kComesAlone),
        Kind<C_Feme_RadioButton>(COM_TD_CreateSwitchBox, "", kLeaf, kRadioButton),
        Kind<C_Feme_RadioButton>(COM_CreateToggleButton, "Togglebutton", kLeaf, kRadioButton),
    };
    RegisterElementTypes(kTypes);
    RegisterCommands(GetPushButtonCommands());
}

} // namespace client
