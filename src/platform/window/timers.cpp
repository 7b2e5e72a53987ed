// Timers and the hooks that see every message.
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/window/thread_queue.h"

#include <algorithm>

namespace platform {

namespace {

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
    if (!handle && std::none_of(queue->timers.begin(), queue->timers.end(), same))
        id = ++queue->nextTimerId;
    std::erase_if(queue->timers, same);
    const UINT period = std::max(milliseconds, kShortest);
    queue->timers.push_back({handle, id, period, procedure, Clock::Now() + Deadline{period} * 1000});
    queue->sleeper->Wake();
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
    ThreadQueue::ForEach([&](ThreadQueue& queue) {
        std::erase_if(queue.hooks, [&](const auto& entry) { return entry.first == hook; });
    });
    return TRUE;
}

LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM removed, LPARAM message)
{
    HOOKPROC next = nullptr;
    {
        const auto& hooks = ThreadQueue::Current().hooks;
        const TreeLock lock;
        auto own = std::find_if(hooks.begin(), hooks.end(), [&](const auto& entry) { return entry.first == hook; });
        // Without its handle the caller is the last hook set, as most are.
        if (own == hooks.end() && !hooks.empty())
            own = hooks.end() - 1;
        if (own != hooks.begin())
            next = (own - 1)->second;
    }
    return next ? next(code, removed, message) : 0;
}

} // namespace platform
