// The test recorder of a connection. It collects steps, ends each with the state of all forms as XML, and can replay
// recorded steps. A test tool controls it (tool_link.h); the names of the messages between them are given by that tool.
//
// A step is everything that one action of the user causes. It begins with the first event that an element reports, and
// ends when the server has processed the event and has answered with its own view of the data, called a data shot.
#pragma once

#include "testlink/targets.h"

#include "base/text/string_list.h"
#include "comm/communicator.h"
#include "forms/event_recorder.h"
#include "forms/recorded_elements.h"

#include <functional>
#include <memory>
#include <optional>

namespace client {

class C_Gui__qTDGlassPanel;

struct S_QTDStepRecord
{
    int32_t process = 0; // 0 for the control, otherwise the number of the parallel process
    int32_t sequence = -1;
    C_StringA session;  // VS: all forms, as zipped XML
    C_StringA dataShot; // DS: the data shot from the server, as zipped XML
    C_StringA events;   // ES: the step package
};

// The texts of recorded steps, one entry per step. For a replay the lists hold events, session and modification; as a
// result they hold session, data shot and events.
using StepLists = std::array<C_StringList, 3>;

// What the recorder needs from the client it belongs to.
class I_RecordedClient
{
public:
    virtual ~I_RecordedClient() = default;
    // Handles window messages and the traffic with the server for at most the given time.
    virtual void PumpMessages(int32_t milliseconds) = 0;
    // Describes all forms and dialogs. `full` adds the place, the colours and the content of each element.
    // `withInformation` adds details of the machine and explains the names.
    virtual C_StringU BuildSessionXml(bool full, bool withInformation) = 0;
    // Answers a message box or menu of the server in place of the user. Returns false if none is open.
    virtual bool AnswerDialog(int32_t value) = 0;
    virtual void ExpireTimer(int32_t id, const C_StringU& name, int32_t data) = 0; // a timer that the server has set
    virtual HWND GetDialog() const = 0; // the message box or dialog of the server that is open, or 0
    virtual bool IsExportWanted() const = 0;
    virtual bool HasRuntimeEnded() const = 0; // only for a server that the client has started itself

    // --- Other processes ---

    // Lets another process replay the step, which reports when it is done. Returns false if the process does not exist.
    virtual bool ForwardReplay(int32_t process, const C_StringU& action, const StepLists& steps) = 0;
    virtual bool IsProcessThere(int32_t process) const = 0;
    // Tells that the server of a process has changed something by itself. A replay of such a step waits for that.
    virtual void SetDataShotArrived(bool hasArrived) = 0;
    virtual bool HasDataShotArrived(int32_t process) const = 0;
    // These messages go to the recorder in the control's own process, and from there to the test tool.
    virtual void SendStep(const S_QTDStepRecord& step) = 0;
    virtual void SendAction(const C_StringU& name, const C_StringU& value, const StepLists& lists) = 0;
    virtual void SendErrorLines(const C_StringList& lines) = 0;
};

class C_QTDRecorder final : public C_EventRecorder, public I_RecordedElements
{
public:
    C_QTDRecorder(C_Client__Controller& controller, C_Client__Communicator& communicator, I_RecordedClient& client);
    ~C_QTDRecorder() override;

    // --- Commands of the test tool ---

    bool HandleRecorderAction(const C_StringU& name, const C_StringU& value);
    void EndSession();
    // Replays one step or several. Returns the result of the session, which is empty if the steps are invalid.
    C_StringListA ExecuteReplayAction(int32_t process, const C_StringU& action, const StepLists& steps);
    C_StringListA BuildSessionResult(); // also deletes the steps
    StepLists BuildResultLists() const;
    void WriteResultListsAnswer(C_Buffer& answer) const; // leaves out the first step
    const C_StringList& GetErrorLines() const { return mErrorLines; }
    void ReportConnectFailed();
    void ReportInterpreterStartFailure(const C_StringU& why);
    // Stores why there is no connection yet, which is reported to the tool if none is made. Returns false if the
    // message must be shown to the user instead.
    bool NoteStartFailure(const C_StringU& why);
    // Called when the connection to the server is lost. Returns true if this has ended a replay, as there is no user
    // then who could be asked how to go on.
    bool EndReplayWithoutServer();
    // True if a tool alone controls the client. A light replay is attended, as the user continues after it.
    bool IsUnattended() const;
    // The command line of the recorded application, which is exported with the steps.
    void SetCommandLine(const C_StringU& text) { mCommandLine = text; }
    // Called when the tool's command arrives before the application has started, so that its first forms already use
    // the date of the recording.
    void SetReplayAhead(const C_StringU& action, const StepLists& steps);
    // Steps to replay as soon as the application has started. The user continues from there.
    void SetLightSteps(StepLists steps) { mLightSteps = std::move(steps); }
    StepLists TakeLightSteps() { return std::exchange(mLightSteps, {}); }

    // --- Notifications from the connection ---

    void NoteInputIdle() { mDataShots = std::max(mDataShots, DataShots::Expected); } // the server waits for input
    bool CheckDataShotsEnabled();
    void RecordDataShot(bool isReplay);
    void StoreDataShot(const C_StringA& bytes);
    // Ends the step, unless something such as an open menu holds it. In that case the step ends when it is released.
    void CompleteRecordedStep(bool force = false);
    bool AwaitsStepEnd() const { return HasEvents() || mPhase == Phase::Repeating; }
    // Returns the menu item that the replayed step chooses, as its captions in Base64, or an empty text.
    C_StringA GetRecordedMenuChoice() const;
    // Ends the open step and the session.
    void EndRecording();
    void Hold(StepHold reason) override { mHoldMask |= static_cast<uint32_t>(reason); }
    void Release(StepHold reason) override;
    void ForgetHold(StepHold reason) override { mHoldMask &= ~static_cast<uint32_t>(reason); }
    bool IsCompleting() const { return mPhase == Phase::Completing; }
    void ResetStepState();

