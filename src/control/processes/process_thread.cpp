#include "control/processes/process_thread.h"

#include "base/process/registry_access.h"
#include "diagnostics/process_end.h"
#include "forms/hosted_tab.h"
#include "forms/windows/process_form.h"

#include "platform/system/clock.h"

namespace client {

namespace {

constexpr UINT kHostedSize = WM_USER + 87;       // tells the panel around the frame the size of its form
constexpr UINT kShowFrameMessage = WM_USER + 92; // wParam 0: hide
constexpr UINT kMovedMessage = WM_USER + 95;     // the frame has a new parent; wParam: the window around the former one

C_StringA NameIn(const C_StringU& startText)
{
    C_StringPairList arguments(false, true);
    ParseCommandLineArgs(startText, arguments);
    return arguments.GetValue(u"mpf_sid").ToStringA();
}

// False when the panel around the frame is hidden or disabled, or its form is not active.
bool CanHaveKeyboard(HWND frame)
{
    HWND window = frame;
    while (window && platform::IsWindowEnabled(window))
        window = platform::GetParent(window);
    return !window && platform::IsWindowVisible(frame) &&
           platform::GetAncestor(frame, platform::GA_ROOT) == platform::GetActiveWindow();
}

// Moves the focus out of a frame to the nearest visible window around the panel in which it was.
void GiveKeyboardBack(HWND frame, HWND panel)
{
    const HWND focus = platform::GetFocus();
    if (focus != frame && !platform::IsChild(frame, focus))
        return;
    while (panel && !platform::IsWindowVisible(panel))
        panel = platform::GetParent(panel);
    platform::SetFocus(panel);
}

// The control's frame window, which is never visible.
HWND GetHiddenFrame()
{
    const auto main = FindConnection(0);
    return main ? main->GetWindow() : 0;
}

} // namespace

// --- Frame ----------------------------------------------------------------------------------------------------------

C_MPFMainFrame::~C_MPFMainFrame()
{
    Close();
    if (m_hWnd)
        DestroyWindow();
}

bool C_MPFMainFrame::CreateFrame(HWND host)
{
    if (!CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, 0, 0, 0, 0, host, 0))
        return false;
    AttachWindow(m_hWnd, mThread.GetMPFId());
    GetNotifications().SetWindow(m_hWnd);
    return PostMessage(kStartClientMessage);
}

void C_MPFMainFrame::ConnectToServer()
{
    S_StartParameters& start = GetStartParameters();
    start = ParseStartParameters(mThread.mStart.text);
    if (!start.host.IsEmpty()) // this thread is part of the client, so the server must not ask for an update of it
        start = ParseStartParameters(C_StringU(u"-NOAUTOUPDATE ").Concat(mThread.mStart.text));
    SetStartNotes(mThread.mStart.notes);
    C_StringA name;
    name.Format("MPF-Thread %s, %s", start.host.ToStringA().GetText(), start.application.ToStringA().GetText());
    SetThreadName(name.GetText());
    if (start.host.IsEmpty() ? StartLocalRuntime() : Connect(nullptr))
        return;
    mThread.Decide({});
    PostQuitMessage(0);
}

bool C_MPFMainFrame::StartLocalRuntime()
{
    S_StartParameters& start = GetStartParameters();
    const C_StringU folder = FindRuntimeOnDrives(mThread.mStart.installationFolder);
    if (!folder.IsEmpty()) {
        const C_StringU text =
            mThread.mStart.text.Concat(u" -Quarndir=\"").Concat(folder).Concat(u"\\\"").Concat(u" -nostartuppanel");
        start = ParseStartParameters(text);
        return ListenAndStartChild({ChooseRuntimeExecutable(folder)});
    }
    start.startupUiSpy = start.startupTdcSpy = false;
    start.optimizeFormPosition = S_StartParameters::kNotGiven;
    const C_StringU registered = RegReadStringValue(kMachineSettings, u"Dir");
    return ListenAndStartChild(
        {start.debug ? ChooseDebuggerExecutable(registered) : ChooseRuntimeExecutable(registered)});
}

bool C_MPFMainFrame::Connect(C_EventSocket* accepted)
{
    return OpenConnection(0, accepted) == Opening::Stands;
}

void C_MPFMainFrame::OnStartDone()
{
    const S_ServerIdentity& server = GetController()->GetServerIdentity();
    I_MainFrame2::OnStartDone();
    mThread.Decide(C_MPFThread::S_Identity{server.value, server.text});
}

