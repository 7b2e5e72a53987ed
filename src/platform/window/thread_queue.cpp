/*
 * Gives a thread a queue from which it takes posted messages, input, paint requests and timers,
 * and through which other threads run functions on it. Whatever arrives is stored, marked by a
 * flag and followed by a wake of the thread's sleeper; WaitForMessages sleeps until then or until
 * the next timer or input is due. Take first runs the waiting calls and then looks for one
 * message, with timers last. SendAcross queues a call on the receiving thread and serves its own
 * calls until the answer is there. The queues, their contents and the window tree are shared
 * between threads under TreeLock, which is released while calls run.
 */
#include "platform/window/thread_queue.h"

#include "platform/system/clock.h"
#include "platform/system/threads.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <map>

namespace platform {

namespace {

constexpr Deadline kMillisecond = 1000;
// 16 * 1000 = 16000 units of a Deadline. While paint messages follow each other, Take presents no
// more often than this.
constexpr Deadline kPresentInterval = 16 * kMillisecond;
// As the window of a filter, this admits only messages that belong to no window, whereas 0 admits
// messages for any window or none.
constexpr HWND kThreadMessagesOnly = 0xFFFFFFFF;

std::atomic<IdleHook> idleHook{nullptr};

std::map<DWORD, ThreadQueue*>& Queues()
{
    // Never deleted, because threads may outlive static objects.
    static auto* queues = new std::map<DWORD, ThreadQueue*>;
    return *queues;
}

// Destroys the windows of a thread that ends. They get no messages, because no handler can run any more.
void EraseWindowsOf(const ThreadQueue* queue)
{
    std::vector<HWND> topLevels;
    {
        const TreeLock lock;
        std::vector<HWND> left;
        // The handles are collected first, because EraseTree must not change the table while
        // ForEach walks through it.
        WindowTable().ForEach([&](HWND handle, const std::unique_ptr<Window>& window) {
            if (window->queue == queue)
                left.push_back(handle);
        });
        for (const HWND handle : left) {
            Window* window = FindWindowObject(handle);
            if (!window) // was destroyed with its parent
                continue;
            if (window->top)
                topLevels.push_back(handle);
            else
                MarkUncovered(window->parent, window->rect);
            EraseTree(window);
        }
    }
    // By now the windows are gone from the tree, so the handles alone are passed on, outside the
    // lock.
    for (const HWND handle : topLevels)
        GetDisplay().Destroy(handle);
}

} // namespace

bool RunOnThread(DWORD thread, std::function<void()> run, DWORD timeout)
{
    if (thread == GetCurrentThreadId()) {
        run();
        return true;
    }
    // Shared by the caller and the queued function. If the caller gives up after the timeout, the
    // event stays open until the function has set it.
    struct Done
    {
        HANDLE event = CreateEvent(nullptr, TRUE, FALSE);
        ~Done() { CloseHandle(event); }
    };
    const auto done = std::make_shared<Done>();
    {
        // The lock is held from the search to the queueing, so that the queue cannot be removed in
        // between.
        const TreeLock lock;
        ThreadQueue* const queue = ThreadQueue::Find(thread);
        if (!queue)
            return false;
        queue->Call([done, run = std::move(run)] {
            run();
            SetEvent(done->event);
        });
    }
    return WaitForSingleObject(done->event, timeout) == WAIT_OBJECT_0;
}

void SetIdleHook(IdleHook hook)
{
    idleHook = hook;
}

bool MessageFilter::AllowsWindow(HWND target) const
{
    if (window == 0)
        return true;
    if (window == kThreadMessagesOnly)
        return target == 0;
    // A filter for a window that no longer exists admits nothing.
    const Window* wanted = FindWindowObject(window);
    return wanted && IsInside(FindWindowObject(target), wanted);
}

// --- Creation and destruction ----------------------------------------------------------------------------------------

namespace {

// A plain pointer and a plain flag have no destructors, so they can still be read while the
// thread's other objects are being destroyed.
thread_local ThreadQueue* tCurrentQueue = nullptr;
thread_local bool tIsThreadEnding = false;

struct QueueOwner
{
    std::unique_ptr<ThreadQueue> queue;
    ~QueueOwner()
    {
        // The pointer is cleared only afterwards, so code that runs during the queue's destruction
        // still gets this queue from Current instead of creating another.
        queue.reset();
        tCurrentQueue = nullptr;
        tIsThreadEnding = true;
    }
};
thread_local QueueOwner tQueueOwner;

} // namespace

ThreadQueue& ThreadQueue::Current()
{
    if (!tCurrentQueue) {
        auto made = std::make_unique<ThreadQueue>(GetCurrentThreadId());
        tCurrentQueue = made.get();
        // Once tQueueOwner has been destroyed, nothing may be stored in it. A queue made that late
        // has no owner and stays registered.
        if (!tIsThreadEnding)
            tQueueOwner.queue = std::move(made);
        else
            made.release(); // kept for objects that are destroyed after everything else
    }
    return *tCurrentQueue;
}

// Needs the lock for as long as the result is used, because the destructor takes a queue out of
// the map under that lock.
ThreadQueue* ThreadQueue::Find(DWORD thread)
{
    const auto found = Queues().find(thread);
    return found == Queues().end() ? nullptr : found->second;
}

int ThreadQueue::Count()
{
    return static_cast<int>(Queues().size());
}

void ThreadQueue::ForEach(const std::function<void(ThreadQueue&)>& visit)
{
    for (const auto& [thread, queue] : Queues())
        visit(*queue);
}

ThreadQueue::ThreadQueue(DWORD id)
    : threadId(id)
    , sleeper(Sleeper::Current().shared_from_this())
{
    // The first queue is created before the first window, so this is the place to connect the display.
    static const bool connected = (SetDisplayListener(&DisplayInput()), true);
    (void)connected;
    // From here on other threads can find the queue, so its registration comes last.
    const TreeLock lock;
    Queues()[threadId] = this;
}

ThreadQueue::~ThreadQueue()
{
    EraseWindowsOf(this);
    const TreeLock lock;
    Queues().erase(threadId);
    if (Input().handler == this)
        Input().handler = nullptr;
    // SendAcross on another thread waits for `done`. Calls that never ran are marked as done so
    // that their senders stop waiting; they get the result with which Sent was created.
    for (const QueuedCall& call : mCalls)
        if (call.sent) {
            call.sent->done = true;
            call.sent->sender->Wake();
        }
}

// --- Arrival --------------------------------------------------------------------------------------------------------

void ThreadQueue::Post(const MSG& message)
{
    // Takes no lock itself. TakePosted searches and erases under the lock, so the caller must hold
    // it.
    mPosted.push_back(message);
    mbHasNewMessages = true;
    sleeper->Wake();
}

void ThreadQueue::PostCharacters(const MSG& key, std::u16string_view text)
{
    const UINT kind = key.message == WM_SYSKEYDOWN ? WM_SYSCHAR : WM_CHAR;
    // Goes backwards because each message is put at the front: for "ab", first b and then a is
    // inserted, so a is taken first, and both come before everything already posted.
    for (auto character = text.rbegin(); character != text.rend(); ++character)
        mPosted.push_front({key.hwnd, kind, *character, key.lParam, key.time, key.pt});
    mbHasNewMessages = true;
}

void ThreadQueue::PostQuit(int exitCode)
{
    // Kept as a flag instead of a posted message, so that TakePosted can report it after the
    // posted ones. A second call replaces the exit code.
    mbQuitDue = true;
    mQuitCode = exitCode;
    mbHasNewMessages = true;
    sleeper->Wake();
}

void ThreadQueue::WakeForInput()
{
    mbHasNewMessages = true;
    sleeper->Wake();
}

void ThreadQueue::WakeForPaint()
{
    // mbPaintDue alone is not enough to skip the wake. Take clears mbHasNewMessages but may leave
    // mbPaintDue set, and the thread may be asleep by now.
    if (mbPaintDue && mbHasNewMessages)
        return;
    mbPaintDue = true;
    mbHasNewMessages = true;
    sleeper->Wake();
}

void ThreadQueue::DropWindow(HWND window)
{
    std::erase_if(mPosted, [&](const MSG& message) { return message.hwnd == window; });
    std::erase_if(timers, [&](const Timer& timer) { return timer.window == window; });
}

// Needs the lock, because HandleCalls takes calls from the same list on the queue's own thread.
void ThreadQueue::AddCall(QueuedCall call)
{
    mCalls.push_back(std::move(call));
    sleeper->Wake();
}

void ThreadQueue::Call(std::function<void()> call)
{
    // The comma expression runs the function and then yields 0. Without a Sent, nobody is told
    // when the call is done.
    AddCall({[run = std::move(call)] { return run(), LRESULT{0}; }});
}

// --- Taking messages ------------------------------------------------------------------------------------------------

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
    // Reached only when no posted message passes the filter. The window of the filter is not
    // asked, so WM_QUIT also arrives while waiting for one window's messages. Looking without
    // removing leaves it due.
    if (mbQuitDue && filter.AllowsNumber(WM_QUIT)) {
        message = {0, WM_QUIT, static_cast<WPARAM>(mQuitCode), 0, GetTickCount(), messagePoint};
        mbQuitDue = !remove;
        return true;
    }
    return false;
}

