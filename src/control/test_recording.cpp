#include "control/test_recording.h"

#include "control/controller.h"

#include "comm/message_slice.h"

namespace client {

C_TestRecording::C_TestRecording(C_DeskFrontController& controller)
    : mController(controller)
    , mRecorder(controller, controller, *this)
{
}

C_TestRecording::~C_TestRecording() = default;

bool C_TestRecording::Connect(const C_StringU& toolPath)
{
    GetRecorderShare().state = RecorderState::E_qTDOff; // whatever a former connection left
    return mLink.Connect(toolPath, [this](const S_RecorderAction& action) { OnToolAction(action); });
}

C_QTDRecorder* C_TestRecording::Of(const C_Client__Controller& controller)
{
    return static_cast<C_QTDRecorder*>(controller.GetAttachedRecorder()); // nobody else attaches one
}

void C_TestRecording::OnToolAction(const S_RecorderAction& action)
{
    if (mRecorder.HandleRecorderAction(action.name, action.value))
        return;
    if (mbStarted)
        Replay(action);
    else
        mFirstReplay = action;
}

void C_TestRecording::OnApplicationStarted()
{
    mbStarted = true;
    if (const auto action = std::exchange(mFirstReplay, std::nullopt))
        Replay(*action);
}

void C_TestRecording::Replay(const S_RecorderAction& action)
{
    StepLists answer;
    for (const C_StringA& text : mRecorder.ExecuteReplayAction(0, action.name, action.lists))
        answer[0].Add(text.ToStringU());
    answer[1] = mRecorder.GetErrorLines();
    SendAction(u"IEP2QTD_ACTION", QTDIsReplayFinished() ? u"IEP2QTD_ReplayStepFailed" : u"IEP2QTD_EndReplaySession",
               answer);
}

// --- What the recorder asks for -------------------------------------------------------------------------------------

void C_TestRecording::PumpMessages(int32_t milliseconds)
{
    const DWORD start = platform::GetTickCount();
    do {
        PumpSlice(0, 0, 0, [](const MSG& message) {
            platform::TranslateMessage(&message);
            platform::DispatchMessage(&message);
        });
        platform::Sleep(1);
    } while (platform::GetTickCount() - start < static_cast<DWORD>(milliseconds));
}

C_StringU C_TestRecording::BuildSessionXml(bool full, bool withInformation)
{
    return mController.BuildSessionXml(full, withInformation);
}

bool C_TestRecording::AnswerDialog(int32_t value)
{
    return mController.EndMessageBox(value);
}

bool C_TestRecording::ChooseMenuItem(const C_StringA& path)
{
    return mController.ChooseInPopupMenu(path);
}

bool C_TestRecording::IsExportWanted() const
{
    return mController.GetStartParameters().arguments.IsSwitchOn(u"TrialDepotExport");
}

void C_TestRecording::SendAction(const C_StringU& name, const C_StringU& value, const StepLists& lists)
{
    mLink.Send({name, value, lists});
}

// --- Parallel processes ---------------------------------------------------------------------------------------------

bool C_TestRecording::ForwardReplay(int32_t, const C_StringU&, const StepLists&)
{
    return false;
}

bool C_TestRecording::HasDataShotArrived(int32_t) const
{
    return true;
}

void C_TestRecording::SendStep(const S_QTDStepRecord& step)
{
    mRecorder.OnStepRecordFromProcess(step);
}

void C_TestRecording::SendErrorLines(const C_StringList& lines)
{
    mRecorder.OnErrorLinesFromProcess(lines);
}

} // namespace client
