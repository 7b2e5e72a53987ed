// Connects the recorder, which records and replays the user's actions, to the connection and to the test tool that has
// started the client. Parallel processes have their own recorders, which send everything to that of the control; only
// that one talks to the tool.
#pragma once

#include "testlink/recorder.h"
#include "testlink/tool_link.h"

#include "base/process/message_box.h"

#include "platform/dialog/dialog.h"

namespace client {

class C_DeskFrontController;
class I_DeskFrontApp;
struct S_MPFNotification;
struct S_StartParameters;

class C_TestRecording final : private I_RecordedClient
{
public:
    C_TestRecording(C_DeskFrontController& controller, const I_DeskFrontApp& application);
    ~C_TestRecording() override;

    // Records for a tool, or for an export that a tool reads later, as the start parameters say. A parallel process
    // records when the control does. Null when nothing is recorded.
    static std::unique_ptr<C_TestRecording> Create(C_DeskFrontController& controller,
                                                   const I_DeskFrontApp& application);
    void OnApplicationStarted();
    C_QTDRecorder& GetRecorder() { return mRecorder; }

    // The recorder of a connection; null when there is none.
    static C_QTDRecorder* Of(const C_Client__Controller& controller);
    static void OnNotification(C_DeskFrontController& controller, const S_MPFNotification& notification);

private:
    // The functions that show messages and dialogs to the user.
    struct S_DialogHandlers
    {
        MessageHandler messages;
        platform::DialogHook dialogs;
    };

    bool Connect(const C_StringU& toolPath); // false when there is no such tool
    void RecordForExport();
    void OnToolAction(const S_RecorderAction& action);
    void Replay(const S_RecorderAction& action);
    void SetAttended(bool isAttended);

    // I_RecordedClient
    void PumpMessages(int32_t milliseconds) override;
    C_StringU BuildSessionXml(bool full, bool withInformation) override;
    bool AnswerDialog(int32_t value) override;
    void ExpireTimer(int32_t id, const C_StringU& name, int32_t data) override;
    HWND GetDialog() const override;
    bool IsExportWanted() const override;
    bool HasRuntimeEnded() const override;
    bool ForwardReplay(int32_t process, const C_StringU& action, const StepLists& steps) override;
    bool IsProcessThere(int32_t process) const override;
    void SetDataShotArrived(bool hasArrived) override;
    bool HasDataShotArrived(int32_t process) const override;
    void SendStep(const S_QTDStepRecord& step) override;
    void SendAction(const C_StringU& name, const C_StringU& value, const StepLists& lists) override;
    void SendErrorLines(const C_StringList& lines) override;

    C_DeskFrontController& mController;
    const I_DeskFrontApp& mApplication;
    C_QTDRecorder mRecorder;
    C_ToolLink mLink;
    std::optional<S_DialogHandlers> mFormerHandlers; // set while a replay runs without a user
    bool mbStarted = false;                          // the application has started
    std::optional<S_RecorderAction> mFirstReplay;    // waits until the application has started
};

// Adds the parameter for an export when the user's settings ask for one of every session. The server gets it with the
// other parameters.
void AddExportParameter(S_StartParameters& start);

} // namespace client
