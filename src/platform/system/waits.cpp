// Waiting for handles. A waiting thread is in the list of every object that it waits for, and sleeps on its own
// Sleeper.
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/objects.h"
#include "platform/system/threads.h"

#include <algorithm>
#include <utility>

namespace platform {

// Puts the calling thread into the objects' lists of waiters for as long as it lives.
class HandleWait
{
public:
    explicit HandleWait(std::span<const ObjectRef> objects)
        : mObjects(objects)
    {
    }

    ~HandleWait()
    {
        if (!mListed)
            return;
        std::lock_guard lock(ObjectLock());
        for (const ObjectRef& object : mObjects) {
            auto& waiters = object->mWaiters;
            waiters.erase(std::ranges::find(waiters, &Sleeper::Current()));
        }
    }

    // The index of the object that ended the wait, -1 when none did.
    int Try(bool all)
    {
        std::lock_guard lock(ObjectLock());
        const auto signalled = [](const ObjectRef& object) { return object->IsSignalled(); };
        const auto first = std::ranges::find_if(mObjects, signalled);
        if (first != mObjects.end() && !all) {
            (*first)->OnWaitEnded();
            return static_cast<int>(first - mObjects.begin());
        }
        if (all && std::ranges::all_of(mObjects, signalled)) {
            for (const ObjectRef& object : mObjects)
                object->OnWaitEnded();
            return 0;
        }
        if (!std::exchange(mListed, true))
            for (const ObjectRef& object : mObjects)
                object->mWaiters.push_back(&Sleeper::Current());
        return -1;
    }

private:
    std::span<const ObjectRef> mObjects;
    bool mListed = false;
};

DWORD WaitForHandlesOr(std::span<const HANDLE> handles, bool all, Deadline deadline,
                       const std::function<bool()>& reason)
{
    std::vector<ObjectRef> objects;
    objects.reserve(handles.size());
    for (HANDLE handle : handles) {
        objects.push_back(FindObject(handle));
        if (!objects.back()) {
            SetLastError(ERROR_INVALID_HANDLE);
            return WAIT_FAILED;
        }
    }
    HandleWait wait(objects);
    for (;;) {
        if (!objects.empty()) {
            if (const int index = wait.Try(all); index >= 0)
                return WAIT_OBJECT_0 + static_cast<DWORD>(index);
        }
        // `reason` is asked when the thread is in all lists already, so that whatever happens from here on wakes it.
        if (reason && reason())
            return WAIT_OBJECT_0 + static_cast<DWORD>(handles.size());
        if (deadline != kNever && Clock::Now() >= deadline)
            return WAIT_TIMEOUT;
        Sleeper::Current().SleepUntil(deadline);
    }
}

DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds)
{
    if (count == 0 || !handles) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return WAIT_FAILED;
    }
    return WaitForHandlesOr({handles, count}, all != 0, DeadlineAfter(milliseconds), {});
}

DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds)
{
    return WaitForMultipleObjects(1, &handle, FALSE, milliseconds);
}

} // namespace platform
