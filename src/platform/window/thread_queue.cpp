#include "platform/window/thread_queue.h"

#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/text.h"
#include "platform/window/input.h"

#include <algorithm>
#include <map>

namespace platform {

namespace {

constexpr Deadline kMillisecond = 1000;
constexpr Deadline kPresentInterval = 16 * kMillisecond;
constexpr HWND kThreadMessagesOnly = 0xFFFFFFFF;

std::map<DWORD, ThreadQueue*>& Queues()
{
    static std::map<DWORD, ThreadQueue*> queues;
    return queues;
}

HandleTable<HOOKPROC>& Hooks()
{
    static HandleTable<HOOKPROC> hooks;
    return hooks;
}

} // namespace

bool MessageFilter::AllowsWindow(HWND target) const
{
    if (window == 0)
        return true;
    if (window == kThreadMessagesOnly)
        return target == 0;
    const Window* wanted = FindWindowObject(window);
    const Window* candidate = FindWindowObject(target);
    return wanted && candidate && IsInside(candidate, wanted);
}

ThreadQueue& ThreadQueue::Current()
{
    thread_local const std::unique_ptr<ThreadQueue> queue = std::make_unique<ThreadQueue>(GetCurrentThreadId());
    return *queue;
}

ThreadQueue* ThreadQueue::Find(DWORD thread)
{
    const auto found = Queues().find(thread);
    return found == Queues().end() ? nullptr : found->second;
}

ThreadQueue::ThreadQueue(DWORD id) : threadId(id), sleeper(Sleeper::Current().shared_from_this())
{
    const TreeLock lock;
    Queues()[threadId] = this;
}

ThreadQueue::~ThreadQueue()
{
    // The windows of the thread go with it; nobody is left who could hear of it.
    const TreeLock lock;
    Queues().erase(threadId);
    for (SentMessage* sent : mSent) {
        sent->done = true;
        sent->sender->Wake();
    }
    std::vector<HWND> left;
    WindowTable().ForEach([&](HWND handle, const std::unique_ptr<Window>& window) {
        if (window->queue == this)
            left.push_back(handle);
    });
    for (const HWND handle : left) {
        Window* window = FindWindowObject(handle);
        while (window->topChild)
            UnlinkWindow(window->topChild);
        UnlinkWindow(window);
        WindowTable().Remove(handle);
    }
}

// --- Arrival --------------------------------------------------------------------------------------------------------

void ThreadQueue::Post(const MSG& message, bool first)
{
    if (first)
        mPosted.push_front(message);
    else
        mPosted.push_back(message);
    mbNews = true;
    sleeper->Wake();
}

void ThreadQueue::AddInput(RawInput input)
{
    static uint64_t serial = 0;
    input.serial = ++serial;
    mbNews = true;
    // Only the last of several moves counts.
    if (input.kind == RawInput::Move && !mInput.empty() && mInput.back().kind == RawInput::Move)
        mInput.back() = std::move(input);
    else
        mInput.push_back(std::move(input));
    sleeper->Wake();
}

void ThreadQueue::WakeForPaint()
{
    if (mbPaintDue)
        return;
    mbPaintDue = true;
    mbNews = true;
    if (this != &Current())
        sleeper->Wake();
}

void ThreadQueue::DropWindow(HWND window)
{
    std::erase_if(mPosted, [&](const MSG& message) { return message.hwnd == window; });
    std::erase_if(timers, [&](const Timer& timer) { return timer.window == window; });
    if (caret.window == window)
        caret = Caret();
}

// --- Taking ---------------------------------------------------------------------------------------------------------

bool ThreadQueue::TakePosted(MSG& message, const MessageFilter& filter, bool remove)
{
    const TreeLock lock;
    for (auto posted = mPosted.begin(); posted != mPosted.end(); ++posted) {
        if (!filter.AllowsNumber(posted->message) || !filter.AllowsWindow(posted->hwnd))
            continue;
        message = *posted;
        if (remove)
            mPosted.erase(posted);
        return true;
    }
    if (quitDue && filter.AllowsNumber(WM_QUIT)) {
        message = {0, WM_QUIT, static_cast<WPARAM>(quitCode), 0, GetTickCount(), {}};
        quitDue = !remove;
        return true;
    }
    return false;
}

bool ThreadQueue::TakeInput(MSG& message, const MessageFilter& filter, bool remove)
{
    uint64_t seen = 0;
    while (true) {
        RawInput input;
        {
            const TreeLock lock;
            const auto next =
                std::find_if(mInput.begin(), mInput.end(), [&](const RawInput& raw) { return raw.serial > seen; });
            if (next == mInput.end())
                return false;
            input = *next;
        }
        seen = input.serial;
        const InputTarget target = FindInputTarget(input);
        {
            const TreeLock lock;
            const bool isLost = !target.window;
            if (!isLost && (!filter.AllowsNumber(target.message) || !filter.AllowsWindow(target.window)))
                continue;
            if (remove || isLost)
                std::erase_if(mInput, [&](const RawInput& raw) { return raw.serial == input.serial; });
            if (isLost)
                continue;
        }
        message.hwnd = target.window;
        message.message = target.message;
        message.time = input.time;
        message.pt = input.point;
        if (!remove || DeliverInput(*this, input, target, message))
            return true;
    }
}

bool ThreadQueue::TakePaint(MSG& message, const MessageFilter& filter)
{
    if (!mbPaintDue || !filter.AllowsNumber(WM_PAINT))
        return false;
    const TreeLock lock;
    Window* const within = filter.window ? FindWindowObject(filter.window) : nullptr;
    if (filter.window && !within)
        return false;
    Window* const window = FindPaint(this, within);
    if (!window) {
        mbPaintDue = within != nullptr;
        return false;
    }
#ifndef NDEBUG
    if (++window->paintsWithoutValidation == 100)
        std::fprintf(stderr, "window %08X was asked to paint 100 times and never validated\n", window->handle);
#endif
    message = {window->handle, WM_PAINT, 0, 0, GetTickCount(), {}};
    return true;
}

bool ThreadQueue::TakeTimer(MSG& message, const MessageFilter& filter, bool remove)
{
    if (timers.empty() || !filter.AllowsNumber(WM_TIMER))
        return false;
    const Deadline now = Clock::Now();
    const TreeLock lock;
    Timer* due = nullptr;
    for (Timer& timer : timers)
        if (timer.due <= now && (!due || timer.due < due->due) && filter.AllowsWindow(timer.window))
            due = &timer;
    if (!due)
        return false;
    message = {due->window, WM_TIMER, due->id, reinterpret_cast<LPARAM>(due->procedure), GetTickCount(), {}};
    if (remove) {
        if (due->killed)
            timers.erase(timers.begin() + (due - timers.data()));
        else
            due->due = now + due->period * kMillisecond;
    }
    return true;
}

void ThreadQueue::CallHooks(MSG& message, bool remove)
{
    if (!hooks.empty())
        hooks.back().second(0, remove, reinterpret_cast<LPARAM>(&message));
}

bool ThreadQueue::Take(MSG& message, const MessageFilter& filter, bool remove)
{
    ServeSentMessages();
    mbNews = false;
    message = MSG();
    if (TakePosted(message, filter, remove) || TakeInput(message, filter, remove)) {
        // Found.
    } else if (TakePaint(message, filter)) {
        // Long painting shows its progress.
        const Deadline now = Clock::Now();
        if (now - mLastPresent > kPresentInterval) {
            mLastPresent = now;
            PresentDamage(this);
        }
    } else {
        PresentDamage(this);
        mLastPresent = Clock::Now();
        if (!TakeTimer(message, filter, remove))
            return false;
    }
    if (message.message != WM_PAINT && message.message != WM_TIMER && message.pt == POINT())
        message.pt = messagePoint;
    if (remove) {
        messageTime = message.time;
        CallHooks(message, remove);
    }
    return true;
}

Deadline ThreadQueue::NextTimer() const
{
    Deadline next = kNever;
    for (const Timer& timer : timers)
        next = std::min(next, timer.due);
    return next;
}

bool ThreadQueue::HasNews()
{
    const TreeLock lock;
    return mbNews || !mSent.empty() || NextTimer() <= Clock::Now();
}

void ThreadQueue::WaitForMessages()
{
    while (!HasNews())
        sleeper->SleepUntil(NextTimer());
}

// --- Between threads ------------------------------------------------------------------------------------------------

void ThreadQueue::ServeSentMessages()
{
    while (true) {
        SentMessage* sent = nullptr;
        {
            const TreeLock lock;
            if (mSent.empty())
                return;
            sent = mSent.front();
            mSent.pop_front();
        }
        ++sending;
        const LRESULT result = CallWindow(sent->window, sent->message, sent->wParam, sent->lParam);
        --sending;
        const TreeLock lock;
        const std::shared_ptr<Sleeper> sender = sent->sender;
        sent->result = result;
        sent->done = true; // from here on the record belongs to the sender again
        sender->Wake();
    }
}

LRESULT ThreadQueue::SendFromHere(ThreadQueue& receiver, HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    SentMessage sent{window, message, wParam, lParam, sleeper};
    {
        const TreeLock lock;
        receiver.mSent.push_back(&sent);
        receiver.sleeper->Wake();
    }
    while (true) {
        {
            const TreeLock lock;
            if (sent.done)
                return sent.result;
        }
        ServeSentMessages();
        {
            const TreeLock lock;
            if (sent.done)
                return sent.result;
            if (!mSent.empty())
                continue;
        }
        sleeper->SleepUntil(kNever);
    }
}

LRESULT SendMessage(HWND handle, UINT message, WPARAM wParam, LPARAM lParam)
{
    ThreadQueue* receiver;
    WNDPROC procedure;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window) {
            SetLastError(ERROR_INVALID_HANDLE);
            return 0;
        }
        receiver = window->queue;
        procedure = window->procedure;
    }
    ThreadQueue& own = ThreadQueue::Current();
    return receiver == &own ? procedure(handle, message, wParam, lParam)
                            : own.SendFromHere(*receiver, handle, message, wParam, lParam);
}