// Paint messages are not stored but made from the state of the windows. There is no `remove` here,
// because a window is found again until it no longer needs painting.
bool ThreadQueue::TakePaint(MSG& message, const MessageFilter& filter)
{
    if (!filter.AllowsNumber(WM_PAINT))
        return false;
    const TreeLock lock;
    Window* const within = filter.window ? FindWindowObject(filter.window) : nullptr;
    if (!mbPaintDue || (filter.window && !within))
        return false;
    Window* const window = FindPaint(this, within);
    if (!window) {
        // Only a search through all windows of the queue proves that nothing is left to paint.
        // After a search inside one window, others may still be due.
        mbPaintDue = within != nullptr;
        return false;
    }
#ifndef NDEBUG
    if (++window->paintsWithoutValidation == 100)
        std::fprintf(stderr, "window %08X was asked to paint 100 times and never validated\n", window->handle);
#endif
    message = {window->handle, WM_PAINT, 0, 0, GetTickCount(), messagePoint};
    return true;
}

bool ThreadQueue::TakeTimer(MSG& message, const MessageFilter& filter, bool remove)
{
    const TreeLock lock;
    if (timers.empty() || !filter.AllowsNumber(WM_TIMER))
        return false;
    // Compares with the time at which Take began, not with the clock, so one look judges all
    // timers by the same moment.
    const auto isDue = [&](const Timer& timer) { return timer.due <= mLastLook && filter.AllowsWindow(timer.window); };
    auto next = timers.end();
    for (auto timer = timers.begin(); timer != timers.end(); ++timer)
        if (isDue(*timer) && (next == timers.end() || timer->due < next->due))
            next = timer;
    if (next == timers.end())
        return false;
    message = {next->window,   WM_TIMER,    next->id, reinterpret_cast<LPARAM>(next->procedure),
               GetTickCount(), messagePoint};
    // A killed timer still delivers its due message and is then erased. Others count from this
    // look and do not catch up: with a period of 10 ms, a timer due at 100 and taken at 135 is
    // next due at 145, and sends one message, not four.
    if (remove && next->killed)
        timers.erase(next);
    else if (remove)
        next->due = mLastLook + next->period * kMillisecond;
    return true;
}

