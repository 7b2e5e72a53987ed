// Sends, posts, takes and dispatches messages.
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/text.h"
#include "platform/window/thread_queue.h"

#include <algorithm>
#include <map>

namespace platform {

namespace {

// `procedure` is only set when the window belongs to this thread.
struct Receiver
{
    // Null together with `known` means that the window belongs to another thread.
    WNDPROC procedure = nullptr;
    bool known = false;
};

// Copies what is needed under the lock, so that the procedure can be called after its release.
Receiver ReceiverOf(HWND handle)
{
    const ThreadQueue& own = ThreadQueue::Current();
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!window)
        return {};
    return {window->queue == &own ? window->procedure : nullptr, true};
}

// Expects a known receiver. Windows of this thread are called directly, without passing through
// the queue; others are reached through SendAcross.
LRESULT Send(const Receiver& receiver, HWND handle, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (!receiver.procedure)
        return ThreadQueue::Current().SendAcross(handle, message, wParam, lParam);
    return receiver.procedure(handle, message, wParam, lParam);
}

} // namespace

// --- Sending --------------------------------------------------------------------------------------------------------

LRESULT CallWindow(HWND handle, UINT message, WPARAM wParam, LPARAM lParam)
{
    // An unknown handle quietly gives 0, whereas SendMessage also sets the last error.
    const Receiver receiver = ReceiverOf(handle);
    return receiver.known ? Send(receiver, handle, message, wParam, lParam) : 0;
}

// The time limit applies only to windows of other threads. A procedure of this thread is called
// directly and may take as long as it likes.
void NotifyWindow(HWND handle, UINT message, WPARAM wParam, LPARAM lParam)
{
    constexpr DWORD kTimeout = 200;
    const Receiver receiver = ReceiverOf(handle);
    if (receiver.procedure)
        Send(receiver, handle, message, wParam, lParam);
    else if (receiver.known)
        ThreadQueue::Current().SendAcross(handle, message, wParam, lParam, kTimeout);
}

// Gives 0 for an unknown handle, for a window without a parent and for a parent that belongs to
// another thread.
HWND ParentOfThread(HWND handle)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    const Window* parent = window ? window->parent : nullptr;
    return parent && parent->queue == window->queue ? parent->handle : 0;
}

LRESULT SendMessage(HWND handle, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (handle == HWND_BROADCAST) {
        // The loop works on a list of handles, and CallWindow skips those that have vanished by
        // their turn. The single results are dropped.
        for (const HWND window : TopLevelHandles())
            CallWindow(window, message, wParam, lParam);
        return 1;
    }
    const Receiver receiver = ReceiverOf(handle);
    if (!receiver.known) {
        SetLastError(ERROR_INVALID_HANDLE);
        return 0;
    }
    return Send(receiver, handle, message, wParam, lParam);
}

LRESULT CallWindowProc(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    return procedure ? procedure(window, message, wParam, lParam) : DefWindowProc(window, message, wParam, lParam);
}

// --- Posting --------------------------------------------------------------------------------------------------------

BOOL PostMessage(HWND handle, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (handle == HWND_BROADCAST) {
        for (const HWND window : TopLevelHandles())
            PostMessage(window, message, wParam, lParam);
        return TRUE;
    }
    // A thread that only posts to windows of other threads gets no queue of its own, because it might never read it.
    ThreadQueue* const own = handle ? nullptr : &ThreadQueue::Current();
    // Held until the message is posted, so that the window cannot go away between finding it and
    // using its queue.
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    // Handle 0 is allowed: the message then goes to the calling thread's own queue without a
    // window.
    if (handle && !window) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    (window ? *window->queue : *own).Post({handle, message, wParam, lParam, GetTickCount(), Input().pointer});
    return TRUE;
}

BOOL PostThreadMessage(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam)
{
    const TreeLock lock;
    // Fails for a thread that has no queue.
    ThreadQueue* queue = ThreadQueue::Find(thread);
    if (!queue) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    queue->Post({0, message, wParam, lParam, GetTickCount(), Input().pointer});
    return TRUE;
}

