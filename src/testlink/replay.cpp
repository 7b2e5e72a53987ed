// Replays recorded steps: finds the element of each event, lets it repeat what the user did, and waits until the server
// has answered. The result is recorded as new steps, which the test tool compares with the old ones.
#include "testlink/recorder.h"

#include "base/packing/zip_reader.h"
#include "base/process/arguments.h"
#include "base/process/input_state.h"
#include "base/process/registry_access.h"
#include "base/text/base64.h"
#include "base/values/replay_clock.h"
#include "comm/commands.h"
#include "comm/recorded_passwords.h"
#include "forms/containers/hover_form.h"
#include "forms/form.h"
#include "gui/edit_line.h"
#include "table_elements/column_element.h"
#include "table_elements/grid_services.h"
#include "table_elements/table_events.h"

#include "platform/system/clock.h"

namespace client {

namespace {

constexpr int32_t kSlice = 16; // ms
constexpr char16_t kLightReplay[] = u"QTD2IEP_LIGHTREPLAY";

// Unpacks the XML of a recorded step.
C_StringU DecodeReplayXmlText(const C_StringA& text)
{
    C_StringA archive;
    C_ZipReader zip;
    if (!Base64DecodeLine(text.GetView(), archive) || !zip.Open(archive.GetBytes()))
        return {};
    if (zip.name == "a.txt")
        return zip.data.ToStringU();
    if (zip.name != "a.utx")
        return {};
    std::u16string units(static_cast<size_t>(zip.data.GetByteLength() / 2), u'\0');
    std::memcpy(units.data(), zip.data.GetDataBytes(), units.size() * 2);
    return C_StringU(std::u16string_view(units));
}

// Recorded passwords are encrypted, so their elements must be recognized.
bool IsPasswordField(const C_Client__Element& element)
{
    const auto isSecret = [](HWND window) {
        const auto* line = dynamic_cast<const C_Gui_EditLineBase*>(CWnd::FromHandlePermanent(window));
        return line && line->IsPassword();
    };
    if (const auto* column = dynamic_cast<const C_TableColumnElement*>(&element))
        return column->HoldsSecrets();
    const HWND window = element.GetHwnd();
    // Combo boxes contain an edit field.
    return window && (isSecret(window) || isSecret(platform::GetWindow(window, GW_CHILD)));
}

// Returns why the user could not do this to the element now, or null if it is possible.
const char* FindObstacle(const C_Client__Element& element, ShortcutAction action)
{
    constexpr ShortcutAction kOfPeople[] = {
        ShortcutAction::SetValue,    ShortcutAction::Click,        ShortcutAction::ChooseEntry, ShortcutAction::Press,
        ShortcutAction::DoubleClick, ShortcutAction::ChooseInCell, ShortcutAction::ChooseCell};
    if (!std::ranges::count(kOfPeople, action))
        return nullptr;
    const C_Client__Element& owner =
        element.Is(kColumn) && element.GetParentElement() ? *element.GetParentElement() : element;
    bool isSeen = true;
    // Elements in cells are shown only while they are painted.
    if (!IsInTableCell(owner, isSeen) && !owner.IsVisibleChain())
        return "The element is hidden.";
    if (!owner.IsInsideEnabled())
        return "The element is disabled.";
    if (action == ShortcutAction::SetValue && &owner == &element && element.IsInsideReadOnly())
        return "The element can only be read.";
    return nullptr;
}

// A click that selects a cell and also checks it is recorded as two events. Only the first one contains the state of
// the mouse buttons and keys.
int32_t GetInputStateOf(const C_Client__qTDEvent& event, const C_QTDPackage& package)
{
    const bool isFirst = &event == package.GetEvents().data();
    const C_Client__qTDEvent& before = isFirst ? event : *(&event - 1);
    const bool isOfChoice = event.action == ShortcutAction::SetValue && event.hasCell &&
                            before.action == ShortcutAction::ChooseCell && before.cellId == event.cellId &&
                            before.row == event.row;
    return isOfChoice ? before.GetRecordedInputState() : event.GetRecordedInputState();
}

// When a text is dragged out of a table, its row is selected only at the end of the step.
bool IsTextOfChosenRow(const C_Client__qTDEvent& event, const C_QTDPackage& package)
{
    const auto& events = package.GetEvents();
    return std::any_of(events.begin() + (&event - events.data()), events.end(), [&](const auto& choice) {
        C_StringListA pieces;
        pieces.SplitTokensA(choice.narrowValue, "|");
        C_StringU text;
        for (const C_StringA& piece : pieces)
            text = (text.IsEmpty() ? text : text + u"  ") + Base64DecodeToStringU(piece);
        return choice.action == ShortcutAction::ChooseCell && !text.IsEmpty() && text == event.value;
    });
}

const C_Client__qTDEvent* FindNext(const C_Client__qTDEvent& event, const C_QTDPackage& package)
{
    const C_Client__qTDEvent* const next = &event + 1;
    return next == package.GetEvents().data() + package.GetEvents().size() ? nullptr : next;
}

// Whether the event only brought a form to the front, or the focus into it. A replay can do without such an event, as
// the server may have closed the form since. But a step that begins with a focus change needs it.
bool IsMove(const C_Client__qTDEvent& event, const C_QTDPackage& package)
{
    return event.action == ShortcutAction::ToTop ||
           (event.action == ShortcutAction::Focus && &event != package.GetEvents().data());
}

// A tab control that changes its page by keyboard does so before the page gets the focus. With the mouse it is the
// other way round.
bool LeadsFocus(const C_Client__qTDEvent& event, const C_QTDPackage& package)
{
    const C_Client__qTDEvent* const next = FindNext(event, package);
    return next && next->action == ShortcutAction::Focus && next->elementId == event.elementId;
}

// The event for leaving a cell names the element and the row that get the focus. Both may have other numbers now.
void AdaptEndOfEdit(const C_Client__qTDEvent& event, const C_QTDPackage& package, const C_QTDTargets& targets,
                    S_ShortcutEntry& entry)
{
    constexpr int32_t kNextElement = 0, kCells = 3;
    int nextRow = -1;
    if (entry.parameters.GetCount() <= kCells ||
        std::sscanf(entry.parameters[kCells].ToStringA().GetText(), "%*d*%*d*%*d*%d", &nextRow) != 1)
        return;
    entry.parameters[kNextElement].Format(u"%d", targets.GetCurrentId(entry.GetNumber(kNextElement)));
    const C_Client__qTDEvent* choice = package.FindRowChoice(event, event.elementId);
    if (choice && choice > &event && choice->row == nextRow)
        entry.narrowText = choice->narrowValue;
}

S_ShortcutEntry EntryOf(const C_Client__qTDEvent& event)
{
    S_ShortcutEntry entry;
    entry.action = event.action;
    entry.targetId = event.cellId;
    entry.inputState = event.GetRecordedInputState();
    entry.text = event.value;
    entry.narrowText = event.narrowValue;
    if (event.hasCell) { // for an element in a table the row is the first parameter
        C_StringU row;
        row.Format(u"%d", event.row);
        entry.parameters.Add(row);
    }
    for (const C_StringA& parameter : event.parameters)
        entry.parameters.Add(parameter.ToStringU());
    switch (entry.action) {
    case ShortcutAction::SetValue: entry.flags = event.rowFlag ? kTypedValue : 0; break;
    case ShortcutAction::LeaveToTarget:
        entry.targetId = event.GetNumber(0);
        entry.flags = static_cast<uint32_t>(event.GetNumber(1));
        break;
    case ShortcutAction::Focus:
        entry.targetId = event.GetNumber(1);
        entry.cause = event.GetNumber(2);
        break;
    case ShortcutAction::Shortcut:
        entry.targetId = event.elementId;
        entry.keyCode = event.GetNumber(0);
        entry.parameter = event.GetNumber(3);
        break;
    default: break;
    }
    return entry;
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
        if (event.action == ShortcutAction::Focus && IsMove(event, package) && !FindNext(event, package))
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
template <class Do> void C_QTDRecorder::DoWithinStep(Do action)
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

// Right clicks, and clicks on nodes of a graph, may or may not move the focus. If they did, the recorded step does not
// contain the focus event, as the next event of the same element has replaced it. So the focus at the end of the step
// decides.
bool C_QTDRecorder::HadFocusBefore(const C_Client__qTDEvent& event, const C_QTDPackage& package) const
{
    const bool isOfGraph = event.action == ShortcutAction::ChooseInGraph ||
                           event.action == ShortcutAction::ClickInGraph || event.action == ShortcutAction::MoveInGraph;
    if (!isOfGraph && !(event.GetRecordedInputState() & kRightButtonDown))
        return false;
    const auto& events = package.GetEvents();
    const bool isToldLater =
        std::any_of(events.begin() + (&event - events.data()), events.end(), [&](const auto& other) {
            return other.action == ShortcutAction::Focus && other.elementId == event.elementId;
        });
    C_StringU focus;
    focus.Format(u" F=\"%d\"", event.elementId); // the focused element of the form at the end of the step
    return !isToldLater && DecodeReplayXmlText(mReplay.sessionXml).Find(focus.GetText()) >= 0;
}

// Returns false if the replay must end.
bool C_QTDRecorder::ExecuteEvent(C_Client__qTDEvent& event, const C_QTDPackage& package)
{
    constexpr int32_t kElementFailed = 17;
    mCurrentEvent = &event;
    bool isAllowed = true;
    C_Client__Element* target = FindEventTarget(event, package, isAllowed);
    if (!isAllowed)
        return false;
    if (event.isPostponed)
        return true;
    if (event.isInternal) {
        if (event.action == ShortcutAction::TakeDataShot)
            HandleInternalEvent();
        return true;
    }
    mPhase = Phase::Repeating; // the step may have ended before a postponed event
    if (event.action == ShortcutAction::ExpireTimer)
        mClient.ExpireTimer(event.GetNumber(0), event.value, event.GetNumber(1));
    if (event.action == ShortcutAction::AnswerDialog) {
        bool isAnswered = false;
        DoWithinStep([&] { isAnswered = mClient.AnswerDialog(event.GetNumber(0)); });
        return isAnswered;
    }
    if (!target) // a menu of the server reads its choice from the step when it opens
        return true;
    if (event.action != ShortcutAction::ToTop) // which is no input into the form
        g_ReplayInputState = GetInputStateOf(event, package);
    SetReplayedValue(event.isReplaced);
    S_ShortcutEntry entry = EntryOf(event);
    bool lacksPassword = false;
    if (entry.action == ShortcutAction::SetValue && !event.isReplaced && IsPasswordField(*target)) {
        const std::optional<C_StringU> password = DecryptRecordedPassword(entry.text);
        lacksPassword = !password;
        entry.text = password.value_or(C_StringU());
    }
    entry.targetId = entry.action == ShortcutAction::Shortcut ? target->GetId() : mTargets.GetCurrentId(entry.targetId);
    entry.leadsFocus = LeadsFocus(event, package);
    if (entry.action == ShortcutAction::SetValue) // this event contains no state of buttons and keys
        entry.inputState = mReplayedPointer.data.inputState;
    if (entry.action == ShortcutAction::LeaveCell)
        AdaptEndOfEdit(event, package, mTargets, entry);
    if (HadFocusBefore(event, package) && target->GetForm()->GetFocusElement() != target) {
        constexpr int32_t kFocusCause = 10;
        ExecuteShortcutAction(*target, {.action = ShortcutAction::Focus, .cause = kFocusCause});
    }
    // The step contains only the last of several moves of the focus, and none if an event of the same element follows.
    C_Buffer* const message = mCommunicator.GetComBuffer();
    if (message && event.action == ShortcutAction::Focus)
        GetController().WriteFocusChanges(*message, COM_SetFocus);
    else if (message && target->GetForm()->GetUntoldFocusElement() == target)
        target->GetForm()->SendFocusChange(*message, COM_SetFocus);
    S_ShortcutOutcome outcome;
    entry.outcome = &outcome;
    C_Feme_SubmaskeHoverSubmaske::PointAt(target->FindNearestWindow());
    if (const char* obstacle = FindObstacle(*target, entry.action))
        entry.ReportError(C_StringA(obstacle).ToStringU());
    else if (lacksPassword)
        entry.ReportError(u"The element gets no password, because passwords are recorded and repeated only with one "
                          u"and the same text in the user's setting Quarn.TrialDepot\\ValueKey.");
    else if (IsDropped(event, package, *target))
        DropValue(*target, entry);
    else
        ExecuteShortcutAction(*target, entry);
    SetReplayedValue(false);
    g_ReplayInputState = -1;
    event.isPostponed = event.isRowMissing = outcome.isRowMissing;
    if (outcome.error.IsEmpty() || GetRecorderShare().mode == RecorderMode::LightReplay)
        return true;
    ReportReplayError(kElementFailed, event.path, "While executing this event, the following error occured: '%s'",
                      outcome.error.ToStringA().GetText());
    return false;
}

// Returns the element that had the focus when the recorded step ended.
static int32_t FindFocusAfterStep(const C_StringA& sessionXml, int32_t formId)
{
    const C_StringA session = DecodeReplayXmlText(sessionXml).ToStringA();
    const std::string_view text = session.GetView();
    const std::string handle = " H=\"" + std::to_string(formId) + '"';
    constexpr std::string_view kForm = "<FE T=\"Form\"", kFocus = " F=\"";
    for (size_t at = text.find(kForm); at != text.npos; at = text.find(kForm, at + 1)) {
        const std::string_view tag = text.substr(at, text.find('\n', at) - at);
        const size_t focus = tag.find(kFocus);
        if (tag.find(handle) != tag.npos && focus != tag.npos)
            return ParseInt(tag.substr(focus + kFocus.size()), -1);
    }
    return -1;
}

// Returns whether the user has dropped a text on this field. In that case the field is left at once, as the focus has
// stayed in another element.
bool C_QTDRecorder::IsDropped(const C_Client__qTDEvent& event, const C_QTDPackage& package,
                              const C_Client__Element& target) const
{
    const C_Client__qTDEvent* const next = FindNext(event, package);
    const C_Client__Element* const focused = target.GetForm()->GetFocusElement();
    if (event.action != ShortcutAction::SetValue || !focused || focused == &target)
        return false;
    if (!next) // some fields send no event when they are left
        return mTargets.GetCurrentId(FindFocusAfterStep(
                   mReplay.sessionXml, mTargets.GetRecordedId(target.GetForm()->GetId()))) == focused->GetId();
    return next->action == ShortcutAction::LeaveToTarget && next->elementId == event.elementId &&
           (mTargets.GetCurrentId(next->GetNumber(0)) == focused->GetId() || IsTextOfChosenRow(event, package));
}

void C_QTDRecorder::DropValue(C_Client__Element& target, const S_ShortcutEntry& entry)
{
    const bool reports = GetController().SetFocusReports(false);
    const HWND keyboard = platform::GetFocus();
    ExecuteShortcutAction(target, entry);
    platform::SetFocus(keyboard);
    GetController().SetFocusReports(reports);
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

// --- Targets --------------------------------------------------------------------------------------------------------

// An event whose element is not there yet is postponed: the rest of its step may make the server show it.
C_Client__Element* C_QTDRecorder::FindEventTarget(C_Client__qTDEvent& event, const C_QTDPackage& package,
                                                  bool& isAllowed)
{
    constexpr int32_t kNoDialog = 1;
    const bool isAnswer = event.action == ShortcutAction::AnswerDialog;
    if (event.steps.empty()) {
        if (isAnswer && !mCommunicator.IsSpecialDialogShown()) {
            ReportReplayError(kNoDialog, event.path,
                              "Cannot execute special dialog event. Currently there is no special dialog activated.");
            isAllowed = false;
        }
        if (isAnswer || event.action == ShortcutAction::ChooseInMenu || event.action == ShortcutAction::ExpireTimer ||
            event.action == ShortcutAction::Command || event.action == ShortcutAction::TakeDataShot)
            return nullptr;
    }
    const bool isFirst = &event == package.GetEvents().data();
    C_Client__Element* target = nullptr;
    if (mTargets.FindInCell(event, package, target)) {
        event.isPostponed = !target;
        isAllowed = !target || CheckModalDialog(event, target, isFirst);
        return target;
    }
    S_TargetError error;
    target = event.steps.empty() ? GetController().FindElement(mTargets.GetCurrentId(event.elementId))
                                 : mTargets.Find(event.steps, error);
    if (!target || (event.hasCell && mTargets.FindError(event.cellId).code != 0)) {
        event.isPostponed = true;
        return nullptr;
    }
    isAllowed = CheckModalDialog(event, target, isFirst);
    return target;
}

bool C_QTDRecorder::CheckModalDialog(const C_Client__qTDEvent& event, const C_Client__Element* target, bool isFirst)
{
    constexpr int32_t kOtherDialog = 9;
    constexpr int32_t kModal = 14;
    const bool passes = event.action == ShortcutAction::ToTop || event.action == ShortcutAction::Focus ||
                        (!isFirst && event.action == ShortcutAction::LeaveToTarget);
    const bool isForm = target && target == target->GetForm();
    // Only the first event is checked, as the later ones were recorded before the dialog opened.
    if (isFirst && mCommunicator.IsSpecialDialogShown() && !(isForm && passes)) {
        ReportReplayError(kOtherDialog, event.path,
                          "Missing corresponding special dialog event. Currently there is a special dialog activated "
                          "but there is an improper event to execute.");
        return false;
    }
    const int32_t dialog = GetController().GetOpenDialogs().GetCurrentDialogId();
    const C_Client__Form* form = target ? target->GetForm() : nullptr;
    if (dialog == -1 || !form || form->GetId() == dialog || form->GetTopId() == dialog || (passes && !isFirst))
        return true;
    ReportReplayError(kModal, event.path,
                      "Modal dialog blocks execution of event. Currently there is a modal dialog activated but the "
                      "event is associated with a different dialog.");
    return false;
}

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