    // --- Parallel processes ---

    void OnForwardedReplayAction(const C_StringU& action, const StepLists& steps);
    void OnRecorderActionFromProcess(int32_t process)
    {
        if (process == mAwaitedProcess)
            mAwaitedProcess = kNone;
    }
    void OnStepRecordFromProcess(const S_QTDStepRecord& step);
    void OnErrorLinesFromProcess(const C_StringList& lines);

    int32_t GetRecordedId(Element element) const override;
    C_StringA DescribeChanges(const C_Client__PanelBase& container) const override;

protected:
    void BeginEventBlock() override;
    void CompleteStep() override { CompleteRecordedStep(); }
    bool IsFull() const override;
    bool IsReplayingOtherThanFocus() const override;
    bool IsStepWithServer() const override;
    C_StringU ProtectValue(const C_StringU& value) const override;

private:
    static constexpr int32_t kNone = -1;
    static constexpr size_t kLightLimit = 1000; // steps

    int32_t GetProcess() const;
    void BeginNextStep();
    void CompleteDeferredStep();
    void StoreCompletedStep(const C_StringU& sessionXml, bool isRepeated);
    void SendRecorderAction(const C_StringU& name, const C_StringU& value, const StepLists& lists = {});
    void ReportReplayError(int32_t code, const C_StringA& path, const char* format, ...)
        __attribute__((format(printf, 4, 5)));
    void ExportSession(const StepLists& lists) const;

    // Replay
    void ReplayInProcess(int32_t process, const C_StringU& action, const StepLists& steps);
    void ReplaySteps(const StepLists& steps);
    bool WaitForDataShot(int32_t process);
    void ReplayOneStep();
    void StartReplayStep();
    void ReplayStep();
    void ReplayEvents();
    bool ExecutePendingEvents();
    bool ExecuteEvent(C_Client__qTDEvent& event, const C_QTDPackage& package);
    bool Repeat(C_Client__qTDEvent& event, const C_QTDPackage& package, C_Client__Element& target);
    bool IsDropped(const C_Client__qTDEvent& event, const C_QTDPackage& package, const C_Client__Element& target) const;
    void DropValue(C_Client__Element& target, const S_ShortcutEntry& entry);
    void DoWithinStep(const std::function<void()>& action);
    void AwaitAnswer();
    void ReportDamage(const C_StringA& path);
    void ReportMissingTarget(const C_Client__qTDEvent& event);
    void RecordMissingTarget();
    bool HadFocusBefore(const C_Client__qTDEvent& event, const C_QTDPackage& package) const;
    bool WaitForEvent(const C_Client__qTDEvent& event);
    C_Client__Element* FindEventTarget(C_Client__qTDEvent& event, const C_QTDPackage& package, bool& isAllowed);
    bool CheckModalDialog(const C_Client__qTDEvent& event, const C_Client__Element* target, bool isFirst);
    bool CheckReplayStepTime();
    bool CheckRuntime();
    void SetDataShotArrived(bool hasArrived);
    void SetGlassPanels(bool shown);
    void PointAtLastElement() const;
    void HandleInternalEvent();
    void PrepareReplayXml();
    void SendClosingEvent();
    void Fail();
    bool IsOver() const;
    bool IsStepMissing() const;

    C_Client__Communicator& mCommunicator;
    I_RecordedClient& mClient;
    std::vector<std::optional<S_QTDStepRecord>> mSteps; // empty for a step that is still open
    int32_t mSlot = kNone;
    int32_t mFirstBuffer = -1; // the buffer with the first event of the step
    C_StringA mDataShot;
    C_StringList mErrorLines;
    C_StringU mStartFailure;
    uint32_t mHoldMask = 0;
    uint32_t mRecordedTime = 0; // seconds since 1970

    // The step being replayed
    struct S_Replay
    {
        C_StringA package;
        C_StringA sessionXml;
        C_StringA modification;
    };
    S_Replay mReplay;
    std::optional<C_QTDPackage> mPackage;
    C_QTDTargets mTargets{GetController()};
    const C_Client__qTDEvent* mCurrentEvent = nullptr;
    S_ReplayedPointer mReplayedPointer;
    StepLists mLightSteps;
    C_StringU mCommandLine;              // the command line of the recorded application
    C_StringU mCommandLineEdit;          // replaces single values of the command line
    uint32_t mReplayStart = 0;           // ms
    std::optional<uint32_t> mRuntimeEnd; // when the end was first noticed, in ms
    int32_t mAwaitedProcess = kNone;     // the process that is replaying a step now
    // Keep the user from clicking into forms during a replay.
    std::map<HWND, std::unique_ptr<C_Gui__qTDGlassPanel>> mGlassPanels;

    // The state of the current step: open for events, being replayed, or being completed with the state of the forms.
    enum class Phase { Open, Repeating, Completing } mPhase = Phase::Open;
    // Data shots come from the server. After the first one they are enabled. One that arrives unasked may be a step of
    // its own.
    enum class DataShots { None, Expected, Enabled, Arrived } mDataShots = DataShots::None;
    bool mbCompletionDeferred = false; // until everything that holds the step is released
    bool mbClosingEventAllowed = false;
    bool mbContinueOnMissing = false;
    bool mbMultiStep = false;
};

// --- The state of the recorder ---------------------------------------------------------------------------------------

bool QTDIsReplayFinished();
bool QTDIsStandaloneRecording();
bool QTDIsRecordEachCandidate(const C_StringU& commandLine);
C_StringU AnswerConnectorRequest();

} // namespace client
