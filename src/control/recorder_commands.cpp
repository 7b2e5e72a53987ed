// Commands for a test recorder: the server's data after a step, and the notice that the server waits for the user.

#include "control/command_tables.h"
#include "control/controller.h"
#include "control/test_recording.h"

#include "comm/commands.h"

namespace client {

namespace {

C_QTDRecorder* RecorderOf(C_ServerCommand& command)
{
    return C_TestRecording::Of(command.controller);
}

void TakeDataShot(C_ServerCommand& command)
{
    C_StringA bytes;
    command.reader.ReadBlobA(bytes);
    C_QTDRecorder* recorder = RecorderOf(command);
    if (!recorder)
        return;
    const bool announcesItself = command.code == COM_TD_DataShotData_DF || command.code == COM_OOB_TD_DataShotData_DF;
    if (announcesItself && !recorder->CheckDataShotsEnabled())
        return;
    recorder->StoreDataShot(bytes);
    if (announcesItself)
        recorder->RecordDataShot(true); // a step that the server began without an action of the user
}

void AnswerDataShot(C_ServerCommand& command)
{
    TakeDataShot(command);
    command.Answer(1);
}

void AnswerRecording(C_ServerCommand& command)
{
    C_Buffer answer;
    if (const C_QTDRecorder* recorder = RecorderOf(command))
        recorder->WriteResultListsAnswer(answer);
    command.Answer(answer);
}

void OnInputIdle(C_ServerCommand& command)
{
    if (const int32_t mpfId = ControllerOf(command).GetMPFId()) {
        constexpr char kText[] = "MPF Process %d received InputIdle Event.\n";
        WriteHtmlTraceRow(mpfId, 0, kInputIdleRow, kText, mpfId);
        WriteHtmlRequestRow(mpfId, kText, mpfId);
    }
    if (C_QTDRecorder* recorder = RecorderOf(command))
        recorder->NoteInputIdle();
}

using E = S_CommandEntry;
constexpr uint32_t kStepFlags = E::kChangesUi | E::kCompletesStep;

constexpr E kRecorderCommands[] = {
    {COM_TD_DataShotData, E::kSide, TakeDataShot, kStepFlags},
    {COM_TD_DataShotData_DF, E::kSide, TakeDataShot, kStepFlags},
    {COM_OOB_TD_DataShotData, E::kRequest, AnswerDataShot, kStepFlags},
    {COM_OOB_TD_DataShotData_DF, E::kRequest, AnswerDataShot, kStepFlags},
    {COM_OOB_TD_GetTrialDepotData, E::kRequest, AnswerRecording},
    {COM_InputIdle, E::kOrder, OnInputIdle, E::kChangesUi},
};

} // namespace

std::span<const S_CommandEntry> GetRecorderCommands()
{
    return kRecorderCommands;
}

} // namespace client
