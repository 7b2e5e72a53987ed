// The loop of a thread with windows.
#include "platform/framework/thread.h"

#include "platform/dialog/dialog.h"
#include "platform/framework/handling.h"
#include "platform/framework/wnd.h"

#include <algorithm>
#include <vector>

namespace platform {

namespace {

// Both variables exist once per thread, so they need no lock: code running on a thread sees just
// that thread's object and list. BecomeCurrent sets the pointer, and Start and the destructor
// clear it.
thread_local CWinThread* gThread = nullptr;
thread_local std::vector<HWND> gIdleWindows;

} // namespace

CWinThread::~CWinThread()
{
    // The object may be destroyed on a thread whose current object is another one; that pointer
    // has to stay.
    if (gThread == this)
        gThread = nullptr;
    if (m_hThread)
        CloseHandle(m_hThread);
}

CWinThread* CWinThread::Current()
{
    return gThread;
}

void CWinThread::BecomeCurrent()
{
    gThread = this;
    m_nThreadID = GetCurrentThreadId();
    // Dialogs and message boxes run loops of their own, which must also use the thread's filter.
    SetLoopFilter([](MSG* message) -> BOOL {
        // The object is looked up for each message instead of being captured, so once it is gone
        // the filter answers false and touches nothing.
        CWinThread* thread = Current();
        return thread && thread->Filter(*message);
    });
}

// Returns true when the message needs no dispatching any more.
BOOL CWinThread::Filter(MSG& message)
{
    // WM_NULL is dropped here. When Take returns true, PreTranslateMessage is not asked.
    if (message.message == WM_NULL || (!FilteredMessage::Take(message) && PreTranslateMessage(&message)))
        return TRUE;
    // WalkPreTranslateTree may have noted the message meanwhile, so Take is called again before
    // the message goes on.
    FilteredMessage::Take(message);
    // A timer without a window still has its procedure, which DispatchMessage calls. Other
    // messages without a window have nowhere to be dispatched to and go to OnThreadMessage.
    if (message.hwnd || message.message == WM_TIMER)
        return FALSE;
    OnThreadMessage(message.message, message.wParam, message.lParam);
    return TRUE;
}

BOOL CWinThread::CreateThread(DWORD flags, UINT stackSize, void* security)
{
    if (m_hThread)
        return FALSE;
    // The thread may delete the object before this function returns, so it starts only when all members are set.
    const HANDLE thread =
        platform::CreateThread(security, stackSize, Start, this, flags | CREATE_SUSPENDED, &m_nThreadID);
    m_hThread = thread;
    // Once resumed, the thread may run to its end and delete the object, so from here on the local
    // handle is used instead of m_hThread.
    if (thread && !(flags & CREATE_SUSPENDED))
        platform::ResumeThread(thread);
    return thread != 0;
}

DWORD CWinThread::Start(void* self)
{
    auto* thread = static_cast<CWinThread*>(self);
    thread->BecomeCurrent();
    if (thread->InitInstance())
        thread->Run();
    // ExitInstance runs even when InitInstance returned false. Its result is fetched before
    // Delete, after which the object may be gone.
    const int code = thread->ExitInstance();
    gThread = nullptr;
    thread->Delete();
    return static_cast<DWORD>(code);
}

int CWinThread::ExitInstance()
{
    return mExitCode;
}

int CWinThread::Run()
{
    mRunning = true;
    bool idle = true;
    LONG count = 0;
    // While the queue is empty, OnIdle runs with 0, 1, 2 and so on until it returns false; then
    // PumpMessage waits. A message for which IsIdleMessage is true restarts the count at 0. One
    // for which it is false leaves both variables alone, so a finished idle phase is not repeated,
    // and an interrupted one goes on with the next number.
    for (;;) {
        MSG next;
        while (idle && !PeekMessage(&next, 0, 0, 0, PM_NOREMOVE))
            idle = OnIdle(count++);
        do {
            if (!PumpMessage()) {
                mRunning = false;
                return mExitCode;
            }
            if (IsIdleMessage(&mMessage)) {
                idle = true;
                count = 0;
            }
        } while (PeekMessage(&next, 0, 0, 0, PM_NOREMOVE));
    }
}

BOOL CWinThread::PumpMessage()
{
    MSG message;
    if (!GetMessage(&message, 0, 0, 0)) {
        mExitCode = static_cast<int>(message.wParam);
        return FALSE;
    }
    // Run passes this copy to IsIdleMessage after the message was handled. It is taken first
    // because Filter gets the local one by reference.
    mMessage = message;
    if (Filter(message))
        return TRUE;
    TranslateMessage(&message);
    DispatchMessage(&message);
    return TRUE;
}

// Escape gives up what the user drags. The window that has the keyboard does that itself.
static bool GivesUpDrag(const MSG& message)
{
    const bool isEscape = message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE;
    // A negative GetKeyState means that the button is down.
    const HWND dragged = isEscape && GetKeyState(VK_LBUTTON) < 0 ? GetCapture() : 0;
    if (!dragged || dragged == GetFocus())
        return false;
    SendMessage(dragged, WM_CANCELMODE, 0, 0);
    return true;
}

BOOL CWinThread::PreTranslateMessage(MSG* message)
{
    // The drag comes first, so an Escape that ends it is not offered to the windows.
    return GivesUpDrag(*message) || CWnd::WalkPreTranslateTree(0, message);
}

BOOL CWinThread::OnIdle(LONG count)
{
    if (count == 0) {
        // The list is copied, because a handler may destroy windows and remove them from it.
        const std::vector<HWND> windows = gIdleWindows;
        for (const HWND window : windows)
            SendMessage(window, WM_IDLEUPDATECMDUI, TRUE, 0);
    }
    return FALSE;
}

BOOL CWinThread::IsIdleMessage(const MSG* message)
{
    if (message->message == WM_MOUSEMOVE || message->message == WM_NCMOUSEMOVE) {
        // After a WM_MOUSEMOVE at 10, 10, a second one there gives false, but a WM_NCMOUSEMOVE at
        // the same spot gives true, because the kind is compared too.
        if (mLastMouse == message->pt && mLastMouseMessage == message->message)
            return FALSE;
        mLastMouse = message->pt;
        mLastMouseMessage = message->message;
        return TRUE;
    }
    return message->message != WM_PAINT;
}

void CWinThread::OnWindowDestroyed(const CWnd* window)
{
    if (m_pMainWnd != window)
        return;
    m_pMainWnd = nullptr;
    // Outside Run no loop of this object is there to take the WM_QUIT.
    if (mRunning)
        PostQuitMessage(0);
}

void CWinThread::Delete()
{
    if (m_bAutoDelete)
        delete this;
}

CWinApp::CWinApp()
{
    m_bAutoDelete = FALSE;
    BecomeCurrent();
}

void UpdateWhenIdle(HWND window)
{
    // Removing it first keeps a window in the list once, however often it is registered. Both
    // functions work on the calling thread's list, so they have to be called on the same thread.
    StopUpdatingWhenIdle(window);
    gIdleWindows.push_back(window);
}

void StopUpdatingWhenIdle(HWND window)
{
    std::erase(gIdleWindows, window);
}

} // namespace platform
