#include "views/pgv/node_panel.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_PGVNodeWLPanel::C_Feme_PGVNodeWLPanel(C_Buffer& reader, C_Client__Form* form)
    : C_StandInContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
}

} // namespace client
