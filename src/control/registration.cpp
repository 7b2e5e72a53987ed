// Registers everything that the other folders offer.

#include "control/command_tables.h"
#include "control/controller.h"
#include "control/processes/registry.h"

#include "editors/editors.h"
#include "embedding/embedding.h"
#include "forms/containers/containers.h"
#include "forms/element_description.h"
#include "forms/text_focus.h"
#include "forms/user_tools.h"
#include "inputs/inputs.h"
#include "resources/pictures.h"
#include "services/services.h"
#include "services/touch_keyboard.h"
#include "syntax/dictionaries.h"
#include "table_elements/table_elements.h"
#include "testlink/element_spy.h"
#include "testlink/scene_window.h"
#include "views/views.h"
#include "widgets/widgets.h"

#include "graphics/decoders/system_images.h"
#include "graphics/drawing/snapshot.h"
#include "platform/controls/controls.h"
#include "platform/system/machine.h"
#include "platform/window/thread_calls.h"

#include <mutex>

namespace client {

namespace {

// Tool windows that inspect forms run on the control's thread, so that they stay open when the process of a form ends.
DWORD GetToolThread()
{
    const auto control = FindConnection(0);
    const HWND window = control ? control->GetWindow() : 0;
    return window ? GetWindowThreadProcessId(window, nullptr) : GetCurrentThreadId();
}

constexpr S_UserTools kUserTools{
    .importDictionaries = ImportDictionaries,
    .toggleUISpyWindow = [] { platform::RunOnThread(GetToolThread(), C_UISpyWnd::Toggle, 0); },
    .showScene = [](const C_Client__Element& element,
                    const C_StringU& title) { C_UIX3DWnd::ShowElement(element, title, GetToolThread()); },
};

} // namespace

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
        g_UserTools = kUserTools;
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
