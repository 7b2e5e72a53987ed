// Lets a test tool record and repeat what a person does in this client: joins the recorder to the connection, and both
// to the tool that started the client.
#pragma once

#include "testlink/recorder.h"
#include "testlink/tool_link.h"

namespace client {

class C_DeskFrontController;

class C_TestRecording final : private I_RecordedClient
{
public:
    explicit C_TestRecording(C_DeskFrontController& controller);
    ~C_TestRecording() override;

    bool Connect(const C_StringU& toolPath); // false when there is no such tool
    void OnApplicationStarted();
    C_QTDRecorder& GetRecorder() { return mRecorder; }

    // The recorder of a connection; null without one.
    static C_QTDRecorder* Of(const C_Client__Controller& controller);

private:
    void OnToolAction(const S_RecorderAction& action);
    void Replay(const S_RecorderAction& action);

    // I_RecordedClient
    void PumpMessages(int32_t milliseconds) override;
    C_StringU BuildSessionXml(bool full, bool withInformation) override;
    bool AnswerDialog(int32_t value) override;
    bool ChooseMenuItem(const C_StringA& path) override;
    bool IsExportWanted() const override;
    bool ForwardReplay(int32_t process, const C_StringU& action, const StepLists& steps) override;
    bool HasDataShotArrived(int32_t process) const override;
    void SendStep(const S_QTDStepRecord& step) override;
    void SendAction(const C_StringU& name, const C_StringU& value, const StepLists& lists) override;
    void SendErrorLines(const C_StringList& lines) override;

    C_DeskFrontController& mController;
    C_QTDRecorder mRecorder;
    C_ToolLink mLink;
    bool mbStarted = false;                       // the application
    std::optional<S_RecorderAction> mFirstReplay; // waits until the application stands
};

} // namespace client
