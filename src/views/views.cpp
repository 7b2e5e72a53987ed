#include "views/views.h"

#include "forms/element_kinds.h"
#include "views/appointments/calendar.h"
#include "views/pgv/node_panel.h"
#include "views/pgv/viewer.h"

namespace client {

void RegisterViews()
{
    static constexpr S_ElementType kTypes[] = {
        {COM_CreateTermine, CreateElement<C_Feme_Termine>},
        {COM_CreatePixelGraphicViewer, CreateElement<C_Feme_PGV>, ContainerKind::Other, kOneTabStop | kEditsText},
        {COM_CreateWindowlessPanel, CreateElement<C_Feme_PGVNodeWLPanel>, ContainerKind::WindowlessPanel,
         kNeverFocused},
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
