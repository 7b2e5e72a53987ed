/*
 * Starts detached kernel threads behind handles, numbers threads, and holds the slow path of the
 * critical section. CreateThread registers a Thread object, and Run passes it to a new kernel
 * thread, either at once or later from ResumeThread. One shared counter supplies the numbers, also
 * for threads that were not created here. A thread that fails to get a critical section lists its
 * Sleeper and retries after each wake-up.
 */
#include "platform/system/threads.h"

#include "platform/system/errors.h"
#include "platform/system/objects.h"
#include "platform/system/signal_stack.h"

#include <algorithm>
#include <pthread.h>

namespace platform {

constinit thread_local DWORD tThreadId = 0;

namespace {

std::atomic<DWORD> gLastThreadId{0};

class Thread : public RunningObject
{
public:
    Thread(LPTHREAD_START_ROUTINE start, void* argument, size_t stackSize)
        : id(++gLastThreadId)
        , mStart(start)
        , mArgument(argument)
        , mStackSize(stackSize)
    {
    }

    // The thread keeps its own record alive until it has ended.
    static bool Run(const std::shared_ptr<Thread>& thread)
    {
        struct Start
        {
            std::shared_ptr<Thread> thread;
            std::shared_ptr<Sleeper> sleeper;
        };
        // The new thread takes over this block and frees it when its body ends.
        auto* start = new Start{thread, std::make_shared<Sleeper>()};
        const auto body = [](void* data) -> void* {
            const SignalStack signalStack;
            std::unique_ptr<Start> started(static_cast<Start*>(data));
            Sleeper::Adopt(std::move(started->sleeper));
            tThreadId = started->thread->id;
            started->thread->End(started->thread->mStart(started->thread->mArgument));
            return nullptr;
        };
        pthread_attr_t attributes;
        pthread_attr_init(&attributes);
        pthread_attr_setdetachstate(&attributes, PTHREAD_CREATE_DETACHED);
        // Size 0 keeps the default stack; smaller requests are raised to 1 MiB, so 65536 becomes
        // 1048576.
        if (thread->mStackSize > 0)
            pthread_attr_setstacksize(&attributes, std::max<size_t>(thread->mStackSize, 1 << 20));
        pthread_t kernelThread;
        const int error = pthread_create(&kernelThread, &attributes, body, start);
        pthread_attr_destroy(&attributes);
        if (error != 0) {
            // The body never ran, so the block still belongs to this function.
            delete start;
            SetLastError(ERROR_NOT_ENOUGH_MEMORY);
        }
        return error == 0;
    }

    const DWORD id;
    std::atomic<bool> suspended{false};

private:
    LPTHREAD_START_ROUTINE mStart;
    void* mArgument;
    size_t mStackSize;
};

} // namespace

DWORD NumberThisThread()
{
    return tThreadId = ++gLastThreadId;
}

HANDLE CreateThread(void*, size_t stackSize, LPTHREAD_START_ROUTINE start, void* argument, DWORD flags, DWORD* id)
{
    if (!start)
        return static_cast<HANDLE>(Fail(ERROR_INVALID_PARAMETER));
    GetCurrentThreadId(); // the main thread gets the first number
    const auto thread = std::make_shared<Thread>(start, argument, stackSize);
    thread->suspended = (flags & CREATE_SUSPENDED) != 0;
    const HANDLE handle = AddObject(thread);
    // Written before Run, so that the new thread already finds it set.
    if (id)
        *id = thread->id;
    if (!thread->suspended && !Thread::Run(thread)) {
        CloseHandle(handle);
        return 0;
    }
    return handle;
}

DWORD ResumeThread(HANDLE handle)
{
    const auto thread = FindObjectAs<Thread>(handle);
    if (!thread)
        return 0xFFFFFFFF;
    // The exchange lets just one of several simultaneous callers start the thread; the others get
    // 0.
    if (!thread->suspended.exchange(false))
        return 0;
    return Thread::Run(thread) ? 1 : 0xFFFFFFFF;
}

void SetThreadName(const char* name)
{
    pthread_setname_np(pthread_self(), std::string(name).substr(0, 15).c_str());
}

// --- Critical sections ----------------------------------------------------------------------------------------------

void CRITICAL_SECTION::Wait()
{
    const auto self = Sleeper::Current().shared_from_this();
    {
        std::lock_guard lock(mWaitersLock);
        mWaiters.push_back(self);
    }
    // Must come before the next try_lock: unlock clears the owner first and reads this count
    // afterwards, so either the try succeeds or unlock sees a waiter.
    ++mWaiting;
    while (!try_lock())
        self->SleepUntil(kNever);
    --mWaiting;
    {
        std::lock_guard lock(mWaitersLock);
        mWaiters.erase(std::ranges::find(mWaiters, self));
    }
    self->Wake(); // this wait may have used up a wake-up that was meant for the wait around it
}

void CRITICAL_SECTION::WakeNext()
{
    // The woken thread stays listed until it has the lock, because another may grab it first. The
    // list can be empty when the last waiter got the lock without this wake-up.
    std::lock_guard lock(mWaitersLock);
    if (!mWaiters.empty())
        mWaiters.front()->Wake();
}

} // namespace platform
