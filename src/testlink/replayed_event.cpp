// Repeats one event of a recorded step: finds its element, and lets that do what the user did there.
#include "testlink/recorder.h"

#include "base/process/input_state.h"
#include "base/text/base64.h"
#include "comm/commands.h"
#include "comm/recorded_passwords.h"
#include "forms/containers/hover_form.h"
#include "forms/form.h"
#include "gui/edit_line.h"
#include "table_elements/column_element.h"
#include "table_elements/grid_services.h"
#include "table_elements/table_events.h"

namespace client {

namespace {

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

// A tab control that changes its page by keyboard does so before the page gets the focus. With the mouse it is the
// other way round.
bool LeadsFocus(const C_Client__qTDEvent& event, const C_QTDPackage& package)
{
    const C_Client__qTDEvent* const next = package.FindNext(event);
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
        entry.keyCode = event.GetNumber(0);
        entry.parameter = event.GetNumber(3);
        break;
    default: break;
    }
    return entry;
}

} // namespace

// --- The element ----------------------------------------------------------------------------------------------------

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

// --- What it does ---------------------------------------------------------------------------------------------------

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
    return Repeat(event, package, *target);
}

// Lets the element do what the user did there. Returns false if the replay must end.
bool C_QTDRecorder::Repeat(C_Client__qTDEvent& event, const C_QTDPackage& package, C_Client__Element& target)
{
    constexpr int32_t kElementFailed = 17;
    if (event.action != ShortcutAction::ToTop) // which is no input into the form
        g_ReplayInputState = GetInputStateOf(event, package);
    SetReplayedValue(event.isReplaced);
    S_ShortcutEntry entry = EntryOf(event);
    bool lacksPassword = false;
    if (entry.action == ShortcutAction::SetValue && !event.isReplaced && IsPasswordField(target)) {
        const std::optional<C_StringU> password = DecryptRecordedPassword(entry.text);
        lacksPassword = !password;
        entry.text = password.value_or(C_StringU());
    }
    entry.targetId = entry.action == ShortcutAction::Shortcut ? target.GetId() : mTargets.GetCurrentId(entry.targetId);
    entry.leadsFocus = LeadsFocus(event, package);
    if (entry.action == ShortcutAction::SetValue) // this event contains no state of buttons and keys
        entry.inputState = mReplayedPointer.data.inputState;
    if (entry.action == ShortcutAction::LeaveCell)
        AdaptEndOfEdit(event, package, mTargets, entry);
    if (HadFocusBefore(event, package) && target.GetForm()->GetFocusElement() != &target)
        ExecuteShortcutAction(target, {.action = ShortcutAction::Focus, .cause = COM_SetFocus});
    // The step contains only the last of several moves of the focus, and none if an event of the same element follows.
    C_Buffer* const message = mCommunicator.GetComBuffer();
    if (message && event.action == ShortcutAction::Focus)
        GetController().WriteFocusChanges(*message, COM_SetFocus);
    else if (message && target.GetForm()->GetUntoldFocusElement() == &target)
        target.GetForm()->SendFocusChange(*message, COM_SetFocus);
    S_ShortcutOutcome outcome;
    entry.outcome = &outcome;
    C_Feme_SubmaskeHoverSubmaske::PointAt(target.FindNearestWindow());
    if (const char* obstacle = FindObstacle(target, entry.action))
        entry.ReportError(C_StringA(obstacle).ToStringU());
    else if (lacksPassword)
        entry.ReportError(u"The element gets no password, because passwords are recorded and repeated only with one "
                          u"and the same text in the user's setting Quarn.TrialDepot\\ValueKey.");
    else if (IsDropped(event, package, target))
        DropValue(target, entry);
    else
        ExecuteShortcutAction(target, entry);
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
    const C_Client__qTDEvent* const next = package.FindNext(event);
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

} // namespace client
