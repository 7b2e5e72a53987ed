#include "control/breakdown_dialog.h"

#include "base/process/arguments.h"
#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "comm/message_slice.h"
#include "comm/start_parameters.h"
#include "diagnostics/secrets.h"
#include "resources/texts/connection.h"

#include "platform/controls/button.h"
#include "platform/controls/controls.h"
#include "platform/dialog/message_box.h"
#include "platform/framework/thread.h"
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/threads.h"
#include "platform/window/typed_ahead.h"

namespace client {

namespace {

constexpr int kRestart = IDOK;
constexpr int kExit = IDCANCEL;
constexpr int kOffline = 169;
constexpr int kReconnect = 204;
constexpr int kReason = 205;
constexpr UINT_PTR kChoiceTimer = 20;
constexpr UINT kChoicePatience = 30000; // in ms; without a choice the client then tries to reconnect
constexpr DWORD kWaitStep = 25;

constexpr DialogItem Button(int id, short y, const UiText& text, DWORD style = 0)
{
    return {id, WC_BUTTON, WS_TABSTOP | style, 7, y, 70, 14, text};
}

constexpr DialogItem Explanation(short y, const UiText& text)
{
    return {-1, WC_STATIC, 0, 84, y, 189, 26, text};
}

constexpr DialogItem kItems[] = {
    {kReason, WC_STATIC, 0, 7, 5, 266, 9},
    {-1, WC_STATIC, 0, 7, 17, 266, 18, texts::kHowToContinue},
    Button(kReconnect, 38, texts::kReconnect, BS_DEFPUSHBUTTON),
    Explanation(38, texts::kAboutReconnecting),
    Button(kRestart, 66, texts::kRestart),
    Explanation(66, texts::kAboutRestarting),
    Button(kOffline, 94, texts::kOffline),
    Explanation(94, texts::kAboutOffline),
    Button(kExit, 122, texts::kExit),
    Explanation(122, texts::kAboutExiting),
};
constexpr DWORD kStyle = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_UNASKED;
const DialogTemplate kTemplate{.style = kStyle, .width = 280, .height = 153, .items = kItems};

C_StringU DefaultExecutable()
{
    WCHAR path[256] = {};
    if (GetModuleFileName(0, path, 256))
        return path;
    C_StringU folder = RegReadStringValue(kMachineSettings, u"Dir");
    folder.RemoveTrailingBackslashes();
    return folder.Concat(u"\\QuarnDeskFront.exe");
}

C_StringU FolderOf(const C_StringU& path)
{
    const std::u16string_view text = path.GetView();
    return C_StringU(text.substr(0, text.rfind(u'\\') + 1));
}

struct S_ClientProcess
{
    C_StringU executable;
    C_StringU commandLine;

