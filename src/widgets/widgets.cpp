#include "widgets/widgets.h"

#include "forms/element_types.h"
#include "widgets/label.h"
#include "widgets/push_button.h"

namespace client {

void RegisterWidgets()
{
    static constexpr S_ElementType kTypes[] = {
        {COM_CreateLabel, CreateElement<C_Feme_Label>},
        {COM_CreatePushButton, CreateElement<C_Feme_PushButton>},
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
