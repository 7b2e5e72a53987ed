// Collects, completes and stores steps, and answers the test tool. replay.cpp replays them.
#include "testlink/recorder.h"

#include "base/packing/zip_writer.h"
#include "base/process/arguments.h"
#include "base/process/registry_access.h"
#include "base/text/base64.h"
#include "base/text/number_texts.h"
#include "base/values/replay_clock.h"
#include "comm/protocol_version.h"
#include "comm/recorded_passwords.h"
#include "forms/containers/hover_form.h"
#include "forms/form.h"
#include "gui/drop_frame.h"

#include "platform/system/clock.h"

namespace client {

namespace {

constexpr char16_t kEmptyDocument[] = u"<?xml version=\"1.0\" ?><TrialDepot />";
constexpr char16_t kActionName[] = u"QTD2IEP_ACTION";
constexpr char16_t kCommandLineName[] = u"QTD2IEP_MODIFYCOMMANDLINE";
constexpr char16_t kAnswerName[] = u"IEP2QTD_ACTION";

C_StringA Zipped(const C_StringU& xml)
{
    C_StringA archive;
    CreateZipFromBuffer(archive, "a.utx", xml.GetText(), xml.GetLength() * 2);
    return archive;
}

const C_StringA& ZippedEmptyDocument()
{
    static const C_StringA archive = Zipped(kEmptyDocument);
    return archive;
}

C_StringU Base64Text(const C_StringA& bytes)
{
    C_StringA text;
    Base64Encode(bytes.GetByteLength(), bytes.GetDataBytes(), text);
    return text.ToStringU();
}

// Breaks a long path to an element into several lines.
C_StringA BrokenIntoLines(const C_StringA& path)
{
    constexpr size_t kFirst = 100;
    constexpr size_t kNext = 130;
    std::string text(path.GetView());
    for (size_t at = kFirst; at < text.size(); at += kNext)
        text.insert(at, "\n                    ");
    return C_StringA(text);
}

} // namespace

C_QTDRecorder::C_QTDRecorder(C_Client__Controller& controller, C_Client__Communicator& communicator,
                             I_RecordedClient& client)
    : C_EventRecorder(controller)
    , mCommunicator(communicator)
    , mClient(client)
{
    controller.AttachRecorder(this);
    C_Feme_SubmaskeHoverSubmaske::PointAt({});
    // A parallel process starts within a step of another one. That step ends here with the first data shot of the new
    // server.
    mbStepDirty = mbClosingEventAllowed = GetProcess() != 0;
}

C_QTDRecorder::~C_QTDRecorder()
{
    if (GetProcess() == 0)
        SetReplayClock(0);
    GetController().AttachRecorder(nullptr);
}

int32_t C_QTDRecorder::GetProcess() const
{
    const I_MainFrame* frame = GetController().GetMainFrame();
    return frame ? std::max(frame->GetMpfProcess(), 0) : 0;
}

bool C_QTDRecorder::IsFull() const
{
    return GetRecorderShare().mode == RecorderMode::LightStandaloneRecord && mSteps.size() >= kLightLimit;
}

C_StringU C_QTDRecorder::ProtectValue(const C_StringU& value) const
{
    return EncryptRecordedPassword(value);
}

// --- The steps ------------------------------------------------------------------------------------------------------

void C_QTDRecorder::BeginEventBlock()
{
    if (mSlot != kNone)
        return;
    mSlot = static_cast<int32_t>(mSteps.size());
    mSteps.emplace_back();
    mFirstBuffer = mCommunicator.GetLastWritten();
}

bool C_QTDRecorder::IsStepWithServer() const
{
    return qTD_GetTrialDepotState() == RecorderState::E_qTDRecording && mSlot != kNone && mHoldMask == 0 &&
           !mCommunicator.IsWaiting() && !mCommunicator.IsUnsent(mFirstBuffer);
}

void C_QTDRecorder::BeginNextStep()
{
    mStep = std::exchange(mNextStep, {});
    if (mStep.IsEmpty())
        return;
    NoteInputState();
    BeginEventBlock();
    mbStepDirty = true;
}

void C_QTDRecorder::ResetStepState()
{
    ForgetToldFocus();
    mPointer = {};
    mReplayedPointer = {};
    mbStepDirty = mbInternal = false;
    mPhase = Phase::Open;
    mReplay = {};
    mPackage.reset();
}

void C_QTDRecorder::Release(StepHold reason)
{
    ForgetHold(reason);
    // Events caused by what held the step are sent only now, and belong to the same step.
    if (mHoldMask == 0 && (!mCommunicator.AreBuffersEmpty() || mCommunicator.HasUnansweredPackage()))
        mbCompletionDeferred = false;
    CompleteDeferredStep();
}

void C_QTDRecorder::CompleteDeferredStep()
{
    if (mHoldMask == 0 && std::exchange(mbCompletionDeferred, false))
        CompleteRecordedStep();
}

void C_QTDRecorder::CompleteRecordedStep(bool force)
{
    constexpr int kDown = 0x8000;
    if (!(platform::GetKeyState(VK_LBUTTON) & kDown))
        ForgetHold(StepHold::Press); // the button was released over another window
    if (mHoldMask != 0 && !force) {
        mbCompletionDeferred = true;
        return;
    }
    const bool succeeded = ExecutePendingEvents();
    if (succeeded && mDataShots >= DataShots::Enabled && (force || !IsFull())) {
        const bool isRepeated = std::exchange(mPhase, Phase::Completing) == Phase::Repeating;
        const bool isRecording = qTD_GetTrialDepotState() == RecorderState::E_qTDRecording;
        mbCompletionDeferred = false;
        SetGlassPanels(!isRecording);
        PrepareReplayXml(); // the next step starts from the elements that exist now
        const RecorderMode mode = GetRecorderShare().mode;
        const bool full =
            mode == RecorderMode::Record || mode == RecorderMode::StandaloneRecord || mode == RecorderMode::Replay;
        if (isRecording)
            mRecordedTime = static_cast<uint32_t>(GetTimeOfNewDates());
        PointAtLastElement();
        const bool isFirst = isRecording && GetRecorderShare().stepCount == 0;
        StoreCompletedStep(mClient.BuildSessionXml(full, isFirst), isRepeated);
        if (isRecording)
            C_Feme_SubmaskeHoverSubmaske::PointAt({});
        ResetStepState();
        BeginNextStep();
        if (force)
            EndSession();
        return;
    }
    if (succeeded)
        CheckDataShotsEnabled();
    ResetStepState();
}

// Some panels show more while the mouse is over them. The recorded forms show them as they were at the step's last
// event.
void C_QTDRecorder::PointAtLastElement() const
{
    std::string_view events = mStep.GetEvents().GetView();
    events.remove_suffix(!events.empty());
    const size_t last = events.rfind(';') + 1; // 0 if there is only one event, which has no separator
    const int32_t id = events.empty() ? -1 : ParseInt(events.substr(last + 1));
    const C_Client__Element* element = GetController().FindElement(id);
    C_Feme_SubmaskeHoverSubmaske::PointAt(element ? element->FindNearestWindow() : 0);
}

void C_QTDRecorder::SetGlassPanels(bool shown)
{
    std::vector<HWND> windows;
    if (shown) {
        for (const C_Client__Form* form : GetController().GetForms()) {
            if (const CWnd* frame = form->GetFormWindow())
                windows.push_back(frame->m_hWnd);
        }
        windows.push_back(mClient.GetDialog());
    }
    std::erase_if(mGlassPanels, [&](const auto& entry) { return !std::ranges::count(windows, entry.first); });
    for (const HWND window : windows) {
        if (platform::IsWindow(window))
            SetGlassPanelVisible(window, true, mGlassPanels[window]);
    }
}

void C_QTDRecorder::StoreCompletedStep(const C_StringU& sessionXml, bool isRepeated)
{
    const RecorderState state = qTD_GetTrialDepotState();
    if (state == RecorderState::E_qTDOff)
        return;
    S_RecorderShare& share = GetRecorderShare();
    S_QTDStepRecord step;
    step.process = GetProcess();
    if (step.process != 0 && state == RecorderState::E_qTDReplaying && !isRepeated) {
        // This change was caused by a step of another process. A step of its own was recorded for it, and will be
        // replayed later.
        mSlot = kNone;
        mSteps.clear();
        mDataShot.Clear();
        return;
    }
    step.sequence = ++share.stepCount;
    const bool isReplayed = mReplayedPointer.data.position.x != S_QTDPointerData::kUnset;
    step.events = BuildStepPackage(mStep, {share.stepCount, step.process, mRecordedTime},
                                   isReplayed ? mReplayedPointer.data : mPointer);
    step.dataShot = mDataShot.IsEmpty() ? ZippedEmptyDocument() : mDataShot;
    step.session = Zipped(sessionXml);

    const int32_t slot = std::exchange(mSlot, kNone);
    mDataShot.Clear();
    if (state == RecorderState::E_qTDReplayFailed || state == RecorderState::E_qTDReplayAborted)
        return;
    if (step.process != 0) {
        mClient.SendStep(step);
        if (slot != kNone)
            mSteps.clear(); // the recorder of the control keeps the steps
    } else if (slot >= 0 && static_cast<size_t>(slot) < mSteps.size()) {
        mSteps[static_cast<size_t>(slot)] = step;
    } else {
        mSteps.emplace_back(step);
    }
}

// The other process has completed its step before the open step of this one, so it is stored and replayed first.
void C_QTDRecorder::OnStepRecordFromProcess(const S_QTDStepRecord& step)
{
    if (mSlot == kNone)
        mSteps.emplace_back(step);
    else
        mSteps.emplace(mSteps.begin() + mSlot++, step);
}

// --- Data shots -----------------------------------------------------------------------------------------------------

bool C_QTDRecorder::CheckDataShotsEnabled()
{
    const bool were = mDataShots >= DataShots::Enabled;
    if (mDataShots == DataShots::Expected)
        mDataShots = DataShots::Enabled;
    return were;
}

void C_QTDRecorder::StoreDataShot(const C_StringA& bytes)
{
    const RecorderState state = qTD_GetTrialDepotState();
    if (state != RecorderState::E_qTDOff)
        mDataShot = bytes;
}

void C_QTDRecorder::SetDataShotArrived(bool hasArrived)
{
    mDataShots = hasArrived ? DataShots::Arrived : DataShots::Enabled;
    mClient.SetDataShotArrived(hasArrived);
}

void C_QTDRecorder::RecordDataShot(bool isReplay)
{
    const RecorderState state = qTD_GetTrialDepotState();
    if (state == RecorderState::E_qTDOff || mDataShots < DataShots::Enabled)
        return;
    if (isReplay && state == RecorderState::E_qTDReplaying) {
        SetDataShotArrived(true);
        mbClosingEventAllowed = false;
        return;
    }
    if (isReplay && state != RecorderState::E_qTDRecording)
        return;
    mbInternal = true;
    if (RecordEvent({.action = ShortcutAction::TakeDataShot, .parameters = ";"})) {
        NoteInputState();
        BeginEventBlock();
        mbStepDirty = true;
    }
    mbInternal = false;
}

// --- Commands of the test tool ---------------------------------------------------------------------------------------

bool C_QTDRecorder::HandleRecorderAction(const C_StringU& name, const C_StringU& value)
{
    if (name.CompareNoCase(kCommandLineName) == 0) {
        if (value.CompareNoCase(u"CONTINUEREPLAYONMISSINGEVENTELEMENT") == 0)
            mbContinueOnMissing = true;
        else
            mCommandLineEdit = value;
        return true;
    }
    if (name.CompareNoCase(kActionName) != 0)
        return false;
    if (value.CompareNoCase(u"PLAY") == 0) {
        StartReplayStep();
        return true;
    }
    S_RecorderShare& share = GetRecorderShare();
    const std::pair<const char16_t*, RecorderMode> modes[] = {
        {u"RECORD", RecorderMode::Record},
        {u"STANDALONERECORD", RecorderMode::StandaloneRecord},
        {u"LIGHTSTANDALONERECORD", RecorderMode::LightStandaloneRecord}};
    for (const auto& [word, mode] : modes) {
        if (value.CompareNoCase(word) != 0)
            continue;
        share.mode = mode;
        mbStepDirty = true;
        share.stepCount = 0;
        mTargets.ReadSession({}); // a new recording is not compared with an older one
        SetReplayClock(0);
        C_Feme_SubmaskeHoverSubmaske::PointAt({});
        share.state = RecorderState::E_qTDRecording;
        SetGlassPanels(false);
        break;
    }
    return true;
}

void C_QTDRecorder::SendRecorderAction(const C_StringU& name, const C_StringU& value, const StepLists& lists)
{
    if (!mbMultiStep)
        mClient.SendAction(name, value, lists);
}

// Called when the server closes the client or the connection ends.
void C_QTDRecorder::EndRecording()
{
    mHoldMask = 0;
    if (AwaitsStepEnd())
        CompleteRecordedStep(false);
    EndSession();
}

void C_QTDRecorder::EndSession()
{
    switch (qTD_GetTrialDepotState()) {
    case RecorderState::E_qTDRecording: {
        if (mbStepDirty)
            CompleteRecordedStep();
        const StepLists lists = BuildResultLists();
        if (GetRecorderShare().mode == RecorderMode::StandaloneRecord)
            ExportSession(lists);
        else
            SendRecorderAction(kAnswerName, u"IEP2QTD_EndRecordingSession", lists);
        mSteps.clear();
        mSlot = kNone;
        break;
    }
    case RecorderState::E_qTDReplayStarting:
    case RecorderState::E_qTDReplaying: SendRecorderAction(kAnswerName, u"IEP2QTD_EndReplaySession"); break;
    case RecorderState::E_qTDReplayFailed: SendRecorderAction(kAnswerName, u"IEP2QTD_ReplayStepFailed"); break;
    case RecorderState::E_qTDOff:
    case RecorderState::E_qTDReplayAborted: break;
    }
}

StepLists C_QTDRecorder::BuildResultLists() const
{
    const bool keepsEmpty = GetRecorderShare().mode == RecorderMode::LightStandaloneRecord;
    const auto entry = [](const C_StringU& text) { return text.IsEmpty() ? C_StringU(u"INVALID DATA") : text; };
    const auto archive = [&](const C_StringA& bytes) {
        return entry(Base64Text(bytes.IsEmpty() && !keepsEmpty ? ZippedEmptyDocument() : bytes));
    };
    StepLists lists;
    for (const auto& step : mSteps) {
        if (!step)
            continue;
        lists[0].Add(archive(step->session));
        lists[1].Add(archive(step->dataShot));
        lists[2].Add(entry(step->events.ToStringU()));
    }
    return lists;
}

C_StringListA C_QTDRecorder::BuildSessionResult()
{
    const RecorderState state = qTD_GetTrialDepotState();
    C_StringListA result;
    C_StringA first = "Version 1:";
    if (state == RecorderState::E_qTDReplayStarting || state == RecorderState::E_qTDReplaying)
        first += "SUCCEEDED:";
    else if (state == RecorderState::E_qTDReplayFailed || state == RecorderState::E_qTDReplayAborted)
        first += "FAILED:";
    result.Add(first);
    for (const auto& step : mSteps) {
        if (!step)
            continue;
        result.Add(Base64Text(step->session).ToStringA());
        result.Add(Base64Text(step->dataShot).ToStringA());
        result.Add(step->events);
    }
    mSteps.clear();
    mSlot = kNone;
    return result;
}

void C_QTDRecorder::WriteResultListsAnswer(C_Buffer& answer) const
{
    for (C_StringList& list : BuildResultLists()) {
        list.RemoveAt(0);
        answer.WriteStringArrayU(list);
    }
}

bool C_QTDRecorder::IsUnattended() const
{
    return GetRecorderShare().mode == RecorderMode::Replay;
}

bool C_QTDRecorder::NoteStartFailure(const C_StringU& why)
{
    // While recording, the user sees the messages after the start, so they need not be stored.
    if (mClient.IsExportWanted() || (!IsUnattended() && (GetProcess() != 0 || mDataShots >= DataShots::Enabled)))
        return false;
    mStartFailure = mStartFailure.IsEmpty() ? why : mStartFailure.Concat(u"\n\n").Concat(why);
    return true;
}

bool C_QTDRecorder::EndReplayWithoutServer()
{
    constexpr int32_t kRuntimeEnded = 15;
    if (!IsUnattended())
        return false;
    if (!IsOver()) {
        ReportReplayError(kRuntimeEnded, {}, "Quarn.MendroPE terminated unexpected.");
        Fail();
    }
    return true;
}

void C_QTDRecorder::ReportConnectFailed()
{
    if (!mStartFailure.IsEmpty())
        ReportInterpreterStartFailure(std::exchange(mStartFailure, {}));
    ResetStepState();
    SendRecorderAction(kAnswerName, u"IEP2QTD_ConnectFailed", {{{}, mErrorLines, {}}});
}

void C_QTDRecorder::ReportInterpreterStartFailure(const C_StringU& why)
{
    constexpr int32_t kCannotStart = 8;
    ReportReplayError(kCannotStart, {}, "Cannot start interpreter for application to test.");
    ReportReplayError(kCannotStart, {}, "%s", why.ToStringA().GetText());
    GetRecorderShare().state = RecorderState::E_qTDReplayAborted;
}

void C_QTDRecorder::ReportReplayError(int32_t code, const C_StringA& path, const char* format, ...)
{
    if (qTD_GetTrialDepotState() == RecorderState::E_qTDReplayAborted)
        return; // only the first error matters
    va_list arguments;
    va_start(arguments, format);
    C_StringA message;
    message.FormatV(format, arguments);
    va_end(arguments);

    C_StringA head;
    head.Format("QuarnTrialDepot errorcode : %d", code);
    if (GetProcess() != 0)
        head.AppendFormat("    MPF-Process : %d", GetProcess());
    C_StringList lines;
    lines.Add(head.ToStringU());
    lines.Add((C_StringA("QuarnTrialDepot errorpath : ") + BrokenIntoLines(path)).ToStringU());
    lines.Add(message.ToStringU());
    if (GetProcess() != 0)
        mClient.SendErrorLines(lines);
    else
        OnErrorLinesFromProcess(lines);
}

// --- Parallel processes ---------------------------------------------------------------------------------------------

void C_QTDRecorder::OnForwardedReplayAction(const C_StringU& action, const StepLists& steps)
{
    ExecuteReplayAction(0, action, steps);
    SendRecorderAction(kAnswerName, u"IEP2QTD_EndReplaySession");
}

void C_QTDRecorder::OnErrorLinesFromProcess(const C_StringList& lines)
{
    for (const C_StringU& line : lines)
        mErrorLines.Add(line);
    mErrorLines.Add({});
}

// --- The state of the recorder ---------------------------------------------------------------------------------------

bool QTDIsReplayFinished()
{
    const RecorderState state = qTD_GetTrialDepotState();
    return state == RecorderState::E_qTDReplayFailed || state == RecorderState::E_qTDReplayAborted;
}

bool QTDIsStandaloneRecording()
{
    const RecorderMode mode = GetRecorderShare().mode;
    return mode == RecorderMode::StandaloneRecord || mode == RecorderMode::LightStandaloneRecord;
}

C_StringU AnswerConnectorRequest()
{
    return RegReadDwordValue(kMachineSettings, u"FeCreateQZMConnector") == 0
               ? C_StringU(u"FeCreateQZMConnector not defined in registry")
               : C_StringU();
}

bool QTDIsRecordEachCandidate(const C_StringU& commandLine)
{
    C_StringPairList arguments;
    ParseCommandLineArgs(commandLine, arguments);
    const auto value = [&](const char16_t* key) { return arguments.GetValue(key); };
    const C_StringU application = value(u"pnq").IsEmpty() ? value(u"kif") : value(u"pnq");
    if (application.CompareNoCase(u"Quarn.TrialDepot") == 0) // the test tool itself is not recorded
        return false;
    return !value(u"Debug").GetView().starts_with(u"cDbg") && arguments.IndexOfKey(u"TrialDepot", false) < 0;
}

} // namespace client
