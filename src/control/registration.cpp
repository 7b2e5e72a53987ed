// Registers everything that the other folders offer.

#include "control/command_tables.h"
#include "control/controller.h"

#include "editors/editors.h"
#include "embedding/embedding.h"
#include "forms/containers/containers.h"
#include "forms/element_description.h"
#include "forms/text_focus.h"
#include "inputs/inputs.h"
#include "resources/pictures.h"
#include "services/services.h"
#include "services/touch_keyboard.h"
#include "table_elements/table_elements.h"
#include "views/views.h"
#include "widgets/widgets.h"

#include "graphics/decoders/system_images.h"
#include "graphics/drawing/snapshot.h"
#include "platform/controls/controls.h"
#include "platform/system/machine.h"

#include <mutex>

namespace client {

void RegisterAll()
{
    static std::once_flag once;
    std::call_once(once, [] {
        KeepFreedMemory();
        RegisterControls();
        RegisterImageDecoders();
        RegisterPictures();
        constexpr std::span<const S_CommandEntry> (*kCommands[])() = {
            GetRecorderCommands, GetLifecycleCommands, GetDialogCommands,   GetWindowCommands,  GetCacheCommands,
            GetQuestionCommands, GetTooltipCommands,   GetGeometryCommands, GetSettingCommands, GetSystemValueCommands,
            GetFileCommands,     GetRegistryCommands,  GetMailCommands,     GetPrintCommands,   GetClipboardCommands,
            GetDragCommands,     GetWebCommands,       GetSqlCommands,      GetProcessCommands, GetComponentCommands,
        };
        for (const auto commands : kCommands)
            RegisterCommands(commands());
        g_OnTextFocus = ShowTouchKeyboard;
        SetSnapshotValues(ShowServerValue);
        RegisterContainers();
        RegisterWidgets();
        RegisterInputs();
        RegisterEmbedding();
        RegisterTableElements();
        RegisterViews();
        RegisterEditors();
    });
}

} // namespace client