// The user may press a key before he releases another one. So what has become of each press is kept until its release.
static void FollowKey(const MSG& message, KeyUse& use)
{
    thread_local std::array<KeyUse, 256> uses{};
    thread_local size_t lastKey = 0;
    const bool isDown = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    if (!isDown && message.message != WM_KEYUP && message.message != WM_SYSKEYUP)
        return;
    // `use` belongs to the last key and may have changed since, so it is saved before the switch.
    // Press A, press B, release A: the second step saves A's value and starts B with None, and the
    // third saves B's and brings A's back.
    uses[lastKey] = use;
    lastKey = message.wParam % uses.size();
    const bool isRepeated = message.lParam & LPARAM{1} << 30;
    use = isDown && !isRepeated ? KeyUse::None : uses[lastKey];
}

bool ThreadQueue::Take(MSG& message, const MessageFilter& filter, bool remove)
{
    HandleCalls();
    message = MSG();
    const Deadline now = Clock::Now();
    {
        const TreeLock lock;
        // Cleared before the search, so that whatever arrives during it sets the flag again and is
        // not missed.
        mbHasNewMessages = false;
        mLastLook = now;
        FinishInput(filter);
    }
    if (TakePosted(message, filter, remove) || TakeInput(message, filter, remove)) {
        // There is a message.
    } else if (TakePaint(message, filter)) {
        // Long painting is shown step by step.
        if (now - mLastPresent > kPresentInterval) {
            mLastPresent = now;
            PresentDamage(*this);
        }
    } else {
        mLastPresent = now;
        PresentDamage(*this);
        // TakeInput is asked a second time after this check, before the timers get their turn.
        CheckWindowUnderPointer();
        if (!TakeInput(message, filter, remove) && !TakeTimer(message, filter, remove))
            return false;
    }
    if (remove) {
        messageTime = message.time;
        // Adds 1 for each removed message except timers.
        taken += message.message != WM_TIMER;
        FollowKey(message, keyUse);
        CallHooks(message);
        // The thread has not looked at the messages behind this one.
        const TreeLock lock;
        mbHasNewMessages = true;
    }
    return true;
}

