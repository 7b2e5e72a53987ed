// Records what the user does, for a test tool that replays it later. An element that wrote an event for the server
// passes the same event on:
//
//     if (C_EventRecorder* recorder = GetController()->GetRecorder())
//         recorder->RecordTestEvent2(*event, *this, -1);
//
// Behind a recorded event, another record tells the server which element it came from. Without a test tool,
// GetRecorder() returns null and nothing is recorded.
#pragma once

#include "forms/recorded_step.h"

#include "platform/window/messages.h"

#include <atomic>
#include <map>

namespace client {

class C_Buffer;
class C_Client__Controller;
class C_Client__Element;
class C_DateTime;

enum class RecorderState : int32_t {
    E_qTDOff = 0,
    E_qTDRecording = 1,
    E_qTDReplayStarting = 2,
    E_qTDReplaying = 3, // what a replay does is recorded again
    E_qTDReplayFailed = 4,
    E_qTDReplayAborted = 5,
};

enum class RecorderMode : int32_t { None, Record, StandaloneRecord, LightStandaloneRecord, Replay, LightReplay };

// Shared by all connections of this process.
struct S_RecorderShare
{
    std::atomic<RecorderState> state{RecorderState::E_qTDOff};
    std::atomic<RecorderMode> mode{RecorderMode::None};
    std::atomic<int32_t> stepCount{0};
};
S_RecorderShare& GetRecorderShare();
inline RecorderState qTD_GetTrialDepotState()
{
    return GetRecorderShare().state;
}
// True once the test tool has asked for a replay, even before the application runs, until recording begins.
bool IsReplay();

// Where the mouse was when something happened, as the element noted it.
struct S_QTDPointerData
{
    static constexpr int32_t kUnset = INT32_MIN;
    static constexpr int32_t kOtherUnset = INT32_MIN + 1; // for otherPosition

    POINT position{kUnset, kUnset};
    int32_t inputState = 0;
    POINT otherPosition{kOtherUnset, kOtherUnset};
};

// While one of these lasts, all that the server sends belongs to the same step.
enum class StepHold : uint32_t {
    Press = 1,     // the mouse button is down in a table
    Selection = 2, // a selection has changed, and the server is about to be told
    Menu = 4,
    Replay = 8, // an event is replayed, and others of the same step follow
};

class C_EventRecorder
{
public:
    explicit C_EventRecorder(C_Client__Controller& controller)
        : mController(controller)
    {
    }
    virtual ~C_EventRecorder() = default;
    C_EventRecorder(const C_EventRecorder&) = delete;
    C_EventRecorder& operator=(const C_EventRecorder&) = delete;

    // --- Events of elements, in the order of their numbers in a recording. `message` holds what the server gets. ---

    using Message = C_Buffer&;
    using Element = const C_Client__Element&;

