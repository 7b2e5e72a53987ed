#include "control/connection_frame.h"

#include "control/breakdown_dialog.h"
#include "control/chat_messages.h"
#include "control/processes/process_calls.h"

#include "base/fatal.h"
#include "base/process/message_box.h"
#include "comm/commands.h"
#include "comm/socket_transport.h"
#include "comm/web_chat.h"
#include "forms/hosted_tab.h"
#include "forms/user_tools.h"
#include "forms/windows/close_wish.h"
#include "forms/windows/form_base.h"
#include "resources/texts/connection.h"
#include "testlink/element_spy.h"

#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/window/presses.h"

namespace client {

// --- Start ----------------------------------------------------------------------------------------------------------

I_MainFrame2::~I_MainFrame2()
{
    if (mNotifications)
        mNotifications->SetEnded();
}

I_MainFrame2::Opening I_MainFrame2::OpenConnection(HWND controlWindow, C_EventSocket* accepted)
{
    mController = std::make_unique<C_DeskFrontController>(this, m_hWnd);
    C_DeskFrontController& controller = *mController;
    controller.SetControlWindow(controlWindow);
    controller.GetStartParameters() = GetStartParameters();
    SetCommunicator(&controller);
    controller.GetProcessCalls().ListenTo(mNotifications);
    if (controller.GetMPFId() == 0)
        AddExportParameter(controller.GetStartParameters());
    mRecording = C_TestRecording::Create(controller, *this);

    std::unique_ptr<C_SocketTransport> transport;
    if (accepted) {
        transport = std::make_unique<C_SocketTransport>(controller, controller, controller.GetStartParameters());
        transport->GetSocket().TakeConnection(*accepted);
    }
    controller.BeginWait();
    if (!controller.C_Client__Communicator::Connect(std::move(transport))) {
        controller.EndWait();
        controller.ReportStartFailures();
        return Opening::NobodyThere;
    }
    controller.RunAnswerLoop();
    if (controller.GetFeState() != C_Client__ComController::kConnected)
        return Opening::Failed;
    if (controller.GetStartParameters().startupUiSpy && !C_UISpyWnd::IsOn())
        g_UserTools.toggleUISpyWindow();
    if (mRecording)
        mRecording->OnApplicationStarted();
    return Opening::Stands;
}

void I_MainFrame2::OnStartDone()
{
    mNotifications->Change([](auto& standing) { standing.hasStarted = true; });
}

// --- End ------------------------------------------------------------------------------------------------------------

void I_MainFrame2::RequestCloseOfForms()
{
    constexpr DWORD kGrace = 250;
    const bool isHeard = mController->IsConnected() && !mController->mbCOMCloseReceived;
    C_Buffer* buffer = isHeard ? mController->GetComBufferWhenFree() : nullptr;
    if (!buffer || mController->GetForms().GetCount() == 0)
        return;
    for (const C_Client__Form* form : mController->GetForms()) {
        form->WriteEventHead(*buffer, COM_RequestCloseDialog);
        if (mController->GetProtocolVersion() >= since::kCloseReasons)
            buffer->WriteInt32(0);
    }
    if (HasWindow() && !IsOffline()) {
        mController->SendLastEvents();
        Sleep(kGrace);
    }
}

void I_MainFrame2::Close()
{
    if (!mController)
        return;
    if (mRecording) {
        mController->GetProcessCalls().ProcessLastMessages(); // takes the last messages of processes that have ended
        mRecording->GetRecorder().EndRecording();
    }
    RequestCloseOfForms();
    SetClosing(true);
    SetCommunicator(nullptr);
    mRecording.reset();
    mController.reset();
    ResetTables();
}

// The number of breakdowns that this thread is handling. They can be nested: while the user has a menu or dialog open,
// an earlier one stays on the stack although it is over.
static thread_local int32_t tBreakdowns = 0;

bool I_MainFrame2::IsAtWork() const
{
    return tBreakdowns > 0 ||
           (mController && (mController->IsWaiting() || mController->GetPopupMenu().IsPopupMenuOpen() ||
                            mController->GetRules().mPhase == SendPhase::Handling)); // a command is being carried out
}

// --- Breakdown ------------------------------------------------------------------------------------------------------

void I_MainFrame2::OnConnectionBreakdown()
{
    if (!mController || mController->GetFeState() != C_Client__ComController::kBroken)
        return;
    if (!mController->mbCOMCloseReceived)
        mController->SetFeState(C_Client__ComController::kHttpError);
    DoConnectionBreakdown();
}

// Without a server, nobody closes a modal form, and the user may want to copy from the forms behind it.
static void ReleaseForms(const C_DeskFrontController& controller)
{
    for (C_Client__Form* form : controller.GetForms())
        static_cast<C_Fe_FormBase*>(form)->SetModalRegistration(false, false);
}

void I_MainFrame2::DoConnectionBreakdown()
{
    if (mController->GetStartParameters().debug) {
        EnterOfflineMode();
        ReleaseForms(*mController);
        mController->RedrawAllForms();
        return;
    }
    if (mRecording && mRecording->GetRecorder().EndReplayWithoutServer()) {
        EnterOfflineMode();
        OnCloseMessage();
        return;
    }
    mController->PumpFramePaint();
    SetClientName(u"DoConnectionBreakdown");
    mController->GetWaitTip().Hide(); // the dialog tells more
    C_RestartOfflineDlg dialog(*mController, GetDialogOwner());
    SetBreakdownDialog(&dialog); // also prevents heartbeats until the breakdown is handled
    ++tBreakdowns;
    dialog.WaitThen([&] {
        const HWND active = platform::GetActiveWindow();
        if (dialog.MustAsk()) {
            // The other processes continue; their windows are hidden only while the question is shown.
            mController->GetProcessCalls().FailCallers();
            HideMPFFrames();
            dialog.DoModal();
            ShowMPFFrames();
        }
        ClearClientName();
        if (mController) {
            if (IsWindow(active))
                platform::SetActiveWindow(active);
            bool serverGone = false;
            if (dialog.IsReconnectRequested() && !IsClosing() && !mController->Reconnect(serverGone))
                AfterFailedReconnect(serverGone);
            if (IsOffline()) {
                ReleaseForms(*mController);
                mController->NotifyAll(true);
                mController->RedrawAllForms();
            }
        }
        SetBreakdownDialog(nullptr);
    });
    --tBreakdowns;
}

void I_MainFrame2::AfterFailedReconnect(bool serverGone)
{
    if (IsClosing())
        return;
    if (serverGone)
        OnServerGone();
    else
        mController->SetFeState(C_Client__ComController::kBroken); // leads to the next breakdown, which asks the user
    mController->RedrawAllForms();
}

// --- Messages -------------------------------------------------------------------------------------------------------

// Some containers are open only while the user works in them. When the user clicks elsewhere, the server is asked to
// hide them.
void I_MainFrame2::LeaveContainer(HWND pressed)
{
    constexpr uint32_t kHidesWhenLeft = 0x20;
    C_Client__Element* element = mController->GetFocusedElement();
    while (element && !element->HasStyle(kHidesWhenLeft))
        element = element->GetParentElement();
    if (!element || element == element->GetForm() || mController->GetProtocolVersion() < since::kHiddenElements ||
        IsInside(pressed, *element) || !FindElementAround(pressed))
        return;
    element->GetForm()->CommitFocusedValue();
    element->BeginEventWhenFree(COM_RequestHideElement);
}

bool I_MainFrame2::FilterMessage(MSG& message)
{
    if (message.message == WM_MOUSEMOVE && C_UISpyWnd::IsOn())
        C_UISpyWnd::ShowForWindow(message.hwnd);
    const bool isPress = IsPress(message.message);
    if (mController && (isPress || message.message == WM_KEYDOWN))
        mController->OnInput(message);
    if (mController && message.message == WM_KEYDOWN)
        mController->SetLastKeyTime(message.time);
    if (mController && isPress)
        LeaveContainer(message.hwnd);
    if (mController && (ModalDialog() || OpenMenu()))
        mController->GetProcessCalls().OnUserAsked();
    if (isPress || message.message == WM_KEYDOWN || message.message == WM_MOUSEMOVE)
        KeepTicking();
    // While a menu is open it gets all keys, although they are addressed to the window with the focus.
    const bool isKey = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
    return !(isKey && OpenMenu()) && WalkPreTranslateTree(0, &message);
}

// Deletes closed forms when none of their handlers can still be running.
void I_MainFrame2::Housekeep()
{
    constexpr uint32_t kPeriod = 1000;
    const uint32_t now = GetTickCount();
    if (!mController || now - mLastHousekeeping < kPeriod || mController->IsWaiting() ||
        mController->IsDragDropPending())
        return;
    mLastHousekeeping = now;
    mController->OnHousekeepingTick(true);
    OnHousekeeping();
}

// An element sends its value when it loses the focus. When the focus goes to another process, the element of the former
// one is told here.
void I_MainFrame2::OnElementFocused(int32_t elementId)
{
    bool isHost = false; // the element shows the form of a process, which reports its own focus
    ForEachMPFProcess([&](const C_MPFProcess& process) { isHost |= process.GetHostElement() == elementId; });
    if (isHost && mController && mController->GetMPFId() == 0)
        return;
    const S_FocusPlace former = mController ? NoteFocus({mController->GetMPFId(), elementId}) : S_FocusPlace{};
    if (const auto connection = former.mpfId == -1 ? nullptr : FindConnection(former.mpfId))
        connection->Post({.kind = S_MPFNotification::kCommitElement, .value = former.elementId});
    // The main process must know in which of its panels the user is, as he comes back to that one.
    if (const auto main = former.mpfId > 0 && mController->GetMPFId() != 0 ? FindConnection(0) : nullptr)
        main->Post({.kind = S_MPFNotification::kCommitElement, .value = -1});
}

// --- Other connections ----------------------------------------------------------------------------------------------

bool I_MainFrame2::ShowMPFProcess(int32_t mpfId, HWND panel, int32_t elementId, COLORREF background)
{
    const auto process = FindMPFProcess(mpfId);
    if (!process || process->HasEnded() || mpfId == mController->GetMPFId())
        return false;
    process->SetHostWindow(panel, elementId, background);
    return true;
}

bool I_MainFrame2::DetachMPFProcess(int32_t mpfId, int32_t elementId)
{
    if (mpfId == 0)
        return true;
    const auto process = FindMPFProcess(mpfId);
    if (!process || process->HasEnded() || (elementId != 0 && elementId != process->GetHostElement()))
        return false;
    process->SetHostWindow(0, 0, 0);
    return true;
}

void I_MainFrame2::FindMPFElement(const C_StringA& processName, int32_t elementId, int32_t formId)
{
    if (const auto connection = FindConnectionByName(processName))
        connection->Post({.kind = S_MPFNotification::kFindElement,
                          .process = mController->GetMPFId(),
                          .value = elementId,
                          .exchange = static_cast<uint32_t>(formId)});
}

LRESULT I_MainFrame2::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (LRESULT result = 0; HandleBmpMenuMessage(message, wParam, lParam, result))
        return result;
    switch (message) {
    case kShowContextMenuMessage: return C_Client__ContextMenu::ShowPendingContextMenu();
    case kSendBufferMessage: DoSendComBuffer(); return 1;
    case kTabLeavesMessage:
        if (auto* form = mController ? static_cast<C_Fe_FormBase*>(mController->GetCurrentForm()) : nullptr)
            form->SetActiveForm();
        return 1;
    case kDragFinishedMessage:
        if (mController)
            mController->GetDragDropController().CompleteDragExchange(static_cast<int32_t>(wParam));
        return 1;
    case kBreakdownMessage: OnConnectionBreakdown(); return 1;
    case kCloseWishMessage:
        if (mController)
            mController->OnCloseWish(static_cast<HWND>(wParam));
        return 1;
    case kNotificationMessage:
        if (mController)
            mController->GetProcessCalls().ProcessMPFEvents();
        return 1;
    case kConnectionFailedMessage: return 1;
    case kChatMessage:
        if (mController)
            DeliverChatMessages(*mController);
        return 1;
    case WM_TIMER:
        if (wParam == C_RestartOfflineDlg::kOverdueTimer && GetBreakdownDialog())
            static_cast<C_RestartOfflineDlg*>(GetBreakdownDialog())->OnWaitOverdue();
        IMF_OnTimer(static_cast<ULONG_PTR>(wParam));
        Housekeep();
        return 0;
    case WM_CLOSE: OnCloseMessage(); return 0;
    default: return CWnd::WindowProc(message, wParam, lParam);
    }
}

} // namespace client