BOOL PostMessage(HWND handle, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (handle == HWND_BROADCAST) {
        std::vector<HWND> all;
        {
            const TreeLock lock;
            for (const Window* window = TopLevels().top; window; window = window->lower)
                all.push_back(window->handle);
        }
        for (const HWND window : all)
            PostMessage(window, message, wParam, lParam);
        return TRUE;
    }
    ThreadQueue& own = ThreadQueue::Current();
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (handle && !window) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    (window ? *window->queue : own).Post({handle, message, wParam, lParam, GetTickCount(), {}});
    return TRUE;
}

BOOL PostThreadMessage(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam)
{
    const TreeLock lock;
    ThreadQueue* queue = ThreadQueue::Find(thread);
    if (!queue) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    queue->Post({0, message, wParam, lParam, GetTickCount(), {}});
    return TRUE;
}

void PostQuitMessage(int exitCode)
{
    ThreadQueue& queue = ThreadQueue::Current();
    queue.quitDue = true;
    queue.quitCode = exitCode;
    const TreeLock lock;
    queue.sleeper->Wake();
}

BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove)
{
    return message && ThreadQueue::Current().Take(*message, {window, first, last}, remove & PM_REMOVE);
}

BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last)
{
    if (!message)
        return -1;
    ThreadQueue& queue = ThreadQueue::Current();
    while (!queue.Take(*message, {window, first, last}, true))
        queue.WaitForMessages();
    return message->message != WM_QUIT;
}

