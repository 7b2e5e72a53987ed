// Commands about the connection itself: handshake, end, states of the debugger, and heartbeats.

#include "control/breakdown_dialog.h"
#include "control/command_tables.h"
#include "control/controller.h"
#include "control/test_recording.h"

#include "base/process/post_message.h"
#include "forms/form.h"

#include "comm/commands.h"
#include "comm/start_parameters.h"
#include "graphics/drawing/offscreen.h"
#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/system/machine.h"
#include "resources/pictures.h"
#include "resources/texts/connection.h"
#include "services/system_information.h"
#include "table/display_texts.h"

namespace client {

namespace {

// Sends nothing itself: it leaves a flag in the command for the code that called the handler.
// `CloseClient` sets the same flag.
void OnNothing(C_ServerCommand& command)
{
    command.mbNothingReceived = true;
}

void OnSendAgain(C_ServerCommand& command)
{
    command.mbSendsAgain = true;
}

// --- Handshake ------------------------------------------------------------------------------------------------------

// Servers read exactly the fields that their protocol version knows.
C_Buffer DescribeClient(C_DeskFrontController& controller, int32_t protocol, const S_StartParameters& start)
{
    // The fields carry no tags, so their order is the format. Moving one, or writing it under the
    // wrong version check, shifts everything that the server reads after it.
    C_Buffer answer;
    // The same 1 is the whole answer for servers older than `kClientIdentity`.
    answer.WriteInt32(1);
    answer.WriteStringKindA(GetLocalHostName());
    answer.WriteStringKindA(GetLocalIPAddresses());
    if (protocol >= since::kHttpNotice)
        answer.WriteBoolByte(controller.IsHttp());
    if (protocol >= since::kHtmlNotice)
        answer.WriteBoolByte(start.identifyAsHtml);
    if (protocol >= since::kProcessNotes) {
        const auto [first, second] = GetProcessNotes();
        answer.WriteBoolByte(first);
        answer.WriteBoolByte(second);
    }
    if (protocol >= since::kRestartData)
        answer.WriteBlobA(controller.GetMainFrame()->TakeRestartData());
    if (protocol >= since::kStartNotes)
        answer.WriteStringArrayA(controller.GetMainFrame()->TakeStartNotes());
    if (protocol >= since::kScreenResolution) {
        // These are pixels per logical inch, for example 96 at normal scaling, and not the width
        // and height of the screen.
        answer.WriteInt32(GetDeviceCaps(GetThreadScreenDC(), LOGPIXELSX));
        answer.WriteInt32(GetDeviceCaps(GetThreadScreenDC(), LOGPIXELSY));
    }
    if (protocol >= since::kProfiling)
        answer.WriteBoolByte(start.profile);
    if (protocol >= since::kClientProfiles)
        answer.WriteBoolByte(start.profileClient);
    // A constant that only holds the field's place in the format, like the empty strings further
    // down.
    if (protocol >= since::kUnusedNotice)
        answer.WriteBoolByte(0);
    // The field is written in either case; without `identifyAsHtml` it is an empty string.
    if (protocol >= since::kClientGuids)
        answer.WriteStringA(start.identifyAsHtml ? MakeGuidText() : C_StringA());
    if (protocol >= since::kTimeZones) {
        answer.WriteStringU(GetTimeZoneText());
        answer.WriteStringU({});
    }
    if (protocol >= since::kClientTexts) {
        answer.WriteStringU({});
        answer.WriteStringU({});
    }
    return answer;
}

void OnSetProtocolVersion(C_ServerCommand& command)
{
    // Reads what the server says about itself, settles the protocol version and answers in the
    // form which that version expects. The reads follow the order of the package, so fields
    // without a use are read as well, to get at those behind them.
    C_DeskFrontController& controller = ControllerOf(command);
    S_ServerIdentity& server = controller.GetServerIdentity();
    C_Buffer& reader = command.reader;
    // The version text comes before the version number, so this marker stands in for the version
    // until the number and the fields after it are read.
    controller.SetProtocolVersion(C_ProtokollVersion::kBeingRead);
    reader.ReadMultiStringU(server.versionText);
    // If the number can't be read, the protocol is 0, and all optional fields are skipped as for
    // the oldest server.
    const int32_t protocol = reader.ReadInt32Or(0);
    reader.ReadBoolOr(false);
    if (protocol >= since::kServerFlags)
        reader.ReadInt32Or(0);
    if (protocol >= since::kReconnecting) {
        reader.ReadStringA(server.reconnectToken);
        reader.ReadStringA(server.sessionName);
    }
    if (protocol >= since::kSessionKeys)
        reader.ReadStringA(server.sessionKey);
    if (protocol >= since::kServerValues) {
        reader.ReadInt32(server.value);
        reader.ReadStringA(server.text);
    }
    // Replaces the marker before the answer is written, so that from here on the controller
    // reports the real version.
    controller.SetProtocolVersion(protocol);
    SetAmpersandEscaping(protocol < since::kPlainAmpersands);
    if (protocol < since::kClientIdentity)
        command.Answer(1);
    else
        command.Answer(DescribeClient(controller, protocol, controller.GetStartParameters()));
    // The session key takes effect only after this answer.
    if (!server.sessionKey.IsEmpty())
        controller.SetSessionKey(std::exchange(server.sessionKey, {}));
    controller.UpdateArrow();
    controller.GetMainFrame()->OnStartDone();
}

// --- The end --------------------------------------------------------------------------------------------------------

void CloseClient(C_ServerCommand& command)
{
    // The shared end of the closing commands. It only prepares the end: the window gets its
    // `WM_CLOSE` as a posted message, so this handler can finish before the window starts to
    // close.
    C_DeskFrontController& controller = ControllerOf(command);
    if (C_QTDRecorder* recorder = C_TestRecording::Of(controller); recorder && recorder->AwaitsStepEnd())
        recorder->CompleteRecordedStep(); // no later command will complete it
    controller.mbCOMCloseReceived = true;
    controller.GetProcessCalls().OnClosed();
    command.mbNothingReceived = true;
    PostMessageIfWindow(controller.GetMainFrame()->GetWindow(), WM_CLOSE);
}

void OnCloseFrontend(C_ServerCommand& command)
{
    // Neither the flags nor the text have an effect here; they are only taken out of the package.
    if (command.GetProtocol() >= since::kCloseFlags)
        command.reader.ReadInt32Or(0);
    if (command.GetProtocol() >= since::kCloseTexts) {
        C_StringU unused;
        command.reader.ReadStringU(unused);
    }
    CloseClient(command);
}

void OnFrontendStarted(C_ServerCommand& command)
{
    // A server that sends this command can't work with this client. The user is told so, and then
    // the client closes as after `COM_CloseFrontend`, with the same parameters in the package.
    ShowMessage(0, texts::kIncompatibleClient.ForThread(), texts::kProgramName.ForThread(), MB_ICONSTOP);
    OnCloseFrontend(command);
}

void OnAbortFrontend(C_ServerCommand& command)
{
    // A reference to the controller's own list, not a copy, so the loop sees forms disappear as
    // their windows are destroyed.
    const T_IdList<C_Client__Form>& forms = command.controller.GetForms();
    while (!forms.IsEmpty()) {
        C_Client__Form* form = forms[0];
        form->DestroyFormWindow();
        // If the form is still the first one, destroying its window did not remove it, and the
        // loop would go on with it forever.
        if (forms.GetAt(0) == form)
            break;
    }
    CloseClient(command);
}

// Serves commands for which the reply itself is all that the server needs: the heartbeat and the
// notice before closing.
void AnswerOne(C_ServerCommand& command)
{
    command.Answer(1);
}

C_StringA ReadRestartData(C_Buffer& reader)
{
    C_StringU unused;
    // The blob stands behind a string that has no use here, so the string must be read first.
    reader.ReadStringU(unused);
    C_StringA data;
    reader.ReadBlobA(data);
    return data;
}

// Stores data that the server gets back after it was restarted.
void OnRestartServer(C_ServerCommand& command)
{
    C_Buffer answer;
    const bool isProcess = ControllerOf(command).GetMPFId() != 0;
    const bool hasProcesses = command.controller.GetMainFrame()->CountLiveMPFThreads() > 0;
    // The answer starts with 1 when the data is accepted and with 0 when not. Only a refusal is
    // followed by a text with the reason, and then the data stays unread and nothing is stored.
    // This process being an MPF process itself takes precedence over its having some.
    answer.WriteInt32(!isProcess && !hasProcesses);
    if (isProcess)
        answer.WriteStringA("Not allowed for MPF processes.");
    else if (hasProcesses)
        answer.WriteStringA("Not allowed if MPF processes are running.");
    else
        command.controller.GetMainFrame()->SetRestartData(ReadRestartData(command.reader));
    command.Answer(answer);
}

void OnInterpreterStarted(C_ServerCommand& command)
{
    command.reader.ReadInt32Or(0);
    StepLists steps; // recorded in the user's last session
    // One string array is read per list, so the number of lists in `StepLists` must match what the
    // server sends. They are read even without a recorder, which is the only one to use them.
    for (C_StringList& list : steps)
        command.reader.ReadStringArrayU(list);
    if (C_QTDRecorder* recorder = C_TestRecording::Of(command.controller)) {
        recorder->SetLightSteps(std::move(steps));
        ControllerOf(command).UpdateArrow();
    }
    C_Buffer answer;
    answer.WriteInt32(1);
    command.Answer(answer);
}

// --- States ---------------------------------------------------------------------------------------------------------

void OnDebuggerState(C_ServerCommand& command)
{
    // Handles both the break and the run codes: whatever is not one of the two break codes means
    // that the program runs again.
    const bool stands = command.code == COM_DebuggerBreak || command.code == COM_OOB_DebuggerBreak;
    ControllerOf(command).SetOnBreakpoint(stands);
    // Comes after the new state is set, so that the frames are drawn with it.
    for (C_Client__Form* form : command.controller.GetForms())
        form->RedrawFrame(false);
}

void OnDebuggerRequest(C_ServerCommand& command)
{
    // The same change of state, but the server waits for a reply to this variant.
    OnDebuggerState(command);
    command.Answer(1);
}

// Opens the server's debugger in another client process.
void OnStartDebugger(C_ServerCommand& command)
{
    const S_StartParameters& start = ControllerOf(command).GetStartParameters();
    C_StringA arguments;
    command.reader.ReadStringA(arguments);
    C_StringU text = arguments.ToStringU();
    // The server's own arguments come first, then the way to the host, so that the new process
    // reaches the same server. With `noRestart`, or without a known host, the connection is left
    // out.
    if (!start.noRestart && !start.host.IsEmpty()) {
        text.AppendFormat(u" -host=%s%s", start.host.GetText(), start.path.GetText());
        // -1 means that no port was given. A port of 3200 adds " -port=3200", while -1 adds
        // nothing.
        if (start.port != -1)
            text.AppendFormat(u" -port=%i", start.port);
        if (start.rpcPort != -1)
            text.AppendFormat(u" -rpcport=%i", start.rpcPort);
        // `secure` is passed on only together with `forceHttp`.
        if (start.forceHttp)
            text += start.secure ? u" -forcehttp -secure" : u" -forcehttp";
    }
    if (start.preferX64)
        text += u" -preferX64";
    text += u" -TrialDepotCIEExport";
    command.Answer(StartClientProcess(text.Concat(FormatRSEVersionParameter(start))));
}

void OnHeartbeatDelay(C_ServerCommand& command)
{
    // A delay that can't be read leaves the present one as it is.
    if (int32_t delay; command.reader.ReadInt32(delay))
        ControllerOf(command).SetHeartbeatDelay(delay);
}

void OnCollectCommTimes(C_ServerCommand& command)
{
    ControllerOf(command).mbSendCommTimes = command.reader.ReadBoolOr(false);
    command.Answer(1);
}

using E = S_CommandEntry;
// The handlers of `kRequest` rows all call `Answer`, and those of `kOrder` rows don't; a new row
// must keep to this. Where a row names two codes, both go to one handler, which looks at
// `command.code` if it must tell them apart.
constexpr E kLifecycleCommands[] = {
    {COM_NOTHING__, E::kOrder, OnNothing, E::kNested},
    {COM_DebuggerBreak, COM_DebuggerRun, E::kOrder, OnDebuggerState, E::kChangesUi},
    {COM_CloseFrontend, E::kOrder, OnCloseFrontend},
    {COM_FrontendStarted, E::kOrder, OnFrontendStarted},
    {COM_OOB_SetProtokollVersion, E::kRequest, OnSetProtocolVersion},
    {COM_ReNeedSendToken, E::kOrder, OnSendAgain, E::kNested},
    {COM_OOB_DebuggerBreak, COM_OOB_DebuggerRun, E::kRequest, OnDebuggerRequest, E::kChangesUi},
    {COM_AbortFrontend, E::kOrder, OnAbortFrontend},
    {COM_OOB_StillAlive, E::kRequest, AnswerOne},
    {COM_OOB_CollectCommTimes, E::kRequest, OnCollectCommTimes},
    {COM_UpdateHeartbeatDelay, E::kOrder, OnHeartbeatDelay, E::kChangesUi},
    {COM_OOB_StartDebugger, E::kRequest, OnStartDebugger},
    {COM_OOB_RestartServer, E::kRequest, OnRestartServer},
    {COM_OOB_BeforeCloseFrontend, E::kRequest, AnswerOne},
    {COM_OOB_InterpreterStarted, E::kRequest, OnInterpreterStarted},
};

} // namespace

std::span<const S_CommandEntry> GetLifecycleCommands()
{
    return kLifecycleCommands;
}

} // namespace client
