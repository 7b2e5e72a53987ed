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

namespace client {

void RegisterWidgets()
{
    constexpr auto kLeaf = ContainerKind::None;
    static constexpr S_ElementType kTypes[] = {
        {COM_CreateLabel, CreateElement<C_Feme_Label>, kLeaf, kNeverFocused | kLiesOnPictures},
        {COM_CreateGrafik, C_Feme_Grafik::Create, ContainerKind::Graphic, kOneTabStop},
        {COM_CreateGroupBox, C_Feme_Groupbox::Create, kLeaf, kNeverFocused | kGroupFrame},
        {COM_CreateRadioButton, CreateElement<C_Feme_RadioButton>, kLeaf, kRadioButton},
        {COM_CreatePushButton, CreateElement<C_Feme_PushButton>},
        {COM_CreateListBox, CreateElement<C_Feme_Listbox>},
        {COM_CreateKalender, CreateElement<C_Feme_Kalender>},
        {COM_CreateUploadWidget, CreateElement<C_Feme_UploadWidget>},
        {COM_CreateMenubarWidget, CreateElement<C_Feme_MenubarWidget>, kLeaf, kNeverFocused},
        {COM_CreateReferenceLine, C_Feme_ReferenceLine::Create, kLeaf, kNeverFocused | kReferenceLine},
        {COM_CreateToolbarWidget, CreateElement<C_Feme_ToolbarWidget>, kLeaf, kNeverFocused},
        {COM_CreateRibbonWidget, CreateElement<C_Feme_RibbonWidget>, kLeaf, kNeverFocused},
        {COM_CreateVRML, CreateElement<C_Feme_VRMLTree>, kLeaf, kNeverFocused},
        {COM_TD_CreateSwitchBox, CreateElement<C_Feme_RadioButton>, kLeaf, kRadioButton},
        {COM_CreateToggleButton, CreateElement<C_Feme_RadioButton>, kLeaf, kRadioButton},
    };
    RegisterElementTypes(kTypes);
    RegisterCommands(GetPushButtonCommands());
}

} // namespace client
