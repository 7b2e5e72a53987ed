// A thread with windows: the loop that takes, translates and dispatches its messages, and what it does when nothing is
// left.
#pragma once

#include "platform/framework/command.h"
#include "platform/system/threads.h"
#include "platform/window/queue.h"

namespace platform {

class CWnd;

class CWinThread : public CCmdTarget
{
public:
    CWinThread() = default;
    CWinThread(const CWinThread&) = delete;
    CWinThread& operator=(const CWinThread&) = delete;
    ~CWinThread() override;

    // The object of the calling thread; null for threads that have none.
    static CWinThread* Current();

    // Starts the thread, suspended with CREATE_SUSPENDED. It runs InitInstance, Run when that answers true, and
    // ExitInstance.
    BOOL CreateThread(DWORD flags = 0, UINT stackSize = 0, void* security = nullptr);
    DWORD ResumeThread() { return platform::ResumeThread(m_hThread); }
    BOOL PostThreadMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0)
    {
        return platform::PostThreadMessage(m_nThreadID, message, wParam, lParam);
    }

    virtual BOOL InitInstance();
    virtual int ExitInstance(); // answers the thread's exit code
    virtual int Run();

    // Handles a single message, for which it may wait. False for the end of the thread: loops that meet it leave, and
    // post it again when they are not the outermost one.
    virtual BOOL PumpMessage();
    // True: swallowed. Asks the windows from the target up to its top-level window.
    virtual BOOL PreTranslateMessage(MSG* message);
    // Runs when the queue becomes empty, with a count from 0 on, as long as it answers true. Then the thread sleeps.
    virtual BOOL OnIdle(LONG count);
    // Messages that change nothing to see, such as mouse moves on one spot, bring no new idle time.
    virtual BOOL IsIdleMessage(const MSG* message);
    // Messages that were posted to the thread, not to a window.
    virtual void OnThreadMessage(UINT message, WPARAM wParam, LPARAM lParam);
    // A window of the thread is destroyed. The end of the main window is the end of the thread.
    virtual void OnWindowGone(const CWnd* window);
    virtual void Delete(); // after the end: deletes the object when m_bAutoDelete is set

    CWnd* m_pMainWnd = nullptr;
    BOOL m_bAutoDelete = TRUE;
    HANDLE m_hThread = 0;
    DWORD m_nThreadID = 0;

protected:
    void StandForThisThread(); // which exists already

private:
    BOOL Filter(MSG& message);
    static DWORD Start(void* self);

    bool mRunning = false;
    int mExitCode = 0;
    MSG mMessage; // taken last
    POINT mLastMouse;
    UINT mLastMouseMessage = 0;
};

// The application: the object of the thread that makes it. It is asked last for every command.
class CWinApp : public CWinThread
{
public:
    CWinApp();
    ~CWinApp() override;
    static CWinApp* Current();
    BOOL InitInstance() override { return TRUE; }
};

// Windows that want to hear, when their thread becomes idle, that their commands may stand differently:
// WM_IDLEUPDATECMDUI with TRUE. Others are not bothered.
void AskWhenIdle(HWND window);
void StopAskingWhenIdle(HWND window);

} // namespace platform
