// A parallel process of the server: in the client it is a thread with windows and a connection of its own. Its frame
// window is in a panel of some form, or hidden.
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
    void ReportFormSize() const; // to the panel that contains the frame

    C_MPFThread& mThread;
    SIZE mFormSize{0, 0};
};

class C_MPFThread : public C_MPFProcess, private CWinThread
{
public:
    struct S_Start
    {
        int32_t mpfId = 0;
        C_StringU text;      // the start parameters
        C_StringListA notes; // texts for the server of this process
        C_StringU installationFolder;
    };
    // What the process's server has told about itself in the handshake.
    struct S_Identity
    {
        int32_t value = 0;
        C_StringA text;
    };

    explicit C_MPFThread(S_Start start);
    ~C_MPFThread() override;
    bool Start();

    // This event is signalled when it is known whether the server answers.
    HANDLE GetDecision() const { return mDecision; }
    std::optional<S_Identity> GetIdentity() const; // nothing when the server does not answer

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
    void Decide(std::optional<S_Identity> identity); // only the first call has an effect
    S_Host GetHost() const;
    void PlaceFrame(); // moves the frame into its current host window

    const S_Start mStart;
    const HANDLE mDecision;
    std::unique_ptr<C_MPFMainFrame> mFrame; // used only by the thread itself

    mutable std::mutex mLock;
    S_Host mHost;
    HWND mFrameWindow = 0;
    bool mbDecided = false;
    std::optional<S_Identity> mIdentity;
};

} // namespace client
