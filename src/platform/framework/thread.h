// A thread with windows: the loop that takes, translates and dispatches its messages, and its work when the queue is
// empty.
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

    // Starts the thread, suspended with CREATE_SUSPENDED. It runs InitInstance, Run when that returns true, and
    // ExitInstance.
    BOOL CreateThread(DWORD flags = 0, UINT stackSize = 0, void* security = nullptr);
    DWORD ResumeThread() { return platform::ResumeThread(m_hThread); }
    BOOL PostThreadMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0)
    {
        return platform::PostThreadMessage(m_nThreadID, message, wParam, lParam);
    }

    virtual BOOL InitInstance() { return FALSE; }
    virtual int ExitInstance(); // returns the thread's exit code
    virtual int Run();

    // Handles a single message, for which it may wait. Returns false when the end of the thread was posted. A loop then
    // ends, and posts it again if it is not the outermost one.
    virtual BOOL PumpMessage();
    // Asks the windows from the target up to its top-level window. True: the message is not dispatched.
    virtual BOOL PreTranslateMessage(MSG* message);
    // Runs when the queue becomes empty, with a count from 0 on, as long as it returns true. Then the thread sleeps.
    virtual BOOL OnIdle(LONG count);
    // False for messages after which OnIdle need not run again, such as mouse moves on one spot.
    virtual BOOL IsIdleMessage(const MSG* message);
    // Messages that were posted to the thread, not to a window.
    virtual void OnThreadMessage(UINT /*message*/, WPARAM, LPARAM) {}
    // Called when a window of the thread is destroyed. The thread ends with its main window.
    virtual void OnWindowDestroyed(const CWnd* window);
    virtual void Delete(); // after the end: deletes the object when m_bAutoDelete is set

    CWnd* m_pMainWnd = nullptr;
    BOOL m_bAutoDelete = TRUE;
    HANDLE m_hThread = 0;
    DWORD m_nThreadID = 0;

protected:
    void BecomeCurrent(); // makes this the object of the calling thread

private:
    BOOL Filter(MSG& message);
    static DWORD Start(void* self);

    bool mRunning = false;
    int mExitCode = 0;
    MSG mMessage; // the last message taken
    POINT mLastMouse;
    UINT mLastMouseMessage = 0;
};

// The application: the object of the thread that creates it. Every command is offered to it last.
class CWinApp : public CWinThread
{
public:
    CWinApp();
    BOOL InitInstance() override { return TRUE; }
};

// Registers a window that is to get WM_IDLEUPDATECMDUI with TRUE whenever its thread becomes idle, because its commands
// may have been enabled or disabled.
void UpdateWhenIdle(HWND window);
void StopUpdatingWhenIdle(HWND window);

} // namespace platform
