#include "views/views.h"

#include "forms/element_kinds.h"
#include "views/appointments/calendar.h"
#include "views/pgv/node_panel.h"
#include "views/pgv/viewer.h"

#include "comm/commands.h"

namespace client {

void RegisterViews()
{
    static constexpr S_ElementType kTypes[] = {
        Kind<C_Feme_Termine>(COM_CreateTermine, "Termin", ContainerKind::None, kComesAlone, WindowFrame::Border),
        Kind<C_Feme_PGV>(COM_CreatePixelGraphicViewer, "PGV", ContainerKind::Other, kOneTabStop | kComesAlone,
                         WindowFrame::ClientEdge),
        Kind<C_Feme_PGVNodeWLPanel>(COM_CreateWindowlessPanel, "WindowlessPanel", ContainerKind::WindowlessPanel,
                                    kNeverFocused | kComesAlone, WindowFrame::Untouched),
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
