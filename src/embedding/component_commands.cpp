// Commands by which the server uses objects of components, starts programs, and calls objects of the program around the
// client.

#include "embedding/activex_controller.h"
#include "embedding/embedding.h"
#include "embedding/program_start.h"
#include "embedding/registered_objects.h"
#include "embedding/web/script_command.h"

#include "base/records/buffer.h"
#include "comm/commands.h"
#include "comm/timed_log.h"

#include "platform/system/letters.h"

namespace client {

namespace {

void OnObjectCommand(C_ServerCommand& command)
{
    C_StringU trace;
    C_StringU* const wanted = g_ActiveXLog.IsOpen() ? &trace : nullptr;
    HandleActiveXCommand(command.controller.GetActivexController(), command.code, command.reader, command.answerId,
                         wanted);
    if (wanted) {
        C_StringA text;
        C_StringU::ToUtf8(trace, text);
        g_ActiveXLog.Printf("%s", text.GetText());
    }
}

void OnTrigger(C_ServerCommand& command)
{
    const int32_t number = command.reader.ReadInt32Or(0);
    C_StringU text;
    command.reader.ReadStringU(text);
    command.Answer(g_RegisteredObjects.Trigger(number, text));
}

// Starts a program, or runs a script in a web page.
void OnComponentCall(C_ServerCommand& command)
{
    constexpr std::u16string_view kScript = u"[JAVASCRIPT:";
    C_StringU text, error;
    command.reader.ReadMultiStringU(text);
    const bool isScript = CompareNoCase(text.GetView().substr(0, kScript.size()), kScript) == 0;
    C_Buffer answer;
    answer.WriteInt32(isScript ? int32_t{RunJavaScriptCommand(command.controller, text)}
                               : int32_t{StartProcessAndWait(text, error)});
    answer.WriteStringAutoU(error, false);
    command.Answer(answer);
}

// The server asks for values of outside objects, which do not exist here. The list must be read nevertheless, so that
// the next command is found.
void SkipObjectValues(C_ServerCommand& command)
{
    constexpr int32_t kSmallestEntry = 10; // its number, value and text
    command.reader.ReadList(kSmallestEntry, [&] {
        command.reader.ReadInt32Or(0);
        command.reader.ReadInt32Or(0);
        C_StringU unused;
        command.reader.ReadStringU(unused);
    });
}

using E = S_CommandEntry;
constexpr E kComponentCommands[] = {
    {COM_AXServer_RequestValue, E::kOrder, SkipObjectValues, E::kNested},
    {COM_OOB_CreateAX_ActiveX, COM_OOB_CreateAX_OLE, E::kRequest, OnObjectCommand},
    {COM_AX_OOB_Release, COM_AX_OOB_DestroyObject, E::kRequest, OnObjectCommand},
    {COM_AX_OOB_FinalDestroyObject, E::kRequest, OnObjectCommand},
    {COM_AX_OOB_GetRunningObject, E::kRequest, OnObjectCommand},
    {COM_OOB_CreateAX_Record, COM_AX_OOB_IsDirty, E::kRequest, OnObjectCommand},
    {COM_AX_OOB_CreateObject, E::kRequest, OnObjectCommand},
    {COM_OOB_AXServer_TriggerAX, E::kRequest, OnTrigger},
    {COM_OOB_Call, E::kRequest, OnComponentCall},
};

} // namespace

std::span<const S_CommandEntry> GetComponentCommands()
{
    return kComponentCommands;
}

} // namespace client
