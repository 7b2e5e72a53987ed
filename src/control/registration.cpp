// The one list of what the folders below offer.

#include "control/command_tables.h"
#include "control/controller.h"

#include "forms/element_types.h"
#include "forms/panel.h"
#include "inputs/inputs.h"
#include "resources/pictures.h"
#include "resources/texts.h"
#include "widgets/widgets.h"

#include "graphics/decoders/system_images.h"
#include "platform/controls/controls.h"

#include <mutex>

namespace client {

void RegisterAll()
{
    static std::once_flag once;
    std::call_once(once, [] {
        RegisterControls();
        RegisterImageDecoders();
        RegisterTexts();
        RegisterPictures();
        for (const auto commands : {GetUnservedRequests(), GetLifecycleCommands(), GetDialogCommands(), GetWindowCommands(),
                                    GetCacheCommands(), GetQuestionCommands(), GetTooltipCommands(), GetGeometryCommands(), GetSettingCommands(),
                                    GetSystemValueCommands()})
            RegisterCommands(commands);
        static constexpr S_ElementType kPanels[] = {{COM_CreatePanel, C_Feme_Panel::Create}};
        RegisterElementTypes(kPanels);
        RegisterWidgets();
        RegisterInputs();
    });
}

} // namespace client
