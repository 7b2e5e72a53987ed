// Replays recorded steps: repeats one event after the other (replayed_event.cpp), and waits until the server has
// answered. The result is recorded as new steps, which the test tool compares with the old ones.
//
// The wording of the error messages is fixed, with its mistakes. They go to test tools, which may compare them.
#include "testlink/recorder.h"

#include "base/process/arguments.h"
#include "base/process/input_state.h"
#include "base/process/registry_access.h"
#include "base/values/replay_clock.h"
#include "forms/form.h"
#include "table_elements/table_events.h"

#include "platform/system/clock.h"

namespace client {

namespace {

constexpr int32_t kSlice = 16; // ms
constexpr char16_t kLightReplay[] = u"QTD2IEP_LIGHTREPLAY";

// Whether the event only brought a form to the front, or the focus into it. A replay can do without such an event, as
// the server may have closed the form since. But a step that begins with a focus change needs it.
bool IsMove(const C_Client__qTDEvent& event, const C_QTDPackage& package)
{
    return event.action == ShortcutAction::ToTop ||
           (event.action == ShortcutAction::Focus && &event != package.GetEvents().data());
}

} // namespace

bool C_QTDRecorder::IsOver() const
{
    return QTDIsReplayFinished();
}

void C_QTDRecorder::Fail()
{
    GetRecorderShare().state = RecorderState::E_qTDReplayFailed;
    ResetStepState();
}

bool C_QTDRecorder::IsStepMissing() const
{
    return std::any_of(mSteps.begin(), mSteps.end(), [](const auto& step) { return !step; });
}

bool C_QTDRecorder::IsReplayingOtherThanFocus() const
{
    return mCurrentEvent && mCurrentEvent->action != ShortcutAction::Focus;
}

// --- Sessions -------------------------------------------------------------------------------------------------------

void C_QTDRecorder::SetReplayAhead(const C_StringU& action, const StepLists& steps)
{
    GetRecorderShare().mode =
        action.CompareNoCase(kLightReplay) == 0 ? RecorderMode::LightReplay : RecorderMode::Replay;
    for (const C_StringU& text : steps[0]) {
        const C_QTDPackage package(text.ToStringA());
        if (package.GetVersion() < 0) // the first step contains only the command line of the application
            continue;
        SetReplayClock(package.GetPointerData().extraValue);
        break;
    }
}

C_StringListA C_QTDRecorder::ExecuteReplayAction(int32_t process, const C_StringU& action, const StepLists& steps)
{
    constexpr int32_t kCannotStart = 8;
    S_RecorderShare& share = GetRecorderShare();
    if (process != 0) {
        ReplayInProcess(process, action, steps);
        return mbMultiStep ? C_StringListA() : BuildSessionResult();
    }
    if (action.CompareNoCase(kLightReplay) == 0) {
        share.state = RecorderState::E_qTDReplaying;
        share.mode = RecorderMode::LightReplay;
    } else if (action.CompareNoCase(u"QTD2IEP_REPLAY") != 0) {
        return {};
    } else if (share.mode != RecorderMode::LightReplay) {
        share.mode = RecorderMode::Replay;
    }
    mReplay = {};
    const auto& [packages, sessions, modifications] = steps;
    if (packages.GetCount() == 1) {
        const auto only = [](const C_StringList& list) { return list.IsEmpty() ? C_StringA() : list[0].ToStringA(); };
        mReplay = {only(packages), only(sessions), only(modifications)};
        ReplayOneStep();
        if (mbMultiStep)
            return {};
        while (!IsOver() && IsStepMissing() && !GetController().IsClosing() && CheckReplayStepTime())
            mClient.PumpMessages(kSlice);
    } else if (mbMultiStep) {
        ReportReplayError(kCannotStart, {}, "Cannot start replay of multiple steps. (Replay already in proggress)");
        return {};
    } else if (packages.GetCount() != sessions.GetCount() || packages.GetCount() != modifications.GetCount()) {
        ReportReplayError(kCannotStart, {},
                          "Cannot start replay of multiple steps. (Inconsistent replaydata detected)");
        return {};
    } else {
        mbMultiStep = true;
        ReplaySteps(steps);
        mbMultiStep = false;
    }
    if (share.mode != RecorderMode::LightReplay)
        return BuildSessionResult();
    HandleRecorderAction(u"QTD2IEP_ACTION", u"LIGHTSTANDALONERECORD"); // the user continues from here
    return {};
}

// Another process replays the step on its own thread. That process may end without an answer, because of the step or
// because of a crash.
void C_QTDRecorder::ReplayInProcess(int32_t process, const C_StringU& action, const StepLists& steps)
{
    constexpr int32_t kNoProcess = 11;
    mClient.PumpMessages(kSlice); // focus changes in the forms of this process must be handled first
    mAwaitedProcess = process;
    mReplayStart = platform::GetTickCount();
    bool isThere = mClient.ForwardReplay(process, action, steps);
    while (isThere && mAwaitedProcess != kNone && !IsOver() && CheckReplayStepTime()) {
        isThere = mClient.IsProcessThere(process);
        mClient.PumpMessages(kSlice); // a process sends its last messages before it ends
    }
    // If the step has failed in the other process, its error messages are still on the way.
    constexpr uint32_t kPatience = 2000; // ms
    const uint32_t end = platform::GetTickCount();
    while (IsOver() && isThere && mAwaitedProcess != kNone && platform::GetTickCount() - end < kPatience)
        mClient.PumpMessages(kSlice);
    const bool isDone = std::exchange(mAwaitedProcess, kNone) == kNone;
    if (isThere || isDone || IsOver())
        return;
    GetRecorderShare().state = RecorderState::E_qTDReplayFailed;
    ReportReplayError(kNoProcess, {},
                      "Cannot execute replay step for target process '%d'. Target process does not exist.", process);
}

// Waits until the server has changed something by itself, which is how this step began.
bool C_QTDRecorder::WaitForDataShot(int32_t process)
{
    constexpr uint32_t kLimit = 180000; // ms
    constexpr int32_t kNoDataShot = 12;
    const uint32_t start = platform::GetTickCount();
    while (process == 0 ? mDataShots != DataShots::Arrived
                        : mClient.IsProcessThere(process) && !mClient.HasDataShotArrived(process)) {
        mClient.PumpMessages(kSlice);
        if (IsOver() || GetController().IsClosing())
            return false;
        if (platform::GetTickCount() - start < kLimit)
            continue;
        GetRecorderShare().state = RecorderState::E_qTDReplayFailed;
        ReportReplayError(kNoDataShot, {},
                          "Timeout waiting for DatashotPushEvent from process '%d'. Target process did not generate a "
                          "neccessary event.",
                          process);
        return false;
    }
    return true;
}

void C_QTDRecorder::ReplaySteps(const StepLists& steps)
{
    const auto& [packages, sessions, modifications] = steps;
    for (int32_t i = 0; i < packages.GetCount() && !IsOver() && !GetController().IsClosing(); ++i) {
        C_QTDPackage package(packages[i].ToStringA());
        package.BuildEvents(S_Modification(modifications[i].ToStringA()));
        const int32_t process = package.GetProcess();
        const auto& events = package.GetEvents();
        const bool awaitsServer = std::any_of(events.begin(), events.end(), [](const auto& event) {
            return event.action == ShortcutAction::TakeDataShot;
        });
        if (awaitsServer && !WaitForDataShot(process))
            return;
        StepLists step;
        for (size_t list = 0; list < step.size(); ++list)
            step[list].Add(steps[list][i]);
        ExecuteReplayAction(process, u"QTD2IEP_REPLAY", step);
    }
}

// --- One step -------------------------------------------------------------------------------------------------------

void C_QTDRecorder::ReplayOneStep()
{
    mReplayStart = platform::GetTickCount();
    StartReplayStep();
    while (mPhase != Phase::Open && !IsOver() && !GetController().IsClosing() && CheckReplayStepTime() &&
           CheckRuntime()) {
        mClient.PumpMessages(kSlice);
        CompleteDeferredStep();
    }
}

void C_QTDRecorder::StartReplayStep()
{
    S_RecorderShare& share = GetRecorderShare();
    mPhase = Phase::Repeating;
    // Steps are stored only after the first answer of the server, which this event brings about.
    mbClosingEventAllowed |= mDataShots < DataShots::Enabled;
    if (share.state != RecorderState::E_qTDReplaying)
        share.state = RecorderState::E_qTDReplayStarting;
    if (share.mode == RecorderMode::LightReplay)
        PrepareReplayXml();
    ReplayStep();
    if (mPhase == Phase::Repeating) {
        const auto& events = mPackage->GetEvents();
        const bool endsByItself = events.size() == 1 && IsStepOfItsOwn(events[0].action) && !mbStepDirty;
        endsByItself ? CompleteRecordedStep() : SendClosingEvent();
    }
    mbClosingEventAllowed = true;
}

// Sends an event without an element. The server answers with a data shot, which ends the step.
void C_QTDRecorder::SendClosingEvent()
{
    if (!mbClosingEventAllowed || GetController().IsClosing() || mCommunicator.IsSpecialDialogShown())
        return CompleteRecordedStep();
    if (C_Buffer* event = mCommunicator.GetComBufferWhenFree()) {
        event->WriteInt32(0);
        event->WriteInt32(0);
        event->WriteInt16(0);
    }
}

void C_QTDRecorder::ReplayStep()
{
    mPackage.emplace(mReplay.package);
    const S_Modification modification(mReplay.modification);
    S_RecorderShare& share = GetRecorderShare();
    if (share.state == RecorderState::E_qTDReplayStarting) {
        // The first step contains only the command line of the application.
        mCommandLine = mPackage->GetCommandLine(modification);
        if (mCommandLine.IsEmpty())
            return;
        share.state = RecorderState::E_qTDReplaying;
        const C_StringU edit = std::exchange(mCommandLineEdit, {});
        if (!edit.IsEmpty()) {
            C_StringPairList values, changes;
            ParseCommandLineArgs(mCommandLine, values);
            ParseCommandLineArgs(edit, changes);
            for (int32_t i = 0; i < changes.GetPairCount(); ++i) {
                const int32_t known = values.IndexOfKey(changes.GetKeyAt(i), false);
                if (known < 0)
                    values.AddPair(changes.GetKeyAt(i), changes.GetValueAt(i));
                else
                    values[known * 2 + 1] = changes.GetValueAt(i);
            }
            mCommandLine = values.ToCommandLine();
        }
        PrepareReplayXml();
        return;
    }
    if (share.state != RecorderState::E_qTDReplaying)
        return;
    mPackage->BuildEvents(modification);
    mReplayedPointer = mPackage->GetPointerData();
    mRecordedTime = mReplayedPointer.extraValue;
    SetReplayClock(mRecordedTime);
    ReplayEvents();
}

void C_QTDRecorder::ReplayEvents()
{
    C_QTDPackage package = *mPackage; // an event may end the step and delete mPackage
    if (package.GetEvents().empty()) {
        ReportDamage({});
        return Fail();
    }
    const bool isLight = GetRecorderShare().mode == RecorderMode::LightReplay;
    bool isIncomplete = false;
    bool wentOn = false;    // an event was replayed after a postponed one
    bool isPressed = false; // a press may change the rows before the button is released
    for (C_Client__qTDEvent& event : package.GetEvents()) {
        if (!WaitForEvent(event))
            return Fail();
        const bool isChoice = event.action == ShortcutAction::ChooseCell || event.action == ShortcutAction::ChooseNode;
        if (isPressed && isChoice && event.GetNumber(0) != kWithoutCell &&
            event.GetRecordedInputState() & kLeftButtonDown)
            AwaitAnswer();
        isPressed |= !isChoice;
        // The answer to the other events may have moved the focus, or replaced its form by one with the same elements.
        if (event.action == ShortcutAction::Focus && IsMove(event, package) && !package.FindNext(event))
            AwaitAnswer();
        // Whoever is left tells the element of a form that only the server's answer opens.
        if (event.action == ShortcutAction::LeaveToTarget) {
            const int32_t next = mTargets.GetCurrentId(event.GetNumber(0));
            if (!GetController().FindElement(next) && !GetController().FindForm(next))
                AwaitAnswer();
        }
        if (!ExecuteEvent(event, package) && !isLight)
            return Fail();
        if (event.isPostponed && IsWithoutEvent(event.action) && !isLight) {
            ReportDamage(event.path);
            return Fail();
        }
        wentOn |= isIncomplete && !event.isPostponed && event.action != ShortcutAction::Focus;
        isIncomplete |= event.isPostponed && !IsMove(event, package);
    }
    mCurrentEvent = nullptr;
    if (!wentOn && mPhase == Phase::Repeating) {
        mPackage = package; // the server may still create the missing elements
        return;
    }
    if (!isIncomplete || isLight)
        return;
    for (const C_Client__qTDEvent& event : package.GetEvents()) {
        if (!event.isPostponed)
            continue;
        RecordMissingTarget();
        ReportMissingTarget(event);
    }
    Fail();
}

void C_QTDRecorder::ReportDamage(const C_StringA& path)
{
    constexpr int32_t kDamaged = 13;
    ReportReplayError(kDamaged, path, "Damaged user input   ( The whole test is not usable anymore. )");
}

void C_QTDRecorder::RecordMissingTarget()
{
    C_StringA step;
    step.Format("%d;", GetRecorderShare().stepCount + 1);
    RecordEvent({.elementId = -1, .elementKey = -1, .action = ShortcutAction::MissElement, .parameters = step});
}

// Keeps the step open during the action, as the server may answer before the last event of the step.
void C_QTDRecorder::DoWithinStep(const std::function<void()>& action)
{
    Hold(StepHold::Replay);
    action();
    ForgetHold(StepHold::Replay);
    mbCompletionDeferred = false;
}

// A click selects its row when the button is released. By then the server has already received what the press caused.
void C_QTDRecorder::AwaitAnswer()
{
    DoWithinStep([this] {
        while ((!mCommunicator.AreBuffersEmpty() || mCommunicator.HasUnansweredPackage()) &&
               !mCommunicator.IsSpecialDialogShown() && !IsOver() && !GetController().IsClosing() &&
               CheckReplayStepTime())
            mClient.PumpMessages(kSlice);
    });
}

void C_QTDRecorder::ReportMissingTarget(const C_Client__qTDEvent& event)
{
    constexpr int32_t kNoElement = 10;
    constexpr int32_t kNoRow = 19;
    if (event.isRowMissing)
        return ReportReplayError(kNoRow, event.path, "Cannot find target row for recorded event element.");
    S_TargetError error;
    if (mTargets.Find(event.steps, error) && event.hasCell)
        error = mTargets.FindError(event.cellId);
    if (error.code != 0 && !event.steps.empty())
        ReportReplayError(error.code, event.path, "%s", error.message.GetText());
    ReportReplayError(kNoElement, event.path, "Cannot find recorded event element in current element tree.");
}

bool C_QTDRecorder::WaitForEvent(const C_Client__qTDEvent& event)
{
    while (platform::GetTickCount() - mReplayStart < static_cast<uint32_t>(std::max(event.delay, 0))) {
        if (!CheckReplayStepTime())
            return false;
        mClient.PumpMessages(kSlice);
    }
    return true;
}

C_StringA C_QTDRecorder::GetRecordedMenuChoice() const
{
    if (!mPackage)
        return {};
    // The first event opens the menu, so it is not the choice.
    const auto& events = mPackage->GetEvents();
    const auto chosen = std::find_if(events.begin() + !events.empty(), events.end(),
                                     [](const auto& event) { return event.action == ShortcutAction::ChooseInMenu; });
    return chosen == events.end() ? C_StringA() : chosen->narrowValue;
}

// Replays the postponed events, as the server may have created the missing elements meanwhile.
bool C_QTDRecorder::ExecutePendingEvents()
{
    if (!mPackage)
        return true;
    C_QTDPackage package = *mPackage;
    // The answer may have opened forms whose elements have other numbers than in the recording.
    if (std::ranges::any_of(package.GetEvents(), &C_Client__qTDEvent::isPostponed))
        PrepareReplayXml();
    for (C_Client__qTDEvent& event : mPackage->GetEvents())
        event.isPostponed = false; // each event is postponed only once
    for (C_Client__qTDEvent& event : package.GetEvents()) {
        if (!std::exchange(event.isPostponed, false) ||
            (WaitForEvent(event) && ExecuteEvent(event, package) && !event.isPostponed) ||
            IsMove(event, package) || // the form may already be closed
            GetRecorderShare().mode == RecorderMode::LightReplay)
            continue;
        if (!mbContinueOnMissing) {
            mCurrentEvent = nullptr;
            if (event.isPostponed)
                ReportMissingTarget(event);
            GetRecorderShare().state = RecorderState::E_qTDReplayFailed;
            return false;
        }
        RecordMissingTarget();
    }
    mCurrentEvent = nullptr;
    return true;
}

void C_QTDRecorder::HandleInternalEvent()
{
    if (mDataShots != DataShots::Arrived)
        return;
    SetDataShotArrived(false);
    mbClosingEventAllowed = false;
    PrepareReplayXml();
    RecordDataShot(false);
    CompleteRecordedStep();
}

void C_QTDRecorder::PrepareReplayXml()
{
    if (!mReplay.sessionXml.IsEmpty())
        mTargets.ReadSession(DecodeReplayXmlText(mReplay.sessionXml));
}

int32_t C_QTDRecorder::GetRecordedId(Element element) const
{
    return mTargets.GetRecordedId(element.GetId());
}

C_StringA C_QTDRecorder::DescribeChanges(const C_Client__PanelBase& container) const
{
    C_StringA text;
    // The container is new as well, or there is no recording to compare with.
    if (mTargets.GetRecordedId(container.GetId()) == -1)
        return text;
    for (const int32_t id : mTargets.GetMissing(container.GetId()))
        text.AppendFormat("-%u;", static_cast<uint32_t>(id));
    for (const C_Client__Element* child : container.GetChildren()) {
        bool isSeen = false; // elements in cells change with the rows, so they are not compared
        if (mTargets.GetRecordedId(child->GetId()) == -1 && !(IsInTableCell(*child, isSeen) && isSeen))
            text.AppendFormat("+%u;", static_cast<uint32_t>(child->GetId()));
    }
    return text;
}

// --- What ends a replay ---------------------------------------------------------------------------------------------

// Checks whether a server that the client has started on this machine has ended without a message. The state must last
// for a moment, as it may be only temporary.
bool C_QTDRecorder::CheckRuntime()
{
    constexpr int32_t kRuntimeEnded = 15;
    constexpr uint32_t kPeriod = 999; // ms
    const uint32_t now = platform::GetTickCount();
    if (!mClient.HasRuntimeEnded())
        mRuntimeEnd.reset();
    else if (!mRuntimeEnd)
        mRuntimeEnd = now;
    if (!mRuntimeEnd || now - *mRuntimeEnd < kPeriod || IsOver())
        return true;
    GetRecorderShare().state = RecorderState::E_qTDReplayFailed;
    ReportReplayError(kRuntimeEnded, {}, "Quarn.MendroPE terminated unexpected.");
    return false;
}

// Limits the time for replaying a step, as the test tool would otherwise wait for ever for a step that does not end.
bool C_QTDRecorder::CheckReplayStepTime()
{
    constexpr int32_t kTooLong = 16;
    constexpr int32_t kSettings = 10; // the registry settings of the user for all products
    constexpr char16_t kValue[] = u"Quarn.TrialDepot\\MaxReplayStepTime";
    constexpr DWORD kUsual = 600;
    constexpr DWORD kLeast = 60;
    static const DWORD limit = std::max(RegReadDwordValue(kSettings, kValue, kUsual), kLeast);
    const uint32_t seconds = (platform::GetTickCount() - mReplayStart) / 1000;
    if (IsOver() || seconds < limit)
        return true;
    RegWriteDwordValue(kValue, kSettings, limit);
    ReportReplayError(kTooLong, {},
                      "Quarn.DeskFront was found in an unexpectet state. To avoid lose of responsivity, "
                      "Quarn.DeskFront was terminated after %d seconds.\n\nYou may modify the timeout value in "
                      "'HKEY_CURRENT_USER\\Software\\Quarn.\\Quarn.TrialDepot\\MaxReplayStepTime'",
                      static_cast<int>(seconds));
    GetRecorderShare().state = RecorderState::E_qTDReplayFailed;
    return false;
}

} // namespace client
