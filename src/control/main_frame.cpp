/*
 * Takes the main window from its creation through the start and the connection to the end of the
 * session. CreateFrame makes the window and the queue by which other threads reach it; a posted
 * message then has WindowProc start the client. When the connection fails, Connect reports it and
 * posts a second message that leads to EndSession. EndSession acts once, and either closes the
 * windows inside a host or quits the message loop.
 */
#include "control/main_frame.h"

#include "control/breakdown_dialog.h"
#include "control/control_module.h"

#include "base/process/message_box.h"
#include "diagnostics/process_end.h"
#include "graphics/cache/cache_folder.h"
#include "resources/texts/connection.h"

#include "platform/dialog/message_box.h"
#include "platform/system/errors.h"

namespace client {

C_OCXMainFrame::~C_OCXMainFrame()
{
    // Close comes first, so that the parallel processes are told to end while the frame still
    // exists.
    Close();
    if (m_hWnd)
        DestroyWindow();
}

bool C_OCXMainFrame::CreateFrame(HWND controlWindow)
{
    const DWORD style = controlWindow ? WS_CHILD : WS_POPUP;
    // Inside a control the frame is a child with the id 1, otherwise a popup without a parent.
    // Either way its size is 0 by 0.
    if (!CreateEx(0, nullptr, u"Quarn.DeskFront", style, 0, 0, 0, 0, controlWindow, controlWindow ? 1 : 0))
        return false;
    mControlWindow = controlWindow;
    C_GrafikCacheFolder::InitCacheDirectory([this](const C_StringU& line) { SetStatusText(line); });
    AttachWindow(m_hWnd, -1);
    const auto notifications = std::make_shared<C_MPFEventController>(0);
    // The queue knows the window before it is handed on, so a message posted from another thread
    // can wake this one at once. The id 0 stands for the main connection.
    notifications->SetWindow(m_hWnd);
    SetNotifications(notifications);
    SetMainConnection(notifications);
    return true;
}

// --- Start ----------------------------------------------------------------------------------------------------------

bool C_OCXMainFrame::StartByText()
{
    RegisterAll();
    GetStartParameters() = ParseStartParameters(mStartText, TextSource::Host);
    return StartClient();
}

bool C_OCXMainFrame::Connect(C_EventSocket* accepted)
{
    const Opening opening = OpenConnection(mControlWindow, accepted);
    // The control's window may have been destroyed while the connection was being opened, so its
    // handle is tested again.
    if (platform::IsWindow(mControlWindow))
        platform::InvalidateRect(mControlWindow, nullptr, TRUE); // removes the text about the attempt to connect
    if (opening == Opening::Stands)
        return true;
    // A frame that is already closing shows no error and posts no message, since its end is under
    // way.
    if (IsClosing())
        return false;
    if (opening == Opening::Failed)
        ShowStartFailure();
    // Posted and not called directly: EndSession may destroy this window, which must not happen
    // while Connect is still running in it.
    PostMessage(kConnectFailedMessage);
    return false;
}

void C_OCXMainFrame::ShowStartFailure()
{
    C_DeskFrontController& controller = *GetController();
    const S_StartParameters& start = controller.GetStartParameters();
    C_StringU text;
    text.Format(texts::kTargetServer.ForThread(), start.host.GetText(), start.port);
    if (start.rseVersion)
        text += texts::kStartedWithVersion.ForThread();
    // A system error is shown with its text and number. Without one, the bytes received decide:
    // some mean that the server answered but started no application, none that it closed the
    // connection.
    if (controller.miLastError) {
        text.AppendFormat(u"%s (%i)", SystemErrorText(static_cast<DWORD>(controller.miLastError)).c_str(),
                          controller.miLastError);
    } else {
        const bool hasAnswered = controller.GetBytesReceived() > 0;
        text += (hasAnswered ? texts::kNoApplicationStarted : texts::kClosedByServer).ForThread();
    }
    // When the server itself has sent its close command, the state is left as it is.
    if (!controller.mbCOMCloseReceived)
        controller.SetFeState(C_Client__ComController::kHttpError);
    if (controller.RecordStartFailure(text))
        controller.ReportStartFailures();
    else
        ShowMessage(GetTopLevelParent()->m_hWnd, text, texts::kStartFailed.ForThread(), MB_ICONERROR);
}

// --- End ------------------------------------------------------------------------------------------------------------

void C_OCXMainFrame::Close()
{
    if (GetController())
        EndAllMPFProcesses();
    I_MainFrame2::Close();
}

void C_OCXMainFrame::Leave()
{
    // Set before anything is torn down, so that code still running for this frame, such as
    // Connect, sees that it is closing and keeps quiet.
    SetClosing(true);
    EndAllMPFProcesses();
    GetController()->CloseWindows();
    DestroyWindow();
}

void C_OCXMainFrame::Terminate(int32_t exitCode, bool endProcess)
{
    if (endProcess)
        TerminateProcessNow(exitCode);
}

void C_OCXMainFrame::EndSession(int32_t exitCode)
{
    // The flag is set and tested in one step, so a close message that follows a failed connection
    // doesn't end the session twice.
    if (std::exchange(mbSessionEnded, true))
        return;
    // As a guest the client runs in the message loop of its host, and a quit message would end
    // that too. So only the client's own windows are closed.
    if (CQuarnDeskFrontApp::IsGuest())
        Leave();
    else
        PostQuitMessage(exitCode);
}

void C_OCXMainFrame::OnServerGone()
{
    C_DeskFrontController& controller = *GetController();
    if (!controller.mbCOMCloseReceived)
        controller.SetFeState(C_Client__ComController::kHttpError);
    // The frame goes offline before the message appears, so that whatever it handles while the
    // message is open no longer counts on the server.
    EnterOfflineMode();
    ShowMessage(GetTopLevelParent()->m_hWnd, texts::kServerGone.ForThread(), u"Server shutdown", MB_ICONERROR);
}

// --- Parallel processes ---------------------------------------------------------------------------------------------

void C_OCXMainFrame::ShowMPFFrames()
{
    ForEachMPFProcess([](C_MPFProcess& process) { process.Show(true); });
}

void C_OCXMainFrame::HideMPFFrames()
{
    ForEachMPFProcess([](C_MPFProcess& process) { process.Show(false); });
}

// --- Messages -------------------------------------------------------------------------------------------------------

void C_OCXMainFrame::OnCloseMessage()
{
    // The session ends when the server says so, or the user after a breakdown; the host closes the control's window.
    if (GetController() && (GetController()->mbCOMCloseReceived || IsOffline()))
        EndSession(0);
}

LRESULT C_OCXMainFrame::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case kStartClientMessage: StartByText(); return 1;
    case kConnectFailedMessage: EndSession(kExitConnection); return 1; // without a connection there is nothing to show
    // A result of 1 tells Windows that the background is done, so nothing is painted.
    case WM_ERASEBKGND: return 1;
    default: return I_MainFrame2::WindowProc(message, wParam, lParam);
    }
}

} // namespace client
