// One connection: the communicator and what elements know of it, joined with the parts that only this connection has.
// It runs the loop that carries out what the server sends, and lives on the user-interface thread that connected.
#pragma once

#include "control/pending_view.h"
#include "control/popup_menu.h"
#include "control/processes/process_calls.h"
#include "control/traffic_report.h"
#include "control/wait_tip.h"

#include "comm/communicator.h"
#include "embedding/activex_controller.h"
#include "forms/controller.h"
#include "forms/server_command.h"

#include "services/drag_exchange.h"
#include "services/drag_source.h"
#include "services/open_files.h"

namespace client {

class C_DeskFrontController : public C_Client__Communicator, public C_Client__Controller
{
public:
    C_DeskFrontController(I_MainFrame* frame, HWND parentWindow);
    ~C_DeskFrontController() override;

    // --- Parts ---

    C_ActivexController& GetActivexController() override { return mObjects; }
    C_DragDropController& GetDragDropController() override { return mDragDrop; }
    S_ClipboardReadCache& GetClipboardReadCache() { return mClipboardReadCache; }
    C_OpenFiles& GetOpenFiles() { return mOpenFiles; }
    C_ProcessCalls& GetProcessCalls() { return mProcessCalls; }
    C_Fe__PopupContextMenu& GetPopupMenu() { return mPopupMenu; }
    C_WaitTip& GetWaitTip() { return mWaitTip; }
    S_PendingView& GetPendingView() { return mPendingView; }
    using C_Connection::GetMainFrame;

    // --- For commands and the frame ---

    // Called again and again while the client itself works for the server. When the work takes long, the user sees
    // `text`. False when the result is not wanted any more.
    bool ContinueWorking(const C_StringU& text);
    // The user wants to close the window of a form. If the server does not answer, he is asked whether to end the
    // program.
    void OnCloseWish(HWND form);
    // Closes all forms, message boxes and error dialogs of the connection.
    void CloseWindows();
    void UpdateArrow(); // shows by the mouse pointer that a debugger, a recording or a profiler is active
    bool SendTimerEvent(int32_t id, const C_StringU& name, int32_t data); // false: cannot be sent now
    void SetLastKeyTime(uint32_t time) { mLastKeyTime = time; }

    // --- What the communicator asks for ---

    bool WaitForAndHandleServerCommand(bool waitForNotOOB, bool& uiChanged, bool& recordStep,
                                       bool showWaitStatus) override;
    void WaitWithMessagePump(bool uiChanged, bool recordStep) override;
    // Called again and again while the client waits for a package. False ends the wait.
    bool ContinueWaiting(long eventKind, uint32_t elapsedMilliseconds) override;
    void ShowBusyBars() override;
    bool IsSpecialDialogShown() const override { return GetOpenDialogs().IsSpecialDialogShown(); }
    bool IsDragDropPending() const override { return mDragDrop.IsDragDropPending(); }
    bool AwaitsDragStep() const override { return mDragDrop.mDragDropState == C_DragDropController::kWaitingForData; }
    void StartDelayedDrag() override { C_DelayedRenderDrag::StartPendingDrag(); }
    bool Reconnect(bool& giveUp) override;
    void SetOnBreakpoint(bool onBreakpoint) override;
    void OnServerTimer(int32_t id, const C_StringU& name, const S_TimerMemory& memory) override;
    void WriteFPCCacheData(C_Buffer& buffer) override;
    void WriteGeometryReports(C_Buffer& buffer) override { WriteGeometryReportsOf(buffer); }
    void RedrawAllForms() override;
    void OnHousekeepingTick(bool full) override;
    void OnFrameTick() override;
    bool NeedsFrameTick() const override { return mWaitTip.IsShown() || mProcessCalls.NeedsFrameTick(); }
    bool PollMPFProcessState() override { return mProcessCalls.PollMPFProcessState(); }
    bool IsReplaying() const override { return IsRecorderReplaying(); }
    bool IsRecorderBusy() const override;
    bool RecordStartFailure(const C_StringU& text) override;
    void ReportStartFailures() override;

private:
    struct S_LoopState;
    bool ReceiveNext(S_LoopState& state, bool* isAbandoned);
    int32_t ReceiveForLoop(S_LoopState& state);
    void RunRecords(S_LoopState& state);
    void RunCommand(S_LoopState& state, uint16_t code);
    bool PumpInLongWait();
    void OfferToEnd(HWND form);
    void ShowCaptionStrips(bool shown); // of forms without a frame
    void LayoutMarkedForms();

    C_ActivexController mObjects{*this};
    C_DragDropController mDragDrop{*this, *this};
    S_ClipboardReadCache mClipboardReadCache;
    C_OpenFiles mOpenFiles;
    C_Fe__PopupContextMenu mPopupMenu;
    C_WaitTip mWaitTip{*this};
    S_PendingView mPendingView;
    C_TrafficReport mTrafficReport;
    C_StringU mWork;           // what the client itself is doing, when the user does not wait for the server
    HWND mUnansweredClose = 0; // a form that the user closed; the server has not heard or not answered yet
    uint32_t mLastKeyTime;
    int32_t mLastKeyStateHash = -1;
    C_ProcessCalls mProcessCalls{*this}; // destroyed first
};

// Handlers of commands get only the interface that elements use; this is the whole connection.
inline C_DeskFrontController& ControllerOf(C_ServerCommand& command)
{
    return static_cast<C_DeskFrontController&>(command.controller);
}

// Registers the commands and elements of all folders; called before the first connection.
void RegisterAll();

} // namespace client
