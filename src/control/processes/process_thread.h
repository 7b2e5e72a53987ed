// A parallel process of the server as the client serves it: a thread with windows and a connection of its own. Its
// frame window stands in a panel of some form, or out of sight.
#pragma once

#include "control/connection_frame.h"

#include "platform/framework/thread.h"

namespace client {

class C_MPFThread;

class C_MPFMainFrame : public I_MainFrame2
{
public:
    C_MPFMainFrame(C_MPFThread& thread, std::shared_ptr<C_MPFEventController> notifications)
        : mThread(thread)
    {
        SetNotifications(std::move(notifications));
    }
    ~C_MPFMainFrame() override;

    bool CreateFrame(HWND host);

    void Terminate(int32_t exitCode, bool endProcess) override;
    void OnStartDone() override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    void OnSize(UINT type, int width, int height) override;
    void OnSetFocus(CWnd* former) override;
    void OnCloseMessage() override { PostQuitMessage(0); }
    void OnConnectionBreakdown() override;
    void OnServerGone() override;

private:
    bool Connect(C_EventSocket* accepted) override;
    void ConnectToServer();
    bool StartLocalRuntime();
    void TellFormSize() const; // to the panel around it

    C_MPFThread& mThread;
    SIZE mFormSize{0, 0};
};

class C_MPFThread : public C_MPFProcess, private CWinThread
{
public:
    struct S_Start
    {
        int32_t mpfId = 0;
        C_StringU text;      // its start parameters
        C_StringListA notes; // for its server
        C_StringU installationFolder;
    };
    // What the server said of itself in the handshake.
    struct S_Identity
    {
        int32_t value = 0;
        C_StringA text;
    };

    explicit C_MPFThread(S_Start start);
    ~C_MPFThread() override;
    bool Start();

    // Signalled when it is known whether the server answers.
    HANDLE GetDecision() const { return mDecision; }
    std::optional<S_Identity> GetIdentity() const; // nothing when it does not

    void SetHostWindow(HWND window, int32_t elementId, COLORREF background) override;
    int32_t GetHostElement() const override;
    void Show(bool shown) override;
    bool WaitForEnd(DWORD milliseconds) override;

private:
    friend class C_MPFMainFrame;

    struct S_Host
    {
        HWND window = 0;
        int32_t elementId = 0;
        COLORREF background = RGB(255, 0, 0);
    };

    BOOL InitInstance() override;
    int ExitInstance() override;
    BOOL PreTranslateMessage(MSG* message) override;
    void Decide(std::optional<S_Identity> identity); // the first time counts
    S_Host GetHost() const;
    void Settle(); // where the host is now

    const S_Start mStart;
    const HANDLE mDecision;
    std::unique_ptr<C_MPFMainFrame> mFrame; // only for the thread itself

    mutable std::mutex mLock;
    S_Host mHost;
    HWND mFrameWindow = 0;
    bool mbDecided = false;
    std::optional<S_Identity> mIdentity;
};

} // namespace client
