#include "editors/html_editor.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_HTMLEdit::C_Feme_HTMLEdit(C_Buffer& reader, C_Client__Form* form)
    : C_StandInContainer(reader, form, COLOR_WINDOWTEXT, COLOR_WINDOW, true)
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
}

void C_Feme_HTMLEdit::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kContentGroup = 0x10000;
    if (groups & kContentGroup)
        mContent.ReadContent(reader);
}

} // namespace client
