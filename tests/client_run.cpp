#include "tests/client_run.h"

#include "forms/windows/inner_form.h"

namespace client {

// The test moves the clock, and with it the moments at which the client asks the server for news.
[[maybe_unused]] static const bool areCallsOff = !(sample::S_ServerOptions::callsByDefault = false);

ClientRun::ClientRun(const sample::Server& server, int width, int height)
    : ClientRun(C_StringA(server.GetStartText().c_str()).ToStringU(), width, height)
{
    server.ShareThread(mIsUnderWay);
}

ClientRun::ClientRun(const C_StringU& startText, int width, int height)
    : mIsUnderWay(std::make_shared<sample::Server::IsUnderWay>([this] { return HasSomethingUnderWay(); }))
{
    ForgetClick(); // the clock starts again with each test
    mHost.CreateEx(0, nullptr, u"Host", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, width, height, 0, 0);
    mFrame.CreateFrame(mHost.m_hWnd);
    mFrame.SetStartText(startText);
    mbStarted = mFrame.StartByText();
    Screen().Run();
}

ClientRun::~ClientRun()
{
    mFrame.Close();
    mHost.DestroyWindow();
    // What the client does after the mouse has rested must not happen in the next test.
    Screen().Wait(400);
    ForgetClick(); // the clock of the next test starts again
}

// The last events of a client that closes get no answer.
bool ClientRun::HasSomethingUnderWay() const
{
    C_DeskFrontController* const controller = mFrame.GetController();
    return !controller || !controller->IsConnected() || controller->GetRules().IsInExchange() ||
           controller->HasUnansweredPackage();
}

void ClientRun::Take(const sample::Update& update)
{
    const C_Buffer written = update.Write();
    C_Buffer reader = written;
    UpdateDialog(Controller(), reader);
    Controller().WaitWithMessagePump(true, false);
}

// Does what the program's own window does.
void ClientRun::HostWindow::OnActivate(UINT state, CWnd* other, BOOL minimized)
{
    const HWND form = C_Fe_OCXForm::GetCurrentWindow();
    const bool isInside = platform::IsChild(m_hWnd, platform::GetFocus()); // in the form of another process
    if (form && state == WA_ACTIVE && !minimized && !isInside)
        platform::SetFocus(form);
    else
        CFrameWnd::OnActivate(state, other, minimized);
}

void ClientRun::HostWindow::OnSize(UINT type, int width, int height)
{
    CFrameWnd::OnSize(type, width, height);
    if (const HWND form = C_Fe_OCXForm::GetCurrentWindow())
        platform::MoveWindow(form, 0, 0, width, height, TRUE);
}

} // namespace client
