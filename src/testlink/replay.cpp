// Does recorded steps again: finds the element of each event, lets it do what the person did, and waits until the
// server has answered. What the elements do is recorded anew, for the test tool to compare.
#include "testlink/recorder.h"

#include "testlink/secrets.h"

#include "base/packing/zip_reader.h"
#include "base/process/arguments.h"
#include "base/process/input_state.h"
#include "base/process/registry_access.h"
#include "base/text/base64.h"
#include "base/values/replay_clock.h"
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

// The XML of a recorded step, unpacked.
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

// Its recorded values are readable with the key only.
bool IsPasswordField(const C_Client__Element& element)
{
    const auto isSecret = [](HWND window) {
        const auto* line = dynamic_cast<const C_Gui_EditLineBase*>(CWnd::FromHandlePermanent(window));
        return line && line->IsPassword();
    };
    if (const auto* column = dynamic_cast<const C_TableColumnElement*>(&element))
        return column->HoldsSecrets();
    const HWND window = element.GetHwnd();
    return window && (isSecret(window) || isSecret(platform::GetWindow(window, GW_CHILD))); // combo boxes hold one
}

// Why no person could do that to the element now; null when somebody can.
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
    if (!owner.IsInTableCell(&isSeen) && !owner.IsVisibleChain()) // cells show theirs when they are painted
        return "The element is hidden.";
    if (!owner.IsInsideEnabled())
        return "The element is disabled.";
    if (action == ShortcutAction::SetValue && &owner == &element && element.IsInsideReadOnly())
        return "The element can only be read.";
    return nullptr;
}

// A click that chooses a cell and checks it is recorded as two events, and only the choice tells the buttons and keys.
int32_t GetInputStateOf(const C_Client__qTDEvent& event, const C_QTDPackage& package)
{
    const bool isFirst = &event == package.GetEvents().data();
    const C_Client__qTDEvent& before = isFirst ? event : *(&event - 1);
    const bool isOfChoice = event.action == ShortcutAction::SetValue && event.hasCell &&
                            before.action == ShortcutAction::ChooseCell && before.cellId == event.cellId &&
                            before.row == event.row;
    return isOfChoice ? before.GetRecordedInputState() : event.GetRecordedInputState();
}

// Dragging a row out of a table chooses it at the end.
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

// Keys turn the pages of a tab control before the page has the focus, the mouse afterwards.
bool LeadsFocus(const C_Client__qTDEvent& event, const C_QTDPackage& package)
{
    const C_Client__qTDEvent* const next = FindNext(event, package);
    return next && next->action == ShortcutAction::Focus && next->elementId == event.elementId;
}

// Who leaves a cell tells the server where the keyboard goes, by an element and a row that may have other numbers now.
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
    if (event.hasCell) { // of a table: the row comes first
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
        if (package.GetVersion() < 0) // the first step only names the application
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
    HandleRecorderAction(u"QTD2IEP_ACTION", u"LIGHTSTANDALONERECORD"); // the person goes on from here
    return {};
}

