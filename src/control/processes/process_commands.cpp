// Commands by which servers start, close, call and observe parallel processes, and wait for them.

#include "control/command_tables.h"
#include "control/controller.h"
#include "control/processes/process_thread.h"

#include "base/process/registry_access.h"
#include "comm/commands.h"
#include "forms/windows/form_reader.h"
#include "forms/windows/process_form.h"

#include "platform/net/socket_events.h"

namespace client {

// --- Start and end --------------------------------------------------------------------------------------------------

namespace {

void Trace(C_ServerCommand& command, int32_t indent, int32_t row, const char* format, auto... values)
{
    WriteHtmlTraceRow(ControllerOf(command).GetMPFId(), indent, row, format, values...);
}

// Waits until the new process knows whether its server answers. The user may close the client meanwhile.
std::optional<C_MPFThread::S_Identity> WaitForStart(C_DeskFrontController& controller, const C_MPFThread& process)
{
    constexpr DWORD kStep = 100;
    const HANDLE decision = process.GetDecision();
    while (MsgWaitForMultipleObjects(1, &decision, FALSE, kStep, QS_ALLINPUT) != WAIT_OBJECT_0)
        if (!controller.ContinueWaiting(FD_CONNECT, 0))
            return {};
    return process.GetIdentity();
}

void AnswerStart(C_ServerCommand& command, int32_t mpfId, const C_MPFThread::S_Identity& identity)
{
    if (command.GetProtocol() < since::kProcessBuffers) {
        command.Answer(mpfId);
        return;
    }
    C_Buffer answer;
    answer.WriteInt32(mpfId);
    if (mpfId) {
        answer.WriteInt32(identity.value);
        answer.WriteStringA(identity.text);
    }
    command.Answer(answer);
}

void OnCreateProcess(C_ServerCommand& command)
{
    constexpr int32_t kMain = 0;
    C_DeskFrontController& controller = ControllerOf(command);
    Trace(command, 0, kProcessCreateRow, "MPF create process initialized.\n");
    C_Buffer& reader = command.reader;
    C_MPFThread::S_Start start;
    reader.ReadMultiStringU(start.text);
    const bool first = reader.ReadBoolOr(false);
    const bool second = reader.ReadBoolOr(false);
    SetProcessNotes(first, second);
    if (!reader.ReadInt32(start.mpfId))
        start.mpfId = GetFreeMPFId();
    reader.ReadStringArrayA(start.notes);

    const auto main = FindConnection(kMain);
    const uint32_t exchange = main && main->CanBeCalled() ? LockMPFCommunication(start.mpfId, kMain) : 0;
    if (!exchange) {
        controller.GetProcessCalls().NoteRefusal();
        command.Answer(0);
        return;
    }
    start.text += C_StringU(u" -nostartuppanel").Concat(FormatRSEVersionParameter(controller.GetStartParameters()));
    if (controller.GetAttachedRecorder()) { // a test recorder also needs the data of the new process's server
        C_StringPairList recorder;
        recorder.AddPair(u"TrialDepot", controller.GetStartParameters().arguments.GetValue(u"TrialDepot"));
        start.text += C_StringU(u" ").Concat(recorder.ToCommandLine());
    }
    start.installationFolder = GetInstallationDirectory();
    const int32_t mpfId = start.mpfId;
    const auto process = std::make_shared<C_MPFThread>(std::move(start));
    std::optional<C_MPFThread::S_Identity> identity;
    if (RegisterMPFThread(process) && process->Start()) {
        identity = WaitForStart(controller, *process);
        if (!identity)
            process->Post({S_MPFNotification::kEnd});
    }
    if (identity) {
        controller.GetProcessCalls().RememberProcess(mpfId, process->GetName());
        constexpr char kText[] = "COM_OOB_MPFProcess_Create: %d created\n";
        Trace(command, 0, kProcessCreateRow, kText, mpfId);
        WriteHtmlRequestRow(controller.GetMPFId(), kText, mpfId);
    }
    UnlockMPFCommunication(exchange);
    AnswerStart(command, identity ? mpfId : 0, identity.value_or(C_MPFThread::S_Identity{}));
}

void OnCloseProcess(C_ServerCommand& command)
{
    constexpr int32_t kDefaultTime = 30;
    constexpr int32_t kLongestTime = 86400;
    C_DeskFrontController& controller = ControllerOf(command);
    S_TracedRequest trace = controller.GetProcessCalls().BeginTrace(command);
    const int32_t wanted = command.reader.ReadInt32Or(0);
    const int32_t seconds = std::clamp(command.reader.ReadInt32Or(kDefaultTime), 0, kLongestTime);
    const bool isAnnounced = command.reader.ReadBoolOr(false);
    const bool waits = wanted >= 0; // a minus stands before a process whose end the server does not wait for
    const int32_t mpfId = waits || wanted == INT32_MIN ? wanted : -wanted;

    const auto process = FindConnection(mpfId);
    const bool canClose =
        process && !process->HasEnded() && mpfId != controller.GetMPFId() && !controller.GetProcessCalls().IsOccupied();
    const uint32_t exchange =
        canClose && (!waits || process->CanBeCalled()) ? LockMPFCommunication(controller.GetMPFId(), mpfId) : 0;
    if (!exchange) {
        controller.GetProcessCalls().NoteRefusal();
        trace.End();
        command.Answer(0);
        return;
    }
    if (!waits) {
        process->Post({.kind = S_MPFNotification::kEnd, .process = controller.GetMPFId()});
        UnlockMPFCommunication(exchange);
        trace.End();
        command.Answer(1);
        return;
    }
    controller.GetProcessCalls().BeginProcessCall(command, *process,
                                                  {.kind = S_MPFNotification::kCloseRequest,
                                                   .process = controller.GetMPFId(),
                                                   .value = seconds * 1000,
                                                   .flag = isAnnounced,
                                                   .exchange = exchange},
                                                  std::move(trace));
}

// --- States ---------------------------------------------------------------------------------------------------------

C_MPFEventController::State StateOf(int32_t mpfId, bool detailed)
{
    const auto connection = FindConnection(mpfId);
    return connection ? connection->GetState(detailed) : C_MPFEventController::kUnknown;
}

void OnGetState(C_ServerCommand& command)
{
    const int32_t mpfId = command.reader.ReadInt32Or(0);
    const auto state = StateOf(mpfId, false);
    Trace(command, 0, kProcessStateRow,
          "Process with MPFID %d asks for the state of process with MPFID %d: Result = '%s' (%d)\n",
          ControllerOf(command).GetMPFId(), mpfId, C_MPFEventController::GetStateName(state), int32_t{state});
    command.Answer(state);
}

// Reads numbers up to -1 and writes one answer for each.
template <class Look> void AnswerForEach(C_ServerCommand& command, const char* of, Look look)
{
    constexpr int32_t kEnd = -1;
    C_Buffer answer;
    C_StringA asked, found;
    for (int32_t id = kEnd; command.reader.ReadInt32(id) && id != kEnd;) {
        answer.WriteInt32(look(id, found));
        asked.AppendFormat("%d ", id);
    }
    Trace(command, 0, kProcessStateRow,
          "[ProcessStateGet]   Process with MPFID %d asks for the state of process %s { %s}: Result = { %s}\n",
          ControllerOf(command).GetMPFId(), of, asked.GetText(), found.GetText());
    command.Answer(answer);
}

void OnGetStates(C_ServerCommand& command)
{
    AnswerForEach(command, "with MPFID", [](int32_t id, C_StringA& text) {
        const auto state = StateOf(id, true);
        text.AppendFormat("'%s'(%d) ", C_MPFEventController::GetStateName(state), int32_t{state});
        return int32_t{state};
    });
}

void OnCallHandleState(C_ServerCommand& command)
{
    AnswerForEach(command, "call handles", [](int32_t handle, C_StringA& text) {
        const int32_t state = IsCallResultPending(handle) ? 0 : handle;
        text.AppendFormat("%d ", state);
        return state;
    });
}

// --- Calls ----------------------------------------------------------------------------------------------------------

void OnProcessCall(C_ServerCommand& command)
{
    constexpr int32_t kNotThere = 0, kLocked = -1;
    C_DeskFrontController& controller = ControllerOf(command);
    const int32_t ownId = controller.GetMPFId();
    S_TracedRequest trace = controller.GetProcessCalls().BeginTrace(command);
    const int32_t mpfId = command.reader.ReadInt32Or(0);
    C_Buffer call;
    command.reader.ReadSubBuffer(call);
    if (C_Buffer data = call; g_IsHtmlTraceOn)
        DumpCallData(ownId, data, &trace);
    Trace(command, 0, kProcessCallRow, "COM_OOB_MPFProcess_Call: calling from MPFID  %d  into target MPFID  %d\n",
          ownId, mpfId);
    const auto refuse = [&](int32_t answer, const C_StringA& why) {
        trace.resultText = why.ToStringU();
        trace.End();
        command.Answer(WithInt32(answer));
    };
    const auto process = FindConnection(mpfId);
    if (!process || !process->CanBeCalled() || mpfId == ownId) {
        C_StringA why;
        why.Format("Target MPFID %d is not valid (anymore).", mpfId);
        Trace(command, 1, kProcessCallRow, "%s\n", why.GetText());
        Trace(command, 1, kProcessCallRow, "Returning this failure (3).\n");
        return refuse(kNotThere, why);
    }
    const uint32_t exchange = controller.GetProcessCalls().IsOccupied() ? 0 : LockMPFCommunication(ownId, mpfId);
    if (!exchange) {
        constexpr char kWhy[] = "COM_OOB_MPFProcess_Call failed, because communication is locked by other MPF Call.";
        Trace(command, 1, kProcessCallRow, "%s\n", kWhy);
        controller.GetProcessCalls().NoteRefusal();
        return refuse(kLocked, kWhy);
    }
    controller.GetProcessCalls().BeginProcessCall(
        command, *process, {.kind = S_MPFNotification::kCall, .process = ownId, .exchange = exchange, .data = call},
        std::move(trace));
    Trace(command, 1, kProcessCallRow, "COM_OOB_MPFProcess_Call succeeded\n");
}

void OnCallResult(C_ServerCommand& command)
{
    C_DeskFrontController& controller = ControllerOf(command);
    const bool forWaitJob = command.code == COM_OOB_MPFProcess_WaitJobResult;
    C_Buffer result;
    command.reader.ReadSubBuffer(result);
    const int32_t handle = command.reader.ReadInt32Or(0);
    Trace(command, 0, command.code,
          forWaitJob ? "COM_OOB_MPFProcess_WaitJobResult\n" : "COM_OOB_MPFProcess_CallResult\n");
    controller.GetProcessCalls().AnswerCaller(result, handle, forWaitJob);
    command.Answer(1);
    command.mbSendsAgain = !forWaitJob; // the server continues with its earlier work
}

void OnReturnValue(C_ServerCommand& command)
{
    C_Buffer result;
    command.reader.ReadSubBuffer(result);
    const int32_t handle = command.reader.ReadInt32Or(0);
    Trace(command, 0, kReturnValueRow,
          "The process with MPF-ID %d has returned the result value for MPFCall handle %d\n",
          ControllerOf(command).GetMPFId(), handle);
    command.Answer(SetCallResult(handle, result));
}

void OnGetWaitJob(C_ServerCommand& command)
{
    C_DeskFrontController& controller = ControllerOf(command);
    const int32_t ownId = controller.GetMPFId();
    const int32_t timeout = command.reader.ReadInt32Or(0);
    Trace(command, 0, kGetWaitJobRow, "COM_OOB_MPFProcess_GetWaitJob: (timeout: %d) in MPF-ID %d\n", timeout, ownId);
    if (controller.GetProcessCalls().IsOccupied() || (timeout == 0 && GetMPFLockOwner() == -1)) {
        command.Answer(C_Buffer());
        return;
    }
    Trace(
        command, 1, kGetWaitJobRow,
        "Creating a new C_MPFWaitJob: This means the Mendro with MPF-ID %d halts the execution of it's current Kelvane "
        "stack and provides all other MPF processes the possibility to execute something in it.\n",
        ownId);
    auto job = std::make_unique<C_MPFWaitJob>(command.answerId, ownId, timeout);
    job->ReadCondition(command.reader);
    command.AnswerLater();
    controller.GetProcessCalls().BeginWaitJob(std::move(job));
}

// --- Forms ----------------------------------------------------------------------------------------------------------

constexpr S_ElementType kSubFormType{
    .typeCode = COM_CreateMPFSubFormDialog, .frame = WindowFrame::Untouched, .commands = &C_Client__Form::kCommands};

// Makes a form whose content is shown in an element of another process. Null for a record without content.
C_Client__Form* CreateMPFSubFormDialog(C_Client__Controller& controller, C_Buffer& reader)
{
    const auto trace = [mpfId = controller.GetConnection().GetMPFId()](int32_t indent, const char* format,
                                                                       auto... values) {
        WriteHtmlTraceRow(mpfId, indent, kInputIdleRow, format, values...);
    };
    trace(0,
          "Receiving content for new MPFSubform. (This is not the subform's frame, but it's content. The frame comes "
          "from another MPFID. Searching for that frame MPFID...)");
    if (reader.IsRecordUsedUp())
        return nullptr;
    C_Buffer ahead = reader;
    ahead.ReadInt32Or(-1);
    const int32_t elementId = ahead.ReadInt32Or(-1);
    auto* form = new C_Fe_MPFForm(controller);
    form->CreateFromDialogRecord(reader, controller.GetParentWindow());
    form->SetType(kSubFormType);
    const C_StringA& process = form->SetParentElement(elementId);
    if (const auto connection = FindConnectionByName(process))
        trace(1, "...succeeded. The content will be shown in a frame created by MPFID %d.\n", connection->GetMPFId());
    else
        trace(1,
              "...failed. Cannot move new subform data to parent element %d! Cannot find a valid process with MPFSID "
              "%s\n",
              elementId, process.GetText());
    trace(0, "Scheduling delayed move of subform content to parent element %d in foreign MPFID.\n", elementId);
    ReadDialogContent(controller, reader, form);
    trace(0, "Creation of element tree for subform content completed.\n");
    form->ExecuteDelayedContentMove();
    return form;
}

void OnCreateSubForm(C_ServerCommand& command)
{
    C_Buffer content;
    command.reader.ReadSubBuffer(content);
    command.mNewForm = CreateMPFSubFormDialog(command.controller, content);
}

using E = S_CommandEntry;
constexpr E kProcessCommands[] = {
    {COM_OOB_MPFProcess_Create, E::kRequest, OnCreateProcess},
    {COM_OOB_MPFProcess_Close, E::kRequest, OnCloseProcess},
    {COM_OOB_MPFProcess_GetState, E::kRequest, OnGetState},
    {COM_OOB_MPFProcess_GetStateV1, E::kRequest, OnGetStates},
    {COM_OOB_MPFProcess_Call, E::kRequest, OnProcessCall},
    {COM_OOB_MPFProcess_CallResult, E::kRequest, OnCallResult},
    {COM_OOB_MPFProcess_WaitJobResult, E::kRequest, OnCallResult},
    {COM_OOB_MPFProcess_GetWaitJob, E::kRequest, OnGetWaitJob},
    {COM_OOB_MPFProcess_CallReturnValueSet, E::kRequest, OnReturnValue},
    {COM_OOB_MPFProcess_CallHandleState, E::kRequest, OnCallHandleState},
    {COM_CreateMPFSubFormDialog, E::kOrder, OnCreateSubForm, E::kChangesUi},
};

} // namespace

std::span<const S_CommandEntry> GetProcessCommands()
{
    return kProcessCommands;
}

} // namespace client
