#include "control/main_frame.h"

#include "control/breakdown_dialog.h"
#include "control/chat_messages.h"

#include "base/fatal.h"
#include "base/voice.h"
#include "comm/socket_transport.h"
#include "comm/web_chat.h"
#include "diagnostics/process_end.h"
#include "forms/element_windows.h"
#include "forms/form.h"
#include "forms/windows/close_wish.h"
#include "graphics/cache/cache_folder.h"
#include "resources/texts.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/process.h"

namespace client {

C_OCXMainFrame::~C_OCXMainFrame()
{
    Close();
    if (m_hWnd)
        DestroyWindow();
}

bool C_OCXMainFrame::CreateFrame(HWND controlWindow)
{
    const DWORD style = controlWindow ? WS_CHILD : WS_POPUP;
    if (!CreateEx(0, nullptr, u"Quarn.DeskFront", style, 0, 0, 0, 0, controlWindow, controlWindow ? 1 : 0))
        return false;
    mControlWindow = controlWindow;
    C_GrafikCacheFolder::InitCacheDirectory([this](const C_StringU& line) { SetStatusText(line); });
    AttachWindow(m_hWnd, GetCurrentThreadId(), -1);
    return true;
}

// --- Start ----------------------------------------------------------------------------------------------------------

bool C_OCXMainFrame::StartByText()
{
    RegisterAll();
    GetStartParameters().Clear();
    ParseStartParameters(mStartText, GetStartParameters(), TextSource::Host);
    return StartClient();
}

bool C_OCXMainFrame::Connect(C_EventSocket* accepted)
{
    mController = std::make_unique<C_DeskFrontController>(this, m_hWnd);
    C_DeskFrontController& controller = *mController;
    controller.SetControlWindow(mControlWindow);
    controller.GetStartParameters() = GetStartParameters();
    SetCommunicator(&controller);

    std::unique_ptr<C_SocketTransport> transport;
    if (accepted) {
        transport = std::make_unique<C_SocketTransport>(controller, controller, controller.GetStartParameters());
        transport->GetSocket().TakeConnection(*accepted);
    }
    controller.BeginWait(false, true);
    if (!static_cast<C_Client__Communicator&>(controller).Connect(std::move(transport))) {
        controller.EndWait(false);
        PostMessage(kConnectFailedMessage);
        return false;
    }
    controller.RunAnswerLoop();
    if (platform::IsWindow(mControlWindow))
        platform::InvalidateRect(mControlWindow, nullptr, TRUE); // it told of the connection that was tried
    if (controller.GetFeState() == C_Client__ComController::kConnected)
        return true;
    if (IsClosing())
        return false;
    ShowStartFailure();
    PostMessage(kConnectFailedMessage);
    return false;
}

void C_OCXMainFrame::ShowStartFailure()
{
    C_DeskFrontController& controller = *mController;
    const S_StartParameters& start = controller.GetStartParameters();
    const bool isGerman = IsGermanSpoken(start);
    C_StringU text;
    text.Format(isGerman ? u"Kontaktierter Zielserver:    %s:%d\n\n" : u"Target destination server:    %s:%d\n\n",
                start.host.GetText(), start.port);
    if (start.rseVersion)
        text += isGerman ? u"Beim Start des Quarn.DeskFront wurde die Option \"-RSEVersion\" angegeben.\n\n"
                           u"Eventuell unterstützt der Server diese Option nicht. "
                           u"Ihr Quarn.DeskFront ist nicht in der Lage, dies automatisch zu ermitteln.\n\n"
                           u"Die originale Fehlermeldung lautet:\n\n"
                         : u"Quarn.DeskFront was started using option \"-RSEVersion\".\n\n"
                           u"Probably this option is not supported by your destination server.\n"
                           u"Original error message:\n\n";
    if (controller.miLastError) {
        text += C_StringU(SystemErrorText(static_cast<DWORD>(controller.miLastError)));
        text.AppendFormat(u"\n\nLastError = %d", controller.miLastError);
    } else {
        text += LoadText(kClosedByServer).Concat(LoadText(kBeforeAnyData));
    }
    if (!controller.mbCOMCloseReceived)
        controller.SetFeState(C_Client__ComController::kHttpError);
    ShowMessage(GetTopLevelParent()->m_hWnd, text,
                isGerman ? u"Fehler beim Start des Quarn.DeskFront" : u"Error starting Quarn.DeskFront", MB_ICONERROR);
}

// --- End ------------------------------------------------------------------------------------------------------------

void C_OCXMainFrame::RequestCloseOfForms()
{
    constexpr int32_t kCloseReason = 708; // from here on the record says why
    constexpr DWORD kGrace = 250;
    C_Buffer* buffer = mController->IsConnected() ? mController->GetComBuffer(false, -1) : nullptr;
    if (!buffer || mController->GetForms().GetCount() == 0)
        return;
    for (const C_Client__Form* form : mController->GetForms()) {
        buffer->WriteInt32(form->GetId());
        buffer->WriteInt32(0);
        buffer->WriteInt16(COM_RequestCloseDialog);
        if (mController->GetProtocolVersion() > kCloseReason)
            buffer->WriteInt32(0);
    }
    if (HasWindow() && !IsOffline()) {
        mController->SendLastWords();
        Sleep(kGrace);
    }
}

void C_OCXMainFrame::Close()
{
    if (!mController)
        return;
    RequestCloseOfForms();
    SetClosing(true);
    SetCommunicator(nullptr);
    mController.reset();
    ResetTables();
    SetClosing(false);
}

bool C_OCXMainFrame::IsAtWork() const
{
    return mController && (mController->IsWaiting() || mController->IsPopupMenuOpen() || GetBreakdownDialog());
}

void C_OCXMainFrame::Leave()
{
    SetClosing(true);
    mController->CloseWindows();
    DestroyWindow();
}

void C_OCXMainFrame::Terminate(int32_t exitCode, bool endProcess)
{
    if (endProcess)
        TerminateProcessNow(exitCode);
}

// --- Breakdown ------------------------------------------------------------------------------------------------------

void C_OCXMainFrame::OnConnectionBreakdown()
{
    if (!mController || mController->GetFeState() != C_Client__ComController::kBroken)
        return;
    if (!mController->mbCOMCloseReceived)
        mController->SetFeState(C_Client__ComController::kHttpError);
    DoConnectionBreakdown();
}

void C_OCXMainFrame::DoConnectionBreakdown()
{
    if (mController->GetStartParameters().debug) {
        EnterOfflineMode(true);
        mController->RedrawAllForms();
        return;
    }
    const HWND active = platform::GetActiveWindow();
    HideMPFFrames();
    mController->PumpFramePaint();
    SetClientName(u"DoConnectionBreakdown");
    // It stays in front of the window that it is about.
    C_RestartOfflineDlg dialog(*mController, GetTopLevelParent());
    SetBreakdownDialog(&dialog); // until everything is settled: nobody else speaks to the server meanwhile
    if (!dialog.PassesByWaiting())
        dialog.DoModal();
    ClearClientName();
    if (mController) {
        if (IsWindow(active))
            platform::SetActiveWindow(active);
        mController->HandOnKeyboard();
        bool serverGone = false;
        if (dialog.IsReconnectRequested() && !IsClosing() && !mController->Reconnect(serverGone))
            AfterFailedReconnect(serverGone);
        if (IsOffline()) {
            mController->NotifyAll(true);
            mController->RedrawAllForms();
        }
    }
    SetBreakdownDialog(nullptr);
}

void C_OCXMainFrame::AfterFailedReconnect(bool serverGone)
{
    if (IsClosing())
        return;
    if (serverGone) {
        if (!mController->mbCOMCloseReceived)
            mController->SetFeState(C_Client__ComController::kHttpError);
        EnterOfflineMode(false);
        ShowMessage(GetTopLevelParent()->m_hWnd, LoadText(kServerGone), u"Server shutdown", MB_ICONERROR);
    } else {
        mController->SetFeState(C_Client__ComController::kBroken); // asks again
    }
    mController->RedrawAllForms();
}

// --- Messages -------------------------------------------------------------------------------------------------------

namespace {

bool IsPress(UINT message)
{
    return message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_NCLBUTTONDOWN ||
           message == WM_NCRBUTTONDOWN;
}

bool IsInside(HWND window, const C_Client__Element& element)
{
    return window == element.GetHwnd() || IsChild(element.GetHwnd(), window);
}

// Lists and menus that belong to an element stand in windows of their own.
bool BelongsToForms(HWND window)
{
    while (window && !FindElementOfWindow(window))
        window = platform::GetParent(window);
    return window;
}

} // namespace

// Whoever clicks or tabs elsewhere keeps the focus there, whatever the server wished before.
void C_OCXMainFrame::ForgetPendingFocus(const MSG& message)
{
    S_PendingFocus& pending = mController->GetPendingFocus();
    const C_Client__Element* element = mController->FindElement(pending.elementId);
    if (message.message == WM_KEYDOWN ? message.wParam == VK_TAB : element && !IsInside(message.hwnd, *element))
        pending = {};
}

// Containers that open for as long as the user works in them are to hide when he clicks elsewhere; the server does
// that.
void C_OCXMainFrame::LeaveContainer(HWND pressed)
{
    constexpr uint32_t kHidesWhenLeft = 0x20;
    constexpr int32_t kLastWithoutHiding = 851;
    C_Client__Element* element = mController->GetFocusedElement();
    while (element && !element->HasStyle(kHidesWhenLeft))
        element = element->GetParentElement();
    if (!element || element == element->GetForm() || mController->GetProtocolVersion() <= kLastWithoutHiding ||
        IsInside(pressed, *element) || !BelongsToForms(pressed))
        return;
    element->GetForm()->CommitFocusedValue(true);
    element->BeginEventWhenFree(COM_RequestHideElement);
}

bool C_OCXMainFrame::FilterMessage(MSG& message)
{
    const bool isPress = IsPress(message.message);
    if (mController && (isPress || message.message == WM_KEYDOWN))
        ForgetPendingFocus(message);
    if (mController && message.message == WM_KEYDOWN)
        mController->SetLastKeyTime(message.time);
    if (mController && isPress)
        LeaveContainer(message.hwnd);
    if (!RelayUserAction(message))
        return false;
    // An open menu has the keys for itself, though they are addressed to the window with the focus.
    const bool isKey = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
    return !(isKey && OpenMenu()) && WalkPreTranslateTree(0, &message);
}

// Closed forms are deleted when nobody can be inside one of their handlers any more.
void C_OCXMainFrame::Housekeep()
{
    constexpr uint32_t kPeriod = 1000;
    const uint32_t now = GetTickCount();
    if (!mController || now - mLastHousekeeping < kPeriod || mController->IsWaiting() ||
        mController->IsDragDropPending())
        return;
    mLastHousekeeping = now;
    mController->OnHousekeepingTick(true);
}

void C_OCXMainFrame::EndSession()
{
    if (!std::exchange(mbSessionEnded, true))
        PostQuitMessage(0);
}

LRESULT C_OCXMainFrame::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (LRESULT result = 0; HandleBmpMenuMessage(message, wParam, lParam, result))
        return result;
    switch (message) {
    case kStartClientMessage: StartByText(); return 1;
    case kShowContextMenuMessage: return C_Client__ContextMenu::ShowPendingContextMenu();
    case kSendBufferMessage: DoSendComBuffer(); return 1;
    case kDragFinishedMessage:
        if (mController)
            mController->CompleteDragExchange(static_cast<int32_t>(wParam));
        return 1;
    case kBreakdownMessage: OnConnectionBreakdown(); return 1;
    case kCloseWishMessage:
        if (mController)
            mController->OnCloseWish(static_cast<HWND>(wParam));
        return 1;
    case kConnectFailedMessage: EndSession(); return 1; // there will be nothing to see
    case kConnectionFailedMessage: return 1;
    case kChatMessage:
        if (mController)
            DeliverChatMessages(*mController);
        return 1;
    case WM_TIMER:
        IMF_OnTimer(static_cast<ULONG_PTR>(wParam));
        Housekeep();
        return 0;
    case WM_ERASEBKGND: return 1;
    case WM_CLOSE:
        // The server's word ends the session, or the user's when the server is gone; the host closes the control's
        // window.
        if (mController && (mController->mbCOMCloseReceived || IsOffline()))
            EndSession();
        return 0;
    default: return CWnd::WindowProc(message, wParam, lParam);
    }
}

} // namespace client