// Its own thread does it. The process may end instead of answering, by the step itself or by an accident.
void C_QTDRecorder::ReplayInProcess(int32_t process, const C_StringU& action, const StepLists& steps)
{
    constexpr int32_t kNoProcess = 11;
    mClient.PumpMessages(kSlice); // the keyboard first comes to the forms here
    mAwaitedProcess = process;
    mReplayStart = platform::GetTickCount();
    bool isThere = mClient.ForwardReplay(process, action, steps);
    while (isThere && mAwaitedProcess != kNone && !IsOver() && CheckReplayStepTime()) {
        isThere = mClient.IsProcessThere(process);
        mClient.PumpMessages(kSlice); // its last words came before its end
    }
    // A step that failed there has left its reasons here.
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

// The step began with something that the server did by itself.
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
    mbClosingEventAllowed |= mDataShots < DataShots::Enabled; // from the server's answer on, steps are kept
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

// An event of nobody: the server answers, and with its data shot the step ends.
void C_QTDRecorder::SendClosingEvent()
{
    if (!mbClosingEventAllowed || GetController().IsClosing() || mCommunicator.IsSpecialDialogShown())
        return CompleteRecordedStep();
    if (C_Buffer* event = mCommunicator.GetComBuffer(false, -1)) {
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
        // The first step names the application.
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
    C_QTDPackage package = *mPackage; // an event may end the step, and with it the recorder's own
    if (package.GetEvents().empty()) {
        ReportDamage({});
        return Fail();
    }
    const bool isLight = GetRecorderShare().mode == RecorderMode::LightReplay;
    bool isIncomplete = false;
    bool wentOn = false;    // after an event that was postponed
    bool isPressed = false; // what a press led to may bring other rows before the button comes up
    for (C_Client__qTDEvent& event : package.GetEvents()) {
        if (!WaitForEvent(event))
            return Fail();
        const bool isChoice = event.action == ShortcutAction::ChooseCell || event.action == ShortcutAction::ChooseNode;
        if (isPressed && isChoice && event.GetNumber(0) != kWithoutCell &&
            event.GetRecordedInputState() & kLeftButtonDown)
            AwaitAnswer();
        isPressed |= !isChoice;
        if (!ExecuteEvent(event, package) && !isLight)
            return Fail();
        if (event.isPostponed && IsWithoutEvent(event.action) && !isLight) {
            ReportDamage(event.path);
            return Fail();
        }
        wentOn |= isIncomplete && !event.isPostponed && event.action != ShortcutAction::Focus;
        isIncomplete |= event.isPostponed;
    }
    mCurrentEvent = nullptr;
    if (!isIncomplete || (isLight && wentOn))
        return;
    if (!wentOn && mPhase == Phase::Repeating) {
        mPackage = package; // the server may make the elements yet
        return;
    }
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

// The server may answer before the last event of the step.
template <class Do> void C_QTDRecorder::DoWithinStep(Do action)
{
    Hold(StepHold::Selection);
    action();
    ForgetHold(StepHold::Selection);
    mbCompletionDeferred = false;
}

// A click tells its row when the button comes up; what its press led to is with the server by then.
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

// Right-clicks, and presses on the nodes of a graph, may leave the keyboard where it is. Where they have not, the step
// no longer holds the move of the focus: the next event of the same element has taken its place.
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
    focus.Format(u" F=\"%d\"", event.elementId); // of the form, when the step had ended
    return !isToldLater && DecodeReplayXmlText(mReplay.sessionXml).Find(focus.GetText()) >= 0;
}

// False ends the replay.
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
    mPhase = Phase::Repeating; // the step may have ended before an event that waited
    if (event.action == ShortcutAction::ExpireTimer)
        mClient.ExpireTimer(event.GetNumber(0), event.value, event.GetNumber(1));
    if (event.action == ShortcutAction::AnswerDialog) {
        bool isAnswered = false;
        DoWithinStep([&] { isAnswered = mClient.AnswerDialog(event.GetNumber(0)); });
        return isAnswered;
    }
    if (!target) // menus of the server ask the step when they come up
        return true;
    g_ReplayInputState = GetInputStateOf(event, package);
    SetReplayedValue(event.isReplaced);
    S_ShortcutEntry entry = EntryOf(event);
    if (entry.action == ShortcutAction::SetValue && !event.isReplaced && IsPasswordField(*target))
        entry.text = DecryptValue(entry.text);
    entry.targetId = entry.action == ShortcutAction::Shortcut ? target->GetId() : mTargets.GetCurrentId(entry.targetId);
    entry.leadsFocus = LeadsFocus(event, package);
    if (entry.action == ShortcutAction::SetValue) // which tells none of its own
        entry.inputState = mReplayedPointer.data.inputState;
    if (entry.action == ShortcutAction::LeaveCell)
        AdaptEndOfEdit(event, package, mTargets, entry);
    if (HadFocusBefore(event, package) && target->GetForm()->GetFocusElement() != target) {
        constexpr int32_t kFocusCause = 10;
        target->ExecuteShortcutAction({.action = ShortcutAction::Focus, .cause = kFocusCause});
    }
    S_ShortcutOutcome outcome;
    entry.outcome = &outcome;
    C_Feme_SubmaskeHoverSubmaske::PointAt(target->FindNearestWindow());
    if (const char* obstacle = FindObstacle(*target, entry.action))
        entry.ReportError(C_StringA(obstacle).ToStringU());
    else if (IsDropped(event, package, *target))
        DropValue(*target, entry);
    else
        target->ExecuteShortcutAction(entry);
    SetReplayedValue(false);
    g_ReplayInputState = -1;
    event.isPostponed = event.isRowMissing = outcome.isRowMissing;
    if (outcome.error.IsEmpty() || GetRecorderShare().mode == RecorderMode::LightReplay)
        return true;
    ReportReplayError(kElementFailed, event.path, "While executing this event, the following error occured: '%s'",
                      outcome.error.ToStringA().GetText());
    return false;
}

// Which element had the keyboard when the recorded step ended.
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

// Somebody dragged a text there. The field tells at once that it is left: the keyboard was in another one all the time.
bool C_QTDRecorder::IsDropped(const C_Client__qTDEvent& event, const C_QTDPackage& package,
                              const C_Client__Element& target) const
{
    const C_Client__qTDEvent* const next = FindNext(event, package);
    const C_Client__Element* const focused = target.GetForm()->GetFocusElement();
    if (event.action != ShortcutAction::SetValue || !focused || focused == &target)
        return false;
    if (!next) // a field that does not tell when it is left
        return mTargets.GetCurrentId(FindFocusAfterStep(
                   mReplay.sessionXml, mTargets.GetRecordedId(target.GetForm()->GetId()))) == focused->GetId();
    return next->action == ShortcutAction::LeaveToTarget && next->elementId == event.elementId &&
           (mTargets.GetCurrentId(next->GetNumber(0)) == focused->GetId() || IsTextOfChosenRow(event, package));
}

void C_QTDRecorder::DropValue(C_Client__Element& target, const S_ShortcutEntry& entry)
{
    const bool reports = GetController().SetFocusReports(false);
    const HWND keyboard = platform::GetFocus();
    target.ExecuteShortcutAction(entry);
    platform::SetFocus(keyboard);
    GetController().SetFocusReports(reports);
}

C_StringA C_QTDRecorder::GetRecordedMenuChoice() const
{
    if (!mPackage)
        return {};
    // Whatever opens the menu comes first.
    const auto& events = mPackage->GetEvents();
    const auto chosen = std::find_if(events.begin() + !events.empty(), events.end(),
                                     [](const auto& event) { return event.action == ShortcutAction::ChooseInMenu; });
    return chosen == events.end() ? C_StringA() : chosen->narrowValue;
}

// The server may have made the missing elements meanwhile.
bool C_QTDRecorder::ExecutePendingEvents()
{
    if (!mPackage)
        return true;
    C_QTDPackage package = *mPackage;
    for (C_Client__qTDEvent& event : mPackage->GetEvents())
        event.isPostponed = false; // once is enough
    for (C_Client__qTDEvent& event : package.GetEvents()) {
        if (!std::exchange(event.isPostponed, false) ||
            (WaitForEvent(event) && ExecuteEvent(event, package) && !event.isPostponed) ||
            event.action == ShortcutAction::ToTop || // of a form that has gone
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
    if (mTargets.GetRecordedId(container.GetId()) == -1) // new itself, or nothing is compared
        return text;
    for (const int32_t id : mTargets.GetMissing(container.GetId()))
        text.AppendFormat("-%u;", static_cast<uint32_t>(id));
    for (const C_Client__Element* child : container.GetChildren()) {
        bool isSeen = false; // in a cell; those change with the rows
        if (mTargets.GetRecordedId(child->GetId()) == -1 && !(child->IsInTableCell(&isSeen) && isSeen))
            text.AppendFormat("+%u;", static_cast<uint32_t>(child->GetId()));
    }
    return text;
}

// --- Targets --------------------------------------------------------------------------------------------------------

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
        event.isPostponed = event.action != ShortcutAction::Focus || isFirst; // else the focus moves by itself
        return nullptr;
    }
    isAllowed = CheckModalDialog(event, target, isFirst);
    return target;
}

bool C_QTDRecorder::CheckModalDialog(const C_Client__qTDEvent& event, const C_Client__Element* target, bool isFirst)
{
    constexpr int32_t kOtherDialog = 9;
    constexpr int32_t kModal = 14;
    const bool passes = event.action == ShortcutAction::ToTop || event.action == ShortcutAction::Focus;
    const bool isForm = target && target == target->GetForm();
    // Later events of a step were done before the dialog came up.
    if (isFirst && mCommunicator.IsSpecialDialogShown() && !(isForm && passes)) {
        ReportReplayError(kOtherDialog, event.path,
                          "Missing corresponding special dialog event. Currently there is a special dialog activated "
                          "but there is an improper event to execute.");
        return false;
    }
    const int32_t dialog = GetController().GetCurrentDialogId();
    const C_Client__Form* form = target ? target->GetForm() : nullptr;
    if (dialog == -1 || !form || form->GetId() == dialog || form->GetTopId() == dialog || (passes && !isFirst))
        return true;
    ReportReplayError(kModal, event.path,
                      "Modal dialog blocks execution of event. Currently there is a modal dialog activated but the "
                      "event is associated with a different dialog.");
    return false;
}

// A server on this machine, which the client started, may be gone without a word. One look may come too early.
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

// Whoever waits for a step that does not end would wait for ever.
bool C_QTDRecorder::CheckReplayStepTime()
{
    constexpr int32_t kTooLong = 16;
    constexpr int32_t kSettings = 10; // the user's, of all products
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