void C_MPFMainFrame::OnConnectionBreakdown()
{
    if (mThread.GetIdentity()) {
        I_MainFrame2::OnConnectionBreakdown();
        return;
    }
    mThread.Decide({});
    PostQuitMessage(0);
}

// When there are forms, the user decides what to do. Otherwise the process ends.
void C_MPFMainFrame::OnServerGone()
{
    constexpr int32_t kNoWaitBeforeAsking = 3;
    C_DeskFrontController& controller = *GetController();
    if (controller.GetForms().IsEmpty()) {
        PostQuitMessage(0);
        return;
    }
    controller.miReconnectFailures += kNoWaitBeforeAsking;
    controller.SetFeState(C_Client__ComController::kHttpError);
    controller.SetFeState(C_Client__ComController::kBroken); // leads to the question to the user
}

void C_MPFMainFrame::Terminate(int32_t exitCode, bool endProcess)
{
    if (endProcess)
        TerminateProcessNow(exitCode);
    PostQuitMessage(exitCode);
}

BOOL C_MPFMainFrame::OnEraseBkgnd(CDC* dc)
{
    if (const HWND form = platform::GetWindow(m_hWnd, GW_CHILD)) {
        CRect covered;
        platform::GetWindowRect(form, &covered);
        ScreenToClient(&covered);
        dc->ExcludeClipRect(covered);
    }
    dc->FillSolidRect(ClientRect(), mThread.GetHost().background);
    return TRUE;
}

void C_MPFMainFrame::OnSize(UINT type, int width, int height)
{
    I_MainFrame2::OnSize(type, width, height);
    if (const HWND form = platform::GetWindow(m_hWnd, GW_CHILD))
        platform::MoveWindow(form, 0, 0, width, height, TRUE);
}

void C_MPFMainFrame::OnSetFocus(CWnd* former)
{
    I_MainFrame2::OnSetFocus(former);
    auto* form = dynamic_cast<C_Fe_FormBase*>(FromHandlePermanent(platform::GetWindow(m_hWnd, GW_CHILD)));
    if (!form)
        return;
    form->SetActiveForm();
    if (C_Client__Element* element = form->GetFocusElement())
        OnElementFocused(element->GetId()); // tells other processes, even if this element had the focus before
}

void C_MPFMainFrame::ReportFormSize() const
{
    if (mFormSize.cx > 0)
        platform::PostMessage(platform::GetParent(m_hWnd), kHostedSize, static_cast<WPARAM>(mFormSize.cx),
                              mFormSize.cy);
}

LRESULT C_MPFMainFrame::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case kStartClientMessage: ConnectToServer(); return 1;
    case kConnectionFailedMessage: // the user reads the error, but the process that started this one need not wait
        mThread.Decide({});
        return 1;
    case kTabEntersMessage:
        if (const HWND form = platform::GetWindow(m_hWnd, GW_CHILD))
            platform::PostMessage(form, message, wParam, lParam);
        return 1;
    case kWantsKeyboardMessage: platform::PostMessage(platform::GetParent(m_hWnd), message, wParam, lParam); return 1;
    case kShowFrameMessage: ShowWindow(wParam ? SW_SHOWNA : SW_HIDE); return 1;
    case kHostedSize:
        mFormSize = {static_cast<LONG>(wParam), static_cast<LONG>(lParam)};
        ReportFormSize();
        return 1;
    case kMovedMessage:
        ReportFormSize();
        if (!CanHaveKeyboard(m_hWnd)) { // the frame may have taken the focus while it was moved
            const auto around = static_cast<HWND>(wParam);
            GiveKeyboardBack(m_hWnd, platform::IsWindow(around) ? around : platform::GetParent(m_hWnd));
        }
        if (auto* form = dynamic_cast<C_Fe_MPFForm*>(FromHandlePermanent(platform::GetWindow(m_hWnd, GW_CHILD)))) {
            if (!CanHaveKeyboard(m_hWnd))
                form->CommitFocusedValue(); // the user can't type there any more
            form->OnCreated(false);
        }
        return 1;
    default: return I_MainFrame2::WindowProc(message, wParam, lParam);
    }
}

// --- Thread ---------------------------------------------------------------------------------------------------------

C_MPFThread::C_MPFThread(S_Start start)
    : C_MPFProcess(start.mpfId, NameIn(start.text))
    , mStart(std::move(start))
    , mDecision(CreateEvent(nullptr, TRUE, FALSE))
{
    m_bAutoDelete = FALSE; // other threads may still ask for its state
}

