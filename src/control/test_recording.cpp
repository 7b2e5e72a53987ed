#include "control/test_recording.h"

#include "control/client_start.h"
#include "control/command_tables.h"
#include "control/controller.h"
#include "control/processes/registry.h"

#include "base/process/registry_access.h"
#include "base/process/temporary_files.h"
#include "comm/message_slice.h"
#include "diagnostics/crash_report.h"
#include "testlink/secrets.h"

#include <atomic>

namespace client {

namespace {

constexpr char16_t kToolParameter[] = u"TrialDepot";
constexpr char16_t kExportParameter[] = u"TrialDepotExport";
constexpr char16_t kActionName[] = u"QTD2IEP_ACTION";

std::atomic<bool> isControlRecorded{false};

} // namespace

void AddExportParameter(S_StartParameters& start)
{
    constexpr int32_t kSettingsOfAllProducts = 10;
    const bool isWanted = RegReadDwordValue(kSettingsOfAllProducts, u"Quarn.TrialDepot\\RecordEachDeskFront", 0) != 0 ||
                          start.arguments.IsSwitchOn(kExportParameter);
    if (!isWanted || !QTDIsRecordEachCandidate(start.commandLine))
        return;
    const bool noRestart = start.noRestart;
    start = ParseStartParameters(start.commandLine + u" -TrialDepotExport=//////", TextSource::Host);
    start.noRestart = noRestart;
}

std::unique_ptr<C_TestRecording> C_TestRecording::Create(C_DeskFrontController& controller,
                                                         const I_DeskFrontApp& application)
{
    const C_StringPairList& arguments = controller.GetStartParameters().arguments;
    const C_StringU tool = arguments.GetValue(kToolParameter);
    const bool isProcess = controller.GetMPFId() != 0;
    const bool isExported = arguments.IndexOfKey(kExportParameter, false) >= 0 && HasExportKey();
    if (isProcess ? !isControlRecorded : tool.IsEmpty() && !isExported)
        return nullptr;
    if (!isProcess) { // resets what an earlier connection has left
        GetRecorderShare().state = RecorderState::E_qTDOff;
        GetRecorderShare().mode = RecorderMode::None;
        GetRecorderShare().stepCount = 0;
    }
    auto recording = std::make_unique<C_TestRecording>(controller, application);
    if (isProcess)
        return recording;
    if (tool.IsEmpty())
        recording->RecordForExport();
    else if (!recording->Connect(tool))
        return nullptr;
    isControlRecorded = true;
    return recording;
}

C_TestRecording::C_TestRecording(C_DeskFrontController& controller, const I_DeskFrontApp& application)
    : mController(controller)
    , mApplication(application)
    , mRecorder(controller, controller, *this)
{
    mRecorder.SetCommandLine(controller.GetStartParameters().commandLine);
}

C_TestRecording::~C_TestRecording()
{
    SetAttended(true);
    if (mController.GetMPFId() == 0)
        isControlRecorded = false;
}

bool C_TestRecording::Connect(const C_StringU& toolPath)
{
    return mLink.Connect(toolPath, [this](const S_RecorderAction& action) { OnToolAction(action); });
}

void C_TestRecording::RecordForExport()
{
    mRecorder.HandleRecorderAction(kActionName, u"STANDALONERECORD");
}

C_QTDRecorder* C_TestRecording::Of(const C_Client__Controller& controller)
{
    // Tests may attach recorders of other classes.
    return dynamic_cast<C_QTDRecorder*>(controller.GetAttachedRecorder());
}

// A replay usually runs without a user, so messages go to the error output, and dialogs are cancelled.
void C_TestRecording::SetAttended(bool isAttended)
{
    if (isAttended == !mFormerHandlers)
        return;
    g_ReportInteractive = isAttended;
    if (isAttended) {
        const S_DialogHandlers former = *std::exchange(mFormerHandlers, std::nullopt);
        SetMessageHandler(former.messages);
        platform::SetDialogHook(former.dialogs);
    } else {
        mFormerHandlers = S_DialogHandlers{SetMessageHandler({}), platform::SetDialogHook([](HWND) { return true; })};
    }
}

void C_TestRecording::OnToolAction(const S_RecorderAction& action)
{
    if (mRecorder.HandleRecorderAction(action.name, action.value)) {
        if (qTD_GetTrialDepotState() == RecorderState::E_qTDRecording)
            SetAttended(true);
        return;
    }
    SetAttended(action.name.CompareNoCase(u"QTD2IEP_LIGHTREPLAY") == 0);
    if (mbStarted) {
        Replay(action);
    } else {
        mFirstReplay = action;
        mRecorder.SetReplayAhead(action.name, action.lists);
    }
}

void C_TestRecording::OnApplicationStarted()
{
    mbStarted = true;
    if (const auto action = std::exchange(mFirstReplay, std::nullopt))
        Replay(*action);
    // The server may have sent the steps of the user's last session.
    if (const StepLists steps = mRecorder.TakeLightSteps(); !steps[0].IsEmpty())
        mRecorder.ExecuteReplayAction(0, u"QTD2IEP_LIGHTREPLAY", steps);
}

void C_TestRecording::Replay(const S_RecorderAction& action)
{
    StepLists answer;
    for (const C_StringA& text : mRecorder.ExecuteReplayAction(0, action.name, action.lists))
        answer[0].Add(text.ToStringU());
    answer[1] = mRecorder.GetErrorLines();
    SendAction(u"IEP2QTD_ACTION", QTDIsReplayFinished() ? u"IEP2QTD_ReplayStepFailed" : u"IEP2QTD_EndReplaySession",
               answer);
}

// --- Functions for the recorder -------------------------------------------------------------------------------------

void C_TestRecording::PumpMessages(int32_t milliseconds)
{
    const DWORD start = platform::GetTickCount();
    do {
        PumpSlice(0, 0, 0, [](const MSG& message) {
            platform::TranslateMessage(&message);
            platform::DispatchMessage(&message);
        });
        platform::Sleep(1);
    } while (platform::GetTickCount() - start < static_cast<DWORD>(milliseconds));
}

C_StringU C_TestRecording::BuildSessionXml(bool full, bool withInformation)
{
    const C_StringU xml = client::BuildSessionXml(mController, full, withInformation);
    if (mController.GetStartParameters().startupTdcSpy) {
        C_StringA utf8;
        C_StringU::ToUtf8(xml, utf8);
        OpenAsTemporaryFile(u"DebugXML", u"xml", utf8);
    }
    return xml;
}

bool C_TestRecording::AnswerDialog(int32_t value)
{
    C_Client__SpecialDialog* dialog = mController.GetOpenDialogs().GetSpecialDialog();
    if (dialog)
        dialog->EndWithResult(value);
    return dialog;
}

void C_TestRecording::ExpireTimer(int32_t id, const C_StringU& name, int32_t data)
{
    mController.SendTimerEvent(id, name, data);
}

HWND C_TestRecording::GetDialog() const
{
    const C_Client__SpecialDialog* dialog = mController.GetOpenDialogs().GetSpecialDialog();
    return dialog ? dialog->m_hWnd : 0;
}

bool C_TestRecording::IsExportWanted() const
{
    return mController.GetStartParameters().arguments.IndexOfKey(kExportParameter, false) >= 0;
}

bool C_TestRecording::HasRuntimeEnded() const
{
    return mApplication.HasChildEnded();
}

// --- Parallel processes ---------------------------------------------------------------------------------------------

namespace {

constexpr int32_t kControl = 0;

void PostTo(int32_t process, S_MPFNotification::Kind kind, int32_t sender, C_Buffer data)
{
    if (const auto connection = FindConnection(process))
        connection->Post({.kind = kind, .process = sender, .data = std::move(data)});
}

} // namespace

bool C_TestRecording::IsProcessThere(int32_t process) const
{
    const auto connection = FindConnection(process);
    return connection && connection->CanBeCalled();
}

bool C_TestRecording::ForwardReplay(int32_t process, const C_StringU& action, const StepLists& steps)
{
    if (!IsProcessThere(process))
        return false;
    C_Buffer data;
    S_RecorderAction{action, {}, steps}.Write(data);
    PostTo(process, S_MPFNotification::kReplayedStep, kControl, std::move(data));
    return true;
}

void C_TestRecording::SetDataShotArrived(bool hasArrived)
{
    if (const auto connection = FindConnection(mController.GetMPFId()))
        connection->Change([hasArrived](auto& standing) { standing.hasServerSideChanges = hasArrived; });
}

bool C_TestRecording::HasDataShotArrived(int32_t process) const
{
    const auto connection = FindConnection(process);
    return connection && connection->HasServerSideChanges();
}

void C_TestRecording::SendStep(const S_QTDStepRecord& step)
{
    C_Buffer data;
    data.WriteInt32(step.process);
    data.WriteInt32(step.sequence);
    data.WriteBlobA(step.session);
    data.WriteBlobA(step.dataShot);
    data.WriteStringA(step.events);
    PostTo(kControl, S_MPFNotification::kRecordedStep, mController.GetMPFId(), std::move(data));
}

void C_TestRecording::SendAction(const C_StringU& name, const C_StringU& value, const StepLists& lists)
{
    const S_RecorderAction action{name, value, lists};
    if (mController.GetMPFId() == kControl) {
        mLink.Send(action);
        return;
    }
    C_Buffer data;
    action.Write(data);
    PostTo(kControl, S_MPFNotification::kRecorderWord, mController.GetMPFId(), std::move(data));
}

void C_TestRecording::SendErrorLines(const C_StringList& lines)
{
    C_Buffer data;
    data.WriteStringArrayU(lines);
    PostTo(kControl, S_MPFNotification::kErrorLines, mController.GetMPFId(), std::move(data));
}

void C_TestRecording::OnNotification(C_DeskFrontController& controller, const S_MPFNotification& notification)
{
    C_QTDRecorder* recorder = Of(controller);
    if (!recorder)
        return;
    C_Buffer data = notification.data; // a copy, since reading changes the buffer
    switch (notification.kind) {
    case S_MPFNotification::kRecorderWord: recorder->OnRecorderActionFromProcess(notification.process); break;
    case S_MPFNotification::kReplayedStep:
        if (S_RecorderAction action; action.Read(data))
            recorder->OnForwardedReplayAction(action.name, action.lists);
        break;
    case S_MPFNotification::kErrorLines: {
        C_StringList lines;
        data.ReadStringArrayU(lines);
        recorder->OnErrorLinesFromProcess(lines);
        break;
    }
    case S_MPFNotification::kRecordedStep: {
        S_QTDStepRecord step;
        step.process = data.ReadInt32Or(0);
        step.sequence = data.ReadInt32Or(-1);
        data.ReadBlobA(step.session);
        data.ReadBlobA(step.dataShot);
        data.ReadStringA(step.events);
        recorder->OnStepRecordFromProcess(step);
        break;
    }
    default: break;
    }
}

} // namespace client
