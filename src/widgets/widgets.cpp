#include "widgets/widgets.h"

#include "forms/element_types.h"
#include "widgets/graphic.h"
#include "widgets/group_box.h"
#include "widgets/label.h"
#include "widgets/menu_bar.h"
#include "widgets/push_button.h"
#include "widgets/radio_button.h"
#include "widgets/reference_line.h"
#include "widgets/upload.h"

namespace client {

void RegisterWidgets()
{
    static constexpr S_ElementType kTypes[] = {
        {COM_CreateLabel, CreateElement<C_Feme_Label>},
        {COM_CreateGrafik, C_Feme_Grafik::Create},
        {COM_CreateGroupBox, C_Feme_Groupbox::Create},
        {COM_CreateRadioButton, CreateElement<C_Feme_RadioButton>},
        {COM_CreatePushButton, CreateElement<C_Feme_PushButton>},
        {COM_CreateUploadWidget, CreateElement<C_Feme_UploadWidget>},
        {COM_CreateMenubarWidget, CreateElement<C_Feme_MenubarWidget>},
        {COM_CreateReferenceLine, C_Feme_ReferenceLine::Create},
        {COM_TD_CreateSwitchBox, CreateElement<C_Feme_RadioButton>},
        {COM_CreateToggleButton, CreateElement<C_Feme_RadioButton>},
    };
    RegisterElementTypes(kTypes);
    RegisterCommands(GetPushButtonCommands());
}

} // namespace client
