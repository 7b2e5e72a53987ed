// Timers, and hooks that see every message.
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/window/thread_queue.h"

#include <algorithm>

namespace platform {

namespace {

// The functions that use this table hold the tree lock. It only makes handles and tells whether
// they are known; calls use the copies of the procedures in the queues.
HandleTable<HOOKPROC>& Hooks()
{
    static HandleTable<HOOKPROC> hooks;
    return hooks;
}

} // namespace

ULONG_PTR SetTimer(HWND handle, ULONG_PTR id, UINT milliseconds, TIMERPROC procedure)
{
    constexpr UINT kShortest = 10;
    ThreadQueue* queue = &ThreadQueue::Current();
    const TreeLock lock;
    if (handle) {
        const Window* window = FindWindowObject(handle);
        if (!window) {
            SetLastError(ERROR_INVALID_HANDLE);
            return 0;
        }
        queue = window->queue;
    }
    const auto same = [&](const ThreadQueue::Timer& timer) { return timer.window == handle && timer.id == id; };
    // Without a window, the given id counts only if the thread already has such a timer, which is
    // then replaced. Otherwise it is ignored, and the number comes from a counter that starts at
    // 0x7000.
    if (!handle && std::none_of(queue->timers.begin(), queue->timers.end(), same))
        id = ++queue->nextTimerId;
    // This also removes a killed timer that still waits for its last tick.
    std::erase_if(queue->timers, same);
    const UINT period = std::max(milliseconds, kShortest);
    // A request for 5 is raised to 10 and falls due 10000 clock units from now.
    queue->timers.push_back({handle, id, period, procedure, Clock::Now() + Deadline{period} * 1000});
    // The timer may belong to another thread, which may already sleep until a later deadline.
    queue->sleeper->Wake();
    // 0 means failure, so a window's timer with the id 0 returns 1. It is still stored under 0.
    return id ? id : 1;
}

BOOL KillTimer(HWND handle, ULONG_PTR id)
{
    ThreadQueue* queue = &ThreadQueue::Current();
    const TreeLock lock;
    if (const Window* window = FindWindowObject(handle))
        queue = window->queue;
    const auto timer = std::find_if(queue->timers.begin(), queue->timers.end(), [&](const ThreadQueue::Timer& known) {
        return known.window == handle && known.id == id && !known.killed;
    });
    if (timer == queue->timers.end())
        return FALSE;
    // An overdue timer stays in the list for its last tick. The search above skips it from now on,
    // so a second call returns FALSE.
    if (timer->due <= Clock::Now())
        timer->killed = true;
    else
        queue->timers.erase(timer);
    return TRUE;
}

HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE, DWORD thread)
{
    ThreadQueue& own = ThreadQueue::Current();
    const TreeLock lock;
    ThreadQueue* queue = thread == 0 ? &own : ThreadQueue::Find(thread);
    if (kind != WH_GETMESSAGE || !procedure || !queue) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    const HHOOK hook = Hooks().Add(procedure);
    queue->hooks.emplace_back(hook, procedure);
    return hook;
}

BOOL UnhookWindowsHookEx(HHOOK hook)
{
    const TreeLock lock;
    if (!Hooks().Find(hook))
        return FALSE;
    Hooks().Remove(hook);
    // The handle does not tell which thread the hook was set for, so all queues are searched.
    ThreadQueue::ForEach([&](ThreadQueue& queue) {
        std::erase_if(queue.hooks, [&](const auto& entry) { return entry.first == hook; });
    });
    return TRUE;
}

// The hook that is running on this thread. CallNextHookEx uses it, because hook procedures often do not know their own
// handle.
static thread_local HHOOK runningHook = 0;

// Hooks run in the reverse order in which they were set. With `above` 0, this begins with the last one.
static LRESULT CallHookBelow(HHOOK above, int code, WPARAM removed, LPARAM message)
{
    // A copy, so that the procedure runs without the lock.
    std::pair<HHOOK, HOOKPROC> next;
    {
        const auto& hooks = ThreadQueue::Current().hooks;
        const TreeLock lock;
        // For 0, the search stops at the end, and one step back is the last hook. In an empty list
        // the end is also the beginning, so the result is 0.
        const auto place = std::ranges::find(hooks, above, &std::pair<HHOOK, HOOKPROC>::first);
        if (place == hooks.begin())
            return 0;
        next = *(place - 1);
    }
    // Hooks nest: with A set before B, B runs first, and its CallNextHookEx runs A. Afterwards B
    // must be the running hook again.
    const HHOOK former = std::exchange(runningHook, next.first);
    const LRESULT result = next.second(code, removed, message);
    runningHook = former;
    return result;
}

void ThreadQueue::CallHooks(MSG& message)
{
    CallHookBelow(0, 0, PM_REMOVE, reinterpret_cast<LPARAM>(&message));
}

LRESULT CallNextHookEx(HHOOK, int code, WPARAM removed, LPARAM message)
{
    return CallHookBelow(runningHook, code, removed, message);
}

} // namespace platform