// --- Waiting --------------------------------------------------------------------------------------------------------

Deadline ThreadQueue::NextTimer() const
{
    const TreeLock lock;
    Deadline next = kNever;
    // Timers that were due at the last look are left out. Take may have passed over them because
    // of its filter, and counting them would keep WaitForMessages from ever sleeping.
    for (const Timer& timer : timers)
        if (timer.due > mLastLook)
            next = std::min(next, timer.due);
    return next;
}

bool ThreadQueue::HasNewMessages()
{
    const TreeLock lock;
    if (!mCalls.empty())
        return true;
    // The flag may be set although nothing is left, since Take sets it after each message it
    // removes. So it is checked against what is really there.
    if (mbHasNewMessages) {
        const bool timerLeft =
            std::any_of(timers.begin(), timers.end(), [&](const Timer& timer) { return timer.due <= mLastLook; });
        mbHasNewMessages =
            !mPosted.empty() || mbQuitDue || FindInput(0) || timerLeft || (mbPaintDue && FindPaint(this, nullptr));
    }
    return mbHasNewMessages || std::min(NextTimer(), NextInput()) <= Clock::Now();
}

bool ThreadQueue::RunIdleHook(bool mayWait)
{
    // Read once, so that a change by another thread cannot come between the test and the call.
    const IdleHook hook = idleHook;
    return hook && hook(mayWait);
}

void ThreadQueue::WaitForMessages()
{
    while (!HasNewMessages()) {
        PresentDamage(*this); // shows what was drawn outside of paint messages
        // The hook can end the wait by returning true, even when there is no message.
        if (RunIdleHook(true))
            return;
        sleeper->SleepUntil(std::min(NextTimer(), NextInput()));
    }
}

// --- Between threads ------------------------------------------------------------------------------------------------

void ThreadQueue::HandleCalls()
{
    while (true) {
        QueuedCall call;
        {
            const TreeLock lock;
            mbKeepsOthersWaiting = false;
            if (mCalls.empty())
                return;
            // Taken out under the lock but run without it, because the function may itself send,
            // wait and come back into HandleCalls. `serving` counts how deep these calls are
            // nested.
            call = std::move(mCalls.front());
            mCalls.pop_front();
        }
        ++serving;
        const LRESULT result = call.run();
        --serving;
        if (!call.sent)
            continue;
        const TreeLock lock;
        const std::shared_ptr<Sleeper> sender = call.sent->sender;
        // The result and `done` change under one lock, so a sender that sees `done` also sees the
        // result.
        call.sent->result = result;
        call.sent->done = true;
        sender->Wake();
    }
}

// While this thread waits for the answer, it handles what others send to it. Two threads that send to each other would
// otherwise wait for ever.
LRESULT ThreadQueue::SendAcross(HWND handle, UINT message, WPARAM wParam, LPARAM lParam, DWORD timeout)
{
    const auto sent = std::make_shared<Sent>(Sent{sleeper});
    const Deadline deadline = DeadlineAfter(timeout);
    DWORD thread = 0;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window)
            return 0;
        // The number is kept instead of the queue, which may be gone by the time the wait ends.
        thread = window->queue->threadId;
        window->queue->AddCall({[=] { return CallWindow(handle, message, wParam, lParam); }, sent});
        // The receiver has already let a sender time out and has not served calls since, so a
        // sender with a time limit does not wait. Its call stays queued and can still run later.
        if (timeout != INFINITE && window->queue->mbKeepsOthersWaiting)
            return 0;
    }
    while (true) {
        {
            const TreeLock lock;
            if (sent->done)
                return sent->result;
        }
        HandleCalls();
        {
            // The answer may have come while HandleCalls ran, and so may new calls. Both are
            // checked before going to sleep.
            const TreeLock lock;
            if (sent->done)
                return sent->result;
            if (!mCalls.empty())
                continue;
        }
        if (sleeper->SleepUntil(deadline))
            continue;
        // The deadline has passed. If the answer arrived at the last moment, it is returned and
        // the receiver is not marked; otherwise this is the initial result.
        const TreeLock lock;
        if (ThreadQueue* const other = Find(thread); other && !sent->done)
            other->mbKeepsOthersWaiting = true;
        return sent->result;
    }
}

} // namespace platform
