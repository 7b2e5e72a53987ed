#include "control/main_frame.h"

#include "base/fatal.h"
#include "base/voice.h"

#include "platform/system/errors.h"
#include "platform/system/process.h"
#include "platform/system/threads.h"

namespace client {

C_OCXMainFrame::~C_OCXMainFrame()
{
    Close();
    if (m_hWnd)
        DestroyWindow();
}

bool C_OCXMainFrame::CreateFrame()
{
    if (!CreateEx(0, nullptr, u"DeskFront", WS_POPUP, 0, 0, 0, 0, 0, 0))
        return false;
    AttachWindow(m_hWnd, GetCurrentThreadId(), -1);
    return true;
}

bool C_OCXMainFrame::StartClient()
{
    RegisterAll();
    if (mStartText.IsEmpty())
        return false;
    mController = std::make_unique<C_DeskFrontController>(this, m_hWnd);
    mController->SetControlWindow(mControlWindow);
    SetCommunicator(mController.get());
    S_StartParameters& start = mController->GetStartParameters();
    start.Reset();
    ParseStartParameters(mStartText, start, TextSource::Host);
    return !start.host.IsEmpty() && Connect();
}

bool C_OCXMainFrame::Connect()
{
    C_DeskFrontController& controller = *mController;
    controller.BeginWait(false, true);
    if (!static_cast<C_Client__Communicator&>(controller).Connect()) {
        controller.EndWait(false);
        PostMessage(kConnectFailedMessage);
        return false;
    }
    controller.RunAnswerLoop();
    if (controller.GetFeState() == C_Client__ComController::kConnected)
        return true;
    ShowStartFailure();
    PostMessage(kConnectFailedMessage);
    return false;
}

void C_OCXMainFrame::ShowStartFailure()
{
    constexpr UINT kClosedEarly = 247;
    constexpr UINT kClosedEarlyMore = 248;
    constexpr UINT kStopSign = 0x10;
    C_DeskFrontController& controller = *mController;
    const S_StartParameters& start = controller.GetStartParameters();
    const bool isGerman = (GetThreadUILanguage() & 0x3FF) == LANG_GERMAN;
    C_StringU text;
    text.Format(isGerman ? u"Kontaktierter Zielserver:    %s:%d\n\n" : u"Target destination server:    %s:%d\n\n",
                start.host.GetText(), start.port);
    if (controller.miLastError) {
        text += C_StringU(std::u16string_view(SystemErrorText(static_cast<DWORD>(controller.miLastError))));
        C_StringU number;
        number.Format(u"\n\nLastError = %d", controller.miLastError);
        text += number;
    } else {
        text += LoadText(kClosedEarly).Concat(LoadText(kClosedEarlyMore));
    }
    if (!controller.mbCOMCloseReceived)
        controller.SetFeState(C_Client__ComController::kHttpError);
    ShowMessage(0, text, isGerman ? u"Fehler beim Start des Quarn.DeskFront" : u"Error starting Quarn.DeskFront", kStopSign);
}

void C_OCXMainFrame::Close()
{
    if (!mController)
        return;
    SetClosing(true);
    SetCommunicator(nullptr);
    mController.reset();
    ResetTables();
    SetClosing(false);
}

bool C_OCXMainFrame::FilterMessage(MSG& message)
{
    if (!RelayUserAction(message))
        return false;
    return WalkPreTranslateTree(0, &message);
}

void C_OCXMainFrame::Terminate(int32_t exitCode, bool endProcess)
{
    if (endProcess)
        EndProcess(static_cast<DWORD>(exitCode));
}

LRESULT C_OCXMainFrame::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case kStartClientMessage: StartClient(); return 1;
    case kSendBufferMessage: DoSendComBuffer(); return 1;
    case WM_TIMER: IMF_OnTimer(static_cast<ULONG_PTR>(wParam)); return 0;
    case WM_ERASEBKGND: return 1;
    case WM_CLOSE:
        // Only the server's word ends the session; the host closes the control's window.
        if (mController && mController->mbCOMCloseReceived && !std::exchange(mbServerClosed, true))
            PostQuitMessage(0);
        return 0;
    default: return CWnd::WindowProc(message, wParam, lParam);
    }
}

} // namespace client