void PostQuitMessage(int exitCode)
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    queue.PostQuit(exitCode);
}

// --- Taking messages ------------------------------------------------------------------------------------------------

BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove)
{
    // Never waits. Of the flags in `remove`, only PM_REMOVE counts.
    return message && ThreadQueue::Current().Take(*message, {window, first, last}, remove & PM_REMOVE);
}

BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last)
{
    if (!message)
        return -1;
    ThreadQueue& queue = ThreadQueue::Current();
    // Waking up does not mean that a message passes the filter, so Take is tried again after each
    // wait.
    while (!queue.Take(*message, {window, first, last}, true))
        queue.WaitForMessages();
    // WM_QUIT is stored in `message` like any other, but ends the caller's loop by returning
    // FALSE. The -1 above is not zero, so a loop that tests only for FALSE would go on.
    return message->message != WM_QUIT;
}

// For loops that run inside another message loop. The WM_QUIT taken here is posted again with the
// same exit code, so that the outer loop ends, too.
bool GetInnerMessage(MSG* message)
{
    if (GetMessage(message, 0, 0, 0))
        return true;
    PostQuitMessage(static_cast<int>(message->wParam));
    return false;
}

LRESULT DispatchMessage(const MSG* message)
{
    if (!message || message->message == WM_NULL)
        return 0;
    // A timer with a callback bypasses the window procedure; with `lParam` 0 it is dispatched like
    // other messages.
    if (message->message == WM_TIMER && message->lParam) {
        reinterpret_cast<TIMERPROC>(message->lParam)(message->hwnd, WM_TIMER, message->wParam, message->time);
        return 0;
    }
    return CallWindow(message->hwnd, message->message, message->wParam, message->lParam);
}

DWORD GetMessageTime()
{
    return ThreadQueue::Current().messageTime;
}

// --- Waiting --------------------------------------------------------------------------------------------------------

BOOL WaitMessage()
{
    ThreadQueue::Current().WaitForMessages();
    return TRUE;
}

// Returns `count` when messages have arrived, which is one past the last handle index.
DWORD MsgWaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds, DWORD)
{
    if (count > 0 && !handles) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return WAIT_FAILED;
    }
    ThreadQueue& queue = ThreadQueue::Current();
    // Fixed once, so that waking for timers does not extend the caller's time.
    const Deadline end = DeadlineAfter(milliseconds);
    PresentDamage(queue);
    while (true) {
        // A call with 0 milliseconds only polls and does not count as idle.
        if (milliseconds != 0 && !queue.HasNewMessages())
            queue.RunIdleHook(false);
        // The wait also ends when a timer or input falls due. With a limit of 100 ms and a timer
        // after 30 ms, it wakes at 30, checks for messages and then waits for the rest.
        const Deadline timer = std::min(queue.NextTimer(), queue.NextInput());
        const DWORD result =
            WaitForHandlesOr({handles, count}, all, std::min(end, timer), [&] { return queue.HasNewMessages(); });
        if (result != WAIT_TIMEOUT)
            return result;
        if (queue.HasNewMessages())
            return count;
        // The caller's limit was the earlier one, so the time is really up.
        if (end <= timer)
            return WAIT_TIMEOUT;
    }
}

UINT RegisterWindowMessage(const WCHAR* name)
{
    static std::map<std::u16string, UINT> messages; // guarded by the tree lock
    if (!name || !*name)
        return 0;
    const TreeLock lock;
    // Used only when the name is new: the first name gets 0xC000, the second 0xC001. Entries are
    // never removed, so the size never gives a number twice. Names that differ only in case share
    // one.
    const UINT next = 0xC000 + static_cast<UINT>(messages.size());
    return messages.try_emplace(ToUpper(std::u16string(name)), next).first->second;
}

} // namespace platform
