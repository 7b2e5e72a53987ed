/*
 * Turns what the user does into recorded events and tells the server which element each belongs
 * to. Most of the public methods only put their values into a parameter text, with fields parted
 * mainly by "~" and ";" at the end, and pass it to Record. That adds the event to the current step
 * or the next one and, if it was accepted, appends to the message and marks the step as changed.
 * Events without an element take the same path by hand, and deferred ones wait in a queue until
 * they are flushed.
 */
#include "forms/event_recorder.h"

#include "forms/controller.h"
#include "forms/element_description.h"
#include "forms/form.h"

#include "base/process/input_state.h"
#include "base/records/buffer.h"
#include "base/values/date.h"
#include "comm/commands.h"

namespace client {

namespace {

// Stands where other events give the type code of their element.
constexpr int32_t kDeferredKey = 45;

// The values go through a C format, so strings must be passed as GetText(), not as string objects.
template <class... Numbers> C_StringA Parameters(const char* format, Numbers... numbers)
{
    C_StringA text;
    text.Format(format, numbers...);
    return text;
}

// Paths stand in one line with ";" behind each, so the captions in them must have neither line ends nor ";".
C_StringA AsItem(const C_StringA& path)
{
    std::string item(path.GetView());
    // Only the carriage return is erased; the line feed left behind becomes a blank in the next
    // loop. So a line end turns into one blank, not two: "a\r\nb;c" becomes "a b,c".
    for (size_t at = 0; (at = item.find("\r\n", at)) != std::string::npos;)
        item.erase(at, 1);
    // Where char is signed, bytes above 127 are negative. The test for >= 0 keeps them from being
    // taken for control characters.
    for (char& character : item) {
        if (character >= 0 && character < ' ')
            character = ' ';
        else if (character == ';')
            character = ',';
    }
    return C_StringA(item);
}

C_StringA TripleText(const C_EventRecorder::S_Triple* triple)
{
    // A missing triple keeps its two separators with nothing between them, so the number of fields
    // stays the same.
    if (!triple)
        return "**";
    return FormatDoubleForRecording(triple->x) + "*" + FormatDoubleForRecording(triple->y) + "*" +
           FormatDoubleForRecording(triple->z);
}

} // namespace

S_RecorderShare& GetRecorderShare()
{
    static S_RecorderShare share;
    return share;
}

bool IsReplay()
{
    // A replay mode alone is not enough: while the state says that recording is going on, this
    // counts as recording.
    const S_RecorderShare& share = GetRecorderShare();
    return (share.mode == RecorderMode::Replay || share.mode == RecorderMode::LightReplay) &&
           share.state != RecorderState::E_qTDRecording;
}

// --- What all events share -------------------------------------------------------------------------------------------

void HoldStep(const C_Client__Controller* controller, StepHold reason)
{
    // Without a controller or a recorder there is nothing to hold, so callers need not check for
    // either.
    if (C_EventRecorder* recorder = controller ? controller->GetRecorder() : nullptr)
        recorder->Hold(reason);
}

void ReleaseStep(const C_Client__Controller* controller, StepHold reason)
{
    if (C_EventRecorder* recorder = controller ? controller->GetRecorder() : nullptr)
        recorder->Release(reason);
}

C_StringA C_EventRecorder::GetProcessSuffix() const
{
    const I_MainFrame* frame = mController.GetMainFrame();
    const int32_t process = frame ? frame->GetMpfProcess() : -1;
    // Process 2 gives ".2". Zero, a negative number and a missing main frame give an empty suffix.
    return process > 0 ? Parameters(".%d", process) : C_StringA();
}

// Answers whether a step took the event. On false the callers must write nothing to the message,
// or the server would hear of an event that is in no step.
bool C_EventRecorder::RecordEvent(const S_RecordedEvent& event)
{
    if (IsFull() || mController.IsClosing()) // the user does nothing while windows close
        return false;
    const C_Client__Element* element = event.elementId ? mController.FindElement(event.elementId) : nullptr;
    const C_RecordedStep::S_Origin origin{.processSuffix = GetProcessSuffix(),
                                          .path = element ? AsItem(GetRecorderPath(*element)) : C_StringA(),
                                          .isInternal = mbInternal,
                                          .isReplayed = mbReplayedValue};
    // The same action once more, while the server is still busy with the first, is a step of its own.
    const bool isNextStep = !mbInternal && IsStepWithServer();
    // Once the next step has begun, later events go there directly, so that they keep their order.
    // Until then the current step is tried first, and only an event that it refuses opens the next
    // one. Internal events never do that.
    if (isNextStep && !mNextStep.IsEmpty())
        return mNextStep.Add(event, origin);
    return mStep.Add(event, origin) || (isNextStep && mNextStep.Add(event, origin));
}

// Fills in only what is still unset, so a state noted earlier for the same event is kept. An input
// state of 0 counts as unset and is read again.
void C_EventRecorder::NoteInputState()
{
    if (mPointer.position.x == S_QTDPointerData::kUnset)
        mPointer.position = {-1, -1};
    if (mPointer.inputState == 0)
        mPointer.inputState = GetInputState();
}

void C_EventRecorder::AppendSetEventElement(C_Buffer& message, int32_t elementId, bool reset)
{
    // Forgets what was noted before, so that NoteInputState reads the input state afresh for this
    // event.
    if (reset) {
        mPointer.position = {-1, -1};
        mPointer.inputState = 0;
    }
    NoteInputState();
    // In this mode the command is left out, but the event block is still begun.
    if (GetRecorderShare().mode != RecorderMode::LightStandaloneRecord) {
        message.WriteInt32(0);
        message.WriteInt32(0);
        message.WriteInt16(COM_TD_SetEventElement);
        message.WriteInt32(elementId);
    }
    BeginEventBlock();
}

// The common path for events of an element. The order matters: only an accepted event reaches the
// message and marks the step as changed. The values are passed as pointers and have to live until
// this returns.
void C_EventRecorder::Record(Message message, Element element, ShortcutAction action, const C_StringA& parameters,
                             Reset reset, const C_StringU* value, const C_StringA* narrowValue)
{
    if (!RecordEvent({element.GetId(), element.GetTypeCode(), action, parameters, value, narrowValue}))
        return;
    AppendSetEventElement(message, element.GetId(), reset == Reset::Yes);
    mbStepDirty = true;
}

// --- Values ---------------------------------------------------------------------------------------------------------

void C_EventRecorder::RecordEventSimple(Message message, Element element, const C_StringU& value, bool secret,
                                        const C_StringA* narrowValue)
{
    // A secret value is replaced before it goes to Record, so neither step receives the plain
    // text.
    const C_StringU written = secret ? ProtectValue(value) : value;
    Record(message, element, ShortcutAction::SetValue, ";", Reset::No, &written, narrowValue);
}

void C_EventRecorder::RecordTestText(Message message, Element element, double value)
{
    RecordEventSimple(message, element, FormatDoubleForRecording(value).ToStringU());
}

void C_EventRecorder::RecordTestValueText(Message message, Element element, const C_StringA& narrowValue)
{
    RecordEventSimple(message, element, {}, false, &narrowValue);
}

void C_EventRecorder::RecordYEvent(Message message, Element element, int32_t cellId, int32_t row, bool flag,
                                   const C_StringU* value, const C_StringA& rowTexts)
{
    // Cell 7, row 3 and a set flag give "Y7#3#1;".
    Record(message, element, ShortcutAction::SetValue, Parameters("Y%d#%d#%d;", cellId, row, int{flag}), Reset::No,
           value, &rowTexts);
}

// --- Choices and clicks ---------------------------------------------------------------------------------------------

void C_EventRecorder::RecordTestEventXY(Message message, Element element, int32_t index, const C_StringU& text)
{
    // The text goes along twice: as it is, and encoded as Base64 in the narrow value.
    const C_StringA narrowText = EncodeBase64U(text);
    Record(message, element, ShortcutAction::ChooseEntry, Parameters("%d~%d;", index, GetInputState()), Reset::No,
           &text, &narrowText);
}

void C_EventRecorder::RecordTestEventPlain(Message message, Element element, const C_StringA& text)
{
    Record(message, element, ShortcutAction::Close, ";", Reset::No, nullptr, &text);
}

void C_EventRecorder::RecordTestStepEnd(int32_t answer)
{
    // An answer to a dialog belongs to no element. The id stays 0, the path stays empty, and no
    // element is named in the message; the input state and the event block are therefore seen to
    // here.
    if (!RecordEvent({.action = ShortcutAction::AnswerDialog, .parameters = Parameters("%d;", answer)}))
        return;
    NoteInputState();
    BeginEventBlock();
    mbStepDirty = true;
}

void C_EventRecorder::RecordTimer(int32_t id, int32_t data, const C_StringU& name)
{
    // Only the lowest byte of the data is recorded: timer 5 with data 300 gives "5~44;".
    if (!RecordEvent({.action = ShortcutAction::ExpireTimer,
                      .parameters = Parameters("%d~%d;", id, data & 0xFF),
                      .value = &name}))
        return;
    NoteInputState();
    BeginEventBlock();
    mbStepDirty = true;
}

void C_EventRecorder::RecordTestEventY(Message message, Element element, int32_t cellId, int32_t row, int32_t value,
                                       const C_StringA& rowTexts)
{
    // Unlike in RecordYEvent, "~" follows the row: cell 7, row 3, value 1 and input state 0 give
    // "Y7#3~1~0;".
    Record(message, element, ShortcutAction::ChooseCell,
           Parameters("Y%d#%d~%d~%d;", cellId, row, value, GetInputState()), Reset::No, nullptr, &rowTexts);
}

void C_EventRecorder::RecordTestTreeEvent(Message message, Element element, ShortcutAction action, int32_t cellId,
                                          int32_t row, int32_t value, const C_StringA& rowTexts)
{
    Record(message, element, action, Parameters("Y%d#%d~%d~%d;", cellId, row, value, GetInputState()), Reset::No,
           nullptr, &rowTexts);
}

void C_EventRecorder::RecordTestEvent2(Message message, Element element, int32_t value)
{
    // Reset::Yes drops an input state noted earlier, so the message gets the one at the time of
    // this press.
    Record(message, element, ShortcutAction::Press, Parameters("%d~%d;", value, GetInputState()), Reset::Yes);
}

void C_EventRecorder::RecordTestEvent3(Message message, Element element, int32_t first, int32_t second)
{
    Record(message, element, ShortcutAction::DoubleClick, Parameters("%d~%d~%d;", first, second, GetInputState()),
           Reset::Yes);
}

void C_EventRecorder::RecordTestEventText(Message message, Element element, int32_t keyCode, const C_StringA& keyName,
                                          int32_t parameter)
{
    Record(message, element, ShortcutAction::Shortcut,
           Parameters("%d~%s~%d~%d;", keyCode, keyName.GetText(), GetInputState(), parameter), Reset::No);
}

void C_EventRecorder::RecordTestEvent4(Message message, Element element, const RECT& values)
{
    // The four members are written as they come, without working out a width or height. The casts
    // match the LONG members to %d.
    Record(message, element, ShortcutAction::MoveAndSize,
           Parameters("%d~%d~%d~%d;", int{values.left}, int{values.top}, int{values.right}, int{values.bottom}),
           Reset::No);
}

// --- Calendars and graphs -------------------------------------------------------------------------------------------

void C_EventRecorder::RecordTestEventDate(Message message, Element element, const C_DateTime& date, int32_t value)
{
    Record(message, element, ShortcutAction::ChooseDate,
           Parameters("%s~%d;", FormatDateTimeForRecording(date).GetText(), value), Reset::Yes);
}

void C_EventRecorder::RecordTestEventDate2(Message message, Element element, const C_DateTime& date, int32_t value)
{
    Record(message, element, ShortcutAction::DoubleClickDate,
           Parameters("%s~%d;", FormatDateTimeForRecording(date).GetText(), value), Reset::Yes);
}

void C_EventRecorder::RecordDateRangeEvent(Message message, Element element, const C_DateTime& from,
                                           const C_DateTime& to)
{
    Record(message, element, ShortcutAction::ChooseRange,
           FormatDateTimeForRecording(from) + "~" + FormatDateTimeForRecording(to) + ";", Reset::No);
}

void C_EventRecorder::RecordTripleEvent(Message message, Element element, const S_Triple& place)
{
    Record(message, element, ShortcutAction::ClickInGraph,
           Parameters("%s~%d;", TripleText(&place).GetText(), GetInputState()), Reset::No);
}

void C_EventRecorder::RecordTriplePairEvent(Message message, Element element, int32_t value, const S_Triple* from,
                                            const S_Triple* to)
{
    // Either end may be null and then appears as "**": value 1 without a start begins with
    // "1~**~".
    Record(message, element, ShortcutAction::MoveInGraph,
           Parameters("%d~%s~%s~%d;", value, TripleText(from).GetText(), TripleText(to).GetText(), GetInputState()),
           Reset::No);
}

// --- Forms, menus and tables ----------------------------------------------------------------------------------------

void C_EventRecorder::RecordTextChange(Message message, Element element, int32_t first, int32_t changed, int32_t third)
{
    // Focus changes while the element list is being read are not recorded and leave no trace in
    // mToldFocus either.
    if (mController.IsReadingElementList())
        return;
    // Set before the checks below, so HasToldFocusOf also answers true for a focus change that is
    // then skipped or refused.
    mToldFocus = element.GetId();
    // A replayed event that moves the focus has reported that already.
    const auto known = mFocusChanges.find(changed);
    // mFocusChanges remembers the element last reported for each value of changed. During such a
    // replay the same pair is passed over; the same value with another element is recorded.
    if (IsReplayingOtherThanFocus() && known != mFocusChanges.end() && known->second == element.GetId())
        return;
    mFocusChanges[changed] = element.GetId();
    if (!RecordEvent({.elementId = element.GetId(),
                      .elementKey = element.GetTypeCode(),
                      .action = ShortcutAction::Focus,
                      .parameters = Parameters("%d~%d~%d;", first, changed, third)}))
        return;
    // Both are cleared by hand, so the call below can do without its own reset and still reads the
    // input state anew.
    mPointer.inputState = 0;
    mPointer.position = {-1, -1};
    AppendSetEventElement(message, element.GetId(), false);
    mbStepDirty = true;
}

bool C_EventRecorder::HasToldFocusOf(Element element) const
{
    return mToldFocus == element.GetId();
}

void C_EventRecorder::RecordCodedEvent(Message message, Element element, const C_StringU& value, bool isEvent)
{
    if (isEvent)
        return Record(message, element, ShortcutAction::LayOutHeader, ";", Reset::No, &value);
    // The quiet form writes nothing to the message and does not mark the step as changed. While
    // recording, it completes the step at once instead.
    if (!RecordEvent({element.GetId(), element.GetTypeCode(), ShortcutAction::LayOutHeaderQuietly, ";", &value}))
        return;
    if (qTD_GetTrialDepotState() == RecorderState::E_qTDRecording)
        CompleteStep();
}

void C_EventRecorder::RecordElementEvent(Message message, int32_t elementId, const C_StringA& text)
{
    // The id is first looked up as a form, then as any other element. Which of them is found
    // decides the action: a form's menu or another menu. Id 0 stands for neither and is recorded
    // without an element.
    const C_Client__Form* form = elementId ? mController.FindForm(elementId) : nullptr;
    const C_Client__Element* element = form;
    if (elementId && !form)
        element = mController.FindElement(elementId);
    // These two values are not arguments, so they must have been set before this call.
    const auto [first, second] = mElementEventValues;
    if (!RecordEvent({.elementId = elementId,
                      .elementKey = element ? element->GetTypeCode() : 0,
                      .action = form ? ShortcutAction::ChooseInFormMenu : ShortcutAction::ChooseInMenu,
                      .parameters = Parameters("%d~%d;", first, second),
                      .narrowValue = &text}))
        return;
    if (elementId)
        AppendSetEventElement(message, elementId, false);
    mbStepDirty = true;
}

void C_EventRecorder::RecordAction(Message message, Element element, ShortcutAction action, const char* format, ...)
{
    va_list arguments;
    // The format must not end in ";", since that is added below. It is a plain pointer because
    // va_start does not work with a reference.
    va_start(arguments, format);
    C_StringA parameters;
    parameters.FormatV(format, arguments);
    va_end(arguments);
    Record(message, element, action, parameters + ";", Reset::No);
}

// --- Events that wait -----------------------------------------------------------------------------------------------

void C_EventRecorder::QueueDeferredEvent(int32_t elementId, int32_t value, const C_StringA& text)
{
    mDeferred.push_back({elementId, value, text});
}

void C_EventRecorder::FlushDeferredEvents()
{
    // The queue is emptied before the loop starts. An event that is queued during the loop waits
    // for the next flush and cannot disturb the iteration.
    for (const S_DeferredEvent& event : std::exchange(mDeferred, {})) {
        if (!RecordEvent({.elementId = event.elementId,
                          .elementKey = kDeferredKey,
                          .parameters = Parameters("%d;", event.value),
                          .narrowValue = &event.text}))
            continue;
        // Without a message buffer the event still counts: it is in the step already, and only the
        // note to the server is left out.
        if (C_Buffer* message = mController.GetConnection().GetComBuffer())
            AppendSetEventElement(*message, event.elementId, false);
        mbStepDirty = true;
    }
}

} // namespace client