    // A new value. A secret one is only readable with the key of the recording.
    void RecordEventSimple(Message message, Element element, const C_StringU& value, bool secret = false,
                           const C_StringA* narrowValue = nullptr);
    void RecordTestText(Message message, Element element, double value);
    void RecordTestValueText(Message message, Element element, const C_StringA& narrowValue);
    // The same for a table cell: the element in it, the server's number of its row, and the texts by which the row is
    // found.
    void RecordYEvent(Message message, Element element, int32_t cellId, int32_t row, bool flag, const C_StringU* value,
                      const C_StringA& rowTexts);
    // The choice of an entry.
    void RecordTestEventXY(Message message, Element element, int32_t index, const C_StringU& text);
    void RecordTestEventPlain(Message message, Element element, const C_StringA& text = {}); // something was closed
    // The answer to a dialog of the server.
    void RecordTestStepEnd(int32_t answer);
    // A timer of the server has expired.
    void RecordTimer(int32_t id, int32_t data, const C_StringU& name);
    // A row was chosen.
    void RecordTestEventY(Message message, Element element, int32_t cellId, int32_t row, int32_t value,
                          const C_StringA& rowTexts);
    void RecordTestTreeEvent(Message message, Element element, ShortcutAction action, int32_t cellId, int32_t row,
                             int32_t value, const C_StringA& rowTexts);
    void RecordTestEvent2(Message message, Element element, int32_t value);                 // a click
    void RecordTestEvent3(Message message, Element element, int32_t first, int32_t second); // a double click
    void RecordTestEventText(Message message, Element element, int32_t keyCode, const C_StringA& keyName,
                             int32_t parameter);                                 // a shortcut
    void RecordTestEvent4(Message message, Element element, const RECT& values); // moved and sized
    void RecordTestEventDate(Message message, Element element, const C_DateTime& date, int32_t value);
    void RecordDateRangeEvent(Message message, Element element, const C_DateTime& from, const C_DateTime& to);
    void RecordTestEventDate2(Message message, Element element, const C_DateTime& date, int32_t value);
    struct S_Triple
    {
        double x = 0, y = 0, z = 0;
    };
    void RecordTripleEvent(Message message, Element element, const S_Triple& place);
    void RecordTriplePairEvent(Message message, Element element, int32_t value, const S_Triple* from,
                               const S_Triple* to);
    // The focus moved. `changed` is the element that had it before, `third` the code of the server's event.
    void RecordTextChange(Message message, Element element, int32_t first, int32_t changed, int32_t third);
    bool HasToldFocusOf(Element element) const; // in this step
    // The layout of a table's header. With `isEvent` it is an event of the element, otherwise it ends the step.
    void RecordCodedEvent(Message message, Element element, const C_StringU& value, bool isEvent);
    // A choice in the menu of a form, or of another element.
    void RecordElementEvent(Message message, int32_t elementId, const C_StringA& text);
    void SetElementEventValues(int32_t first, int32_t second) { mElementEventValues = {first, second}; }
    // Any other action. The parameters are separated by "~"; the input state is not added.
    void RecordAction(Message message, Element element, ShortcutAction action, const char* format, ...)
        __attribute__((format(printf, 5, 6)));

    // Events that can't be recorded while an exchange runs wait for its end.
    void QueueDeferredEvent(int32_t elementId, int32_t value, const C_StringA& text);
    void FlushDeferredEvents();

    // --- For the recorder itself ---

    // False when nothing was stored: the recording is full, or the step holds this event already.
    bool RecordEvent(const S_RecordedEvent& event);
    void AppendSetEventElement(C_Buffer& message, int32_t elementId, bool reset);
    C_StringA GetProcessSuffix() const;
    C_Client__Controller& GetController() const { return mController; }
    bool HasEvents() const { return mbStepDirty; }
    virtual void Hold(StepHold reason) = 0;
    virtual void Release(StepHold reason) = 0;    // also ends a step that has waited for this
    virtual void ForgetHold(StepHold reason) = 0; // its window is being destroyed, and what destroys it ends the step
    // The text of a secret value as it may stand in a recording.
    virtual C_StringU ProtectValue(const C_StringU& value) const = 0;

protected:
    virtual void BeginEventBlock() = 0; // reserves the place of the step in the list of steps
    virtual void CompleteStep() = 0;
    virtual bool IsFull() const = 0;                    // of a light recording
    virtual bool IsReplayingOtherThanFocus() const = 0; // the event at hand is not a move of the focus
    // True: the server is still busy with the step, and the user goes on.
    virtual bool IsStepWithServer() const { return false; }

    void NoteInputState(); // for events that have no input state of their own
    void ForgetToldFocus() { mToldFocus = -1; }
    void SetReplayedValue(bool isReplayed) { mbReplayedValue = isReplayed; }

    C_RecordedStep mStep;
    C_RecordedStep mNextStep; // begun before mStep has ended
    S_QTDPointerData mPointer;
    bool mbStepDirty = false;
    bool mbInternal = false; // while actions of the server are recorded

private:
    struct S_DeferredEvent
    {
        int32_t elementId;
        int32_t value;
        C_StringA text;
    };
    enum class Reset { No, Yes };

    void Record(Message message, Element element, ShortcutAction action, const C_StringA& parameters, Reset reset,
                const C_StringU* value = nullptr, const C_StringA* narrowValue = nullptr);

    C_Client__Controller& mController;
    std::vector<S_DeferredEvent> mDeferred;
    int32_t mToldFocus = -1;                  // the element that reported the focus in this step
    std::map<int32_t, int32_t> mFocusChanges; // by the element that had the focus before: the one that got it
    std::pair<int32_t, int32_t> mElementEventValues{0, 0};
    bool mbReplayedValue = false;
};

// Without a recorder these do nothing.
void HoldStep(const C_Client__Controller* controller, StepHold reason);
void ReleaseStep(const C_Client__Controller* controller, StepHold reason);

} // namespace client
