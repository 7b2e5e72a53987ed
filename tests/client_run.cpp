#include "tests/client_run.h"

namespace client {

ClientRun::ClientRun(const sample::Server& server, int width, int height)
    : ClientRun(C_StringA(server.GetStartText().c_str()).ToStringU(), width, height)
{
}

ClientRun::ClientRun(const C_StringU& startText, int width, int height)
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
    ForgetClick(); // the clock of the next test starts again
}

void ClientRun::Take(const sample::Update& update)
{
    const C_Buffer written = update.Write();
    C_Buffer reader = written;
    Controller().UpdateDialog(reader);
    Controller().WaitWithMessagePump(true, false);
}

void ClientRun::HostWindow::OnActivate(UINT state, CWnd* other, BOOL minimized)
{
    if (state == WA_INACTIVE)
        mFocus = platform::GetFocus();
    CFrameWnd::OnActivate(state, other, minimized);
}

void ClientRun::HostWindow::OnSetFocus(CWnd* former)
{
    CFrameWnd::OnSetFocus(former);
    if (mbRemembersFocus && mFocus)
        platform::SetFocus(mFocus);
}

} // namespace client
