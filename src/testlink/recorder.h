// The test recorder of a connection: it collects steps, closes each with a picture of all forms in XML, and does
// recorded steps again. A test tool steers it (tool_link.h); the texts between the two are those of that tool.
//
// A step is what one action of the person led to. It begins with the first event that an element reports, and ends when
// the server, which hears of the event, has answered with its own view of the data: a data shot.
#pragma once

#include "testlink/targets.h"

#include "base/text/string_list.h"
#include "comm/communicator.h"
#include "forms/event_recorder.h"
#include "forms/recorded_elements.h"

#include <memory>
#include <optional>

namespace client {

class C_Gui__qTDGlassPanel;

struct S_QTDStepRecord
{
    int32_t process = 0; // 0 for the control, else the number of the parallel process
    int32_t sequence = -1;
    C_StringA session;  // VS: all forms, as zipped XML
    C_StringA dataShot; // DS: what the server said, as zipped XML
    C_StringA events;   // ES: the step package
};

// The texts of recorded steps, one entry a step: events, session and modification, or the three results.
using StepLists = std::array<C_StringList, 3>;

// What the recorder needs of the client that it is attached to.
class I_RecordedClient
{
public:
    virtual ~I_RecordedClient() = default;
    // Windows' messages and the traffic with the server, for so many milliseconds at most.
    virtual void PumpMessages(int32_t milliseconds) = 0;
    // All forms and dialogs. Full: with place, colours and content of each element. With information: on the machine,
    // and on what the names mean.
    virtual C_StringU BuildSessionXml(bool full, bool withInformation) = 0;
    // The person's answer to a box or a menu of the server. False when there is none to answer.
    virtual bool AnswerDialog(int32_t value) = 0;
    virtual void ExpireTimer(int32_t id, const C_StringU& name, int32_t data) = 0; // of the server
    virtual HWND GetDialog() const = 0; // the box or the message of the server that is open; 0 without one
    virtual bool IsExportWanted() const = 0;
    virtual bool HasRuntimeEnded() const = 0; // of a server that the client started itself

    // --- Other processes ---

    // Does the step there, and says so at its end. False when there is no such process.
    virtual bool ForwardReplay(int32_t process, const C_StringU& action, const StepLists& steps) = 0;
    virtual bool IsProcessThere(int32_t process) const = 0;
    // Each process tells when its server has changed something by itself; whoever replays its steps waits for that.
    virtual void SetDataShotArrived(bool hasArrived) = 0;
    virtual bool HasDataShotArrived(int32_t process) const = 0;
    // To the recorder of the control's own process, or to the test tool from there.
    virtual void SendStep(const S_QTDStepRecord& step) = 0;
    virtual void SendAction(const C_StringU& name, const C_StringU& value, const StepLists& lists) = 0;
    virtual void SendErrorLines(const C_StringList& lines) = 0;
};

class C_QTDRecorder final : public C_EventRecorder, public I_RecordedElements
{
public:
    C_QTDRecorder(C_Client__Controller& controller, C_Client__Communicator& communicator, I_RecordedClient& client);
    ~C_QTDRecorder() override;

    // --- The test tool's words ---

    bool HandleRecorderAction(const C_StringU& name, const C_StringU& value);
    void EndSession();
    // One step, or all of them. The answer is the session's result: empty when the steps make no sense.
    C_StringListA ExecuteReplayAction(int32_t process, const C_StringU& action, const StepLists& steps);
    C_StringListA BuildSessionResult(); // and forgets the steps
    StepLists BuildResultLists() const;
    void WriteResultListsAnswer(C_Buffer& answer) const; // without the first step
    const C_StringList& GetErrorLines() const { return mErrorLines; }
    void ReportConnectFailed();
    void ReportInterpreterStartFailure(const C_StringU& why);
    // Why there is no connection yet; the tool hears of it when none comes. False: the person has to be told.
    bool NoteStartFailure(const C_StringU& why);
    // The server went away. True: that was the end of a replay, and nobody is there to say how to go on.
    bool EndReplayWithoutServer();
    // By a tool alone. In a light replay the person waits for his turn.
    bool IsUnattended() const;
    // Of the application that is recorded; exported with it.
    void SetCommandLine(const C_StringU& text) { mCommandLine = text; }
    // The tool's word comes before the application stands, whose forms begin with the day of the recording.
    void SetReplayAhead(const C_StringU& action, const StepLists& steps);
    // Done again as soon as the application stands; the person goes on from there.
    void SetLightSteps(StepLists steps) { mLightSteps = std::move(steps); }
    StepLists TakeLightSteps() { return std::exchange(mLightSteps, {}); }

    // --- What the connection tells ---

    void NoteInputIdle() { mDataShots = std::max(mDataShots, DataShots::Expected); } // the server waits for the person
    bool CheckDataShotsEnabled();
    void RecordDataShot(bool isReplay);
    void StoreDataShot(const C_StringA& bytes);
    // The step is closed unless something holds it open, a menu for example; then it is closed when that lets go.
    void CompleteRecordedStep(bool force = false);
    bool AwaitsStepEnd() const { return HasEvents() || mPhase == Phase::Repeating; }
    // The menu item that the replayed step chooses, by its captions in Base64; empty for none.
    C_StringA GetRecordedMenuChoice() const;
    // Closes what is open; nothing more comes from here.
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
    bool IsDropped(const C_Client__qTDEvent& event, const C_QTDPackage& package, const C_Client__Element& target) const;
    void DropValue(C_Client__Element& target, const S_ShortcutEntry& entry);
    template <class Do> void DoWithinStep(Do action);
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
    std::vector<std::optional<S_QTDStepRecord>> mSteps; // none: the place of a step that is still open
    int32_t mSlot = kNone;
    int32_t mFirstBuffer = -1; // in which the step's first event went to the server
    C_StringA mDataShot;
    C_StringList mErrorLines;
    C_StringU mStartFailure;
    uint32_t mHoldMask = 0;
    uint32_t mRecordedTime = 0; // seconds since 1970

    // The step that is done again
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
    C_StringU mCommandLine;                                             // of the recorded application
    C_StringU mCommandLineEdit;                                         // replaces single values of it
    uint32_t mReplayStart = 0;                                          // ms
    std::optional<uint32_t> mRuntimeEnd;                                // ms, when it was first seen
    int32_t mAwaitedProcess = kNone;                                    // that does a step now
    std::map<HWND, std::unique_ptr<C_Gui__qTDGlassPanel>> mGlassPanels; // nobody clicks into a replay

    // What happens to the step: others do something, a replay does, or its picture is taken.
    enum class Phase { Open, Repeating, Completing } mPhase = Phase::Open;
    // From the server. The first one says that it takes part; one that comes by itself may be a step of its own.
    enum class DataShots { None, Expected, Enabled, Arrived } mDataShots = DataShots::None;
    bool mbCompletionDeferred = false; // until whatever holds the step lets go
    bool mbClosingEventAllowed = false;
    bool mbContinueOnMissing = false;
    bool mbMultiStep = false;
};

// --- Who is recorded ------------------------------------------------------------------------------------------------

bool QTDIsReplayFinished();
bool QTDIsStandaloneRecording();
bool QTDIsRecordEachCandidate(const C_StringU& commandLine);
C_StringU AnswerConnectorRequest();

} // namespace client