C_MPFThread::~C_MPFThread()
{
    CloseHandle(mDecision);
}

bool C_MPFThread::Start()
{
    return CreateThread();
}

BOOL C_MPFThread::InitInstance()
{
    mFrame = std::make_unique<C_MPFMainFrame>(*this, shared_from_this());
    if (!mFrame->CreateFrame(GetHiddenFrame()))
        return FALSE;
    {
        const std::scoped_lock guard(mLock);
        mFrameWindow = mFrame->m_hWnd;
    }
    PlaceFrame();
    return TRUE;
}

int C_MPFThread::ExitInstance()
{
    Decide({});
    // The focus returns to the form that contains the frame.
    if (mFrame)
        GiveKeyboardBack(mFrame->m_hWnd, platform::GetParent(mFrame->m_hWnd));
    {
        const std::scoped_lock guard(mLock);
        mFrameWindow = 0;
    }
    mFrame.reset();
    SetEnded();
    RemoveCallResultsOfProcess(GetMPFId());
    PostToOthers(GetMPFId(),
                 {.kind = S_MPFNotification::kProcessEnded, .process = GetMPFId(), .flag = GetIdentity().has_value()});
    return CWinThread::ExitInstance();
}

BOOL C_MPFThread::PreTranslateMessage(MSG* message)
{
    return mFrame ? mFrame->FilterMessage(*message) : CWinThread::PreTranslateMessage(message);
}

void C_MPFThread::Decide(std::optional<S_Identity> identity)
{
    {
        const std::scoped_lock guard(mLock);
        if (std::exchange(mbDecided, true))
            return;
        mIdentity = std::move(identity);
    }
    SetEvent(mDecision);
}

std::optional<C_MPFThread::S_Identity> C_MPFThread::GetIdentity() const
{
    const std::scoped_lock guard(mLock);
    return mIdentity;
}

bool C_MPFThread::WaitForEnd(DWORD milliseconds)
{
    // The process's windows may be inside windows of this thread and send them messages while they are destroyed.
    // PeekMessage handles these.
    const uint32_t start = GetTickCount();
    while (true) {
        MSG message;
        PeekMessage(&message, 0, 0, 0, PM_NOREMOVE);
        const uint32_t elapsed = GetTickCount() - start;
        const DWORD left = milliseconds - std::min<DWORD>(elapsed, milliseconds);
        const DWORD result = MsgWaitForMultipleObjects(1, &m_hThread, FALSE, left, QS_ALLINPUT);
        if (result == WAIT_OBJECT_0 || !m_hThread)
            return true;
        if (left == 0)
            return false;
    }
}

// --- Position -------------------------------------------------------------------------------------------------------

C_MPFThread::S_Host C_MPFThread::GetHost() const
{
    const std::scoped_lock guard(mLock);
    return mHost;
}

int32_t C_MPFThread::GetHostElement() const
{
    return GetHost().elementId;
}

void C_MPFThread::SetHostWindow(HWND window, int32_t elementId, COLORREF background)
{
    {
        const std::scoped_lock guard(mLock);
        mHost = {window, elementId, window ? background : mHost.background};
    }
    PlaceFrame();
}

// Neither thread waits for the other: the frame learns of its new parent by a posted message.
void C_MPFThread::PlaceFrame()
{
    HWND frame;
    S_Host host;
    {
        const std::scoped_lock guard(mLock);
        frame = mFrameWindow;
        host = mHost;
    }
    if (!frame)
        return;
    const HWND former = platform::GetParent(frame);
    const HWND parent = host.window ? host.window : GetHiddenFrame();
    RECT place{};
    platform::GetClientRect(parent, &place);
    platform::SetParent(frame, parent);
    platform::MoveWindow(frame, 0, 0, place.right, place.bottom, TRUE);
    platform::InvalidateRect(frame, nullptr, TRUE);
    platform::PostMessage(frame, kMovedMessage, platform::GetParent(former), 0);
    if (!CanHaveKeyboard(frame))
        GiveKeyboardBack(frame, former);
}

void C_MPFThread::Show(bool shown)
{
    HWND frame;
    {
        const std::scoped_lock guard(mLock);
        frame = mFrameWindow;
    }
    if (frame)
        platform::PostMessage(frame, kShowFrameMessage, shown, 0);
}

} // namespace client