    bool Start() const;
};

S_ClientProcess DescribeClientProcess(C_StringU parameters, C_StringU executable)
{
    if (executable.IsEmpty())
        executable = DefaultExecutable();
    C_StringPairList arguments(false, true);
    ParseCommandLineArgs(parameters, arguments);
    if (arguments.IsSwitchOn(u"UseWebClient")) {
        executable = FolderOf(executable).Concat(u"QuarnWebClient.exe");
        parameters += u" -hbdelay=100";
    }
    return {executable, C_StringU(QuoteArgument(executable.GetView())).Concat(u" ").Concat(parameters)};
}

bool S_ClientProcess::Start() const
{
    PROCESS_INFORMATION process;
    if (!CreateProcess(executable.GetText(), commandLine.GetText(), nullptr, nullptr, FALSE, 0, nullptr, nullptr,
                       nullptr, &process))
        return false;
    CloseHandle(process.hProcess);
    return true;
}

} // namespace

bool StartClientProcess(const C_StringU& parameters)
{
    return DescribeClientProcess(parameters, {}).Start();
}

bool RestartClientProcess(const C_StringU& parameters, const C_StringU& executable)
{
    const S_ClientProcess process = DescribeClientProcess(parameters, executable);
    if (process.Start())
        return true;
    const DWORD error = GetLastError();
    const C_StringU line(u"\n-----------------------------------------------\n");
    C_StringU text;
    text.Format(u"LastError: %d", static_cast<int>(error));
    for (const C_StringU& part :
         {C_StringU(SystemErrorText(error)), process.executable, WithoutLogins(process.commandLine)})
        text = text.Concat(line).Concat(part);
    ShowMessage(0, text, texts::kRestartFailedTitle.ForThread(), MB_ICONERROR);
    return false;
}

C_RestartOfflineDlg::C_RestartOfflineDlg(C_DeskFrontController& controller, CWnd* owner)
    : CDialog(kTemplate, owner)
    , mController(controller)
{
}

// Handles the user's input during the wait. The user can continue a text and answer open questions of the server; the
// answer is sent when the connection stands. Once anything else waits to be sent, the user has to wait as in every
// exchange.
void C_RestartOfflineDlg::TakeInput()
{
    CWinThread* const thread = CWinThread::Current();
    const bool waits = mController.HasUnansweredPackage() || !mController.AreBuffersEmpty();
    if (!thread || (waits && !mController.IsSpecialDialogShown())) {
        mController.ContinueWaiting(FD_CONNECT, 0);
        return;
    }
    const DWORD start = GetTickCount();
    MSG next;
    while (GetTickCount() - start <= DWORD{kMessageSlice} && PeekMessage(&next, 0, 0, 0, PM_NOREMOVE) &&
           next.message != WM_QUIT)
        thread->PumpMessage();
}

void C_RestartOfflineDlg::Wait(int steps)
{
    constexpr UINT kGrace = 200; // in ms
    const HWND frame = mController.GetMainFrame()->GetWindow();
    mController.BeginWait();
    for (; steps > 0 && mGoOn && !mController.GetMainFrame()->IsClosing(); --steps) {
        // This timer fires only when a menu or dialog runs its own message loop in TakeInput.
        platform::SetTimer(frame, kOverdueTimer, static_cast<UINT>(steps) * kWaitStep + kGrace, nullptr);
        Sleep(kWaitStep);
        mController.RedrawAllForms();
        TakeInput();
    }
}

void C_RestartOfflineDlg::GoOn()
{
    const auto goOn = std::exchange(mGoOn, nullptr);
    if (!goOn)
        return;
    platform::KillTimer(mController.GetMainFrame()->GetWindow(), kOverdueTimer);
    mController.EndWait();
    goOn();
}

void C_RestartOfflineDlg::WaitThen(std::function<void()> goOn)
{
    constexpr int kLongestWait = 200;
    mGoOn = std::move(goOn);
    const int failures = mController.miReconnectFailures;
    mbReconnect = failures <= 0;
    if (!mbReconnect)
        Wait(failures > 1 ? std::min(20 * failures, kLongestWait) : 0);
    else if (mController.GetStartParameters().backupHost.IsEmpty())
        Wait(kLongestWait);
    GoOn();
}

BOOL C_RestartOfflineDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    const S_StartParameters& start = mController.GetStartParameters();
    ShowFailure();
    const bool hasWork = mController.GetForms().GetCount() > 0 && mController.GetElements().GetCount() > 0;
    GetDlgItem(kReconnect)->EnableWindow(!start.noRestart && hasWork);
    GetDlgItem(kRestart)->EnableWindow(!start.noRestart && mController.GetMPFId() == 0);
    SetTimer(kChoiceTimer, kChoicePatience);
    platform::NoteQuestion(m_hWnd);
    return TRUE;
}

// Who only wants to be rid of the dialog keeps his forms.
void C_RestartOfflineDlg::OnClose()
{
    OnExecuteCommand(kOffline);
}

void C_RestartOfflineDlg::ShowFailure()
{
    C_StringU caption(texts::kConnectionFailure.ForThread());
    const int failures = mController.miReconnectFailures;
    if (mController.miLastHttpError)
        caption.AppendFormat(u" %i   (Errorcode: %i - %i)", failures, mController.miLastError,
                             mController.miLastHttpError);
    else
        caption.AppendFormat(u" %i   (Errorcode: %i)", failures, mController.miLastError);
    SetWindowText(caption.GetText());

    const S_StartParameters& start = mController.GetStartParameters();
    const int32_t error = mController.miLastHttpError ? mController.miLastHttpError : mController.miLastError;
    C_StringU reason;
    reason.Format(u"%s:%d   %s", start.host.GetText(), start.port, SystemErrorText(static_cast<DWORD>(error)).c_str());
    GetDlgItem(kReason)->SetWindowText(reason.GetText());
}

void C_RestartOfflineDlg::RequestReconnect()
{
    KillTimer(kChoiceTimer);
    mbReconnect = true;
    EndDialog(IDOK);
}

void C_RestartOfflineDlg::GoOffline()
{
    mController.GetMainFrame()->EnterOfflineMode();
    KillTimer(kChoiceTimer);
}

BOOL C_RestartOfflineDlg::OnExecuteCommand(UINT id)
{
    const HWND frame = mController.GetMainFrame()->GetWindow();
    switch (id) {
    case kReconnect: RequestReconnect(); return TRUE;
    case kOffline:
        GoOffline();
        EndDialog(IDOK);
        return TRUE;
    case kRestart:
        GoOffline();
        if (RestartClientProcess(mController.GetStartParameters().commandLine))
            platform::PostMessage(frame, WM_CLOSE, 0, 0);
        EndDialog(IDOK);
        return TRUE;
    case kExit:
        GoOffline();
        platform::PostMessage(frame, WM_CLOSE, 0, 0);
        EndDialog(IDCANCEL);
        return TRUE;
    default: return CDialog::OnExecuteCommand(id);
    }
}

void C_RestartOfflineDlg::OnTimer(UINT_PTR id)
{
    if (id == kChoiceTimer)
        RequestReconnect();
}

} // namespace client