BOOL WaitMessage()
{
    ThreadQueue::Current().WaitForMessages();
    return TRUE;
}

LRESULT DispatchMessage(const MSG* message)
{
    if (!message || message->message == WM_NULL)
        return 0;
    if (message->message == WM_TIMER && message->lParam) {
        reinterpret_cast<TIMERPROC>(message->lParam)(message->hwnd, WM_TIMER, message->wParam, message->time);
        return 0;
    }
    return message->hwnd ? SendMessage(message->hwnd, message->message, message->wParam, message->lParam) : 0;
}

DWORD GetMessageTime()
{
    return ThreadQueue::Current().messageTime;
}

DWORD GetMessagePos()
{
    const POINT point = ThreadQueue::Current().messagePoint;
    return MAKELONG(static_cast<unsigned>(point.x), static_cast<unsigned>(point.y));
}

BOOL InSendMessage()
{
    return ThreadQueue::Current().sending > 0;
}

DWORD MsgWaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds, DWORD)
{
    ThreadQueue& queue = ThreadQueue::Current();
    const Deadline end = DeadlineAfter(milliseconds);
    while (true) {
        const Deadline timer = queue.NextTimer();
        const DWORD result =
            WaitForHandlesOr({handles, count}, all, std::min(end, timer), [&] { return queue.HasNews(); });
        if (result != WAIT_TIMEOUT)
            return result;
        if (queue.HasNews())
            return count;
        if (end <= timer)
            return WAIT_TIMEOUT;
    }
}

DWORD GetQueueStatus(DWORD mask)
{
    const DWORD state = ThreadQueue::Current().HasNews() ? mask & QS_ALLINPUT : 0;
    return state | state << 16;
}

UINT RegisterWindowMessage(const WCHAR* name)
{
    static std::map<std::u16string, UINT> messages;
    if (!name || !*name)
        return 0;
    const TreeLock lock;
    const UINT next = 0xC000 + static_cast<UINT>(messages.size());
    return messages.try_emplace(ToUpper(std::u16string(name)), next).first->second;
}

// --- Timers ---------------------------------------------------------------------------------------------------------

ULONG_PTR SetTimer(HWND handle, ULONG_PTR id, UINT milliseconds, TIMERPROC procedure)
{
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
    const UINT period = std::max(milliseconds, 10u);
    queue->timers.push_back({handle, id, period, procedure, Clock::Now() + Deadline{period} * kMillisecond});
    if (queue != &ThreadQueue::Current())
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

// --- Hooks ----------------------------------------------------------------------------------------------------------

HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE, DWORD thread)
{
    if (kind != WH_GETMESSAGE || !procedure) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    ThreadQueue& own = ThreadQueue::Current();
    const TreeLock lock;
    ThreadQueue* queue = thread == 0 || thread == own.threadId ? &own : ThreadQueue::Find(thread);
    if (!queue)
        return 0;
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
    for (auto& [thread, queue] : Queues())
        std::erase_if(queue->hooks, [&](const auto& entry) { return entry.first == hook; });
    return TRUE;
}

LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM removed, LPARAM message)
{
    const auto& hooks = ThreadQueue::Current().hooks;
    const auto own = std::find_if(hooks.begin(), hooks.end(), [&](const auto& entry) { return entry.first == hook; });
    // Without its handle the caller is the last hook set, as most are.
    const auto end = own == hooks.end() && !hooks.empty() ? hooks.end() - 1 : own;
    return end == hooks.begin() || hooks.empty() ? 0 : (end - 1)->second(code, removed, message);
}

BOOL AttachThreadInput(DWORD, DWORD, BOOL)
{
    return TRUE;
}

} // namespace platform
